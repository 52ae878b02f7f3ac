/*
 * Changes several stats of a unit for a while and takes the change back at the end. Setters store
 * or work out the amounts, Begin books them in the inherited `change`, and StatChangingEffect::End
 * undoes that record. The amounts therefore have to be fixed before Begin. EarthDragonBuffEffect
 * goes on adding to the same record as its stacks grow, and AldrychMark keeps a second one,
 * `gain`, for the owner who receives the stolen damage.
 */
#include "battle/effects/signature/stat_buffs.h"

#include "battle/effects/skill_kit.h"
#include "battle/soldiers/soldier.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(EarthDragonBuffEffect);
REGISTER_COMPONENT(BerserkEffect);
REGISTER_COMPONENT(BonusAtkEffect);
REGISTER_COMPONENT(BuffDamageZanniaSkill1);
REGISTER_COMPONENT(BuffZanniaSkill2);
REGISTER_COMPONENT(AldrychMark);
REGISTER_COMPONENT(ArmorUpEffect);

// ---- the earth dragon ----

void EarthDragonBuffEffect::SetData(BaseUnit* unit, BaseUnit* sender, float hpBuff, float armorBuff,
                                    float resBuff, float lifeTime, float maxStackCount, float maxBuffShield) {
    target = unit;
    if (!unit) return ReturnEffect();
    _sender = sender;
    _hpBuff = hpBuff, _armorBuff = armorBuff, _resBuff = resBuff;
    liveTime = lifeTime;
    _maxStack = maxStackCount;
    _maxPercentShieldBuff = maxBuffShield;
    // Stays 0 until Begin calls Stack, which adds the first one.
    _currStack = 0;
}

void EarthDragonBuffEffect::Buff(float lifeTime, float hpBuff, float armorBuff, float resBuff) {
    if (!isAttached) return;
    // Without this the earlier expiry would still fire and end the renewed buff too soon. The new
    // time replaces the old one, even when it is shorter.
    TimerService::Instance().CancelInvoke(this);
    liveTime = lifeTime;
    ApplyLiveTime(liveTime);
    _hpBuff = std::max(_hpBuff, hpBuff);
    // Lifts the stacks already there to the better number, then keeps it for the next. With 2
    // stacks of 10 and an offer of 15 it adds 5 * 2 = 10, and Stack adds 15 more: 45 in all, three
    // times 15. A lower offer changes nothing.
    auto improve = [&](StatType stat, float& perStack, float offered) {
        if (offered <= perStack) return;
        change.Add(*target, stat, (offered - perStack) * _currStack);
        perStack = offered;
    };
    improve(StatType::ARMOR, _armorBuff, armorBuff);
    improve(StatType::RESISTANCE, _resBuff, resBuff);
    Stack();
}

void EarthDragonBuffEffect::Stack() {
    // Healing comes before the limit is checked, so a full buff still heals but hardens no
    // further.
    BuffHp();
    if (_currStack >= _maxStack) return;
    ++_currStack;
    Log::Info("stack " + std::to_string(static_cast<int>(_currStack)));
    change.Add(*target, StatType::ARMOR, _armorBuff);
    change.Add(*target, StatType::RESISTANCE, _resBuff);
}

void EarthDragonBuffEffect::BuffHp() {
    BaseUnit* unit = target.Get();
    const float missing = unit->maxHealth - unit->health;
    // A buff of 100 with 60 health missing heals 60 and leaves 40 for the shield. At full health
    // nothing is healed and the whole 100 is surplus.
    if (_hpBuff <= missing || missing > 0) SkillKit::Heal(unit, std::min(_hpBuff, missing));
    const float surplus = _hpBuff - missing;
    // The limit looks at the shield before the surplus is added. With 1000 health and a part of
    // 0.2, a shield of 190 still takes the full 40, while one of 200 takes nothing.
    if (surplus <= 0 || unit->ShieldLeft() >= _maxPercentShieldBuff * unit->maxHealth) return;
    // An existing shield grows instead of a second one being laid. Without one the cast gives
    // null, and a new shield with the ferns is made.
    if (auto* shield = dynamic_cast<ShieldEffect*>(unit->GetEffect(EffectIdConstants::BUFF_SHIELD)))
        shield->AddToShield(surplus, liveTime);
    else
        SkillKit::Adorn(EffectIdConstants::EARTH_DRAGON_FERNS,
                        SkillKit::Shield(unit, surplus, liveTime).Get());
}

// ---- more damage ----

void BerserkEffect::Init(BaseUnit* unit, float damagePart, float speedPart, float armorPart, float duration) {
    target = unit;
    liveTime = duration;
    damageBonus = (unit->maxDamage + unit->minDamage) / 2 * damagePart;
    rangeDamageBonus = (unit->maxRangedDamage + unit->minRangedDamage) / 2 * damagePart;
    // Seconds off the attack time, so that blows come speedPart + 1 times as often: 1.2 seconds
    // and a part of 0.5 give 0.4, which leaves 0.8. That is 1.5 times the pace and fits
    // animationSpeed.
    speedBonus = unit->maxAttackTime * speedPart / (speedPart + 1);
    armorPenalty = unit->maxArmor * armorPart;
    resistPenalty = unit->maxResistance * armorPart;
    animationSpeed = speedPart + 1;
    Init();
}

void BerserkEffect::Begin() {
    BaseUnit& unit = *target;
    change.AddDamage(unit, {damageBonus, damageBonus, rangeDamageBonus, rangeDamageBonus});
    change.Add(unit, StatType::ATTACK_SPEED, speedBonus);
    change.Add(unit, StatType::ARMOR, -armorPenalty);
    change.Add(unit, StatType::RESISTANCE, -resistPenalty);
    if (unit.myAnim) unit.myAnim->SetFloat(Anim::ATTACK_SPEED, animationSpeed);
    SetSize(SkillKit::SizeOf(unit));
    if (dynamic_cast<Soldier*>(&unit)) HideLook();  // a squad would be one red blot
}

void BerserkEffect::End() {
    StatChangingEffect::End();
    if (!target->myAnim) return;
    // Goes back to plain 1, not to whatever speed was set before the rage.
    target->myAnim->SetFloat(Anim::ATTACK_SPEED, 1);
    target->myAnim->SetBool(Anim::EFFECT_BERSERK, false);
}

void BonusAtkEffect::SetData(float bonusPercent, float duration, BaseUnit* unit) {
    target = unit;
    liveTime = duration;
    bonuses = DamagesOf(*unit, bonusPercent);
}

void BonusAtkEffect::Begin() {
    // Slots 2 and 3 hold the ranged pair. A unit without ranged damage gets no bonus there.
    if (target->minRangedDamage <= 0 || target->maxRangedDamage <= 0) bonuses[2] = bonuses[3] = 0;
    change.AddDamage(*target, bonuses);
}

void BuffDamageZanniaSkill1::SetAttackDamageChange(float damage, float time, BaseUnit* unit) {
    _damageBonus = damage;
    liveTime = time;
    target = unit;
}

void BuffZanniaSkill2::SetData(float damage, float aspdBonus, float time, BaseUnit* unit) {
    SetAttackDamageChange(damage, time, unit);
    _aspdBonus = aspdBonus;
}

void BuffZanniaSkill2::Begin() {
    // Both bonuses go into the same `change`, so they end together.
    BuffDamageZanniaSkill1::Begin();
    change.AddWithinLimits(*target, StatType::ATTACK_SPEED, _aspdBonus, false);
}

// ---- stolen damage ----

void AldrychMark::InitMark(BaseUnit* owner, BaseUnit* unit, float damageConvert, float time) {
    _owner = owner;
    target = unit;
    liveTime = time;
    // Worked out once, before anything is taken, so that Begin and End use the same numbers.
    stolen = DamagesOf(*unit, damageConvert);
    Init();
}

void AldrychMark::Begin() {
    change.AddDamage(*target, {-stolen[0], -stolen[1], -stolen[2], -stolen[3]});
    // With a dead or missing owner the bearer still loses the damage, but nobody gains it.
    if (_owner && _owner->isDead) _owner = nullptr;
    if (!_owner) return;
    // From somebody who cannot shoot, the blows count for the owner's shots too.
    const size_t ranged = stolen[2] > 0 ? 2 : 0;
    // Stolen {3, 6, 0, 0} becomes {3, 6, 3, 6}, and an owner who can shoot but not fight hand to
    // hand keeps {0, 0, 3, 6}.
    Damages gained{stolen[0], stolen[1], stolen[ranged], stolen[ranged + 1]};
    if (!_owner->CanMelee()) gained[0] = gained[1] = 0;
    if (!_owner->CanShoot()) gained[2] = gained[3] = 0;
    // HandleOwnerKilled leaves its record behind, so an earlier use could otherwise be undone a
    // second time.
    gain = {};
    gain.AddDamage(*_owner, gained);
    _owner->OnGetKilled += {this, &AldrychMark::HandleOwnerKilled};
}

// He comes back with his own numbers, and owes nothing then.
void AldrychMark::HandleOwnerKilled(const Hit& hit) {
    if (_owner.Get() != hit.target) return;
    _owner->OnGetKilled -= {this, &AldrychMark::HandleOwnerKilled};
    // With this empty, End returns before the heal and before gain.Undo.
    _owner = nullptr;
}

void AldrychMark::End() {
    // Only a living bearer gets its damage back.
    if (!target->isDead) StatChangingEffect::End();
    if (!_owner) return;
    _owner->OnGetKilled -= {this, &AldrychMark::HandleOwnerKilled};
    if (_owner->isDead) return;
    // The larger of the two upper amounts: {3, 6, 0, 0} heals 6.
    if (target->isDead) SkillKit::Heal(_owner.Get(), std::max(stolen[1], stolen[3]));
    gain.Undo(*_owner);
}

// ---- more defence ----

void ArmorUpEffect::Init(BaseUnit* unit, float duration, float armor, float resistance) {
    target = unit;
    liveTime = duration;
    armorBonus = armor;
    resisBonus = resistance;
    Init();
}

void ArmorUpEffect::Begin() {
    // Plain amounts, not parts of what the unit has.
    change.Add(*target, StatType::ARMOR, armorBonus);
    change.Add(*target, StatType::RESISTANCE, resisBonus);
}
