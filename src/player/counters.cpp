/*
 * Holds the table from item type to the functions that read, change and save its amount, and fills
 * in the rows for money and energy. COUNTERS hands rows to Register while the program's statics
 * are set up, and Find looks them up afterwards. The rows store functions instead of amounts, so
 * each call goes to the player's live record.
 */
#include "player/counters.h"

#include <map>

#include "data/names/analytics_names.h"
#include "player/base_user.h"

static std::map<ItemType, Counter>& AllCounters() {
    // Built on first use, since rows from other source files may register before this file's own
    // statics exist.
    static std::map<ItemType, Counter> rows;
    return rows;
}

bool Counter::Register(std::initializer_list<Counter> rows) {
    for (const Counter& row : rows)
        if (!AllCounters().emplace(row.type, row).second) Log::Error(ToText(row.type) + " is counted twice");
    // The answer only gives the macro's static constant a value, which is what makes the call run
    // at start.
    return true;
}

const Counter* Counter::Find(ItemType type) {
    const auto row = AllCounters().find(type);
    // The pointer stays valid when more rows are added, because a std::map does not move its
    // entries.
    return row == AllCounters().end() ? nullptr : &row->second;
}

static Money& PlayerMoney() { return BaseUser::Instance().MoneyData; }
static EnergyUserData& PlayerEnergy() { return BaseUser::Instance().EnergyUserData; }

// Getter and setter are template arguments so that the lambdas capture nothing and can become
// plain function pointers. Adding -5 to 30 calls the setter with 25.
template <auto Get, auto Set>
static Counter InMoney(ItemType type, bool isAlwaysSaved = false, std::string_view property = {}) {
    return {type,
            []() -> double { return (PlayerMoney().*Get)(); },
            [](int quantity) { (PlayerMoney().*Set)((PlayerMoney().*Get)() + quantity); },
            []() -> StoredRecord& { return PlayerMoney(); },
            isAlwaysSaved,
            property};
}

template <EnergyType Kind>
static Counter InEnergy(ItemType type) {
    return {type, []() -> double { return PlayerEnergy().GetEnergy(Kind); },
            [](int quantity) { PlayerEnergy().AddEnergy(Kind, quantity); },
            []() -> StoredRecord& { return PlayerEnergy(); }};
}

static constexpr bool kAlwaysSaved = true;
COUNTERS(Money,
         InMoney<&Money::Ruby, &Money::SetRuby>(ItemType::Ruby, false, AnalyticsConstants::remaining_ruby),
         InMoney<&Money::Topaz, &Money::SetTopaz>(ItemType::Topaz, false,
                                                  AnalyticsConstants::remaining_topaz),
         InMoney<&Money::RuneKey, &Money::SetRuneKeyAfterGain>(ItemType::RuneKey),
         InMoney<&Money::Mileage, &Money::SetMileage>(ItemType::Mileage),
         InMoney<&Money::ColosseumCoin, &Money::SetColosseumCoin>(ItemType::ColosseumCurrency),
         InMoney<&Money::AutoTicket, &Money::SetAutoTicket>(ItemType::AutoTicket, kAlwaysSaved),
         InMoney<&Money::RookieMedal, &Money::SetRookieMedal>(ItemType::RookieMedal, kAlwaysSaved),
         InMoney<&Money::ZirozoCoin, &Money::SetZirozoCoin>(ItemType::ZirozoCoin, kAlwaysSaved),
         InMoney<&Money::BronzeHammer, &Money::SetBronzeHammer>(ItemType::BronzeHammer, kAlwaysSaved),
         InMoney<&Money::SilverHammer, &Money::SetSilverHammer>(ItemType::SilverHammer, kAlwaysSaved),
         InMoney<&Money::GoldHammer, &Money::SetGoldHammer>(ItemType::GoldHammer, kAlwaysSaved));

// Two item types share the campaign energy: a gain of 5 through one shows in the other, so adding
// up both would count it twice.
COUNTERS(Energy, InEnergy<EnergyType::CAMPAIGN>(ItemType::CampaignEnergy),
         InEnergy<EnergyType::CAMPAIGN>(ItemType::Stamina),
         InEnergy<EnergyType::DAILY_DUNGEON_TOPAZ>(ItemType::DailyDungeonTopazEnergy),
         InEnergy<EnergyType::HALLOWEEN>(ItemType::HalloweenEnergy),
         InEnergy<EnergyType::CHRISTMAS>(ItemType::ChristmasEnergy),
         InEnergy<EnergyType::NEWYEAR>(ItemType::NewYearEnergy));
