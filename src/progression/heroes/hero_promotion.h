// The promotion of a hero: twenty steps for rubies and pieces of him, each a star and a little more of what
// he has. The page shows him as he is beside what the next step makes of him.
#pragma once
#include "progression/heroes/hero_card.h"

class IItemView;
class UISplashArtHero;
struct PromoteHeroData;

// Twenty steps are five stars, four times, each time in another colour.
struct PromotionStars {
    explicit PromotionStars(int level)
        : tier(level > 0 ? std::min((level - 1) / 5, 3) : 0), count(level - tier * 5) {}
    void Show(const std::vector<Ref<Image>>& stars, const std::vector<const Sprite*>& spritesOfTiers) const;
    int tier, count;
};

// The sparks around a star that was just earned.
class VfxStarPromoteController : public Component {
  public:
    std::vector<Ref<SceneObject>> effectStars;  // by tier

    static void Describe(Type<VfxStarPromoteController>& t);
    void OnDisable() override { HideEffect(); }
    void PlayVfx(int indexStar);
    void HideEffect() { ShowOnly(-1); }

  private:
    void ShowOnly(int tier);
};

// A hero's stars and numbers at one step.
class PromoteInfoUi : public Component {
  public:
    std::vector<Ref<Image>> listStars;
    std::vector<Ref<VfxStarPromoteController>> effectStar;
    std::vector<const Sprite*> spriteStars;
    Ref<Label> txtMeleeDamage, txtRangeDamage, txtHp, txtArmorDamage, txtResistance;

    static void Describe(Type<PromoteInfoUi>& t);
    // `isRefresh`: its last star is new.
    void SetData(int heroId, int currLvPromote, bool isNextLevel, bool isRefresh);
    void ShowCurrStat(int heroId);
    void ShowStatNextLevel(int heroId, int lvlPromote);
    void ShowStar(int level);

  private:
    void ShowStats(int heroId, const PromoteHeroData& gain);
    bool _isRefresh = false;
};

class ContentPromotion : public ITabContentHeroInfo {
  public:
    Ref<UISplashArtHero> uiSplashArtHero;
    Ref<PromoteInfoUi> currPromoteInfoUi, nextPromoteInfoUi;
    Ref<IItemView> avatarHero;
    Ref<Label> txtPieceReq, txtRubyReq;
    Ref<Button> btnPromote;
    Ref<SceneObject> arrow;
    Ref<SceneObject> price, completeGo;  // of them one shows
    Sound s_promote;

    static void Describe(Type<ContentPromotion>& t);
    // Also when he is back from the shop with the rubies that he lacked.
    void OnEnable() override;
    void SetData(int heroId) override;
    void ShowInfoPromote();
    void ShowSplashArtHero();
    void ShowMaterialRequire();
    void ShowStatusBtnPromote();
    void PromoteClick();
    void Promote();  // when he is sure

  private:
    HeroItem& Hero() const;
    // None after the last one.
    const PromoteHeroData* NextStep() const;
    // Who may be promoted: a hero whom the player has, with pieces enough and a step to go. Rubies are asked
    // for with the touch.
    bool CanPromote() const { return WhyNotPromoted().empty(); }
    std::string WhyNotPromoted() const;
    // Those that a complete hero has left become coins, as pieces do that come later.
    void ExchangeSparePieces();
    int _heroId = 0;
    bool _isRefreshUi = false;
};
