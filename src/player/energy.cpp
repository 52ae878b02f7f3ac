#include "player/energy.h"

#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "engine/core/strings.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"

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

// Without a network nobody tells the time. A clock that goes back then takes the end of the rent along, until
// somebody does: what has passed has passed.
static int64_t ClockSetBackBy(int64_t now) {
    constexpr std::string_view kKey = "past.rent";
    Preferences& kept = Preferences::Instance();
    const std::string before = kept.GetText(kKey);
    const std::vector<std::string_view> words = Split(before, ' ');
    int64_t seen = 0, back = 0;
    const bool isKnown = words.size() == 2 && ParseNumber(words[0], seen) && ParseNumber(words[1], back);
    if (TimeManager::Instance().IsSyncedTimeWithServer)
        back = 0;
    else if (isKnown)
        back += std::max<int64_t>(seen - now, 0);
    kept.SetText(kKey, std::to_string(now) + " " + std::to_string(back));
    return back;
}

int64_t AutoSkillData::TimeRemainAuto() const {
    const int64_t now = TimeManager::Instance().NowInSeconds(), left = endTime - now;
    // A clock that is ahead for one start tells nothing.
    return left > 0 ? left - ClockSetBackBy(now) : left;
}
