#include <gtest/gtest.h>

#include "data/player_view.h"
#include "player/base_user.h"

// No test meets the player of the one before it.
struct ForgetThePlayer : testing::EmptyTestEventListener {
    void OnTestEnd(const testing::TestInfo&) override {
        PlayerView::SetCurrent(nullptr);
        BaseUser::Forget();
    }
};

int main(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    testing::UnitTest::GetInstance()->listeners().Append(new ForgetThePlayer);
    return RUN_ALL_TESTS();
}
