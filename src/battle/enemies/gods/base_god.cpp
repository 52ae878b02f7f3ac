/*
 * Leads a god through his battle, from the hidden placing in PlaceGod over his entrance to a fight
 * in which he cannot die. Appear starts the timers for Arrive and StartHunting. A hit enters by
 * TakeDamage; a deadly one is answered in RefuseDeath with new bars and the event ResetGodHp, for
 * which each GodPassiveSkill listens. GodSkill and God share unbreakableClip: the skill names its
 * clip there, and IsBusy keeps him from other actions while it plays. BaseGod and BaseRangedGod
 * add how he walks or shoots.
 */
#include "battle/enemies/gods/base_god.h"

#include <fmt/format.h>

#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/gods/health_bar_god.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/map/camera_controller.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/boss_fall.h"
#include "data/build_settings.h"
#include "data/names/animation_names.h"
#include "data/records/gods.h"
#include "engine/animation/puppet.h"
#include "engine/animation/sprite_animator.h"
#include "engine/draw/shared_pages.h"
#include "framework/events/event_dispatcher.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

static constexpr std::string_view kAppearClip = Anim::APPEAR_NAME;

template <class Enemy>
void God<Enemy>::Describe(Type<God>& t) {
    t.template Base<Enemy>();
    t.Field("pictures", &God::pictures);
    t.Field("effectAppear", &God::effectAppear);
    t.Field("_appearCameraShake", &God::_appearCameraShake);
}

template <class Enemy>
void God<Enemy>::OnWake() {
    Enemy::OnWake();
    _trialOfGodsConfig = BaseData::Instance().GetTableRow<TableKind::TrialOfGodsConfig>(0);
    SharedPages::Preload(pictures);
}

template <class Enemy>
void God<Enemy>::AskForClips(ClipNeeds& needs) const {
    Enemy::AskForClips(needs);
    needs.Clip(kAppearClip);
}

// ---- his entrance, and whom he fights ----

template <class Enemy>
void God<Enemy>::Appear() {
    TimerService::Instance().Invoke(this, &God::Arrive, arrivesAfter);
    PostEvent(this, EventID::UpdateHpGodBar, GodHealth{this->health, this->maxHealth});
    // The clip is named as unbreakable in the same step that starts it, so IsBusy holds for the
    // whole entrance; the timer below ends with the clip.
    this->PlayAttack(unbreakableClip = kAppearClip);
    TimerService::Instance().Invoke(this, &God::StartHunting, this->GetAnimationLength(kAppearClip));
}

template <class Enemy>
void God<Enemy>::Arrive() {
    SkillKit::Show(effectAppear, this->Position());
    if (shakesFor > 0) CameraController::Instance()->Shake(shakesFor, _appearCameraShake, 10, 0);
}

template <class Enemy>
void God<Enemy>::StartHunting() {
    Enemy::StartHunting();
    // Those who stood around him during his entrance will not come into his sight a second time.
    if (!this->huntingCircle) return;
    for (const LifeRef<BaseUnit>& unit : this->huntingCircle->listUnitDetect)
        if (unit) this->HandleHuntedComes(unit.Get());
}

template <class Enemy>
bool God<Enemy>::IsBusy() const {
    // A stun frees him from everything, even from isHeld. The name of the clip need not be cleared
    // when it is over, since IsPlaying has to agree as well.
    return !this->isStunned && (isHeld || (!unbreakableClip.empty() && this->IsPlaying(unbreakableClip)));
}

template <class Enemy>
void God<Enemy>::UpdateManually() {
    // While he is busy the base update is left out, but the delay until his next blow runs on.
    if (IsBusy()) return this->CountAttackDelay();
    const bool hasOverlooked = this->isHunting && !this->target && !this->enemiesInSight.empty();
    if (hasOverlooked && this->CheckCanAttack()) this->ChooseNextTarget();
    Enemy::UpdateManually();
}

template <class Enemy>
void God<Enemy>::PlayIdleAnim() {
    if (!IsBusy()) Enemy::PlayIdleAnim();
}

// ---- his bars ----

template <class Enemy>
void God<Enemy>::TakeDamage(const Hit& given) {
    // Everything below, RefuseDeath included, uses the attacker without another check.
    if (!given.attacker || given.attacker->isDead) return;
    Hit hit = given;
    // What would kill anybody else costs him the bar that he has.
    if (hit.damage >= kKnockOutDamage) hit.damageType = DamageType::KO;
    // A knock-out is cut to the health that is left: with 300 of 1000 it goes on as 300, so the
    // surplus does not eat into the next bar.
    if (hit.damageType == DamageType::KO) hit.damage = this->health;
    if (const std::optional<float> taken = this->DamageAfterProtection(hit)) {
        LogDamage(hit, *taken);
        this->LoseHealth(hit.With(*taken));
        this->myAnimSkeleton->Flash(0);  // he is hit all the time, and would blink through the whole fight
        // Listeners get the hit with the type it was given, not the KO it may have become, but
        // with the damage really taken. What he does to himself is not reported.
        if (*taken > 0 && hit.attacker != hit.target) this->EventTakeDamageModified(given.With(*taken));
    }
    ShowHealthBar();
}

template <class Enemy>
void God<Enemy>::LogDamage(const Hit& hit, float taken) const {
    if (!BuildSettings::Instance().ShowLogDamage) return;
    const std::string &from = hit.attacker->Object().name, &to = this->Object().name;
    // Negative damage is healing and is logged with its sign turned. A hit of which nothing came
    // through leaves no line.
    if (taken > 0)
        Log::Info(fmt::format("[Take Damage] {0} deal damage {1}: {2} , damage type {3}", from, to, taken,
                              ToText(hit.damageType)));
    else if (hit.damage < 0)
        Log::Info(fmt::format("[Healing] {0} healing {1}: {2}", from, to, -hit.damage));
}

template <class Enemy>
bool God<Enemy>::RefuseDeath(const Hit& hit) {
    // The new bar comes first: a blow that answers this one must not find him without health.
    const int emptied = GiveNewBars();
    hit.attacker->EventDealDamage(hit);  // that bar hides what the hit has done
    // No bar was given, so nothing is counted, posted or paid; he is kept alive all the same.
    if (emptied == 0) return true;
    OnBarsEmptied(emptied);
    const int total = BattleTally::Instance().godBarsEmptied += emptied;
    // The event carries the running total, not the count of this hit, and the health that the
    // newest bar already lacks.
    PostEvent(this, EventID::ResetGodHp, EmptiedBars{total, this->maxHealth - this->health});
    auto& battle = GamePlay::BattleState::Instance();
    // Each emptied bar pays the full goldDrop: three bars at 50 bring 150.
    const int pay = emptied * this->goldDrop;
    BossFall::Show(*this, pay, "reel");
    battle.SetGold(battle.Gold() + pay);
    return true;
}

template <class Enemy>
int God<Enemy>::GiveNewBars() {
    // Without a config row the new bars are as large as the old one.
    const float growth = _trialOfGodsConfig ? _trialOfGodsConfig->hpGodIncreasePercent : 0;
    float &left = this->health, &bar = this->maxHealth;
    int count = 0;
    // Damage beyond the bar is a debt that the next bars pay. With a bar of 1000, a growth of 10
    // percent and -1500 left, the first new bar of 1100 leaves -400, the second of 1210 leaves
    // 810, and the count is 2.
    for (; left <= 0; ++count) {
        const float next = bar + bar * growth / 100;
        // A bar without health could never pay the debt, and the loop might not end.
        if (next <= 0) break;
        BattleTally::Instance().GodBarsHealth += bar = next;
        // A debt so deep that a bar makes no difference to it would never be paid.
        left = left + bar > left ? left + bar : bar;
    }
    return count;
}

template <class Enemy>
void God<Enemy>::ShowHealthBar() {
    Enemy::ShowHealthBar();
    PostEvent(this, EventID::UpdateHpGodBar, GodHealth{this->health, this->maxHealth});
}

// The bodies of God stand in a .cpp, so each enemy type it is used with needs its line here, or
// the linker will not find them.
template class God<BaseEnemy>;
template class God<BaseRangedEnemy>;

BaseEnemy* PlaceGod(int id, Vec2 place) {
    constexpr float kWholeArena = 10;
    BaseEnemy* god = EnemySpawner::Instance()->TakeEnemy(id);
    if (!god) return nullptr;
    god->isHunting = false;
    god->SetPosition(place);
    god->PrepareHunting();
    god->AddRangeAutoAttack();
    god->SetHuntingRange(kWholeArena);
    // TakeEnemy hands him over active. He is switched off last, when place and ranges are set, and
    // the caller switches him on before Appear.
    god->Object().SetActive(false);
    return god;
}

// ---- who walks ----

void BaseGod::SetDirection(Vec2 value) {
    _direction = value;
    timeWaitMoveCurrent = 0;
    // The direction above is stored even when he is busy; only turning and the run clip are left
    // out, as they would break off what he has announced. A stunned god is not busy, so he turns
    // but does not start to run.
    if (IsBusy()) return;
    SetFacingRight(value.x > 0);
    const std::string_view run = ChooseClip(AnimationType::MOVE);
    if (!isStunned && !IsPlaying(run)) SetAnimation(run, true);
}

void BaseGod::OnBarsEmptied(int count) { Log::Info(fmt::format("numberReset: {0}", count)); }

// ---- who shoots ----

void BaseRangedGod::Describe(Type<BaseRangedGod>& t) {
    t.Base<God>();
    t.Field("soundAppear", &BaseRangedGod::soundAppear);
}

void BaseRangedGod::Appear() {
    if (const Sound clip = soundAppear.DrawSound(-1)) SoundManager::Instance().PlaySound(clip);
    God::Appear();
}

void BaseRangedGod::StartHunting() {
    God::StartHunting();
    UpdateManager::Instance().Register(this);
}

std::string_view BaseRangedGod::ChooseClip(AnimationType type) {
    // The constructor has emptied meleeAnimations, so a blow at close range has to borrow a clip
    // for shooting.
    return God::ChooseClip(type == AnimationType::MELEE_ATTACK ? AnimationType::RANGE_ATTACK : type);
}

void BaseRangedGod::ChooseNextTarget() {
    // The first valid one in the order of the list is taken, not the nearest.
    const auto first =
        std::ranges::find_if(enemiesInSight, [](const auto& seen) { return seen && seen->IsValidTarget(); });
    target = first == enemiesInSight.end() ? nullptr : first->Get();
    AIState = target ? AI_STATE::ATTACK : AI_STATE::NONE;
}

void BaseRangedGod::HuntAndWalk() {
    // A target beyond _radiusDetect is kept, not replaced, as long as he can attack; he does not
    // walk towards it.
    if (target && canAttack) {
        if (Distance(Position(), target->Position()) < _radiusDetect) AIState = AI_STATE::ATTACK;
    } else if (readyToAttack) {
        ChooseNextTarget();
    }
}

void BaseRangedGod::HuntAndStrike() {
    if (!target || !target->IsValidTarget()) return OnCancelCombat(), PlayIdleAnim();
    FaceTarget(true);
    UpdateAttackState();
}

// ---- their skills ----

void GodSkill::Describe(Type<GodSkill>& t) {
    t.Base<AnimatedSkill>();
    t.Field("warningEffect", &GodSkill::warningEffect);
}

void GodSkill::Step() {
    // Signs that are gone must be dropped first, because the loop uses each one unchecked.
    std::erase_if(signs, [](const auto& sign) { return !sign; });
    for (const LifeRef<BaseEffect>& sign : signs) {
        sign->myAnim->speed = enemy->GetAnimationSpeed();
        if (enemy->isStunned) sign->ReturnEffect();
    }
}

void GodSkill::PlaySkill() {
    constexpr float kSlowestWindUp = 4;
    if (warningEffect > 0)
        Announce(SkillKit::Show(warningEffect, enemy->Position(), kSlowestWindUp, Reach()));
    // Set before the base class starts the clip, so that he counts as busy from its beginning.
    // Caster throws std::bad_cast when the enemy is no IGod.
    Caster().unbreakableClip = Animation();
    AnimatedSkill::PlaySkill();
}

void GodPassiveSkill::Describe(Type<GodPassiveSkill>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("signEffect", &GodPassiveSkill::signEffect);
}

void GodPassiveSkill::ReadRow(const SkillData& dataSkill) {
    PassiveSkill::ReadRow(dataSkill);
    for (EFFECT_TYPE type : refused) enemy->RefuseEffects(type);
    // Removing before adding keeps a single registration when the row is read again; otherwise one
    // hit would set the skill off twice. The listener below follows the same rule.
    enemy->OnDealDamage -= {this, &GodPassiveSkill::HandleDamage};
    enemy->OnDealDamage += {this, &GodPassiveSkill::HandleDamage};
    EventDispatcher::Instance().RemoveListener(EventID::ResetGodHp,
                                               {this, &GodPassiveSkill::HandleBarEmptied});
    EventDispatcher::Instance().RegisterListener(EventID::ResetGodHp,
                                                 {this, &GodPassiveSkill::HandleBarEmptied});
}

void GodPassiveSkill::HandleDamage(const Hit& hit) {
    if (hit.damage > 0 && hit.attackType == AttackType::RANGED && hit.target && !hit.target->IsDead())
        HandleDealDamage(hit.target);
}
