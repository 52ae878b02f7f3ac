/*
 * Widens the gaps until whole cards fill the window: 500 of room, cards of 150 and a gap of 10
 * give three cards, 25 apart.
 */
#include "framework/widgets/card_row.h"

REGISTER_COMPONENT(CardRow);

void CardRow::Frame() {
    Grid& grid = *Get<Grid>();
    // Remembered once, because the spacing is overwritten below.
    if (closest == 0) closest = grid.spacing.x;
    const float card = grid.cell.x > 0 ? grid.cell.x : Object().Child(0).Size().x;
    const float room = Object().Parent()->Size().x - grid.padding.x - grid.padding.w;
    const float count = std::floor((room + closest) / (card + closest));
    if (count > 1) grid.spacing.x = (room - card * count) / (count - 1);
}
