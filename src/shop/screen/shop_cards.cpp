/*
 * Fills the shop's cards from their rows and carries out or passes on what a touch on them asks
 * for. Show reads the row and the player's record afresh, so a reload after a purchase brings a
 * card up to date. Gem and gold cards hand the whole sale to ShopService and only announce its
 * result, while energy and power cards wait for the service's answer and then move goods and price
 * themselves. The points card needs an answer and settled choices before it pays and gives. Hero,
 * skin, plan and bundle cards sell nothing here: they open a popup, and their page is reloaded
 * once it closes.
 */
#include "shop/screen/shop_cards.h"

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/plans.h"
#include "data/records/power_items.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/holidays/black_friday.h"
#include "framework/content/picture_sets.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/text/string_utils.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/counts_gains.h"
#include "framework/widgets/item_info_button.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "shop/offers/plans.h"
#include "shop/store/offerwall.h"
#include "shop/store/shop_service.h"

REGISTER_COMPONENT(GemItemUI);
REGISTER_COMPONENT(GoldItemUI);
REGISTER_COMPONENT(StaminaItemUI);
REGISTER_COMPONENT(PowerItemUI);
REGISTER_COMPONENT(MileageItemUI);
REGISTER_COMPONENT(HeroItemShopUI);
REGISTER_COMPONENT(SkinBundleItemUI);
REGISTER_COMPONENT(PlanItemUI);
REGISTER_COMPONENT(BundleItemShopUI);
REGISTER_COMPONENT(OfferwallCard);
REGISTER_COMPONENT(InfoItemShopScene);

// The row's id ends the text's key: "shop/shop_sub_" with id 2 looks up "shop/shop_sub_2". A new
// row therefore needs a text under its own id.
static std::string TextOfRow(std::string_view prefix, const ShopItemData& row) {
    return LocalizeUtils::GetText(std::string(prefix) + std::to_string(row.id));
}
static std::string StorePriceOf(const ShopItemData& row) { return IAPManager::Instance().GetPrice(row); }

// ---- rubies and topaz ----

void GemItemUI::Describe(Type<GemItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("titlePrefix", &GemItemUI::titlePrefix);
    t.Field("clickPrefix", &GemItemUI::clickPrefix);
    t.Field("rewardItem", &GemItemUI::rewardItem);
    t.Field("lbValueBonus", &GemItemUI::lbValueBonus);
}

void GemItemUI::Show() {
    ShowOffer(TextOfRow(titlePrefix, *data), PathUtils::ShopIcon(data->imageId), clickPrefix);
    ShowPrice(StorePriceOf(*data));
    // The plain gift without its bonus, which the two labels below tell apart from it.
    rewardItem->SetData(data->GetGiftItem());
    lbPercent->Object().Parent()->SetActive(data->bonus > 0);
    // The whole in per cent of the plain amount: a bonus of 20 reads as 120. It is written even
    // without a bonus, since the label's parent is hidden then.
    lbPercent->SetText(Wording::Percent(data->bonus + 100));
    if (!lbValueBonus) return;
    lbValueBonus->Object().SetActive(data->bonus > 0);
    // Taken from the gift itself and not worked out from the per cent, so it agrees with what is
    // given: 600 with the bonus and 500 without show +100.
    lbValueBonus->SetText("+" + Wording::Number(data->GiftWithBonus().quantity - data->quantity));
}

// OnBought is virtual, so the gold card inherits this click and still gets the answer in its own
// way.
void GemItemUI::OnClickBtnBuy() { ShopService::Buy(*data, {this, &GemItemUI::OnBought}); }

void GemItemUI::OnBought(bool isBought, const std::vector<GiftItem>& gifts) {
    if (isBought) Popups::ShowGiftPopup(gifts);
}

void GoldItemUI::Describe(Type<GoldItemUI>& t) {
    t.Base<GemItemUI>();
    t.Field("bonusGem", &GoldItemUI::bonusGem);
}

// Takes its text key and its counted name from constants, so titlePrefix and clickPrefix have no
// effect on a gold card.
void GoldItemUI::Show() {
    ShowOffer(TextOfRow(LocalizeKey::SHOP_GOLD_NAME, *data), PathUtils::ShopIcon(data->imageId), "gold_");
    ShowPrice(StorePriceOf(*data));
    rewardItem->SetData(data->GiftWithBonus());
    bonusGem->SetData(LocalizeUtils::GetFormattedText(LocalizeKey::SHOP_BONUS_NAME, {data->bonus}));
}

void GoldItemUI::OnBought(bool isBought, const std::vector<GiftItem>&) {
    // The gifts are not needed: ShowBought names the pack by the card's title, read when the timer
    // fires.
    if (isBought) TimerService::Instance().Invoke(this, &GoldItemUI::ShowBought, 0.2f);
}

void GoldItemUI::ShowBought() { HudTextManager::Instance().ShowGiftText(lbName->Text() + " x1"); }

// ---- energy and powers ----

static BaseItem ListPriceOf(const ShopItemData& row) {
    // The cast drops a fraction, so 49.9 would cost 49. The card's label, the check of the purse
    // and the payment all come through here and so agree on the number.
    return {0, static_cast<int>(row.price), row.itemBuyType};
}

// Gives and charges without asking whether the player can pay, so call it only after RequirePrice
// and a yes from the service. Both bookings carry the same source and row id, by which they can be
// matched.
static void SellForListPrice(const ShopItemData& row, const GiftItem& gift, std::string_view source) {
    RewardUtils::GiveGifts(gift, true, source, std::to_string(row.id));
    RewardUtils::PayPrice(ListPriceOf(row), true, source, std::to_string(row.id));
}

void StaminaItemUI::Describe(Type<StaminaItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("rewardItem", &StaminaItemUI::rewardItem);
}

void StaminaItemUI::Show() {
    ShowOffer(TextOfRow(LocalizeKey::SHOP_STAMINA_NAME, *data), PathUtils::ShopIcon(data->imageId),
              "stamina_");
    ShowPrice(ListPriceOf(*data));
    rewardItem->SetData(data->GiftWithBonus());
}

void StaminaItemUI::OnClickBtnBuy() {
    const BaseItem price = ListPriceOf(*data);
    CountsGains::NoteThing(PathUtils::GetIcon(data->GetGiftItem()), img->Object());
    // Nothing is given or charged yet; that waits for OnBought. The service is told the same
    // rounded price that the card shows.
    if (BaseUser::Instance().MoneyData.RequirePrice(price))
        ShopService::BuyStamina(data->id, price.quantity, {this, &StaminaItemUI::OnBought});
}

void StaminaItemUI::OnBought(bool isBought) {
    if (!isBought) return;
    // Bonus included, as on the card. One value serves for both the grant and the message, so they
    // can't differ.
    const GiftItem energy = data->GiftWithBonus();
    SellForListPrice(*data, energy, AnalyticsConstants::shop_stamina);
    HudTextManager::Instance().ShowGifts({energy});
}

void PowerItemUI::Describe(Type<PowerItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("lbQuantity", &PowerItemUI::lbQuantity);
    t.Field("lbQuantityCurrent", &PowerItemUI::lbQuantityCurrent);
    t.Field("imgSmallItem", &PowerItemUI::imgSmallItem);
    t.Action("InfoClick", &PowerItemUI::InfoClick);
}

void PowerItemUI::Show() {
    ShowOffer(TextOfRow(LocalizeKey::SHOP_ITEM_NAME, *data),
              PictureSets::GetImage(ImageType::PowerItem, data->id)->name, "power_up_");
    ShowPrice(ListPriceOf(*data));
    imgSmallItem->sprite = PictureSets::GetImage(ImageType::PowerItemMini, data->id);
    lbQuantity->SetText(StringUtils::NumberOfThings(data->quantity));
    if (const PowerItem* owned = BaseUser::Instance().ProgressData.GetPower(data->id))
        lbQuantityCurrent->SetText(StringUtils::PurseToString(owned->quantity));
    // Only some cards have an info button on their picture.
    if (auto* info = img->Get<ItemInfoButton>()) info->SetData(BaseItem(data->id, 0, data->type), img.Get());
}

void PowerItemUI::OnClickBtnBuy() {
    const BaseItem price = ListPriceOf(*data);
    if (BaseUser::Instance().MoneyData.RequirePrice(price))
        ShopService::BuyPower(data->id, price.quantity, {this, &PowerItemUI::OnBought});
}

// The grant itself tells the quests that a power was bought.
void PowerItemUI::OnBought(bool isBought) {
    if (!isBought) return;
    SellForListPrice(*data, data->GetGiftItem(), AnalyticsConstants::shop_power_item);
    HudTextManager::Instance().ShowGainOf(*imgSmallItem->Object().Parent(),
                                          {lbName->Text() + " x" + Wording::Number(data->quantity)});
    // The number owned has just grown, and the card reads it only in Show.
    ReloadData();
}

void PowerItemUI::InfoClick() {
    const auto* power = BaseData::Instance().GetTableRow<TableKind::Item>(data->id);
    if (!power) return Popups::ShowDetailItemShopPopup("");
    const std::vector<std::string> details = power->GetDetails();
    // The details become the values that are put into the places of the power's text, in the same
    // order. A text with more places than the row has details would lack values.
    const std::vector<FormatValue> values(details.begin(), details.end());
    Popups::OpenPopupInfoItem(
        BaseItem(data->id, 0, data->type), nullptr,
        LocalizeUtils::GetFormattedText(
            std::string(LocalizeKey::SHOP_ITEM_DETAILS) + std::to_string(data->id), values));
}

// ---- for points ----

void MileageItemUI::Describe(Type<MileageItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("rewardItem", &MileageItemUI::rewardItem);
    t.Field("lbQuantity", &MileageItemUI::lbQuantity);
}

void MileageItemUI::Show() {
    const BaseItem gift = data->GiftWithBonus();
    // The cast is to a reference and throws when the row is no mileage row, so this card may only
    // be filled from such a table.
    ShowOffer(dynamic_cast<const ShopMileageItemData&>(*data).MyName(), {}, "mileage_");
    // Only a hero can count as owned here. Other goods keep an active button and can be bought
    // again.
    ShowPrice(data->PriceInGame(), gift.type == ItemType::Hero && RewardUtils::HasHero(gift.id));
    rewardItem->SetData(gift, {}, false);
    lbQuantity->SetText(StringUtils::NumberOfThings(gift.quantity));
}

// Asked twice in a purchase: before the question, and again just before paying.
bool MileageItemUI::RequirePoints() const {
    return BaseUser::Instance().MoneyData.RequirePrice(data->PriceInGame(), {},
                                                       AnalyticsConstants::shop_mileage);
}

// Names the pending choice by the row's position, so position 3 gives "mileage_3". Storing and
// clearing must use the same key, or an old choice would still be there at the next purchase.
std::string MileageItemUI::ChoiceKey() const {
    return "mileage_" + std::to_string(dynamic_cast<const ShopMileageItemData&>(*data).position);
}

// First step of the purchase. OnAnswered takes the yes or no, and OnGiftsSettled pays and gives.
void MileageItemUI::OnClickBtnBuy() {
    if (!RequirePoints()) return;
    Popups::AskAtPrice(
        LocalizeUtils::GetText(data->type == ItemType::Hero ? LocalizeKey::POPUP_REQUIRE_UNLOCK_HERO
                                                            : LocalizeKey::POPUP_REQUIRE_BUY_ITEM),
        data->PriceInGame(), {data->GiftWithBonus()}, {this, &MileageItemUI::OnAnswered});
}

void MileageItemUI::OnAnswered(bool isSure) {
    // A gift may leave something to choose, so the list that comes back can differ from the one
    // passed in. That is why OnGiftsSettled gives its own argument and not the row's gift.
    if (isSure)
        RewardUtils::ResolveChoices({data->GiftWithBonus()}, {this, &MileageItemUI::OnGiftsSettled},
                                    ChoiceKey());
}

void MileageItemUI::OnGiftsSettled(bool isSettled, const std::vector<GiftItem>& gifts) {
    // Each purchase has a choice of its own.
    BaseUser::Instance().ShopData.ClearItemSelected(ChoiceKey());
    // The points are checked again because popups were open since the first check and the purse
    // may have changed. Nothing has been paid so far, so leaving here costs the player nothing.
    if (!isSettled || !RequirePoints()) return;
    const std::string sourceId = std::to_string(data->id);
    RewardUtils::PayPrice(data->PriceInGame(), true, AnalyticsConstants::shop_mileage, sourceId);
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::shop_mileage, sourceId);
    HudTextManager::Instance().ShowGifts(gifts);
    ReloadData();
}

// ---- heroes, skins, plans and bundles ----

void HeroItemShopUI::Describe(Type<HeroItemShopUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("clickArea", &HeroItemShopUI::clickArea);
}

void HeroItemShopUI::Show() {
    // The row must name at least one hero, since at(0) throws on an empty list. The hero's id
    // gives the name and the ownership, while the picture goes by the row's id.
    const int hero = dynamic_cast<const ShopHeroItemData&>(*data).GetHeroes().at(0).id;
    const bool isOwned = RewardUtils::HasHero(hero);
    ShowOffer(LocalizeUtils::GetHeroName(hero), PathUtils::ShopHeroIcon(data->id), "hero_");
    // Must come before ShowPrice, which hides the badge of an owned offer. The other way round,
    // the badge would show again on an owned hero.
    ShowValueBadge(*lbPercent, *data);
    ShowPrice(StorePriceOf(*data), isOwned);
    // The area is a button apart from buttonUI, so ShowPrice doesn't switch it off.
    clickArea->isInteractable = !isOwned;
}

void HeroItemShopUI::OnClickBtnBuy() {
    OpenOffer(SceneNameConstants::SHOP_PACKAGE_BUNDLE, data, SubTabSpecial::Hero);
}

void SkinBundleItemUI::Describe(Type<SkinBundleItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("skins", &SkinBundleItemUI::skins);
    t.Field("imgCover", &SkinBundleItemUI::imgCover);
    t.Field("lbUnlockCondition", &SkinBundleItemUI::lbUnlockCondition);
    t.Action("InfoClick", &SkinBundleItemUI::InfoClick);
}

void SkinBundleItemUI::Show() {
    const auto& bundle = dynamic_cast<const SaleBundleItemData&>(*data);
    const BaseUser& user = BaseUser::Instance();
    std::vector<GiftItem> looks = bundle.GiftsToShow();
    // A bundle may hold other gifts too. Only skins are shown and counted, so the "1/3" below is
    // about skins alone.
    std::erase_if(looks, [](const GiftItem& gift) { return !RewardUtils::IsTypeHeroSkin(gift.type); });
    skins->SetData(looks);
    lbName->SetText(TextOfRow("shop/skin_bundle_name_", bundle));
    bonusVipPoint->SetActive(bundle.vipPoint > 0);
    bonusVipPoint->SetData(bundle.vipPoint);
    const auto owned = std::ranges::count_if(
        looks, [&user](const GiftItem& look) { return user.Accessories.HasSkin(look.type); });
    const bool isBought = user.ShopData.CheckItemPurchased(bundle.productID);
    // One owned skin is enough to close the sale, even if the bundle itself was never bought.
    ShowPrice(StorePriceOf(bundle), owned > 0 || isBought);
    // Replaces the plain "owned" that ShowPrice has just written, so it has to follow it. With one
    // of three skins the label gets "1/3"; with all of them, or after buying the bundle, the plain
    // word stays.
    if (owned > 0 && owned < std::ssize(looks) && !isBought)
        lbPrice->SetText(Wording::Named(LocalizeUtils::GetText(LocalizeKey::OWNED),
                                        fmt::format("{}/{}", owned, looks.size())));
    imgCover->Object().SetActive(!bundle.IsConditionMet());
    // Only a condition on a map has a text here; with any other kind the label is left as it is.
    if (const auto* map = bundle.GetCondition(SaleBundleConditionType::PassMap))
        lbUnlockCondition->SetText(
            LocalizeUtils::GetFormattedText(LocalizeKey::TITLE_UNLOCK_AFTER_MAP, {map->ConditionValue}));
}

// As large as the card allows, in one row or two.
void SkinBundleItemUI::FitSkins() {
    constexpr float kMost = 1.3f;
    Grid& grid = *skins->Get<Grid>();
    int count = 0;
    // Hidden children take no place in the grid, so only active ones count.
    for (int i = 0; i < grid.Object().ChildCount(); ++i) count += grid.Object().Child(i).IsSelfActive();
    // A step is a cell and the gap after it, so the last gap is counted too and the result is
    // slightly smaller than it could be.
    const Vec2 room = grid.Object().Size(), step = grid.cell + grid.spacing;
    float scale = 0;
    for (const int rows : {1, 2}) {
        // Rounds up, so that five skins in two rows get three columns.
        const int columns = (count + rows - 1) / rows;
        const Vec2 taken = Vec2{step.x * static_cast<float>(columns), step.y * static_cast<float>(rows)};
        const float fitting = std::min({room.x / taken.x, room.y / taken.y, kMost});
        // Say the room is 400 by 200, a step 100 by 100, and there are six skins. One row takes
        // 600 by 100 and fits at 0.67; two rows take 300 by 200 and fit at 1, so two rows win with
        // three columns. On a tie the single row stays.
        if (fitting > scale) scale = fitting, grid.columns = columns;
    }
    grid.Object().SetScale(Vec2{1, 1} * scale);
}

// Each of the two bundles has a scene of its own, chosen by the row's id. A row with another id
// would need its own line here, or its button does nothing.
void SkinBundleItemUI::OnClickBtnBuy() {
    if (data->id == 0) OpenOffer(SceneNameConstants::SHOP_SKIN_SCENE, {}, SubTabSpecial::Skin);
    if (data->id == 1) OpenOffer(SceneNameConstants::ShopDragonSkin, {}, SubTabSpecial::Skin);
}

void SkinBundleItemUI::InfoClick() {
    Popups::ShowLongText(lbName->Text(), LocalizeUtils::GetText(LocalizeKey::NOTE_SKIN_BUNDLE));
}

// Its button stays green: the popup is also where a running plan is collected.
void PlanItemUI::Show() {
    ShowOffer(TextOfRow("shop/shop_sub_", *data), PathUtils::ShopSubIcon(data->id), "subscription_");
    // The word for "owned" is passed as a plain text and isOwned stays false, because true would
    // switch the button off. For the same reason the badge can safely be set after the price here.
    ShowPrice(IsPlanRunning(data->id) ? LocalizeUtils::GetText(LocalizeKey::OWNED)
                                      : StorePriceOf(PlanOnOffer(*data)));
    ShowValueBadge(*lbPercent, *data);
}

// Hands over the plan's id, whereas the hero and bundle cards hand over their row.
void PlanItemUI::OnClickBtnBuy() { OpenOffer(SceneNameConstants::PLANS, data->id, SubTabSpecial::Plans); }

void BundleItemShopUI::Show() {
    ShowOffer(TextOfRow("shop/shop_resource_", *data), PathUtils::ShopResourceIcon(data->id), "resource_");
    ShowValueBadge(*lbPercent, *data);
    // Only an offer that can be bought once is ever marked as owned; a consumable one stays on
    // sale after each purchase.
    ShowPrice(StorePriceOf(*data),
              !data->IsConsumable() && BaseUser::Instance().ShopData.CheckItemPurchased(data->productID));
}

void BundleItemShopUI::OnClickBtnBuy() {
    OpenOffer(SceneNameConstants::SHOP_PACKAGE_BUNDLE, data, SubTabSpecial::Package);
}

// Has no row and no price, so it derives from Component and not from ShopItemUI.
void OfferwallCard::Describe(Type<OfferwallCard>& t) {
    t.Base<Component>();
    t.Action("GoOfferwallClick", &OfferwallCard::GoOfferwallClick);
}

void OfferwallCard::GoOfferwallClick() {
    OfferwallManager::Instance().ShowOfferwall(OfferwallPlacementType::SHOP);
}

void InfoItemShopScene::Describe(Type<InfoItemShopScene>& t) {
    t.Base<SSController>();
    t.Field("lb", &InfoItemShopScene::lb);
}
