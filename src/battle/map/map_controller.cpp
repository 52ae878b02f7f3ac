/*
 * Turns the lines drawn in the map's template into lanes in world space, and answers where enemies
 * walk and which road points lie near a place. OnStart fills paths once, sets up the given towers
 * and the gate buttons, then destroys the template's lines; until then LaneOf throws. Lanes are
 * handed out by reference, so paths must not be resized later.
 */
#include "battle/map/map_controller.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_state.h"
#include "battle/map/geometry.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/tower_point_controller.h"
#include "framework/events/event_manager.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(LineController);
REGISTER_COMPONENT(MapController);

void LineController::Describe(Type<LineController>& t) {
    t.Base<Component>();
    t.Field("line1", &LineController::line1);
    t.Field("line2", &LineController::line2);
    t.Field("line3", &LineController::line3);
}

Path::Path() {
    for (int i = 0; i < 3; ++i) gateLanes[static_cast<size_t>(i)].myLane = static_cast<LANE>(i);
}

void MapController::Describe(Type<MapController>& t) {
    t.Base<Component>();
    t.Field("resultDelay", &MapController::resultDelay);
    t.Field("timeDelayEndGameWhenLose", &MapController::timeDelayEndGameWhenLose);
    t.Field("environmentSound", &MapController::environmentSound);
    t.Field("musicSound", &MapController::musicSound);
    t.Field("lines", &MapController::lines);
    t.Field("givenPoints", &MapController::givenPoints);
    t.Field("givenTowers", &MapController::givenTowers);
}

void MapController::OnWake() { instance = this; }

void MapController::OnStart() {
    paths = std::vector<Path>(lines.size());
    for (size_t gate = 0; gate < lines.size(); ++gate) {
        LineController& line = *lines[gate];
        const Matrix& place = line.Object().Transform();
        const std::vector<Vec2>* lanes[] = {&line.line1, &line.line2, &line.line3};
        // Points are drawn relative to the line's object; its transform takes them into the world,
        // and AddPoint keeps the length in step.
        for (size_t lane = 0; lane < 3; ++lane)
            for (Vec2 point : *lanes[lane]) paths[gate].gateLanes[lane].AddPoint(place.Apply(point));
    }
    // Point and tower are paired by index; the surplus of the longer list is left alone. The tower
    // gets its place before InitTower.
    for (size_t i = 0; i < givenPoints.size() && i < givenTowers.size(); ++i) {
        TowerPointController& point = *givenPoints[i];
        BaseTower& tower = *givenTowers[i];
        tower.SetPosition(point.Object().WorldPosition());
        tower.InitTower(&point);
        EventManager::OnTowerObjectCreated(&tower);
        point.myTower = &tower;
        point.isGiven = true;
        point.SetVisible(false);
    }
    SoundManager::Instance().PlayEnvironmentSound(environmentSound);
    SoundManager::Instance().PlayMusic(musicSound);
    // The buttons know a gate by its index in paths; a gate whose first lane is empty gets none.
    // This comes before ShowStartWaveButton below, which asks for buttons by the same index.
    if (StartButtonManager* buttons = StartButtonManager::Instance())
        for (size_t gate = 0; gate < paths.size(); ++gate)
            if (!paths[gate].gateLanes[0].points.empty())
                buttons->RegisterButton(paths[gate].gateLanes[0].points.front(), static_cast<int>(gate));
    // The points have been copied into paths, so the drawings can go.
    for (Ref<LineController>& line : lines) line->Destroy();
    lines.clear();
    ShowStartWaveButton(0);
}

const Lane& MapController::LaneFrom(int id, int lane, Vec2 start) {
    // Kept in a list, so that earlier references stay valid when another lane is added. Each call
    // adds one lane that stays until the controller goes.
    Lane& rest = shortenedLanes.emplace_back(LaneOf(id, lane).RemainingLane(start));
    rest.points.insert(rest.points.begin(), start);
    return rest;
}

// A lane from 0 to 2 costs no roll of the battle's dice; anything else does, not only -1.
int MapController::LaneOrRandom(int lane) const {
    return lane >= 0 && lane < 3 ? lane : RandomUtils::Range(0, 3, battleDice);
}

const Lane& MapController::LaneOf(int id, bool isRandomLane) const {
    return LaneOf(id, isRandomLane ? LaneOrRandom(-1) : 0);
}

const Lane& MapController::LaneOf(const EnemySpawnInfo& data) const {
    return LaneOf(data.gate, LaneOrRandom(data.lane));
}

const Lane& MapController::LaneOf(int id, int lane) const {
    if (paths.empty()) throw std::logic_error("the map " + Object().name + " has no road");
    if (id < 0 || id >= static_cast<int>(paths.size()) || lane < 0 || lane > 2)
        return paths.back().gateLanes[0];
    return paths[static_cast<size_t>(id)].gateLanes[static_cast<size_t>(lane)];
}

Vec2 MapController::GetPositionByPercent(int pathID, int laneID, float percent) const {
    const Lane& lane = LaneOf(pathID, laneID);
    if (lane.points.empty()) return {};
    // percent is a part of one: on stretches of 3 and 5, 0.5 gives 4, which leaves 1 past the
    // first and so ends a fifth along the second.
    float way = lane.length * percent;
    for (size_t i = 0; i + 1 < lane.points.size(); ++i) {
        const Vec2 from = lane.points[i], to = lane.points[i + 1];
        const float length = Lane::Between(from, to);
        if (way >= length)
            way -= length;
        else
            return length < 0.00001f ? from : from + (to - from) * (way / length);
    }
    return lane.points.back();
}

bool MapController::AreNear(Vec2 point1, Vec2 point2, float distance) const {
    return MathUtils::IsInCircleRange(point1, point2, distance);
}

// Only the first lane is measured; for each of its points in range, the points with the same index
// on all three lanes are taken, even where those lie out of range themselves.
std::vector<Vec2> MapController::RoadPointsNear(Vec2 point1, float range) const {
    std::vector<Vec2> found;
    for (const Path& path : paths) {
        const std::vector<Vec2>& first = path.gateLanes[0].points;
        for (size_t i = 0; i < first.size(); ++i) {
            if (!AreNear(point1, first[i], range)) continue;
            for (const Lane& lane : path.gateLanes)
                if (i < lane.points.size()) found.push_back(lane.points[i]);
        }
    }
    return found;
}

// Finds the gate by comparing second points, equal within about 0.00001, and returns that gate's
// middle lane. A lane that is too short or matches none comes back itself.
const Lane& MapController::MidLaneOf(const Lane& sideLane) const {
    if (sideLane.points.size() < 2) return sideLane;
    for (const Path& path : paths) {
        for (const Lane& lane : path.gateLanes) {
            if (lane.points.size() < 2 || (lane.points[1] - sideLane.points[1]).SqrLength() >= 1e-10f)
                continue;
            const int middle = PathExtensions::GetIndexMidPath({path.gateLanes[0].points.front(),
                                                                path.gateLanes[1].points.front(),
                                                                path.gateLanes[2].points.front()});
            return path.gateLanes[static_cast<size_t>(middle)];
        }
    }
    return sideLane;
}

const Lane* MapController::MidLaneNear(Vec2 checkPoint) const {
    const BaseEnemy* nearest = nullptr;
    float best = 0;
    if (EnemySpawner* spawner = EnemySpawner::Instance()) {
        for (const Ref<BaseEnemy>& enemy : spawner->enemiesOnField) {
            if (!enemy || !enemy->ownLane) continue;
            const float distance = (enemy->Position() - checkPoint).SqrLength();
            // Squared distances suffice for comparing; of two equally near enemies the later one
            // wins.
            if (nearest && distance > best) continue;
            best = distance;
            nearest = enemy.Get();
        }
    }
    return nearest ? &MidLaneOf(*nearest->ownLane) : nullptr;
}

std::span<const Vec2> MapController::MidLanePointsNear(Vec2 checkPoint, float range) const {
    const Lane* lane = MidLaneNear(checkPoint);
    if (!lane) return {};
    const auto& all = lane->points;
    auto isFar = [&](size_t i) { return !AreNear(checkPoint, all[i], range); };
    // Takes only the first unbroken run in range; if the road comes back later, that part is left
    // out. The span looks into the lane's own points, so it must not outlive them.
    size_t begin = 0;
    while (begin < all.size() && isFar(begin)) ++begin;
    size_t end = begin;
    while (end < all.size() && !isFar(end)) ++end;
    // A short piece gets three more points, to lie along the road.
    if (end > begin && end - begin < 4) {
        // With ten points, 5 and 6 become 5 to 9; with seven they are the last, so the run grows
        // backwards to 2 to 6. The limits keep it within the lane.
        if (end < all.size())
            end = std::min(end + 3, all.size());
        else
            begin -= std::min<size_t>(begin, 3);
    }
    return std::span(all).subspan(begin, end - begin);
}

void MapController::ShowStartWaveButton(float duration) {
    StartButtonManager* buttons = StartButtonManager::Instance();
    if (!buttons) return;
    for (int gate : GamePlay::BattleState::Instance().usedGate) buttons->ShowButton(gate, duration);
    buttons->MergeNearButtons();
}

void MapController::HideStartWaveButton() {
    if (StartButtonManager* buttons = StartButtonManager::Instance()) buttons->HideAllBtn();
}
