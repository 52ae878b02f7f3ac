// Where one can walk: the roads and fields of a map, without its rocks, water and walls. Taps, landing places
// and the ways of heroes all ask here.
#pragma once
#include <cstdint>
#include <optional>
#include <vector>

#include "engine/scene/object.h"

// A piece of ground, or of what takes ground away. It does not move while it is switched on.
class GroundShape : public Component {
  public:
    std::vector<Vec2> points;  // in the object's own place
    float width = 0;           // of a road along the points; 0: the area between them
    bool isObstacle = false;
    bool isSteep = false;  // beside it there is water or a drop, and not grass
    static void Describe(Type<GroundShape>& t);

    bool Contains(Vec2 point) const;  // of the world

    void OnEnable() override;
    void OnDisable() override;

  private:
    friend class Ground;
    std::vector<Vec2> placed;  // the points in the world
    float longest = 0;         // way from one of them to the next
};

class Ground : public Referable {
  public:
    static bool IsGround(Vec2 point);
    static bool IsObstacle(Vec2 point);
    static bool IsWalkable(Vec2 point) { return IsGround(point) && !IsObstacle(point); }
    // Whether a fighter who comes from there has his feet on the ground; a little beside a road is near
    // enough. Off by half a cell, for whoever asks again and again.
    static bool CanStand(Vec2 from, Vec2 at);

    // The nearest place where one can walk, not farther away than that.
    static std::optional<Vec2> FindNear(Vec2 point, float reach);

    // The corners of the shortest way, the destination last. None when the destination cannot be walked on or
    // not be reached; whoever stands beside the ground begins at its nearest point.
    static bool FindPath(Vec2 from, Vec2 to, std::vector<Vec2>& path);
    // Changes with every piece that comes or goes.
    static uint32_t Version();

  private:
    friend class GroundShape;
    static Ground& Get();

    void Build();
    bool IsFree(Vec2 from, Vec2 to) const;
    int CellAt(Vec2 point) const;  // -1 outside
    Vec2 Middle(int cell) const;
    int NearestOpen(Vec2 point) const;
    bool Search(int from, int to);

    std::vector<GroundShape*> shapes;
    uint32_t version = 1;
    uint32_t built = 0;

    // A grid over the ground; what is open has the number of the region that it belongs to.
    Rect bounds;
    int columns = 0, rows = 0;
    std::vector<int> regions;  // 0: closed
    std::vector<bool> steep;
    std::vector<uint8_t> ways;  // to which neighbours

    // Of the search that runs; kept, so that it allocates nothing.
    struct Node {
        uint32_t search = 0;  // in which the rest was written
        int cost = 0;
        int before = -1;
        bool isDone = false;
    };
    struct Open {
        int cell;
        int next;  // that waits under the same length
    };
    std::vector<Node> nodes;
    std::vector<Open> open;
    std::vector<int> waiting;
    std::vector<int> cells;
    uint32_t search = 0;
};
