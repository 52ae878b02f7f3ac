// What lies below the folder of the player's data: a disk, or what a browser keeps for the game's page.
#pragma once
#include "engine/storage/disk_state.h"

struct StorageMedium {
    static const bool isBrowser;
    // False: there may be a record, but nobody can read it now.
    static bool IsReadable();
    // What was written is whole at this moment.
    static void Flush();
    // Why what is written there without a fault will not last.
    static DiskState::Fault Fault();
};
