#include "player/energy.h"

#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/game_clock.h"

EnergyUserData::EnergyUserData() : SavedRecord("energy_user_data") {}

void EnergyUserData::Describe(Type<EnergyUserData>& t) {
    t.Field("campaignEnergy", &EnergyUserData::energyByType).Json("00");
    t.Field("nextTimeCalculateEnergy", &EnergyUserData::nextEnergyAt).Json("01");
    t.Field("givenSince", &EnergyUserData::givenSince).Json("02");
    t.Field("since", &EnergyUserData::since).Json("03");
}

// None while there is no table of it.
static const EnergyRules* CampaignEnergy() {
    const auto& rows = BaseData::Instance().GetTableRecords<TableKind::CONFIG_CAMPAIGN_ENERGY>();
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

// A clock may show the same hour twice, or have run ahead and be right now. So all that has come is reckoned
// up since a time at which the clock was surely right. Some hours ago it was, when the server tells the time
// now; and where the server itself goes back behind that, its own clock was wrong.
void EnergyUserData::ReckonSince(int64_t now, const EnergyRules& table) {
    const bool isKnown = TimeManager::Instance().IsSyncedTimeWithServer;
    const bool isNew = NextEnergyAt(EnergyType::CAMPAIGN) == 0, isOfOldVersion = !isNew && since == 0;
    const int64_t recent = 2 * table.maxEnergy, interval = table.timeIncreaseEnergy;
    if (isNew || since == 0 || (isKnown && since > now)) {
        since = now - recent * interval;
        givenSince = isOfOldVersion ? 0 : recent;
    }
    const int64_t settled = (now - since) / interval - recent;
    if (!isKnown || settled <= 0) return;
    since += settled * interval;
    givenSince = std::max<int64_t>(givenSince - settled, 0);
}

void EnergyUserData::GiveRegainedEnergy() {
    constexpr EnergyType type = EnergyType::CAMPAIGN;
    const EnergyRules* table = CampaignEnergy();
    if (!table || table->timeIncreaseEnergy < 1) return;
    const int64_t now = TimeManager::Instance().NowInSeconds(), interval = table->timeIncreaseEnergy;
    ReckonSince(now, *table);
    const int64_t kept = NextEnergyAt(type), usedUntil = since + givenSince * interval;
    int64_t next = kept;
    if (!TimeManager::Instance().IsSyncedTimeWithServer && now < usedUntil)
        next = std::min(kept, now + interval);  // the phone's clock may be behind: he does not wait for that
    else if (kept > now + interval)
        next = usedUntil + interval;  // stored by a clock that was ahead of this one
    else if (kept > 0)
        next = std::max(kept, usedUntil + interval);
    if (next < now) {
        const int energy = GetEnergy(type);
        if (energy < table->maxEnergy) {
            // A new player is rested, also with a clock that was never set.
            const auto back = kept == 0 ? table->maxEnergy
                                        : static_cast<int64_t>(std::ceil(static_cast<float>(now - next) /
                                                                         static_cast<float>(interval)));
            const auto full = static_cast<int>(std::clamp<int64_t>(energy + back, 0, table->maxEnergy));
            AddEnergy(type, full - energy);
            if (kept > 0) givenSince += full - energy;
            regained(full - energy, full);
        }
        next = now + interval;
    }
    if (next == kept) return;
    SetNextEnergyAt(type, next);
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
    QueueSave();
}

void AutoSkillData::Describe(Type<AutoSkillData>& t) {
    t.Field("endTime", &AutoSkillData::endTime);
    t.Field("isUnlocked", &AutoSkillData::isUnlocked);
    t.Field("videosLeft", &AutoSkillData::videosLeft).Json("limitWatchAds");
}
int64_t AutoSkillData::TimeRemainAuto() const { return endTime - TimeManager::Instance().NowInSeconds(); }
