#include "platform/shared/served_world.h"

#include <random>

#include "platform/local/cloud_tree.h"

using namespace std::chrono_literals;

Json ServedWorld::ValueOf(const Json& answer) {
    if (answer.contains("value")) return answer["value"];
    throw CloudTree::Refused(answer.value("refused", "the server's answer cannot be read"));
}

// A server knows a player by his secret alone.
Json ServedWorld::Send(Json call, const Key& me) {
    call["number"] = ++last;
    if (me) call["secret"] = me->secret;
    const std::string text = JsonTree::Print(call);
    // The server would end the line, and what has no answer is sent again.
    if (text.size() > kLongestCall) throw CloudTree::Refused("this is too much at once");
    return ValueOf(connection.Ask(last, text));
}

void ServedWorld::RequireReached() const {
    if (!isReached) throw CloudTree::Refused("there is no connection");
}

Json ServedWorld::Read(const CloudDatabase::Query& query, const Key& me) {
    RequireReached();
    Json read = {{"path", query.path}, {"order", query.orderBy}, {"last", query.last}};
    if (query.equalTo) read["equal"] = *query.equalTo;
    return Send({{"read", read}}, me);
}

Json ServedWorld::Ask(const Json& request, const Key& me) {
    RequireReached();
    Json named = request;
    named["once"] = std::random_device()();
    return Send({{"ask", named}}, me);
}

// Also asked where there is no connection: an answer tells that there is one again.
DateTime ServedWorld::Now() {
    try {
        return DateTime(std::chrono::milliseconds(Send({{"clock", true}}, {}).get<int64_t>()));
    } catch (const AnswerPending&) {
        RequireReached();
        throw;
    }
}

// Seldom enough for a phone's battery.
bool ServedWorld::TakeTurnToCheckChanges() {
    const Time now = Clock::now();
    if (now < nextCheck) return false;
    nextCheck = now + (isReached ? 10s : 3s);
    return true;
}
