// What the player is told when a server refuses something. The game's server and that of gift codes each have
// their own codes.
#pragma once
#include <map>
#include <memory>

#include "data/names/server_codes.h"
#include "engine/core/type.h"

// A row of a table of messages.
struct IServerMessage {
    int code = 0;
    std::string message;
};
template <class Key>
struct ServerMessageRow : IServerMessage {
    Key key{};
    static void Describe(Type<ServerMessageRow>& t) {
        t.Field("code", &ServerMessageRow::code);
        t.Field("message", &ServerMessageRow::message);
        t.Field("key", &ServerMessageRow::key);
    }
};
using ServerMessageModel = ServerMessageRow<ServerMessageKey>;
using GiftCodeServerMessageModel = ServerMessageRow<GiftCodeServerMessageKey>;

enum class MessageServer { Game, GiftCode };
constexpr MessageServer ServerOf(ServerMessageKey) { return MessageServer::Game; }
constexpr MessageServer ServerOf(GiftCodeServerMessageKey) { return MessageServer::GiftCode; }

class IMessageProvider {
  public:
    using Messages = std::map<int, IServerMessage>;  // by their codes
    virtual ~IMessageProvider() = default;
    virtual void SetServerMessage(MessageServer server, Messages messages) = 0;
    // Never empty: a code without a text is an error of no particular kind.
    virtual std::string GetServerMessage(MessageServer server, int code) const = 0;
};

// In the player's language; it needs no table.
class LocalizeMessageProvider final : public IMessageProvider {
  public:
    static std::string GetServerMessageKey(MessageServer server, int code);
    void SetServerMessage(MessageServer, Messages) override;
    std::string GetServerMessage(MessageServer server, int code) const override;
};

// As the tables say it.
class CSVMessageProvider final : public IMessageProvider {
  public:
    void SetServerMessage(MessageServer server, Messages messages) override;
    std::string GetServerMessage(MessageServer server, int code) const override;

  private:
    std::map<MessageServer, Messages> _messageDic;
};

struct ServerMessages {
    static std::unique_ptr<IMessageProvider> _messageProvider;

    template <class Key>
    static std::string GetServerMessage(Key code) {
        return _messageProvider->GetServerMessage(ServerOf(code), static_cast<int>(code));
    }
    // From the body of an answer, {"code": 29}; anything else is an error of no particular kind.
    template <class Key>
    static std::string GetServerMessageFromServerResponse(std::string_view response) {
        int code = 0;
        return ReadCode(response, code) ? GetServerMessage(static_cast<Key>(code)) : DefaultMessage();
    }
    static std::string DefaultMessage();

  private:
    static bool ReadCode(std::string_view response, int& code);
};
