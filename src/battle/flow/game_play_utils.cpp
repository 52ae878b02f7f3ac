/*
 * Carries the player from the menus into a battle, through his answer at its end and into the
 * saved records. What differs between kinds of battle is asked of BattleMode::Current(), while
 * ChosenBattle holds the map, difficulty and heroes that were picked beforehand. PlayGame and
 * Replay first let the mode begin, and count, report and change scene once it has agreed.
 * SaveResult has a strict order: the mode writes its result, listeners react to it, and then the
 * user's data is queued for saving. The rest are small lookups and rules without state.
 */
#include "battle/flow/game_play_utils.h"

#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/stars_before_battle.h"
#include "battle/units/hit.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/player_changed.h"
#include "data/text/localize_utils.h"
#include "engine/draw/shared_pages.h"
#include "engine/storage/preferences.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

// With the branches of every tower they would hold up the battle's first frame.
static std::vector<std::string> LargeTemplates() {
    constexpr int kTowers = 5;
    std::vector<std::string> paths;
    for (int tower = 0; tower < kTowers; ++tower) paths.push_back(TemplatePaths::Tower(tower, 0, 0));
    paths.insert(paths.end(), {"BattlePools", "BattleHud"});
    return paths;
}

// Spreads the reading over frames: it waits for the next frame before each template and for the
// end of each reading before the next, so no two of them are started together. PreloadTemplates
// asks for the same list in one go.
static Routine ReadTemplates() {
    const std::vector<std::string> paths = LargeTemplates();
    for (const std::string& path : paths) {
        co_await NextFrame();
        Routine reading = SceneLoader::ReadTemplate(path);
        co_await reading;
    }
}

void GamePlayUtils::PreloadTemplates() {
    for (const std::string& path : LargeTemplates()) SceneLoader::PreloadTemplate(path);
}

void GamePlayUtils::PreloadPictures() {
    // The templates are read by a routine that goes on after this method has returned; the picture
    // groups are merely queued, those at Soon being the ones the first view needs.
    World::Instance().Start(ReadTemplates());
    for (std::string_view group : {"title", "kit", "battle"})
        SharedPages::PreloadGroup(group, BackgroundLoading::Priority::Soon);
    // Until he has built a tower and the first guests have come.
    for (std::string_view figures : {"towers", "soldier", "troops", "effects"})
        SharedPages::PreloadGroup("Puppets/" + std::string(figures), BackgroundLoading::Priority::Later);
    for (std::string_view group : {"Effects", "goods"})
        SharedPages::PreloadGroup(group, BackgroundLoading::Priority::Later);
}

void GamePlayUtils::PlayGame(bool canShowLoading) {
    BattleMode& mode = BattleMode::Current();
    ChosenBattle::AllowPowers(1000);
    // A mode that refuses ends it here, before a free try is counted, stars are noted or a scene
    // is opened.
    if (!mode.Begin()) return;
    mode.CountFreeTry();
    // Noted before the scene opens, since a victory may change the stars that are stored for this
    // map.
    StarsBeforeBattle::Note(ChosenBattle::selectedMapId, ChosenMapStars());
    if (canShowLoading) LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    SSSceneManager::Instance().Screen(mode.scene);
    // Modes with a scene of their own stop here: they neither become the latest map started nor
    // report a stage start.
    if (mode.scene != SceneNameConstants::GAME_PLAY) return;
    Preferences::Instance().SetInt(PlayerPrefsConstants::LATEST_MAP_STARTED, ChosenBattle::selectedMapId);
    GameAnalytics::StageStart(ChosenBattle::selectedMode, ChosenBattle::selectedDifficulty,
                              ChosenBattle::selectedMapId, ChosenMapStars(), ChosenBattle::worldNumber,
                              ChosenBattle::selectedHeroes);
}

int GamePlayUtils::ChosenMapStars() {
    const MapItem* map = BaseUser::Instance().ProgressData.GetMap(ChosenBattle::selectedMapId);
    // A map without an entry in the progress counts as one with no stars.
    return map ? map->star : 0;
}

void GamePlayUtils::CancelBattle() {
    // Takes back what PlayGame did through the mode, the payment and the free try, before the
    // scene is left.
    BattleMode::Current().Refund();
    BattleMode::Current().UndoFreeTry();
    BattleLosses::Instance().Leave();
    SSSceneManager::Instance().GoHome();
}

void GamePlayUtils::GoHomeWithError() {
    CancelBattle();
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_ERROR));
}

void GamePlayUtils::HandlePopupAnswer(PopupAnswer type, const BattleResult* data, bool isFinishGame) {
    SSSceneManager& scenes = SSSceneManager::Instance();
    switch (type) {
        case PopupAnswer::Quit:
            // When quitEndsBattle is set nothing happens here, and the scene stays as it is.
            if (!BattleMode::Current().quitEndsBattle) scenes.GoHome();
            break;
        case PopupAnswer::RewardTrialHero:
            scenes.GoHome();
            break;
        case PopupAnswer::Continue:
            // Without a result the home scene gets an empty Data, so whoever reads it there must
            // allow for that.
            scenes.GoHome(data ? Data(*data) : Data());
            break;
        case PopupAnswer::Replay:
            Replay(data, isFinishGame);
            break;
        case PopupAnswer::Colosseum:
            if (GlobalFunction::IsConnected())
                scenes.GoColosseum();
            else
                scenes.GoHome();
            break;
        case PopupAnswer::TrialOfGod:
            scenes.GoTrialOfGod();
            break;
        default:
            break;
    }
}

bool GamePlayUtils::Replay(const BattleResult* data, bool isFinishGame) {
    BattleMode& mode = BattleMode::Current();
    // The order matters: BeginAgain is not even asked when RequireReplay refuses. After either
    // refusal nothing has been counted and the scene is untouched.
    if (!mode.RequireReplay() || !mode.BeginAgain()) return false;
    mode.CountFreeTry();
    // A missing result is reported as a battle that was not won.
    mode.ReportReplay(DataUtils::GetStateAnalytics(data && data->IsVictory, isFinishGame));
    LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    SSSceneManager& scenes = SSSceneManager::Instance();
    // A scene that is already in a stack is reset instead of being opened a second time.
    if (scenes.IsSceneInAnyStack(mode.scene))
        scenes.Reset();
    else
        scenes.Screen(mode.scene);
    return true;
}

void GamePlayUtils::SaveResult(BattleResult& data) {
    BattleMode& mode = BattleMode::Current();
    BaseUser& user = BaseUser::Instance();
    // Comes first, because the steps below work with what the mode has written: the star handed to
    // OnMapWon is read from data after this call.
    mode.Save(data);
    PlayerChanged::Run();                                               // heroes may have risen
    if (data.IsVictory) EventManager::OnMapWon(data.MapId, data.Star);  // quests are written with it
    // Queued after the listeners have run, so that what they changed is saved along with the
    // result.
    user.ProgressData.QueueSave();
    user.MoneyData.QueueSave();
    user.AnalyticData.QueueSave();
    user.Achievements.QueueSave();
    user.GuideData.QueueSave();
    user.EventData.QueueSave();
    user.EnergyUserData.QueueSave();
    mode.OnSaved();
}

int GamePlayUtils::TournamentTableOf(int mapId) {
    static constexpr std::pair<int, int> kPlaces[] = {{1, 10}, {2, 11}, {3, 12}, {4, 13}, {5, 14},
                                                      {9, 8},  {10, 1}, {13, 9}, {15, 2}, {20, 3},
                                                      {25, 4}, {30, 5}, {35, 6}, {40, 7}};
    // Map 9 gives 8 and map 10 gives 1, so the place cannot be reckoned from the number. A map
    // that is not listed, such as 6, gives 0, which is no place in the list.
    for (auto [map, place] : kPlaces)
        if (map == mapId) return place;
    return 0;
}

TableKind GamePlayUtils::GetEnemyDataType(DifficultyType selectedDifficulty) {
    // Any value other than HELL and NIGHTMARE reads the normal table.
    return selectedDifficulty == DifficultyType::HELL        ? TableKind::EnemyChallenge
           : selectedDifficulty == DifficultyType::NIGHTMARE ? TableKind::EnemyHard
                                                             : TableKind::EnemyNormal;
}

DifficultyType GamePlayUtils::NextDifficulty(DifficultyType difficultyType) {
    // HELL comes back unchanged, so a caller can tell the last difficulty by getting the same one
    // again.
    return difficultyType == DifficultyType::NORMAL      ? DifficultyType::NIGHTMARE
           : difficultyType == DifficultyType::NIGHTMARE ? DifficultyType::HELL
                                                         : difficultyType;
}

bool GamePlayUtils::IsNormalAttack(AttackType type) {
    return type == AttackType::MELEE || type == AttackType::RANGED;
}

bool GamePlayUtils::IsAttackOrSkill(AttackType type) {
    return IsNormalAttack(type) || type == AttackType::AOE || type == AttackType::OTHER;
}

float GamePlayUtils::PriceOfBuyBack(int level, int numberBuyBack, float cooldownRemain) {
    // At level 3, with numberBuyBack 2 and 12.5 of the cooldown remaining, it is 1250 + 300 =
    // 1550. The second part stays when the cooldown has run out.
    return cooldownRemain * 100 + static_cast<float>(level * numberBuyBack * 50);
}
