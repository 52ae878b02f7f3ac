/*
 * Plays whole days of visits to the world map and checks which windows open by themselves, how
 * often, and which of them wait. Scripts move the clock, Look closes and records what has opened,
 * and Row finds the table entry whose kind decides which daily limit a window counts against.
 */
#include "home/popup_director.h"

#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/frame_clock_test.h"
#include "home/world_map.h"

namespace {

struct PopupDirectorTest : FrameClockTest {
    // The gift popup is filed under kEndedEvents instead of its scene name, hence the exchange
    // before the search. The result is null for a scene without a row, so a caller has to check it
    // before reading the kind.
    static const WorldMapPopup* Row(const std::string& scene) {
        const auto rows = FeatureRow<WorldMapPopup>::Where(
            &WorldMapPopup::name,
            scene == SceneNameConstants::REWARD_GIFT_POPUP ? PopupDirector::kEndedEvents : scene);
        return rows.empty() ? nullptr : rows.front();
    }
    // Closes whatever has opened by itself, one after the other.
    void Look(std::vector<std::string>& opened) {
        // Ends only when a wait leaves the map on top; each back closes one window and the wait
        // after it gives the next one time to open. Names are appended to what the list already
        // holds, so several visits can share one list.
        for (Do("wait 2"); SSSceneManager::Instance().GetCurrentScreen() != SceneNameConstants::WORLD_MAP;
             Do("back\nwait 2")) {
            const std::string scene = SSSceneManager::Instance().GetCurrentScreen();
            // What has ended is told in one go, however much it is.
            if (opened.empty() || scene != SceneNameConstants::REWARD_GIFT_POPUP || opened.back() != scene)
                opened.push_back(scene);
        }
    }
};

// He comes three times in the morning and once in the evening, wins a map a day and buys nothing.
struct FourWeeks : PopupDirectorTest,
                   testing::WithParamInterface<std::tuple<std::string, std::string, std::vector<int>>> {};

TEST_P(FourWeeks, BringAGiftADayAndNeverMoreThanTwoWindowsBesideIt) {
    const auto& [begin, season, daysOfSeason] = GetParam();
    ASSERT_EQ(Play::Set("date " + begin), "");
    Open("WorldMap");
    Do("set calendar due");
    std::map<std::string, std::vector<int>> days;  // by the scene
    for (int day = 0; day < 28; ++day) {
        BaseUser::Instance().ProgressData.GetMap(day + 1)->star = 2;
        std::vector<std::string> opened;
        Look(opened);  // he has slept over the open map
        for (int visit = 0; visit < 4; ++visit) {
            // The first three visits follow one another; 10 hours pass before the fourth and 14
            // after it, so each round moves the clock on by a full day.
            if (visit == 3) Do("later 10 h");
            Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback");
            Look(opened);
        }
        Do("later 14 h");
        std::map<PopupKind, int> today;
        for (const std::string& scene : opened) {
            ASSERT_TRUE(Row(scene)) << scene << " on day " << day;
            // A kind that did not open today is created with 0 when it is read below, so the
            // limits can be checked on such days too.
            ++today[Row(scene)->kind];
            days[scene].push_back(day);
        }
        EXPECT_EQ(today[PopupKind::Gift], 1) << day;
        EXPECT_LE(today[PopupKind::Offer], 1) << day;
        EXPECT_LE(today[PopupKind::Offer] + today[PopupKind::Event] + today[PopupKind::Notice], 2) << day;
    }
    // Compares each opening of an offer with the one before: days 3 and 10 pass, days 3 and 9
    // fail. Row cannot be null here, since the ASSERT above has checked each scene.
    for (const auto& [scene, opened] : days)
        for (size_t i = 1; Row(scene)->kind == PopupKind::Offer && i < opened.size(); ++i)
            EXPECT_GE(opened[i] - opened[i - 1], 7) << scene;
    EXPECT_EQ(days[season], daysOfSeason);
}
// Days count from 0: with the begin 2027-10-18, the 2 means October 20 and the 15 means November
// 2.
INSTANTIATE_TEST_SUITE_P(Seasons, FourWeeks,
                         testing::Values(std::tuple("2027-10-18", "EventVirenScene", std::vector{2, 15}),
                                         std::tuple("2027-12-10", "EventChristmasScene", std::vector{4, 17}),
                                         std::tuple("2027-12-27", "EventNewYearScene", std::vector{2, 15})));

TEST_F(PopupDirectorTest, WhatHeWasPaidTakesNoEventsPlace) {
    ASSERT_EQ(Play::Set("date 2027-03-02"), "");
    Open("WorldMap");
    Do("wait 1");
    const WorldMapPopup notice{.kind = PopupKind::Notice, .name = "which_game"};
    for (std::string_view paid : {PopupDirector::kEndedEvents, std::string_view("late_prizes")}) {
        // Notes add up, so in the second pass both names are noted on the same day and a notice
        // must still be allowed.
        PopupDirector::Note(paid);
        EXPECT_TRUE(PopupDirector::MayOpen(notice)) << paid;
    }
}

TEST_F(PopupDirectorTest, ADayThatBeginsBelowAWindowIsAnnouncedWhenThatCloses) {
    ASSERT_EQ(Play::Set("date 2027-03-02"), "");
    Open("WorldMap");
    const std::string gift(SceneNameConstants::GIFT_CALENDAR);
    Do("set calendar gift\nset offers due\nwait 1");
    std::vector<std::string> opened;
    for (const char* window : {"tap SettingsButton", "back"}) {
        // Clears the map first, so that the window under test opens over it and the list holds
        // only what comes after the day has changed.
        Look(opened);
        opened.clear();
        Do(std::string(window) + "\nwait 1\nlater 24 h\nwait 3\nexpect not " + gift + "\nback\nwait 1");
        Look(opened);
        // Exactly one: the gift is neither lost below the window nor shown twice.
        EXPECT_EQ(std::ranges::count(opened, gift), 1) << window;
    }
}

}  // namespace
