/*
 * Fits the cells, padding and scale of the Grid beside it to its place and to the number of active
 * children, anew in each frame. The drawn card and the written padding are remembered at the first
 * active child, and each pass starts from them rather than from its own last result, so that
 * nothing adds up.
 */
#include "framework/widgets/card_grid.h"

#include "engine/canvas/line_gaps.h"

REGISTER_COMPONENT(CardGrid);

void CardGrid::Describe(Type<CardGrid>& t) {
    t.Base<Component>();
    t.Field("largest", &CardGrid::largest);
    t.Field("lines", &CardGrid::lines);
}

void CardGrid::Frame() {
    constexpr float kMostOfItself = 1.6f;
    Grid& grid = *Get<Grid>();
    int count = 0;
    for (int i = 0; i < Object().ChildCount(); ++i) {
        const SceneObject& child = Object().Child(i);
        if (!child.IsSelfActive()) continue;
        if (card == Vec2{}) card = grid.cell.x > 0 ? grid.cell : child.Size(), padding = grid.padding;
        ++count;
    }
    if (count == 0) return;
    const int columns = std::min(grid.columns, count);
    // Rounds up: 7 cards in 3 columns give (7 + 2) / 3 = 3 rows.
    const int rows = std::max((count + columns - 1) / columns, lines);
    const bool isColumn = grid.columns == 1;
    const Vec2 around{padding.x + padding.w, padding.y + padding.h};
    const Vec2 place = grid.fitsContent ? Object().Parent()->Size() : Object().Size();
    auto along = [](float size, float gap, int number) {
        return size * static_cast<float>(number) + gap * static_cast<float>(number - 1);
    };
    const float length = around.x + along(card.x, grid.spacing.x, columns);
    float scale =
        grid.fitsContent && !isColumn ? std::clamp((place.y - around.y) / card.y, 1.0f, largest) : 1;
    if (length <= place.x) scale = std::min(scale, place.x / length);  // all of them stay in sight
    // The whole grid is scaled at the end, so the room is measured in units before that scale.
    const Vec2 room = place / scale - around;
    // Shares what the gaps leave, between the drawn size and 1.6 times it: 640 for 3 cards of 160
    // with gaps of 20 gives (640 - 40) / 3 = 200.
    auto share = [&](float whole, float gap, int number, float least) {
        const float equal = (whole - along(0, gap, number)) / static_cast<float>(number);
        return std::clamp(equal, least, least * kMostOfItself);
    };
    grid.cell = {isColumn ? room.x : share(room.x, grid.spacing.x, columns, card.x),
                 isColumn || rows > 1 ? share(room.y, grid.spacing.y, rows, card.y) : room.y};
    if (!isColumn && grid.fitsContent) {
        std::vector<float> starts;
        for (int i = 0; i <= columns; ++i)
            starts.push_back(static_cast<float>(i) * (grid.cell.x + grid.spacing.x));
        grid.cell.x += WiderGap(starts, grid.spacing.x, room.x + padding.w, card.x);
        // For a row longer than the room the difference is negative, and the written padding
        // stays.
        grid.padding.x =
            padding.x + std::max((room.x - along(grid.cell.x, grid.spacing.x, columns)) / 2, 0.0f);
    }
    Object().SetScale({scale, scale});
}
