// Who leads a battle of any kind from its loading to its result: he puts up map and heroes, runs the update
// round, keeps the gold for towers, and saves and shows the end. Who the enemies are and when the battle is
// over is left to those who derive from him.
#pragma once
#include "battle/flow/battle_result.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "engine/scene/object.h"

class BaseHero;
class TowerSkillTable;
class BaseTower;
class BaseUnit;
class UIManager;

class BaseGameController : public Component {
  public:
    static void Describe(Type<BaseGameController>& t);
    static BaseGameController* Instance() { return instance.Get(); }

    Ref<UIManager> managerUI;
    std::vector<BattleResult::Hero> heroesPrevious;  // the chosen heroes as they came
    uint64_t seed = 0;                               // of this battle's dice
    float Time = 0;                                  // seconds of the game since the start
    bool startsHunting = false;                      // for every hero and enemy who enters
    bool isReady = false;                            // loaded: the player may begin
    static inline bool isBattleOver = false;
    bool isVictoryHeld = false;  // a victory waits for the end of a scene
    // The result, as it was saved.
    static inline Signal<const BattleResult&> finished;

    static bool IsBattleOver() { return isBattleOver; }
    // Which layers meet on a battlefield.
    static void SetLayers();

    virtual void PlayGame();
    // Home from the loading screen, with the price back. False when the battle has all that it needs, or will
    // have it in a moment.
    bool CancelIfNotReady();
    // Ends the battle, once.
    virtual void EndBattle(bool isVictory);
    // Who overrides them calls these too.
    virtual void RegisterEvent();
    virtual void DropListeners();

    // Puts up that map; none when there is no such template.
    SceneObject* CreateMap(int id, GameMode mode);
    // Reads its table into BattleState. False, with the reason in the log, when it cannot be played.
    bool ReadDataMap(int id, GameMode mode);
    void NoteHeroes();
    // The heroes keep what they have learned.
    void SaveHeroData(const BattleResult& data);
    // Those who have reached the highest level in this battle.
    std::vector<BattleResult::Hero> HeroesAtMaxLevel(const std::vector<BattleResult::Hero>& listHero) const;

    void OnWake() override;
    void Step() override;
    void OnDestroy() override;

  protected:
    // ---- what each kind of battle adds, in the order in which it is called ----
    virtual void OnFinishReadingMapData();
    // Preloads or places them, one a frame. Calls GiveUp when one of them cannot be brought.
    virtual Routine PrepareEnemies() = 0;
    // On which of the map's hero points he begins: in the order in which they were chosen.
    virtual size_t HeroPoint(const BaseHero& hero) const;
    virtual void OnHeroPlaced(BaseHero&) {}
    // The overlay is told to go; the camera can neither zoom nor move yet.
    virtual void OnLoaded() = 0;
    // Victory, map, heroes and duration are filled in; the mode saves it next.
    virtual void FillResult(BattleResult& result) = 0;

    virtual void HandleNewTowerBuilt(BaseTower* tower);
    // Whether that enemy has a template and stats; the log names one who has not.
    static bool CanBringEnemy(int enemyId);
    // The battle cannot be played: home, with its price back.
    void CancelUnplayableBattle();

  private:
    void HandleSellTower(BaseTower* tower);
    void HandleTowerUpgradeSkill(BaseTower* tower, TowerSkillTable* skill, int level);
    void HandleNewHeroSpawned(BaseUnit* unit);
    void PlaceHeroes();
    std::vector<BattleResult::Hero> GetHeroesOfBattle() const;

    Routine LoadBattle();
    Routine WaitForPictures();
    void PrepareForHeroes();
    void LoadSelectEffect();
    bool ReadData();
    Routine IEEndGame(bool isVictory);
    BattleResult SaveResult(bool isVictory);
    Routine IEShowRewardScene(BattleResult data);

    static inline Ref<BaseGameController> instance;
    bool canCancel = false;
};
