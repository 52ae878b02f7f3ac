/*
 * Lets the earth dragon fly beside a stretch of road while a poison cloud runs along it.
 * StartSkill has ChooseRoad lay out two parallel lines, one for the cloud and one for the dragon,
 * and AlongPoints moves each of them along its own. A timer drops pools under the cloud, and these
 * call back as units enter and leave. The other two skills hang on its shots: one heals and
 * hardens friends when a shot starts, the other poisons those it hurts.
 */
#include "battle/soldiers/dragons/earth_dragon.h"

#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/signature/tower_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/map_controller.h"
#include "data/names/columns.h"
#include "engine/animation/tween.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "framework/widgets/small_visuals.h"

REGISTER_COMPONENT(EarthDragonSoldier);
REGISTER_COMPONENT(EarthDragonSkill0);
REGISTER_COMPONENT(EarthDragonSkill1);
REGISTER_COMPONENT(EarthDragonSkillPassive);

// That part of the way from the first point to the last, in straight lines.
static Vec2 AlongPoints(const std::vector<Vec2>& points, float part) {
    // The list must not be empty. For (0,0), (4,0), (4,2) the whole way is 6; a part of 0.5 gives
    // 3, which lies in the first piece at (3,0), and 0.9 gives 5.4, which leaves 1.4 for the
    // second piece and ends at (4,1.4).
    float way = 0;
    for (size_t i = 1; i < points.size(); ++i) way += Distance(points[i - 1], points[i]);
    way *= part;
    for (size_t i = 1; i < points.size(); ++i) {
        const float length = Distance(points[i - 1], points[i]);
        // Strictly less, so a piece of no length is passed over and never divided by.
        if (way < length) return points[i - 1] + (points[i] - points[i - 1]) * (way / length);
        way -= length;
    }
    return points.back();
}

bool EarthDragonSoldier::StartSkill() {
    if (!CheckSkillCondition(0)) return false;
    auto& trail = dynamic_cast<EarthDragonSkill0&>(*skills[0]);
    trail.ChooseRoad(_pathsSkill1);
    // One point makes no line to fly along. Nothing has been started by now, so false simply lets
    // the ordinary shot go ahead.
    if (_pathsSkill1.size() < 2) return false;
    // The speed holds for both legs, so it also comes home at twice its pace.
    Fly({.skill = 0,
         .destination = _pathsSkill1.front(),
         .aim = trail.FirstRoadPoint(),
         .sound = SoundManager::Instance().dragon_earth_skill.at(0),
         .speed = 2 * moveSpeed});
    return true;
}

void EarthDragonSoldier::OnCastBegin(float seconds) {
    // It takes as long as the clip, so the dragon is at the end of its line about when the timer
    // sends it home.
    Tween::Run(Object(), seconds, [this](float part) { SetPosition(AlongPoints(_pathsSkill1, part)); });
}

void EarthDragonSoldier::MoveToRallyPoint() {
    readyToAttack = true;
    GrownDragon::MoveToRallyPoint();
}

// ---- the trail ----

void EarthDragonSkill0::Describe(Type<EarthDragonSkill0>& t) {
    t.Base<DragonSkill>();
    t.Field("impactSkill0", &EarthDragonSkill0::impactSkill0);
    t.Field("moveImpactDuration", &EarthDragonSkill0::moveImpactDuration);
    t.Field("timeDelaySpawnPoison", &EarthDragonSkill0::timeDelaySpawnPoison);
    t.Field("intervalSpawnPoison", &EarthDragonSkill0::intervalSpawnPoison);
    t.Field("pathSkillInTrialOfGods", &EarthDragonSkill0::pathSkillInTrialOfGods);
}

void EarthDragonSkill0::ChooseRoad(std::vector<Vec2>& beside) {
    const auto& dragon = Troop<RangedSoldier>();
    if (BattleMode::Current().isArena) {  // no road to follow
        _listPaths = pathSkillInTrialOfGods;
        // The points are offsets, and the dragon must have a rangeTarget here: (1,0) becomes (6,3)
        // for a target at (5,3). They stay put if the target then moves on.
        for (Vec2& point : _listPaths) point += dragon.rangeTarget->Position();
    } else {
        const std::span road =
            MapController::Instance()->MidLanePointsNear(dragon.Position(), dragon.attackRange);
        _listPaths.assign(road.begin(), road.end());
    }
    beside = _listPaths;
    // The whole line shifts to the far side of the road's start: with the dragon at x = 2 and the
    // road starting at x = 6, its own way starts at x = 8.5. FirstRoadPoint is only asked inside
    // the loop, so an empty road does no harm.
    for (Vec2& point : beside) point.x += FirstRoadPoint().x > dragon.Position().x ? 2.5f : -2.5f;
}

void EarthDragonSkill0::PlaySkill() {
    // Comes before the cloud is taken, so the cooldown runs even when the spawner gives none.
    StartCooldown();
    _impact = VfxSpawner::Instance()->TakeEffect(impactSkill0.effectType, impactSkill0.effectName,
                                                 FirstRoadPoint());
    if (!_impact) return;
    poison = {Number(Column::DAMAGE), Share("res_percent_convert"), Share("ratio_reduce"), myUnit.Get()};
    SceneObject* cloud = _impact.Get();
    cloud->Get<DestroyMe>()->deathTimer = Number("duration_effect");
    // The road is captured by value: the cloud may still be running when ChooseRoad fills
    // _listPaths for another cast.
    Tween::Run(*cloud, moveImpactDuration,
               [cloud, road = _listPaths](float part) { cloud->SetWorldPosition(AlongPoints(road, part)); });
    // It repeats without a count, and StopSkill is what ends it. A delay of 0.2 and an interval of
    // 0.5 drop pools at 0.2, 0.7 and 1.2 seconds.
    TimerService::Instance().InvokeRepeating(this, &EarthDragonSkill0::SpawnImpactDetect,
                                             timeDelaySpawnPoison, intervalSpawnPoison);
}

void EarthDragonSkill0::StopSkill() {
    TimerService::Instance().CancelInvoke(this, &EarthDragonSkill0::SpawnImpactDetect);
    // Only lets go of the cloud, which stays until its own deathTimer runs out.
    _impact = nullptr;
}

void EarthDragonSkill0::SpawnImpactDetect() {
    if (!_impact) return;
    auto* pool = EffectSpawner::Instance()->TakeEffect<EffectPoisonEarthDragon>(
        EffectIdConstants::EARTH_DRAGON_POISON_EFFECT);
    if (!pool) return;
    pool->SetPosition(_impact->WorldPosition());
    pool->InitEffect({this, &EarthDragonSkill0::HandleInPoisonArea},
                     {this, &EarthDragonSkill0::HandleOutPoisonArea}, Number("duration_effect"));
}

void EarthDragonSkill0::HandleInPoisonArea(BaseUnit* unit) {
    // Resistance adds to this poison: 10 damage and a share of 0.2 make 20 against a unit with 50
    // resistance. It has no end of its own, so HandleOutPoisonArea has to take it off.
    SkillKit::Poison(unit, poison.damage + unit->resistance * poison.ofResistance, UNTIL_REMOVED,
                     poison.dragon.Get(),
                     {.effectId = EffectIdConstants::EARTH_DRAGON_POISON_SKILL_1_EFFECT,
                      .slower = poison.slower,
                      .slowerAttacks = poison.slower});
}

void EarthDragonSkill0::HandleOutPoisonArea(BaseUnit* unit) {
    // Expires one effect and not all with this id, so a unit that carries a second one from an
    // overlapping pool keeps it.
    if (DynamicEffect* first = unit->GetEffect(EffectIdConstants::EARTH_DRAGON_POISON_SKILL_1_EFFECT))
        first->Expire();
}

// ---- the care ----

void EarthDragonSkill1::StartListening() {
    SoldierSkill::StartListening();
    myUnit->OnStartAttack -= {this, &EarthDragonSkill1::HandleTriggerBuffHp};
    myUnit->OnStartAttack += {this, &EarthDragonSkill1::HandleTriggerBuffHp};
}

void EarthDragonSkill1::StopListeningToSignals() {
    SoldierSkill::StopListeningToSignals();
    myUnit->OnStartAttack -= {this, &EarthDragonSkill1::HandleTriggerBuffHp};
}

void EarthDragonSkill1::HandleTriggerBuffHp(const Hit& hit) {
    if (hit.damage <= 0 || hit.attackType != AttackType::RANGED || myUnit->IsDead()) return;
    SkillKit::Show(EffectIdConstants::EARTH_DRAGON_MOSS_SIGN, myUnit->Position());
    Buff(myUnit.Get());
    // The dragon has had its share above and is skipped here, so it is served exactly once whether
    // or not the search finds it.
    for (BaseUnit* unit :
         SkillKit::UnitsIn({myUnit->Position(), Number(Column::REGION), LayerConstants::ALLY_ONLY}))
        if (unit != myUnit.Get()) Buff(unit);
}

void EarthDragonSkill1::Buff(BaseUnit* unit) {
    constexpr int kBuff = EffectIdConstants::EARTH_DRAGON_BUFF_EFFECT;
    const float time = Number(Column::DURATION), health = Number("hp_buff");
    const float armor = Number("armor_bonus"), resistance = Number("res_bonus");
    // A friend who still has the buff gets it renewed in place of a second one beside it. The
    // STACK and max_shield_percent values are handed over only when the effect is first laid.
    if (auto* known = dynamic_cast<EarthDragonBuffEffect*>(unit->GetEffect(kBuff)))
        return known->Buff(time, health, armor, resistance);
    Lay<EarthDragonBuffEffect>(kBuff, unit, [&](EarthDragonBuffEffect& buff) {
        buff.SetData(unit, myUnit.Get(), health, armor, resistance, time, Number(Column::STACK),
                     Share("max_shield_percent"));
    });
}

void EarthDragonSkillPassive::Afflict(BaseUnit* unit) {
    const auto poison =
        SkillKit::Poison(unit, Number(Column::DAMAGE), Number("time_poison"), myUnit.Get(),
                         {.slower = Share(Column::RATIO), .slowerAttacks = Share(Column::RATIO)});
    // The toadstools are hung on the poison effect, not on the unit.
    SkillKit::Adorn(EffectIdConstants::EARTH_DRAGON_TOADSTOOLS, poison.Get());
}
