// How long the player waits for energy.
#pragma once
#include <cstdint>

struct EnergyWait {
    // Seconds until there is as much for the campaign; below 0 while the network has to tell the date first,
    // 0 where nobody knows: what came too early is paid while he is there, and by one filling for each
    // absence.
    static int64_t SecondsToCampaignEnergy(int quantity);
    // The same for whoever has no energy left for the dungeon. That is always known.
    static int64_t SecondsToDungeonEnergy();
};
