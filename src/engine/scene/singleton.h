// The one shared instance of a service: of a plain class, or of a component that lives for the whole run.
#pragma once
#include <memory>
#include <string>

#include "engine/scene/world.h"

template <class T>
class Singleton : public Referable {
  public:
    static T& Instance() {
        if (!instance) Make();
        return static_cast<T&>(*instance);
    }
    // The next Instance() is a fresh one.
    static void Reset() { instance.reset(); }

  private:
    [[gnu::noinline]] static void Make() { instance.reset(new T()); }
    static inline std::unique_ptr<Referable> instance;
};

template <class T>
class SingletonMonoDontDestroy : public Component {
  public:
    // Found in the loaded scenes, or made on an object named after its class.
    static T& Instance() {
        if (T* known = instance.Get()) return *known;
        T* found = World::Instance().FindComponent<T>();
        if (!found) found = &World::Instance().Create(std::string(TypeName<T>())).template Add<T>();
        instance = found;
        found->Object().isPersistent = true;
        return *found;
    }
    // Never makes one.
    static bool IsNull() { return !instance; }

    // A second copy, brought in by a later scene, removes itself.
    void OnWake() override {
        if (instance && instance != static_cast<T*>(this)) return Object().Destroy();
        instance = static_cast<T*>(this);
        Object().isPersistent = true;
    }

  private:
    static inline Ref<T> instance;
};
