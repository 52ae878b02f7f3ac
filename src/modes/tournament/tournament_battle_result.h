// How a battle of the tournament ended. It goes with the event TournamentResult.
#pragma once
#include <algorithm>
#include <string>
#include <vector>

#include "engine/core/type.h"

struct TournamentBattleResult {
    // Where it counts, as it began: a session may end in the middle of it, and the player enter the next one
    // with another device.
    struct Place {
        std::string session, grand, group;
        int tier = 0;
    };
    Place place;
    int season = 0;
    int wave = 0;                  // that were started
    int time_call_wave_early = 0;  // seconds that were left when waves started
    OrderedMap<int, int> monster_killed;
    int play_time = 0;  // seconds
    std::vector<int> used_heroes;
    OrderedMap<int, int> used_skin_heroes;
    bool IsRequestUpdate = false;
    float Score = 0, BestScore = 0;
    bool hasBeatenBest = false;  // of an earlier battle
    int EnemyKill = 0;
    int Gem = 0;

    void SetWave(int value) { wave = std::max(value, 0); }
    void SetCallWaveEarlyTime(int seconds) { time_call_wave_early = std::max(seconds, 0); }
    void SetPlayTime(int seconds) { play_time = std::max(seconds, 0); }
    void SetScore(int value) { Score = static_cast<float>(std::max(value, 0)); }
    void SetBestScore(int value) { BestScore = static_cast<float>(std::max(value, 0)); }
    void SetGem(int value) { Gem = value; }

    // ---- nobody calls these at present ----
    void SetSeason(int value) { season = std::max(value, 1); }
};
