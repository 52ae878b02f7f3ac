/*
 * Each of these enemies sets off his skill in his own way: by an attack event, by an animated
 * cast, or by a march timed in a routine. ReadRow sets back what a skill has gathered, or gives
 * its cast circle the reach, the head count and the callback. An open circle then hands units to
 * Hush or Hurry, which lay timed stat changes on them. The drummer himself keeps the clock and the
 * gait, while his skill keeps the numbers and the circle, so the two call each other.
 */
#include "battle/enemies/late/glimmermere.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/late/cast_circle.h"
#include "data/formulas/stats_utils.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(MoonHowlerSkill0);
REGISTER_COMPONENT(HushWitchSkill0);
REGISTER_COMPONENT(ThornArcher);
REGISTER_COMPONENT(ThornArcherSkill0);
REGISTER_COMPONENT(Drummer);
REGISTER_COMPONENT(DrummerSkill0);

// ---- the Moon Howler ----

void MoonHowlerSkill0::Describe(Type<MoonHowlerSkill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("howlEffect", &MoonHowlerSkill0::howlEffect);
}

void MoonHowlerSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnAttack += {this, &MoonHowlerSkill0::HandleOnAttack};
}

void MoonHowlerSkill0::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    // Haste gathered under an earlier row must not carry over into this one.
    CalmDown();
}

void MoonHowlerSkill0::HandleOnAttack(const Hit&) {
    // With a step of 0.1 and a cap of 0.25, the blows give 0.1, 0.2, 0.25 and then stay at 0.25.
    _valueIncrease = std::min<float>(_valueIncrease + hasteStep, mostHaste);
    // This passes the whole sum so far, not just the step of this blow.
    SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, _valueIncrease, patience,
                          {.by = enemy.Get(), .kind = EFFECT_TYPE::BUFF});
    TimerService::Instance().Invoke(this, &MoonHowlerSkill0::CalmDown, patience);
    SkillKit::Show(howlEffect, enemy->EffectHeadPoint(), 0.9f, 0.6f + _valueIncrease);
}

// ---- the Hush Witch ----

void HushWitchSkill0::Describe(Type<HushWitchSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeSkill", &HushWitchSkill0::_rangeSkill).Required();
    t.Field("ringEffect", &HushWitchSkill0::ringEffect);
}

void HushWitchSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    // The circle gets its reach here, once for the row, while the ring in OnHit reads
    // maxAttackRange afresh.
    _rangeSkill->Init(victims, enemy->maxAttackRange, {this, &HushWitchSkill0::Hush});
}

void HushWitchSkill0::OnHit() {
    const float time = GetDurationSkill();
    _rangeSkill->OpenFor(time);
    SkillKit::Show(EffectIdConstants::ENEMY_29_EFFECT_HEAD, enemy->EffectHeadPoint(), time);
    if (const LifeRef<BaseEffect> ring = SkillKit::Show(ringEffect, enemy->Position()))
        ring->SetSize(enemy->maxAttackRange);
}

void HushWitchSkill0::Hush(BaseUnit* unit) {
    SkillKit::ShowOn(EffectIdConstants::ENEMY_29_EFFECT_BUFF_SKILL, unit, slowTime);
    // All witches share this list, so a unit that is still on it gets no second cut. The effect
    // above is shown to it all the same.
    if (std::count(s_listUnitGetAffect.begin(), s_listUnitGetAffect.end(), unit) > 0) return;
    const SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    // The loss of attack speed is worked out from the unit's own attackTime; the feet below take
    // the share as it stands.
    SkillKit::Lower(unit, StatType::ATTACK_SPEED,
                    StatsUtils::GetAttackSpeedIncrease(slowness, unit->attackTime), slowTime, options);
    SkillKit::Lower(unit, StatType::MOVE_SPEED, slowness, slowTime, options);
    // On the battle, for the witch may be gone before it wears off.
    World::Instance().Start(HushFor(unit, slowTime));
}

Routine HushWitchSkill0::HushFor(LifeRef<BaseUnit> unit, float time) {
    s_listUnitGetAffect.push_back(unit);
    co_await Seconds(time);
    // Entries whose unit no longer exists are swept out along with this one.
    std::erase_if(s_listUnitGetAffect, [&](const auto& hushed) { return !hushed || hushed == unit; });
}

// ---- the Thorn Archer ----

void ThornArcher::Attack() {
    if (!target) return;
    // Kept in the field because the skill doubles it: a roll of 12 makes an arrow of 24, and a
    // roll below zero counts as 0.
    damage = std::max(RollMeleeDamage(), 0.0f);
    EventAttack({damage, damageType, AttackType::MELEE, this, target.Get()});
}

void ThornArcherSkill0::OnHit() {
    auto& archer = dynamic_cast<ThornArcher&>(*enemy);
    // The target of his close fight goes before the one he last shot at. With neither, no arrow
    // leaves.
    BaseUnit* victim = (archer.target ? archer.target : archer.shotTarget).Get();
    if (!victim) return;
    LaunchBullet(archer.skillBullet, {.damage = archer.damage * 2,
                                      .shooter = &archer,
                                      .from = archer.GetFirePoint(),
                                      .target = victim,
                                      .time = archer.flightTime});
}

// ---- the Drummer ----

void Drummer::EndMarch() {
    usesSkillGait = hasCast = false;
    // The old wait has to stop first, since ReadRow can call this while one is running, and two
    // waits would start marches of their own.
    Stop(cooling);
    cooling = Start(WaitCountTimeCooldown());
}

// A stun only holds the march back until it ends, but silence costs a whole new wait: with a
// cooldown of 10, a drummer silent at second 10 is looked at again at second 20.
Routine Drummer::WaitCountTimeCooldown() {
    do {
        co_await Seconds(cooldown);
        while (isStunned) co_await NextStep();
    } while (isSilent);
    usesSkillGait = true;
    ShowMarch();
}

void Drummer::ShowMarch() {
    if (IsWalkingAnimated()) SetAnimation(ChooseClip(AnimationType::MOVE), true);
}

void Drummer::SetDirection(Vec2 value) {
    // The march alone makes no sound; setting a direction while it lasts is what beats the pot.
    if (usesSkillGait && !IsDead()) BeatPot();
    BaseEnemy::SetDirection(value);
}

void Drummer::BeatPot() {
    auto* skill = Get<DrummerSkill0>();
    skill->BeginBeat();
    // Only the first beat of a march sets its end. Later turns beat again but do not make it
    // longer.
    if (!std::exchange(hasCast, true))
        TimerService::Instance().Invoke(this, &Drummer::EndMarch, skill->GetDurationSkill());
}

void Drummer::UpdateMoveState() {
    // This goes through the override above, so during a march it beats the pot even though the
    // direction is the same.
    if (!IsWalkingAnimated()) SetDirection(_direction);
    BaseEnemy::UpdateMoveState();
}

void DrummerSkill0::Describe(Type<DrummerSkill0>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("_rangeSkill", &DrummerSkill0::_rangeSkill).Required();
    t.Field("beatEffect", &DrummerSkill0::beatEffect);
}

void DrummerSkill0::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    StartCooldown();
    auto& drummer = dynamic_cast<Drummer&>(*enemy);
    // The cooldown must be in place before EndMarch, which starts the wait that reads it.
    drummer.cooldown = data.cooldown;
    drummer.EndMarch();
    _rangeSkill->Init(mostHastened, radius, {this, &DrummerSkill0::Hurry});
}

void DrummerSkill0::BeginBeat() {
    PlaySkill();
    if (_rangeSkill->IsOpen()) return;  // the last beat still sounds
    _rangeSkill->OpenFor(GetDurationSkill());
    enemy->PlaySkillSound(0);
    if (const LifeRef<BaseEffect> beat = SkillKit::Show(beatEffect, enemy->Position())) beat->SetSize(radius);
}

void DrummerSkill0::Hurry(BaseUnit* unit) {
    const SkillKit::StatOptions options{.by = enemy.Get(), .effectId = EffectIdConstants::BUFF_STAT_EFFECT};
    SkillKit::Raise(unit, StatType::MOVE_SPEED, pace, hasteTime, options);
    SkillKit::RaiseByPart(unit, StatType::ATTACK_SPEED, haste, hasteTime, options);
    SkillKit::ShowOn(EffectIdConstants::ENEMY_31_EFFECT_BUFF, unit, hasteTime);
}
