#include "engine/scene/world.h"

#include <cmath>

#include "engine/core/background_loading.h"
#include "engine/scene/scene_file.h"

static World* current = nullptr;

World& World::Instance() { return *current; }

World::World() {
    current = this;
    for (auto& turn : turns) turn.SetOption(SignalOption::Isolated);
    root = std::make_unique<SceneObject>("World");
    root->isLive = true;
}

World::~World() {
    while (root->ChildCount() > 0) root->Child(root->ChildCount() - 1).Destroy();
    routines.StopAll();
    while (!destroyedObjects.empty() || !destroyedComponents.empty()) FreeDestroyed();
    ForgetTemplates();
    root.reset();
    current = nullptr;
}

void World::SetTimeScale(float scale) { timeScale = std::max(0.0f, scale); }

uint64_t World::StepsIn(double seconds) {
    double steps = std::ceil(seconds / kStep - 1e-3);
    return steps >= 1e15 ? uint64_t{1'000'000'000'000'000} : steps > 1 ? static_cast<uint64_t>(steps) : 1;
}

int World::DueSteps(double seconds) {
    owed += seconds * timeScale / kStep;
    // A frame that comes a hair early must not drop a step and double the next.
    int steps = static_cast<int>(owed + 1e-3);
    owed = std::max(0.0, owed - steps);
    if (steps <= kMostSteps) return steps;
    owed = 0;
    return kMostSteps;
}

void World::RunFrame(double seconds, int stepsDue) {
    ++frameCount;
    frameTime = static_cast<float>(seconds);
    realTime += seconds;
    BackgroundLoading::DeliverLoaded();

    On(Turn::Input)();
    StartNew();
    frames.Run(&Component::Frame);

    for (int i = 0; i < stepsDue && timeScale > 0; ++i) {
        Log::step = ++stepCount;
        RunStep();
    }

    StartNew();
    routines.RunFrame();
    On(Turn::RealMotion)();
    On(Turn::Draw)();

    isEndOfFrame = true;
    routines.RunEndOfFrame();
    isEndOfFrame = false;
    FreeDestroyed();
}

void World::RunStep() {
    isInStep = true;
    On(Turn::Overlap)();
    StartNew();
    On(Turn::Timers)();
    On(Turn::Update)();
    steps.Run(&Component::Step);
    routines.RunStep();
    On(Turn::Motion)();
    isInStep = false;
}

void World::StartNew() {
    size_t count = unstarted.size();  // what a start brings in waits for the next call
    for (size_t i = 0; i < count; ++i) {
        Component* component = unstarted[i].Get();
        // One that is off by now is listed again when it is next enabled.
        if (!component || component->isStarted || !component->isRunning) continue;
        component->isStarted = true;
        Guard(*component, &Component::OnStart);
    }
    unstarted.erase(unstarted.begin(), unstarted.begin() + static_cast<long>(count));
}

void World::Guard(Component& component, Hook hook) {
    try {
        (component.*hook)();
    } catch (const std::exception& e) {
        Log::RepeatedException(component.object->name + "." + std::string(component.type->name), e);
    }
}

void World::KeepService(size_t index, Referable* made) {
    if (services.size() <= index) services.resize(index + 1);
    services[index].reset(made);
}

std::vector<SceneObject*> World::FindTagged(std::string_view tag) {
    std::vector<SceneObject*> found;
    auto visit = [&](auto& self, SceneObject& object) -> void {
        if (!object.IsActive()) return;
        if (object.tag == tag) found.push_back(&object);
        for (int i = 0; i < object.ChildCount(); ++i) self(self, object.Child(i));
    };
    visit(visit, *root);
    return found;
}

void World::FreeDestroyed() {
    std::exchange(destroyedComponents, {}).clear();
    // One by one, and no more than a frame bears: a screen has thousands.
    constexpr int kMost = 150;
    for (int i = 0; i < kMost && !destroyedObjects.empty(); ++i) {
        const std::unique_ptr<SceneObject> object = std::move(destroyedObjects.back());
        destroyedObjects.pop_back();
        std::ranges::move(object->children, std::back_inserter(destroyedObjects));
        object->children.clear();
    }
}

void World::HookList::Add(Component* component, int order) {
    if (depth > 0) return added.push_back({component, order});  // its first turn is the next one
    auto place = entries.end();
    while (place != entries.begin() && (place - 1)->order > order) --place;
    entries.insert(place, {component, order});
}

void World::HookList::Remove(Component* component) {
    std::erase_if(added, [component](const Listed& entry) { return entry.component == component; });
    for (size_t i = entries.size(); i-- > 0;) {
        if (entries[i].component != component) continue;
        if (depth > 0)
            entries[i].component = nullptr, hasGaps = true;
        else
            entries.erase(entries.begin() + static_cast<long>(i));
        return;
    }
}

void World::HookList::Run(Hook hook) {
    ++depth;
    for (size_t i = 0; i < entries.size(); ++i) {
        Component* component = entries[i].component;
        if (component) Guard(*component, hook);
    }
    if (--depth > 0) return;
    if (hasGaps) std::erase_if(entries, [](const Listed& entry) { return !entry.component; });
    hasGaps = false;
    for (const Listed& entry : added) Add(entry.component, entry.order);
    added.clear();
}
