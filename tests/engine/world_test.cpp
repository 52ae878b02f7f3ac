/*
 * Drives a World frame by frame and checks in which order it calls objects, routines and
 * listeners. Hooks of Probe append to one global list, which Events() joins into a string and
 * empties, so a comparison sees only what happened since the last call. The routine tests count
 * instead: a coroutine changes an integer, and the test reads it after an exact number of frames.
 * Towards the end, objects destroy one another from inside their own hooks, and a large tree is
 * freed over several frames.
 */
#include "engine/scene/world.h"

#include <gtest/gtest.h>

#include "engine/core/random.h"

namespace {

std::vector<std::string> events;

struct Probe : Component {
    void OnWake() override { Note("wake"); }
    void OnEnable() override { Note("enable"); }
    void OnStart() override { Note("start"); }
    void Step() override { Note("step"); }
    void Frame() override { Note("frame"); }
    void OnDisable() override { Note("disable"); }
    void OnDestroy() override { Note("destroy"); }
    void Note(const char* what) { events.push_back(Object().name + " " + what); }

    Ref<Probe> friendly;
    int number = 0;
    static void Describe(Type<Probe>& t) {
        t.Base<Component>();
        t.Field("friendly", &Probe::friendly);
        t.Field("number", &Probe::number);
    }
};

std::string Events() {
    std::string all;
    for (auto& event : events) all += event + "; ";
    events.clear();
    return all;
}

struct WorldTest : testing::Test {
    World world;
    void SetUp() override { events.clear(); }
};

TEST_F(WorldTest, HooksRunInsideTheCallThatChangesTheObject) {
    SceneObject& a = world.Create("a");
    a.SetActive(false);
    a.Add<Probe>();
    a.AddChild("b").Add<Probe>();
    EXPECT_EQ(Events(), "");
    // The hooks run before SetActive returns, in two passes over the tree: both wake before the
    // first is enabled. Start waits for the next frame.
    a.SetActive(true);
    EXPECT_EQ(Events(), "a wake; b wake; a enable; b enable; ");
    world.RunFrame(World::kStep);
    EXPECT_EQ(Events(), "a start; b start; a frame; b frame; a step; b step; ");
    world.SetTimeScale(0);
    world.RunFrame(World::kStep);
    EXPECT_EQ(Events(), "a frame; b frame; ");
    a.SetActive(false);
    a.SetActive(true);
    EXPECT_EQ(Events(), "a disable; b disable; a enable; b enable; ");
    // The reference empties with Destroy itself, no frame has to pass, and using it then throws
    // instead of reaching a dead object.
    Ref<SceneObject> ref = &a;
    a.Destroy();
    EXPECT_EQ(Events(), "a disable; b disable; a destroy; b destroy; ");
    EXPECT_FALSE(ref);
    EXPECT_THROW(ref->SetActive(true), LostReference);
}

TEST_F(WorldTest, OneFrameHasOneOrder) {
    struct Listener : Referable {
        std::string name;
        void Hear() { events.push_back(name); }
    };
    Listener listeners[static_cast<int>(Turn::Count)];
    // Indexed by Turn, so the order must follow the enum, and each value below Count needs a name
    // here.
    const char* names[] = {"input", "overlap", "timers", "update", "motion", "real motion", "draw"};
    for (int i = 0; i < static_cast<int>(Turn::Count); ++i) {
        listeners[i].name = names[i];
        world.On(static_cast<Turn>(i)).Add({&listeners[i], &Listener::Hear});
    }
    world.Create("a").Add<Probe>();
    auto note = [](const char* game, const char* real, const char* end) -> Routine {
        co_await NextStep();
        events.push_back(game);
        co_await NextFrame();
        events.push_back(real);
        co_await EndOfFrame();
        events.push_back(end);
    };
    world.Start(note("game routine", "real routine", "end routine"));
    // The first frame uses up the start hook and the routine's first wait. "game routine" is noted
    // in its step, so the wait for the next frame ends in the frame under test.
    world.RunFrame(World::kStep, 1);
    Events();
    world.RunFrame(World::kStep, 2);
    EXPECT_EQ(
        Events(),
        "input; a frame; overlap; timers; update; a step; motion; overlap; timers; update; a step; motion; "
        "real routine; real motion; draw; end routine; ");
}

TEST_F(WorldTest, StepsFollowTheSpeedAndSlowFramesDropTheRest) {
    // A step is 1/60 s: 1/30 s at speed 1 gives 2 steps, 1/60 s at speed 3 gives 3. A whole second
    // would be 60, but the call answers 12 and the other 48 are dropped.
    struct Case {
        double seconds;
        float speed;
        int steps;
    } cases[] = {{1 / 60.0, 1, 1}, {1 / 60.0, 3, 3}, {1 / 30.0, 1, 2}, {1, 1, 12}, {1, 0, 0}};
    for (auto& c : cases) {
        world.SetTimeScale(c.speed);
        EXPECT_EQ(world.DueSteps(c.seconds), c.steps) << c.seconds << " s at speed " << c.speed;
    }
    world.SetTimeScale(1);
    int steps = 0;
    // Each call brings half a step, so the sum reaches 60 only if the unused half is kept between
    // calls. Steps still owed from the whole second above would push it higher.
    for (int i = 0; i < 120; ++i) steps += world.DueSteps(1 / 120.0);
    EXPECT_EQ(steps, 60);
}

TEST_F(WorldTest, ACopyPointsIntoItself) {
    // The model stands outside the world and its probes stay silent. The one set of hooks noted
    // below comes from the copy, which keeps the names.
    SceneObject model("model");
    auto& first = model.Add<Probe>();
    auto& second = model.AddChild("inner").Add<Probe>();
    first.friendly = &second;
    second.friendly = &first;
    second.number = 7;
    SceneObject& copy = model.Instantiate(world.Root());
    EXPECT_EQ(Events(), "model wake; inner wake; model enable; inner enable; ");
    Probe* copied = copy.Get<Probe>()->friendly.Get();
    ASSERT_TRUE(copied);
    EXPECT_EQ(&copied->Object(), &copy.Child(0));
    EXPECT_EQ(copied->number, 7);
    EXPECT_EQ(copied->friendly, copy.Get<Probe>());
}

TEST_F(WorldTest, PlacesFollowParentsAndAnchors) {
    SceneObject& a = world.Create("a");
    SceneObject& b = a.AddChild("b");
    b.SetPosition({1, 0});
    a.SetRotation(90);
    a.SetScale({2, 2});
    // The scale of a doubles b's offset (1, 0) to (2, 0), and the turn by 90 degrees makes it (0,
    // 2).
    EXPECT_NEAR(b.WorldPosition().x, 0, 1e-5);
    EXPECT_NEAR(b.WorldPosition().y, 2, 1e-5);
    b.SetParent(world.Root(), true);
    EXPECT_NEAR(b.WorldPosition().y, 2, 1e-5);
    EXPECT_NEAR(b.Rotation(), 90, 1e-3);

    SceneObject& screen = world.Create("screen");
    screen.SetLayout({.size = {1280, 720}});
    SceneObject& panel = screen.AddChild("panel");
    panel.SetLayout({.anchorMin = {0, 0}, .anchorMax = {1, 1}, .size = {-40, -20}});
    SceneObject& corner = panel.AddChild("corner");
    corner.SetLayout({.anchorMin = {1, 1}, .anchorMax = {1, 1}, .pivot = {1, 1}, .position = {-10, -10}});
    EXPECT_EQ(panel.Size(), (Vec2{1240, 700}));
    // Places count from the middle of the screen: half the panel is 620 by 350, and the corner's
    // offset takes 10 off each. At width 1680 the panel is 1640 wide, so 820 - 10 = 810.
    EXPECT_EQ(corner.WorldPosition(), (Vec2{610, 340}));
    screen.SetSize({1680, 720});
    EXPECT_EQ(corner.WorldPosition(), (Vec2{810, 340}));
}

struct RoutineTest : WorldTest {
    int count = 0;
    // One step in each frame even at speed 0, so n counts frames and steps alike and real waits
    // can be timed while game time stands.
    void Steps(int n) {
        for (int i = 0; i < n; ++i) world.RunFrame(World::kStep, 1);
    }
};

TEST_F(RoutineTest, WaitsCountGameTimeOrRealTime) {
    // count comes in as a parameter because a coroutine copies its parameters into its frame. A
    // capture would stay in the lambda object, which would then have to outlive the routine.
    auto routine = [](int* count) -> Routine {
        co_await Seconds(0.5f);
        ++*count;
        co_await RealSeconds(0.5f);
        ++*count;
        co_await Until([count] { return *count == 5; });
        *count = 9;
    };
    world.Start(routine(&count));
    Steps(29);
    EXPECT_EQ(count, 0);
    Steps(1);
    EXPECT_EQ(count, 1);
    world.SetTimeScale(0);
    Steps(29);
    EXPECT_EQ(count, 1);
    Steps(2);
    EXPECT_EQ(count, 2);
    count = 5;
    Steps(1);
    EXPECT_EQ(count, 9);
    EXPECT_EQ(world.routines.Count(), 0);
}

TEST_F(RoutineTest, EndsWithItsOwnerItsTagOrByItself) {
    auto forever = [](int* count) -> Routine {
        for (;;) {
            ++*count;
            co_await NextFrame();
        }
    };
    SceneObject& a = world.Create("a");
    auto& probe = a.Add<Probe>();
    // A routine runs to its first wait inside Start, so two starts and one frame make 4.
    probe.Start(forever(&count));
    world.Start(forever(&count), "tagged");
    Steps(1);
    EXPECT_EQ(count, 4);
    a.SetActive(false);
    Steps(1);
    EXPECT_EQ(count, 5);
    world.routines.StopTag("tagged");
    EXPECT_EQ(world.routines.Count(), 0);

    a.SetActive(true);
    auto suicidal = [](Probe* probe, int* count) -> Routine {
        co_await NextFrame();
        probe->Object().Destroy();
        *count = 100;  // still runs up to its next wait
        co_await NextFrame();
        *count = 200;
    };
    probe.Start(suicidal(&probe, &count));
    Steps(3);
    EXPECT_EQ(count, 100);
}

TEST_F(RoutineTest, OneWaitsForAnotherAndLearnsOfItsFailure) {
    struct Inner {
        static Routine Run(int* count) {
            co_await NextStep();
            ++*count;
            throw std::runtime_error("broken");
        }
        static Routine Outer(int* count) {
            try {
                // The exception leaves Run in the step in which it counts and comes out of this
                // co_await at once: 1 + 10 = 11 after one step.
                co_await Run(count);
            } catch (const std::exception&) {
                *count += 10;
            }
            co_await NextStep();
            *count += 100;
        }
    };
    world.Start(Inner::Outer(&count));
    Steps(1);
    EXPECT_EQ(count, 11);
    Steps(1);
    EXPECT_EQ(count, 111);
}

struct Ears : Referable {
    std::vector<int> heard;
    Signal<int>* signal = nullptr;
    Ears* other = nullptr;
    void Hear(int value) { heard.push_back(value); }
    void RemoveOther(int) { signal->Remove({other, &Ears::Hear}); }
};

TEST(Signal, ARaiseReachesWhoeverWasThereWhenItBegan) {
    Signal<int> signal;
    Ears a, b;
    a.signal = &signal;
    a.other = &b;
    // Added before b, so it takes out one of b's two entries while the raise is under way. b still
    // hears 1 twice, then 2 once, and 3 not at all.
    signal += {&a, &Ears::RemoveOther};
    signal += {&b, &Ears::Hear};
    signal += {&b, &Ears::Hear};
    signal(1);
    EXPECT_EQ(b.heard, (std::vector{1, 1}));
    signal(2);
    EXPECT_EQ(b.heard, (std::vector{1, 1, 2}));
    {
        // Destroyed without having removed itself, so the next raise has to pass over its entry.
        Ears gone;
        signal += {&gone, &Ears::Hear};
    }
    signal(3);
    EXPECT_EQ(b.heard.size(), 3u);

    Signal<int> unique(SignalOption::Unique);
    unique += {&b, &Ears::Hear};
    unique += {&b, &Ears::Hear};
    EXPECT_EQ(unique.Count(), 1);
}

TEST(Refs, APooledLifeEnds) {
    Ears pooled;
    LifeRef<Ears> inThisLife = &pooled;
    Ref<Ears> always = &pooled;
    pooled.EndLife();
    EXPECT_FALSE(inThisLife);
    EXPECT_TRUE(always);
}

// Objects that make, move, switch and destroy each other from inside every kind of call.
struct Chaos : Component {
    static inline Random dice{7};
    static inline int made = 0;
    void MoveOrFight() {
        if (made > 10000) return;
        SceneObject& root = World::Instance().Root();
        // This can be the calling object itself or one above it, so the cases below may destroy,
        // switch off or move the caller while its own hook is still running.
        SceneObject& some = root.Child(dice.Whole(0, root.ChildCount()));
        switch (dice.Whole(0, 8)) {
            case 0:
                some.Destroy();
                break;
            case 1:
                some.SetActive(!some.IsSelfActive());
                break;
            case 2:
                Object().Destroy();
                break;
            case 3:
                some.SetParent(Object());
                break;
            case 4:
                if (Component* c = some.Get<Chaos>()) c->Destroy();
                break;
            default:
                // Draws 5 to 7 land here. Add can run OnEnable at once and so come back into this
                // method, hence the children are counted anew each round.
                for (int i = 0; i < 3 && root.ChildCount() < 300; ++i, ++made)
                    World::Instance().Create("c").Add<Chaos>();
        }
    }
    Routine Wander() {
        for (;;) {
            co_await NextStep();
            MoveOrFight();
        }
    }
    void OnEnable() override {
        if (dice.Whole(0, 4) == 0) MoveOrFight();
        // The move above may have switched off or destroyed this object, and then no routine is
        // started.
        if (IsActive()) Start(Wander());
    }
    void OnStart() override { MoveOrFight(); }
    void Step() override { MoveOrFight(); }
    void OnDisable() override {
        if (dice.Whole(0, 6) == 0) MoveOrFight();
    }
};

TEST_F(WorldTest, TenThousandObjectsMadeAndDestroyedFromInsideEachOther) {
    for (int i = 0; Chaos::made <= 10000 && i < 20000; ++i) {
        while (world.Root().ChildCount() < 20) world.Create("seed").Add<Chaos>(), ++Chaos::made;
        world.RunFrame(World::kStep, 1);
    }
    EXPECT_GT(Chaos::made, 10000);
}

struct Heavy : Component {
    static inline int count = 0;
    Heavy() { ++count; }
    ~Heavy() override { --count; }
    static void Describe(Type<Heavy>& t) { t.Base<Component>(); }
};

TEST_F(WorldTest, NoFrameWaitsUntilAWholeScreenIsFreed) {
    SceneObject& screen = world.Create("screen");
    for (int i = 0; i < 100; ++i)
        for (int k = 0; k < 10; ++k)
            (k ? screen.Child(i) : screen.AddChild("row")).AddChild("cell").Add<Heavy>();
    screen.Destroy();
    world.RunFrame(World::kStep);
    // Some of the 1000 cells must be left after one frame and none after ten more, so the work is
    // spread but bounded, at about 91 cells a frame on average.
    EXPECT_GT(Heavy::count, 0);
    for (int i = 0; i < 10; ++i) world.RunFrame(World::kStep);
    EXPECT_EQ(Heavy::count, 0);
}

}  // namespace
