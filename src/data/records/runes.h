// Runes: what each kind gives to the hero who wears it, alone and as a set, and what making, keeping and
// losing runes costs.
#pragma once
#include "data/records/heroes.h"
#include "data/records/shop.h"

// The last four are the runes of gods. Their power is a passive of the battle, not a stat.
ENUM(RuneType, Random = -1, Damage, Armor, Resistance, Health, AttackSpeed, CritRate, CritDamage, Life,
     Immortality, Cooldown, Asura, Jupiter, Sol, Nyx, None)

// What two, three or four runes of a kind add, as the player reads it.
struct SetRuneData {
    StatValueType type = StatValueType::ATTACK_DAMAGE;
    float value = 0;
    int setLevel = 0;
};

// The prices for runes of one star.
struct RunePrice : BaseItemData {
    std::optional<RewardItemData> compose;
    std::optional<RewardItemData> unequip;
    std::optional<RewardItemData> sell;

    // 0 without a cell.
    int SellPrice() const { return sell ? sell->quantity : 0; }
    ItemType SellRequireItem() const { return sell ? sell->type : ItemType::Ruby; }

    std::optional<RewardItemData> PriceToCompose() const;
    std::optional<RewardItemData> PriceToTakeOff() const;
    // Each level of the rune is worth one more.
    RewardItemData GetSellReward(int level) const;
    void ParseData(const CsvRow& row);
    static void Describe(Type<RunePrice>& t) { t.Base<BaseItemData>(); }

    // ---- nobody calls these at present ----
    int ComposePrice() const { return compose ? compose->quantity : 0; }
    int UnequipPrice() const { return unequip ? unequip->quantity : 0; }
};

// How a rune reaches one level: the chance in per cent, and the price for each star.
struct RuneEnhanceItemData : BaseItemData {
    int level = 0;
    float chance = 0;
    std::vector<int> gemsPrice;
    std::vector<int> crystalsPrice;

    int GetEnhanceGemPrice(int star) const;
    int GetEnhanceCrystalPrice(int star) const;
    // Gems, then crystals.
    std::vector<RewardItemData> PriceToEnhance(int star) const;
    static void Describe(Type<RuneEnhanceItemData>& t);
};

// One kind of rune. `star` counts from 0, as saved runes do.
struct RuneItemData : BaseItemData {
    float growthPerLevel = 0;  // how much of its value each level adds
    float numberBonus = 0;
    int isRatio = 0;      // above 0: the value is a part of a stat,
    int isApplyBase = 0;  // and of the hero's own one
    float setBonus = 0;
    std::vector<float> values;      // for each star
    std::vector<float> capDamages;  // Asura's: what its damage grows to
    float timeStun = 0;             // Jupiter's
    int stackTrigger = 0;           // Jupiter's and Nyx's
    float region = 0;               // Sol's
    std::vector<SetRuneData> listSetRuneData;
    // The same lists for all kinds.
    std::shared_ptr<const std::vector<RunePrice>> price;
    std::shared_ptr<const std::vector<RuneEnhanceItemData>> enhance;

    RuneType GetRuneType() const { return static_cast<RuneType>(id); }
    std::string MyName() const;

    // Each level multiplies the value of the star by the same factor.
    float GetValueFromLevel(float valueStar, int level) const;
    // What a rune of that star and level is worth.
    float GetValueApply(int star, int level) const;
    float GetCapValueApply(int star) const;
    // Adds one rune to the hero's layer of runes.
    void Equip(const HeroStatsLayer& baseStats, HeroStatsLayer& runeStats, int star, int level) const;
    // `levelSetRune`: 1 for two runes of the kind, 2 for three, 3 for four or more.
    void AddSetBonus(const HeroStatsLayer& baseStats, HeroStatsLayer& runeStats, int levelSetRune) const;

    std::vector<StatValueItem> GetBonus(int star, int level) const;
    std::vector<StatValueItem> GetBonusSet() const;
    std::vector<StatValueItem> GetBonusDataSetRune() const;
    // For 2, 3 or 4 runes of the kind.
    std::optional<StatValueItem> GetStatDataSetRune(int levelSetRune) const;
    // What a god's rune does; empty for all others.
    std::string GetDescBaseRune(int star, int level) const;

    // None for a star or level that has no row.
    const RunePrice* PricesAtStar(int star) const;
    const RuneEnhanceItemData* GetRuneEnhance(int level) const;
    std::optional<RewardItemData> PriceToCompose(int star) const;
    std::optional<RewardItemData> PriceToTakeOff(int star) const;
    std::optional<RewardItemData> GetSellReward(int star, int level) const;
    std::vector<RewardItemData> PriceToEnhance(int star, int level) const;
    // The success rate of enhancing, in per cent; `level` is the one that the rune would reach.
    float GetSuccessRate(int level) const;

    void ParseData(const CsvRow& row);
    static void Describe(Type<RuneItemData>& t);
};
TABLE_RECORD(RuneItem, RuneItemData);

// How likely each kind is in a summon.
struct RuneRateTypeItemData : BaseItemData {
    std::vector<float> rate;  // of this kind or one before it

    RuneType GetRandomRuneType() const;
    void ParseData(const CsvRow& row);
    static void Describe(Type<RuneRateTypeItemData>& t) { t.Base<BaseItemData>(); }
};
TABLE_RECORD(RUNE_RATE_TYPE_DATA, RuneRateTypeItemData);

// A summon of one rune or of several; the first row also tells what more room for runes costs.
struct RuneSummonItemData : ShopItemData {
    std::vector<float> rates;  // chances of the highest stars in per cent, the highest last
    RewardItemData expandSpent;
    RewardItemData expandReward;
    int expandIncrement = 0;
    RewardItemData keyPrice;  // pays for the summon in place of the price
    // What the player's third, fourth and fifth set of runes cost; none is not for sale.
    std::optional<RewardItemData> itemUnlockSet3, itemUnlockSet4, itemUnlockSet5;

    RewardItemData PriceToSummon() const { return {id, static_cast<int>(price), itemBuyType}; }
    // More room, for a bag that has `numberLimitBagCurrent` places now: each time it costs more. None when it
    // is not for sale.
    std::optional<RewardItemData> PriceOfLargerBag(int numberLimitBagCurrent) const;
    void ParseData(const CsvRow& row);
    static void Describe(Type<RuneSummonItemData>& t);
};
TABLE_RECORD(RuneSummon, RuneSummonItemData);

// The hero's layers of runes and of their sets.
HeroStatsLayer CalculateRuneStats(const HeroStatsLayer& baseStats,
                                  const std::vector<PlayerView::Rune>& runes);
HeroStatsLayer CalculateRuneSetStats(const HeroStatsLayer& baseStats,
                                     const std::vector<PlayerView::Rune>& runes);
// The kind with that id; nullptr, with a line in the log, when there is none.
const RuneItemData* RuneRowOf(int id);
