// The small files of the local services, beside the player's record and apart from it.
#pragma once
#include <functional>
#include <nlohmann/json.hpp>
#include <string>

#include "engine/core/json.h"

struct DeviceFile {
    // An empty tree when there is none. One that is not as it should be is put aside, because it may hold
    // what the player has paid for or signs in with.
    static Json Read(const std::string& name, const std::function<bool(const Json&)>& isValid);
    // False when it could not be written; then the old one stays. Nobody else on this machine may read it.
    static bool Write(const std::string& name, const Json& state);
};
