#include "data/event_settings.h"

void EventScriptableObject::Describe(Type<EventScriptableObject>& t) {
    t.Field("battlePassItems", &EventScriptableObject::battlePassItems);
    t.Field("premiumBundle", &EventScriptableObject::premiumBundle);
    t.Field("bundleDaily", &EventScriptableObject::bundleDaily);
    t.Field("bundleWeekly", &EventScriptableObject::bundleWeekly);
    t.Field("bundleMonthly", &EventScriptableObject::bundleMonthly);
    t.Field("bundleDailyABTest", &EventScriptableObject::bundleDailyABTest);
    t.Field("bundleWeeklyABTest", &EventScriptableObject::bundleWeeklyABTest);
    t.Field("bundleMonthlyABTest", &EventScriptableObject::bundleMonthlyABTest);
    t.Field("heroSkinOffer1", &EventScriptableObject::heroSkinOffer1);
    t.Field("heroSkinOffer2", &EventScriptableObject::heroSkinOffer2);
    t.Field("heroSkinOffer3", &EventScriptableObject::heroSkinOffer3);
    t.Field("heroesSelected", &EventScriptableObject::heroesSelected);
    t.Field("skinsSelected", &EventScriptableObject::skinsSelected);
    t.Field("blackFridayBundle", &EventScriptableObject::blackFridayBundle);
    t.Field("maxHalloweenEnergy", &EventScriptableObject::maxHalloweenEnergy);
    t.Field("maxChristmasEnergy", &EventScriptableObject::maxChristmasEnergy);
    t.Field("maxNewYearEnergy", &EventScriptableObject::maxNewYearEnergy);
    t.Field("halloweenCampaignRewards", &EventScriptableObject::halloweenCampaignRewards);
    t.Field("christmasCampaignRewards", &EventScriptableObject::christmasCampaignRewards);
    t.Field("newYearCampaignRewards", &EventScriptableObject::newYearCampaignRewards);
    t.Field("halloweenTiers", &EventScriptableObject::halloweenTiers);
    t.Field("christmasTiers", &EventScriptableObject::christmasTiers);
    t.Field("newYearTiers", &EventScriptableObject::newYearTiers);
    t.Field("halloweenBundle", &EventScriptableObject::halloweenBundle);
    t.Field("christmasBundle", &EventScriptableObject::christmasBundle);
    t.Field("newYearBundle", &EventScriptableObject::newYearBundle);
    t.Field("halloweenBattlePassItems", &EventScriptableObject::halloweenBattlePassItems);
    t.Field("christmasBattlePassItems", &EventScriptableObject::christmasBattlePassItems);
    t.Field("newYearBattlePassItems", &EventScriptableObject::newYearBattlePassItems);
    t.Field("halloweenBattlePassPremium", &EventScriptableObject::halloweenBattlePassPremium);
    t.Field("christmasBattlePassPremium", &EventScriptableObject::christmasBattlePassPremium);
    t.Field("newYearBattlePassPremium", &EventScriptableObject::newYearBattlePassPremium);
}
