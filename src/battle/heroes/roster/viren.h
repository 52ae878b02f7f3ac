// Viren, who has the last word and the last dance: he leaps into a crowd and ends the wounded, is at his best
// on ground that he has marked, and now and then a blow of his turns into a spin.
#pragma once
#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/while_inside.h"
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Viren final : public BaseHero {
  public:
    static void Describe(Type<Viren>& t) { t.Base<BaseHero>(); }
};

// The trace of his sickles, in the colour of his skin.
class VirenImpact final : public SkinImpact {};

// The player's: two cuts at a place and a great one, each the end of whoever is weak enough. It heals him.
// During the first two only his figure is there; he himself follows for the third.
class VirenSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<VirenSkill0>& t);
    VirenSkill0() : BaseSkillHero({.animation = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    Ref<RangeCircle> rangeDetectEnemy;  // whom he cuts
    Ref<SceneObject> pointTarget;       // shows where he will land
    Vec2 _pointPhase3Active{-1.2f, 0};
    int cutEffect = 0, greatCutEffect = 0;
    void HandleTriggerEvent(std::string_view name) override;
    void AskForClips(ClipNeeds& needs) const override;

  private:
    void ReadLevel() override;
    float PlayAnimation(std::string_view clip) override;
    void OnCastBegin() override;
    Routine LeapToPlace();
    bool HoldsHero() const { return myHero->skillModule->isCastingOrder && !myHero->isDead; }
    void Cut(float part, int effectId);
    void LeaveFirstPlace();
    void FinishTheWeak();
    void LandAtPlace();
    void HealAndGoOn();
    void ResetPointTarget();
    float _damage = 0, _hpPercentConvertDamage = 0, _hpPercentConvertHpRegen = 0;
    float _hpEnemyPercentKO = 0, _hpBossPercentKO = 0;
    float _totalDamage = 0;      // as at his first cast
    int _countEventActive = 0;   // moments of his clip; with the second he leaves his place
    float _totalDealDamage = 0;  // of this cast, before any defence
    RoutineId leap = 0;
};

// He marks his ground. On it he strikes harder and more often critically, and each kill shortens his waits.
class VirenSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<VirenSkill1>& t);
    VirenSkill1()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE1_NAME,
                         .event = Anim::SKILL_PASSIVE1_NAME,
                         .beginsOnCooldown = true}) {}
    std::vector<int> zoneBullets;  // by skin
    float zoneRadius = 0;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void VirenInRange(BaseUnit* unit);
    void VirenOutRange(BaseUnit* unit) { ground.Leave(unit); }
    void Inspire(BaseUnit* unit);
    void ReduceCooldownSkill(const Hit& hit);
    float _damage = 0, _critRate = 0, _reduceTime = 0, _duration = 0, totalAtkBonus = 0;
    LifeRef<CircleColliderBullet> _rangeSkill;
    WhileInside ground;
};

// His blows and cuts hurt the wounded more.
class VirenSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<VirenSkill2>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleOnDealDamage(const Hit& hit);
    float _damageBonus = 0, _attackPercentConvert = 0, _hpPercentTrigger = 0;
    float _totalDamage = 0;  // as at his first hit
};

// A blow may be followed by a spin, which hurts and slows everybody around him.
class VirenSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<VirenSkill3>& t);
    VirenSkill3()
        : BaseSkillHero(
              {.animation = Anim::SKILL_PASSIVE3_NAME, .event = Anim::SKILL_PASSIVE3_NAME, .sound = 3}) {}
    Ref<RangeCircle> rangeDetect;
    std::vector<int> impactEffects;  // by skin, on each victim
    int spinEffect = 0;

  private:
    void ReadLevel() override;
    void TriggerAttack(const Hit& hit);
    void OnCastBegin() override { SetReady(false); }
    void OnCastEvent() override;
    float _damageBonus = 0, _triggerRate = 0, _hpPercent = 0, _slowPercent = 0, _slowTime = 0;
};
