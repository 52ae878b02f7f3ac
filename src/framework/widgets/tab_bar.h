// The one row of tabs of all screens. It knows which tab is open and which are hidden, and how they look; the
// screen is told the tab's `index` and decides what that means. A tab is known by its index, never by its
// place.
//
//     <Object name="tabs"><TabBar OnTabClickedListeners="OnTabBarChanged"/>
//       <Object name="story_tab" base="Tab" index="0" text="map/story" page="#story"/>
#pragma once
#include "framework/widgets/buttons.h"

// One tab, anywhere below its bar.
class TabBarTab : public Component {
  public:
    // One of its words, open and closed, with the size that it is drawn for.
    struct Word {
        Ref<Label> label;
        float size;
    };

    int index = 0;
    bool isChangeState = false;         // `iconTargetOn` follows the state, too
    Ref<SceneObject> contentContainer;  // the page that shows while it is open
    Ref<Image> img;
    Ref<Image> focus;  // shows while it is open
    Ref<Image> iconTargetOn, iconTargetOff;
    Ref<Label> text;
    Ref<Button> button;
    std::vector<Word> words;

    static void Describe(Type<TabBarTab>& t);
    void OnWake() override { FindReference(); }
    void FindReference();
    void OnClickTab();

    // Opens or closes it, whatever its look.
    void SetOpen(bool value);
    // The same, each with one of the looks that a bar can have.
    void SetTabActive(bool value) { SetOpen(value); }
    void SetTabActive(bool value, Color colorActiveText, Color colorInactiveText);
    void SetTabActive(bool value, Color colorActive, Color colorInactive, Color colorActiveText,
                      Color colorInactiveText);
    void SetTabActive(bool value, const Sprite* sprite);
    void SetTabActive(bool value, float scale);
    void SetTabActive(bool value, const Sprite* sprite, float scale);
    void SetTabActive(bool value, Color colorActiveText, Color colorInactiveText, const Sprite* sprite);
};

class TabBar : public Component {
  public:
    static constexpr int NO_TAB = -1;

    int activeIndex = 0;
    Color colorActive, colorInactive;
    Color colorTextActive, colorTextInactive;
    int initialIndex = 0;
    Event<int> OnTabClickedListeners;
    std::vector<int> listIndexTabHide;
    std::vector<Ref<TabBarTab>> tabs;  // those that are not hidden, in the order of the tree
    bool isChangeTabColor = false, isScale = false, isChangeImg = false, isChangeColorText = false;
    std::vector<const Sprite*> imgsButton;  // open, closed

    static void Describe(Type<TabBar>& t);
    void OnWake() override { Begin(); }
    void Frame() override;

    // Opens that tab and tells the listeners, also when it is open already. Without such a tab all look
    // closed and nobody is told.
    void SetSelected(int index);
    // Closes the open tab, so that a touch on it counts again.
    void Deselect();
    // A touch on the open tab tells nobody.
    void OnTabClicked(const SceneObject& go);
    // Neither opens another tab: the screen does that.
    void AddTabHide(int tabIndex);
    void RemoveTabHide(int tabIndex);

  private:
    void Begin();
    void CollectTabs();
    void HideListedTabs();
    // Answers whether there is such a tab.
    bool Open(int index);
    void ShowLook(TabBarTab& tab, bool on, bool isFirstLook);
    bool hasBegun = false;
};

// The tab of a plan that runs for a month.
class PlanTab : public TabBarTab {
  public:
    Ref<Label> nameTab;
    static void Describe(Type<PlanTab>& t);
    void OnWake() override;
};

// Dims a closed tab.
class TabInactiveItemUI : public Component {
  public:
    Ref<Image> img;
    static void Describe(Type<TabInactiveItemUI>& t);
    void SetReference() { img = Get<Image>(); }
    void SetData(bool isActive, Color color);
};

// The button of a tab: it gives way under the finger. Its scale is the bar's business.
class TabButton : public BaseButtonUI {
  public:
    static void Describe(Type<TabButton>& t) { t.Base<BaseButtonUI>(); }
    void PlayAnimationClick() override;
};
