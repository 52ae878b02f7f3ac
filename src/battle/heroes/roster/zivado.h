// Zivado, the healer: near her nobody falls, the wounded are served and the fallen woken; and all that work
// now and then makes the towers stronger.
#pragma once
#include "battle/heroes/base_hero.h"
#include "data/names/animation_names.h"

class AffectStatEffect;
class BaseTower;

class Zivado final : public BaseHero {
  public:
    static void Describe(Type<Zivado>& t) { t.Base<BaseHero>(); }
    CombatEvent OnShotHit;  // her shots pass by OnAttack
    void UpdateAttack() override;
    void Shoot(BaseUnit* victim, float damage) override;

  private:
    void HandleShotHit(const Hit& hit) { OnShotHit(hit); }
};

// By it the skills of one hero tell each other of their casts.
class CastSignal final : public Component {
  public:
    static void Describe(Type<CastSignal>& t) { t.Base<Component>(); }
    Signal<> skillCast{SignalOption::Unique};
    void NotifyCast(bool resetEvent = false);
    void Reset() { skillCast.Clear(); }
};

// The player's: for a moment nobody around her can be hurt, and their blows hurt more and slow.
class ZivadoSkill0 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZivadoSkill0>& t);
    ZivadoSkill0()
        : BaseSkillHero(
              {.animation = Anim::SKILL_ACTIVE_NAME, .event = Anim::SKILL_ACTIVE_NAME, .isSure = true}) {}
    int waveEffect = 0;  // shows how far it reaches; of radius 1

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    float GetDamageBonus() const;
    float _rangeCollider = 0, _timeBuffAlly = 0, _ratioBuffAtk = 0, _ratioSlowEnemy = 0, _timeSlow = 0;
};

// Every so many casts of her other skills, all towers strike harder and whoever she hits strikes weaker.
class ZivadoSkill1 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZivadoSkill1>& t);
    int _idEffectTower = 0;
    bool isActive = false;  // her hits weaken

  private:
    void ReadLevel() override;
    void CountCast();
    void BuffDamageTower(BaseTower* tower, float timeExpire);
    void HandleNewTowerBuilt(BaseTower* tower);
    void HandleHeroAttack(const Hit& hit);
    void EndWeakening() { isActive = false; }
    void EndBuffTower();
    int _maxCountSkill = 0, _countSkill = 0;
    float _damageBonusTower = 0, _timeExpireSkill = 0, _reduceAtkPercent = 0, _timeReduce = 0;
    double _startTimeBuffTower = 0;                           // game time
    std::vector<LifeRef<AffectStatEffect>> _listEnemyAffect;  // what lies on those whom she has weakened
};

// When it is ready she looks for fallen heroes near her, and wakes them stronger than they were.
class ZivadoSkill2 final : public BaseSkillHero, public IStateSkillPending {
  public:
    static void Describe(Type<ZivadoSkill2>& t);
    ZivadoSkill2()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE2_NAME,
                         .event = Anim::SKILL_PASSIVE2_NAME,
                         .holdsHero = false,
                         .beginsOnCooldown = true,
                         .isSure = true}) {}
    int _idEffectRevive = 0;
    void BecomeReady() override;
    bool isPending() const override { return IsReady; }  // only her search casts it

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    Routine WaitForFallenHero();
    void WakeFallen();
    void StopSearch(const Hit&);
    int _numHeroRevive = 0;
    float _atkBonusPercent = 0, _criticalBonusPercent = 0, _timeBuff = 0, _rangeSkill = 0;
    std::vector<LifeRef<BaseHero>> _listHeroRevive;  // of the cast that has begun
    RoutineId search = 0;
};

// When somebody near her is hit who is badly hurt, she heals the weakest, and the ground around them stuns.
class ZivadoSkill3 final : public BaseSkillHero {
  public:
    static void Describe(Type<ZivadoSkill3>& t);
    ZivadoSkill3()
        : BaseSkillHero({.animation = Anim::SKILL_PASSIVE3_NAME,
                         .event = Anim::SKILL_PASSIVE3_NAME,
                         .holdsHero = false,
                         .beginsOnCooldown = true,
                         .isSure = true}) {}
    Ref<RangeCircle> _rangeCircle;  // meets her friends
    int _idEffectSkill3 = 0;
    Sound audioImpactClip;

  private:
    void ReadLevel() override;
    void OnCastEvent() override;
    void HandleUnitInRange(BaseUnit* ally);
    void HandleUnitOutRange(BaseUnit* ally);
    void HandleTriggerBuff(const Hit& hit);
    bool IsTriggerCondition(const BaseUnit* ally) const;
    void BuffAlly(BaseUnit* unit);
    int _numUnitBuff = 0;
    float _bonusHp = 0, _valueBonusPercentHp = 0, _valueRatioDamage = 0, _timeExpire = 0;
    float _percentHpAllyCondition = 0;
    std::vector<LifeRef<BaseUnit>> _listAllyBuff;  // whom she watches, herself first
};
