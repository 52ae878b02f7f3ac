// Troops of bone, for a barrack that names them as its own. They keep their own names, and one who has fallen
// never serves again.
#pragma once
#include "battle/soldiers/soldier.h"
#include "engine/audio/audio.h"

class SkeletonWarrior : public Soldier {
  public:
    static void Describe(Type<SkeletonWarrior>& t) { t.Base<Soldier>(); }
    std::string MyName() const override;
    std::string GetUnitTagKey() const override;
    void ReturnSoldier() override;
};

class SkeletonGiant final : public SkeletonWarrior {
  public:
    static void Describe(Type<SkeletonGiant>& t);
    std::vector<Sound> atkClip;
    Sound dieClip;

    std::string MyName() const override;
    void Init(TroopTower* troopTower, Vec2 firstPos, int variation) override;
    void Attack() override;
    void AskForClips(ClipNeeds& needs) const override;
    void HandleOnGetKilled(const Hit& hit) override;

  protected:
    void ExecuteAttackState() override;

  private:
    // True when his enemy still walks and has left him behind.
    bool FollowEnemy();
};
