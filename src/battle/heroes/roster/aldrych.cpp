/*
 * Makes a hero whose long moves are jumps in timed stages, with four skills that lean on one
 * another. Aldrych::Move() picks walk or jump, the movement module carries it out, and timers lead
 * from one stage to the next, so whatever interrupts him must drop those timers first. The mug's
 * mark makes a fallen enemy certain to rise in the third skill, whose skeletons are pooled skill
 * objects with figures taken from the hero. A deadly hit goes through RefuseDeath() to the fourth
 * skill, which keeps him as a soul for a time, shortens the bell's wait and then knocks him out.
 */
#include "battle/heroes/roster/aldrych.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/skill_kit.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/loaders/hero_data_loader.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/physics/path_agent.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(AldrychMovementModule);
REGISTER_COMPONENT(Aldrych);
REGISTER_COMPONENT(AldrychSkill0);
REGISTER_COMPONENT(AldrychSkill1);
REGISTER_COMPONENT(AldrychSkill2);
REGISTER_COMPONENT(AldrychSkill3);
REGISTER_COMPONENT(AldrychMinion);
REGISTER_COMPONENT(AldrychRaisedSkeleton);

static constexpr int kHeirs = 3;  // of each who falls to the bell
// The text value and the limit in FireSecondVolley() share one constant, so they change together.
TEXT_VALUE(aldrych_heirs, kHeirs);

// No protection takes anything off a knock-out.
static void KnockOut(BaseUnit& unit, AttackType attack) {
    // Immortality is lifted before the blow, so that the blow does not meet it. There is no
    // attacker in the hit, so nobody is named as the one who dealt it.
    unit.SetImmortal(false);
    unit.EventGetAttacked({kKnockOutDamage, DamageType::KO, attack, nullptr, &unit});
}

// ---- his way ----

bool AldrychMovementModule::CheckCanMoveTeleport(Vec2 position) const {
    // A type that is already TELEPORT counts whatever the distance: Aldrych::Move() has chosen the
    // jump before the wait, and the module must come to the same answer after it. Otherwise the
    // distance must be greater than LimitMoveFast; lengths are compared squared, which spares a
    // root.
    return CheckCanMove() && (moveType == MoveType::TELEPORT ||
                              (position - myHero->Position()).SqrLength() > LimitMoveFast * LimitMoveFast);
}

void AldrychMovementModule::Move(Vec2 position, float moveSpeed, HeroMoveType type,
                                 Callback<Vec2> onComplete) {
    if (!CheckCanMoveTeleport(position))
        return BaseHeroMovementModule::Move(position, moveSpeed, type, std::move(onComplete));
    // The base class is passed by on a jump, so what the move needs is stored here by hand.
    onMoveComplete = std::move(onComplete);
    heroMoveType = type;
    SetMoveSpeed(moveSpeed);
    MoveTeleport(position);
}

// Nothing is moved yet: this sets the goal and the flag, and the next UpdateMove() does the step.
// The path agent is stopped first, so that it does not go on along an older path.
void AldrychMovementModule::MoveTeleport(Vec2 position) {
    moveType = MoveType::TELEPORT;
    agent->Stop();
    TurnTo(NextPoint = position);
    IsMoving = true;
}

void AldrychMovementModule::UpdateMove() {
    if (!IsMoving || moveType != MoveType::TELEPORT) return BaseHeroMovementModule::UpdateMove();
    // He is put in place before the move is reported complete, so whoever hears of it finds him at
    // the goal.
    myHero->SetPosition(NextPoint);
    MoveComplete(NextPoint);
}

// True already during the wait before he leaves, since Move() sets both the type and the state at
// once.
bool Aldrych::IsTeleporting() const {
    return myState == StateUnit::MOVE && movementModule->moveType == MoveType::TELEPORT;
}

void Aldrych::Move(Vec2 destination, HeroMoveType type) {
    if (isDead) return;
    auto& move = static_cast<AldrychMovementModule&>(*movementModule);
    heroMoveType = type;
    position = destination;
    // What is left of an earlier order goes first. Its timer would otherwise fire in the middle of
    // the new move and start or finish it too soon, and its callback would report an arrival that
    // did not happen.
    DropMoveStages();
    move.StopMoveIgnoreCallback();
    if (move.CheckCanMoveTeleport(destination)) {
        // Both ends are shown at once, while he still stands at the first. They share his present
        // facing, because he turns only when the jump itself is made.
        ShowTeleportEffect(Position(), true, isFacingRight);
        ShowTeleportEffect(destination, false, isFacingRight);
        move.moveType = MoveType::TELEPORT;
        canAttack = false;  // he would vanish in the middle of the fight
        PlayClip(longMoveStart, false);
        // A jump takes 0.9 seconds here, one movement update for the step, and 0.9 seconds more in
        // HandleAldrychMoveComplete(), about 1.8 in all.
        TimerService::Instance().Invoke(this, &Aldrych::HandleOnStartMoveAnimationComplete, _teleportTime);
    } else {
        move.moveType = MoveType::NORMAL;
        PlayMoveAnim();
        HandleOnStartMoveAnimationComplete();
    }
    SetState(StateUnit::MOVE);
    move.idleTime = 0;
}

void Aldrych::ShowTeleportEffect(Vec2 place, bool isFirst, bool facesRight) {
    const auto effect = SkillKit::Show(teleportEffect, place, 1.7f, 1, facesRight);
    if (effect && effect->myAnim) effect->myAnim->SetTrigger(isFirst ? INIT : HIDE);
}

// Called by the timer for a jump and directly for a walk, so it takes no arguments and reads the
// order that Move() stored.
void Aldrych::HandleOnStartMoveAnimationComplete() {
    movementModule->Move(position, moveSpeed, heroMoveType, {this, &Aldrych::HandleAldrychMoveComplete});
}

void Aldrych::HandleAldrychMoveComplete(Vec2) {
    constexpr float kSettle = 0.2f;
    // The type tells how he came: a jump has its own closing clip and a longer wait, 0.9 seconds
    // against 0.2 after a walk.
    const bool hasJumped = movementModule->moveType == MoveType::TELEPORT;
    hasJumped ? PlayClip(longMoveEnd, false, IDLE_NAME) : PlayIdleAnim();
    TimerService::Instance().Invoke(this, &Aldrych::HandleOnAldrychMoveAnimationComplete,
                                    hasJumped ? _teleportTime : kSettle);
}

void Aldrych::HandleOnAldrychMoveAnimationComplete() {
    movementModule->isMoveWaiting = false;
    // The waiting flag is taken last in the condition, so it is cleared only when the skill is not
    // held and he has arrived at the very point of the skill. Otherwise the order keeps waiting.
    if (!isSkillHeld && movementModule->NextPoint == skillModule->NextPoint &&
        std::exchange(skillModule->isSkillWaiting, false))
        SelectSkillHero();
    HandleOnMoveAnimationComplete();
}

void Aldrych::DropMoveStages() {
    TimerService::Instance().CancelInvoke(this, &Aldrych::HandleOnStartMoveAnimationComplete);
    TimerService::Instance().CancelInvoke(this, &Aldrych::HandleOnAldrychMoveAnimationComplete);
}

// With the type back to NORMAL he no longer counts as teleporting, and the next order is judged by
// its distance again.
void Aldrych::GiveUpMove() {
    DropMoveStages();
    movementModule->moveType = MoveType::NORMAL;
}

void Aldrych::SetStun(float time) {
    // The jump is dropped before the stun begins, or its timer could still fire while he is
    // stunned.
    GiveUpMove();
    BaseHero::SetStun(time);
}

// ---- orders ----

void Aldrych::OrderSkill(Vec2 point, BaseUnit* unit) {
    BaseHeroSkillModule& skills = *skillModule;
    // An order is put off only during a jump, and only if it could be cast now and reaches the
    // point; the rest goes the usual way.
    if (!IsTeleporting() || !skills.canCast || !CheckCanUseSkill() || !skills.ReachesWithSkill(point))
        return BaseHero::OrderSkill(point, unit);
    // The point is kept for HandleOnAldrychMoveAnimationComplete(), which compares it with the
    // place of arrival. The unit is not kept.
    skills.NextPoint = point;
    skills.isSkillWaiting = true;
    canAttack = isSkillHeld = false;
}

void Aldrych::CastOrdered(Vec2 point, const std::vector<BaseUnit*>& targets) {
    if (isDead) return;
    // A cast takes the place of a jump under way: without this the pending stage would carry on
    // during the cast.
    GiveUpMove();
    OnCancelCombat();
    BaseHero::CastOrdered(point, targets);
}

void Aldrych::CancelSkill() {
    // A move with a skill waiting on it is given up together with the skill. The flag is read
    // before the base class has its turn.
    if (skillModule->isSkillWaiting) GiveUpMove();
    BaseHero::CancelSkill();
    if (myState == StateUnit::IDLE) PlayIdleAnim();
}

void Aldrych::CancelSelectSkillHero() {
    skillModule->isSkillWaiting = isSkillHeld = false;
    // Letting go of the choice resets the fight only if he is neither moving nor casting, so that
    // neither is broken off.
    if (!isDead && myState != StateUnit::MOVE && myState != StateUnit::SKILL) OnCancelCombat();
}

// ---- fight, fall and return ----

void Aldrych::Describe(Type<Aldrych>& t) {
    t.Base<BaseHero>();
    t.Field("attackEffect", &Aldrych::attackEffect);
    t.Field("teleportEffect", &Aldrych::teleportEffect);
}

void Aldrych::InitHero(bool isFirst) {
    BaseHero::InitHero(isFirst);
    // Undoes what a spell as a soul leaves behind: the flag by which every bell shortens its own
    // wait, and the ghost skin from RefuseDeath().
    IsSkillImmortal = false;
    myAnimSkeleton->SetSkin(heroSkinComponent->SkinNameCurrent());
}

void Aldrych::Init() {
    BaseHero::Init();
    InitSkill();
}

void Aldrych::Die() {
    // The stages do not ask whether he is dead, so their timers must be gone before he falls.
    GiveUpMove();
    BaseHero::Die();
}

// He throws at those who stand before him too.
std::string_view Aldrych::ChooseClip(AnimationType type) {
    return type == AnimationType::MELEE_ATTACK ? ATTACK_RANGE1_NAME : BaseHero::ChooseClip(type);
}

void Aldrych::Attack() {
    BaseHero::Attack();
    if (target) SkillKit::Show(attackEffect, target->EffectPoint());
}

// A stun makes no blow worse for him, and his attacker hears also of one that took nothing.
void Aldrych::HandleOnTakeDamage(const Hit& hit) {
    if (isDead) return;
    const float before = health;
    // The bonus is set to 0 for the length of the base call and put back after it; a value written
    // to it during the call is lost.
    const float stunBonus = std::exchange(extraWhileStunned, 0);
    BaseHero::HandleOnTakeDamage(hit);
    extraWhileStunned = stunBonus;
    // With 200 health before and after a hit of 50, the attacker hears of a hit of 0.
    if (health == before && hit.attacker) hit.attacker->EventDealDamage(hit.With(0));
}

bool Aldrych::RefuseDeath(const Hit&) {
    // The skill does the saving and health gives the answer: AldrychSkill3::OnCastBegin() sets it
    // to 1 if it accepts the cast. If it declines, health stays at 0 or below and the death goes
    // on.
    BaseSkillHero& encore = *skillModule->GetSkill(3);
    if (!encore.IsReady) return false;
    myAnimSkeleton->SetSkin("skin_ghost");
    encore.CastByItself();
    // A cast or a jump under way is left to run on.
    if (myState != StateUnit::SKILL && !IsTeleporting()) OnCancelCombat();
    return health > 0;
}

void Aldrych::ShortenBellCooldown() {
    BaseSkillHero& bell = *skillModule->OrderedSkill();
    // With a cooldown of 20 and CooldownImmortal of 3, 17 seconds are taken off. A bell with a
    // level below 0 is left alone.
    if (bell.Level >= 0) bell.ShortenCooldown(bell.cooldown(), bell.cooldown() - CooldownImmortal);
}

// ---- the bell ----

void AldrychSkill0::Describe(Type<AldrychSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("explodeEffects", &AldrychSkill0::explodeEffects);
    t.Field("warningEffect", &AldrychSkill0::warningEffect);
    t.Field("boneBullet", &AldrychSkill0::boneBullet);
    t.Field("tollSound", &AldrychSkill0::tollSound);
}

void AldrychSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    region = Param(Column::REGION);
    damage = Param(Column::DAMAGE);
    maxAttackPercent = Share(Column::MAX_ATK_PERCENT);
    secondRange = Param(Column::range_second);
    secondDamagePercent = Share(Column::damage_second_per);
}

void AldrychSkill0::OnCastBegin() {
    auto& hero = static_cast<Aldrych&>(*myHero);
    hero.RestartAttackWait(hero.GetDurationAnim(Animation()));
    // Emptied before the circle opens, since Choose() fills it again as the circle reports units.
    targets.clear();
    SkillKit::OpenCircle({.center = SkillPosition, .radius = region, .time = 0.2f},
                         {this, &AldrychSkill0::Choose});
    SkillKit::Show(warningEffect, SkillPosition, 1, region);
    Start(TollThenStrike());
    // As a soul he shortens the wait after every bell, not just once when he falls.
    if (hero.IsSkillImmortal) hero.ShortenBellCooldown();
}

// A soul may ring again before the last bell has tolled, so each toll keeps its own victims.
Routine AldrychSkill0::TollThenStrike() {
    constexpr float kShown = 0.8f, kToll = 2;
    co_await Seconds(kShown);
    // At 0.8 seconds the circle, open for 0.2, has long reported its units. The copy lets the next
    // cast empty the shared list without harm to this toll, which strikes 1.2 seconds later.
    const Victims victims = targets;
    ShowTolls(victims);
    co_await Seconds(kToll - kShown);
    StrikeBell(victims);
}

void AldrychSkill0::ShowTolls(const Victims& victims) {
    for (const auto& unit : victims)
        if (unit) SkillKit::Show(myHero->BySkin(explodeEffects), unit->Position(), 3, 1, true);
}

void AldrychSkill0::StrikeBell(const Victims& victims) {
    // A bell that caught nobody stays silent.
    if (!victims.empty()) SoundManager::Instance().PlaySound(tollSound);
    for (const auto& unit : victims) {
        if (!unit) continue;
        // Taken before the hit, because the unit may be gone after it and the bones start from
        // this place.
        const Vec2 place = unit->Position();
        // With damage 100, maxRangedDamage 80 and a share of 0.5 this gives 140. It is read at the
        // strike, so changes to his damage since the cast count. The result is a member because
        // the bones take their part of it later.
        totalDamage = damage + myHero->maxRangedDamage * maxAttackPercent;
        unit->EventGetAttacked({totalDamage, DamageType::MAGIC, AttackType::AOE, myHero.Get(), unit.Get()});
        // A victim whose reference has become empty counts as fallen.
        if (!unit || unit->IsDead()) Start(FireSecondVolley(place));
    }
}

Routine AldrychSkill0::FireSecondVolley(Vec2 place) {
    // The step lets StrikeBell() get through its victims before the new circle opens.
    co_await NextStep();
    // The place is captured by value, since the circle goes on reporting after this routine has
    // ended.
    const Callback<BaseUnit*> fling(this, "bone", [this, place](BaseUnit* unit) {
        LaunchBullet(boneBullet, {.damage = std::max(totalDamage * secondDamagePercent, 0.0f),
                                  .shooter = myHero.Get(),
                                  .from = place,
                                  .target = unit,
                                  .time = 0.4f,
                                  .stay = 0.1f});
    });
    SkillKit::OpenCircle({.center = place, .radius = secondRange, .time = 0.2f, .limit = kHeirs}, fling);
}

// ---- the mug ----

void AldrychSkill1::Describe(Type<AldrychSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("wardEffects", &AldrychSkill1::wardEffects);
    t.Field("markEffect", &AldrychSkill1::markEffect);
}

void AldrychSkill1::ReadLevel() {
    range = Param(Column::RANGE);
    time = Param(Column::TIME);
    damage = Param(Column::DAMAGE);
    hpPercent = Share(Column::hp_per);
    attackPercent = Share(Column::atk_per);
}

void AldrychSkill1::OnCastEvent() {
    SkillKit::Show(myHero->BySkin(wardEffects), SkillPosition, 2);
    SkillKit::OpenCircle({.center = SkillPosition, .radius = range, .time = 0.2f},
                         {this, &AldrychSkill1::Mark});
}

void AldrychSkill1::Mark(BaseUnit* unit) {
    BaseHero& hero = *myHero;
    // The circle reports for 0.2 seconds, and he may fall in that time.
    if (hero.isDead) return;
    Lay(markEffect, unit, time);
    // With damage 50, maxHealth 1000 and a share of 0.05 the hit is 100. It comes before the mark,
    // so the mark of this cast has no part in it.
    unit->EventGetAttacked(
        {damage + hero.maxHealth * hpPercent, DamageType::MAGIC, AttackType::AOE, &hero, unit});
    Lay<AldrychMark>(EffectIdConstants::ALDRYCH_MARK, unit,
                     [&](AldrychMark& mark) { mark.InitMark(&hero, unit, attackPercent, time); });
}

// ---- the night shift ----

void AldrychSkill2::Describe(Type<AldrychSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("minionSkill", &AldrychSkill2::minionSkill);
    t.Field("appearEffects", &AldrychSkill2::appearEffects);
    t.Field("range", &AldrychSkill2::_range);
}

void AldrychSkill2::ReadLevel() {
    summonPercent = Share(Column::summon_per);
    convertPercent = Share(Column::convert_per);
    Listen(_range->UnitInRange, &AldrychSkill2::ListenToEnemy);
    Listen(_range->UnitOutRange, &AldrychSkill2::StopListeningToEnemy);
}

void AldrychSkill2::ListenToEnemy(BaseUnit* unit) {
    // Enemies who come near while he would not cast are not followed at all.
    if (!DecidesToCast()) return;
    Listen(unit->OnGetKilled, &AldrychSkill2::HandleOnDead);
    Listen(unit->OnEffectRemoved, &AldrychSkill2::HandleEffectRemoved);
}

void AldrychSkill2::StopListeningToEnemy(BaseUnit* unit) {
    unit->OnGetKilled -= {this, &AldrychSkill2::HandleOnDead};
    unit->OnEffectRemoved -= {this, &AldrychSkill2::HandleEffectRemoved};
}

void AldrychSkill2::HandleEffectRemoved(BaseUnit* unit, DynamicEffect* effect) {
    // A mark that leaves a living unit, for instance when it runs out, is ignored. One slot is
    // enough for a death, as HandleOnDead() compares it with the unit that fell.
    if (unit->IsDead() && effect->id == EffectIdConstants::AldrychMarkEffect) fellMarked = unit;
}

void AldrychSkill2::HandleOnDead(const Hit& hit) {
    BaseUnit* unit = hit.target;
    if (!DecidesToCast() || myHero->isDead || !unit || !unit->IsDead()) return;
    // The chance is asked first, marked or not; a mark, remembered or still on the unit, makes up
    // for a failed roll.
    if (RandomUtils::RollChance(summonPercent, battleDice) || fellMarked == unit ||
        unit->HasEffect(EffectIdConstants::AldrychMarkEffect))
        SummonSkeleton(unit->Position());
}

void AldrychSkill2::SummonSkeleton(Vec2 place) {
    auto* minion = dynamic_cast<AldrychRaisedSkeleton*>(SkillHeroSpawner::Instance()->TakeSkill(minionSkill));
    if (!minion) return;
    const BaseHero& hero = *myHero;
    // A copy of the loader's row, so the hero's figures do not get into the shared one.
    BaseUnitData minionData = HeroDataLoader::AldrychSkeleton;
    minionData.health = hero.maxHealth;
    minionData.minDamage = hero.minDamageInit, minionData.maxDamage = hero.maxDamageInit;
    minionData.armor = hero.maxArmor, minionData.resistance = hero.maxResistance;
    minion->SetDataAllLevel(skillData, Level);
    // Init() reads the hero, so he must be set before it.
    minion->myHero = myHero;
    // The skeleton loses what is not converted: with convertPercent 0.3 the lost part is 0.7, and
    // 1000 health becomes 300.
    minion->LoadStats(minionData, place, 1 - convertPercent);
    minion->Init();
    SkillKit::Show(hero.BySkin(appearEffects), place, 2);
}

std::string AldrychMinion::MyName() const {
    return LocalizeUtils::GetText(LocalizeKey::SKELETON_WARRIOR_NAME);
}

// The pooled object is the carrier above the soldier, so that is what goes back. The soldier must
// sit below one.
void AldrychMinion::ReturnToPool() { Object().GetInParents<AldrychRaisedSkeleton>()->Push(); }

void AldrychRaisedSkeleton::Describe(Type<AldrychRaisedSkeleton>& t) {
    t.Base<BaseSkillHero>();
    t.Field("skeleton", &AldrychRaisedSkeleton::skeleton);
    t.Field("appearClip", &AldrychRaisedSkeleton::appearClip);
}

void AldrychRaisedSkeleton::LoadStats(const BaseUnitData& row, Vec2 place, float valueConvert) {
    constexpr int kSkeletonId = -107;
    BaseUnitData own = row;
    own.id = kSkeletonId;
    // Ranged damage, which SummonSkeleton() leaves at the loader's figures, is cut by the same
    // part as the rest.
    for (float* stat : {&own.health, &own.minDamage, &own.maxDamage, &own.minRangedDamage,
                        &own.maxRangedDamage, &own.armor, &own.resistance})
        *stat -= *stat * valueConvert;
    skeleton->LoadStats(&own);
    // Init() starts the skeleton at the carrier's position, so the carrier has to be placed first.
    Object().SetWorldPosition(place);
    skeleton->SetPosition(place);
}

void AldrychRaisedSkeleton::Init() {
    Object().SetActive(true);
    skeleton->Init(nullptr, Object().WorldPosition(), -1);
    // Copied once; a later change in the hero does not reach skeletons already raised.
    skeleton->isHunting = myHero->isHunting;
    SoundManager::Instance().PlaySound(appearClip);
}

void AldrychRaisedSkeleton::Stop() {
    skeleton->RemoveAllEffect();
    KnockOut(*skeleton, AttackType::DAMAGE_OVER_TIME);
    // Push() hides the carrier and the skeleton with it, so it waits a second after the knock-out.
    TimerService::Instance().Invoke(this, &AldrychRaisedSkeleton::Push, 1);
}

void AldrychRaisedSkeleton::Push() {
    skeleton->Object().EndLives();
    Hide();
}

// ---- the encore ----

void AldrychSkill3::Describe(Type<AldrychSkill3>& t) {
    t.Base<BaseSkillHero>();
    t.Field("soulEffect", &AldrychSkill3::soulEffect);
}

void AldrychSkill3::ReadLevel() {
    soulTime = Param(Column::soul_time);
    // Kept on the hero, because ShortenBellCooldown() needs it for another skill.
    Owner().CooldownImmortal = Param(Column::skill_active_time);
}

void AldrychSkill3::Init() {
    // An expiry left over from an earlier life would knock him out in the new one.
    Stop(std::exchange(expiry, 0));
    readyImmortal = true;
}

void AldrychSkill3::OnCastBegin() {
    Aldrych& hero = Owner();
    if (!std::exchange(readyImmortal, false) || hero.health > 0) return;
    // This 1 is what makes RefuseDeath() answer that he lives.
    hero.SetHealth(1, 0);
    hero.SetImmortal(soulTime);
    hero.IsSkillImmortal = true;
    hero.ShortenBellCooldown();
    hero.PlaySkillSound(3);
    Lay(soulEffect, &hero, soulTime);
    expiry = Start(IEExpire());
}

Routine AldrychSkill3::IEExpire() {
    // The extra 0.1 seconds let the immortality run out first.
    co_await Seconds(soulTime + 0.1f);
    // readyImmortal is still false here, so the cast that RefuseDeath() may try does nothing and
    // this death stands. It is set again a second later.
    KnockOut(*myHero, AttackType::OTHER);
    Owner().SetSoul(false);
    co_await Seconds(1);
    readyImmortal = true;
}
