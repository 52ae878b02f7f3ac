// The book of everything that the player has met: tips, enemies, towers and runes. What he has not met yet is
// a question mark.
#pragma once
#include "data/game_mode.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"

class GuideContentRune;
struct BaseUnitData;
struct BaseEnemyData;
struct BaseTowerData;

// An enemy or a tower in the list.
class GuideUnitItemUI : public Component {
  public:
    Ref<Image> frame;
    Ref<Image> guideIcon;
    Ref<SceneObject> questionMark;
    Ref<SceneObject> chosen;  // the rim of the one that is read
    Event<int> selected;
    static void Describe(Type<GuideUnitItemUI>& t);

    // `icon` is empty for somebody unknown.
    void SetData(int index, const std::string& icon, bool isChosen);
    void OnClickUnit() { selected(dataIndex); }

  private:
    int dataIndex = 0;
};

// What the towers say when they are looked up: by their level and branch.
class GuideTowerVoices : public Component {
  public:
    std::vector<Sound> archerTower, barrackTower, golemTower, mageTower;
    static void Describe(Type<GuideTowerVoices>& t);
    const std::vector<Sound>& GetTowerVoices(int id) const;  // dragons have the archers'
    Sound GetTowerVoice(int id, int level, int branch) const;
};

// The page of enemies, and that of towers.
class GuideContentUnit : public Component {
  public:
    Ref<RecycledList> list;
    Ref<Image> _iconImage;
    Ref<Label> _nameText, _skillText, _descriptionText;
    // Each stands on a card of its own, which is hidden where it says nothing.
    Ref<Label> _hpText, _atkText, _defText, _resText, _moveSpdText, _atkSpdText, _rangeText, _critRateText,
        _critDamageText;
    Ref<SceneObject> difficultyPanel;
    Ref<Label> difficultyText;
    Ref<GuideTowerVoices> voices;
    static void Describe(Type<GuideContentUnit>& t);

    void ShowEnemies();
    void ShowTowers();
    void OnSelectUnit(int index);
    void OnClickNextDifficulty() { ChangeDifficulty(1); }
    void OnClickPrevDifficulty() { ChangeDifficulty(2); }

    DifficultyType selectedDifficulty = DifficultyType::NORMAL;

  private:
    void ReadEnemies();
    void SetData();
    void ChangeDifficulty(int steps);
    void ShowEnemy(const BaseEnemyData& enemy);
    void ShowTower(const BaseTowerData& tower);
    void ShowProperties(const BaseUnitData& unit, bool isLock);

    std::vector<const BaseUnitData*> units;
    int dataIndex = 0;  // the one that is read
};

class GameplayTipItemUI : public Component {
  public:
    Ref<Label> NameLb;
    Ref<SceneObject> selectedImg;
    Event<int> selected;
    static void Describe(Type<GameplayTipItemUI>& t);
    void SetData(int tip, bool isChosen);
    void OnClickTip() { selected(index); }

  private:
    int index = 0;
};

class GameplayTipsContent : public Component {
  public:
    Ref<RecycledList> Scroller;
    Ref<Label> TipNameLb, TipLb;
    Ref<Image> TipImg;
    int NumberTips = 0;
    static void Describe(Type<GameplayTipsContent>& t);
    void SetData();
    void HandleOnClickItem(int index);

  private:
    int currentIndex = 0;
};

class EncyclopediaScene : public SSController {
  public:
    Ref<SceneObject> contentMenuGo;  // a card for each page
    Ref<SceneObject> contentInfoGo;  // the pages
    Ref<GuideContentUnit> unitsContent;
    Ref<GuideContentRune> runesContent;
    Ref<GameplayTipsContent> tipsContent;
    Ref<TabBar> tabBar;  // a tab's index is its ContentType
    static void Describe(Type<EncyclopediaScene>& t);

    enum class ContentType { Tip, Enemy, Tower, Rune };
    void OnEnable() override;
    void OnTabBarChanged(int index) { ShowContent(static_cast<ContentType>(index)); }
    void OnClickTips() { Open(ContentType::Tip); }
    void OnClickEnemies() { Open(ContentType::Enemy); }
    void OnClickTowers() { Open(ContentType::Tower); }
    void OnClickRunes() { Open(ContentType::Rune); }

  private:
    void Open(ContentType type);
    void ShowContent(ContentType type);
};
