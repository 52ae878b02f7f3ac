// What the player is asked to choose from: see Popups::ShowSelectItemPopup.
#pragma once
#include "data/item.h"

ENUM(TypeSelectItem, Hero, Skin, Rune, PieceHero, ItemNormal)

struct SelectItemData {
    std::vector<GiftItem> DataSelect;
    Callback<const std::vector<GiftItem>&>
        OnSelected;  // once the popup has gone; empty when he chose nothing
    Callback<const GiftItem&> OnClickItem;
    ::TypeSelectItem TypeSelectItem = ::TypeSelectItem::Hero;
};
