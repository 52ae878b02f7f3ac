#include "framework/time/update_manager.h"

#include "engine/core/log.h"

void UpdateManager::Update() {
    for (const Command& command : commands) {
        if (command.isActive)
            modules[command.handle] = command.updatable;
        else
            modules.Rest(command.handle);
    }
    commands.clear();

    // A turn may end the battle, and so the round.
    for (size_t i = modules.Next(0); i < modules.Count(); i = modules.Next(i + 1)) {
        const auto [handle, updatable] = modules.At(i);
        if (!Target::Find(handle)) continue;
        try {
            updatable->UpdateManually();
        } catch (const std::exception& e) {
            Log::ExceptionOnce(PlaceOf(Target::Find(handle)), e);
        }
    }
}
