// The server that has sent the page serves its world, through one line that the browser keeps. A phone
// sleeps, changes its network and comes back: what was not answered is asked again, and the server does it
// once.
#include "platform/shared/shared_world.h"

#include <emscripten.h>

#include <cstdlib>
#include <map>
#include <random>

#include "engine/core/log.h"
#include "platform/local/cloud_tree.h"

using namespace std::chrono_literals;

// clang-format off
EM_JS(void, OpenWorld, (const char* given), {
    const address = UTF8ToString(given);
    const patience = 10; // seconds; while the phone sleeps none pass
    const waiting = new Map();
    let line = null;
    let silence = 0;
    const open = () => {
        if (line) line.onopen = line.onmessage = line.onclose = null, line.close();
        line = new WebSocket(address);
        line.onopen = () => waiting.forEach(text => line.send(text));
        line.onclose = () => { line = null; };
        line.onmessage = ({data}) => {
            silence = 0;
            const {number} = JSON.parse(data);
            if (waiting.delete(number)) Module._HearWorld(number, allocateUTF8(data));
        };
    };
    const look = () => {
        if (!waiting.size) return void (silence = 0);
        if (++silence <= patience) return void (line && silence % 4 || open());
        silence = 0;
        const lost = [...waiting.keys()];
        waiting.clear();
        lost.forEach(number => Module._HearWorld(number, 0));
    };
    setInterval(look, 1000);
    // It has another network, or is awake again: the old line may be dead without saying so.
    addEventListener("online", open);
    document.addEventListener("visibilitychange", () => document.hidden || open());
    Module.askWorld = (number, text) => {
        waiting.set(number, text);
        if (!line) open();
        else if (line.readyState === 1) line.send(text);
    };
});
EM_JS(void, AskWorld, (int number, const char* text), { Module.askWorld(number, UTF8ToString(text)); });
// clang-format on

namespace {

using Hearer = decltype(SharedWorld::Later::hear);
std::map<int, Hearer> hearers;
std::atomic<bool>* isThere = nullptr;

[[noreturn]] void Send(Json call, const SharedWorld::Key& me) {
    static int last = 0;
    call["number"] = ++last;
    if (me) call["secret"] = me->secret;
    const auto hear = std::make_shared<Hearer::element_type>();
    hearers[last] = hear;
    AskWorld(last, JsonTree::Print(call).c_str());
    throw SharedWorld::Later{hear};
}

}  // namespace

// Without a text there was no answer.
extern "C" EMSCRIPTEN_KEEPALIVE void HearWorld(int number, char* text) {
    const auto hearer = hearers.extract(number);
    *isThere = text != nullptr;
    const Json answer = text ? JsonTree::Parse(text) : Json::object();
    std::free(text);
    if (answer.contains("refused")) Log::Info("[Cloud] " + answer["refused"].get<std::string>());
    if (hearer && *hearer.mapped())
        (*hearer.mapped())(answer.contains("value") ? std::optional(answer["value"]) : std::nullopt);
}

void SharedWorld::Connect() {
    if (!std::exchange(isThere, &isReached)) OpenWorld(address.c_str());
}

Json SharedWorld::Read(const CloudDatabase::Query& query, const Key& me) {
    Connect();
    if (!isReached) throw CloudTree::Refused("there is no connection");
    Json read = {{"path", query.path}, {"order", query.orderBy}, {"last", query.last}};
    if (query.equalTo) read["equal"] = *query.equalTo;
    Send({{"read", read}}, me);
}

Json SharedWorld::Ask(const Json& request, const Key& me) {
    Connect();
    if (!isReached) throw CloudTree::Refused("there is no connection");
    Json named = request;
    named["once"] = std::random_device()();
    Send({{"ask", named}}, me);
}

// Also asked where there is no connection: an answer tells that there is one again.
DateTime SharedWorld::Now() {
    Connect();
    try {
        Send({{"clock", true}}, {});
    } catch (const Later&) {
        if (isReached) throw;
    }
    throw CloudTree::Refused("there is no connection");
}

bool SharedWorld::Pass(std::chrono::milliseconds) { return false; }

// Seldom enough for a phone's battery.
bool SharedWorld::MayHaveChanged() {
    const Time now = Postgres::Clock::now();
    if (now < nextLook) return false;
    nextLook = now + (isReached ? 10s : 3s);
    return true;
}
