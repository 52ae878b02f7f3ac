// The tree of everything that stands in the game: scene objects with their components. A parent owns its
// children, an object its components; everyone else holds a Ref.
#pragma once
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <vector>

#include "engine/core/math.h"
#include "engine/core/type.h"
#include "engine/scene/routine.h"

class Component;
class SceneObject;

// What the drawing looks for among an object's components: a class says it with `kDrawn`.
enum class Drawn : uint8_t { Never, Camera, Visual, Canvas, Graphic, Group, Clip, Presence };

// What the engine knows of a component class.
struct ComponentType {
    std::string_view name;
    const TypeInfo& (*info)();
    std::unique_ptr<Component> (*create)();
    int stepOrder;  // lower runs earlier within a step; alike ones run in the order of their enabling
    bool hasStep;
    bool hasFrame;
    bool hasStart;
    Drawn drawn;

    // None when no component of that name was registered.
    static const ComponentType* Find(std::string_view name);
    static std::vector<const ComponentType*> All();
    static bool Register(const ComponentType& type);
};

// Behaviour of a scene object. Override only the hooks you need: a component without a hook costs nothing.
class Component : public Referable {
  public:
    // Once, in the call that first makes the object active; then each time it becomes active.
    virtual void OnWake() {}
    virtual void OnEnable() {}
    // Once, before the first Step() or Frame(), when everybody around has woken.
    virtual void OnStart() {}
    // Once a game step: the rules of a battle. Never while the game is paused.
    virtual void Step() {}
    // Once a frame, also during a pause: input, camera, interface.
    virtual void Frame() {}
    // In the call that switches off, destroys or unloads.
    virtual void OnDisable() {}
    virtual void OnDestroy() {}

    // Components name their fields with `static void Describe(Type<T>& t)`, beginning with
    // t.Base<Component>().
    static void Describe(Type<Component>& t);

    SceneObject& Object() const { return *object; }
    const ComponentType& GetType() const { return *type; }
    bool IsEnabled() const { return isEnabled; }
    void SetEnabled(bool enabled);
    // Enabled, and its object active with all its parents.
    bool IsActive() const { return isRunning; }
    // Removes only this component.
    void Destroy();

    // Runs a routine that ends when this component is switched off.
    RoutineId Start(Routine routine);
    void Stop(RoutineId id);
    void StopAll();

    template <class T>
    T* Get() const;

  private:
    friend class SceneObject;
    friend class World;
    friend Component* TwinOf(Component* original);
    SceneObject* object = nullptr;
    mutable Component* twin = nullptr;  // its copy, while its tree is being copied
    const ComponentType* type = nullptr;
    bool isEnabled = true;
    bool isRunning = false;
    bool isWoken = false;
    bool isStarted = false;
    bool hasRoutines = false;
};

// Where a rectangle of the canvas lies in its parent's: anchors are parts of the parent's size, `position`
// leads from them to the pivot, `size` is added to the distance between the anchors.
struct RectLayout {
    Vec2 anchorMin{0.5f, 0.5f};
    Vec2 anchorMax{0.5f, 0.5f};
    Vec2 pivot{0.5f, 0.5f};
    Vec2 position;
    Vec2 size{100, 100};
    bool operator==(const RectLayout&) const = default;
    // From where `position` leads, as part of the parent's size.
    Vec2 Anchor() const { return anchorMin + (anchorMax - anchorMin) * pivot; }
};

class SceneObject final : public Referable {
  public:
    explicit SceneObject(std::string name = "Object") : name(std::move(name)) {}
    ~SceneObject() override;

    std::string name;
    std::string tag;
    bool isPersistent = false;  // a root object that survives the loading of other scenes

    // ---- tree ----
    SceneObject* Parent() const { return parent; }
    int ChildCount() const { return static_cast<int>(children.size()); }
    SceneObject& Child(int i) const { return *children[static_cast<size_t>(i)]; }
    // A new, empty child.
    SceneObject& AddChild(std::string childName);
    // Takes over a tree that was built apart; it wakes here.
    SceneObject& Adopt(std::unique_ptr<SceneObject> tree);
    // Moves it to the end of the new parent's children; keeps its place on the screen when asked.
    void SetParent(SceneObject& newParent, bool keepWorld = false);
    int SiblingIndex() const;
    void SetSiblingIndex(int index);
    // The object of that name below this one, itself included, in tree order.
    SceneObject* FindByName(std::string_view wanted);
    bool IsInside(const SceneObject& ancestor) const;

    // ---- life ----
    bool IsSelfActive() const { return isSelfActive; }
    // Active with all its parents, in the running game.
    bool IsActive() const { return isLive; }
    void SetActive(bool active);
    void Destroy();
    bool IsDestroyed() const { return isDestroyed; }
    // The object goes back to its pool: whatever was scheduled or aimed at it for this life is void.
    void EndLives();
    // A copy below `newParent`, with all listed fields; what pointed into the tree points into the copy.
    SceneObject& Instantiate(SceneObject& newParent) const;
    // The same without a parent: a template, which never wakes.
    std::unique_ptr<SceneObject> Copy() const;

    // ---- components ----
    template <class T>
    T& Add();
    Component& Add(const ComponentType& type);
    const std::vector<std::unique_ptr<Component>>& Components() const { return components; }
    template <class T>
    T* Get() const;
    template <class T>
    T* GetInChildren(bool withInactive = false) const;
    template <class T>
    T* GetInParents() const;
    // Calls visit(T&) for each, in tree order; the tree must not change meanwhile.
    template <class T, class F>
    void ForEach(F visit, bool withInactive = false) const;

    // ---- place ----
    // From the parent's origin; of a canvas rectangle, from its anchors.
    Vec2 Position() const { return layout ? layout->position : position; }
    void SetPosition(Vec2 value);
    float Rotation() const { return rotation; }  // degrees, against the clock
    void SetRotation(float degrees);
    Vec2 Scale() const { return scale; }
    void SetScale(Vec2 value);
    // From here to the world.
    const Matrix& Transform() const { return isMoved ? UpdateTransform() : world; }
    Vec2 WorldPosition() const { return Transform().origin; }
    void SetWorldPosition(Vec2 value);
    // Smaller is drawn in front, within one sorting layer and order; parents add theirs.
    float Depth() const { return depth; }
    void SetDepth(float value) { depth = value; }
    float WorldDepth() const { return parent ? parent->WorldDepth() + depth : depth; }

    // ---- canvas rectangle ----
    bool HasRect() const { return layout.has_value(); }
    const RectLayout& Layout() const { return *layout; }
    void SetLayout(const RectLayout& value);
    void SetSize(Vec2 size);  // as large as this, whatever its anchors
    Vec2 Size() const;
    // Around its own origin, the pivot.
    Rect LocalRect() const;

  private:
    friend class World;
    friend class Component;
    friend SceneObject* TwinOf(SceneObject* original);
    void Touch();
    const Matrix& UpdateTransform() const;
    // Follows what the own flag and the parents say; wakes, enables and disables on the way.
    void UpdateLive();
    void SetLive(bool live, std::vector<SceneObject*>& changed);
    void RunEnabled(Component& component);
    void CopyTree(SceneObject& copy) const;
    void CopyFields() const;
    void ClearTwins() const;
    void EndTree();

    SceneObject* parent = nullptr;
    std::vector<std::unique_ptr<SceneObject>> children;
    std::vector<std::unique_ptr<Component>> components;
    std::optional<RectLayout> layout;
    Vec2 position;
    Vec2 scale{1, 1};
    float rotation = 0;
    float depth = 0;
    bool isSelfActive = true;
    bool isLive = false;
    bool isDestroyed = false;
    mutable SceneObject* twin = nullptr;
    mutable bool isMoved = true;
    mutable Matrix world;

  public:
    int layer = 0;  // for overlap and picking; read in every step together with the place, so it lies here
};

// What messages call it: "archer.BaseTower" for a component, else its class.
std::string PlaceOf(const Referable* target);

// ---- templates ----

template <class T>
const ComponentType& ComponentTypeOf() {
    static constexpr ComponentType type = [] {
        static_assert(std::is_base_of_v<Component, T>);
        ComponentType made{};
        made.name = kTypeName<T>.substr(kTypeName<T>.rfind(':') + 1);  // scene files name the class alone
        made.info = &TypeOf<T>;
        // Not make_unique: a unique_ptr of its own for each of a thousand classes is slow to compile.
        if constexpr (!std::is_abstract_v<T>)
            made.create = [] { return std::unique_ptr<Component>(new T()); };
        if constexpr (requires { T::kStepOrder; }) made.stepOrder = T::kStepOrder;
        if constexpr (requires { T::kDrawn; }) made.drawn = T::kDrawn;
        made.hasStep = !std::is_same_v<decltype(&T::Step), void (Component::*)()>;
        made.hasFrame = !std::is_same_v<decltype(&T::Frame), void (Component::*)()>;
        made.hasStart = !std::is_same_v<decltype(&T::OnStart), void (Component::*)()>;
        return made;
    }();
    return type;
}

// One line in the component's source makes it known to scene files.
#define REGISTER_COMPONENT(T) \
    [[maybe_unused]] static const bool kRegistered##T = ComponentType::Register(ComponentTypeOf<T>())

// What dynamic_cast answers. It is asked once for each class, as all objects of a class answer alike.
template <class T>
T* As(Component& component) {
    constexpr std::ptrdiff_t kNot = PTRDIFF_MIN;
    struct Answer {
        const ComponentType* type;
        std::ptrdiff_t offset;  // of the T within the component
    };
    static Answer answers[64];
    const ComponentType* const type = &component.GetType();
    char* const start = reinterpret_cast<char*>(&component);
    Answer& answer = answers[reinterpret_cast<uintptr_t>(type) / sizeof(ComponentType) % 64];
    if (answer.type != type) {
        T* const found = dynamic_cast<T*>(&component);
        answer = {type, found ? reinterpret_cast<char*>(found) - start : kNot};
    }
    return answer.offset == kNot ? nullptr : reinterpret_cast<T*>(start + answer.offset);
}

template <class T>
T& SceneObject::Add() {
    return static_cast<T&>(Add(ComponentTypeOf<T>()));
}
template <class T>
T* SceneObject::Get() const {
    for (const auto& component : components)
        if (T* found = As<T>(*component)) return found;
    return nullptr;
}
template <class T>
T* SceneObject::GetInChildren(bool withInactive) const {
    if (!withInactive && !isSelfActive) return nullptr;
    if (T* found = Get<T>()) return found;
    for (const auto& child : children)
        if (T* found = child->GetInChildren<T>(withInactive)) return found;
    return nullptr;
}
template <class T>
T* SceneObject::GetInParents() const {
    for (const SceneObject* o = this; o; o = o->parent)
        if (T* found = o->Get<T>()) return found;
    return nullptr;
}
template <class T, class F>
void SceneObject::ForEach(F visit, bool withInactive) const {
    if (!withInactive && !isSelfActive) return;
    for (const auto& component : components)
        if (T* found = As<T>(*component)) visit(*found);
    for (const auto& child : children) child->ForEach<T>(visit, withInactive);
}
template <class T>
T* Component::Get() const {
    return object->Get<T>();
}

// ---- references in scene files: "#name" in the same file, "Folder/template" by path ----

// Finds what a reference names, once the whole tree stands; `component` empty means the object itself.
SceneObject* ResolveObject(std::string_view text, const ReadContext& context);
// The object's copy while it is being copied with its tree, else the object itself.
SceneObject* TwinOf(SceneObject* original);
Component* TwinOf(Component* original);

// What references to all kinds of things share.
class RefValue : public ValueType {
  public:
    explicit RefValue(std::string_view typeName) : typeName(typeName) {}
    std::string Name() const override;
    bool Parse(void* value, std::string_view text, const ReadContext& context) const override;
    std::string Print(const void* value) const override;
    void ToJson(const void* value, Json& json) const override;
    bool FromJson(void*, const Json&) const override { return false; }

  private:
    // To what that object has of the kind; false when it has none.
    virtual bool PointAt(void* value, SceneObject* object) const = 0;
    virtual const SceneObject* ObjectOf(const void* value) const = 0;
    std::string_view typeName;
};

template <class T>
requires(std::is_base_of_v<Component, T> || std::is_same_v<SceneObject, T>) struct Value<Ref<T>> final
    : RefValue {
    Value() : RefValue(kTypeName<T>) {}
    bool PointAt(void* value, SceneObject* object) const override {
        T* found = nullptr;
        if constexpr (std::is_same_v<T, SceneObject>)
            found = object;
        else if (object)
            found = object->Get<T>();
        if (found || !object) *static_cast<Ref<T>*>(value) = found;
        return found;
    }
    const SceneObject* ObjectOf(const void* value) const override {
        T* target = static_cast<const Ref<T>*>(value)->Get();
        if constexpr (std::is_same_v<T, SceneObject>)
            return target;
        else
            return target ? &target->Object() : nullptr;
    }
    void Copy(void* to, const void* from) const override {
        T* target = static_cast<const Ref<T>*>(from)->Get();
        *static_cast<Ref<T>*>(to) = target ? static_cast<T*>(TwinOf(target)) : nullptr;
    }
};

// An event of a widget that scene files wire to actions by name: click="OnClickResume". The action is looked
// up in the object's components, then in its parents'.
template <class... Args>
class Event : public Signal<Args...> {
  public:
    // Whether a file wired it.
    bool IsWired() const { return !wired.empty(); }
    std::vector<Callback<Args...>> wired;
};

struct FoundAction {
    Component* component = nullptr;
    const ActionInfo* action = nullptr;
};
// Reports a fault and answers none when no component above has that action, or not for these parameters.
FoundAction ResolveAction(std::string_view name, std::string_view parameter, const ReadContext& context);

template <class... Args>
struct Value<Event<Args...>> final : ValueType {
    using E = Event<Args...>;
    std::string Name() const override { return "action"; }
    bool Parse(void* value, std::string_view text, const ReadContext& context) const override {
        auto resolve = [value, text = std::string(Trim(text)), context] {
            for (std::string_view name : Words(text)) {
                FoundAction found = ResolveAction(name, TypeName<void(Args...)>(), context);
                if (!found.action) continue;
                if (found.action->parameter == TypeName<void()>())
                    Wire(value, Bind(found.component, found.action->method));
                else
                    Wire(value, Callback<Args...>(
                                    static_cast<Referable*>(found.component),
                                    reinterpret_cast<void (Referable::*)(Args...)>(found.action->method)));
            }
        };
        if (context.later)
            context.later->push_back(resolve);
        else
            resolve();
        return true;
    }
    std::string Print(const void*) const override { return ""; }
    void ToJson(const void*, Json&) const override {}
    bool FromJson(void*, const Json&) const override { return false; }
    void Copy(void* to, const void* from) const override {
        for (const Callback<Args...>& callback : static_cast<const E*>(from)->wired) {
            auto* owner = static_cast<Component*>(callback.Owner());
            if (owner) Wire(to, callback.For(TwinOf(owner)));
        }
    }

  private:
    static void Wire(void* value, Callback<Args...> callback) {
        auto& event = *static_cast<E*>(value);
        event.Add(callback);
        event.wired.push_back(std::move(callback));
    }
    // An action without parameters may answer any event.
    static Callback<Args...> Bind(Component* component, void (Referable::*method)()) {
        if constexpr (sizeof...(Args) == 0)
            return Callback<Args...>(static_cast<Referable*>(component), method);
        else
            return Callback<Args...>::WithoutArguments(component, method);
    }
};
