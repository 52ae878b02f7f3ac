// The Idol, a boss with two lives. It walks and casts as it goes; badly hurt, it falls, cannot be touched for
// a moment, and rises as one that only shoots.
#pragma once
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/ranged_enemy.h"
#include "data/names/animation_names.h"

enum class IdolPhase { Phase1 = 1, Phase2 = 2 };  // it has risen in the second

class Idol final : public BaseRangedEnemy {
  public:
    static void Describe(Type<Idol>& t);
    std::string risenSkin;
    int riseEffect = 0;
    IdolPhase currPhase = IdolPhase::Phase1;
    bool hasBegunChange = false;  // from the beginning of the change to the end of this life

    // It counts as dead until it has risen, but nobody is told of a kill.
    void ChangePhase();

    using BaseRangedEnemy::Init;
    void Init() override;
    void UpdateManually() override;
    void UpdateAttackState() override;
    void UpdateMoveState() override;
    void HuntAndWalk() override;
    void SetDirection(Vec2 value) override;
    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnWake() override;

  private:
    BaseSkillEnemy* SkillToCast() const { return CheckCanUseSkill() ? GetSkillActiveReady() : nullptr; }
    bool StopsToCast();
    void ContinueMove();
    void OnFallen();
    void HandleChangePhase();
    void EndRising();
    float firstDistanceAttack = 0;
};

// Begins the change with the first hit that finds the idol below a part of its health. That hit does no harm.
class IdolChangeTrigger final : public PassiveSkill {
  public:
    void ReadRow(const SkillData& dataSkill) override;

  private:
    Share fallsBelow{data.ratio};
    void OnChangingHealth(const Hit& hit);
};

// Its parasol keeps every blow and arrow off the enemies around it.
class IdolSkill0 final : public AnimatedSkill {
  public:
    IdolSkill0() : AnimatedSkill({.animation = Anim::SKILL1_NAME, .sound = 0}) {}

  private:
    Number shieldTime = data.time;
    float Reach() const override { return 2; }
    void OnHit() override;
    void HandleCreateShield(BaseUnit* unit);
};

// Marks where heroes and soldiers stand, and lets something fall on each mark.
class IdolSkill1 final : public AnimatedSkill {
  public:
    static void Describe(Type<IdolSkill1>& t);
    IdolSkill1()
        : AnimatedSkill({.animation = Anim::SKILL2_NAME, .hitAfter = 1.6f, .sound = 1, .duration = 1.9f}) {}
    float rangeDetect = 0;
    void ReadRow(const SkillData& dataSkill) override;
    void PlaySkill() override;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    Number damage = data.value;
    // Every hero, and soldiers until they are five.
    void ChooseTargets();
    void HandleWarning();
    void OnHit() override;
    std::vector<LifeRef<BaseUnit>> listTargets;
    std::vector<Vec2> listWarnings;
};
