/*
 * Drives a boss with three cast skills and one passive. For the cast skills PlaySkill starts the
 * clip, OnHit does the work, and timers or coroutines carry on from there. Damage for beams and
 * laser is worked out in ReadRow and handed over as a plain struct. The sphere is an enemy of its
 * own, whose death ends the stat changes tied to it and may bring the next one. The shield is one
 * flag, which SolGod::TakeDamage reads before it lets a hit through.
 */
#include "battle/enemies/gods/sol_god.h"

#include <numbers>

#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "engine/animation/puppet.h"
#include "engine/animation/tween.h"
#include "engine/physics/ground.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(SolGod);
REGISTER_COMPONENT(SolGodSkill0);
REGISTER_COMPONENT(SolSphere);
REGISTER_COMPONENT(SolGodSkill1);
REGISTER_COMPONENT(EffectLaserSolGod);
REGISTER_COMPONENT(SolGodSkill2);
REGISTER_COMPONENT(SolGodSkill3);

static constexpr float kFullTurn = 2 * std::numbers::pi_v<float>;

void SolGod::Describe(Type<SolGod>& t) {
    t.Base<BaseRangedGod>();
    t.Field("_skill3", &SolGod::_skill3);
}

void SolGod::TakeDamage(const Hit& hit) {
    if (hit.damageType != DamageType::PHYSICAL || !_skill3->ignoresPhysicalDamage)
        BaseRangedGod::TakeDamage(hit);
}

void SolGod::PrepareTaunt(BaseUnit* hero, float timeMove) {
    const bool wasHeld = std::exchange(isHeld, true);  // he keeps his pose while he is dragged
    BaseRangedGod::PrepareTaunt(hero, timeMove);
    // The old value comes back, not plain false: a taunt in the middle of the laser's charge must
    // leave him held until Release lets go.
    isHeld = wasHeld;
}

// ---- the sunbeams ----

void SolGodSkill0::Describe(Type<SolGodSkill0>& t) {
    t.Base<GodSkill>();
    t.Field("_radiusRandomPoint", &SolGodSkill0::_radiusRandomPoint);
    t.Field("_idEffect", &SolGodSkill0::_idEffect);
}

void SolGodSkill0::ReadRow(const SkillData& dataSkill) {
    GodSkill::ReadRow(dataSkill);
    // Fixed when the row is read, from the initial ranged damage, so later changes of
    // maxRangedDamage do not reach the beams. With damage 100, shotPart 0.5 and an initial 80 a
    // beam carries 140.
    strike = {damage + shotPart * enemy->maxRangedDamageInit, untilStrike, slowness, slowTime};
}

// The wait also follows the last beam, and a beam that cannot be had still takes up its turn.
// Three beams with untilNext 0.5 come at 0, 0.5 and 1 second.
Routine SolGodSkill0::CallBeams() {
    for (int left = beams; left > 0; --left) {
        if (auto* beam = PutEffect<Sunbeam>(_idEffect, GetRandomPoint()))
            beam->InitEffect(enemy.Get(), strike);
        co_await Seconds(untilNext);
    }
}

Vec2 SolGodSkill0::GetRandomPoint() const {
    const float angle = RandomUtils::RangeFloat(0, kFullTurn, battleDice);
    return Vec2{std::sin(angle), std::cos(angle)} * _radiusRandomPoint;
}

// ---- the sphere ----

void SolSphere::Describe(Type<SolSphere>& t) {
    t.Base<BaseEnemy>();
    t.Field("_rotationRadius", &SolSphere::_rotationRadius);
}

void SolSphere::AskForClips(ClipNeeds& needs) const {
    BaseEnemy::AskForClips(needs);
    needs.Clip(Anim::APPEAR_NAME);
}

// _god must be set before Appear starts, because GetPos reckons from him. With isOrbiting off the
// sphere ignores hits, and UpdateManually leaves it alone until Appear has brought it up.
void SolSphere::ComeOutOf(BaseEnemy* god) {
    _god = god;
    isOrbiting = false;
    AIState = AI_STATE::NONE;
    PrepareHunting();
    SetPosition(god->Position());
    myAnimSkeleton->order = 1;  // never hidden behind him
    Start(Appear());
}

Routine SolSphere::Appear() {
    constexpr float kWayUp = 1;
    PlayAttack(Anim::APPEAR_NAME);
    co_await Seconds(GetAnimationLength(Anim::APPEAR_NAME));
    Tween::MoveWorld(Object(), GetPos(_angle), kWayUp);
    co_await Seconds(kWayUp);
    isOrbiting = true;
    SetLayer(LayerConstants::ENEMY);
}

// The orbit is a flattened ring lifted above him. With radius 2.6, angle 0 gives 2.6 to the side
// and 2 up; a quarter turn gives 0 and 1.3 + 2 = 3.3 up.
Vec2 SolSphere::GetPos(float angle) const {
    constexpr float kLift = 2;
    return _god->Position() + Vec2{std::cos(angle), std::sin(angle) / 2} * _rotationRadius + Vec2{0, kLift};
}

void SolSphere::UpdateManually() {
    if (!isOrbiting || isDead) return;
    SetPosition(GetPos(_angle));
    // moveSpeed counts as radians per second here: at 1 a round takes about 6.3 seconds. The
    // remainder keeps the angle within one turn, so it does not lose precision by growing.
    _angle = std::fmod(_angle + TimeManager::GetDeltaTime() * moveSpeed, kFullTurn);
}

Vec2 SolSphere::GetFuturePosition(float time) const {
    return isOrbiting && !isDead ? GetPos(_angle + (TimeManager::GetDeltaTime() + time) * moveSpeed)
                                 : Position();
}

void SolSphere::TakeDamage(const Hit& hit) {
    if (isOrbiting) BaseEnemy::TakeDamage(hit);
}

void SolGodSkill1::Describe(Type<SolGodSkill1>& t) {
    t.Base<GodSkill>();
    t.Field("_collider", &SolGodSkill1::_collider);
    t.Field("sweatEffect", &SolGodSkill1::sweatEffect);
}

void SolGodSkill1::OnWake() {
    GodSkill::OnWake();
    _collider->UnitInRange += {this, &SolGodSkill1::Weaken};
}

void SolGodSkill1::ReadRow(const SkillData& dataSkill) {
    GodSkill::ReadRow(dataSkill);
    _collider->Object().SetScale({Reach(), Reach()});
    EnemySpawner::Instance()->PreLoadEnemy(EnemyIdConstants::SOL_SPHERE);
}

void SolGodSkill1::SetStateCollider(bool isOn) { _collider->Object().SetActive(isOn); }

void SolGodSkill1::PlaySkill() {
    GodSkill::PlaySkill();
    HoldCaster(3);
}

// Three cases. A living sphere: the cast is put by as one due sphere, however many casts follow. A
// fallen one whose successor is already due: nothing, since the timer of HandleSphereFallen brings
// it. Otherwise a sphere comes now.
void SolGodSkill1::OnHit() {
    if (_solSphere && !_solSphere->IsDead()) _dataSkill.isNextSphereDue = true;
    if (!_dataSkill.isNextSphereDue) SummonSphere();
}

static SkillKit::StatOptions WhileSphereLives(BaseUnit* god) {
    return {.by = god, .isStackable = true, .ignoresDebuffRules = true};
}

void SolGodSkill1::SummonSphere() {
    _dataSkill.isNextSphereDue = false;
    _solSphere = dynamic_cast<SolSphere*>(EnemySpawner::Instance()->TakeEnemy(EnemyIdConstants::SOL_SPHERE));
    if (!_solSphere) return;
    BaseEnemy* god = enemy.Get();
    _solSphere->ComeOutOf(god);
    _solSphere->OnGetKilled += {this, &SolGodSkill1::HandleSphereFallen};
    SetStateCollider(true);
    const float sooner = StatsUtils::GetAttackSpeedIncrease(haste, god->attackTime);
    // Weaken adds its effects to this same list, so HandleSphereFallen can end the god's gains and
    // the victims' losses in one pass. They last UNTIL_REMOVED, so an effect left out of the list
    // could outlive the sphere.
    _dataSkill.ListAffectSkill = {
        SkillKit::RaiseByPart(god, StatType::CRIT_DAMAGE, critDamage, UNTIL_REMOVED, WhileSphereLives(god)),
        SkillKit::Raise(god, StatType::ATTACK_SPEED, sooner, UNTIL_REMOVED, WhileSphereLives(god))};
}

void SolGodSkill1::Weaken(BaseUnit* unit) {
    const bool isVictim = std::find(_listVictims.begin(), _listVictims.end(), unit) != _listVictims.end();
    if (isVictim || !unit->IsValidTarget()) return;
    const SkillKit::StatOptions options = WhileSphereLives(enemy.Get());
    _dataSkill.ListAffectSkill.push_back(
        SkillKit::LowerByPart(unit, StatType::CRIT_DAMAGE, critDamage, UNTIL_REMOVED, options));
    _dataSkill.ListAffectSkill.push_back(
        SkillKit::LowerByPart(unit, StatType::ATTACK_SPEED, haste, UNTIL_REMOVED, options));
    // back() is the attack speed effect just added, so this must stay behind the second push.
    SkillKit::Adorn(sweatEffect, _dataSkill.ListAffectSkill.back().Get());
    _listVictims.push_back(unit);
    // HandleSphereFallen clears the list without unsubscribing, so a unit weakened under an
    // earlier sphere may still be bound; taking the handler off first keeps it at one.
    unit->OnGetKilled -= {this, &SolGodSkill1::ForgetVictim};
    unit->OnGetKilled += {this, &SolGodSkill1::ForgetVictim};
}

void SolGodSkill1::ForgetVictim(const Hit& hit) {
    std::erase_if(_listVictims, [&](const auto& victim) { return victim == hit.target; });
}

void SolGodSkill1::HandleSphereFallen(const Hit&) {
    _solSphere->OnGetKilled -= {this, &SolGodSkill1::HandleSphereFallen};
    for (const LifeRef<AffectStatEffect>& effect : std::exchange(_dataSkill.ListAffectSkill, {}))
        if (effect) effect->Expire();
    ClearListVictim();
    if (!_dataSkill.isNextSphereDue) return;
    const float fall = _solSphere->GetAnimationLength(_solSphere->ChooseClip(AnimationType::DIE));
    // isNextSphereDue stays true through the death clip, which stops OnHit from summoning a second
    // sphere meanwhile.
    TimerService::Instance().Invoke(this, &SolGodSkill1::SummonSphere, fall);
}

// ---- the laser ----

void EffectLaserSolGod::Describe(Type<EffectLaserSolGod>& t) {
    t.Base<Component>();
    t.Field("area", &EffectLaserSolGod::area);
    t.Field("look", &EffectLaserSolGod::look);
    t.Field("mirror", &EffectLaserSolGod::mirror);
    t.Field("_posEndLaser", &EffectLaserSolGod::_posEndLaser);
    t.Field("_distanceForceTarget", &EffectLaserSolGod::_distanceForceTarget);
}

void EffectLaserSolGod::OnWake() { area->entered += {this, &EffectLaserSolGod::OnEnter}; }

// The box runs from this object to the victim: its middle lies half way along, and it is turned in
// degrees. For a way of (3, 4) the length is 5, the offset 2.5 and the turn about 53. It is shaped
// before it is switched on, so that nobody meets the shape of the last shot.
void EffectLaserSolGod::Fire(Vec2 from, const BaseUnit& victim) {
    constexpr float kBurnsFor = 0.7f;
    const Vec2 way = victim.Position() - Object().WorldPosition();
    area->size.x = way.Length();
    area->offset = {way.Length() / 2, 0};
    area->Object().SetRotation(std::atan2(way.y, way.x) / kDegToRad);
    area->Object().SetActive(true);
    mirror->SetWorldPosition(from);
    _posEndLaser->SetWorldPosition(victim.Position());
    look->SetActive(true);
    TimerService::Instance().Invoke(this, &EffectLaserSolGod::ExtinguishLaser, kBurnsFor);
}

void EffectLaserSolGod::ExtinguishLaser() {
    area->Object().SetActive(false);
    look->SetActive(false);
}

void EffectLaserSolGod::OnEnter(const Contact& contact) {
    const LifeRef<BaseUnit> unit = UnitOf(contact);
    if (!unit || !unit->IsValidTarget()) return;
    BaseEnemy* god = _dataSkill2.Enemy.Get();
    god->EventAttack({_dataSkill2.Damage, DamageType::MAGIC, AttackType::AOE, god, unit.Get()});
    if (unit && !unit->IsDead()) Start(StunTarget(unit));
}

Routine EffectLaserSolGod::StunTarget(LifeRef<BaseUnit> unit) {
    constexpr float kPush = 0.2f;
    PushBack(*unit, kPush);
    co_await Seconds(kPush);
    SkillKit::Stun(unit.Get(), _dataSkill2.TimeStun);
}

// The step is one unit of length, straight away from the laser's object. With a limit of 4, a unit
// at 3 goes to 4; one at 5 keeps its place but is stunned all the same.
void EffectLaserSolGod::PushBack(BaseUnit& unit, float duration) const {
    const Vec2 away = unit.Position() - Object().WorldPosition();
    const Vec2 place = unit.Position() + away.Normalized();
    // Nobody is pushed to where he could not walk back from.
    if (away.Length() <= _distanceForceTarget && Ground::IsWalkable(place))
        Tween::MoveWorld(unit.Object(), place, duration);
}

void SolGodSkill2::Describe(Type<SolGodSkill2>& t) {
    t.Base<GodSkill>();
    t.Field("laser", &SolGodSkill2::laser);
    t.Field("chargeEffect", &SolGodSkill2::chargeEffect);
    t.Field("aimEffect", &SolGodSkill2::aimEffect);
}

void SolGodSkill2::ReadRow(const SkillData& dataSkill) {
    GodSkill::ReadRow(dataSkill);
    laser->_dataSkill2 = {enemy, stunTime, damage + shotPart * enemy->maxRangedDamage};
}

// A living shotTarget goes before the plain target, and the result may be null. It is asked anew
// at the charge and at the shot, so the beam can strike another unit than the one first marked.
BaseUnit* SolGodSkill2::Aim() const {
    BaseUnit* fixed = dynamic_cast<BaseRangedEnemy&>(*enemy).shotTarget.Get();
    return fixed && !fixed->IsDead() ? fixed : enemy->target.Get();
}

// The clip itself waits for Release. With untilShot 3.5 he gathers light for 1.5 seconds and both
// effects last 1.5 + 0.7 = 2.2; with untilShot 2 or less there is no charge time. GetDurationSkill
// adds the same charge.
void SolGodSkill2::PlaySkill() {
    constexpr float kUntilBeam = 0.7f;  // of his clip
    Caster().isHeld = true;
    if (const BaseUnit* victim = Aim()) enemy->TurnTo(victim->Position());
    SkillKit::Show(chargeEffect, FirePoint(), TimeCharge() + kUntilBeam);
    SkillKit::ShowOn(aimEffect, Aim(), TimeCharge() + kUntilBeam);
    TimerService::Instance().Invoke(this, &SolGodSkill2::Release, TimeCharge());
}

void SolGodSkill2::Release() {
    Caster().isHeld = false;
    GodSkill::PlaySkill();
    HoldCaster(3);
}

void SolGodSkill2::OnHit() {
    const BaseUnit* victim = Aim();
    if (!victim) return;
    enemy->TurnTo(victim->Position());
    laser->Fire(FirePoint(), *victim);
}

// ---- the shield ----

void SolGodSkill3::Describe(Type<SolGodSkill3>& t) {
    t.Base<GodPassiveSkill>();
    t.Field("_effectShield", &SolGodSkill3::_effectShield);
}

SolGodSkill3::SolGodSkill3()
    : GodPassiveSkill(
          {EFFECT_TYPE::STUN, EFFECT_TYPE::SILENT, EFFECT_TYPE::POISON, EFFECT_TYPE::SIGNS_OF_EXPLOSION}) {}

void SolGodSkill3::OnBarEmptied() {
    if (ignoresPhysicalDamage) return;  // a further bar does not make it last longer
    // Flag and look are set in one expression, here and in EndPhysicalImmunity, so they cannot
    // part.
    _effectShield->SetActive(ignoresPhysicalDamage = true);
    SkillKit::Adorn(signEffect, enemy.Get());
    TimerService::Instance().Invoke(this, &SolGodSkill3::EndPhysicalImmunity, shieldTime);
}
