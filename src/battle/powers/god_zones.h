// What the god powers do to the place where the player calls them: ice, lightning, dark strikes, and a ward
// for towers.
#pragma once
#include "battle/bullets/zones.h"
#include "data/names/pool_ids.h"

// What the four share: the sound of the call, and an animation whose event "powerup" lets the power break
// out.
class GodZone : public ZoneBullet {
  public:
    static void Describe(Type<GodZone>& t);
    Sound sfx;
    void OnWake() override;

  protected:
    virtual void BreakOut() {}
    void MakeImpact(Vec2 place) override;

  private:
    void HandleEvent(std::string_view name);
};

// Glacia: slows and hurts who stands in it, then freezes whoever is still there.
class FrostNova final : public GodZone {
  public:
    static void Describe(Type<FrostNova>& t);
    Sound breakSound;
    int myEffect = EffectIdConstants::FROZEN;
    int poisonEffect = EffectIdConstants::POISON;
    float slowTime = 3;
    float slowStunTime = 1;  // in the zone until the ice closes
    float slowPercent = 50;  // 30 for 30 %
    float frozenTime = 2;
    float damagePerSec = 0;
    float extraWhileStunned = 0;
    bool muteSound = false;

    // It gathers first, and breaks out with a quake.
    void Init(float slowTime, float slowStun, float slowPercent, float frozenTime, float damagePerSec,
              float extraWhileStunned, bool muteSound);
    // At once, with the numbers that it has.
    void Init();
    void Fade() override;
    void OnDisable() override { muteSound = false; }

  protected:
    void BreakOut() override;
    void OnMeet(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override;

  private:
    Routine IEFrozen(LifeRef<BaseUnit> victim, float time);
};

// A burst of lightning around the place.
class Jupiter final : public GodZone {
  public:
    static void Describe(Type<Jupiter>& t);
    int lightningEffect = 0;  // the number of the look of one strike
    Sound strikeSound;
    void Init(Vec2 position, int number, float damage, float damageBonusPerKill, DamageType damageType,
              float killPercent);

  protected:
    void BreakOut() override;

  private:
    Routine SpawnLightnings(int strikes);
    void SpawnLightning();
    void HandleDealDamage(BaseUnit* unit);
    float killPercent = 0;
    float damageBonusPerKill = 0;
    int numberKill = 0;
    int number = 0;
    bool isSpawning = false;
};

// Nyx: marks the healthiest in range, and strikes them a moment later.
class NyxStrikes final : public GodZone {
  public:
    static void Describe(Type<NyxStrikes>& t);
    int markEffect = 0;
    int strikeEffect = 0;
    Sound strikeSound;
    void Init(float range, float liveTime, float delayTime, float damage, float number,
              float doubleDamagePercent, float reduceDamagePercent, float reduceDamageTime);

  private:
    Routine IEApply();
    Routine IEDealDamage(LifeRef<BaseUnit> unit, float delayTime);
    float number = 0, doubleDamagePercent = 0, reduceDamagePercent = 0, reduceDamageTime = 0;
};

// Sol: the towers that stand around it at first strike harder, faster and further.
class SolWard final : public GodZone {
  public:
    static void Describe(Type<SolWard>& t);
    int buffEffect = 0;  // the number of the light on each of them
    void Init(float range, float liveTime, float damagePercent, float attackSpeedPercent, float bonusRange);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    float damagePercent = 0, attackSpeedPercent = 0, bonusRange = 0;
};
