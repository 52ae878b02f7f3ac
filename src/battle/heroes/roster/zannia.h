// Zannia, the cook whose soup is on fire: she burns crowds from afar, takes their resistance for her own
// blows, and gets hotter with everybody who falls.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class Zannia final : public BaseHero {
  public:
    static void Describe(Type<Zannia>& t) { t.Base<BaseHero>(); }
};

// The player's: she flings the whole pot at a place, and sets everybody there on fire.
class ZanniaSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZanniaSkill0>& t);
    ZanniaSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .sound = 0}) {}
    std::vector<int> potBullets;  // by skin
    Vec2 firePoint;               // from her feet, while she faces right

  private:
    void ReadLevel() override;
    void OnCastBegin() override { myHero->soundModule->PlaySound(SoundType::VOICE_SKILL0); }
    void OnCastEvent() override;
    float _attackDamage = 0, _maxAtkPercent = 0, _burnTime = 0, _hpPercentConvertBurnDamage = 0;
    float _totalDamage = 0;  // as at her first cast
};

// Her first hit on an enemy takes a part of its resistance for a while, and she strikes that much harder.
class ZanniaSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZanniaSkill1>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleTriggerSkill(const Hit& hit);
    float ReduceResist(BaseUnit* enemy);  // answers how much it lost
    void IncreaseDamage(float amount);
    float _reduceResPercent = 0, _duration = 0;
    std::vector<LifeRef<BaseUnit>> lstEnemy;  // the living who have been stripped
};

// After each kill she strikes harder and faster for a while, the more so the more resistance she has.
class ZanniaSkill2 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZanniaSkill2>& t) { t.Base<BaseSkillHero>(); }

  private:
    void ReadLevel() override;
    void HandleTriggerSkill(const Hit& hit);
    float _aspdBonusPercent = 0, _aspdConvertPercent = 0, _valueConvertAspd = 0;
    float _atkBonus = 0, _atkConvert = 0, _valueConvertAtk = 0, _duration = 0;
    float _damageBonus = 0, _aspdBonus = 0;  // as at her first kill
};

// She flicks a spark that marks whom it hurts. When a marked enemy falls, her pot is ready sooner.
class ZanniaSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZanniaSkill3>& t);
    ZanniaSkill3()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE3_NAME,
                         .event = Anim::SKILL_PASSIVE3_NAME,
                         .beginsOnCooldown = true}) {}
    std::vector<int> sparkBullets;  // by skin
    bool DecidesToCast() override { return BaseSkillHero::DecidesToCast() && HasTarget(); }
    void CastByItself() override;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    bool HasTarget() const { return myHero->target && !myHero->target->IsDead(); }
    void HandleMarkEnemy(BaseUnit* enemy);
    void HandleEnemyMarkedDie(const Hit& hit);
    float _damage = 0, _resistancePercentConvert = 0, _reduceTime = 0, _duration = 0;
};
