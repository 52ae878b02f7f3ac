// What the counters at the top of a screen show of the player's possessions.
#pragma once
#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

struct ResourceAmounts {
    float Ruby = 0;
    float Topaz = 0;
    float RuneKey = 0;
    float Mileage = 0;
    std::array<std::string, 3> stars;  // of each difficulty; empty where there are none
    std::vector<int> powerItems;
    int campaignEnergy = 0;
    // Until the next point; 0 when there is no room for one or nobody knows, below 0 when the network has to
    // tell the date first.
    int64_t secondsToEnergy = 0;
    int dungeonEnergy = 0;
    // What time has brought since the program began.
    int regainedEnergy = 0, regainedDungeonEnergy = 0;
    bool hasAutoSkill = false;       // for good
    int64_t secondsOfAutoSkill = 0;  // that are still rented
    int autoSkillTickets = 0;
    int zirozoCoins = 0;
    int bronzeHammers = 0;
    int silverHammers = 0;
    int goldHammers = 0;

    // Answered by the player's record, once there is one.
    static inline std::function<ResourceAmounts()> Read;
};
