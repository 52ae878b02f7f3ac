// What the player is told when a server refuses something.
#pragma once
#include <string>
#include <string_view>

#include "data/names/server_codes.h"

struct ServerMessages {
    static std::string GetServerMessage(ServerMessageKey code);
    static std::string GetServerMessage(GiftCodeServerMessageKey code);
    // From the body of an answer, {"code": 29}; anything else is an error of no particular kind.
    template <class Key>
    static std::string GetServerMessageFromeServerResponse(std::string_view response) {
        int code = 0;
        return ReadCode(response, code) ? GetServerMessage(static_cast<Key>(code)) : DefaultMessage();
    }
    static std::string DefaultMessage();

  private:
    static bool ReadCode(std::string_view response, int& code);
};
