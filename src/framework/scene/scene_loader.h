// Loads scenes by name, and clears away the world of the one before.
#pragma once
#include "engine/scene/object.h"

struct SceneLoader {
    // The scene, not woken yet; none, with the reason in the log, when it is missing or cannot be read.
    static std::unique_ptr<SceneObject> LoadLevel(std::string_view sceneName);
    // It may be opened soon: once there is time it is read, and waits for that.
    static void Preload(std::string_view sceneName);
    // It is opened now: reads on for a moment, unless LoadLevel finds it ready.
    static bool GoOnReading(std::string_view sceneName);
    // Templates that may be needed soon, and one that is needed now: a part of it in each frame.
    static void PreloadTemplate(std::string_view path);
    static Routine ReadTemplate(std::string path);
    // Destroys every object of the world that is not persistent.
    static void ClearWorld();
};
