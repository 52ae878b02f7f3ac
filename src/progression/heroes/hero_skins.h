// The looks of a hero: the player tries them on, buys them in the store or for topaz, and lets the hero wear
// one. Each adds a little to what the hero can do.
#pragma once
#include "data/records/heroes.h"
#include "progression/heroes/hero_card.h"

class VipBonusUI;
class Puppet;
class UISplashArtHero;
struct UnlockHeroSkinItemData;

// One thing that a look adds.
class StatsUIView : public Component {
  public:
    struct SkinBonus {
        StatType type;
        float value;
    };
    Ref<Label> textStatName, _statsValueText;

    static void Describe(Type<StatsUIView>& t);
    void ShowStats(const SkinBonus& stats);
    static std::string GetStatsFormat(const SkinBonus& stats);
};

// All that a look adds; its first child is the model of a line.
class BonusStatsUIView : public Component {
  public:
    static void Describe(Type<BonusStatsUIView>& t) { t.Base<Component>(); }
    void ShowBonusStats(const std::vector<StatsUIView::SkinBonus>& stats);
};

class SkinItemUI : public BaseButtonUI {
  public:
    Ref<SceneObject> _selectObject;
    Ref<SceneObject> equipGo;  // on the one that the hero wears
    Ref<Image> heroIcon;
    Ref<Image> frame;
    std::vector<const Sprite*> frames;  // by rarity

    static void Describe(Type<SkinItemUI>& t);
    void SetData(const HeroSkinData& skin, Callback<const HeroSkinData&> onClick);
    void SetSelect(bool isSelected) { _selectObject->SetActive(isSelected); }
    int SkinId() const { return _heroSkin.skinId; }
    void OnClickBtn() override;

  private:
    HeroSkinData _heroSkin;
    Callback<const HeroSkinData&> onClick;
};

// The cards of a hero's looks, by their numbers; its first child is the model of a card.
class HeroSkinList : public Component {
  public:
    static void Describe(Type<HeroSkinList>& t) { t.Base<Component>(); }
    void SetData(std::vector<HeroSkinData> skins, const Callback<const HeroSkinData&>& onClickSkin);
    void UpdateSelect(const HeroSkinData& skin);

  private:
    std::vector<Ref<SkinItemUI>> _itemViews;
};

class ContentSkinHero : public ITabContentHeroInfo {
  public:
    Ref<HeroList> _heroList;
    Ref<HeroSkinList> _heroSkinList;
    Ref<UISplashArtHero> _splashArtImage;
    Ref<Label> _skinNameText, skinRarity;
    Ref<BaseButtonUI> _equipButton, _buyButton, buttonBuyTopaz, buttonEvent;
    Ref<BonusStatsUIView> _bonusStatsUIView;
    Ref<Label> _priceText, topazPrice;
    Ref<VipBonusUI> vipBonus;
    Ref<Puppet> skeletonGraphic;  // shows how he fights in it
    Ref<SceneObject> textRequireUnlock, textEquipped;

    static void Describe(Type<ContentSkinHero>& t);
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void SetData(int heroId) override;
    static std::vector<HeroSkinData> GetHeroSkins(int heroId);
    static std::vector<StatsUIView::SkinBonus> GetBonusStats(const HeroSkinData& skin);
    void HandleOnClick(const HeroSkinData& skin);
    void Equip(HeroSkinData skin);
    void Buy(const HeroSkinData& skin);
    void BuyTopaz(const HeroSkinData& skin);
    void HandleOnClickEvent();

  private:
    void OnClickEquip() { Equip(_heroSkinSelected); }
    void OnClickBuy() { Buy(_heroSkinSelected); }
    void OnClickBuyTopaz() { BuyTopaz(_heroSkinSelected); }
    void ShowChosenSkin();
    void ShowButtons();
    void ShowRaritySkin();
    void PlayAttackNowAndThen();
    int heroId = 0;
    HeroSkinData _heroSkinSelected;

  public:
    // ---- nobody calls these at present ----
    void OnEquip();
};
