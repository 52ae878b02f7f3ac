/*
 * Plays the quest screen by scripted taps and time jumps, then compares balances, row positions
 * and quest counters with worked-out values. A test sets counters in QuestManager by hand, reaches
 * the screen from the world map and claims rows by their path. Balances are read before the step
 * under test and compared as differences. The cases cover the order of paid rows, the question
 * that offers a video for double pay, and the renewal of the lists.
 */
#include "framework/time/time_manager.h"
#include "home/title_test.h"
#include "quests/quest_scene.h"
#include "quests/test_quests.h"

namespace {

struct QuestScreenTest : TitleTest {
    // On a Wednesday.
    void SetUp() override {
        TitleTest::SetUp();
        // The weekday matters to the renewal test: five days on from this date is a Monday, when
        // the weekly list starts anew.
        ASSERT_EQ(Play::Set("date 2027-10-27"), "");
    }
    static BaseQuest& Of(QuestType type, int id) { return *QuestManager::Instance().ListOf(type).Find(id); }
    static void Finish(QuestType type, int id) { Of(type, id).SetCurrentCount(Of(type, id).Goal()); }
    static double Rubies() { return BaseUser::Instance().MoneyData.Ruby(); }
    static double Topaz() { return BaseUser::Instance().MoneyData.Topaz(); }
    void VisitMapAgain() {
        Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nuntil WorldMap\nwait 0.6");
    }
    void Claim(const std::string& row) { Do("tap " + row + "/claim\nwait 1"); }
    // Then it stands in its order again.
    void OpenPageAgain() { Do("tap weekly_tab\nwait 0.1\ntap daily_tab\nwait 0.1"); }
};

TEST_F(QuestScreenTest, OpensWhereARewardWaitsAndTheDotsFollow) {
    Open("WorldMap");
    Finish(QuestType::Weekly, 6);
    Finish(QuestType::Achievement, 30);
    VisitMapAgain();
    const double before = Rubies();
    // No tab is tapped before the claim that follows, so the screen must have opened by itself on
    // the weekly page.
    Do("expect QuestButton/dot\ntap QuestButton\nexpect not daily_tab/dot\nexpect weekly_tab/dot\n"
       "expect achievements_tab/time No time limit");
    Claim("weekly/quest_6");
    Do("expect not weekly_tab/dot\nexpect weekly/quest_0/progress 1/6\n"
       "tap achievements_tab\ntap achievements/quest_30/claim\nexpect not achievements_tab/dot\n"
       "back\nexpect not QuestButton/dot");
    EXPECT_EQ(Rubies(), before + 60 + 55);
}

TEST_F(QuestScreenTest, WhatHasPaidStaysUnderTheFingerUntilThePageOpensAgain) {
    Open("WorldMap");
    Finish(QuestType::Daily, 2);
    Finish(QuestType::Daily, 4);
    Do("wait 1.5\ntap QuestButton\nwait 0.5");
    auto placeOf = [this](const char* quest) { return world.Find("daily")->FindByName(quest)->Position().y; };
    const float second = placeOf("quest_2"), fourth = placeOf("quest_4");
    // Claims the row with the larger y. With quest_2 at 300 and quest_4 at 200, quest_2 is
    // claimed, both stay put, and once the page opens again quest_4 is at 300.
    Claim(second > fourth ? "daily/quest_2" : "daily/quest_4");
    EXPECT_EQ(std::pair(placeOf("quest_2"), placeOf("quest_4")), std::pair(second, fourth));
    OpenPageAgain();
    EXPECT_EQ(placeOf(second > fourth ? "quest_4" : "quest_2"), std::max(second, fourth));
}

struct QuestVideoTest : QuestScreenTest, testing::WithParamInterface<std::pair<const char*, int>> {};

TEST_P(QuestVideoTest, TheQuestForAllOthersPaysOnce) {
    Open("WorldMap");
    for (int id = 1; id <= 5; ++id) Finish(QuestType::Daily, id);
    Do("wait 1.5\ntap QuestButton");
    // Daily quest_0 counts the other five, so these claims are what completes it. The page is
    // opened again each time because a paid row otherwise keeps its place.
    for (int id = 1; id <= 5; ++id) {
        Claim("daily/quest_" + std::to_string(id));
        OpenPageAgain();
    }
    const double before = Topaz();
    TestQuests probes;
    probes.Add("COUNT WATCH_ADS");
    Do(std::string(GetParam().first) + "\nwait 8");
    EXPECT_EQ(Topaz(), before + GetParam().second);
    // The right side is 1 or 0: the video counts once when the pay was doubled, and not at all
    // when it was 60.
    EXPECT_EQ(probes["COUNT WATCH_ADS"], GetParam().second == 120);
    EXPECT_FALSE(QuestScene::CanReceive(QuestType::Daily));
}
// 60 is the plain reward, and 120 is the reward plus as much again for a watched video. Skipping,
// answering no, going back or having no video each leave 60.
INSTANTIATE_TEST_SUITE_P(
    Answers, QuestVideoTest,
    testing::Values(std::pair{"set ads watch\ntap quest_0/claim\ntap RequirePopupAdsIngameScene/yes", 120},
                    std::pair{"set ads skip\ntap quest_0/claim\ntap RequirePopupAdsIngameScene/yes", 60},
                    // The day has ended under the question, and paid the half.
                    std::pair{"set ads watch\ntap quest_0/claim\nlater 24 h\nwait 1\n"
                              "tap RequirePopupAdsIngameScene/yes",
                              120},
                    // Without a network the question stays, and so does the video.
                    std::pair{"set ads watch\nset network off\ntap quest_0/claim\n"
                              "tap RequirePopupAdsIngameScene/yes\nwait 3\nset network on\n"
                              "tap RequirePopupAdsIngameScene/yes",
                              120},
                    std::pair{"tap quest_0/claim\ntap RequirePopupAdsIngameScene/no", 60},
                    std::pair{"tap quest_0/claim\nback", 60},
                    std::pair{"set ads none\ntap quest_0/claim", 60}));

// Two fingers can reach the button before the question covers it.
TEST_F(QuestScreenTest, TwoQuestionsForOneClaimPayOnce) {
    Open("WorldMap");
    Finish(QuestType::Daily, 0);
    Do("set ads watch\nwait 1.5\ntap QuestButton");
    const double before = Topaz();
    auto* row = world.Root().FindByName("quest_0")->Get<QuestItemUI>();
    row->OnClickBtn();
    row->OnClickBtn();
    // Goes back more than once, so that a second question would be closed and could pay too; the
    // total must still be 60, not 120.
    Do("until RequirePopupAdsIngameScene\nwait 1\nback\nwait 2\nback\nwait 2\nback\nwait 2\n"
       "expect not RequirePopupAdsIngameScene");
    EXPECT_EQ(Topaz(), before + 60);
}

TEST_F(QuestScreenTest, AQuestionThatStaysOpenOverMidnightStillDoublesWhatTheDayHasPaid) {
    Open("WorldMap");
    Finish(QuestType::Daily, 0);
    const double before = Topaz();
    Do("set ads watch\nwait 1.5\ntap QuestButton\ntap quest_0/claim\nuntil RequirePopupAdsIngameScene\nlater "
       "24 h");
    // The end of the day pays 60 by itself, so the late yes adds only the other 60.
    EXPECT_EQ(Topaz(), before + 60);
    Do("tap RequirePopupAdsIngameScene/yes\nwait 2");
    EXPECT_EQ(Topaz(), before + 120);
}

TEST_F(QuestScreenTest, WhatIsStoredDuringTheVideoCanStillBeClaimed) {
    Open("WorldMap");
    Finish(QuestType::Daily, 0);
    const double before = Topaz();
    Do("set ads ask\nwait 1.5\ntap QuestButton\ntap quest_0/claim\ntap RequirePopupAdsIngameScene/yes\n"
       "until LocalAd\nwait 2");
    // New records loaded from storage show what a restart during the video would find: the quest
    // unclaimed and the topaz unpaid. If only one of the two were stored, the reward would be lost
    // or paid twice.
    DailyQuestUserData daily;
    Money money;
    daily.LoadAndInsertData();
    money.LoadAndInsertData();
    EXPECT_TRUE(daily.CanReceive());
    EXPECT_EQ(money.Topaz(), before);
}

TEST_F(QuestScreenTest, EightDaysRenewEachListOnceAndTheDeviceClockNothing) {
    Open("WorldMap");
    auto counts = [] {
        return std::pair{Of(QuestType::Daily, 2).currentCount(), Of(QuestType::Weekly, 2).currentCount()};
    };
    for (int day = 1; day <= 8; ++day) {
        SCOPED_TRACE(day);
        for (QuestType type : {QuestType::Daily, QuestType::Weekly}) Of(type, 2).SetCurrentCount(day);
        // 200 hours is over eight days, enough to renew both lists if the device clock were
        // believed.
        for (const char* clock : {"+200h", "-200h"}) {
            Do(std::string("set clock ") + clock);
            VisitMapAgain();
            EXPECT_EQ(counts(), std::pair(day, day));
        }
        Do("later 24 h");  // on the open map
        // The first jump lands on Thursday and the fifth on Monday, so the weekly count falls to 0
        // once and otherwise keeps the day's number.
        EXPECT_EQ(counts(), std::pair(0, day == 5 ? 0 : day));
    }
}

TEST_F(QuestScreenTest, WithoutTheServersClockOnlyAchievementsShowAndCall) {
    // Must come before the map opens, or the game could get the server's time and renew the daily
    // list after the 50 hours.
    ASSERT_EQ(Play::Set("network off"), "");
    Open("WorldMap");
    Of(QuestType::Daily, 2).SetCurrentCount(7);
    Finish(QuestType::Daily, 1);
    Do("later 50 h");
    VisitMapAgain();
    EXPECT_EQ(Of(QuestType::Daily, 2).currentCount(), 7);
    Do("expect not QuestButton/dot");
    Finish(QuestType::Achievement, 30);
    VisitMapAgain();
    Do("expect QuestButton/dot\ntap QuestButton\nexpect achievements/quest_0\nexpect not daily_tab/dot\n"
       "tap daily_tab\nexpect daily_offline\nexpect not daily_list\nexpect not daily_tab/time\n"
       "set network on\nuntil daily/quest_0 10\nexpect daily_tab/time");
}

}  // namespace
