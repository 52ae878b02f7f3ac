// The page of the bundles: a tab for the day, the week and the month, and when each begins anew.
#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "events/event_screen.h"
#include "events/period_bundles.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/badge.h"
#include "player/base_user.h"
#include "rewards/item_view.h"
#include "shop/offers/period_bundle_card.h"
#include "shop/store/late_purchases.h"

static PeriodBundles& PeriodBundlesRecord() { return BaseUser::Instance().LastingEvents.periodBundles; }

// Or no dot would tell of the free bundle of a new day.
static const FeatureRow<WorldMapStep> kRenewBundles{
    {.moment = VisitMoment::EnergyReloaded,
     .run = [](WorldMapScene&) { PeriodBundlesRecord().RenewPeriods(); }}};

// The cards of one period; its first child is their model.
class BundleWeekContent final : public Component {
  public:
    Ref<BadgeUI> badgeUI;  // on its tab

    static void Describe(Type<BundleWeekContent>& t) {
        t.Base<Component>();
        t.Field("badgeUI", &BundleWeekContent::badgeUI);
    }

    void SetData(const std::vector<ShopItemData>& rows, const std::string& category) {
        Fill<PeriodBundleCard>(Object(), rows, [&](PeriodBundleCard& card, const ShopItemData& row, int i) {
            card.counts = &PeriodBundlesRecord();
            card.SetData(&row);
            // Index 2 under "weekly" gives "weekly_2". The same name goes into the log data, so
            // renaming a category also changes what is logged.
            card.Object().name = category + "_" + std::to_string(i);
            card.SetLogData("event", card.Object().name, i);
            card.Object().GetInChildren<ListItemViewUI>()->SetData(row.gifts);
        });
    }
};
REGISTER_COMPONENT(BundleWeekContent);

class BundleWeekController final : public EventContainer {
  public:
    Ref<TabBar> tabBar;
    Ref<TimeRemainUI> timeReset;
    // A page's place must match the value of its period, because OnTabBarChanged and UpdateBadge
    // cast the index straight to a BundlePeriod.
    std::vector<Ref<BundleWeekContent>> listContent;  // by the BundlePeriod

    static void Describe(Type<BundleWeekController>& t) {
        t.Base<Component>();
        t.Field("tabBar", &BundleWeekController::tabBar);
        t.Field("timeReset", &BundleWeekController::timeReset);
        t.Field("listContent", &BundleWeekController::listContent);
        t.Action("OnTabBarChanged", &BundleWeekController::OnTabBarChanged);
        t.Action("ShowToday", &BundleWeekController::ShowToday);
    }

    void OnWake() override { LatePurchases::Follow(this, &BundleWeekController::ShowAnew); }
    void OnEnable() override {
        EventDispatcher::Instance().RegisterListener(EventID::ReloadBundleWeek,
                                                     {this, &BundleWeekController::HandleReload});
    }
    void OnDisable() override {
        // Must name the same method as OnEnable, or the page would go on hearing reloads while it
        // is disabled.
        EventDispatcher::Instance().RemoveListener(EventID::ReloadBundleWeek,
                                                   {this, &BundleWeekController::HandleReload});
    }

    void ShowPage(bool) override { ShowToday(); }

  private:
    void ShowToday() {
        // Renewed before anything is drawn, so that the end times and claims read afterwards
        // belong to the current day, week and month.
        PeriodBundlesRecord().RenewPeriods();
        // An index below 0 becomes 0, the daily tab; a tab already chosen stays.
        tabBar->SetSelected(std::max(tabBar->activeIndex, 0));
        UpdateBadge();
    }

    void OnTabBarChanged(int index) {
        const PeriodBundles& record = PeriodBundlesRecord();
        // The order is that of the tabs and of listContent. A pair holds the period's end and the
        // prefix for the names of its cards.
        const std::pair<int64_t, const char*> periods[] = {
            {record.time_daily, "daily"}, {record.time_weekly, "weekly"}, {record.time_monthly, "monthly"}};
        // ShowAnew passes the tab bar's index on unchecked; one outside the three periods draws
        // nothing.
        if (index < 0 || index >= std::ssize(periods)) return;
        const auto [end, category] = periods[index];
        // An end of 5000 with the clock at 4400 leaves 600 seconds.
        timeReset->ComesIn(LocalizeKey::REFRESH_IN, end - TimeManager::Instance().SeasonNowInSeconds());
        listContent.at(static_cast<size_t>(index))
            ->SetData(GetBundles(static_cast<BundlePeriod>(index)), category);
    }

    void UpdateBadge() {
        // Counts along with the pages, so the first page asks for period 0. The badge of the whole
        // page is brought up to date after those of the tabs.
        int period = 0;
        for (const auto& page : listContent)
            page->badgeUI->UpdateBadge(
                PeriodBundlesRecord().CheckCanClaim(static_cast<BundlePeriod>(period++)));
        EventScene::UpdateBundleWeekEventBadge();
    }

    void HandleReload(Referable*, const Data&) { ShowAnew(); }
    // Unlike ShowToday it neither renews the periods nor selects a tab: it redraws the current one
    // after a late payment or a reload.
    void ShowAnew() {
        OnTabBarChanged(tabBar->activeIndex);
        UpdateBadge();
    }
};
REGISTER_COMPONENT(BundleWeekController);
