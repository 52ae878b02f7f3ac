/*
 * Collects the steps that features register and runs them by turn, in the order in which Turn
 * lists them.
 */
#include "data/player_changed.h"

#include <map>

// Steps are added while static objects are still being initialised; a local static exists from the
// first call, whichever source comes first.
static std::multimap<PlayerChanged::Turn, void (*)()>& StepsAfterChange() {
    static std::multimap<PlayerChanged::Turn, void (*)()> steps;
    return steps;
}

bool PlayerChanged::Add(Turn turn, void (*step)()) {
    StepsAfterChange().emplace(turn, step);
    return true;
}

void PlayerChanged::Run() {
    for (const auto& [turn, step] : StepsAfterChange()) step();
}
