/*
 * Splits the source text of an enum into names with their values, then looks them up in either
 * direction by going through the entries in order. The names are views into that text, which
 * therefore has to outlive the table.
 */
#include "engine/core/enum_names.h"

#include <charconv>

#include "engine/core/strings.h"

EnumNames::EnumNames(std::string_view list) {
    int next = 0;
    for (std::string_view item : Split(list, ',')) {
        item = Trim(item);
        if (item.empty()) continue;
        size_t equals = item.find('=');
        if (equals != std::string_view::npos) {
            std::string_view number = Trim(item.substr(equals + 1));
            int base = 10;
            if (number.starts_with("0x")) number.remove_prefix(2), base = 16;
            // The number moves the counter itself, so later items go on from it: "A, B = 5, C"
            // gives 0, 5 and 6.
            std::from_chars(number.data(), number.data() + number.size(), next, base);
            item = Trim(item.substr(0, equals));
        }
        entries.push_back({item, next++});
    }
}

std::string_view EnumNames::Name(int value) const {
    for (const Entry& entry : entries)
        if (entry.value == value) return entry.name;
    return {};
}

bool EnumNames::Find(std::string_view text, int& value) const {
    // Most tables hold numbers.
    if (!text.empty() && (text[0] == '-' || (text[0] >= '0' && text[0] <= '9')))
        return ParseNumber(text, value);
    for (const Entry& entry : entries)
        if (entry.name == text) return value = entry.value, true;
    return ParseNumber(text, value);
}
