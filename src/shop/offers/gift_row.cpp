/*
 * Fills the row of one gift in an offer with its name, number and picture, and sets a group of
 * such rows out in a grid. Show() takes the item that the base class holds, while the other public
 * methods are handed a gift; the texts go through Write(). Where there is no label for the number,
 * the view is told to show it instead. ArrangeGifts() measures what is already in the window, so
 * it comes after the rows are filled and switched on or off.
 */
#include "shop/offers/gift_row.h"

#include <cmath>

#include "data/hero_type.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/text/string_utils.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(SaleBundleGiftItemUI);

void SaleBundleGiftItemUI::Describe(Type<SaleBundleGiftItemUI>& t) {
    t.Base<ShopItemUI>();
    t.Field("lbQuantity", &SaleBundleGiftItemUI::lbQuantity);
    t.Field("view", &SaleBundleGiftItemUI::view);
}

void SaleBundleGiftItemUI::Write(const BaseItem& item, std::string name) {
    if (lbName) lbName->SetText(std::move(name));
    if (lbQuantity) lbQuantity->SetText(StringUtils::NumberOfThings(item.quantity));
}

void SaleBundleGiftItemUI::Show() {
    Write(*data, LocalizeUtils::GetItemName(*data));
    view->SetData(GiftItem(*data), {}, !lbQuantity);
}

// The looks of a set share their name, so each has that of its hero.
static std::string NameBelow(const GiftItem& gift) {
    // A negative rarity means the gift is no such look and keeps its own name. A SkinHero carries
    // the hero in its id; the other looks have him in their type.
    if (SkinRarity(gift) < 0) return LocalizeUtils::GetItemName(gift, false);
    return LocalizeUtils::GetHeroName(
        gift.type == ItemType::SkinHero ? gift.id : static_cast<int>(GetHeroType(gift.type)));
}

void SaleBundleGiftItemUI::ShowName(const GiftItem& gift) {
    Write(gift, LocalizeUtils::GetItemName(gift, false));
}

void SaleBundleGiftItemUI::SetSaleBundleData(const GiftItem& gift) {
    Write(gift, NameBelow(gift));
    view->SetData(gift, {}, !lbQuantity);
}

void SaleBundleGiftItemUI::ShowGiftToChoose(const GiftItem& gift, bool canShowPopupInfo,
                                            const std::string& key) {
    ShowName(gift);
    view->SetData(gift, {}, !lbQuantity, canShowPopupInfo, key);
}

void ArrangeGifts(ScrollView& window) {
    std::vector<SceneObject*> gifts;
    for (int i = 0; i < window.content->ChildCount(); ++i)
        if (window.content->Child(i).IsSelfActive()) gifts.push_back(&window.content->Child(i));
    const size_t count = gifts.size();
    Grid& grid = *window.content->Get<Grid>();
    // Seven gifts stand in 4 columns of width 156 and so in 2 rows; four stand 2 by 2 and not 3
    // and 1.
    grid.columns = count > 12 ? 5 : count > 6 ? 4 : count == 4 ? 2 : 3;
    const float width = count > 12 ? 127 : count > 6 ? 156 : 196;
    const float height = gifts.empty() ? 0 : gifts[0]->Size().y;
    for (SceneObject* gift : gifts) gift->SetSize({width, height});
    const float rows = std::ceil(static_cast<float>(count) / static_cast<float>(grid.columns));
    const float all = rows * (height + grid.spacing.y) - grid.spacing.y;
    // When the rows fit, half the spare height becomes the padding and the window can't be
    // dragged; otherwise the padding is 8 and it scrolls.
    const float spare = window.Object().Size().y - all;
    grid.padding.h = spare >= 0 ? spare / 2 : 8;
    grid.Arrange();
    window.isInteractable = spare < 0;
    window.StopMoving();
    window.SetOffset({});
}
