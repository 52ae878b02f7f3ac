// What all outside services have in common. The game asks through an interface and hears the answer in one of
// its next frames, before it looks at touches; never within the call that asked, and never on another thread.
//
//     CloudDatabase::Instance().Read({"/users/" + id}, {this, &Lobby::OnUser});
//
// Wherever the game runs without the platform's own, the versions in local/ answer on this machine.
#pragma once
#include <functional>
#include <memory>

#include "engine/core/type.h"
#include "engine/scene/world.h"

// The way back into the game.
class Answers final : public Referable {
  public:
    Answers();
    // From any thread; told in this order. A request that was made through `Instance()` is sure to be heard.
    static void Add(std::function<void()> tell);
    template <class... Args, class... Values>
    static void Add(const Callback<Args...>& callback, Values... values) {
        Add([=] { callback(values...); });
    }

  private:
    void Tell();
};

template <class T>
class Service : public Referable {
  public:
    static T& Instance() {
        World::Instance().Service<Answers>();
        return current ? *current : *World::Instance().Service<LocalOne>().service;
    }
    // The platform's own, or a test's; none brings the local one back.
    static void Use(std::unique_ptr<T> service) { current = std::move(service); }

  private:
    struct LocalOne : Referable {
        std::unique_ptr<T> service = T::Local();
    };
    static inline std::unique_ptr<T> current;
};
