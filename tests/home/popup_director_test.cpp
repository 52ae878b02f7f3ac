#include "home/popup_director.h"

#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/game_clock.h"
#include "home/frame_clock_test.h"
#include "home/world_map.h"

namespace {

struct PopupDirectorTest : FrameClockTest {
    static const WorldMapPopup* Row(const std::string& scene) {
        const auto rows = HomeRow<WorldMapPopup>::Where(&WorldMapPopup::name, scene);
        return rows.empty() ? nullptr : rows.front();
    }
    // Comes home from another screen, closes whatever opens by itself, and answers its name.
    std::string Visit() {
        Do("tap BtnMenuUpgrade\nuntil UpgradeScene\nwait 0.5\nback\nwait 2");
        const std::string opened = SSSceneManager::Instance().GetCurrentScreen();
        if (opened != SceneNameConstants::WORLD_MAP) Do("back\nwait 0.7");
        return opened;
    }
};

// He comes three times in the morning and once in the evening, wins a map a day and buys nothing.
TEST_F(PopupDirectorTest, FourWeeksBringAGiftADayAndNeverMoreThanTwoWindowsBesideIt) {
    for (const char* begin : {"2027-10-18", "2027-12-10"}) {
        SCOPED_TRACE(begin);
        ASSERT_EQ(Play::Set(std::string("date ") + begin), "");
        Open("WorldMap");
        Do("set calendar due");
        std::map<std::string, std::vector<int>> days;  // by the scene
        for (int day = 0; day < 28; ++day) {
            BaseUser::Instance().InfoData.GetMap(day + 1)->star = 2;
            std::map<PopupKind, int> today;
            for (int visit = 0; visit < 4; ++visit) {
                if (visit == 3) Do("later 10 h");
                const std::string opened = Visit();
                if (opened == SceneNameConstants::WORLD_MAP) continue;
                ASSERT_TRUE(Row(opened)) << opened;
                ++today[Row(opened)->kind];
                days[opened].push_back(day);
            }
            Do("later 14 h");
            EXPECT_EQ(today[PopupKind::Gift], 1) << day;
            EXPECT_LE(today[PopupKind::Offer], 1) << day;
            EXPECT_LE(today[PopupKind::Offer] + today[PopupKind::Event] + today[PopupKind::Notice], 2) << day;
        }
        for (const auto& [scene, opened] : days)
            for (size_t i = 1; Row(scene)->kind == PopupKind::Offer && i < opened.size(); ++i)
                EXPECT_GE(opened[i] - opened[i - 1], 7) << scene;
        const char* season = begin[6] == '0' ? "EventVirentScene" : "EventChristmasScene";
        EXPECT_EQ(days[season], (begin[6] == '0' ? std::vector{2, 15} : std::vector{4, 17}));
        for (const auto& [scene, opened] : days) {
            std::string line = scene + ":";
            for (int day : opened) line += " " + std::to_string(day);
            std::printf("%s\n", line.c_str());
        }
        TearDown(), SetUp();
    }
}

}  // namespace
