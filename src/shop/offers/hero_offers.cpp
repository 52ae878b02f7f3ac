/*
 * Sells looks for heroes the player has, and shows the popup for buying a hero. A HeroUnlock event
 * heard on the world map starts the time of a look's offer in the player's data; from then on
 * CanWear() and IsOnOffer() decide what the map's button, its popup and the scene's tabs show. A
 * tab's index is also the index in the list from GetHeroSkinOffer(), and choosing a tab hands that
 * row to HeroSkinOfferContent, which sells it through ShopService. BuyHeroPopupScene stands apart:
 * it shows what it is given and answers through two callbacks.
 */
#include "shop/offers/hero_offers.h"

#include "cloud/game_remote_config.h"
#include "data/event_settings.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/tab_bar.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "player/own_offers.h"
#include "rewards/gifts.h"
#include "rewards/item_view.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/offers/offer_sheet.h"
#include "shop/screen/shop_item.h"
#include "shop/store/late_purchases.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(HeroSkinOfferContent);
REGISTER_COMPONENT(ShopNewHeroSkinOfferScene);
REGISTER_COMPONENT(BuyHeroPopupScene);

// Variants 1 and 2 have lists of their own; 0, the default, and other values get heroSkinOffer3.
// The reference leads into the settings, and HeroSkinOfferContent keeps the address of a row from
// it.
const std::vector<HeroSkinOfferData>& GetHeroSkinOffer() {
    const auto& settings = Settings<EventSettings>();
    const int variant = GameRemoteConfig::Instance().GetValue(GameRemoteConfig::HeroSkinOffer, 0);
    Log::Info(TryFormat("[A/B Test] Hero Skin Offer {0}", {variant}).value());
    return variant == 2   ? settings.heroSkinOffer2
           : variant == 1 ? settings.heroSkinOffer1
                          : settings.heroSkinOffer3;
}

namespace {

// Both bounds count, so tab 0 is hero 5 and tab 7 is hero 12. The lists must keep the same order,
// as the tabs index straight into them.
constexpr int kFirstHeroWithSkinOffer = 5, kLastHeroWithSkinOffer = 12;

EventHeroSkinOfferData& SkinOffers() { return BaseUser::Instance().ShopData.EventHeroSkinOfferData; }

// The hero must be there and the look still missing, so unlocking the look ends its offer whatever
// time is left.
bool CanWear(const HeroSkinOfferData& offer) {
    return RewardUtils::HasHero(offer.id) && !offer.CheckSkinUnlocked();
}
bool IsOnOffer(const HeroSkinOfferData& offer) {
    // With 0 seconds or less remaining the offer is over.
    return CanWear(offer) && SkinOffers().GetTimeRemain(offer.id) >= 1;
}

// All three lists: what was paid may arrive when another one is chosen.
void AddSkinOffers(IAPManager& manager) {
    const auto& settings = Settings<EventSettings>();
    for (const auto* list : {&settings.heroSkinOffer1, &settings.heroSkinOffer2, &settings.heroSkinOffer3})
        for (const HeroSkinOfferData& offer : *list) manager.AddProducts(&offer);
}
// The row's id is the hero's and ends the source: "event_hero_skin_bundle_" and hero 7 make
// "event_hero_skin_bundle_7". What WithoutOwned() drops is neither given nor returned.
std::vector<GiftItem> GrantHeroSkinOffer(const ShopItemData& row, std::string_view source) {
    const std::string hero = std::to_string(row.id);
    std::vector<GiftItem> gifts = WithoutOwned(RewardUtils::ResolvedGifts(row));
    RewardUtils::GiveGifts(gifts, true, std::string(source) + hero, hero, false);
    return gifts;
}
const FeatureRow<StoreShelf> kSkinOfferShelf{{.add = AddSkinOffers}};
const FeatureRow<PurchaseKind> kSkinOfferPurchase{
    {.type = ItemType::HeroSkinOffer, .source = "event_hero_skin_bundle_", .grant = GrantHeroSkinOffer}};

void HandleHeroSkinBundle(Referable*, const Data& parameter) {
    // Parameters other than a HeroItem are passed over, and a hero without a tab starts no offer.
    // The end is noted as a point in time, not as a length, and queued for saving.
    if (!parameter.Is<HeroItem>()) return;
    const int hero = parameter.Get<HeroItem>().id;
    if (ShopNewHeroSkinOfferScene::TabOfHero(hero) < 0) return;
    SkinOffers().NoteOfferEnd(hero, TimeManager::Instance().NowInSeconds() + OwnOffers::kSecondsOfSkinOffer);
    SkinOffers().QueueSave();
}
const FeatureRow<WorldMapStep> kHearOfHeroes{{
    .moment = VisitMoment::Created,
    .run =
        [](WorldMapScene& map) {
            EventDispatcher::Instance().RegisterListener(EventID::HeroUnlock,
                                                         {&map, "looks", HandleHeroSkinBundle});
        },
}};

// That of the hero who came last; none when nothing is on offer.
const HeroSkinOfferData* NewestSkinOffer() {
    const HeroSkinOfferData* newest = nullptr;
    // Offers run equally long from the moment a hero comes, so the most time left means the latest
    // hero: 7200 seconds beat 3600. With equal times the earlier row of the list stays.
    for (const HeroSkinOfferData& offer : GetHeroSkinOffer())
        if (IsOnOffer(offer) &&
            (!newest || SkinOffers().GetTimeRemain(offer.id) > SkinOffers().GetTimeRemain(newest->id)))
            newest = &offer;
    return newest;
}
bool CheckHeroSkinBundleActive() { return NewestSkinOffer() != nullptr; }
// Needs an open offer, as the row is used without a check; the button's state asks
// CheckHeroSkinBundleActive() first.
int64_t GetTimeRemainSkinBundleActive() { return SkinOffers().GetTimeRemain(NewestSkinOffer()->id); }
// A tap opens the scene without naming a hero, so the scene picks an open tab itself; the popup
// below passes the id of the newest one.
const FeatureRow<WorldMapOffer> kSkinOffer{{
    .order = 18,
    .button = "SkinOfferButton",
    .icon = "UI/skins",
    .text = "shop/nametab_skin",
    .state = []() -> WorldMapOffer::State {
        if (!CheckHeroSkinBundleActive()) return {};
        return {.isShown = true, .hasTime = true, .secondsLeft = GetTimeRemainSkinBundleActive()};
    },
    .tap = [](WorldMapScene&) { SSSceneManager::Instance().PopUp(SceneNameConstants::EVENT_HERO_SKIN); },
}};
const FeatureRow<WorldMapPopup> kSkinOfferPopup{{
    .order = 3,
    .name = SceneNameConstants::EVENT_HERO_SKIN,
    .isDue = [](WorldMapScene&) { return CheckHeroSkinBundleActive(); },
    .open =
        [](WorldMapScene&) {
            SSSceneManager::Instance().PopUp(SceneNameConstants::EVENT_HERO_SKIN, NewestSkinOffer()->id);
        },
}};

}  // namespace

// ---- one look ----

void HeroSkinOfferContent::Describe(Type<HeroSkinOfferContent>& t) {
    t.Base<Component>();
    t.Action("OnClickBtnBuy", &HeroSkinOfferContent::BuyClick);
}

// The button can so be brought up to date for a purchase that does not come back through
// OnBought().
void HeroSkinOfferContent::OnWake() { LatePurchases::Follow(this, &HeroSkinOfferContent::ShowStateBtnBuy); }

void HeroSkinOfferContent::SetData(const HeroSkinOfferData& offerData) {
    // Only the address is kept, so the row must live as long as it is shown here; the scene passes
    // one from the settings. This is set first because the steps below read it.
    offer = &offerData;
    OfferSheet& sheet = *Get<OfferSheet>();
    sheet.Show(*offer, Worth::Value);
    sheet.ShowTime(SkinOffers().GetTimeRemain(offer->id));
    ShowLabelSaleOff();
    ShowImgSkinHero();
    ShowStateBtnBuy();
}

void HeroSkinOfferContent::ShowLabelSaleOff() {
    OfferSheet& sheet = *Get<OfferSheet>();
    // A benefit wins over a discount, and with neither the sheet keeps what Show() gave it. A
    // discount of 30 without a benefit is written as 30 percent with a minus before it.
    if (offer->benefit > 0)
        sheet.ShowValue(Wording::Percent(offer->benefit), Worth::Value);
    else if (offer->discount > 0)
        sheet.ShowValue("-" + Wording::Percent(offer->discount), Worth::Discount);
}

void HeroSkinOfferContent::ShowImgSkinHero() {
    // With several looks among the gifts the last one sets the picture; with none the sprite stays
    // as it was.
    for (const GiftItem& gift : offer->GetGiftsConfig())
        if (IsTypeHeroSkin(gift.type))
            Get<OfferSheet>()->picture->sprite =
                Sprite::Find(PathUtils::HeroSplashArt(offer->id, GetSkinId(gift.type, 0)));
}

void HeroSkinOfferContent::ShowStateBtnBuy() {
    // offer is null until the first SetData(), and a call before that changes nothing.
    if (offer) Get<OfferSheet>()->buyBtn->Object().SetActive(CanWear(*offer));
}

void HeroSkinOfferContent::BuyClick() {
    if (offer) ShopService::Buy(*offer, {this, &HeroSkinOfferContent::OnBought});
}

void HeroSkinOfferContent::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (!isBought) return;
    Popups::ShowGiftPopup(gifts);
    // CanWear() is asked afresh, so the button goes once the look counts as unlocked.
    ShowStateBtnBuy();
    PostEvent(this, EventID::ReloadBadgeWorldMap);
}

// ---- all looks on offer ----

void ShopNewHeroSkinOfferScene::Describe(Type<ShopNewHeroSkinOfferScene>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &ShopNewHeroSkinOfferScene::tabBar);
    t.Action("OnTabBarChanged", &ShopNewHeroSkinOfferScene::OnTabBarChanged);
}

int ShopNewHeroSkinOfferScene::TabOfHero(int heroType) {
    return heroType >= kFirstHeroWithSkinOffer && heroType <= kLastHeroWithSkinOffer
               ? heroType - kFirstHeroWithSkinOffer
               : -1;
}

void ShopNewHeroSkinOfferScene::OnSet(const Data& data) {
    if (!data.IsEmpty()) {
        // A hero outside the range closes the scene at once. One whose offer is merely over goes
        // on, and HideClosedTabs() finds another tab.
        tabId = TabOfHero(data.Get<int>());
        if (tabId < 0) return Close(true);
    }
    HideClosedTabs();
    // Must follow HideClosedTabs(), which leaves -1 when no tab is open and otherwise a tab that
    // is not hidden.
    tabId < 0 ? Close(true) : tabBar->SetSelected(tabId);
}

void ShopNewHeroSkinOfferScene::HideClosedTabs() {
    const std::vector<HeroSkinOfferData>& offers = GetHeroSkinOffer();
    // The wanted tab stays only while its offer is open; otherwise -1 lets the loop take the first
    // open one it meets. If tab 3 was wanted but is over, and tab 1 is met first, tabId becomes 1.
    if (tabId >= 0 && !IsOnOffer(offers.at(static_cast<size_t>(tabId)))) tabId = -1;
    auto look = [&](TabBarTab& tab) {
        const HeroSkinOfferData& offer = offers.at(static_cast<size_t>(tab.index));
        if (!IsOnOffer(offer)) return tabBar->AddTabHide(tab.index);
        // The tab may have been hidden at an earlier showing, before its hero came.
        tabBar->RemoveTabHide(tab.index);
        tab.Object().ForEach<Label>([&](Label& word) { word.SetText(LocalizeUtils::GetHeroName(offer.id)); },
                                    true);
        if (tabId < 0) tabId = tab.index;
    };
    tabBar->Object().ForEach<TabBarTab>(look, true);
}

void ShopNewHeroSkinOfferScene::OnTabBarChanged(int index) {
    // The choice is remembered until OnHide() puts back -1, so the next showing without a hero
    // starts from an open tab again.
    tabId = index;
    Get<HeroSkinOfferContent>()->SetData(GetHeroSkinOffer().at(static_cast<size_t>(index)));
}

// ---- the hero himself ----

void BuyHeroPopupScene::Describe(Type<BuyHeroPopupScene>& t) {
    t.Base<SSController>();
    t.Field("contentLb", &BuyHeroPopupScene::contentLb);
    t.Field("rightLb", &BuyHeroPopupScene::rightLb);
    t.Field("leftBtn", &BuyHeroPopupScene::leftBtn);
    t.Field("rightBtn", &BuyHeroPopupScene::rightBtn);
    t.Field("leftItem", &BuyHeroPopupScene::leftItem);
    t.Field("hero", &BuyHeroPopupScene::hero);
    t.Field("vipBonus", &BuyHeroPopupScene::vipBonus);
    t.Action("OnLeftButtonClick", &BuyHeroPopupScene::OnLeftButtonClick);
    t.Action("OnRightButtonClick", &BuyHeroPopupScene::OnRightButtonClick);
}

void BuyHeroPopupScene::OnSet(const Data& given) {
    if (!given.Is<BuyHeroPopupData>()) return;
    // The callbacks and the message are copied, but unlockData remains a pointer to a row owned
    // elsewhere, which must still be there when LoadUI() reads it.
    data = given.Get<BuyHeroPopupData>();
    LoadUI();
}

void BuyHeroPopupScene::LoadUI() {
    contentLb->SetText(data.message);
    // Without a row only the message is written, and the other parts stay as they were.
    if (!data.unlockData) return;
    const ShopUnlockHeroItemData& row = *data.unlockData;
    hero->SetData(BaseItem(row.id, 1, ItemType::Hero), {}, false);
    const bool hasBothPrices = row.purchasePrice > 0 && row.price > 0;
    leftBtn->Object().SetActive(hasBothPrices);
    SceneUtils::SetStateButton(*leftBtn, row.itemBuyQuantity > 0);
    if (hasBothPrices) leftItem->SetData(row.PriceInGame());
    PriceButton::Show(leftBtn->Object(), row.PriceInGame());
    vipBonus->SetActive(row.vipPoint > 0);
    vipBonus->SetData(row.vipPoint);
    rightLb->SetText(IAPManager::Instance().GetPrice(row));
    rightBtn->Object().SetActive(row.purchasePrice > 0 || row.price <= 0);
    SceneUtils::SetStateButton(*rightBtn, row.price > 0);
}

void BuyHeroPopupScene::OnLeftButtonClick() {
    // The callback runs before Close(), while the popup is still open; the paying itself is left
    // to whoever gave the callback.
    data.leftCallback();
    Close();
}

void BuyHeroPopupScene::OnRightButtonClick() {
    data.rightCallback();
    Close();
}
