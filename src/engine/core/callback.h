// A method of an object, kept to be called later. Two callbacks of the same method of the same object are
// equal, so a new one replaces or cancels the old; a lambda is known by its owner and the key given to it.
#pragma once
#include <cstring>
#include <functional>
#include <memory>

#include "engine/core/ref.h"

template <class... Args>
class Callback {
  public:
    Callback() = default;

    template <class T, class M>
    requires std::is_base_of_v<M, T> Callback(T* object, void (M::*function)(Args...))
        : owner(object ? static_cast<Target*>(object)->GetHandle() : Handle{}),
          method(static_cast<Method>(function)) {}

    // `owner` may be none: the callback is then bound to no object and always alive.
    Callback(const Target* owner, std::string_view key, std::function<void(Args...)> function)
        : owner(owner ? owner->GetHandle() : Handle{}),
          key(std::hash<std::string_view>()(key) | 1),
          lambda(std::make_shared<const std::function<void(Args...)>>(std::move(function))) {}

    // For a method that takes nothing of what the event tells.
    static Callback WithoutArguments(Target* target, void (Target::*function)()) {
        Callback callback;
        callback.owner = target->GetHandle();
        callback.method = reinterpret_cast<Method>(function);
        callback.isPlain = true;
        return callback;
    }
    // The same method of another object.
    Callback For(const Target* other) const {
        Callback callback = *this;
        callback.owner = other->GetHandle();
        return callback;
    }

    // Does nothing when empty or when its object is gone.
    void operator()(Args... args) const {
        Target* target = Target::Find(owner);
        if (lambda) {
            if (!target && owner != Handle{}) return;
            auto held = lambda;  // the call may drop this callback
            (*held)(std::forward<Args>(args)...);
        } else if (target && isPlain) {
            (target->*reinterpret_cast<void (Target::*)()>(method))();
        } else if (target) {
            (target->*method)(std::forward<Args>(args)...);
        }
    }

    explicit operator bool() const { return method || lambda; }
    // False once its object is gone.
    bool IsAlive() const { return *this && (Target::Find(owner) || owner == Handle{}); }
    Target* Owner() const { return Target::Find(owner); }

    bool operator==(const Callback& o) const {
        return owner == o.owner && key == o.key && method == o.method;
    }

  private:
    using Method = void (Target::*)(Args...);
    Handle owner;
    size_t key = 0;
    Method method = nullptr;
    bool isPlain = false;
    std::shared_ptr<const std::function<void(Args...)>> lambda;
};

using Action = Callback<>;
