/*
 * Keeps a WebSocket to the server of a page, plain or with TLS, and puts one call at a time
 * through it. Open has the line built on another thread; LineBy connects, secures and enters in
 * its constructor, so a Line that exists has stood. Ask sends a call and waits for the answer with
 * its number. After a fault it drops the line and sends the same text on a new one, until its
 * patience or `end` is over. Its isReached also decides whether Open waits for a new line.
 */
#include "platform/shared/world_connection.h"

#include <fmt/format.h>

#include <boost/asio/connect.hpp>
#include <boost/asio/ssl.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/websocket.hpp>
#include <boost/beast/websocket/ssl.hpp>
#include <thread>

#include "platform/local/cloud_tree.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace websocket = beast::websocket;
using asio::ip::tcp;
using namespace std::chrono_literals;

// A page has the same: after so long without a word the line is taken for dead, and then the server.
static constexpr auto kSilence = 4s, kPatience = 10s;

struct WorldConnection::Line {
    explicit Line(const std::atomic<Time>& end) : end(end) {}
    virtual ~Line() = default;
    virtual void Send(const std::string& call) = 0;
    virtual std::string Hear() = 0;

    // Begins a step, and waits for its end. After a fault nothing but a connection may be tried again.
    template <class Begin>
    void Do(Begin begin) {
        // Shared with the handler, because a step that was given up can still finish while a later
        // Do runs the context. It then writes into its own `done` and not into a stack frame that
        // is gone.
        const auto done = std::make_shared<std::optional<beast::error_code>>();
        begin([done](beast::error_code error, auto&&...) { *done = error; });
        for (const Time last = SharedWorld::Clock::now() + kSilence; !*done;) {
            // A context that ran out of work stays stopped until this, and run_one_for would
            // return at once.
            context.restart();
            context.run_one_for(50ms);
            if (!*done && SharedWorld::Clock::now() > std::min(last, end.load()))
                throw CloudTree::Refused("the server does not answer");
        }
        if (**done) throw CloudTree::Refused((*done)->message());
    }

    asio::io_context context;
    const std::atomic<Time>& end;
};

namespace {

template <class Stream>
class LineBy final : public WorldConnection::Line {
  public:
    template <class... Security>
    LineBy(const PageAddress& page, const std::atomic<WorldConnection::Time>& end, Security&... security)
        : Line(end), stream(context, security...) {
        Connect(page);
        if constexpr (sizeof...(security) > 0) Secure(page);
        Enter(page);
    }

    void Send(const std::string& call) override {
        // The write reads from this buffer after async_write has returned, so the text has to live
        // in the object.
        sent = call;
        Do([this](auto then) { stream.async_write(asio::buffer(sent), then); });
    }
    std::string Hear() override {
        heard.clear();
        // A message may come in pieces. kSilence counts for each read, so a long answer may take
        // more than 4 s as long as it keeps coming.
        do Do([this](auto then) { stream.async_read_some(heard, 0, then); });
        while (!stream.is_message_done());
        return beast::buffers_to_string(heard.data());
    }

  private:
    // A host may have several addresses, of which some lead nowhere.
    void Connect(const PageAddress& page) {
        tcp::resolver resolver(context);
        tcp::resolver::results_type places;
        Do([&](auto then) {
            resolver.async_resolve(page.host, page.port,
                                   [&places, then](beast::error_code error, auto found) {
                                       places = found;
                                       then(error);
                                   });
        });
        tcp::socket& socket = beast::get_lowest_layer(stream);
        for (auto place = places.begin(); place != places.end();) try {
                // Ends the attempt before. A closed socket is opened anew to suit the next
                // address, which may be of the other IP version.
                socket.close();
                Do([&](auto then) { socket.async_connect(*place, then); });
                return;
            } catch (const CloudTree::Refused&) {
                if (++place == places.end()) throw;
            }
    }

    void Secure(const PageAddress& page) {
        auto& secured = stream.next_layer();
        secured.set_verify_callback(asio::ssl::host_name_verification(page.host));
        beast::error_code isName;
        asio::ip::make_address(page.host, isName);
        // Names the wanted host before the handshake, so that a server with several can show the
        // right certificate. The extension takes names only, so an address that make_address can
        // read is left out.
        if (isName) SSL_set_tlsext_host_name(secured.native_handle(), page.host.c_str());
        Do([&](auto then) { secured.async_handshake(asio::ssl::stream_base::client, then); });
    }

    void Enter(const PageAddress& page) {
        websocket::response_type answer;
        try {
            Do([&](auto then) { stream.async_handshake(answer, page.Name(), page.world, then); });
        } catch (const CloudTree::Refused&) {
            const std::string moved(answer[beast::http::field::location]);
            if (moved.ends_with(PageAddress::kWorld))
                throw CloudTree::Refused("its address is " +
                                         moved.substr(0, moved.size() - PageAddress::kWorld.size()));
            // Below 300 there was no refusal by HTTP, as when no answer came at all; then the
            // fault from Do says more.
            if (answer.result_int() < 300) throw;
            throw CloudTree::Refused(fmt::format("no world is served there ({})", answer.result_int()));
        }
    }

    websocket::stream<Stream> stream;
    std::string sent;
    beast::flat_buffer heard;
};

}  // namespace

// Nothing is connected yet; the first Ask does that. isReached and `end` belong to the caller and
// have to outlive this object.
WorldConnection::WorldConnection(const PageAddress& page, std::atomic<bool>& isReached,
                                 const std::atomic<Time>& end)
    : page(page), isReached(isReached), end(end) {}
WorldConnection::~WorldConnection() = default;

// On a thread of its own, because nobody waits for a server that is out of reach.
void WorldConnection::Open() {
    auto reach = [this]() -> std::unique_ptr<Line> {
        if (!page.isSecure) return std::make_unique<LineBy<tcp::socket>>(page, end);
        asio::ssl::context security(asio::ssl::context::tls_client);
        security.set_default_verify_paths();
        security.set_verify_mode(asio::ssl::verify_peer);
        return std::make_unique<LineBy<asio::ssl::stream<tcp::socket>>>(page, end, security);
    };
    // An attempt under way is kept from one call to the next. get() empties the future even when
    // it passes on a fault from the thread, so the Open after that begins a new attempt.
    if (!coming.valid()) coming = std::async(std::launch::async, reach);
    // While the world counts as reached, get() below waits for the attempt. Otherwise a call
    // grants it 5 ms and leaves it running.
    if (!isReached && coming.wait_for(5ms) != std::future_status::ready)
        throw CloudTree::Refused("there is no connection");
    line = coming.get();
    hasStood = true;
}

Json WorldConnection::Ask(int number, const std::string& call) {
    Time heard = SharedWorld::Clock::now();
    for (bool isAgain = false;; isAgain = true) try {
            if (!line) Open();
            line->Send(call);
            while (true) {
                const Json answer = JsonTree::TryParse(line->Hear());
                // Any message is a sign of life and renews the patience, even one that does not
                // answer this call.
                heard = SharedWorld::Clock::now();
                if (!answer.is_object() || answer.value("number", 0) != number) continue;  // it is at work
                isReached = true;
                return answer;
            }
        } catch (const std::exception& fault) {
            line.reset();
            // Where no line has ever stood, the address is wrong.
            isReached =
                isReached && hasStood && SharedWorld::Clock::now() < std::min(heard + kPatience, end.load());
            if (!isReached) throw CloudTree::Refused(fault.what());
            // The first repetition comes at once. With the last word at 0 s, a read fails at 4 s
            // and the call is sent again; a failure at 8 s waits a second first, and one from 10 s
            // on ends in Refused.
            if (isAgain) std::this_thread::sleep_for(1s);
        }
}
