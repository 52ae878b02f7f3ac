// What players do, told to whoever counts it.
#pragma once
#include "services/analytics.h"

struct RIRoroviraz {
    // A button was touched: its category, its name and its id.
    static void ButtonClick(const std::string& category, const std::string& name, int id) {
        Analytics::Instance().Event("button_click",
                                    {{"category", category}, {"name", name}, {"id", int64_t{id}}});
    }
};
