// The bag: the runes that nobody wears in the current set, the strongest first. One of them can be chosen, or
// several for a sale.
#pragma once
#include <set>

#include "data/records/runes.h"
#include "progression/runes/rune_cell.h"

class RuneSellRunesContent;

// Which runes a list shows; at first all.
struct RuneFilter {
    int Star = -1;
    int Level = -1;
    ::RuneType RuneType = ::RuneType::None;

    bool Matches(const RuneItem& rune) const;
    void Clear() { *this = {}; }

    // ---- nobody calls these at present ----
    void ShowOnlyStar(int star) { *this = {.Star = star}; }
    void ShowOnlyRuneType(::RuneType type) { *this = {.RuneType = type}; }
};

// Whether `a` stands before `b`: by star, kind and level.
bool RuneStandsBefore(const RuneItem& a, const RuneItem& b);

class RuneBag : public Component {
  public:
    Ref<RecycledList> scroller;
    Ref<Label> numberItemLb;
    Ref<ButtonLook> autoEquip, sell, expand;
    Ref<SceneObject> emptyGo;
    Ref<RuneSellRunesContent> sellRuneContent;
    Sound s_equip;
    RuneFilter filter;

    static void Describe(Type<RuneBag>& t);
    void OnEnable() override;
    void OnDisable() override;
    void Frame() override;

    // Forgets the choice; `OnClick` hears of each touched rune.
    void LoadData(Callback<RuneId> OnClick);
    // Both keep the choice and the place to which the player has scrolled.
    void ReloadData();
    void ReloadItemData(RuneId rune);
    // The rune before the chosen one takes its place.
    void GoOnToNextRune();
    const std::vector<RuneId>& ListData() const { return listData; }
    void SetHeroSelected(int heroId) { _heroId = heroId; }
    void SetCanMultiSelect(bool isOn);

    void HandleOnClick(RuneId rune, int index);
    void MarkRune(RuneId rune);
    // Forgets the choice; during a sale the rune goes there as if it were touched.
    void LetGoOfRune(RuneId rune);
    // None while it is scrolled out of sight.
    RuneItemUI* GetRowItem(RuneId rune) const;

    void OnClickReverseBtn();
    void OnClickExpandBtn();
    void OnAddMoreRuneButtonClick();

    // Fills the hero's free slots with the strongest unworn runes; when he has none, betters what he wears.
    void AutoEquipRune();
    bool CheckCanEquip(RuneId rune) const;
    static bool IsBetterThan(const RuneItem& rune, const RuneItem& other);

  private:
    std::vector<RuneId> StrongestFirst() const;
    int NumberOfCells() const;
    void ShowCell(int index, RuneItemUI& cell);
    void ShowMarks();
    void ShowMark(RuneItemUI& cell) const;
    void ShowNumber();
    void OnReloadBagRune(Referable*, const Data&) { ReloadData(); }
    void OnReloadLimitNumberRune(Referable*, const Data&) { ShowNumber(); }
    void AutoFillRuneSlot(RuneId rune);
    void ReplaceRuneSlot(RuneId dataNew, const RuneItem& dataOld);

    Callback<RuneId> OnClick;
    Vec2 window;  // that the cells fill
    std::vector<RuneId> listData;
    std::set<RuneId> newRunes;  // keep their mark until they are touched or the bag is closed
    RuneId runeSelect = NO_RUNE;
    int dataIndex = -1;
    int _heroId = 0;
    bool isReverse = false;
    bool isMultiSelect = false;

  public:
    // ---- nobody calls these at present ----
    void UpdateContentPosition();
};
