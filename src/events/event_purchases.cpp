// What the passes, the seasons and the bundles of the week sell in the store, and what each purchase changes.
#include "data/event_settings.h"
#include "data/records/special_item.h"
#include "events/event_service.h"
#include "events/holidays/holiday_info.h"
#include "player/base_user.h"
#include "rewards/grant.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "shop/store/iap_manager.h"

namespace {

using EventGifts = std::vector<GiftItem>;

// Both variants of the bundles: the remote settings may change their mind while one is being paid.
void AddEventSettings(IAPManager& manager) {
    // The manager is given addresses, so both loops go by reference: the address of a copy would
    // be dead after its turn of the loop.
    const auto& s = Settings<EventSettings>();
    for (const auto* rows : {&s.bundleDaily, &s.bundleWeekly, &s.bundleMonthly, &s.bundleDailyABTest,
                             &s.bundleWeeklyABTest, &s.bundleMonthlyABTest, &s.halloweenBundle,
                             &s.blackFridayBundle, &s.christmasBundle, &s.newYearBundle})
        for (const ShopItemData& row : *rows) manager.AddProducts(&row);
    // These are single products and not lists, so they need a loop of their own.
    for (const auto* row : {&s.premiumBundle, &s.halloweenBattlePassPremium, &s.christmasBattlePassPremium,
                            &s.newYearBattlePassPremium})
        manager.AddProducts(row);
}
const FeatureRow<StoreShelf> kEventShelf{{.add = AddEventSettings}};

// The common last step of a purchase made in time. It returns exactly the gifts it gave, so
// callers can pass them on or append to them. The number goes along as text to mark the source.
EventGifts GiveListed(const ShopItemData& row, std::string_view source, int sourceId) {
    const EventGifts gifts = SaleGoods::OfListed(row);
    RewardUtils::GiveGifts(gifts, true, source, std::to_string(sourceId), true);
    return gifts;
}

// Else the next look at the bundles would forget one that was confirmed after its period had ended.
EventGifts GivePeriodBundle(const ShopItemData& row, std::string_view source) {
    PeriodBundles& record = BaseUser::Instance().LastingEvents.periodBundles;
    record.RenewPeriods();
    // The count is kept under imageId, and the same number marks the source of the gifts.
    record.AddNumberPurchased(row.imageId);
    return GiveListed(row, source, row.imageId);
}

EventGifts GiveBattlePass(const ShopItemData& row, std::string_view source) {
    BattlePassEventData& record = BaseUser::Instance().LastingEvents.battlePassEventData;
    // Premium is set and queued for saving before the goods are given. The source is marked by
    // row.id here, unlike the period bundles, which use imageId.
    record.SetPremium(1);
    record.QueueSave();
    return GiveListed(row, source, row.id);
}

// The store may confirm when the season is over.
EventGifts GiveAfterHoliday(EventType season, EventGifts gifts, std::string_view source, int sourceId) {
    // The exchange comes before the giving, and the exchanged list is what is returned, so the
    // caller learns what the player really received and not what the product listed.
    gifts = HolidayInfo::Of(season).InRubies(std::move(gifts));
    RewardUtils::GiveGifts(gifts, true, source, std::to_string(sourceId), true);
    return gifts;
}

template <EventType Season>
EventGifts GiveHolidayBundle(const ShopItemData& row, std::string_view source) {
    // The season is a template argument because the table of kinds holds plain functions, which
    // are handed only the row and the source.
    HolidayRecord& season = HolidayInfo::Of(Season).Record();
    // A late bundle is paid in exchanged form and returns before the count below, so it uses up
    // nothing of a limit. Both ways mark the source with the same BundleKey.
    if (EventService::IsEventOff(Season))
        return GiveAfterHoliday(Season, SaleGoods::OfListed(row), source, season.BundleKey(row));
    season.BundlesBought.AddNumberPurchased(season.BundleKey(row));
    season.QueueSave();
    return GiveListed(row, source, season.BundleKey(row));
}

// One that comes too late to be claimed from gives at once all that it would have opened.
template <EventType Season>
EventGifts GiveBoughtHolidayPass(const ShopItemData& row, std::string_view source) {
    // In this branch the premium flag stays as it is, because the item that would switch it on is
    // not given. The steps are paid here instead.
    if (EventService::IsEventOff(Season)) {
        const HolidayRecord& season = HolidayInfo::Of(Season).Record();
        // The rules are kept in a local, so the steps stay alive for the whole loop.
        const HolidayRules rules = season.Rules();
        EventGifts gifts = SaleGoods::OfListed(row);
        // A step counts as reached when its wave equals the points or lies below them. With 12
        // points and steps at waves 5, 10 and 15, the first two are added to the listed goods and
        // the third is left out.
        for (const BattlePassItemData& step : rules.steps)
            if (step.wave <= season.PassPoints()) AppendGifts(gifts, SaleGoods::OfStep(row, step));
        return GiveAfterHoliday(Season, gifts, source, 0);
    }
    // This item has the type of the pass itself, and giving it leads to GiveHolidayPass, which
    // switches premium on. The listed goods follow separately.
    RewardUtils::GiveGifts(BaseItem(0, 1, row.type), true, source, "0", true);
    return GiveListed(row, source, 0);
}

// Reached through the grant of an item and not from the table of purchases, so a pass that comes
// from elsewhere as a gift is switched on in the same way.
void GiveHolidayPass(Grant& grant) {
    EventData& events = BaseUser::Instance().EventData;
    const ItemType type = grant.item.type;
    // Each line can only switch its flag on: for a Christmas pass the second becomes true and the
    // other two keep their value. A plain assignment would take away a pass bought for another
    // season.
    events.halloweenEventData.IsBattlePassPremium |= type == ItemType::HalloweenBattlePassPremium;
    events.christmasEventData.IsBattlePassPremium |= type == ItemType::ChristmasBattlePassPremium;
    events.newYearEventData.IsBattlePassPremium |= type == ItemType::NewYearBattlePassPremium;
    grant.Save(events);
    grant.LogToAnalytics(0);
}
// Types listed here must each have a line in GiveHolidayPass, otherwise the grant would change no
// flag.
GRANT(GiveHolidayPass, ItemType::HalloweenBattlePassPremium, ItemType::ChristmasBattlePassPremium,
      ItemType::NewYearBattlePassPremium);

EventGifts GiveOnBlackFriday(const ShopItemData& row, std::string_view source) {
    BlackFridayEventData& record = BaseUser::Instance().EventData.blackFridayEventData;
    // One that is confirmed late takes nothing from next year's limit.
    if (!EventService::IsEventOff(EventType::BlackFriday)) record.BundlesBought.AddNumberPurchased(row.id);
    record.QueueSave();
    // A plain bundle is done here, with row.id as its source. The investments go on with imageId
    // as the source, though the limit above counts all of them under row.id.
    if (row.type == ItemType::BlackFriday) return GiveListed(row, source, row.id);
    EventGifts gifts = GiveListed(row, source, row.imageId);
    // The goods of the row come first, then what the plan pays at its beginning. Whatever is not
    // the normal investment begins the big plan, so a further type sent to this function would
    // need a case of its own.
    AppendGifts(gifts, row.type == ItemType::BlackFridayInvestNormal ? RewardUtils::BeginSmallPlan(source)
                                                                     : RewardUtils::BeginBigPlan(source));
    return gifts;
}

using EventKind = FeatureRow<PurchaseKind>;
// Ties each type of product to the function that pays it out. GiveOnBlackFriday serves three rows
// and tells them apart by row.type.
const EventKind kEventKinds[] = {
    EventKind({ItemType::WeekBundle, "event_week_bundle", GivePeriodBundle}),
    EventKind({ItemType::BattlePassPremium, "battle_pass", GiveBattlePass}),
    EventKind({ItemType::HalloweenBundle, "halloween", GiveHolidayBundle<EventType::VirenHalloween>}),
    EventKind({ItemType::ChristmasBundle, "christmas", GiveHolidayBundle<EventType::MerryChristmas>}),
    EventKind({ItemType::NewYearBundle, "newyear", GiveHolidayBundle<EventType::NewYear>}),
    EventKind({ItemType::HalloweenBattlePassPremium, "halloween_premium",
               GiveBoughtHolidayPass<EventType::VirenHalloween>}),
    EventKind({ItemType::ChristmasBattlePassPremium, "christmas_premium",
               GiveBoughtHolidayPass<EventType::MerryChristmas>}),
    EventKind(
        {ItemType::NewYearBattlePassPremium, "newyear_premium", GiveBoughtHolidayPass<EventType::NewYear>}),
    EventKind({ItemType::BlackFriday, "black_friday", GiveOnBlackFriday}),
    EventKind({ItemType::BlackFridayInvestPremium, "black_friday_invest_premium", GiveOnBlackFriday}),
    EventKind({ItemType::BlackFridayInvestNormal, "black_friday_invest", GiveOnBlackFriday}),
};

}  // namespace
