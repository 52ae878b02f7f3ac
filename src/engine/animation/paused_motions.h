// What lies in the dark under a popup rests: its endless motions stand still, and whatever ends goes on.
#pragma once
#include <vector>

#include "engine/scene/object.h"

struct PausedMotions {
    static inline std::vector<Ref<SceneObject>> scenes;
    static bool Holds(const SceneObject& object) {
        if (scenes.empty()) return false;
        for (const SceneObject* o = &object; o; o = o->Parent())
            if (std::find(scenes.begin(), scenes.end(), o) != scenes.end()) return true;
        return false;
    }
};
