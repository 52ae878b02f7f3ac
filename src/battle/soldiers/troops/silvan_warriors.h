// The archers of the barracks. An ordinary blow or shot may arm one of their skills, which then takes the
// place of the next.
#pragma once
#include "battle/soldiers/ranged_soldier.h"
#include "battle/soldiers/triggered_skill.h"
#include "engine/audio/audio.h"

class SilvanWarriorsSoldier final : public RangedSoldier {
  public:
    static constexpr float RANGED_BULLET_FLY_DURATION = 0.5f;
    static void Describe(Type<SilvanWarriorsSoldier>& t);
    std::vector<Sound> soundSkills;  // one for each skill
    std::vector<Sound> rangedAttackSounds;

    void Attack() override;
    void SetDeathState() override;
    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
    void StartAttackMelee() override;
    void StartAttackRange() override;
    void PlayAttackRangeSound() override;
    void RangedAttack() override;

  protected:
    void SkillAttack() override {}

  private:
    void StartSkill(size_t index, AnimationType animation);
};

class SilvanWarriorSkill : public TriggeredSkill {
  public:
    static void Describe(Type<SilvanWarriorSkill>& t) { t.Base<TriggeredSkill>(); }
    void Init() override { state->isReady = false; }
    void StartListening() override;
    void StopListeningToSignals() override;

  protected:
    virtual bool IsArmedBy(std::string_view animation) const = 0;
    // In the name of the tower; doubled when the skill's own critical roll succeeds.
    Hit Roll(float damage, AttackType type, BaseUnit* victim) const;

  private:
    void HandleStartAnim(std::string_view name);
};

// A sweep at everybody around him, the harder the more they resist magic.
class SilvanWarriorSkill0 final : public SilvanWarriorSkill {
  public:
    static void Describe(Type<SilvanWarriorSkill0>& t);
    float rangeDetectSkill = 0;  // its radius
    int sweepEffect = 0;
    void PlaySkill() override;

  protected:
    bool IsArmedBy(std::string_view animation) const override;
};

// An arrow that hurts the more, the more armour its target wears.
class SilvanWarriorSkill1 final : public SilvanWarriorSkill {
  public:
    void PlaySkill() override;

  protected:
    bool IsArmedBy(std::string_view animation) const override;
};

// ---- nobody uses these names at present ----
using SilvanWarriorSkill0Data = TowerSkillTable;
using SilvanWarriorSkill1Data = TowerSkillTable;
