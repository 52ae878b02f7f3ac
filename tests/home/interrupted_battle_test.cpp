// The game ends in the middle of a battle of any mode: the next start brings what quitting would have
// brought, and tells the same.
#include <gtest/gtest.h>

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "data/data_utils.h"
#include "data/text/localize_utils.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "modes/tournament/tournament_service.h"
#include "platform/device_clock.h"
#include "player/base_user.h"

namespace cut_short {

// One row of the table at the end. `begin` is the play step that opens the battle; `price` goes
// into the text popup/not_given_back, and null means that no such sentence is expected. `pays`
// picks both how Begin() plays and which texts must be shown.
struct Battle {
    const char* begin;
    const char* price = nullptr;  // that quitting does not give back
    bool pays = false;            // quitting does
    const char* deeds = "";       // what the player does there
};
// gtest finds this by the argument's type and names a failed row by its step, instead of printing
// the bytes of the struct.
void PrintTo(const Battle& battle, std::ostream* out) { *out << battle.begin; }

struct InterruptedBattle : testing::TestWithParam<Battle> {
    std::optional<World> world;
    std::optional<Play> play;

    void SetUp() override {
        DeviceClock::UseFrameClock(DeviceClock::kRehearsalStart);
        Preferences::Instance().DeleteAll();
    }
    void TearDown() override {
        Stop();
        Preferences::Instance().DeleteAll();
        DeviceClock::UseMachineClocks();
    }
    // Ends the game as it stands, without quitting the battle or clearing Preferences, so that the
    // next Start() finds what had been written. Play goes before the world, since its step
    // function runs frames of that world.
    void Stop() {
        play.reset();
        world.reset();
        BaseUser::Forget();
        TimeManager::Reset();
        ChosenBattle::Reset();
    }
    // With what has been written so far.
    void Start() {
        Stop();
        world.emplace();
        play.emplace([this](int steps) { world->RunFrame(World::kStep, steps); });
        for (const char* text : {"tutorial off", "calendar seen", "offers held", "account Ade"})
            Play::Set(text);
        LoadScene("Boot", world->Root());
        Do("until touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
    }
    void Do(const std::string& steps) { ASSERT_EQ(play->RunText("steps", steps), ""); }
    bool Shows(const std::string& name) { return play->RunText("look", "expect " + name).empty(); }

    // The energy is cast so that all four balances fit one vector, which a single EXPECT_EQ
    // compares. ZirozoCoin has a check of its own.
    static std::vector<double> Purse() {
        const BaseUser& user = BaseUser::Instance();
        const Money& money = user.MoneyData;
        return {money.Ruby(), money.Topaz(), static_cast<double>(money.ColosseumCoin()),
                static_cast<double>(user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN))};
    }
    void Begin() {
        Do("grant UnlockMapTo 20 3");
        if (std::string(GetParam().begin).ends_with("TOURNAMENT"))
            TournamentService::Instance().isBattlePaid = true;
        Do(GetParam().begin);
        Do(GetParam().pays ? "until GodBar 60\ngod 1002 bar\nwait 1" : "wait 12");
        Do(GetParam().deeds);
        ASSERT_TRUE(BaseGameController::Instance()->isReady);
    }
};

TEST_P(InterruptedBattle, IsAsGoodAsQuitting) {
    Start();
    Begin();
    Do("tap PauseButton\nuntil PausePopupScene\nwait 0.3\ntap PausePopupScene/quit\nwait 0.5");
    const std::string asked = Play::ShownText(*Play::FindShown("RequirePopupScene/text"));
    Do("tap yes\nwait 3");
    const std::vector<double> purse = Purse();
    const int coins = BaseUser::Instance().MoneyData.ZirozoCoin();
    // With "1 energy" this is a space and the sentence about it, ready to follow another text.
    // Without a price it is empty, and ends_with() then holds for whatever was asked.
    const std::string lost =
        GetParam().price ? " " + LocalizeUtils::GetFormattedText("popup/not_given_back", {GetParam().price})
                         : "";
    EXPECT_TRUE(
        asked.ends_with(GetParam().pays ? LocalizeUtils::GetText("trial_of_god/notify_exit_battle") : lost))
        << asked;

    // Both battles must begin with the same purse, or their ends could not be compared. So the
    // record is deleted before the second one.
    Stop();
    Preferences::Instance().DeleteAll();
    Start();
    Begin();
    Do("wait 6");  // its battery was empty
    // No pause and no quit this time: Start() drops the running world in the middle of the battle
    // and boots again.
    Start();
    Do("until NotifyRequirePopupScene 20\nwait 0.5");
    const std::string told = Play::ShownText(*Play::FindShown("NotifyRequirePopupScene/text"));
    std::string expected = GetParam().pays ? LocalizeUtils::GetText("trial_of_god/cut_short") + " " +
                                                 LocalizeUtils::GetText("trial_of_god/cut_short_counts")
                                           : LocalizeUtils::GetText("popup/battle_cut_short") + lost;
    std::ranges::replace(expected, '\n', ' ');  // as it is read, whatever its lines
    EXPECT_EQ(told, expected);
    EXPECT_EQ(Purse(), purse);
    // The number of these coins is not compared, just whether there are some: after a battle that
    // pays yes, after the others none.
    EXPECT_EQ(BaseUser::Instance().MoneyData.ZirozoCoin() > 0, GetParam().pays);
    EXPECT_EQ(coins > 0, GetParam().pays);
    // By now the battle has been told, so another start must not bring the message again.
    Start();
    Do("wait 3\nexpect not NotifyRequirePopupScene");
}

// Opens the bag in the battle and uses its first item, which is why the first row's price names
// Jupiter besides the energy.
const char* const kCallJupiter = R"(tap StartWave0
tap StartWave0
wait 6
tap BagButton
wait 0.4
tap ItemButton0
wait 0.4
tap 790 460
wait 1)";

INSTANTIATE_TEST_SUITE_P(AllModes, InterruptedBattle,
                         testing::Values(Battle{"battle 4", "5 energy, Jupiter x1", false, kCallJupiter},
                                         Battle{"battle 4 CHALLENGE", "5 energy"},
                                         Battle{"battle 1 HERO_TRIAL"},
                                         Battle{"battle 0 DAILY_DUNGEON_TOPAZ"}, Battle{"battle 0 HALLOWEEN"},
                                         Battle{"battle 0 CHRISTMAS"}, Battle{"battle 0 NEWYEAR"},
                                         Battle{"battle 1 TOURNAMENT", "1 energy"},
                                         Battle{"battle 0 COLOSSEUM"},
                                         Battle{"trial 1002 12 0 2", nullptr, true}));

}  // namespace cut_short
