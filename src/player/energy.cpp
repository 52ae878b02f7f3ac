#include "player/energy.h"

#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/game_clock.h"

EnergyUserData::EnergyUserData() : SavedRecord("energy_user_data") {}

void EnergyUserData::Describe(Type<EnergyUserData>& t) {
    t.Field("campaignEnergy", &EnergyUserData::energyByType).Json("00");
    t.Field("nextTimeCalculateEnergy", &EnergyUserData::nextEnergyAt).Json("01");
    t.Field("owed", &EnergyUserData::owed).Json("02");
    t.Field("paidUntil", &EnergyUserData::paidUntil).Json("03");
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

void EnergyUserData::GiveRegainedEnergy() {
    constexpr EnergyType type = EnergyType::CAMPAIGN;
    const EnergyRules* table = CampaignEnergy();
    if (!table || table->timeIncreaseEnergy < 1) return;
    const int64_t now = TimeManager::Instance().NowInSeconds();
    const int64_t interval = table->timeIncreaseEnergy;
    const bool isKnown = TimeManager::Instance().IsSyncedTimeWithServer;
    if (isKnown && (paidUntil == 0 || paidUntil > now)) paidUntil = now;
    if (isKnown) {
        const int64_t passed = (now - paidUntil) / interval;
        paidUntil += passed * interval;
        owed = std::max<int64_t>(owed - passed, 0);
        if (owed > 0) SetNextEnergyAt(type, paidUntil + (1 + owed) * interval);
    }
    const int64_t next = NextEnergyAt(type);
    // It was stored by a clock that was ahead of this one, and would hold the energy back until then.
    const bool isTooLate = next > now + (1 + owed) * interval;
    if (next >= now && !isTooLate) return;
    const int energy = GetEnergy(type);
    if (!isTooLate && energy < table->maxEnergy) {
        // A new player is rested, also with a clock that was never set.
        const auto back = next == 0 ? table->maxEnergy
                                    : static_cast<int64_t>(std::ceil(static_cast<float>(now - next) /
                                                                     static_cast<float>(interval)));
        // The device's clock may give a month of it before the server's has to say that the time has passed.
        const int64_t most =
            isKnown || paidUntil == 0 ? back : std::max<int64_t>(30 * TimeManager::kDay / interval - owed, 0);
        const int64_t full = std::clamp<int64_t>(energy + std::min(back, most), 0, table->maxEnergy);
        AddEnergy(type, static_cast<int>(full) - energy);
        if (!isKnown && next > 0 && paidUntil > 0) owed += full - energy;
        regained(static_cast<int>(full) - energy, static_cast<int>(full));
    }
    SetNextEnergyAt(type, now + interval);
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
    QueueSave();
}

void AutoSkillData::Describe(Type<AutoSkillData>& t) {
    t.Field("endTime", &AutoSkillData::endTime);
    t.Field("isUnlocked", &AutoSkillData::isUnlocked);
    t.Field("videosLeft", &AutoSkillData::videosLeft).Json("limitWatchAds");
}
int64_t AutoSkillData::TimeRemainAuto() const { return endTime - TimeManager::Instance().NowInSeconds(); }
