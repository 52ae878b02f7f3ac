/*
 * Leads a battle of waves by counting enemies in and out. Events drive it: a confirmed start
 * button starts the next wave and pays for the time that was left, a spawned enemy raises
 * enemiesLeft and the count of the wave controller, and a kill or an escape lowers both. Victory
 * needs isLastEnemyIn and a clear field; an escape asks for it at once, a kill only after a delay.
 * Gold, lives and gems are kept in BattleState, from which FillResult draws the result.
 */
#include "battle/flow/game_controller.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/map/map_events.h"
#include "battle/map/painted_ground.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/start_wave_button.h"
#include "battle/ui/ui_manager.h"
#include "battle/visuals/announcements.h"
#include "battle/visuals/selection_and_pay.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "data/player_view.h"
#include "data/records/heroes.h"
#include "data/records/power_items.h"
#include "engine/animation/tween.h"
#include "framework/device/device.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(GameController);

using GamePlay::BattleState;

// ---- the start ----

void GameController::Describe(Type<GameController>& t) {
    t.Base<BaseGameController>();
    t.Field("waveController", &GameController::waveController);
    t.Field("goldBonusPerSec", &GameController::goldBonusPerSec);
}

void GameController::PlayGame() {
    // Before the map, which may bring enemies of its own.
    waveController->ForgetEnemies();
    BaseGameController::PlayGame();
}

void GameController::RegisterEvent() {
    BaseGameController::RegisterEvent();
    EventManager::EnemyGotThrough += {this, &GameController::HandleEnemyPassGate};
    EventManager::NewEnemySpawned += {this, &GameController::HandleNewEnemySpawned};
    EventManager::EnemyKilled += {this, &GameController::HandleEnemyKilled};
    StartWaveButton::WhenStartButtonPressed += {this, &GameController::HandleWhenButtonPressed};
    StartWaveButton::WhenStartButtonConfirmed += {this, &GameController::HandleWhenStartButtonConfirmed};
    StartWaveButton::WhenStartButtonUnconfirmed += {this, &GameController::HandleWhenStartButtonUnconfirmed};
}

void GameController::DropListeners() {
    EventManager::EnemyKilled -= {this, &GameController::HandleEnemyKilled};
    StartWaveButton::WhenStartButtonPressed -= {this, &GameController::HandleWhenButtonPressed};
    StartWaveButton::WhenStartButtonConfirmed -= {this, &GameController::HandleWhenStartButtonConfirmed};
    StartWaveButton::WhenStartButtonUnconfirmed -= {this, &GameController::HandleWhenStartButtonUnconfirmed};
    BaseGameController::DropListeners();
}

void GameController::OnFinishReadingMapData() {
    BaseGameController::OnFinishReadingMapData();
    BattleState::Instance().CreateWaveStatistic(0);
    // The parent of the label is switched, so that what surrounds the number goes with it in a
    // mode without a score.
    if (managerUI->scoreLb) managerUI->scoreLb->Object().Parent()->SetActive(BattleMode::Current().hasScore);
}

// Preloads one kind of enemy in a frame, which spreads the work over the loading. The first kind
// that cannot be brought cancels the battle and ends the routine, so the called hero is then not
// preloaded either.
Routine GameController::PrepareEnemies() {
    // Held by value, because the loop stops at the end of each frame and must not depend on a list
    // that could change in between.
    const std::vector<int> ids = BattleState::Instance().EnemyKinds();
    for (int id : ids) {
        if (!CanBringEnemy(id)) {
            CancelUnplayableBattle();
            co_return;
        }
        EnemySpawner::Instance()->PreLoadEnemy(id);
        co_await EndOfFrame();
    }
    PreloadCalledHero();
}

void GameController::PreloadCalledHero() { HeroSpawner::Instance()->PreloadHero(PowerUpItemData::HeroId); }

void GameController::OnLoaded() {
    for (SceneObject* goal : World::Instance().FindTagged("goal")) goals.push_back(goal);
    CameraController::Instance()->SetCanZoom(!ChosenBattle::IsPrologue());
    CameraController::Instance()->SetCanMoveCamera(true);
    std::vector<MapEvent*> events;
    // Collected first and started afterwards, so that an Init that adds or removes objects cannot
    // disturb the walk over the map.
    MapController::Instance()->Object().ForEach<MapEvent>([&](MapEvent& event) { events.push_back(&event); });
    for (MapEvent* event : events) event->Init();
}

// ---- lives and kills ----

static void ShowPay(Vec2 place, int number, PayEffect::TYPE type) {
    EffectSpawner* effects = EffectSpawner::Instance();
    PayEffect* effect = effects ? effects->TakeEffect<PayEffect>(EffectIdConstants::GEM) : nullptr;
    if (!effect) return;
    effect->SetPosition(place);
    effect->Init(number, type);
}

// Two names on one ribbon cannot be read: the last wave is announced first, and a later boss takes the place
// of the one before him.
Routine GameController::ShowBossBanner(LifeRef<BaseEnemy> boss) {
    co_await UntilStep([] { return !FinalWaveEffect::Shown(); });
    EffectSpawner* effects = EffectSpawner::Instance();
    const CameraController* camera = CameraController::Instance();
    // The wait above may last many frames, in which the boss can die or the scene can go. That is
    // why everything is looked up and checked only after it.
    if (!effects || !camera || !boss || boss->IsDead()) co_return;
    if (BossBanner* earlier = BossBanner::Shown()) earlier->ReturnEffect();
    if (auto* banner = effects->TakeEffect<BossBanner>(EffectIdConstants::BOSS_BANNER))
        banner->Init(camera->Position(), *boss);
}

void GameController::HandleNewEnemySpawned(BaseEnemy* enemy) {
    if (enemy->IsBoss()) Start(ShowBossBanner(enemy));
    ++enemiesLeft;
    waveController->CountEnemy(enemy->id, 1);
    enemy->isHunting = startsHunting;
}

// Shows a heart with the cost where the enemy got through, and shakes all goals. Without an effect
// to take, the goals shake all the same.
void GameController::ShowLifeLost(const BaseEnemy& enemy) {
    EffectSpawner* effects = EffectSpawner::Instance();
    if (auto* heart = effects ? effects->TakeEffect<LifeLostEffect>(EffectIdConstants::LIFE_LOST) : nullptr)
        heart->Init(enemy.Position(), enemy.cost);
    for (const Ref<SceneObject>& goal : goals) {
        // A shake may still be running from an enemy shortly before. It is stopped first, so that
        // two of them do not move the same goal at once.
        Tween::Stop(*goal);
        PaintedGround::Shudder(*goal);
        Tween::ShakeMove(*goal, 0.16f, 0.5f, 24);
    }
}

// The counts and the lives are brought up to date before anything is judged, and defeat is asked
// before victory. If the last enemy costs 3 and 3 lives are left, the battle is lost although the
// field is clear; with 4 lives, one remains and it is won.
void GameController::HandleEnemyPassGate(BaseEnemy* enemy) {
    BattleState& data = BattleState::Instance();
    --enemiesLeft;
    if (BaseUser::Instance().SettingData.IsShakeOn()) Device::Instance().Vibrate();
    if (enemy->cost > 0) ShowLifeLost(*enemy);
    data.SetLivesLeft(data.LivesLeft() - enemy->cost);
    waveController->CountEnemy(enemy->id, -1);
    if (data.LivesLeft() < 1)
        EndBattle(false);
    else if (isLastEnemyIn && IsFieldClear())
        Win();
}

// Takes the enemy off both counts, pays his gold and perhaps some gems, and leaves the question of
// victory to EndIfWon, which the timer calls later.
void GameController::HandleEnemyKilled(BaseEnemy* enemy, BaseUnit*) {
    BattleState& data = BattleState::Instance();
    --enemiesLeft;
    waveController->CountEnemy(enemy->id, -1);
    data.SetGold(data.Gold() + enemy->goldDrop);
    if (enemy->goldDrop > 0) ShowPay(enemy->EffectPoint(), enemy->goldDrop, PayEffect::TYPE::GOLD);
    // The prologue costs nothing, and the towers that stand there win it alone.
    const BattleMode& mode = BattleMode::Current();
    const bool dropsGems = mode.dropsGems && mode.Counts() && !ChosenBattle::IsPrologue();
    // The roll is made only in a battle that drops gems, so other battles use up no number of
    // battleDice here. A chance of 0 never drops any, since no roll is below 0.
    if (dropsGems && RandomUtils::Range(0, 100, battleDice) < enemy->chanceDropGem) {
        // The amount varies around gemDrop. With a gemDrop of 1 the range begins at -1, and such a
        // result is lifted to 0, so a lucky roll above can still bring nothing.
        int gems = std::max(RandomUtils::Range(enemy->gemDrop - 2, enemy->gemDrop + 2, battleDice), 0);
        const auto& benefits = BaseData::Instance().GetTableRows<TableKind::MEMBERSHIP_BENEFIT>();
        // Members get a share on top, cut to whole gems: a rubyDropBonus of 0.5 turns 3 gems into
        // 4, but leaves 1 gem at 1.
        if (PlayerView::Current().HasMembership() && !benefits.empty())
            gems += static_cast<int>(benefits.front()->rubyDropBonus * static_cast<float>(gems));
        data.SetGemsOfKills(data.GemOfKills() + gems);
        // Above the gold.
        if (gems > 0) ShowPay(enemy->EffectPoint() + Vec2{0, 0.4f}, gems, PayEffect::TYPE::GEM);
    }
    // A later kill puts it off.
    TimerService::Instance().Invoke(this, &GameController::EndIfWon, 2);
    SkillKit::Show(EffectIdConstants::ENEMY_DEAD_EXPLODE, enemy->Position());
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

// Carries out the call for the next wave: it ends the countdown, hides the wave info, starts the
// wave, pays for the time left and tells the listeners. When no wave is left it returns before the
// last three, so nothing is paid.
void GameController::HandleWhenStartButtonConfirmed(StartWaveButton* button) {
    BattleState& data = BattleState::Instance();
    // Ends the waiting routines before the wave starts, so that no countdown runs on beside a wave
    // that has already been called.
    World::Instance().routines.StopTag(WaveController::ROUTINE_WAIT_TAG);
    if (managerUI) managerUI->HideWaveInfo();
    if (InventoryButton::Instance() && BaseUser::Instance().TutorialData.IsCompleteFirstTutorial())
        InventoryButton::Instance()->EnableButton();
    if (data.CurrentWave() >= data.TotalWave) return;
    // Kept before the counter goes up, because StartWave takes the index of the wave. With
    // CurrentWave at 0, wave 0 starts and the counter becomes 1; with a TotalWave of 10, the last
    // index started is 9.
    const int wave = data.CurrentWave();
    // The bonus is paid once, also when the next countdown never comes.
    const int timeRemain = std::max(std::exchange(waveController->timeRemain, 0), 0);
    data.SetCurrentWave(wave + 1);
    waveController->StartWave(wave);
    if (timeRemain > 0) {
        // With 12 left on the countdown and 3 gold for each, the player gets 36.
        data.SetGold(data.Gold() + timeRemain * goldBonusPerSec);
        ShowPay(CameraController::Instance()->ScreenToWorld(ScreenPlaceOf(*button)),
                timeRemain * goldBonusPerSec, PayEffect::TYPE::GOLD);
    }
    // Sent for each wave started here, with 0 if no time was left.
    EventManager::OnNextWaveCalled(timeRemain);
}

// ---- the end ----

bool GameController::IsFieldClear() const { return waveController->IsFieldClear(); }

// Time has passed since the kill that asked for this, so both conditions are tested now. If
// somebody is still on the field, nothing happens, and a later kill or escape has to ask again. A
// held victory goes on to EndDelayedWin instead of ending the battle here.
void GameController::EndIfWon() {
    if (!isLastEnemyIn || !IsFieldClear()) return;
    if (isVictoryHeld)
        TimerService::Instance().Invoke(this, &GameController::EndDelayedWin, 9.5f);
    else
        Win();
}

// Enemies may have come while the victory was held, so the field is tested once more.
void GameController::EndDelayedWin() {
    if (isLastEnemyIn && IsFieldClear()) Win();
}

// If the event check says that a tutorial finishes this battle, the victory is handed to its
// listeners, and EndBattle is not called from here.
void GameController::Win() {
    if (EventManager::CheckEventFinishGameTutorial())
        EventManager::OnTutorialBattleFinished(true);
    else
        EndBattle(true);
}

void GameController::FillResult(BattleResult& result) {
    BattleState& state = BattleState::Instance();
    // The roll comes before gem() is read below, so that the result is taken from the state after
    // it.
    state.RollGemBonus(result.IsVictory);
    result.Star = BattleMode::Current().CountStars(result.IsVictory);
    result.Gem = state.gem();
    result.LastWave = state.CurrentWave();
    result.LivesLeft = state.LivesLeft();
    result.RemainingGold = state.Gold();
    result.PowerUpUsed = state.PowerUpUsed;
}
