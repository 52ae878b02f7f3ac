// Values by which the game is tuned from afar.
#pragma once
#include "platform/service.h"

struct RemoteConfig : Service<RemoteConfig> {
    enum class State { Done, Throttled, Failed };
    static std::unique_ptr<RemoteConfig> Local();
    // Values that are older than `maxAge` seconds are fetched anew.
    virtual void Fetch(double maxAge, Callback<State> answer) = 0;
    // From then on Text() gives what was fetched last.
    virtual void Activate(Callback<> answer) = 0;
    virtual std::string Text(const std::string& key) = 0;  // empty when there is none
};
