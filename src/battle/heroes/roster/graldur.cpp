/*
 * Gives a hero four skills and, in skin 2, a sleigh for long ways. Move plays a transform clip
 * that leads into the riding clip, and FollowClip sets isInSleigh from whichever clip has started,
 * so the state follows the animation and not the order. Arrival and CancelSkill consult that state
 * to choose between the usual handling and climbing out. The skills read their numbers in
 * ReadLevel and work through cast events, hero events and timers, with their counters kept in the
 * skill objects between those steps.
 */
#include "battle/heroes/roster/graldur.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "engine/animation/puppet.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Graldur);
REGISTER_COMPONENT(GraldurSkill0);
REGISTER_COMPONENT(GraldurSkill1);
REGISTER_COMPONENT(GraldurSkill2);
REGISTER_COMPONENT(GraldurSkill3);

// ---- the sleigh ----

static constexpr std::string_view kSleighRide = Anim::GRALDUR_RUN_XMAS;

void Graldur::Describe(Type<Graldur>& t) {
    t.Base<BaseHero>();
    t.Field("goEffectXmas", &Graldur::_goEffectXmas);
}

void Graldur::OnWake() {
    BaseHero::OnWake();
    // The one place where isInSleigh gets its changes from; without this subscription he would
    // never count as riding.
    myAnimSkeleton->started += {this, &Graldur::FollowClip};
}

void Graldur::AskForClips(ClipNeeds& needs) const {
    BaseHero::AskForClips(needs);
    for (std::string_view clip : {TRANSFORM_START, kSleighRide, TRANSFORM_END}) needs.Clip(clip);
}

// Whatever ends the ride, a stun or his fall too, takes him out of the sleigh.
void Graldur::FollowClip(int track, std::string_view name) {
    // Clips on other tracks run beside the main one and say nothing about the sleigh.
    if (track != 0) return;
    // TRANSFORM_END is left out, so he counts as on foot from the moment he begins to climb out.
    // The snow shows during the ride alone, not while he gets in.
    isInSleigh = name == TRANSFORM_START || name == kSleighRide;
    _goEffectXmas->SetActive(name == kSleighRide);
}

std::string_view Graldur::ChooseClip(AnimationType type) {
    if (type != AnimationType::MOVE) return BaseHero::ChooseClip(type);
    // A new order given during the ride keeps the riding clip instead of the walking one.
    return isInSleigh ? kSleighRide : std::string_view(Form().moveAnimation);
}

bool Graldur::IsLongMove(Vec2 position) const {
    // The limit itself counts: a way of 3.5 is ridden, one of 3.4 is walked.
    return IsSpecialSkin() && Distance(Position(), position) >= DISTANCE_TRIGGER_CHANGE_STATUS_MOVE;
}

void Graldur::Move(Vec2 position, HeroMoveType type) {
    BaseHero::Move(position, type);
    // Played after the base has taken the order, so that the transform is the last clip asked for.
    // Ride follows as its callback.
    if (!isDead && isLongMove) PlayTransform(true, {this, &Graldur::Ride});
}

void Graldur::Ride() { PlayClip(kSleighRide, true); }

void Graldur::PlayTransform(bool startTransform, Action callback) {
    // With a callback no next clip is named, since the callback decides what follows; without one
    // the idle clip is queued.
    const std::string_view next = callback ? std::string_view() : ChooseClip(AnimationType::IDLE);
    animationModule->SetAnimation(startTransform ? TRANSFORM_START : TRANSFORM_END, false, next, 0,
                                  std::move(callback));
}

void Graldur::HandleOnMoveComplete(Vec2 position) {
    if (!isInSleigh) return BaseHero::HandleOnMoveComplete(position);
    // Nobody thumps the ground from a sleigh.
    if (skillModule->isSkillWaiting)
        return PlayTransform(false, {this, &Graldur::HandleOnMoveAnimationComplete});
    // With no skill waiting, the arrival is completed at once while the clip plays. With one
    // waiting, completion is the callback above, so it comes only after he has climbed out.
    PlayTransform(false);
    HandleOnMoveAnimationComplete();
}

void Graldur::CancelSkill() {
    // Worked out before the base call, because cancelling may change what it reads.
    const bool getsOut = skillModule->isSkillWaiting && isInSleigh;
    BaseHero::CancelSkill();
    if (getsOut) PlayTransform(false);
}

// ---- the thump ----

void GraldurSkill0::Describe(Type<GraldurSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("audioImpactClip", &GraldurSkill0::audioImpactClip);
}

void GraldurSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    _damage = Param(Column::DAMAGE);
    _armorPercent = Share(Column::ARMOR_PERCENT);
    _stunTime = Param(Column::STUN_TIME);
    _region = Param(Column::REGION);
    _damageBonus = Param(Column::DAMAGE_BONUS);
}

void GraldurSkill0::OnCastEvent() {
    // The count must start from zero for each thump. Slam fills it while the circle is open for
    // 0.2 s, and BuffHeroes reads it after 0.8 s, when it is final.
    _numberTargetDetect = 0;
    SkillKit::OpenCircle({.center = myHero->Position(), .radius = _region, .time = 0.2f},
                         {this, &GraldurSkill0::Slam});
    SoundManager::Instance().PlaySound(audioImpactClip);
    TimerService::Instance().Invoke(this, &GraldurSkill0::BuffHeroes, 0.8f);
}

void GraldurSkill0::Slam(BaseUnit* unit) {
    SkillKit::Stun(unit, _stunTime);
    // With _damage 50, maxArmor 200 and a share of 0.5 the hit is 150.
    unit->EventGetAttacked({_damage + myHero->maxArmor * _armorPercent, DamageType::PHYSICAL,
                            AttackType::MELEE, myHero.Get(), unit});
    // Counted whether or not the unit lives through the hit.
    ++_numberTargetDetect;
}

void GraldurSkill0::BuffHeroes() {
    // Centred on where he stands by now, which may not be where he thumped.
    SkillKit::OpenCircle(
        {.center = myHero->Position(), .radius = 50, .layer = LayerConstants::ALLY_ONLY, .time = 0.2f},
        {this, &GraldurSkill0::BuffHero});
}

void GraldurSkill0::BuffHero(BaseUnit* unit) {
    // A bonus of 3 and four units hit give 12. With nobody hit the gain is zero and no bird
    // appears.
    const float gain = _damageBonus * static_cast<float>(_numberTargetDetect);
    // The layer lets in allies of other kinds too; only heroes gain.
    if (!dynamic_cast<BaseHero*>(unit)) return;
    unit->AddDamage(gain, gain, gain, gain, false);
    if (gain > 0) SkillKit::Adorn(EffectIdConstants::GRALDUR_BIRD, unit);
}

// ---- the hug ----

void GraldurSkill1::Describe(Type<GraldurSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeDetectAlly", &GraldurSkill1::rangeDetectAlly);
}

void GraldurSkill1::ReadLevel() {
    armorPercent = Share(Column::ARMOR_PERCENT);
    duration = Param(Column::DURATION);
    shieldPoint = Param(Column::SHIELD_POINT);
    rangeDetectAlly->Object().SetActive(true);
    rangeDetectAlly->SetRange(Param(Column::REGION));
}

void GraldurSkill1::OnCastEvent() {
    // Worked out once and then kept: shieldPoint 100, armor 40 and a share of 0.5 give 120, and
    // later hugs use 120 again even if his armor has changed.
    if (shieldValue <= 0) shieldValue = shieldPoint + armorPercent * myHero->armor;
    Shield(myHero.Get());
    TimerService::Instance().Invoke(this, &GraldurSkill1::ShieldAllies, 0.2f);
}

void GraldurSkill1::ShieldAllies() {
    // Walks over a copy, as laying effects could change the list. Units that are gone or dead are
    // passed over, and so is he, who has his shield already.
    for (const LifeRef<BaseUnit>& ally : std::vector(rangeDetectAlly->listUnitDetect))
        if (ally && !ally->IsDead() && ally.Get() != myHero.Get()) Shield(ally.Get());
}

void GraldurSkill1::Shield(BaseUnit* unit) {
    // Old debuffs go first, for the immunity laid below is against new ones. It is given the same
    // duration as the shield.
    unit->RemoveAllEffectDebuff();
    Lay<GraldurShieldEffect>(EffectIdConstants::GRALDUR_BUFF_SHIELD, unit, [&](GraldurShieldEffect& shield) {
        shield.SetIdSkin(myHero->SkinId());
        shield.SetShield(shieldValue, duration, unit);
    });
    Lay(EffectIdConstants::IMMUNE_EFFECT, unit, duration);
}

// ---- slept well ----

void GraldurSkill2::ReadLevel() {
    healthBonus = Param(Column::HEALTH_BONUS);
    Listen(myHero->OnHeroRevive, &GraldurSkill2::HandleOnRevive);
}

void GraldurSkill2::HandleOnRevive(BaseHero* hero) {
    // The maximum grows before the health, so that the added health has room. Both grow by the
    // same amount, and the wound he gets up with is no larger.
    hero->maxHealth += healthBonus;
    hero->SetHealth(hero->health + healthBonus, 0);
}

// ---- enough now ----

void GraldurSkill3::Describe(Type<GraldurSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeDetectEnemy", &GraldurSkill3::rangeDetectEnemy);
}

void GraldurSkill3::ReadLevel() {
    damage = Param(Column::DAMAGE);
    stunChance = Share(Column::STUN_CHANCE);
    stunTime = Param(Column::STUN_TIME);
    stack = Param(Column::STACK);
    healthPercent = Share(Column::HEALTH_PERCENT);
    Listen(myHero->OnTakeDamage, &GraldurSkill3::HandleOnTakeDamage);
}

void GraldurSkill3::HandleOnTakeDamage(const Hit& hit) {
    // Hits that do no damage are not counted, nor are those that come while the skill is not
    // ready.
    if (IsReady && hit.damage > 0) ++hitsTaken;
}

bool GraldurSkill3::DecidesToCast() {
    // With a stack of 5, the fifth counted hit makes this true, provided the base agrees.
    return BaseSkillHero::DecidesToCast() && static_cast<float>(hitsTaken) >= stack;
}

void GraldurSkill3::OnCastBegin() {
    hitsTaken = 0;
    StartCooldown(myHero->GetDurationAnim(Animation()));  // hits meanwhile do not count
}

void GraldurSkill3::OnCastEvent() {
    // A copy again, because a blow can kill and so change the list under the loop.
    for (const LifeRef<BaseUnit>& enemy : std::vector(rangeDetectEnemy->listUnitDetect)) {
        if (!enemy || enemy->IsDead()) continue;
        myHero->EventAttack({damage + myHero->maxHealth * healthPercent, DamageType::PHYSICAL,
                             AttackType::MELEE, myHero.Get(), enemy.Get()});
        // Rolled for each enemy by itself: at 0.25 about one in four is stunned, not all or none.
        if (RandomUtils::RangeFloat(0, 1, battleDice) <= stunChance) SkillKit::Stun(enemy.Get(), stunTime);
    }
}
