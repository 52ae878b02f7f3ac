#include "events/event_end.h"

#include "data/names/scene_names.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "events/event_service.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "home/popup_director.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"

void EventEnd::Give(EventType type) {
    const Lineage::ByItself byItself;
    for (const EventEnd* end : FeatureRow<EventEnd>::Where(&EventEnd::type, type)) Tell(end->pay());
}

void EventEnd::Tell(PaidEnd end) {
    if (end.gifts.empty()) return;
    EventData& events = BaseUser::Instance().EventData;
    // Several lists of quests end with the same midnight: one window tells of them.
    const auto waiting = std::ranges::find(events.paidEnds, EventEnd::kQuests, &PaidEnd::name);
    if (end.name == EventEnd::kQuests && waiting != events.paidEnds.end()) {
        AppendGifts(end.gifts, waiting->gifts);
        events.paidEnds.erase(waiting);
    }
    end.gifts = RewardUtils::CompactGift(end.gifts);
    events.paidEnds.push_back(std::move(end));
    events.QueueSave();
}

// One may have begun or ended while the game ran. What he has open of it pays until he closes it.
static void SettleEvents(WorldMapScene& map) {
    if (SSSceneManager::Instance().GetCurrentScreen() != SceneNameConstants::WORLD_MAP) return;
    const EventService& events = EventService::Instance();
    for (const EventEnd* end : FeatureRow<EventEnd>::All())
        events.GetEventUserData(end->type)->Settle(end->type, events.IsEventOpen(end->type, false));
    if (!BaseUser::Instance().EventData.paidEnds.empty())
        TimerService::Instance().Invoke(&map, &WorldMapScene::OpenUntoldNews, 1);
}
static const FeatureRow<WorldMapStep> kSettleEvents{
    {.moment = VisitMoment::EnergyReloaded, .order = -1, .run = SettleEvents}};

static std::string WhereFrom(const PaidEnd& end) {
    if (end.changed.quantity < 1) return LocalizeUtils::GetText("event/left_gifts");
    return LocalizeUtils::GetFormattedText("event/left_currency",
                                           {LocalizeUtils::GetItemName(end.changed), end.changed.quantity});
}

static std::string TitleOf(const PaidEnd& end) {
    const std::string name = LocalizeUtils::GetText(end.name);
    return end.name == EventEnd::kQuests ? name : LocalizeUtils::GetFormattedText("event/over_title", {name});
}

// One after the other, and then what else is due.
static void TellEnds(WorldMapScene& map) {
    EventData& events = BaseUser::Instance().EventData;
    if (events.paidEnds.empty()) return map.OpenUntoldNews();
    const PaidEnd end = std::move(events.paidEnds.front());
    events.paidEnds.erase(events.paidEnds.begin());
    events.QueueSave();
    Popups::ShowGiftPopup(RewardGiftPopupData{end.gifts, WhereFrom(end), TitleOf(end)}, {},
                          {&map, "next end", [&map] { TellEnds(map); }});
}
static const FeatureRow<WorldMapPopup> kPaidEnds{{
    .order = -10,
    .kind = PopupKind::Notice,
    .name = PopupDirector::kEndedEvents,
    .isDue = [](WorldMapScene&) { return !BaseUser::Instance().EventData.paidEnds.empty(); },
    .open = TellEnds,
}};
