/*
 * Puts the visuals and marks of single heroes to work: looks that follow a skin, marks that count
 * hits on their bearer, and a delayed burst over an area. A setter first stores the numbers, and
 * timers or events of the bearer do the rest. The area burst runs the longest path: SetEffectData
 * starts a timer, Impact hurts and stuns whoever is inside and lays a MelaenaMarkEffect, which
 * then collects stacks from the damage its bearer takes. The marks read their stored data in Begin
 * and End, so the setters have to come first.
 */
#include "battle/effects/hero_effects.h"

#include "battle/effects/skill_steps.h"
#include "battle/effects/vfx_spawner.h"
#include "battle/units/range_detectors.h"
#include "data/names/pool_ids.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(GraldurSheildEffect);
REGISTER_COMPONENT(FireArmorEffectAzarish);
REGISTER_COMPONENT(ZanniaImpact);
REGISTER_COMPONENT(MelaenaSkillActiveImpact);
REGISTER_COMPONENT(ArrelyStackMarkEffect);
REGISTER_COMPONENT(MelaenaMarkEffect);
REGISTER_COMPONENT(ZanniaSkill3Mark);
REGISTER_COMPONENT(MelaenaSkillActiveEffect);

// Goes through the whole list, so the look shown before is switched off in the same pass. An id
// past the end matches no index and hides everything, just as -1 does; empty entries are skipped.
void ShowSkin(const std::vector<Ref<SceneObject>>& looks, int skinId) {
    for (size_t i = 0; i < looks.size(); ++i)
        if (looks[i]) looks[i]->SetActive(static_cast<int>(i) == skinId);
}

void GraldurSheildEffect::Describe(Type<GraldurSheildEffect>& t) {
    t.Base<SheildEffect>();
    t.Field("looks", &GraldurSheildEffect::looks);
}
void FireArmorEffectAzarish::Describe(Type<FireArmorEffectAzarish>& t) {
    t.Base<FireArmorEffect>();
    t.Field("looks", &FireArmorEffectAzarish::looks);
}
void ZanniaImpact::Describe(Type<ZanniaImpact>& t) {
    t.Base<ImpactEffect>();
    t.Field("looks", &ZanniaImpact::looks);
}

// ---- Arrely's mark ----

void ArrelyStackMarkEffect::Describe(Type<ArrelyStackMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("icon", &ArrelyStackMarkEffect::icon);
    t.Field("txtCount", &ArrelyStackMarkEffect::txtCount);
    t.Field("effectExplore", &ArrelyStackMarkEffect::effectExplore);
}

// Has to come before Begin, which starts the timer of the burst with _durationEffect.
void ArrelyStackMarkEffect::SetStackMarkData(BaseUnit* shooter, float damage, float durationEffect) {
    _shooter = shooter;
    _damage = damage;
    _durationEffect = durationEffect;
}

// As long on a boss as on everybody else.
void ArrelyStackMarkEffect::ApplyLiveTime(float time) {
    // Sets the end of the whole mark, while Begin sets the time of its burst. If both run from the
    // same moment with 8 here and a _durationEffect of 3, the mark counts for 3 and then stays
    // closed for 5. Zero or less sets no end here.
    if (time > 0) InvokeProxy::Iinvoke().Invoke(this, &ArrelyStackMarkEffect::Expire, time);
}

// Clears what an earlier life left behind, then counts the hit that laid the mark, so the number
// shown starts at 1.
void ArrelyStackMarkEffect::Begin() {
    _currStack = 0;
    _isIgnore = false;
    if (icon) icon->SetActive(true);
    StackMark();
    InvokeProxy::Iinvoke().Invoke(this, &ArrelyStackMarkEffect::Explode, _durationEffect);
}

void ArrelyStackMarkEffect::StackMark() {
    ++_currStack;
    if (txtCount) txtCount->SetText(std::to_string(_currStack));
}

// Closes the mark before it strikes, so CheckCanStack already refuses new stacks while the attack
// runs. The strength is _damage times the count: 12 with 5 stacks deals 60. A dead bearer still
// gets the visual but no attack.
void ArrelyStackMarkEffect::Explode() {
    _isIgnore = true;
    if (icon) icon->SetActive(false);
    if (txtCount) txtCount->SetText("");
    if (!target) return;
    if (auto* visuals = VfxSpawner::Instance(); visuals && !effectExplore.empty())
        visuals->GetEffect("Hero", effectExplore, target->EffectPoint());
    if (_shooter && !target->isDead)
        _shooter->EventAttack({_damage * static_cast<float>(_currStack), DamageType::DIRECT,
                               AttackType::DAMAGE_BONUS, _shooter.Get(), target.Get()});
}

// ---- Melaena's mark ----

void MelaenaMarkEffect::Describe(Type<MelaenaMarkEffect>& t) {
    t.Base<DynamicEffect>();
    t.Field("pictures", &MelaenaMarkEffect::pictures);
}

// Without a unit the effect goes back at once and nothing else is stored. Otherwise the laying
// itself is the first stack: with a maxStackCount of 3, two more damaging hits make it burst, and
// with 1 it bursts in this very call.
void MelaenaMarkEffect::SetData(BaseUnit* unit, BaseUnit* attacker, float damagePhysic,
                                float bonusDamageByMaxHp, float lifeTime, int maxStackCount) {
    target = unit;
    if (!unit) return PushEffect();
    _attacker = attacker;
    _damagePhysic = damagePhysic;
    _bonusDamageByMaxHp = bonusDamageByMaxHp;
    liveTime = lifeTime;
    _maxStackCount = maxStackCount;
    _isExplore = false;
    _stack = 0;
    AddStack();
}

// Begin and End name the same object and method, so that End removes exactly the handler that
// Begin added. Both need a target.
void MelaenaMarkEffect::Begin() { target->OnTakeDamage += {this, &MelaenaMarkEffect::HandleOnTakeDamage}; }
void MelaenaMarkEffect::End() { target->OnTakeDamage -= {this, &MelaenaMarkEffect::HandleOnTakeDamage}; }

// Hits on somebody else, or without damage, leave the count as it is.
void MelaenaMarkEffect::HandleOnTakeDamage(const Hit& hit) {
    if (LiesOn(hit.target) && hit.damage > 0) AddStack();
}

void MelaenaMarkEffect::AddStack() {
    if (_isExplore || !target) return;
    ++_stack;
    // The first stack takes picture 0. Past the last picture the last one stays: stack 4 with
    // three pictures gives min(4, 3) - 1 = 2.
    if (myRenderer && !pictures.empty())
        myRenderer->sprite = pictures[std::min(static_cast<size_t>(_stack), pictures.size()) - 1];
    if (_stack < _maxStackCount) return;
    // Has to be set before the attack below: the damage of the burst can come back through
    // HandleOnTakeDamage, and the closed mark must not count it or burst again.
    _isExplore = true;
    // Before the burst: when that kills the bearer, this life of the mark is over.
    InvokeProxy::Iinvoke().Invoke(this, &MelaenaMarkEffect::Expire, 0.55f);
    // The burst adds a share of the bearer's full health to the fixed part: 20 with 0.1 of 500
    // makes 70.
    if (_attacker)
        _attacker->EventAttack({_damagePhysic + target->maxHealth * _bonusDamageByMaxHp, DamageType::PHYSICS,
                                AttackType::OTHER, _attacker.Get(), target.Get()});
}

// ---- Zannia's mark ----

void ZanniaSkill3Mark::Describe(Type<ZanniaSkill3Mark>& t) {
    t.Base<DynamicEffect>();
    t.Field("markSprites", &ZanniaSkill3Mark::markSprites);
}

// The callback has to be in place before Begin, which subscribes it, and has to stay the same
// until End, which unsubscribes whatever the field holds then.
void ZanniaSkill3Mark::SetData(BaseUnit* unit, float time, Callback<const Hit&> onEnemyDie) {
    target = unit;
    liveTime = time;
    _onEnemyDie = std::move(onEnemyDie);
}

void ZanniaSkill3Mark::SetSkin(int skinId) {
    // A negative id turns into a huge number here, so the one comparison with the size turns away
    // both ends, and the sprite stays as it was.
    const auto index = static_cast<size_t>(skinId);
    if (myRenderer && index < markSprites.size()) myRenderer->sprite = markSprites[index];
}

// ---- Melaena's burst ----

void MelaenaSkillActiveEffect::Describe(Type<MelaenaSkillActiveEffect>& t) {
    t.Base<BaseEffect>();
    t.Field("rangeUnit", &MelaenaSkillActiveEffect::rangeUnit);
}

void MelaenaSkillActiveEffect::SetEffectData(BaseUnit* owner, const Numbers& newNumbers, float time,
                                             Vec2 position, int skinId) {
    _owner = owner;
    numbers = newNumbers;
    skin = skinId;
    liveTime = time;
    SetPosition(position);
    InvokeProxy::Iinvoke().Invoke(this, &MelaenaSkillActiveEffect::Impact, 0.638f);
}

// Shows the flash in the chosen skin and then strikes; a flash that can't be had does not stop the
// blow.
void MelaenaSkillActiveEffect::Impact() {
    EffectSpawner& effects = *EffectSpawner::Instance();
    const Vec2 place = Object().WorldPosition();
    if (auto* flash =
            effects.GetEffect<MelaenaSkillActiveImpact>(EffectIdConstants::MelaenaSkillActiveImpact)) {
        flash->SetSkinEffect(skin);
        flash->SetData(3, place, false, 1);
        flash->Init();
    }
    if (!rangeUnit) return;
    // Works on a copy, because a blow may kill a unit and so change the detector's list during the
    // loop.
    const auto inside = rangeUnit->listUnitDetect;
    for (const auto& unit : inside) {
        if (!unit || unit->isDead) continue;
        unit->EventGetAttacked(
            {numbers.damage, DamageType::MAGIC, AttackType::AOE, _owner.Get(), unit.Get()});
        // Checked again because the blow may have killed the unit, and the dead get neither stun
        // nor mark. The new mark comes after the blow, so its count starts with the one stack of
        // its SetData.
        if (!unit || unit->isDead) continue;
        Steps::Stun(unit.Get(), numbers.timeStun);
        Lay<MelaenaMarkEffect>(EffectIdConstants::MelaenaMark, unit.Get(), [&](MelaenaMarkEffect& mark) {
            mark.SetData(unit.Get(), _owner.Get(), numbers.damagePhysic, numbers.maxHpConvert,
                         numbers.timeMark, numbers.stackMark);
        });
    }
}
