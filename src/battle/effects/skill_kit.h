// What the skills of towers, troops, heroes, enemies and gods are made of: find who stands in a circle, lay
// something on them, show something.
//
//     SkillKit::OpenCircle({.center = place, .radius = 2}, {this, &Quake::Shake});
//     void Quake::Shake(BaseUnit* unit) {
//         unit->EventGetAttacked({damage, DamageType::PHYSICAL, AttackType::AOE, owner, unit});
//         SkillKit::Stun(unit, 1.5f);
//     }
//
// What lays an effect takes the unit first, then how much, then for how long. It does nothing for none
// and for a unit that is dead or refuses, and then answers none. A time of UNTIL_REMOVED lasts until the
// answer is told RemoveFromUnit().
#pragma once
#include "battle/effects/affect_stat_effect.h"
#include "battle/effects/control_effects.h"
#include "battle/effects/damage_effects.h"
#include "battle/effects/modifier_effects.h"
#include "battle/effects/protective_effects.h"
#include "battle/units/unit_filter.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"

class CircleColliderBullet;

namespace SkillKit {

// ---- who is there ----

struct Circle {
    Vec2 center{};
    float radius = 0;
    int layer = LayerConstants::ENEMY_ONLY;  // whom it meets; also ALLY_ONLY, TOWER_ONLY, ALLY_AND_TOWER
    float time = 0.1f;                       // how long OpenCircle keeps it open
    int limit = 0;                           // the first so many of `who`; 0 for all
    UnitFilter who{};
};

// Tells of everybody who is inside with the next step or comes in while it is open.
LifeRef<CircleColliderBullet> OpenCircle(const Circle& circle, Callback<BaseUnit*> enters,
                                         Callback<BaseUnit*> leaves = {});

// The living who are inside at this moment. It stays as it is whatever is done to them meanwhile.
//
//     for (BaseUnit* unit : SkillKit::UnitsIn({place, radius})) ...
class UnitsIn {
  public:
    explicit UnitsIn(const Circle& circle);
    UnitsIn(const UnitsIn&) = delete;
    ~UnitsIn();
    auto begin() { return units.begin(); }
    auto end() { return units.end(); }
    size_t size() const { return units.size(); }
    BaseUnit* operator[](size_t index) const { return units[index]; }

  private:
    std::vector<BaseUnit*> units;
};

// ---- control ----

LifeRef<StunEffect> Stun(BaseUnit* unit, float time, int effectId = EffectIdConstants::STUN);
LifeRef<FrozenEffect> Freeze(BaseUnit* unit, float time, int effectId = EffectIdConstants::FROZEN);
LifeRef<RootingEffect> Root(BaseUnit* unit, float time, int effectId = EffectIdConstants::ROOTING_EFFECT);
LifeRef<SilentEffect> Silence(BaseUnit* unit, float time, int effectId = EffectIdConstants::SILENT);
// A `percent` of 30 leaves seven tenths of the speed.
LifeRef<SlowEffect> Slow(BaseUnit* unit, float percent, float time, int effectId = EffectIdConstants::SLOW);

// ---- hurting for a time, in the name of `by`, who may be none ----

struct BurnOptions {
    int effectId = EffectIdConstants::BURNING;
    float interval = 1;
    DamageType damageType = DamageType::DIRECT;
    float size = 1;
};
LifeRef<BurningEffect> Burn(BaseUnit* unit, float damagePerTick, float time, BaseUnit* by,
                            const BurnOptions& options = {});

struct PoisonOptions {
    int effectId = EffectIdConstants::POISON;
    float slower = 0, slowerAttacks = 0;  // parts of the speed
    DamageType damageType = DamageType::DIRECT;
    float size = 1;
};
LifeRef<PoisonEffect> Poison(BaseUnit* unit, float damagePerSec, float time, BaseUnit* by,
                             const PoisonOptions& options = {});

// `weaker` is the part of its own damage that the unit loses meanwhile.
LifeRef<BleedEffect> Bleed(BaseUnit* unit, float damagePerSec, float time, BaseUnit* by, float weaker,
                           float size = 1);

// ---- helping ----

// So much in all; over one second it comes at once. A heal of 0 only shows.
LifeRef<HealingEffect> Heal(BaseUnit* unit, float health, float time = 1,
                            int effectId = EffectIdConstants::HEALING_EFFECT);
LifeRef<ShieldEffect> Shield(BaseUnit* unit, float points, float time,
                             int effectId = EffectIdConstants::BUFF_SHIELD);

// ---- the damage that a unit takes, of one type or of all; 0.2 is a fifth ----

LifeRef<ReduceTakeDamageEffect> Protect(BaseUnit* unit, float part, float time,
                                        std::optional<DamageType> type = {},
                                        int effectId = EffectIdConstants::REDUCE_TAKE_DAMAGE_ATTACK);
LifeRef<IncreaseTakeDamageEffect> Expose(BaseUnit* unit, float part, float time,
                                         std::optional<DamageType> type = {},
                                         int effectId = EffectIdConstants::INCREASE_TAKE_DAMAGE);

// ---- stats ----

struct StatOptions {
    BaseUnit* by = nullptr;
    // Changes with the same look and kind take each other's place. Without one it is the kind that has the
    // stat's name: ATTACK_DAMAGE for DAMAGE, REDUCE_ATTACK_SPEED for slower attacks, BUFF where there is
    // none.
    std::optional<EFFECT_TYPE> kind{};
    int effectId = EffectIdConstants::AFFECT_STAT_NONE_EFFECT;
    bool isStackable = false;
    bool ignoresDebuffRules = false;
    std::function<void()> expireCallback{};
};
// By an amount. To raise ATTACK_SPEED is to take seconds off the wait between two blows.
LifeRef<AffectStatEffect> Raise(BaseUnit* unit, StatType stat, float amount, float time,
                                StatOptions options = {});
LifeRef<AffectStatEffect> Lower(BaseUnit* unit, StatType stat, float amount, float time,
                                StatOptions options = {});
// By a part of what the unit has now. For ATTACK_SPEED the amount is
// StatsUtils::GetAttackSpeedIncrease(part, unit->maxAttackTime).
LifeRef<AffectStatEffect> RaiseByPart(BaseUnit* unit, StatType stat, float part, float time,
                                      StatOptions options = {});
LifeRef<AffectStatEffect> LowerByPart(BaseUnit* unit, StatType stat, float part, float time,
                                      StatOptions options = {});

// ---- showing ----

// An effect at a place, for the time that its template gives or for this one.
LifeRef<BaseEffect> Show(int effectId, Vec2 place);
LifeRef<BaseEffect> Show(int effectId, Vec2 place, float time, float size = 1, bool isMirrored = false);
// At a unit's feet; it moves along when its template is one that lies on units.
LifeRef<BaseEffect> ShowOn(int effectId, BaseUnit* unit, float time, float size = 1);
// An Adornment that moves along with a unit for its template's time, or with a state for as long as that
// lasts.
void Adorn(int effectId, BaseUnit* unit);
void Adorn(int effectId, DynamicEffect* state, int stacks = 0);
// How large an effect has to be on a unit of that build.
float SizeOf(const BaseUnit& unit);

}  // namespace SkillKit
