// What bosses and gods call down from the sky: lightning that strikes or leaps, and the rays of the sun.
#pragma once
#include "battle/bullets/area_effect.h"

class Beam;

// A bolt between two places.
class EffectThunder final : public BaseEffect {
  public:
    static void Describe(Type<EffectThunder>& t);
    Ref<Beam> _spineEffect;
    Ref<SceneObject> _tailThunder;  // what is seen where it ends
    // Its caller then starts it.
    void SetEffect(Vec2 head, Vec2 tail);
    static void Show(Vec2 head, Vec2 tail);
};

struct DataEffectThunder {
    int maxUnitAffect = 0;  // besides the first
    float damage = 0;       // for each of them
    float range = 0;
    DamageType damageType = DamageType::MAGIC;
};

// The wolf's lightning leaps to those around him, once to each.
class WolfLightning final : public AreaEffect {
  public:
    // He strikes `target` himself. Its caller then starts it.
    void SetEffect(BaseUnit* wolf, BaseUnit* target, const DataEffectThunder& data);

  private:
    void Wound(BaseUnit* unit) override;
    int _maxUnitAffect = 0;
    std::vector<LifeRef<BaseUnit>> _listAllyAffect;  // his target and those whom it has reached since
};

// Strikes where somebody stands, and may stun him.
class PriestThunder final : public ImpactEffect {
  public:
    void InitEffect(float ratioStun, float timeStun, BaseUnit* target);
};

struct SunbeamHits {
    float damage = 0;
    float delayEffectImpact = 0;
    float ratioSlow = 0;
    float durationEffect = 0;
};

// Gathers the light where it has been put; then it strikes and slows everybody who is still there.
class Sunbeam final : public AreaEffect {
  public:
    void InitEffect(BaseUnit* god, const SunbeamHits& data);

  private:
    void Wound(BaseUnit* unit) override;
    SunbeamHits strike;
};
