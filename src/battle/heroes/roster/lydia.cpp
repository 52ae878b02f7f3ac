/*
 * Runs a ranged hero's clips and her four skills: a lane blast, a shot that may burst, a shield
 * that absorbs damage, and a stun with fire after enough hits. ReadLevel loads the numbers, and
 * three of the skills also subscribe there to the hero's events, so that landed shots, hits taken
 * and hits dealt drive them. The blast works through the cast callbacks alone. State kept between
 * callbacks, such as angle, canExplode, expireCoroutine and hitsByEnemy, ties the steps of a skill
 * together.
 */
#include "battle/heroes/roster/lydia.h"

#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/game_play_utils.h"
#include "battle/map/camera_controller.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/columns.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Lydia);
REGISTER_COMPONENT(LydiaSkill0);
REGISTER_COMPONENT(LydiaSkill1);
REGISTER_COMPONENT(LydiaSkill2);
REGISTER_COMPONENT(LydiaSkill3);

// A clip that does not loop gets a watcher for its length, unless she is moving, and a newer
// watcher replaces the older. A looping clip leaves the old watcher running, and EndStuckClip then
// decides by the current clip whether to step in.
void Lydia::PlayClip(std::string_view name, bool loop, std::string_view addIdle, float timeScale) {
    BaseHero::PlayClip(name, loop, addIdle, timeScale);
    if (loop || myState == StateUnit::MOVE) return;
    Stop(stuckClipRoutine);
    stuckClipRoutine = Start(EndStuckClip(GetDurationAnim(name)));
}

Routine Lydia::EndStuckClip(float time) {
    co_await Seconds(time);
    // Two more steps let a clip that was due to follow take over before the check.
    co_await NextStep();
    co_await NextStep();
    // The length serves as the clip's mark: if the current one differs, something else is already
    // playing and must not be cut off.
    if (isDead || animationModule->GetAnimationCurrentDuration() != time) co_return;
    OnCancelCombat();
    PlayIdleAnim();
}

// ---- the blast ----

static constexpr std::string_view kBlastUp = "skill_active_90", kBlastDown = "skill_active_270";

void LydiaSkill0::Describe(Type<LydiaSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("skeletonEffect", &LydiaSkill0::skeletonEffect);
    t.Field("boxCollider", &LydiaSkill0::boxCollider);
    t.Field("audioImpactClip", &LydiaSkill0::audioImpactClip);
}

void LydiaSkill0::AskForClips(ClipNeeds& needs) const {
    for (std::string_view clip : {SKILL_ACTIVE_NAME, kBlastUp, kBlastDown})
        needs.Clip(clip, SKILL_ACTIVE_NAME);
}

void LydiaSkill0::ReadLevel() {
    range = Param(Column::RANGE);
    magicDamage = Param(Column::DAMAGE_MAGIC);
    bonusAttackPercent = Share(Column::BONUS_ATTACK_PERCENT);
    resistanceIgnorePercent = Share(Column::RESISTANCE_IGNORE_PERCENT);
}

// Keeps the angle for OnCastBegin as well as choosing the clip. Facing 90 gives the upward clip,
// -90 the downward one, 0 or 170 the level one. The lower bounds are excluded and the upper ones
// included, so 60 is still level and 120 still up.
std::string_view LydiaSkill0::Animation() {
    angle = DegreesOf(myHero->movementModule->Direction());
    if (angle > 60 && angle <= 120) return kBlastUp;
    return angle > -120 && angle <= -60 ? kBlastDown : SKILL_ACTIVE_NAME;
}

void LydiaSkill0::OnCastBegin() {
    // For a cast at 0 degrees the parent turns to 180, which swings the lane round to the side she
    // faces.
    skeletonEffect->Object().Parent()->SetRotation(angle + 180);
    skeletonEffect->Play(SKILL_ACTIVE_NAME);
    // The box is on from here to the cast event, so that its list can fill before the damage is
    // dealt.
    boxCollider->SetActive(true);
}

void LydiaSkill0::OnCastEvent() {
    // With 100 magic damage, a ranged maximum of 50 and a share of 0.4 this makes 120.
    const float damage = magicDamage + myHero->maxRangedDamage * bonusAttackPercent;
    // A copy, taken before the box goes off, so that neither this nor a dying victim can alter the
    // list during the loop.
    const std::vector<LifeRef<BaseUnit>> victims = boxCollider->list;
    boxCollider->SetActive(false);
    for (const LifeRef<BaseUnit>& unit : victims) {
        if (!unit) continue;
        // The ignored part of the resistance is worked into the amount for each victim, because
        // the hit below carries no such share.
        const float raised = BaseUnit::CalculateDamageIgnoreDefense(
            damage, unit->resistance, resistanceIgnorePercent, DamageType::MAGIC);
        unit->EventGetAttacked({raised, DamageType::MAGIC, AttackType::AOE, myHero.Get(), unit.Get()});
    }
    skeletonEffect->Play(SKILL_ACTIVE_IMPACT);
    SoundManager::Instance().PlaySound(audioImpactClip);
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

void LydiaSkill0::OnBroken() {
    // A cast broken before its event does not reach the switch-off there, and the box would stay
    // on.
    boxCollider->SetActive(false);
    skeletonEffect->Play(IDLE);
}

// ---- the heavy star ----

void LydiaSkill1::Describe(Type<LydiaSkill1>& t) {
    t.Base<BaseSkillHero>();
    t.Field("explodeEffects", &LydiaSkill1::explodeEffects);
}

void LydiaSkill1::ReadLevel() {
    enhancePercent = Share(Column::ENHANCE_PERCENT);
    magicDamage = Param(Column::DAMAGE_MAGIC);
    bonusResistancePercent = Share(Column::BONUS_RESISTANCE_PERCENT);
    region = Param(Column::REGION);
    slowShare = Share(Column::SLOW_PERCENT);
    slowTime = Param(Column::SLOW_TIME);
    Listen(myHero->OnShotLanded, &LydiaSkill1::HandleOnShotLanded);
}

// HandleOnShotLanded asks this too, and each call makes a fresh roll. The base check stands first,
// so battleDice is drawn from only when that check passes.
bool LydiaSkill1::DecidesToCast() {
    return BaseSkillHero::DecidesToCast() && RandomUtils::RollChance(enhancePercent, battleDice) &&
           myHero->target && !myHero->target->IsDead() &&
           myHero->attackModule->AttackTypeUnit == AttackType::RANGED;
}

// It is one of her shots: as quick as they are, and the next may follow at once.
float LydiaSkill1::PlayAnimation(std::string_view clip) {
    const float speed = myHero->AttackAnimationSpeedTimeScale;
    myHero->PlayClip(clip, false, {}, speed);
    // A clip of 1 second at speed 2 takes 0.5, and the wait for her next attack restarts with the
    // same figure.
    const float length = myHero->GetDurationAnim(clip) / speed;
    myHero->RestartAttackWait(length);
    return length;
}

void LydiaSkill1::OnCastBegin() {
    // Arms one burst, not one particular star: the first landing that passes the checks in
    // HandleOnShotLanded spends it.
    canExplode = true;
    SkillKit::Adorn(EffectIdConstants::LYDIA_SWELLING_STAR, myHero.Get());
}

void LydiaSkill1::OnCastEvent() {
    // Her attack type may have turned to melee since the cast was decided, and then a plain attack
    // takes the star's place.
    if (myHero->attackModule->AttackTypeUnit == AttackType::MELEE) return myHero->Attack();
    myHero->shotTarget = myHero->target;
    myHero->AttackRange();
}

void LydiaSkill1::HandleOnShotLanded() {
    // canExplode is tested first, so an unarmed landing costs no roll. A failed roll leaves it
    // armed for the next landing.
    if (!canExplode || !DecidesToCast()) return;
    canExplode = false;
    const Vec2 place = myHero->LastBulletFinishPosition;
    SkillKit::Show(myHero->BySkin(explodeEffects), place);
    SkillKit::OpenCircle({.center = place, .radius = region, .time = 0.2f},
                         {this, &LydiaSkill1::HandleInRangeCollider});
}

void LydiaSkill1::HandleInRangeCollider(BaseUnit* unit) {
    SkillKit::Slow(unit, slowShare * 100, slowTime);
    // Her resistance at this moment counts: 60 damage plus 40 resistance at a share of 0.5 makes
    // 80.
    myHero->EventAttack({magicDamage + myHero->resistance * bonusResistancePercent, DamageType::MAGIC,
                         AttackType::AOE, myHero.Get(), unit});
}

// ---- the shield ----

void LydiaSkill2::Describe(Type<LydiaSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("skeletonEffect", &LydiaSkill2::skeletonEffect);
}

void LydiaSkill2::ReadLevel() {
    hpPercent = Share(Column::HP_PERCENT);
    damage = Param(Column::DAMAGE);
    resistancePercent = Share(Column::RESISTANCE_PERCENT);
    attackSpeedPercent = Share(Column::ATTACK_SPEED_PERCENT);
    time = Param(Column::TIME);
    Listen(myHero->OnTakeDamage, &LydiaSkill2::HandleOnTakeDamage);
    skeletonEffect->SetActive(false);
}

// The comparison is strict, and during a hit it sees her health before the loss. With 1000 health
// and a share of 0.3, a hit that takes her from 310 to 250 raises nothing; the next one can.
bool LydiaSkill2::DecidesToCast() {
    return BaseSkillHero::DecidesToCast() && !myHero->isDead &&
           myHero->health < myHero->maxHealth * hpPercent;
}

// It hears of a hit before she feels it.
void LydiaSkill2::HandleOnTakeDamage(const Hit& hit) {
    if (hit.damage <= 0 || hit.damageType == DamageType::KO) return;
    if (DecidesToCast()) CastByItself();
    // Used up exactly it still stands, but must not stand against everything after that.
    if (expireCoroutine) damageIgnoreCurrent -= hit.damage;
}

void LydiaSkill2::OnCastBegin() {
    BaseHero& hero = *myHero;
    skeletonEffect->SetActive(true);
    // An older countdown left running would take the new shield down at its own end.
    Stop(expireCoroutine);
    hero.SetImmortal(time);
    damageIgnoreCurrent = damage + hero.resistance * resistancePercent;
    expireCoroutine = Start(IEExpire(time));
    AffectStatEffect::Start(attackSpeedPercent, true, &hero, &hero, EFFECT_TYPE::BUFF, StatType::ATTACK_SPEED,
                            true, time);
    HoldCaster(2, false);
}

// Checks at every step for three endings: time over, amount below zero, or death. With 250 to
// absorb, a hit of 300 leaves -50 and the loop ends before its time, so the immortality has to be
// withdrawn by hand.
Routine LydiaSkill2::IEExpire(float left) {
    while (left >= 0 && damageIgnoreCurrent >= 0 && !myHero->isDead) {
        co_await NextStep();
        left -= TimeManager::GetDeltaTime();
    }
    myHero->SetImmortal(false);
    // Only the skill state is cleared, so that a state entered in the meantime is kept.
    if (myHero->myState == StateUnit::SKILL) myHero->SetState(StateUnit::IDLE);
    skeletonEffect->SetActive(false);
    damageIgnoreCurrent = 0;
    // Zero tells HandleOnTakeDamage that no shield is up, so later hits are not deducted.
    expireCoroutine = 0;
}

// ---- star fire ----

void LydiaSkill3::ReadLevel() {
    stack = Param(Column::STACK);
    time = Param(Column::TIME);
    ignitePercent = Share(Column::IGNITE_PERCENT);
    hitsByEnemy.clear();
    Listen(myHero->OnDealDamage, &LydiaSkill3::HandleOnDealDamage);
}

void LydiaSkill3::HandleOnDealDamage(const Hit& hit) {
    BaseUnit* unit = hit.target;
    // IncreaseStack changes the count, so it must stay last: a hit counts only when the other
    // tests let it through. Hits of zero damage count, and with a stack of 4 the fourth one
    // triggers.
    if (hit.damage < 0 || !unit || !GamePlayUtils::IsAttackOrSkill(hit.attackType) || !DecidesToCast() ||
        static_cast<float>(IncreaseStack(unit)) < stack)
        return;
    // Emptied before the effects are laid, so that any hit they cause begins a new count.
    ClearStack(unit);
    SkillKit::Stun(unit, time);
    SkillKit::Poison(unit, unit->maxHealth * ignitePercent, time, myHero.Get(),
                     {.effectId = EffectIdConstants::EFFECT_IGNITE_YELLOW});
}

int LydiaSkill3::IncreaseStack(BaseUnit* unit) {
    // Clearing out dead and vanished enemies at each count keeps the list from growing through the
    // battle.
    std::erase_if(hitsByEnemy, [](const auto& entry) { return !entry.first || entry.first->IsDead(); });
    for (auto& [known, hits] : hitsByEnemy)
        if (known == unit) return ++hits;
    return hitsByEnemy.emplace_back(unit, 1).second;
}

void LydiaSkill3::ClearStack(const BaseUnit* unit) {
    std::erase_if(hitsByEnemy, [&](const auto& entry) { return entry.first == unit; });
}
