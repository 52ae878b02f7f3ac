// The screen of the upgrades that last: three trees, for towers and heroes, for god powers, and the purple
// one. Stars open the upgrades, rubies pay for their levels, and the next battle is fought with them.
#pragma once
#include "data/settings.h"
#include "framework/scene/scene_controller.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/tab_bar.h"
#include "player/progress_record.h"

// One upgrade of a tree.
class UpgradeItemUI : public Component {
  public:
    Ref<Image> disc;
    Ref<Image> img;
    Ref<SceneObject> unlockGo;  // shown once it is open, with its level
    Ref<Label> lbStar;
    Ref<SceneObject> lockGo;  // shown while it cannot be had
    Ref<SceneObject> lineGo;  // leads on to the next one; the last has none
    Ref<SceneObject> selected;

    static void Describe(Type<UpgradeItemUI>& t);
    static std::string GetItemLevel(int itemLevel);
    void SetData(int itemLevel, bool isOpen, bool isAvailable, bool isSelected);
    void OnClickItem();
};

// One tree: five kinds with five upgrades each. Its upgrades are the ones that stand in it, kind by kind.
class UpgradePanel : public Component {
  public:
    static constexpr int NODES = 5;
    StarType tree = StarType::NORMAL;  // also the stars that it asks for

    static void Describe(Type<UpgradePanel>& t);
    void SetData();
    void Select(const UpgradeItemUI& item);
    // The first one that he can buy right now, unless the chosen one is.
    void SelectDue();
    // False when the player cannot pay.
    bool OnClickUpgrade();
    void OnClickReset();

    bool HasAnyUpgrade() const;
    // Whether the chosen upgrade can be bought, but for its price.
    bool CanUpgrade() const;
    int StarRequirement() const;
    int TotalStar() const;
    int ItemLevel() const;
    int Price() const;
    // On all its upgrades; a reset gives nothing back.
    int RubiesSpent() const;
    std::string Name() const { return NameOf(selectedItem); }
    // The upgrade that has to be bought first; nothing when it is this one's turn.
    std::string NeededBefore() const;
    std::string Description() const;
    std::string NextDescription() const;  // empty at the highest level
    const Image& Icon() const;

  private:
    std::vector<Upgrade>& Upgrades() const;
    std::vector<UpgradeItemUI*> Items() const;
    bool IsAvailable(int category, int item) const;
    std::string NameOf(int item) const;
    std::string Text(std::string_view key, int itemLevel) const;
    int selectedCategory = 0;
    int selectedItem = 0;
};

class UpgradeScene : public SSController {
  public:
    std::vector<Ref<UpgradePanel>> panels;  // the tree of each tab
    std::vector<Ref<BadgeUI>> badges;       // by tab
    Ref<TabBar> tabBar;
    Ref<Image> upgradeIcon;
    Ref<Image> upgradeDisc;
    Ref<Label> upgradeNameLb;
    Ref<Label> upgradeLevelLb;
    Ref<Label> upgradeDetailLb;
    Ref<Label> upgradeNextDetailLb;
    Ref<SceneObject> nextLevel;  // all that tells of the next level
    // What it needs: stars, or the upgrade before it.
    Ref<SceneObject> needs, stars;
    Ref<Label> neededBefore;
    Ref<Image> imageStar;
    std::vector<const Sprite*> spriteStars;  // by tree
    Ref<Label> textStarRequirement;
    Ref<Label> textStar;  // what the player has
    Ref<Label> textRuby;
    Ref<SceneObject> forSale;   // what the next level asks for; the last has none
    Ref<SceneObject> complete;  // in its place
    Ref<Button> btnUpgrade;
    Ref<Button> btnReset;

    static void Describe(Type<UpgradeScene>& t);
    void OnSet(const Data& data) override;
    void OnEnable() override;
    void OnShow() override;
    void OnDisable() override;
    void OnTabBarChanged(int index);
    void OnClickBtnUpgrade();
    void BuyUpgrade();
    void OnClickBtnReset();
    void OnClickBtnInfo();
    void OnClickExit() { Close(); }
    // Shows the open tree and the upgrade that is chosen there.
    void SetData();

  private:
    UpgradePanel& OpenPanel() const { return *panels[static_cast<size_t>(selectedTab)]; }
    void Reset(bool isSure);
    void Changed();
    int selectedTab = 0;
    bool isChanged = false;
};

// ---- nobody uses these names at present ----
using UpgradeTowerPanel = UpgradePanel;
using UpgradePowerUpPanel = UpgradePanel;
using UpgradeTowerPurplePanel = UpgradePanel;
