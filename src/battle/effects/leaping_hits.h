// How hits leap on from one unit to the next.
#pragma once

struct LeapingHits {
    float chance = 0;  // 1 is always
    float damage = 0;  // part of it that a leap keeps
    float leaps = 0, range = 0;
};
