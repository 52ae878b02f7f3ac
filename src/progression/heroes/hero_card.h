// The row of heroes from which the player chooses one to look at.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/widgets/buttons.h"

// One hero: his picture in the look that he wears, his level, and a dot when he has something to learn.
class HeroItemUI : public BaseButtonUI {
  public:
    Ref<Image> img;
    Ref<Label> lbLevel;
    Ref<SceneObject> levelGo;
    Ref<SceneObject> imgLock;
    Ref<SceneObject> ImgBadge;
    Ref<SceneObject> IsSelectedGo;
    Callback<int> OnSelect;
    int heroId = -1;

    static void Describe(Type<HeroItemUI>& t);
    void SetData(int heroId, Callback<int> OnSelect);
    void RefreshData();
    // Whether he looks like one whom the player does not have.
    void SetActiveLock(bool isLocked);
    void UpdateSelect(bool isSelect) { IsSelectedGo->SetActive(isSelect); }
    void OnClickBtn() override;
};

class RuneListHero : public Component {
  public:
    Ref<ScrollView> scrollRect;
    Ref<SceneObject> content;  // its first child is one card

    static void Describe(Type<RuneListHero>& t);
    void SetData(Callback<int> OnClick);
    // The same heroes as they are now.
    void RefeshHeroList();
    // Marks him and tells `OnClick`.
    void SelectHero(int heroId);
    void UpdateActiveSelect(int heroId);
    void ScrollTo(int heroId);
    void ScrollToEnd(bool isLast);

  private:
    std::vector<Ref<HeroItemUI>> items;
    Callback<int> OnClick;
};

// What takes the place of the hero's panel while its tab is chosen.
class ITabContentHeroInfo : public Component {
  public:
    Ref<SceneObject> heroInfo;  // the panel

    static void Describe(Type<ITabContentHeroInfo>& t);
    void OnEnable() override;
    void OnDisable() override;
    virtual void SetData(int heroId) = 0;
};
