/*
 * Buys or claims a reward by script and checks that the first picture flying to its counter starts
 * from the reward's own picture, not from the tapped button.
 */
#include "home/title_test.h"

namespace {

struct Gains : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        OpenQuietMap();
        Do("set store confirm\nwait 1");
    }
    // Goes through the object's own canvas, so that places on different canvases can be compared
    // in screen units.
    static Vec2 PlaceOf(const SceneObject& object) {
        return object.GetInParents<Canvas>()->ToScreen(object).Apply(object.LocalRect().Center());
    }
};

TEST_F(Gains, FlyFromTheirPictureAndNotFromTheButton) {
    const struct {
        const char *steps, *counter, *things;
        int place;  // of the picture among them
    } cases[] = {
        {"buy membership0\nwait 3\npopup RewardVideoScene\nwait 0.6\ntap video_1/claim", "crystal",
         "video_1/gift", 0},
        {"popup ShopStarterPack\nwait 0.6\ntap buy\nuntil RewardGiftPopupScene", "gem",
         "RewardGiftPopupScene/gifts", 1},
    };
    for (const auto& [steps, name, things, place] : cases) {
        Do(steps);
        const SceneObject& counter = *Play::FindShown(std::string("WorldMap/") + name);
        const SceneObject* first = nullptr;
        // Steps single frames and stops at the first active flier, as it is near its start only
        // before it has flown on; after 60 frames the search gives up.
        for (int frame = 0; frame < 60 && !first; ++frame) {
            world.RunFrame(World::kStep, 1);
            for (int i = 0; i < counter.ChildCount(); ++i)
                if (counter.Child(i).name.starts_with("flier") && counter.Child(i).IsSelfActive())
                    first = &counter.Child(i);
        }
        ASSERT_TRUE(first) << name;
        const Vec2 way = PlaceOf(*first) - PlaceOf(Play::FindShown(things)->Child(place));
        EXPECT_LT(std::hypot(way.x, way.y), 80) << name;
        Do("wait 2\nback\nwait 0.6");
    }
}

}  // namespace
