/*
 * Runs one dragon's two cast skills and its passive burn. The soldier picks a skill: skill 0
 * starts from its own clip, while skill 1 first flies to the target. Skill 0 sends a
 * MarkingFireball to a point near the target. Skill 1 wounds units by area, reads the mark effect
 * on each victim to choose the damage type, and stops when another animation starts.
 */
#include "battle/soldiers/dragons/fire_dragon.h"

#include "battle/bullets/dragon_shots.h"
#include "battle/effects/skill_kit.h"
#include "data/names/columns.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(FireDragonSoldier);
REGISTER_COMPONENT(FireDragonSkill0);
REGISTER_COMPONENT(FireDragonSkill1);
REGISTER_COMPONENT(FireDragonSkillPassive);

// Skill 0 has precedence: skill 1 is tried only when the condition of skill 0 fails, and false
// means that neither was started.
bool FireDragonSoldier::StartSkill() {
    if (CheckSkillCondition(0)) {
        Face(rangeTarget->Position());
        PlayAttack(ChooseClip(AnimationType::SKILL1));
        return true;
    }
    return CheckSkillCondition(1) &&
           FlyToTarget(1, {2.5f, 1.12f}, SoundManager::Instance().dragon_fire_skill.at(0));
}

void FireDragonSoldier::OnCastBegin(float) {
    SkillKit::Show(EffectIdConstants::FIRE_DRAGON_YAWN_SIGN, Aim());
}

void FireDragonSkill0::Describe(Type<FireDragonSkill0>& t) {
    t.Base<DragonSkill>();
    t.Field("firePoint", &FireDragonSkill0::firePoint);
}

void FireDragonSkill0::PlaySkill() {
    auto& dragon = Troop<GrownDragon>();
    // This check stands before StartCooldown, so a cast that has lost its target does not begin
    // the cooldown.
    if (!dragon.rangeTarget) return;
    StartCooldown();
    auto* ball =
        BulletSpawner::Instance()->TakeBullet<MarkingFireball>(BulletIdConstants::BULLET_SKILL_0_FIRE_DRAGON);
    if (!ball) return;
    // REGION is the full width of the scatter, so half of it goes each way: 2 gives offsets from
    // -1 to 1 on each axis, a square around the target. The point is fixed before Face, so the
    // dragon, the sign and the ball all use the same one.
    const float stray = Number(Column::REGION) / 2;
    Vec2 aim = dragon.rangeTarget->Position();
    aim.x += RandomUtils::RangeFloat(-stray, stray, battleDice);
    aim.y += RandomUtils::RangeFloat(-stray, stray, battleDice);
    dragon.Face(aim);
    SkillKit::Show(EffectIdConstants::FIRE_DRAGON_BALL_SIGN, aim);
    ball->Object().SetWorldPosition(firePoint->WorldPosition());
    // Flat damage plus a part of the ranged maximum: 50 with a share of 0.4 and a maximum of 200
    // makes 130.
    ball->Init(Number(Column::DAMAGE) + Share("atk_percent_convert") * dragon.maxRangedDamage,
               DragonSoldier::RANGED_BULLET_FLY_DURATION, &dragon, aim, Number("duration_effect"),
               Number(Column::DURATION), Share("hp_per_convert_damage"), Number(Column::INTERVAL),
               static_cast<int>(Number(Column::STACK)));
}

void FireDragonSkill1::StartListening() {
    DragonAreaSkill::StartListening();
    Troop().animationStarted += {this, &FireDragonSkill1::HandleStartAnimation};
}

void FireDragonSkill1::StopListeningToSignals() {
    DragonAreaSkill::StopListeningToSignals();
    Troop().animationStarted -= {this, &FireDragonSkill1::HandleStartAnimation};
}

void FireDragonSkill1::HandleStartAnimation(std::string_view name) {
    // Soldier::SetAnimation signals every clip it is given, the skill's own trigger included, so
    // the name must be compared or the breath could end itself.
    if (rangeDetect->IsActive() && name != skillData->trigger) StopDealDamage();
}

void FireDragonSkill1::Wound(BaseUnit* unit) {
    // The mark changes the damage type, not the amount.
    const bool isMarked = unit->HasEffect(EffectIdConstants::FIRE_DRAGON_MARK_EFFECT);
    Strike(unit, Number(Column::DAMAGE) + Share("atk_percent_convert") * myUnit->maxRangedDamage,
           isMarked ? DamageType::DIRECT : DamageType::MAGIC);
}

void FireDragonSkillPassive::Afflict(BaseUnit* unit) {
    // The burn is measured by the victim's maximum health, not by what is left: a share of 0.05 of
    // 400 passes 20 to Burn.
    const auto fire = SkillKit::Burn(unit, Share("damage_burn_percent") * unit->maxHealth,
                                     Number("time_burn"), myUnit.Get());
    SkillKit::Adorn(EffectIdConstants::FIRE_DRAGON_FRIED_EGG, fire.Get());
}
