// The map of a battle: the lanes that enemies walk, its build points, and the buttons of its gates.
#pragma once
#include <array>
#include <list>
#include <span>
#include <vector>

#include "battle/map/lane.h"
#include "data/map_table.h"
#include "engine/audio/audio.h"
#include "engine/scene/object.h"

class BaseTower;
class TowerPointController;

// The three lanes of one gate.
struct Path {
    Path();
    std::array<Lane, 3> gateLanes;
};

// The lanes as the map's template draws them: points from the gate to the flag.
class LineController : public Component {
  public:
    std::vector<Vec2> line1, line2, line3;
    static void Describe(Type<LineController>& t);
};

class MapController : public Component {
  public:
    static void Describe(Type<MapController>& t);
    static MapController* Instance() { return instance.Get(); }

    // Seconds from the end of the battle to its result.
    float resultDelay = 2;
    float timeDelayEndGameWhenLose = 2;
    Sound environmentSound;
    Sound musicSound;
    std::vector<Ref<LineController>> lines;              // one for each gate, in their order
    std::vector<Ref<TowerPointController>> givenPoints;  // those that begin with a tower
    std::vector<Ref<BaseTower>> givenTowers;             // which one, for each of them

    // Lanes last as long as the map. An unknown gate or lane gives the first lane of the last gate.
    const Lane& LaneOf(int id, bool isRandomLane) const;
    const Lane& LaneOf(const EnemySpawnInfo& data) const;
    const Lane& LaneOf(int id, int lane) const;
    // For one who enters on the way: it begins at that place, and goes on with what is left of the lane.
    const Lane& LaneFrom(int id, int lane, Vec2 start);
    // Any lane for -1.
    int LaneOrRandom(int lane) const;
    Vec2 GetPositionByPercent(int pathID, int laneID, float percent) const;
    const std::vector<Path>& GetPaths() const { return paths; }

    // For those who strike along the road.
    std::vector<Vec2> RoadPointsNear(Vec2 point1, float range) const;
    std::span<const Vec2> MidLanePointsNear(Vec2 checkPoint, float range) const;
    bool AreNear(Vec2 point1, Vec2 point2, float distance) const;
    // The middle lane that the enemy nearest to the point follows; none without enemies.
    const Lane* MidLaneNear(Vec2 checkPoint) const;
    const Lane& MidLaneOf(const Lane& sideLane) const;

    // The buttons of the gates of the next wave; 0 without a countdown.
    void ShowStartWaveButton(float duration);
    void HideStartWaveButton();
    float CalculateTimeDelayEndGame(bool isVictory) const {
        return isVictory ? resultDelay : timeDelayEndGameWhenLose;
    }

    void OnWake() override;
    void OnStart() override;

  private:
    static inline Ref<MapController> instance;
    std::vector<Path> paths;  // by gate
    std::list<Lane> shortenedLanes;
};
