/*
 * Stores the numbers of an attack, arms it, and does the harm in Wound for the units that the area
 * meets. The wolf's and the sun's attacks work in this way, so what their setters keep is read
 * again at the hit. The priest's differs: the stun is rolled for one named target within the call.
 * EffectThunder is only the picture of a bolt and takes no health.
 */
#include "battle/bullets/thunder.h"

#include "battle/effects/skill_kit.h"
#include "data/formulas/random_utils.h"
#include "engine/draw/effects.h"

REGISTER_COMPONENT(EffectThunder);
REGISTER_COMPONENT(WolfLightning);
REGISTER_COMPONENT(PriestThunder);
REGISTER_COMPONENT(Sunbeam);

void EffectThunder::Describe(Type<EffectThunder>& t) {
    t.Base<BaseEffect>();
    t.Field("_spineEffect", &EffectThunder::_spineEffect);
    t.Field("_tailThunder", &EffectThunder::_tailThunder);
}

void EffectThunder::SetEffect(Vec2 head, Vec2 tail) {
    SetPosition(head);
    _spineEffect->end = tail;
    _tailThunder->SetWorldPosition(tail);
}

void EffectThunder::Show(Vec2 head, Vec2 tail) {
    auto* bolt = EffectSpawner::Instance()->TakeEffect<EffectThunder>(EffectIdConstants::THUNDER_EFFECT);
    if (!bolt) return;
    bolt->SetEffect(head, tail);
    bolt->Init();
}

void WolfLightning::SetEffect(BaseUnit* wolf, BaseUnit* target, const DataEffectThunder& data) {
    // A fresh list drops the victims of an earlier use. The first target is entered at once, so no
    // leap goes back to him.
    _listAllyAffect.assign(1, target);
    _maxUnitAffect = data.maxUnitAffect;
    shooter = wolf;
    damage = data.damage;
    damageType = data.damageType;
    SetPosition(wolf->Position());
    area->SetRadius(data.range);
    area->Begin();
}

void WolfLightning::Wound(BaseUnit* unit) {
    // The list holds the first target too, hence `>`: with a limit of 2, sizes 1 and 2 let a unit
    // in and size 3 does not, which makes two leaps.
    if (std::ssize(_listAllyAffect) > _maxUnitAffect ||
        std::find(_listAllyAffect.begin(), _listAllyAffect.end(), unit) != _listAllyAffect.end())
        return;
    _listAllyAffect.push_back(unit);
    Strike(unit, damage);
    // If the wolf is gone by now, the bolt starts from the place of the area.
    EffectThunder::Show(shooter ? shooter->Position() : Object().WorldPosition(), unit->Position());
}

void PriestThunder::InitEffect(float ratioStun, float timeStun, BaseUnit* target) {
    Init(target->Position());
    if (RandomUtils::RollChance(ratioStun, battleDice)) SkillKit::Stun(target, timeStun);
}

void Sunbeam::InitEffect(BaseUnit* god, const SunbeamHits& data) {
    constexpr float kAfterglow = 0.68f;
    strike = data;
    area->opensAfter = data.delayEffectImpact;
    // The life grows with the delay, so the strike always falls within it: a delay of 0.5 gives
    // 1.18 seconds.
    SetTime(data.delayEffectImpact + kAfterglow);
    Arm(data.damage, god);
}

void Sunbeam::Wound(BaseUnit* unit) {
    Strike(unit, damage);
    const SkillKit::StatOptions options{.by = shooter.Get(), .isStackable = true};
    SkillKit::Lower(unit, StatType::MOVE_SPEED, strike.ratioSlow, strike.durationEffect, options);
    SkillKit::LowerByPart(unit, StatType::ATTACK_SPEED, strike.ratioSlow, strike.durationEffect, options);
}
