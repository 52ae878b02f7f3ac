// What the live events sell and how much energy they give: content/settings/event.json.
#pragma once
#include "data/hero_type.h"
#include "data/records/gift_tables.h"
#include "data/records/shop.h"
#include "data/settings.h"

// One shelf of an event's exchange.
struct ListShopItemData {
    std::vector<ShopItemData> items;
    static void Describe(Type<ListShopItemData>& t) { t.Field("items", &ListShopItemData::items); }
};

struct EventSettings {
    static constexpr std::string_view Name = "event";
    std::vector<BattlePassItemData> battlePassItems;  // by ascending waves
    ShopItemData premiumBundle;                       // opens the paid gifts of the pass
    // Remote settings choose between the two variants of each.
    std::vector<ShopItemData> bundleDaily, bundleWeekly, bundleMonthly;
    std::vector<ShopItemData> bundleDailyABTest, bundleWeeklyABTest, bundleMonthlyABTest;
    std::vector<HeroSkinOfferData> heroSkinOffer1, heroSkinOffer2, heroSkinOffer3;
    // What a gift may offer from which the player chooses.
    std::vector<HeroType> heroesSelected;
    std::vector<ItemType> skinsSelected;
    std::vector<ShopItemData> blackFridayBundle;

    // The three seasons. Their energy is filled up once a day.
    int maxHalloweenEnergy = 0, maxChristmasEnergy = 0, maxNewYearEnergy = 0;
    // What a victory brings, by its difficulty.
    std::vector<BaseItem> halloweenCampaignRewards, christmasCampaignRewards, newYearCampaignRewards;
    std::vector<ListShopItemData> halloweenTiers, christmasTiers, newYearTiers;
    std::vector<ShopItemData> halloweenBundle, christmasBundle, newYearBundle;
    std::vector<BattlePassItemData> halloweenBattlePassItems, christmasBattlePassItems,
        newYearBattlePassItems;
    ShopItemData halloweenBattlePassPremium, christmasBattlePassPremium, newYearBattlePassPremium;

    static void Describe(Type<EventSettings>& t);
};
