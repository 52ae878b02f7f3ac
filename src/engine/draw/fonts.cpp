/*
 * Splits text into letters, picks a font for each and measures them, in parts of the letter size.
 * Fonts::Next() reads a character with its marks, FontFor() chooses among the language's font and
 * its helpers, and Advance() gives the width; Kerning() corrects the gap between two such letters.
 * Results are kept in tables until MeasureAnew() empties them, which happens when the language
 * changes or a font arrives.
 */
#include <hb.h>

#include "engine/core/strings.h"
#include "engine/draw/font_file.h"
#include "engine/draw/letter_pictures.h"

namespace {

// Letters are measured in these parts of their size, so that lines break alike on every screen.
constexpr float kMeasured = 128;
constexpr uint32_t kWithMarks = 0x200000;  // beyond all characters

int languageFont = FontFile::ExtraBold;
std::unordered_map<uint32_t, Letter> letters[2];  // plain and bold
std::unordered_map<uint64_t, float> kernings;
std::vector<std::string> marked;  // letters with marks, as text
std::unordered_map<std::string, uint32_t> markedIds;

// Characters that stand on the one before them: accents, and the vowels and tones of Thai.
bool IsMark(char32_t c) {
    return (c >= 0x300 && c < 0x370) || c == 0xE31 || (c >= 0xE33 && c <= 0xE3A) ||
           (c >= 0xE47 && c <= 0xE4E);
}
bool IsInvisible(char32_t c) { return (c >= 0x200B && c <= 0x200F) || c == 0xFEFF || (c & ~15u) == 0xFE00; }

// Whoever writes Chinese wants what his own font lacks from one of the same manner.
int MoreOf(int font) {
    return font == FontFile::Chinese  ? FontFile::MoreChinese
           : font == FontFile::Korean ? FontFile::MoreKorean
                                      : FontFile::MoreJapanese;
}

int FontFor(char32_t c, bool isBold) {
    using enum FontFile::Name;
    // Of the language fonts only the extra bold one has a lighter partner; with the others plain
    // and bold text share a font. The plus signs turn enum values into int, so that they mix with
    // the other numbers.
    const int own = languageFont == ExtraBold && !isBold ? +Bold : languageFont;
    if (FontFile::Of(own).Has(c)) return own;
    for (int which : {isBold ? +ExtraBold : +Bold, +Andika, +Loma, +Signs, MoreOf(languageFont),
                      +MoreJapanese, +MoreKorean, +MoreChinese})
        if (FontFile::Of(which).Has(c)) return which;
    // When no font has it, the language's own one stands in.
    return own;
}

float Advance(int which, char32_t c) {
    FontFile& font = FontFile::Of(which);
    if (IsInvisible(c)) return 0;
    if (!font.Open()) return (c < 0x2E80 ? 0.5f : 1) * font.scale;  // until it has come
    // Stays 0, the font's sign for a missing glyph, if the character is not found.
    hb_codepoint_t glyph = 0;
    hb_font_get_nominal_glyph(font.shaping, c, &glyph);
    const auto advance = static_cast<float>(hb_font_get_glyph_h_advance(font.shaping, glyph));
    // Rounded up to whole parts: 501 of 1000 units are 64.1 parts and become 65/128.
    return std::ceil(advance * kMeasured / font.unitsPerEm) / kMeasured * font.scale;
}

}  // namespace

void Fonts::SetLanguage(std::string_view code) {
    languageFont = code == "vi" || code == "ru" ? FontFile::Andika
                   : code == "zh"               ? FontFile::Chinese
                   : code == "ja"               ? FontFile::Japanese
                   : code == "ko"               ? FontFile::Korean
                   : code == "th"               ? FontFile::Loma
                                                : FontFile::ExtraBold;
    if (languageFont == FontFile::Loma) Letters::PreloadThaiDictionary();
    Letters::MeasureAnew();
}

void Letters::MeasureAnew() {
    // References handed out by Next() end here. The texts in marked stay, so an id above
    // kWithMarks keeps its meaning.
    for (auto& known : letters) known.clear();
    kernings.clear();
    ++Fonts::version;
}

bool Fonts::CanWrite(char32_t character) {
    return IsInvisible(character) || FontFile::Of(languageFont).Has(character);
}

const Letter& Fonts::Next(std::string_view text, size_t& position, bool isBold) {
    size_t start = position;
    char32_t first = NextCharacter(text, position), last = first;
    if (first == '\t' || first == 0xA0) first = last = ' ';
    uint32_t id = first;
    // The position follows only when a mark has been read, so the first character that is none is
    // left for the next call.
    for (size_t next = position; next < text.size(); position = next) {
        char32_t c = NextCharacter(text, next);
        if (!IsMark(c)) break;
        last = c;
    }
    if (last != first) {
        std::string whole(text.substr(start, position - start));
        // The id is the text's index in marked, beyond all characters: "e" with an accent gets
        // 0x200000 if it is the first. The index is taken before the text is added.
        auto [entry, isNew] = markedIds.try_emplace(whole, kWithMarks + static_cast<uint32_t>(marked.size()));
        if (isNew) marked.push_back(whole);
        id = entry->second;
    }
    auto [entry, isNew] = letters[isBold].try_emplace(id);
    Letter& letter = entry->second;
    if (!isNew) return letter;
    letter = {id, FontFor(first, isBold), 0, first, last};
    letter.advance = Advance(letter.font, first);
    if (last == 0xE33 && last != first) letter.advance += Advance(letter.font, last);  // stands beside it
    return letter;
}

float Fonts::Kerning(const Letter& left, const Letter& right) {
    if (left.font != right.font || left.id >= 0x2000 || right.id >= 0x2000 || left.id <= ' ' ||
        right.id <= ' ')
        return 0;
    uint64_t key = static_cast<uint64_t>(left.font) << 48 | static_cast<uint64_t>(left.id) << 24 | right.id;
    auto [entry, isNew] = kernings.try_emplace(key, 0.0f);
    FontFile& font = FontFile::Of(left.font);
    // Without the font the 0 just entered stands; its arrival empties the table through
    // MeasureAnew(), and the pair is measured then.
    if (!isNew || !font.Open()) return entry->second;
    const std::vector<FontFile::Glyph> both = font.Shape(Letters::TextOf(left) + Letters::TextOf(right));
    if (both.size() != 2) return 0;
    // Where the second letter begins, less the width of the first: at 470 of 1000 units that is
    // 60/128, and after a width of 65/128 the pair moves together by 5/128.
    const float apart = std::round(both[1].x * kMeasured / font.unitsPerEm) / kMeasured * font.scale;
    return entry->second = apart - left.advance;
}

float Fonts::CapHeight() { return 0.72f * FontFile::Of(languageFont).scale; }

std::string Letters::TextOf(const Letter& letter) {
    if (letter.id >= kWithMarks) return marked[letter.id - kWithMarks];
    std::string text;
    AppendUtf8(text, letter.id);
    return text;
}
