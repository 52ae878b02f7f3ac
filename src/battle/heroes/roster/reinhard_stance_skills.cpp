/*
 * Runs the skills that belong to one stance. For those built on ReinhardStanceSkill, CastByItself
 * only begins a wait; the cast follows when the hero is free and ChooseTarget finds somebody, and
 * then the cooldown starts. They share the hero's stance data, which holds back orders and other
 * riding skills until OnCastEnded clears it. A wait cut short by a change of stance is remembered,
 * and EnableStateSkill makes the skill ready again. The dragon's flight goes its own way: it looks
 * for a target before it decides, and the dragon itself reports when it has left.
 */
#include "battle/heroes/roster/reinhard_stance_skills.h"

#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/map_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/units/range_detectors.h"
#include "data/names/columns.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(ReinhardRiderSkill2);
REGISTER_COMPONENT(ReinhardRiderSkill3);
REGISTER_COMPONENT(ReinhardFootSkill2);
REGISTER_COMPONENT(ReinhardFootSkill3);

// Of equals the later one.
template <class Units>
static auto* NearestToReinhard(const Units& units, Vec2 place) {
    // The type is only deduced here and no element is read, so an empty list is fine and gives
    // null.
    decltype(units[0].Get()) nearest = nullptr;
    for (const auto& unit : units)
        if (unit && unit->IsValidTarget() &&
            (!nearest || (unit->Position() - place).SqrLength() <= (nearest->Position() - place).SqrLength()))
            nearest = unit.Get();
    return nearest;
}

void ReinhardStanceSkill::Describe(Type<ReinhardStanceSkill>& t) {
    t.Base<BaseSkillHero>();
    t.Field("_rangeCircle", &ReinhardStanceSkill::_rangeCircle);
    t.Field("signEffect", &ReinhardStanceSkill::signEffect);
}

// In auto play a riding skill is refused while another one is still running. Skills on foot are
// not held back by that flag.
bool ReinhardStanceSkill::DecidesToCast() {
    return BaseSkillHero::DecidesToCast() && !(isRiders && AutoCast::IsAutoPlay && State().isRidersSkillOn);
}

// Readiness is dropped at once, so that the skill is not chosen again while it waits. An older
// wait is stopped, or two of them could both cast.
void ReinhardStanceSkill::CastByItself() {
    IsReady = false;
    _isWaitingSkill = true;
    Stop(waiting);
    waiting = Start(WaitForTarget());
}

bool ReinhardStanceSkill::IsHeroFree() const {
    const BaseHeroSkillModule& skills = *myHero->skillModule;
    return myHero->CheckCanUseSkill() && skills.isFreeOfSkills && !skills.isCastingOrder;
}

// Looks again at every step until the stance changes, the hero dies, or he is free and has a
// target. ChooseTarget is asked only when he is free, so the target it stores is the one of this
// moment.
Routine ReinhardStanceSkill::WaitForTarget() {
    while (IsItsStance() && !myHero->isDead && !(IsHeroFree() && ChooseTarget())) co_await NextStep();
    // _isWaitingSkill stays true on this way out; EnableStateSkill relies on it to give the skill
    // back when the stance returns.
    if (!IsItsStance()) co_return;
    _isWaitingSkill = false;
    // Death comes before the cooldown is started, so the skill is ready again at no cost.
    if (myHero->isDead) co_return SetReady(true);
    myHero->PlaySkillSound(slot, isRiders ? 0 : 1);
    StartCooldown();
    BaseSkillHero::CastByItself();
    // Both marks last until OnCastEnded takes them back.
    State().TimeDelayMoveWhenPlaySkill = TimeOutSkill();
    if (isRiders) State().isRidersSkillOn = true;
    EventManager::OnReinhardStanceLocked(TimeOutSkill());
}

// Does nothing unless a wait was cut short. If the stance has gone and come back between two
// steps, the old routine has not noticed and still runs, so it is stopped before the skill can be
// cast anew.
void ReinhardStanceSkill::EnableStateSkill() {
    if (!std::exchange(_isWaitingSkill, false)) return;
    Stop(waiting);
    IsReady = true;
}

// Events that arrive after he has changed his stance must not set off this skill.
void ReinhardStanceSkill::HandleTriggerEvent(std::string_view name) {
    if (IsItsStance()) BaseSkillHero::HandleTriggerEvent(name);
}

// If the flag stayed on, DecidesToCast would refuse the riding skills in auto play from then on.
void ReinhardStanceSkill::OnCastEnded() {
    State().TimeDelayMoveWhenPlaySkill = 0;
    if (isRiders) State().isRidersSkillOn = false;
}

// ---- the bolt ----

void ReinhardRiderSkill2::Describe(Type<ReinhardRiderSkill2>& t) {
    t.Base<ReinhardStanceSkill>();
    t.Field("boltBullet", &ReinhardRiderSkill2::boltBullet);
    t.Field("_posRiderShoot", &ReinhardRiderSkill2::_posRiderShoot);
    t.Field("_soundImpact", &ReinhardRiderSkill2::_soundImpact);
}

void ReinhardRiderSkill2::ReadLevel() {
    ReinhardStanceSkill::ReadLevel();
    // The values go in by position, so they must keep the order of the fields in
    // ReinhardDragonBoltHits.
    _dataReinhardSkillPassive2 = {Param(Column::DAMAGE_MAGIC), Share(Column::PERCENT_CONVERT_ARMOR),
                                  Share("hp_percent_rider"), Param(Column::mark_time)};
    _rangeCircle->SetRange(Param(Column::RANGE));
}

bool ReinhardRiderSkill2::ChooseTarget() {
    _target = _rangeCircle->First();
    return static_cast<bool>(_target);
}

void ReinhardRiderSkill2::OnCastBegin() {
    myHero->movementModule->TurnTo(_target->Position());
    // The sign lies where the target is expected to be when the skill's time is over, not where it
    // stands now.
    SkillKit::Show(signEffect, _target->GetFuturePosition(TimeOutSkill()));
}

// The target may have gone since the cast began. Then no bolt flies and no sound is heard, though
// the cooldown is already running.
void ReinhardRiderSkill2::OnCastEvent() {
    if (!_target) return;
    auto* bolt = BulletSpawner::Instance()->TakeBullet<BulletReinhardRiderPassive2>(boltBullet);
    if (!bolt) return;
    bolt->Init(_dataReinhardSkillPassive2,
               {.damageType = DamageType::MAGIC,
                .shooter = myHero.Get(),
                .from = myHero->PointOfBody(_posRiderShoot),
                .target = _target.Get()},
               myHero->SkinId());
    SoundManager::Instance().PlaySound(_soundImpact);
}

// ---- the dive ----

void ReinhardRiderSkill3::Describe(Type<ReinhardRiderSkill3>& t) {
    t.Base<ReinhardStanceSkill>();
    t.Field("_collider", &ReinhardRiderSkill3::_collider);
    t.Field("blowEffect", &ReinhardRiderSkill3::blowEffect);
}

void ReinhardRiderSkill3::ReadLevel() {
    ReinhardStanceSkill::ReadLevel();
    _damage = Param("damage_rider");
    _ratioHp = Share("hp_percent_rider");
    _timeStun = Param(Column::STUN_TIME);
    _ratioIncreaseCriticalChance = Share(Column::INCREASE_CRIT_RATE);
    critChanceSeconds = Param(Column::EFFECT_DURATION);
    Listen(_collider->entered, &ReinhardRiderSkill3::Touch);
}

BaseUnit* ReinhardRiderSkill3::GetTargetNearest() const {
    return NearestToReinhard(_rangeCircle->listUnitDetect, myHero->Position());
}

// Not on his way: the dive and the walk would pull at him together.
bool ReinhardRiderSkill3::ChooseTarget() {
    _target = GetTargetNearest();
    return _target && !myHero->movementModule->IsMoving;
}

// The goal is fixed here, one second ahead of the target, and is not corrected on the way. The
// victims of the last dive are cleared before the collider opens, because Touch fills the list
// from then on.
void ReinhardRiderSkill3::OnCastBegin() {
    const Vec2 place = _target->GetFuturePosition(1);
    myHero->movementModule->TurnTo(place);
    SkillKit::Show(signEffect, place);
    _listVictims.clear();
    _collider->Begin();
    Start(Dive(myHero->Position(), place));
}

// The place is worked out from the time gone by and not added up step by step, so uneven steps do
// not change the path: 0.3 seconds into a dive of 1.2 he has covered a quarter of it.
Routine ReinhardRiderSkill3::Dive(Vec2 from, Vec2 to) {
    const double begin = World::Instance().GameTime();
    const float length = TimeOutSkill();
    for (float part = 0; part < 1 && IsPlaying();) {
        co_await NextStep();
        part = Clamp01(static_cast<float>(World::Instance().GameTime() - begin) / length);
        myHero->SetPosition(from + (to - from) * part);
    }
    // Closes the collider for a dive that was broken off too, which would otherwise go on
    // collecting victims.
    _collider->Close();
}

// Somebody touched twice is listed once, so that he is hit once and counts once for the towers.
void ReinhardRiderSkill3::Touch(BaseUnit* unit) {
    const auto isIt = [&](const LifeRef<BaseUnit>& victim) { return victim == unit; };
    if (unit->IsValidTarget() && std::ranges::none_of(_listVictims, isIt)) _listVictims.push_back(unit);
}

void ReinhardRiderSkill3::OnCastEvent() {
    _collider->Close();
    myHero->ShowEffect(blowEffect);
    // Taken before the list is emptied below. Three victims at a ratio of 0.05 give the towers
    // 0.15, and one who has died since he was touched still counts.
    _valueIncreaseCriticalChance = _ratioIncreaseCriticalChance * static_cast<float>(_listVictims.size());
    for (const LifeRef<BaseUnit>& victim : std::exchange(_listVictims, {})) {
        if (!victim) continue;
        // Missing health makes the blow harder: a damage of 100 and a ratio of 0.2 against
        // somebody with 400 of 1000 health give 100 + 600 * 0.2 = 220.
        myHero->EventAttack({_damage + (victim->maxHealth - victim->health) * _ratioHp, DamageType::PHYSICAL,
                             AttackType::AOE, myHero.Get(), victim.Get()});
        SkillKit::Stun(victim.Get(), _timeStun);
    }
    // The start is noted before the towers are visited, since HandleNewTowerBuild measures from
    // it. Towers that already stand get the whole time.
    _timeStartBuffTower = World::Instance().GameTime();
    Listen(EventManager::NewTowerBuilt, &ReinhardRiderSkill3::HandleNewTowerBuild);
    for (const Ref<BaseTower>& tower : TowerSpawner::Instance()->TowersStanding())
        HandleNewTowerBuild(tower.Get());
}

// A tower built later gets only what is left: with 8 seconds in all and 3 gone, its bonus lasts 5.
// Once the time is over nothing is given, so a late call does no harm.
void ReinhardRiderSkill3::HandleNewTowerBuild(BaseTower* tower) {
    const float left =
        critChanceSeconds - static_cast<float>(World::Instance().GameTime() - _timeStartBuffTower);
    if (left > 0) CreateEffectIncreaseCriticalChance(tower, left);
}

void ReinhardRiderSkill3::CreateEffectIncreaseCriticalChance(BaseTower* tower, float timeExpire) {
    SkillKit::Raise(tower, StatType::CRIT_RATE, _valueIncreaseCriticalChance, timeExpire,
                    {.by = myHero.Get(), .kind = EFFECT_TYPE::CRIT_RATE});
}

// ---- the dragon's flight ----

void ReinhardFootSkill2::ReadLevel() {
    tableCooldown = Param("cooldown_landing");
    // Filled by position, in the order of ReinhardDragonFireHits. BURN_TIME is how long the ground
    // burns, and DURATION is the pause between two ticks.
    _dataSkill = {myHero.Get(), Share("hp_percent_landing"), Share(Column::RATIO), Param(Column::BURN_TIME),
                  Param(Column::DURATION)};
}

// One dragon serves all flights. It hangs under the hero spawner and not under the hero, and its
// callbacks are connected only here.
void ReinhardFootSkill2::CreateDragon() {
    if (_dragon) return;
    _dragon = FindTemplate("Heroes/Dragon_Reinhard_passive_2")
                  ->Instantiate(HeroSpawner::Instance()->Object())
                  .Get<DragonReinhard>();
    _dragon->_actionStartCooldown = {this, &ReinhardFootSkill2::HandleDragonGone};
    _dragon->_actionPlaySoundSkill = {this, &ReinhardFootSkill2::PlaySoundSkill};
}

// With nobody to fly at it stays ready, and must not take the place of blow after blow meanwhile.
bool ReinhardFootSkill2::DecidesToCast() { return BaseSkillHero::DecidesToCast() && ChooseTarget(); }

// Outside an arena an enemy without a lane is refused, because OnCastBegin reads the lane to give
// the dragon its course.
const BaseEnemy* ReinhardFootSkill2::ChooseTarget() const {
    if (BattleMode::Current().isArena) return GetTargetMostHp();
    const BaseEnemy* enemy = GetTargetOnLane();
    return enemy && enemy->ownLane ? enemy : nullptr;
}

// The target is chosen anew, as the one found by DecidesToCast was not kept and may be gone. With
// nobody left it returns before IsReady is touched, so the skill is not spent.
void ReinhardFootSkill2::OnCastBegin() {
    const BaseEnemy* enemy = ChooseTarget();
    if (!enemy) return;
    IsReady = false;
    CreateDragon();
    if (!BattleMode::Current().isArena)
        _dragon->Init(*enemy, MapController::Instance()->MidLaneOf(*enemy->ownLane), myHero->SkinId(),
                      _dataSkill);
    else
        _dragon->Init(*enemy, myHero->SkinId(), _dataSkill);
}

// Health alone decides, and the first of equals wins. With no enemies the result is null.
BaseEnemy* ReinhardFootSkill2::GetTargetMostHp() const {
    BaseEnemy* healthiest = nullptr;
    EnemySpawner::Instance()->Object().ForEach<BaseEnemy>([&](BaseEnemy& enemy) {
        if (!healthiest || enemy.health > healthiest->health) healthiest = &enemy;
    });
    return healthiest;
}

// The enemy he is fighting comes before a nearer one. The cast gives null when he has no target or
// it is no BaseEnemy, and then the nearest valid enemy is taken.
BaseEnemy* ReinhardFootSkill2::GetTargetOnLane() const {
    auto* opponent = dynamic_cast<BaseEnemy*>(myHero->target.Get());
    if (opponent && opponent->IsValidTarget()) return opponent;
    return NearestToReinhard(EnemySpawner::Instance()->enemiesOnField, myHero->Position());
}

// ---- the cleaving blow ----

void ReinhardFootSkill3::Describe(Type<ReinhardFootSkill3>& t) {
    t.Base<ReinhardStanceSkill>();
    t.Field("_idEffectReduceCooldown", &ReinhardFootSkill3::_idEffectReduceCooldown);
    t.Field("blowEffect", &ReinhardFootSkill3::blowEffect);
}

void ReinhardFootSkill3::ReadLevel() {
    ReinhardStanceSkill::ReadLevel();
    _damage = Param("damage_landing");
    _ratioHp = Share("hp_percent_landing");
    // Here mark_time is the number of seconds saved, while DURATION is how long the mark lasts.
    secondsSaved = Param(Column::mark_time);
    markDuration = Param(Column::DURATION);
    Listen(_rangeCircle->UnitInRange, &ReinhardFootSkill3::InRange);
    Listen(_rangeCircle->UnitOutRange, &ReinhardFootSkill3::OutRange);
}

// References to units that are gone are swept out along with the one who leaves.
void ReinhardFootSkill3::OutRange(BaseUnit* unit) {
    std::erase_if(_listEnemyInRange, [&](const auto& known) { return !known || known == unit; });
}

// The list is kept by the circle's events, and units can die inside it. The dead are removed
// first, so that he does not strike at nobody.
bool ReinhardFootSkill3::ChooseTarget() {
    std::erase_if(_listEnemyInRange, [](const auto& unit) { return !unit || unit->IsDead(); });
    return !_listEnemyInRange.empty();
}

void ReinhardFootSkill3::OnCastBegin() { SkillKit::Show(signEffect, myHero->Position()); }

void ReinhardFootSkill3::OnCastEvent() {
    myHero->ShowEffect(blowEffect);
    // The list is swapped out, because OutRange erases from it and a unit that leaves during the
    // blow would disturb the loop.
    for (const LifeRef<BaseUnit>& victim : std::exchange(_listEnemyInRange, {})) {
        if (!victim || victim->IsDead()) continue;
        // The health is read before the blow lands: a damage of 150 and a ratio of 0.3 against
        // somebody with 500 of 800 health give 150 + 90 = 240.
        myHero->EventAttack({_damage + _ratioHp * (victim->maxHealth - victim->health), DamageType::PHYSICAL,
                             AttackType::MELEE, myHero.Get(), victim.Get()});
        CreateEffectReduceCooldown(victim.Get());
    }
}

// Called after the blow, which may have killed the enemy, so one who is gone or no valid target
// gets no mark.
void ReinhardFootSkill3::CreateEffectReduceCooldown(BaseUnit* enemy) {
    if (!enemy || !enemy->IsValidTarget()) return;
    Lay<EffectReduceCooldownAllHeroes>(_idEffectReduceCooldown, enemy, [&](auto& mark) {
        mark.InitEffect(enemy, secondsSaved, markDuration, myHero->SkinId());
    });
}
