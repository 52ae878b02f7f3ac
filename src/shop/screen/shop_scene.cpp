/*
 * Runs the shop screen: the tab bar chooses a group, the group opens one of its pages, and the
 * banner turns by itself and leads to two of those pages. A choice made from code goes through
 * SelectTab, which leaves the wanted page in activeSubIndex before it sets the bar;
 * OnTabBarChanged then uses that number up. The number of the last group lives in a service
 * outside the screen, so a later visit can start there. Purchases and other changes reach the open
 * page through the ReloadShop event, and the badges are posted again after it.
 */
#include "shop/screen/shop_scene.h"

#include "cloud/auth.h"
#include "cloud/ownership.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/rows/world_map_rows.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/lists.h"
#include "framework/widgets/tab_bar.h"
#include "home/daily_badges.h"
#include "player/base_user.h"
#include "shop/offers/tower_badges.h"
#include "shop/screen/rune_summon.h"
#include "shop/screen/shop_pages.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(ResourceBannerUi);
REGISTER_COMPONENT(PlansBannerUi);
REGISTER_COMPONENT(ShopScene);

static const FeatureRow<WorldMapDoor> kShopDoor{{
    .place = DoorPlace::Menus,
    .order = 5,
    .button = "BtnMenuShop",
    .icon = "UI/shop",
    .text = "worldmap/shop",
    .badge = BadgeType::Shop,
    .scene = SceneNameConstants::SHOP,
    .countsTime = true,
}};
static const FeatureRow<WorldMapBadge> kShopBadge{{
    .order = 8,
    .type = BadgeType::Shop,
    .count =
        [] {
            const ShopData& shop = BaseUser::Instance().ShopData;
            // The free rune counts only while the server can be reached; a purple tower that can
            // be unlocked counts offline too.
            const bool isWaiting = (NoConnectionPanel::IsServerThere() && shop.CheckCanFreeOpenRune()) ||
                                   shop.CheckCanUnlockNewTowerPurple();
            // The answer is yes or no, so the number of things that wait does not show on the
            // door.
            return isWaiting ||
                   DailyBadges::ShowsAfterFirstDay("BtnMenuShop", shop.GetCountNotifyBadge() > 0);
        },
}};

// ---- the banner ----

void ItemBannerController::Describe(Type<ItemBannerController>& t) {
    t.Base<Component>();
    t.Action("ItemClick", &ItemBannerController::ItemClick);
}

void ItemBannerController::InitBanner(int id, Callback<int> onClick) {
    idBanner = id;
    bannerClick = std::move(onClick);
}

// Takes the key of a text, not the text: the key is translated first and then set into the
// translated title.
static std::string BannerTitle(std::string_view tab) {
    return LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_PACKAGE_TITLE, {LocalizeUtils::GetText(tab)});
}

void ResourceBannerUi::Describe(Type<ResourceBannerUi>& t) {
    t.Base<ItemBannerController>();
    t.Field("titleBanner", &ResourceBannerUi::titleBanner);
}

void ResourceBannerUi::OnEnable() { titleBanner->SetText(BannerTitle("shop/nametab_package")); }

void PlansBannerUi::Describe(Type<PlansBannerUi>& t) {
    t.Base<ItemBannerController>();
    t.Field("titleBanner", &PlansBannerUi::titleBanner);
    t.Field("title30DaysBanner", &PlansBannerUi::title30DaysBanner);
}

void PlansBannerUi::OnEnable() {
    titleBanner->SetText(BannerTitle(LocalizeKey::SHOP_SUBSCRIPTION_TITLE));
    const std::string days = LocalizeUtils::GetText("shop/thirty_days");
    for (const auto& label : title30DaysBanner) label->SetText(days);
}

// The remainder leads from the last page back to the first: with 3 pages, page 2 gives (2 + 1) % 3
// = 0. There must be at least one page.
void ShopScene::TurnBanner() { banner->TurnToPage((banner->currentPage + 1) % banner->pageCount); }

// The ids are those that OnWake has given out: 0 opens the plans, 1 the packages, and a banner
// beyond these leads nowhere.
void ShopScene::BannerClick(int id) {
    if (id > 1) return;
    SelectTab(static_cast<int>(ShopTabMainType::Special),
              static_cast<int>(id == 0 ? SubTabSpecial::Plans : SubTabSpecial::Package));
}

// ---- the screen ----

namespace {
// Outlasts the screen, which opens where the player has left it.
struct LastShopGroup : Referable {
    int index = 0;
};
}  // namespace

void ShopScene::Describe(Type<ShopScene>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &ShopScene::tabBar);
    t.Field("listContent", &ShopScene::listContent);
    t.Field("tabRuneKeyObj", &ShopScene::tabRuneKeyObj);
    t.Field("tabMileageObj", &ShopScene::tabMileageObj);
    t.Field("tabTowerObj", &ShopScene::tabTowerObj);
    t.Field("tabAutoScroll", &ShopScene::tabAutoScroll);
    t.Field("tabEnergyObj", &ShopScene::tabEnergyObj);
    t.Field("title", &ShopScene::title);
    t.Field("banner", &ShopScene::banner);
    t.Field("runePage", &ShopScene::runePage);
    t.Action("OnTabBarChanged", &ShopScene::OnTabBarChanged);
    t.Action("OnClickExit", &ShopScene::OnClickExit);
}

void ShopScene::OnWake() {
    EventManager::PlayerRestored += {this, &ShopScene::HandleOnRestoreData};
    EventDispatcher::Instance().RegisterListener(EventID::ReloadShop, {this, &ShopScene::HandleReloadShop});
    // The pages are numbered in the order in which ForEach meets them. BannerClick goes by these
    // numbers, so moving a page within the banner changes where it leads.
    int id = 0;
    banner->Object().ForEach<ItemBannerController>([&](ItemBannerController& page) {
        page.InitBanner(id++, {this, &ShopScene::BannerClick});
    });
}

void ShopScene::OnDestroy() { EventManager::PlayerRestored -= {this, &ShopScene::HandleOnRestoreData}; }

// The page stands before the screen slides in.
void ShopScene::OnSet(const Data& data) {
    // Below 0 means not asked for. {1, 3} opens page 3 of group 1, the packages; data of another
    // type, or a list that has not exactly two numbers, opens the last group at its first page.
    std::vector<int> wanted{-1, -1};
    if (data.Is<std::vector<int>>() && data.Get<std::vector<int>>().size() == 2)
        wanted = data.Get<std::vector<int>>();
    SelectTab(wanted[0] >= 0 ? wanted[0] : World::Instance().Service<LastShopGroup>().index, wanted[1]);
}

void ShopScene::OnShow() {
    title->SetText(Ownership::IsVisitor()
                       ? Wording::Named(LocalizeUtils::GetText("shop/title"), Auth::AccountName())
                       : "shop/title");
    // Ends in OnHide; without that the banner would go on turning behind other screens.
    TimerService::Instance().InvokeRepeating(this, &ShopScene::TurnBanner, 5, 5);
    TutorialManager::Instance().LeadOn(AnyTutorialConstants::FOCUS_SHOP_TAB,
                                       AnyTutorialConstants::FOCUS_EQUIP_TAB);
}

void ShopScene::OnHide() {
    TimerService::Instance().CancelInvoke(this, &ShopScene::TurnBanner);
    runePage->Leave();
}

void ShopScene::SelectTab(int indexTab, int indexSubTab) {
    runePage->Leave();
    // Must be set before the bar is, because OnTabBarChanged takes the page from here.
    activeSubIndex = indexSubTab;
    tabBar->SetSelected(indexTab);
}

void ShopScene::OnTabBarChanged(int index) {
    using enum ShopTabMainType;
    // Kept twice: the screen's own number goes back to -1 when a player is restored, the one in
    // the service stays.
    activeIndex = World::Instance().Service<LastShopGroup>().index = index;
    const auto group = static_cast<ShopTabMainType>(index);
    tabEnergyObj->SetActive(group == Consumables);
    tabRuneKeyObj->SetActive(group == Equipment);
    tabMileageObj->SetActive(group == Mileage);
    tabTowerObj->SetActive(group == UnlockTower);
    tabAutoScroll->SetActive(group == AutoSkill);
    // The wanted page serves once: exchange leaves 0, so the next tap on the bar opens a first
    // page. A -1 is raised to 0 as well.
    listContent.at(static_cast<size_t>(index))->OpenPage(std::max(std::exchange(activeSubIndex, 0), 0));
    PostBadges();  // a dot hears of them only once its group has been open
}

// A closed shop is filled when it opens again.
void ShopScene::HandleReloadShop(Referable*, const Data& page) {
    // After a player is restored no group counts as open until one is chosen, and there is nothing
    // to fill.
    if (!IsActive() || activeIndex < 0) return;
    ShopGroup& group = *listContent.at(static_cast<size_t>(activeIndex));
    // An event that brings a number opens that page; without one the page that is open is filled
    // anew.
    group.OpenPage(page.GetOr(group.tabBar->activeIndex));
    PostBadges();
}

void ShopScene::PostBadges() {
    const BaseUser& user = BaseUser::Instance();
    NotificationCenter& center = NotificationCenter::DefaultCenter();
    center.PostNotificationBadge(BadgeType::ReceiveKeyOpenRune, user.ShopData.CheckCanFreeOpenRune());
    PostTowerBadges();
    center.PostNotificationBadge(BadgeType::AutoSkill, user.ProgressData.autoSkillData.HasVideo());
}
