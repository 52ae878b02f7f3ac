// A number that belongs to a rule, by the name under which texts tell it: "{gift_code_letters}" in
// content/texts. The row stands beside the rule and reads what the rule reads, so that no translation has to
// follow when it changes:
//
//     TEXT_VALUE(comment_letters, ConfigStatics::COMMENT_MAX_LENGTH);
//
// What differs from one use of a text to the next is given to GetFormattedText in place of this, for "{0}".
#pragma once
#include <map>
#include <string>
#include <string_view>

namespace TextValue {
using Read = double (*)();
const std::map<std::string_view, Read>& All();
bool Register(std::string_view name, Read read);
// Fills also "{button/reset}", which is another text. Names that nothing fills stay as they are, with a line
// in the log.
std::string Fill(std::string text);
}  // namespace TextValue

#define TEXT_VALUE(name, ...)                         \
    [[maybe_unused]] static const bool kText_##name = \
        TextValue::Register(#name, [] { return static_cast<double>(__VA_ARGS__); })
