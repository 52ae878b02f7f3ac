// What players do, told to whoever counts it.
#pragma once
#include <string>

#include "engine/signal.h"

struct RIRoroviraz {
    // A button was touched: its category, its name and its id.
    static inline Signal<const std::string&, const std::string&, int> ButtonClicked;
    static void ButtonClick(const std::string& category, const std::string& name, int id) {
        ButtonClicked(category, name, id);
    }
};
