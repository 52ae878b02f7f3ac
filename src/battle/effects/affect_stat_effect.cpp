#include "battle/effects/affect_stat_effect.h"

#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "battle/units/unit_interfaces.h"
#include "data/formulas/stats_utils.h"
#include "data/names/pool_ids.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(AffectStatEffect);

void AffectStatEffect::SetAffectData(float newValue, bool newIsPercent, BaseUnit* newShooter,
                                     BaseUnit* newTarget, EFFECT_TYPE effectType, StatType newStatType,
                                     bool newIsIncrease, float newTime) {
    value = newValue;
    isPercent = newIsPercent;
    shooter = newShooter;
    target = newTarget;
    myType = effectType;
    statType = newStatType;
    isIncrease = newIsIncrease;
    time = liveTime = newTime;
}

AffectStatEffect* AffectStatEffect::Start(float value, bool isPercent, BaseUnit* shooter, BaseUnit* target,
                                          EFFECT_TYPE effectType, StatType statType, bool isIncrease,
                                          float time) {
    auto* spawner = EffectSpawner::Instance();
    auto* effect =
        spawner ? spawner->GetEffect<AffectStatEffect>(EffectIdConstants::AFFECT_STAT_NONE_EFFECT) : nullptr;
    if (!effect) return nullptr;
    effect->SetAffectData(value, isPercent, shooter, target, effectType, statType, isIncrease, time);
    effect->Init();
    return effect->isAcceptable ? effect : nullptr;
}

void AffectStatEffect::PoolReset() {
    DynamicEffect::PoolReset();
    affectValue = 0;
    for (float& change : damageValues) change = 0;
}

bool AffectStatEffect::CheckCanAddAffect(const BaseUnit* unit) const {
    return !unit->IsDead() || dynamic_cast<const BaseTower*>(unit);
}

void AffectStatEffect::ApplyLiveTime(float liveTimeNow) {
    if (liveTimeNow > 0) InvokeProxy::Iinvoke().Invoke(this, &AffectStatEffect::Expire, liveTimeNow);
}

// The stats that change alike.
float* AffectStatEffect::Stat() const {
    BaseUnit& unit = *target;
    switch (statType) {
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
        default:
            return nullptr;
    }
}

void AffectStatEffect::Begin() {
    BaseUnit& unit = *target;
    const float change = isIncrease ? value : -value;
    auto of = [&](float stat) { return isPercent ? change * stat : change; };
    auto* hero = dynamic_cast<BaseHero*>(&unit);
    affectValue = change;
    switch (statType) {
        case StatType::HEALTH:
            affectValue = StatsUtils::GetClampBonusHealth(of(unit.health), unit.health);
            unit.health += affectValue;
            break;
        case StatType::MOVE_SPEED:
            affectValue = StatsUtils::GetClampBonusMoveSpeed(of(unit.moveSpeed), unit.moveSpeed);
            unit.moveSpeed += affectValue;
            break;
        case StatType::ATTACK_SPEED: {
            // A faster attack is a shorter time between two blows.
            const float wait =
                isPercent ? -StatsUtils::GetAttackSpeedIncrease(change, unit.maxAttackSpeed) : -change;
            affectValue = StatsUtils::GetClampBonusAttackSpeed(wait, unit.attackSpeed);
            unit.SetAttackSpeed(unit.attackSpeed + affectValue);
            break;
        }
        case StatType::DAMAGE:
            ChangeDamage(change);
            break;
        case StatType::TIME_RESPAWN:
            if (hero)
                hero->timeRevive += affectValue = of(hero->timeRevive);
            else
                Log::Error("[Affect] Time respawn not implement: " + unit.Object().name);
            break;
        case StatType::SKILL_COOLDOWN:
            if (hero) unit.CooldownReducePercent += affectValue;
            break;
        default:
            if (float* stat = Stat()) {
                if (statType != StatType::LIFE_STEAL) affectValue = of(*stat);
                const float before = *stat;
                *stat += affectValue;
                // What a decrease cannot take it does not give back either.
                if (*stat <= 0) *stat = 0, affectValue = -before;
            }
    }
    Tell(1);
}

void AffectStatEffect::End() {
    BaseUnit& unit = *target;
    auto* hero = dynamic_cast<BaseHero*>(&unit);
    switch (statType) {
        case StatType::HEALTH:
            unit.health = std::max(unit.health - affectValue, std::min(unit.health, 1.0f));
            break;
        case StatType::MOVE_SPEED:
            unit.moveSpeed -= affectValue;
            break;
        case StatType::ATTACK_SPEED:
            unit.SetAttackSpeed(unit.attackSpeed - affectValue);
            break;
        case StatType::DAMAGE:
            RestoreDamage();
            break;
        case StatType::TIME_RESPAWN:
            if (hero) hero->timeRevive -= affectValue;
            break;
        case StatType::SKILL_COOLDOWN:
            if (hero) unit.CooldownReducePercent -= affectValue;
            break;
        default:
            if (float* stat = Stat()) *stat -= affectValue;
    }
    Tell(-1);
}

void AffectStatEffect::ChangeDamage(float change) {
    BaseUnit& unit = *target;
    float* damages[] = {&unit.minDamage, &unit.maxDamage, &unit.minRangedDamage, &unit.maxRangedDamage};
    for (int i = 0; i < 4; ++i) {
        float& damage = *damages[i];
        if (damage <= 0) continue;
        damageValues[i] = StatsUtils::GetBonusDamageClaim(isPercent ? change * damage : change, damage);
        damage += damageValues[i];
    }
}

void AffectStatEffect::RestoreDamage() {
    BaseUnit& unit = *target;
    auto restore = [](float& lowest, float& highest, const float* changes, float lowestInit,
                      float highestInit) {
        lowest -= changes[0];
        highest -= changes[1];
        if (lowest <= 0 || highest <= 0) lowest = lowestInit, highest = highestInit;
    };
    restore(unit.minDamage, unit.maxDamage, damageValues, unit.minDamageInit, unit.maxDamageInit);
    restore(unit.minRangedDamage, unit.maxRangedDamage, damageValues + 2, unit.minRangedDamageInit,
            unit.maxRangedDamageInit);
}

void AffectStatEffect::Tell(float sign) const {
    const float changes[] = {affectValue * sign, damageValues[0] * sign, damageValues[1] * sign,
                             damageValues[2] * sign, damageValues[3] * sign};
    if (auto* listener = dynamic_cast<IUpdateStatChange*>(target.Get()))
        listener->UpdateStatChange(statType, changes);
}
