// A method of an object, kept to be called later. Two callbacks of the same method of the same object are
// equal, so a new one replaces or cancels the old; a lambda is known by its owner and the key given to it.
#pragma once
#include <cstring>
#include <functional>
#include <memory>

#include "engine/core/ref.h"

// What all callbacks share, whatever their arguments: so it is compiled once, and not for each kind.
class AnyCallback {
  public:
    explicit operator bool() const { return method || lambda; }
    // False once its object is gone.
    bool IsAlive() const { return *this && (Referable::Find(owner) || owner == Handle{}); }
    Referable* Owner() const { return Referable::Find(owner); }

    bool operator==(const AnyCallback& o) const {
        return owner == o.owner && key == o.key && method == o.method;
    }

  protected:
    template <class...>
    friend class Signal;
    using AnyMethod = void (Referable::*)();

    // With the arguments that it was made for.
    template <class... Args>
    void Call(Args... args) const {
        Referable* target = Referable::Find(owner);
        if (lambda) {
            if (!target && owner != Handle{}) return;
            const auto held = lambda;  // the call may drop this callback
            (*static_cast<const std::function<void(Args...)>*>(held.get()))(std::forward<Args>(args)...);
        } else if (target && isPlain) {
            (target->*method)();
        } else if (target) {
            (target->*reinterpret_cast<void (Referable::*)(Args...)>(method))(std::forward<Args>(args)...);
        }
    }

    Handle owner;
    size_t key = 0;
    AnyMethod method = nullptr;
    bool isPlain = false;
    std::shared_ptr<const void> lambda;
};

template <class... Args>
class Callback : public AnyCallback {
  public:
    Callback() = default;

    template <class T, class M>
    requires std::is_base_of_v<M, T> Callback(T* object, void (M::*function)(Args...)) {
        if (object) owner = static_cast<Referable*>(object)->GetHandle();
        method = reinterpret_cast<AnyMethod>(static_cast<void (Referable::*)(Args...)>(function));
    }

    // `target` may be none: the callback is then bound to no object and always alive.
    Callback(const Referable* target, std::string_view name, std::function<void(Args...)> function) {
        if (target) owner = target->GetHandle();
        key = std::hash<std::string_view>()(name) | 1;
        lambda = std::make_shared<const std::function<void(Args...)>>(std::move(function));
    }

    // For a method that takes nothing of what the event tells.
    static Callback WithoutArguments(Referable* target, void (Referable::*function)()) {
        Callback callback;
        callback.owner = target->GetHandle();
        callback.method = function;
        callback.isPlain = true;
        return callback;
    }
    // The same method of another object.
    Callback For(const Referable* other) const {
        Callback callback = *this;
        callback.owner = other->GetHandle();
        return callback;
    }

    // Does nothing when empty or when its object is gone.
    void operator()(Args... args) const { Call<Args...>(std::forward<Args>(args)...); }
};

using Action = Callback<>;
