// The looks of a hero: the player tries them on, buys them for topaz and lets the hero wear one. Each adds a
// little to what the hero can do.
#pragma once
#include "progression/heroes/hero_card.h"

class UISplashArtHero;
struct HeroSkinData;
struct UnlockHeroSkinItemData;

class SkinItemUI : public BaseButtonUI {
  public:
    Ref<SceneObject> _selectObject;
    Ref<SceneObject> equipGo;  // on the one that the hero wears
    Ref<Image> heroIcon;
    Ref<Image> frame;
    std::vector<const Sprite*> frames;  // by rarity

    static void Describe(Type<SkinItemUI>& t);
    void SetData(int heroId, int skinId, int rarity, bool isSelected);
};

class ContentSkinHero : public ITabContentHeroInfo {
  public:
    Ref<SceneObject> skinParent;  // its first child is one card
    Ref<UISplashArtHero> _splashArtImage;
    Ref<Label> _skinNameText, skinRarity;
    Ref<Label> _bonusStatsUIView;
    Ref<BaseButtonUI> _equipButton, buttonBuyTopaz;
    Ref<Label> topazPrice;
    Ref<Label> status;  // why there is nothing to press

    static void Describe(Type<ContentSkinHero>& t);
    void OnDisable() override;
    void SetData(int heroId) override;
    void Equip();
    void BuyTopaz();

  private:
    void HandleOnClick(const Data& skinId);
    void StatusSkinHandle();
    void Show(int skinId);
    const HeroSkinData* FindSkin() const;
    const UnlockHeroSkinItemData* FindBundle(int skinId) const;
    int heroId = -1;
    int selected = 0;
};
