/*
 * Runs a boss fight in two forms. The first bites, shoots and casts three skills, and on her death
 * puts a second enemy in her place before her own death runs its course. The second strikes with
 * alternating blows, gathers units for a leap, sets down a poison cloud and swaps between two
 * shields. The shield skill writes weaverShields and the damage handlers read it. In both forms,
 * ReadRow must give a circle its action before PlaySkill opens it.
 */
#include "battle/enemies/late/weaver.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/bullets/range_bullets.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/find_random_unit.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/geometry.h"
#include "battle/map/map_controller.h"
#include "engine/animation/puppet.h"
#include "engine/draw/effects.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Weaver);
REGISTER_COMPONENT(WeaverSkill0);
REGISTER_COMPONENT(WeaverSkill1);
REGISTER_COMPONENT(WeaverSkill2);
REGISTER_COMPONENT(UnboundWeaver);
REGISTER_COMPONENT(UnboundWeaverSkill0);
REGISTER_COMPONENT(UnboundWeaverSkill1);
REGISTER_COMPONENT(UnboundWeaverSkill2);

// A spider's head is not above her middle.
static Routine WaitUpdatePointHeadEffect(BaseEnemy* spider) {
    // The loop ends with her life, so OnEnable has to start it again for the next one. The first
    // update comes after half a second.
    do {
        co_await Seconds(0.5f);
        spider->headEffectOffset =
            EffectPoint::EffectPointFollowAnim(spider->headEffectOffset, spider->myAnimSkeleton->Object());
    } while (!spider->IsDead());
}

// ---- the first form ----

void Weaver::Describe(Type<Weaver>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("_idBullet", &Weaver::_idBullet);
    t.Field("_idEffectBulletImpact", &Weaver::_idEffectBulletImpact);
    t.Field("_speedBullet", &Weaver::_speedBullet);
    t.Field("_radiusImpactBulletRange", &Weaver::_radiusImpactBulletRange);
    t.Field("blockerPlace", &Weaver::blockerPlace);
    t.Field("_idMiniBoss", &Weaver::_idMiniBoss);
    t.Field("unravelEffect", &Weaver::unravelEffect);
}

void Weaver::OnEnable() {
    // Without this, a Weaver enabled again after a death would skip both the second form and the
    // base class's handling of her next death.
    hasRisen = false;
    BaseRangedEnemy::OnEnable();
    Start(WaitUpdatePointHeadEffect(this));
}

void Weaver::SetDirection(Vec2 value) {
    // While she is stunned she keeps her facing, and with it the side where her blocker stands.
    if (!isStunned) BaseEnemy::SetDirection(value);
}

bool Weaver::IsInStrikingRange() const {
    // The two reaches add up: with 0.5 for her and 0.4 for the target, she strikes when they are
    // less than 0.9 apart.
    return target && Distance(target->Position(), Position()) < meleeDistance + target->meleeDistance;
}

void Weaver::Attack() {
    // Twice the full health, so a target with 150 is hit for 300 however healthy it is.
    if (target) EventAttack({target->maxHealth * 2, DamageType::KO, AttackType::AOE, this, target.Get()});
}

void Weaver::AttackRange() {
    if (!shotTarget) return;
    if (auto* venom = PutBullet<WeaverSpit>(_idBullet, GetFirePoint()))
        venom->Init(RollRangedDamage(), _speedBullet, this, shotTarget.Get(), _idEffectBulletImpact,
                    _radiusImpactBulletRange);
}

void Weaver::HandleOnGetKilled(const Hit& hit) {
    // The flag is set before anything else happens, so a second call in the same life returns here
    // and cannot raise another form.
    if (std::exchange(hasRisen, true)) return;
    // First, or the battle would be won between the two.
    RaiseSecondForm();
    BaseRangedEnemy::HandleOnGetKilled(hit);
}

void Weaver::RaiseSecondForm() {
    BaseEnemy* unbound = EnemySpawner::Instance()->TakeEnemy(_idMiniBoss);
    // With no enemy to be had for this id, the caller goes on and she dies an ordinary death.
    if (!unbound) return;
    SkillKit::Show(unravelEffect, Position());
    unbound->gate = gate;
    // In an arena there is no lane to join, and OnNewEnemySpawned is not raised from here.
    if (BattleMode::Current().isArena)
        return unbound->JoinArena(Position(), huntingCircle ? _radiusDetect : attackRange);
    unbound->Init(&MapController::Instance()->LaneOf(gate, true));
    // She goes on from the point of the lane and the place where the first form fell, not from the
    // gate.
    unbound->PutOnLane(currentPoint, Position());
    unbound->EndHiding();
    EventManager::OnNewEnemySpawned(unbound);
}

void WeaverSkill0::Describe(Type<WeaverSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeSkill", &WeaverSkill0::_rangeSkill).Required();
    t.Field("radius", &WeaverSkill0::radius);
    t.Field("giftEffect", &WeaverSkill0::giftEffect);
}

void WeaverSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    _arrayIdEnemyBuff = ListedEnemies();
    // The circle lets everybody through, because guests limits how many are dressed. A limit on
    // the circle would also be used up by units that BuffEnemy turns away.
    _rangeSkill->Init(CastCircle::kEverybody, radius, {this, &WeaverSkill0::BuffEnemy});
}

void WeaverSkill0::PlaySkill() {
    // Reset before the circle opens, since BuffEnemy counts against it from the first unit that
    // enters.
    _countEnemyBuff = 0;
    AnimatedSkill::PlaySkill();
    _rangeSkill->OpenFor(GetDurationSkill());
}

void WeaverSkill0::BuffEnemy(BaseUnit* unit) {
    auto* wearer = dynamic_cast<BaseEnemy*>(unit);
    // The skin doubles as the mark of a unit already dressed. Without that check a later cast
    // would multiply its stats again. Units turned away here take none of the places.
    if (!wearer || _countEnemyBuff >= guests || std::ranges::count(_arrayIdEnemyBuff, unit->id) == 0 ||
        unit->myAnimSkeleton->Skin() == SKIN_POWER)
        return;
    ++_countEnemyBuff;
    unit->myAnimSkeleton->SetSkin(std::string(SKIN_POWER));
    // The gain is worked out from the health the unit has now, not from its full health: at 80
    // health and a growth of 0.5, 40 is passed on.
    unit->RaiseMaxHealth(unit->health * growth);
    wearer->ShowHealthBar();
    // These are changed in place and nothing here takes the growth back. With a growth of 0.5, an
    // armor of 10 becomes 15.
    for (float* stat : {&unit->minDamage, &unit->maxDamage, &unit->armor, &unit->resistance})
        *stat *= 1 + growth;
    SkillKit::Show(giftEffect, unit->EffectHeadPoint());
}

void WeaverSkill1::Describe(Type<WeaverSkill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idBullet", &WeaverSkill1::_idBullet);
    t.Field("_speedBullet", &WeaverSkill1::_speedBullet);
    t.Field("_posBullet", &WeaverSkill1::_posBullet);
}

void WeaverSkill1::OnHit() {
    // The victim is chosen when the cast hits, not when it starts, and need not be her target. If
    // there is none, the cast passes without a web.
    BaseUnit* victim = FindRandomUnit::ChooseOne();
    if (!victim) return;
    if (auto* web = PutBullet<WeaverWeb>(_idBullet, enemy->PointBesideBody(_posBullet)))
        web->Init(_speedBullet, webTime, enemy.Get(), victim);
}

void WeaverSkill2::Describe(Type<WeaverSkill2>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idEffectPoison", &WeaverSkill2::_idEffectPoison);
}

void WeaverSkill2::OnHit() {
    for (const BaseUnit* unit : FindRandomUnit::ChooseSeveral(pools)) {
        auto* pool = PutEffect<WeaverPool>(_idEffectPoison, unit->Position());
        // Each turn asks for the same effect, so when one cannot be had the remaining units are
        // left out too.
        if (!pool) return;
        pool->InitEffect(enemy.Get(), {damage, interval, slowness, poolTime});
    }
}

// ---- the second form ----

void UnboundWeaver::Describe(Type<UnboundWeaver>& t) {
    t.Base<BaseEnemy>();
    t.Field("blockerPlace", &UnboundWeaver::blockerPlace);
    t.Field("_cacheEffectAttackMelee", &UnboundWeaver::_cacheEffectAttackMelee).Required();
}

void UnboundWeaver::OnEnable() {
    BaseEnemy::OnEnable();
    Start(WaitUpdatePointHeadEffect(this));
}

// Just one kind is stopped at a time: PHYSICAL while that shield is up, MAGIC while it is not.
// Other kinds, such as KO, pass both shields.
bool UnboundWeaver::IsShieldedAgainst(DamageType type) const {
    return type == (weaverShields.isPhysicalShield ? DamageType::PHYSICAL : DamageType::MAGIC);
}
// Shielded damage is dropped whole, here and in TakeDamage, so the base class never sees it. Both
// need the check, as either may be called.
void UnboundWeaver::HandleOnTakeDamage(const Hit& hit) {
    if (!IsShieldedAgainst(hit.damageType)) BaseEnemy::HandleOnTakeDamage(hit);
}
void UnboundWeaver::TakeDamage(const Hit& hit) {
    if (!IsShieldedAgainst(hit.damageType)) BaseEnemy::TakeDamage(hit);
}

std::string_view UnboundWeaver::ChooseClip(AnimationType type) {
    if (type != AnimationType::MELEE_ATTACK) return BaseEnemy::ChooseClip(type);
    // The same flag picks clip and sound, so the two entries of meleeAnimations and of the sounds
    // must be in the same order. Both lists are read at 0 and 1.
    return ClipName(meleeAnimations.at(_isFirstMeleeType ? 0 : 1));
}

void UnboundWeaver::PlayAttackSound() {
    // With fewer than two sounds none is played from here, rather than reading past the end.
    if (AttackSound.Audios.size() >= 2)
        SoundManager::Instance().PlaySound(AttackSound.Audios[_isFirstMeleeType ? 0 : 1]);
}

void UnboundWeaver::RegisterAnimationEvents() {
    BaseEnemy::RegisterAnimationEvents();
    SubscribeAnimationEvent({this, &UnboundWeaver::PlayEffectAttackMelee}, ATTACK_MELEE_NAME);
}

void UnboundWeaver::PlayEffectAttackMelee() {
    // The flag turns at the event inside the animation, so the next call of ChooseClip takes the
    // other needle.
    _isFirstMeleeType = !_isFirstMeleeType;
    _cacheEffectAttackMelee->Object().SetWorldPosition(PointBesideBody(blockerPlace) + Vec2{0, 0.4f});
    _cacheEffectAttackMelee->Play();
}

void UnboundWeaverSkill0::Describe(Type<UnboundWeaverSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_collider", &UnboundWeaverSkill0::_collider).Required();
    t.Field("_radius", &UnboundWeaverSkill0::_radius);
    t.Field("_effect1", &UnboundWeaverSkill0::_effect1).Required();
    t.Field("_effect2", &UnboundWeaverSkill0::_effect2).Required();
    t.Field("_effect3", &UnboundWeaverSkill0::_effect3).Required();
}

void UnboundWeaverSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    _collider->Init(CastCircle::kEverybody, _radius, {this, &UnboundWeaverSkill0::Collect});
    Hide();
}

void UnboundWeaverSkill0::PlaySkill() {
    // A cast that was stopped before OnHit leaves its units in the list, and they would be struck
    // by this one.
    _listUnit.clear();
    _collider->OpenFor(GetDurationSkill());
    AnimatedSkill::PlaySkill();
    // The old routine ends by hiding the stages, which would put out those of the new cast if it
    // were still running.
    Stop(showing);
    Hide();
    showing = Start(ShowStages());
}

Routine UnboundWeaverSkill0::ShowStages() {
    static constexpr float kWaits[] = {0.35f, 0.4f, 0.8f};
    // The waits add up: the stages light 0.35, 0.75 and 1.55 seconds after the start.
    for (int stage = 0; stage < 3; ++stage) {
        co_await Seconds(kWaits[stage]);
        if (enemy->myAnimSkeleton->Current() != Animation()) break;  // she was stopped
        (stage == 0 ? _effect1 : stage == 1 ? _effect2 : _effect3)->SetActive(true);
    }
    // The third stage, if it was reached, stays for another second after the first two go out.
    _effect1->SetActive(false);
    _effect2->SetActive(false);
    co_await Seconds(1);
    Hide();
}

void UnboundWeaverSkill0::Hide() {
    for (const Ref<SceneObject>& stage : {_effect1, _effect2, _effect3}) stage->SetActive(false);
}

void UnboundWeaverSkill0::OnHit() {
    // Closed before the loop, because Collect adds to the list that is being walked.
    _collider->SetActiveCollider(false);
    // A unit that is gone by now is skipped. With damage 50 and healthPart 0.2, one with 300
    // health left is struck for 110.
    for (const LifeRef<BaseUnit>& unit : _listUnit)
        if (unit)
            enemy->EventAttack({damage + unit->health * healthPart, DamageType::PHYSICAL, AttackType::MELEE,
                                enemy.Get(), unit.Get()});
    _listUnit.clear();
}

void UnboundWeaverSkill1::Describe(Type<UnboundWeaverSkill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idEffectPoison", &UnboundWeaverSkill1::_idEffectPoison);
    t.Field("_posPoison", &UnboundWeaverSkill1::_posPoison);
    t.Field("signEffect", &UnboundWeaverSkill1::signEffect);
}

void UnboundWeaverSkill1::PlaySkill() {
    AnimatedSkill::PlaySkill();
    SkillKit::Show(signEffect, enemy->PointBesideBody(_posPoison), 1.2f);
}

void UnboundWeaverSkill1::OnHit() {
    // The point is worked out again here, so the cloud appears beside her as she stands now, even
    // if she has moved since the sign was shown.
    if (auto* cloud = EffectSpawner::Instance()->TakeEffect<WeaverPoisonCloud>(_idEffectPoison))
        cloud->InitEffect(enemy->PointBesideBody(_posPoison), enemy.Get());
}

void UnboundWeaverSkill2::Describe(Type<UnboundWeaverSkill2>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("_effectPhysicalShield", &UnboundWeaverSkill2::_effectPhysicalShield).Required();
    t.Field("_effectMagicShield", &UnboundWeaverSkill2::_effectMagicShield).Required();
}

void UnboundWeaverSkill2::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnGetKilled += {this, &UnboundWeaverSkill2::HandleOnGetKilled};
}

void UnboundWeaverSkill2::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    RaiseShield(true);
}

// Each shield sets the timer for the next one, which keeps the two taking turns. With a shieldTime
// of 0 no timer is set and the first shield stays. The cast to a reference throws if the skill
// sits on another kind of enemy.
void UnboundWeaverSkill2::RaiseShield(bool isPhysical) {
    dynamic_cast<UnboundWeaver&>(*enemy).weaverShields.isPhysicalShield = isPhysical;
    _effectPhysicalShield->SetActive(isPhysical);
    _effectMagicShield->SetActive(!isPhysical);
    enemy->PlaySkillSound(isPhysical ? 2 : 3);
    if (shieldTime > 0) TimerService::Instance().Invoke(this, &UnboundWeaverSkill2::ChangeShield, shieldTime);
}

void UnboundWeaverSkill2::ChangeShield() {
    // A timer may still be pending when she dies. This check keeps it from lighting a shield again
    // after HandleOnGetKilled, and ends the chain. The visible shield tells which comes next.
    if (!enemy->IsDead()) RaiseShield(!_effectPhysicalShield->IsSelfActive());
}

void UnboundWeaverSkill2::HandleOnGetKilled(const Hit&) {
    _effectPhysicalShield->SetActive(false);
    _effectMagicShield->SetActive(false);
}
