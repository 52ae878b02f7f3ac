// A picture may have a copy for places of half its size, on a page of its own.
#pragma once
#include "engine/canvas/canvas.h"

// What an image shows while a unit of its object is so many pixels wide; none for a plain surface. Who waits
// for a screen's pictures has to know.
const Sprite* ShownCopy(const Image& image, float unit);
