// What the three guardians, the branches of the golem tower, bring down in the place of a rock. Each is put
// where it is to fall before it is armed.
#pragma once
#include "battle/bullets/area_effect.h"

// An ordinary attack: it shows where it will fall, and hits everybody who is there at that moment.
class GuardianImpact : public AreaEffect {
  public:
    virtual void InitImpactNormal(float amount, BaseUnit* tower) { Arm(amount, tower); }
};

// Spikes, at once; they last as long as their animation.
class TerrestrialGuardianImpact final : public GuardianImpact {
  public:
    void InitImpactNormal(float damage, BaseUnit* shooter) override;
};

// What a skill lays around its tower, and opens at the blow of its animation.
class AbyssalSkillImpact : public AreaEffect {
  public:
    // From now until its end.
    void OpenArea();
};

// A field that slows and burns enemies, and makes soldiers and heroes strike faster.
class AbyssalGuardianSkill0Impact final : public AbyssalSkillImpact {
  public:
    // `slowShare` and `aspdBonus` are parts; `hpBurn` is the damage of each second.
    void InitImpactSkill0(BaseUnit* shooter, float slowShare, float hpBurn, float aspdBonus, float timeDebuff,
                          float timeLife);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float slowShare = 0, hpBurn = 0, aspdBonus = 0, timeDebuff = 0;
};

// A quake that stuns, and hurts the more the more armour one wears.
class AbyssalGuardianSkill1Impact final : public AbyssalSkillImpact {
  public:
    void InitImpact(float damage, float percentConvertArmor, float timeStun, BaseUnit* shooter);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    void Stun(BaseUnit* unit);
    float ratioConvert = 0, timeDurationStun = 0;
};

// The explosion of a star, which hurts the more the more one resists magic.
class CelestialGuardianSkill1Impact final : public AreaEffect {
  public:
    // `onFirstKill` is told of the first kill.
    void InitImpact(float damage, float percentConvert, BaseUnit* shooter, Action onFirstKill);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float ratioConvert = 0;
    Action onFirstKill;
};

// ---- nobody uses these names at present ----
// They differ in their templates.
using AbyssalGuardianImpact = GuardianImpact;
using CelestialGuardianImpact = GuardianImpact;
