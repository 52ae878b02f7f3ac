// The battle pass: steps that the highest wave of a tournament opens, each with a free and a premium reward.
#pragma once
#include "data/item.h"
#include "engine/scene/object.h"
#include "engine/scene/world.h"

class BaseButtonUI;
class Image;
class ItemViewUI;
class Label;
class ScrollView;
struct BattlePassItemData;
struct ShopItemData;

// Follows the waves of tournament battles.
class BattlePassService final : public Referable {
  public:
    static BattlePassService& Instance() { return World::Instance().Service<BattlePassService>(); }

    void Init();
    // The first session of the tournament that the game hears of begins the pass.
    static void BeginPassIfNew();
    static bool CanReceive();
    static void UpdateBadge();

  private:
    void HandleOnStartGame();
    void HandleWaveEvent(int wave);
    void HandleFinishGame(bool isVictory);
    bool isBestWave = false;  // this battle has gone further than any before
};

// The track that is paid for (template Events/PremiumTrack).
class PassOfferUI final : public Component {
  public:
    Ref<BaseButtonUI> buyButton;
    Ref<Label> extras;  // what comes with the purchase itself
    static void Describe(Type<PassOfferUI>& t);
    void Show(const ShopItemData& product, bool isBought);
};

// How far the player is on any pass (template Events/PassStanding).
class PassStandingUI final : public Component {
  public:
    Ref<Label> words;
    static void Describe(Type<PassStandingUI>& t);
    // In the words of its steps: "Wave 12".
    void Show(const std::string& step);
};

// One gift of any pass (template Events/PassReward). A touch claims it, or else tells what it is.
class PassRewardUI final : public Component {
  public:
    enum class State { Locked, Claimable, Received };
    Ref<ItemViewUI> view;
    Ref<SceneObject> outlight, lockBgr, tickBgr, claimGo;
    Ref<SceneObject> chooseGo;  // a corner that chooses where a touch would claim
    static void Describe(Type<PassRewardUI>& t);

    void SetData(const GiftItem& gift, State state, Action onClaim, const std::string& choiceKey = "");

  private:
    void OnClickChoose();
    void OnClickClaim();
    Action claim;
};

// One step of any pass (template Events/PassStep).
class BattlePassItemUI final : public Component {
  public:
    using State = PassRewardUI::State;
    Ref<PassRewardUI> freeItem;
    Ref<SceneObject> premiumItems;  // its first child is the model
    Ref<SceneObject> reachedGo;
    Ref<Image> imgFree, imgPremium;  // the cards behind the gifts
    Ref<Label> captionLb;
    static void Describe(Type<BattlePassItemUI>& t);

    // A pass with gifts that the player chooses has a key for each premium one.
    void SetData(const BattlePassItemData& step, std::string caption, State free, State premium,
                 Action onClickFree, Action onClickPremium, const std::vector<std::string>& choiceKeys = {});
    // On a season's coloured board only the cards with something to claim stand out.
    void DimUnclaimable(State free, State premium);
    // The step that he empties next stands in sight, behind the last one that he has emptied.
    static void ShowNext(ScrollView& steps, int next, int count);
};
