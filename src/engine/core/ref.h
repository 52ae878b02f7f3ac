// How one thing holds another that may die first: a handle that answers none once the thing is gone. Only the
// owner of an object holds it in any other way.
#pragma once
#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>

class Referable;

struct Handle {
    uint32_t slot = 0;
    uint32_t generation = 0;
    bool operator==(const Handle&) const = default;
};

// Whatever can be referred to or called back: components, scene objects, services, saved records. It is
// always the first base of its class.
class Referable {
  public:
    Referable();
    Referable(const Referable&) : Referable() {}
    Referable& operator=(const Referable&) { return *this; }
    virtual ~Referable();

    Handle GetHandle() const { return handle; }
    // A pooled object starts a new life each time it returns to its pool.
    uint32_t Life() const { return slots[handle.slot].life; }
    void EndLife() { ++slots[handle.slot].life; }

    // None for a target that is gone.
    static Referable* Find(Handle h) {
        const Slot& slot = slots[h.slot];
        return slot.generation == h.generation ? slot.target : nullptr;
    }

  protected:
    // From here on every reference answers none, though the memory may still wait for the end of the frame.
    void EndRefs();

  private:
    struct Slot {
        Referable* target;
        uint32_t generation;
        uint32_t life;
    };
    static Slot* slots;  // slot 0 stays empty: the empty handle
    Handle handle;
    friend struct SlotTable;
};

template <class T>
constexpr std::string_view TypeName() {
    std::string_view name = __PRETTY_FUNCTION__;
    size_t begin = name.find("T = ") + 4;
    return name.substr(begin, name.find_first_of(";]", begin) - begin);
}

template <class T>
inline constexpr std::string_view kTypeName = TypeName<T>();

// Thrown by `->` on a reference whose object is gone.
struct LostReference : std::runtime_error {
    using std::runtime_error::runtime_error;
    [[noreturn]] static void Throw(std::string_view type);
};

template <class T>
class Ref {
  public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(const T* object) {
        if (object) handle = static_cast<const Referable*>(object)->GetHandle();
    }
    template <class U>
    requires std::is_convertible_v<U*, T*> Ref(Ref<U> other) : handle(other.GetHandle()) {}

    T* Get() const { return static_cast<T*>(Referable::Find(handle)); }
    T* operator->() const {
        if (T* object = Get()) return object;
        LostReference::Throw(kTypeName<T>);
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Referable::Find(handle) != nullptr; }
    Handle GetHandle() const { return handle; }

    friend bool operator==(const Ref& a, const Ref& b) {
        return Referable::Find(a.handle) == Referable::Find(b.handle);
    }
    friend bool operator==(const Ref& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const Ref& a, std::nullptr_t) { return !a; }

  private:
    Handle handle;
};

// A reference to a pooled object in its present life: none as soon as the object has returned to its pool,
// also when the same object is out again. Shots, effects and targets use it.
template <class T>
class LifeRef {
  public:
    LifeRef() = default;
    LifeRef(std::nullptr_t) {}
    LifeRef(const T* object) : ref(object), life(object ? object->Life() : 0) {}
    template <class U>
    requires std::is_convertible_v<U*, T*> LifeRef(const LifeRef<U>& other)
        : LifeRef(static_cast<T*>(other.Get())) {}

    T* Get() const {
        T* object = ref.Get();
        return object && object->Life() == life ? object : nullptr;
    }
    T* operator->() const {
        if (T* object = Get()) return object;
        LostReference::Throw(kTypeName<T>);
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Get() != nullptr; }

    friend bool operator==(const LifeRef& a, const LifeRef& b) { return a.Get() == b.Get(); }
    friend bool operator==(const LifeRef& a, const T* b) { return a.Get() == b; }
    friend bool operator==(const LifeRef& a, std::nullptr_t) { return !a; }

  private:
    Ref<T> ref;
    uint32_t life = 0;
};
