// Lydia, the cloud walker: her stars never miss and sometimes burst, her moon blasts a whole lane, and who
// hurts her badly finds her shielded. Long ways she flies.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class BoxCollision;

class Lydia final : public BaseHero {
  public:
    static void Describe(Type<Lydia>& t) { t.Base<BaseHero>(); }
    void PlayClip(std::string_view name, bool loop, std::string_view addIdle, float timeScale) override;

  private:
    // Takes her out of a clip that nothing follows.
    Routine EndStuckClip(float time);
    RoutineId stuckClipRoutine = 0;

  public:
    // ---- nobody calls these at present ----
    bool CanMoveFly() const { return IsLongMove(movementModule->NextPoint); }
};

// The player's: a blast of magic the way she faces, which passes through a part of any resistance.
class LydiaSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<LydiaSkill0>& t);
    LydiaSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    Ref<SpriteAnimator> skeletonEffect;  // its parent is turned away from the cast: the lane lies to the left
    Ref<BoxCollision> boxCollider;       // below the same parent
    Sound audioImpactClip;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    void ReadLevel() override;
    std::string_view Animation() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void OnBroken() override;
    float magicDamage = 0, bonusAttackPercent = 0, resistanceIgnorePercent = 0;
    float angle = 0;  // of the last cast, in degrees
};

// Sometimes she heaves a heavy star, which may burst where it lands and slow everybody there.
class LydiaSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<LydiaSkill1>& t);
    LydiaSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE_NAME, .event = Anim::ATTACK_RANGE1_NAME}) {}
    std::vector<int> explodeEffects;  // by skin
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    float PlayAnimation(std::string_view clip) override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    void HandleOnShotLanded();
    void HandleInRangeCollider(BaseUnit* unit);
    float enhancePercent = 0, magicDamage = 0, bonusResistancePercent = 0;
    float region = 0, slowShare = 0, slowTime = 0;
    bool canExplode = false;  // until one of her stars has burst
};

// Badly hurt, she feels nothing and shoots faster, until its time is over or it has taken too much.
class LydiaSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<LydiaSkill2>& t);
    Ref<SceneObject> skeletonEffect;  // the shield
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void HandleOnTakeDamage(const Hit& hit);
    Routine IEExpire(float left);
    float hpPercent = 0, damage = 0, resistancePercent = 0, attackSpeedPercent = 0, time = 0;
    float damageIgnoreCurrent = 0;  // what it can still take
    RoutineId expireCoroutine = 0;
};

// Enough hits on one enemy stun it and set it on fire.
class LydiaSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<LydiaSkill3>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleOnDealDamage(const Hit& hit);
    int IncreaseStack(BaseUnit* unit);
    void ClearStack(const BaseUnit* unit);
    float stack = 0, time = 0, ignitePercent = 0;
    std::vector<std::pair<LifeRef<BaseUnit>, int>> hitsByEnemy;  // hits on each living enemy
};
