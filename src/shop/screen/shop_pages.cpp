/*
 * Fills the shop's pages with cards and switches between the pages of a group. A page's Load
 * chooses its rows and makes the cards, while ReloadData only refreshes the cards that are there.
 * A group calls Load on the page whose tab is chosen, and again for a new day, so that the choice
 * of rows is made anew. The pages here filter a copy of the table's rows, never the table.
 */
#include "shop/screen/shop_pages.h"

#include "data/records/shop.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/notification_center.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/lists.h"
#include "framework/widgets/tab_bar.h"
#include "player/base_user.h"
#include "shop/offers/tower_badges.h"
#include "shop/screen/auto_scroll_card.h"

REGISTER_COMPONENT(ShopPage);
REGISTER_COMPONENT(ContentTopaz);
REGISTER_COMPONENT(ContentSale);
REGISTER_COMPONENT(ContentAutoScroll);
REGISTER_COMPONENT(ContentTowerPurple);
REGISTER_COMPONENT(ContentTowerDragon);
REGISTER_COMPONENT(ShopGroup);
REGISTER_COMPONENT(ShopTabTowers);

// ---- pages ----

void ShopPage::Describe(Type<ShopPage>& t) {
    t.Base<Component>();
    t.Field("table", &ShopPage::table);
    t.Field("ContentGo", &ShopPage::ContentGo);
    t.Field("itemTemplate", &ShopPage::itemTemplate);
    t.Field("scrollView", &ShopPage::scrollView);
}

void ShopPage::OnEnable() { Start(ScrollToFirst()); }

Routine ShopPage::ScrollToFirst() {
    // Waits for the end of the frame, so that cards filled during it are in place before the list
    // is scrolled.
    co_await EndOfFrame();
    scrollView->Scroll(0, 0);
}

// Returns the shared list of row pointers. Copy it before erasing or reordering; the copy is
// cheap, as the rows themselves stay where they are.
const ShopPage::Rows& ShopPage::AllRows() const {
    return BaseData::Instance().GetTableRows<ShopItemData>(table);
}

void ShopPage::SetData(const Rows& list) {
    listItemUI = Fill<ShopItemUI>(*ContentGo, *itemTemplate, list,
                                  [](ShopItemUI& card, const ShopItemData* row) { card.SetData(row); });
}

// Adds and removes no cards. When an offer opens or runs out, Load is needed.
void ShopPage::ReloadData() {
    for (const auto& card : listItemUI) card->ReloadData();
}

void ContentTopaz::Load() {
    Rows rows = AllRows();
    std::erase_if(rows, [](const ShopItemData* row) { return row->quantity == 0; });
    SetData(rows);
}

void ContentSale::Describe(Type<ContentSale>& t) {
    t.Base<ShopPage>();
    t.Field("emptyGo", &ContentSale::emptyGo);
}

// Takes the list by value, so the caller's rows stay whole.
ShopPage::Rows ContentSale::OpenOnes(Rows rows) {
    std::erase_if(rows, [](const ShopItemData* row) {
        return !BaseUser::Instance().ShopData.CheckOpenSaleBundle(
            dynamic_cast<const SaleBundleItemData*>(row));
    });
    return rows;
}

void ContentSale::Load() {
    for (const auto& later : emptyGo) later->SetParent(Object());  // else they would become cards
    SetData(OpenOnes(AllRows()));
    for (const auto& later : emptyGo) {
        // The placeholders fill up a page with no card or just one. From two cards on they stay
        // hidden and outside the content.
        later->SetActive(listItemUI.size() < 2);
        if (later->IsSelfActive()) later->SetParent(*ContentGo);
    }
}

void ContentAutoScroll::Load() {
    const auto cards =
        Fill<AutoScrollUI>(*ContentGo, *itemTemplate, AutoScrollData::All(),
                           [](AutoScrollUI& card, const AutoScrollData& entry) { card.SetData(entry); });
    // These cards come from a list of their own and not from the table, so SetData is passed by.
    // They are still noted in listItemUI, or ReloadData would miss them.
    listItemUI.clear();
    for (const auto& card : cards) listItemUI.emplace_back(card.Get());
}

void ContentTowerPurple::Load() {
    Rows rows = AllRows();
    // The smaller of the two sizes is taken because growing the list would add null rows.
    rows.resize(std::min<size_t>(rows.size(), kCount));
    SetData(rows);
}

void ContentTowerDragon::Load() {
    Rows rows = AllRows();
    // Begins where the purple page stops, so over one table the two share no row and lose none.
    // With fewer rows than kCount nothing is left, and the page is empty.
    rows.erase(rows.begin(),
               rows.begin() + std::min<ptrdiff_t>(std::ssize(rows), ContentTowerPurple::kCount));
    // The first of the remaining rows goes to the end: A, B, C becomes B, C, A. The check is
    // needed because an empty list has no begin() + 1.
    if (!rows.empty()) std::rotate(rows.begin(), rows.begin() + 1, rows.end());
    SetData(rows);
}

// ---- groups ----

void ShopGroup::Describe(Type<ShopGroup>& t) {
    t.Base<Component>();
    t.Field("tabBar", &ShopGroup::tabBar);
    t.Field("listContent", &ShopGroup::listContent);
    t.Action("OnTabBarChanged", &ShopGroup::OnTabBarChanged);
    t.Action("OnNewDay", &ShopGroup::OnNewDay);
}

void ShopGroup::OpenPage(int subTab) { tabBar->SetSelected(subTab); }

void ShopGroup::OnTabBarChanged(int index) {
    // The order of listContent must match that of the tabs. An index outside it, such as -1, is
    // ignored.
    if (index >= 0 && index < std::ssize(listContent)) listContent[static_cast<size_t>(index)]->Load();
}

// Loads the open page in full, since a new day can change which rows are on offer.
void ShopGroup::OnNewDay() { OnTabBarChanged(tabBar->activeIndex); }

void ShopTabTowers::OnWake() {
    EventDispatcher::Instance().RegisterListener(EventID::ReloadShopTower,
                                                 {this, &ShopTabTowers::HandleReloadShopTower});
}

void ShopTabTowers::OpenPage(int subTab) {
    ShopGroup::OpenPage(subTab);
    PostTowerBadges();
}

void ShopTabTowers::HandleReloadShopTower(Referable*, const Data&) {
    // A hidden group skips the event and does no work for pages that nobody sees.
    if (IsActive()) OnTabBarChanged(tabBar->activeIndex);
}
