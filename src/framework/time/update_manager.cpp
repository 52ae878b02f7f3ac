#include "framework/time/update_manager.h"

#include "engine/core/log.h"

void UpdateManager::Update() {
    for (const Command& command : commands) {
        if (command.isActive)
            modules[command.handle] = {command.updatable, true};
        else if (Module* module = modules.Find(command.handle))
            module->isActive = false;
    }
    commands.clear();

    for (size_t i = 0; i < modules.Count(); ++i) {  // a turn may end the battle
        auto [handle, module] = modules.At(i);
        if (!module.isActive || !Target::Find(handle)) continue;
        try {
            module.updatable->UpdateManually();
        } catch (const std::exception& e) {
            Log::ExceptionOnce(PlaceOf(Target::Find(handle)), e);
        }
    }
}
