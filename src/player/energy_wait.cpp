/*
 * Works out waiting times from the saved energy and the campaign's table, without giving energy or
 * changing a record.
 */
#include "player/energy_wait.h"

#include "data/records/maps.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

int64_t EnergyWait::SecondsToCampaignEnergy(int quantity) {
    const EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    const int64_t next = energy.SecondsToNextEnergy(EnergyType::CAMPAIGN);
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::CONFIG_CAMPAIGN_ENERGY>();
    if (next < 0 || rows.empty()) return next;
    const int64_t interval = rows[0]->timeIncreaseEnergy;
    // The next point comes after `next`, the others one interval apart: with 100 seconds to go, an
    // interval of 300 and 3 missing, 100 + 2 * 300 = 700.
    const int missing = quantity - energy.GetEnergy(EnergyType::CAMPAIGN);
    // In the very second in which it is due, none has come yet.
    const int64_t wait = std::max<int64_t>(next, 1) + (missing - 1) * interval;
    return wait <= rows[0]->maxEnergy * interval ? wait : 0;
}

int64_t EnergyWait::SecondsToDungeonEnergy() {
    // A copy, because TakeRefilled moves a Refill on and asking must not use up the visit.
    Refill visits = BaseUser::Instance().Daily.DailyDungeon.visits;
    return visits.TakeRefilled(TimeManager::kDay, 1, 0).wait;
}
