// The Dragon of the Shelf, who sits on map 20. From the first wave on she casts her skills; at no health she
// only naps. With the last wave she falls asleep for good, and her keeper comes out.
#pragma once
#include "battle/enemies/ranged_enemy.h"

class Data;

class ShelfDragon final : public BaseRangedEnemy {
  public:
    static constexpr std::string_view CrazyName = "crazy", DieLoopName = "die_loop", JumpName = "jump",
                                      StunStartName = "stun_start", StunLoopName = "stun_loop",
                                      StunToIdleName = "stun_to_idle";
    static constexpr std::string_view EventSpawnBossName = "spawn", EventSoundRoar = "sfx_roar";

    static void Describe(Type<ShelfDragon>& t);
    Ref<SceneObject> posSpawnBoss;  // the keeper's door
    Ref<SceneObject> parentEffect;  // what lies below it ends with her nap
    Ref<SceneObject> snores;        // seen while she sleeps
    Sound soundGetHit, soundRoar;

    void LoadStats(const BaseUnitData* data) override;
    void UpdateManually() override;
    void HandleOnGetKilled(const Hit& hit) override;
    void ShowHealthBar() override;
    // Nothing draws her off her cushion, and whoever comes near does not hold her up.
    void PrepareTaunt(BaseUnit*, float) override {}
    void StopFor(BaseUnit*) override {}
    void OnCancelCombat() override { target = nullptr; }
    void OnDetectEnemyInRange(BaseUnit*) override {}
    void OnEnemyGetOutRange(BaseUnit*) override {}
    void RemoveRoot() override { isRooted = false; }
    bool CanBeStruckBack() const override { return false; }  // nobody climbs the shelf to strike back
    void AskForClips(ClipNeeds& needs) const override;

    void HandleWave(int wave);
    void PlayStunToIdle();

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnDestroy() override;

  private:
    void InitBoss();
    void BeginToFight();
    Routine SleepForMoment();
    void PlayCrazy();
    void Revive();
    void DisableEffect();
    void ChangePhase();
    void SleepForGood();
    void IntroduceKeeper();
    void OnSceneSkipped(Referable*, const Data&);
    void SpawnKeeper();
    void PutKeeperAmongOthers();
    void PlaySoundRoar();
    void HandleDragonOnNewEffectAdded(DynamicEffect* effect);

    bool isAsleepForGood = false;
    Ref<BaseEnemy> comingKeeper;
    RoutineId napRoutine = 0;
};
