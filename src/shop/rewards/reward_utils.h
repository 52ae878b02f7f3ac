// The one way by which things come to the player and leave him: rewards of battles and quests, what he buys,
// and what he pays. Whoever takes a price looks first whether he can pay it.
//
//     RewardUtils::AddSpentData(price, true, AnalyticsConstants::HERO_UNLOCK, "3", false);
//     RewardUtils::AddData(hero, true, AnalyticsConstants::HERO_UNLOCK, "3", false);
#pragma once
#include <string>
#include <vector>

#include "data/hero_type.h"
#include "data/item.h"

struct RuneItem;

struct RewardUtils {
    // `source` and `sourceId` tell whoever counts where it came from; `isPurchase` that it was paid for in
    // the store. With `isSaveData` the changed records are saved, else the caller has them saved.
    static void AddData(const BaseItem& data, bool isSaveData, std::string_view source,
                        const std::string& sourceId = "", bool isPurchase = false);
    static void AddData(const std::vector<BaseItem>& data, bool isSaveData, std::string_view source,
                        const std::string& sourceId = "", bool isPurchase = false);
    // Runes with their star and level; they are saved in any case. Those of any kind get one each.
    static void AddData(const RuneItem& data, std::string_view source, const std::string& sourceId = "",
                        bool isPurchase = false);
    // Takes a price, which is given as a positive quantity.
    static void AddSpentData(const BaseItem& item, bool isSaveData, std::string_view source,
                             const std::string& sourceId = "", bool isPurchase = false);

    // Under which names an item is counted.
    static std::string GetAnalyticsCategory(ItemType type);
    static std::string GetCategoryBranch(ItemType type);
    static bool IsTypeHeroSkin(ItemType type) { return ::IsTypeHeroSkin(type); }
    static HeroType GetHeroType(ItemType type) { return ::GetHeroType(type); }

    // Equal things are added up, in the order in which they first came; runes stay single.
    static std::vector<BaseItem> CompactGift(const std::vector<BaseItem>& gifts);
    // A reward that the player chooses, or that chance does.
    static bool IsCustomSelected(const BaseItem& item);
    static bool IsRandomItem(const BaseItem& item);
    // The rubies in place of a hero or late tower that the player has already; nothing for other things.
    static BaseItem GetConvertRewardToRuby(const BaseItem& item);
};
