// How things come to the player and leave him: rewards, what he buys, what he pays (only the workshop's
// hammers and the exchange's hero pieces pass it by). Whoever takes a price looks first whether he can pay.
//
//     RewardUtils::PayPrice(price, true, AnalyticsConstants::HERO_UNLOCK, "3", false);
//     RewardUtils::GiveGifts(hero, true, AnalyticsConstants::HERO_UNLOCK, "3", false);
//
// What each type of item does stands in the table of grant.h.
#pragma once
#include <string>
#include <vector>

#include "data/hero_type.h"
#include "data/item.h"

struct SaleBundleItemData;
struct ShopItemData;
struct ShopUnlockHeroItemData;

struct RewardUtils {
    // `source` and `sourceId` tell whoever counts where it came from; `isPurchase` that it was paid for in
    // the store. With `isSaveData` the changed records are saved, else the caller has them saved.
    static void GiveGifts(const GiftItem& data, bool isSaveData, std::string_view source,
                          const std::string& sourceId = "", bool isPurchase = false);
    static void GiveGifts(const std::vector<GiftItem>& data, bool isSaveData, std::string_view source,
                          const std::string& sourceId = "", bool isPurchase = false);
    // The price is given as a positive quantity.
    static void PayPrice(const BaseItem& item, bool isSaveData, std::string_view source,
                         const std::string& sourceId = "", bool isPurchase = false);

    // Under which names an item is counted.
    static std::string GetAnalyticsCategory(ItemType type);
    static std::string GetCategoryBranch(ItemType type);
    static bool IsTypeHeroSkin(ItemType type) { return ::IsTypeHeroSkin(type); }
    static HeroType GetHeroType(ItemType type) { return ::GetHeroType(type); }

    // ---- lists of gifts ----
    static std::vector<GiftItem> ToList(const GiftItem& item) { return {item}; }
    // With what its special items stand for.
    static std::vector<GiftItem> RollGifts(const std::vector<GiftItem>& listRewards);
    // The same, and what the player chooses is what he has chosen under that key; without a key it is left
    // out. Where he has not chosen yet he is asked, and the answer lacks that gift. The callback learns
    // whether the list is settled, and the list: at once, or after each of his choices. Take a price there.
    using GiftsCallback = Callback<bool, const std::vector<GiftItem>&>;
    static std::vector<GiftItem> ResolveChoices(const std::vector<GiftItem>& gifts, GiftsCallback callback,
                                                const std::string& key);
    // The gifts that settings give an offer, each with the key of its place.
    static std::vector<GiftItem> ResolvedGifts(const ShopItemData& data);
    // Equal things are added up, in the order in which they first came; runes stay single.
    static std::vector<GiftItem> CompactGift(const std::vector<GiftItem>& gifts);
    // What the gods' chests hold, drawn and added up. Each entry is one chest, whatever its quantity.
    static std::vector<GiftItem> ContentsOfChests(const std::vector<GiftItem>& listChestDrop);
    // A reward that the player chooses, or that chance does.
    static bool IsPlayersChoice(const BaseItem& item);
    static bool IsRandomItem(const BaseItem& item);
    // The rubies in place of a hero, look or late tower that he has already; nothing for other things.
    static BaseItem RubiesInstead(const BaseItem& item);

    // ---- what the store has sold: each grants what the row gives and answers it; nothing without a row ----
    static std::vector<GiftItem> AddUnlockHeroDataPurchase(const ShopUnlockHeroItemData* data,
                                                           std::string_view source);
    // The row's one item with its bonus.
    static std::vector<GiftItem> GivePack(const ShopItemData* data, std::string_view source);
    static constexpr auto AddGemDataPurchase = GivePack, AddTopazDataPurchase = GivePack,
                          AddStaminaDataPurchase = GivePack, AddMileageDataPurchase = GivePack;
    static std::vector<GiftItem> AddSaleBundleDataPurchase(const SaleBundleItemData* data,
                                                           std::string_view source);
    static constexpr auto AddSaleHeroBundleDataPurchase = AddSaleBundleDataPurchase;
    // The plan's first gift, and its first day.
    static std::vector<GiftItem> BeginSmallPlan(std::string_view source);
    static std::vector<GiftItem> BeginBigPlan(std::string_view source);
    // Also for a tower that stars or quests have earned, which is no purchase.
    static std::vector<GiftItem> AddUnlockTowerPurpleData(const ShopUnlockHeroItemData* data,
                                                          bool isPurchase);

    // ---- whether he owns it already; without a row there is nothing to buy ----
    static bool HasHero(int heroId);
    static bool CheckReceivedUnlockHero(const ShopUnlockHeroItemData* data);
    static bool CheckUnlockTower(int id);
    // All its heroes; for a bundle without any, the product.
    static bool CheckReceivedSaleBundleHero(const SaleBundleItemData* data);
    static constexpr auto CheckReceivedSaleBundleAllHero = CheckReceivedSaleBundleHero;

    // ---- nobody calls these at present ----
    static bool CheckReceivedUnlockTowerPurple(const ShopUnlockHeroItemData* data);
};
