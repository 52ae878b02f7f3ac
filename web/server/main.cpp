// Sends the game's page and its files to the phones, and serves the world in which they meet.
#include <malloc.h>
#include <sys/resource.h>

#include <boost/asio/ip/tcp.hpp>
#include <boost/asio/signal_set.hpp>
#include <boost/asio/steady_timer.hpp>
#include <boost/beast/core.hpp>
#include <boost/beast/http.hpp>
#include <boost/beast/websocket.hpp>

#include <array>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <ctime>
#include <deque>
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "platform/shared/served_world.h"
#include "world_server.h"

namespace asio = boost::asio;
namespace beast = boost::beast;
namespace http = beast::http;
namespace websocket = beast::websocket;
namespace fs = std::filesystem;
using asio::ip::tcp;
using Request = http::request<http::string_body>;

namespace {

constexpr std::chrono::seconds kPatience(30);  // with a phone from which nothing comes, or that takes nothing
constexpr uint32_t kHeaderLimit = 16 << 10, kBodyLimit = 1 << 10;

const char* TypeOf(const fs::path& file) {
    const std::string end = file.extension().string();
    if (end == ".html") return "text/html; charset=utf-8";
    if (end == ".js") return "text/javascript; charset=utf-8";
    if (end == ".json" || end == ".webmanifest") return "application/json";
    if (end == ".png") return "image/png";
    if (end == ".webp") return "image/webp";
    return "application/octet-stream";
}

// A phone's own clock may say anything: the page's world goes by this one.
std::string Date() {
    const std::time_t now = std::time(nullptr);
    char text[40];
    std::strftime(text, sizeof text, "%a, %d %b %Y %H:%M:%S GMT", std::gmtime(&now));
    return text;
}

// The file that a request names. Nothing outside the folder, and nothing hidden, has such a name.
std::optional<fs::path> FindFile(const fs::path& folder, std::string_view target) {
    std::string name(target.substr(0, target.find('?')));
    if (name.empty() || name[0] != '/' || name.find("/.") != std::string::npos) return {};
    for (const char c : name)
        if (!std::isalnum(static_cast<unsigned char>(c)) && !std::strchr("/._-", c)) return {};
    if (name.back() == '/') name += "index.html";
    fs::path file = folder.string() + name;
    std::error_code error;
    if (!fs::is_regular_file(file, error)) return {};
    return file;
}

bool TakesPacked(const Request& request) {
    return http::token_list(request[http::field::accept_encoding]).exists("gzip");
}

// All who come from one address: the phones of a house, or one that opens lines without end. Only the thread
// that serves the lines knows it.
class Household : public std::enable_shared_from_this<Household> {
    using Clock = std::chrono::steady_clock;

  public:
    // So many calls at once leave enough room for everybody else: even those may begin them who should rest.
    static inline int spare = 0;

    // Whoever holds it has a line. None when there are too many of them.
    static std::shared_ptr<Household> Of(const asio::ip::address& address,
                                         const asio::any_io_executor& thread) {
        std::weak_ptr<Household>& known = all[HouseholdOf(address)];
        std::shared_ptr<Household> household = known.lock();
        if (!household) known = household = std::make_shared<Household>(address, thread);
        // This machine brings the lines of all others where a proxy stands before it.
        const bool isFull = !address.is_loopback() && household.use_count() > kMostLines;
        return isFull ? nullptr : household;
    }
    Household(const asio::ip::address& address, const asio::any_io_executor& thread)
        : address(address), rest(thread) {}
    ~Household() { all.erase(HouseholdOf(address)); }

    // Begins a call as soon as few others are under way. First come those who have made the least work, and
    // whoever has kept the others waiting has to rest.
    void Begin(std::function<void()> call) {
        if (address.is_loopback()) return call();
        waiting.push_back(std::move(call));
        StandInLine();
        BeginNext();
    }
    // One of them is over, and was so much work. When it was long, he may have waited for others himself.
    void End(Clock::duration work) {
        constexpr int kOthers = 10;
        constexpr std::chrono::seconds kLead{1};  // a tenth of a second's work at once keeps nobody waiting
        constexpr Clock::duration kMostWork = std::chrono::seconds(1), kMostRest = std::chrono::minutes(1);
        if (address.is_loopback()) return;
        --underWay, --allUnderWay;
        const Clock::time_point now = Clock::now();
        free = std::min(std::max(free, now - kLead) + kOthers * std::min(work, kMostWork), now + kMostRest);
        StandInLine();
        BeginNext();
        // Until then he is remembered, also when he closes his lines.
        rest.expires_at(free);
        rest.async_wait([self = shared_from_this()](beast::error_code error) {
            if (!error) BeginNext();
        });
    }

    // False once they have taken more of the disk in a day than all phones of a house. Each house may take a
    // part of what is left for the day, and always as much as an honest phone does.
    bool MayTake(size_t bytes = 0) {
        constexpr size_t kMostInADay = 5'000'000'000, kHouses = 50, kAlways = 4'000'000;
        static std::map<std::string, size_t> taken;
        static size_t left;
        static std::chrono::sys_days day;
        const auto today = std::chrono::floor<std::chrono::days>(std::chrono::system_clock::now());
        if (std::exchange(day, today) != today) taken.clear(), left = kMostInADay;
        if (address.is_loopback()) return true;
        size_t& own = taken[HouseholdOf(address)];
        if (own > std::max(left / kHouses, kAlways)) return false;
        own += bytes;
        left -= std::min(left, bytes);
        return true;
    }

    // A line to the world is his until it ends.
    void Enter(beast::tcp_stream& line) { lines.insert(&line); }
    void Leave(beast::tcp_stream& line) { lines.erase(&line); }
    // What one of them keeps in memory has grown or shrunk.
    void Hold(size_t before, size_t now) {
        if (address.is_loopback()) return;
        holders.erase({held, this});
        held += now - before;
        if (held > 0) holders.insert({held, this});
        if (now > before) MakeRoom();
    }

  private:
    static constexpr long kMostLines = 100;
    static constexpr int kMostCalls = 4, kMostOfAll = 50;

    // A house has up to 256 networks of the sixth version, each with more addresses than it could ever use.
    static std::string HouseholdOf(const asio::ip::address& address) {
        if (!address.is_v6()) return address.to_string();
        const auto bytes = address.to_v6().to_bytes();
        return std::string(bytes.begin(), bytes.begin() + 7);
    }

    void StandInLine() {
        queue.erase({place, this});
        if (waiting.empty() || underWay == kMostCalls) return;
        place = free;
        queue.insert({place, this});
    }
    static void BeginNext() {
        while (allUnderWay < kMostOfAll && !queue.empty()) {
            const std::shared_ptr<Household> next = queue.begin()->second->shared_from_this();
            if (next->free > Clock::now() && allUnderWay >= spare) return;
            ++next->underWay, ++allUnderWay;
            const auto begin = std::move(next->waiting.front());
            next->waiting.pop_front();
            next->StandInLine();
            begin();
        }
    }

    // When the server has taken too much memory, those lose their lines who keep the most of it.
    static void MakeRoom() {
        constexpr size_t kMost = 500'000'000;
        constexpr std::chrono::milliseconds kPause{20};
        static Clock::time_point nextLook;
        if (Clock::now() < nextLook) return;
        nextLook = Clock::now() + kPause;
        const struct mallinfo2 memory = mallinfo2();
        size_t taken = memory.uordblks + memory.hblkhd;
        std::vector<std::shared_ptr<Household>> gone;
        for (auto most = holders.rbegin(); taken > kMost && most != holders.rend(); ++most) {
            taken -= std::min(taken, most->first);
            gone.push_back(most->second->shared_from_this());
        }
        for (const std::shared_ptr<Household>& household : gone) {
            for (beast::tcp_stream* line : household->lines) line->close();
            const auto calls = std::exchange(household->waiting, {});
            household->StandInLine();
        }
    }

    using Places = std::set<std::pair<Clock::time_point, Household*>>;
    static inline std::map<std::string, std::weak_ptr<Household>> all;
    static inline Places queue;  // who has a call that may begin
    static inline std::set<std::pair<size_t, Household*>> holders;
    static inline int allUnderWay = 0;

    const asio::ip::address address;
    std::deque<std::function<void()>> waiting;
    std::set<beast::tcp_stream*> lines;
    size_t held = 0;  // bytes
    int underWay = 0;
    Clock::time_point free{}, place{};  // from `free` on his next call may begin
    asio::steady_timer rest;
};

// A game's line to the world. Its next call is read when the last one has been answered, so that whoever asks
// for much waits by himself.
class WorldSession : public std::enable_shared_from_this<WorldSession> {
    template <class Next>
    auto Then(Next next) {
        return [self = shared_from_this(), next](beast::error_code error, size_t = 0) {
            if (!error) next(*self);
        };
    }

  public:
    WorldSession(beast::tcp_stream stream, WorldServer& house, std::shared_ptr<Household> household)
        : line(std::move(stream)), rest(line.get_executor()), house(house), household(std::move(household)) {
        this->household->Enter(beast::get_lowest_layer(line));
    }
    ~WorldSession() {
        Hold(0);
        household->Leave(beast::get_lowest_layer(line));
    }

    void Begin(Request asked) {
        request = std::move(asked);
        beast::get_lowest_layer(line).expires_never();  // it looks after itself
        line.set_option(websocket::stream_base::timeout::suggested(beast::role_type::server));
        line.read_message_max(ServedWorld::kLongestCall);
        line.async_accept(request, Then([](WorldSession& visit) { visit.Rest(); }));
    }

  private:
    static constexpr std::chrono::milliseconds kPace{50};
    static constexpr std::chrono::seconds kLead{5};  // a hundred calls at once are no flood yet

    void Rest() {
        const auto now = std::chrono::steady_clock::now();
        paced = std::max(paced + kPace, now - kLead);
        if (paced <= now) return Read();
        rest.expires_at(paced);
        rest.async_wait(Then([](WorldSession& visit) { visit.Read(); }));
    }
    void Read() {
        line.async_read_some(buffer, 0, Then([](WorldSession& visit) {
                                 visit.Hold(visit.buffer.capacity());
                                 if (!visit.line.is_message_done()) return visit.Read();
                                 visit.household->Begin([self = visit.shared_from_this()] { self->Ask(); });
                             }));
    }
    void Ask() {
        if (!household->MayTake())  // without an answer the line ends
            return asio::post(line.get_executor(), [self = shared_from_this()] { self->household->End({}); });
        std::string call = beast::buffers_to_string(buffer.data());
        buffer = {};  // a backup's room is not kept
        house.Ask(std::move(call), [self = shared_from_this()](WorldServer::Reply reply) mutable {
            const auto thread = self->line.get_executor();
            // Nothing of it stays behind here: it must not end on this thread.
            asio::post(thread, [self = std::move(self), reply = std::move(reply)]() mutable {
                self->rest.cancel();
                // Whoever does not take his answer keeps nobody from asking.
                self->household->MayTake(reply.taken);
                self->household->End(reply.work);
                self->reply = std::move(reply);
                if (!self->isCalming) self->Write();
            });
        });
        Calm(30);
    }
    // A phone that hears nothing for four seconds takes its line for dead, and asks again by another. For
    // half a minute it is told that the answer is still to come.
    void Calm(int seconds) {
        constexpr int kPause = 2;
        rest.expires_after(std::chrono::seconds(kPause));
        rest.async_wait(Then([seconds](WorldSession& visit) {
            if (visit.reply || seconds <= 0) return;
            visit.isCalming = true;
            visit.line.async_write(asio::buffer("{}", 2), [self = visit.shared_from_this(), seconds](
                                                              beast::error_code error, size_t) {
                self->isCalming = false;
                if (self->reply) return self->Write();
                if (!error) self->Calm(seconds - kPause);
            });
        }));
    }
    void Write() {
        const std::array<asio::const_buffer, 2> answer{asio::buffer(reply->begin),
                                                       asio::buffer(*reply->rest)};
        Hold(beast::buffer_bytes(answer));
        line.async_write(
            answer, [self = shared_from_this()](beast::error_code error, size_t) { self->Finish(error); });
    }
    void Finish(beast::error_code error) {
        reply.reset();
        Hold(0);
        if (!error) Rest();
    }

    void Hold(size_t bytes) { household->Hold(std::exchange(held, bytes), bytes); }

    websocket::stream<beast::tcp_stream> line;
    asio::steady_timer rest;
    std::chrono::steady_clock::time_point paced{};
    WorldServer& house;
    const std::shared_ptr<Household> household;
    Request request;
    beast::flat_buffer buffer;
    std::optional<WorldServer::Reply> reply;
    bool isCalming = false;
    size_t held = 0;  // of this machine's memory
};

// What a phone finds on this machine.
struct Served {
    fs::path folder;
    WorldServer* house;  // none: everybody plays in a world of his own
};

// A file from some place on.
struct Rest : beast::file {
    uint64_t begin = 0;
    uint64_t size(beast::error_code& error) const { return beast::file::size(error) - begin; }
};
using Body = http::basic_file_body<Rest>;

// One phone's line. It lives as long as one of its calls is under way.
class PhoneConnection : public std::enable_shared_from_this<PhoneConnection> {
  public:
    PhoneConnection(tcp::socket socket, const Served& served, std::shared_ptr<Household> household)
        : stream(std::move(socket)),
          folder(served.folder),
          house(served.house),
          household(std::move(household)) {}

    void Read() {
        parser.emplace();
        parser->header_limit(kHeaderLimit);
        parser->body_limit(kBodyLimit);
        stream.expires_after(kPatience);
        http::async_read(stream, buffer, *parser,
                         [self = shared_from_this()](beast::error_code error, size_t) {
                             if (!error) self->Answer(self->parser->release());
                         });
    }

  private:
    static constexpr const char* kWorld = "/world";  // the page looks there whether there is one

    void Answer(const Request& request) {
        if (house && request.target() == kWorld) {
            if (!websocket::is_upgrade(request)) return AnswerEmpty(request, http::status::no_content);
            const std::shared_ptr<Household> visitor = Visitor(request);
            if (!visitor) return AnswerEmpty(request, http::status::too_many_requests);
            return std::make_shared<WorldSession>(std::move(stream), *house, visitor)->Begin(request);
        }
        if (request.method() != http::verb::get && request.method() != http::verb::head)
            return AnswerEmpty(request, http::status::method_not_allowed);
        const std::optional<fs::path> file = FindFile(folder, std::string(request.target()));
        if (!file) return AnswerEmpty(request, http::status::not_found);

        const fs::path packed = file->string() + ".gz";
        std::error_code fault;
        const bool isPacked = fs::exists(packed, fault);
        const fs::path& sent = isPacked && TakesPacked(request) ? packed : *file;
        beast::error_code error;
        Rest rest;
        rest.open(sent.c_str(), beast::file_mode::scan, error);
        const uint64_t size = error ? 0 : rest.size(error);
        if (error) return AnswerEmpty(request, http::status::not_found);

        const auto written = fs::last_write_time(sent, fault).time_since_epoch().count();
        const std::string tag = '"' + std::to_string(written) + '-' + std::to_string(size) + '"';
        // What lies below files/ is named by what it holds: it never changes. All else may with an update.
        const bool isForever = file->parent_path() == folder / "files";
        http::fields about;
        about.set(http::field::cache_control, isForever ? "public, max-age=31536000, immutable" : "no-cache");
        about.set(http::field::etag, tag);
        if (isPacked) about.set(http::field::vary, "Accept-Encoding");
        if (request[http::field::if_none_match] == tag)
            return AnswerEmpty(request, http::status::not_modified, about);
        about.set(http::field::content_type, TypeOf(*file));
        about.set("X-Content-Type-Options", "nosniff");
        if (sent == packed) about.set(http::field::content_encoding, "gzip");

        const uint64_t begin = isForever ? BeginOf(std::string(request[http::field::range]), size) : 0;
        rest.begin = begin;
        rest.seek(begin, error);
        Body::value_type body;
        body.reset(std::move(rest), error);
        response.emplace(http::response_header<>(about), std::move(body));
        if (begin > 0) {
            const std::string last = std::to_string(size - 1), all = std::to_string(size);
            response->result(http::status::partial_content);
            response->set(http::field::content_range,
                          "bytes " + std::to_string(begin) + '-' + last + '/' + all);
        }
        response->version(request.version());
        response->set(http::field::date, Date());
        response->keep_alive(request.keep_alive());
        response->content_length(response->body().size());
        serializer.emplace(*response);
        serializer->split(request.method() == http::verb::head);  // who only asks for the head
        Write();
    }

    // A phone whose line has broken asks for the rest: "bytes=4096-". Whoever asks for else gets it all.
    static uint64_t BeginOf(std::string_view range, uint64_t size) {
        constexpr std::string_view kUnit = "bytes=";
        uint64_t begin = 0;
        if (!range.starts_with(kUnit) || !range.ends_with('-')) return 0;
        const char* const end = range.data() + range.size() - 1;
        const auto read = std::from_chars(range.data() + kUnit.size(), end, begin);
        return read.ec == std::errc() && read.ptr == end && begin < size ? begin : 0;
    }

    // A proxy on this machine says for whom it comes, last of all.
    std::shared_ptr<Household> Visitor(const Request& request) {
        const std::string_view named(request["X-Forwarded-For"].data(), request["X-Forwarded-For"].size());
        const size_t last = named.find_last_of(", ") + 1;
        beast::error_code error, unread;
        const auto here = stream.socket().remote_endpoint(error).address();
        const auto there = asio::ip::make_address(named.substr(last), unread);
        return !error && here.is_loopback() && !unread ? Household::Of(there, stream.get_executor())
                                                       : household;
    }

    void AnswerEmpty(const Request& request, http::status status, const http::fields& about = {}) {
        empty = http::response<http::empty_body>(http::response_header<>(about));
        empty.version(request.version());
        empty.result(status);
        empty.set(http::field::date, Date());
        empty.keep_alive(request.keep_alive());
        if (status != http::status::not_modified) empty.content_length(0);
        stream.expires_after(kPatience);
        http::async_write(stream, empty, [self = shared_from_this()](beast::error_code error, size_t) {
            if (!error) self->GoOn(self->empty.keep_alive());
        });
    }

    // Piece by piece: a slow line may take minutes for a file, as long as it takes something.
    void Write() {
        stream.expires_after(kPatience);
        http::async_write_some(
            stream, *serializer, [self = shared_from_this()](beast::error_code error, size_t) {
                if (error) return;
                const bool isDone = self->serializer->split() ? self->serializer->is_header_done()
                                                              : self->serializer->is_done();
                isDone ? self->GoOn(self->response->keep_alive()) : self->Write();
            });
    }

    void GoOn(bool isKept) {
        response.reset();  // with its file
        if (isKept) return Read();
        beast::error_code ignored;
        stream.socket().shutdown(tcp::socket::shutdown_send, ignored);
    }

    beast::tcp_stream stream;
    const fs::path& folder;
    WorldServer* const house;
    const std::shared_ptr<Household> household;
    beast::flat_buffer buffer;
    std::optional<http::request_parser<http::string_body>> parser;
    std::optional<http::response<Body>> response;
    http::response<http::empty_body> empty;
    std::optional<http::response_serializer<Body>> serializer;
};

class Listener {
  public:
    Listener(asio::io_context& context, const tcp::endpoint& address, Served served)
        : acceptor(context, address), rest(context), served(std::move(served)) {}

    void Open() {
        acceptor.async_accept([this](beast::error_code error, tcp::socket socket) {
            if (error == asio::error::operation_aborted) return;
            if (!error) {
                const tcp::endpoint from = socket.remote_endpoint(error);
                const std::shared_ptr<Household> household =
                    error ? nullptr : Household::Of(from.address(), socket.get_executor());
                if (household)
                    std::make_shared<PhoneConnection>(std::move(socket), served, household)->Read();
                return Open();
            }
            // There are as many lines as this machine can hold.
            rest.expires_after(std::chrono::milliseconds(100));
            rest.async_wait([this](beast::error_code stopped) {
                if (!stopped) Open();
            });
        });
    }

  private:
    tcp::acceptor acceptor;
    asio::steady_timer rest;
    const Served served;
};

}  // namespace

int main(int count, char** words) {
    uint16_t port = 0;
    const std::string_view number = count == 3 || count == 4 ? words[2] : "";
    if (std::from_chars(number.begin(), number.end(), port).ptr != number.end() || port == 0)
        return std::fprintf(stderr, "usage: server FOLDER PORT [WORLD]\n"), 2;
    // A phone asks for several files at once, and a system lets a program open a thousand at first.
    rlimit files{};
    getrlimit(RLIMIT_NOFILE, &files);
    files.rlim_cur = files.rlim_max;
    setrlimit(RLIMIT_NOFILE, &files);
    try {
        asio::io_context context(1);
        std::optional<WorldServer> house;
        if (count == 4) Household::spare = house.emplace(words[3]).Clerks() / 2;
        Listener door(context, {tcp::v4(), port}, {fs::canonical(words[1]), house ? &*house : nullptr});
        door.Open();
        asio::signal_set signals(context, SIGINT, SIGTERM);
        signals.async_wait([&context](beast::error_code, int) { context.stop(); });
        context.run();
    } catch (const std::exception& fault) {
        return std::fprintf(stderr, "The page cannot be served at port %d: %s\n", port, fault.what()), 1;
    }
}
