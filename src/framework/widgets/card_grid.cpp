#include "framework/widgets/card_grid.h"

REGISTER_COMPONENT(CardGrid);

void CardGrid::Describe(Type<CardGrid>& t) {
    t.Base<Component>();
    t.Field("largest", &CardGrid::largest);
}

void CardGrid::Frame() {
    constexpr float kMostOfItself = 1.6f;
    Grid& grid = *Get<Grid>();
    float count = 0;
    for (int i = 0; i < Object().ChildCount(); ++i) {
        const SceneObject& child = Object().Child(i);
        if (!child.IsSelfActive()) continue;
        if (card == Vec2{}) card = grid.cell.x > 0 ? grid.cell : child.Size(), padding = grid.padding;
        ++count;
    }
    if (count == 0) return;
    const Vec2 around{padding.x + padding.w, padding.y + padding.h};
    const Vec2 place = grid.fitsContent ? Object().Parent()->Size() : Object().Size();
    const float length = around.x + card.x * count + grid.spacing.x * (count - 1);
    float scale = grid.fitsContent ? std::clamp((place.y - around.y) / card.y, 1.0f, largest) : 1;
    if (length <= place.x) scale = std::min(scale, place.x / length);  // all of them stay in sight
    const Vec2 room = place / scale - around;
    auto share = [&](float length, float gap, float least) {
        return std::clamp((length - gap * (count - 1)) / count, least, least * kMostOfItself);
    };
    grid.cell = grid.columns == 1 ? Vec2{room.x, share(room.y, grid.spacing.y, card.y)}
                                  : Vec2{share(room.x, grid.spacing.x, card.x), room.y};
    const float used = grid.cell.x * count + grid.spacing.x * (count - 1);
    if (grid.columns != 1 && grid.fitsContent)
        grid.padding.x = padding.x + std::max((room.x - used) / 2, 0.0f);
    Object().SetScale({scale, scale});
}
