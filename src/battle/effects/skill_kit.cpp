/*
 * Finds units in circles and lays effects on them. Most helpers that lay something pass the unit
 * through IfAlive and let Lay fill in the numbers, while the four stat helpers meet in ChangeStat.
 * OpenCircle reports through callbacks for as long as its bullet lives; UnitsIn takes its list
 * once, in its constructor. The lists of UnitsIn are shared through spareLists without a lock, so
 * they belong to one thread. Answers are LifeRefs and may be none, so callers test them before
 * use.
 */
#include "battle/effects/skill_kit.h"

#include "battle/bullets/zones.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/adornment.h"
#include "data/formulas/stats_utils.h"
#include "data/names/constants.h"

namespace SkillKit {
namespace {

// Lists that have served, with their memory; several are out when a hit in one circle opens another.
std::vector<std::vector<BaseUnit*>> spareLists;

// Turns a dead unit into none, so that what follows has only one case to refuse.
BaseUnit* IfAlive(BaseUnit* unit) { return unit && !unit->isDead ? unit : nullptr; }

BaseEffect* Take(int effectId) {
    EffectSpawner* pool = EffectSpawner::Instance();
    return pool ? pool->TakeEffect(effectId) : nullptr;
}

// Serves both Protect and Expose. T needs SetTakenDamage with and without a DamageType; no type
// means the shorter form, which sets the change for all damage.
template <class T>
LifeRef<T> ChangeTakenDamage(BaseUnit* unit, float part, float time, std::optional<DamageType> type,
                             int effectId) {
    return Lay<T>(effectId, IfAlive(unit), [&](T& effect) {
        if (type)
            effect.SetTakenDamage(part, time, unit, *type);
        else
            effect.SetTakenDamage(part, time, unit);
    });
}

// Only ATTACK_SPEED has a kind of its own for each direction. Raising and lowering ARMOR, say, are
// both of kind ARMOR, so with the same look one takes the other's place unless the options name
// another kind.
EFFECT_TYPE KindOf(StatType stat, bool isIncrease) {
    switch (stat) {
        case StatType::DAMAGE:
            return EFFECT_TYPE::ATTACK_DAMAGE;
        case StatType::ATTACK_SPEED:
            return isIncrease ? EFFECT_TYPE::ATTACK_SPEED : EFFECT_TYPE::REDUCE_ATTACK_SPEED;
        case StatType::MOVE_SPEED:
            return EFFECT_TYPE::MOVE_SPEED;
        case StatType::ARMOR:
            return EFFECT_TYPE::ARMOR;
        case StatType::RESISTANCE:
            return EFFECT_TYPE::RESISTANCE;
        case StatType::CRIT_RATE:
            return EFFECT_TYPE::CRIT_RATE;
        case StatType::CRIT_DAMAGE:
            return EFFECT_TYPE::CRIT_DAMAGE;
        case StatType::LIFE_STEAL:
            return EFFECT_TYPE::LIFE_STEAL;
        default:
            // All stats without a kind of their own share BUFF, so changes to two different ones
            // can displace each other; give `kind` in the options to keep them apart.
            return EFFECT_TYPE::BUFF;
    }
}

LifeRef<AffectStatEffect> ChangeStat(BaseUnit* unit, StatType stat, float value, bool isPart, bool isIncrease,
                                     float time, StatOptions& options) {
    // A part of the attack speed is turned into an amount here, and isPart is cleared so that it
    // isn't taken for a part again. The same formula serves faster and slower attacks; only
    // isIncrease tells them apart. The unit is tested because its maxAttackTime is read.
    if (unit && isPart && stat == StatType::ATTACK_SPEED)
        value = StatsUtils::GetAttackSpeedIncrease(value, unit->maxAttackTime), isPart = false;
    // The callback is moved out of `options`, which is why the public functions take theirs by
    // value and pass on their own copy.
    return AffectStatEffect::Start(value, isPart, options.by, unit,
                                   options.kind.value_or(KindOf(stat, isIncrease)), stat, isIncrease, time,
                                   {.effectId = options.effectId,
                                    .isStackable = options.isStackable,
                                    .ignoresDebuffRules = options.ignoresDebuffRules,
                                    .expireCallback = std::move(options.expireCallback)});
}

}  // namespace

LifeRef<CircleColliderBullet> OpenCircle(const Circle& circle, Callback<BaseUnit*> enters,
                                         Callback<BaseUnit*> leaves) {
    auto* zone =
        BulletSpawner::Instance()->TakeBullet<CircleColliderBullet>(BulletIdConstants::CIRCLE_COLLIDER);
    // Made before Init(), so that the answer stands for the bullet as it was taken, whatever
    // Init() sets off.
    const LifeRef<CircleColliderBullet> opened = zone;
    if (!zone) return nullptr;
    // The filter has to be in place before Init() opens the circle.
    zone->who = circle.who;
    zone->Init(circle.radius, circle.time, circle.center, std::move(enters), std::move(leaves), circle.layer,
               circle.limit);
    return opened;
}

UnitsIn::UnitsIn(const Circle& circle) {
    // Takes over an emptied list with its memory. A UnitsIn made inside the loop of another finds
    // that list gone from the spares and gets a different one.
    if (!spareLists.empty()) units = std::move(spareLists.back()), spareLists.pop_back();
    // Needed only while the constructor runs, so one buffer serves every circle, nested ones too.
    static std::vector<Area*> areas;
    Overlap::FindInCircle(circle.center, circle.radius, Overlap::LayersMeeting(circle.layer), areas);
    for (Area* area : areas) {
        // The limit counts units taken, not areas found. With a limit of 2 and areas of a dead
        // unit, B, B again, C and D, the list becomes B, C and the loop stops at D.
        if (circle.limit > 0 && std::ssize(units) == circle.limit) break;
        BaseUnit* unit = IfAlive(UnitOf({area, area->Id()}));
        // A unit may own several areas; the search keeps it from being listed, and hit, twice.
        if (unit && circle.who.Admits(*unit) && std::find(units.begin(), units.end(), unit) == units.end())
            units.push_back(unit);
    }
}

// clear() keeps the memory but leaves the list empty, as the constructor needs: leftover units
// would count towards the limit and be handed out again. Copying is forbidden, so each list comes
// back once.
UnitsIn::~UnitsIn() {
    units.clear();
    spareLists.push_back(std::move(units));
}

LifeRef<StunEffect> Stun(BaseUnit* unit, float time, int effectId) {
    return Lay<StunEffect>(effectId, IfAlive(unit), time);
}
LifeRef<FrozenEffect> Freeze(BaseUnit* unit, float time, int effectId) {
    return Lay<FrozenEffect>(effectId, IfAlive(unit), time);
}
LifeRef<RootingEffect> Root(BaseUnit* unit, float time, int effectId) {
    return Lay<RootingEffect>(effectId, IfAlive(unit), time);
}
LifeRef<SilentEffect> Silence(BaseUnit* unit, float time, int effectId) {
    return Lay<SilentEffect>(effectId, IfAlive(unit), time);
}

// Takes a percent, unlike LowerByPart: 30 here is 0.3 there.
LifeRef<SlowEffect> Slow(BaseUnit* unit, float percent, float time, int effectId) {
    return Lay<SlowEffect>(effectId, IfAlive(unit),
                           [&](SlowEffect& slow) { slow.SetSlowData(percent, time, unit); });
}

// The damage is not scaled by options.interval; whoever shortens the interval has to lower the
// damage himself to keep the same harm per second.
LifeRef<BurningEffect> Burn(BaseUnit* unit, float damagePerTick, float time, BaseUnit* by,
                            const BurnOptions& options) {
    return Lay<BurningEffect>(options.effectId, IfAlive(unit), [&](BurningEffect& fire) {
        fire.SetData(time, unit->Position(), by, unit, options.size, damagePerTick, options.interval,
                     options.damageType);
    });
}

LifeRef<PoisonEffect> Poison(BaseUnit* unit, float damagePerSec, float time, BaseUnit* by,
                             const PoisonOptions& options) {
    return Lay<PoisonEffect>(options.effectId, IfAlive(unit), [&](PoisonEffect& poison) {
        poison.SetPoisonData(time, unit->Position(), unit, options.size, damagePerSec, options.slower,
                             options.slowerAttacks, options.damageType);
        // SetPoisonData() isn't given the one who did it, so without this line `by` would be lost.
        poison.shooter = by;
    });
}

// Unlike Burn and Poison it offers no choice of look or damage type.
LifeRef<BleedEffect> Bleed(BaseUnit* unit, float damagePerSec, float time, BaseUnit* by, float weaker,
                           float size) {
    return Lay<BleedEffect>(EffectIdConstants::BLEED, IfAlive(unit), [&](BleedEffect& wound) {
        wound.SetData(time, unit->Position(), by, unit, size, damagePerSec, weaker);
    });
}

// The dead are refused, so this can't bring anyone back; that takes Revive().
LifeRef<HealingEffect> Heal(BaseUnit* unit, float health, float time, int effectId) {
    return Lay<HealingEffect>(effectId, IfAlive(unit),
                              [&](HealingEffect& heal) { heal.SetHealingData(unit, health, time); });
}

LifeRef<ShieldEffect> Shield(BaseUnit* unit, float points, float time, int effectId) {
    return Lay<ShieldEffect>(effectId, IfAlive(unit),
                             [&](ShieldEffect& shield) { shield.SetShield(points, time, unit); });
}

LifeRef<ReduceTakeDamageEffect> Protect(BaseUnit* unit, float part, float time,
                                        std::optional<DamageType> type, int effectId) {
    return ChangeTakenDamage<ReduceTakeDamageEffect>(unit, part, time, type, effectId);
}
LifeRef<IncreaseTakeDamageEffect> Expose(BaseUnit* unit, float part, float time,
                                         std::optional<DamageType> type, int effectId) {
    return ChangeTakenDamage<IncreaseTakeDamageEffect>(unit, part, time, type, effectId);
}

// The flags passed on are isPart, then isIncrease. Direction lies in the second flag, so Lower
// takes a positive amount just as Raise does.
LifeRef<AffectStatEffect> Raise(BaseUnit* unit, StatType stat, float amount, float time,
                                StatOptions options) {
    return ChangeStat(unit, stat, amount, false, true, time, options);
}
LifeRef<AffectStatEffect> Lower(BaseUnit* unit, StatType stat, float amount, float time,
                                StatOptions options) {
    return ChangeStat(unit, stat, amount, false, false, time, options);
}
LifeRef<AffectStatEffect> RaiseByPart(BaseUnit* unit, StatType stat, float part, float time,
                                      StatOptions options) {
    return ChangeStat(unit, stat, part, true, true, time, options);
}
LifeRef<AffectStatEffect> LowerByPart(BaseUnit* unit, StatType stat, float part, float time,
                                      StatOptions options) {
    return ChangeStat(unit, stat, part, true, false, time, options);
}

LifeRef<BaseEffect> Show(int effectId, Vec2 place) {
    const LifeRef<BaseEffect> effect = Take(effectId);
    if (effect) effect->Init(place);
    return effect;
}

LifeRef<BaseEffect> Show(int effectId, Vec2 place, float time, float size, bool isMirrored) {
    const LifeRef<BaseEffect> effect = Take(effectId);
    if (!effect) return nullptr;
    // Time and size are set before Init(), which starts the effect with them.
    effect->SetData(time, place, isMirrored, size);
    effect->Init();
    return effect;
}

// Asks only that there is a unit, not that it lives, so something can be shown on the dead as
// well.
LifeRef<BaseEffect> ShowOn(int effectId, BaseUnit* unit, float time, float size) {
    const LifeRef<BaseEffect> effect = unit ? Take(effectId) : nullptr;
    if (!effect) return nullptr;
    effect->SetData(time, unit->Position(), false, size);
    // The target has to be known before Init(), as effects may use it when they begin. One that
    // isn't a DynamicEffect stays where the unit stood.
    if (auto* lying = dynamic_cast<DynamicEffect*>(effect.Get())) lying->target = unit;
    effect->Init();
    return effect;
}

void Adorn(int effectId, BaseUnit* unit) {
    if (!IfAlive(unit)) return;
    if (auto* look = EffectSpawner::Instance()->TakeEffect<Adornment>(effectId)) look->HangOn(*unit);
}

void Adorn(int effectId, DynamicEffect* state, int stacks) {
    if (!state) return;
    if (auto* look = EffectSpawner::Instance()->TakeEffect<Adornment>(effectId)) look->HangOn(*state, stacks);
}

float SizeOf(const BaseUnit& unit) { return UnitSizeConstants::GetUnitSize(unit.mySize); }

}  // namespace SkillKit
