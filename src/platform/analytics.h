// Counts what players do, so that the game can be made better.
#pragma once
#include <variant>

#include "platform/service.h"

struct Analytics : Service<Analytics> {
    struct Parameter {
        std::string name;
        std::variant<int64_t, double, std::string> value;
    };
    static std::unique_ptr<Analytics> Local();

    // Tells whether anybody counts.
    virtual void Start(Callback<bool> answer) = 0;
    // Names may come more than once.
    virtual void Event(const std::string& name, const std::vector<Parameter>& parameters) = 0;
    virtual void SetUserId(const std::string& id) = 0;
    virtual void SetProperty(const std::string& name, const std::string& value) = 0;
    // Stands in the reports of crashes.
    virtual void SetCrashKey(const std::string& name, const std::string& value) = 0;
};
