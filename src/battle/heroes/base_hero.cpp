/*
 * Drives a hero through a battle as a state machine over his attack, movement, skill, animation,
 * sound and data modules. OnWake joins their events, InitHero loads his numbers on the first
 * entry, and Init gives him a fresh start. UpdateManually then moves him each step and acts by
 * myState: a fight is sought, approached and, once he is in place, turned into a blow, a shot or a
 * skill. The player's orders come in through SendTo and OrderSkill, and wait in flags while he
 * cannot obey. OnCancelCombat is the common way back to IDLE, so a caller that wants another state
 * sets it afterwards.
 */
#include "battle/heroes/base_hero.h"

#include "battle/bullets/base_bullet.h"
#include "battle/effects/base_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_state.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/records/heroes.h"
#include "data/text/localize_utils.h"
#include "engine/animation/puppet.h"
#include "engine/physics/ground.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(BaseHero);

namespace {
constexpr float kPatience = 1;        // idle seconds before he walks back to where he rests
constexpr float kFirstHeal = 2;       // of a rest; then each second
constexpr float kSkillAtRest = 0.5f;  // seconds before he casts without an enemy
constexpr float kReach = 5;           // an opponent further away has got lost
constexpr float kLongestStun = 10;
}  // namespace

void BaseHero::Describe(Type<BaseHero>& t) {
    t.Base<BaseUnit>();
    t.Field("healthBar", &BaseHero::healthBar);
    t.Field("aura", &BaseHero::aura);
    t.Field("graveGo", &BaseHero::graveGo);
    t.Field("flipGo", &BaseHero::flipGo);
    t.Field("imageStack", &BaseHero::imageStack);
    t.Field("selectedColor", &BaseHero::selectedColor);
    t.Field("rebornEffect", &BaseHero::rebornEffect);
    t.Field("castsAtRest", &BaseHero::castsAtRest);
    t.Field("skeletonAnimationFx", &BaseHero::skeletonAnimationFx);
    t.Field("fxAnimations", &BaseHero::fxAnimations);
    t.Field("shotBullets", &BaseHero::shotBullets);
    t.Field("firePoint", &BaseHero::firePoint);
    t.Field("shotTime", &BaseHero::shotTime);
    t.Field("shotSpeed", &BaseHero::shotSpeed);
    t.Field("limitMoveFast", &BaseHero::limitMoveFast);
    t.Field("isLongMoveFast", &BaseHero::isLongMoveFast);
    t.Field("longMoveStart", &BaseHero::longMoveStart);
    t.Field("longMoveWay", &BaseHero::longMoveWay);
    t.Field("longMoveEnd", &BaseHero::longMoveEnd);
}

std::string BaseHero::MyName() const { return LocalizeUtils::GetHeroName(id); }
std::string BaseHero::GetUnitTagKey() const {
    return std::string(LocalizeKey::HERO_TAG) + std::to_string(id);
}

// ---- into the battle ----

void BaseHero::OnWake() {
    // A module that is already set is kept; an empty one is looked up on his own object.
    auto find = [this]<class T>(Ref<T>& module) {
        if (!module) module = Get<T>();
    };
    find(soundModule), find(animationModule), find(dataModule), find(attackModule), find(heroSkinComponent);
    find(movementModule), find(skillModule);
    // The usual ones, unless his template has a kind of its own.
    if (!movementModule) movementModule = &Object().Add<BaseHeroMovementModule>();
    if (!skillModule) skillModule = &Object().Add<BaseHeroSkillModule>();
    if (!myAnimSkeleton) myAnimSkeleton = Object().GetInChildren<Puppet>(true);
    BaseUnit::OnWake();
    SetFacingRight(true);  // figures are drawn facing right, where enemies come from
    OnTakeDamage += {this, &BaseHero::HandleOnTakeDamageSound};
    attackModule->strikingCircle->UnitInRange += {this, &BaseHero::OnEnemyInStrikingRange};
    attackModule->strikingCircle->UnitOutRange += {this, &BaseHero::OnEnemyOutOfStrikingRange};
    // A hero may lack a shooting circle, so it is checked wherever it is used here. The striking
    // circle is required.
    if (RangeCircle* far = attackModule->shootingCircle.Get()) {
        far->UnitInRange += {this, &BaseHero::OnEnemyInRange};
        far->UnitOutRange += {this, &BaseHero::OnEnemyOutRange};
    }
    animationModule->OnTriggerEvent += {this, &BaseHero::HandleOnTriggerEvent};
    myAnimSkeleton->started += {this, &BaseHero::HandleAnimationStarted};
    InitSkin();
    KeepFirstForm();
}

void BaseHero::OnEnable() { UpdateManager::Instance().Register(this); }

void BaseHero::OnDisable() {
    BaseUnit::OnDisable();
    UpdateManager::Instance().Unregister(this);
    // The handler is taken off all three events, or they would go on calling a hero who is
    // switched off.
    for (auto* event : {&EventManager::NewHeroSpawned, &EventManager::HeroKilled, &EventManager::HeroRevived})
        *event -= {this, &BaseHero::HandleUpgradePurpleHeroChange};
}

// A later entry skips the loading and goes straight to Init, so the numbers and skills loaded the
// first time stay in use.
void BaseHero::InitHero(bool isFirst) {
    if (isFirst) {
        LoadData();
        RefreshButtons();
    }
    Init();
    OnHeroInit();
}

// The order matters: the ranges and animation speeds below are derived from numbers that the data
// and skill modules have to fill in first.
void BaseHero::LoadData() {
    dataModule->LoadBaseData(*this);
    skillModule->LoadSkill();
    dataModule->LoadSkillData(*this);
    if (attackModule->shootingCircle) attackModule->shootingCircle->SetRange(maxAttackRange);
    // The walking clip is sped up as much as the hero himself: a recorded speed of 2 and a
    // maxMoveSpeed of 3 give 1.5. A record without a speed is skipped, which also avoids a
    // division by zero.
    if (const BaseHeroData* record = dataModule->baseHeroData; record && record->moveSpeed > 0)
        MoveAnimationSpeed = maxMoveSpeed / record->moveSpeed;
    UpdateAttackAnimationSpeed();
    RegisterEventUpgradePurple();
}

void BaseHero::RefreshButtons() {
    HeroButton* button = movementModule->btnHeroUI.Get();
    if (!button) return;
    button->Init();
    if (SkillButton* skill = skillModule->btnSkillUI.Get()) {
        const BaseSkillHero* first = skillModule->OrderedSkill();
        skill->SetShown(first && first->IsReady);
    }
}

void BaseHero::Init() {
    BaseUnit::Init();
    damageIncrease = 0;  // it went with the old numbers
    target = shotTarget = nullptr;
    hasFallen = isLongMove = isSkillHeld = isSkillAtRestComing = false;
    SetPosition(Position());
    BaseHeroMovementModule& move = *movementModule;
    move.StopMoveIgnoreCallback();
    // Both goals become the place where he stands, or he would set off for a point from before
    // this start.
    move.NextPoint = move.RallyPoint = Position();
    move.idleTime = 0;
    move.mayMoveBack = move.CanControl = move.canMove = true;
    move.isMoveWaiting = false;
    move.LimitMoveFast = limitMoveFast;
    move.SetDirection({isFacingRight ? 1.0f : -1.0f, 0});
    SetState(StateUnit::IDLE);
    BaseHeroAttackModule& attack = *attackModule;
    attack.ReadyToAttack = attack.maySeekFight = attack.canAttack = canAttack = true;
    attack.isInPlaceToFight = attack.isHelping = false;
    BaseHeroSkillModule& skills = *skillModule;
    skills.canCast = skills.isFreeOfSkills = true;
    skills.isSkillWaiting = skills.isCastingOrder = false;
    SetDetectingEnemies(true);
    SetVisibleToEnemies(true);
    SetVisible(true);
    if (graveGo) graveGo->SetActive(false);
    flipGo->SetActive(true);
    // He stands, and lies when he has fallen, before the crowd with its bars and signs.
    myAnimSkeleton->layer = SortingLayer::normal;
    myAnimSkeleton->order = -1;
    PlayIdleAnim();
    ShowOverlay();
    // This goes through SetHealth, so it also brings the bar, the rim and the hero button up to
    // date.
    SetActiveHealthBar(true);
    SetActiveAura(true);
    ShowEffect(rebornEffect);
    HandleUpgradePurpleHeroChange(this);
}

void BaseHero::InitSkill() {
    // An empty entry, or a skill without IBeginsAnew, comes out of the cast as null and is passed
    // over.
    for (const Ref<BaseSkillHero>& skill : skillModule->ownSkills)
        if (auto* anew = dynamic_cast<IBeginsAnew*>(skill.Get())) anew->Initialize();
}

// ---- each step ----

void BaseHero::UpdateManually() {
    movementModule->UpdateMove();
    // A stun stops everything below, but not for the dead, whose revival has to go on counting.
    if (isStunned && !isDead) return;
    // A skill he could not cast when ordered is tried again each step at the remembered place. The
    // unit it was aimed at is not remembered. OrderSkill lowers the flag itself once he is able to
    // cast.
    if (isSkillHeld && !isSilent && !isDead) OrderSkill(skillModule->NextPoint, nullptr);
    switch (myState) {
        case StateUnit::IDLE:
            RestOrGoBack();
            // A fight is sought only when the idle clip is running, so a clip that is still
            // playing out holds the search back.
            if (animationModule->IsPlayingClipWith(IDLE_NAME)) SeekFight();
            break;
        case StateUnit::MOVE:
            SeekFight();
            break;
        case StateUnit::REST:
            UpdateRest();
            break;
        case StateUnit::ATTACK:
            UpdateAttack();
            break;
        case StateUnit::DIE:
            CountRevival();
            break;
        default:
            break;
    }
}

// The flag is used up by the search, so he looks once and not in every step. Cancelling a fight,
// arriving somewhere or finding no opponent in ChooseOpponent raises it again.
void BaseHero::SeekFight() {
    if (!std::exchange(attackModule->maySeekFight, false)) return;
    if (FindsFight()) SetState(StateUnit::ATTACK);
}

void BaseHero::RestOrGoBack() {
    if (isDead) return SetState(StateUnit::DIE);
    BaseHeroMovementModule& move = *movementModule;
    if (move.isMoveWaiting || skillModule->isSkillWaiting || target) return;
    move.idleTime += TimeManager::GetDeltaTime();
    // The rest is asked for first, because its longer time would also satisfy the check for
    // kPatience. With an idleTimeBeforeRest of 5 he tries to walk back after 1 second and, if he
    // has no need to, rests after 5.
    if (move.idleTime >= idleTimeBeforeRest) {
        SetState(StateUnit::REST);
        canAttack = move.mayMoveBack = true;
        // From here on the same clock times the healing in Regenerate.
        move.idleTime = 0;
        PlayIdleAnim();
    } else if (move.idleTime >= kPatience) {
        canAttack = true;
        MoveBack();
    }
}

void BaseHero::MoveBack() {
    constexpr float kOffTheRoad = 5;
    // One try for each time the flag is raised; without this, each idle step would search the
    // ground anew.
    if (!std::exchange(movementModule->mayMoveBack, false) || isDead) return;
    // A far skill may have led him into the grass, where nobody comes by.
    Vec2& rest = movementModule->RallyPoint;
    // The reference changes RallyPoint itself, so later returns use the corrected place too. If no
    // ground is found near it, the old point stays.
    rest = Ground::FindNear(rest, kOffTheRoad).value_or(rest);
    if (movementModule->CheckCanMoveBack()) Move(rest, HeroMoveType::STRAIGHT);
}

void BaseHero::UpdateRest() {
    // The search for a fight goes first; the walk back gets its turn in a later step, when the
    // search flag is used up.
    attackModule->maySeekFight ? SeekFight() : MoveBack();
    Regenerate();
    CastWhileResting();
}

void BaseHero::Regenerate() {
    if (health >= maxHealth) return;
    float& time = movementModule->idleTime;
    if (time <= kFirstHeal) {
        time += TimeManager::GetDeltaTime();
        return;
    }
    // Set back to 1, the clock needs one more second to pass 2, so heals come after roughly 2, 3
    // and 4 seconds of rest.
    time = kFirstHeal - 1;
    // Healing travels as a negative hit: a regenRate of 5 is sent as damage of -5, for which
    // HandleOnTakeDamageSound stays silent.
    OnTakeDamage({-regenRate, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
}

// ---- moving ----

bool BaseHero::IsLongMove(Vec2 position) const {
    // A limit of 0 turns long moves off. With a limit of 3, a way of exactly 3 is still an
    // ordinary one and 3.1 is long.
    return limitMoveFast > 0 && Distance(Position(), position) > limitMoveFast;
}

void BaseHero::Move(Vec2 position, HeroMoveType type) {
    if (isDead) return;
    heroMoveType = type;
    // The old way ends without its callback, which would otherwise report an arrival and put him
    // in IDLE in the middle of the new order.
    movementModule->StopMoveIgnoreCallback();
    isLongMove = IsLongMove(position);
    if (isLongMove && !longMoveStart.empty())
        animationModule->SetAnimation(ClipName(longMoveStart), false, {}, 0, {this, &BaseHero::PlayMoveAnim});
    else
        PlayMoveAnim();
    const float speed = isLongMove && isLongMoveFast ? moveSpeedFast : moveSpeed;
    // He sets off at once, even while the opening clip of a long move is still playing; that clip
    // passes on to the moving clip by its own callback.
    movementModule->Move(position, speed, type, {this, &BaseHero::HandleOnMoveComplete});
    movementModule->idleTime = 0;
    SetState(StateUnit::MOVE);
}

void BaseHero::PlayMoveAnim() {
    // MoveAnimationSpeed is fitted to the ordinary walk, so the clip of a long move plays at its
    // natural speed.
    PlayClip(ChooseClip(AnimationType::MOVE), true, {}, isLongMove ? 1 : MoveAnimationSpeed);
}

// Neither state nor clip changes, and with the empty callback nothing here happens on arrival, so
// whoever calls this stays in charge of what he does next.
void BaseHero::MoveIgnoreAnimation(Vec2 position) {
    movementModule->Move(position, moveSpeed, movementModule->heroMoveType, {});
}

void BaseHero::HandleOnMoveComplete(Vec2) {
    // The flag is cleared on arrival whether or not there is a closing clip. With one, Arrive
    // waits until it has played.
    if (!std::exchange(isLongMove, false) || longMoveEnd.empty()) return Arrive();
    animationModule->SetAnimation(ClipName(longMoveEnd), false, {}, 0, {this, &BaseHero::Arrive});
}

void BaseHero::Arrive() {
    PlayIdleAnim();
    HandleOnMoveAnimationComplete();
}

void BaseHero::HandleOnMoveAnimationComplete() {
    if (target) Face(target->Position());
    BaseHeroMovementModule& move = *movementModule;
    move.moveType = MoveType::NORMAL;
    move.mayMoveBack = attackModule->maySeekFight = true;
    move.idleTime = 0;
    // He may have died while the closing clip was playing; an order must not start then.
    if (isDead) return;
    // A skill that he could not cast waits on: this way was not made for it.
    if (!isSkillHeld && std::exchange(skillModule->isSkillWaiting, false))
        return CastOrdered(skillModule->NextPoint, {});
    SetState(StateUnit::IDLE);
    canAttack = true;
}

Vec2 BaseHero::GetFuturePosition(float time) const {
    if (myState != StateUnit::MOVE) return Position();
    // A straight guess along his present direction, blind to bends and to the end of the way: a
    // moveSpeed of 2 and a time of 0.5 put him 1 unit ahead.
    return Position() + movementModule->Direction() * (moveSpeed * time);
}

void BaseHero::SetReverseFlip() {
    const Vec2 direction = movementModule->Direction();
    movementModule->SetDirection({-direction.x, direction.y});
}

void BaseHero::SelectUnit() {
    const UIManager* ui = UIManager::Instance();
    // Without a UI he can be selected; only a UI that is locked refuses.
    if (ui && ui->isLock) return;
    EventManager::OnUnitSelected(this);
    HeroSelected();
}

void BaseHero::SendTo(Vec2 position) {
    BaseHeroMovementModule& move = *movementModule;
    if (!move.CanControl || skillModule->isCastingOrder) return;
    if (isDead) return SetState(StateUnit::DIE);
    OnHeroMove(position);
    // Raised before the check for a stun: a stunned hero keeps the order this way, and ExpireStun
    // sends him again to NextPoint. The flag falls only once he is really on his way.
    move.isMoveWaiting = true;
    if (skillModule->isSkillWaiting) {
        if (SkillButton* button = skillModule->btnSkillUI.Get())
            button->CancelSkill();
        else
            CancelSkill();
    }
    move.RallyPoint = move.NextPoint = position;
    SkillKit::Show(EffectIdConstants::FLAG_ID, position);
    if (isStunned) return;
    // This has to come before the two lines below, since it sets canAttack and the IDLE state,
    // which they then replace.
    OnCancelCombat();
    canAttack = false;  // he does not stop on his way
    Move(position, HeroMoveType::AROUND);
    soundModule->PlaySound(SoundType::VOICE_HERO);
    move.isMoveWaiting = false;
}

// ---- fighting ----

void BaseHero::OnCancelCombat() {
    BaseUnit::OnCancelCombat();
    if (attackModule->AttackTypeUnit == AttackType::MELEE) LeaveFight();
    target = nullptr;
    // From here on he is ready for the next fight: the marks of the old one are gone, and with the
    // search flag raised the next idle step may look for another opponent.
    canAttack = true;
    attackModule->isHelping = attackModule->isInPlaceToFight = false;
    movementModule->idleTime = 0;
    movementModule->mayMoveBack = attackModule->maySeekFight = true;
    SetState(StateUnit::IDLE);
}

// MOVE counts as well, because he may still be walking up to the opponent he has chosen.
bool BaseHero::CheckIsMeleeAttack() const {
    return target && !target->IsDead() && (myState == StateUnit::MOVE || myState == StateUnit::ATTACK) &&
           attackModule->AttackTypeUnit == AttackType::MELEE;
}

bool BaseHero::IsNormalAttack() const {
    // A shooter needs no target for this, unlike a hero in melee.
    return CheckIsMeleeAttack() || ((myState == StateUnit::MOVE || myState == StateUnit::ATTACK) &&
                                    attackModule->AttackTypeUnit == AttackType::RANGED);
}

void BaseHero::OnEnemyInStrikingRange(BaseUnit*) {
    // A melee under way is not broken off for a newcomer, while a hero who is shooting may be
    // drawn into one. The old fight is cleared before ATTACK is set, so the next step chooses the
    // opponent afresh.
    if (CheckIsMeleeAttack() || !FindsFight()) return;
    OnCancelCombat();
    SetState(StateUnit::ATTACK);
}
void BaseHero::OnEnemyOutOfStrikingRange(BaseUnit* unit) {
    if (target == unit && attackModule->AttackTypeUnit == AttackType::MELEE) OnCancelCombat();
}

void BaseHero::OnEnemyInRange(BaseUnit*) {
    // A hero in place and with a target keeps to it, however many others come into range.
    if (attackModule->isInPlaceToFight && target && myState == StateUnit::ATTACK) return;
    if (FindsFight()) SetState(StateUnit::ATTACK);
}
void BaseHero::OnEnemyOutRange(BaseUnit* unit) {
    // This concerns shooters only; a melee ends by the striking circle instead.
    if (attackModule->isInPlaceToFight && myState == StateUnit::ATTACK && target == unit &&
        attackModule->AttackTypeUnit == AttackType::RANGED)
        OnCancelCombat();
}

void BaseHero::StopEnemyToFight(BaseUnit* opponent) {
    if (auto* enemy = dynamic_cast<BaseEnemy*>(opponent)) enemy->StopFor(this);
}

void BaseHero::StandStill() {
    target = nullptr;
    canAttack = true;
    SetState(StateUnit::IDLE);
}

bool BaseHero::IsTooCloseToShoot() const {
    return attackModule->isInPlaceToFight && target && attackModule->strikingCircle->First();
}

bool BaseHero::IsLastOnTarget() const {
    // He joined as a helper, and now the enemy is fighting nobody, so he has to take it over.
    return attackModule->isInPlaceToFight && attackModule->isHelping && target && !target->target;
}

void BaseHero::UpdateAttack() {
    if (!PrepareAttack()) return;
    OnHeroBeginAttack();
    if (!IsBusyWithSkill()) AttackOrCast();
}

// Gives true only when he is in place, has a target and has finished reloading. Otherwise it has
// either waited or taken one step towards a fight, and the caller does nothing more.
bool BaseHero::PrepareAttack() {
    BaseHeroAttackModule& attack = *attackModule;
    const bool isShooting = attack.AttackTypeUnit == AttackType::RANGED;
    // A shooter with an enemy inside his striking circle gives up his target here and lets
    // FindsFight decide again. Both changes wait for ReadyToAttack, so a fight is not rearranged
    // between two blows.
    if (attack.ReadyToAttack && isShooting && IsTooCloseToShoot()) {
        target = nullptr;
        canAttack = true;
        attack.isInPlaceToFight = false;
        // He may have been busy with a skill when that one came.
        FindsFight();
    } else if (attack.ReadyToAttack && !isShooting && IsLastOnTarget()) {
        // The helper becomes the main opponent: he needs a fighting place of his own, and the
        // enemy is stopped for him. With the flag down, ContinueFight below brings him to that
        // place.
        attack.isInPlaceToFight = false;
        movementModule->NextPoint = attack.ChooseFightingPlace(target.Get());
        if (movementModule->IsOffMap(movementModule->NextPoint)) return StandStill(), false;
        StopEnemyToFight(target.Get());
    }
    if (attack.isInPlaceToFight && target) return attack.ReadyToAttack;
    ContinueFight();
    return false;
}

void BaseHero::AttackOrCast() {
    BaseSkillHero* skill = skillModule->ChooseOwnSkill(SkillType::AUTO);
    // The wait starts for a skill as well as for a blow, so one interval brings one or the other.
    ReloadAttack();
    if (!skill || !CheckCanUseSkill()) return HeroAttack();
    if (target) Face(target->Position());
    skill->CastByItself();
}

void BaseHero::ContinueFight() {
    if (BaseUnit* opponent = target.Get())
        ApproachOpponent(*opponent);
    else
        ChooseOpponent();
}

void BaseHero::ApproachOpponent(BaseUnit& opponent) {
    BaseHeroAttackModule& attack = *attackModule;
    if (attack.AttackTypeUnit == AttackType::RANGED) {
        if (opponent.IsDead() || !attack.IsInShootingRange(&opponent)) return OnCancelCombat();
        canAttack = attack.isInPlaceToFight = true;
        return Face(opponent.Position());
    }
    // An opponent 5 or more away is given up rather than followed across the map.
    if (opponent.IsDead() || !opponent.Object().IsActive() ||
        Distance(Position(), opponent.Position()) >= kReach)
        return OnCancelCombat();
    if (!ArriveAtFight()) {
        // Move puts him in the MOVE state; the fight is taken up again from there or after his
        // arrival, so he must not count as in place meanwhile.
        attack.isInPlaceToFight = false;
        return Move(movementModule->NextPoint, HeroMoveType::STRAIGHT);
    }
    canAttack = attack.isInPlaceToFight = true;
    // The enemy is told of his arrival only if it is waiting for him and not busy with somebody
    // else.
    if (auto* enemy = dynamic_cast<BaseEnemy*>(&opponent); enemy && enemy->target == this)
        enemy->OnTargetComeClose(this);
}

void BaseHero::ChooseOpponent() {
    BaseHeroAttackModule& attack = *attackModule;
    if (attack.AttackTypeUnit == AttackType::RANGED) {
        target = attack.EnemyToShoot();
        if (!target) return OnCancelCombat();
        // StopMove and not its silent form: he ends the way before he starts to shoot.
        if (movementModule->IsMoving) movementModule->StopMove();
        return SetState(StateUnit::ATTACK);
    }
    BaseUnit* opponent = attack.ChooseEnemyToStrike();
    const Vec2 place = opponent ? attack.ChooseFightingPlace(opponent) : Position();
    if (!opponent || movementModule->IsOffMap(place)) {
        // Raised again because the search that led here used it up; without it he would stand idle
        // and look for nobody.
        attack.maySeekFight = true;
        SetState(StateUnit::IDLE);
        // He has stopped, but the looping clip of his walk would go on.
        if (animationModule->IsPlayingClipWith(ChooseClip(AnimationType::MOVE))) PlayIdleAnim();
        return;
    }
    movementModule->NextPoint = place;
    // Only the choice is made here; the next step walks him there through ApproachOpponent. An
    // enemy that already has a target is left to it, and is not stopped for him.
    target = opponent;
    if (!opponent->target) StopEnemyToFight(opponent);
}

void BaseHero::HeroAttack() {
    const AttackType type = attackModule->AttackTypeUnit;
    if (!target || target->IsDead() || !target->Object().IsActive()) return OnCancelCombat();
    // Kept apart from target, because the shot leaves later, at the trigger in the clip, and
    // target may have changed or been cleared by then.
    shotTarget = target;
    OnHeroBeginAttackNormal();
    if (type == AttackType::RANGED)
        StartRangeAttack();
    else if (type == AttackType::MELEE)
        StartMeleeAttack();
}

void BaseHero::StartMeleeAttack() {
    Face(target->Position());
    PlayClip(ChooseClip(AnimationType::MELEE_ATTACK), false, ChooseClip(AnimationType::IDLE),
             AttackAnimationSpeedTimeScale);
}

void BaseHero::StartRangeAttack() {
    Face(target->Position());
    PlayClip(ChooseClip(AnimationType::RANGE_ATTACK), false, ChooseClip(AnimationType::IDLE),
             AttackAnimationSpeedTimeScale);
    soundModule->PlaySound(SoundType::ATTACK_RANGE);
}

void BaseHero::HandleOnTriggerEvent(std::string_view name) {
    if (isDead) return;
    // Blows and shots take effect at these marks in the clip and not when it starts, so a clip
    // without its mark does no damage.
    if (name == ATTACK_MELEE_NAME) Attack();
    if (name == ATTACK_RANGE_NAME) AttackRange();
}

void BaseHero::Attack() {
    BaseUnit::Attack();
    PlayAttackSound();
}

void BaseHero::AttackRange() {
    // The victim is used up by the shot: a second mark in the same clip finds nobody and shoots
    // nothing.
    if (BaseUnit* victim = std::exchange(shotTarget, LifeRef<BaseUnit>()).Get())
        Shoot(victim, RollRangedDamage());
}

void BaseHero::Shoot(BaseUnit* victim, float damage) {
    Shot shot{.damage = std::max(damage, 0.0f),
              .shooter = this,
              .from = FirePoint(),
              .target = victim,
              .onLand = {this, &BaseHero::HandleOnFlyFinish}};
    // A time or speed of 0 leaves what the shot has by default. PrepareShot comes after them, so
    // it meets the values already filled in.
    if (shotTime > 0) shot.time = shotTime;
    if (shotSpeed > 0) shot.speed = shotSpeed;
    PrepareShot(shot);
    LaunchBullet(BySkin(shotBullets), shot);
}

void BaseHero::HandleOnFlyFinish(Vec2 position) {
    LastBulletFinishPosition = position;
    OnShotLanded();
}

void BaseHero::ReloadAttack() {
    // AllowAttack ends the wait after attackTime; until then PrepareAttack holds him back.
    attackModule->ReadyToAttack = false;
    TimerService::Instance().Invoke(this, &BaseHero::AllowAttack, attackTime);
}
void BaseHero::RestartAttackWait() { ReloadAttack(); }
void BaseHero::RestartAttackWait(float time) {
    // A hero who is ready to attack is not made to wait by this.
    if (!attackModule->ReadyToAttack) TimerService::Instance().Invoke(this, &BaseHero::AllowAttack, time);
}

void BaseHero::UpdateAttackAnimationSpeed() {
    const float interval = attackTime > 0 ? attackTime : maxAttackTime;
    const float natural = attackModule->attackAnimationDuration;
    // The clip is sped up when it would not fit between two attacks, but not slowed down: 1 second
    // of clip in an interval of 0.5 gives 2, in one of 1.5 it gives 1. Without any interval the
    // result is 1 as well.
    AttackAnimationSpeedTimeScale = AttackAnimationSpeed =
        interval > 0 && interval < natural ? natural / interval : 1;
}

float BaseHero::AddAttackTime(float bonus) {
    const float change = BaseUnit::AddAttackTime(bonus);
    // The clip speed is derived from attackTime and would no longer fit after the change.
    UpdateAttackAnimationSpeed();
    return change;
}

// ---- the player's skill ----

void BaseHero::OrderSkill(Vec2 position, BaseUnit* unit) {
    if (isDead) return SetState(StateUnit::DIE);
    BaseHeroSkillModule& skills = *skillModule;
    const BaseSkillHero* skill = skills.OrderedSkill();
    if (!skills.canCast || !skill || skill->Level < 0) return;
    skills.NextPoint = position;
    // Both flags up mean that he cannot cast now and tries again each step. Waiting without being
    // held means that he is walking to a place from which he can.
    skills.isSkillWaiting = isSkillHeld = !CheckCanUseSkill();
    if (isSkillHeld) return;
    OnCancelCombat();
    if (!ReachesWithSkill(position, unit)) {
        skills.isSkillWaiting = true;
        // He does not stop to fight on the way. HandleOnMoveAnimationComplete casts the skill at
        // NextPoint when he arrives, without a list of targets.
        canAttack = false;
        return Move(skills.PlaceToCastFrom(position), HeroMoveType::AROUND);
    }
    if (movementModule->IsMoving) movementModule->StopMoveIgnoreCallback();
    _listVictimsInSkill.clear();
    if (unit) _listVictimsInSkill.push_back(unit);
    CastOrdered(position, _listVictimsInSkill);
}

void BaseHero::CastOrdered(Vec2 position, const std::vector<BaseUnit*>& targets) {
    BaseSkillHero* skill = skillModule->OrderedSkill();
    if (isDead || !skill) return;
    isSkillHeld = false;
    if (SkillButton* button = skillModule->btnSkillUI.Get()) button->OnCastStarted();
    // He stays where he cast, rather than walking back to where he rested before.
    movementModule->RallyPoint = Position();
    Face(position);
    RestartAttackWait();
    // UpdateManually has no case for this state, so neither fighting nor resting breaks into the
    // cast.
    SetState(StateUnit::SKILL);
    skill->CastForPlayer(position, targets);
}

void BaseHero::CancelSkill() {
    if (skillModule->isSkillWaiting) {
        // Asked before OnCancelCombat, which sets IDLE and would hide that he was walking.
        if (myState == StateUnit::MOVE) PlayIdleAnim();
        movementModule->RallyPoint = Position();
        OnCancelCombat();
        movementModule->StopMoveIgnoreCallback();
    }
    skillModule->isSkillWaiting = isSkillHeld = false;
}

void BaseHero::CastWhileResting() {
    // The flag lets one cast be planned at a time, though this is called in each step of a rest.
    if (!castsAtRest || std::exchange(isSkillAtRestComing, true)) return;
    Action cast(this, "skill at rest", [this] {
        // Lowered before the checks, so that a refused cast can be planned again in a later step.
        isSkillAtRestComing = false;
        // All this is asked when the time is up, because he may have died, left his rest or been
        // given an order since. Before the first wave he saves his skill.
        if (isDead || myState != StateUnit::REST || GamePlay::BattleState::Instance().CurrentWave() <= 0 ||
            !skillModule->isFreeOfSkills || skillModule->isSkillWaiting || !CheckCanUseSkill())
            return;
        BaseSkillHero* skill = skillModule->ChooseOwnSkill(SkillType::AUTO);
        if (!skill) return;
        if (target) Face(target->Position());
        skill->CastByItself();
    });
    TimerService::Instance().Invoke(this, cast, kSkillAtRest);
}

// ---- arenas ----

void BaseHero::StartHunting() {
    isHunting = true;
    if (SkillButton* button = skillModule->btnSkillUI.Get()) button->isAvailable = true;
    TimerService::Instance().Invoke(this, &BaseHero::ChooseOwnTarget, 0.5f);
}

void BaseHero::ChooseOwnTarget() {
    if (isDead) return;
    target = attackRange > 0 ? attackModule->EnemyToShoot() : attackModule->ChooseEnemyToStrike();
    // The new place is a random x between -1.5 and 1.5 on the map, not an offset from where he is;
    // his height stays the same.
    if (!target && !skillModule->isCastingOrder)
        Move({RandomUtils::RangeFloat(-1.5f, 1.5f, battleDice), Position().y}, HeroMoveType::AROUND);
}

// ---- control ----

void BaseHero::Stun(float time) {
    BaseUnit::Stun(time);
    SetStun(time);
}

void BaseHero::SetStun(float time) {
    if (isDead) return;
    movementModule->StopMoveIgnoreCallback();
    // A hero caught walking loses his fight and his walking clip; one in another state keeps it
    // through the stun.
    if (myState == StateUnit::MOVE) {
        OnCancelCombat();
        PlayIdleAnim();
    }
    // Should whoever stuns him forget to let him go.
    const float longest = (time > 0 ? time : kLongestStun) + 0.2f;
    // A stun of 2 seconds ends after 2.2 at the latest, one without a time after 10.2.
    TimerService::Instance().Invoke(this, &BaseHero::EndStun, longest);
}

void BaseHero::RemoveStun() {
    if (!isStunned) return;
    BaseUnit::RemoveStun();
    // The timer set in SetStun would otherwise still fire, and could cut short a later stun.
    TimerService::Instance().CancelInvoke(this, &BaseHero::EndStun);
    ExpireStun();
}

void BaseHero::ExpireStun() {
    if (isDead) return;
    attackModule->isInPlaceToFight = static_cast<bool>(target);
    // Orders kept during the stun are taken up in this turn: the skill, then the player's move,
    // then a way that was broken off. Only one of them is followed.
    if (skillModule->isSkillWaiting)
        OrderSkill(skillModule->NextPoint, nullptr);
    else if (movementModule->isMoveWaiting)
        SendTo(movementModule->NextPoint);
    else if (myState == StateUnit::MOVE)
        Move(movementModule->NextPoint, HeroMoveType::STRAIGHT);
}

void BaseHero::SetDetectingEnemies(bool sees) {
    // His circles find enemies through their layer, so moving them to DEFAULT blinds him without
    // switching them off.
    const int layer = sees ? LayerConstants::ENEMY_ONLY : LayerConstants::DEFAULT;
    attackModule->strikingCircle->Object().layer = layer;
    if (attackModule->shootingCircle) attackModule->shootingCircle->Object().layer = layer;
}
void BaseHero::SetVisibleToEnemies(bool isSeen) {
    SetLayer(isSeen ? LayerConstants::ALLY : LayerConstants::DEFAULT);
}

void BaseHero::ImmuneToSkill() {
    RefuseDebuffs();
    // SendTo ignores the player while this is off, so each call needs its RemoveImmuneToSkill, or
    // a new Init.
    movementModule->CanControl = false;
}
void BaseHero::RemoveImmuneToSkill() {
    AcceptDebuffs();
    movementModule->CanControl = true;
}

// ---- sound and bars ----

void BaseHero::PlaySkillSound(int skillIndex, int index) {
    // The sound is found by counting on from SKILL0, so the four skill sounds must stay in a row
    // in SoundType: index 2 plays the one two after SKILL0. Other indices are silent.
    if (skillIndex >= 0 && skillIndex <= 3)
        soundModule->PlaySound(static_cast<SoundType>(static_cast<int>(SoundType::SKILL0) + skillIndex),
                               index);
}

void BaseHero::HandleOnTakeDamageSound(const Hit& hit) {
    if (hit.damage > 0) soundModule->PlaySound(SoundType::TAKE_DAMAGE);
}

// The value is taken as it comes, without a limit. A positive offset is also announced as healing,
// by a negative hit. Bar, rim and button are refreshed here, so a change of health that goes past
// this method would not show.
void BaseHero::SetHealth(float value, float offset) {
    health = value;
    if (offset > 0) OnTakeDamage({-offset, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
    if (healthBar) {
        healthBar->ShowHealth(health, maxHealth);
        // Neither bars nor pin hang over a grave, or where he was before a leap.
        healthBar->Object().Parent()->SetActive(health > 0 && !hideHealthBar);
    }
    myAnimSkeleton->rim.a = health > 0 ? 1 : 0;
    if (HeroButton* button = movementModule->btnHeroUI.Get()) button->UpdateHealthUI(HealthPercent());
}

void BaseHero::SetActiveHealthBar(bool isActive) {
    hideHealthBar = !isActive;
    // Passing through SetHealth keeps the bar hidden over a fallen hero even when it is asked to
    // be shown.
    SetHealth(health, 0);
}
void BaseHero::SetActiveAura(bool isActive) {
    if (aura) aura->SetActive(isActive);
}

void BaseHero::ShowStack(float part, bool isShown) {
    if (!imageStack) return;
    imageStack->Parent()->SetActive(isShown);
    // Only the width follows the part, held between 0 and 1: a part of 1.3 looks just like a full
    // one.
    imageStack->SetScale({Clamp01(part), imageStack->Scale().y});
}

void BaseHero::ShowEffect(int effectId) const {
    // An id of 0 or less stands for no effect. The shift puts it where he is drawn, which may
    // differ from his position.
    if (effectId > 0) SkillKit::Show(effectId, Position() + DrawnShift());
}
