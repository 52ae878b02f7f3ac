#include "framework/device/connectivity.h"

#include "framework/device/device.h"
#include "framework/scene/global_function.h"
#include "framework/time/game_clock.h"

REGISTER_COMPONENT(CheckConnectNetwork);
REGISTER_COMPONENT(CheckWaitConnect);
REGISTER_COMPONENT(RequireConnectUI);

void CheckConnectNetwork::Describe(Type<CheckConnectNetwork>& t) {
    t.Base<Component>();
    t.Field("timeDelay", &CheckConnectNetwork::timeDelay);
    t.Field("address", &CheckConnectNetwork::address);
}

void CheckConnectNetwork::OnStart() {
    InvokeProxy::Iinvoke().InvokeRepeating(this, &CheckConnectNetwork::Ask, 0, 120);
}

void CheckConnectNetwork::Ask() {
    StopAll();
    Start(IEAsk());
}

Routine CheckConnectNetwork::IEAsk() {
    auto answer = std::make_shared<std::optional<bool>>();
    Device::Instance().Probe(address, [answer](bool isReached) { *answer = isReached; });
    const double end = Scene().RealTime() + timeDelay;
    while (!*answer && Scene().RealTime() < end) co_await NextFrame();
    _isConnected = answer->value_or(_isConnected);
}

void CheckWaitConnect::CheckConnect(Callback<bool> value) {
    const bool isOnline = GlobalFunction::IsConnect();
    callback = isOnline ? Callback<bool>() : value;
    Object().SetActive(!isOnline);
    value(isOnline);
    if (isOnline) return;
    StopAll();
    Start(IEWait());
}

Routine CheckWaitConnect::IEWait() {
    while (!GlobalFunction::IsConnect()) co_await Seconds(0.2f);
    co_await Seconds(0.2f);
    const bool isSynced = TimeManager::Instance().IsSyncedTimeWithServer;
    auto tell = std::exchange(callback, {});
    Object().SetActive(false);
    if (isSynced) reconnected();
    tell(isSynced);
}

void RequireConnectUI::Describe(Type<RequireConnectUI>& t) {
    t.Base<Component>();
    t.Action("OnClickConnectBtn", &RequireConnectUI::OnClickConnectBtn);
}

void RequireConnectUI::OnClickConnectBtn() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &RequireConnectUI::Connected});
}
