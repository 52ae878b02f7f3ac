// One member of a large saved tree, where all others are only looked through: that takes a third of the time.
#pragma once
#include "engine/core/json.h"

// An object without the others, and without this one where there is none. A broken text throws.
Json ParseMember(std::string_view text, std::string_view key);
