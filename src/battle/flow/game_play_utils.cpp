#include "battle/flow/game_play_utils.h"

#include "data/data_utils.h"
#include "data/names/analytics_names.h"
#include "data/names/constants.h"
#include "data/names/scene_names.h"
#include "data/player_changed.h"
#include "data/text/localize_utils.h"
#include "engine/core/content.h"
#include "engine/storage/preferences.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popup_utils.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "services/ri_roroviraz.h"
#include "shop/rewards/reward_utils.h"

using Mode = GameMode;

// What the battle that runs has cost.
static std::optional<BaseItem> paid;

static BaseItem CampaignEnergy() {
    BaseUser::Instance().EnergyUserData.CalculateEnergy();  // what has come back meanwhile counts
    return {0, DataUtils::GetEnergyPlay(StartGameData::selectedMode, StartGameData::selectedDifficulty),
            ItemType::CampaignEnergy};
}

static void Pay(const BaseItem& item) {
    paid = item;
    RewardUtils::AddSpentData(item, true, AnalyticsConstants::CAMPAIGN);
}

void GamePlayUtils::RefundEnergy() {
    if (paid) RewardUtils::AddData(*paid, true, AnalyticsConstants::CAMPAIGN);
    paid.reset();
}

static std::string_view SceneOf(Mode mode) {
    return mode == Mode::COLOSSEUM     ? "GamePlayColosseum"
           : mode == Mode::TRIALOFGODS ? "GamePlayTrailOfGod"
                                       : "GamePlay";
}

void GamePlayUtils::PlayGame(bool canShowLoading) {
    const Mode mode = StartGameData::selectedMode;
    BaseUser& user = BaseUser::Instance();
    paid.reset();
    if (GameStatic::IsCampaignMode(mode)) {
        const int lent = CheckForceZivado() ? static_cast<int>(HeroType::Zivado)
                         : CheckForceGale() ? static_cast<int>(HeroType::Gale)
                                            : -1;
        if (StartGameData::selectedMapId == ConfigStatics::MapTutorialId) {
            StartGameData::ChooseHeroes({2, 0, 3, 4});
        } else if (lent >= 0) {
            std::vector<int> heroes = user.SettingData.GetAllSlotHeroId(Mode::CAMPAIGN);
            heroes.push_back(lent);
            StartGameData::ChooseHeroes(std::move(heroes));
        } else {
            const BaseItem energy = CampaignEnergy();
            if (!user.MoneyData.CheckCanBuyItem(energy, true)) return;
            Pay(energy);
        }
    }
    if (canShowLoading) LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    StartGameData::ChooseNumberItem(1000);
    SSSceneManager::Instance().Screen(SceneOf(mode));
    if (mode == Mode::COLOSSEUM || mode == Mode::TRIALOFGODS) return;
    Preferences::Instance().SetInt("lastest_map_started", StartGameData::selectedMapId);
}

// Home is the map of the world; where there is none yet, the title.
static void GoHome(Data result = {}) {
    if (Content::Exists("scenes/WorldMap.xml"))
        SSSceneManager::Instance().GoHome(std::move(result));
    else
        SSSceneManager::Instance().Screen("MainMenu");
}

void GamePlayUtils::GoHomeWithError() {
    RefundEnergy();
    GoHome();
    PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/error"));
}

void GamePlayUtils::HandleCallBackPlay(PopupCallbackType type, const RewardGamePlayData* data,
                                       bool isFinishGame) {
    SSSceneManager& scenes = SSSceneManager::Instance();
    switch (type) {
        case PopupCallbackType::Quit:
            if (StartGameData::selectedMode != Mode::TRIALOFGODS) GoHome();
            break;
        case PopupCallbackType::RewardTrialHero:
            GoHome();
            break;
        case PopupCallbackType::Continue:
            GoHome(data ? Data(*data) : Data());
            break;
        case PopupCallbackType::Replay:
            Replay(data, isFinishGame);
            break;
        case PopupCallbackType::Colosseum:
            if (GlobalFunction::IsConnect(false))
                scenes.GoColosseum();
            else
                GoHome();
            break;
        case PopupCallbackType::TrialOfGod:
            scenes.GoTrialOfGod();
            break;
        default:
            break;
    }
}

bool GamePlayUtils::Replay(const RewardGamePlayData*, bool) {
    const Mode mode = StartGameData::selectedMode;
    Money& money = BaseUser::Instance().MoneyData;
    paid.reset();
    if (GameStatic::IsCampaignMode(mode)) {
        if (StartGameData::selectedMapId >= 1) {
            const BaseItem energy = CampaignEnergy();
            if (!money.CheckCanBuyItem(energy, false)) {
                PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("popup/not_enough_stamina"));
                return false;
            }
            Pay(energy);
        }
    } else if (auto item = DataUtils::GetEnergyPlayItem(mode, StartGameData::selectedDifficulty)) {
        // These are paid for when they are won.
        if (mode != Mode::TOURNAMENT && !money.CheckCanBuyItem(*item, false)) {
            PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetFormattedText("popup/not_enough_item_play",
                                                                        {LocalizeUtils::GetItemName(*item)}));
            return false;
        }
    }
    LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    SSSceneManager& scenes = SSSceneManager::Instance();
    if (scenes.IsSceneInAnyStack(SceneOf(mode)))
        scenes.Reset();
    else
        scenes.Screen(SceneOf(mode));
    return true;
}

// The stars that a battle adds to those of its map, to the counters of each difficulty that they belong to.
static void AddStars(int before, int after) {
    Money& money = BaseUser::Instance().MoneyData;
    auto within = [&](int low) { return std::clamp(after - low, 0, 3) - std::clamp(before - low, 0, 3); };
    money.SetStar(money.Star() + within(0));
    money.StarUpgradeRemain += within(0);
    money.SetNightmareStar(money.NightmareStar() + within(3));
    money.NightmareStarUpgradeRemain += within(3);
    money.SetHellStar(money.HellStar() + within(6));
    money.HellStarUpgradeRemain += within(6);
}

void GamePlayUtils::SetData(RewardGamePlayData& data) {
    const Mode mode = StartGameData::selectedMode;
    BaseUser& user = BaseUser::Instance();
    paid.reset();
    if (GameStatic::IsCampaignMode(mode)) {
        RewardUtils::AddData(BaseItem(0, data.Gem, ItemType::Ruby), true, AnalyticsConstants::CAMPAIGN,
                             std::to_string(StartGameData::selectedMapId));
        MapItem* map = user.InfoData.GetMap(StartGameData::selectedMapId);
        if (data.IsVictory && map && data.Star > map->star) {
            data.IsMapUnlocked |= map->star == 0;
            data.IsFisrtNightmareWin |= data.Star > 3 && data.Star <= 6 && map->star <= 3;
            data.IsFisrtHellWin |= data.Star > 6 && data.Star <= 9 && map->star <= 6;
            AddStars(map->star, data.Star);
            map->star = data.Star;
        }
    }
    PlayerChanged::Run();  // heroes may have risen
    user.InfoData.AddStackSaveData();
    user.MoneyData.AddStackSaveData();
    user.AnalyticData.AddStackSaveData();
    user.QuestData.AddStackSaveData();
    user.GuideData.AddStackSaveData();
    user.EventData.AddStackSaveData();
    user.EnergyUserData.AddStackSaveData();
    if (mode == Mode::CAMPAIGN && StartGameData::selectedMapId >= 1)
        BaseUser::AutoSaveToCloud("[Campaign] Auto save when complete map " +
                                  std::to_string(StartGameData::selectedMapId));
}

int GamePlayUtils::GetMapDataTournament(int mapId) {
    static constexpr std::pair<int, int> kPlaces[] = {{9, 8},  {10, 1}, {13, 9}, {15, 2}, {20, 3},
                                                      {25, 4}, {30, 5}, {35, 6}, {40, 7}};
    for (auto [map, place] : kPlaces)
        if (map == mapId) return place;
    return 0;
}

LocalDataType GamePlayUtils::GetEnemyDataType(DifficultyType selectedDifficulty) {
    return selectedDifficulty == DifficultyType::HELL        ? LocalDataType::EnemyChallenge
           : selectedDifficulty == DifficultyType::NIGHTMARE ? LocalDataType::EnemyHard
                                                             : LocalDataType::EnemyNormal;
}

DifficultyType GamePlayUtils::NextDifficulty(DifficultyType difficultyType) {
    return difficultyType == DifficultyType::NORMAL      ? DifficultyType::NIGHTMARE
           : difficultyType == DifficultyType::NIGHTMARE ? DifficultyType::HELL
                                                         : difficultyType;
}

int GamePlayUtils::GetGoldSpentBuyBack(int level, int numberBuyBack, float cooldownRemain) {
    return static_cast<int>(cooldownRemain * 100 + static_cast<float>(level * numberBuyBack * 50));
}
