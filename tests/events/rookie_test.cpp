/*
 * Plays a seven-day event for new players through scripted taps and clock jumps, then checks both
 * the screens and the saved record. The fixture opens the world map on a fixed date. Tests then
 * raise deeds through EventManager, move the clock, open the event screen and claim what is due.
 * The event screen has to be open before missions or milestones are tapped. The player's data is
 * read directly, so a check can tell a changed label from a changed record.
 */
#include "events/event_service.h"
#include "events/rookie/rookie_days.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/frame_clock_test.h"
#include "home/world_map.h"
#include "shop/holdings.h"

namespace {

struct Newcomer : FrameClockTest {
    void SetUp() override {
        FrameClockTest::SetUp();
        // The assertion leaves SetUp at once when the date is refused, and GoogleTest then skips
        // the test body, so no script runs on a wrong day.
        ASSERT_EQ(Play::Set("date 2027-03-17"), "");
        Open("WorldMap");
        Do("set store confirm\nset ads watch\nwait 1");
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    static EventRookieRushData& Record() { return RookieDays::Record(); }
    void OpenScreen() { Do("tap RookieRushButton\nuntil EventRookieRush\nwait 0.5"); }
    // For buttons that hand something out. Where a claim must be refused, the tests tap with Do
    // instead, because nothing is there to receive.
    void Take(const std::string& button) {
        Do("tap " + button);
        Receive();
    }
    // Raises the game event that belongs to a quest type. A type without a branch here raises
    // nothing, and tower matters only to the tower quest.
    static void Deed(RookieRushQuestType type, int tower) {
        using enum RookieRushQuestType;
        if (type == PlayCampaignMapXxxTimes) EventManager::OnCampaignMapStarted();
        if (type == OpenRuneChestXxxTimes) EventManager::OnRuneChestOpened();
        if (type == PlayDailyDungeonXxxTimes) EventManager::OnDailyDungeonPlayed();
        if (type == UsePowerUpXxxTimes) EventManager::OnPowerCalled();
        if (type == UseTowerToPlayCampaignMapXxxTimes) EventManager::OnTowerUsedInCampaign(tower);
        if (type == UseHeroSkillXxxTimes) EventManager::OnHeroSkillUsed(2);
        if (type == EnhanceAnyRuneXxxTimes) EventManager::OnRuneEnhanceTried();
    }
    static int Count(int day, int index) { return RookieMission{day, index}.Saved().timesDone; }
    // Moves the clock and then refreshes the map's signs by hand. The result of Find is used
    // unchecked, so the world map must be loaded.
    void NextDay() {
        Do("later 24 h");
        world.Find("WorldMap")->Get<WorldMapScene>()->RefreshSigns();
    }
};

TEST_F(Newcomer, SevenDaysWithoutPayingWinZivadoAndBeginHerSale) {
    // Counts from 0 while days count from 1: day 1 takes milestone_0 and day 7 takes milestone_6.
    int milestone = 0;
    for (int day = 1; day <= 7; ++day) {
        SCOPED_TRACE(day);
        if (day > 1) NextDay();
        ASSERT_EQ(Record().dayCurrent, day);
        // Each deed is raised as often as its row demands, so a mission with a count of 3 gets
        // three events.
        for (const RookieMission& mission : RookieMission::OfDay(day))
            for (int i = 0; i < mission.Row().count; ++i)
                Deed(mission.Row().typeQuest, mission.Row().valueId);
        Do("wait 0.1\nexpect RookieRushButton/dot");
        OpenScreen();
        for (int index = 0; index < 5; ++index) {
            // Drags the list once, before the fourth claim, so that the later missions can be
            // tapped.
            if (index == 3) Do("drag 800 480 800 250\nwait 0.5");
            Take("mission_" + std::to_string(index) + "/claim");
        }
        // Five claims bring 55 medals a day, and taking milestones does not spend them: day 3
        // shows 165, day 7 shows 385.
        Do("expect medal_count " + std::to_string(55 * day) + "\nexpect not day_" + std::to_string(day) +
           "/dot");
        Do("tap milestone_" + std::to_string(milestone++) + "\nwait 0.5");
        Take("take");
        // On the seventh day the screen is not left by hand, since taking the last milestone has
        // to lead to the flash sale by itself.
        if (day < 7)
            Do("wait 0.5\nback\nwait 0.5\nexpect not RookieRushButton/dot\nexpect not "
               "RookieSaleButton");
    }
    EXPECT_TRUE(User().ProgressData.HasHero(13));
    Do("until EventRookieRushFlashSale 3\nwait 0.5\nexpect not EventRookieRush");
    // Counted after all milestones are taken, so the difference of two runes below comes from the
    // pack alone.
    const int runes = Holdings().Of(ItemType::Rune);
    Take("pack/buy");
    Do("expect pack/limit 0 left\nback\nwait 0.5");
    EXPECT_EQ(User().ProgressData.GetLevelHero(13), 20);
    EXPECT_EQ(Holdings().Of(ItemType::Rune), runes + 2);

    NextDay();
    Do("expect not RookieSaleButton");
    EXPECT_EQ(Record().dayCurrent, 7);
    OpenScreen();
    // Six days passed in the loop, one after it and four here, eleven in all. Even a tap on the
    // still open screen must then leave no button on the map.
    Do("expect not milestone_6/more\nlater 4 d\ntap day_1\nwait 1\nback\nwait 0.5\nexpect not "
       "RookieRushButton");
}

TEST_F(Newcomer, WhoHasZivadoAlreadyIsNotSoldHerAgain) {
    // The 350 medals reach the last milestone on the first day, so the hero granted beforehand is
    // what keeps the sale away.
    Do("grant HeroLevel20 13 1\ngrant RookieMedal 0 350");
    OpenScreen();
    Do("tap milestone_6\nwait 0.5");
    Take("take");
    Do("wait 1\nexpect not EventRookieRushFlashSale");
    EXPECT_LE(Record().SaleSecondsLeft(), 0);
}

TEST_F(Newcomer, ADeedCountsForAllOpenDaysAndOnlyForItsTower) {
    EventManager::OnCampaignMapStarted();
    NextDay();
    NextDay();
    EventManager::OnCampaignMapStarted();
    EventManager::OnTowerUsedInCampaign(1);
    EventManager::OnRookieVideoFinished(3);
    // The first map was played on day 1 and the second on day 3. Day 1 saw both, while days 2 and
    // 3 count only the second.
    EXPECT_EQ(std::tuple(Count(1, 1), Count(2, 1), Count(3, 1)), std::tuple(2, 1, 1));
    // Tower 1 advances day 2's mission and leaves those of days 1 and 3 alone; below, video 3 does
    // the same for day 3.
    EXPECT_EQ(std::tuple(Count(1, 3), Count(2, 3), Count(3, 3)), std::tuple(0, 1, 0));
    EXPECT_EQ(std::tuple(Count(1, 4), Count(2, 4), Count(3, 4)), std::tuple(0, 0, 1));
}

TEST_F(Newcomer, MidnightOnTheOpenScreenOpensOneDay) {
    const TimeManager& clock = TimeManager::Instance();
    // The division drops the odd seconds: 3599 seconds left become 59 minutes, which leaves 59
    // seconds to midnight. The wait of up to 65 covers that rest.
    Do("later " + std::to_string((clock.EndTimeOfDaySeconds() - clock.NowInSeconds()) / 60) + " m");
    OpenScreen();
    Do("expect day_2/lock\nuntil not day_2/lock 65\nexpect day_3/opens\nexpect day_2/dot\nexpect "
       "day_2/on\nback\nwait 1");
    EXPECT_EQ(Record().dayCurrent, 2);
}

TEST_F(Newcomer, OneDayPassesWhileTheGameIsOpenWithoutANetwork) {
    const int64_t left = Record().RookieSecondsLeft();
    PromotionFlashSaleBundleData& sale = *User().ShopData.GetOrCreatePromotionFlashSale(1);
    sale.BeginOfferTime(1);
    Do("set network off\nwait 1");
    // The same eleven steps end the event in the next test, where the network stays on. Here they
    // may cost one day only.
    for (int day = 0; day < 11; ++day) Do("later 1 d\nwait 2");
    sale.BeginOfferTime(1);
    EXPECT_LE(sale.OfferPauseLeft(), 0);
    Do("set network on\nwait 3\nexpect RookieRushButton");
    // The script's waits add up to 1 + 22 + 3 = 26, which the tolerance of 60 leaves room for.
    EXPECT_NEAR(Record().RookieSecondsLeft(), left - TimeManager::kDay, 60);
}

TEST_F(Newcomer, TheyEndThoughTheGameStaysOpenAndAreThenOverForGood) {
    User().UserInfoData.token_id = "ann";
    for (int day = 0; day < 11; ++day) Do("later 1 d\nwait 2");
    Do("expect not RookieRushButton\nset network off\nwait 1\nset network on\nwait 3\nexpect not "
       "RookieRushButton");
}

TEST_F(Newcomer, TheSpecialIsNotGivenOnCreditNorTheVideosGiftForHalfAVideo) {
    Do("grant Ruby 0 -61\nset ads skip");
    // Taken after the rubies are removed, so equality at the end means that neither claim paid or
    // gave anything.
    const Holdings before;
    OpenScreen();
    Do("tap mission_4/claim\nwait 8\nexpect not mission_4/done\ntap mission_5/claim\nuntil "
       "RequirePopupScene\n"
       "wait 0.5\ntap RequirePopupScene/yes\nuntil ShopScene 3\nwait 0.5\n"
       "expect not EventRookieRush");
    EXPECT_EQ(Holdings(), before);
    EXPECT_EQ(User().MoneyData.RookieMedal(), 0);
}

TEST_F(Newcomer, AMilestoneBeforeItsDayNeedsItsLookChosenAndIsThenDoneWith) {
    Do("grant RookieMedal 0 250");
    OpenScreen();
    Do("expect milestone_5/lock\ntap milestone_4\nwait 0.5\ntap offer/buy\nuntil NotifyPopupScene 2\n"
       "until not NotifyPopupScene\nwait 0.4\ntap offer/pick\nuntil SelectItemPopupScene\nwait 0.4");
    // The script taps by name, so the second choice gets a name of its own.
    world.Find("SelectItemPopupScene")->FindByName("choices")->Child(1).name = "wanted";
    Do("tap wanted\nwait 0.6");
    // The choice is stored under a key that says 5 for milestone_4. value() throws if the tap
    // chose nothing.
    const ItemType look = User().ShopData.GetItemSelected("rookieday5_0").value().type;
    Take("offer/buy");
    EXPECT_TRUE(User().ProgressData.HasSkin(look));
    Do("back\nwait 0.5\nexpect milestone_4/ready\ntap milestone_4\nwait 0.5");
    Take("take");
    Do("wait 0.5\nexpect not offer/buy\nexpect not milestone_4/more\nexpect milestone_3/ready");
    EXPECT_EQ(Record().openDays.size(), 1u);
}

TEST_F(Newcomer, WhatEndsOnItsOpenScreenSellsNoMore) {
    Do("grant RookieMedal 0 50");
    Record().OpenSaleFor(3600);
    const Holdings before;
    // Each script opens an offer while it is valid and lets it run out on the screen: two hours
    // against a sale of 3600 seconds, then eleven days against the event. The tap on buy must end
    // in a notice.
    for (const char* openAndEnd : {"popup EventRookieRushFlashSale\nwait 0.6\nlater 2 h",
                                   "popup EventRookieRush\nwait 0.6\ntap milestone_0\nwait 0.6\nlater 11 d"})
        Do(std::string(openAndEnd) +
           "\ntap buy\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\n"
           "wait 0.4\nback\nwait 0.6");
    EXPECT_EQ(Holdings(), before);
}

TEST_F(Newcomer, ZivadosPageLeadsToTheEventWhileItRuns) {
    auto visit = [this] {
        SSSceneManager::Instance().AddScreen("HeroScene", 13);
        Do("until HeroScene\nwait 0.6");
    };
    visit();
    Do("expect not PurchaseButton\ntap EventButton\nuntil EventRookieRush 3\nwait 1.5\nback\nwait 1");
    EXPECT_FALSE(WorldMapScene::holdsPopupsBack);
    Do("set network off");
    visit();
    // After the offline visit the clock moves eleven days in two steps, with frames in between, so
    // the third visit finds the event over.
    Do("expect not EventButton\nback\nwait 1\nset network on\nlater 1 d\nwait 1\nlater 10 d");
    visit();
    Do("expect PurchaseButton\nexpect not EventButton");
}

}  // namespace
