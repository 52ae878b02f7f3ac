// Keeps what the analytics are told, a line for each.
#pragma once
#include <fmt/format.h>

#include "platform/analytics.h"

struct HeardAnalytics final : Analytics {
    // Belongs to the test, which must keep it alive longer than this object.
    std::string& lines;
    bool isAvailable;
    explicit HeardAnalytics(std::string& lines, bool isAvailable = true)
        : lines(lines), isAvailable(isAvailable) {}

    // When isAvailable is false, only this answer changes. The other methods still write, so a
    // silent log means that the caller held back.
    void Start(Callback<bool> answer) override { Answers::Add(answer, isAvailable); }
    void Event(const std::string& name, const std::vector<Parameter>& parameters) override {
        lines += name;
        for (const Parameter& parameter : parameters)
            std::visit([&](const auto& value) { lines += fmt::format(" {}={}", parameter.name, value); },
                       parameter.value);
        lines += "\n";
    }
    void SetUserId(const std::string& id) override { lines += "user " + id + "\n"; }
    void SetProperty(const std::string& name, const std::string& value) override {
        lines += name + ": " + value + "\n";
    }
    // Drops the value: a test can see that a key was set, but not to what.
    void SetCrashKey(const std::string& name, const std::string&) override { lines += name + "\n"; }
};
