// Sends the waves of a battle: one enemy after the other, then the countdown to the next wave, which the
// player may call early.
#pragma once
#include <map>

#include "engine/scene/object.h"

class BaseEnemy;
class BaseUnit;
struct EnemySpawnInfo;

class WaveController : public Component {
  public:
    static void Describe(Type<WaveController>& t);
    static constexpr std::string_view ROUTINE_WAIT_TAG = "wait";

    std::map<int, int> aliveById;       // how many of each enemy are alive on the field, by its id
    int timeRemain = 0;                 // seconds until the next wave
    bool autoWaitForNextWave = true;    // a countdown follows each wave
    bool isLastWaveBannerHeld = false;  // the banner of the last wave waits

    void StartWave(int waveID);
    // Sets one on his way; the battle has made sure that it can bring him.
    static void Spawn(const EnemySpawnInfo& info);
    void ForgetEnemies();
    // Enters or leaves the field.
    void CountEnemy(int enemyId, int change);
    bool IsFieldClear() const;
    bool HasBossAmong(const std::map<int, int>& map) const;
    void Countdown() { --timeRemain; }
    void SetAutoForNextWave(bool value) { autoWaitForNextWave = value; }
    void StopWaves();

    void OnDestroy() override;

  private:
    Routine SpawnWave(int waveID);
    Routine WaitForNextWave();
    Routine ShowLastWaveBanner();
    Routine WatchForStall();
    std::string Tag() const;

  public:
    // ---- nobody calls these at present ----
    // For diagnostics: says when the counters do not add up.
    void CheckCounts(const BaseEnemy* enemy, const BaseUnit* ally) const;
};
