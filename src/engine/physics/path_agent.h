// Walks an object to where it is sent, straight or around whatever is in the way.
#pragma once
#include <vector>

#include "engine/scene/object.h"

class PathAgent : public Component {
  public:
    static constexpr int kStepOrder = -10;  // whoever is moved finds itself there in its own step
    float maxSpeed = 1;                     // units a second; may change on the way
    static void Describe(Type<PathAgent>& t);

    // The way is found in the next step; the events come in steps only.
    void SetDestination(Vec2 point);
    void Stop();
    bool IsMoving() const { return isMoving; }
    Vec2 Destination() const { return destination; }
    float WayLeft() const;  // along its path; straight where there is none
    Vec2 NextCorner() const { return next < path.size() ? path[next] : destination; }

    Signal<> started;
    Signal<Vec2> cornerReached;
    Signal<> reached;
    Signal<> invalid;  // there is no way; it stays where it is

    void Step() override;
    void OnDisable() override { Stop(); }

  private:
    bool FindWay();

    std::vector<Vec2> path;
    size_t next = 0;
    Vec2 destination;
    Vec2 place;  // where its own last step has left it
    uint32_t groundVersion = 0;
    uint32_t order = 0;  // counts the calls that change where it goes
    bool isMoving = false;
    bool hasStarted = false;
};
