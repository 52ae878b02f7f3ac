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

// The list of handlers, which is the same whatever a signal tells.
class AnySignal {
  public:
    explicit AnySignal(SignalOption option = SignalOption::None);
    AnySignal(const AnySignal&);  // whoever copies an object does not copy its listeners
    AnySignal& operator=(const AnySignal&) { return *this; }
    ~AnySignal();

    void SetOption(SignalOption value) { option = value; }
    void Reserve(size_t handlers);
    void Clear();
    // Forgets the handlers whose object is gone.
    void RemoveLost();
    bool IsEmpty() const { return live == 0; }
    int Count() const { return live; }

  protected:
    void Add(AnyCallback handler);
    void Remove(const AnyCallback& handler);

    template <class F>
    void ForEachHandler(F call) {
        const uint64_t start = clock;
        struct Depth {
            AnySignal& signal;
            explicit Depth(AnySignal& s) : signal(s) { ++s.depth; }
            ~Depth() {
                if (--signal.depth == 0 && static_cast<size_t>(signal.live) != signal.entries.size())
                    signal.RemoveEnded();
            }
        } guard(*this);
        for (size_t i = 0, count = entries.size(); i < count; ++i)
            if (entries[i].added <= start && entries[i].removed > start) call(entries[i].handler);
    }

    SignalOption option;

  private:
    static constexpr uint64_t kLive = ~uint64_t{0};
    struct Entry {
        AnyCallback handler;
        uint64_t added;
        uint64_t removed;
    };
    void RemoveEnded();

    std::vector<Entry> entries;
    uint64_t clock = 0;
    int depth = 0;
    int live = 0;
};

template <class... Args>
class Signal : public AnySignal {
  public:
    using Handler = Callback<Args...>;

    Signal() {}
    explicit Signal(SignalOption option) : AnySignal(option) {}

    void Add(Handler handler) { AnySignal::Add(std::move(handler)); }
    // Takes the last equal subscription away; does nothing when there is none.
    void Remove(const Handler& handler) { AnySignal::Remove(handler); }
    void operator+=(Handler handler) { Add(std::move(handler)); }
    void operator-=(const Handler& handler) { Remove(handler); }

    void operator()(Args... args) {
        if (!IsEmpty()) Raise(args...);
    }
    // A raise in which a failing handler is handed to `onFailure` and the next ones still run.
    template <class F>
    void RaiseEach(F onFailure, Args... args) {
        // The call may move the list: a callback touches nothing of itself once it has begun to call.
        ForEachHandler([&](const AnyCallback& handler) {
            try {
                handler.Call<Args...>(args...);
            } catch (const std::exception& e) {
                onFailure(e);
            }
        });
    }

  private:
    [[gnu::noinline]] void Raise(Args... args) {
        RaiseEach(
            [this](const std::exception& e) {
                if (option != SignalOption::Isolated) throw;
                Log::Exception(e);
            },
            args...);
    }
};
