// An event that others listen to. A raise calls everyone who was subscribed when it began, in that order,
// also those removed meanwhile; only destroyed objects are left out. It allocates nothing.
#pragma once
#include <vector>

#include "engine/core/callback.h"
#include "engine/core/log.h"

enum class SignalOption {
    None = 0,
    Unique = 1,    // one subscription for each handler: a second one moves it to the end
    Isolated = 2,  // a failing handler is logged and the next ones still run
};

template <class... Args>
class Signal {
  public:
    using Handler = Callback<Args...>;

    Signal() {}
    explicit Signal(SignalOption option) : option(option) {}
    Signal(const Signal&) {}  // whoever copies an object does not copy its listeners
    Signal& operator=(const Signal&) { return *this; }

    void SetOption(SignalOption value) { option = value; }

    void Add(Handler handler) {
        if (option == SignalOption::Unique) Remove(handler);
        entries.push_back({std::move(handler), ++clock, kLive});
        ++live;
    }
    // Takes the last equal subscription away; does nothing when there is none.
    void Remove(const Handler& handler) {
        for (size_t i = entries.size(); i-- > 0;) {
            if (entries[i].removed != kLive || !(entries[i].handler == handler)) continue;
            entries[i].removed = ++clock;
            --live;
            return Tidy();
        }
    }
    void Clear() {
        for (Entry& entry : entries)
            if (entry.removed == kLive) entry.removed = clock + 1;
        ++clock;
        live = 0;
        Tidy();
    }
    void operator+=(Handler handler) { Add(std::move(handler)); }
    void operator-=(const Handler& handler) { Remove(handler); }

    void operator()(Args... args) {
        if (option == SignalOption::Isolated)
            return RaiseEach([](const std::exception& e) { Log::Exception(e); }, args...);
        Walk([&](const Handler& handler) { handler(args...); });
    }
    // A raise in which a failing handler is handed to `onFailure` and the next ones still run.
    template <class F>
    void RaiseEach(F onFailure, Args... args) {
        Walk([&](const Handler& handler) {
            try {
                handler(args...);
            } catch (const std::exception& e) {
                onFailure(e);
            }
        });
    }

    // Forgets the handlers whose object is gone.
    void RemoveLost() {
        for (Entry& entry : entries) {
            if (entry.removed != kLive || entry.handler.IsAlive()) continue;
            entry.removed = ++clock;
            --live;
        }
        Tidy();
    }

    bool IsEmpty() const { return live == 0; }
    int Count() const { return live; }

  private:
    static constexpr uint64_t kLive = ~uint64_t{0};
    struct Entry {
        Handler handler;
        uint64_t added;
        uint64_t removed;
    };

    template <class F>
    void Walk(F call) {
        if (entries.empty()) return;
        const uint64_t start = clock;
        struct Depth {
            Signal& signal;
            explicit Depth(Signal& s) : signal(s) { ++s.depth; }
            ~Depth() {
                --signal.depth;
                signal.Tidy();
            }
        } guard(*this);
        for (size_t i = 0, count = entries.size(); i < count; ++i) {
            if (entries[i].added > start || entries[i].removed <= start) continue;
            Handler handler = entries[i].handler;  // the call may move the list
            call(handler);
        }
    }

    void Tidy() {
        if (depth > 0 || static_cast<size_t>(live) == entries.size()) return;
        std::erase_if(entries, [](const Entry& entry) { return entry.removed != kLive; });
    }

    std::vector<Entry> entries;
    uint64_t clock = 0;
    int depth = 0;
    int live = 0;
    SignalOption option = SignalOption::None;
};
