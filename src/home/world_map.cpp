#include "home/world_map.h"

#include "battle/flow/game_play_utils.h"
#include "data/lock_scene.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/game_clock.h"
#include "home/settings.h"
#include "player/base_user.h"
#include "services/ri_roroviraz.h"

REGISTER_COMPONENT(WorldMapScene);

namespace Names = SceneNameConstants;

void WorldMapScene::Describe(Type<WorldMapScene>& t) {
    t.Base<SSController>();
    t.Field("scroll", &WorldMapScene::scroll);
    t.Field("line", &WorldMapScene::line);
    t.Field("stages", &WorldMapScene::stages);
    t.Action("OnClickBtnHeroScene", &WorldMapScene::OnClickBtnHeroScene);
    t.Action("OnClickBtnUpgradeScene", &WorldMapScene::OnClickBtnUpgradeScene);
    t.Action("OnClickBtnShopScene", &WorldMapScene::OnClickBtnShopScene);
    t.Action("OnClickBtnEncyclopediaScene", &WorldMapScene::OnClickBtnEncyclopediaScene);
    t.Action("OnClickBtnQuestScene", &WorldMapScene::OnClickBtnQuestScene);
    t.Action("OnClickBtnRollup", &WorldMapScene::OnClickBtnRollup);
    t.Action("OnClickBtnRewardVideo", &WorldMapScene::OnClickBtnRewardVideo);
    t.Action("OnClickBtnLuckySpin", &WorldMapScene::OnClickBtnLuckySpin);
    t.Action("OnClickBtnEvent", &WorldMapScene::OnClickBtnEvent);
    t.Action("OnClickMineBtn", &WorldMapScene::OnClickMineBtn);
    t.Action("OnClickBtnEnhanceTower", &WorldMapScene::OnClickBtnEnhanceTower);
    t.Action("OnClickBtnInvest", &WorldMapScene::OnClickBtnInvest);
    t.Action("OnClickBtnFacebook", &WorldMapScene::OnClickBtnFacebook);
    t.Action("OnClickCommunity", &WorldMapScene::OnClickCommunity);
    t.Action("OnClickBtnSetting", &WorldMapScene::OnClickBtnSetting);
}

// ---- a visit ----

void WorldMapScene::OnWake() {
    CanProcessBackKey = true;
    for (int i = 0; i < stages->ChildCount(); ++i) {
        auto* button = stages->Child(i).Get<ButtonMapUI>();
        button->id = i;
        button->SetData({this, "stage", [this, button] { OnClickBtnMap(*button); }});
        listBtnMap.emplace_back(button);
    }
    EventDispatcher::Instance().RegisterListener(EventID::SelectMapWorldmap,
                                                 {this, &WorldMapScene::HandleSelectMapWorldmap});
}

void WorldMapScene::OnStart() {
    const Preferences& kept = Preferences::Instance();
    const Vec2 place{kept.GetFloat("map_pos_x"), kept.GetFloat("map_pos_y")};
    Start(place == Vec2{} ? IEScrollToMapId(1) : IEScrollToPosition(place));
}

void WorldMapScene::OnEnable() {
    TimeManager::SetTimeScale(1);
    EventDispatcher::Instance().RegisterListener(EventID::ReloadBadgeWorldmap,
                                                 {this, &WorldMapScene::HandleReloadBadgeWorldmap});
    UpdateBadge();
    GAEnable();
    PostEvent(this, EventID::OnworldmapActive);
    BaseUser::Instance().AnalyticData.CheckAndSetDailyDay();
    IEReloadEnergy();
    App::paused += {this, &WorldMapScene::OnPause};
    CheckFirstTutorial();
}

void WorldMapScene::OnDisable() {
    App::paused -= {this, &WorldMapScene::OnPause};
    GlobalFunction::CancelInvoke(this, &WorldMapScene::IEReloadEnergy);
    EventDispatcher::Instance().RemoveListener(EventID::ReloadBadgeWorldmap,
                                               {this, &WorldMapScene::HandleReloadBadgeWorldmap});
    const Vec2 place = scroll->Offset();
    Preferences::Instance().SetFloat("map_pos_x", place.x);
    Preferences::Instance().SetFloat("map_pos_y", place.y);
}

void WorldMapScene::OnSet(const Data& given) {
    if (given.Is<RewardGamePlayData>()) data = given.Get<RewardGamePlayData>();
    SoundManager::Instance().SetStateMusicEnvironment(true);
}

void WorldMapScene::OnShow() {
    AnalyticsData& counted = BaseUser::Instance().AnalyticData;
    if (data && data->IsVictory && counted.numberMapCurrent < StartGameData::selectedMapId) {
        counted.numberMapCurrent = StartGameData::selectedMapId;
        counted.AddStackSaveData();
    }
    SSSceneManager::Instance().HideLoading();
    SoundManager::Instance().PlayMusicMenu(1, data.has_value());
    SetMapUI();
    data.reset();
}

void WorldMapScene::SetMapUI() {
    const Info& info = BaseUser::Instance().InfoData;
    const int idCompleteCurrent = std::max(info.GetMapIdCurrent(), 0);
    for (const Ref<ButtonMapUI>& button : listBtnMap)
        button->SetData(info.GetMap(button->id), idCompleteCurrent);
    line->lastOpen = std::min(idCompleteCurrent + 1, LockScene::Instance().LimitNumberMap);
}

// A new player learns the game in a battle before he sees the world.
void WorldMapScene::CheckFirstTutorial() {
    const BaseUser& user = BaseUser::Instance();
    if (user.TutorialData.IsCompletFirstTutorial() || user.InfoData.CheckUnlockMap(1)) return;
    StartGameData::Reset();
    GamePlayUtils::PlayGame(true);
}

// Energy that comes back shows at once.
void WorldMapScene::IEReloadEnergy() {
    EnergyUserData& energy = BaseUser::Instance().EnergyUserData;
    energy.CalculateEnergy();
    const int64_t wait = energy.GetTimeRemainIncreaseEnergy(EnergyType::CAMPAIGN);
    if (wait <= 0 || energy.IsEnergyMax(EnergyType::CAMPAIGN)) return;
    GlobalFunction::CancelInvoke(this, &WorldMapScene::IEReloadEnergy);
    GlobalFunction::Invoke(this, &WorldMapScene::IEReloadEnergy, static_cast<float>(wait + 1));
}

// Timers stand still in the background, the clock does not.
void WorldMapScene::OnPause(bool isPaused) {
    if (!isPaused) IEReloadEnergy();
}

void WorldMapScene::GAEnable() {
    const double elapsed = Scene().RealTime() - std::exchange(timeGame, Scene().RealTime());
    AnalyticsData& counted = BaseUser::Instance().AnalyticData;
    counted.timeUserOnline += std::max(elapsed, 0.0);
    if (elapsed < 120) return;
    counted.AddStackSaveData();
    RIRoroviraz::LogProperty("online_time", std::floor(counted.timeUserOnline));
}

void WorldMapScene::UpdateBadge() {
    NotificationCenter::DefaultCenter().PostNotificationBadge(
        BadgeType::Upgrade, BaseUser::Instance().InfoData.CheckCanUpgrade());
}

void WorldMapScene::OnBackKeyPressed() {
    if (SSSceneManager::Instance().IsSceneInAnyStack(Names::REQUIRE_QUIT_POPUP)) return;
    PopUpUtils::ShowRequirePopup(LocalizeUtils::GetText("popup/require_exit"), {this, &WorldMapScene::Quit});
}

void WorldMapScene::Quit(bool isSure) {
    if (isSure) App::Quit();
}

// ---- the map ----

Routine WorldMapScene::IEScrollToMapId(int mapId) {
    co_await EndOfFrame();
    if (mapId < static_cast<int>(listBtnMap.size()))
        ScrollExtensions::ScrollToCenterHorizontal(
            *scroll, listBtnMap[static_cast<size_t>(std::max(mapId, 0))]->Object());
}

Routine WorldMapScene::IEScrollToPosition(Vec2 offset) {
    co_await EndOfFrame();
    scroll->SetOffset(offset);
}

void WorldMapScene::OnClickBtnMap(const ButtonMapUI& btn) {
    if (btn.id == 0) {
        StartGameData::Reset();
        return GamePlayUtils::PlayGame(true);
    }
    const Info& info = BaseUser::Instance().InfoData;
    const MapItem* map = info.GetMap(btn.id);
    if (!map || btn.id > LockScene::Instance().LimitNumberMap)
        return PopUpUtils::ShowNotifyRequirePopup(LocalizeUtils::GetText("popup/title_require"),
                                                  LocalizeUtils::GetText("worldmap/notify_limit_map"));
    if (btn.id > std::max(info.GetMapIdCurrent(), 0) + 1) return;
    const MapPlayData next = map->CalculateNextDifficulty();
    SelectMap(btn.id, next.gameMode, next.difficultyType);
}

void WorldMapScene::SelectMap(int id, GameMode mode, DifficultyType difficultyType) {
    if (!BaseUser::Instance().InfoData.GetMap(id) || id > LockScene::Instance().LimitNumberMap)
        return PopUpUtils::ShowNotifyRequirePopup(LocalizeUtils::GetText("popup/title_require"),
                                                  LocalizeUtils::GetText("worldmap/notify_limit_map"));
    StartGameData::SetData(mode, difficultyType, id, 0);
    RewardGamePlayData choice;
    choice.callback = [scene = Ref<WorldMapScene>(this)](PopupCallbackType type) {
        if (scene) scene->PlayGame(type);
    };
    SSSceneManager::Instance().PopUp(Names::SELECT_HERO, choice);
}

void WorldMapScene::PlayGame(PopupCallbackType type) {
    if (type == PopupCallbackType::Play) GamePlayUtils::PlayGame(true);
}

void WorldMapScene::HandleSelectMapWorldmap(Target*, const Data& parameter) {
    if (!parameter.Is<WorldmapSelectMapData>()) return;
    const auto chosen = parameter.Get<WorldmapSelectMapData>();
    SSSceneManager::Instance().Close(
        false, {this, "select map",
                [this, chosen] { SelectMap(chosen.MapId, chosen.GameMode, chosen.DifficultyType); }});
}

void WorldMapScene::HandleReloadWorldmap(PopupCallbackType type) {
    if (type == PopupCallbackType::GoToMainMenu) SSSceneManager::Instance().Screen(Names::MAIN_MENU);
    if (type != PopupCallbackType::ReloadWorldMap) return;
    BaseUser::Instance().RefreshData();
    OnSet({});
    OnShow();
}

// ---- the ways to everything else ----

// The time that the player spends there is counted from now on.
static void AddScreen(std::string_view name) {
    SSSceneManager::Instance().AddScreen(
        name, {}, {nullptr, "time", [](SSController&) { TimeManager::Instance().SetTimeCountCurrent(); }});
}
static void PopUp(std::string_view name) { SSSceneManager::Instance().PopUp(name); }

void WorldMapScene::OnClickBtnHeroScene() { AddScreen(Names::HERO_ROOM); }
void WorldMapScene::OnClickBtnUpgradeScene() { AddScreen(Names::UPGRADE); }
void WorldMapScene::OnClickBtnShopScene() { SceneUtils::GoToShop(-1); }
void WorldMapScene::OnClickBtnEncyclopediaScene() { PopUp(Names::ENCYCLOPEDIA); }
void WorldMapScene::OnClickBtnQuestScene() { PopUp(Names::QUEST); }
void WorldMapScene::OnClickBtnRollup() { PopUp(Names::ROLLUP_POPUP); }
void WorldMapScene::OnClickBtnRewardVideo() { PopUp(Names::REWARD_VIDEO); }
void WorldMapScene::OnClickBtnLuckySpin() { AddScreen(Names::LUCKY_SPIN); }
void WorldMapScene::OnClickBtnEvent() {
    if (GlobalFunction::IsConnect(true)) AddScreen(Names::EventScene);
}
void WorldMapScene::OnClickMineBtn() { PopUp(Names::CRYSTAL_MINE); }
void WorldMapScene::OnClickBtnEnhanceTower() { PopUp(Names::ENHANCE_TOWER); }
void WorldMapScene::OnClickBtnInvest() { PopUp(Names::SHOP_MONTHLY_PACKAGE_BUNDLE); }
void WorldMapScene::OnClickBtnFacebook() { PopUp(Names::FACEBOOK); }
void WorldMapScene::OnClickCommunity() { PopUp(Names::COMMUNITY); }
void WorldMapScene::OnClickBtnSetting() {
    WorldMapSettingData given;
    given.Callback = [scene = Ref<WorldMapScene>(this)](PopupCallbackType type) {
        if (scene) scene->HandleReloadWorldmap(type);
    };
    SSSceneManager::Instance().PopUp(Names::WORLD_MAP_SETTING, given);
}
