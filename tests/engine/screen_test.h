// A screen for tests of what is touched: the reference screen is the window, so places are pixels from its
// upper left corner.
#pragma once
#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"

struct ScreenTest : testing::Test {
    World world;
    void SetUp() override { Screen::SetSize({1280, 720}); }

    SceneObject& Show(const std::string& elements) {
        std::vector<std::string> faults;
        auto tree = ReadSceneText("test", "<Object name='screen'><Canvas/>" + elements + "</Object>", faults);
        for (const std::string& fault : faults) ADD_FAILURE() << fault;
        return world.Root().Adopt(std::move(tree));
    }
    template <class T>
    T& At(const char* name) {
        return *world.Find(name)->Get<T>();
    }
    void Run(int frames = 1) {
        for (int i = 0; i < frames; ++i) world.RunFrame(World::kStep);
    }
    void Tap(Vec2 place) {
        Touches::Move(0, place, true);
        Touches::Move(0, place, false);
        Run();
    }
};
