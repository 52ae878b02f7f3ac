/*
 * Checks the connection, fills in texts and checks times, reporting failures by popup or log.
 */
#include "framework/support/global_function.h"

#include "data/text/localize_utils.h"
#include "engine/log.h"
#include "engine/strings.h"
#include "framework/popups/popup_utils.h"
#include "framework/support/connectivity.h"
#include "framework/support/device.h"

// CheckConnectNetwork is asked only when the device reports no network, and the popup needs both
// answers negative and showNotify set.
bool GlobalFunction::IsConnect(bool showNotify) {
    if (Device::Instance().HasNetwork()) return true;
    bool isConnected = CheckConnectNetwork::Instance().IsConnect();
    if (!isConnected && showNotify)
        PopUpUtils::ShowNotifyPopup(LocalizeUtils::GetText("social/connect_internet"));
    return isConnected;
}

// A text that cannot be filled comes back as it stands, placeholders included.
std::string GlobalFunction::Format(std::string_view text, std::span<const FormatValue> input) {
    if (auto filled = TryFormat(text, input)) return *filled;
    Log::Error("[String] Format string error:" + std::string(text));
    return std::string(text);
}

void GlobalFunction::CheckTime(float time) {
    if (time < 0) Log::Error("[Invoke] time < 0: " + FormatFloat(time));
}
