// Lets the loaded player answer those who ask about him without knowing his records: the formulas of towers
// and heroes, and the counters at the top of a screen.
#pragma once

struct PlayerAnswers {
    static void Begin();
};
