// Where the mode allows it, gold brings a fallen hero back at once. The price falls while he waits, and rises
// with each one that was bought in this battle.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/scene/singleton.h"

class BaseHero;

class BuyBackHeroService final : public Singleton<BuyBackHeroService> {
  public:
    int BuyBackNumber = 0;  // in this battle
    void ResetBuyBackNumber() { BuyBackNumber = 0; }

    // ---- nobody calls these at present ----
    void SetBuyBackNumber(int number) { BuyBackNumber = number; }
};

// The price on his portrait.
class BuyBackHeroItemUI final : public Component {
  public:
    Ref<SceneObject> activeGo;  // while he is down
    Ref<SceneObject> blockGo;   // while the gold is not enough
    Ref<Label> goldLb;
    static void Describe(Type<BuyBackHeroItemUI>& t);

    void SetHero(BaseHero* value);
    void SetCallback(Callback<BaseHero*> action) { onClick = std::move(action); }
    void OnClickBtn();
    void RefreshData(float deltaTime);
    bool CheckCanBuyBack(float goldSpent) const;

  private:
    Ref<BaseHero> hero;
    Callback<BaseHero*> onClick;
    float time = 0;  // since the price was written: one that ran all the time could not be read
    bool canBuyBackPrevious = false;
};

class BuyBackHeroController final : public Component {
  public:
    static constexpr float TIME_UPDATE_REFRESH = 0.1f;
    std::vector<Ref<BuyBackHeroItemUI>> buyBacksUI;
    static void Describe(Type<BuyBackHeroController>& t);

    void OnEnable() override;
    void Refresh();
    void HandleOnClick(BaseHero* hero);
    static bool CheckCanBuyBack(const BaseHero* hero, float cooldownRemain, float goldBuyBack);
    static void ReviveForGold(BaseHero& hero, float goldSpent);
    void UpdateBuyBackUI() { Refresh(); }

  private:
    Routine RefreshUntilOver();
};
