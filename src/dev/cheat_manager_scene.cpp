/*
 * Gives testers shortcuts into the game's live state, bound by name as actions. The tournament
 * test is the long one: it loads a configuration from a content file, hands it to the tournament
 * service, sets up a battle with the campaign's heroes and goes to the game scene. The resets and
 * the ticket act on the player's records and then have them saved.
 */
#include "dev/cheat_manager_scene.h"

#include <nlohmann/json.hpp>

#include "battle/flow/chosen_battle.h"
#include "data/names/scene_names.h"
#include "data/qa_manager.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "framework/popups/loading_bar.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(CheatManagerScene);
REGISTER_COMPONENT(GamePlayCheatContainer);
REGISTER_COMPONENT(ResourceCheatContainer);

void CheatManagerScene::Describe(Type<CheatManagerScene>& t) {
    t.Base<SSController>();
    t.Action("OnTabBarChanged", &CheatManagerScene::OnTabBarChanged);
}

void GamePlayCheatContainer::Describe(Type<GamePlayCheatContainer>& t) {
    using T = GamePlayCheatContainer;
    t.Base<Component>();
    t.Field("dataTest", &T::dataTest);
    t.Field("ipMapIdTournament", &T::ipMapIdTournament);
    t.Field("idGod", &T::idGod);
    t.Action("TestMapTournament", &T::TestMapTournament);
    t.Action("ResetAllDailyDungeon", &T::ResetAllDailyDungeon);
    t.Action("ResetTrialOfGods", &T::ResetTrialOfGods);
    t.Action("ForceSelectGod", &T::ForceSelectGod);
}

void GamePlayCheatContainer::TestMapTournament() {
    int mapId = 0;
    // Anything but a number ends here, an empty field included.
    if (!ParseNumber(Trim(ipMapIdTournament->text), mapId)) return Popups::ShowNotifyPopup("Map Id Empty!");
    const Json settings = JsonTree::TryParse(Content::Read(dataTest).value_or(""));
    const Json::json_pointer document = Json::json_pointer() / "values" / "tournamentconfig";
    TournamentConfig config;
    // No setting has been changed up to here, so an unreadable map number or file leaves the
    // tournament as it was. `contains` is asked first because `[]` on a constant Json may not be
    // used with a missing key.
    if (!settings.contains(document) || !FromJson(config, settings[document]))
        return Log::Error(dataTest + " holds no tournament that can be read");
    TournamentService::Instance().SetConfig(std::move(config));

    std::vector<int> heroes;
    for (int slot = 0; slot < 3; ++slot)
        heroes.push_back(
            BaseUser::Instance().SettingData.GetSlotHeroId(GameMode::CAMPAIGN, static_cast<SlotType>(slot)));
    // A slot with a negative id is left out, so fewer than three heroes may go into battle.
    std::erase_if(heroes, [](int id) { return id < 0; });
    ChosenBattle::Choose(GameMode::TOURNAMENT, DifficultyType::NIGHTMARE, mapId, 0);
    ChosenBattle::AllowPowers(3);
    ChosenBattle::ChooseHeroes(std::move(heroes));
    SSSceneManager::Instance().Close(true);
    LoadingBar::Instance().ShowLoadingGamePlay(3, 10, {});
    SSSceneManager::Instance().Screen(SceneNameConstants::GAME_PLAY);
}

// The records that the game holds are changed, not copies from the disk: its next save would undo those.
void GamePlayCheatContainer::ResetAllDailyDungeon() {
    BaseUser::Instance().Daily.DailyDungeon.ResetDataDungeon();
    BaseUser::Instance().Daily.QueueSave();
}

// This record is saved by itself; the daily dungeon is saved as part of Daily.
void GamePlayCheatContainer::ResetTrialOfGods() {
    BaseUser::Instance().TrialOfGodsUserData.ClearData();
    BaseUser::Instance().TrialOfGodsUserData.SaveData();
}

void GamePlayCheatContainer::ForceSelectGod() { ChosenGod::Instance().ChooseGod(idGod->text); }

void ResourceCheatContainer::Describe(Type<ResourceCheatContainer>& t) {
    t.Base<Component>();
    t.Action("AddDailyDungeonTicket", &ResourceCheatContainer::AddDailyDungeonTicket);
}

void ResourceCheatContainer::AddDailyDungeonTicket() {
    Daily& day = BaseUser::Instance().Daily;
    // The mark has to be set before RefreshData, which is the refresh that acts on it.
    day.DailyDungeon.RenewAtNextRefresh();
    day.DailyDungeon.RefreshData();
    day.QueueSave();
}
