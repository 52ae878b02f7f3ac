// The workshop: the towers of one kind side by side with all their numbers, and the bench on which one of
// them gets its next level for hammers.
#pragma once
#include "framework/scene/scene_controller.h"
#include "framework/widgets/tab_bar.h"
#include "progression/enhancement/tower_enhancement.h"

class Money;

// One number of a tower.
class ItemStatsTowerUI : public Component {
  public:
    Ref<Image> _iconStat;
    Ref<Label> _textNumberStats;
    Ref<Label> name;  // where there is room for it

    static void Describe(Type<ItemStatsTowerUI>& t);
    void SetData(StatType stat, std::string valueStats, bool isMeleeAttack);
};

// A tower with its level. A touch takes it to the bench, or tells that it is locked.
class ButtonViewTower : public BaseButtonUI {
  public:
    Ref<Image> _iconTower;
    Ref<Label> _textLevel;  // its parent is its frame
    Ref<SceneObject> lockGo;
    Ref<SceneObject> _bgSelect;  // of one in the list beside the bench

    static void Describe(Type<ButtonViewTower>& t);
    virtual void SetData(TowerStage tower, Callback<TowerStage> onSelect);
    void OnClickBtn() override;
    void ToBench();

  private:
    TowerStage _dataViewTower;
    Callback<TowerStage> _actionSelect;
};

// The same as a card, with its name and its numbers.
class ItemViewEnhancedTowerUI : public ButtonViewTower {
  public:
    Ref<ButtonLook> toBench;    // a touch beside it opens the bench, too
    Ref<Image> hammer;          // on it: the best that the next level takes
    Ref<SceneObject> complete;  // in its place when there is no next level
    Ref<Label> textName;
    Ref<SceneObject> _contentStats;  // its first child is the model of a number

    static void Describe(Type<ItemViewEnhancedTowerUI>& t);
    void SetData(TowerStage tower, Callback<TowerStage> onSelect) override;
};

// The tower on the bench.
struct TowerOnBench {
    TowerStage DataViewTowerSelect;

    const TowerExtensions::Rows& DataEnhanceTowerSelect() const;
    const BaseTowerData& TowerDataSelect() const { return TowerExtensions::Record(DataViewTowerSelect); }
    int LevelEnhanceTowerSelect() const { return TowerExtensions::Level(DataViewTowerSelect); }
    bool IsLevelMax() const;
    // That of its next level; at the highest, that of the last.
    const EnhanceUnitData& Row() const;
    // Gives it the next level.
    void GainTowerLevel() const;
};

ENUM(HammerKind, BronzeHammer, SilverHammer, GoldHammer)

// What the next level costs of one kind of hammer.
class HammerPriceUI : public Component {
  public:
    HammerKind _type = HammerKind::BronzeHammer;
    Ref<Label> _textEnhance;

    static void Describe(Type<HammerPriceUI>& t);
    int GetNumHammerEnhance(const EnhanceUnitData& row) const;
    int GetNumUserHammer(const Money& money) const;
    void SetText(const EnhanceUnitData& row, const Money& money);
    // Takes them.
    void PayHammers(const EnhanceUnitData& row, Money& money) const;

    // ---- nobody calls these at present ----
    bool IsEnoughQuantity(const EnhanceUnitData& row, const Money& money) const;
};

// The bench.
class ContentEnhanceTower : public Component {
  public:
    Ref<Image> _iconTowerSelect;
    Ref<Label> textName;
    Ref<Label> _textCurrentLevel, _textNextLevel, _textCurrentStat, _textNextStat;
    Ref<Image> _iconArrow1, _iconArrow2;
    std::vector<Ref<HammerPriceUI>> materials;
    Ref<ButtonLook> button;
    std::vector<Ref<SceneObject>> ahead;  // what tells of the next level
    Ref<SceneObject> complete;            // in their place when there is none
    Ref<SceneObject> numbers;             // on it: all that the tower has; the first is the model
    Ref<SceneObject> cheer;               // the template of what shines behind the enhanced tower
    Sound s_enhance, s_master;
    TowerOnBench _dataContentEnhance;
    Event<> enhanced;

    static void Describe(Type<ContentEnhanceTower>& t);
    void SetContentUI();
    bool IsEnoughMaterials() const;
    void OnClickBtnEnhance();

  private:
    void Celebrate(bool isMaster);
};

// A bonus that a kind of tower earns as a whole.
class MasterBonusUI : public Component {
  public:
    Ref<Image> card;
    Ref<Label> level, words, count;
    Ref<SceneObject> done;   // earned
    Ref<SceneObject> ahead;  // how many towers have come that far

    static void Describe(Type<MasterBonusUI>& t);
};

// The towers of a kind, how far each is, and what they earn together.
class MasterBuilderScene : public SSController {
  public:
    Ref<SceneObject> towers, bonuses;

    static void Describe(Type<MasterBuilderScene>& t);
    void OnSet(const Data& kind) override;
};

class EnhancedTowerScene : public SSController {
  public:
    Ref<TabBar> _btnTabs;             // their indices are the kinds
    Ref<ScrollView> _scrollRect;      // of the cards
    Ref<ScrollView> _contentBtnView;  // of the towers beside the bench
    Ref<ContentEnhanceTower> _contentEnhanced;
    Ref<SceneObject> _btnBackContentEnhanced;

    static void Describe(Type<EnhancedTowerScene>& t);
    void OnSet(const Data&) override;
    bool HandleBackKey() override;

    void OnClickBtnTabContent(int type);
    // Takes that tower to the bench.
    void SetDataContentEnhanced(TowerStage tower);
    void OnClickBtnCloseContentEnhance();
    void OnClickBtnTowerMaster();
    void OnClickExit();

  private:
    void CreateItemViewUpgradeTowerUI();
    void SetDataButtonView();
    void ShowBench(bool isShowEnhance);
    void PutBenchAway() { _contentEnhanced->Object().SetActive(false); }
    TowerType _typeCurrent = TowerType::Archer;
    std::vector<Ref<ButtonViewTower>> _listBtnView;
    bool _isShowEnhance = false;
};
