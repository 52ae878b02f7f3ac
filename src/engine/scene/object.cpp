/*
 * Runs the lives and places of the scene tree: it wakes, enables, disables and destroys
 * components, keeps cached world matrices, and copies trees. A change to an object's own flag,
 * parent or destruction ends in UpdateLive, which settles who is live and has RunEnabled tell the
 * components and the World's step and frame lists. Moves go through Touch, which marks cached
 * matrices as stale, and Transform rebuilds them when asked. Destroyed objects and components
 * leave the tree at once, but the World's lists take over their ownership. Hooks may change the
 * tree again while these methods run, so the flags are set before the hooks are called.
 */
#include "engine/scene/object.h"

#include <cxxabi.h>

#include <map>

#include "engine/scene/world.h"

// ---- component types ----

static std::map<std::string_view, const ComponentType*>& Registry() {
    // Built on the first call, so components may register from static initialisers of other
    // sources in whatever order those run. The keys are views and the values plain pointers: a
    // registered type and its name must stay where they are.
    static std::map<std::string_view, const ComponentType*> registry;
    return registry;
}

bool ComponentType::Register(const ComponentType& type) {
    // When the name is taken, the earlier type stays and the answer is false.
    return Registry().emplace(type.name, &type).second;
}

const ComponentType* ComponentType::Find(std::string_view name) {
    auto it = Registry().find(name);
    return it == Registry().end() ? nullptr : it->second;
}

std::vector<const ComponentType*> ComponentType::All() {
    std::vector<const ComponentType*> all;
    // The map is sorted, so the types come out in the order of their names.
    for (const auto& [name, type] : Registry()) all.push_back(type);
    return all;
}

// ---- components ----

void Component::Describe(Type<Component>& t) { t.Field("enabled", &Component::isEnabled); }

void Component::SetEnabled(bool enabled) {
    isEnabled = enabled;
    // On an object that is not live this changes nothing yet; the flag is read again when
    // UpdateLive makes it live.
    object->RunEnabled(*this);
}

RoutineId Component::Start(Routine routine) {
    // RunEnabled sets isRunning before OnEnable and clears it before OnDisable, so a routine may
    // start in the first hook but not in the second.
    if (!isRunning) {
        Log::Error("a routine of " + object->name + " was not started: the object is inactive");
        return 0;
    }
    hasRoutines = true;
    return World::Instance().routines.Start(std::move(routine), this);
}

void Component::Stop(RoutineId id) { World::Instance().routines.Stop(id); }

void Component::StopAll() {
    // The flag spares components that started no routine the call. It stays set after Stop(id), so
    // it does not mean that one still runs.
    if (hasRoutines) World::Instance().routines.StopOwner(this);
    hasRoutines = false;
}

void Component::Destroy() {
    // On a destroyed object EndTree deals with the components.
    if (object->isDestroyed || !Referable::Find(GetHandle())) return;
    isEnabled = false;
    // Switching off first takes it from the World's lists, ends its routines and runs OnDisable,
    // all before OnDestroy. A component that never woke gets no OnDestroy.
    object->RunEnabled(*this);
    if (isWoken) World::Guard(*this, &Component::OnDestroy);
    EndRefs();
    auto& list = object->components;
    for (size_t i = 0; i < list.size(); ++i) {
        if (list[i].get() != this) continue;
        // The caller may be a hook of this very component, so it is handed on instead of freed
        // here. The move leaves an empty slot, which erase then closes.
        World::Instance().destroyedComponents.push_back(std::move(list[i]));
        list.erase(list.begin() + static_cast<long>(i));
        return;
    }
}

// ---- life ----

std::string PlaceOf(const Referable* target) {
    if (!target) return "none";
    if (auto* component = dynamic_cast<const Component*>(target))
        return component->Object().name + "." + std::string(component->GetType().name);
    // The demangled name is allocated with malloc, so it is copied and then freed by hand. On
    // failure it is null, which free accepts.
    char* name = abi::__cxa_demangle(typeid(*target).name(), nullptr, nullptr, nullptr);
    std::string place = name ? name : "an object";
    std::free(name);
    return place;
}

// Objects that change together, while their hooks run. Hooks change further objects, so the list is used as a
// stack: each change works on its own end of it. Nothing is allocated once it has grown.
static std::vector<SceneObject*> changing;

SceneObject::~SceneObject() = default;

void SceneObject::SetLive(bool live, std::vector<SceneObject*>& changed) {
    isLive = live;
    changed.push_back(this);
    for (const auto& child : children)
        if (child->isLive != live && (!live || child->isSelfActive)) child->SetLive(live, changed);
}

void SceneObject::UpdateLive() {
    // Without a parent the answer is false, which is why a template does not wake however its own
    // flag stands.
    bool live = isSelfActive && parent && parent->isLive && !isDestroyed;
    if (live == isLive) return;
    size_t begin = changing.size();
    SetLive(live, changing);
    size_t end = changing.size();
    // First all wake, then all are enabled, so that an enable hook finds its neighbours ready.
    for (size_t i = begin; live && i < end; ++i) {
        SceneObject& object = *changing[i];
        for (size_t c = 0; c < object.components.size() && object.isLive; ++c) {
            Component& component = *object.components[c];
            if (component.isWoken) continue;
            // Set before the hook, so that a change made inside OnWake does not wake it a second
            // time.
            component.isWoken = true;
            World::Guard(component, &Component::OnWake);
        }
    }
    for (size_t i = begin; i < end; ++i) {
        SceneObject& object = *changing[i];
        // Serves both directions: RunEnabled compares the wanted state with the present one and
        // leaves alone what a hook has already settled.
        for (size_t c = 0; c < object.components.size(); ++c) object.RunEnabled(*object.components[c]);
    }
    changing.resize(begin);
}

void SceneObject::RunEnabled(Component& component) {
    bool running = component.isEnabled && isLive && component.isWoken;
    if (running == component.isRunning) return;
    // Must come before the hooks: a nested call then finds the state reached and returns, instead
    // of entering the component in the lists twice.
    component.isRunning = running;
    World& world = World::Instance();
    const ComponentType& type = *component.type;
    if (running) {
        if (type.hasStart && !component.isStarted) world.unstarted.push_back(&component);
        if (type.hasStep) world.steps.Add(&component, type.stepOrder);
        if (type.hasFrame) world.frames.Add(&component, type.stepOrder);
        World::Guard(component, &Component::OnEnable);
    } else {
        if (type.hasStep) world.steps.Remove(&component);
        if (type.hasFrame) world.frames.Remove(&component);
        component.StopAll();
        World::Guard(component, &Component::OnDisable);
    }
}

void SceneObject::SetActive(bool active) {
    if (isDestroyed) return;
    // Kept even below an inactive parent, where nothing else happens until that parent goes live.
    isSelfActive = active;
    UpdateLive();
}

void SceneObject::Destroy() {
    if (isDestroyed) return;
    // UpdateLive reads this flag, so setting it first forces the tree off and OnDisable runs
    // before EndTree calls OnDestroy.
    isDestroyed = true;
    UpdateLive();
    EndTree();
    if (!parent) return;  // a template: its owner frees it
    auto& siblings = parent->children;
    for (size_t i = siblings.size(); i-- > 0;) {
        if (siblings[i].get() != this) continue;
        World::Instance().destroyedObjects.push_back(std::move(siblings[i]));
        siblings.erase(siblings.begin() + static_cast<long>(i));
        break;
    }
    parent = nullptr;
}

void SceneObject::EndTree() {
    isDestroyed = true;
    for (size_t c = 0; c < components.size(); ++c) {
        Component& component = *components[c];
        if (component.isWoken) World::Guard(component, &Component::OnDestroy);
    }
    // Children end between the own hooks and the own EndRefs, so a child's OnDestroy runs before
    // EndRefs has reached its parents.
    for (size_t i = 0; i < children.size(); ++i) children[i]->EndTree();
    for (const auto& component : components) component->EndRefs();
    EndRefs();
}

void SceneObject::EndLives() {
    // Unlike EndTree this runs no hooks and does not mark the tree as destroyed, so it can be used
    // again.
    EndLife();
    for (const auto& component : components) component->EndLife();
    for (const auto& child : children) child->EndLives();
}

Component& SceneObject::Add(const ComponentType& type) {
    // The type must be of a class that is not abstract, as others have no create function. Its
    // address is kept, so it must outlive the component.
    std::unique_ptr<Component> made = type.create();
    Component& component = *made;
    component.object = this;
    component.type = &type;
    components.push_back(std::move(made));
    // Object and type are set by now, as the hooks may ask for them. On an object that is not
    // live, waking is left to UpdateLive.
    if (isLive) {
        component.isWoken = true;
        World::Guard(component, &Component::OnWake);
        RunEnabled(component);
    }
    return component;
}

// ---- tree ----

SceneObject& SceneObject::AddChild(std::string childName) {
    auto made = std::make_unique<SceneObject>(std::move(childName));
    SceneObject& child = *made;
    child.parent = this;
    child.isLive = isLive;  // without components nobody has to be told
    children.push_back(std::move(made));
    return child;
}

SceneObject& SceneObject::Adopt(std::unique_ptr<SceneObject> tree) {
    SceneObject& child = *tree;
    child.parent = this;
    children.push_back(std::move(tree));
    // Before UpdateLive, so that waking components read their place below the new parent.
    child.Touch();
    child.UpdateLive();
    return child;
}

void SceneObject::SetParent(SceneObject& newParent, bool keepWorld) {
    // An object counts as inside itself, so this also refuses to hang it below itself or its own
    // descendants, which would close a ring. Past this line it must have a parent.
    if (parent == &newParent || newParent.IsInside(*this)) return;
    Matrix before;
    // A copy, since Transform returns the cache that the move makes stale.
    if (keepWorld) before = Transform();
    auto& siblings = parent->children;
    auto place = std::find_if(siblings.begin(), siblings.end(), [this](auto& s) { return s.get() == this; });
    // The two lists differ, as the same parent was refused above, so growing one leaves `place`
    // valid in the other.
    newParent.children.push_back(std::move(*place));
    siblings.erase(place);
    parent = &newParent;
    Touch();
    if (keepWorld) {
        // The matrix that gives the old world matrix again when put below the new parent. From
        // scale 1 to a parent of scale 2, the local scale becomes 0.5.
        Matrix local = newParent.Transform().Inverse() * before;
        // Written without the setters: Touch has just left the object marked as moved, so the next
        // Transform takes these values in. Lengths have no sign, hence the test for mirroring
        // below.
        scale = {local.x.Length(), local.y.Length()};
        // A mirrored object stays mirrored: that is which way it faces.
        if (local.x.x * local.y.y < local.x.y * local.y.x) scale.x = -scale.x;
        // Turning the axis back keeps the mirroring out of the angle: local.x = (-1, 0) with
        // local.y = (0, 1) gives scale.x = -1 and rotation 0, not 180.
        Vec2 right = scale.x < 0 ? -local.x : local.x;
        rotation = std::atan2(right.y, right.x) / kDegToRad;
        SetWorldPosition(before.origin);
    }
    // Last, so that hooks find the object in its final place.
    UpdateLive();
}

int SceneObject::SiblingIndex() const {
    if (!parent) return 0;
    for (int i = 0; i < parent->ChildCount(); ++i)
        if (&parent->Child(i) == this) return i;
    return 0;
}

void SceneObject::SetSiblingIndex(int index) {
    if (!parent) return;
    auto& list = parent->children;
    int from = SiblingIndex();
    int to = std::clamp(index, 0, parent->ChildCount() - 1);
    // The others keep their order. With A B C D, moving A to 2 gives B C A D; moving D to 1, by
    // the line below, gives A D B C.
    if (from < to) std::rotate(list.begin() + from, list.begin() + from + 1, list.begin() + to + 1);
    if (from > to) std::rotate(list.begin() + to, list.begin() + from, list.begin() + from + 1);
}

SceneObject* SceneObject::FindByName(std::string_view wanted) {
    if (name == wanted) return this;
    for (const auto& child : children)
        if (SceneObject* found = child->FindByName(wanted)) return found;
    return nullptr;
}

bool SceneObject::IsInside(const SceneObject& ancestor) const {
    for (const SceneObject* o = this; o; o = o->parent)
        if (o == &ancestor) return true;
    return false;
}

// ---- place ----

// Everything below a moved object has moved too; a moved one was told already.
void SceneObject::Touch() {
    if (isMoved) return;
    isMoved = true;
    for (const auto& child : children) child->Touch();
}

void SceneObject::SetPosition(Vec2 value) {
    // With a layout the plain `position` is not used, neither here nor in UpdateTransform.
    Vec2& own = layout ? layout->position : position;
    if (own == value) return;
    own = value;
    Touch();
}

void SceneObject::SetRotation(float degrees) {
    if (rotation == degrees) return;
    rotation = degrees;
    Touch();
}

void SceneObject::SetScale(Vec2 value) {
    if (scale == value) return;
    scale = value;
    Touch();
}

const Matrix& SceneObject::UpdateTransform() const {
    Vec2 place = position;
    if (layout) {
        place = layout->position;
        if (parent && parent->layout) {
            Rect outer = parent->LocalRect();
            // From the parent's pivot to its corner, then to the anchor. For a parent of 200 x 100
            // with its pivot in the middle and an anchor of (1, 0.5), this adds (-100 + 200, -50 +
            // 50) = (100, 0), the middle of the right edge.
            place += Vec2{outer.x, outer.y} + layout->Anchor() * outer.Size();
        }
    }
    Matrix local = Matrix::Make(place, rotation, scale);
    // Asking the parent brings its matrix up to date first, so no current object lies below a
    // stale one. Touch relies on this when it stops at an object already marked.
    world = parent ? parent->Transform() * local : local;
    isMoved = false;
    return world;
}

void SceneObject::SetWorldPosition(Vec2 value) {
    // Most parents are as they were made, neither turned nor scaled: then its own matrix can wait.
    const Matrix* outer = parent ? &parent->Transform() : nullptr;
    const bool isPlain = !layout && outer && outer->x == Vec2{1, 0} && outer->y == Vec2{0, 1};
    // Example of the short way: with the parent at (100, 0) and a position of (5, 0), the target
    // (120, 0) gives a move of (15, 0) and a new position of (20, 0).
    Vec2 move = value - (isPlain ? position + outer->origin : WorldPosition());
    // The difference is a direction in the world, so only the parent's turn and scale are undone,
    // not its origin.
    if (outer && !isPlain) move = outer->Inverse().ApplyDirection(move);
    SetPosition(Position() + move);
}

void SceneObject::SetLayout(const RectLayout& value) {
    if (layout == value) return;
    layout = value;
    Touch();
}

void SceneObject::SetSize(Vec2 size) {
    RectLayout changed = layout.value_or(RectLayout{});
    Vec2 stretched =
        parent && parent->layout ? (changed.anchorMax - changed.anchorMin) * parent->Size() : Vec2{};
    // Size adds the stretch back. With anchors from 0 to 1 across a parent 200 wide, a wanted
    // width of 150 is stored as -50. An object without a layout gets a default one here, and its
    // place is read from that from then on.
    changed.size = size - stretched;
    SetLayout(changed);
}

Vec2 SceneObject::Size() const {
    if (!layout) return {};
    Vec2 stretch = layout->anchorMax - layout->anchorMin;
    // Only a stretched rectangle depends on its parent, so the climb ends at the first one that is
    // not.
    if (stretch == Vec2{} || !parent) return layout->size;
    return layout->size + stretch * parent->Size();
}

Rect SceneObject::LocalRect() const {
    Vec2 size = Size();
    if (!layout) return {};
    return {-layout->pivot.x * size.x, -layout->pivot.y * size.y, size.x, size.y};
}

// ---- copies ----

SceneObject* TwinOf(SceneObject* original) { return original->twin ? original->twin : original; }
// Outside the tree being copied no twin is set, so references that lead out of it keep their
// target.
Component* TwinOf(Component* original) { return original->twin ? original->twin : original; }

void SceneObject::CopyTree(SceneObject& copy) const {
    twin = &copy;
    copy.tag = tag;
    copy.layer = layer;
    copy.layout = layout;
    copy.position = position;
    copy.scale = scale;
    copy.rotation = rotation;
    copy.depth = depth;
    copy.isSelfActive = isSelfActive;
    // The copy is not live, so Add wakes nothing and the fields can still be filled in afterwards.
    for (const auto& component : components) component->twin = &copy.Add(*component->type);
    for (const auto& child : children) child->CopyTree(copy.AddChild(child->name));
}

void SceneObject::CopyFields() const {
    for (const auto& component : components) component->type->info().Copy(component->twin, component.get());
    for (const auto& child : children) child->CopyFields();
}

void SceneObject::ClearTwins() const {
    twin = nullptr;
    for (const auto& component : components) component->twin = nullptr;
    for (const auto& child : children) child->ClearTwins();
}

std::unique_ptr<SceneObject> SceneObject::Copy() const {
    auto copy = std::make_unique<SceneObject>(name);
    // The order matters: fields may refer to objects later in the tree, so every twin must exist
    // before CopyFields. Twins left behind would turn later references to the original towards
    // this copy.
    CopyTree(*copy);
    CopyFields();
    ClearTwins();
    return copy;
}

// Below a live parent, the wake and enable hooks have run by the time the caller gets the object,
// unless it is switched off itself.
SceneObject& SceneObject::Instantiate(SceneObject& newParent) const { return newParent.Adopt(Copy()); }

// ---- references and actions in scene files ----

FoundAction ResolveAction(std::string_view name, std::string_view parameter, const ReadContext& context) {
    const ActionInfo* unfit = nullptr;
    for (const SceneObject* o = context.object; o; o = o->Parent()) {
        for (const auto& component : o->Components()) {
            const ActionInfo* action = component->GetType().info().FindAction(name);
            // A component does not answer its own event, even when it has an action of that name.
            if (!action || component.get() == context.component) continue;
            if (action->parameter == parameter || action->parameter == TypeName<void()>())
                return {component.get(), action};
            // Remembered for the message alone; the search goes on, as a component further up may
            // have one that fits.
            unfit = action;
        }
    }
    context.Fault(unfit ? "the action \"" + std::string(name) + "\" takes other values than this event gives"
                        : "no object from here up has an action \"" + std::string(name) + "\"");
    return {};
}
