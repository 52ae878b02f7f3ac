/*
 * Carries out the joins and leaves requested since the last round, then gives each busy module its
 * turn if its object can still be found.
 */
#include "framework/time/update_manager.h"

#include "engine/core/log.h"

void UpdateManager::Update() {
    for (const Command& command : commands) {
        if (command.isActive)
            modules[command.handle] = command.updatable;
        else
            modules.SetIdle(command.handle);
    }
    // Emptied before the walk, so that what a turn requests is kept for the next round.
    commands.clear();

    // A turn may end the battle, and so the round.
    modules.ForEachBusy([](const auto& module) {
        const auto [handle, updatable] = module;
        if (!Referable::Find(handle)) return;
        // An exception costs one module its turn, not the others theirs.
        try {
            updatable->UpdateManually();
        } catch (const std::exception& e) {
            Log::RepeatedException(PlaceOf(Referable::Find(handle)), e);
        }
    });
}
