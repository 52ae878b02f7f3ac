/*
 * Writes numbers as the player's language does, reads them back, and picks the word form that goes
 * with them. Number, Read and Form ask Of for the signs and the kind of plural at each call, so a
 * change of language takes effect at once. Fill joins the parts: each place is written by Number,
 * the word before it is fitted, and a list of forms is settled by Form from the number as written.
 * FitEndings comes last, on the whole sentence.
 */
#include "data/text/wording.h"

#include "data/text/localize_utils.h"
#include "data/text/word_fitting.h"
#include "engine/core/strings.h"

namespace {

// Which form of a word goes with a number, in the order in which a text lists them.
enum class Forms {
    Alike,    // one for all numbers
    One,      // 1, others
    ToTwo,    // less than 2, others, whole millions
    Romance,  // 1, others, whole millions
    Polish,   // 1, those that end in 2 to 4, others, fractions
    Russian,  // those that end in 1, in 2 to 4, others, fractions
};

struct Language {
    char point;
    std::string_view group;  // between three digits each
    Forms forms;
};

constexpr std::string_view kSpace = "\u00A0";  // no line ends there

Language Of(LanguageType language) {
    switch (language) {
        case LanguageType::de:
        case LanguageType::nl:
        case LanguageType::tr:
            return {',', ".", Forms::One};
        case LanguageType::es:
        case LanguageType::it:
            return {',', ".", Forms::Romance};
        case LanguageType::pt:
            return {',', ".", Forms::ToTwo};
        case LanguageType::fr:
            return {',', kSpace, Forms::ToTwo};
        case LanguageType::pl:
            return {',', kSpace, Forms::Polish};
        case LanguageType::ru:
            return {',', kSpace, Forms::Russian};
        case LanguageType::id:
        case LanguageType::vi:
            return {',', ".", Forms::Alike};
        case LanguageType::th:
        case LanguageType::zh:
        case LanguageType::ko:
        case LanguageType::ja:
            return {'.', ",", Forms::Alike};
        case LanguageType::en:
            break;
    }
    return {'.', ",", Forms::One};
}

bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// "12345.5" as the language writes it. Four digits stay together, as in a year.
std::string Localized(std::string_view plain, const Language& language) {
    const size_t point = std::min(plain.find('.'), plain.size());
    const size_t first = std::min(plain.find_first_of("0123456789"), point);
    std::string written(plain.substr(0, point));
    // Groups are inserted from behind, so that earlier positions stay valid: "1234567" is cut at
    // 4, then at 1. A minus sign lies before `first`, so no separator comes directly after it.
    if (point - first > 4)
        for (size_t at = point; at > first + 3;) written.insert(at -= 3, language.group);
    if (point < plain.size()) (written += language.point) += plain.substr(point + 1);
    return written;
}

// Gives the index into a text's list of forms. In Russian 21 gives 0, 22 gives 1, 11 and 25 give
// 2, and 1.5 gives 3.
size_t Place(Forms forms, int64_t whole, bool hasFraction) {
    const int64_t ten = whole % 10, hundred = whole % 100;
    // 12 to 14 are not among the few, though 2 to 4 and 22 to 24 are.
    const bool isFew = ten >= 2 && ten <= 4 && (hundred < 12 || hundred > 14);
    const bool isMillion = whole != 0 && whole % 1000000 == 0 && !hasFraction;
    switch (forms) {
        case Forms::Alike:
            return 0;
        case Forms::One:
            return whole == 1 && !hasFraction ? 0 : 1;
        case Forms::ToTwo:
            // Zero and 1.5 count as singular here, as only the whole part is compared.
            return whole < 2 ? 0 : isMillion ? 2 : 1;
        case Forms::Romance:
            return whole == 1 && !hasFraction ? 0 : isMillion ? 2 : 1;
        case Forms::Polish:
            return hasFraction ? 3 : whole == 1 ? 0 : isFew ? 1 : 2;
        case Forms::Russian:
            return hasFraction ? 3 : ten == 1 && hundred != 11 ? 0 : isFew ? 1 : 2;
    }
    return 0;
}

}  // namespace

std::string Wording::Number(const FormatValue& value, std::string_view pattern) {
    std::string written;
    if (pattern.empty() && value.IsNumber()) pattern = "0.##";  // nobody wants to read more of a fraction
    value.AppendTo(written, pattern);
    // Text values pass unchanged: a point in a name is no decimal point.
    return value.IsNumber() ? Localized(written, Of(LocalizeUtils::Language())) : written;
}

bool Wording::Read(std::string_view written, double& number) {
    const Language language = Of(LocalizeUtils::Language());
    // Groups go first: in German "12.345,5" becomes "12345,5" and then "12345.5". The other way
    // round, the new decimal point would be removed with them.
    std::string plain = ReplaceAll(std::string(written), language.group, "");
    std::ranges::replace(plain, language.point, '.');
    return ParseNumber(plain, number);
}

std::string Wording::Named(std::string_view name, std::string_view value) {
    const LanguageType language = LocalizeUtils::Language();
    const bool isWide = language == LanguageType::ja || language == LanguageType::zh;
    std::string words(name);
    words += isWide ? "：" : language == LanguageType::fr ? "\u00A0:" : ":";
    if (!value.empty() && !isWide) words += ' ';
    return words += value;
}

std::string Wording::Form(std::string_view forms, std::string_view number) {
    const Language language = Of(LocalizeUtils::Language());
    // The last number, from behind: whatever stands after it is a mark or a tag.
    size_t end = number.size();
    // Inside a tag digits do not count: from behind, '>' opens the tag and '<' closes it, so
    // "<size=20>3</size>" yields 3.
    bool isTag = false;
    for (; end > 0 && (isTag || !IsDigit(number[end - 1])); --end)
        isTag = number[end - 1] == '>' || (isTag && number[end - 1] != '<');
    size_t first = end;
    // The separator may be two bytes long, as the no-break space is in UTF-8, and is therefore
    // compared whole.
    auto isGroup = [&](size_t at) { return number.substr(0, at).ends_with(language.group); };
    while (first > 0) {
        if (IsDigit(number[first - 1]) || number[first - 1] == language.point)
            --first;
        else if (isGroup(first))
            first -= language.group.size();
        else
            break;
    }
    const std::string_view last = number.substr(first, end - first);
    const size_t point = last.find(language.point);
    int64_t whole = 0;
    // The limit keeps `whole` inside 64 bits however many digits are given.
    for (char c : last.substr(0, point))
        if (IsDigit(c) && whole < 1'000'000'000'000) whole = whole * 10 + (c - '0');
    const size_t place = last.empty() ? 1 : Place(language.forms, whole, point != last.npos);
    // What a language has only for some numbers may be left out: then its second form serves.
    const std::vector<std::string_view> all = Split(forms, '|');
    // In a list of one form there is no second, and the first is taken for every number.
    std::string form(all[place < all.size() ? place : std::min<size_t>(1, all.size() - 1)]);
    if (const size_t sign = form.find('#'); sign != form.npos) form.replace(sign, 1, number);
    return form;
}

// "{0}%" as "%{0}".
static std::string WithSignFirst(std::string text) {
    for (size_t at = 0; (at = text.find("}%", at)) != text.npos; ++at) {
        const size_t place = text.rfind('{', at);
        if (place == text.npos) break;  // Fill tells of it
        // The sign is erased before it is inserted further left, since the insertion would shift
        // it.
        text.erase(at + 1, 1);
        text.insert(place, 1, '%');
    }
    return text;
}

std::optional<std::string> Wording::Fill(std::string_view text, std::span<const FormatValue> values) {
    std::string result, turned;
    // `text` becomes a view of `turned`, which therefore has to live as long as the filling does.
    if (LocalizeUtils::Language() == LanguageType::tr && text.find("}%") != text.npos)
        text = turned = WithSignFirst(std::string(text));
    const bool isFilled = FillPlaces(result, text, [&](std::string& sentence, std::string_view place) {
        const size_t bar = std::min(place.find('|'), place.size());
        std::string_view pattern;
        // A place may hold forms behind its bar: "0|battle|battles" looks up "0" and hands
        // "battle|battles" to Form.
        const FormatValue* value = FindValue(place.substr(0, bar), values, pattern);
        if (!value) return false;
        const std::string written = Number(*value, pattern);
        // Done before the value is appended, while the word to be fitted still ends the sentence.
        FitWordBefore(sentence, written);
        sentence += bar < place.size() ? Form(place.substr(bar + 1), written) : written;
        return true;
    });
    if (!isFilled) return std::nullopt;
    FitEndings(result);
    return result;
}
