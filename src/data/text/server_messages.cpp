#include "data/text/server_messages.h"

#include <nlohmann/json.hpp>

#include "data/text/localize_utils.h"

static std::string TextOf(const char* area, int code) {
    std::string text = LocalizeUtils::GetText(area + std::to_string(code));
    return text.empty() ? ServerMessages::DefaultMessage() : text;
}

std::string ServerMessages::DefaultMessage() { return LocalizeUtils::GetText("social/error"); }

std::string ServerMessages::GetServerMessage(ServerMessageKey code) {
    return TextOf("server_message/", static_cast<int>(code));
}
std::string ServerMessages::GetServerMessage(GiftCodeServerMessageKey code) {
    return TextOf("giftcode_server_message/", static_cast<int>(code));
}

bool ServerMessages::ReadCode(std::string_view response, int& code) {
    auto json = nlohmann::json::parse(response, nullptr, false);
    if (!json.is_object() || !json.contains("code") || !json["code"].is_number_integer()) return false;
    code = json["code"].get<int>();
    return true;
}
