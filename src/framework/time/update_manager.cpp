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
    for (size_t i = modules.Next(0), next = 0; i < modules.Count(); i = next) {
        const auto [handle, updatable] = modules.At(i);
        next = modules.Next(i + 1);
        // They lie all over the memory: the next one is on its way while this one has its turn.
        if (next < modules.Count()) __builtin_prefetch(modules.At(next).value);
        if (!Target::Find(handle)) continue;
        try {
            updatable->UpdateManually();
        } catch (const std::exception& e) {
            Log::ExceptionOnce(PlaceOf(Target::Find(handle)), e);
        }
    }
}
