// Single values as the cloud has them. All are read through their text, so that 5 and "5" are the same; what
// cannot be read throws std::runtime_error.
#pragma once
#include <vector>

#include "engine/core/json.h"
#include "platform/device_clock.h"

struct CloudValue {
    static std::string Text(const Json& value);
    static int Int(const Json& value);
    static bool Flag(const Json& value);
    // "06/02/2025 15:30:00", also with AM or PM, or "2025-06-02T15:30:00.000Z".
    static DateTime Time(const Json& value);
    // "3,7," gives 3 and 7.
    static std::vector<int> Ints(std::string_view text, char separator);
    // The cloud's stamps count twelve hours and do not say which: 15:30 is "06/02/2025 03:30:00".
    static std::string Stamp(DateTime time);

    // These leave the field as it is when the record has no such key.
    static void ReadMember(const Json& record, const char* key, std::string& field);
    static void ReadMember(const Json& record, const char* key, int& field);
    static void ReadMember(const Json& record, const char* key, int64_t& field);
    static void ReadMember(const Json& record, const char* key, float& field);
    static void ReadMember(const Json& record, const char* key, bool& field);
    static void ReadMember(const Json& record, const char* key, DateTime& field);
    // Null when there is none.
    static const Json& Child(const Json& record, const std::string& key);
};
