/*
 * Builds a lane point by point, adding up its length, and finds where someone who joins it should
 * walk on; distances count height slightly more than width.
 */
#include "battle/map/lane.h"

#include <cmath>

static float SquareBetween(Vec2 a, Vec2 b) {
    const Vec2 way = a - b;
    return way.SqrLength() + way.y * way.y / 100;
}

float Lane::Between(Vec2 a, Vec2 b) { return std::sqrt(SquareBetween(a, b)); }

void Lane::AddPoint(Vec2 point) {
    if (!points.empty()) length += Between(points.back(), point);
    points.push_back(point);
}

// Picks the stretch whose two ends have the smallest sum of squared distances and returns the
// index of its far end; 0 with fewer than two points.
int Lane::NextPointFrom(Vec2 position) const {
    int nearest = 0;
    float best = 0;
    for (size_t i = 0; i + 1 < points.size(); ++i) {
        float sum = SquareBetween(points[i], position) + SquareBetween(points[i + 1], position);
        if (nearest != 0 && sum >= best) continue;
        best = sum;
        nearest = static_cast<int>(i) + 1;
    }
    return nearest;
}

std::vector<Vec2> Lane::PointsAhead(Vec2 position) const {
    return {points.begin() + NextPointFrom(position), points.end()};
}

Lane Lane::RemainingLane(Vec2 position) const {
    Lane rest;
    rest.points = PointsAhead(position);
    rest.length = length;
    rest.myLane = myLane;
    return rest;
}
