// What lies where it is put and waits for whoever comes: traps, wards, mines, holes and bursts.
#pragma once
#include "battle/bullets/zones.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"

class BaseEffect;
class BaseEnemy;

// The stun of traps and quakes, as large as the unit. No trap springs under one who has it.
void StunAsInTrap(BaseUnit* unit, float time);

// The hunter's trap. It catches one walker, who is stunned and takes more damage; until then it lies there.
class Trap final : public ZoneBullet {
  public:
    static void Describe(Type<Trap>& t);
    float _delayPushToPool = 1;  // it stays so long after it has sprung
    Sound audioSkill;

    // `addedDamage` is a part of the damage: 0.2 is a fifth more.
    void Init(Vec2 position, float effectDuration, float addedDamage, Action onActiveCallback);
    void SetData(Vec2 position, float effectDuration, float addedDamage, Action onActiveCallback);
    // Whoever laid it is not told when it springs.
    void ForgetOwner() { _onActiveEvent = {}; }
    bool CanCatch(const BaseUnit* unit) const;
    void Trigger(BaseUnit* unit);
    void Stun(BaseUnit* unit);
    void ExposeVictim(BaseUnit* unit);
    void PlayAppearAnimation() { SetAnim(Anim::APPEAR_NAME); }
    void PlayActiveAnimation() { SetAnim(Anim::ACTIVE_NAME); }
    // Whether it loops and what follows it is its animator's business.
    void SetAnim(std::string_view name);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    float _effectDuration = 0;
    float _addedDamage = 0;
    bool isSprung = true;
    Action _onActiveEvent;
};

// Heals everybody for as long as they stand in it. Those who are there at first are also cleansed, and cannot
// die for a time.
class HealingWard final : public ZoneBullet {
  public:
    static void Describe(Type<HealingWard>& t);
    HealingWard() { fadeTime = 0.5f; }
    int myEffect = 0;  // the number of its healing
    int immortalEffect = 0;
    float healPerSec = 0;
    void Init(float range, float liveTime, float immortalTime);

  protected:
    void OnMeet(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override { unit->RemoveAllEffect(myEffect); }

  private:
    Routine EndSavingEntrants();
    float immortalTime = 0;
    bool savesWhoEnters = true;
};

// Armed after two seconds, it goes off under the first walker: a blast, a part of everybody's health, a stun.
class LandMineBullet final : public ZoneBullet {
  public:
    static void Describe(Type<LandMineBullet>& t);
    int damageCircleBullet = BulletIdConstants::DAMAGE_CIRCLE;
    int stunCircleBullet = BulletIdConstants::STUN_CIRCLE;
    int hpTakenCircleBullet = BulletIdConstants::HP_TAKEN_CIRCLE;
    int explodeEffect = 0, idleEffect = 0;  // the numbers of effects

    // It notices walkers within `range` and reaches `region`. Where it takes a part of the health, those
    // below `killedBelow` of theirs die, but for bosses.
    void SetData(Vec2 position, float region, float range, float damage, DamageType damageType, float time,
                 float timeDelay, float healthShare, float killedBelow);
    void HandleEnemyInRange(BaseUnit* unit);
    void Explode();
    void KillIfWeak(BaseUnit* unit);
    void ReturnBullet() override;
    using BaseBullet::ReturnBullet;

  protected:
    void OnMeet(BaseUnit* unit) override { HandleEnemyInRange(unit); }

  private:
    Routine BlastSoon();
    void HideMine();
    float region = 0, time = 0, takenPercentHp = 0, killsBelow = 0;
    LifeRef<BaseEffect> unitEffect;  // how it looks while it waits
};

// Walkers who fall in come out at the beginning of their way. Bosses step over it.
class SpaceHole final : public ZoneBullet {
  public:
    void Init(float duration);
    void CloseHole();
    // It goes on when the hole is gone.
    static Routine TeleportEnemy(LifeRef<BaseEnemy> enemy);

  protected:
    void OnMeet(BaseUnit* unit) override;
};

// A ring of ice that spreads. It hurts and freezes enemies, and freezes towers too.
class IceAge final : public ZoneBullet {
  public:
    static void Describe(Type<IceAge>& t);
    IceAge() { SetHit(ShotHits::AllOnTouch, HitWay::GetAttacked, DamageType::MAGIC, AttackType::RANGED); }
    Ref<TimedArea> towerArea;  // no one layer meets both enemies and towers
    void Init(float damage, float timeFreeze, float radius);
    void OnWake() override;

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    void FreezeTower(BaseUnit* tower);
    float timeFreeze = 0;
};

// Makes enemies walk backwards for a while.
class Frighten final : public BaseBullet {
  public:
    void SetData(const std::vector<LifeRef<BaseEnemy>>& victims, BaseUnit* shooter, float timeDelay,
                 float time);

  private:
    Routine IEInit(float delay, float time);
    void TurnAll(bool isReverse);
    std::vector<LifeRef<BaseEnemy>> victims;
};

// A short wave along the ground; whom it touches, its shooter has attacked.
class ShockWave final : public ZoneBullet {
  public:
    static void Describe(Type<ShockWave>& t);
    ShockWave();
    void Init(float damage, BaseUnit* shooter);
    // Its animation ends the blow before the dust has settled.
    void EndBlow() { area->Close(); }

  protected:
    void Wound(BaseUnit* unit) override;
};
