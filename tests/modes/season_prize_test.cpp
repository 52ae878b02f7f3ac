// The prizes of the seasons, when an answer of the cloud is lost and another device goes on meanwhile.
#include "modes/shared/season_prize.h"

#include "cloud/cloud_test.h"
#include "modes/tournament/tournament_cloud.h"
#include "modes/trial_of_gods/trial_season.h"

namespace season_prize {

// Plays seasons against the test cloud and checks that a prize is paid once, even when the answer
// to a claim is lost, another account takes over the game or a better place follows. SetUp leaves
// the player signed in on the world map; Enter and Leave then form a pair around the door of a
// mode, and Leave brings him back to that map, where the next Enter has to begin. LostAnswer runs
// one scenario for each Mode, through the windows of the game. The other tests also build
// SeasonPrize objects by hand and compare the rubies before and after.
struct SeasonPrizes : CloudTest {
    // What he owns of anything that a season pays.
    static double Fortune() {
        const Money& money = Player().MoneyData;
        return money.Ruby() + money.ColosseumCoin() + money.ZirozoCoin();
    }
    // His game is older than his account, so others find it here when he has signed out.
    void SetUp() override {
        CloudTest::SetUp();
        Play::Set("tutorial off");
        Open("WorldMap");
        Player().EventData.NoteRated();
        Do("won 5\nwon 10\nwon 15\ntap player\nuntil sign_in\nwait 0.3\ntap sign_in\n"
           "until RequirePopupScene\nwait 0.5\ntap yes\nuntil save\nwait 0.5\n"
           "back\nuntil not BackupRestorePopupScene");
    }
    // Works whether or not a window greets him: after four seconds it closes those of the two that
    // are active, the hall of fame first.
    void Enter(const std::string& door) {
        Do("tap " + door + "\nwait 4");
        for (const char* window : {"HallOfFamePopup", "NotifyPopupScene"})
            if (SSSceneManager::Instance().IsSceneActive(window)) Do("back\nwait 1");
    }
    // Past every window.
    void Leave() {
        while (SSSceneManager::Instance().GetCurrentScreen() != "WorldMap") Do("back\nwait 1");
    }
};

// One row for LostAnswer. The prize is a key below /prize-holders and the user's id, and entry is
// the beginning of a path to which that id is added. With isCollected he has to tap for the prize
// and its record lies in /claims; without it, entering the door is the claim.
struct Mode {
    std::string door, prize, entry;
    bool isCollected;
};
struct LostAnswer : SeasonPrizes, testing::WithParamInterface<Mode> {};

TEST_P(LostAnswer, CostsNothingThoughAnotherDeviceGoesOn) {
    const Mode& mode = GetParam();
    Enter(mode.door);
    Do("cleared 1 3 30");
    // The trial gets its number of fights and its score straight in the player's data, so they
    // have to be sent to the cloud by hand.
    if (mode.door == "TrialButton") {
        Player().TrialOfGodsUserData.AddNumberFight();
        Player().TrialOfGodsUserData.SaveBestScore(5000);
        TrialSeason::SaveToCloud();
    }
    // Group and session come from Database(), so this has to stand after Enter and before the
    // session changes.
    if (mode.isCollected) {
        TournamentModel result{.uid = Auth::GetUserId(), .wave = 1, .elo = 1};
        result.group = Database().userRecord.currGroup;
        result.session = Database().currDataSession.sessionId;
        TournamentCloud::Instance().SaveAndSendResult(result, {});
        Do("wait 1");
    }
    Leave();
    Enter(mode.door);
    Leave();
    Do("later 7 d\nwait 2");
    // The collect button is inside the lobby, so he must be there before the cloud refuses. At the
    // other doors the entering itself is what has to fail, so it waits for the next lines.
    if (mode.isCollected) Enter(mode.door);
    Play::Set("cloud refuse");
    mode.isCollected ? Do("tap collect\nwait 3") : Enter(mode.door);
    Leave();
    // Read after the refused claim, so that the later comparison shows a payment made when the
    // cloud answers again.
    const double before = Fortune();
    // It had arrived all the same.
    const std::string me = Auth::GetUserId();
    // These two writes leave the cloud as an accepted claim would: this device holds the prize,
    // and the entry is emptied. For the colosseum that is the whole /colosseum-ranking/ entry of
    // the user, for the tournament only the claims below /users/.
    Put("/prize-holders/" + me + "/" + mode.prize, CloudClaim::NameOfDevice());
    Put(mode.entry + me + (mode.isCollected ? "/claims" : ""), {});
    Do("set cloud ok\nuntil RewardGiftPopupScene 60\nwait 1\nback\nwait 1");
    const double paid = Fortune();
    EXPECT_GT(paid, before);
    Enter(mode.door);
    Do("expect not PreviousSeasonReward\nexpect not collect");
    Leave();
    // The wait gives a repeated claim time to show itself; the equal sum after it proves that
    // nothing was paid silently.
    Do("wait 40\nexpect not RewardGiftPopupScene");
    EXPECT_EQ(Fortune(), paid);
}

INSTANTIATE_TEST_SUITE_P(SeasonPrizes, LostAnswer,
                         testing::Values(Mode{"BtnColosseum", "colosseum 81", "/colosseum-ranking/", false},
                                         Mode{"TrialButton", "trial_of_gods 81", "/trial-of-god-ranking/81/",
                                              false},
                                         Mode{"BtnTournament", "tournament s81 ", "/users/", true}),
                         [](const auto& mode) { return mode.param.door; });

TEST_F(SeasonPrizes, AnAccountThatTakesTheGameAlongHasNoPlaceBeforeItHasPlayed) {
    for (const char* door : {"BtnColosseum", "TrialButton"}) {
        Enter(door);
        Do("cleared 1 3 30");
        Player().TrialOfGodsUserData.AddNumberFight();
        Player().TrialOfGodsUserData.SaveBestScore(5000);
        Leave();
        Enter(door);
        Leave();
    }
    // Proves that the first account had a place, so that Ben's missing entry below means
    // something.
    EXPECT_EQ(Stored("/colosseum-ranking/" + Auth::GetUserId() + "/stage-clear"), 3);
    const SeasonPrize prize{"test 81", "worldmap/trial", {{0, 30, ItemType::Ruby}}, "test", ""};
    // Given before the accounts change, so that the end can tell what goes along with the game,
    // the paid prize and the won stage, from what stays with the account, the places.
    prize.Give();
    // Begins and ends with a line break, because it is put between other steps twice.
    const std::string home = "\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1\ntap player\n";
    Do("tap player\nuntil sign_out\nwait 0.3\ntap sign_out\nuntil yes\nwait 0.3\ntap yes\nwait 0.2" + home +
       "until earlier\nwait 0.3\ntap earlier\nuntil RequirePopupBackupScene\nwait 0.5\n"
       "tap cloud/go_on\nwait 0.5" +
       home +
       "until sign_in\nwait 0.3\nset account Ben\ntap sign_in\nuntil RequirePopupScene\nwait 0.3\n"
       "tap yes\nuntil save\nwait 0.5\nback\nuntil not BackupRestorePopupScene\nwait 0.5");
    for (const char* door : {"BtnColosseum", "TrialButton"}) {
        Enter(door);
        Leave();
    }
    EXPECT_TRUE(prize.IsPaid()) << "this game has had it";
    const std::string ben = Auth::GetUserId();
    EXPECT_TRUE(Stored("/colosseum-ranking/" + ben).is_null());
    // An entry without damage is allowed here, unlike in the colosseum, where there must be none.
    const Json entry = Stored("/trial-of-god-ranking/81/" + ben);
    EXPECT_TRUE(entry.is_null() || entry["highest_damage"] == 0) << entry;
    EXPECT_TRUE(Player().ColosseumUserData.HasWonStage(2));
}

TEST_F(SeasonPrizes, ABetterPlaceIsPaidWhatItHasMore) {
    const double before = Player().MoneyData.Ruby();
    // The second number is the sum paid so far: 30 pays 30, the same again pays nothing, 150 adds
    // the missing 120, and 60 adds nothing to 150.
    for (const auto& [rubies, paid] : {std::pair{30, 30}, {30, 30}, {150, 150}, {60, 150}}) {
        const SeasonPrize prize{"test 81", "worldmap/trial", {{0, rubies, ItemType::Ruby}}, "test", ""};
        // The first half covers the last round, 60 < 150. The second is true in the repeated
        // round, where the sum is there already, and false in the first and third, where Give
        // still has something to add.
        EXPECT_EQ(prize.IsPaid(), rubies < paid || Player().MoneyData.Ruby() == before + paid);
        prize.Give();
        EXPECT_EQ(Player().MoneyData.Ruby(), before + paid);
    }
}

// Two accounts may fight for one game, but it has one prize.
TEST_F(SeasonPrizes, AGameThatWasInAnotherAccountHasNoSecondPrize) {
    const double before = Player().MoneyData.Ruby();
    SeasonPrize prize{"tournament s81 ", "worldmap/tournament", {{0, 50, ItemType::Ruby}}, "test", ""};
    // Notes 50 rubies under another account's name, without paying them.
    Player().ShopData.NoteReceived("prize another " + prize.name, prize.Text());
    EXPECT_TRUE(prize.IsPaid());
    // With the group in its name it is still the prize of s81, so 60 rubies pay only the 10 beyond
    // the noted 50. The next season, s82, pays its 60 in full, which makes 70.
    prize.name = "tournament s81 g20", prize.gifts[0].quantity = 60;
    EXPECT_FALSE(prize.IsPaid());
    prize.Give();
    EXPECT_EQ(Player().MoneyData.Ruby(), before + 10);
    prize.name = "tournament s82 g20";
    prize.Give();
    EXPECT_EQ(Player().MoneyData.Ruby(), before + 70);
    // Who breaks off a visit to a god skips its number.
    prize.name = "fight 81.4";
    // The other account's visit has number 1 and this one number 4; the prize counts as paid
    // although the numbers differ.
    Player().ShopData.NoteReceived("prize another fight 81.1", prize.Text());
    EXPECT_TRUE(prize.IsPaid());
    EXPECT_EQ(SeasonPrize::MostOfOneAccount("fight 81."), 1);
}

}  // namespace season_prize
