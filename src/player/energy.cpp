#include "player/energy.h"

#include <fmt/format.h>

#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "platform/network_date.h"

EnergyUserData::EnergyUserData() : SavedRecord("energy_user_data") {}

void EnergyUserData::Describe(Type<EnergyUserData>& t) {
    t.Field("campaignEnergy", &EnergyUserData::energyByType).Json("00");
    t.Field("nextTimeCalculateEnergy", &EnergyUserData::nextEnergyAt).Json("01");
    t.Field("givenSince", &EnergyUserData::givenSince).Json("02");
    t.Field("since", &EnergyUserData::since).Json("03");
    t.Field("campaign", &EnergyUserData::campaign);
}

// None while there is no table of it.
static const EnergyRules* CampaignEnergy() {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::CONFIG_CAMPAIGN_ENERGY>();
    return rows.empty() ? nullptr : rows[0];
}

int EnergyUserData::GetEnergy(EnergyType type) const {
    const int* amount = energyByType.Find(static_cast<int>(type));
    return amount ? *amount : 0;
}
void EnergyUserData::AddEnergy(EnergyType type, int quantity) {
    energyByType[static_cast<int>(type)] += quantity;
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}
void EnergyUserData::AddRegained(EnergyType type, int quantity) {
    regainedByType[type] += quantity;
    AddEnergy(type, quantity);
}
bool EnergyUserData::IsEnergyMax(EnergyType type) const {
    const EnergyRules* table = CampaignEnergy();
    return table && GetEnergy(type) >= table->maxEnergy;
}

int64_t EnergyUserData::NextEnergyAt(EnergyType type) const {
    const int64_t* time = nextEnergyAt.Find(static_cast<int>(type));
    return time ? *time : 0;
}
void EnergyUserData::SetNextEnergyAt(EnergyType type, int64_t time) {
    nextEnergyAt[static_cast<int>(type)] = time;
}
int64_t EnergyUserData::SecondsToNextEnergy(EnergyType type) const {
    return NextEnergyAt(type) - TimeManager::Instance().NowInSeconds();
}

// The Refill of EnergyType::CAMPAIGN: energy refills with time, up to what the table of rules says.
void EnergyUserData::GiveRegainedEnergy() {
    const EnergyRules* table = CampaignEnergy();
    const int64_t now = TimeManager::Instance().NowInSeconds();
    if (table && table->timeIncreaseEnergy > 0 && NextEnergyAt(EnergyType::CAMPAIGN) != now)
        CountEnergySince(now, *table);
}

void EnergyUserData::CountEnergySince(int64_t now, const EnergyRules& table) {
    constexpr EnergyType type = EnergyType::CAMPAIGN;
    const int64_t kept = NextEnergyAt(type), interval = table.timeIncreaseEnergy;
    const int energy = GetEnergy(type), room = std::max(table.maxEnergy - energy, 0);
    const bool isNew = kept == 0;
    const Refill before = campaign;
    if (isNew) campaign.Begin(interval);
    if (!campaign.HasBegun())
        campaign.Begin(interval, std::max<int64_t>(now + interval - kept, 0), since, givenSince);
    const auto [back, wait] = campaign.TakeRefilled(interval, table.maxEnergy, room);
    since = campaign.LastToldDate(), givenSince = campaign.RefilledSinceToldDate();
    // A new player is rested.
    if (const int gained = isNew ? room : back; gained > 0) {
        AddRegained(type, gained);
        regained(gained, energy + gained);
    }
    const int64_t next = now + wait;
    if (campaign != before || next != kept) QueueSave();
    if (next == kept) return;
    SetNextEnergyAt(type, next);
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

void AutoSkillData::Describe(Type<AutoSkillData>& t) {
    t.Field("endTime", &AutoSkillData::endTime);
    t.Field("isUnlocked", &AutoSkillData::isUnlocked);
    t.Field("videosLeft", &AutoSkillData::videosLeft).Json("limitWatchAds");
}

// Who is told no date may have a wrong one: then only what has surely passed counts, or a clock that runs
// ahead would end what he has paid for, and one that goes back would never end it.
int64_t AutoSkillData::TimeRemainAuto() const {
    constexpr std::string_view kKey = "past.rent";  // its end, what was left, and when, by the steady clock
    int64_t left = endTime - TimeManager::Instance().NowInSeconds();
    if (endTime == 0) return left;
    const SteadyTime steady = DeviceClock::SteadyNow();
    const int64_t counted = std::chrono::floor<std::chrono::seconds>(steady.time).count();
    Preferences& kept = Preferences::Instance();
    const std::string before = kept.GetText(kKey);
    const std::vector<std::string_view> words = Split(before, ' ');
    int64_t end = 0, leftThen = 0, countedThen = 0;
    const bool isKnown = words.size() == 4 && ParseNumber(words[0], end) && ParseNumber(words[1], leftThen) &&
                         ParseNumber(words[2], countedThen) && end == endTime;
    if (isKnown && !NetworkDate::IsTold()) {
        const bool isSameRun = words[3] == steady.run && counted >= countedThen;
        left = leftThen - (isSameRun ? counted - countedThen : counted);
    }
    kept.SetText(kKey, fmt::format("{} {} {} {}", endTime, left, counted, steady.run));
    return left;
}
