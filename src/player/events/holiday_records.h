// What the player has earned, bought and claimed at Halloween, at Christmas, at the New Year and on Black
// Friday. The first three are one record; what tells them apart is a HolidayRules.
#pragma once
#include "data/game_mode.h"
#include "player/energy.h"
#include "player/events/event_record.h"
#include "player/quest_records.h"

struct BattlePassItemData;
struct ListShopItemData;

struct HolidayRules {
    EnergyType energy;
    int maxEnergy;
    AdsPlacementType placement;
    std::string_view notification;  // that its currency has changed
    const std::vector<ShopItemData>& bundles;
    const std::vector<ListShopItemData>& tiers;
    const std::vector<BattlePassItemData>& steps;
    const ShopItemData& premium;
    const std::vector<BaseItem>& battleRewards;  // by the difficulty
};

class HolidayRecord : public BaseEventItemData {
  public:
    static void Describe(Type<HolidayRecord>& t);

    int Energy = 0;  // kept as it was stored: what battles cost is in EnergyUserData
    ::BundlesBought ExchangesTaken;
    ::BundlesBought BundlesBought;                      // by BundleKey
    ::BundlesBought FreeStepsTaken, PremiumStepsTaken;  // by the step's place
    bool IsBattlePassPremium = false;
    int64_t NextTimeInDay = 0;   // the last second of the day that is counted
    int DifficultyTypeNext = 0;  // the highest that is open
    int Victories = 0;

    virtual HolidayRules Rules() const = 0;
    void CountVictory(DifficultyType next);
    // What opens the steps of its pass.
    virtual int PassPoints() const = 0;
    // Under which number a bundle is counted, wherever that is.
    virtual int BundleKey(const ShopItemData& row) const;

    int Currency() const { return money; }
    void SetCurrency(int value);
    void ResetEvent(const ScheduledEvent& online) override;
    // Once a day: fills the energy up, and offers the bundles with a daily limit anew.
    void RefreshNewDay();

    bool HasEnergyToPlay() const;
    bool CanReceiveBundle() const;
    int ExchangesLeft(const ShopItemData& row) const;
    // Whether that shelf is open: each opens when something was taken from the one before.
    bool CheckCanBuy(int tier) const;
    bool CanExchange() const;
    bool CanReceiveLevelPass() const;

  private:
    int money = 0;
};

struct HalloweenEventData final : SubRecord<HalloweenEventData, HolidayRecord> {
    static void Describe(Type<HalloweenEventData>& t) { t.Base<HolidayRecord>(); }
    HolidayRules Rules() const override;
    int PassPoints() const override;
    int Candy() const { return Currency(); }
};

struct ChristmasEventData final : SubRecord<ChristmasEventData, HolidayRecord> {
    static void Describe(Type<ChristmasEventData>& t) { t.Base<HolidayRecord>(); }
    HolidayRules Rules() const override;
    int PassPoints() const override;
};

struct NewYearDailyQuestUserData final : SubRecord<NewYearDailyQuestUserData>, QuestUserData {
    static void Describe(Type<NewYearDailyQuestUserData>& t) { t.Base<QuestUserData>(); }
    // Renews them when it is time, and adds those that the table has gained.
    void PrepareQuests();
};

struct NewYearAchievementQuestUserData : QuestEventUserData {
    static void Describe(Type<NewYearAchievementQuestUserData>& t) { t.Base<QuestEventUserData>(); }
    // Until the event ends; -1 when the schedule does not name it.
    int64_t GetTimeRemainReset() const;
    void PrepareQuests();
};

struct NewYearEventData final : SubRecord<NewYearEventData, HolidayRecord> {
    NewYearDailyQuestUserData DailyQuestData;
    NewYearAchievementQuestUserData AchievementQuestData;
    static void Describe(Type<NewYearEventData>& t);

    HolidayRules Rules() const override;
    int PassPoints() const override;
    int BundleKey(const ShopItemData& row) const override;
    void ResetEvent(const ScheduledEvent& online) override;
    bool CanReceiveQuest() const { return DailyQuestData.CanReceive() || AchievementQuestData.CanReceive(); }
};

struct BlackFridayEventData final : SubRecord<BlackFridayEventData, BaseEventItemData> {
    ::BundlesBought BundlesBought;  // by the row's id
    static void Describe(Type<BlackFridayEventData>& t);
    void ResetEvent(const ScheduledEvent& online) override;
};
