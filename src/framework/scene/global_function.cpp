/*
 * Tells whether the game is online, chooses what to tell a player who is not, and fills text
 * templates. RequireConnection() builds on the other two: IsConnected() decides, and
 * HowToConnect() gives the key that is looked up for the notice.
 */
#include "framework/scene/global_function.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/log.h"
#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/popups/popups.h"
#include "platform/network_date.h"

bool GlobalFunction::IsConnected() {
    // One yes is enough; Connectivity is asked only when the device reports no network.
    return Device::Instance().HasNetwork() || Connectivity::Instance().IsConnected();
}

bool GlobalFunction::RequireConnection() {
    const bool isConnected = IsConnected();
    if (!isConnected) Popups::ShowNotifyPopup(LocalizeUtils::GetText(HowToConnect()));
    return isConnected;
}

std::string_view GlobalFunction::HowToConnect() {
    return NetworkDate::isDoubted ? "default/needs_date_hint" : LocalizeKey::REQUIRE_INTERNET;
}

std::string GlobalFunction::Format(std::string_view text, std::span<const FormatValue> input) {
    if (auto filled = TryFormat(text, input)) return *filled;
    Log::Error("[String] Format string error:" + std::string(text));
    return std::string(text);
}
