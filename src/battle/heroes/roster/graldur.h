// Graldur, the bearded wall: he thumps the ground, shields whoever stands by him, hits back when he has had
// enough, and gets up stronger than he fell. As the sleigh driver he rides long ways.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Graldur final : public BaseHero {
  public:
    static void Describe(Type<Graldur>& t);
    static constexpr std::string_view TRANSFORM_START = "transform_start", TRANSFORM_END = "transform_end";
    static constexpr float DISTANCE_TRIGGER_CHANGE_STATUS_MOVE = 3.5f;
    Ref<SceneObject> _goEffectXmas;  // the snow behind his sleigh

    bool IsSpecialSkin() const override { return SkinId() == 2; }
    bool IsLongMove(Vec2 position) const override;
    void Move(Vec2 position, HeroMoveType type) override;
    void HandleOnMoveComplete(Vec2 position) override;
    void CancelSkill() override;
    // Into the sleigh or out of it. Without a callback he stands idle afterwards.
    void PlayTransform(bool startTransform, Action callback = {});
    std::string_view ChooseClip(AnimationType type) override;
    void AskForClips(ClipNeeds& needs) const override;
    void OnWake() override;

  private:
    void Ride();
    void FollowClip(int track, std::string_view name);
    bool isInSleigh = false;
};

// The player's: a thump that stuns everybody around him. For each of them all heroes strike harder.
class GraldurSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<GraldurSkill0>& t);
    GraldurSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    Sound audioImpactClip;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void Slam(BaseUnit* unit);
    void BuffHeroes();
    void BuffHero(BaseUnit* unit);
    float _damage = 0, _armorPercent = 0, _stunTime = 0, _region = 0, _damageBonus = 0;
    int _numberTargetDetect = 0;  // of the last thump
};

// He and the allies near him lose their debuffs, get a shield, and take no new ones while it lasts.
class GraldurSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<GraldurSkill1>& t);
    GraldurSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE1_NAME,
                         .event = Anim::SKILL_PASSIVE1_NAME,
                         .sound = 0,
                         .beginsOnCooldown = true}) {}
    Ref<RangeCircle> rangeDetectAlly;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void ShieldAllies();
    void Shield(BaseUnit* unit);
    float armorPercent = 0, duration = 0, shieldPoint = 0;
    float shieldValue = 0;  // as it was for the first one
};

// Each revival gives him more health. That he comes back sooner is among his numbers.
class GraldurSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<GraldurSkill2>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleOnRevive(BaseHero* hero);
    float healthBonus = 0;
};

// After enough hits he hits back at everybody near, and may stun them.
class GraldurSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<GraldurSkill3>& t);
    GraldurSkill3()
        : BaseSkillHero(
              {.animation = Anim::SKILL_PASSIVE3_NAME, .event = Anim::SKILL_PASSIVE3_NAME, .sound = 0}) {}
    Ref<RangeCircle> rangeDetectEnemy;
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void HandleOnTakeDamage(const Hit& hit);
    float damage = 0, stunTime = 0, stunChance = 0, stack = 0, healthPercent = 0;
    int hitsTaken = 0;  // hits since the last time
};
