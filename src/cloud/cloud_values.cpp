/*
 * Turns single values of the cloud's records into the game's types and writes times in the cloud's
 * form. Text comes first for each of them, and the typed readers parse what it returns, throwing
 * through RefuseCloudValue when they cannot. The ReadMember overloads add the check for a missing
 * key, so absence is accepted while a bad value is not.
 */
#include "cloud/cloud_values.h"

#include <fmt/chrono.h>

#include <cmath>
#include <cstdio>
#include <nlohmann/json.hpp>

#include "engine/core/strings.h"

[[noreturn]] static void RefuseCloudValue(const std::string& text, const char* wanted) {
    throw std::runtime_error("[Cloud] \"" + text.substr(0, 40) + "\" is no " + wanted);
}

std::string CloudValue::Text(const Json& value) {
    // Flag and Time refuse the empty text, so a null given to them directly ends in an exception.
    if (value.is_null()) return "";
    return value.is_string() ? value.get<std::string>() : JsonTree::Print(value);
}

int CloudValue::Int(const Json& value) {
    int number = 0;
    if (!ParseNumber(Text(value), number)) RefuseCloudValue(Text(value), "whole number");
    return number;
}

bool CloudValue::Flag(const Json& value) {
    const std::string text = Lowercase(Text(value));
    if (text != "true" && text != "false") RefuseCloudValue(text, "flag");
    return text == "true";
}

DateTime CloudValue::Time(const Json& value) {
    using namespace std::chrono;
    const std::string text = Text(value);
    int y = 0;
    unsigned m = 0, d = 0, hour = 0, minute = 0, second = 0, thousandths = 0;
    // The first form needs all six numbers. The second takes six or seven: "2025-06-02T15:30:00"
    // gives six and leaves the thousandths at 0. The T or space between date and time is skipped
    // and not counted.
    const bool isRead =
        std::sscanf(text.c_str(), "%2u/%2u/%4d %2u:%2u:%2u", &m, &d, &y, &hour, &minute, &second) == 6 ||
        std::sscanf(text.c_str(), "%4d-%2u-%2u%*1[T ]%2u:%2u:%2u.%3u", &y, &m, &d, &hour, &minute, &second,
                    &thousandths) >= 6;
    const year_month_day date{year(y), month(m), day(d)};
    // The date is checked as a whole, so 02/30 is refused although month and day are each in
    // range.
    if (!isRead || !date.ok() || hour > 23 || minute > 59 || second > 59) RefuseCloudValue(text, "time");
    // The remainder makes 12 the start of its half: 12 AM gives 0, 12 PM gives 0 + 12 = 12, and 3
    // PM gives 15. Without a suffix the hour stays as read.
    if (text.ends_with("AM") || text.ends_with("PM")) hour = hour % 12 + (text.ends_with("PM") ? 12 : 0);
    return sys_days(date) + hours(hour) + minutes(minute) + seconds(second) + milliseconds(thousandths);
}

std::vector<int> CloudValue::Ints(std::string_view text, char separator) {
    std::vector<int> numbers;
    for (std::string_view part : Split(text, separator))
        if (!part.empty()) numbers.push_back(Int(std::string(part)));
    return numbers;
}

std::string CloudValue::Stamp(DateTime time) {
    return fmt::format("{:%m/%d/%Y %I:%M:%S}",
                       fmt::gmtime(time.time_since_epoch() / std::chrono::seconds(1)));
}

const Json& CloudValue::Child(const Json& record, const std::string& key) {
    // Static, because the caller gets a reference that must outlive this call. A reference to a
    // found member lives only as long as the record.
    static const Json none;
    return record.contains(key) ? record[key] : none;
}

void CloudValue::ReadMember(const Json& record, const char* key, std::string& field) {
    if (record.contains(key)) field = Text(record[key]);
}
void CloudValue::ReadMember(const Json& record, const char* key, int& field) {
    if (record.contains(key)) field = Int(record[key]);
}
void CloudValue::ReadMember(const Json& record, const char* key, int64_t& field) {
    if (record.contains(key) && !ParseNumber(Text(record[key]), field))
        RefuseCloudValue(Text(record[key]), "whole number");
}
void CloudValue::ReadMember(const Json& record, const char* key, float& field) {
    // A number that parses but is infinite or not-a-number counts as unreadable too.
    if (record.contains(key) && !(ParseNumber(Text(record[key]), field) && std::isfinite(field)))
        RefuseCloudValue(Text(record[key]), "number");
}
void CloudValue::ReadMember(const Json& record, const char* key, bool& field) {
    if (record.contains(key)) field = Flag(record[key]);
}
void CloudValue::ReadMember(const Json& record, const char* key, DateTime& field) {
    if (record.contains(key)) field = Time(record[key]);
}
