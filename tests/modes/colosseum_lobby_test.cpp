// What the colosseum's lobby makes of the player's record and the cloud.
#include "modes/colosseum/colosseum_lobby.h"
#include "cloud/player_cloud.h"
#include "home/frame_clock_test.h"
#include "home/world_map.h"
#include "modes/colosseum/standing.h"
#include "platform/local/cloud_world.h"

namespace colosseum_lobby {

struct ColosseumLobby : FrameClockTest {
    // Signed in, and past the hall of fame of his first visit.
    void SetUp() override {
        // The base goes first, since the map and the commands need the world it sets up. Each
        // `until` waits for a screen before the next tap is aimed at it.
        FrameClockTest::SetUp();
        OpenQuietMap();
        Do("won 10\ntap BtnColosseum\ntap sign_in\nuntil RequirePopupScene\nwait 0.5\ntap yes\nuntil "
           "HallOfFamePopup\n"
           "wait 0.5\nback\nwait 0.5");
    }
    // Waits for a notice to go first, so that `back` leaves the colosseum itself.
    void Leave() { Do("until not NotifyPopupScene\nback\nuntil not ColosseumScene\nwait 0.5"); }
    void Visit() { Do("tap BtnColosseum\nuntil ColosseumScene\nwait 1.5"); }
    static ColosseumUserData& Record() { return BaseUser::Instance().ColosseumUserData; }

    // Returns -1 if no answer came and 0 if the cloud has no entry for him. The callback writes to
    // a local variable, so the answer has to arrive within the second waited here.
    int StagesInCloud() {
        int stages = -1;
        auto hear = [&](const OwnEntry<ColosseumUserDataRDB>& own) {
            stages = own.entry ? own.entry->stageClear : 0;
        };
        PlayerCloud::Instance().colosseumRankings->FetchOwnEntry({nullptr, "test", hear});
        Do("wait 1");
        return stages;
    }
};

TEST_F(ColosseumLobby, AFailedReadTakesNeitherStagesNorPasses) {
    const int season = Record().CurrentSeason();
    Do("cleared 1 2 30");
    Record().SetFirstPassPremium();
    Leave();
    // With a slow cloud the lobby shows a notice and offers no fight. The later visit has to find
    // the record untouched: stages 1 and 2 cleared, so Stage 3 is chosen, in the same season and
    // with the pass still there.
    Do("set cloud slow\ntap BtnColosseum\nuntil NotifyPopupScene\nexpect not challenge");
    Leave();
    Do("set cloud ok\nwait 20");
    Visit();
    Do("expect not HallOfFamePopup\nexpect chosen_stage Stage 3\ntap challenge\nuntil ColosseumSelectHero");
    EXPECT_EQ(Record().CurrentSeason(), season);
    EXPECT_TRUE(Record().IsFirstPassPremium());
}

TEST_F(ColosseumLobby, TheRankingHearsOfTheBestOfHisDevices) {
    Do("cleared 1 3 30");
    Leave();
    Visit();
    EXPECT_EQ(StagesInCloud(), 3) << "won while the cloud was out of reach";

    // Kept before InitData wipes the record, so that the emptied one can join the same season.
    // With one stage cleared it then saves to the cloud, where the 3 of the first device must not
    // sink to 1.
    const int season = Record().CurrentSeason();
    Record().InitData();  // another device
    Record().BeginSeasonAnew(season);
    Do("cleared 1 1 5");
    ColosseumStanding::SaveToCloud();
    Do("wait 1");
    EXPECT_EQ(StagesInCloud(), 3);
}

TEST_F(ColosseumLobby, AnOpenRankingFollowsIntoTheNextSeason) {
    Do("cleared 1 3 30");
    Leave();
    Visit();
    // The ranking stays open while a week passes. The reward for the old season comes before the
    // new hall of fame, and his own row then has no place, as he has won nothing yet.
    Do("tap ranking\nuntil own_row/stages = 3\nlater 7 d\nuntil PreviousSeasonReward\nwait 0.5\nback\nuntil "
       "HallOfFamePopup\nwait 0.5\nback\nwait 1\nexpect own_row/place N/A");
}

TEST_F(ColosseumLobby, NobodyStaysWithoutAName) {
    Leave();
    // Cleared between two visits, so the next one has to ask for a name. Cancelling leads out of
    // the colosseum; giving one lets him go on to choose his heroes.
    PlayerCloud::Instance().userRecord.userName.clear();
    Visit();
    Do("tap TournamentSetNameScene/cancel\nuntil not ColosseumScene\nwait 0.5");
    Visit();
    Do("tap name_field\ntype Adalind\ntap TournamentSetNameScene/ok\nuntil not TournamentSetNameScene\nwait "
       "1");
    Do("tap challenge\nuntil ColosseumSelectHero");
}

TEST_F(ColosseumLobby, BetweenTwoSeasonsNobodyFights) {
    Leave();
    // 157 hours are 6 days and 13 hours, 11 hours short of the week after which the other tests
    // expect the next season.
    Do("later 157 h\nwait 1");
    Visit();
    Do("tap challenge\nexpect NotifyPopupScene\nwait 1\nexpect not ColosseumSelectHero");
    // Only the beginning is compared, because the countdown goes on running.
    EXPECT_TRUE(Play::ShownText(*world.Root().FindByName("season_time")).starts_with("Opens in 00:5"));
}

TEST_F(ColosseumLobby, WhoComesBeforeALateServerHasEndedTheSeasonFollowsIntoTheNext) {
    Do("cleared 1 3 30");
    Leave();
    Visit();
    Leave();
    // Writes an end long past straight into the cloud's data, while the season itself is still the
    // old one. The visit after it must still offer a fight and, a week later, lead on to the
    // reward and the next season.
    auto end = [](CloudTree& file) {
        file.Write("curr-session-colosseum/end-session", 1);
        file.Write("curr-session-colosseum/time-wait", 1);
        return Json();
    };
    CloudWorld::Instance().Ask(end, {});
    Visit();
    Do("expect challenge\nlater 7 d\nuntil PreviousSeasonReward\nwait 0.5\nback\nuntil HallOfFamePopup");
}

TEST_F(ColosseumLobby, WhoseTeamIsReadyAfterTheEndIsBackInTheLobby) {
    Do("grant Hero 3 1\ngrant Hero 4 1\ngrant Hero 5 1\ntap challenge\nuntil ColosseumSelectHero\nwait 0.5");
    // Heroes 0 and 2 are there already; with the three granted ones they make a team of five.
    for (int hero : {0, 2, 3, 4, 5}) Do("tap HeroItem" + std::to_string(hero));
    // The season ends while he is choosing, so the start button has to bring him back to the lobby
    // instead of into a fight.
    Do("later 157 h\nwait 2\ntap StartButton\nuntil not ColosseumSelectHero\nwait 1\nexpect ColosseumScene");
    EXPECT_TRUE(Play::ShownText(*world.Root().FindByName("season_time")).starts_with("Opens in"));
}

TEST_F(ColosseumLobby, AStageOpensItsOfferWhichShowsItselfOnceAWeek) {
    auto visit = [this] {  // nothing opens by itself on the map before
        Do("tap BtnColosseum\nuntil ColosseumScene");
        // Popups are let through only once the lobby is open, and held back again before he
        // returns to the map.
        WorldMapScene::holdsPopupsBack = false;
        Do("wait 1.5");
        WorldMapScene::holdsPopupsBack = true;
    };
    Do("expect not sale");
    Leave();
    Do("cleared 1 5 30");
    visit();
    Do("expect FlashSaleColosseumMode\nback\nwait 0.5\nexpect sale");
    Leave();
    // Ten cleared stages open a second offer, but within the same week it does not show itself;
    // only the sale button and the count of 2 tell of it.
    Do("cleared 6 10 30");
    visit();
    Do("expect not FlashSaleColosseumMode\nexpect sale");
    EXPECT_EQ(Record().NumBundleOpenInFlashSale(), 2);
}

}  // namespace colosseum_lobby
