#include "battle/heroes/roster/melaena.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_steps.h"
#include "battle/units/range_detectors.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Melaena);
REGISTER_COMPONENT(MelaenaSkill0);
REGISTER_COMPONENT(MelaenaSkill1);
REGISTER_COMPONENT(MelaenaSkill2);
REGISTER_COMPONENT(MelaenaSkill3);

void Melaena::StartMeleAttack() {
    BaseHero::StartMeleAttack();
    const bool isLolly = animationModule->GetAnimationNameCurrent() == Form().meleeAnimations.front();
    soundModule->PlaySound(SoundType::ATTACK, isLolly ? 0 : 1);
}

// ---- the frozen smile ----

void MelaenaSkill0::ReadLevel() {
    range = Param("range");
    _damageMagic = Param("damage_magic");
    _hpPercentConvertDamageMagic = Percent("health_percent");
    _durationStun = Param("stun_time");
    _stackMark = Param("stack");
    _durationMark = Param("duration");
    _damagePhysic = Param("damage_physic");
    _hpPercentConvertDamagePhysic = Percent("max_hp_percent");
}

void MelaenaSkill0::OnCastBegin() {
    myHero->soundModule->PlaySound(SoundType::VOICE_SKILL0);
    const Action chill(this, "chill", [this] { PlayEffect(SkillPosition); });
    InvokeProxy::Iinvoke().Invoke(this, chill, 0.36f);
}

void MelaenaSkill0::PlayEffect(Vec2 position) {
    auto* area =
        EffectSpawner::Instance()->GetEffect<MelaenaSkillActiveEffect>(EffectIdConstants::MelaenaSkillActive);
    if (!area) return;
    const MelaenaSkillActiveEffect::Numbers burst{
        .damage = _damageMagic + myHero->maxHealth * _hpPercentConvertDamageMagic,
        .timeStun = _durationStun,
        .timeMark = _durationMark,
        .damagePhysic = _damagePhysic,
        .maxHpConvert = _hpPercentConvertDamagePhysic,
        .stackMark = static_cast<int>(_stackMark)};
    area->SetEffectData(myHero.Get(), burst, 1.733f, position);
    area->Init();
}

// ---- look at me ----

void MelaenaSkill1::Describe(Type<MelaenaSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeUnit", &MelaenaSkill1::rangeUnit);
}

void MelaenaSkill1::ReadLevel() {
    _duration = Param("duration");
    _reduceTakeDamagePercent = Percent("reduce_take_damage_percent");
}

void MelaenaSkill1::OnCastEvent() {
    if (!CheckTargetCanApplyEffect()) return;
    ReduceTakeDamage();
    SetTauntEffect();
}

bool MelaenaSkill1::CheckTargetCanApplyEffect() {
    _numberTarget = 0;
    for (const LifeRef<BaseUnit>& enemy : rangeUnit->listUnitDetect)
        if (enemy && !enemy->IsDead() && !enemy->IsType(UnitType::IGNORE_EFFECT)) ++_numberTarget;
    return _numberTarget > 0;
}

void MelaenaSkill1::ReduceTakeDamage() {
    const float part = std::min(_reduceTakeDamagePercent * static_cast<float>(_numberTarget), 1.0f);
    Steps::Protect(myHero.Get(), part, _duration + TIME_PREPARE_TAUNT);
}

void MelaenaSkill1::SetTauntEffect() {
    for (const LifeRef<BaseUnit>& enemy : std::vector(rangeUnit->listUnitDetect)) {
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
    t.Field("rangeUnit", &MelaenaSkill2::rangeUnit);
}

void MelaenaSkill2::ReadLevel() {
    _damageMagic = Param("damage_magic");
    _armorPercentConvertDamageMagic = Percent("percent_convert_armor");
    _slowPercent = Percent("slow_percent");
    _timeSlow = Param("slow_time");
}

void MelaenaSkill2::OnCastEvent() {
    for (const LifeRef<BaseUnit>& enemy : std::vector(rangeUnit->listUnitDetect)) {
        if (!enemy || enemy->IsDead()) continue;
        DealDamage(enemy.Get());
        SetSlow(enemy.Get());
    }
}

void MelaenaSkill2::DealDamage(BaseUnit* enemy) {
    enemy->EventGetAttacked({_damageMagic + myHero->maxArmor * _armorPercentConvertDamageMagic,
                             DamageType::MAGIC, AttackType::AOE, myHero.Get(), enemy});
}

void MelaenaSkill2::SetSlow(BaseUnit* enemy) { Steps::Slow(enemy, _slowPercent * 100, _timeSlow); }

// ---- thick ice ----

void MelaenaSkill3::ReadLevel() {
    _stack = Param("stack");
    _hpRegen = Param("health_regen");
    _armorPercent = Percent("armor_percent");
    Listen(myHero->OnTakeDamage, &MelaenaSkill3::HandleOnTrigger);
}

float MelaenaSkill3::GetHpHealing() const {
    return _hpRegen + std::max(myHero->maxArmor, myHero->armor) * _armorPercent;
}

void MelaenaSkill3::HandleOnTrigger(const Hit& hit) {
    if (hit.damage <= 0) return;
    ++_countStack;
    if (!CheckCondition()) return;
    _countStack = 0;
    myHero->RemoveAllEffectDebuff();
    Steps::Heal(myHero.Get(), GetHpHealing());
}
