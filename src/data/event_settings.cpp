/*
 * Ties each field of EventSettings to the text key under which the settings data carries it.
 * Describe only hands key and member pointer to the type description; it reads no values itself.
 * Key and member name are separate, so a member can be renamed freely, while a changed key no
 * longer matches the data.
 */
#include "data/event_settings.h"

void EventSettings::Describe(Type<EventSettings>& t) {
    t.Field("battlePassItems", &EventSettings::battlePassItems);
    t.Field("premiumBundle", &EventSettings::premiumBundle);
    t.Field("bundleDaily", &EventSettings::bundleDaily);
    t.Field("bundleWeekly", &EventSettings::bundleWeekly);
    t.Field("bundleMonthly", &EventSettings::bundleMonthly);
    // The variants have keys of their own, so the data can hold both sets side by side.
    t.Field("bundleDailyABTest", &EventSettings::bundleDailyABTest);
    t.Field("bundleWeeklyABTest", &EventSettings::bundleWeeklyABTest);
    t.Field("bundleMonthlyABTest", &EventSettings::bundleMonthlyABTest);
    t.Field("heroSkinOffer1", &EventSettings::heroSkinOffer1);
    t.Field("heroSkinOffer2", &EventSettings::heroSkinOffer2);
    t.Field("heroSkinOffer3", &EventSettings::heroSkinOffer3);
    t.Field("heroesSelected", &EventSettings::heroesSelected);
    t.Field("skinsSelected", &EventSettings::skinsSelected);
    t.Field("blackFridayBundle", &EventSettings::blackFridayBundle);
    t.Field("maxHalloweenEnergy", &EventSettings::maxHalloweenEnergy);
    t.Field("maxChristmasEnergy", &EventSettings::maxChristmasEnergy);
    t.Field("maxNewYearEnergy", &EventSettings::maxNewYearEnergy);
    t.Field("halloweenCampaignRewards", &EventSettings::halloweenCampaignRewards);
    t.Field("christmasCampaignRewards", &EventSettings::christmasCampaignRewards);
    t.Field("newYearCampaignRewards", &EventSettings::newYearCampaignRewards);
    // Each tier is a ListShopItemData, whose own description names one list, "items". The data is
    // therefore one level deeper than for the bundles below, which are plain lists of offers.
    t.Field("halloweenTiers", &EventSettings::halloweenTiers);
    t.Field("christmasTiers", &EventSettings::christmasTiers);
    t.Field("newYearTiers", &EventSettings::newYearTiers);
    t.Field("halloweenBundle", &EventSettings::halloweenBundle);
    t.Field("christmasBundle", &EventSettings::christmasBundle);
    t.Field("newYearBundle", &EventSettings::newYearBundle);
    t.Field("halloweenBattlePassItems", &EventSettings::halloweenBattlePassItems);
    t.Field("christmasBattlePassItems", &EventSettings::christmasBattlePassItems);
    t.Field("newYearBattlePassItems", &EventSettings::newYearBattlePassItems);
    // A single offer each, not a list, as with premiumBundle.
    t.Field("halloweenBattlePassPremium", &EventSettings::halloweenBattlePassPremium);
    t.Field("christmasBattlePassPremium", &EventSettings::christmasBattlePassPremium);
    t.Field("newYearBattlePassPremium", &EventSettings::newYearBattlePassPremium);
}
