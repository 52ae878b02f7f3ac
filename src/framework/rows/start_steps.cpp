/*
 * Runs one moment's steps in turn; a standard exception from one is logged, and the rest follow.
 */
#include "framework/rows/start_steps.h"

#include "engine/core/log.h"

void StartStep::Run(StartMoment moment) {
    for (const StartStep* step : HomeRow<StartStep>::Where(&StartStep::moment, moment)) {
        try {
            step->run();
        } catch (const std::exception& e) {
            Log::Exception(e);
        }
    }
}
