/*
 * Puts a battle controller on the screen and steers it from outside. OnShow starts the battle;
 * when loading is complete, the back key is accepted and the saved speed returns. A chosen speed
 * goes through SetGameSpeed, which keeps currentSpeed, the time scale and the display in step. A
 * time scale of 0 means that the game is stopped, and both the back key and the return from the
 * background look at it before they open the pause popup.
 */
#include "battle/flow/game_play_scene.h"

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/camera_controller.h"
#include "battle/map/cutscenes.h"
#include "battle/ui/ui_manager.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "data/text/text_value.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/app.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(GamePlayScene);

static SSSceneManager& Scenes() { return SSSceneManager::Instance(); }

void GamePlayScene::Describe(Type<GamePlayScene>& t) {
    t.Base<SSController>();
    t.Field("managerUI", &GamePlayScene::managerUI);
    t.Field("controller", &GamePlayScene::controller);
    t.Action("OnClickPause", &GamePlayScene::OnClickPause);
    t.Action("OnClickBtnSpeed", &GamePlayScene::OnClickBtnSpeed);
}

void GamePlayScene::OnWake() {
    instance = this;
    IsCache = false;
    App::backgroundChanged += {this, &GamePlayScene::OnBackgroundChanged};
}

// The event belongs to App and not to this scene, so the listener has to be taken off before the
// scene is gone.
void GamePlayScene::OnDestroy() { App::backgroundChanged -= {this, &GamePlayScene::OnBackgroundChanged}; }

void GamePlayScene::OnDisable() {
    // The scene manager may already be gone when this scene is switched off, so that is asked
    // before it is used.
    if (!SSSceneManager::IsNull()) Scenes().SetTagCameraMainTutorial(true);
    if (CameraController* camera = CameraController::Instance()) camera->SetState(CAMERA_STATE::NONE);
}

void GamePlayScene::OnShow() {
    Scenes().SetTagCameraMainTutorial(false);
    controller->PlayGame();
    // The player is still learning: he is to win his first battle.
    if (ChosenBattle::selectedMode == GameMode::CAMPAIGN && ChosenBattle::selectedMapId == 1 &&
        BaseUser::Instance().ProgressData.GetMap(1)->star <= 0 && managerUI)
        managerUI->ShowBtnPause(false);
    // The very first battle comes without a loading screen.
    if (!LoadingBar::Instance().IsShowLoading()) return HandleOnLoadingComplete();
    LoadingBar::Instance().RegisterEventLoadingComplete({this, &GamePlayScene::HandleOnLoadingComplete});
}

// Reached directly from OnShow or through the loading bar, whichever applies.
void GamePlayScene::HandleOnLoadingComplete() {
    TakesBackKey = true;
    const float* kept = BattleMode::Current().SavedGameSpeed();
    // The kept speed is held to today's limit: 3 becomes 2 for a player whose membership has
    // ended.
    if (kept && *kept > 0) SetGameSpeed(std::min(*kept, FastestGameSpeed()));
}

// ---- speed ----

static constexpr float kSpeedOfMembers = 3;
TEXT_VALUE(membership_speed, kSpeedOfMembers);

// The condition as a whole chooses: a test build or a membership gives 3, anything else 2.
float GamePlayScene::FastestGameSpeed() const {
    return BuildSettings::Instance().IsTest || PlayerView::Current().HasMembership() ? kSpeedOfMembers : 2;
}

void GamePlayScene::SetGameSpeed(float speed) {
    currentSpeed = speed;
    TimeManager::SetTimeScale(speed);
    if (managerUI) managerUI->UpdateUISpeedUp(static_cast<int>(speed));
}

// Goes 1, 2, 3 and back to 1 for members, and 1, 2, 1 for others. A speed between two steps goes
// to the next whole one, 1.5 to 2, and a stopped game starts again at 1.
void GamePlayScene::ChooseNextGameSpeed() {
    const float speed = TimeManager::GetTimeScale();
    SetGameSpeed(
        speed <= 0 || speed >= FastestGameSpeed() ? 1 : std::min(std::floor(speed) + 1, FastestGameSpeed()));
    // Only a mode that offers a place for the speed keeps it for later battles.
    if (float* kept = BattleMode::Current().SavedGameSpeed()) *kept = currentSpeed;
    // Once set it stays, also when the player goes back to 1, so AskForSpeedVideo makes no further
    // offer in this scene.
    hasSpedUp |= currentSpeed > 1;
    if (currentSpeed <= 1 || currentSpeed >= FastestGameSpeed()) TouchDelay::BeginForToggled();
}

void GamePlayScene::AskForSpeedVideo(Callback<bool> callback) {
    if (hasSpedUp) return callback(true);
    // The callback is captured by copy, because the answer comes after this method has returned.
    auto answer = [callback](bool isSure) {
        if (!isSure) return callback(false);
        AdsManager::Instance().ShowRewardAds(AdsPlacementType::SPEED_UP, callback);
    };
    Popups::AskForFasterBattle({this, "AskForSpeedVideo", answer});
    callback(false);
}

// ---- pause ----

static void ShowPauseNotice() {
    if (std::string news = BattleMode::Current().NoticeAtPause(); !news.empty())
        Popups::ShowNotifyPopup(std::move(news));
}

static void HandlePaused(SSController&) {
    CameraController::Instance()->SetState(CAMERA_STATE::LOCK);
    ShowPauseNotice();
}
// Undoes the lock of HandlePaused, but not once the battle is over, when the camera keeps the
// state it has.
static void FreeCamera(SSController&) {
    CameraController* camera = CameraController::Instance();
    if (camera && !BaseGameController::IsBattleOver()) camera->SetState(CAMERA_STATE::FREE);
}

void GamePlayScene::OnClickPause() {
    // Whoever left between the end and the result would not see it.
    if (BaseGameController::IsBattleOver() || Scenes().IsSceneInAnyStack(SceneNameConstants::PAUSE_POPUP))
        return;
    Scenes().PopUp(SceneNameConstants::PAUSE_POPUP, {}, {this, "lock", HandlePaused},
                   {this, "free", FreeCamera});
}

// As long as it loads.
bool GamePlayScene::HandleBackKey() { return controller->CancelIfNotReady(); }

// After the first tutorial each press does one thing, the first that applies: skip a cutscene,
// close what has stopped the game, close or deselect something in the battle, and only then pause.
// Before that, the key offers to quit instead.
void GamePlayScene::OnBackKeyPressed() {
    if (BaseUser::Instance().TutorialData.IsCompleteFirstTutorial()) {
        if (BaseGameController::IsBattleOver() || Cutscene::Skip()) return;
        if (TimeManager::GetTimeScale() <= 0) return Scenes().Close();
        if (managerUI && managerUI->CloseOrDeselect()) return;
        return OnClickPause();
    }
    // The flag is set at once, so a second press is turned away even if the popup is not in a
    // stack yet.
    if (isQuitPopupOpen || Scenes().IsSceneInAnyStack(SceneNameConstants::REQUIRE_QUIT_POPUP)) return;
    isQuitPopupOpen = true;
    TimeManager::SetTimeScale(0);
    QuestionData question;
    question.details = LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_EXIT);
    question.btnOkName = LocalizeUtils::GetText("button/quit");
    question.kind = QuestionKind::Loses;
    question.callback = {this, &GamePlayScene::Quit};
    Scenes().PopUp(SceneNameConstants::REQUIRE_QUIT_POPUP, question);
}

void GamePlayScene::Quit(bool isSure) {
    isQuitPopupOpen = false;
    // currentSpeed still holds what the player chose, since the popup changed only the time scale.
    // A player who stays goes on at 2 if he played at 2.
    TimeManager::SetTimeScale(currentSpeed);
    if (isSure) App::Quit();
}

void GamePlayScene::OnBackgroundChanged(bool isAway) {
    Log::Info(std::string("Pause game: ") + (isAway ? "True" : "False"));
    // Going away is only logged. The rest is for the return, and only while this scene is active
    // and loaded.
    if (isAway || !IsActive() || LoadingBar::Instance().IsShowLoading()) return;
    if (Scenes().IsSceneInAnyStack(SceneNameConstants::PAUSE_POPUP)) return ShowPauseNotice();
    // Something else has stopped the game already, so no pause popup is put on top of it.
    if (TimeManager::GetTimeScale() <= 0) return;
    if (BaseUser::Instance().TutorialData.IsCompleteFirstTutorial()) OnClickPause();
}
