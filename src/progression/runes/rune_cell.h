// One rune wherever it is drawn: its gem, the sign of its kind, its stars and its level. Template `RuneCell`.
#pragma once
#include "framework/widgets/buttons.h"
#include "progression/runes/owned_runes.h"

class RuneItemUI : public BaseButtonUI {
  public:
    Ref<Image> img, imgType, imgStar;
    Ref<Label> enhanceLb;
    Ref<SceneObject> checkGo, multiSelectGo;
    Ref<SceneObject> _addMoreElement;         // the face of an empty cell
    Ref<SceneObject> newRuneGo, runeEquipGo;  // only where a scene wants them
    std::optional<RuneItem> data;             // as it was when the cell was filled
    Callback<RuneId, int> OnClick;
    int dataIndex = -1;

    static void Describe(Type<RuneItemUI>& t);
    // The rune need not be the player's. Without one the cell is empty.
    void SetData(const RuneItem* runeItem, Callback<RuneId, int> OnClick = {}, int dataIndex = -1);
    // Empty, with a grey picture of what belongs there.
    void ShowStandIn(const RuneItem& standBy);
    void ResetData() { SetData(nullptr, {}, dataIndex); }
    // The same rune as the player has it now.
    void ReloadData() { SetData(OwnedRunes::Find(GetData()), OnClick, dataIndex); }
    RuneId GetData() const { return data ? data->uId : NO_RUNE; }
    // The mark is a rim, or a tick while several can be chosen.
    void SetActiveCheck(bool isOn);
    void SetMultiSelect(bool isOn);
    void UpdateEquip();
    void OnClickBtn() override;

  private:
    void Draw(const RuneItem* rune, bool isGrey);
    bool isMulti = false;

  public:
    // ---- nobody calls these at present ----
    bool IsCheck() const { return checkGo->IsSelfActive(); }
};

using RuneComposeItemUI = RuneItemUI;
using RuneSellItemUI = RuneItemUI;
