// What players do, told to whoever counts it.
#pragma once
#include "engine/core/strings.h"
#include "platform/analytics.h"

struct RIRoroviraz {
    static void Init() {
        Analytics::Instance().Start({nullptr, "RIRoroviraz", [](bool isOpen) { isInitialized = isOpen; }});
    }
    static bool IsInitialized() { return isInitialized; }

    static void LogEvent(std::string_view name, const std::vector<Analytics::Parameter>& parameters = {}) {
        Analytics::Instance().Event(std::string(name), parameters);
    }
    static void LogProperty(std::string_view name, double value) {
        Analytics::Instance().SetProperty(std::string(name), FormatFloat(static_cast<float>(value)));
    }
    static void FirstOpen() { LogEvent("first_open_game"); }
    // A button was touched: its category, its name and its id.
    static void ButtonClick(const std::string& category, const std::string& name, int id) {
        LogEvent("button_click", {{"category", category}, {"name", name}, {"id", int64_t{id}}});
    }

    // The player was given something, or paid with it: `remain` is what he has of it now, `source` where it
    // came from or went to.
    static void LogResource(const std::string& category, const std::string& branch, int itemId, int quantity,
                            double remain, const std::string& source, const std::string& sourceId,
                            bool isPurchase);

  private:
    static inline bool isInitialized = false;
};
