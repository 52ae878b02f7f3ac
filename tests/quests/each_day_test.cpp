// What comes back each day, and the mine.
#include "battle/flow/expected_player.h"
#include "battle/ui/secret_ad.h"
#include "data/records/shop.h"
#include "data/settings.h"
#include "engine/core/app.h"
#include "events/event_service.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/counts_gains.h"
#include "home/frame_clock_test.h"
#include "home/mine/crystal_mine.h"
#include "home/rating.h"
#include "home/settings.h"
#include "home/world_map.h"
#include "platform/network_date.h"
#include "quests/daily/daily_gift.h"
#include "quests/daily/video_gifts.h"
#include "quests/test_quests.h"
#include "shop/store/iap_manager.h"

namespace {

struct EachDay : FrameClockTest {
    // On a Wednesday.
    void SetUp() override {
        FrameClockTest::SetUp();
        // Set after the base has prepared its clock. A fixed date keeps the weekday, and with it
        // what is due, the same on every run.
        ASSERT_EQ(Play::Set("date 2027-10-27"), "");
    }
    void TearDown() override {
        App::player.clear();
        // Clears what outlives a test in this process, before the base takes down its own part.
        RatingService::Reset();
        FrameClockTest::TearDown();
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    static double Rubies() { return User().MoneyData.Ruby(); }
    static double Topaz() { return User().MoneyData.Topaz(); }
    static int DungeonEnergy() { return User().EnergyUserData.GetEnergy(EnergyType::DAILY_DUNGEON_TOPAZ); }
    template <class T>
    T& Find(std::string_view name) {
        // Does not check the search: the name must exist in what is open now.
        return *world.Root().FindByName(name)->Get<T>();
    }
    // Leaves the map and comes back, so that its dots are judged anew.
    void VisitMap() { Do("tap BtnMenuHero\nwait 0.5\nback\nuntil WorldMap\nwait 0.6"); }
    void Enter(const std::string& door) { Do("wait 1.5\ntap MoreButton\ntap " + door); }
    // For steps that end in a reward, which has to be received before the next tap can reach the
    // screen.
    void Take(const std::string& steps) {
        Do(steps);
        Receive();
    }
};

TEST_F(EachDay, EightDaysRenewEverythingOnceAndTheDeviceClockNothing) {
    Open("WorldMap");
    Do("set ads watch\nwait 1");
    const double rubies = Rubies(), topaz = Topaz();
    // Looked up on each call, since the daily list may be made anew at midnight.
    auto quest = [] { return QuestManager::Instance().ListOf(QuestType::Daily).Find(2); };
    // All that a day allows, in one tuple: gift free, videos left, videos watched, dungeon energy,
    // spins used, a quest's count. A fresh day is (true, 3, 0, 2, 0, 0).
    auto left = [&] {
        return std::tuple(User().Daily.GiftCalendar.CanTakeGiftToday(), User().Daily.Ads.rewardVideosLeft,
                          User().AdsData.WatchedToday(AdsPlacementType::DAILY_GIFT), DungeonEnergy(),
                          User().Daily.DailyLucky.numberSpin, quest()->currentCount());
    };
    // Kept out of the tuple because it also comes back little by little, and so can't be compared
    // exactly after a wait.
    auto energy = [] { return User().EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); };
    // The subscription is bound to this object, and is taken back before it goes.
    Referable witness;
    int midnights = 0;
    const Action count(&witness, "count", [&] { ++midnights; });
    EventManager::DayBegan += count;
    // Midnight comes over a different open screen each night, and on the fifth in a battle. Days
    // six to eight use the first three again.
    const char* const kNights[] = {
        "tap GiftButton\nlater 24 h\nwait 1\nback",
        "tap VideosButton\nlater 24 h\nwait 2\nexpect video_1/watch\nback",
        "tap MineButton\nlater 24 h\nwait 1\nback",
        "tap 640 200\ntap QuestButton\nlater 24 h\nwait 2\ntap weekly_tab\nback",
        ("battle 3\nuntil PauseButton\nwait 4\nlater 24 h\nwait 2\ntap PausePopupScene/quit\n"
         "tap RequirePopupScene/yes\nuntil WorldMap 20\nwait 1")};
    for (int day = 1; day <= 8; ++day) {
        SCOPED_TRACE(day);
        // Stops at the first day that was not renewed, since all later ones would fail with it.
        ASSERT_EQ(left(), std::tuple(true, 3, 0, 2, 0, 0));
        EXPECT_EQ(energy(), 30);
        Do("wait 1.5\nexpect DungeonButton/dot\ntap MoreButton\nexpect GiftButton/dot\n" +
           std::string(day == 1 ? "expect not" : "expect") +
           " VideosButton/dot\ntap GiftButton\nexpect week_" + std::to_string(day < 8 ? 1 : 2) + "/dot");
        // The cells repeat each week: day 8 is day_1 again, on the second page. The question about
        // doubling the gift is answered with no.
        Take("tap day_" + std::to_string((day - 1) % 7 + 1) + "\ntap RequirePopupAdsIngameScene/no");
        Do("back\ntap MoreButton\ntap VideosButton");
        if (day == 2) {  // who has taken all three is asked for a rating
            Do("until RatingScene 2\nwait 0.5\nback");
            // Keeps the question for a rating from coming up again on the following days.
            User().EventData.NoteRated();
        }
        for (const char* video : {"video_1", "video_2", "video_3"})
            Take(std::string("tap ") + video + "/watch");
        Do("expect video_3/done\nback");
        // Uses up everything, so that a day wrongly renewed would be seen at once. Of 30 campaign
        // energy about 10 remain.
        User().EnergyUserData.AddEnergy(EnergyType::DAILY_DUNGEON_TOPAZ, -2);
        User().EnergyUserData.AddEnergy(EnergyType::CAMPAIGN, -20);
        User().Daily.DailyLucky.numberSpin = 1;
        quest()->SetCurrentCount(9);
        const auto used = std::tuple(false, 0, 3, 0, 1, 9);
        // The device clock jumps more than a week in both directions, and neither may bring a new
        // day or energy.
        for (const char* clock : {"+200h", "-200h"}) {
            Do(std::string("set clock ") + clock);
            VisitMap();
            EXPECT_EQ(left(), used);
            EXPECT_NEAR(energy(), 10, 1);
        }
        // Midnight passes over an open screen, or in a battle.
        Do("expect not DungeonButton/dot\ntap MoreButton\nexpect not GiftButton/dot\nexpect not "
           "VideosButton/dot");
        Do(kNights[static_cast<size_t>(day - 1) % std::size(kNights)]);
        VisitMap();
        // Exactly one call for each night, whatever was open and however often the map was
        // visited.
        EXPECT_EQ(midnights, day);
    }
    EventManager::DayBegan -= count;
    EXPECT_EQ(Rubies(), rubies + 280 + 40);
    // The three videos pay 40 + 60 + 80 = 180 a day.
    EXPECT_EQ(Topaz(), topaz + 160 + 8 * 180);
}

TEST_F(EachDay, TheCalendarOpensByItselfOnceADayAndBeginsAnewAfterFourWeeks) {
    // Allows the calendar to open by itself.
    Play::Set("calendar gift");
    Open("GiftCalendarScene");
    Do("wait 0.5\nback");
    // A second visit to the map on the same day must not open it again.
    VisitMap();
    EXPECT_NE(SSSceneManager::Instance().GetCurrentScreen(), "GiftCalendarScene");
    SSSceneManager::Instance().BackToScreen();
    // The next gift is the 28th, the last of four weeks. It stands in cell day_7, and the day
    // after the cycle starts at Day 1.
    User().Daily.GiftCalendar.giftsTaken = 27;
    Do("set offers held\nwait 1\nset ads none\ntap MoreButton\ntap GiftButton\nexpect day_7/day Day 28");
    Take("tap day_7");
    Do("back\ntap MoreButton\ntap GiftButton\nexpect day_7/done\nback\nlater 72 h");
    VisitMap();
    Do("tap MoreButton\ntap GiftButton\nexpect day_1/day Day 1\nexpect day_1/today\nexpect day_2/lock");
}

TEST_F(EachDay, TheCalendarWaitsForTheConnection) {
    ASSERT_EQ(Play::Set("network off"), "");
    Open("WorldMap");
    Do("wait 1.5");
    // Runs the action of the settings row itself instead of tapping through the settings.
    FeatureRow<SettingKind>::Where(&SettingKind::type, TypeBtnSetting::CheckIn).at(0)->action();
    // The popup stays open while the network returns, and has to fill itself without being opened
    // again.
    Do("wait 0.5\nexpect GiftCalendarScene/offline\nexpect not day_1\nset network on\nuntil day_1/today 10\n"
       "expect not GiftCalendarScene/offline");
}

// The network goes and comes while he looks at the map.
TEST_F(EachDay, WhatNeedsANetworkCallsNobodyWithoutOne) {
    Open("WorldMap");
    Do("won 9\nwait 1\nlater 1 d");
    VisitMap();
    // The third round shows that the dots come back and were not lost for good.
    for (const bool isOnline : {true, false, true}) {
        SCOPED_TRACE(isOnline);
        const std::string expected = isOnline ? "expect " : "expect not ";
        // The dungeon keeps its dot in all three rounds, as it can be entered without a network.
        Do(std::string("set network ") + (isOnline ? "on" : "off") +
           "\nwait 1\ntap MoreButton\nwait 0.5\nexpect DungeonButton/dot");
        for (const char* button : {"EventsButton", "GiftButton", "VideosButton", "SpinButton", "BtnMenuShop"})
            Do(expected + button + "/dot");
        Do("back\nwait 0.5");
    }
}

TEST_F(EachDay, OneLookAnswersAnInvitationButNoGift) {
    Open("WorldMap");
    Do("wait 1\nlater 1 d");
    VisitMap();
    const std::string calls = "\ntap MoreButton\nwait 0.5\nexpect SpinButton/dot\nexpect MineButton/dot";
    // Looking at the wheel and at the dungeon is enough to put out their dots, though nothing was
    // spun or played. The mine was only looked at and still holds its crystals, so it keeps
    // calling. The next day all three call again.
    Do("expect DungeonButton/dot" + calls + "\ntap SpinButton\nuntil SpinScene\nwait 0.5\nback\nwait 1\n" +
       "tap DungeonButton\nuntil DailyDungeonScene\nwait 0.5\nback\nwait 1\n" +
       "tap MoreButton\nwait 0.5\ntap MineButton\nwait 0.5\nback\nwait 1\n" +
       "expect not DungeonButton/dot\ntap MoreButton\nwait 0.5\nexpect not SpinButton/dot\n" +
       "expect MineButton/dot\nback\nlater 1 d\nwait 2\nexpect DungeonButton/dot" + calls);
}

TEST_F(EachDay, WhileAGiftFliesItsCounterStandsBesideTheTitle) {
    Open("WorldMap");
    Enter("GiftButton");
    // Stops while the gift is still on its way, since the counter is lit only for that time.
    Do("wait 0.5\ntap day_1\nuntil RequirePopupAdsIngameScene\nwait 0.5\n"
       "tap RequirePopupAdsIngameScene/no\nuntil gem/lit 3\nwait 0.3\nexpect gem/lit");
    // Both boxes are turned into screen coordinates, each through its own canvas, because
    // positions inside two canvases can't be compared directly.
    auto boxOf = [](const SceneObject& object) {
        return object.GetInParents<Canvas>()->ToScreen(object).BoundsOf(object.LocalRect());
    };
    const Rect title = boxOf(*world.Root().FindByName("heading"));
    int count = 0;
    world.Root().ForEach<CountsGains>([&](CountsGains& counter) {
        // A counter at rest is passed over; the count at the end makes sure that one was really
        // measured.
        if (!counter.IsCounting()) return;
        const Rect box = boxOf(*counter.Object().FindByName("lit"));
        EXPECT_LT(box.Right(), title.x);
        EXPECT_GT(box.x, 0);
        ++count;
    });
    EXPECT_EQ(count, 1);
}

TEST_F(EachDay, EnergyFliesWhenItIsGivenAndNotWhenItComesBack) {
    OpenQuietMap();
    // Energy goes from 30 to 28 and gains one each five minutes, to 29 and 30, without lighting
    // the counter. Only the three that are granted at the end light it.
    Do("grant Stamina 0 -2\nwait 1\ntap SettingsButton\nlater 5 m\nuntil energy/amount >= 29 2\nwait 0.2\n"
       "expect not energy/lit\nback\nwait 1\nlater 5 m\nuntil energy/amount >= 30 2\nwait 0.2\n"
       "expect not energy/lit\ngrant Stamina 0 -9\nwait 2\ngrant Stamina 0 3\nwait 0.2\nexpect energy/lit");
}

// Two fingers can reach the day before the question covers it.
TEST_F(EachDay, TheGiftPaysOnceOrTwiceForAVideo) {
    Open("WorldMap");
    Do("set ads watch");
    Enter("GiftButton");
    const double before = Rubies();
    // Two direct calls in one frame, as fast as two fingers. Only one question may follow, and
    // only one gift be taken.
    Find<DailyGiftItemUI>("day_1").OnClickBtn();
    Find<DailyGiftItemUI>("day_1").OnClickBtn();
    Do("until RequirePopupAdsIngameScene\nwait 1\ntap RequirePopupAdsIngameScene/yes\nwait 8\nback\nwait "
       "2\nback\n"
       "wait 2\nexpect not RequirePopupAdsIngameScene");
    // The gift is 40, doubled by the video.
    EXPECT_EQ(Rubies(), before + 80);
    EXPECT_EQ(User().Daily.GiftCalendar.giftsTaken, 1);
}

TEST_F(EachDay, AVideoGiftNeedsItsWholeVideoUnlessItIsEarnedAlready) {
    Open("WorldMap");
    const double before = Topaz();
    // The video is broken off, so the tap ends in a notice and pays nothing.
    Do("set ads skip");
    Enter("VideosButton");
    Do("tap video_1/watch\nuntil NotifyPopupScene\nwait 4");
    EXPECT_EQ(Topaz(), before);
    // Notes a gift whose video was already seen. It pays although videos are still broken off, is
    // used up by that, and takes none of the day's three.
    User().AdsData.rewardVideo.NoteEarnedGift(true, static_cast<int>(RewardVideoType::WorldMapReward0));
    Take("tap video_1/watch");
    EXPECT_EQ(Topaz(), before + 40);
    EXPECT_FALSE(User().AdsData.rewardVideo.HasEarnedGift());
    EXPECT_EQ(User().Daily.Ads.rewardVideosLeft, 3);
}

TEST_F(EachDay, AMemberTakesWhatWaitsAndThreeGiftsWithoutVideosAndNoFourth) {
    Open("WorldMap");
    Do("set store confirm\nwait 1");
    IAPManager::Instance().Buy(BaseData::Instance().GetTableRow<TableKind::MEMBERSHIP_BUNDLE>(0)->productID,
                               {});
    // No video can be shown from here on, so whatever is paid comes from the membership.
    Do("set ads none");
    Enter("VideosButton");
    const double before = Topaz();
    TestQuests probes;
    probes.Add("COUNT WATCH_ADS");
    User().AdsData.rewardVideo.NoteEarnedGift(true, static_cast<int>(RewardVideoType::WorldMapReward0));
    // video_1 comes twice: first it hands out the gift that was waiting, then the day's own. That
    // makes 40 + 40 + 60 + 80.
    for (const char* video : {"video_1", "video_1", "video_2", "video_3"})
        Take(std::string("tap ") + video + "/claim");
    // The handler is called directly, to show that a fourth gift is refused there too and not only
    // by a missing button.
    Find<RewardVideoItemUI>("video_3").OnClickFreeBtn();
    EXPECT_EQ(Topaz(), before + 40 + 40 + 60 + 80);
    // The three free gifts count as watched for quests; the waiting one adds nothing.
    EXPECT_EQ(probes["COUNT WATCH_ADS"], 3);
}

TEST_F(EachDay, TheMineFillsIsCollectedDeepenedAndHurried) {
    Open("WorldMap");
    TestQuests probes;
    probes.Add("UPGRADE CRYSTAL_MINE");
    const double rubies = Rubies(), topaz = Topaz();
    Do("set ads watch");
    Enter("MineButton");
    // A new player's mine is full, at 80.
    Do("expect store/label 80/80\ntap collect\nwait 2");
    // The empty mine answers with a notice. The device clock fills nothing, while three true hours
    // bring 30, ten an hour.
    Do("expect not double\ntap collect\nuntil NotifyPopupScene\nwait 3\n"
       "set clock +200h\nwait 0.1\nexpect store/label 0/80\nlater 3 h\nwait 0.1");
    Do("expect store/label 30/80\ntap double\nwait 8");
    // The first 80, then 30 doubled by a video.
    EXPECT_EQ(Topaz(), topaz + 80 + 60);

    Do("grant Ruby 0 100");
    // Two calls at once again. Every question is answered with yes, but the price of 60 may be
    // taken only once.
    for (int finger = 0; finger < 2; ++finger)
        Find<CrystalMineScene>("CrystalMinePopup").OnClickUpgradeButton();
    Do("wait 1\ntap RequirePopupScene/yes\nwait 1\ntap RequirePopupScene/yes\nwait 4\nexpect not collect");
    EXPECT_EQ(Rubies(), rubies + 100 - 60);
    // It takes two hurries to finish this upgrade: after the first the mine is still at level 1.
    // At level 2 it holds up to 120.
    Do("later 1 h\ntap hurry\ntap RequirePopupScene/yes\nwait 8\nexpect level Level 1\n"
       "tap hurry\ntap RequirePopupScene/yes\nwait 8\nexpect level Level 2\nexpect store/label 10/120");
    EXPECT_EQ(probes["UPGRADE CRYSTAL_MINE"], 2);

    // Not enough for the next level, so the yes leads to the shop and no upgrade begins.
    User().MoneyData.SetRuby(119);
    Do("tap upgrade\ntap RequirePopupScene/yes\nuntil ShopScene");
    EXPECT_FALSE(User().CrystalMine.IsUpgrading());
}

TEST_F(EachDay, TheMineOutlastsAWrongClockAndItsLastLevel) {
    Open("WorldMap");
    MineData& mine = User().CrystalMine;
    const int64_t year = TimeManager::Instance().NowInSeconds() + 365 * 86400;
    // Both times lie a year ahead, as a wrong clock would have left them. What is stored must
    // neither shrink nor be lost, and the upgrade must not wait out the whole year: twenty hours
    // are enough.
    mine.lastCollect = mine.finishUpgrade = year;
    mine.SetStorage(7);
    EXPECT_EQ(mine.GetCrystalToCollect(), 7);
    EXPECT_FALSE(mine.FinishDueUpgrade());
    Do("later 20 h");
    EXPECT_TRUE(mine.FinishDueUpgrade());
    // The store filled up to 80, the limit of level 1, before the level rose.
    EXPECT_EQ(std::pair(mine.level, mine.currentStorage), std::pair(2, 80)) << "banked at the old level";

    // Far more levels than exist; the mine stops at 10.
    Do("grant CrystalMineLevel 0 99\ngrant CrystalMineLevel 0 0");
    // A time long past makes an upgrade due at the last level. It is closed as finished, and the
    // level stays.
    mine.finishUpgrade = 1;
    EXPECT_TRUE(mine.FinishDueUpgrade());
    EXPECT_EQ(mine.level, 10);
}

TEST_F(EachDay, TheDungeonTellsWhyADoorStaysShut) {
    Open("WorldMap");
    // Goes through the answers in turn: a locked difficulty explains itself, an open one leads to
    // the choice of heroes, and without energy the door gives a notice and then shows that it
    // rests. A day later both entries are back.
    Do("tap DungeonButton\ntap dungeon_tab/enter\nexpect not normal/lock\ntap nightmare/lock\n"
       "until NotifyPopupScene\nwait 3\ntap normal/go\nuntil SelectHeroScene\nwait 0.5\nback\n"
       "grant DailyDungeonTopazEnergy 0 -2\ntap normal/go\nuntil NotifyPopupScene\nwait 3\n"
       "back\nexpect dungeon_tab\ntap dungeon_tab/enter\nexpect normal/rests\nback\n"
       "later 24 h\ntap dungeon_tab/enter\nexpect dungeonEnergy/amount 2\nexpect not normal/rests\n"
       "tap to_card\ntap 52 38\nuntil WorldMap");
}

TEST_F(EachDay, WhoBeganOfflineIsToldSoAtTheMineAndLetIntoTheDungeon) {
    ASSERT_EQ(Play::Set("network off"), "");
    Open("WorldMap");
    Enter("MineButton");
    // The mine refuses to pay without a network, while the dungeon lets him in.
    Do("tap collect\nuntil NotifyPopupScene");
    Do("wait 6\nback\ntap DungeonButton\ntap dungeon_tab/enter\nexpect not clock\ntap normal/go\n"
       "until SelectHeroScene 3\nwait 0.5\nback\nset network on\nwait 5\nexpect dungeonEnergy/amount 2");
}

TEST_F(EachDay, AfterAMonthWithoutANetworkTheDungeonSaysThatItNeedsOne) {
    ASSERT_EQ(Play::Set("network off"), "");
    Open("WorldMap");
    // For thirty days in a row each new day gives two entries even without a network. After the
    // thirtieth no more come and the screen asks for a connection.
    for (int day = 0; day < 30; ++day) {
        EXPECT_EQ(DungeonEnergy(), 2) << day;
        Do("grant DailyDungeonTopazEnergy 0 -2\nlater 24 h\nwait 1");
    }
    Do("expect not DungeonButton/dot\ntap DungeonButton\ntap dungeon_tab/enter\nexpect clock/left This "
       "needs a network\n"
       "tap normal/rests\nuntil NotifyPopupScene\nwait 3");
    // A connection alone does not open the door: it rests until a network date has arrived.
    Do("set network on\nwait 2\nexpect normal/rests");
    NetworkDate::told = DeviceClock::MachineTime;
    Do("wait 1\nexpect dungeonEnergy/amount 2\nexpect not normal/rests\nexpect not clock");
    // This is a global, and would go on answering in later tests.
    NetworkDate::told = nullptr;
}

TEST_F(EachDay, ADungeonThatIsNotInTheScheduleIsToCome) {
    Open("WorldMap");
    Do("wait 1");
    // An empty schedule takes the dungeon away, so the button gives a notice instead of opening
    // the list.
    EventService::Instance().SetData({});
    Do("tap DungeonButton\nexpect NotifyPopupScene\nexpect not dungeon_tab");
}

using LongEachDay = EachDay;

// The caves have the enemies of map 8.
TEST_F(LongEachDay, WhoIsReadyForADifficultyWinsItsCaveAndOpensTheNext) {
    OpenQuietMap();
    // The battles are fought by the built-in player.
    App::player = "sensible";
    // One more than the day's two, since each of the three caves costs one; none is left at the
    // end.
    Do("grant DailyDungeonTopazEnergy 0 1");
    const std::tuple<DifficultyType, std::string, int> caves[] = {
        {DifficultyType::NORMAL, "normal", 60},
        {DifficultyType::NIGHTMARE, "nightmare", 100},
        {DifficultyType::HELL, "challenge", 150}};
    for (const auto& [difficulty, door, pay] : caves) {
        SCOPED_TRACE(door);
        // Takes on the heroes and strength expected of someone at map 8 in this difficulty, so a
        // change of balance can make this test fail.
        const ExpectedPlayer player = Settings<ExpectedPlayers>().At(8, difficulty);
        player.Become();
        int slot = 0;
        // Each mode remembers its own choice of heroes, so they are placed for the dungeon here.
        for (int id : player.heroes)
            User().SettingData.SetSlotHeroId(GameMode::DAILY_DUNGEON_TOPAZ, static_cast<SlotType>(slot++),
                                             id);
        const double before = Topaz();
        // Holds for the later caves only because the round before was won, so the order of the
        // table matters.
        ASSERT_TRUE(User().Daily.DailyDungeon.IsDifficultyUnlocked(difficulty));
        Do("tap DungeonButton\ntap dungeon_tab/enter\ntap " + door +
           "/go\nuntil SelectHeroScene/title\nwait 0.5\n"
           "tap StartButton\nuntil RewardPopupScene 900\nwait 3\ntap HomeButton\nuntil WorldMap 20\nwait 1");
        EXPECT_EQ(Topaz(), before + pay);
    }
    EXPECT_EQ(DungeonEnergy(), 0);
}

TEST_F(EachDay, AnEventsDayAnswersOnlyWhileItIsDue) {
    Open("WorldMap");
    std::vector<std::string> faults;
    // A small cell written in the test itself; its parts are found by the names after the # signs.
    const auto model = ReadSceneText("day.xml", R"(<Object name="event_day" rect="center 0 0 150 200">
        <Image sprite="UI/card"/><Button/><CheckInItemUI dayLb="#words" check="#taken" effectGo="#due"/>
        <Object name="words"><Label/></Object><Object name="taken"/><Object name="due"/></Object>)",
                                     faults);
    ASSERT_EQ(faults, std::vector<std::string>());
    // Any open popup will do: the cell only needs a living parent on the screen to be tapped.
    Do("popup CrystalMinePopup\nwait 0.5");
    auto& day = *model->Instantiate(*world.Root().FindByName("collect")->Parent()).Get<CheckInItemUI>();
    int chosen = 0;
    const Callback<CheckInItemUI&> choose(&day, "choose",
                                          [&](CheckInItemUI& cell) { chosen += cell.DataIndex(); });
    // Not taken and due, so the tap is answered. Below it is taken and no longer due.
    day.SetData(3, "Day 3", false, true, choose);
    Do("expect event_day/words Day 3\ntap event_day");
    day.SetData(4, "Day 4", true, false, choose);
    // Here the tap has to fail, so the script is run directly and must return a complaint.
    EXPECT_NE(play.RunText("taken", "tap event_day"), "");
    // The sum of the chosen days: 7 would mean that the second tap was answered too.
    EXPECT_EQ(chosen, 3);
}

TEST_F(EachDay, TheSecretVideoOfABattlePaysWhileItIsOffered) {
    Open("WorldMap");
    // A battle begins without the offer, so the button seen later comes from the call below.
    Do("set ads watch\ntap DungeonButton\ntap dungeon_tab/enter\ntap normal/go\ntap StartButton\n"
       "until PauseButton\nwait 6\nexpect not SecretVideoButton");
    const double before = Rubies();
    Find<BattleSecretRewardAds>("secret_offer").Show();
    // The button must still answer after nine and a half seconds, and goes away once it has paid.
    Do("wait 9.5\ntap SecretVideoButton\nuntil RewardGiftPopupScene 15\nexpect not SecretVideoButton");
    EXPECT_GE(Rubies(), before + 5);
}

}  // namespace
