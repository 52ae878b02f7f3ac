// What features and services do while the game starts: each a FeatureRow in their own source. All but the
// first moment come again whenever the title is opened again.
#pragma once
#include <functional>

#include "framework/rows/feature_row.h"

enum class StartMoment {
    Boot,        // once a run, when the first screen is asked for
    Loading,     // account and settings are read; what asks the network begins here and delays nothing
    MenuOpened,  // the title stands
    DataRead,    // tables and player are read and refreshed
    CanPlay,     // the touch on the title is allowed
};

struct StartStep {
    StartMoment moment = StartMoment::DataRead;
    int order = 0;
    std::function<void()> run{};
};
