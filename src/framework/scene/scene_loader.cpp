/*
 * Reads scenes and templates, whole or in small parts spread over frames, and empties the world
 * between groups of screens. Preload() and GoOnReading() share a map of readings by scene name.
 * LoadLevel() takes the entry out and finishes it, or reads the scene from its start when there is
 * none.
 */
#include "framework/scene/scene_loader.h"

#include <chrono>
#include <map>

#include "engine/core/app.h"
#include "engine/draw/spare_time.h"
#include "engine/scene/scene_reading.h"
#include "engine/scene/world.h"

// None for one whose turn has not come yet.
struct ExpectedScenes : Referable {
    std::map<std::string, std::unique_ptr<SceneReading>, std::less<>> scenes;
};
static auto& PreloadedScenes() { return World::Instance().Service<ExpectedScenes>().scenes; }

std::unique_ptr<SceneObject> SceneLoader::LoadLevel(std::string_view sceneName) {
    const auto expected = PreloadedScenes().find(sceneName);
    std::unique_ptr<SceneReading> scene;
    // Taken out of the map, so that the next opening reads the scene anew and a waiting Preload()
    // task finds nothing left to do.
    if (expected != PreloadedScenes().end()) scene = std::move(PreloadedScenes().extract(expected).mapped());
    return scene ? scene->Finish() : SceneReading(sceneName).Finish();
}

static constexpr int kElements = 50;  // in each frame that has time

void SceneLoader::Preload(std::string_view sceneName) {
    // The empty entry marks the name as queued; a second request for it adds no second task.
    if (!PreloadedScenes().try_emplace(std::string(sceneName)).second) return;
    SpareTime::DoInParts([name = std::string(sceneName)] {
        // Looked up again for each part, since LoadLevel() may have taken the entry between two of
        // them.
        const auto expected = PreloadedScenes().find(name);
        if (expected == PreloadedScenes().end()) return true;  // it was opened before
        if (!expected->second) expected->second = std::make_unique<SceneReading>(name);
        return expected->second->GoOn(kElements);
    });
}

bool SceneLoader::GoOnReading(std::string_view sceneName) {
    constexpr int kAtOnce = 10;
    constexpr auto kMoment = std::chrono::microseconds(1500);
    std::unique_ptr<SceneReading>& scene = PreloadedScenes()[std::string(sceneName)];
    // Zero elements only asks whether the reading is complete; false then ends the waiting loop in
    // Open().
    if (scene && scene->GoOn(0)) return false;
    const auto end = std::chrono::steady_clock::now() + kMoment;
    if (!scene) scene = std::make_unique<SceneReading>(sceneName);
    // The clock is looked at after each ten elements, so even a slow frame gets ahead. A reading
    // completed here still returns true; the next call reports it ready.
    while (!scene->GoOn(kAtOnce) && std::chrono::steady_clock::now() < end) {
    }
    return true;
}

// Without a window nothing stands still.
static int TemplateElements() { return App::isHeadless ? std::numeric_limits<int>::max() : kElements; }

void SceneLoader::PreloadTemplate(std::string_view path) {
    SpareTime::DoInParts([path = std::string(path)] { return ReadTemplatePart(path, TemplateElements()); });
}

Routine SceneLoader::ReadTemplate(std::string path) {
    while (!ReadTemplatePart(path, TemplateElements())) co_await NextFrame();
}

// A persistent object that hangs on one that goes becomes a root of its own.
static void RescuePersistent(SceneObject& object) {
    // Backwards, because a child that moves to the root leaves this list and shifts those behind
    // it.
    for (int i = object.ChildCount(); i-- > 0;) {
        SceneObject& child = object.Child(i);
        if (child.isPersistent)
            child.SetParent(World::Instance().Root(), true);
        else
            RescuePersistent(child);
    }
}

void SceneLoader::ClearWorld() {
    // Collected first, as rescuing and destroying change the root's children during the walk. An
    // entry may be gone by its turn, hence the Ref and the check.
    std::vector<Ref<SceneObject>> levels;
    SceneObject& world = World::Instance().Root();
    for (int i = 0; i < world.ChildCount(); ++i)
        if (!world.Child(i).isPersistent) levels.push_back(&world.Child(i));
    for (const Ref<SceneObject>& level : levels) {
        if (!level) continue;
        // Has to precede Destroy(), which would take the persistent objects below the level with
        // it.
        RescuePersistent(*level);
        level->Destroy();
    }
}
