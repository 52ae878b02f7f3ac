#include "home/main_menu.h"

#include "battle/core/game_play_utils.h"
#include "data/data_storage.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/app.h"
#include "engine/content.h"
#include "framework/lock_scene.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/scene_manager.h"
#include "framework/support/global_function.h"
#include "player/base_user.h"

REGISTER_COMPONENT(MainMenuScene);

static constexpr float kTimeOut = 15;  // seconds that anything outside the game may take

void MainMenuScene::Describe(Type<MainMenuScene>& t) {
    t.Base<SSController>();
    t.Field("readyGo", &MainMenuScene::readyGo);
    t.Field("languageButton", &MainMenuScene::languageButton);
    t.Field("versionLb", &MainMenuScene::versionLb);
    t.Action("PlayGame", &MainMenuScene::PlayGame);
    t.Action("OnClickShowNewFeeds", &MainMenuScene::OnClickShowNewFeeds);
}

void MainMenuScene::OnSet(const Data&) {
    versionLb->SetText(
        GlobalFunction::Format("v{0}({1})", {App::kVersion, LockScene::Instance().VersionCode}));
    CanProcessBackKey = true;
    readyGo->SetActive(false);
    LoadingBar& bar = LoadingBar::Instance();
    bar.ShowLoadingMainMenu(2, kTimeOut, {this, &MainMenuScene::HandleFakeLoadingComplete});
    bar.UpdateProgress(60);
    GlobalFunction::Invoke(this, &MainMenuScene::HandleOnLoadingComplete, 1);
    StartLoadingGame();
}

void MainMenuScene::StartLoadingGame() {
    BaseUser& user = BaseUser::Instance();
    if (DataService::Instance().CheckFirstLoadData()) user.LoadVersionData();
    user.LoadUserInfoData();
    user.LoadSettingData();
    canPlay = isComplete = false;
    Start(IEWaitStartGame());
}

Routine MainMenuScene::IEWaitStartGame() {
    co_await Until([this] { return isComplete; });
    Log::Info("[Loading] Finish loading");
    LoadingBar::Instance().UpdateTimeRemain(2);
    LoadingBar::Instance().UpdateProgress(100);
}

void MainMenuScene::HandleOnLoadingComplete() {
    if (!canPlay) ReadData();
}

void MainMenuScene::ReadData() {
    Log::Info("[MainMenu] Read game local data");
    canPlay = DataStorage::Instance().LoadData();
    LoadPlayer();
    languageButton->isInteractable = canPlay;
    isComplete = true;
}

// After the tables: his lists are as long as they are.
void MainMenuScene::LoadPlayer() {
    BaseUser& user = BaseUser::Instance();
    user.LoadData();
    user.SettingData.ApplyLanguage();
    DataService& runs = DataService::Instance();
    if (runs.CheckFirstLoadData()) user.AnalyticData.AddSessionNumber(1);
    runs.AddNumberLoadMainMenu(1);
    user.RefreshData();
}

void MainMenuScene::HandleFakeLoadingComplete() {
    SSSceneManager::Instance().HideLoading();
    readyGo->SetActive(true);
    BaseData::Instance().FreeOldData();  // no screen is left that could still show it
}

static void StartBattle(int map) {
    StartGameData::SetData(GameMode::CAMPAIGN, DifficultyType::NORMAL, map, 0);
    std::vector<int> heroes = BaseUser::Instance().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN);
    if (heroes.empty())
        heroes.assign(ConfigStatics::HERO_ID_NOT_BUY.begin(), ConfigStatics::HERO_ID_NOT_BUY.end());
    StartGameData::ChooseHeroes(std::move(heroes));
    GamePlayUtils::PlayGame(true);
}

void MainMenuScene::PlayGame() {
    const std::string& fault = DataStorage::Instance().CoreFault();
    if (!fault.empty())
        return PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetFormattedText("popup/data_broken", {fault}));
    if (!canPlay) return PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/server_maintain"));
    if (App::map >= 0 || !Content::Exists("scenes/WorldMap.xml")) return StartBattle(App::map >= 0 ? App::map : 1);
    SSSceneManager::Instance().GoHome();
}

void MainMenuScene::OnClickShowNewFeeds() {
    if (!SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::NEWS_FEED_POPUP))
        SSSceneManager::Instance().PopUp(SceneNameConstants::NEWS_FEED_POPUP);
}

void MainMenuScene::OnBackKeyPressed() {
    if (SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::REQUIRE_QUIT_POPUP)) return;
    PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText("popup/require_exit"), {this, &MainMenuScene::Quit});
}

void MainMenuScene::Quit(bool isSure) {
    if (isSure) App::Quit();
}
