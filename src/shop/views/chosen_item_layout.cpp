/*
 * Draws a gift whose content is left to the player, together with the pick he has made for it. The
 * pick lives in ShopData under a key, not in the view: SetData remembers gift and key, ShowChoice
 * looks the pick up and decides which of the two pictures is visible, and HandleOnClick replaces
 * the pick and calls ShowChoice again.
 */
#include "shop/views/chosen_item_layout.h"

#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(ItemTypeSelectedItemUI);

void ItemTypeSelectedItemUI::Describe(Type<ItemTypeSelectedItemUI>& t) {
    t.Base<ItemTypeBaseItemUI>();
    t.Field("uiItemSelected", &ItemTypeSelectedItemUI::uiItemSelected);
    t.Field("selectGo", &ItemTypeSelectedItemUI::selectGo);
    t.Field("chooseButton", &ItemTypeSelectedItemUI::chooseButton);
    t.Action("HandleOnClick", &ItemTypeSelectedItemUI::HandleOnClick);
}

void ItemTypeSelectedItemUI::SetData(const Data& data, bool showQuantity, bool canShowInfo,
                                     const std::string& choiceKey) {
    // The base class draws the open gift first; ShowChoice then hides that picture if a pick is
    // stored.
    ItemTypeBaseItemUI::SetData(data, showQuantity, canShowInfo, choiceKey);
    const std::optional<GiftItem> gift = GiftOf(data);
    if (!gift) return;
    item = *gift;
    key = choiceKey;
    showsQuantity = showQuantity;
    // Without a key there is no place to store a pick, so the button is hidden.
    chooseButton->SetActive(!key.empty());
    ShowChoice();
}

// A hero or a look that has come to him in another way is no choice any more.
void ItemTypeSelectedItemUI::ShowChoice() {
    BaseUser& user = BaseUser::Instance();
    std::optional<GiftItem> choice = user.ShopData.GetItemSelected(key);
    // Heroes are checked by id, skins by their type, and a pick of any other kind is kept whatever
    // the player owns.
    if (choice && (choice->type == ItemType::Hero
                       ? user.ProgressData.CheckUnlockHero(choice->id)
                       : IsTypeHeroSkin(choice->type) && user.ProgressData.CheckSkinUnlocked(choice->type))) {
        user.ShopData.ClearItemSelected(key);
        choice.reset();
    }
    const bool isChosen = choice && !RewardUtils::IsPlayersChoice(*choice);
    uiItemSelected->SetActive(isChosen);
    selectGo->SetActive(isChosen);
    // Frame, picture and number belong to the open gift, so they are visible exactly when the
    // picked one is not.
    for (SceneObject* unchosen : {&frame->Object(), &img->Object(), &quantityLb->Object()})
        unchosen->SetActive(!isChosen);
    if (isChosen) uiItemSelected->SetData(*choice, {}, showsQuantity, false, key);
}

void ItemTypeSelectedItemUI::HandleOnClick() {
    ShopData& shop = BaseUser::Instance().ShopData;
    // The layout is held by a Ref and tested before use, since it may be gone when the answer
    // comes. The old pick is copied here, before the clearing below, so that a cancelled choice
    // can restore it.
    auto hear = [layout = Ref<ItemTypeSelectedItemUI>(this), key = key, before = shop.GetItemSelected(key)](
                    bool isChosen, const std::vector<GiftItem>&) {
        if (!isChosen && before) BaseUser::Instance().ShopData.SetItemSelected(key, *before);
        if (layout) layout->ShowChoice();
    };
    shop.ClearItemSelected(key);
    RewardUtils::SettleChoices({item}, {nullptr, "choice", hear}, key);
}
