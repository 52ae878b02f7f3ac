// The stars that flare up where blows arrive, each in the colour of its damage. There are many a second, so
// they are no objects: a blow only leaves a note here, and the oldest gives way.
#pragma once
#include <array>

#include "engine/draw/draw.h"

class BaseUnit;
struct Hit;

class BlowMarks final : public Visual {
  public:
    static void Describe(Type<BlowMarks>& t);
    const Sprite* physical = nullptr;
    const Sprite* magic = nullptr;
    const Sprite* direct = nullptr;  // also for what kills at once

    // On the side of the victim from which the blow comes. Healing, burning and the like have no mark.
    static void Show(const BaseUnit& victim, const Hit& hit, bool isCritical = false);

    void OnWake() override { instance = this; }
    void Draw(Painter& painter, const Matrix& toScreen) override;

  private:
    struct Mark {
        const Sprite* sprite = nullptr;
        double time = 0;
        Vec2 place;
        float size = 0;
        int covering = 0;  // as new or newer ones beside it
    };
    static inline Ref<BlowMarks> instance;
    std::array<Mark, 64> marks;
    size_t count = 0;  // of all blows so far
};
