// Whether the game is online, for everything that needs the cloud.
#pragma once
#include "engine/scene/object.h"
#include "engine/scene/singleton.h"

// Asks an address on the net every two minutes, for devices that do not know themselves whether they are
// online.
class CheckConnectNetwork final : public SingletonMonoDontDestroy<CheckConnectNetwork> {
  public:
    float timeDelay = 10;  // real seconds after which a question is given up
    std::string address = "https://www.google.com/generate_204";
    static void Describe(Type<CheckConnectNetwork>& t);

    bool IsConnect() const { return _isConnected; }
    void OnStart() override;

  private:
    void Ask();
    Routine IEAsk();
    bool _isConnected = false;  // by the last question that was answered
};

// A panel that stays up while the game is offline.
class CheckWaitConnect final : public Component {
  public:
    static void Describe(Type<CheckWaitConnect>& t) { t.Base<Component>(); }
    // Online again, by the server's clock: what belongs to a day may have changed meanwhile.
    static inline Signal<> reconnected;

    // Online: calls back with true. Offline: calls back with false, shows the panel, and calls back again
    // when the connection is there, with whether the clock follows the server. A panel that is closed forgets
    // the callback.
    void CheckConnect(Callback<bool> callback);

  private:
    Routine IEWait();
    Callback<bool> callback;
};

// A button that goes on as soon as the clock follows the server.
class RequireConnectUI final : public Component {
  public:
    static void Describe(Type<RequireConnectUI>& t);
    void SetData(Callback<bool> value) { callback = std::move(value); }
    void OnClickConnectBtn();

  private:
    void Connected() { callback(true); }
    Callback<bool> callback;
};
