// How far a thing to be earned is: its card tells.
#pragma once
#include "engine/canvas/canvas.h"

// The card of whatever is earned, with the same look on every screen: dim when it is taken, yellow when it
// can be, plain as long as it is ahead, locked or not.
const Sprite* EarningCardPicture(bool isTaken, bool canBeTaken);
