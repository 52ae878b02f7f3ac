/*
 * Lets the player pick one gift and hands the choice over when the popup hides. LoadData fills a
 * slot for each gift, adds names and rune buttons, and sizes the panel to the rows. HandleOnClick
 * keeps the touched gift and closes; OnHide then calls OnSelected with a list that is empty if
 * nothing was picked.
 */
#include "shop/views/select_item_popup.h"

#include "data/names/loc_keys.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/popups/popups.h"
#include "progression/runes/rune_utils.h"
#include "rewards/gifts.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(RuneSelectItemUI);
REGISTER_COMPONENT(SelectItemPopupScene);

void RuneSelectItemUI::Describe(Type<RuneSelectItemUI>& t) {
    t.Base<Component>();
    t.Field("runeNameLb", &RuneSelectItemUI::runeNameLb);
    t.Field("descriptionButton", &RuneSelectItemUI::descriptionButton);
    t.Action("OnClickRuneDescription", &RuneSelectItemUI::OnClickRuneDescription);
}

void RuneSelectItemUI::SetData(const GiftItem& choice) {
    item = choice;
    runeNameLb->SetText(item.type == ItemType::PieceHero ? LocalizeUtils::GetHeroName(item.id)
                                                         : LocalizeUtils::GetItemName(item));
    descriptionButton->SetActive(item.type == ItemType::Rune);
    descriptionButton->SetSiblingIndex(Object().ChildCount() - 1);  // over the picture, which comes later
}

void RuneSelectItemUI::OnClickRuneDescription() {
    const RuneItemData* kind = RuneRowOf(item.id);
    if (!kind) return;
    std::string text;
    // The bonuses are those for the star and level of this very gift, not of the kind in general.
    for (const StatValueItem& stat : kind->GetBonus(item.star, item.level)) {
        const bool isOfGod = stat.type == StatValueType::BONUS_FROM_PASSIVE;
        text +=
            (isOfGod ? RuneUtils::GetDetailsCodexRunePassive(item.id, stat) : RuneUtils::GetDetails(stat)) +
            "\n";
    }
    const std::vector<StatValueItem> set = kind->GetBonusSet();
    if (!set.empty()) text += LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_SET_OF, {kind->numberBonus});
    // The line break stands in front here, as the heading ends without one, while the rune's own
    // bonuses above each end with theirs.
    for (const StatValueItem& stat : set) text += "\n" + RuneUtils::GetDetailsSet(stat);
    Popups::OpenPopupInfoItem(item, Sprite::Find(PathUtils::RuneTypeIcon(item.id)), text);
}

void SelectItemPopupScene::Describe(Type<SelectItemPopupScene>& t) {
    t.Base<SSController>();
    t.Field("panel", &SelectItemPopupScene::panel);
    t.Field("_scrollRect", &SelectItemPopupScene::_scrollRect);
    t.Field("mostWithoutScrolling", &SelectItemPopupScene::mostWithoutScrolling);
    t.Field("itemsUI", &SelectItemPopupScene::itemsUI);
    t.Field("descriptionLb", &SelectItemPopupScene::descriptionLb);
}

void SelectItemPopupScene::OnSet(const Data& given) {
    LoadData(given.Is<SelectItemData>() ? given.Get<SelectItemData>() : SelectItemData());
}

void SelectItemPopupScene::LoadData(const SelectItemData& selectData) {
    data = selectData;
    ClearItemSelected();
    itemsUI->SetData(data.DataSelect, {this, &SelectItemPopupScene::HandleOnClick}, false);
    std::vector<RuneSelectItemUI*> cells;
    itemsUI->Object().ForEach<RuneSelectItemUI>([&](RuneSelectItemUI& cell) { cells.push_back(&cell); });
    // Cells and gifts are matched by index, so this has to follow itemsUI->SetData, which makes
    // the cells in the order of the gifts.
    for (size_t i = 0; i < cells.size(); ++i) cells[i]->SetData(data.DataSelect[i]);
    descriptionLb->SetText(LocalizeUtils::GetText(data.TypeSelectItem == TypeSelectItem::Skin
                                                      ? LocalizeKey::select_skin_desc
                                                      : LocalizeKey::select_item_desc));

    // As large as its rows, which are equally long; of more than fit, the next row looks out below.
    constexpr int kMostInARow = 7;
    constexpr float kNarrowest = 520, kBeside = 92;
    Grid& grid = *itemsUI->Get<Grid>();
    // At least 1, so that an empty list does not lead to a division by zero rows below.
    const int count = std::max(static_cast<int>(data.DataSelect.size()), 1);
    const bool scrolls = count > mostWithoutScrolling;
    // Rounded up, and the columns then even out the rows. If 14 fit, 9 gifts give (9 + 6) / 7 = 2
    // rows and (9 + 1) / 2 = 5 columns, so 5 and 4 instead of 7 and 2. With 20 gifts it is 7
    // columns and a height of 2.5 rows.
    const int rows = (std::min(count, mostWithoutScrolling) + kMostInARow - 1) / kMostInARow;
    grid.columns = scrolls ? kMostInARow : (count + rows - 1) / rows;
    const Vec2 step = grid.cell + grid.spacing;
    const float width = std::max(static_cast<float>(grid.columns) * step.x + kBeside, kNarrowest);
    panel->SetSize({width, 90 + (static_cast<float>(rows) + (scrolls ? 0.5f : 0)) * step.y});
    itemsUI->Object().SetSize({width - 50, itemsUI->Object().Size().y});
    _scrollRect->isVertical = scrolls;
    _scrollRect->SetOffset({0, 0});
}

void SelectItemPopupScene::HandleOnClick(const Data& item) {
    // A second touch while the popup is closing changes nothing.
    if (!itemSelected.empty()) return;
    itemSelected.push_back(GiftOf(item).value());
    Close();
}

// The callback is taken out of data before it is called, so it is not kept for a later hide. It
// gets a copy of the list, which LoadData may clear without touching the receiver's.
void SelectItemPopupScene::OnHide() { std::exchange(data.OnSelected, {})(std::vector(itemSelected)); }
