// The row of heroes from which the player chooses one to look at.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/widgets/buttons.h"
#include "player/progress_record.h"

// One hero: his picture in the look that he wears, his level, and a dot when he has something to learn or
// can be bought.
class HeroItemUI : public BaseButtonUI {
  public:
    Ref<Image> img;
    Ref<Label> lbLevel;
    Ref<SceneObject> levelGo;
    Ref<SceneObject> imgLock;
    Ref<SceneObject> ImgBadge;
    Ref<SceneObject> IsSelectedGo;
    Callback<int> OnSelect;
    std::optional<HeroItem> data;  // as he was when the card was last filled
    bool isImageLarge = false;

    static void Describe(Type<HeroItemUI>& t);
    // The record need not be the player's. Without one the card keeps its look.
    void SetData(const HeroItem* hero, Callback<int> OnSelect);
    // For a choice among heroes, which has locks of its own.
    void SetSelectData(const HeroItem* hero, bool isSelected, bool isLock, Callback<int> OnSelect);
    // The same hero as the player has him now.
    void RefreshData();
    void Select(bool isLock) { UpdateSelect(true), SetActiveLock(isLock); }
    void Deselect(bool isLock) { UpdateSelect(false), SetActiveLock(isLock); }
    void UpdateSelect(bool isSelect);
    // Marked exactly when it shows that hero.
    void MarkIfHero(int heroId);
    void UpdateBadge(int count);
    bool HasMark() const { return ImgBadge && ImgBadge->IsSelfActive(); }
    void SetActiveLock(bool isLocked) { imgLock->SetActive(isLocked); }
    void SetActiveImageLock(bool isLocked) { SetActiveLock(isLocked); }
    const Sprite* GetHeroSprite() const { return SpriteOf(data->GetSkinSelectedId()); }
    bool CheckHeroExists(int heroId) const { return data && data->id == heroId; }
    void OnClickBtn() override;
    void OnDisable() override;

  private:
    bool Take(const HeroItem* hero, Callback<int> select);
    void ShowLevel();
    const Sprite* SpriteOf(int skinId) const;

  public:
    // ---- nobody calls these at present ----
    void HandleRuneSelectedHero(int heroId) { MarkIfHero(heroId); }
    // Shows him in his first skin.
    void ShowDefaultSprite() { img->sprite = SpriteOf(0); }
};

class HeroList : public Component {
  public:
    Ref<ScrollView> scrollRect;
    Ref<SceneObject> content;  // its first child is the model of a card
    std::vector<Ref<HeroItemUI>> items;

    static void Describe(Type<HeroList>& t);
    void OnEnable() override { UpdateActiveSelect(heroId); }
    void SetData(Callback<int> OnClick);
    void ReloadData() { SetData(OnClick); }
    // The same heroes as they are now.
    void RefreshHeroList();
    // Tells `OnClick` and marks him; the second also refreshes all cards.
    void HandleOnSelect(int heroId);
    void SelectHero(int heroId);
    void UpdateActiveSelect(int heroId);
    void ScrollTo(int heroId);
    // To the first hero who can learn or be had; false when there is none.
    bool ScrollToMark();
    void ScrollToEnd(bool isLast);

  private:
    Callback<int> OnClick;
    int heroId = 0;  // the marked one

  public:
    // ---- nobody calls these at present ----
    // His place, counted from the end; 0 for one who is not there.
    int FindDataIndex(int heroId) const;
};

// What takes the place of the hero's panel while its tab is chosen.
class ITabContentHeroInfo : public Component {
  public:
    Ref<SceneObject> buttonExit;  // of a page that has its own
    Ref<SceneObject> heroInfo;    // the panel
    Ref<SceneObject> parentGo;    // what the page stands in: it comes with the page, and stays

    static void Describe(Type<ITabContentHeroInfo>& t);
    void OnEnable() override;
    void OnDisable() override;
    virtual void SetData(int heroId) = 0;
    void SetActive(bool value) { Object().SetActive(value); }
};
