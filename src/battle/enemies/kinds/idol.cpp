/*
 * Gives one enemy two lives. Enemy16ChangePhaseTrigger watches its health and calls ChangePhase;
 * the controller plays the fall as if dead, and a timer then raises it with another skin, clip
 * prefix and melee distance. Init puts the first life back. The controller lets a ready skill go
 * before it attacks or walks. Its skills shield enemies in reach, or mark places at a warning
 * event and drop dishes on them at the hit.
 */
#include "battle/enemies/kinds/idol.h"

#include "battle/bullets/enemy_shells.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "battle/units/range_detectors.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Enemy16Controller);
REGISTER_COMPONENT(Enemy16ChangePhaseTrigger);
REGISTER_COMPONENT(Enemy16Skill0);
REGISTER_COMPONENT(Enemy16Skill1);

namespace {
constexpr std::string_view kFirstLife = "phase_1/pet_", kSecondLife = "phase_2/";
constexpr std::string_view kRise = "rise", kWarningEvent = "skill_2_warning";
constexpr int kRiseTrack = 1;
}  // namespace

void Enemy16Controller::Describe(Type<Enemy16Controller>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("risenSkin", &Enemy16Controller::risenSkin);
    t.Field("riseEffect", &Enemy16Controller::riseEffect);
}

void Enemy16Controller::OnWake() {
    BaseRangedEnemy::OnWake();
    // HandleChangePhase overwrites meleeDistance, so the first value is kept for Init.
    firstDistanceAttack = meleeDistance;
}

void Enemy16Controller::Init() {
    currPhase = PhaseEnemy16::Phase1;
    isChangePhase = onlyShoots = false;
    meleeDistance = firstDistanceAttack;
    SetAnimationPrefix(kFirstLife);
    EndRising();
    BaseEnemy::Init();
}

std::string_view Enemy16Controller::GetAnimationName(AnimationType type) {
    return type == AnimationType::SKILL3 ? CommonAnimationName(type) : BaseEnemy::GetAnimationName(type);
}

void Enemy16Controller::AskForClips(ClipNeeds& needs) const {
    BaseRangedEnemy::AskForClips(needs);
    needs.looks.push_back({.skin = risenSkin, .prefix = std::string(kSecondLife)});
}

void Enemy16Controller::SetDirection(Vec2 value) {
    BaseEnemy::SetDirection(value);
    // The clip is started only when it is not playing yet, or a change of direction would begin it
    // again from the start.
    if (const std::string_view run = GetAnimationName(AnimationType::MOVE); !IsPlaying(run))
        SetAnimation(run, true);
}

// ---- fighting and walking ----

void Enemy16Controller::UpdateManually() {
    ReplaceLostTarget();
    BaseEnemy::UpdateManually();
}

void Enemy16Controller::UpdateAttackState() {
    if (BaseSkillEnemy* skill = SkillToCast()) {
        HoldAttack(skill->GetDurationSkill());
        return skill->PlaySkill();
    }
    // It is tall enough to strike fliers too.
    if (onlyShoots || !IsInStrikingRange()) return BaseRangedEnemy::UpdateAttackState();
    BaseEnemy::UpdateAttackState();
}

void Enemy16Controller::UpdateMoveState() {
    if (!StopsToCast()) BaseRangedEnemy::UpdateMoveState();
}

void Enemy16Controller::HuntAndWalk() {
    if (!StopsToCast()) BaseRangedEnemy::HuntAndWalk();
}

// Not a plain question: when a skill is ready it halts the walk and casts it, so callers must skip
// their own step on true. The state goes to NONE before the cast, and ContinueMove undoes that
// once the skill's duration is over.
bool Enemy16Controller::StopsToCast() {
    BaseSkillEnemy* skill = SkillToCast();
    if (!skill) return false;
    AIState = AI_STATE::NONE;
    TimerService::Instance().Invoke(this, &Enemy16Controller::ContinueMove, skill->GetDurationSkill());
    PlayIdleAnim();  // a skill that finds nobody plays nothing
    skill->PlaySkill();
    return true;
}

void Enemy16Controller::ContinueMove() {
    // Meanwhile it may have been blocked, or killed.
    if (AIState != AI_STATE::NONE || IsDead()) return;
    AIState = AI_STATE::MOVE;
    SetAnimation(GetAnimationName(AnimationType::MOVE), true);
}

// ---- its second life ----

void Enemy16Controller::ChangePhase() {
    SetLayer(LayerConstants::DEFAULT);
    AIState = AI_STATE::NONE;
    // Drops a ContinueMove left from a cast. It clears the timers of this object at large, so it
    // has to come before the one that OnFallen sets.
    TimerService::Instance().CancelInvoke(this);
    // It counts as dead for the length of the fall, which also makes OnChangingHealth ignore
    // further hits; HandleChangePhase takes it back.
    isDead = true;
    target = nullptr;
    isBeingBlocked = false;
    DisableDetectRange();
    // The prefix is still that of the first life, so this is the first life's death clip.
    SetForceAnimationCallback(GetAnimationName(AnimationType::DIE), false,
                              {this, &Enemy16Controller::OnFallen});
}

// No clip can be played before this has returned.
void Enemy16Controller::OnFallen() {
    TimerService::Instance().Invoke(this, &Enemy16Controller::HandleChangePhase, 0.01f);
}

void Enemy16Controller::HandleChangePhase() {
    if (AIState == AI_STATE::DIE) return;
    isDead = false;
    meleeDistance = 0.5f;
    healthBarModule->Hide();
    currPhase = PhaseEnemy16::Phase2;
    // Skin and prefix change before PlayIdleAnim, so that the idle clip is already that of the
    // second life.
    myAnimSkeleton->SetSkin(risenSkin);
    SetAnimationPrefix(kSecondLife);
    PlayIdleAnim();
    SetLayer(LayerConstants::ENEMY);
    if (!isHunting) SetReverseMove(false);
    AIState = AI_STATE::MOVE;
    ShootOnly();
    EnableDetectRange();
    readyToAttack = canAttack = true;

    SkillKit::Show(riseEffect, Position());
    // Rising runs on a track of its own beside the main clip, so the enemy can already walk;
    // EndRising clears the track when the clip is over.
    SetMixAnimation(kRise, false, kRiseTrack);
    TimerService::Instance().Invoke(this, &Enemy16Controller::EndRising, GetAnimationLength(kRise));
}

void Enemy16Controller::EndRising() { ClearMixAnimation(kRiseTrack); }

void Enemy16ChangePhaseTrigger::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    // The handler takes itself off after the change, so a new life needs it bound again; removing
    // it first keeps it single when it never fired.
    enemy->OnTakeDamage -= {this, &Enemy16ChangePhaseTrigger::OnChangingHealth};
    enemy->OnTakeDamage += {this, &Enemy16ChangePhaseTrigger::OnChangingHealth};
}

void Enemy16ChangePhaseTrigger::OnChangingHealth(const Hit&) {
    auto& controller = dynamic_cast<Enemy16Controller&>(*enemy);
    // One that has gone through the gate does not rise there.
    if (controller.IsDead() || controller.isChangePhase || controller.HealthPercent() >= fallsBelow) return;
    controller.isChangePhase = true;
    controller.ChangePhase();
    enemy->OnTakeDamage -= {this, &Enemy16ChangePhaseTrigger::OnChangingHealth};
}

// ---- its skills ----

void Enemy16Skill0::OnHit() {
    ForAllInReach(LayerConstants::ENEMY_ONLY, {this, &Enemy16Skill0::HandleCreateShield});
}

void Enemy16Skill0::HandleCreateShield(BaseUnit* unit) {
    if (const auto shield =
            SkillKit::Protect(unit, 1, shieldTime, DamageType::PHYSICS, EffectIdConstants::ENEMY_16_SHIELD))
        shield->SetSize(SkillKit::SizeOf(*unit));
}

void Enemy16Skill1::Describe(Type<Enemy16Skill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("rangeDetect", &Enemy16Skill1::rangeDetect);
}

void Enemy16Skill1::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    enemy->SubscribeAnimationEvent({this, &Enemy16Skill1::HandleWarning}, kWarningEvent);
}

void Enemy16Skill1::AskForClips(ClipNeeds& needs) const { needs.Clip(Anim::SKILL2_NAME, kWarningEvent); }

void Enemy16Skill1::PlaySkill() {
    ChooseTargets();
    // A cast that is cut off before its warning must not fall on the marks of the one before.
    listWarnings.clear();
    listTargets.empty() ? StartCooldown() : AnimatedSkill::PlaySkill();
}

// Heroes are taken without limit, and soldiers fill up to five: two heroes and seven soldiers give
// 2 + 3, six heroes give six and no soldier.
void Enemy16Skill1::ChooseTargets() {
    constexpr size_t kEnough = 5;
    listTargets.clear();
    SkillKit::UnitsIn units({enemy->Position(), rangeDetect, LayerConstants::ALLY_ONLY});
    for (BaseUnit* unit : units)
        if (dynamic_cast<BaseHero*>(unit)) listTargets.push_back(unit);
    for (BaseUnit* unit : units)
        if (listTargets.size() < kEnough && dynamic_cast<Soldier*>(unit)) listTargets.push_back(unit);
}

void Enemy16Skill1::HandleWarning() {
    listWarnings.clear();
    // Units that are gone leave before the marks are made, so both lists have the same length and
    // OnHit can pair them by index.
    std::erase_if(listTargets, [](const auto& unit) { return !unit; });
    for (const LifeRef<BaseUnit>& unit : listTargets) {
        SkillKit::Show(EffectIdConstants::ENEMY_16_WARNING, unit->Position(), 3);
        listWarnings.push_back(unit->Position());
    }
}

void Enemy16Skill1::OnHit() {
    constexpr Vec2 kSky{2, 10};
    for (size_t i = 0; i < listWarnings.size(); ++i)
        if (auto* dish =
                BulletSpawner::Instance()->TakeBullet<IdolDish>(BulletIdConstants::ENEMY_16_BULLET_SKILL)) {
            // A dish starts 2 to the side and 10 above its mark: for (1, -3) at (3, 7). Without a
            // warning there are no marks and nothing falls.
            dish->SetPosition(listWarnings[i] + kSky);
            dish->Init(damage, enemy.Get(), listTargets[i].Get(), listWarnings[i]);
        }
}
