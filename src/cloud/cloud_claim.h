// Which of the player's devices pays him a prize that waits in the cloud, or has what there is only once: the
// first that asks for it. It also has it when the game ended before the prize was paid, and no other device
// is ever given it. This needs no keeper of the world.
#pragma once
#include <string>

#include "engine/core/callback.h"
#include "engine/core/json.h"

// Nobody: the cloud took no wish for it, or there was none. Unknown: it did not answer.
enum class ClaimHolder { ThisDevice, AnotherDevice, Nobody, Unknown };

struct CloudClaim {
    // By which the cloud knows it again. Empty when it cannot be kept here.
    static std::string NameOfDevice();

    // By a name that no other prize of his account ever had.
    static void Claim(const std::string& prize, Callback<ClaimHolder> answer);
    // `changes` are written only together with it.
    static void Claim(const std::string& prize, const Json& changes, Callback<ClaimHolder> answer);
    static void FindHolder(const std::string& prize, Callback<ClaimHolder> answer);
};
