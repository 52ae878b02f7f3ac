// A page of heroes and things that are paid with what the player has in the game. No group of the shop has
// it.
#include "data/names/loc_keys.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "rewards/hud_text.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "shop/screen/shop_pages.h"

// One card of the page. A tap leads through HandleOnClick, which checks the price and asks, to
// Buy, which lets the player settle any choices, and to Receive, which pays and gives. Until
// Receive nothing is taken, so the purchase can be dropped at each step before it.
class ShopAncientItemUI final : public ShopItemUI {
  public:
    Ref<Image> background, heroImg;
    Ref<ItemViewUI> giftView, spentView;
    Ref<Label> description;

    static void Describe(Type<ShopAncientItemUI>& t) {
        t.Base<ShopItemUI>();
        t.Field("background", &ShopAncientItemUI::background);
        t.Field("heroImg", &ShopAncientItemUI::heroImg);
        t.Field("giftView", &ShopAncientItemUI::giftView);
        t.Field("spentView", &ShopAncientItemUI::spentView);
        t.Field("description", &ShopAncientItemUI::description);
    }
    void OnClickBtnBuy() override { HandleOnClick({}); }
    void HandleOnClick(const Data& item);

  private:
    static constexpr std::string_view kSource = "shop_ancient";
    void Show() override;
    void Buy(bool isSure);
    void Receive(bool isSettled, const std::vector<GiftItem>& gifts);
};
REGISTER_COMPONENT(ShopAncientItemUI);

void ShopAncientItemUI::Show() {
    // A row of another kind leaves the card as it was.
    const auto* row = dynamic_cast<const SaleBundleItemData*>(data);
    if (!row) return;
    const GiftItem gift = row->GetRawOneGiftItemData();
    const bool isHero = gift.type == ItemType::Hero;
    constexpr ItemType kCounted[] = {ItemType::Ruby, ItemType::Topaz, ItemType::RuneKey};
    // The place in the list, or its size when the gift is not in it: Topaz gives 1, a hero gives
    // 3. So 3 also picks the background for all that is not counted.
    const int panel = static_cast<int>(std::ranges::find(kCounted, gift.type) - kCounted);
    const bool isCounted = panel < std::ssize(kCounted);

    // A hero shows his large picture alone; a counted gift shows the icon and its quantity;
    // anything else shows the icon and a description.
    heroImg->Object().SetActive(isHero);
    img->Object().SetActive(!isHero);
    giftView->SetActive(isCounted);
    description->Object().SetActive(!isHero && !isCounted);
    background->sprite = Sprite::Find(PathUtils::ShopBg(panel));
    // The price can be tapped as well and leads to the same method as the buy button.
    spentView->ShowAs(row->PriceInGame(), ItemViewType::BASE_IMAGE_QUANTITY_MINI,
                      {this, &ShopAncientItemUI::HandleOnClick});
    // A hero's name goes by the gift's id, that of other things by the row's id.
    lbName->SetText(
        LocalizeUtils::GetText(isHero ? std::string(LocalizeKey::HERO_TAG) + std::to_string(gift.id)
                                      : std::string(LocalizeKey::SHOP_ANCIENT_) + std::to_string(row->id)));
    if (isHero) {
        heroImg->sprite = Sprite::Find(PathUtils::HeroLargeIcon(gift.id, 0));
        // The card of a hero the player already has is hidden. The icon and texts below are not
        // for heroes.
        return Object().SetActive(!RewardUtils::HasHero(gift.id));
    }
    img->sprite = Sprite::Find(PathUtils::ShopIcon(row->imageId));
    if (isCounted)
        giftView->ShowAs(gift, ItemViewType::BASE_IMAGE_QUANTITY_MINI);
    else
        description->SetText(LocalizeUtils::GetDescription(gift));
}

void ShopAncientItemUI::HandleOnClick(const Data&) {
    if (!BaseUser::Instance().MoneyData.RequirePrice(data->PriceInGame(), {}, kSource)) return;
    bool hasHero = false;
    for (const GiftItem& gift : data->RollGifts()) {
        if (gift.type != ItemType::Hero) continue;
        // A hero the player already has ends the purchase before any question is asked.
        if (RewardUtils::HasHero(gift.id)) return;
        hasHero = true;
    }
    // The question names a hero's unlocking if at least one hero is among the gifts, and otherwise
    // a plain purchase.
    Popups::AskAtPrice(LocalizeUtils::GetText(hasHero ? LocalizeKey::POPUP_REQUIRE_UNLOCK_HERO
                                                      : LocalizeKey::POPUP_REQUIRE_BUY_ITEM),
                       data->PriceInGame(), data->RollGifts(), {this, &ShopAncientItemUI::Buy});
}

void ShopAncientItemUI::Buy(bool isSure) {
    if (isSure) RewardUtils::ResolveChoices(data->RollGifts(), {this, &ShopAncientItemUI::Receive}, "");
}

void ShopAncientItemUI::Receive(bool isSettled, const std::vector<GiftItem>& gifts) {
    // Choices left unsettled, or no gifts at all, cost nothing, because the price is paid only
    // below.
    if (!isSettled || gifts.empty()) return;
    // Payment and gifts carry the same source and row id, so that the two can be matched.
    RewardUtils::PayPrice(data->PriceInGame(), true, kSource, std::to_string(data->id));
    RewardUtils::GiveGifts(gifts, true, kSource, std::to_string(data->id));
    HudTextManager::Instance().ShowGifts(gifts);
    // Comes after the giving, so that what is shown again counts the new gifts.
    ReloadData();
}

class ShopAncientContentUI final : public ShopPage {
  public:
    static void Describe(Type<ShopAncientContentUI>& t) {
        t.Base<ShopPage>();
        t.Action("OnClickDescription", &ShopAncientContentUI::OnClickDescription);
    }
    void OnClickDescription() {
        Popups::ShowPageOfText(LocalizeUtils::GetText(LocalizeKey::POPUP_TITLE_REQUIRE),
                               LocalizeUtils::GetText(LocalizeKey::SHOP_ANCIENT_DESCRIPTION));
    }
};
REGISTER_COMPONENT(ShopAncientContentUI);
