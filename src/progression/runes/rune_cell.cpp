/*
 * Draws one rune in a cell, or the sign for getting more when there is none. SetData keeps a copy
 * of the rune and the function to call, Draw sets the pictures, and the owner of the cell then
 * adds the checks. Cells are used again for other runes, so what one rune changed must be set back
 * for the next.
 */
#include "progression/runes/rune_cell.h"

#include "data/build_settings.h"
#include "data/text/wording.h"
#include "framework/content/resource_paths.h"

REGISTER_COMPONENT(RuneItemUI);

void RuneItemUI::Describe(Type<RuneItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("img", &RuneItemUI::img);
    t.Field("imgType", &RuneItemUI::imgType);
    t.Field("imgStar", &RuneItemUI::imgStar);
    t.Field("enhanceLb", &RuneItemUI::enhanceLb);
    t.Field("checkGo", &RuneItemUI::checkGo);
    t.Field("multiSelectGo", &RuneItemUI::multiSelectGo);
    t.Field("newRuneGo", &RuneItemUI::newRuneGo);
    t.Field("runeEquipGo", &RuneItemUI::runeEquipGo);
    t.Field("_addMoreElement", &RuneItemUI::_addMoreElement);
}

void RuneItemUI::SetData(const RuneItem* runeItem, Callback<RuneId, int> onClick, int index) {
    data = runeItem ? std::optional(*runeItem) : std::nullopt;
    OnClick = std::move(onClick);
    dataIndex = index;
    Draw(runeItem, false);
    if (newRuneGo) newRuneGo->SetActive(data && data->showNewRune > 0);
    UpdateEquip();
}

void RuneItemUI::ShowStandIn(const RuneItem& standBy) {
    SetData(nullptr);
    // Comes after SetData, which empties the cell and would draw over it: the picture shows, yet
    // the cell holds no rune.
    Draw(&standBy, true);
}

void RuneItemUI::Draw(const RuneItem* rune, bool isGrey) {
    img->Object().SetActive(rune != nullptr);
    _addMoreElement->SetActive(!rune);
    enhanceLb->SetText(rune && rune->level > 0 && !isGrey ? "+" + Wording::Number(rune->level) : "");
    if (!rune) return;
    img->sprite = Sprite::Find(PathUtils::RuneIcon(rune->star));
    imgType->Object().SetActive(rune->id >= 0);  // else it is a surprise
    if (rune->id >= 0) imgType->sprite = Sprite::Find(PathUtils::RuneTypeIcon(rune->id));
    // Stars count from 0: with a limit of 4, star 1 fills 2 / 5 = 0.4 of the row, and a row 100
    // wide then moves by 0.6 * 100 / 2 = 30.
    imgStar->fill = static_cast<float>(rune->star + 1) /
                    static_cast<float>(BuildSettings::Instance().LimitMaxStarRune + 1);
    // However many stars show, they stand in the middle.
    SceneObject& stars = imgStar->Object();
    stars.SetPosition({(1 - imgStar->fill) * stars.Size().x / 2, stars.Position().y});
    for (Image* part : {img.Get(), imgType.Get(), imgStar.Get()}) {
        // Written both ways, because a cell that was grey may show an owned rune next.
        part->isGrey = isGrey;
        part->color.a = isGrey ? 0.5f : 1;
    }
}

void RuneItemUI::SetActiveCheck(bool isOn) {
    // SetMultiSelect must come first, since it decides which of the two marks shows.
    checkGo->SetActive(isOn && !isMulti);
    multiSelectGo->SetActive(isOn && isMulti);
}

void RuneItemUI::SetMultiSelect(bool isOn) {
    isMulti = isOn;
    if (!isOn) multiSelectGo->SetActive(false);
}

void RuneItemUI::UpdateEquip() {
    if (runeEquipGo) runeEquipGo->SetActive(OwnedRunes::Record().IsWornInAnySet(GetData()));
}

void RuneItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    if (newRuneGo) newRuneGo->SetActive(false);
    const auto answer = OnClick;  // it may fill this cell anew
    answer(GetData(), int(dataIndex));
}
