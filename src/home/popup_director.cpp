#include "home/popup_director.h"

#include "data/names/scene_names.h"
#include "engine/play/play.h"
#include "engine/storage/preferences.h"
#include "events/event_service.h"
#include "framework/rows/start_steps.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"

namespace {

constexpr int kMostBesideGifts = 2;  // in a day
constexpr int64_t kRestOfOffer = 7;  // days, and twice as many after each time
constexpr int kTimesUntilLongestRest = 5;

// "set calendar seen": neither the daily gift nor anything that a day brings opens by itself; "set calendar
// gift": only that gift does.
struct CalendarSwitch : Referable {
    std::string state = "due";
    bool Allows(const WorldMapPopup& row) const {
        if (row.kind == PopupKind::Gift) return state != "seen";
        return state == "due" || (row.event == EventType::NONE && row.name != PopupDirector::kEndedEvents &&
                                  row.name != SceneNameConstants::COMMUNITY);
    }
};

int64_t Today() { return TimeManager::Instance().NowInDays(); }

std::string KeyOf(std::string_view name) { return "opened_on_" + std::string(name); }

constexpr std::string_view kFirstDay = "first_day";

std::string TimesOf(std::string_view name) { return "opened_times_" + std::string(name); }

// 0: never, or on a day that is still to come, which a wrong clock has noted.
int64_t LastDay(const WorldMapPopup& row) {
    const int day = Preferences::Instance().GetInt(KeyOf(row.name));
    return day <= Today() ? day : 0;
}

// It calls when it begins, and again on its last day.
bool IsDayOfEvent(const WorldMapPopup& row, int64_t lastDay) {
    const ScheduledEvent& entry = *EventService::Instance().GetEventData(row.event);
    const bool isNew = lastDay == 0 || lastDay < TimeManager::ToDays(entry.startTime);
    if (entry.startTime < 0 && !row.secondsLeft) return isNew;  // it has no end
    const int64_t left = row.secondsLeft ? row.secondsLeft() : entry.TimeRemain();
    return isNew || TimeManager::ToDays(TimeManager::Instance().NowInSeconds() + left - 1) == Today();
}

// He sees what he was paid when it is in his purse, and it takes no other window's place.
bool TellsOfPayment(const WorldMapPopup& row) {
    return row.kind == PopupKind::Paid || row.name == PopupDirector::kEndedEvents;
}

}  // namespace

PLAY_SWITCH(calendar) {
    if (words[0] != "seen" && words[0] != "gift" && words[0] != "due") return "is seen, gift or due";
    World::Instance().Service<CalendarSwitch>().state = words[0];
    return "";
}

// "set offers held": none opens by itself, for a play that comes by the map again and again.
PLAY_SWITCH(offers) {
    if (words[0] != "held" && words[0] != "due") return "is held or due";
    WorldMapScene::holdsPopupsBack = words[0] == "held";
    return "";
}

const WorldMapPopup* PopupDirector::Choose(WorldMapScene& map, PopupKind most) {
    if (Preferences::Instance().GetInt(kFirstDay) == 0 && TimeManager::Instance().IsSyncedTimeWithServer)
        Preferences::Instance().SetInt(kFirstDay, static_cast<int>(Today()));
    for (const WorldMapPopup* row : FeatureRow<WorldMapPopup>::All()) {
        if (!row->open || row->kind > most || !MayOpen(*row) || (row->isDue && !row->isDue(map))) continue;
        Note(row->name);
        return row;
    }
    return nullptr;
}

void PopupDirector::Note(std::string_view name) {
    const auto rows = FeatureRow<WorldMapPopup>::Where(&WorldMapPopup::name, name);
    if (name.empty() || rows.empty()) return;
    Preferences& kept = Preferences::Instance();
    if (rows.front()->kind == PopupKind::Offer && LastDay(*rows.front()) != Today())
        kept.SetInt(TimesOf(name), kept.GetInt(TimesOf(name)) + 1);
    kept.SetInt(KeyOf(name), static_cast<int>(Today()));
}

// A game that was ended over a gift has not given it: that calls once more with the next start.
static void ForgetGifts() {
    for (const WorldMapPopup* row : FeatureRow<WorldMapPopup>::Where(&WorldMapPopup::kind, PopupKind::Gift))
        Preferences::Instance().Delete(KeyOf(row->name));
}
static const FeatureRow<StartStep> kForgetGifts{{.moment = StartMoment::Boot, .run = ForgetGifts}};

// Until the server's clock has told the first day, it may be any.
bool PopupDirector::IsFirstDay() {
    const int first = Preferences::Instance().GetInt(kFirstDay);
    return first == 0 || first >= Today();
}

bool PopupDirector::MayOpen(const WorldMapPopup& row) {
    if (row.kind == PopupKind::Paid) return true;
    if (WorldMapScene::holdsPopupsBack || !World::Instance().Service<CalendarSwitch>().Allows(row))
        return false;
    if (row.event != EventType::NONE && !EventService::Instance().IsEventOpen(row.event, false)) return false;
    if (row.kind == PopupKind::WayOn || TellsOfPayment(row)) return true;
    const int64_t today = Today(), lastDay = LastDay(row);
    if (lastDay == today) return false;
    if (row.kind == PopupKind::Moment) return true;
    if (!TimeManager::Instance().IsSyncedTimeWithServer) return false;  // nobody knows the day
    if (row.kind == PopupKind::Gift) return true;

    int besideGifts = 0, offers = 0;
    for (const WorldMapPopup* other : FeatureRow<WorldMapPopup>::All()) {
        if (other->kind == PopupKind::Gift || TellsOfPayment(*other) || LastDay(*other) != today) continue;
        ++besideGifts;
        offers += other->kind == PopupKind::Offer;
    }
    if (besideGifts >= kMostBesideGifts) return false;
    if (row.kind == PopupKind::Offer) {
        const int times =
            std::clamp(Preferences::Instance().GetInt(TimesOf(row.name)), 1, kTimesUntilLongestRest);
        return offers == 0 && lastDay + (kRestOfOffer << (times - 1)) <= today;
    }
    return row.kind != PopupKind::Event || IsDayOfEvent(row, lastDay);
}
