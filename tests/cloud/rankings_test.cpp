// The rankings as the modes read and write them, with other players who write anything.
#include <fmt/format.h>

#include "cloud/cloud_test.h"
#include "cloud/rankings/season_rankings.h"
#include "cloud/rankings/tournament_rankings.h"

namespace {

// Requests answer through callbacks while frames run, so each helper here sends its request, runs
// a fixed number of frames and then hands back what was heard. An answer that takes longer counts
// as no answer.
struct RankingsTest : CloudTest {
    // Signing in comes after the base set-up and before the test bodies, which use
    // Auth::GetUserId() as the uid of the results they push.
    void SetUp() override {
        CloudTest::SetUp();
        SignIn();
    }
    static ColosseumRankings& Colosseum() { return *Database().colosseumRankings; }
    static TrialRankings& Trial() { return *Database().trialRankings; }

    // What a request answers; none when it does not.
    template <class Answer, class Reader, class Owner>
    std::optional<std::decay_t<Answer>> Ask(Reader& reader, void (Owner::*request)(Callback<Answer>)) {
        // The outer optional tells whether an answer came at all. A request that answers false
        // gives an optional holding false, so `Ask(...)` and `*Ask(...)` test different things.
        std::optional<std::decay_t<Answer>> heard;
        (reader.*request)({nullptr, "test", [&](Answer answer) { heard = answer; }});
        Frames(4);
        return heard;
    }
    template <class Reader>
    std::string Names(Reader& reader) {
        // value() throws when no answer came, so a silent request fails the test and is not taken
        // for an empty list.
        const auto list = Ask(reader, &Reader::GetTop).value();
        std::string names;
        // The uids are joined without a separator. With uids of one letter, "caabd" shows order,
        // repeats and gaps at once.
        for (const auto& entry : list) names += entry.uid;
        return names;
    }
    // A failed ASSERT leaves this helper but not the test that called it. The tests call it first,
    // because they take the season's id from the data it has read.
    void ReadSeasons() {
        ASSERT_TRUE(*Ask(Colosseum(), &ColosseumRankings::GetInfoColosseum));
        ASSERT_TRUE(*Ask(Trial(), &TrialRankings::GetInfoTrialOfGod));
    }
    // Both modes' results, and how each push has ended.
    std::vector<ResultPush> Push(int season, int stages, float damage, int stamina) {
        ColosseumUserDataRDB cleared;
        TrialOfGodUserDataRDB struck;
        // Both results bear the same player and season, so one call tries both modes under the
        // same conditions.
        cleared.uid = struck.uid = Auth::GetUserId();
        cleared.seasonId = struck.seasonId = season;
        cleared.stageClear = stages;
        cleared.totalTimeClear = stages * 10;
        struck.highestDamage = damage;
        struck.stamina = stamina;
        // Both pushes report into this one list, in whatever order they end. Comparing it with two
        // equal outcomes also proves that both have ended, since a silent push would leave it
        // shorter.
        std::vector<ResultPush> outcomes;
        const Callback<ResultPush> hear{nullptr, "test",
                                        [&](ResultPush outcome) { outcomes.push_back(outcome); }};
        Colosseum().AddResultColosseumRDB(cleared, hear);
        Trial().AddResultTrialOfGodRDB(struck, hear);
        Frames(16);
        return outcomes;
    }
};

TEST_F(RankingsTest, TournamentListsAreOrderedKeptAndSurviveBrokenEntries) {
    // Entries 1 to 5 can be listed, with "a" standing there twice and "d" lacking its wave. Entry
    // 6 has no uid, 7 has text for its wave, 8 names the same hero twice and 9 is no object. None
    // of these four may appear or spoil the rest.
    const Json entries = Json::parse(R"({
        "1": {"uid": "a", "elo": 50, "wave": 2, "rank": 1}, "2": {"uid": "b", "elo": 70, "wave": 2, "rank": 0},
        "3": {"uid": "c", "elo": 40, "wave": 3, "rank": 1}, "4": {"uid": "a", "elo": 45, "wave": 2, "rank": 1},
        "5": {"uid": "d", "elo": -1}, "6": {"username": "only a name"}, "7": {"uid": "e", "elo": 9, "wave": "x"},
        "8": {"uid": "f", "elo": 9, "used-hero": "1-0,1-0"}, "9": 12})");
    // These ids choose the trees ending in x, which the loop below fills with the same entries.
    // Differences between the three lists therefore come from the rankings and not from the data.
    Database().currDataSession.sessionId = Database().currDataSession.grandSessionId = "x";
    Database().userRecord.currGroup = "x";
    Names(*Database().allGrandRankings);
    for (const char* tree : {"group-result/x", "session-result/x", "grand-result/x"}) Put(tree, entries);
    // The group list shows "a" once, the other two show both entries. The grand list falls by elo:
    // 70, 50, 45, 40, -1. In the session list c with elo 40 and wave 3 stands before a with elo 50
    // and wave 2, so elo does not decide first there.
    EXPECT_EQ(Names(*Database().groupRankings), "abcd");
    EXPECT_EQ(Names(*Database().sessionRankings), "caabd");
    EXPECT_EQ(Names(*Database().grandRankings), "baacd");

    GroupRankings& group = *Database().groupRankings;
    // The tree is emptied under a list that has already been read. The next read still gives
    // "abcd", and the one after the clock has moved on by a minute shows the empty tree.
    Put("group-result/x", {});
    Put("group-result/y/1", entries["2"]);
    EXPECT_EQ(Names(group), "abcd") << "kept";
    Do("later 1 m");
    EXPECT_EQ(Names(group), "") << "the phone has slept since";
    Database().userRecord.currGroup = "y";
    // No frame runs between the two requests, so the first is still waiting when Names asks again.
    // The later request takes its place: it hears "b", and the first callback stays unheard.
    bool hasFirstHeard = false;
    group.GetTop({nullptr, "first", [&](auto&) { hasFirstHeard = true; }});
    EXPECT_EQ(Names(group), "b");
    EXPECT_FALSE(hasFirstHeard);

    Put("top-master-prev", {});
    // There is no dereference here: with the tree emptied, the request is expected not to answer
    // at all.
    EXPECT_FALSE(Ask(*Database().sessionRankings, &SessionRankings::ReadBestOfLastSession));
    // Having no entry and failing to read are told apart. Group y holds b alone, so the entry is
    // missing while isFailed stays false; with the network off the same request sets isFailed.
    const auto missing = *Ask(group, &GroupRankings::FetchOwnEntry);
    EXPECT_FALSE(missing.entry);
    EXPECT_FALSE(missing.isFailed);
    Play::Set("network off");
    // "b" was read a moment ago and could still be answered from what is kept. Dropping it sends
    // the next reads to the network, where they fail.
    group.ResetDataCache();
    EXPECT_TRUE(Ask(group, &GroupRankings::FetchOwnEntry)->isFailed);
    EXPECT_TRUE(Names(group).empty());
    EXPECT_TRUE(group.HasTopFailed());
    Play::Set("network on");
    EXPECT_EQ(Names(group), "b") << "a failure is not kept";
}

TEST_F(RankingsTest, AResultCountsOnlyInItsSeasonAndNeverLowersTheBest) {
    using enum ResultPush;
    ReadSeasons();
    const int season = Colosseum().currDataSeasonColosseum.seasonId;
    // The leader has to start below 200 stages, or the 200 read back later would not prove that
    // the pushed result took the first place.
    EXPECT_LT(Ask(Colosseum(), &ColosseumRankings::GetTop)->at(0).stageClear, 200);
    EXPECT_EQ(Push(season, 200, 9e8f, 1), std::vector(2, Done));
    // A poorer result also ends as Done, but changes nothing. The stamina read back is 1 and not
    // the 4 sent here, so it stays with the damage of 9e8 it was reached with.
    EXPECT_EQ(Push(season, 3, 5, 4), std::vector(2, Done));
    EXPECT_EQ(Ask(Colosseum(), &ColosseumRankings::GetTop)->at(0).stageClear, 200);
    const TrialOfGodUserDataRDB best = Ask(Trial(), &TrialRankings::GetTop)->at(0);
    EXPECT_EQ(best.highestDamage, 9e8f);
    EXPECT_EQ(best.stamina, 1);

    // 201 stages and 1e9 damage would beat the standing results, so Failed cannot come from their
    // being too poor. Neither fault is lifted inside the loop, and both still hold when the season
    // is read below.
    for (const char* fault : {"cloud refuse", "network off"}) {
        Play::Set(fault);
        EXPECT_EQ(Push(season, 201, 1e9f, 0), std::vector(2, Failed));
    }
    EXPECT_FALSE(*Ask(Colosseum(), &ColosseumRankings::GetInfoColosseum));
    // A failed read leaves the season read before it in place.
    EXPECT_EQ(Colosseum().currDataSeasonColosseum.seasonId, season);
    Do("set cloud ok\nlater 7 d");
    // SeasonOver is expected with the network off as well, so a push must be able to tell the end
    // of the season without an answer from the cloud.
    for (const char* line : {"network off", "network on"}) {
        Play::Set(line);
        EXPECT_EQ(Push(season, 201, 1e9f, 0), std::vector(2, SeasonOver)) << line;
    }

    EXPECT_FALSE(Ask(Trial(), &TrialRankings::FetchOwnEntry)->entry);
    // After the seven days the player has no entry in the new season, and the result of the old
    // one is found as the entry before. Its reward is due for that season's id and not for the
    // next.
    TrialOfGodUserDataRDB before = Ask(Trial(), &TrialRankings::FetchEntryBefore)->entry.value();
    EXPECT_EQ(before.place, 1);
    EXPECT_TRUE(before.IsRewardDue(season));
    EXPECT_FALSE(before.IsRewardDue(season + 1));
    // The claim is written with an empty callback, so nothing here waits for it. The read that
    // follows must see it all the same: for the same season the reward is no longer due.
    before.isClaimed = true;
    Trial().WritePrizeClaimed(before, {});
    EXPECT_FALSE(Ask(Trial(), &TrialRankings::FetchEntryBefore)->entry->IsRewardDue(season));
    EXPECT_EQ(Ask(Colosseum(), &ColosseumRankings::ReadBestOfLastSeason)->at(0).uid, Auth::GetUserId());
    // Places count from 1, so index 9 holds place 10. at() throws if the list has fewer than ten
    // entries.
    EXPECT_EQ(Ask(Trial(), &TrialRankings::ReadBestOfLastSeason)->at(9).place, 10);
}

TEST_F(RankingsTest, AResultThatDidNotArriveGoesOutWithTheNetworkWhateverHePlaysThen) {
    ReadSeasons();
    const int season = Colosseum().currDataSeasonColosseum.seasonId;
    // This copy of the player is taken before the fights and put back after them. The unsent
    // results have to outlive that, so they cannot rest on the player's record alone.
    const std::string earlier = Player().CopyForCloud();
    Play::Set("network off");
    Push(season, 200, 9e8f, 1);
    // The poorer second result must not push out the better one that is still waiting: 200 stages
    // and 9e8 damage are what arrives.
    Push(season, 3, 5, 1);
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(earlier));
    // Nothing is pushed after this. The waiting results have to go out by themselves once the
    // network is back.
    Do("set network on\nwait 3");
    EXPECT_EQ(Ask(Colosseum(), &ColosseumRankings::GetTop)->at(0).stageClear, 200);
    EXPECT_EQ(Ask(Trial(), &TrialRankings::GetTop)->at(0).highestDamage, 9e8f);
    EXPECT_FALSE(Colosseum().HasSavedResult() || Trial().HasSavedResult());
}

TEST_F(RankingsTest, ResultsOfTwoAccountsWaitOnOneDevice) {
    ReadSeasons();
    const int season = Colosseum().currDataSeasonColosseum.seasonId;
    const std::string ada = Auth::GetUserId();
    // This is a reference into the device's state, so assigning to it switches the account. The
    // copy in `name` is what switches back.
    Json& account = CloudWorld::Instance().DeviceState()["account"]["name"];
    const Json name = account;
    Play::Set("network off");
    // An earlier version kept the result of whoever had fought last.
    Preferences::Instance().SetText(
        "unsent_result/curr-session-colosseum",
        fmt::format(R"({{"uid": "{}", "season-id": {}, "stage-clear": 200, "total-time-clear": 9}})", ada,
                    season));
    // The stored text holds 200 stages and this push brings 3. The 200 read at the end shows that
    // the older form is still understood and that the better result wins.
    Push(season, 3, 9e8f, 1);
    account = "Bea";
    // Ada's results are waiting on the device at this point, yet Bea must not be told of them as
    // her own.
    EXPECT_FALSE(Colosseum().HasSavedResult() || Trial().HasSavedResult());
    Push(season, 150, 8e8f, 1);
    account = name;
    Do("set network on\nwait 3");
    EXPECT_EQ(Ask(Colosseum(), &ColosseumRankings::GetTop)->at(0).stageClear, 200);
    EXPECT_EQ(Ask(Trial(), &TrialRankings::GetTop)->at(0).highestDamage, 9e8f);
    EXPECT_FALSE(Colosseum().HasSavedResult() || Trial().HasSavedResult());
    // Sending Ada's results must leave Bea's alone, and hers are still waiting when the account is
    // hers again.
    account = "Bea";
    EXPECT_TRUE(Colosseum().HasSavedResult() && Trial().HasSavedResult());
}

TEST_F(RankingsTest, AResultBearsTheNameThatAnotherDeviceHasGivenHim) {
    ReadSeasons();
    // The name is changed in the cloud and not on this device. Push sets no userName, so the lists
    // can show "Ada II" only if the name is fetched on the way.
    Put("/users/" + Auth::GetUserId() + "/username", "Ada II");
    Push(Colosseum().currDataSeasonColosseum.seasonId, 200, 9e8f, 1);
    EXPECT_EQ(Ask(Colosseum(), &ColosseumRankings::GetTop)->at(0).userName, "Ada II");
    EXPECT_EQ(Ask(Trial(), &TrialRankings::GetTop)->at(0).userName, "Ada II");
}

TEST_F(RankingsTest, WhoListensHearsASeasonEndThoughNobodyWrites) {
    std::vector<Json> heard;
    CloudDatabase::Instance().Listen(
        {"curr-session-colosseum/live-session"},
        {nullptr, "test", [&](auto, const Json& isLive) { heard.push_back(isLive); }});
    // The clock moves on by 155, 156 and 158 hours in all, with a short wait each time for the
    // listener. Four waits bring three values: live, ended, live again. A state that has not
    // changed is not told again.
    Do("wait 0.1\nlater 155 h\nwait 0.1\nlater 1 h\nwait 0.1\nlater 2 h\nwait 0.1");
    EXPECT_EQ(heard, (std::vector<Json>{true, false, true}));
}

TEST_F(RankingsTest, SeasonListsHoldTheBestOfTheirSeason) {
    ReadSeasons();
    const int season = Colosseum().currDataSeasonColosseum.seasonId;
    Json entries;
    // i / 2 gives two neighbours the same stages, and 900 - i makes the higher one faster. p227
    // and p226 both have 113 stages, with times 673 and 674, so p227 leads.
    for (int i = 0; i < 230; ++i)
        entries["p" + std::to_string(i)] = {
            {"uid", std::to_string(i)}, {"season-id", season},         {"standing", i},
            {"stage-clear", i / 2},     {"total-time-clear", 900 - i}, {"highest_damage", i}};
    // The two best are spoiled: p229 belongs to the season before, and p228 has text for its rank.
    // Both lists must therefore begin with 227.
    entries["p229"]["season-id"] = season - 1;
    entries["p228"]["rank"] = "first";
    Put("colosseum-ranking", entries);
    Put("trial-of-god-ranking/" + std::to_string(season), entries);
    const auto cleared = *Ask(Colosseum(), &ColosseumRankings::GetTop);
    const auto struck = *Ask(Trial(), &TrialRankings::GetTop);
    ASSERT_EQ(cleared.size(), 100u);
    ASSERT_EQ(struck.size(), 200u);
    // Counting down from 227, index 99 is 128 and index 199 is 28. The uids are joined, so "22728"
    // is 227 followed by 28.
    EXPECT_EQ(cleared[0].uid + cleared[1].uid + cleared[99].uid, "227226128");
    EXPECT_EQ(struck[0].uid + struck[199].uid, "22728");
}

TEST_F(RankingsTest, AResultIsWrittenEvenWhenTheLobbyClosesMeanwhile) {
    ReadSeasons();
    TrialOfGodUserDataRDB result;
    result.uid = Auth::GetUserId();
    result.seasonId = Trial().currDataSeasonTrialOfGod.seasonId;
    int done = 0;
    // Both results are sent before any frame runs, so the second is given while the first is under
    // way. No damage at all is a result too and has to end as Done.
    for (float damage : {0.0f, 12.5f}) {
        result.highestDamage = damage;
        Trial().AddResultTrialOfGodRDB(
            result, {nullptr, "test", [&](ResultPush is) { done += is == ResultPush::Done; }});
    }
    // The loop's step runs the frame, so the cancelling comes before each of the twelve frames and
    // hits the writes at whatever stage they have reached.
    for (int frame = 0; frame < 12; ++frame, Frames(1)) {
        Trial().CancelSeasonRead();
        Trial().ResetCallback();
    }
    EXPECT_EQ(done, 2);
    EXPECT_EQ(Ask(Trial(), &TrialRankings::FetchOwnEntry)->entry.value().highestDamage, 12.5f);
    // The cancelled reads must not leave the loading display standing.
    EXPECT_FALSE(SSSceneManager::Instance().IsShowLoading());
}

}  // namespace
