/*
 * Walks an object along a searched path and reports start, corners, arrival or failure through
 * signals. SetDestination only notes the goal and drops the old path; Step searches and walks.
 * Handlers may call SetDestination or Stop: both raise `order`, and Step returns when a started or
 * corner signal has changed it.
 */
#include "engine/physics/path_agent.h"

#include <span>

#include "engine/physics/ground.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(PathAgent);

void PathAgent::Describe(Type<PathAgent>& t) {
    t.Base<Component>();
    t.Field("maxSpeed", &PathAgent::maxSpeed);
}

void PathAgent::SetDestination(Vec2 point) {
    destination = point;
    isMoving = true;
    hasStarted = false;
    path.clear();
    next = 0;
    ++order;
}

void PathAgent::Stop() {
    isMoving = false;
    ++order;
}

float PathAgent::WayLeft() const {
    if (!isMoving) return 0;
    Vec2 from = Object().WorldPosition();
    std::vector<Vec2> planned;
    if (!hasStarted && !Ground::FindPath(from, destination, planned)) return Distance(from, destination);
    float way = 0;
    for (Vec2 corner : std::span(hasStarted ? path : planned).subspan(next))
        way += Distance(std::exchange(from, corner), corner);
    return way;
}

bool PathAgent::FindWay() {
    groundVersion = Ground::Version();
    place = Object().WorldPosition();
    next = 0;
    return Ground::FindPath(place, destination, path);
}

void PathAgent::Step() {
    if (!isMoving) return;
    const uint32_t now = order;
    // Anew also when something else has moved it, or the ground has changed.
    if ((!hasStarted || groundVersion != Ground::Version() || place != Object().WorldPosition()) &&
        !FindWay()) {
        // Cleared before the signal, so that a destination set by a handler stays in force.
        isMoving = false;
        return invalid();
    }
    if (!hasStarted) {
        hasStarted = true;
        started();
        if (order != now) return;
    }
    // What is left at a corner goes into the next stretch: of 0.5 with a corner 0.2 away, 0.3
    // remains.
    float left = maxSpeed * static_cast<float>(World::kStep);
    while (left > 0) {
        Vec2 way = path[next] - place;
        float distance = way.Length();
        if (distance > left) {
            Object().SetWorldPosition(place + way * (left / distance));
            // Read back because Step compares it exactly with the object's position; a rounding
            // difference would cause a new search.
            place = Object().WorldPosition();
            return;
        }
        left -= distance;
        Object().SetWorldPosition(path[next]);
        place = Object().WorldPosition();
        if (++next == path.size()) {
            isMoving = false;
            return reached();
        }
        cornerReached(path[next - 1]);
        if (order != now) return;
    }
}
