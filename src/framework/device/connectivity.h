// Whether the game is online, and who asks again when it is.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/scene/object.h"
#include "engine/scene/singleton.h"

// Knows when the network is back. A game may begin without it, or with a cloud that is slow or refuses, and a
// moment later it has to be the same as any other: so whatever asks the net once a run listens here until it
// has its answer.
//
//     Connectivity::askAgain += {this, &GameRemoteConfig::FetchDataAsync};
//
// What waits for the server's time listens to TimeManager::synced instead.
class Connectivity final : public SingletonMonoDontDestroy<Connectivity> {
  public:
    // Raised as soon as the connection is back, and every half minute while there is one.
    static inline Signal<> askAgain{SignalOption::Isolated};
    // The game has gone offline, or is online again.
    static inline Signal<> changed{SignalOption::Isolated};

    float timeDelay = 10;  // real seconds after which a question to the address is given up
    std::string address = "https://www.google.com/generate_204";
    static void Describe(Type<Connectivity>& t);

    // By the last question to the address. Some devices do not know themselves whether they are online; for
    // them it is asked every two minutes.
    bool IsConnected() const { return _isConnected; }
    void OnStart() override;

    // Why the network has not told the date, and what helps: two texts.
    struct Reason {
        std::string_view title, hint;
    };
    static Reason WhyNoDate();

  private:
    void Ask();
    Routine ProbeConnection();
    Routine WatchConnection();
    bool _isConnected = false;
    RoutineId question = 0;
};

// On texts that say that the server does not answer: without a network that is not its fault, and they say
// so.
class NoAnswerReason final : public Component {
  public:
    static void Describe(Type<NoAnswerReason>& t);
    std::vector<Ref<Label>> texts;
    void Frame() override;
};

// A panel in the place of what needs the server: it goes by itself once the game is online and the clock
// follows the server. Its button asks for that at once.
class NoConnectionPanel final : public Component {
  public:
    static void Describe(Type<NoConnectionPanel>& t);

    // Calls back with whether all is there. If not, the panel shows, and the callback comes again with true;
    // a panel that is closed forgets it. `isThere` names something else to wait for.
    void WaitForConnection(Callback<bool> callback, bool (*isThere)() = IsServerThere);
    static bool IsServerThere();
    void OnClickConnectBtn();

  private:
    Routine AnswerOnceThere(Callback<bool> callback, bool (*isThere)());
};
