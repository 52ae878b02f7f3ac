// The cloud's server: who may read and write where, and the functions that run there. A world in one file is
// served by the game itself, a shared one by its keeper.
#pragma once
#include "platform/account.h"
#include "platform/device_clock.h"
#include "platform/local/cloud_tree.h"

struct CloudServer {
    using Caller = std::optional<Account::User>;

    // Both throw CloudTree::Refused to say no.
    static Json Read(CloudTree& tree, const CloudDatabase::Query& query, const Caller& me, DateTime now);
    // Within a transaction. A request is {"update": {path: value, ...}}, or {"call": name, "argument": ...};
    // that one is answered with {"value": ...} or {"error": code}. With the same number as "once" it is done
    // once.
    static Json Answer(CloudTree& tree, const Json& request, const Caller& me, DateTime now);

    // Whether all of it belongs to the player's own record, which nobody else counts on.
    static bool IsOwnRecord(const Json& changes, const Caller& me);
};
