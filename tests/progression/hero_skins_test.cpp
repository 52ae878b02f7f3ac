#include "progression/heroes/hero_skins.h"

#include <gtest/gtest.h>

#include "data/records/heroes.h"
#include "framework/scene/scene_manager.h"
#include "player/new_player_test.h"

namespace {

struct EmptyGame : SSSceneManager {
    static void Describe(Type<EmptyGame>& t) { t.Base<SSSceneManager>(); }
    void OnFirstSceneLoad() override {}
};

struct HeroSkinsTest : NewPlayerTest {
    void SetUp() override {
        NewPlayerTest::SetUp();
        Screen::SetSize({1280, 720});
        world.Create("Boot").Add<EmptyGame>();
        Frames(1);
        SSSceneManager::Instance().HideLoading();
        SSSceneManager::Instance().PopUp("HeroScene");
        Frames(60);
    }
    void Frames(int count) {
        for (int i = 0; i < count; ++i) world.RunFrame(World::kStep);
    }
    void Tap(const char* name) {
        SceneObject* control = world.Find(name);
        ASSERT_TRUE(control && control->IsActive()) << name;
        const Vec2 place =
            control->GetInParents<Canvas>()->ToScreen(*control).Apply(control->LocalRect().Center());
        Touches::Move(0, place, true);
        Touches::Move(0, place, false);
        Frames(40);
    }
};

TEST_F(HeroSkinsTest, ALookIsBoughtWornAndTakenOffAgain) {
    BaseUser& user = BaseUser::Instance();
    const auto& hero = *BaseData::Instance().GetLocalData<LocalDataType::Hero>(0);
    const float health = hero.Total().health;
    user.MoneyData.SetTopaz(2600);
    Tap("skins_tab");
    Tap("SkinItem1");
    EXPECT_EQ(user.Accessories.GetSkinIdCurrent(0), 0);  // only tried on
    Tap("BuySkinButton");
    Tap("yes");
    EXPECT_EQ(user.MoneyData.Topaz(), 100);
    EXPECT_EQ(user.Accessories.GetSkinIdCurrent(0), 1);
    EXPECT_GT(hero.Total().health, health);

    Tap("SkinItem0");
    Tap("WearButton");
    EXPECT_EQ(user.Accessories.GetSkinIdCurrent(0), 0);
    EXPECT_EQ(hero.Total().health, health);
    Tap("SkinItem1");
    EXPECT_FALSE(world.Find("BuySkinButton")->IsActive());  // nobody pays twice
}

}  // namespace
