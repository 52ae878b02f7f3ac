// A kind of battle: where it is fought, what it costs and brings, and which of the common rules hold in it.
// The battle asks the mode and never for its name. Each mode is one object, registered from its own folder:
//
//     REGISTER_BATTLE_MODE(HERO_TRIAL, HeroTrialMode());
#pragma once
#include <memory>
#include <optional>

#include "battle/flow/battle_result.h"
#include "data/ads_placement.h"
#include "data/game_mode.h"
#include "data/hero_type.h"
#include "data/map_table.h"
#include "data/names/analytics_names.h"
#include "engine/core/callback.h"
#include "engine/core/json.h"

class SceneObject;
enum class QUEST_TYPE : int;

class BattleMode {
  public:
    virtual ~BattleMode() = default;
    // That of the chosen battle.
    static BattleMode& Current();
    // Throws for a mode that nobody has registered.
    static BattleMode& Of(GameMode mode);
    template <class T>
    static bool Register(GameMode mode, T object) {
        return Register(mode, std::unique_ptr<BattleMode>(std::make_unique<T>(std::move(object))));
    }

    // ---- where it is fought ----
    std::string_view scene;
    std::string (*const mapTemplate)(int mapId);
    // The table of that map. None, with the reason in the log, when it cannot be played.
    virtual std::optional<MapTable> ReadTable(int mapId) const = 0;
    // Where the enemies' stats stand: by the chosen difficulty.
    virtual TableKind EnemyTable() const;

    // ---- what it costs ----
    struct Price {
        BaseItem item;
        bool isForVictory = false;  // taken when the battle is won, else as it begins
    };
    // Of a battle on that map, the first or `isReplay`; none when it is free. A defeat costs nothing where
    // the price is for the victory. Whatever names the price reads it here, and so does whatever takes it.
    virtual std::optional<Price> PriceOf(int /*mapId*/, DifficultyType, bool /*isReplay*/) const {
        return std::nullopt;
    }
    // The same for the chosen battle.
    std::optional<Price> ChosenPrice(bool isReplay) const;
    // Takes the price and fixes the heroes that are not the player's choice. False when the battle does not
    // begin; the player has been told why.
    virtual bool Begin() = 0;
    virtual bool BeginAgain() { return true; }
    // Comes before that, and before he is asked whether he is sure: whether he can pay. It takes nothing yet.
    virtual bool RequireReplay() const { return true; }
    // Whether quests, events and achievements count what happens in the chosen battle. Where it can be fought
    // for nothing they do so only a few times a day, and whenever it is won for the first time.
    virtual bool Counts() const;
    static constexpr int kFreeTriesThatCount = 5;  // a day in each mode; those that are won come back
    // As the battle begins, perhaps again, as it is won, and when nobody has fought it.
    void CountFreeTry();
    void CountWonBattle();
    void UndoFreeTry();
    // Whether they count what the player does at this moment, if only when he wins the battle in which he
    // does it: everything outside a battle, too.
    static bool CanCountDeeds();
    // Adds such a deed to what counts it, at once or with that victory. By then whoever was on the field may
    // be gone.
    static void CountDeed(Action add);
    // Tells them that it has begun, for the first time or again.
    virtual void ReportStart() const {}
    // Tells the statistics that it begins again; `state` is how the last one ended.
    virtual void ReportReplay(int /*state*/) const {}
    // The same for leaving it before its end.
    virtual void ReportQuit() const;
    std::optional<BaseItem> paid;  // for the battle that runs, until its result is saved
    // Gives back what the last of the two has taken, once.
    virtual void Refund() {}

    // ---- the field ----
    // Before the start is announced: what the mode adds to the object that leads the battle.
    virtual void AddToBattle(SceneObject& /*battle*/) const {}
    bool isArena = false;             // no lanes and no waves: the enemies stand at their places
    bool isEndless = false;           // nobody is told how many waves there are
    bool hasScore = false;            // it stands beside the lives
    bool hasChallenges = false;       // the map's conditions, with a button that shows them
    bool hasMapEvents = true;         // cutscenes, and side gates that open late
    bool locksTowers = true;          // else every tower can be built, also those not bought
    bool dropsGems = false;           // kills do
    bool sheltersNewEnemies = false;  // nobody sees an enemy until he has made his entrance
    enum class PowerItems { Free, Counted, Locked } powerItems = PowerItems::Free;

    // ---- the heroes ----
    // Whether they keep what they have learned. Where a battle costs nothing, only what it brings the first
    // time.
    virtual bool KeepsExperience(const BattleResult& /*result*/) const { return false; }
    bool heroesFightAlone = false;  // they find their own opponents, and who falls stays down
    bool hasBuyBack = false;        // gold brings a fallen one back at once
    bool heroesFightBare = false;   // without what the player has given them
    // The row of the trial heroes' table by which the battle lends that hero; none for the player's own.
    virtual std::optional<int> TrialRow(HeroType) const { return std::nullopt; }

    // ---- what the player has set, where the mode keeps it for the next battle ----
    enum class AutoSkill { None, ForTicket, Free } autoSkill = AutoSkill::None;
    virtual bool& AutoSkillChoice();
    virtual float* SavedGameSpeed() { return nullptr; }

    // ---- the system ends the game in the middle of the battle: see home/interrupted_battle.cpp ----
    // What quitting now would bring, for the next start.
    virtual Json ResultOfInterruption() const;
    // On the map of the world: tells what quitting would have told, and pays what it would have paid. `told`
    // runs when he is on the map again.
    virtual void PayAfterInterruption(const Json& noted, Action told) const;

    // What whoever pauses, or comes back, has to hear once before he goes on. Empty when there is nothing.
    virtual std::string NoticeAtPause() { return {}; }

    // ---- the end ----
    bool quitEndsBattle = false;      // leaving is the way to the result, and there is no replay
    bool canReplayVictory = true;     // else only a defeat
    bool celebratesMaxLevel = false;  // a hero who reaches it has a popup before the result
    // 1 to 3 by the lives that are left, and 3 more for each difficulty below the chosen one.
    virtual int CountStars(bool isVictory) const;
    // Takes what is paid afterwards, grants what was won, and marks in `result` what was won the first time.
    virtual void Save(BattleResult& result) = 0;
    // The battle's records are queued for saving.
    virtual void OnSaved() {}
    // The field has come to rest.
    virtual void OnFinished(Referable& /*battle*/, const BattleResult&) {}
    virtual void ShowResult(const BattleResult& result) const;
    virtual std::string MapName(int mapId) const;
    // What the result popup shows as won: the gems.
    virtual std::vector<GiftItem> Gift(const BattleResult& result, int multiplier) const;
    // How many times that a video on the result popup brings; 0: none is offered.
    virtual int VideoMultiplier(const BattleResult&) const { return 1; }
    AdsPlacementType videoPlacement = AdsPlacementType::CampaignEndGame;
    std::string_view videoSource = AnalyticsConstants::end_game_xn_ads;  // under which its reward is counted
    // What a button of the result popup means here.
    virtual PopupAnswer Answer(PopupAnswer button) const { return button; }

  protected:
    explicit BattleMode(std::string (*mapTemplate)(int mapId));
    // Nobody has paid for the chosen battle, or only for its victory.
    virtual bool IsFree() const { return !paid; }
    // Its victory brings something, or costs something.
    virtual bool IsWorthWinning() const { return true; }
    // None, with a line in the log, when the list is shorter.
    static const MapFile* FindTable(const std::vector<MapFile>& tables, int index);
    // A table of the usual kind: start values, then waves.
    static std::optional<MapTable> ReadWaves(const std::vector<MapFile>& tables, int index);
    // For quests that ask for heroes: one count for each who comes along.
    static void CountHeroes(QUEST_TYPE quest);
    // For modes that are paid when they are won. Tells the player when he lacks the price.
    bool RequireVictoryPrice() const;
    void PayVictoryPrice(std::string_view source) const;

  private:
    static bool Register(GameMode mode, std::unique_ptr<BattleMode> object);
    // Only its victory makes the battle count, and it is not lost yet.
    static bool WaitsForVictory();
    bool isCountedTry = false;  // free, and counted among those of the day
    bool isPractice = false;    // free, and one too many
    std::vector<Action> deedsThatWait;
};

#define REGISTER_BATTLE_MODE(MODE, ...)                        \
    [[maybe_unused]] static const bool kRegisteredMode##MODE = \
        BattleMode::Register(GameMode::MODE, __VA_ARGS__)
