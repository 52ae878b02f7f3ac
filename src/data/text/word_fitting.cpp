/*
 * Adjusts the words beside a filled-in name or number to the grammar of the player's language.
 * FitWordBefore shortens an article or preposition while the sentence is still being put together,
 * looking only at its end and at the value that comes next. FitEndings goes over the finished
 * sentence and settles the alternatives that a translator wrote, such as "을(를)" or "'(s)i", from
 * the text to their left. That is why it needs the values to be in place already. Languages other
 * than these four are left as they are.
 */
#include "data/text/word_fitting.h"

#include "data/text/localize_utils.h"
#include "engine/core/strings.h"

namespace {

// ---- French and Italian: a word before a vowel ----

struct Elision {
    std::string_view word, elided;
};

// The word must stand alone: "grande " also ends in "de ", but the n before it keeps it whole. At
// most one word is replaced.
void Elide(std::string& before, std::span<const Elision> words) {
    for (const Elision& elision : words) {
        if (!before.ends_with(elision.word)) continue;
        const size_t first = before.size() - elision.word.size();
        if (first > 0 && std::isalpha(static_cast<unsigned char>(before[first - 1]))) continue;
        before.replace(first, elision.word.size(), elision.elided);
        return;
    }
}

void ElideInFrench(std::string& before, std::string_view name) {
    constexpr std::string_view kVowels[] = {"A", "E", "I", "O", "U", "É", "È", "Ê", "Î", "Ô",
                                            "a", "e", "i", "o", "u", "é", "è", "ê", "î", "ô"};
    constexpr Elision kWords[] = {{"de ", "d'"}, {"De ", "D'"}, {"que ", "qu'"}, {"Que ", "Qu'"}};
    if (std::ranges::any_of(kVowels, [&](auto vowel) { return name.starts_with(vowel); }))
        Elide(before, kWords);
}

// One, eight and eleven begin with a vowel, and so do eighty and eight thousand.
void ElideInItalian(std::string& before, std::string_view number) {
    constexpr Elision kWords[] = {{"il ", "l'"},      {"Il ", "L'"},     {"del ", "dell'"}, {"Del ", "Dell'"},
                                  {"al ", "all'"},    {"Al ", "All'"},   {"dal ", "dall'"}, {"Dal ", "Dall'"},
                                  {"nel ", "nell'"},  {"Nel ", "Nell'"}, {"sul ", "sull'"}, {"Sul ", "Sull'"},
                                  {"col ", "con l'"}, {"Col ", "Con l'"}};
    // Only the digits up to the first other sign count: "8.000" gives 8 and elides, as does "11".
    // "1" elides by itself or before a comma, but "1.000" is read as a thousand and does not.
    const std::string_view whole = number.substr(0, number.find_first_not_of("0123456789"));
    if (whole.starts_with('8') || whole == "11" || (whole == "1" && !number.starts_with("1.")))
        Elide(before, kWords);
}

// ---- Korean: particles follow the last sound ----

enum class Ending { Vowel, L, Consonant };
// Finds the last character that is spoken, passing over tags, spaces and punctuation. Text without
// one counts as ending in a vowel.
Ending EndingInKorean(std::string_view text) {
    char32_t last = 0;
    for (size_t i = 0; i < text.size();) {
        if (text[i] == '<') {
            i = std::min(text.find('>', i), text.size() - 1) + 1;
            continue;
        }
        const char32_t c = NextCharacter(text, i);
        if (c > 0x2FFF || c == '%' || (c < 0x80 && std::isalnum(static_cast<int>(c)))) last = c;
    }
    // Hangul syllables are coded in runs of 28, one place for each final sound: 0 is none and 8 is
    // L. 칼 is 0xCE7C, 8828 after the first syllable, and 8828 % 28 = 8.
    if (last >= 0xAC00 && last <= 0xD7A3) {
        const char32_t final = (last - 0xAC00) % 28;
        return final == 0 ? Ending::Vowel : final == 8 ? Ending::L : Ending::Consonant;
    }
    // Digits are read in Korean, letters by their English names.
    const auto is = [last](std::u32string_view some) { return some.find(last) != some.npos; };
    return is(U"178lLrR") ? Ending::L : is(U"036mMnN") ? Ending::Consonant : Ending::Vowel;
}

void FitParticles(std::string& sentence) {
    struct Particle {
        std::string_view written, afterConsonant, afterVowel;
    };
    constexpr Particle kParticles[] = {{"은(는)", "은", "는"},   {"이(가)", "이", "가"},
                                       {"을(를)", "을", "를"},   {"과(와)", "과", "와"},
                                       {"(으)로", "으로", "로"}, {"(이)", "이", ""}};
    for (const Particle& particle : kParticles)
        for (size_t at = 0; (at = sentence.find(particle.written, at)) != sentence.npos;) {
            const Ending ending = EndingInKorean(std::string_view(sentence).substr(0, at));
            // Only "(으)로" treats L like a vowel: 칼 gives "칼로", yet "칼을".
            const bool isOpen =
                ending == Ending::Vowel || (ending == Ending::L && particle.afterVowel == "로");
            sentence.replace(at, particle.written.size(),
                             isOpen ? particle.afterVowel : particle.afterConsonant);
        }
}

// ---- Turkish: endings follow the last vowel ----

constexpr std::u32string_view kTurkishVowels = U"aıouâeiöüAIOUEİÖÜ";

// The word that ends a number when it is read: 120 ends with twenty.
std::string_view LastWordInTurkish(std::string_view number) {
    constexpr std::string_view kOnes[] = {"sıfır", "bir",  "iki",  "üç",    "dört",
                                          "beş",   "altı", "yedi", "sekiz", "dokuz"};
    constexpr std::string_view kTens[] = {"",     "on",     "yirmi",  "otuz",   "kırk",
                                          "elli", "altmış", "yetmiş", "seksen", "doksan"};
    std::string digits;
    // Digits are collected from behind, so digits[0] is the ones: "120" becomes "021".
    for (size_t at = number.size(); at > 0; --at) {
        const char c = number[at - 1];
        if (c >= '0' && c <= '9')
            digits += c;
        else if (c != '.' || at < 2 || !std::isdigit(static_cast<unsigned char>(number[at - 2])))
            break;  // only a point between two digits belongs to the number
    }
    // The count of closing zeros picks the word: "120" has one and gives "yirmi" from digits[1],
    // "400" has two and gives "yüz", "3.000" has three and gives "bin". No digits, or zeros alone,
    // give "sıfır".
    const size_t zeros = digits.find_first_not_of('0');
    if (zeros == digits.npos || zeros == 0) return kOnes[digits.empty() ? 0 : digits[0] - '0'];
    return zeros == 1 ? kTens[digits[1] - '0'] : zeros == 2 ? "yüz" : zeros < 6 ? "bin" : "milyon";
}

// "'(s)i", "'(n)in" and their like: the letter in brackets stands behind a vowel.
void FitSuffixes(std::string& sentence) {
    for (size_t at = 0; (at = sentence.find("'(", at)) != sentence.npos; ++at) {
        if (at + 3 >= sentence.size() || sentence[at + 3] != ')') continue;
        std::string word = sentence.substr(0, at);
        while (word.ends_with('>') && word.rfind('<') != word.npos) word.resize(word.rfind('<'));
        // Digits have no vowels to go by, so the number's last word stands in for them.
        if (!word.empty() && std::isdigit(static_cast<unsigned char>(word.back())))
            word = LastWordInTurkish(word);
        // A word without a vowel takes its endings as if it had an e.
        char32_t vowel = U'e', last = 0;
        for (size_t i = 0; i < word.size();) {
            last = NextCharacter(word, i);
            if (kTurkishVowels.find(last) != kTurkishVowels.npos) vowel = last;
        }
        std::string fit = "'";
        // The two are equal when the word ends in its last vowel: "yirmi" takes the s, "kırk" does
        // not.
        if (last == vowel) fit += sentence[at + 2];
        size_t end = at + 4;
        // Each i or e of the ending follows the vowel before it, and then sets the one for the
        // next. After 6, "altı", "'(s)inden" becomes "'sından": i turns to ı, and e to a after it.
        for (; end < sentence.size() && std::islower(static_cast<unsigned char>(sentence[end])); ++end) {
            const auto is = [&](std::u32string_view some) { return some.find(vowel) != some.npos; };
            const char c = sentence[end];
            if (c == 'i')
                vowel = is(U"aıâAI") ? U'ı' : is(U"ouOU") ? U'u' : is(U"öüÖÜ") ? U'ü' : U'i';
            else if (c == 'e')
                vowel = is(U"aıouâAIOU") ? U'a' : U'e';
            if (c == 'i' || c == 'e')
                AppendUtf8(fit, vowel);
            else
                fit += c;
        }
        sentence.replace(at, end - at, fit);
    }
}

}  // namespace

void FitWordBefore(std::string& before, std::string_view value) {
    if (LocalizeUtils::Language() == LanguageType::fr) ElideInFrench(before, value);
    if (LocalizeUtils::Language() == LanguageType::it) ElideInItalian(before, value);
}

void FitEndings(std::string& sentence) {
    if (LocalizeUtils::Language() == LanguageType::ko) FitParticles(sentence);
    if (LocalizeUtils::Language() == LanguageType::tr) FitSuffixes(sentence);
}
