// Sounds are read when they are first heard, and then come a moment late. What is expected here lies ready.
#pragma once

class SceneObject;
class TypeInfo;

struct SoundStock {
    // All that an object's fields name.
    static void Preload(const TypeInfo& type, const void* object);
    // The same for the components of a tree.
    static void Preload(const SceneObject& tree);
};
