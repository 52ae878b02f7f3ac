/*
 * Applies stat changes to a unit and takes exactly those back later. The public calls work out an
 * amount and pass it to Change, which sums it up per stat and hands it to ApplyToStat; Undo sends
 * the negated sums through that same function. Damage and attack time have a floor, and what the
 * floor withheld is kept in the unit's pastLimits, which all effects on that unit share, so
 * overlapping effects may end in any order.
 */
#include "battle/effects/stat_change.h"

#include "battle/effects/apply_to_stat.h"
#include "battle/heroes/base_hero.h"
#include "battle/units/unit_interfaces.h"
#include "data/formulas/stats_utils.h"

// None for the damage, which is four numbers, and for what this unit does not have.
static float* PlaceOfStat(BaseUnit& unit, StatType stat) {
    switch (stat) {
        case StatType::HEALTH:
            return &unit.health;
        case StatType::MOVE_SPEED:
            return &unit.moveSpeed;
        case StatType::ATTACK_SPEED:
            return &unit.attackTime;
        case StatType::ARMOR:
            return &unit.armor;
        case StatType::RESISTANCE:
            return &unit.resistance;
        case StatType::CRIT_RATE:
            return &unit.critChance;
        case StatType::CRIT_DAMAGE:
            return &unit.critDamage;
        case StatType::LIFE_STEAL:
            return &unit.lifeSteal;
        case StatType::ATTACK_RANGE:
            return &unit.attackRange;
        case StatType::HP_REGEN:
            return &unit.regenRate;
        case StatType::TIME_RESPAWN:
        case StatType::SKILL_COOLDOWN:
            // These two belong to heroes alone; for other units the caller gets null and must cope
            // with it.
            if (auto* hero = dynamic_cast<BaseHero*>(&unit))
                return stat == StatType::TIME_RESPAWN ? &hero->timeRevive : &hero->CooldownReducePercent;
            return nullptr;
        default:
            return nullptr;
    }
}

// A boost may end before the weakening that was measured by it. What the stat lacks then is owed until the
// weakening gives it back, or the unit would have more than its own for the rest of its life.
static float Changed(float value, float& past, float amount, float least) {
    // Without this, a change of nothing would still lift a value that lies below the floor.
    if (amount == 0) return value;
    // With value 10, floor 1 and amount -12, the whole is -2: the stat becomes 1 and past -3. When
    // the 12 come back, 1 - 3 + 12 gives 10 again and past is 0.
    const float whole = value + past + amount;
    value = std::max(whole, least);
    past = whole - value;
    return value;
}

// Health is cut differently from the rest and owes nothing: 5 with -20 becomes 1, while a unit at
// 0.4 stays at 0.4 rather than being raised to 1.
void ApplyToStat(BaseUnit& unit, StatType stat, float amount, const Damages& damages) {
    if (stat == StatType::DAMAGE) {
        // The initial value decides the floor, so a unit without ranged damage may stay at 0.
        // Slots 0 to 3 of pastLimits belong to the damages and slot 4 to the attack time.
        auto change = [&](size_t i, float& value, float own) {
            // Who can strike at all always strikes with something.
            const float least = own > 0 ? StatsUtils::ClampDamage(0) : 0;
            value = Changed(value, unit.pastLimits[i], damages[i], least);
        };
        change(0, unit.minDamage, unit.minDamageInit), change(1, unit.maxDamage, unit.maxDamageInit);
        change(2, unit.minRangedDamage, unit.minRangedDamageInit);
        change(3, unit.maxRangedDamage, unit.maxRangedDamageInit);
    } else if (stat == StatType::ATTACK_SPEED) {
        // The smaller of the two is the floor, so a unit whose own pace is already quicker than
        // the general limit is not slowed down by a change.
        const float fastest = std::min(StatsUtils::SHORTEST_ATTACK_TIME, unit.maxAttackTime);
        unit.SetAttackTime(Changed(unit.attackTime, unit.pastLimits[4], amount, fastest));
    } else if (stat == StatType::HEALTH) {
        // Nobody dies of a bonus that ends.
        unit.health = std::max(unit.health + amount, std::min(unit.health, 1.0f));
    } else if (float* value = PlaceOfStat(unit, stat)) {
        *value += amount;
    }
    // The listener hears the amounts as they were asked for, before the floors cut them, and only
    // after the unit itself has changed.
    const float told[] = {amount, damages[0], damages[1], damages[2], damages[3]};
    if (auto* listener = dynamic_cast<IUpdateStatChange*>(&unit)) listener->UpdateStatChange(stat, told);
}

Damages DamagesOf(const BaseUnit& unit, float factor) {
    return {unit.minDamage * factor, unit.maxDamage * factor, unit.minRangedDamage * factor,
            unit.maxRangedDamage * factor};
}

void StatChange::Add(BaseUnit& unit, StatType stat, float amount) {
    // The stat behind ATTACK_SPEED is a time between blows, so the sign turns: 0.2 more speed is
    // stored and applied as -0.2 seconds.
    Change(unit, stat, stat == StatType::ATTACK_SPEED ? -amount : amount, {});
}
void StatChange::AddDamage(BaseUnit& unit, const Damages& amounts) {
    // The entry for DAMAGE holds 0 and only marks that the stat was touched; the four real amounts
    // are summed in damages.
    Change(unit, StatType::DAMAGE, 0, amounts);
}

float StatChange::AddWithinLimits(BaseUnit& unit, StatType stat, float value, bool isPart) {
    auto of = [&](float present) { return isPart ? value * present : value; };
    const float* present = PlaceOfStat(unit, stat);
    float amount = value;
    Damages amounts{};
    switch (stat) {
        case StatType::HEALTH:
            amount = StatsUtils::GetClampBonusHealth(of(unit.health), unit.health);
            break;
        case StatType::MOVE_SPEED:
            amount = StatsUtils::GetClampBonusMoveSpeed(of(unit.moveSpeed), unit.moveSpeed);
            if (value < 0) amount = std::min(amount, 0.0f);  // who has been stopped does not start to walk
            break;
        case StatType::ATTACK_SPEED:
            // This is already a change of time, negative for faster, and so it goes to Change
            // directly; Add would turn the sign once more.
            amount = StatsUtils::GetClampBonusAttackTime(
                isPart ? -StatsUtils::GetAttackSpeedIncrease(value, unit.maxAttackTime) : -value,
                unit.attackTime);
            break;
        case StatType::DAMAGE:
            // The array starts as the present damages, and the loop replaces each with its own
            // change.
            amounts = DamagesOf(unit);
            for (float& damage : amounts)
                damage = damage > 0 ? StatsUtils::GetClampBonusDamage(of(damage), damage) : 0;
            break;
        case StatType::TIME_RESPAWN:
            if (present)
                amount = of(*present);
            else
                Log::Error("[Affect] Time respawn not implement: " + unit.Object().name);
            break;
        case StatType::SKILL_COOLDOWN:
            break;
        // Armor 10 with a flat -15 is changed by -10, so undoing it returns 10 and not 15. Life
        // steal is taken as plain points even when a part is asked for.
        default:
            // What a decrease cannot take it does not give back either.
            if (present) amount = std::max(stat == StatType::LIFE_STEAL ? value : of(*present), -*present);
    }
    Change(unit, stat, amount, amounts);
    return amount;
}

void StatChange::Change(BaseUnit& unit, StatType stat, float amount, const Damages& damageAmounts) {
    size_t place = 0;
    while (place < count && entries[place].stat != stat) ++place;
    // Six different stats fit; at() throws on a seventh instead of writing past the array.
    if (place == count) entries.at(count++) = {stat, 0};
    entries[place].amount += amount;
    for (size_t i = 0; i < damages.size(); ++i) damages[i] += damageAmounts[i];
    ApplyToStat(unit, stat, amount, damageAmounts);
}

void StatChange::Undo(BaseUnit& unit) {
    // The record is emptied before anything is applied, so a second Undo, even one set off by a
    // listener on the way, finds nothing to take back.
    StatChange done = std::exchange(*this, {});
    for (float& damage : done.damages) damage = -damage;
    for (size_t i = 0; i < done.count; ++i) {
        const auto [stat, amount] = done.entries[i];
        // An entry's amount is negated here, but the damages were already negated above and go
        // only with the DAMAGE entry.
        ApplyToStat(unit, stat, -amount, stat == StatType::DAMAGE ? done.damages : Damages{});
    }
}

void StatChangingEffect::PoolReset() {
    DynamicEffect::PoolReset();
    // This forgets the record without undoing it; taking the amounts back is the work of End,
    // which needs the target.
    change = {};
}
