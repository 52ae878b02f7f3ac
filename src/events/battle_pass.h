// The battle pass: steps that the highest wave of a tournament opens, each with a free and a premium reward.
#pragma once
#include "data/item.h"
#include "engine/scene/object.h"
#include "engine/scene/world.h"

class ItemViewUI;

// Follows the waves of tournament battles.
class BattlePassService final : public Target {
  public:
    static BattlePassService& Instance() { return Scene().Service<BattlePassService>(); }

    void Init();
    // For the tournament, once it has its session: the first one begins the pass.
    static void CheckResetData(int season);
    static bool CanReceive();
    static void UpdateBadge();

  private:
    void HandleOnStartGame();
    void HandleWaveEvent(int wave);
    void HandleFinishGame(bool isVictory);
    bool canSave = false;  // this battle has gone further than any before
};

// One gift of any pass (template Events/PassReward). A touch claims it, or else tells what it is.
class PassRewardUI final : public Component {
  public:
    enum class State { Locked, Claimable, Received };
    Ref<ItemViewUI> view;
    Ref<SceneObject> outlight, lockBgr, tickBgr, claimGo;
    static void Describe(Type<PassRewardUI>& t);

    void SetData(const GiftItem& gift, State state, Action onClaim);

  private:
    void OnClickClaim();
    Action claim;
};
