// An impact or a hazard on the ground that acts on whoever is in its area: to effects what a zone is to
// shots.
#pragma once
#include "battle/bullets/shooter.h"
#include "battle/bullets/timed_area.h"
#include "battle/effects/impact_effects.h"

class AreaEffect : public ImpactEffect {
  public:
    static void Describe(Type<AreaEffect>& t);
    Ref<TimedArea> area;  // none: the first on its object or below
    // The blow itself, at the moment when the area opens: what appears, and one of these sounds. The animator
    // is told "blow".
    Ref<SceneObject> blow;
    std::vector<Sound> blowSound;
    HitWay hitWay = HitWay::Attack;
    DamageType damageType = DamageType::MAGIC;
    AttackType attackType = AttackType::AOE;

    // Starts it where it has been put; its area opens and closes as the template says.
    void Arm(float damage, BaseUnit* shooter);
    void OnWake() override;
    void PoolReset() override;

  protected:
    // What it does to everybody alive who enters; where its area pulses, at each pulse instead.
    virtual void Wound(BaseUnit* unit) { Strike(unit, damage); }
    virtual void OnLeave(BaseUnit* /*unit*/) {}
    void Strike(BaseUnit* victim, float amount) {
        shooter.Strike(hitWay, victim, amount, damageType, attackType);
    }
    float damage = 0;
    Shooter shooter;

  private:
    void ShowBlow();
    void OnMeet(BaseUnit* unit);
};

// The effect of that number and class at a place, still to be armed; none when it is of another class.
template <class T>
T* PutEffect(int effectId, Vec2 place) {
    T* effect = EffectSpawner::Instance()->TakeEffect<T>(effectId);
    if (effect) effect->SetPosition(place);
    return effect;
}
