/*
 * Turns a text with tags into pieces that each know where their pen stands. `Parse` reads letters,
 * tags and pictures into `pieces` and, in step with them, `joints`; `Break` gathers the pieces
 * into lines, `Place` sets the pens, and `Set` runs the three in this order. `Fit` repeats `Set`
 * with other scales, or with wrapping, until width and height suffice, and `Shorten` cuts what
 * still does not fit. `joints` is shared by all layouts and holds what was parsed last, so two
 * layouts must not be worked on at once.
 */
#include <thai/thbrk.h>
#include <thai/thwbrk.h>

#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "engine/core/worker.h"
#include "engine/draw/draw.h"
#include "engine/draw/letter_pictures.h"
#include "engine/draw/text.h"

namespace {

// What stands between two letters of the text that is being laid out.
struct Joint {
    bool isSpace = false;
    bool startsLine = false;  // the text demands it
    bool mayStartLine = false;
    bool startsWord = true;  // in Japanese, which has no spaces
};
// The same index means the same piece in `pieces`: whoever erases or inserts in one of them before
// `Measure` must do so in the other.
std::vector<Joint> joints;  // one for each piece

// Chinese and Japanese break between any two characters, but keep closing signs with what they close, and the
// foreign words that Japanese writes in katakana whole.
bool IsIdeograph(char32_t c) {
    // The first range takes in kana and signs like "。" too, so it is `StaysWithBefore` that keeps
    // those from starting a line. Hangul syllables begin at 0xAC00 and are left out: Korean breaks
    // at its spaces.
    return (c >= 0x2E80 && c < 0xAC00) || (c >= 0xF900 && c < 0xFB00) || (c >= 0xFF00 && c < 0xFFF0);
}
// 0x30FC is the sign for a long vowel, which stands inside such words.
bool IsKatakana(char32_t c) { return (c >= 0x30A1 && c <= 0x30FA) || c == 0x30FC; }
bool IsHiragana(char32_t c) { return c >= 0x3041 && c <= 0x309F; }
bool EndsPhrase(char32_t c) {
    return std::u32string_view(U"、。！？：」』）,.!?: ").find(c) != std::u32string_view::npos;
}
// Only Japanese has kana.
bool IsJapanese(std::string_view text) {
    // In UTF-8, U+3040 to U+30FF begin with one of these three pairs of bytes, so the text need
    // not be decoded.
    return text.find("\xE3\x81") != text.npos || text.find("\xE3\x82") != text.npos ||
           text.find("\xE3\x83") != text.npos;
}
bool IsPolitePrefix(char32_t c) { return c == U'お' || c == U'ご'; }
bool StaysWithBefore(char32_t c) {
    static constexpr std::u32string_view kSigns =
        U"、。，．・：；？！」』）］｝〉》】〕ーぁぃぅぇぉっゃゅょァィゥェォッャュョ々…,.!?:;)%”’";
    return kSigns.find(c) != kSigns.npos;
}
bool StaysWithNext(char32_t c) {
    static constexpr std::u32string_view kSigns = U"「『（［｛〈《【〔(“‘$";
    return kSigns.find(c) != kSigns.npos;
}
// A Japanese word mostly begins where hiragana end, which are the endings and particles of the one before it.
bool StartsJapaneseWord(char32_t before, char32_t after) {
    // In "剣を振る" a word begins at "振", because "を" is hiragana and "振" is not. In "お金" none begins
    // at "金"; `Parse` lets it begin at "お" instead.
    if (EndsPhrase(before) || StaysWithNext(after)) return true;
    return IsHiragana(before) && !IsPolitePrefix(before) && !IsHiragana(after);
}
bool IsThai(char32_t c) { return c >= 0xE01 && c < 0xE80; }

// French puts a space before these signs, but no new line.
bool IsFrenchSign(char32_t c) { return c == '!' || c == '?' || c == ':' || c == ';' || c == U'»'; }

bool IsDigit(char32_t c) { return c >= '0' && c <= '9'; }

// Whether no line ends at a space between these: a number stays with its unit or another short word, and
// French quotes with what they quote. "10 - 15" is one number, too.
bool IsHardSpace(char32_t before, std::string_view after) {
    // In "10 - 15" this holds the second space; the first one follows a digit and has the short
    // "-" behind it.
    if (before == '-' && !after.empty() && IsDigit(static_cast<unsigned char>(after[0]))) return true;
    if (!IsDigit(before)) return before == U'«';
    // "3 Min." stays together, as four characters follow the space; "5 Sekunden" has eight and may
    // break. Counting stops at six, so a long rest is not read to its end.
    constexpr int kShort = 5;
    int letters = 0;
    for (size_t i = 0; i < after.size() && after[i] != ' ' && after[i] != '\n' && letters <= kShort;
         ++letters)
        NextCharacter(after, i);
    return letters <= kShort;
}

// Words and names that the dictionary of Thai lacks: it would take them apart, and the words behind them too.
constexpr std::wstring_view kThaiWords[] = {
    L"รูน",     L"ดาเมจ",     L"คริติคอล",  L"โทปาซ",   L"พาส",    L"โกเลม",    L"ซีซัน",   L"โคลอสเซียม",
    L"ดันเจี้ยน", L"แบทเทิลพาส", L"ดรูอิด",    L"รีเซ็ต",    L"ตีบวก",   L"ฮอบก็อบลิน", L"ซิโรโซ", L"แฮโรลด์",
    L"บาร์ดัก",  L"เดย์นา",     L"ลิเดีย",    L"เอลดูอิน",  L"ซานเนีย", L"อาซาริช",   L"เมลีนา", L"อาร์เรลี",
    L"ซิวาโด",  L"กลาเซีย",    L"โทเท็ม",   L"มิสเซิลโท", L"ฮู้ด",     L"ปีกกรุ๊งกริ๊ง", L"มอสนุ่ม", L"พลธนู",
    L"ปีใหม่",   L"มื้อเย็น",     L"นกกระสา", L"ไม้นิต",    L"เลเวล",  L"สกิล",      L"แพ็ก",   L"แรงก์",
    L"โค้ต",    L"อัป",        L"วิเรน",    L"คูลดาวน์"};

// A consonant, or a vowel that stands before one.
bool MayStartThaiWord(wchar_t c) { return (c >= 0xE01 && c < 0xE2F) || (c >= 0xE40 && c < 0xE45); }

// The length of the listed word that begins here, or 0. It does not count if a vowel or tone mark
// follows that would belong to its last syllable. The first match wins, so a word that begins
// another one must stand behind the longer one in the list.
size_t ThaiWordAt(std::wstring_view letters) {
    for (std::wstring_view word : kThaiWords)
        if (letters.starts_with(word) &&
            (letters.size() == word.size() || !IsThai(static_cast<char32_t>(letters[word.size()])) ||
             letters[word.size()] == L'ๆ' || MayStartThaiWord(letters[word.size()])))
            return word.size();
    return 0;
}

struct ThaiDictionary {
    Worker reader;
    std::future<ThBrk*> underWay;
    ThBrk* read = nullptr;  // it may come later than the name of the language

    // A load still under way is waited for, since its future holds a bare pointer that would
    // otherwise not be deleted.
    ~ThaiDictionary() {
        if (underWay.valid()) read = underWay.get();
        if (read) th_brk_delete(read);
    }
    void Preload() {
        // `get` leaves the future invalid, so from then on it is `read` that prevents a second
        // load.
        if (!read && !underWay.valid()) underWay = reader.Do([] { return th_brk_new(nullptr); });
    }
    // Waits until a load under way has ended. The result may be null, and `ThaiWords` has to bear
    // that.
    ThBrk* Get() {
        Preload();
        if (underWay.valid()) read = underWay.get();
        return read;
    }
} thaiDictionary;

// Where words of Thai begin, which stand without spaces between them: from back to front.
std::vector<size_t> ThaiWords(std::string_view text) {
    std::vector<size_t> places;
    // These bytes begin U+0E00 to U+0E7F. Texts without them return here and do not wait for the
    // dictionary.
    if (text.find("\xE0\xB8") == text.npos && text.find("\xE0\xB9") == text.npos) return places;
    std::wstring letters;
    // The byte in `text` where each of `letters` begins: the dictionary counts characters, `Parse`
    // counts bytes.
    std::vector<size_t> starts;
    for (size_t i = 0; i < text.size();) {
        starts.push_back(i);
        letters += static_cast<wchar_t>(NextCharacter(text, i));
    }
    // Leaving before `Get` spares such a list the wait for the dictionary.
    if (letters.size() < 4) return places;  // the language's own name, which every player's list has
    static bool isTold = false;
    ThBrk* dictionary = thaiDictionary.Get();
    // Told once in a run. Without the dictionary `lookUp` finds nothing, and only the words listed
    // above give places to break.
    if (!dictionary && !std::exchange(isTold, true))
        Log::Error("the Thai dictionary is missing: install the package libthai-data");
    std::vector<int> breaks(letters.size());
    auto lookUp = [&](size_t first, size_t end) {
        const std::wstring part = letters.substr(first, end - first);
        int count =
            dictionary ? th_brk_wc_find_breaks(dictionary, part.c_str(), breaks.data(), breaks.size()) : 0;
        for (int i = 0; i < count; ++i) {
            const auto at = static_cast<size_t>(breaks[static_cast<size_t>(i)]);
            const size_t next =
                i + 1 < count ? static_cast<size_t>(breaks[static_cast<size_t>(i) + 1]) : part.size();
            // With breaks at 3 and 4 in a part of 9 letters, 3 is dropped, as only one letter lies
            // before the next break, and 4 stays with its five letters. The single letter thus
            // remains with the word before it.
            if (next - at > 1) places.push_back(starts[first + at]);  // no word is a single letter
        }
    };
    size_t first = 0;
    for (size_t i = 0; i < letters.size();) {
        const size_t length = ThaiWordAt(std::wstring_view(letters).substr(i));
        if (!length) {
            ++i;
            continue;
        }
        // What lies before the listed word is looked up by itself, so that the dictionary does not
        // see the word and cannot split it.
        if (i > first) lookUp(first, i);
        places.push_back(starts[i]);
        first = i += length;
        // If another listed word follows at once, the next round adds the same place again. That
        // does no harm, because `Parse` drops every place that it has passed.
        if (i < letters.size() && MayStartThaiWord(letters[i])) places.push_back(starts[i]);
    }
    if (first < letters.size()) lookUp(first, letters.size());
    // `Parse` goes forward through the text and takes the nearest place off the end.
    std::ranges::reverse(places);
    return places;
}

// The first rule that applies decides, so their order matters: digits and spaces come before the
// rules of the scripts. Only the characters that touch count, the last of one letter and the first
// of the next.
bool MayBreak(const Letter& before, const Letter& after, bool startsThaiWord) {
    char32_t a = before.last, b = after.first;
    if (IsDigit(a) && IsIdeograph(b)) return false;  // "3秒"
    // 0x200B is a space without width that marks a place to break. Among several spaces the break
    // comes behind the last, so that no line begins with one.
    if (a == ' ' || a == 0x200B) return b != ' ' && !IsFrenchSign(b);
    // Behind a hyphen a letter may start a line, but signs up to '9' may not: "3-5" and "--" stay
    // whole.
    if (a == '-' && before.first == '-') return b > '9';
    if (IsThai(a) && IsThai(b)) return startsThaiWord;
    // Words of Latin and similar scripts have no break inside; theirs come from the spaces above.
    if (!IsIdeograph(a) && !IsIdeograph(b)) return false;
    if (IsKatakana(a) && IsKatakana(b)) return false;
    return !StaysWithBefore(b) && !StaysWithNext(a) && b != ' ';
}

// "red", "'#E91B24'", "#E91B2480"; the named ones are those of the game's texts.
bool ReadColor(std::string_view text, Color& color) {
    if (text.size() > 1 && text.front() == '\'' && text.back() == '\'')
        text = text.substr(1, text.size() - 2);
    static constexpr std::pair<std::string_view, uint32_t> kNames[] = {{"red", 0xAE2C46},
                                                                       {"green", 0x2C6E32},
                                                                       {"blue", 0x2B59AE},
                                                                       {"yellow", 0xFFE48A},
                                                                       {"white", 0xFFF6DF}};
    for (auto [name, value] : kNames)
        if (text == name) return color = Color::FromHex(value), true;
    // The names were compared before this, so "#" leads to a number alone.
    if (text.starts_with('#')) text.remove_prefix(1);
    return ValueOf<Color>().Parse(&color, text, {});
}

}  // namespace

// To be called ahead of the first Thai text, so that laying it out waits less.
void Letters::PreloadThaiDictionary() { thaiDictionary.Preload(); }

void TextLayout::Parse(std::string_view text, const TextStyle& style) {
    pieces.clear();
    joints.clear();
    // Tags nest: closing one brings back the value beneath. The style's own size stays at the
    // bottom of `sizes`, as "/size" does not take the last one, so `back` is valid throughout.
    std::vector<Color> colors;
    std::vector<float> sizes{style.size};
    int bold = style.isBold;
    // These three tell about the gap before the next piece: `isHeld` forbids a break there,
    // whatever `MayBreak` says.
    bool startsLine = false, startsThaiWord = false, isHeld = false;
    const bool isJapanese = IsJapanese(text);
    std::vector<size_t> thaiWords = ThaiWords(text);
    auto add = [&](Piece piece) {
        piece.size = sizes.back() * style.scale;
        // Until here the advance is a part of the size, from now on it is in pixels.
        piece.advance *= piece.size;
        piece.hasColor = !colors.empty();
        if (piece.hasColor) piece.color = colors.back();
        Joint joint{piece.letter.first == ' ' && !piece.sprite, startsLine};
        if (!pieces.empty()) {
            Piece& before = pieces.back();
            joint.mayStartLine = piece.sprite || before.sprite ||
                                 (!isHeld && MayBreak(before.letter, piece.letter, startsThaiWord));
            if (isJapanese && !piece.sprite && !before.sprite) {
                joint.startsWord = StartsJapaneseWord(before.letter.last, piece.letter.first);
                // The joint of "金" in "お金" is not yet in the list, so `back` is still that of "お",
                // where the word really begins.
                if (IsPolitePrefix(before.letter.last) && !IsHiragana(piece.letter.first))
                    joints.back().startsWord = true;
            }
            // Kerning goes into the advance of the left letter, which is already in pixels. Across
            // a new line or between different sizes there is none.
            if (!startsLine && !piece.sprite && !before.sprite && before.size == piece.size)
                before.advance += Fonts::Kerning(before.letter, piece.letter) * piece.size;
        }
        startsLine = false;
        pieces.push_back(piece);
        joints.push_back(joint);
    };
    auto addEnd = [&] {  // of a line: an empty piece that holds its height
        Piece end;
        end.letter.first = end.letter.last = ' ';
        add(end);
        // Has to come after `add`, which resets it: it is meant for the first piece of the next
        // line.
        startsLine = true;
    };
    // Answers false for what is no tag but text.
    auto readTag = [&](std::string_view tag) {
        // Empty if the tag begins in another way. `ReadColor` and `ParseNumber` therefore have to
        // refuse an empty text, or a tag of another kind would end up with them.
        auto value = [&](std::string_view name) {
            return tag.starts_with(name) ? Trim(tag.substr(name.size())) : std::string_view();
        };
        Color color;
        float number = 0;
        if (tag == "b") {
            ++bold;
        } else if (tag == "/b") {
            bold = std::max(0, bold - 1);
        } else if (tag == "/color") {
            // A closing tag too many is swallowed without effect.
            if (!colors.empty()) colors.pop_back();
        } else if (tag == "/size") {
            if (sizes.size() > 1) sizes.pop_back();
        } else if (ReadColor(value("color="), color)) {
            colors.push_back(color);
        } else if (ParseNumber(value("size="), number) && number > 0) {
            sizes.push_back(number);
        } else if (std::string_view part = value("size=");
                   part.ends_with('%') && ParseNumber(part.substr(0, part.size() - 1), number) &&
                   number > 0) {
            // A part of the size around it: "50%" inside 26 makes 13. The style's scale comes on
            // top in `add`.
            sizes.push_back(sizes.back() * number / 100);
        } else if (std::string_view name = value("sprite="); !name.empty()) {
            Piece piece;
            piece.sprite = Sprite::Find(name);
            // As high as the letters' size, with a tenth more room: a picture of 64 by 32 at size
            // 26 advances 1.1 * 2 * 26 = 57.2 pixels.
            piece.advance = 1.1f * piece.sprite->size.x / piece.sprite->size.y;
            add(piece);
        } else {
            return false;
        }
        return true;
    };
    for (size_t i = 0; i < text.size();) {
        if (style.hasTags && text[i] == '<') {
            size_t end = text.find('>', i);
            if (end != text.npos && readTag(text.substr(i + 1, end - i - 1))) {
                i = end + 1;
                continue;
            }
        }
        // Chinese and Japanese put no space between sentences.
        const bool isDoubled = text[i] == ' ' && !pieces.empty() && IsIdeograph(pieces.back().letter.last) &&
                               EndsPhrase(pieces.back().letter.last);
        // Of the signs in `EndsPhrase` only the wide ones are ideographs too: a space behind "。"
        // goes, one behind "." stays.
        if (text[i] == '\r' || isDoubled) {
            ++i;
        } else if (text[i] == '\n') {
            addEnd();
            ++i;
        } else {
            Piece piece;
            while (!thaiWords.empty() && thaiWords.back() < i) thaiWords.pop_back();
            // Asked while `i` is still the start of this letter; `Next` moves it on.
            startsThaiWord = !thaiWords.empty() && thaiWords.back() == i;
            piece.letter = Fonts::Next(text, i, bold > 0);
            piece.advance = piece.letter.advance;
            add(piece);
            // The piece itself is already in the list, so its neighbour is the last but one.
            const char32_t before = pieces.size() > 1 ? pieces.end()[-2].letter.last : 0;
            if (piece.letter.last == ' ')
                isHeld = text.substr(0, i).ends_with("\u00A0") || IsHardSpace(before, text.substr(i));
            else
                isHeld = piece.letter.last == '-' && IsDigit(before);  // "5-mal"
        }
    }
    // A text that ends in a new line keeps its last, empty line.
    if (startsLine) addEnd();
}

void TextLayout::Measure(Line& line) const {
    // Spaces at the end do not widen a line, or centred text would stand off its middle. They do
    // count for its height, which is what the empty piece of `addEnd` relies on.
    line.width = line.size = 0;
    size_t end = line.end;
    while (end > line.first && joints[end - 1].isSpace) --end;
    for (size_t i = line.first; i < line.end; ++i) {
        if (i < end) line.width += pieces[i].advance;
        line.size = std::max(line.size, pieces[i].size);
    }
}

void TextLayout::Break(const TextStyle& style) {
    lines.clear();
    isTorn = false;
    // From one new line that the text demands to the next.
    auto breakParagraph = [this](size_t first, size_t end, float width) {
        // `lastBreak` is the last place where the line may end, `lastWord` the last one that also
        // begins a word; they differ only in Japanese. While they equal `first`, none has been
        // found.
        size_t lastBreak = first, lastWord = first;
        float x = 0, wordAt = 0;
        auto endLine = [&](size_t at) {
            lines.push_back({first, at, 0, 0});
            Measure(lines.back());
            first = lastBreak = lastWord = at;
            x = 0;
        };
        for (size_t i = first; i < end; ++i) {
            if (joints[i].mayStartLine) lastBreak = i;
            if (joints[i].mayStartLine && joints[i].startsWord) lastWord = i, wordAt = x;
            // A space may hang over the edge, since `Measure` leaves it out at the end of a line.
            // With `i > first` each line gets at least one piece, however narrow it is.
            if (!joints[i].isSpace && i > first && x + pieces[i].advance > width) {
                // Nowhere to break since the line began: the word is split here, and `Fit` will
                // not accept that.
                if (lastBreak == first) isTorn = true, lastBreak = i;
                // In a width of 400, a word that begins at 250 moves down whole; one that begins
                // at 150 would leave too large a gap, so the line ends at the last possible break.
                endLine(lastWord > first && wordAt > 0.5f * width ? lastWord : lastBreak);
                // `x` is 0 again, and the line below adds the first piece of the new line.
                i = first;  // what was moved down is measured again
            }
            x += pieces[i].advance;
        }
        if (first < end) endLine(end);
    };
    // The small surplus forgives rounding, and `Fit` allows the same. Against infinity no piece is
    // too wide, so lines end only where the text demands it.
    const float width = style.wraps && style.width > 0 ? style.width + 0.05f : INFINITY;
    for (size_t first = 0, end = 0; first < pieces.size(); first = end) {
        for (end = first + 1; end < pieces.size() && !joints[end].startsLine;) ++end;
        const size_t above = lines.size();
        breakParagraph(first, end, width);
        // No last word stands alone, if the lines above can spare it some company.
        auto isAlone = [&](const Line& line) {
            size_t next = line.first + 1;
            while (next < line.end && !(joints[next].mayStartLine && joints[next].startsWord)) ++next;
            // In a width of 400 the last line is too short below 200 if it is one word under a
            // single line, below 140 if it is one word under several, and below 100 if it has more
            // words.
            const bool isOneWord = next == line.end, isOneOfTwo = isOneWord && lines.size() == above + 2;
            return line.width < (isOneOfTwo ? 0.5f : isOneWord ? 0.35f : 0.25f) * width;
        };
        // Narrower lines push words down into the last one. Each try replaces the one before, as
        // long as it needs no further line and tears no further word; the first that does is
        // undone and ends the search.
        for (float part = 0.95f; part > 0.6f && lines.size() > above + 1 && isAlone(lines.back());
             part -= 0.05f) {
            const std::vector<Line> before = lines;
            const bool wasTorn = isTorn;
            // Lines of earlier paragraphs stay.
            lines.resize(above);
            breakParagraph(first, end, part * width);
            if (lines.size() == before.size() && isTorn == wasTorn) continue;
            lines = before;
            isTorn = wasTorn;
            break;
        }
    }
}

void TextLayout::Place(const TextStyle& style) {
    size = {};
    for (const Line& line : lines) size.x = std::max(size.x, line.width);
    float middle = 0;  // of the line's capitals, from above
    for (size_t l = 0; l < lines.size(); ++l) {
        const Line& line = lines[l];
        // Two lines of size 26 with a line height of 1.3 have their middles at 15.6 and 15.6 +
        // 33.8 = 49.4, and the text is 49.4 + 15.6 = 65 high.
        middle += l == 0 ? line.size * 0.6f : (line.size + lines[l - 1].size) / 2 * style.lineHeight;
        // Lines are set within the widest one, not within the style's width: 200 beside 300,
        // centred, begins at 50.
        float x = (size.x - line.width) * style.across;
        for (size_t i = line.first; i < line.end; ++i) {
            // The pen stands half a capital below the middle. All pieces of a line share it, so
            // letters of different sizes stand on one base.
            pieces[i].pen = {x, -middle - line.size * Fonts::CapHeight() / 2};
            x += pieces[i].advance;
        }
    }
    if (!lines.empty()) size.y = middle + lines.back().size * 0.6f;
}

void TextLayout::Set(std::string_view text, const TextStyle& style) {
    isCut = false;
    Parse(text, style);
    Break(style);
    Place(style);
}

// Tries in turn: the text as it is, one smaller line, several lines from full size downwards, one
// line again, and at last the cut.
void TextLayout::Fit(std::string_view text, TextStyle style, float height, float shrinkTo) {
    Set(text, style);
    constexpr float kReadable = 18;  // smaller letters cannot be read on a phone
    // Size 26 shrinks to 18 / 26 = 0.69 at most, even if `shrinkTo` is 0.5. Size 12 would give 1.5
    // and is held at 1, so it does not shrink.
    const float least = std::min(1.0f, std::max(shrinkTo, kReadable / std::max(style.size, 1.0f)));
    // No height means no limit, and a single line passes at any height. Otherwise 0.3 of the size
    // may stick out: 65 at size 26 still fits into 57.2.
    auto fits = [&] {
        bool isLow = height <= 0 || lines.size() <= 1 || size.y - 0.3f * style.size * style.scale <= height;
        return !isTorn && isLow && (style.width <= 0 || size.x <= style.width + 0.05f);
    };
    if (!style.wraps && !fits()) {
        // A line of 500 gets into 400 with 0.7992; the last factor keeps rounding from leaving it
        // a hair too wide.
        style.scale = std::max(least, style.width / size.x * 0.999f);
        Set(text, style);
    }
    // What is too long for one line goes on in a second one, where there is room.
    const bool wrapsAnyway = !style.wraps && !fits() && height > 2 * kReadable;
    // The scale found for one line is dropped, as several lines may fit with larger letters.
    if (wrapsAnyway) {
        style.wraps = true;
        style.scale = 1;
        Set(text, style);
    }
    while (style.wraps && !fits() && style.scale > least) {
        style.scale = std::max(least, style.scale - 0.05f);
        Set(text, style);
    }
    // The loop above has ended at `least`, so the single line that is cut below has the smallest
    // letters allowed.
    if (wrapsAnyway && !fits()) {
        style.wraps = false;
        Set(text, style);
    }
    if (!fits()) Shorten(style, height);
}

void TextLayout::Shorten(const TextStyle& style, float height) {
    isCut = true;
    size_t kept = lines.size();
    auto isTooHigh = [&] {
        return height > 0 && kept > 1 && size.y - 0.3f * style.size * style.scale > height;
    };
    // Lines go from the end, but the first one stays. The height is only reckoned here; `Place`
    // sets it anew.
    for (; isTooHigh(); --kept) size.y -= lines[kept - 1].size * style.lineHeight;
    // The last line that is kept needs its dots even if it is narrow enough, because text is
    // missing behind it.
    const bool lacksLines = kept < lines.size();
    lines.resize(kept);
    size_t position = 0;
    Piece dot;
    dot.letter = Fonts::Next(".", position, style.isBold);
    dot.size = style.size * style.scale;
    dot.advance = dot.letter.advance * dot.size;
    for (size_t l = 0; l < lines.size(); ++l) {
        Line& line = lines[l];
        bool isLast = l + 1 == lines.size();
        if (style.width <= 0 || (line.width <= style.width + 0.05f && !(isLast && lacksLines))) continue;
        size_t end = line.end;
        float width = line.width;
        // With a width of 400 and dots of 6 each, pieces go until 382 or less remains, and then
        // any space before the dots.
        while (end > line.first && (width + 3 * dot.advance > style.width || joints[end - 1].isSpace))
            width -= pieces[--end].advance;
        auto at = [](auto& list, size_t i) { return list.begin() + static_cast<std::ptrdiff_t>(i); };
        pieces.erase(at(pieces, end), at(pieces, line.end));
        joints.erase(at(joints, end), at(joints, line.end));
        pieces.insert(at(pieces, end), 3, dot);
        joints.insert(at(joints, end), 3, {});
        // Signed, since it is often negative: five pieces out and three dots in move the later
        // lines by -2.
        auto moved = static_cast<std::ptrdiff_t>(end + 3) - static_cast<std::ptrdiff_t>(line.end);
        line.end = end + 3;
        Measure(line);
        for (size_t k = l + 1; k < lines.size(); ++k) {
            lines[k].first = static_cast<size_t>(static_cast<std::ptrdiff_t>(lines[k].first) + moved);
            lines[k].end = static_cast<size_t>(static_cast<std::ptrdiff_t>(lines[k].end) + moved);
        }
    }
    // Pieces of the dropped lines go. `joints` may stay longer, as `Place` does not read it and
    // `Parse` empties it.
    if (!lines.empty()) pieces.resize(lines.back().end);
    Place(style);
}
