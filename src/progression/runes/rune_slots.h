// What a hero wears: his six slots, and the five sets of which one counts.
#pragma once
#include "framework/widgets/tab_bar.h"
#include "progression/runes/rune_panel.h"

class HeroScene;
class RuneBag;

// The slots. They stand on the rune page and beside the hero in his room; a touch on a worn rune leads to the
// page and to that rune's menu.
class WornSlots : public RuneContentUI {
  public:
    std::vector<Ref<RuneItemUI>> RunesUI;
    Ref<RuneBag> runeListItem;
    Ref<TabBar> _tabBar;

    static void Describe(Type<WornSlots>& t);
    // `data` is the chosen rune, or none.
    void SetData(RuneId data, RuneCallback callback, int heroId) override;
    void ReloadData();
    void HandleOnClick(RuneId rune, int slot);
};

// Whose slots they are.
class SlotsOwner : public Component {
  public:
    Ref<Label> heroLevelLb;
    Ref<Image> heroLargeImg;
    static void Describe(Type<SlotsOwner>& t);
    void SetData(int heroId);
};

// A set that is not the player's yet lies under a lock, which takes the touches of its tab.
class RuneSetTabItemUI : public Component {
  public:
    int setIndex = 0;
    Ref<SceneObject> lockGo;
    static void Describe(Type<RuneSetTabItemUI>& t);
    void SetData(bool isUnlock, Callback<int> onClickUnlock);
    void OnClickUnlock() { onClickUnlock(int(setIndex)); }

  private:
    Callback<int> onClickUnlock;
};

class RuneSetController : public Component {
  public:
    Ref<HeroScene> heroScene;
    static void Describe(Type<RuneSetController>& t);
    // Which set is open, and which are locked.
    void ShowRuneSets();
    void OnTabBarChanged(int index);
    void HandleOnClickUnlock(int setIndex);
};
