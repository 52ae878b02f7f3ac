// Where each troop of a squad stands around the flag.
#pragma once
#include "data/formulas/random_utils.h"
#include "engine/core/math.h"

struct SoldierRallyModule {
    static constexpr Vec2 FIRST_DIFF{-0.433f, 0.25f};
    static constexpr Vec2 SECOND_DIFF{0.433f, 0.25f};
    static constexpr Vec2 THIRD_DIFF{0, -0.3f};

    int id = 0;  // its place in the formation; from the fourth on they stand at the flag itself
    Vec2 rallyPoint;

    // From the flag to its place.
    Vec2 Diff() const { return id == 0 ? FIRST_DIFF : id == 1 ? SECOND_DIFF : id == 2 ? THIRD_DIFF : Vec2{}; }
    void Init(int index) { id = index; }
    void Rally(Vec2 point) { rallyPoint = point + Diff(); }
    void TakeOverPlace(Vec2 point) { rallyPoint = point; }
};

// ---- nobody uses these names at present ----
// For troops that stand anywhere near the flag.
struct MinionRallyModule {
    Vec2 rallyPoint;
    Vec2 diff;

    void Init() {
        diff = {RandomUtils::RangeFloat(-0.5f, 0.5f, battleDice),
                RandomUtils::RangeFloat(-0.5f, 0.5f, battleDice)};
    }
    void Rally(Vec2 point) { rallyPoint = point + diff; }
};
