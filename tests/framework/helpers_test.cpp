/*
 * Checks small helpers for lists, scrolling, connection loss and single services in a world whose
 * frames are run by hand. Anything that takes time, such as scrolling or asking for the network,
 * moves on only when a test calls Frames.
 */
#include <gtest/gtest.h>

#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"

namespace {

struct Helpers : testing::Test {
    World world;
    void Frames(int count) {
        for (int i = 0; i < count; ++i) world.RunFrame(World::kStep, 1);
    }
};

TEST_F(Helpers, SplitAndFill) {
    std::vector<int> seven{1, 2, 3, 4, 5, 6, 7};
    using Groups = std::vector<std::vector<int>>;
    EXPECT_EQ(GlobalFunction::SplitList(seven, 3), (Groups{{1, 2, 3}, {4, 5, 6}, {7}}));
    // Whole groups are added until the limit is reached: 3 is below 5, 6 is not, so the 7 is left
    // out.
    EXPECT_EQ(GlobalFunction::SplitList(seven, 3, 5), (Groups{{1, 2, 3}, {4, 5, 6}}));
    EXPECT_EQ(GlobalFunction::SplitList(seven, 7, 1), Groups{seven});
    EXPECT_EQ(GlobalFunction::SplitList(std::vector<int>(), 3), Groups{});
    // Two places but only one value: the text comes back unchanged instead of throwing.
    EXPECT_EQ(GlobalFunction::Format("{0} of {1}", {1}), "{0} of {1}");
}

TEST_F(Helpers, AListScrollsToItsRow) {
    SceneObject& window = world.Create("list");
    window.SetLayout({.size = {400, 300}});
    auto& scroll = window.Add<ScrollView>();
    SceneObject& content = window.AddChild("content");
    // 1500 units of content in a window of 300 leave 1200 to scroll.
    content.SetLayout({.anchorMin = {0, 1}, .anchorMax = {0, 1}, .pivot = {0, 1}, .size = {400, 1500}});
    scroll.content = &content;
    std::vector<SceneObject*> rows;
    for (int i = 0; i < 15; ++i) {
        rows.push_back(&content.AddChild("row"));
        rows.back()->SetLayout({.anchorMin = {0, 1},
                                .anchorMax = {0, 1},
                                .pivot = {0, 1},
                                .position = {0, -100.0f * static_cast<float>(i)},
                                .size = {400, 100}});
    }
    // The point (200, -50) is the middle of a 400 by 100 row measured from its top left corner.
    // The result is its height above or below the window's position.
    auto middle = [&](int row) {
        return rows[static_cast<size_t>(row)]->Transform().Apply({200, -50}).y - window.WorldPosition().y;
    };
    ScrollExtensions::ScrollToCenterVertical(scroll, *rows[7]);
    Frames(60);
    EXPECT_NEAR(middle(7), 0, 2);
    ScrollExtensions::ScrollToCenterVertical(scroll, *rows[14]);  // no further than the end
    Frames(60);
    // At the end the window shows 1200 to 1500, with its middle at 1350. The last row's middle
    // lies at 1450, so it stays 100 below.
    EXPECT_NEAR(middle(14), -100, 2);
}

struct Phone : Device {
    // Static, so the test can still change them after handing the phone over to Device::Use.
    static inline bool hasNetwork = false;
    static inline bool answers = false;
    bool HasNetwork() override { return hasNetwork; }
    void Probe(const std::string&, std::function<void(bool)> answer) override {
        // Without an answer the callback is never called, so the caller has to cope with silence
        // and not just with a false.
        if (answers) answer(true);
    }
};

struct Asker : Referable {
    std::vector<bool> answers;
    void Answer(bool value) { answers.push_back(value); }
};

TEST_F(Helpers, WhoeverLacksAnAnswerHearsWhenTheNetIsBack) {
    Device::Use(std::make_unique<Phone>());
    auto& panel = world.Create("panel").Add<NoConnectionPanel>();
    Asker asker;
    int asked = 0;
    Connectivity::askAgain += {&asker, "ask", [&asked] { ++asked; }};
    panel.WaitForConnection({&asker, &Asker::Answer});
    Frames(90 * 60);
    EXPECT_EQ(asked, 0);
    // The asker has been told false once, and further frames without a net do not repeat it.
    EXPECT_EQ(asker.answers, std::vector{false});
    Phone::answers = true;  // the device does not know it, but an address answers
    Frames(31 * 60);
    EXPECT_EQ(asked, 1);
    Frames(60 * 60);
    EXPECT_EQ(asked, 3);
    // An address that answers is not enough: the panel also waits for the time and keeps asking
    // until then. Once the time is set, the next frame closes it and tells the asker true.
    EXPECT_TRUE(panel.IsActive());  // nobody has told the time yet
    TimeManager::Instance().Setup(DeviceClock::Now(), true);
    Frames(1);
    EXPECT_FALSE(panel.IsActive());
    EXPECT_EQ(asker.answers, (std::vector{false, true}));

    Phone::hasNetwork = true;
    panel.WaitForConnection({&asker, &Asker::Answer});
    // With network and time both known, the answer comes within the call, without a frame in
    // between.
    EXPECT_EQ(asker.answers, (std::vector{false, true, true}));
    EXPECT_FALSE(panel.IsActive());
    // Puts a plain device back, since the one in use outlasts this test.
    Device::Use(std::make_unique<Device>());
}

struct Lasting : SingletonMonoDontDestroy<Lasting> {
    static void Describe(Type<Lasting>& t) { t.Base<Component>(); }
};

TEST_F(Helpers, ASecondCopyOfAServiceRemovesItself) {
    EXPECT_TRUE(Lasting::IsNull());
    Lasting& inScene = world.Create("scene").AddChild("service").Add<Lasting>();
    // Held as a Ref because adding the second service destroys the whole object, after which the
    // Ref turns empty.
    Ref<SceneObject> second = &world.Create("next scene");
    second->Add<Lasting>();
    EXPECT_FALSE(second);
    EXPECT_EQ(&Lasting::Instance(), &inScene);
    inScene.Object().Destroy();
    EXPECT_TRUE(Lasting::IsNull());
    // With no service left, Instance makes a new one, and the second call must return that same
    // one.
    EXPECT_EQ(&Lasting::Instance(), &Lasting::Instance());
    EXPECT_FALSE(Lasting::IsNull());
}

}  // namespace
