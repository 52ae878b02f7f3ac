// The prizes of the seasons, when an answer of the cloud is lost and another device goes on meanwhile.
#include "modes/shared/season_prize.h"

#include "cloud/cloud_test.h"
#include "modes/trial/trial_season.h"

namespace season_prize {

struct SeasonPrizes : CloudTest {
    // What he owns of anything that a season pays.
    static double Fortune() {
        const Money& money = Player().MoneyData;
        return money.Ruby() + money.ColosseumCoin() + money.ZirozoCoin();
    }
    void SetUp() override {
        CloudTest::SetUp();
        Play::Set("tutorial off");
        SignIn();
        Player().EventData.NoteRated();
        Do("back\nuntil not BackupRestorePopupScene\nwon 5\nwon 10\nwon 15");
    }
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

struct Mode {
    std::string door, prize, entry;
    bool isCollected;
};
struct LostAnswer : SeasonPrizes, testing::WithParamInterface<Mode> {};

TEST_P(LostAnswer, CostsNothingThoughAnotherDeviceGoesOn) {
    const Mode& mode = GetParam();
    Enter(mode.door);
    Do("cleared 1 3 30");
    if (mode.door == "TrialButton") {
        Player().TrialOfGodsUserData.KeepBestScore(5000);
        TrialSeason::SaveToCloud();
    }
    Leave();
    Enter(mode.door);
    Leave();
    Do("later 7 d\nwait 2");
    if (mode.isCollected) Enter(mode.door);
    Play::Set("cloud refuse");
    mode.isCollected ? Do("tap collect\nwait 3") : Enter(mode.door);
    Leave();
    const double before = Fortune();
    // It had arrived all the same.
    const std::string me = Auth::GetUserId();
    Put("/prize-holders/" + me + "/" + mode.prize, CloudPrize::NameOfDevice());
    Put(mode.entry + me + (mode.isCollected ? "/claims" : ""), {});
    Do("set cloud ok\nuntil RewardGiftPopupScene 60\nwait 1\nback\nwait 1");
    const double paid = Fortune();
    EXPECT_GT(paid, before);
    Enter(mode.door);
    Do("expect not PreviousSeasonReward\nexpect not collect");
    Leave();
    Do("wait 40\nexpect not RewardGiftPopupScene");
    EXPECT_EQ(Fortune(), paid);
}

INSTANTIATE_TEST_SUITE_P(SeasonPrizes, LostAnswer,
                         testing::Values(Mode{"BtnColosseum", "colosseum 81", "/colosseum-ranking/", false},
                                         Mode{"TrialButton", "trial_of_gods 81", "/trial-of-god-ranking/81/",
                                              false},
                                         Mode{"BtnTournament", "tournament s81 ", "/users/", true}),
                         [](const auto& mode) { return mode.param.door; });

TEST_F(SeasonPrizes, ABetterPlaceIsPaidWhatItHasMore) {
    const double before = Player().MoneyData.Ruby();
    for (const auto& [rubies, paid] : {std::pair{30, 30}, {30, 30}, {150, 150}, {60, 150}}) {
        const SeasonPrize prize{"test 81", "worldmap/trial", {{0, rubies, ItemType::Ruby}}, "test", ""};
        EXPECT_EQ(prize.IsPaid(), rubies < paid || Player().MoneyData.Ruby() == before + paid);
        prize.Pay();
        EXPECT_EQ(Player().MoneyData.Ruby(), before + paid);
    }
}

}  // namespace season_prize
