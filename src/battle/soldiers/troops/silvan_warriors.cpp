/*
 * Runs an archer who also fights hand to hand, and whose ordinary attacks may arm a skill. When an
 * attack clip starts, HandleStartAnim rolls for the skill that listens to that clip and sets its
 * isReady. The next StartAttackMelee or StartAttackRange that finds the skill's condition met
 * plays the skill clip in place of the ordinary one. PlaySkill then clears the flag and deals the
 * damage, so each use has to be armed anew.
 */
#include "battle/soldiers/troops/silvan_warriors.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "framework/sound/sound_manager.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(SilvanWarriorsSoldier);
REGISTER_COMPONENT(SilvanWarriorSkill0);
REGISTER_COMPONENT(SilvanWarriorSkill1);

void SilvanWarriorsSoldier::Describe(Type<SilvanWarriorsSoldier>& t) {
    t.Base<RangedSoldier>();
    t.Field("soundSkills", &SilvanWarriorsSoldier::soundSkills);
    t.Field("rangedAttackSounds", &SilvanWarriorsSoldier::rangedAttackSounds);
}

// Types not named here fall through to the base class, among them the ranged attack.
std::string_view SilvanWarriorsSoldier::ChooseClip(AnimationType type) {
    switch (type) {
        case AnimationType::IDLE:
            return IDLE0_NAME;
        case AnimationType::MELEE_ATTACK:
            return RandomMeleeAnimation();
        case AnimationType::SKILL1:
            return SKILL1_NAME;
        case AnimationType::SKILL2:
            return SKILL2_NAME;
        default:
            return RangedSoldier::ChooseClip(type);
    }
}

void SilvanWarriorsSoldier::AskForClips(ClipNeeds& needs) const {
    RangedSoldier::AskForClips(needs);
    // Added to what the base class asks for; the melee skill can be armed by this clip as well as
    // by the first one.
    needs.Blow(ATTACK_MELEE2_NAME);
}

void SilvanWarriorsSoldier::StartAttackMelee() {
    // Skill 0 belongs to melee and skill 1 to shooting, so an armed shot waits while he fights
    // hand to hand.
    if (!CheckSkillCondition(0)) return RangedSoldier::StartAttackMelee();
    StartSkill(0, AnimationType::SKILL1);
}

void SilvanWarriorsSoldier::StartAttackRange() {
    if (!CheckSkillCondition(1)) return RangedSoldier::StartAttackRange();
    // The skill needs a rangeTarget from the start: he turns to it and the lens is laid on it
    // before the clip begins.
    Face(rangeTarget->Position());
    SkillKit::Adorn(EffectIdConstants::SILVAN_WARRIOR_LENS, rangeTarget.Get());
    StartSkill(1, AnimationType::SKILL2);
}

void SilvanWarriorsSoldier::StartSkill(size_t index, AnimationType animation) {
    PlayAttack(ChooseClip(animation));
    // The list of sounds may be shorter than that of the skills; such a skill is silent.
    if (index < soundSkills.size()) SoundManager::Instance().PlaySound(soundSkills[index]);
}

void SilvanWarriorsSoldier::Attack() {
    RangedSoldier::Attack();
    SoundManager::Instance().PlayBarrackSilverKnightCast();
}

void SilvanWarriorsSoldier::RangedAttack() {
    RangedSoldier::RangedAttack();
    // The target may be gone by the time the clip lets the arrow fly, and then no bullet is made.
    if (!rangeTarget) return;
    // A roll below zero would otherwise reach the target as negative damage.
    LaunchBullet(BulletIdConstants::SilvanWarriorArrow, {.damage = std::max(RollRangedDamage(), 0.0f),
                                                         .shooter = this,
                                                         .from = ShootPoint(),
                                                         .target = rangeTarget.Get(),
                                                         .time = RANGED_BULLET_FLY_DURATION});
}

void SilvanWarriorsSoldier::PlayAttackRangeSound() {
    SoundManager::Instance().PlayRandomSound(rangedAttackSounds);
}

void SilvanWarriorsSoldier::SetDeathState() {
    RangedSoldier::SetDeathState();
    SoundManager::Instance().PlayBarrackSilvanWarriorDie();
}

// ---- their skills ----

void SilvanWarriorSkill::StartListening() {
    TriggeredSkill::StartListening();
    Troop().animationStarted += {this, &SilvanWarriorSkill::HandleStartAnim};
}

void SilvanWarriorSkill::StopListeningToSignals() {
    TriggeredSkill::StopListeningToSignals();
    Troop().animationStarted -= {this, &SilvanWarriorSkill::HandleStartAnim};
}

void SilvanWarriorSkill::HandleStartAnim(std::string_view name) {
    // The roll falls when the clip begins, so the blow that arms the skill is still an ordinary
    // one. A skill already armed is not rolled for again, as a failed roll would disarm it.
    if (IsArmedBy(name) && !state->isReady)
        state->isReady = RandomUtils::RollChance(Share(Column::TRIGGER_RATE), battleDice);
}

Hit SilvanWarriorSkill::Roll(float damage, AttackType type, BaseUnit* victim) const {
    // The tower stands as the attacker, not the warrior, so the hit is dealt in its name.
    Hit hit{damage, DamageType::PHYSICAL, type, Troop().homeTower.Get(), victim};
    if (RandomUtils::RollChance(Share(Column::CRIT_RATE), battleDice)) {
        // Doubled before the event is raised, so listeners see the final figure: 50 is reported as
        // 100.
        hit.damage *= 2;
        myUnit->EventOnCrit(hit);
    }
    return hit;
}

void SilvanWarriorSkill0::Describe(Type<SilvanWarriorSkill0>& t) {
    t.Base<SilvanWarriorSkill>();
    t.Field("rangeDetectSkill", &SilvanWarriorSkill0::rangeDetectSkill);
    t.Field("sweepEffect", &SilvanWarriorSkill0::sweepEffect);
}

bool SilvanWarriorSkill0::IsArmedBy(std::string_view animation) const {
    // Only ordinary blows are listed. Shots belong to the other skill, so neither arms the other.
    return animation == ATTACK_MELEE1_NAME || animation == ATTACK_MELEE2_NAME;
}

void SilvanWarriorSkill0::PlaySkill() {
    // Spent at once, even if the sweep meets nobody.
    state->isReady = false;
    SkillKit::Show(sweepEffect, myUnit->Position());
    for (BaseUnit* unit : SkillKit::UnitsIn({myUnit->Position(), rangeDetectSkill})) {
        if (unit->IsDead()) continue;
        // Reckoned for each victim from the resistance he started with, so weakening it beforehand
        // takes nothing from the blow. With 40 damage, a share of 0.5 and a resistance of 60 it
        // makes 70, and 140 on a critical roll. Each victim has a roll of his own.
        const float damage =
            Number(Column::DAMAGE) + Share(Column::PERCENT_CONVERT_RESIST) * unit->maxResistance;
        myUnit->EventAttack(Roll(damage, AttackType::MELEE, unit));
    }
}

bool SilvanWarriorSkill1::IsArmedBy(std::string_view animation) const {
    return animation == ATTACK_RANGE1_NAME;
}

void SilvanWarriorSkill1::PlaySkill() {
    state->isReady = false;
    const auto& warrior = Troop<RangedSoldier>();
    BaseUnit* victim = warrior.rangeTarget.Get();
    // The target was there when the clip began but may have died since. The skill is spent all the
    // same and must be armed again.
    if (!victim || victim->IsDead()) return;
    // The critical roll is made as the arrow leaves, not when it lands, and the bullet carries the
    // finished damage. With 30 damage, a share of 0.4 and an armour of 50 it makes 50, or 100 when
    // doubled.
    const Hit hit = Roll(Number(Column::DAMAGE) + Share(Column::PERCENT_CONVERT_ARMOR) * victim->maxArmor,
                         AttackType::RANGED, victim);
    LaunchBullet(BulletIdConstants::SilvanWarriorSkillArrow,
                 {.damage = hit.damage,
                  .shooter = hit.attacker,
                  .from = warrior.ShootPoint(),
                  .target = victim,
                  .time = SilvanWarriorsSoldier::RANGED_BULLET_FLY_DURATION});
}
