/*
 * Flies the dragon along its course, has it breathe fire over one stretch of the way and leaves
 * burning ground behind. One of the two Init methods picks the course, a lane or a straight line
 * across, and TakeOff clears what the last flight left. Step then moves it and tells SpitFire
 * whether it is over its stretch. While it is, a routine lays a patch of ground every 0.55
 * seconds, each with its own copy of the numbers. At the end Leave starts the farewell once, which
 * runs the cooldown callback before it hides the dragon.
 */
#include "battle/heroes/roster/reinhard_dragon.h"

#include "battle/bullets/skin_particles.h"
#include "battle/effects/small_effects.h"
#include "battle/enemies/base_enemy.h"
#include "battle/heroes/roster/reinhard_shots.h"
#include "engine/animation/puppet.h"
#include "engine/draw/effects.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(DragonReinhard);
REGISTER_COMPONENT(ReinhardDragonGround);

static constexpr std::string_view kFireFlight = "normal/skill_passive_2";
static constexpr std::string_view kPlainFlight = "normal/skill_passive_2_wing";
// Half of the way across: half of the field, and enough to be out of sight. The field and not the screen, so
// that it is the same battle on every phone.
static constexpr float kHalfCrossing = 10.24f + 3.5f;

void DragonReinhard::Describe(Type<DragonReinhard>& t) {
    t.Base<Component>();
    t.Field("_skeleton", &DragonReinhard::_skeleton);
    t.Field("skins", &DragonReinhard::skins);
    t.Field("_moveSpeed", &DragonReinhard::_moveSpeed);
    t.Field("_partSpitFire", &DragonReinhard::_partSpitFire);
    t.Field("_isReverseMove", &DragonReinhard::_isReverseMove);
    t.Field("_posRiderShot", &DragonReinhard::_posRiderShot);
    t.Field("_posImpact", &DragonReinhard::_posImpact);
    t.Field("_fireTemplate", &DragonReinhard::_fireTemplate);
    t.Field("_prefabEffectImpact", &DragonReinhard::_prefabEffectImpact);
    t.Field("burnEffect", &DragonReinhard::burnEffect);
}

// Names the clips that TakeOff and SpitFire play by name; another flight clip would have to join
// this list.
void DragonReinhard::AskForClips(ClipNeeds& needs) const {
    for (std::string_view clip : {kFireFlight, kPlainFlight}) needs.ClipOf(_skeleton.Get(), clip);
}

// The lane is only referred to, so it must outlive the flight, and it needs at least one point
// because at(0) throws on an empty list. It has to be stored before CalculatePointSpitFire, which
// counts its points.
void DragonReinhard::Init(const BaseEnemy& target, const Lane& lane, int idSkin,
                          const ReinhardDragonFireHits& data) {
    _lane = &lane;
    _currentPoint = 0, _nextPoint = 1;
    CalculatePointSpitFire(target);
    TakeOff(lane.points.at(0), idSkin, data);
}

// Clearing _lane makes Step choose the straight crossing, even if the last flight followed a lane.
// Only the target's height at this moment counts; the dragon does not follow it.
void DragonReinhard::Init(const BaseUnit& target, int idSkin, const ReinhardDragonFireHits& data) {
    _lane = nullptr;
    TakeOff({-kHalfCrossing, target.Position().y}, idSkin, data);
    FlipSkeleton(true);
}

// The order matters. The flag is cleared so that SpitFire notices the first change to fire, and
// CreateEffect must run before SetTimeEffectImpact, which uses the object that it loads.
void DragonReinhard::TakeOff(Vec2 place, int idSkin, const ReinhardDragonFireHits& data) {
    _dataSkill = data;
    _isSpittingFire = isLeaving = false;
    Object().SetWorldPosition(place);
    Object().SetActive(true);
    SetSkinDragon(idSkin);
    _skeleton->Play(kPlainFlight, true);
    CreateEffect(idSkin);
    SetTimeEffectImpact(data.TimeEffectBurn);
}

void DragonReinhard::SetSkinDragon(int idSkin) { _skeleton->SetSkin(skins.at(static_cast<size_t>(idSkin))); }

// Both effects are loaded for the first flight and then reused, so they keep the look of the skin
// given then. Each flight starts with them hidden.
void DragonReinhard::CreateEffect(int idSkin) {
    if (!_effectFire) {
        _effectFire = LoadSkinLook(_fireTemplate, GetIndexEffect(idSkin), *_posRiderShot);
        // Beside the dragon, because the flames outlast its flight.
        _effectImpact = LoadSkinLook(_prefabEffectImpact, GetIndexEffect(idSkin), *Object().Parent());
    }
    _effectFire->SetActive(false);
    _effectImpact->SetActive(false);
}

void DragonReinhard::SetTimeEffectImpact(float time) {
    _effectImpact->Get<ParticleLifetime>()->SetStartLifetime(time);
}

// The fire reaches from the target's waypoint half a stretch further. With 30 points,
// _partSpitFire at 3 and the target at point 12, the stretch is 10 and the fire lasts from point
// 12 to point 17. A _partSpitFire of 0 is caught first, since it would divide by zero.
void DragonReinhard::CalculatePointSpitFire(const BaseEnemy& target) {
    const int count = static_cast<int>(_lane->points.size());
    const int stretch = _partSpitFire == 0 ? 0 : count / _partSpitFire;
    _pointStartSpitFire = std::max(target.currentPoint, 0);
    _pointEndSpitFire = std::min(target.currentPoint + stretch / 2, count - 1);
}

void DragonReinhard::Step() { _lane ? FlyAlongLane() : FlyAcross(); }

void DragonReinhard::FlyAlongLane() {
    const int last = static_cast<int>(_lane->points.size()) - 1;
    const Vec2 place = Object().WorldPosition();
    // On a lane of a single point _nextPoint lies beyond the end, so the index is capped.
    const Vec2 next = _lane->points.at(static_cast<size_t>(std::min(_nextPoint, last)));
    // On a stretch that runs straight up or down the dragon keeps the side it faced before.
    if (next.x != place.x) FlipSkeleton(next.x > place.x);
    SpitFireOnLane();
    const float step = TimeManager::GetDeltaTime() * _moveSpeed;
    // A point less than one step away is taken exactly, so that it is not overshot; the rest of
    // that step is dropped.
    const bool arrives = Distance(place, next) < step;
    Object().SetWorldPosition(arrives ? next : place + (next - place).Normalized() * step);
    if (arrives && _nextPoint < last) _isReverseMove ? OnReverseStepComplete() : OnStepComplete();
    // Heading for the last point is enough. The dragon flies on during the second that Leave
    // grants and is then hidden wherever it is.
    if (_nextPoint >= last) Leave();
}

void DragonReinhard::OnReverseStepComplete() {
    _currentPoint = _nextPoint < 2 ? 0 : std::max(_currentPoint - 1, 0);
    _nextPoint = std::max(_nextPoint - 1, 1);
}

// From edge to edge it is 27.48 units, which takes about 11 seconds at this speed.
void DragonReinhard::FlyAcross() {
    constexpr float kSpeed = 2.5f;
    Vec2 place = Object().WorldPosition();
    place.x = std::min(place.x + kSpeed * TimeManager::GetDeltaTime(), kHalfCrossing);
    Object().SetWorldPosition(place);
    SpitFireAcross();
    if (place.x >= kHalfCrossing) Leave();
}

void DragonReinhard::SpitFireOnLane() {
    SpitFire(_pointStartSpitFire <= _currentPoint && _currentPoint <= _pointEndSpitFire);
}

// With _partSpitFire at 3 it burns while x lies between -4.58 and 4.58, a third of the way and
// about 3.7 seconds.
void DragonReinhard::SpitFireAcross() {
    SpitFire(std::abs(Object().WorldPosition().x) <= kHalfCrossing / static_cast<float>(_partSpitFire));
}

// Called at each step: the landing place follows every time, but the rest happens only on a
// change. Without the early return the clip would restart and another routine would begin at each
// step.
void DragonReinhard::SpitFire(bool isSpitting) {
    if (isSpitting) _effectImpact->SetWorldPosition(_posImpact->WorldPosition());
    if (std::exchange(_isSpittingFire, isSpitting) == isSpitting) return;
    _skeleton->Play(isSpitting ? kFireFlight : kPlainFlight, true);
    _effectFire->SetActive(isSpitting);
    if (!isSpitting) return _effectImpact->Get<Particles>()->Stop();
    _effectImpact->SetActive(true);
    _actionPlaySoundSkill();
    Start(WaitCreateEffectBurn());
}

// Ends by itself once SpitFire clears the flag. Across an arena, 3.7 seconds of fire give about
// seven patches, some 1.4 units apart.
Routine DragonReinhard::WaitCreateEffectBurn() {
    while (_isSpittingFire) {
        if (auto* ground = EffectSpawner::Instance()->TakeEffect<ReinhardDragonGround>(burnEffect))
            ground->InitEffect(_posImpact->WorldPosition(), _dataSkill);
        co_await Seconds(0.55f);
    }
}

// The flying methods call this at every step once the end is near, so the flag lets only the first
// call start the routine.
void DragonReinhard::Leave() {
    if (!std::exchange(isLeaving, true)) Start(WaitDisableDragon());
}

Routine DragonReinhard::WaitDisableDragon() {
    co_await Seconds(1);
    // On a lane the fire may still burn when the second is over; this stops the flames and ends
    // the loop that lays new ground.
    SpitFire(false);
    _actionStartCooldown();
    Object().SetActive(false);
}

// ---- burning ground ----

void ReinhardDragonGround::OnWake() {
    BaseEffect::OnWake();
    area = Object().GetInChildren<TimedArea>();
    area->entered += {this, &ReinhardDragonGround::Enter};
}

// The numbers are stored before the area opens, because the ticks and WorsenHit read them.
void ReinhardDragonGround::InitEffect(Vec2 position, const ReinhardDragonFireHits& data) {
    _dataSkill = data;
    liveTime = data.TimeEffectBurn;
    Init(position);
    area->Begin();
    Start(WaitTakeDamageTarget());
}

// The first tick comes at once. A burn of 3 seconds with an interval of 0.5 gives six ticks, at 0
// to 2.5. The interval must be above zero, or the time would never advance. Each tick takes its
// share of the health left by then, so the ticks shrink as the victim weakens.
Routine ReinhardDragonGround::WaitTakeDamageTarget() {
    const float interval = _dataSkill.TimeDelayTakeDamageTarget;
    for (float time = 0; time < _dataSkill.TimeEffectBurn; time += interval) {
        BaseUnit* hero = _dataSkill.Reinhard.Get();
        area->ForEachLiving([&](BaseUnit* unit) {
            hero->EventAttack(
                {_dataSkill.RatioHp * unit->health, DamageType::DIRECT, AttackType::OTHER, hero, unit});
        });
        co_await Seconds(interval);
    }
}

// A unit that steps out and in again is already listed. Listening to it twice would add the extra
// damage twice to each hit.
void ReinhardDragonGround::Enter(BaseUnit* unit) {
    if (std::ranges::any_of(_listVictims, [&](const auto& known) { return known.Get() == unit; })) return;
    _listVictims.push_back(unit);
    unit->OnTakeDamage += {this, &ReinhardDragonGround::WorsenHit};
}

// Stops listening to everyone before the effect is given back, and empties the list so that the
// next use starts with no victims. Units that are gone by now are skipped.
void ReinhardDragonGround::ReturnEffect() {
    for (const Ref<BaseUnit>& unit : std::exchange(_listVictims, {}))
        if (unit) unit->OnTakeDamage -= {this, &ReinhardDragonGround::WorsenHit};
    BaseEffect::ReturnEffect();
}

// The listener stays on units that have walked off, so their place is tested with each hit. Direct
// damage from Reinhard, such as this ground's ticks, or from nobody gets no extra.
void ReinhardDragonGround::WorsenHit(const Hit& hit) {
    const BaseUnit* hero = _dataSkill.Reinhard.Get();
    if (hit.damageType == DamageType::DIRECT && (!hit.attacker || hit.attacker == hero)) return;
    if (hit.damage < 0 || hit.target->IsDead() || !area->IsInside(hit.target)) return;
    // With a resistance of 40 and a ratio of 0.25 the extra is 10, whatever the size of the hit.
    const float extra = hero->resistance * _dataSkill.RatioMagicResistance;
    if (extra > 0)
        hit.target->TakeDamage({extra, DamageType::DIRECT, AttackType::OTHER, hit.attacker, hit.target});
}
