// A browser's line. A phone sleeps, changes its network and comes back.
#include "platform/shared/world_connection.h"

#include <emscripten.h>

#include <cstdlib>
#include <map>

#include "engine/core/log.h"
#include "platform/local/cloud_tree.h"
#include "platform/shared/served_world.h"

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

// By the number of the call. An entry stays from Ask() until HearWorld() takes it out.
std::map<int, decltype(SharedWorld::AnswerPending::hear)> hearers;
// Set by Open() before the page gets the address, so it is valid whenever HearWorld() is called
// for a question of ours.
std::atomic<bool>* isThere = nullptr;

}  // namespace

// Without a text there was no answer.
extern "C" EMSCRIPTEN_KEEPALIVE void HearWorld(int number, char* text) {
    // Taking the entry out means that a number is heard once at most. An unknown number gives an
    // empty node, which the last line checks for.
    const auto hearer = hearers.extract(number);
    *isThere = text != nullptr;
    // Stays empty both when no answer came and when the server refused; only the log tells the two
    // apart.
    std::optional<Json> value;
    try {
        if (text) value = ServedWorld::ValueOf(JsonTree::Parse(text));
    } catch (const CloudTree::Refused& no) {
        // A refusal still came over the line, so the world counts as reached.
        Log::Info(std::string("[Cloud] ") + no.what());
    }
    // The page allocated the text for this call. When there was no answer it is null, and free()
    // does nothing with that.
    std::free(text);
    // The entry may hold a function that nobody has filled in, so that is checked as well before
    // calling it.
    if (hearer && *hearer.mapped()) (*hearer.mapped())(value);
}

// The socket itself lives in the script of OpenWorld, so nothing has to be held on this side.
struct WorldConnection::Line {};

WorldConnection::WorldConnection(const PageAddress& page, std::atomic<bool>& isReached,
                                 const std::atomic<Time>& end)
    : page(page), isReached(isReached), end(end) {}
WorldConnection::~WorldConnection() = default;

void WorldConnection::Open() {
    // Ask() opens the line only while this is false. After that the script renews the socket
    // itself, and a second OpenWorld would start another timer and more listeners.
    hasStood = true;
    isThere = &isReached;
    // A secure page may not open a plain socket, so the scheme follows that of the page.
    OpenWorld(((page.isSecure ? "wss://" : "ws://") + page.Name() + page.world).c_str());
}

Json WorldConnection::Ask(int number, const std::string& call) {
    if (!hasStood) Open();
    // Shared between the map and the exception: whoever catches it can put his function in
    // afterwards, and HearWorld() finds it there. There is time for that, as the browser delivers
    // no message before the program has returned to it.
    const auto hear = std::make_shared<std::function<void(const std::optional<Json>&)>>();
    hearers[number] = hear;
    AskWorld(number, call.c_str());
    // This never returns a value. The answer comes later through the function in the exception.
    throw SharedWorld::AnswerPending{hear};
}
