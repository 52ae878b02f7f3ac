/*
 * Saves the bonuses a player has bought for tournaments and works out what the raised stat is
 * worth. Its level and kind are derived from StatsBuff at every call, and both go into the lookups
 * of values and prices in TournamentStatLocalDataService. Whether the next level can be paid for
 * is asked of the money in BaseUser; nothing is paid or raised here.
 */
#include "player/tournament_user_data.h"

#include "data/names/constants.h"
#include "data/names/pref_keys.h"
#include "data/records/tournament.h"
#include "player/base_user.h"

TournamentUserData::TournamentUserData() : SavedRecord(PlayerPrefsConstants::TOURNAMENT_USER_DATA) {}

void TournamentUserData::Describe(Type<TournamentUserData>& t) {
    using T = TournamentUserData;
    t.Field("heroesBuff", &T::HeroesBuff).Json("00");
    t.Field("statsBuff", &T::StatsBuff).Json("01");
    t.Field("timeResetHeroBuff", &T::timeResetHeroBuff).Json("02");
    t.Field("timeCanShowAskRollHero", &T::timeCanShowAskRollHero).Json("03");
    t.Field("timeCanShowAskRollStat", &T::timeCanShowAskRollStat).Json("04");
    t.Field("receiveGift", &T::receiveGift).Json("05");
    t.Field("collectedClaim", &T::collectedClaim).Json("06");
    // The same two maps under a second name each. These are written and not read back; loading
    // uses the entries above.
    t.Field("StatsBuff", &T::StatsBuff).WriteOnly();
    t.Field("HeroesBuff", &T::HeroesBuff).WriteOnly();
}

// The level of the first raised stat in the map's order, 0 when none is raised: levels 0 and 3
// give 3.
int TournamentUserData::GetStatBuffLevel() const {
    for (const auto& [stat, level] : StatsBuff)
        if (level >= 1) return level;
    return 0;
}

// HEALTH is also the answer when nothing is raised, so only the level tells whether there is a
// bonus.
StatType TournamentUserData::GetStatBuffType() const {
    StatType last = StatType::HEALTH;
    for (const auto& [stat, level] : StatsBuff)
        if (level >= 1) last = static_cast<StatType>(stat);
    return last;
}

StatValueItem TournamentUserData::GetStatBuffValue() const {
    return TournamentStatLocalDataService::GetStatValue(GetStatBuffType(), GetStatBuffLevel());
}

std::optional<StatValueItem> TournamentUserData::GetStatBuffValueNextLevel() const {
    if (GetStatBuffLevel() >= TournamentConstants::MAX_LEVEL_HEROES_BUFF) return std::nullopt;
    return TournamentStatLocalDataService::GetStatValue(GetStatBuffType(), GetStatBuffLevel() + 1);
}

bool TournamentUserData::CanUpgradeLevelBuff() const {
    // With no bonus yet this asks for the price of level 1. A level without a price cannot be
    // bought, however much money there is.
    const auto cost = TournamentStatLocalDataService::GetUpgradeStatCost(GetStatBuffLevel() + 1);
    return cost && BaseUser::Instance().MoneyData.CanPay(*cost);
}

// The top is where the price table ends, not a constant.
bool TournamentUserData::IsUpgradeLevelMax() const {
    return !TournamentStatLocalDataService::GetUpgradeStatCost(GetStatBuffLevel() + 1);
}

bool TournamentUserData::CanReceiveGift() const {
    return receiveGift == 0 &&
           BaseUser::Instance().ProgressData.IsMapWon(TournamentConstants::MAP_CAN_RECEIVE_GIFT);
}
