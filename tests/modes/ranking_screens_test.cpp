// What the rankings' screens show, and what a season's end pays.
#include <fmt/format.h>

#include "cloud/cloud_test.h"
#include "cloud/rankings/season_rankings.h"
#include "cloud/rankings/tournament_rankings.h"
#include "data/records/gift_tables.h"
#include "engine/scene/scene_file.h"
#include "modes/shared/previous_season_reward.h"
#include "modes/shared/rank_brackets.h"
#include "modes/tournament/ranking_lists.h"
#include "modes/trial_of_gods/trial_leaderboard.h"
#include "platform/local/server/season_clock.h"

namespace {

// Signs in, closes the popup about the backup and reads the running seasons, so that Season() and
// the group path in Report are known before a test begins.
struct RankingScreensTest : CloudTest {
    void SetUp() override {
        CloudTest::SetUp();
        SignIn();
        Do("back\nuntil not BackupRestorePopupScene");
        ReadSeasons();
    }
    static ColosseumRankings& Colosseum() { return *Database().colosseumRankings; }
    static TrialRankings& Trial() { return *Database().trialRankings; }
    static int Season() { return Colosseum().currDataSeasonColosseum.seasonId; }
    // Call it again once the clock has passed into a new season, or Season() keeps the old one.
    // The first two readers keep their answers themselves; the session's has to be copied by hand,
    // and its group is that of tier 0. The frames let the answers arrive.
    void ReadSeasons() {
        Colosseum().GetInfoColosseum({});
        Trial().GetInfoTrialOfGod({});
        Database().GetCurrSession({nullptr, "test", [](const CurrSessionModel& session) {
                                       Database().currDataSession = session;
                                       Database().userRecord.currGroup = session.GroupOfTier(0);
                                       Database().userRecord.currGrand = session.grandSessionId;
                                   }});
        Frames(4);
    }
    // His own entries, as his game writes them.
    void Report(int stages, int seconds, double damage, int elo) {
        const std::string me = Auth::GetUserId();
        // One entry serves three lists: the colosseum ranks by stages and time, the trial by
        // damage and the tournament group by elo. It carries the fields of all three, so a test
        // passes 0 or 1 for what it does not look at.
        const Json entry = {{"uid", me},
                            {"username", "Ada"},
                            {"country", "SE"},
                            {"claimed", true},
                            {"season-id", Season()},
                            {"stage-clear", stages},
                            {"highest_damage", damage},
                            {"total-time-clear", seconds},
                            {"elo", elo}};
        CloudDatabase::Instance().Update(
            {{"colosseum-ranking/" + me, entry},
             {fmt::format("trial-of-god-ranking/{}/{}", Season(), me), entry},
             {"group-result/" + Database().userRecord.currGroup + "/" + me, entry}},
            {});
        Frames(4);
        // Without this the next screen could show the lists as they were read before the report.
        Colosseum().ForgetAll();
        Trial().ForgetAll();
    }
    void Show(const std::string& popup, Data data = {}) {
        SSSceneManager::Instance().PopUp(popup, std::move(data));
        Do("until " + popup + "\nwait 0.5");
    }
    void Close(const std::string& popup) { Do("back\nuntil not " + popup); }
    // A template on a canvas of its own, as a lobby holds it.
    template <class Widget>
    Widget& Embed(const char* name) {
        // The widget has to sit on the root of the template, as it is asked for on the new object
        // itself.
        SceneObject& stage = world.Create("stage");
        stage.Add<Canvas>().order = 1;
        return *FindTemplate(name)->Instantiate(stage).Get<Widget>();
    }
};

TEST_F(RankingScreensTest, TheColosseumShowsHisPlaceAndEveryBracket) {
    Do("later 1 d");  // all rivals have played by then
    ReadSeasons();    // with the new day his record was read again
    // 90061 seconds are 25 h, 1 min and 1 s, and the hours run on past 24: 25:01:01. One stage
    // puts him behind the first hundred, shown as 100+, and still earns a prize. With 81 stages he
    // is first.
    const struct {
        int stages, seconds;
        const char* sight;
    } cases[] = {
        {0, 0, "expect own_row/place N/A\nexpect not own_row/prize\nexpect own_row/flag"},
        {1, 90061, "expect own_row/place 100+\nexpect own_row/time 25:01:01\nexpect own_row/prize 30"},
        {81, 3725, "expect own_row/on_medal 1\nexpect own_row/time 1:02:05"},
    };
    for (const auto& c : cases) {
        // The first case reports nothing, so he has no entry at all.
        if (c.stages > 0) Report(c.stages, c.seconds, 1, 1);
        Show("ColosseumLeaderboard");
        Do(c.sight);
        Do("tap rewards_tab\nexpect places\nexpect not own_row");
        Close("ColosseumLeaderboard");
    }
    Play::Set("network off");
    // The lists already read would still fill the screen without the network, so they are dropped
    // first.
    Colosseum().ResetDataCache();
    Show("ColosseumLeaderboard");
    Do("expect not_reached\nexpect not own_row");

    const RankBrackets brackets = RankBrackets::Colosseum();
    // The argument is an index into the rows, not a place: row 3 covers places 4 to 10. Of takes a
    // place and finds the bracket around it, whose id is its first place, so 10 gives 4 and 11
    // gives 11. Place 0 has no bracket, but the screen shows the last row for it.
    EXPECT_EQ(brackets.NameOfBracket(3), "Place 4 - 10");
    EXPECT_EQ(brackets.NameOfBracket(std::ssize(brackets.rows) - 1), "Everyone who plays");
    EXPECT_EQ(brackets.Of(10)->id, 4);
    EXPECT_EQ(brackets.Of(11)->id, 11);
    EXPECT_FALSE(brackets.Of(0));
    EXPECT_EQ(brackets.ShownRowOfPlace(0), brackets.rows.back());
}

TEST_F(RankingScreensTest, TheTrialsFirstPlacesOpenItsWholeList) {
    auto& widget = Embed<TopRankingTrialOfGodController>("Trial/TopRanking");
    // Halves go to the even neighbour: 2.5 shows as 2 and 8000001.5 as 8,000,002. Without damage
    // nothing is reported, and the row says that he has no place.
    for (const auto& [damage, sight] :
         {std::pair{0.0, "expect own_row/place N/A\nexpect own_row/damage 0\nexpect own_row/no_place"},
          {2.5, "expect own_row/damage 2\nexpect own_row/prize\nexpect not own_row/no_place"},
          {8000001.5, "expect own_row/on_medal 1\nexpect own_row/damage 8,000,002"}}) {
        if (damage > 0) Report(0, 0, damage, 0);
        widget.ReadTrialRanking();
        // This click comes in the same frame as the reading, before an answer, and opens nothing.
        // The second one, after the wait, opens the list.
        widget.RankingClick();
        Do("wait 0.3\nexpect not TrialOfGodLeaderboard\nexpect third");
        widget.RankingClick();
        Do("until TrialOfGodLeaderboard\nwait 0.4\n" + std::string(sight));
        Close("TrialOfGodLeaderboard");
    }
}

TEST_F(RankingScreensTest, AnOpenRankingIsReadAnewWhenThePhoneHasSlept) {
    auto& widget = Embed<TopRankingTrialOfGodController>("Trial/TopRanking");
    const std::pair<const char*, std::function<void()>> pages[] = {
        {"ColosseumLeaderboard", [&] { Show("ColosseumLeaderboard"); }},
        {"TrialOfGodLeaderboard",
         [&] {
             widget.ReadTrialRanking();
             Frames(10);
             widget.RankingClick();
             Do("until TrialOfGodLeaderboard\nwait 0.5");
         }},
    };
    for (const auto& [page, open] : pages) {
        SCOPED_TRACE(page);
        // Puts him back to a modest place in each round, so that the medal can only come from the
        // update below.
        Report(1, 90061, 2.5, 1);
        open();
        Do("expect not own_row/on_medal 1");
        const std::string me = Auth::GetUserId();
        // Written straight to the database and not through Report, which would drop the lists read
        // so far and hide whether the open page reads anew by itself.
        CloudDatabase::Instance().Update(
            {{"colosseum-ranking/" + me + "/stage-clear", 81},
             {fmt::format("trial-of-god-ranking/{}/{}/highest_damage", Season(), me), 8e8}},
            {});
        Frames(4);
        // The network comes back later than he does.
        notices.clear();
        // While there is no network the page keeps the old rows and does not claim that nothing
        // was reached. Once it is back, the page has to read again without a tap and without a
        // notice.
        Do("set network off\nlater 10 m\nwait 1\nexpect not own_row/on_medal 1\nexpect own_row");
        Do(fmt::format("expect not {}/not_reached\nset network on", page));
        Frames(120);
        Do("expect own_row/on_medal 1");
        EXPECT_TRUE(notices.empty());
        Close(page);
    }
}

TEST_F(RankingScreensTest, NoListStandsEmptyWithoutAWord) {
    auto& trial = Embed<TopRankingTrialOfGodController>("Trial/TopRanking");
    auto& tournament = Embed<TournamentRankings>("TournamentRankings");
    const std::pair<const char*, std::function<void()>> lists[] = {
        {"ColosseumLeaderboard", [&] { Show("ColosseumLeaderboard"); }},
        {"TopRanking", [&] { trial.AwaitTrialRanking(); }},
        {"TournamentRankings", [&] { tournament.Load(); }},
    };
    Play::Set("cloud slow");
    for (const auto& [list, open] : lists) {
        SCOPED_TRACE(list);
        open();
        const std::string sign = std::string(list) + "/not_reached";
        // While the answer may still come, only the loading sign shows. The words in the empty
        // list come together with the notice, when the loading sign goes.
        Do("wait 1\nexpect not " + sign);
        EXPECT_TRUE(SSSceneManager::Instance().IsShowLoading());
        Do("until NotifyPopupScene 5\nexpect " + sign + "\nuntil not NotifyPopupScene");
        EXPECT_FALSE(SSSceneManager::Instance().IsShowLoading());
        // Only the first list is a popup that has to be closed; the others are embedded. The
        // comparison is of pointers, which holds because both sides are the same element of the
        // array.
        if (list == lists[0].first) Close(list);
    }
}

TEST_F(RankingScreensTest, AHostileRivalHarmsNobodysList) {
    Report(0, 0, 0, 1);
    const std::string group = "group-result/" + Database().userRecord.currGroup;
    // The highest scores put these entries at the top of the list, where their rows have to be
    // drawn. His own elo of 1 puts him far below them.
    Put(group + "/a", {{"uid", "a"},
                       {"elo", INT_MAX},
                       {"username", "<size=900>\n" + std::string(100000, 'W')},
                       {"country", "../UI/ruby"},
                       {"rank", -7},
                       {"used-hero", "999-0,1-77,2-0,3-0,4-0,5-0"}});
    Put(group + "/b", {{"uid", "b"}, {"elo", INT_MAX - 1}, {"username", "button/btnok"}, {"wave", "many"}});
    Put(group + "/c", {{"elo", INT_MAX - 2}, {"username", "no uid"}});
    Put(group + "/d", {{"uid", "d"}, {"elo", INT_MAX - 3}, {"username", "button/btnok"}});
    auto& rankings = Embed<TournamentRankings>("TournamentRankings");
    rankings.Load();
    Do("wait 0.3\nexpect own_row/name Ada");
    auto nameAt = [&](int row) {
        return Play::ShownText(
            rankings.Contents[0]->enhancedScroller().VisibleCell(row)->Get<RankRow>()->name->Object());
    };
    // The line break has become a space and the name is cut to 20 characters: 10 for the tag,
    // which is shown as plain text, the space and nine W.
    EXPECT_EQ(nameAt(0), "<size=900> WWWWWWWWW");
    EXPECT_EQ(nameAt(1), "button/btnok");
    // Two of the stored entries do not count towards his place. Entries b and d share a name, so
    // row 1 reads the same whichever of them stands there.
    Do("expect own_row/place " + std::to_string(Stored(group).size() - 2));
    Do("tap session_tab\nwait 0.3\nexpect own_row/place N/A\nexpect own_row/score 1");
    Do("tap all_time_tab\nwait 0.3\nexpect own_row/sum 1\nexpect not own_row/score");
}

TEST(RankingPlacesTest, APlaceOutsideTheListIsGuessedFromTheScore) {
    // A score of 1000 beats all the rows, yet he is not among them, so the place is the one just
    // behind the hundred: 101. A score of 0 gives -1, no place.
    const std::vector<TournamentItem> rows(100, {.score = 500});
    for (const auto& [elo, place] : {std::pair{1000, 101}, {5, 1500}, {0, -1}})
        EXPECT_EQ(TournamentContentUI::GuessPlaceAmong(rows, elo), place);
}

TEST_F(RankingScreensTest, ASeasonIsPaidOnceAndItsHallShowsTheBest) {
    const int season = Season();
    const std::string me = Auth::GetUserId();
    // Gives his records something of this season to lose, so that the checks for 0 stages and the
    // next season below mean something.
    Player().ColosseumUserData.BeginSeasonAnew(season);
    Player().ColosseumUserData.SaveBestTime(0, 10);
    Player().TrialOfGodsUserData.BeginSeasonAnew(season, 0);
    // First in all three rankings, so each prize is that of place 1.
    Report(81, 3725, 8e8, 80'000'000);
    Do("later 7 d");
    ReadSeasons();
    const std::string trialPath = fmt::format("trial-of-god-ranking/{}/{}", season, me);
    // Both entries are read once, before any payment, and each is shown twice below. The second
    // showing brings the same old copy, so being paid once cannot rest on a mark in what the popup
    // is given.
    ColosseumUserDataRDB cleared;
    cleared.Read(Stored("colosseum-ranking/" + me));
    TrialOfGodUserDataRDB struck;
    struck.Read(Stored(trialPath));
    auto rubiesOf = [](const RankBrackets& brackets) {
        for (const BaseItem& item : brackets.Of(1)->ItemsData)
            if (item.type == ItemType::Ruby) return item.quantity;
        return -1;
    };
    // Worked out before the popups open, from the rubies he has and those of place 1 in both
    // rankings.
    const double expected = Player().MoneyData.Ruby() + rubiesOf(RankBrackets::Colosseum()) +
                            rubiesOf(RankBrackets::TrialOfGods());
    for (const Data& entry : {Data(cleared), Data(struck), Data(cleared), Data(struck)}) {
        Show("PreviousSeasonReward", entry);
        Close("PreviousSeasonReward");
    }
    EXPECT_EQ(Player().MoneyData.Ruby(), expected);
    EXPECT_EQ(Player().ColosseumUserData.GetTotalStageClear(), 0);
    EXPECT_EQ(Player().TrialOfGodsUserData.CurrentSeason(), season + 1);
    EXPECT_EQ(Player().TrialOfGodsUserData.PlacePrev(), 1);
    EXPECT_EQ(Stored(trialPath + "/claimed"), true);
    // Read again from the server: the entry is now marked as claimed, the place has moved to
    // placePrev, and the stages start from 0.
    cleared.Read(Stored("colosseum-ranking/" + me));
    EXPECT_TRUE(cleared.isClaimed);
    EXPECT_EQ(cleared.place, 0);
    EXPECT_EQ(cleared.placePrev, 1);
    EXPECT_EQ(cleared.stageClear, 0);
    // The chests among the prizes are opened into what they hold, so no gold chest may be left in
    // the list.
    for (const GiftItem& gift : SeasonPrize::OpenChests(RankBrackets::TrialOfGods().Of(1)->GetGifts(), ""))
        EXPECT_NE(gift.type, ItemType::GoldChest);

    // Takes any type, as the three rankings hand over their best in types of their own.
    auto open = [](const auto& best) { SSSceneManager::Instance().PopUp("HallOfFamePopup", best); };
    auto see = [&](const std::string& sight) {
        Do("until HallOfFamePopup\nwait 0.4\nexpect place_1/name Ada\nexpect place_10\n" + sight);
        Close("HallOfFamePopup");
    };
    Colosseum().ReadBestOfLastSeason({nullptr, "test", open});
    // Each hall shows only the measure of its ranking: stages and time, then damage, then score.
    see("expect place_1/wave 81\nexpect place_1/score 1:02:05\nexpect not place_1/damage");
    Trial().ReadBestOfLastSeason({nullptr, "test", open});
    see("expect place_1/damage\nexpect not place_1/score");
    Database().sessionRankings->ReadBestOfLastSession({nullptr, "test", open});
    see("expect place_1/score 80,000,000");

    // A place that no bracket pays.
    Do("later 7 d");
    ReadSeasons();
    // With the mark taken off, it cannot be what holds the payment back; no rubies may come, and
    // yet the player's record moves on to the next season.
    cleared.isClaimed = false;
    const double rubies = Player().MoneyData.Ruby();  // with what an event that has ended meanwhile has paid
    Show("PreviousSeasonReward", cleared);
    EXPECT_EQ(Player().MoneyData.Ruby(), rubies);
    EXPECT_EQ(Player().ColosseumUserData.CurrentSeason(), season + 2);
}

struct LongRankingScreensTest : RankingScreensTest {
    // Goes on rising through all the rounds, so that each report brings a new elo and not a
    // repeated one.
    int score = 0;
};

TEST_F(LongRankingScreensTest, AHundredThousandEntriesCostWhatAHundredDo) {
    auto& rankings = Embed<TournamentRankings>("TournamentRankings");
    auto& widget = Embed<TopRankingTrialOfGodController>("Trial/TopRanking");
    widget.Object().SetActive(false);
    const std::string scroll =
        "wait 0.4\ndrag 640 500 640 150\nwait 1\ndrag 640 500 640 150\nwait 1\nexpect own_row";
    // The order matters: the reports in "results" drop the colosseum's and the trial's lists, so
    // the next two visits have to read them again. The session's list is not dropped there, so its
    // visit does it itself.
    const std::pair<const char*, std::function<void()>> visits[] = {
        {"results",
         [&] {
             for (int i = 1; i <= 20; ++i) Report(1, 5000, 1, ++score);
         }},
        {"colosseum", [&] { Show("ColosseumLeaderboard"), Do(scroll), Close("ColosseumLeaderboard"); }},
        {"trial",
         [&] {
             widget.ReadTrialRanking(), Frames(8), widget.RankingClick(), Do(scroll),
                 Close("TrialOfGodLeaderboard");
         }},
        {"session",
         [&] {
             Database().sessionRankings->ForgetAll(), rankings.Load(),
                 Do("wait 0.2\ntap session_tab\n" + scroll);
         }},
    };
    auto measure = [&] {
        std::vector<double> costs;
        for (const auto& [name, visit] : visits) {
            // clock() counts processor time, so the figures are about the work done and not about
            // waiting.
            const std::clock_t start = std::clock();
            visit();
            costs.push_back(1000.0 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC);
        }
        return costs;
    };
    measure();  // the screens are loaded
    const std::vector<double> few = measure();
    // The season is read here, before the work is handed to the server, and goes along as a copy.
    OnServer([season = Season()](CloudTree& file) {
        for (int i = 0; i < 100'000; ++i) {
            const std::string uid = fmt::format("p{}", i);
            const Json entry = {{"uid", uid},
                                {"season-id", season},
                                {"stage-clear", 1 + i % 80},
                                {"total-time-clear", 9 + i},
                                {"highest_damage", 2 + i},
                                {"elo", 100 + i}};
            const std::vector<std::string> ranked = {"colosseum-ranking/" + uid};
            // The colosseum entry is written through the season clock, which is given its path and
            // the write itself; the entries for the trial and the session are plain writes.
            SeasonClock::ApplyUpdate(file, uid, ranked, SeasonTime{season, 0}.Time(),
                                     [&] { file.Write(ranked[0], entry); });
            file.Write(fmt::format("trial-of-god-ranking/{}/{}", season, uid), entry);
            file.Write(fmt::format("session-result/s{}/{}", season, uid), entry);
        }
        return Json();
    });
    const std::vector<double> many = measure();
    for (size_t i = 0; i < few.size(); ++i) {
        std::printf("%s: %.0f ms with the rivals alone, %.0f ms among 100,000\n", visits[i].first, few[i],
                    many[i]);
        // Twice the cost is allowed, and 10 ms on top so that very short visits do not fail by
        // chance: 3 ms may become almost 16, and 100 ms almost 210.
        EXPECT_LT(many[i], 2 * few[i] + 10) << visits[i].first;
    }
}

}  // namespace
