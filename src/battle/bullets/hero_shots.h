// Arrely's daggers, and the fire that Azarish spits.
#pragma once
#include "battle/bullets/magic_balls.h"

// The look of a dagger, in the air and where it strikes: that of its thrower's skin.
class ArrelyDagger final : public Component {
  public:
    static void Describe(Type<ArrelyDagger>& t);
    std::vector<Ref<SceneObject>> effects;  // by skin
    int myEffect = 0;                       // the number of its impact
    void Dress(const BaseUnit* shooter, Vec2 way);
    void ShowImpact(Vec2 place) const;

  private:
    int _skinId = 0;
};

// A way to fly, with an ArrelyDagger beside it. Only its look turns: its area hangs below it, where feet are.
template <class Flying>
class ArrelyShot : public Flying {
  protected:
    ArrelyShot() { this->facesItsWay = false; }
    void Aim(const Shot& shot) override {
        Flying::Aim(shot);
        this->template Get<ArrelyDagger>()->Dress(shot.shooter, this->destination - this->Position());
    }
    void Stab(BaseUnit* unit, float amount) {
        const Vec2 place = unit->EffectPoint();
        this->Strike(unit, amount);
        this->template Get<ArrelyDagger>()->ShowImpact(place);
    }
};

class ArrelyBullet final : public ArrelyShot<HomingBullet> {
  public:
    ArrelyBullet() { SetHit(ShotHits::Target, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }

  private:
    void Wound(BaseUnit* unit) override { Stab(unit, damage); }
};

// It passes through everybody, and grows by a part of the health of each.
class ArrelyActiveBullet final : public ArrelyShot<StraightBullet> {
  public:
    ArrelyActiveBullet() { hits = ShotHits::AllOnTouch; }
    void Init(const Shot& shot, float ratioBonus);

  private:
    void Wound(BaseUnit* unit) override { Stab(unit, damage += _ratioBonus * unit->health); }
    float _ratioBonus = 0;
};

// It passes through everybody, slows them, and hurts each by a part of his own strongest attack more.
class ArrelyPassiveBullet final : public ArrelyShot<StraightBullet> {
  public:
    ArrelyPassiveBullet() {
        SetHit(ShotHits::AllOnTouch, HitWay::Attack, DamageType::PHYSICAL, AttackType::RANGED);
    }
    void Init(const Shot& shot, float ratioAtkConvert, float ratioSlow, float timeSlow);

  private:
    void Wound(BaseUnit* unit) override;
    float _ratioAtk = 0, _ratioSlow = 0, _timeSlow = 0;
};

// Her charged shot hurts everybody on the second half of its way, and goes on for a moment after its target.
class AzarishChargedShot final : public ArcBullet {
  public:
    AzarishChargedShot();
    void Launch(const Shot& shot) override;

  private:
    void OnMeet(BaseUnit* unit) override;
    void ArriveAndHit() override;
    bool hasMetTarget = false;
};

// ---- nobody uses these names at present ----
// Each of her skins has a template of its own.
using AzarishBullet = BallBullet;
