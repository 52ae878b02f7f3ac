// The skills that Reinhard has in one stance only: from the saddle a bolt and a dive, on foot the dragon's
// own flight and a cleaving blow.
#pragma once
#include "battle/heroes/roster/reinhard.h"
#include "battle/heroes/roster/reinhard_dragon.h"
#include "data/names/animation_names.h"

class BaseTower;

// Once cast it waits for somebody to strike. While it plays he neither walks nor changes his stance.
class ReinhardStanceSkill : public BaseSkillHero, public IStanceSkill {
  public:
    static void Describe(Type<ReinhardStanceSkill>& t);
    Ref<RangeCircle> _rangeCircle;  // whom it waits for
    int signEffect = 0;             // where it will fall

    void CastByItself() override;
    bool DecidesToCast() override;
    void HandleTriggerEvent(std::string_view name) override;
    void OnCastEnded() override;
    float TimeOutSkill() const override { return _isWaitingSkill ? 0 : myHero->GetDurationAnim(clip); }
    void EnableStateSkill() override;

  protected:
    // `slot` is its place among his skills; its event is called as its clip.
    ReinhardStanceSkill(int slot, std::string_view clip, int form)
        : BaseSkillHero({.animation = clip, .event = clip, .form = form}),
          slot(slot),
          clip(clip),
          isRiders(form == ReinhardStateModule::kRider) {}
    void ReadLevel() override { tableCooldown = Param(isRiders ? "cooldown_rider" : "cooldown_landing"); }
    virtual bool ChooseTarget() = 0;
    bool IsPlaying() const { return myHero->animationModule->GetAnimationNameCurrent() == clip; }

  private:
    ReinhardStance& State() const { return ReinhardOf(*this)._dataStateReinhard; }
    bool IsItsStance() const { return State().IsRiderState == isRiders; }
    bool IsHeroFree() const;
    Routine WaitForTarget();
    int slot;
    std::string_view clip;
    bool isRiders;
    bool _isWaitingSkill = false;
    RoutineId waiting = 0;
};

// The dragon spits a bolt at whoever came first.
class ReinhardRiderSkill2 final : public ReinhardStanceSkill {
  public:
    static void Describe(Type<ReinhardRiderSkill2>& t);
    ReinhardRiderSkill2() : ReinhardStanceSkill(2, Anim::SKILL_PASSIVE2_NAME, ReinhardStateModule::kRider) {}
    int boltBullet = 0;
    Vec2 _posRiderShoot;  // from his feet, while he faces right
    Sound _soundImpact;

  private:
    void ReadLevel() override;
    bool ChooseTarget() override;
    void OnCastBegin() override;
    void OnCastEvent() override;
    ReinhardDragonBoltHits _dataReinhardSkillPassive2;
    LifeRef<BaseUnit> _target;
};

// The dragon falls on the nearest enemy and stuns all whom he has touched. Each of them cheers the towers on.
class ReinhardRiderSkill3 final : public ReinhardStanceSkill {
  public:
    static void Describe(Type<ReinhardRiderSkill3>& t);
    ReinhardRiderSkill3() : ReinhardStanceSkill(3, Anim::SKILL_PASSIVE3_NAME, ReinhardStateModule::kRider) {}
    Ref<TimedArea> _collider;  // open during the dive
    int blowEffect = 0;

  private:
    void ReadLevel() override;
    bool ChooseTarget() override;
    BaseUnit* GetTargetNearest() const;
    void OnCastBegin() override;
    Routine Dive(Vec2 from, Vec2 to);
    void Touch(BaseUnit* unit);
    void OnCastEvent() override;
    void HandleNewTowerBuild(BaseTower* tower);
    void CreateEffectIncreaseCriticalChance(BaseTower* tower, float timeExpire);
    float _damage = 0, _ratioHp = 0, _timeStun = 0;
    float _ratioIncreaseCriticalChance = 0, critChanceSeconds = 0;
    std::vector<LifeRef<BaseUnit>> _listVictims;
    double _timeStartBuffTower = 0;  // game time
    float _valueIncreaseCriticalChance = 0;
    LifeRef<BaseUnit> _target;
};

// He sends the dragon over the field and fights on. The wait for the next flight begins when it has left.
class ReinhardFootSkill2 final : public BaseSkillHero, public IStanceSkill {
  public:
    static void Describe(Type<ReinhardFootSkill2>& t) { t.Base<BaseSkillHero>(); }
    float TimeOutSkill() const override { return 0; }
    void EnableStateSkill() override {}
    bool DecidesToCast() override;

  private:
    void ReadLevel() override;
    void OnCastBegin() override;
    void CreateDragon();
    BaseEnemy* GetTargetMostHp() const;
    BaseEnemy* GetTargetOnLane() const;
    const BaseEnemy* ChooseTarget() const;
    void PlaySoundSkill() { myHero->PlaySkillSound(2, 1); }
    void HandleDragonGone() { StartCooldown(); }
    ReinhardDragonFireHits _dataSkill;
    Ref<DragonReinhard> _dragon;
};

// A blow at all who have come near since the last one. Whoever dies soon after gives the heroes time.
class ReinhardFootSkill3 final : public ReinhardStanceSkill {
  public:
    static void Describe(Type<ReinhardFootSkill3>& t);
    ReinhardFootSkill3() : ReinhardStanceSkill(3, Anim::SKILL_PASSIVE3_NAME, ReinhardStateModule::kOnFoot) {}
    int _idEffectReduceCooldown = 0;
    int blowEffect = 0;

  private:
    void ReadLevel() override;
    bool ChooseTarget() override;
    void InRange(BaseUnit* unit) { _listEnemyInRange.push_back(unit); }
    void OutRange(BaseUnit* unit);
    void OnCastBegin() override;
    void OnCastEvent() override;
    void CreateEffectReduceCooldown(BaseUnit* enemy);
    float _damage = 0, _ratioHp = 0;
    float secondsSaved = 0;  // by a marked death
    float markDuration = 0;
    std::vector<LifeRef<BaseUnit>> _listEnemyInRange;
};
