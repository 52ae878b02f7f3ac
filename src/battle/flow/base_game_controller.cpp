/*
 * Leads a battle from its loading to its result. PlayGame resets the clock and takes a seed, then
 * LoadBattle builds the map, heroes and enemies over many frames and calls OnLoaded once the
 * pictures are there. During the fight tower events change the gold. EndBattle starts the ending,
 * which saves the result before it shows it. The flag isBattleOver is shared by both halves: it
 * lets the ending begin only once, and it stops a loading that was given up during a wait.
 */
#include "battle/flow/base_game_controller.h"

#include <limits>

#include "battle/effects/base_effect.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/find_random_unit.h"
#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/game_play_utils.h"
#include "battle/flow/robot_player.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/damage_statistics.h"
#include "battle/ui/ui_manager.h"
#include "data/names/pool_ids.h"
#include "data/names/scene_names.h"
#include "data/names/tags_layers.h"
#include "data/records/power_items.h"
#include "engine/animation/puppet.h"
#include "engine/audio/sound_stock.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/wait_sign.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/hero_level_up_data.h"
#include "framework/popups/loading_bar.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/update_manager.h"
#include "player/base_user.h"

using GamePlay::BattleState;

// Seconds that a scene may hold a victory back; the longest takes about ten.
static constexpr float kLongestHold = 30;

namespace {

// The first battle of a run has the program's seed, and each gives that of the next: no two are alike, and
// any of them can be had again with --seed.
class BattleSeeds : public SingletonMonoDontDestroy<BattleSeeds> {
  public:
    static void Describe(Type<BattleSeeds>& t) { t.Base<Component>(); }
    // Hands out the present seed and stores the first draw of a generator seeded with it, so the
    // whole row of seeds follows from the first.
    uint64_t Next() { return std::exchange(next, Random(next).Next()); }

  private:
    uint64_t next = App::seed;
};

}  // namespace

void BaseGameController::Describe(Type<BaseGameController>& t) {
    t.Base<Component>();
    t.Field("managerUI", &BaseGameController::managerUI);
}

void BaseGameController::SetLayers() {
    using namespace LayerConstants;
    // Each call pairs a layer that looks with one that is seen, so a layer that looks for two
    // kinds needs two calls. DEFAULT has no pair here, and the range circles of shooting enemies
    // are put on it to switch them off.
    Overlap::Meet(ALLY_AND_ENEMY, ALLY);
    Overlap::Meet(ALLY_AND_ENEMY, ENEMY);
    Overlap::Meet(ENEMY_ONLY, ENEMY);
    Overlap::Meet(IGNORE_RAYCAST, ENEMY);  // roofs know who is under them
    Overlap::Meet(IGNORE_RAYCAST, IGNORE_RAYCAST);
    Overlap::Meet(TOWER_ONLY, TOWER);
    Overlap::Meet(ALLY_ONLY, ALLY);
    Overlap::Meet(ALLY_AND_TOWER, ALLY);
    Overlap::Meet(ALLY_AND_TOWER, TOWER);
}

void BaseGameController::OnWake() {
    instance = this;
    isBattleOver = false;
    Time = 0;
    SetLayers();
}

void BaseGameController::Step() {
    UpdateManager::Instance().Update();
    // Time moves after the updates, so whoever reads it during a step gets the time at which that
    // step began.
    Time += TimeManager::GetDeltaTime();
}

void BaseGameController::OnDestroy() {
    // Left before it has begun: nobody else ends its loading.
    if (!isReady && !LoadingBar::IsNull()) LoadingBar::Instance().EndLoadingIn(0);
    UpdateManager::Instance().OnDestroy();
    DropListeners();
    SharedPages::Close();
    isVictoryHeld = false;
    FindRandomUnit::Dispose();
}

void BaseGameController::RegisterEvent() {
    EventManager::MapRead += {this, &BaseGameController::OnFinishReadingMapData};
    EventManager::NewTowerBuilt += {this, &BaseGameController::HandleNewTowerBuilt};
    EventManager::TowerSold += {this, &BaseGameController::HandleSellTower};
    EventManager::TowerSkillUpgraded += {this, &BaseGameController::HandleTowerUpgradeSkill};
}

void BaseGameController::DropListeners() {
    EventManager::DropListeners();
    BattleState::Reset();
}

// ---- the start ----

void BaseGameController::PlayGame() {
    // The battle before may have been left while paused or sped up.
    TimeManager::SetTimeScale(1);
    isBattleOver = false;
    Time = 0;
    seed = BattleSeeds::Instance().Next();
    Log::Info("[Battle] seed " + std::to_string(seed));
    BattleTally::Instance().Init(ChosenBattle::selectedMode);
    BattleLosses::Instance().Begin();
    // However long its pictures take: nobody may fight on a bare field.
    LoadingBar::Instance().EndLoadingWithin(std::numeric_limits<float>::infinity());
    Start(LoadBattle());
}

Routine BaseGameController::LoadBattle() {
    // What the player has bought for good counts from here on.
    TowersAssets::UpdateTemplates();
    ApplyPowerUpUpgrade();
    BattleMode::Current().AddToBattle(Object());
    NoteHeroes();
    DamageStatistics::Instance().StartStage();
    EventManager::OnBattleStarted();
    CameraController& camera = *CameraController::Instance();
    camera.SetCanZoom(false);
    camera.SetCanMoveCamera(false);
    // Listens before ReadData, so that the news of a map that has been read finds
    // OnFinishReadingMapData in place.
    RegisterEvent();
    // These waits spread the loading over several frames, so that the loading bar can be drawn in
    // between.
    co_await EndOfFrame();

    // Has to come before the heroes: it opens the shared pages and subscribes to the events that
    // announce and place them.
    PrepareForHeroes();
    co_await EndOfFrame();
    Pages::DropUnusedPictures();  // of the screens before it
    // Reads the template in advance and over time; CreateMap then looks the same one up.
    Routine map = SceneLoader::ReadTemplate(BattleMode::Current().mapTemplate(ChosenBattle::selectedMapId));
    co_await map;

    if (!ReadData()) {
        CancelUnplayableBattle();
        co_return;
    }
    co_await EndOfFrame();

    for (int id : ChosenBattle::selectedHeroes) {
        HeroSpawner::Instance()->PreloadHero(id);
        co_await EndOfFrame();
    }
    // CanBringEnemy asks the spawner for an enemy's stats as well as its template, so the stats
    // are chosen before the enemies are prepared.
    EnemySpawner::Instance()->ChooseStats();
    Routine enemies = PrepareEnemies();
    co_await enemies;
    // The battle may have been called off during the wait, for instance by CancelUnplayableBattle.
    // Going on would start a fight that is already over.
    if (isBattleOver) co_return;

    EventManager::OnHeroesLoaded();
    // Comes after the heroes have been announced, because it covers only what hangs under the
    // parent by now.
    Puppet::Prepare(*Object().Parent());  // the heroes, and whoever lives on the map
    SharedPages::Preload(*Object().Parent());
    if (managerUI) SharedPages::Preload(managerUI->Object());
    co_await EndOfFrame();

    camera.SetState(CAMERA_STATE::FREE);
    Routine pictures = WaitForPictures();
    // The last wait that the player can break off; the check after it keeps a cancelled battle
    // from reaching OnLoaded.
    co_await pictures;
    if (isBattleOver) co_return;
    SharedPages::AddSpareRoom();
    co_await EndOfFrame();

    SoundStock::Preload(*Object().Parent());
    SoundStock::Preload(TypeOf<SoundManager>(), &SoundManager::Instance());
    LoadingBar::Instance().UpdateProgress(100);
    LoadingBar::Instance().EndLoadingIn(1);
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().HideLoading(true);
    co_await EndOfFrame();

    // Who turns back before has his price again, and no quest counts that.
    if (const BattleMode& mode = BattleMode::Current(); mode.Counts()) mode.ReportStart();

    // From here on one seed gives one battle.
    battleDice.Seed(seed);
    // Follows the seeding, so that whatever is drawn from battleDice in here is repeated with the
    // seed.
    OnLoaded();
    // From now on OnDestroy leaves the loading bar alone; it has already been told to close.
    isReady = true;
    RobotPlayer::AddToBattle(Object());

    // Those of its result: by then the line may be gone.
    for (std::string_view name : {"UI/star_won", "UI/rays", "UI/confetti"})
        SharedPages::Preload(*Sprite::Find(name), BackgroundLoading::Priority::Later);

    // Real seconds, so neither a pause nor the speed of the battle matters. The loading bar was
    // given one second to close and is gone by then.
    co_await RealSeconds(3);
    Pages::DropUnusedPictures();  // of the loading screen
}

// The line to them may be slow, or gone. Whoever has waited for a while can go back.
Routine BaseGameController::WaitForPictures() {
    constexpr double kPatience = 5;
    const double end = World::Instance().RealTime() + kPatience;
    // Starts at 1 because it is a divisor below: with nothing to load the share is 1 / 1 and the
    // bar goes straight to 99.
    int most = 1;  // files at the same time
    co_await Until([this, end, &most] {
        const int left = BackgroundLoading::CountLoading(BackgroundLoading::Priority::Soon);
        most = std::max(most, left);
        constexpr int kFrom = LoadingBar::kBeforePictures, kTo = 99;
        // With 40 files at most and 10 left, the bar stands three quarters of the way from kFrom
        // to 99. It multiplies before it divides, since these are whole numbers and (most - left)
        // / most alone would be 0 until the end. The step to 100 is left to LoadBattle.
        LoadingBar::Instance().UpdateProgress(kFrom + (kTo - kFrom) * (most - left) / most);
        const bool isOver = isBattleOver || Pages::IsAllLoaded();
        // The last call, with isOver true, also takes the sign and the way back off again.
        WaitSign::isAsked = !isOver && World::Instance().RealTime() > end;
        // Going back is offered only while the sign is asked for and once the first tutorial is
        // complete. CancelIfNotReady relies on canCancel for this.
        WaitSign::hasWayBack = canCancel =
            WaitSign::isAsked && BaseUser::Instance().TutorialData.IsCompleteFirstTutorial();
        return isOver;
    });
}

bool BaseGameController::CancelIfNotReady() {
    // Takes the permission away as it reads it, so a second call does nothing and returns false.
    if (!std::exchange(canCancel, false)) return false;
    // Ends the wait in WaitForPictures, after which LoadBattle returns without starting the fight.
    isBattleOver = true;
    GamePlayUtils::CancelBattle();
    return true;
}

void BaseGameController::PrepareForHeroes() {
    EventManager::NewHeroSpawned += {this, &BaseGameController::HandleNewHeroSpawned};
    EventManager::HeroesLoaded += {this, &BaseGameController::PlaceHeroes};
    SharedPages::Open();
    GamePlayUtils::PreloadPictures();
    LoadSelectEffect();
}

void BaseGameController::LoadSelectEffect() {
    EffectSpawner::Instance()->TakeEffect(EffectIdConstants::SELECT_HERO)->Init({0, 10});
}

bool BaseGameController::ReadData() {
    const int id = ChosenBattle::selectedMapId;
    // The map has to stand before its table is set; when its template is missing the table is not
    // read at all.
    return CreateMap(id, ChosenBattle::selectedMode) && ReadDataMap(id, ChosenBattle::selectedMode);
}

SceneObject* BaseGameController::CreateMap(int id, GameMode mode) {
    const std::string path = BattleMode::Of(mode).mapTemplate(id);
    SceneObject* model = FindTemplate(path);
    if (!model) {
        Log::Error("[Battle] there is no map content/templates/" + path + ".xml");
        return nullptr;
    }
    SceneObject& map = model->Instantiate(*Object().Parent());
    SharedPages::Preload(map);
    return &map;
}

bool BaseGameController::ReadDataMap(int id, GameMode mode) {
    // A mode without a table for this map gives false, on which LoadBattle cancels the battle.
    const std::optional<MapTable> table = BattleMode::Of(mode).ReadTable(id);
    if (!table) return false;
    try {
        // A bad entry comes as out_of_range. It is logged with the number of the map and turned
        // into false, so that it does not escape into the loading routine.
        BattleState::Instance().SetMap(*table);
    } catch (const std::out_of_range& fault) {
        Log::Error("[Battle] the table of map " + std::to_string(id) + ": " + fault.what());
        return false;
    }
    return true;
}

void BaseGameController::OnFinishReadingMapData() { BattleState::Instance().Init(); }

bool BaseGameController::CanBringEnemy(int enemyId) {
    const EnemySpawner& pool = *EnemySpawner::Instance();
    // An enemy needs both a template and stats. The message names the one that is missing, and the
    // template if both are.
    if (pool.Peek(enemyId) && pool.GetEnemyData(enemyId)) return true;
    Log::Error("[Battle] map " + std::to_string(ChosenBattle::selectedMapId) + " needs enemy " +
               std::to_string(enemyId) + ", who has no " + (pool.Peek(enemyId) ? "stats" : "template"));
    return false;
}

void BaseGameController::CancelUnplayableBattle() {
    // Set first, so that nothing can still end this battle as won or lost.
    isBattleOver = true;
    LoadingBar::Instance().UpdateProgress(100);
    // Closes the bar at once, because PlayGame let it wait without limit.
    LoadingBar::Instance().EndLoadingIn(0);
    if (!SSSceneManager::IsNull()) GamePlayUtils::GoHomeWithError();
}

// ---- gold for towers ----

void BaseGameController::HandleNewTowerBuilt(BaseTower* tower) {
    BattleState& data = BattleState::Instance();
    // Charged after the tower stands: with 500 gold and a cost of 120, 380 remain. Whether the
    // player can afford it is not checked here.
    data.SetGold(data.Gold() - tower->cost);
    SoundManager::Instance().PlayTowerBuild();
    if (tower->GetTowerType() == TowerType::Dragon)
        SoundManager::Instance().PlayDragonTowerBuild(tower->level, tower->branch);
}

void BaseGameController::HandleSellTower(BaseTower* tower) {
    BattleState& data = BattleState::Instance();
    // The selling price is the tower's own affair and need not equal its cost.
    data.SetGold(data.Gold() + tower->SellPrice());
    SoundManager::Instance().PlayTowerSell();
}

void BaseGameController::HandleTowerUpgradeSkill(BaseTower*, TowerSkillTable* skill, int level) {
    BattleState& data = BattleState::Instance();
    data.SetGold(data.Gold() - skill->GetPrice(level));
    OutcomeSound::TowerTaught();
}

// ---- the end ----

void BaseGameController::EndBattle(bool isVictory) {
    // The first outcome counts. If a battle is reported won and then lost before the result is
    // shown, the second call is ignored.
    if (isBattleOver) return;
    isBattleOver = true;
    if (isVictory) BattleMode::Current().CountWonBattle();
    Start(IEEndGame(isVictory));
}

Routine BaseGameController::IEEndGame(bool isVictory) {
    // Lets the step in which the battle was decided finish before anybody hears of the end.
    co_await NextStep();
    EventManager::OnBattleFinished(isVictory);
    // Read only after OnBattleFinished, so that a listener can still ask for the victory to be
    // held. A defeat is not held back.
    const bool isHeld = isVictory && isVictoryHeld;
    // CompleteGamePlay is posted once: here, or after the hold.
    if (!isHeld) PostEvent(this, EventID::CompleteGamePlay);
    co_await NextStep();

    // A victory is safe before its scene has ended, and also when that never ends.
    BattleResult data = SaveResult(isVictory);
    if (isHeld) {
        BaseUser::Instance().ProgressData.SaveData();  // with all that waits to be written
        // Counted in battle time: a hold that begins at 200 is given up at 230, and the result is
        // shown all the same.
        const float limit = Time + kLongestHold;
        co_await UntilStep([this, limit] { return !isVictoryHeld || Time >= limit; });
        if (isVictoryHeld) Log::Warning("[Battle] the scene that holds the victory back has not ended");
        PostEvent(this, EventID::CompleteGamePlay);
    }
    CameraController::Instance()->SetState(CAMERA_STATE::LOCK);
    Routine show = IEShowRewardScene(std::move(data));
    co_await show;
}

BattleResult BaseGameController::SaveResult(bool isVictory) {
    BattleResult data;
    data.IsVictory = isVictory;
    data.MapId = ChosenBattle::selectedMapId;
    data.ListHero = GetHeroesOfBattle();
    // Cut to whole seconds: 83.9 becomes 83.
    data.StageDuration = static_cast<int>(Time);
    FillResult(data);
    // The result always names the heroes: with their new experience where the mode keeps it,
    // otherwise as heroesPrevious has them.
    if (BattleMode::Current().KeepsExperience(data)) {
        SaveHeroData(data);
    } else {
        Log::Info("Not save heroes data: " + ToText(ChosenBattle::selectedMode));
        data.ListHero = heroesPrevious;
    }
    GamePlayUtils::SaveResult(data);
    BattleLosses::Instance().used.clear();
    // The lambda holds its own copy, as data is gone when the popup answers. The copy is made
    // before callback is assigned, so it does not contain a callback itself.
    data.callback = [saved = data](PopupAnswer answer) {
        GamePlayUtils::HandlePopupAnswer(answer, &saved, true);
    };
    finished(data);
    return data;
}

Routine BaseGameController::IEShowRewardScene(BattleResult data) {
    // Without a scene manager there are no popups, but the camera is still stopped and the mode
    // still hears of the end.
    SSSceneManager* scenes = SSSceneManager::IsNull() ? nullptr : &SSSceneManager::Instance();
    // An open pause popup is closed first, so that it does not lie over the result.
    if (scenes && scenes->IsSceneInAnyStack(SceneNameConstants::PAUSE_POPUP)) scenes->Close();
    co_await Seconds(MapController::Instance()->CalculateTimeDelayEndGame(data.IsVictory));

    CameraController::Instance()->SetCanZoom(false);
    CameraController::Instance()->SetCanMoveCamera(false);
    if (UIManager* ui = UIManager::Instance()) ui->CloseOrDeselect();
    TouchDelay::ForgetLastClick();
    BattleMode& mode = BattleMode::Current();
    // Called before the return below, so that it also happens when there is no scene to show.
    mode.OnFinished(*this, data);
    if (!scenes) co_return;
    HeroLevelUpData risen;
    if (mode.celebratesMaxLevel)
        for (const BattleResult::Hero& hero : HeroesAtMaxLevel(data.ListHero))
            risen.heroes.push_back(hero.id);
    // With nobody to celebrate the result comes at once. Otherwise the level-up scene goes first,
    // and its callback shows the result.
    if (risen.heroes.empty()) {
        mode.ShowResult(data);
        co_return;
    }
    // Keeps its own copy of data and asks for the mode again, since this routine has ended by the
    // time the player closes that scene.
    risen.Callback = Action(this, "result", [data] { BattleMode::Current().ShowResult(data); });
    scenes->PopUp(SceneNameConstants::HeroLevelUpScene, risen);
}
