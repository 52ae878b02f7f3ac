/*
 * Shows rewards in slots and lets the player put a choice of his own in place of an open one. Bind
 * keeps the reward and its key, then shows either the thing itself or the sign of a choice.
 * OpenPicker hands SetChoice to the picker as its callback; SetChoice shows the choice and writes
 * it to the player's ShopData under the key. Bind has to come before a picker is opened, as _data
 * and _key steer it. Changes between open and chosen go through ShowChoice, which swaps the two
 * views and raises changed.
 */
#include "events/sales/reward_slots.h"

#include "data/records/special_item.h"
#include "player/base_user.h"
#include "rewards/item_view.h"
#include "rewards/reward_picker.h"
#include "rewards/sale_goods.h"

REGISTER_COMPONENT(RewardView);
REGISTER_COMPONENT(HeroOrRuneChoiceView);
REGISTER_COMPONENT(ChosenItemView);
REGISTER_COMPONENT(ItemViewSelect);

void RewardSlotView::Describe(Type<RewardSlotView>& t) {
    t.Base<Component>();
    t.Field("view", &RewardSlotView::view);
}

void RewardSlotView::ScaleItem() {
    const Grid* grid = Object().Parent()->Get<Grid>();
    SceneObject& face = Object().Child(0);
    // Width alone decides, and both axes get the same factor, so the face keeps its proportions: a
    // cell of 120 over a face of 160 gives 0.75. Without a grid, or with a cell of no width, the
    // slot's own width counts. The face must be the first child and have a width above zero.
    const float scale = (grid && grid->cell.x > 0 ? grid->cell.x : Object().Size().x) / face.Size().x;
    face.SetScale({scale, scale});
}

void RewardSlotView::Show(const Data& item, bool canShowInfo) {
    view->SetData(item, {}, true, canShowInfo);
    ScaleItem();
}

void RewardView::SetData(const BaseItemData& item) {
    reward = item;
    Show(item, true);
}

std::vector<GiftItem> RewardView::DrawReward() const { return RewardDraw::Draw(reward); }

void ChosenItemView::SetData(GiftItem item, SpecialItemType specialItemType, bool isShowInfo) {
    using enum SpecialItemType;
    if (specialItemType == SelectedHeroPiece)
        return Show(HeroPieceItem(item.id, item.quantity, item.type), isShowInfo);
    if (specialItemType == SelectedHeroLevel20)
        item.level = RewardDraw::kHeroLevel;
    else if (specialItemType != SelectedHero && specialItemType != SelectedSkin &&
             !ToText(specialItemType).starts_with("SelectedRune"))
        return Log::Error("Error!!!, Logic hasn't update yet");
    Show(item, isShowInfo);
}

// ---- choosing ----

void ChoiceSlotView::Describe(Type<ChoiceSlotView>& t) {
    t.Base<RewardSlotView>();
    t.Field("_itemSelected", &ChoiceSlotView::_itemSelected);
    t.Field("chooseGo", &ChoiceSlotView::chooseGo);
    t.Field("changeGo", &ChoiceSlotView::changeGo);
    t.Action("OnClickBtnSelect", &ChoiceSlotView::OpenPicker);
}

// A hero who comes prepared has the sign of any other, and a rune of six stars that of its stars.
static SpecialItemType SignOfChoice(SpecialItemType type) {
    using enum SpecialItemType;
    if (type == SelectedRune6Star || type == SelectedRune6StarLevel20) return RandomRune6Star;
    return type == SelectedHeroLevel20 ? SelectedHero : type;
}

void ChoiceSlotView::Bind(const BaseItem& item, const std::string& key) {
    const bool isChosen = SaleGoods::IsChosen(item);
    // Must come before SignOfChoice, since SpecialType reads the id from _data.
    _data = item;
    _key = isChosen ? key : "";
    const int sign = static_cast<int>(SignOfChoice(SpecialType()));
    Show(isChosen ? BaseItem(sign, item.quantity, ItemType::CustomItem) : item, !isChosen);
    chooseGo->SetActive(isChosen);
    // A slot that is bound again starts open, without the choice of its last reward; a choice
    // found under the new key then takes over. Listeners of changed are called here, and a second
    // time if there is one.
    ForgetChoice();
    if (const std::optional<GiftItem> choice = SaleGoods::ChoiceOf(_key)) ShowTakenChoice(*choice);
}

void ChoiceSlotView::ShowSettled(const GiftItem& gift, SpecialItemType type) {
    // Without a key DropOwnedChoice leaves the slot alone, so what is settled stays. The type is
    // handed in because _data now holds the gift, whose id need not name a special type.
    _key.clear();
    _data = baseItem = gift;
    isSelected = true;
    ShowChoice(true);
    chooseGo->SetActive(false);
    _itemSelected->SetData(gift, type, true);
    ScaleItem();
}

void ChoiceSlotView::DropOwnedChoice() {
    // When no choice comes back for the key the slot opens again, and changed is raised even if
    // nothing had been chosen.
    if (!_key.empty() && !SaleGoods::ChoiceOf(_key)) ForgetChoice();
}

void ChoiceSlotView::ForgetChoice() {
    baseItem = _data;
    // A thing that needs no choice counts as selected at once, so it does not hold up a purchase.
    isSelected = !SaleGoods::IsChosen(_data);
    ShowChoice(false);
}

void ChoiceSlotView::SetChoice(const GiftItem& choice) {
    ShowTakenChoice(choice);
    // Before the user's data is loaded the choice is shown but not kept.
    if (BaseUser::Instance().IsDataLoaded()) BaseUser::Instance().ShopData.SetItemSelected(_key, choice);
}

void ChoiceSlotView::ShowTakenChoice(const GiftItem& choice) {
    baseItem = choice;
    isSelected = true;
    ShowChoice(true);
    _itemSelected->SetData(choice, SpecialType(), false);
}

void ChoiceSlotView::ShowChoice(bool isChosen) {
    view->SetActive(!isChosen);
    _itemSelected->Object().SetActive(isChosen);
    changeGo->SetActive(isChosen);
    // Callers set baseItem and isSelected beforehand, because listeners read both. A new choice is
    // not yet in ShopData at this moment; SetChoice writes it afterwards.
    changed();
}

void HeroOrRuneChoiceView::OpenPicker() {
    const RewardPicker::Picked hear(static_cast<ChoiceSlotView*>(this), &ChoiceSlotView::SetChoice);
    // Any type but SelectedHero ends up in the rune picker, so skins and pieces do not belong in
    // this slot.
    if (SpecialType() == SpecialItemType::SelectedHero)
        return RewardPicker::SelectHero(SpecialType(), _key, hear);
    RewardPicker::SelectRune(SpecialType(), hear, {RuneType::Sol, RuneType::Nyx});
}

void ItemViewSelect::SetData(const BaseItem& item, const std::string& key) {
    // Filters left from an earlier reward would narrow the picker of the new one.
    _arrItemTypesIgnore.clear();
    runes.clear();
    Bind(item, key);
}

void ItemViewSelect::OpenPicker() {
    using enum SpecialItemType;
    const RewardPicker::Picked hear(static_cast<ChoiceSlotView*>(this), &ChoiceSlotView::SetChoice);
    const SpecialItemType type = SpecialType();
    // A type with a number of stars is a rune. The comparisons below exclude one another, and a
    // type that fits none of them opens nothing.
    if (SpecialItem::GetStarRune(type) > 0)
        runes.empty() ? RewardPicker::SelectRune(type, hear)
                      : RewardPicker::SelectRuneInArray(type, hear, runes);
    if (type == SelectedHero) RewardPicker::SelectHero(type, _key, hear);
    if (type == SelectedHeroLevel20) RewardPicker::SelectHeroLevel20(type, _key, hear);
    if (type == SelectedSkin) RewardPicker::SelectSkinHero(hear, _arrItemTypesIgnore);
    if (type == SelectedHeroPiece) RewardPicker::SelectPieceHero(_data.quantity, hear);
}
