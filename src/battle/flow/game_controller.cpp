#include "battle/flow/game_controller.h"

#include "battle/effects/base_effect.h"
#include "battle/effects/small_visuals.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/check_condition_service.h"
#include "battle/flow/game_play_utils.h"
#include "battle/flow/robot_player.h"
#include "battle/flow/wave_controller.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/analytics_game.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/start_wave_button.h"
#include "battle/ui/ui_manager.h"
#include "data/formulas/random_utils.h"
#include "data/lock_scene.h"
#include "data/names/pool_ids.h"
#include "data/names/scene_names.h"
#include "data/names/tags_layers.h"
#include "data/player_view.h"
#include "data/records/heroes.h"
#include "data/records/maps.h"
#include "data/records/power_items.h"
#include "data/text/localize_utils.h"
#include "engine/animation/puppet.h"
#include "engine/core/app.h"
#include "engine/draw/shared_pages.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/device/device.h"
#include "framework/events/action_events.h"
#include "framework/events/battle_events.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"
#include "framework/time/update_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(GameController);

using GamePlay::GameData;

// ---- what all battles share ----

void BaseGameController::Describe(Type<BaseGameController>& t) { t.Base<Component>(); }

void BaseGameController::SetLayers() {
    using namespace LayerConstants;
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

SceneObject* BaseGameController::GetMap(int, GameMode mode) {
    const int id = StartGameData::selectedMapId;
    std::string path;
    switch (mode) {
        case GameMode::CAMPAIGN:
        case GameMode::CHALLENGE:
            path = PrefabPathUtils::Map(id);
            break;
        case GameMode::TOURNAMENT:
        case GameMode::HERO_TRIAL:
            path = PrefabPathUtils::TournamentMap(id);
            break;
        case GameMode::DAILY_DUNGEON_TOPAZ:
            path = PrefabPathUtils::DailyDungeonTopazMap(id);
            break;
        case GameMode::HALLOWEEN:
            path = PrefabPathUtils::HalloweenMap(id);
            break;
        case GameMode::CHRISTMAS:
            path = PrefabPathUtils::ChristmasMap(id);
            break;
        case GameMode::NEWYEAR:
            path = PrefabPathUtils::NewYearMap(id);
            break;
        case GameMode::COLOSSEUM:
            path = PrefabPathUtils::ColosseumMap(id);
            break;
        case GameMode::TRIALOFGODS:
            path = PrefabPathUtils::TrialOfGodsMap(id);
            break;
        case GameMode::NONE:
            return nullptr;
    }
    SceneObject* model = FindTemplate(path);
    if (!model) {
        Log::Error("[Battle] there is no map content/templates/" + path + ".xml");
        return nullptr;
    }
    return &model->Instantiate(*Object().Parent());
}

bool BaseGameController::ReadDataMap(int id, GameMode mode) {
    const BaseData& data = BaseData::Instance();
    const int dataId = StartGameData::selectedMapDataId;
    const std::vector<MapText>* list = nullptr;
    switch (mode) {
        case GameMode::CAMPAIGN:
            list = &data.map_data;
            break;
        case GameMode::TOURNAMENT:
        case GameMode::HERO_TRIAL:
            list = &data.tournament_map_data;
            id = GamePlayUtils::GetMapDataTournament(id);
            break;
        case GameMode::DAILY_DUNGEON_TOPAZ:
            list = &data.daily_dungeon_toppaz_data, id = dataId;
            break;
        case GameMode::CHALLENGE:
            list = &data.chanllenge_map_data, id = dataId;
            break;
        case GameMode::HALLOWEEN:
            list = &data.halloween_map_data;
            break;
        case GameMode::CHRISTMAS:
            list = &data.christmas_map_data;
            break;
        case GameMode::NEWYEAR:
            list = &data.newyear_map_data;
            break;
        case GameMode::COLOSSEUM:
            list = &data.colosseum_map_data;
            break;
        case GameMode::TRIALOFGODS:
            list = &data.trial_of_gods_map_data;
            break;
        case GameMode::NONE:
            break;
    }
    if (!list || id < 0 || id >= static_cast<int>(list->size())) {
        Log::Error("[Battle] " + ToText(mode) + " has no table for map " + std::to_string(id));
        return false;
    }
    const MapText& text = (*list)[static_cast<size_t>(id)];
    std::optional<MapTable> table;
    if (mode == GameMode::COLOSSEUM)
        table = ReadMapData::ReadMapColosseum(text);
    else if (mode == GameMode::TRIALOFGODS)
        table = ReadMapData::ReadMapTrialOfGods(text);
    else if (mode == GameMode::TOURNAMENT || mode == GameMode::HERO_TRIAL)
        table = ReadMapData::ReadMapTournament(text, mode == GameMode::HERO_TRIAL);
    else
        table = ReadMapData::StartReadMap(text);
    if (!table) return false;
    GameData::Instance().SetMap(*table);
    return true;
}

void BaseGameController::SetHeroPrevious() {
    heroesPrevious.clear();
    for (int id : StartGameData::selectedHeroes)
        if (const HeroItem* hero = BaseUser::Instance().InfoData.GetHeroItem(id))
            heroesPrevious.push_back({id, static_cast<int>(hero->exp), hero->level});
}

void BaseGameController::SaveHeroData(const RewardGamePlayData& data) {
    for (const RewardGamePlayData::Hero& fought : data.ListHero) {
        // A hero who was only lent learns nothing for later.
        if (fought.id == static_cast<int>(HeroType::Gale) && StartGameData::IsForceGale()) continue;
        if (fought.id == static_cast<int>(HeroType::Zivado) && StartGameData::IsForceZivado()) continue;
        HeroItem* hero = BaseUser::Instance().InfoData.GetHeroItem(fought.id);
        if (!hero) continue;
        hero->exp = std::max(hero->exp, static_cast<float>(fought.Exp));
        hero->level = std::max(hero->level, fought.Level);
    }
}

std::vector<RewardGamePlayData::Hero> BaseGameController::GetHeroMaxLevelUpInGame(
    const std::vector<RewardGamePlayData::Hero>& listHero,
    const std::vector<RewardGamePlayData::Hero>& previous) const {
    const int highest = LockScene::Instance().LimitMaxLevelHero;
    std::vector<RewardGamePlayData::Hero> risen;
    for (const RewardGamePlayData::Hero& hero : listHero) {
        auto before =
            std::find_if(previous.begin(), previous.end(),
                         [&](const RewardGamePlayData::Hero& other) { return other.id == hero.id; });
        if (before != previous.end() && before->Level < hero.Level && hero.Level == highest &&
            BaseUser::Instance().InfoData.CheckUnlockHero(hero.id))
            risen.push_back(hero);
    }
    return risen;
}

// ---- the start of a battle ----

void GameController::Describe(Type<GameController>& t) {
    t.Base<BaseGameController>();
    t.Field("managerUI", &GameController::managerUI);
    t.Field("waveController", &GameController::waveController);
    t.Field("goldBonusPerSec", &GameController::goldBonusPerSec);
}

void GameController::OnWake() {
    instance = this;
    isEndGame = false;
    Time = 0;
    SetLayers();
}

void GameController::Step() {
    UpdateManager::Instance().Update();
    Time += TimeManager::GetDeltaTime();
}

void GameController::PlayGame() {
    TimeManager::SetTimeScale(1);
    isEndGame = false;
    Time = 0;
    canAutoAttack = StartGameData::selectedMode == GameMode::COLOSSEUM;
    CheckConditionService::Instance().Init(StartGameData::selectedMode);
    Start(IPlayGame());
}

Routine GameController::IPlayGame() {
    // What the player has bought for good counts from here on.
    TowersAssets::InitAll();
    ApplyPowerUpUpgrade();
    SetHeroPrevious();
    AnalyticsGamePlay::Instance().StartStage();
    EventManager::OnStartGame();
    CameraController& camera = *CameraController::Instance();
    camera.SetCanZoom(false);
    camera.SetCanMoveCamera(false);
    RegisterEvent();
    // Before the map, which may bring enemies of its own.
    waveController->ClearEnemyLog();
    co_await EndOfFrame();

    EventManager::NewHeroSpawned += {this, &GameController::HandleNewHeroSpawned};
    EventManager::FinishLoadHeroData += {this, &GameController::HandleFinishLoadHeroData};
    SharedPages::Open();
    SharedPages::Add("Effects");
    LoadSelectEffect();
    co_await EndOfFrame();

    if (!ReadData()) {
        GiveUp();
        co_return;
    }
    co_await EndOfFrame();

    for (int id : StartGameData::selectedHeroes) {
        PreloadHero(id);
        co_await EndOfFrame();
    }
    EnemySpawner::Instance()->SetEnemyType();
    for (int id : GameData::Instance().GetListEnemyMap()) {
        EnemySpawner::Instance()->PreLoadEnemy(id);
        co_await EndOfFrame();
    }

    PreLoadPowerItem();
    EventManager::OnFinishLoadHeroData();
    Puppet::Prepare(*Object().Parent());  // the heroes, and whoever lives on the map
    SharedPages::Add(*Object().Parent());
    if (managerUI) SharedPages::Add(managerUI->Object());
    isEndGame = false;
    co_await EndOfFrame();

    camera.SetState(CAMERA_STATE::FREE);
    co_await EndOfFrame();

    LoadingBar::Instance().UpdateProgress(100);
    LoadingBar::Instance().UpdateTimeRemain(1);
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().HideLoading(true);
    co_await EndOfFrame();

    camera.SetCanZoom(!StartGameData::IsFirstTutorial());
    camera.SetCanMoveCamera(true);
    // From here on one seed gives one battle.
    rules.Seed(App::seed);
    isReady = true;
    RobotPlayer::Join(Object());
}

void GameController::LoadSelectEffect() {
    if (EffectSpawner* effects = EffectSpawner::Instance())
        effects->GetEffect(EffectIdConstants::SELECT_HERO)->Init({0, 10});
}

bool GameController::ReadData() {
    const GameMode mode = StartGameData::selectedMode;
    SceneObject* map = GetMap(StartGameData::selectedMapId, mode);
    if (!map || !ReadDataMap(StartGameData::selectedMapId, mode)) return false;
    GameData::Instance().CreateWaveStatistic(0);
    if (managerUI && managerUI->scoreLb && mode != GameMode::TOURNAMENT)
        managerUI->scoreLb->Object().Parent()->SetActive(false);
    return true;
}

void GameController::GiveUp() {
    isEndGame = true;
    LoadingBar::Instance().UpdateProgress(100);
    LoadingBar::Instance().UpdateTimeRemain(0);
    if (!SSSceneManager::IsNull()) GamePlayUtils::GoHomeWithError();
}

void GameController::RegisterEvent() {
    EventManager::FinishReadingMapData += {this, &GameController::OnFinishReadingMapData};
    EventManager::EnemyPassGate += {this, &GameController::HandleEnemyPassGate};
    EventManager::NewEnemySpawned += {this, &GameController::HandleNewEnemySpawned};
    EventManager::UnitKillAnEnemy += {this, &GameController::HandleUnitKillAnEnemy};
    EventManager::NewTowerBuilt += {this, &GameController::HandleNewTowerBuilt};
    EventManager::SellTower += {this, &GameController::HandleSellTower};
    EventManager::UpgradeSkill += {this, &GameController::HandleTowerUpgradeSkill};
    StartWaveButton::WhenStartButtonPressed += {this, &GameController::HandleWhenButtonPressed};
    StartWaveButton::WhenStartButtonConfirmed += {this, &GameController::HandleWhenStartButtonConfirmed};
    StartWaveButton::WhenStartButtonUnconfirmed += {this, &GameController::HandleWhenStartButtonUnconfirmed};
}

void GameController::ResetDelegate() {
    EventManager::ResetDelegate();
    EventManager::UnitKillAnEnemy -= {this, &GameController::HandleUnitKillAnEnemy};
    StartWaveButton::WhenStartButtonPressed -= {this, &GameController::HandleWhenButtonPressed};
    StartWaveButton::WhenStartButtonConfirmed -= {this, &GameController::HandleWhenStartButtonConfirmed};
    StartWaveButton::WhenStartButtonUnconfirmed -= {this, &GameController::HandleWhenStartButtonUnconfirmed};
    GameData::Reset();
}

void GameController::OnDestroy() {
    UpdateManager::Instance().OnDestroy();
    Scene().routines.StopTag(WaveController::ROUTINE_WAIT_TAG);
    ResetDelegate();
    SharedPages::Close();
    IsDelayShowPopupWin = false;
}

void GameController::OnFinishReadingMapData() { GameData::Instance().Init(); }

// ---- gold, lives and kills ----

static void ShowGem(Vec2 place, int number, GemEffect::TYPE type) {
    EffectSpawner* effects = EffectSpawner::Instance();
    GemEffect* effect = effects ? effects->GetEffect<GemEffect>(EffectIdConstants::GEM) : nullptr;
    if (!effect) return;
    effect->SetPosition(place);
    effect->Init(number, type);
}

void GameController::HandleNewTowerBuilt(BaseTower* tower) {
    GameData& data = GameData::Instance();
    data.SetGold(data.Gold() - tower->cost);
    SoundManager::Instance().PlayTowerBuild();
    if (tower->GetTowerType() == TowerType::Dragon)
        SoundManager::Instance().PlayDragonTowerBuild(tower->level, tower->branch);
}

void GameController::HandleSellTower(BaseTower* tower) {
    GameData& data = GameData::Instance();
    data.SetGold(data.Gold() + (data.CurrentWave() < 1 ? tower->GetSellCostInit() : tower->GetSellCost()));
    SoundManager::Instance().PlayTowerSell();
}

void GameController::HandleTowerUpgradeSkill(BaseTower*, BaseSkill* skill, int level) {
    GameData& data = GameData::Instance();
    data.SetGold(data.Gold() - skill->GetPrice(level));
}

void GameController::HandleNewEnemySpawned(BaseEnemy* enemy) {
    ++activeEnemy;
    waveController->CountEnemy(enemy->id, 1);
    enemy->CanAutoAttack = canAutoAttack;
}

void GameController::HandleEnemyPassGate(BaseEnemy* enemy) {
    GameData& data = GameData::Instance();
    --activeEnemy;
    if (BaseUser::Instance().SettingData.OnShake()) Device::Instance().Vibrate();
    data.SetCurrentHealth(data.CurrentHealth() - enemy->cost);
    waveController->CountEnemy(enemy->id, -1);
    if (data.CurrentHealth() < 1)
        UpdateUI(false);
    else if (lastEnemy && CheckClearAllEnemy())
        Win();
}

void GameController::HandleUnitKillAnEnemy(BaseEnemy* enemy, BaseUnit*) {
    GameData& data = GameData::Instance();
    EffectSpawner* effects = EffectSpawner::Instance();
    --activeEnemy;
    waveController->CountEnemy(enemy->id, -1);
    data.SetGold(data.Gold() + enemy->goldDrop);
    if (enemy->goldDrop > 0) ShowGem(enemy->EffectPoint(), enemy->goldDrop, GemEffect::TYPE::GOLD);
    const GameMode mode = StartGameData::selectedMode;
    if ((GameStatic::IsCampaignMode(mode) || mode == GameMode::TOURNAMENT) &&
        RandomUtils::Range(0, 100, rules) < enemy->chanceDropGem) {
        int gems = std::max(RandomUtils::Range(enemy->gemDrop - 2, enemy->gemDrop + 2, rules), 0);
        const auto& benefits = BaseData::Instance().GetAllLocalData<LocalDataType::MEMEBERSHIP_BENEFIT>();
        if (PlayerView::Current().HasMembership() && !benefits.empty())
            gems += static_cast<int>(benefits.front()->goldDropBonus * static_cast<float>(gems));
        data.SetGem(data.KillGem() + gems);
        // Above the gold.
        ShowGem(enemy->EffectPoint() + Vec2{0, 0.4f}, gems, GemEffect::TYPE::GEM);
    }
    // A later kill puts it off.
    InvokeProxy::Iinvoke().Invoke(this, &GameController::CheckWinGame, 2);
    if (effects) effects->GetEffect(EffectIdConstants::ENEMY_DEAD_EXPLODE)->Init(enemy->Position());
}

// ---- waves ----

static Vec2 ScreenPlaceOf(const StartWaveButton& button) {
    const Canvas* canvas = button.Object().GetInParents<Canvas>();
    return canvas ? canvas->ToScreen(button.Object()).origin : Vec2{};
}

void GameController::HandleWhenButtonPressed(StartWaveButton* button) {
    if (managerUI) managerUI->ShowWaveInfo(ScreenPlaceOf(*button), button->Gates());
}

void GameController::HandleWhenStartButtonUnconfirmed(StartWaveButton*) {
    if (managerUI) managerUI->HideWaveInfo();
}

void GameController::HandleWhenStartButtonConfirmed(StartWaveButton* button) {
    GameData& data = GameData::Instance();
    Scene().routines.StopTag(WaveController::ROUTINE_WAIT_TAG);
    if (managerUI) managerUI->HideWaveInfo();
    if (InventoryButton::Instance() && BaseUser::Instance().TutorialData.IsCompletFirstTutorial())
        InventoryButton::Instance()->ShowButton();
    if (data.CurrentWave() >= data.TotalWave) return;
    const int wave = data.CurrentWave();
    // The bonus is paid once, also when the next countdown never comes.
    const int timeRemain = std::max(std::exchange(waveController->timeRemain, 0), 0);
    data.SetCurrentWave(wave + 1);
    waveController->StartWave(wave);
    if (timeRemain > 0) {
        data.SetGold(data.Gold() + timeRemain * goldBonusPerSec);
        ShowGem(CameraController::Instance()->ScreenToWorld(ScreenPlaceOf(*button)),
                timeRemain * goldBonusPerSec, GemEffect::TYPE::GOLD);
    }
    EventManager::OnIsNextWaveCalledEarly(timeRemain);
}

// ---- the end ----

bool GameController::CheckClearAllEnemy() const { return waveController->CheckClearAllEnemy(); }

void GameController::CheckWinGame() {
    if (!lastEnemy || !CheckClearAllEnemy()) return;
    if (IsDelayShowPopupWin)
        InvokeProxy::Iinvoke().Invoke(this, &GameController::EndDelayedWin, 9.5f);
    else
        Win();
}

void GameController::EndDelayedWin() {
    if (lastEnemy && CheckClearAllEnemy()) Win();
}

void GameController::Win() {
    if (EventManager::CheckEventFinishGameTutorial())
        EventManager::OnFinishGameTutorial(true);
    else
        UpdateUI(true);
}

void GameController::UpdateUI(bool isVictory) {
    if (isEndGame) return;
    isEndGame = true;
    Start(IEEndGame(isVictory));
}

Routine GameController::IEEndGame(bool isVictory) {
    co_await NextStep();
    EventManager::OnFinishGame(isVictory);
    if (isVictory) co_await UntilStep([this] { return !IsDelayShowPopupWin; });
    PostEvent(this, EventID::CompleteGamePlay);
    co_await NextStep();

    GameData& state = GameData::Instance();
    RewardGamePlayData data;
    data.IsVictory = isVictory;
    data.Star = state.CurrentHealth() >= state.rate3Star   ? 3
                : state.CurrentHealth() >= state.rate2Star ? 2
                                                           : 1;
    data.Star += 3 * static_cast<int>(StartGameData::selectedDifficulty);
    if (StartGameData::selectedMode == GameMode::CHALLENGE) data.Star = GetChallengeStar(isVictory);
    data.ListHero = GetHeroesOfBattle();
    state.CalculateGemBonus(isVictory);
    data.Gem = state.gem();
    data.MapId = StartGameData::selectedMapId;
    data.LastWave = state.CurrentWave();
    data.LifePoint = state.CurrentHealth();
    data.RemainingGold = state.Gold();
    data.StageDuration = static_cast<int>(Time);
    data.PowerUpUsed = state.PowerUpUsed;
    RewardGamePlayData result = data;
    data.callback = [result](PopupCallbackType answer) {
        GamePlayUtils::HandleCallBackPlay(answer, &result, true);
    };
    CameraController::Instance()->SetState(CAMERA_STATE::LOCK);
    Routine show = IEShowRewardScene(std::move(data));
    co_await show;
}

Routine GameController::IEShowRewardScene(RewardGamePlayData data) {
    SSSceneManager* scenes = SSSceneManager::IsNull() ? nullptr : &SSSceneManager::Instance();
    const GameMode mode = StartGameData::selectedMode;
    if (scenes && scenes->IsSceneInAnyStack(SceneNameConstants::PAUSE_POPUP)) scenes->Close();
    if (!StartGameData::IsFirstTutorial()) {
        if (GameStatic::IsCampaignMode(mode) || mode == GameMode::TOURNAMENT ||
            mode == GameMode::DAILY_DUNGEON_TOPAZ)
            SaveHeroData(data);
        else
            Log::Info("Not save heroes data: " + ToText(mode));
    }
    GamePlayUtils::SetData(data);
    finished(data);
    co_await Seconds(MapController::Instance()->CalculateTimeDelayEndGame(data.IsVictory));

    CameraController::Instance()->SetCanZoom(false);
    CameraController::Instance()->SetCanMoveCamera(false);
    if (GameStatic::IsCampaignMode(mode)) PostEvent(this, EventID::FinishCampaign, data);
    if (scenes) scenes->PopUp(SceneNameConstants::REWARD_POPUP, data);
}

int GameController::GetChallengeStar(bool isVictory) const {
    const int band = static_cast<int>(StartGameData::selectedDifficulty) * 3;
    int star = isVictory ? band + 3 : 0;
    if (isVictory) {
        const auto& all = BaseData::Instance().GetAllLocalData<LocalDataType::ChallengeMode>();
        auto challenge = std::find_if(all.begin(), all.end(), [](const ChallengeData* row) {
            return row->mapId == StartGameData::selectedMapId;
        });
        if (challenge == all.end()) {
            Log::Warning("[Chalenge] Condition not found");
        } else {
            const MapDataUse use = CheckConditionService::Instance().GetConditionData();
            for (const ChallengeCondition& condition : (*challenge)->conditions)
                if (!condition.IsPass(use)) --star;
            star = std::max(star, band + 1);  // a victory counts for its own difficulty
        }
    }
    Log::Info("[Challenge] star is: " + std::to_string(star));
    return star;
}
