/*
 * Checks which events, properties and ids reach the analytics service, and when none may.
 * GameAnalytics passes them to a HeardAnalytics, which writes them as text into the fixture's
 * lines, and Told() takes that text out for comparison. Reporting opens only after Init() and a
 * frame in which the service's answer arrives. Tests that open a screen first call Told() once to
 * drop what the opening wrote. The last test leaves the log alone and follows achievements through
 * the sign-in.
 */
#include <gtest/gtest.h>

#include "battle/flow/battle_result.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"
#include "services/heard_analytics.h"
#include "services/social_manager.h"
#include "shop/store/iap_manager.h"

namespace {

struct AnalyticsTest : TitleTest {
    // HeardAnalytics keeps a reference to this string, so the service must be gone before the
    // fixture is.
    std::string lines;
    void SetUp() override {
        TitleTest::SetUp();
        Analytics::Use(std::make_unique<HeardAnalytics>(lines));
    }
    void TearDown() override {
        Analytics::Use(nullptr);
        SocialManager::Reset();
        Log::IsTest = false;
        TitleTest::TearDown();
    }
    std::string Told() { return std::exchange(lines, ""); }
    void Frame() { world.RunFrame(World::kStep); }
    // One of each way in which the service is told something.
    bool IsCounted() {
        GameAnalytics::TutorialSkip();
        GameAnalytics::Login("ada");
        GameAnalytics::LogProperty("iap_count", 1);
        return !Told().empty();
    }
};

TEST_F(AnalyticsTest, OpensWhenTheServiceIsReadyAndClosesForWhoeverOptsOut) {
    EXPECT_FALSE(IsCounted());
    GameAnalytics::Init();
    EXPECT_FALSE(IsCounted());
    // Init() has only asked so far; the service's answer needs a frame, and until then the start
    // is open and calls are dropped.
    EXPECT_FALSE(GameAnalytics::IsStartSettled());
    Frame();
    EXPECT_TRUE(IsCounted());
    EXPECT_TRUE(GameAnalytics::IsStartSettled());
    BaseUser::Instance().UserInfoData.IgnoreTracking = true;
    // The opt-out is followed by another Init(), which closes what the first one had opened.
    GameAnalytics::Init();
    EXPECT_FALSE(IsCounted());
}

TEST_F(AnalyticsTest, NobodyWaitsForAnalyticsThatMayNotStart) {
    BaseUser::Instance().UserInfoData.SetInChina(true);
    GameAnalytics::Init();
    // Settled at once, without a frame: the service is not going to be started, so whoever waits
    // for the start can go on.
    EXPECT_TRUE(GameAnalytics::IsStartSettled());
    Frame();
    EXPECT_FALSE(IsCounted());
}

TEST_F(AnalyticsTest, AServiceThatIsNotThereStaysClosed) {
    // This service answers its start with no. Unlike the start that is not allowed, this one does
    // not count as settled, and a second Init() changes nothing.
    Analytics::Use(std::make_unique<HeardAnalytics>(lines, false));
    GameAnalytics::Init();
    Frame();
    GameAnalytics::Init();
    EXPECT_FALSE(IsCounted());
    EXPECT_FALSE(GameAnalytics::IsStartSettled());
}

TEST_F(AnalyticsTest, NotALineIsWrittenOfAPlayerWhoOptedOut) {
    // Set before the first screen opens, so that the opening is covered as well.
    BaseUser::Instance().UserInfoData.IgnoreTracking = true;
    BuildSettings::Instance().IsTest = true;
    Open("WorldMap");
    Do("set ads watch\nwait 2\ntap MoreButton\ntap PromoButton\nwait 1\n"
       "grant Ruby 0 5\ntap Stage1\nuntil SelectHeroScene\ntap StartButton\nuntil StartWave0 20");
    // Shows that the walk really got to the promo and its video was counted; otherwise an empty
    // log would prove little.
    EXPECT_EQ(BaseUser::Instance().AdsData.WatchedToday(AdsPlacementType::IAP_PROMO), 1);
    EXPECT_EQ(Told(), "");
}

TEST_F(AnalyticsTest, TellsABattleFromItsStartToItsEnd) {
    Open("WorldMap");
    Told();
    // Stage and difficulty go into one number: 7 on NIGHTMARE is told as 7001, and on HELL below
    // as 7002. Hero 99 is told with level -1.
    GameAnalytics::StageStart(GameMode::CAMPAIGN, DifficultyType::NIGHTMARE, 7, 3, 0, {0, 99});
    EXPECT_EQ(Told(),
              "map_7_1\nstage_start stage=7001 hero_1=0 level_hero_1=1 hero_2=99 level_hero_2=-1\n"
              "start_nightmare_7\n");
    BattleTally& battle = BattleTally::Instance();
    battle.Init(GameMode::CAMPAIGN);
    // After the empty first part come the tower's id, its level and its two skills. Both towers
    // end up in one stage_tower event, with stage and win repeated for each.
    battle.towers = {{{}, 1, 2, 0, 0}, {{}, 3, 4, 1, 2}};
    battle.heroes = {{5, 6, 7, 8}};
    GameAnalytics::StageEnd(7, DifficultyType::HELL, false, 2, 0, 9, 0, 40, 300, 1, battle);
    EXPECT_EQ(
        Told(),
        "stage_end stage=7002 win=0 last_wave=9 life_point=0 star=2 remaining_gold=40 stage_duration=300 "
        "power_up_used=1\nmap_7_HELL_0\n"
        "stage_tower stage=7002 win=0 tower_id=1 tower_level=2 skill_1=0 skill_2=0 "
        "stage=7002 win=0 tower_id=3 tower_level=4 skill_1=1 skill_2=2\nstage_tower_sell\n"
        "stage_hero stage=7002 win=0 hero_id=5 level_hero=6 skills=7 revive=8\n");

    // Told only when the number grows and is not above 3: 2 to 3 is told, 3 to 4 and the step back
    // from 6 to 3 are not.
    for (auto [before, now, isTold] : {std::tuple{0, 1, true}, {2, 3, true}, {3, 4, false}, {6, 3, false}}) {
        GameAnalytics::ReportNewStage(7, 0, before, now);
        EXPECT_EQ(Told().starts_with("max_normal_stage"), isTold) << before << " to " << now;
    }
    GameAnalytics::LogEvent("plain", {int64_t{4}, std::string("four")});
    // Leaves no line at all: the log holds just the plain event, whose unnamed values are called
    // Param0 and Param1.
    GameAnalytics::LogResource("currency", "ruby", 0, 0, 10, "shop", "", false);
    EXPECT_EQ(Told(), "plain Param0=4 Param1=four\n");
}

TEST_F(AnalyticsTest, OfAllHeroesThatAreBoughtAtOnceEachIsNamed) {
    Open("WorldMap");
    // The player has hero 4 before he buys the bundle, and its record is expected all the same.
    Do("wait 1\ngrant Hero 4 1");
    Told();
    const auto* all = BaseData::Instance().GetTableRow<TableKind::SHOP_ALL_HERO_BUNDLE>(0);
    // Looks up the grant by the row's type and calls it directly, without going through the store.
    FeatureRow<PurchaseKind>::Where(&PurchaseKind::type, all->type).front()->grant(*all, "all_heroes");
    const std::string told = Told();
    for (const char* record : {"source_id=3", "source_id=4", "source_id=14"})
        EXPECT_NE(told.find(record), std::string::npos) << record << " in " << told;
}

TEST_F(AnalyticsTest, ABattleThatIsBegunAgainTellsHowTheLastOneEnded) {
    Open("WorldMap");
    Do("tap Stage0\nuntil StartWave0 20\nwait 4");
    Told();
    Do("tap PauseButton\ntap PausePopupScene/replay\ntap RequirePopupScene/yes\nwait 5\nuntil StartWave0 20");
    const std::string told = Told();
    EXPECT_TRUE(told.starts_with("button_click category=stage name=replay id=0\nmap_0_0\nstage_start"))
        << told;
    // A battle that is broken off ends with state=2; the loop below expects 0 after a victory and
    // 1 after a defeat.
    EXPECT_TRUE(told.ends_with("replay_campaign id=0 game_mode=CAMPAIGN dificulty=NORMAL state=2\n")) << told;
    for (auto [isVictory, end] : {std::pair{true, "state=0\naction\n"}, {false, "state=1\naction\n"}}) {
        BattleResult result;
        result.IsVictory = isVictory;
        SSSceneManager::Instance().PopUp("RewardPopupScene", result);
        Do("wait 2\ntap ReplayButton\nwait 5\nuntil StartWave0 20");
        EXPECT_TRUE(Told().ends_with(end)) << end;
    }
    ChosenBattle::Reset();
}

TEST_F(AnalyticsTest, AchievementsAreReportedOnlyForWhoIsSignedIn) {
    SocialManager& social = SocialManager::Instance();
    AchievementKeeper& achievements = social.Achievements();
    // Answers from the platform come with later frames, so each step gets 30 of them before it is
    // checked.
    auto answered = [&] {
        for (int i = 0; i < 30; ++i) Frame();
    };
    achievements.Achievements["first"] = {"first"};
    achievements.UnlockAchievement("first");
    answered();
    // The player is not signed in yet, so the unlock leaves no mark.
    EXPECT_FALSE(achievements.Achievements["first"].unlock);

    social.Logins().Login({});
    answered();
    achievements.UnlockAchievement("first");
    achievements.UnlockAchievement("unknown");
    answered();
    // Runs Init() once more: the unlocked achievement must still be there afterwards, and the
    // unknown one must not have been added.
    achievements.Init();
    answered();
    ASSERT_TRUE(achievements.Achievements.Find("first"));
    EXPECT_TRUE(achievements.Achievements["first"].unlock);
    EXPECT_FALSE(achievements.Achievements.Find("unknown"));
}

}  // namespace
