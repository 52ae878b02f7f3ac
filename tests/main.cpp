/*
 * Runs the whole test program: it hooks a listener into Google Test that gives each test the same
 * starting clock with the tutorial off, and puts the shared static state back after it.
 */
#include <gtest/gtest.h>

#include "battle/flow/game_play_utils.h"
#include "data/player_view.h"
#include "engine/storage/disk_state.h"
#include "framework/time/time_manager.h"
#include "home/world_map.h"
#include "platform/device_clock.h"
#include "player/base_user.h"
#include "quests/quest_manager.h"

// No test meets the player, the clock or the way home of the one before it.
struct ForgetThePlayer : testing::EmptyTestEventListener {
    void OnTestStart(const testing::TestInfo&) override {
        using namespace std::chrono;
        TutorialData::isSwitchedOff = true;  // only the tests of the tutorial switch it on
        // Time runs on from the same moment in each test, and by steady_clock, so a change of the
        // system's time cannot shift it.
        DeviceClock::utcNow = [start = steady_clock::now()] {
            return DeviceClock::kRehearsalStart + duration_cast<milliseconds>(steady_clock::now() - start);
        };
    }
    // Comes after the fixture's TearDown, which may therefore still use the player.
    void OnTestEnd(const testing::TestInfo&) override {
        PlayerView::SetCurrent(nullptr);
        BaseUser::Forget();
        QuestManager::Reset();
        DiskState::found = DiskState::Found::Whole;
        DiskState::fault = DiskState::Fault::None;
        TimeManager::Reset();
        AutoCast::IsAutoPlay = false;
        DailyBackupAndRestore::isJustRestore = false;
        WorldMapScene::hasWonHalloween = WorldMapScene::hasWonChristmas = false;
        WorldMapScene::hasWonNewYear = WorldMapScene::goesOnToTournament = false;
        WorldMapScene::holdsPopupsBack = false;
    }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    // The list of listeners takes ownership and deletes it.
    testing::UnitTest::GetInstance()->listeners().Append(new ForgetThePlayer);
    return RUN_ALL_TESTS();
}
