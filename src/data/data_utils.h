// What screens work out from tables and the player's record: prices and what may be bought, the texts of hero
// skills, how strong a hero is, and what a battle costs.
#pragma once
#include "data/game_mode.h"
#include "data/records/shop.h"

struct DataUtils {
    // The store's price text with another number: "$4.99" doubled is "$8.99", "Rp 10.000" is "Rp 20.000". A
    // text without a number comes back as it is.
    static std::string ChangeNumberInPriceLocal(std::string_view price, float multiplier);

    // Under which name the player's choice for a gift of an offer is kept; empty for an offer without a name.
    static std::string GetKeySelected(const ShopItemData& shopData, int index);
    // Not when the player owns one of its gifts already, or, on demand, has still to choose one.
    static bool IsBundleStillWanted(const ShopItemData& shopData, bool canCheckSelected = false);
    static bool IsStillWanted(const BaseItem& item, bool canCheckSelected, std::string_view key);

    // Id, quantity and type, with that character between them; none when they are not three whole numbers.
    static std::optional<BaseItem> ParseSplitFromString(std::string_view itemString, char charSplit);

    static int GetCombatPowerHero(int heroId);
    struct SkillTexts {
        std::string title;
        std::string info;
        std::string cooldown;  // empty for a passive skill
    };
    static SkillTexts GetSkillTexts(int heroId, int index);

    static int GetEnergyPlay(GameMode gameMode, DifficultyType type);
    // What battles of that mode are paid with; None for those that are free.
    static ItemType GetEnergyItemType(GameMode mode);
    // None for battles that cost no energy of their own.
    static std::optional<BaseItem> GetEnergyPlayItem(GameMode gameMode, DifficultyType type);
    // The stars to be had on a map up to a difficulty.
    static int GetMaxStar(DifficultyType difficultyType);
    // Under which number battles of a map are counted.
    static int GetStageId(int world, int mapId, int difficultyType) {
        return world * 100000 + mapId * 1000 + difficultyType;
    }
    // 0 for a victory, 1 for a defeat, 2 for a battle that was left.
    static int GetStateAnalytics(bool isVictory, bool isFinishGame) {
        return !isFinishGame ? 2 : isVictory ? 0 : 1;
    }

  private:
    static bool IsPlaceholder(std::string_view name);

  public:
    // ---- nobody calls these at present ----
    // All but "None" and "Random", ascending; negative ones last.
    template <NamedEnum E>
    static std::vector<E> GetEnumValues() {
        std::vector<E> values;
        for (const auto& entry : NamesOf(E{}).Entries())
            if (!IsPlaceholder(entry.name)) values.push_back(static_cast<E>(entry.value));
        std::sort(values.begin(), values.end(),
                  [](E a, E b) { return static_cast<unsigned>(a) < static_cast<unsigned>(b); });
        return values;
    }
};
