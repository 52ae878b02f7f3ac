/*
 * Rebuilds a text letter by letter, dropping what no font can show and turning blanks of any kind,
 * line breaks among them, into single spaces.
 */
#include "engine/draw/legible.h"

#include "engine/core/strings.h"
#include "engine/draw/font_file.h"

static bool IsBlank(char32_t c) {
    return c <= ' ' || (c >= 0x7F && c <= 0xA0) || (c >= 0x2000 && c <= 0x200A) || c == 0x2028 ||
           c == 0x2029 || c == 0x202F || c == 0x3000 || c == 0x3164;
}
// They only say how their neighbours stand.
static bool IsUnseen(char32_t c) {
    return c == 0x34F || (c >= 0x200B && c <= 0x200F) || (c >= 0x202A && c <= 0x202E) ||
           (c >= 0x2060 && c <= 0x206F);
}
static bool HasPicture(char32_t c) {
    // Asks the fonts' lists of ranges, so none has to be opened for this.
    for (int font = 0; font < FontFile::Count; ++font)
        if (FontFile::Of(font).Has(c)) return !IsUnseen(c);
    return false;
}

std::string LegibleText(std::string_view text, int mostLetters) {
    std::string line;
    size_t at = 0;
    for (int letters = 0; letters < mostLetters && at < text.size();) {
        const char32_t letter = NextCharacter(text, at);
        const bool isBlank = IsBlank(letter);
        // What is skipped does not count towards the limit: "  a   b" becomes "a b", three
        // letters.
        if (isBlank ? line.empty() || line.ends_with(' ') : !HasPicture(letter)) continue;
        AppendUtf8(line, isBlank ? U' ' : letter);
        ++letters;
    }
    return line;
}
