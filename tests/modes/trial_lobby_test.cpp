// The way to a god and back, with a cloud that fails, seasons that end and a second device.
#include "modes/trial_of_gods/trial_lobby.h"
#include "battle/flow/battle_mode.h"
#include "cloud/cloud_claim.h"
#include "cloud/cloud_test.h"
#include "data/records/gods.h"
#include "data/records/shop.h"
#include "framework/widgets/buttons.h"
#include "modes/trial_of_gods/trial_season.h"
#include "shop/store/iap_manager.h"

namespace trial_lobby {

struct TrialLobby : CloudTest {
    static TrialOfGodsUserData& Record() { return TrialSeason::Record(); }
    // The player's own place in the cloud's ranking. Each season has its own branch, so a test can
    // look at the old entry and the new one side by side.
    static std::string Entry(int season) {
        return "/trial-of-god-ranking/" + std::to_string(season) + "/" + Auth::GetUserId();
    }
    // Call this only while the lobby is loaded, as its controller is used without a check. A
    // visible button is not enough: it may be shown with a reason why it cannot be used, and that
    // counts as no.
    static bool CanChallenge() {
        auto* lobby =
            dynamic_cast<SeasonLobby*>(SSSceneManager::Instance().GetController("TrialOfGodMainScene"));
        return lobby->btnChallenge->IsActive() && ButtonLook::Of(*lobby->btnChallenge).whyNot.empty();
    }

    // A named player in the lobby, on a Tuesday of Glacia's week.
    void SetUp() override {
        // The fixed date puts the start in a known season, and the tests reach the following one
        // by going on seven days. Date and tutorial are set before signing in, so that the first
        // visit already sees them.
        CloudTest::SetUp();
        Play::Set("date 2027-11-09");
        Play::Set("tutorial off");
        SignIn();
        Do("back\nuntil not BackupRestorePopupScene\nwon 15\ntap TrialButton");
        CloseHall();
    }
    // Waits for the popup to appear before closing it, so it fails where no hall is shown. Use it
    // only on a first visit to a season.
    void CloseHall() { Do("until HallOfFamePopup\nwait 1\nback\nuntil not HallOfFamePopup"); }
    // A notice still on screen would take the step back for itself, so it has to go first.
    void Leave() { Do("until not NotifyPopupScene\nback\nuntil not TrialOfGodMainScene\nwait 1"); }
    void Enter() {
        Do("tap TrialButton\nuntil TrialOfGodMainScene");
        Frames(60);
    }
    void OpenLineUp() {
        // Makes sure that the line-up holds a hero, whatever the record held before.
        Record().HeroesBySlot[0] = 0;
        Do("tap ChallengeButton\nuntil TrialOfGodSelectHeroScene");
    }
    // `button` decides how the attack is paid for. On return the god has come and the fight is
    // worth something, which the tests that expect a score or coins rely on.
    void BeginFight(const std::string& button) {
        OpenLineUp();
        Do("tap " + button + "\nuntil GodBar 90\ngod 1002 bar");
    }
    void EndFight() {
        Do("tap PauseButton\nuntil PausePopupScene\ntap PausePopupScene/quit\ntap yes");
        Do("until RewardTrialOfGodScene");
        // Two seconds for the result to travel to the cloud, or to fail on the way, before notices
        // are waited out.
        Frames(120);
        Do("until not NotifyPopupScene");
    }
    void ComeBack() {
        Do("wait 1\ntap NextButton\nuntil TrialOfGodMainScene");
        Frames(60);
    }
    // An attack that has arrived in the cloud.
    void Score(float damage) {
        // Each call uses up one of the three attacks, also when the damage is below the best.
        // Counter and score must both be set before the save that sends them.
        Record().AddNumberFight();
        Record().SaveBestScore(damage);
        TrialSeason::SaveToCloud();
        Frames(30);
    }
    // Expects to be on the way into the lobby of a new season, with the reward of the last one
    // due. It closes reward and hall, checks that attacks and best score start afresh, then leaves
    // and returns to see that nothing is shown or paid again.
    void ExpectRewardOnce(int coinsBefore) {
        Do("until PreviousSeasonReward\nwait 1\nback");
        CloseHall();
        Do("expect TimesRemain 3 visits left\nexpect HighestDamage Best: 0");
        EXPECT_TRUE(CanChallenge());
        const int paid = Player().MoneyData.ZirozoCoin();
        EXPECT_GT(paid, coinsBefore);
        Leave();
        Enter();
        Do("expect not PreviousSeasonReward\nexpect not HallOfFamePopup");
        EXPECT_EQ(Player().MoneyData.ZirozoCoin(), paid);
    }
};

TEST_F(TrialLobby, AFailedReadLosesNeitherRecordNorReward) {
    Score(5000);
    const int season = Record().CurrentSeason();
    Leave();
    Do("later 7 d");
    // The cloud fails at two points: first before the season is read, then after the season but
    // before the player's entry. In neither case may the old record be overwritten, since the
    // reward depends on it.
    for (const bool isSeasonRead : {false, true}) {
        SCOPED_TRACE(isSeasonRead ? "his entry" : "the season");
        // The player's record is read between the two.
        const Callback<bool> slowDown{&world.Root(), "slow", [](bool) { Play::Set("cloud slow"); }};
        // Without this the player's record would already be known, and the second pass waits for
        // it to be read again.
        Database().ForgetUser();
        if (isSeasonRead)
            PlayerCloud::userRead += slowDown;
        else
            slowDown(false);
        SSSceneManager::Instance().AddScreen("TrialOfGodMainScene");
        notices.clear();
        Frames(11 * 60);
        EXPECT_TRUE(WasTold("social/error"));
        // Has to go before the next visit, or that one would be slowed down too.
        PlayerCloud::userRead -= slowDown;
        // The bool adds 0 or 1: the ranking still shows the old season when that read failed, and
        // the next one when it succeeded. The player's own record stays in the old season both
        // times.
        EXPECT_EQ(TrialSeason::Ranking().currDataSeasonTrialOfGod.seasonId, season + isSeasonRead);
        EXPECT_EQ(Record().CurrentSeason(), season);
        EXPECT_EQ(Record().BestScore(), 5000);
        EXPECT_FALSE(CanChallenge());
        Play::Set("cloud ok");
        Leave();
        Frames(20 * 60);
    }
    // With the cloud back, the reward that survived both failures is paid, and only once.
    Enter();
    ExpectRewardOnce(0);
}

TEST_F(TrialLobby, ASeasonThatEndedWhileThePhoneSleptIsEnteredWhenTheNetworkIsBack) {
    Score(5000);
    notices.clear();
    // The lobby stays open while the week passes offline. The new season must be entered from
    // there without leaving, and without any notice of an error.
    Do("set network off\nlater 7 d");
    Frames(120);
    Do("expect GodName\nset network on");
    ExpectRewardOnce(0);
    EXPECT_TRUE(notices.empty());
}

TEST_F(TrialLobby, WhoWaitsForASlowCloudHasWordsToReadAllTheWhile) {
    Leave();
    Do("set cloud slow\ntap TrialButton\nuntil TrialOfGodMainScene/closed 15");
    // Checks every second that the text is there, so a gap between two waits would show. The loop
    // ends at the first failure instead of repeating it up to 45 times.
    for (int second = 0; second < 45 && !HasFailure(); ++second)
        Do("wait 1\nexpect TrialOfGodMainScene/closed");
    Do("set cloud ok\nuntil GodName 40\nexpect not TrialOfGodMainScene/closed");
}

TEST_F(TrialLobby, OnlyTheDeviceThatTookARewardPaysIt) {
    // Also when the game has ended between taking and paying.
    for (const std::string& holder : {std::string("another device"), CloudClaim::NameOfDevice()}) {
        Score(5000);
        // Read anew on each pass, because the first one has already moved the player a season on.
        const int season = Record().CurrentSeason(), coins = Player().MoneyData.ZirozoCoin();
        Leave();
        Do("later 7 d");
        // Must be in place before Enter, which is when the lobby looks for a reward.
        Put(fmt::format("/prize-holders/{}/trial_of_gods {}", Auth::GetUserId(), season), holder);
        Enter();
        if (holder == CloudClaim::NameOfDevice()) {
            ExpectRewardOnce(coins);
        } else {
            CloseHall();
            Do("expect TimesRemain 3 visits left");
            EXPECT_TRUE(CanChallenge());
            EXPECT_EQ(Player().MoneyData.ZirozoCoin(), coins);
        }
    }
}

TEST_F(TrialLobby, AFightThatOutlivesItsSeasonCountsInNeither) {
    Score(50);
    const int season = Record().CurrentSeason();
    Play::Set("ads watch");
    // Score has used the attack that StartButton offers. The next ones start with a video, which
    // is set to be watched.
    BeginFight("StartVideoButton");
    // Moves the time by a week in the middle of the fight, so its season ends before it does.
    CloudWorld::Instance().SkipTime(std::chrono::days(7));
    Do("tap PauseButton\nuntil PausePopupScene");
    Frames(60);
    EXPECT_TRUE(WasTold("trial_of_god/season_over")) << "before he is asked whether he leaves";
    Do("until not NotifyPopupScene\ntap PausePopupScene/resume\nwait 1");
    // Cleared so that the second check needs a notice of its own at the end of the fight.
    notices.clear();
    EndFight();
    EXPECT_TRUE(WasTold("trial_of_god/season_over"));
    const int coins = Player().MoneyData.ZirozoCoin();
    EXPECT_GT(coins, 0) << "the chest is his";
    // The old entry keeps the 50 from before, and further down the new season has no entry at all.
    // The chest is paid regardless, and the 50 still earn the old season's reward.
    EXPECT_EQ(Stored(Entry(season))["highest_damage"], 50);
    ComeBack();
    ExpectRewardOnce(coins);
    EXPECT_TRUE(Stored(Entry(season + 1)).is_null());
}

TEST_F(TrialLobby, WhoComesTooLateForTheSeasonHearsSoBeforeHeFights) {
    const int64_t left = TrialSeason::Ranking().currDataSeasonTrialOfGod.GetTimeRemain();
    // Leaves 100 seconds of the season, too few for a fight without a warning. Going back spends
    // nothing, so there is no entry yet, while yes starts the fight all the same.
    CloudWorld::Instance().SkipTime(std::chrono::seconds(left - 100));
    Frames(60);
    OpenLineUp();
    Do("tap StartButton\nuntil RequirePopupScene\nexpect RequirePopupScene/text " +
       LocalizeUtils::GetText("trial_of_god/ends_soon") + "\nwait 0.5\nback\nwait 1\nexpect StartButton");
    EXPECT_TRUE(Stored(Entry(Record().CurrentSeason())).is_null());
    Do("tap StartButton\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil PrepareClock");
}

TEST_F(TrialLobby, AResultThatDidNotArriveIsSentAtTheNextVisit) {
    BeginFight("StartButton");
    EXPECT_EQ(Stored(Entry(Record().CurrentSeason()))["stamina"], 2) << "spent before the fight has ended";
    // The attack is already in the cloud by now. Only the result is refused, and it has to wait on
    // the device until the lobby opens again.
    Play::Set("cloud refuse");
    EndFight();
    EXPECT_TRUE(WasTold("trial_of_god/sent_later"));
    Play::Set("cloud ok");
    ComeBack();
    EXPECT_GT(Record().BestScore(), 0);
    EXPECT_FLOAT_EQ(Stored(Entry(Record().CurrentSeason()))["highest_damage"], Record().BestScore());
    Do("expect TimesRemain 2 visits left");
}

TEST_F(TrialLobby, ASecondDeviceGetsNoAttackBack) {
    Record().AddChallengeLog("hero_0_1_0_9000", false);
    // Three attacks with the best one first: the lower scores after it use up visits but must
    // leave 9000 as the best.
    for (float damage : {9000.0f, 10.0f, 20.0f}) Score(damage);
    Leave();
    // Empties the local record, as on a device that has never played. Attacks, best score and log
    // must all come back from the cloud.
    Record().ClearData();
    Enter();
    CloseHall();
    Do("expect TimesRemain 0 visits left\nexpect HighestDamage Best: 9K\ntap ChallengeButton");
    Frames(30);
    EXPECT_TRUE(WasTold("trial_of_god/trial_of_god_not_enough_ticket"));
    Do("expect not TrialOfGodSelectHeroScene\nuntil not NotifyPopupScene");
    Do("tap LogButton\nuntil TrialOfGodChallengeLogScene\nexpect total 9K");
}

TEST_F(TrialLobby, AnAttackThatAnotherDeviceHasSpentMeanwhileIsGone) {
    Score(50);
    OpenLineUp();
    Do("set ads ask\ntap StartVideoButton\nwait 1");
    // Written while the video is still being offered, so the device believes that it has attacks
    // left. Its own 50 gives way to the 7000 in the cloud.
    Put(Entry(Record().CurrentSeason()) + "/stamina", 0);
    Put(Entry(Record().CurrentSeason()) + "/highest_damage", 7000);
    Frames(7 * 60);
    EXPECT_TRUE(WasTold("trial_of_god/trial_of_god_not_enough_ticket"));
    Do("expect not TrialOfGodSelectHeroScene\nexpect TimesRemain 0 visits left\nexpect HighestDamage Best: "
       "7K");
}

TEST_F(TrialLobby, TwoDevicesAtOneMomentSpendTwoAttacks) {
    const std::string attack = fmt::format("/prize-holders/{}/trial_of_gods {} attack ", Auth::GetUserId(),
                                           Record().CurrentSeason());
    OpenLineUp();
    // The other device holds attack 1, but the entry does not show it yet. This one must find the
    // number taken and claim 2, not share the first.
    Put(attack + "1", "another device");
    Do("tap StartButton\nuntil PrepareClock");
    EXPECT_EQ(Stored(attack + "2"), CloudClaim::NameOfDevice());
    EXPECT_EQ(Stored(Entry(Record().CurrentSeason()))["attacks"], 2);
}

TEST_F(TrialLobby, AnAttackThatArrivesWhenTheScreenIsGoneComesBack) {
    OpenLineUp();
    // The wait ends while the request is still on its way, so the answer finds no screen to start
    // a fight from.
    Do("set cloud slow 1\ntap StartButton\nwait 2.5");
    SSSceneManager::Instance().Screen("MainMenu");  // as when the game goes on with another copy
    Do("wait 2\nset cloud ok\nwait 1");
    const Json entry = Stored(Entry(Record().CurrentSeason()));
    // `attacks` counts what was taken and does not go down again, while `stamina` is what the
    // player has left. Giving an attack back raises only the second, to 3.
    EXPECT_EQ(entry["attacks"], 1);
    EXPECT_EQ(entry["stamina"], 3);
}

// Its answer may be lost, or the phone end the game while the fight still loads.
TEST_F(TrialLobby, AnAttackWithoutAFightIsStillHis) {
    const std::string entry = Entry(Record().CurrentSeason());
    // The callback does nothing with the answer, as if it had been lost: the attack is spent, but
    // no fight follows.
    TrialSeason::SpendAttack(0, {&world.Root(), "taken", [](ClaimHolder, int) {}});
    Frames(10);
    EXPECT_EQ(Stored(entry)["stamina"], 2);
    // The first visit gives the attack back. The second shows that it is not given back twice.
    for (int visit = 0; visit < 2; ++visit) {
        Leave();
        Enter();
        Do("expect TimesRemain 3 visits left");
        EXPECT_EQ(Stored(entry)["stamina"], 3);
    }
    OpenLineUp();
    Do("tap StartButton\nuntil PrepareClock\nwait 1");  // he still builds
    // While he builds there is nothing to pay, so leaving now must bring the attack back as well.
    EXPECT_TRUE(BattleMode::Current().ResultOfInterruption().is_null());
    SSSceneManager::Instance().Screen("WorldMap");
    Do("until WorldMap\nwait 2");
    Enter();
    Do("expect TimesRemain 3 visits left");
    BeginFight("StartButton");
    // Only the fight that was really begun counts, not the two attempts before it.
    EXPECT_EQ(Record().NumberFight(), 1);
    EXPECT_EQ(Stored(entry)["stamina"], 2);
}

// The game ended in the background, and he hears of it a week later. Then an older copy of his device does.
TEST_F(TrialLobby, AFightIsPaidOnceAndRankedInItsOwnSeasonOnly) {
    const int season = Record().CurrentSeason();
    BeginFight("StartButton");
    Do("wait 1");
    const BattleMode& mode = BattleMode::Current();
    // A snapshot of what the fight would pay if the game ended now. It is used twice below to show
    // that it pays once.
    const Json noted = mode.ResultOfInterruption();
    SSSceneManager::Instance().Screen("WorldMap");
    Do("until WorldMap\nwait 2\nlater 7 d\ntap TrialButton");
    CloseHall();
    Do("back\nwait 1");
    // Taken before the payment, so it stands for an older copy that knows nothing of it.
    const std::string earlier = Player().CopyForCloud();
    mode.PayAfterInterruption(noted, {});
    Do("until NotifyRequirePopupScene\nexpect NotifyRequirePopupScene/text " +
       LocalizeUtils::GetText("trial_of_god/cut_short") + " " +
       LocalizeUtils::GetText("trial_of_god/season_over") +
       "\nwait 0.5\nback\nuntil RewardTrialOfGodScene\nwait 1\ntap NextButton\nwait 1");
    const int coins = Player().MoneyData.ZirozoCoin();
    EXPECT_GT(coins, 0);
    // The fight belongs to the season before, so its damage must not appear in the new one.
    EXPECT_EQ(Record().BestScore(), 0);
    // The same notes again: no popup and no more coins.
    mode.PayAfterInterruption(noted, {});
    Do("wait 2\nexpect not NotifyRequirePopupScene");
    EXPECT_EQ(Player().MoneyData.ZirozoCoin(), coins);

    // Its damage may be told by an older game.
    EXPECT_EQ(CloudWorld::Settings()["attacksOfTrial"], TrialSeason::Config()->maxAttack);
    ASSERT_EQ(Record().CurrentSeason(), season + 1);
    // A score without an attack spent in this season must not create an entry in the ranking.
    Record().SaveBestScore(5000);
    TrialSeason::SaveToCloud();
    Frames(30);
    EXPECT_TRUE(Stored(Entry(season + 1)).is_null());

    // Goes back to the copy from before the payment. The coins must come out equal, neither lost
    // nor doubled.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(earlier));
    EXPECT_EQ(Player().MoneyData.ZirozoCoin(), coins) << "his chests come along, with the same in them";
}

TEST_F(TrialLobby, NoAttackIsSpentOnACloudThatFailsOrASeasonThatHasEnded) {
    Score(50);
    OpenLineUp();
    Do("set ads ask\ntap StartVideoButton\nwait 1\nset cloud slow");
    Frames(16 * 60);
    EXPECT_TRUE(WasTold("social/error"));
    // Still the one attack from Score: the error came before another was spent.
    EXPECT_EQ(Record().NumberFight(), 1);
    Do("set cloud ok\nuntil not NotifyPopupScene\nlater 7 d");
    // The season has changed while the line-up was open, so the start leads back to the lobby and
    // its reward, not into a fight.
    Do("tap StartButton");  // the video has been seen
    ExpectRewardOnce(0);
}

TEST_F(TrialLobby, ASlowCloudTakesNoTimeFromBuilding) {
    OpenLineUp();
    // The cloud turns slow only after the attack has been accepted, so that what follows tests the
    // building time alone.
    Do("tap StartButton\nuntil not TrialOfGodSelectHeroScene\nset cloud slow\nuntil PrepareClock");
    Frames(7 * 60);
    EXPECT_FALSE(WasTold("social/cloud_slow"));
}

TEST_F(TrialLobby, AnEmptyRankingSaysSo) {
    Put("/trial-of-god-ranking", {});
    Leave();
    Do("wait 30");
    Enter();
    // With no entries at all, the lists show a text of their own, and the player's row has no
    // place and a damage of 0.
    Do("expect top/nobody_yet\nexpect own_place/place N/A\ntap open_ranking\nwait 0.5");
    Do("expect TrialOfGodLeaderboard/nobody_yet\nexpect own_row/damage 0");
}

TEST_F(TrialLobby, OnlyAWatchedVideoOrAMembershipBuysTheLastAttacks) {
    // One attack is gone, so StartButton is no longer offered and the video is the way in.
    Record().AddNumberFight();
    OpenLineUp();
    Do("expect not StartButton\nset ads skip\ntap StartVideoButton\nwait 8\nexpect "
       "TrialOfGodSelectHeroScene");
    // A skipped video leaves the line-up open and spends nothing.
    EXPECT_EQ(Record().NumberFight(), 1);
    const auto* membership = BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BUNDLE>(0);
    Play::Set("store confirm");
    IAPManager::Instance().Buy(membership->productID, {});
    // No video is to be had now, so it is the membership that lets the same button start the
    // fight.
    Do("wait 1\nset ads none\ntap StartVideoButton\nuntil GodBar 90");
    EXPECT_EQ(Record().NumberFight(), 2);
}

TEST_F(TrialLobby, WhoHasNoNameChoosesOneOrLeaves) {
    Leave();
    Database().userRecord.userName.clear();
    // Going back from the question for a name also leaves the lobby. At the second visit the
    // proposed name is accepted as it stands.
    Do("tap TrialButton\nuntil TournamentSetNameScene\nwait 1\nback\nuntil not TrialOfGodMainScene\nwait 1");
    Do("tap TrialButton\nuntil TournamentSetNameScene\nwait 1\ntap TournamentSetNameScene/ok\nuntil "
       "GodName\nwait 1");
    EXPECT_TRUE(CanChallenge());
}

TEST_F(TrialLobby, NobodyFightsBetweenSeasonsOrAGodOfANewerVersion) {
    Leave();
    // The gods go from 0 to 4, so 5 is one that this game does not know. It asks for an update and
    // keeps the challenge closed.
    Put("/curr-session-trial-of-god/god-id", 5);
    Enter();
    EXPECT_TRUE(WasTold("social/require_update_client"));
    EXPECT_FALSE(CanChallenge());
    Leave();
    Put("/curr-session-trial-of-god/god-id", 2);
    // A minute past the end falls between two seasons, when the lobby can be visited but shows the
    // time until it opens.
    CloudWorld::Instance().SkipTime(
        std::chrono::seconds(TrialSeason::Ranking().currDataSeasonTrialOfGod.GetTimeRemain() + 60));
    Enter();
    EXPECT_FALSE(CanChallenge());
    EXPECT_TRUE(Play::ShownText(*World::Instance().Root().FindByName("SeasonTime")).starts_with("Opens in"));
}

}  // namespace trial_lobby
