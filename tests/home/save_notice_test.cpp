/*
 * Sets the state of the player's record by hand in the static fields of DiskState and checks what
 * the player is told. On the title the notice comes at Boot or through ShowOnTitle; over the map
 * and in battle it comes by itself once a fault is set, and it holds the time scale at 0 until it
 * is closed.
 */
#include "home/save_notice.h"

#include "framework/popups/common_popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "home/title_test.h"

namespace {

using Found = DiskState::Found;
using Fault = DiskState::Fault;

struct SaveNoticeTest : TitleTest {
    // The fields are static and outlive the fixture, so a fault left in them would greet the next
    // test.
    void TearDown() override {
        DiskState::found = Found::Whole;
        DiskState::fault = Fault::None;
        TitleTest::TearDown();
    }
    // Gives "no popup" for one that is absent or inactive, so a failed search for words prints
    // that instead of reading through a null pointer.
    template <class Popup>
    std::string Text() {
        const Popup* popup = world.FindComponent<Popup>();
        return popup && popup->IsActive() ? popup->lbText->Text() : "no popup";
    }
};

TEST_F(SaveNoticeTest, TheTitleSaysWhatIsWrongWithTheRecord) {
    // Set before Boot, so the title has to find the fault without a call to ShowOnTitle.
    DiskState::fault = Fault::DiskFull;
    LoadScene("Boot", world.Root());
    Do("until touch_to_play\nexpect NotifyRequirePopupScene");
    EXPECT_NE(Text<NotifyRequirePopupScene>().find("is full"), std::string::npos);

    DiskState::file = "/home/ada/player.db";
    // Day 200 counted from 1970-01-01 is July 20, as July 1 is day 181; the Copy case below looks
    // for that date.
    DiskState::copiedAt = std::chrono::system_clock::from_time_t(86400 * 200);
    struct Case {
        Found found;
        Fault fault;
        const char* words;
    };
    for (const Case& c : {Case{Found::Whole, Fault::NoAccess, "cannot write to /home/ada/player.db"},
                          Case{Found::Copy, Fault::None, "1970-07-20"},
                          Case{Found::Broken, Fault::None, "Settings > Backup > Restore"}}) {
        // The last notice has to be gone first, or the next until would be met by the old one.
        Do("back\nuntil not NotifyRequirePopupScene");
        DiskState::found = c.found;
        DiskState::fault = c.fault;
        SaveNotice::Instance().ShowOnTitle();
        Do("until NotifyRequirePopupScene\nwait 1");
        EXPECT_NE(Text<NotifyRequirePopupScene>().find(c.words), std::string::npos)
            << Text<NotifyRequirePopupScene>();
    }
    Do("back\nuntil not NotifyRequirePopupScene");

    // There is no way on from here but out.
    DiskState::found = Found::InUse;
    SaveNotice::Instance().ShowOnTitle();
    Do("until ForceUpdatePopup\nback\nwait 1\nexpect ForceUpdatePopup");
    EXPECT_NE(Text<ForceUpdatePopupScene>().find("already running"), std::string::npos);
    SSSceneManager& scenes = SSSceneManager::Instance();
    // The popup ignores back, so the test has to close it through the scene manager before the
    // next state can show its own.
    scenes.CloseScene(*scenes.GetController("ForceUpdatePopup"), true);
    Do("until not ForceUpdatePopup\nwait 1");
    DiskState::found = Found::Later;
    SaveNotice::Instance().ShowOnTitle();
    Do("until ForceUpdatePopup\nwait 1\nexpect ForceUpdatePopup There is a newer version. Please get it to "
       "go on.");
}

TEST_F(SaveNoticeTest, ABattleWaitsUntilThePlayerHasReadThatNothingIsSaved) {
    Open("WorldMap");
    // A scale other than 1 shows that closing the notice restores the earlier value and not a
    // default.
    TimeManager::SetTimeScale(2);
    DiskState::fault = Fault::DiskFull;
    Do("until NotifyRequirePopupScene\nwait 1");
    EXPECT_EQ(TimeManager::GetTimeScale(), 0);
    // The fault is still set during the wait of 3, yet a notice once read does not return.
    Do("back\nuntil not NotifyRequirePopupScene\nwait 3\nexpect not NotifyRequirePopupScene");
    EXPECT_EQ(TimeManager::GetTimeScale(), 2);

    // A scene held the battle when the notice came, and ends below it.
    TimeManager::SetTimeScale(0);
    DiskState::fault = Fault::NoAccess;
    Do("until NotifyRequirePopupScene\nwait 1");
    // Changed while the notice is open: closing it must leave this 2 and not bring back the 0 that
    // held when it came.
    TimeManager::SetTimeScale(2);
    Do("back\nuntil not NotifyRequirePopupScene");
    EXPECT_EQ(TimeManager::GetTimeScale(), 2);
}

TEST_F(SaveNoticeTest, ABattleThatOpensMeanwhileTakesNoNoticeAway) {
    OpenQuietMap();
    DiskState::fault = Fault::DiskFull;  // just before he leaves the map
    // The battle takes the first notice off the screen unread, so it has to come again there; only
    // the back that follows settles it.
    Do("until NotifyRequirePopupScene\nbattle 1\nuntil GoldLabel 30\nuntil NotifyRequirePopupScene\nwait 2");
    Do("back\nuntil not NotifyRequirePopupScene\nwait 3\nexpect not NotifyRequirePopupScene");

    SSSceneManager::Instance().GoHome();  // while the next screen comes
    // Another fault than before, since the full disk has been read already. It is set before the
    // map is there, and the last expect checks that the notice outlasts the change of screen.
    DiskState::fault = Fault::NoAccess;
    Do("until WorldMap\nuntil NotifyRequirePopupScene\nwait 1\nexpect NotifyRequirePopupScene");
}

}  // namespace
