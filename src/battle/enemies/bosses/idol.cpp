/*
 * Gives a boss two lives and the skills it casts while walking or fighting. IdolChangeTrigger
 * listens to its damage and calls ChangePhase, which lays it down as dead; the end of the falling
 * clip leads through OnFallen to HandleChangePhase, which raises it with another skin, another
 * clip prefix and shooting alone. Init puts the phase, the flags and the melee distance back for a
 * new start. A cast on the way halts the walk through AIState, and a timer resumes it.
 */
#include "battle/enemies/bosses/idol.h"

#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "battle/units/range_detectors.h"
#include "engine/animation/puppet.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Idol);
REGISTER_COMPONENT(IdolChangeTrigger);
REGISTER_COMPONENT(IdolSkill0);
REGISTER_COMPONENT(IdolSkill1);

namespace {
constexpr std::string_view kFirstLife = "phase_1/pet_", kSecondLife = "phase_2/";
constexpr std::string_view kRise = "rise", kWarningEvent = "skill_2_warning";
constexpr int kRiseTrack = 1;
}  // namespace

void Idol::Describe(Type<Idol>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("risenSkin", &Idol::risenSkin);
    t.Field("riseEffect", &Idol::riseEffect);
}

void Idol::OnWake() {
    BaseRangedEnemy::OnWake();
    // Kept because HandleChangePhase overwrites meleeDistance; Init takes the first value from
    // here.
    firstDistanceAttack = meleeDistance;
}

void Idol::Init() {
    currPhase = IdolPhase::Phase1;
    hasBegunChange = onlyShoots = false;
    meleeDistance = firstDistanceAttack;
    SetAnimationPrefix(kFirstLife);
    // A life that was cut off while rising may have left its clip on the extra track.
    EndRising();
    BaseEnemy::Init();
}

std::string_view Idol::ChooseClip(AnimationType type) {
    return type == AnimationType::SKILL3 ? CommonAnimationName(type) : BaseEnemy::ChooseClip(type);
}

void Idol::AskForClips(ClipNeeds& needs) const {
    BaseRangedEnemy::AskForClips(needs);
    // The second look is asked for from the start, though its skin and prefix come into use only
    // when the idol rises.
    needs.looks.push_back({.skin = risenSkin, .prefix = std::string(kSecondLife)});
}

void Idol::SetDirection(Vec2 value) {
    BaseEnemy::SetDirection(value);
    // Asking whether the clip is already playing keeps repeated calls from starting the run over
    // at its first frame.
    if (const std::string_view run = ChooseClip(AnimationType::MOVE); !IsPlaying(run))
        SetAnimation(run, true);
}

// ---- fighting and walking ----

void Idol::UpdateManually() {
    ReplaceLostTarget();
    BaseEnemy::UpdateManually();
}

// A ready skill goes before any blow. Otherwise the idol strikes when its target is near enough
// and shoots when it is not; after the rise onlyShoots shuts out the striking branch until Init.
void Idol::UpdateAttackState() {
    if (BaseSkillEnemy* skill = SkillToCast()) {
        HoldAttack(skill->GetDurationSkill());
        return skill->PlaySkill();
    }
    // It is tall enough to strike fliers too.
    if (onlyShoots || !IsInStrikingRange()) return BaseRangedEnemy::UpdateAttackState();
    BaseEnemy::UpdateAttackState();
}

void Idol::UpdateMoveState() {
    if (!StopsToCast()) BaseRangedEnemy::UpdateMoveState();
}

void Idol::HuntAndWalk() {
    if (!StopsToCast()) BaseRangedEnemy::HuntAndWalk();
}

// True means that a cast has begun and the caller must not walk in this step. AIState stays at
// NONE for the length of the cast, and ContinueMove looks for that value before it walks on.
bool Idol::StopsToCast() {
    BaseSkillEnemy* skill = SkillToCast();
    if (!skill) return false;
    AIState = AI_STATE::NONE;
    TimerService::Instance().Invoke(this, &Idol::ContinueMove, skill->GetDurationSkill());
    // It has to come before PlaySkill, whose own clip it would otherwise replace.
    PlayIdleAnim();  // a skill that finds nobody plays nothing
    skill->PlaySkill();
    return true;
}

void Idol::ContinueMove() {
    // Meanwhile it may have been blocked, or killed.
    if (AIState != AI_STATE::NONE || IsDead()) return;
    AIState = AI_STATE::MOVE;
    SetAnimation(ChooseClip(AnimationType::MOVE), true);
}

// ---- its second life ----

void Idol::ChangePhase() {
    // The layer and isDead together keep it out of the fight during the fall; HandleChangePhase
    // puts both back.
    SetLayer(LayerConstants::DEFAULT);
    AIState = AI_STATE::NONE;
    // Drops what the first life still had waiting, such as ContinueMove after a cast. It must
    // precede the falling clip, whose end sets a new timer.
    TimerService::Instance().CancelInvoke(this);
    isDead = true;
    target = nullptr;
    isBeingBlocked = false;
    DisableDetectRange();
    SetForceAnimationCallback(ChooseClip(AnimationType::DIE), false, {this, &Idol::OnFallen});
}

// No clip can be played before this has returned.
void Idol::OnFallen() { TimerService::Instance().Invoke(this, &Idol::HandleChangePhase, 0.01f); }

void Idol::HandleChangePhase() {
    // If the state has become DIE in the meantime, the idol stays down.
    if (AIState == AI_STATE::DIE) return;
    isDead = false;
    meleeDistance = 0.5f;
    healthBarModule->Hide();
    currPhase = IdolPhase::Phase2;
    myAnimSkeleton->SetSkin(risenSkin);
    // Skin and prefix must be in place before PlayIdleAnim, which would otherwise pick a clip of
    // the first life.
    SetAnimationPrefix(kSecondLife);
    PlayIdleAnim();
    SetLayer(LayerConstants::ENEMY);
    if (!isHunting) SetReverseMove(false);
    AIState = AI_STATE::MOVE;
    onlyShoots = true;
    EnableDetectRange();
    readyToAttack = canAttack = true;

    SkillKit::Show(riseEffect, Position());
    // The rise plays once on a track of its own, over whatever the body does, so the idol may walk
    // or shoot before it is over. EndRising clears the track after the clip's length.
    SetMixAnimation(kRise, false, kRiseTrack);
    TimerService::Instance().Invoke(this, &Idol::EndRising, GetAnimationLength(kRise));
}

void Idol::EndRising() { ClearMixAnimation(kRiseTrack); }

void IdolChangeTrigger::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    // Removing first keeps a row that is read again from subscribing the handler twice.
    enemy->OnTakeDamage -= {this, &IdolChangeTrigger::OnChangingHealth};
    enemy->OnTakeDamage += {this, &IdolChangeTrigger::OnChangingHealth};
}

void IdolChangeTrigger::OnChangingHealth(const Hit&) {
    // The cast to a reference throws on any enemy that is not an Idol, so this skill belongs to no
    // other. The bound itself does not count as below it: with a bound of 0.3, a health of 0.3
    // changes nothing and 0.29 begins the fall.
    auto& controller = dynamic_cast<Idol&>(*enemy);
    // One that has gone through the gate does not rise there.
    if (controller.IsDead() || controller.hasBegunChange || controller.HealthPercent() >= fallsBelow) return;
    controller.hasBegunChange = true;
    controller.ChangePhase();
    enemy->OnTakeDamage -= {this, &IdolChangeTrigger::OnChangingHealth};
}

// ---- its skills ----

void IdolSkill0::OnHit() {
    ForAllInReach(LayerConstants::ENEMY_ONLY, {this, &IdolSkill0::HandleCreateShield});
}

void IdolSkill0::HandleCreateShield(BaseUnit* unit) {
    if (const auto shield =
            SkillKit::Protect(unit, 1, shieldTime, DamageType::PHYSICAL, EffectIdConstants::ENEMY_16_SHIELD))
        shield->SetSize(SkillKit::SizeOf(*unit));
}

void IdolSkill1::Describe(Type<IdolSkill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("rangeDetect", &IdolSkill1::rangeDetect);
}

void IdolSkill1::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    enemy->SubscribeAnimationEvent({this, &IdolSkill1::HandleWarning}, kWarningEvent);
}

void IdolSkill1::AskForClips(ClipNeeds& needs) const { needs.Clip(Anim::SKILL2_NAME, kWarningEvent); }

// With nobody in range no clip is played and no warning shown; the skill merely starts its
// cooldown.
void IdolSkill1::PlaySkill() {
    ChooseTargets();
    // A cast that is cut off before its warning must not fall on the marks of the one before.
    listWarnings.clear();
    listTargets.empty() ? StartCooldown() : AnimatedSkill::PlaySkill();
}

// Heroes are gathered first and without a limit, and soldiers fill up to five: two heroes and six
// soldiers give two heroes and three soldiers, while six heroes leave no room for a soldier.
void IdolSkill1::ChooseTargets() {
    constexpr size_t kEnough = 5;
    listTargets.clear();
    SkillKit::UnitsIn units({enemy->Position(), rangeDetect, LayerConstants::ALLY_ONLY});
    for (BaseUnit* unit : units)
        if (dynamic_cast<BaseHero*>(unit)) listTargets.push_back(unit);
    for (BaseUnit* unit : units)
        if (listTargets.size() < kEnough && dynamic_cast<Soldier*>(unit)) listTargets.push_back(unit);
}

void IdolSkill1::HandleWarning() {
    listWarnings.clear();
    // Those who are gone must be dropped before the marks are set, since OnHit pairs target and
    // mark by their index and both lists have to keep the same length and order.
    std::erase_if(listTargets, [](const auto& unit) { return !unit; });
    for (const LifeRef<BaseUnit>& unit : listTargets) {
        SkillKit::Show(EffectIdConstants::ENEMY_16_WARNING, unit->Position(), 3);
        listWarnings.push_back(unit->Position());
    }
}

void IdolSkill1::OnHit() {
    constexpr Vec2 kSky{2, 10};
    for (size_t i = 0; i < listWarnings.size(); ++i)
        if (auto* dish =
                BulletSpawner::Instance()->TakeBullet<IdolDish>(BulletIdConstants::ENEMY_16_BULLET_SKILL)) {
            // Each dish starts up and to the side of its mark: for a mark at (3, 1) it starts at
            // (5, 11) and is sent to (3, 1), even if the target has moved since the warning.
            dish->SetPosition(listWarnings[i] + kSky);
            dish->Init(damage, enemy.Get(), listTargets[i].Get(), listWarnings[i]);
        }
}
