/*
 * Drives a hero whose skills turn on the enemies near her and on the hits she takes. The active
 * skill sets off a delayed burst at the cast position, two others act at their cast event on
 * whatever their range circle holds, and the last counts hits through OnTakeDamage until it may
 * cleanse and heal her. ReadLevel has to fill a skill's numbers first; her own health or armour is
 * added in only when an effect is applied.
 */
#include "battle/heroes/roster/melaena.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Melaena);
REGISTER_COMPONENT(MelaenaSkill0);
REGISTER_COMPONENT(MelaenaSkill1);
REGISTER_COMPONENT(MelaenaSkill2);
REGISTER_COMPONENT(MelaenaSkill3);

void Melaena::StartMeleeAttack() {
    // The base goes first because the sound depends on the clip now playing: the form's first
    // melee clip gives sound 0, any other gives 1. The form must list at least one melee clip.
    BaseHero::StartMeleeAttack();
    const bool isLolly = animationModule->GetAnimationNameCurrent() == Form().meleeAnimations.front();
    soundModule->PlaySound(SoundType::ATTACK, isLolly ? 0 : 1);
}

// ---- the frozen smile ----

void MelaenaSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _damageMagic = Param(Column::DAMAGE_MAGIC);
    _hpPercentConvertDamageMagic = Share(Column::HEALTH_PERCENT);
    _durationStun = Param(Column::STUN_TIME);
    _stackMark = Param(Column::STACK);
    _durationMark = Param(Column::DURATION);
    _damagePhysical = Param(Column::DAMAGE_PHYSICAL);
    _hpPercentConvertDamagePhysical = Share(Column::MAX_HP_PERCENT);
}

void MelaenaSkill0::OnCastBegin() {
    myHero->soundModule->PlaySound(SoundType::VOICE_SKILL0);
    // SkillPosition is read when the timer fires, 0.36 seconds on, not when the cast begins.
    const Action chill(this, "chill", [this] { PlayEffect(SkillPosition); });
    TimerService::Instance().Invoke(this, chill, 0.36f);
}

void MelaenaSkill0::PlayEffect(Vec2 position) {
    auto* area = EffectSpawner::Instance()->TakeEffect<MelaenaSkillActiveEffect>(
        EffectIdConstants::MelaenaSkillActive);
    // Without an effect to take, the cast deals nothing.
    if (!area) return;
    // The magic part is already summed here: 150 plus 2000 health at 0.05 makes 250. The physical
    // part goes over as a base and a share for the effect to combine. A stack of 2.9 is cut to 2.
    const MelaenaSkillActiveEffect::Numbers burst{
        .damage = _damageMagic + myHero->maxHealth * _hpPercentConvertDamageMagic,
        .timeStun = _durationStun,
        .timeMark = _durationMark,
        .damagePhysical = _damagePhysical,
        .maxHpConvert = _hpPercentConvertDamagePhysical,
        .stackMark = static_cast<int>(_stackMark)};
    area->SetEffectData(myHero.Get(), burst, 1.733f, position);
    area->Init();
}

// ---- look at me ----

void MelaenaSkill1::Describe(Type<MelaenaSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeCircle", &MelaenaSkill1::rangeCircle);
}

void MelaenaSkill1::ReadLevel() {
    _duration = Param(Column::DURATION);
    _reduceTakeDamagePercent = Share(Column::REDUCE_TAKE_DAMAGE_PERCENT);
}

void MelaenaSkill1::OnCastEvent() {
    // The count must come first: it fills _numberTarget for ReduceTakeDamage, and with nobody to
    // count she gets neither protection nor taunt.
    if (!CountTargets()) return;
    ReduceTakeDamage();
    TauntAll();
}

bool MelaenaSkill1::CountTargets() {
    _numberTarget = 0;
    for (const LifeRef<BaseUnit>& enemy : rangeCircle->listUnitDetect)
        if (enemy && !enemy->IsDead() && !enemy->IsType(UnitType::IGNORE_EFFECT)) ++_numberTarget;
    return _numberTarget > 0;
}

void MelaenaSkill1::ReduceTakeDamage() {
    // Four enemies at 0.15 each take off 0.6; eight would make 1.2 and are held at 1, the whole of
    // the damage. The protection also covers the time the taunt needs to prepare, so 3 seconds
    // become 3.3.
    const float part = std::min(_reduceTakeDamagePercent * static_cast<float>(_numberTarget), 1.0f);
    SkillKit::Protect(myHero.Get(), part, _duration + TIME_PREPARE_TAUNT);
}

void MelaenaSkill1::TauntAll() {
    // Walks a copy, since laying a taunt moves enemies and the circle's own list may change
    // meanwhile.
    for (const LifeRef<BaseUnit>& enemy : std::vector(rangeCircle->listUnitDetect)) {
        if (!enemy || enemy->IsDead()) continue;
        Lay<TauntEffect>(EffectIdConstants::TauntEffect, enemy.Get(), [&](TauntEffect& taunt) {
            taunt.SetDataTaunt(_duration, TIME_PREPARE_TAUNT, enemy->GetEffectPosition(), enemy.Get(),
                               myHero.Get());
        });
    }
}

// ---- the cold shoulder ----

void MelaenaSkill2::Describe(Type<MelaenaSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeCircle", &MelaenaSkill2::rangeCircle);
}

void MelaenaSkill2::ReadLevel() {
    _damageMagic = Param(Column::DAMAGE_MAGIC);
    _armorPercentConvertDamageMagic = Share(Column::PERCENT_CONVERT_ARMOR);
    _slowPercent = Share(Column::SLOW_PERCENT);
    _timeSlow = Param(Column::SLOW_TIME);
}

void MelaenaSkill2::OnCastEvent() {
    // A copy again, because the damage may kill an enemy and so change the circle's list during
    // the loop.
    for (const LifeRef<BaseUnit>& enemy : std::vector(rangeCircle->listUnitDetect)) {
        if (!enemy || enemy->IsDead()) continue;
        DealDamage(enemy.Get());
        SetSlow(enemy.Get());
    }
}

void MelaenaSkill2::DealDamage(BaseUnit* enemy) {
    // Takes her maximum armour, so a passing loss of armour does not weaken the wave: 80 plus 100
    // at 0.5 makes 130.
    enemy->EventGetAttacked({_damageMagic + myHero->maxArmor * _armorPercentConvertDamageMagic,
                             DamageType::MAGIC, AttackType::AOE, myHero.Get(), enemy});
}

// The level holds a fraction and Slow is given a percentage: 0.25 becomes 25.
void MelaenaSkill2::SetSlow(BaseUnit* enemy) { SkillKit::Slow(enemy, _slowPercent * 100, _timeSlow); }

// ---- thick ice ----

void MelaenaSkill3::ReadLevel() {
    _stack = Param(Column::STACK);
    _hpRegen = Param(Column::HEALTH_REGEN);
    _armorPercent = Share(Column::ARMOR_PERCENT);
    Listen(myHero->OnTakeDamage, &MelaenaSkill3::HandleOnTrigger);
}

float MelaenaSkill3::GetHpHealing() const {
    // The larger of the two lets a gain in armour raise the healing while a loss cannot lower it.
    // With 20 regeneration, armour 130 over a maximum of 100 and a share of 0.2, she heals 46.
    return _hpRegen + std::max(myHero->maxArmor, myHero->armor) * _armorPercent;
}

void MelaenaSkill3::HandleOnTrigger(const Hit& hit) {
    if (hit.damage <= 0) return;
    // Counted before the readiness test, so hits taken while the skill is not ready still add up
    // and the first hit after that can set it off. Whatever lies above the needed stack is lost in
    // the reset.
    ++_countStack;
    if (!DecidesToCast()) return;
    _countStack = 0;
    myHero->RemoveAllEffectDebuff();
    SkillKit::Heal(myHero.Get(), GetHpHealing());
}
