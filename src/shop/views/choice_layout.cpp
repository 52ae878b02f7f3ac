/*
 * Shows a gift that the player picks himself, either as the open gift or as what he picked.
 * SetData lets PictureLayout draw the gift and then calls ShowChoice, which reads the choice
 * stored in ShopData under the key and swaps the two pictures. HandleOnClick clears that choice,
 * starts a new one and draws again when the answer comes.
 */
#include "shop/views/choice_layout.h"

#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(ChoiceLayout);

void ChoiceLayout::Describe(Type<ChoiceLayout>& t) {
    t.Base<PictureLayout>();
    t.Field("uiItemSelected", &ChoiceLayout::uiItemSelected);
    t.Field("selectGo", &ChoiceLayout::selectGo);
    t.Field("chooseButton", &ChoiceLayout::chooseButton);
    t.Action("HandleOnClick", &ChoiceLayout::HandleOnClick);
}

void ChoiceLayout::SetData(const Data& data, bool showQuantity, bool canShowInfo,
                           const std::string& choiceKey) {
    PictureLayout::SetData(data, showQuantity, canShowInfo, choiceKey);
    const std::optional<GiftItem> gift = GiftOf(data);
    // Data that is not a single gift leaves the earlier item, key and picture of the choice as
    // they were.
    if (!gift) return;
    item = *gift;
    key = choiceKey;
    showsQuantity = showQuantity;
    // The fields above have to be set before ShowChoice, which reads the key and showsQuantity.
    chooseButton->SetActive(!key.empty());
    ShowChoice();
}

// A hero or a look that has come to him in another way is no choice any more.
void ChoiceLayout::ShowChoice() {
    BaseUser& user = BaseUser::Instance();
    std::optional<GiftItem> choice = user.ShopData.GetItemSelected(key);
    if (choice && (choice->type == ItemType::Hero
                       ? user.ProgressData.HasHero(choice->id)
                       : IsTypeHeroSkin(choice->type) && user.ProgressData.HasSkin(choice->type))) {
        // Also removes the choice from ShopData, so it is gone for everything that reads this key
        // and not just for this picture.
        user.ShopData.ClearItemSelected(key);
        choice.reset();
    }
    // A stored item that is itself still open to choice counts as not chosen.
    const bool isChosen = choice && !RewardUtils::IsPlayersChoice(*choice);
    uiItemSelected->SetActive(isChosen);
    selectGo->SetActive(isChosen);
    for (SceneObject* unchosen : {&frame->Object(), &img->Object(), &quantityLb->Object()})
        unchosen->SetActive(!isChosen);
    if (isChosen) uiItemSelected->SetData(*choice, {}, showsQuantity, false, key);
}

void ChoiceLayout::HandleOnClick() {
    ShopData& shop = BaseUser::Instance().ShopData;
    auto hear = [layout = Ref<ChoiceLayout>(this), key = key, before = shop.GetItemSelected(key)](
                    bool isChosen, const std::vector<GiftItem>&) {
        // Runs even when the layout is gone by then, so a cancelled choice still gets its old
        // value back. If there was none before, the key stays empty.
        if (!isChosen && before) BaseUser::Instance().ShopData.SetItemSelected(key, *before);
        if (layout) layout->ShowChoice();
    };
    // Has to come after the old choice was copied into the callback above, or there would be
    // nothing to put back.
    shop.ClearItemSelected(key);
    RewardUtils::ResolveChoices({item}, {nullptr, "choice", hear}, key);
}
