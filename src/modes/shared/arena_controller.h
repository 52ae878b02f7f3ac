// Who leads a fight in an arena: heroes stand on the points of their slots, three beats and a call begin it,
// everybody finds his own opponent, and it runs against a clock. The colosseum and the trial of gods add
// their enemies and say how it ends.
#pragma once
#include "battle/flow/base_game_controller.h"
#include "framework/sound/sound_manager.h"

class BaseEnemy;
class TimeRemainUI;

class ArenaController : public BaseGameController {
  public:
    static void Describe(Type<ArenaController>& t);

    Ref<TimeRemainUI> timeBattle;
    Ref<SceneObject> blockControl;  // catches every touch until the player may act
    Sound audioCount, audioFight;

    // Everybody lays down his arms, also when the battle has ended already.
    void EndBattle(bool isVictory) override;
    void RegisterEvent() override;
    void OnWake() override;
    // `Time` counts whole seconds, and only those of the fight.
    void Step() override;

  protected:
    // ---- what each arena adds, beside PrepareEnemies and FillResult ----
    virtual int64_t TimeCountdown() const = 0;  // seconds of the fight
    virtual int GetSlotIndexHero(int heroId) const = 0;
    // The loading screen has gone. Calls ShowEffectStart, now or later.
    virtual void HandleLoadingComplete() = 0;
    // The call has sounded; the heroes set out right after this.
    virtual void ReleaseEnemies() = 0;
    virtual void CallbackTimeout() = 0;

    // Who overrides these calls them too.
    void OnHeroPlaced(BaseHero& hero) override;
    virtual void HandleNewEnemySpawned(BaseEnemy* enemy);

    static constexpr int kBeats = 3;  // a second each, before the call
    void ShowEffectStart();
    // The blocker goes, and the camera follows the finger.
    void FreeControls();

    std::vector<Ref<BaseHero>> _listCacheHeroes;  // in the order in which they came
    std::vector<LifeRef<BaseEnemy>> arenaEnemies;

  private:
    void OnLoaded() final;
    size_t HeroPoint(const BaseHero& hero) const final;
    void Begin();
    void PlaySoundEffect();
    void StartBattle();
    void CountTime() { ++Time; }
    void DisarmAll();

    int _countdown = kBeats;  // that are still to come
};
