// The encyclopedia's page of runes: every kind at any star and level, alone and as a set.
#pragma once
#include "framework/widgets/buttons.h"
#include "framework/widgets/lists.h"

struct RuneItemData;

namespace RunePage {

// The large picture.
class RunePicture : public BaseButtonUI {
  public:
    static constexpr const char* LEVEL_FORMAT = "+{0}";
    Ref<Label> _levelText;
    Ref<Image> _iconImage, imgType;
    Ref<Image> _starImage;  // a bar
    static void Describe(Type<RunePicture>& t);
    void Init(const RuneItemData& row, int level, int star);
};

}  // namespace RunePage

// A kind of rune in the list.
class GuideRuneItem : public BaseDataUI {
  public:
    Ref<Image> _icon;
    Ref<Toggle> _toggle;
    static void Describe(Type<GuideRuneItem>& t);
    void SetData(const Data& row, int index) override;
    void OnChangedToggle(bool isOn);
    // As a touch would, but in silence.
    void Select() override;

  private:
    const RuneItemData* _model = nullptr;
};

class GuideContentRune : public BaseContentUI {
  public:
    static constexpr const char* RUNE_LEVEL_FORMAT = "{0} {1}";
    Ref<RunePage::RunePicture> _targetRune;
    Ref<Label> _runeNameText, _runeLevelText, _bonusValueText, _bonusValueText2;
    std::vector<Ref<Label>> _bonusSetTitleText, _bonusSetValueText;  // for two, three and four of a kind
    Ref<SceneObject> _starsRoot;                                     // a child for each star
    static void Describe(Type<GuideContentRune>& t);

    // Rows of the table of runes. The first time it opens at the highest star and level.
    void SetData(const std::vector<Data>& list) override;
    void OnSelect(const Data& row, int dataIndex);
    // Both go round.
    void ChangeStarBy(int offset);
    void OnAddRuneLevelButtonClick(int offset);
    void ChangeRuneStar(int star);
    void Init();
    void ShowRune();

  private:
    void OnClickNextStar() { ChangeStarBy(1); }
    void OnClickPrevStar() { ChangeStarBy(-1); }
    void OnClickNextLevel() { OnAddRuneLevelButtonClick(1); }
    void OnClickPrevLevel() { OnAddRuneLevelButtonClick(-1); }

    int _star = 0;  // 0 shows one
    int _level = 0;
    bool isInit = false;
    const RuneItemData* _currRuneType = nullptr;

  public:
    // ---- nobody calls these at present ----
    void OnChangeRuneStarButtonClick(int star) { ChangeRuneStar(star); }
};
