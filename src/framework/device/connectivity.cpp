/*
 * Keeps track of whether the game can reach the network and tells the screens that wait for it.
 * Connectivity runs two loops: a timer that may start a probe, and a watch that reports changes
 * and asks again at intervals. NoAnswerReason rewrites labels to fit the present cause.
 * NoConnectionPanel covers a screen until its condition holds and then answers the caller.
 */
#include "framework/device/connectivity.h"

#include "framework/device/device.h"
#include "framework/scene/global_function.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "platform/network_date.h"

REGISTER_COMPONENT(Connectivity);
REGISTER_COMPONENT(NoAnswerReason);
REGISTER_COMPONENT(NoConnectionPanel);

void Connectivity::Describe(Type<Connectivity>& t) {
    t.Base<Component>();
    t.Field("timeDelay", &Connectivity::timeDelay);
    t.Field("address", &Connectivity::address);
}

void Connectivity::OnStart() {
    TimerService::Instance().InvokeRepeating(this, &Connectivity::Ask, 0, 120);
    Start(WatchConnection());
}

void Connectivity::Ask() {
    if (Device::Instance().HasNetwork()) return;
    // Stops a probe that is still waiting, so that two never write _isConnected.
    World::Instance().routines.Stop(question);
    question = Start(ProbeConnection());
}

Routine Connectivity::ProbeConnection() {
    // Shared with the callback, which may come after this routine has timed out or been stopped.
    // The optional tells "no answer yet" from "not reached".
    auto answer = std::make_shared<std::optional<bool>>();
    Device::Instance().Probe(address, [answer](bool isReached) { *answer = isReached; });
    const double end = World::Instance().RealTime() + timeDelay;
    while (!*answer && World::Instance().RealTime() < end) co_await NextFrame();
    // Without an answer in time the former value stays.
    _isConnected = answer->value_or(_isConnected);
}

// Everybody asks once by himself when the game starts.
Routine Connectivity::WatchConnection() {
    constexpr double kAskAgainEvery = 30;
    double next = World::Instance().RealTime() + kAskAgainEvery;
    bool wasConnected = GlobalFunction::IsConnected();
    while (true) {
        const bool isConnected = GlobalFunction::IsConnected();
        // exchange stores the new state while comparing the old, so changed fires once per switch.
        if (std::exchange(wasConnected, isConnected) != isConnected) changed();
        if (!isConnected) {
            // Makes the first look after the connection returns ask at once. Back at second 110,
            // it asks then and again at about 140.
            next = 0;
        } else if (World::Instance().RealTime() >= next) {
            next = World::Instance().RealTime() + kAskAgainEvery;
            askAgain();
        }
        co_await RealSeconds(0.5f);
    }
}

Connectivity::Reason Connectivity::WhyNoDate() {
    if (NetworkDate::ComesFromServer() && GlobalFunction::IsConnected())
        return {"default/no_answer", "server_message/2"};
    return {"default/needs_network", "default/needs_date_hint"};
}

void NoAnswerReason::Describe(Type<NoAnswerReason>& t) {
    t.Base<Component>();
    t.Field("texts", &NoAnswerReason::texts);
}

void NoAnswerReason::Frame() {
    static constexpr std::array<std::string_view, 2> kReasons[] = {
        {"default/no_answer", "default/no_answer_hint"},
        {"default/needs_network", "default/needs_network_hint"},
        {"default/needs_network", "default/needs_date_hint"}};
    // Connected means that the server gave no answer; otherwise a doubted date goes before a
    // missing network.
    const auto& told = kReasons[GlobalFunction::IsConnected() ? 0 : NetworkDate::isDoubted ? 2 : 1];
    // Only labels that show one of these texts are changed, and a title stays a title: offline
    // with no doubted date, no_answer_hint becomes needs_network_hint.
    for (const Ref<Label>& label : texts)
        for (const auto& reason : kReasons)
            for (size_t part = 0; part < reason.size(); ++part)
                if (label->Text() == reason[part]) label->SetText(std::string(told[part]));
}

void NoConnectionPanel::Describe(Type<NoConnectionPanel>& t) {
    t.Base<Component>();
    t.Action("OnClickConnectBtn", &NoConnectionPanel::OnClickConnectBtn);
}

bool NoConnectionPanel::IsServerThere() {
    return GlobalFunction::IsConnected() && TimeManager::Instance().IsSyncedTimeWithServer;
}

void NoConnectionPanel::WaitForConnection(Callback<bool> callback, bool (*isThere)()) {
    // The callback runs at once with the present state. If that was false, it runs again with true
    // later, so it must bear two calls.
    const bool isReady = isThere();
    Object().SetActive(!isReady);
    callback(isReady);
    // A new wait replaces the one before, whose callback is then not called any more.
    StopAll();
    if (!isReady) Start(AnswerOnceThere(callback, isThere));
}

Routine NoConnectionPanel::AnswerOnceThere(Callback<bool> callback, bool (*isThere)()) {
    co_await Until(isThere);
    Object().SetActive(false);
    callback(true);
}

void NoConnectionPanel::OnClickConnectBtn() {
    if (!GlobalFunction::RequireConnection()) return;
    // Does not hide the panel; AnswerOnceThere does that once the condition holds.
    Connectivity::askAgain();
    TimeManager::Instance().ExecuteIfSyncedTime({});
}
