/*
 * Draws a frame time display on a canvas of its own, and holds two small helpers for colour words
 * and sprite depth. The display lives from OnEnable to OnDisable, and Frame gathers times until an
 * interval has passed.
 */
#include "framework/device/diagnostics.h"

#include "engine/core/format.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(FPS);

void FPS::Describe(Type<FPS>& t) {
    t.Base<Component>();
    t.Field("updateInterval", &FPS::updateInterval);
}

void FPS::OnEnable() {
    SceneObject& canvas = World::Instance().Create("FPS");
    canvas.isPersistent = true;
    canvas.Add<Canvas>().layer = SortingLayer::Tutorial;
    SceneObject& line = canvas.AddChild("Line");
    line.SetLayout({.anchorMin = {0, 1}, .anchorMax = {1, 1}, .pivot = {0, 1}, .size = {0, 30}});
    auto& label = line.Add<Label>();
    label.color = {0, 1, 0, 1};
    label.size = 22;
    label.align = TextAlign::TopLeft;
    label.catchesTouches = false;
    shown = &canvas;
    timeLeft = updateInterval;
    frames = 0;
}

void FPS::OnDisable() {
    if (shown) shown->Destroy();
}

void FPS::Frame() {
    const float time = World::Instance().FrameTime();
    // Each frame moves the value a tenth of the way: from 20 ms, a frame of 30 ms gives 21 ms.
    deltaTime += (time - deltaTime) * 0.1f;
    timeLeft -= time;
    ++frames;
    if (timeLeft > 0 || !shown) return;
    // `timeLeft` is zero or below here, so the divisor is the time that really passed: 30 frames
    // with -0.01 left of 0.5 give 30 / 0.51, about 59 fps.
    shown->GetInChildren<Label>()->SetText(
        *TryFormat("{0:0.0} ms ({1:0.} fps)",
                   {deltaTime * 1000, static_cast<float>(frames) / (updateInterval - timeLeft)}));
    timeLeft = updateInterval;
    frames = 0;
}

std::string MyDebug::GetColor(ColorDebugEnum color) {
    constexpr const char* kWords[] = {"white", "red", "yellow", "blue", "black", "green"};
    // A negative value turns into a huge index, so the range check below catches it too.
    auto index = static_cast<size_t>(color);
    return kWords[index < std::size(kWords) ? index : 0];
}

void UnitDepth::StandByDepth(SceneObject& unit) {
    auto settle = [](SpriteRenderer& sprite) {
        if (sprite.layer == SortingLayer::unit) sprite.Object().SetDepth(sprite.Object().Position().y / 10);
    };
    unit.ForEach<SpriteRenderer>(settle, true);
}
