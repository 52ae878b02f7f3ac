#include "home/world_map.h"

#include <gtest/gtest.h>

#include "battle/flow/start_game_data.h"
#include "data/lock_scene.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"
#include "player/base_user.h"

namespace {

struct WorldMapTest : testing::Test {
    World world;
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    void SetUp() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
    }
    void TearDown() override {
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        LockScene::Reset();
    }
    void Open(const std::string& whatFollows) {
        LoadScene("Boot", world.Root());
        ASSERT_EQ(play.RunText("title", "until touch_to_play\ntap touch_to_play\nuntil " + whatFollows), "");
    }
};

TEST_F(WorldMapTest, FlagsTellHowFarAStageIsWonAndLeadToWhatComesNextThere) {
    Open("WorldMap");
    auto& map = *world.FindComponent<WorldMapScene>();
    struct Case {
        int star;
        const char* flag;
        int shownStars;
        DifficultyType next;
        GameMode mode;
    };
    const Case cases[] = {
        {2, "UI/stage_normal", 2, DifficultyType::NORMAL, GameMode::CAMPAIGN},
        {3, "UI/stage_normal_full", 3, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN},
        {5, "UI/stage_nightmare", 2, DifficultyType::NIGHTMARE, GameMode::CAMPAIGN},
        {6, "UI/stage_nightmare_full", 3, DifficultyType::HELL, GameMode::CHALLENGE},
        {7, "UI/stage_challenge", 1, DifficultyType::HELL, GameMode::CHALLENGE},
        {9, "UI/stage_challenge_full", 3, DifficultyType::HELL, GameMode::CHALLENGE},
    };
    int id = 0;
    for (const Case& c : cases) BaseUser::Instance().InfoData.GetMap(++id)->star = c.star;
    map.HandleReloadWorldmap(PopupCallbackType::ReloadWorldMap);

    id = 0;
    for (const Case& c : cases) {
        const ButtonMapUI& button = *map.listBtnMap[static_cast<size_t>(++id)];
        EXPECT_EQ(button.img->sprite->name, c.flag);
        int shown = 0;
        for (int i = 0; i < 3; ++i) shown += button.starsGo->Child(i).IsSelfActive();
        EXPECT_EQ(shown, c.shownStars) << c.flag;
        map.OnClickBtnMap(button);
        EXPECT_EQ(StartGameData::selectedMapId, id);
        EXPECT_EQ(StartGameData::selectedDifficulty, c.next) << c.flag;
        EXPECT_EQ(StartGameData::selectedMode, c.mode) << c.flag;
    }

    // The seventh comes next, the eighth has to wait, and behind the last one in play there is only a notice.
    EXPECT_TRUE(map.listBtnMap[7]->newGo->IsSelfActive());
    map.OnClickBtnMap(*map.listBtnMap[8]);
    map.OnClickBtnMap(*map.listBtnMap[static_cast<size_t>(LockScene::Instance().LimitNumberMap + 1)]);
    EXPECT_EQ(StartGameData::selectedMapId, 6);
    map.OnClickBtnMap(*map.listBtnMap[7]);
    EXPECT_EQ(StartGameData::selectedMapId, 7);
}

TEST_F(WorldMapTest, WhoHasNotLearnedTheGameBeginsWithThePrologue) {
    LockScene::Instance().SkipAllTutorial = false;
    Open("GoldLabel 20");
    EXPECT_EQ(StartGameData::selectedMapId, 0);
}

}  // namespace
