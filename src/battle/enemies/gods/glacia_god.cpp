/*
 * Gives the ice goddess her bullets, two harmful casts, a protective coat and a passive freeze. In
 * the casts PlaySkill prepares and holds her, and OnHit then lands the effect. The blizzard lasts
 * beyond its hit: OnHit fills _victims, the range circle's events chill newcomers and strike out
 * those who leave, and a timer calls Fade to freeze the rest. The burst keeps a wind-up flag that
 * Step watches for a stun, and the passive keeps a running count of hits.
 */
#include "battle/enemies/gods/glacia_god.h"

#include "battle/effects/cleansing_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(GlaciaGod);
REGISTER_COMPONENT(GlaciaGodSkill0);
REGISTER_COMPONENT(GlaciaGodSkill1);
REGISTER_COMPONENT(GlaciaGodSkill2);
REGISTER_COMPONENT(GlaciaGodSkill3);

void GlaciaGod::Describe(Type<GlaciaGod>& t) {
    t.Base<BaseRangedGod>();
    t.Field("myBullet", &GlaciaGod::myBullet);
}

std::string_view GlaciaGod::ChooseClip(AnimationType type) {
    const std::string_view name = BaseRangedGod::ChooseClip(type);
    // The base picks the clip, and the bullet has to match it: the first ranged clip takes
    // myBullet[0], any other clip takes myBullet[1]. at() throws when the entry is absent, so the
    // list needs both.
    if (type == AnimationType::MELEE_ATTACK || type == AnimationType::RANGE_ATTACK)
        bullet = myBullet.at(name == clipNames.NameRangeAttack(0) ? 0 : 1);
    return name;
}

// ---- the blizzard ----

void GlaciaGodSkill0::Describe(Type<GlaciaGodSkill0>& t) {
    t.Base<GodSkill>();
    t.Field("rangeCircle", &GlaciaGodSkill0::rangeCircle);
    t.Field("groundEffect", &GlaciaGodSkill0::groundEffect);
    t.Field("chillEffect", &GlaciaGodSkill0::chillEffect);
    t.Field("endEffect", &GlaciaGodSkill0::endEffect);
}

void GlaciaGodSkill0::OnWake() {
    GodSkill::OnWake();
    rangeCircle->UnitInRange += {this, &GlaciaGodSkill0::HandleInRange};
    rangeCircle->UnitOutRange += {this, &GlaciaGodSkill0::HandleOutRange};
}

float GlaciaGodSkill0::Reach() const { return rangeCircle->GetRange(); }

void GlaciaGodSkill0::PlaySkill() {
    // Names from an earlier cast must be gone before this one. The circle stays on the ally layer
    // from here until Fade puts it back.
    _victims.clear();
    rangeCircle->Object().layer = LayerConstants::ALLY_ONLY;
    GodSkill::PlaySkill();
    HoldCaster(GetDurationSkill());
}

void GlaciaGodSkill0::OnHit() {
    CameraController::Instance()->Shake();
    _isActiveSkill = true;
    SkillKit::Show(groundEffect, enemy->Position(), blizzardTime, Reach());
    TimerService::Instance().Invoke(this, &GlaciaGodSkill0::Fade, blizzardTime);
    _victims = rangeCircle->listUnitDetect;
    // The loop runs over a copy, because damage may make a unit leave the circle, and
    // HandleOutRange would then erase from _victims in the middle of the loop.
    for (const LifeRef<BaseUnit>& unit : std::vector(_victims)) HandleSlowAndDealDamage(unit.Get());
}

void GlaciaGodSkill0::HandleInRange(BaseUnit* unit) {
    // Before the hit nothing happens here, as OnHit takes in everybody already inside. Latecomers
    // are chilled but not added to _victims, so they escape the final freeze, as does one who
    // steps out and returns.
    if (_isActiveSkill) HandleSlowAndDealDamage(unit);
}

void GlaciaGodSkill0::HandleOutRange(BaseUnit* unit) {
    std::erase_if(_victims, [unit](const auto& victim) { return victim == unit; });
}

void GlaciaGodSkill0::HandleSlowAndDealDamage(BaseUnit* unit) {
    if (!unit || !unit->IsValidTarget()) return;
    const SkillKit::PoisonOptions chill{EffectIdConstants::CHILL, slowness, slowness, DamageType::MAGIC};
    // The chill is asked for the full blizzardTime from the moment of entry: with 5 seconds, one
    // who enters at second 4 still gets 5.
    SkillKit::Adorn(chillEffect, SkillKit::Poison(unit, damage, blizzardTime, enemy.Get(), chill).Get());
}

void GlaciaGodSkill0::Fade() {
    // The flag falls first, so that whoever enters from now on is left alone.
    _isActiveSkill = false;
    if (BaseEffect* end = SkillKit::Show(endEffect, enemy->Position()).Get()) end->SetSize(Reach());
    // The member is emptied before the freezing starts, so a range event raised meanwhile cannot
    // disturb this loop.
    for (const LifeRef<BaseUnit>& unit : std::exchange(_victims, {}))
        if (unit && unit->IsValidTarget()) SkillKit::Freeze(unit.Get(), iceTime);
    rangeCircle->Object().layer = LayerConstants::DEFAULT;
}

// ---- the burst ----

void GlaciaGodSkill1::Describe(Type<GlaciaGodSkill1>& t) {
    t.Base<GodSkill>();
    t.Field("radius", &GlaciaGodSkill1::radius);
}

void GlaciaGodSkill1::PlaySkill() {
    GodSkill::PlaySkill();
    _isActive = true;
    HoldCaster(GetDurationSkill());
}

void GlaciaGodSkill1::Step() {
    GodSkill::Step();
    // A stun during the wind-up ends the hold at once. OnHit clears the flag too, so a stun after
    // the burst changes nothing here.
    if (!_isActive || !enemy->isStunned) return;
    _isActive = false;
    HoldCaster(0);
}

void GlaciaGodSkill1::OnHit() {
    _isActive = false;
    CameraController::Instance()->Shake();
    // The larger of her two initial attack maxima counts: damage 100, attackPart 0.5 and maxima of
    // 80 and 120 give 100 + 0.5 * 120 = 160.
    const float harm = damage + attackPart * std::max(enemy->maxDamageInit, enemy->maxRangedDamageInit);
    for (BaseUnit* unit : SkillKit::UnitsIn({enemy->Position(), radius, LayerConstants::ALLY_AND_TOWER})) {
        // Towers skip both the target test and the strike, and go straight to the freeze.
        if (!dynamic_cast<BaseTower*>(unit)) {
            if (!unit->IsValidTarget()) continue;
            Strike(unit, harm, DamageType::MAGIC, AttackType::DAMAGE_BONUS);
        }
        SkillKit::Freeze(unit, iceTime);
    }
}

// ---- the coat ----

void GlaciaGodSkill2::Step() {
    GodSkill::Step();
    if (isReady && (enemy->isStunned || enemy->isSilent)) PlaySkill();
}

void GlaciaGodSkill2::PlaySkill() {
    // The same span serves the hold and the timer that clears isHeld: a cast of 2 seconds keeps
    // her for 3.
    const float hold = GetDurationSkill() + 1;
    Caster().isHeld = true;
    HoldCaster(hold);
    TimerService::Instance().Invoke(this, &GlaciaGodSkill2::LetGo, hold);
    // Debuffs go before the base starts the cast, so the stun or silence that triggered it is
    // lifted first.
    ShakeOffDebuffs();
    GodSkill::PlaySkill();
}

void GlaciaGodSkill2::ShakeOffDebuffs() {
    enemy->RemoveAllEffectDebuff();
    Lay<AntiDebuffEffect>(EffectIdConstants::IMMUNE_EFFECT, enemy.Get(), coatTime);
    SkillKit::Protect(enemy.Get(), protection, coatTime, DamageType::MAGIC);
}

void GlaciaGodSkill2::ShowArmorEffect() {
    Lay(EffectIdConstants::GLACIA_ARMOR_EFFECT, enemy.Get(), coatTime);
}

GlaciaGodSkill3::GlaciaGodSkill3()
    : GodPassiveSkill({EFFECT_TYPE::BLEED, EFFECT_TYPE::POISON, EFFECT_TYPE::SLOW, EFFECT_TYPE::IGNITE,
                       EFFECT_TYPE::FROZEN, EFFECT_TYPE::SIGNS_OF_EXPLOSION}) {}

void GlaciaGodSkill3::HandleDealDamage(BaseUnit* victim) {
    // With shotsToIce at 4, three hits just count, and the fourth resets the count and freezes its
    // victim.
    if (++_currStack < shotsToIce) return;
    _currStack = 0;
    SkillKit::Freeze(victim, iceTime);
    SkillKit::Show(signEffect, victim->Position());
}
