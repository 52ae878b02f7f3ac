/*
 * Turns the number with which a server refuses something into a sentence for the player. The code
 * is read out of the answer's body and handed to whichever provider _messageProvider holds, at
 * first the one that looks texts up by key. Both providers end at the same default text when they
 * find nothing.
 */
#include "data/text/server_messages.h"

#include <nlohmann/json.hpp>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"

std::string LocalizeMessageProvider::GetServerMessageKey(MessageServer server, int code) {
    return std::string(server == MessageServer::Game ? LocalizeKey::SERVER_MESSAGE_KEY_FORMAT
                                                     : LocalizeKey::GIFT_CODE_SERVER_MESSAGE_KEY_FORMAT) +
           std::to_string(code);
}
void LocalizeMessageProvider::SetServerMessage(MessageServer, Messages) { Log::Info("not implement"); }
std::string LocalizeMessageProvider::GetServerMessage(MessageServer server, int code) const {
    std::string text = LocalizeUtils::GetText(GetServerMessageKey(server, code));
    return text.empty() ? ServerMessages::DefaultMessage() : text;
}

void CSVMessageProvider::SetServerMessage(MessageServer server, Messages messages) {
    _messageDic[server] = std::move(messages);
}

std::string CSVMessageProvider::GetServerMessage(MessageServer server, int code) const {
    const auto table = _messageDic.find(server);
    // The code is looked for before it is read: `at` would throw for one that the table does not
    // hold.
    if (table == _messageDic.end() || !table->second.contains(code)) return ServerMessages::DefaultMessage();
    return table->second.at(code).message;
}

std::unique_ptr<IMessageProvider> ServerMessages::_messageProvider =
    std::make_unique<LocalizeMessageProvider>();

std::string ServerMessages::DefaultMessage() { return LocalizeUtils::GetText(LocalizeKey::SOCIAL_ERROR); }

// `code` is written only when the result is true; {"code": "29"} holds a string and is refused.
bool ServerMessages::ReadCode(std::string_view response, int& code) {
    auto json = JsonTree::TryParse(response);
    if (!json.is_object() || !json.contains("code") || !json["code"].is_number_integer()) return false;
    code = json["code"].get<int>();
    return true;
}
