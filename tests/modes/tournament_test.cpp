// The tournament as a player meets it, with the local server's seasons, and a cloud that fails.
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_controller.h"
#include "cloud/cloud_calls.h"
#include "cloud/cloud_test.h"
#include "cloud/cloud_values.h"
#include "data/names/pref_keys.h"
#include "engine/core/app.h"
#include "events/event_service.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "home/rating.h"
#include "modes/tournament/tournament_cloud.h"
#include "modes/tournament/tournament_scorer.h"
#include "modes/tournament/tournament_service.h"
#include "player/version_check.h"

namespace tournament {

// Plays the tournament through its windows against the test cloud: paying, fighting, sending
// results, collecting prizes, and crossing days and sessions. A test usually begins with Arrive
// and Visit. Score then fights a real battle, after which SeeResult and ComeBack lead to the
// lobby, while Fight sends a small result without a battle. Stored and Put work on the cloud,
// often in the role of his other device, whereas Database() and TournamentService hold what this
// device believes; a test that wants both to agree has to set both. Faults set with Play::Set last
// until they are set back.
struct Tournament : CloudTest {
    void TearDown() override {
        // Both values are global and would reach into the next test; Score sets the first one.
        App::player.clear();
        VersionCheck::Instance().GameVerifyResponseCode = VersionCheck::VerifyResponseCode::Normal;
        CloudTest::TearDown();
    }
    static std::string User() { return "/users/" + Auth::GetUserId(); }
    static int Rubies() { return static_cast<int>(Player().MoneyData.Ruby()); }
    Json Energy() { return Stored(User() + "/tournamentenergy"); }
    Json OwnEntry() {
        const Json entry = Stored(Database().PathInGroup());
        // An object in place of null lets the tests call value() on it, which throws for null.
        return entry.is_null() ? Json::object() : entry;  // he has no score yet
    }

    // The win on map 5 is what opens the door, and the two slots get heroes 0 and 2, which the
    // stored entry names later.
    void Arrive() {
        SignIn();
        Do("back\nwait 0.3\nwon 5");
        Player().EventData.NoteRated();
        Player().SettingData.SetSlotHeroId(GameMode::TOURNAMENT, SlotType::SLOT0, 0);
        Player().SettingData.SetSlotHeroId(GameMode::TOURNAMENT, SlotType::SLOT1, 2);
    }
    // The hall of fame greets him on some visits only, so it is closed if it is there and not
    // demanded.
    void Settle() {
        Do("until TournamentScene\nwait 2");
        if (SSSceneManager::Instance().IsSceneActive("HallOfFamePopup")) Do("back\nwait 0.5");
    }
    void Visit() {
        Do("tap BtnTournament");
        Settle();
    }
    void Leave() { Do("tap TournamentScene/back\nwait 1"); }
    void Start() {
        Do("until SelectHeroScene\nwait 0.3\ntap StartButton\nuntil GoldLabel\nuntil not dusk\nwait 3");
    }
    // He gives up with at least so many points.
    int Score(int points) {
        // This player of the program fights the battle, so that the score rises by itself.
        App::player = "sensible";
        Do("tap btnPlay");
        Start();
        Do(fmt::format("until ScoreLabel >= {} 200", points));
        GameController::Instance()->EndBattle(false);
        Frames(3);
        // The score may have passed the wanted points by the time the battle ends, so tests
        // compare with what is returned here.
        return static_cast<int>(TournamentScorer::Instance()->Score());
    }
    // A small result at once.
    void Fight() {
        TournamentModel result{.uid = Auth::GetUserId(), .wave = 1, .elo = 1};
        // Uses the group and session that this device has loaded, so a test has to visit the lobby
        // first.
        result.group = Database().userRecord.currGroup;
        result.session = Database().currDataSession.sessionId;
        TournamentCloud::Instance().SaveAndSendResult(result, {});
        Do("wait 1");
    }
    void SeeResult() {
        Do("until TournamentResultScene");
        Frames(200);
    }
    void ComeBack() {
        Do("until not NotifyPopupScene\ntap TournamentResultScene/NextButton");
        Settle();
    }
    // The rubies among the prizes; 0 when none wait. Their window has that title and that line below them.
    int Collect(const std::string& title = "", const std::string& line = "") {
        // RunText answers with the text of what failed and so does not end the test: anything but
        // an empty text means that there is no button to tap.
        if (!play.RunText("look", "expect TournamentScene/collect").empty()) return 0;
        const int before = Rubies();
        Do("tap TournamentScene/collect\nuntil RewardGiftPopupScene\nwait 1\nexpect "
           "RewardGiftPopupScene/title " +
           title + "\nexpect RewardGiftPopupScene/hint " + line + "\nback\nwait 1");
        return Rubies() - before;
    }
};

TEST(TournamentRules, PlacesHaveTheirTiers) {
    // Each case is place, total and expected row. Beyond the first ten places the cases go by the
    // share of the total: 20 of 2000 is one percent and gets row 2, while 11 of 1000 is more than
    // that and gets row 3.
    const std::array<int, 3> cases[] = {{1, 1000, 0},   {2, 1000, 1},   {10, 1000, 1},  {11, 1000, 3},
                                        {100, 1000, 3}, {101, 1000, 4}, {700, 1000, 6}, {701, 1000, 7},
                                        {20, 2000, 2},  {21, 2000, 3},  {11, 50, 5}};
    for (const auto& [place, total, tier] : cases)
        EXPECT_EQ(TournamentCloud::RowOfGrandPrize(place, total), tier) << place << " of " << total;
    EXPECT_EQ(TournamentPlayerData::GuessPlace(900, 900, 10), 15);
    EXPECT_EQ(TournamentPlayerData::GuessPlace(904, 900, 11), 12) << "halves go to the even neighbour";
    EXPECT_EQ(TournamentPlayerData::GuessPlace(0, 900, 10), 9999999999);
}

TEST_F(Tournament, TheDoorTellsWhatIsMissing) {
    Arrive();
    // The faults pile up, as none is taken away before the next. So each new notice also shows
    // which check comes first: the win on map 5, then the network, the server's data, the block
    // and last the version.
    auto refuses = [this](const std::string& words) {
        Do("tap BtnTournament\nwait 0.5\nexpect not TournamentScene\nexpect " + words + "\nwait 2.5");
    };
    auto notice = [](const char* key) { return "NotifyPopupScene " + LocalizeUtils::GetText(key); };
    TournamentConfig config = TournamentService::Instance().Config;
    config.valid_version = {9999};
    TournamentService::Instance().SetConfig(config);
    refuses(notice("social/notify_update_client"));
    Database().userRecord.block = true;
    refuses("NotifyRequirePopupScene\nback");
    EventService::Instance().SetData({});
    refuses(notice("social/server_maintain"));
    Play::Set("network off");
    refuses(notice("social/connect_internet"));
    Player().ProgressData.GetMap(5)->star = 0;
    refuses("NotifyPopupScene Win map 5 first.");
}

TEST_F(Tournament, NobodyGetsInWithoutAnAccountAndAName) {
    Open("WorldMap");
    Player().ProgressData.GetMap(5)->star = 1;
    Do("wait 1\ntap BtnTournament\nuntil RequirePopupLogin\nwait 0.5\nback\nuntil NotifyPopupScene\n"
       "expect NotifyPopupScene Sign in first.\nexpect not TournamentScene\nwait 3");
    Do("tap player\ntap sign_in\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil save\nwait "
       "0.2\nback\nwait 0.5");
    // An empty name in the cloud is what brings up the window for the name; going back from it
    // leaves the tournament, too.
    Put(User() + "/username", "");
    Do("tap BtnTournament\nuntil TournamentSetNameScene\nwait 0.5\nback\nuntil not TournamentScene\nwait 1");
    // The slow cloud keeps the lobby loading for a moment, so that the check right after the
    // window closes still finds the loading sign.
    Do("tap BtnTournament\nuntil TournamentSetNameScene\nwait 0.5\ntap name_field\ntype Ada\n"
       "set cloud slow 0.3\ntap TournamentSetNameScene/ok\nuntil not TournamentSetNameScene\nwait 0.1");
    EXPECT_TRUE(SSSceneManager::Instance().IsShowLoading()) << "he sees that the lobby is on its way";
    Do("until tries/amount = 5\nset cloud ok");
}

// The account's popup does that in the frame in which it opens.
TEST_F(Tournament, WhatHasNotChangedIsReadWithoutWritingThePlayer) {
    Arrive();
    Do("wait 1");
    Daily& day = Player().Daily;
    const std::string before = day.StoredText();
    // Changed in memory only. If LoadData saved the player, the new number would get into the
    // stored text and the comparison would fail.
    ++day.GiftCalendar.giftsTaken;  // whoever writes him writes this, too
    TournamentService::Instance().LoadData();
    Do("wait 1");
    EXPECT_EQ(day.StoredText(), before);
}

TEST_F(Tournament, ABattleCostsEnergyAndItsScoreStandsInTheGroup) {
    Arrive();
    Visit();
    std::vector<int> counted;
    // Notes the hero of each tournament event; the list has to equal the chosen heroes, so none
    // may be missing or counted twice.
    const Callback<int, QUEST_TYPE> count{nullptr, "count", [&](int hero, QUEST_TYPE type) {
                                              if (type == QUEST_TYPE::USE_HERO_TOURNAMENT)
                                                  counted.push_back(hero);
                                          }};
    EventManager::HeroEnteredBattle += count;
    const int rubies = Rubies();  // the battle's own may be paid within the frames after its end
    const int first = Score(500);
    // The event outlives this test and the callback refers to a local list, so it is taken off as
    // soon as the battle is over.
    EventManager::HeroEnteredBattle -= count;
    EXPECT_EQ(counted, ChosenBattle::selectedHeroes);
    EXPECT_EQ(ChosenBattle::selectedMapId, Database().currDataSession.currentMapID);
    EXPECT_EQ(ChosenBattle::powersAllowed, 3);
    const TournamentBattleResult battle = TournamentScorer::Instance()->GetResultEndGameData();
    Frames(5);
    // The result has to be kept on the device before SeeResult waits for its window, so that a
    // game that ends in between loses nothing.
    EXPECT_FALSE(TournamentService::Instance().Data.unsentResult.empty()) << "safe before the result shows";
    SeeResult();
    EXPECT_TRUE(WasTold("worldmap/update_score_complete"));
    // Compared with the rubies before the battle plus what the battle itself reports, since the
    // sum differs from run to run.
    EXPECT_EQ(Rubies(), rubies + battle.Gem);
    EXPECT_EQ(OwnEntry()["elo"], first);
    EXPECT_EQ(OwnEntry()["used-hero"], "0-0,2-0");
    EXPECT_GE(battle.wave, 2);
    EXPECT_GE(Player().LastingEvents.battlePassEventData.wave, battle.wave - 1) << "those he has got past";
    ComeBack();
    Do("expect tries/amount 4");

    // With wave 0 in the cloud the second battle is worse in score but better in wave. The score
    // has to stay at the first battle's and the wave has to rise to 1.
    Put(Database().PathInGroup() + "/wave", 0);
    Score(20);
    SeeResult();
    Do(fmt::format("expect TournamentResultScene/best {}", first));
    EXPECT_EQ(OwnEntry()["elo"], first) << "the best score and the best wave stay, each by itself";
    EXPECT_EQ(OwnEntry()["wave"], 1);
    // Two battles at one try each, out of five.
    EXPECT_EQ(Energy(), 3);
}

TEST_F(Tournament, AResultThatCannotBeSentWaitsForItsOwnSessionOnly) {
    Arrive();
    Visit();
    for (const std::string fault : {"network", "cloud"}) {
        // A first round finds no score and takes 0. The 20 points more make each new result better
        // than the stored one, which would otherwise stay and hide whether the result was sent.
        const Json before = OwnEntry().value("elo", 0);
        const int points = Score(before.get<int>() + 20);
        // The network is switched off and on, the cloud to refuse and ok.
        Play::Set(fault + (fault == "cloud" ? " refuse" : " off"));
        notices.clear();
        SeeResult();
        EXPECT_TRUE(WasTold("social/tournament_unsent"));
        Play::Set(fault + (fault == "cloud" ? " ok" : " on"));
        EXPECT_EQ(OwnEntry().value("elo", 0), before);
        // The fault is over before he goes back, and the kept result has to reach the group
        // without his doing anything more.
        ComeBack();
        EXPECT_EQ(OwnEntry()["elo"], points);
    }
    // The path is kept because PathInGroup follows the session, and the old entry has to be looked
    // at after the change.
    const std::string oldEntry = Database().PathInGroup();
    const Json kept = Stored(oldEntry + "/elo");
    Score(kept.get<int>() + 20);
    Do("later 7 d");
    TournamentBattleResult farRun;
    // A run with the wave that the rating looks for and a beaten best; even so, no rating window
    // may follow a result that came too late.
    farRun.wave = RatingService::TOURNAMENT_WAVE;
    farRun.hasBeatenBest = true;
    Player().EventData.InitRating();
    RatingService::Instance().Init();
    PostEvent(&Player(), EventID::TournamentResult, farRun);
    Play::Set("network off");
    SeeResult();
    Play::Set("network on");
    EXPECT_TRUE(WasTold("social/tournament_too_late"));
    Do("expect not RatingScene");
    ComeBack();
    EXPECT_EQ(Stored(oldEntry + "/elo"), kept);
    EXPECT_FALSE(OwnEntry().contains("elo"));
    EXPECT_EQ(Collect(), 50) << "the prize of the session that has ended";
}

// Another device of his is in the next session already, and he has asked what a replay costs.
TEST_F(Tournament, ABattleCountsOnlyInTheSessionInWhichItBegan) {
    Arrive();
    Visit();
    Score(20);
    Do("later 7 d");
    // Session and group are moved on while the battle runs. What this device has loaded then
    // matches the new session, so only what the battle keeps from its beginning can show that its
    // result is late.
    UserRecord& user = Database().userRecord;
    Database().GetCurrSession({nullptr, "replay", [](const CurrSessionModel& session) {
                                   PlayerCloud::Instance().currDataSession = session;
                               }});
    Frames(10);
    user.currSession = Database().currDataSession.sessionId;
    user.currGroup = Database().currDataSession.GroupOfTier(0);
    notices.clear();
    SeeResult();
    EXPECT_TRUE(WasTold("social/tournament_too_late"));
    EXPECT_FALSE(OwnEntry().contains("elo"));
}

TEST_F(Tournament, ASessionEndsAlsoWhereNobodyClosesIt) {
    // Moves the end of the running session in the cloud itself: a day in 2025 closes it, one in
    // 2030 opens it again.
    const auto endAt = [this](const char* time) {
        Put("/session-grands/curr-gs/end-session", time);
        Do("wait 1.5");
    };
    Arrive();
    Visit();
    Do("tap btnPlay\nuntil SelectHeroScene\nwait 0.3");
    endAt("01/01/2025 00:00:00");
    Do("tap StartButton");
    Frames(100);
    EXPECT_TRUE(WasTold("social/tournament_closed"));
    // The tap on the start button came too late, so no try may be gone.
    EXPECT_EQ(Energy(), 5);
    Do("wait 3\nback\nuntil not SelectHeroScene\nwait 1");
    // The step is meant to fail: in the closed session the button must not lead to the choice of
    // heroes within two seconds.
    EXPECT_NE(play.RunText("closed", "tap btnPlay\nuntil SelectHeroScene 2"), "");
    Do("expect begins_in");
    // Once the waiting time is past as well, there is nothing to count down to, and the lobby says
    // that it is coming soon.
    Put("/session-grands/curr-gs/time-wait", "01/02/2025 00:00:00");
    Leave();
    Visit();
    Do("expect not begins_in\nexpect soon Coming soon");

    endAt("01/01/2030 00:00:00");
    Leave();
    Visit();
    Score(20);
    // The battle was fought in an open session, which ends before its result has been sent.
    endAt("01/01/2025 00:00:00");
    notices.clear();
    SeeResult();
    EXPECT_TRUE(WasTold("social/tournament_too_late"));
}

TEST_F(Tournament, WhoComesLateHearsSoBeforeHePaysAndBeforeHeFightsOn) {
    Arrive();
    Visit();
    // The cast cuts to whole minutes, so he stands five to six minutes before the end. With 600.5
    // minutes left he goes 595 on and has 5.5.
    const auto left = Database().currDataSession.endSession - CloudCalls::TimeServer();
    Do(fmt::format("later {} m", std::chrono::duration_cast<std::chrono::minutes>(left).count() - 5));
    Settle();
    // Without a try in the cloud or on the device he has to pay, so the steps can show that the
    // warning comes before the question of the price.
    Put(User() + "/tournamentenergy", 0);
    Database().userRecord.tournamentEnergy = 0;
    Do("tap btnPlay\nuntil RequirePopupScene\nexpect not RequireChoicePopupScene\nwait 0.3\n"
       "tap RequirePopupScene/yes\nuntil RequireChoicePopupScene\nwait 0.5\ntap RequireChoicePopupScene/pay");
    Start();
    Do("tap PauseButton\nwait 0.3");
    EXPECT_FALSE(WasTold("social/tournament_too_late"));
    // Ten minutes are more than what was left, so the session ends while he pauses.
    Do("later 10 m");
    Frames(3);
    EXPECT_TRUE(WasTold("social/tournament_too_late"));

    // What he has fought for then is nothing to send.
    TournamentModel late;
    late.uid = Auth::GetUserId(), late.session = Database().currDataSession.sessionId;
    // Saving a result of a session that has ended must keep nothing, or it would wait to be sent
    // for good.
    TournamentCloud::SaveResult(late);
    EXPECT_FALSE(TournamentCloud::HasResultToSend());
}

TEST_F(Tournament, NoBattleBeginsUnpaidAndNoEnergyGoesWithoutOne) {
    Arrive();
    Visit();
    Do("tap btnPlay\nuntil SelectHeroScene\nwait 0.3\nexpect not goals_tab");
    // After the tap he must still be choosing heroes, and the notice has to be the one for this
    // reason; earlier notices are cleared so that they cannot pass for it.
    auto isRefused = [this](const char* key) {
        notices.clear();
        Do("tap StartButton");
        Frames(700);
        Do("expect SelectHeroScene");
        return WasTold(key);
    };
    for (const char* fault : {"cloud refuse", "cloud slow"}) {
        Play::Set(fault);
        EXPECT_TRUE(isRefused("social/error")) << fault;
    }
    // Every step is in time, and the whole is not.
    Play::Set("cloud slow 4");
    EXPECT_TRUE(isRefused("social/cloud_slow"));
    // Time for late answers to arrive and for a try taken meanwhile to come back, before all five
    // are expected again.
    Frames(2400);
    Play::Set("cloud ok");
    Frames(600);
    EXPECT_EQ(Energy(), 5);
    // Changed in the cloud only: the device still believes in its tries, and the payment itself
    // has to find out.
    Put(User() + "/tournamentenergy", 0);
    EXPECT_TRUE(isRefused("social/tournament_no_energy")) << "another device has spent it";
    Do("later 7 d\nwait 1");
    EXPECT_TRUE(isRefused("social/tournament_closed"));
    EXPECT_EQ(Energy(), 5) << "a new day";
}

TEST_F(Tournament, AReplayIsPaidLikeAnyBattle) {
    Arrive();
    // One try is for the battle and one for the first replay, so 2 falls to 0. The second replay
    // then costs a video and the third 10 rubies.
    Put(User() + "/tournamentenergy", 2);
    Visit();
    Do("tap btnPlay");
    Start();
    auto replay = [this] {
        Do("tap PauseButton\ntap PausePopupScene/replay\ntap RequirePopupScene/yes\nwait 1");
    };
    // Each call keeps the seed it has just seen, so it compares with the battle before and not
    // with the first one.
    auto hasBegunAnew = [this, seed = GameController::Instance()->seed]() mutable {
        Do("until GoldLabel\nuntil not dusk\nwait 3");
        return std::exchange(seed, GameController::Instance()->seed) != GameController::Instance()->seed;
    };
    replay();
    EXPECT_TRUE(hasBegunAnew());
    EXPECT_EQ(Energy(), 0);
    Play::Set("ads watch");
    replay();
    Do("tap RequireChoicePopupScene/watch\nwait 7");
    EXPECT_TRUE(hasBegunAnew());
    const int rubies = Rubies();
    replay();
    Do("until RequireChoicePopupScene\nexpect RequireChoicePopupScene/pay/label 10\n"
       "expect RequireChoicePopupScene/watch/label Watch\ntap RequireChoicePopupScene/pay");
    // The way over the rubies passes through the choice of heroes, so the start button has to be
    // pressed before a new seed can show.
    Start();
    EXPECT_TRUE(hasBegunAnew());
    EXPECT_EQ(Rubies(), rubies - 10);
    EXPECT_EQ(Energy(), 0);
}

TEST_F(Tournament, ANewDayBringsAllTriesBackToWhoIsThereAlready) {
    Arrive();
    Put(User() + "/tournamentenergy", 0);
    Visit();
    Do("later 24 h\nwait 3");
    EXPECT_EQ(Energy(), 5) << "in the lobby";
    Put(User() + "/tournamentenergy", 1);
    Do("tap btnPlay");
    Start();
    // The battle has used the only try. The new day brings five, of which the replay takes one
    // without any question of payment, so 4 are left.
    Do("later 24 h\nwait 1\ntap PausePopupScene/replay\ntap RequirePopupScene/yes\nwait 2\n"
       "until not dusk\nwait 3\nexpect not RequireChoicePopupScene");
    EXPECT_EQ(Energy(), 4) << "in a battle";
}

// The month after has the same days. A clock that is turned to and fro brings one of them again.
TEST_F(Tournament, EachDayHasItsOwnTries) {
    Arrive();
    Visit();
    TimeManager& clock = TimeManager::Instance();
    // All days are counted from this first moment, not from the clock as last set, so that day 0
    // is the same day each time.
    const DateTime first = clock.Now();
    // Day and tries expected there. Each visit takes one try: day 0 shows 5, then 4 and then 3,
    // although day 1 comes in between with a count of its own, 5 and then 4. Days 30 and 31 are
    // new and have all five.
    for (const auto& [day, left] : {std::pair{0, 5}, {1, 5}, {0, 4}, {1, 4}, {0, 3}, {30, 5}, {31, 5}}) {
        SCOPED_TRACE(day);
        Leave();
        clock.IsSyncedTimeWithServer = false;
        clock.Setup(first + std::chrono::days(day), true);
        Visit();
        EXPECT_EQ(Energy(), left);
        EXPECT_EQ(TournamentService::Instance().Energy(), left);
        Put(User() + "/tournamentenergy", left - 1);
    }
}

TEST_F(Tournament, WhoDoesNotPayForAReplayGoesOnWithHisBattle) {
    Arrive();
    Put(User() + "/tournamentenergy", 1);
    Visit();
    Do("tap btnPlay");
    Start();
    const uint32_t seed = GameController::Instance()->seed;
    // One way in which a replay comes to nothing: the tries he has, the fault set before he asks,
    // the steps that end the attempt, and the setting that takes the fault away.
    struct Refusal {
        int energy;
        const char *fault, *end, *steps;
    };
    // With no try left he declines, turns back at the heroes or skips the video. With one left the
    // window of payment is not needed, and the network or the cloud fails instead.
    const Refusal refusals[] = {
        {0, "network on", "network on", "until RequireChoicePopupScene\nwait 0.3\nback\nwait 1"},
        {0, "network on", "network on",
         "tap RequireChoicePopupScene/pay\nuntil SelectHeroScene\nwait 0.5\nback\nwait 1"},
        {0, "ads skip", "ads watch", "tap RequireChoicePopupScene/watch\nwait 9"},
        {1, "network off", "network on", "until NotifyPopupScene\nwait 3"},
        {1, "cloud slow", "cloud ok", "wait 12"},
    };
    for (const Refusal& refusal : refusals) {
        SCOPED_TRACE(refusal.steps);
        // Set anew in both places for each round, so that no round depends on what the one before
        // has left.
        Put(User() + "/tournamentenergy", refusal.energy);
        Database().userRecord.tournamentEnergy = refusal.energy;
        Play::Set(refusal.fault);
        Do("tap PauseButton\ntap PausePopupScene/replay\ntap RequirePopupScene/yes\nwait 1");
        Do(refusal.steps);
        Play::Set(refusal.end);
        // The lines below use the controller, so a battle that is gone has to end the test here.
        ASSERT_TRUE(GameController::Instance());
        // A new battle would have another seed; the same one shows that he is still in the old
        // battle.
        EXPECT_EQ(GameController::Instance()->seed, seed);
        const float before = GameController::Instance()->Time;
        Do("wait 1");
        EXPECT_EQ(GameController::Instance()->Time, before) << "it waits for him";
        Do("tap PausePopupScene/resume\nwait 1");
        // The time has to run again after the pause, which also leaves the battle ready for the
        // next round.
        EXPECT_GT(GameController::Instance()->Time, before);
    }

    Put(User() + "/tournamentenergy", 0);
    Database().userRecord.tournamentEnergy = 0;
    // One ruby less than the price of 10.
    Player().MoneyData.SetRuby(9);
    Do("tap PauseButton\ntap PausePopupScene/replay\ntap RequirePopupScene/yes\nwait 1\n"
       "tap RequireChoicePopupScene/pay\nuntil NotifyPopupScene\nwait 3");
    EXPECT_EQ(GameController::Instance()->seed, seed) << "he lacks the rubies, too";
}

TEST_F(Tournament, ABattleThatCannotLoadCostsNothing) {
    Arrive();
    Visit();
    // Puts an enemy that cannot be loaded into the counts once the map has been read, so the
    // loading fails after he has pressed the start button.
    const Action spoil{nullptr, "stranger", [] { GamePlay::BattleState::Instance().enemyCounts[777] = 1; }};
    EventManager::MapRead += spoil;
    Do("tap btnPlay\nuntil SelectHeroScene\nwait 0.3\ntap StartButton\nexpect error needs enemy 777\n"
       "until NotifyPopupScene\nexpect error needs enemy 777\nwait 4\nexpect WorldMap");
    // Left in place, it would spoil the maps of the tests that follow.
    EventManager::MapRead -= spoil;
    EXPECT_EQ(Energy(), 5);
}

TEST_F(Tournament, AVideoCountsOnceAlsoWhenTheCloudFailsAfterIt) {
    Arrive();
    Put(User() + "/tournamentenergy", 0);
    Visit();
    Play::Set("ads watch");
    // The video is watched while the cloud refuses, so the device has to show the new try and keep
    // it for later.
    Play::Set("cloud refuse");
    Do("tap btnPlay\ntap RequireChoicePopupScene/watch\nuntil SelectHeroScene\nwait 1\nback\nwait 1\n"
       "expect tries/amount 1");
    Play::Set("cloud ok");
    Put(User() + "/energy-videos", 1);  // by his other device
    // The try is sent now. The two visits that follow would show a second one if it were sent
    // again.
    TournamentService::Instance().LoadData();
    for (int visit = 0; visit < 2; ++visit) {
        Leave();
        Visit();
        Do("expect tries/amount 1");
        EXPECT_EQ(Energy(), 1);
    }
    // One video from each device: the count has to be added to the other's, not written over it.
    EXPECT_EQ(Stored(User() + "/energy-videos"), 2);
    // Three videos are the day's measure, whichever device they were watched on.
    Put(User() + "/energy-videos", 3);
    Leave();
    Visit();
    EXPECT_FALSE(Player().AdsData.CanWatchAds(AdsPlacementType::TOURNAMENT_ENERGY));
}

TEST_F(Tournament, EachTryIsPaidOnceAndFoughtOnce) {
    Arrive();
    Put(User() + "/tournamentenergy", 0);
    Visit();
    // The copy of the game is taken before he pays, for the check at the end.
    const std::string buy = "tap btnPlay\ntap RequireChoicePopupScene/pay\n",
                      earlier = Player().CopyForCloud();
    const int rubies = Rubies();
    Play::Set("cloud refuse");
    Do(buy +
       "until SelectHeroScene\nexpect not NotifyPopupScene\nwait 1\nback\nwait 1\nexpect tries/amount 1");
    EXPECT_EQ(Rubies(), rubies - 10);
    Play::Set("cloud ok");
    // It has arrived all the same, only the answer was lost, and his other device has used it.
    const auto& unanswered = TournamentService::Instance().Data.unansweredEnergy;
    // The next line reads the first entry, which an empty collection does not have.
    ASSERT_FALSE(unanswered.IsEmpty());
    // The note lists this payment after another one, and the energy stays at 0. So the device has
    // to find its own among several and must not send the try again.
    Put(User() + "/energy-note", "abc " + (*unanswered.begin()).first);
    Leave();
    Visit();
    EXPECT_EQ(Energy(), 0);
    // A video that is broken off brings no try.
    Play::Set("ads skip");
    Do("tap btnPlay\ntap RequireChoicePopupScene/watch\nwait 9\nexpect not SelectHeroScene");
    EXPECT_EQ(Energy(), 0);

    // With 9 rubies the purchase leads to the shop. The ruby granted there makes 10, and the price
    // takes them all, so 0 are left.
    Player().MoneyData.SetRuby(9);
    Do(buy +
       "wait 0.5\ntap RequirePopupScene/yes\nuntil ShopScene\nwait 1\ngrant Ruby 0 1\nback\n"
       "until RequireChoicePopupScene\nwait 0.5\ntap RequireChoicePopupScene/pay");
    Start();
    EXPECT_EQ(Rubies(), 0);
    EXPECT_EQ(ChosenBattle::selectedMode, GameMode::TOURNAMENT);

    // The older game knows neither payment, yet the two at 10 rubies each are taken from it when
    // it comes back.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(earlier));
    EXPECT_EQ(Rubies(), rubies - 20) << "his older game pays for both, too";
}

TEST_F(Tournament, WhatHePaidForIsHisWhenTheGameEndsBeforeTheCloudAnswers) {
    Arrive();
    Put(User() + "/tournamentenergy", 0);
    Visit();
    Play::Set("cloud slow 4");
    Do("tap btnPlay\ntap RequireChoicePopupScene/pay\nwait 1");
    // A second object reads what has been saved, as the next start would. The answer takes longer
    // than the second waited, so the try must have been saved before it.
    TournamentData atNextStart;
    atNextStart.LoadAndInsertData();
    EXPECT_EQ(atNextStart.unsentEnergy, 1);
}

TEST_F(Tournament, AVideoOfTheEveningBringsItsTryOnTheNextDayAndTakesNoneOfItsVideos) {
    Arrive();
    Put(User() + "/tournamentenergy", 0);
    Visit();
    Play::Set("ads watch");
    Play::Set("cloud refuse");
    Do("tap btnPlay\ntap RequireChoicePopupScene/watch\nuntil SelectHeroScene\nwait 1\nback\nwait 1");
    Play::Set("cloud ok");
    Leave();
    Do("later 1 d\nwait 1");
    Visit();
    // The five of the new day and the one from the evening's video. The count of videos starts at
    // 0, since that video belongs to the day before.
    EXPECT_EQ(Energy(), 6);
    EXPECT_EQ(Stored(User() + "/energy-videos"), 0);
}

// The other device has begun the next day.
TEST_F(Tournament, WhatEndsWithTheDayAddsNothingToTheNextOne) {
    Arrive();
    Visit();
    TournamentData& kept = TournamentService::Instance().Data;
    // Three ways to leave a change without an answer: a try returned, one paid for a battle, and
    // one from a video. The last two do by hand what the windows would do before it.
    const std::pair<const char*, Action> cases[] = {
        {"given back", {nullptr, "back", [] { TournamentService::Instance().GiveEnergyBack(); }}},
        {"paid, and the answer was lost",
         {nullptr, "pay",
          [] {
              ChosenBattle::selectedMapId = TournamentService::Instance().Config.GetMapId();
              TournamentService::Instance().PayForBattle({});
          }}},
        {"watched, and the answer was lost", {nullptr, "watch", [&kept] {
                                                  ++kept.unsentEnergy;
                                                  ++kept.unsentVideos;
                                                  TournamentCloud::Instance().SendEnergy({});
                                              }}}};
    for (const auto& [name, happens] : cases) {
        SCOPED_TRACE(name);
        Play::Set("cloud refuse");
        happens();
        Do("wait 3");
        ASSERT_FALSE(kept.unansweredEnergy.IsEmpty());
        Play::Set("cloud ok");
        // For a try given back the cloud knows nothing of the change. For the others the note says
        // that it arrived, and only the answer was lost.
        if (kept.givenBack == 0) Put(User() + "/energy-note", (*kept.unansweredEnergy.begin()).first);
        Leave();
        Do("later 1 d\nwait 1");
        // The other device has signed in today, with five tries and one video. What was left open
        // yesterday must change neither number.
        Put(User() + "/time-login", CloudValue::Stamp(CloudCalls::TimeServer()));
        Put(User() + "/tournamentenergy", 5);
        Put(User() + "/energy-videos", 1);
        // Two visits, so that a change that is merely put off until the second load shows as well.
        Visit();
        Leave();
        Visit();
        EXPECT_EQ(Energy(), 5);
        EXPECT_EQ(TournamentService::Instance().Energy(), 5);
        EXPECT_EQ(Stored(User() + "/energy-videos"), 1);
    }
}

TEST_F(Tournament, TwoDevicesAtOnceDoNotWriteOverOneAnother) {
    Arrive();
    Visit();
    // With answers that take a second, these moments let the other device write at different
    // points between this one's reading and writing.
    for (const char* moment : {"0.5", "1.2", "1.5", "1.8", "2.5"}) {
        SCOPED_TRACE(moment);
        Put(User() + "/tournamentenergy", 0);
        Play::Set("cloud slow 1");
        // One try from here and one from the other device have to make 2; a 1 would mean that one
        // has written over the other.
        TournamentService::Instance().GiveEnergyBack();
        Do("wait " + std::string(moment));
        Play::Set("cloud ok");
        // Reads and writes within one call on the server, past the slow answers, and leaves a note
        // of its own, as a device does with its changes.
        OnServer([user = User(), moment](CloudTree& file) {
            const int energy = file.Read({user + "/tournamentenergy"}).get<int>();
            file.Write(user + "/tournamentenergy", energy + 1);
            file.Write(user + "/energy-note", std::string("tablet:") + moment);
            return Json();
        });
        Do("wait 8");
        EXPECT_EQ(Energy(), 2);
        EXPECT_EQ(TournamentService::Instance().Energy(), 2);
    }
}

TEST_F(Tournament, WhoChoosesHisHeroesOverTheEndIsBackInTheLobbyWithAllHisTries) {
    Arrive();
    Visit();
    // The session ends while the choice of heroes is open. The start button then leads back to the
    // lobby, and the five tries show that nothing was paid.
    Do("tap btnPlay\nuntil SelectHeroScene\nwait 0.5\nlater 157 h\nwait 1\ntap StartButton\n"
       "until not SelectHeroScene\nexpect TournamentScene\nexpect tries/amount 5");
}

TEST_F(Tournament, EachSessionBringsItsPrizeOnce) {
    Do("later 157 h");
    Arrive();
    // One return to the game: how long after the last one, the rubies that wait then, and whether
    // he fights before he leaves, which earns a prize for a later row.
    struct Return {
        const char* after;
        int rubies;
        const char* why;
        bool fights = false;
    };
    // The times add up from row to row. A session and its pause make a week, 157 and 11 hours, so
    // 325 hours are a whole week and the next session up to its pause.
    const Return returns[] = {
        {"1 m", 0, "new, in the pause after the first session"},
        {"11 h", 0, "the second has begun", true},
        {"157 h", 50, "its pause"},
        {"1 m", 0, "again"},
        {"11 h", 0, "the third has begun", true},
        {"7 d", 50, "he has missed its pause", true},
        {"14 d", 0, "he has missed a whole session", true},
        {"325 h", 50, "he has missed the next one, and comes in its pause"},
        {"1 m", 0, "again"},
        {"7 d", 40, "he has missed the last one of the season, but has a place in that"},
        {"1 m", 0, "again"},
        {"11 h", 0, "he looks into the next one, and fights nobody"},
        {"157 h", 0, "its pause"},
    };
    for (const Return& next : returns) {
        Do(std::string("later ") + next.after + "\nwait 1");
        // The dot on the door has to be there exactly when rubies wait, before he has gone in.
        EXPECT_EQ(play.RunText("look", "expect BtnTournament/dot").empty(), next.rubies > 0) << next.why;
        Visit();
        EXPECT_EQ(Collect(), next.rubies) << next.why;
        // A second try at once must find nothing left.
        EXPECT_EQ(Collect(), 0) << next.why;
        // He fights after collecting, so the result belongs to the session he is in now and not to
        // the prize just paid.
        if (next.fights) Fight();
        Leave();
    }
}

TEST_F(Tournament, TheWinnerOfASeasonGetsItsFirstPrizeOnce) {
    // Three weeks on lies the last session of a season, so its end closes both the group and the
    // season.
    Do("later 21 d");
    Arrive();
    Visit();
    TournamentModel result{.uid = Auth::GetUserId(), .wave = 50, .elo = 999999};
    result.group = Database().userRecord.currGroup;
    result.session = Database().currDataSession.sessionId;
    TournamentCloud::Instance().SaveAndSendResult(result, {});
    Do("wait 1\nlater 157 h\nwait 3\nexpect rank_name Silver\nexpect begins_in");
    EXPECT_EQ(TournamentService::Instance().Data.rank_current, static_cast<int>(TierType::Silver));
    EXPECT_EQ(Collect("You rise to Silver!", "Place 1 in your group. The season is over, too: place 1."),
              60 + 300);
    Leave();
    // The door is tapped without Visit, because Settle would close the hall of fame before the
    // winner's name is read.
    Do("later 11 h\nwait 1\ntap BtnTournament\nuntil HallOfFamePopup\nwait 0.5\nexpect place_1/name " +
       Database().userRecord.userName + "\nback\nwait 0.5");
    EXPECT_EQ(Collect(), 0);
    Leave();
    Do("tap BtnTournament\nwait 2\nexpect not HallOfFamePopup\nlater 7 d");
    Settle();
    EXPECT_EQ(Collect(), 0) << "he has not fought in that session";
}

TEST_F(Tournament, NeitherALostWriteNorASecondDevicePaysTwice) {
    Arrive();
    Visit();
    Fight();
    Do("later 7 d");
    Settle();
    // Under either fault the tap brings only a notice. The prize has to stay there for the
    // collecting below.
    for (const auto& [fails, works] :
         {std::pair{"network off", "network on"}, {"cloud refuse", "cloud ok"}}) {
        Play::Set(fails);
        Do("tap TournamentScene/collect\nuntil NotifyPopupScene\nwait 3");
        Play::Set(works);
    }
    // The claims as they were before he collected. Putting them back makes a cloud that has missed
    // the collecting.
    const Json waiting = Stored(User() + "/claims");
    EXPECT_EQ(Collect(), 50);
    Leave();
    // The cloud has never heard that they are collected.
    for (const char* device : {"this one", "another"}) {
        SCOPED_TRACE(device);
        if (std::string(device) == "another") {
            // Another name for the device and no memory of what was collected, so this round has
            // to find out otherwise that the prize is paid.
            Preferences::Instance().SetText(PlayerPrefsConstants::PRIZE_DEVICE, device);
            Player().TournamentUserData.collectedClaim.clear();
        }
        const int rubies = Rubies();
        Put(User() + "/claims", waiting);
        // The claim is made past the lobby and its button, so the rubies are guarded by the claim
        // itself.
        TournamentCloud::Instance().ClaimReward({});
        Frames(20);
        EXPECT_EQ(Rubies(), rubies);
        Visit();
        EXPECT_EQ(Collect(), 0);
        EXPECT_EQ(Stored(User() + "/claims/gem"), 0);
        Leave();
    }
    Visit();
    Fight();

    Do("later 7 d");
    Settle();
    Leave();
    // Meanwhile, on another device.
    Put(User() + "/tournamentenergy", 1);
    // The other device has collected, so the gem and gold are gone from the cloud while this one
    // still has the old record.
    for (const char* prize : {"gem", "gold"}) Put(User() + "/claims/" + prize, 0);
    Database().UpdateUserData(Database().userRecord);
    Frames(10);
    // Sending the old record must not bring back the tries that the other device has used.
    EXPECT_EQ(Energy(), 1);
    Visit();
    EXPECT_EQ(Collect(), 0);
}

// A clock that ran ahead has ended the session before he was through with it.
TEST_F(Tournament, ASessionThatEndsAgainPaysWhatABetterPlaceHasMore) {
    Arrive();
    Visit();
    Fight();
    Do("later 7 d");
    Settle();
    Json better = Stored(User() + "/claims");
    EXPECT_EQ(Collect(), 50);
    // The session has paid 50 already. A claim of 70 for the same one is worth the 20 that are
    // missing, and the same claim again is worth nothing.
    better["gem"] = 70;
    Put(User() + "/claims", better);
    // Several visits come first, so that loading the lobby again and again cannot use up the
    // difference before he collects it.
    for (int visits = 0; visits < 3; ++visits) Leave(), Visit();
    EXPECT_EQ(Collect(), 20);
    Put(User() + "/claims", better);
    Leave();
    Visit();
    EXPECT_EQ(Collect(), 0);
}

TEST_F(Tournament, APrizeWaitsAlsoForWhoComesBackBetweenTwoSessions) {
    Arrive();
    Visit();
    Fight();
    Do("later 7 d");
    Settle();
    Leave();
    // Three weeks and 156.5 hours after the first prize was earned, which leads past whole
    // sessions into a pause, as the countdown below confirms.
    Do("later 660.5 h");  // the last evening of a week, in the next grand season
    Visit();
    Do("expect begins_in");
    EXPECT_EQ(Collect(), 50);
}

TEST_F(Tournament, ALobbyThatCannotReadClosesAndAMapThatIsNotHereIsNotPaidFor) {
    Arrive();
    Visit();
    Leave();
    // Compared again after the failed visit: a lobby that could not read the player must not write
    // him either.
    const Json record = Stored(User());
    Play::Set("cloud slow");
    // The lobby opens but gets no answer. It says so, refuses the battle, and closes by itself
    // with the notice of an error.
    Do("tap BtnTournament\nuntil TournamentScene\nuntil TournamentScene/not_reached 15\n"
       "expect not TournamentScene/no_place\nuntil not NotifyPopupScene\n"
       "tap btnPlay\nuntil NotifyPopupScene 1\nexpect NotifyPopupScene No answer from the server\n"
       "until not TournamentScene\nuntil NotifyPopupScene 1\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText("social/error") + "\nwait 25");
    Play::Set("cloud ok");
    EXPECT_EQ(Stored(User()), record);
    // A map that this game does not have. The refusal comes before the choice of heroes, and so
    // before anything is paid.
    Put(PlayerCloud::PathOfSession() + "/map-id", 7);
    Visit();
    Do("tap btnPlay\nuntil NotifyPopupScene\nexpect not SelectHeroScene\nexpect NotifyPopupScene " +
       LocalizeUtils::GetText("social/require_update_client"));
}

}  // namespace tournament
