/*
 * Checks how events reach their handlers: through EventManager's lists, through the dispatcher
 * with sender and data, and through notifications by name. Hearers write into a shared list, so
 * both the number and the order of calls can be compared. The handler lists live outside the
 * fixture, so tests on EventManager clean up what they leave there.
 */
#include <gtest/gtest.h>

#include "engine/scene/world.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/events/notification_center.h"

namespace {

struct Hearer : Referable {
    std::string name;
    std::vector<std::string>* heard = nullptr;
    void Hear() { heard->push_back(name); }
    void HearNumber(int) { Hear(); }
    // Writes the number after the name, or -1 when the post carried no number: b3, then b-1.
    void HearEvent(Referable*, const Data& data) {
        heard->push_back(name + std::to_string(data.GetOr<int>(-1)));
    }
    // Removes itself while its own event is still being delivered, which must not make the
    // dispatcher skip the next listener.
    void Leave(Referable*, const Data&) {
        Hear();
        EventDispatcher::Instance().RemoveListener(EventID::ReloadShop, {this, &Hearer::Leave});
    }
    void Fail(Referable*, const Data&) { throw std::runtime_error("broken"); }
};

struct Events : testing::Test {
    World world;
    std::vector<std::string> heard, logged;
    Hearer a, b;
    void SetUp() override {
        a.name = "a", b.name = "b";
        a.heard = b.heard = &heard;
        Log::listener = [this](Log::Level, std::string_view line) { logged.emplace_back(line); };
    }
    void TearDown() override { Log::listener = nullptr; }
};

using Lines = std::vector<std::string>;

TEST_F(Events, ABattlesEndForgetsOnlyItsOwnObservers) {
    EventManager::NewWaveStarted += {&a, &Hearer::HearNumber};
    EventManager::NextWaveCalled += {&a, &Hearer::HearNumber};
    // Drops the observers of a new wave but keeps those of a called wave. The latter are therefore
    // removed by hand at the end, before the hearer dies.
    EventManager::DropListeners();
    EventManager::OnNewWaveStarted(1);
    EXPECT_EQ(heard, Lines{});
    EventManager::OnNextWaveCalled(1);
    EXPECT_EQ(heard, Lines{"a"});
    EventManager::NextWaveCalled -= {&a, &Hearer::HearNumber};
}

TEST_F(Events, PlayerActionsCountOnceForEachHandler) {
    // Adding a for the second time moves it to the end instead of doubling it: the calls come as
    // b, a and not a, b, a.
    for (Hearer* hearer : {&a, &b, &a}) EventManager::PowerCalled += {hearer, &Hearer::Hear};
    EventManager::OnPowerCalled();
    EXPECT_EQ(heard, (Lines{"b", "a"}));
    EventManager::PowerCalled.Clear();
}

TEST_F(Events, AFailingOrLeavingListenerDoesNotHideAPostFromTheNext) {
    auto& dispatcher = EventDispatcher::Instance();
    dispatcher.RegisterListener(EventID::ReloadShop, {&a, &Hearer::Leave});
    dispatcher.RegisterListener(EventID::ReloadShop, {&a, &Hearer::Fail});
    dispatcher.RegisterListener(EventID::ReloadShop, {&b, &Hearer::HearEvent});
    // The first post reaches Leave, then Fail, which throws, and still gets to b. By the second
    // post Leave is gone, so a is not heard again.
    PostEvent(&a, EventID::ReloadShop, 3);
    PostEvent(&a, EventID::ReloadShop);
    EXPECT_EQ(heard, (Lines{"a", "b3", "b-1"}));
    EXPECT_EQ(logged.front(), "Error when PostEvent : ReloadShop, message : broken");
    EXPECT_EQ(dispatcher.ListenerCount(), 1);

    logged.clear();
    // A missing sender and a removal without a listener each leave one line in the log and throw
    // nothing.
    PostEvent(nullptr, EventID::ReloadShop);
    dispatcher.RemoveListener(EventID::RuneEquip, {&a, &Hearer::HearEvent});
    EXPECT_EQ(logged, (Lines{"PostEvent, event ReloadShop, sender = null !!",
                             "RemoveListener, event : RuneEquip, no listener found"}));
}

struct Dot : Component {
    static inline std::vector<std::string> seen;
    void OnQuest(const Notification& notice) {
        seen.push_back(notice.name + " " + std::to_string(notice.data.at("count").Get<int>()));
    }
    void OnExtra() { seen.push_back(Object().name); }
    static void Describe(Type<Dot>& t) {
        t.Base<Component>();
        // Notifications find a method by these names, so they must match the ones given to
        // AddObserver.
        t.Action("UpdateBadgeQuest", &Dot::OnQuest);
        t.Action("UpdateBadgeExtra", &Dot::OnExtra);
    }
};

TEST_F(Events, BadgesHearOfTheirKindAndTheirGroupsOfAll) {
    auto& center = NotificationCenter::DefaultCenter();
    Dot& dot = world.Create("dot").Add<Dot>();
    Dot& group = world.Create("group").Add<Dot>();
    Dot& gone = world.Create("gone").Add<Dot>();
    center.AddObserver(&dot, "UpdateBadgeQuest");
    // Added twice on purpose: the quest badge must still be heard only once.
    center.AddObserver(&dot, "UpdateBadgeQuest");
    center.AddObserver(&group, "UpdateBadgeExtra");
    center.AddObserver(&gone, "UpdateBadgeExtra");
    gone.Object().Destroy();
    center.PostNotificationBadge(BadgeType::Quest, 3);
    center.PostNotificationBadge(BadgeType::Shop, 1);
    // The quest post reaches its own observers first and then the group, while the shop post
    // reaches only the group. The destroyed observer hears neither.
    EXPECT_EQ(Dot::seen, (Lines{"UpdateBadgeQuest 3", "group", "group"}));
}

}  // namespace
