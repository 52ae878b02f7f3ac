#include <SDL_ttf.h>

#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "engine/draw/pages.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/text.h"

namespace {

// Letters are measured at one large size, so that lines break alike on every screen.
constexpr int kMeasured = 128;
constexpr uint32_t kWithMarks = 0x200000;  // beyond all characters

struct Font {
    const char* file;
    const char* folder;  // where its package puts it
    const char* package;
    int index;    // within a collection
    float scale;  // some run larger than others
    TTF_Font* font = nullptr;
    bool isMissing = false;
    float drawnSize = 0;
    int drawnOutline = 0;
};
enum { DosisExtraBold, DosisBold, Andika, Japanese, Korean, Chinese, Loma, kFonts };
Font fonts[kFonts] = {
    {"Dosis-ExtraBold.otf", "opentype/dosis", "fonts-dosis", 0, 1},
    {"Dosis-Bold.otf", "opentype/dosis", "fonts-dosis", 0, 1},
    {"Andika-Bold.ttf", "truetype/andika", "fonts-sil-andika", 0, 0.88f},
    {"NotoSansCJK-Bold.ttc", "opentype/noto", "fonts-noto-cjk", 0, 0.92f},
    {"NotoSansCJK-Bold.ttc", "opentype/noto", "fonts-noto-cjk", 1, 0.92f},
    {"NotoSansCJK-Bold.ttc", "opentype/noto", "fonts-noto-cjk", 2, 0.92f},
    {"Loma-Bold.otf", "opentype/tlwg", "fonts-tlwg-loma-otf", 0, 0.95f},
};

int languageFont = DosisExtraBold;
std::unordered_map<uint32_t, Letter> letters[2];  // plain and bold
std::unordered_map<uint64_t, float> kernings;
std::vector<std::string> marked;  // letters with marks, as text
std::unordered_map<std::string, uint32_t> markedIds;

// The open font at the size for measuring; none when it is not installed.
TTF_Font* Open(int which) {
    Font& f = fonts[which];
    if (f.font || f.isMissing) return f.font;
    if (!TTF_WasInit()) TTF_Init();
    char* base = SDL_GetBasePath();
    std::string beside = std::string(base ? base : "") + "fonts/" + f.file;
    SDL_free(base);
    for (const std::string& path : {beside, "/usr/share/fonts/" + std::string(f.folder) + "/" + f.file})
        if (!f.font) f.font = TTF_OpenFontIndex(path.c_str(), kMeasured, f.index);
    if (f.font) {
        TTF_SetFontHinting(f.font, TTF_HINTING_NONE);
        if (which == Loma) TTF_SetFontScriptName(f.font, "Thai");  // or it draws the ring of some marks twice
        f.drawnSize = kMeasured;
    } else {
        f.isMissing = true;
        Log::Error(std::string("the font ") + f.file + " is missing: install the package " + f.package +
                   ", or put the file into fonts/ beside the game");
    }
    return f.font;
}

void SetSize(int which, float size, int outline) {
    Font& f = fonts[which];
    if (f.drawnSize != size) {
        // One point at as many dots an inch: the way to sizes that are not whole.
        auto dots = static_cast<unsigned>(std::lround(size * 72));
        TTF_SetFontSizeDPI(f.font, 1, dots, dots);
        f.drawnSize = size;
    }
    if (f.drawnOutline != outline) TTF_SetFontOutline(f.font, outline);
    f.drawnOutline = outline;
}

// Characters that stand on the one before them: accents, and the vowels and tones of Thai.
bool IsMark(char32_t c) {
    return (c >= 0x300 && c < 0x370) || c == 0xE31 || (c >= 0xE33 && c <= 0xE3A) ||
           (c >= 0xE47 && c <= 0xE4E);
}
bool IsInvisible(char32_t c) { return (c >= 0x200B && c <= 0x200F) || c == 0xFEFF || (c & ~15u) == 0xFE00; }

int FontFor(char32_t c, bool isBold) {
    int own = languageFont == DosisExtraBold && !isBold ? DosisBold : languageFont;
    for (int which : {own, isBold ? +DosisExtraBold : +DosisBold, +Andika, +Loma, +Japanese, +Korean})
        if (TTF_Font* font = Open(which); font && TTF_GlyphIsProvided32(font, c)) return which;
    return own;
}

float Advance(int which, char32_t c) {
    TTF_Font* font = Open(which);
    int advance = 0;
    if (!font || IsInvisible(c)) return 0;
    SetSize(which, kMeasured, 0);
    TTF_GlyphMetrics32(font, c, nullptr, nullptr, nullptr, nullptr, &advance);
    return static_cast<float>(advance) / kMeasured * fonts[which].scale;
}

std::string TextOf(const Letter& letter) {
    if (letter.id >= kWithMarks) return marked[letter.id - kWithMarks];
    std::string text;
    AppendUtf8(text, letter.id);
    return text;
}

}  // namespace

void Fonts::SetLanguage(std::string_view code) {
    languageFont = code == "vi" || code == "ru" ? Andika
                   : code == "zh"               ? Chinese
                   : code == "ja"               ? Japanese
                   : code == "ko"               ? Korean
                   : code == "th"               ? Loma
                                                : DosisExtraBold;
    for (auto& known : letters) known.clear();
    ++version;
}

bool Fonts::CanWrite(char32_t character) {
    TTF_Font* font = Open(languageFont);
    return font && (IsInvisible(character) || TTF_GlyphIsProvided32(font, character));
}

const Letter& Fonts::Next(std::string_view text, size_t& position, bool isBold) {
    size_t start = position;
    char32_t first = NextCharacter(text, position), last = first;
    if (first == '\t' || first == 0xA0) first = last = ' ';
    uint32_t id = first;
    for (size_t next = position; next < text.size(); position = next) {
        char32_t c = NextCharacter(text, next);
        if (!IsMark(c)) break;
        last = c;
    }
    if (last != first) {
        std::string whole(text.substr(start, position - start));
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
    TTF_Font* font = isNew ? Open(left.font) : nullptr;
    if (!font) return entry->second;
    SetSize(left.font, kMeasured, 0);
    // The width of both together against that of each; letters may reach out of their own to the left.
    auto width = [font](const std::string& text) {
        int w = 0;
        TTF_SizeUTF8(font, text.c_str(), &w, nullptr);
        return w;
    };
    auto outside = [font](uint32_t id) {
        int least = 0;
        TTF_GlyphMetrics32(font, id, &least, nullptr, nullptr, nullptr, nullptr);
        return std::max(0, -least);
    };
    int advance = 0;
    TTF_GlyphMetrics32(font, left.id, nullptr, nullptr, nullptr, nullptr, &advance);
    int difference = width(TextOf(left) + TextOf(right)) - outside(left.id) - advance -
                     (width(TextOf(right)) - outside(right.id));
    return entry->second = static_cast<float>(difference) / kMeasured * fonts[left.font].scale;
}

float Fonts::CapHeight() { return 0.72f * fonts[languageFont].scale; }

// ---- pictures of letters ----

namespace {

constexpr int kPageSize = Pages::kAddedSize;
constexpr int kMostPages = 8;
std::unordered_map<uint64_t, LetterPicture> letterPictures;
int pagesGeneration = -1, sharedRound = -1;
int pageCount = 0, page = -1, shelfX = 0, shelfY = 0, shelfHeight = 0;

void ForgetPictures() {
    Pages::ForgetAdded();
    letterPictures.clear();
    pageCount = 0;
    page = -1;
    pagesGeneration = Pages::generation;
    sharedRound = SharedPages::Round();
}

// A free place on the present page or on a new one.
bool Reserve(int w, int h, int& x, int& y) {
    if (w > kPageSize || h > kPageSize) return false;
    if (page >= 0 && shelfX + w > kPageSize) shelfX = 0, shelfY += shelfHeight, shelfHeight = 0;
    if (page < 0 || shelfY + h > kPageSize) {
        page = Pages::Add();
        if (page < 0) return false;
        ++pageCount;
        shelfX = Pages::kSpot + 1;
        shelfY = 0;
        shelfHeight = Pages::kSpot + 1;
    }
    x = shelfX, y = shelfY;
    shelfX += w;
    shelfHeight = std::max(shelfHeight, h);
    return true;
}

// How far the marks of a letter reach out to its left, as over a tall consonant of Thai: what it is wider
// alone than behind a space.
int MarksOutside(TTF_Font* font, const std::string& text) {
    int alone = 0, space = 0, behindSpace = 0;
    TTF_SizeUTF8(font, text.c_str(), &alone, nullptr);
    TTF_SizeUTF8(font, " ", &space, nullptr);
    TTF_SizeUTF8(font, (" " + text).c_str(), &behindSpace, nullptr);
    return alone + space - behindSpace;
}

// Letters are drawn larger and scaled down: so they may start between two pixels, and their line may have any
// width.
LetterPicture Draw(const Letter& letter, float size, int finer, int outline, int shift) {
    LetterPicture made;
    TTF_Font* font = Open(letter.font);
    if (!font || letter.first <= ' ' || IsInvisible(letter.first)) return made;
    SetSize(letter.font, size * static_cast<float>(finer), 0);
    int left = 0, top = 0, ascent = TTF_FontAscent(font);
    TTF_GlyphMetrics32(font, letter.first, &left, nullptr, nullptr, &top, nullptr);
    if (letter.id >= kWithMarks) left = -MarksOutside(font, TextOf(letter));
    SetSize(letter.font, size * static_cast<float>(finer), outline);
    SDL_Surface* surface = TTF_RenderUTF8_Blended(font, TextOf(letter).c_str(), {255, 255, 255, 255});
    if (!surface) return made;
    // Where the pen stands in what was drawn.
    int penX = std::max(0, -left) + outline, penY = std::max(ascent, top) + outline;
    auto down = [finer](int value) { return value >= 0 ? value / finer : -((finer - 1 - value) / finer); };
    // One clear pixel around it for smooth edges.
    int x0 = down(shift - penX) - 1, x1 = down(shift - penX + surface->w - 1) + 2;
    int y0 = down(-penY) - 1, y1 = down(-penY + surface->h - 1) + 2;
    int w = x1 - x0, h = y1 - y0, x = 0, y = 0;
    std::vector<uint32_t> sums(static_cast<size_t>(w * h));
    for (int row = 0; row < surface->h; ++row) {
        auto* pixels = reinterpret_cast<const uint32_t*>(static_cast<const char*>(surface->pixels) +
                                                         row * surface->pitch);
        uint32_t* target = sums.data() + (down(row - penY) - y0) * w - x0;
        for (int column = 0; column < surface->w; ++column)
            target[down(column - penX + shift)] += pixels[column] >> 24;
    }
    SDL_FreeSurface(surface);
    for (uint32_t& sum : sums) sum = sum / static_cast<uint32_t>(finer * finer) << 24 | 0xffffff;
    made.page = SharedPages::ReserveLetter(w, h, x, y);
    const Vec2 whole = made.page >= 0 ? Pages::SharedSize() : Vec2{kPageSize, kPageSize};
    if (made.page < 0) {
        if (!Reserve(w, h, x, y)) return made;
        made.page = page;
    }
    Pages::Write(made.page, x, y, w, h, sums.data());
    made.uv = {static_cast<float>(x) / whole.x, static_cast<float>(y) / whole.y,
               static_cast<float>(w) / whole.x, static_cast<float>(h) / whole.y};
    made.place = {static_cast<float>(x0), static_cast<float>(-y1), static_cast<float>(w),
                  static_cast<float>(h)};
    return made;
}

}  // namespace

const LetterPicture& LetterPicture::Find(const Letter& letter, float size, float outline, float shift) {
    if (pagesGeneration != Pages::generation || sharedRound != SharedPages::Round()) ForgetPictures();
    const int finer = size < 36 ? 4 : size < 80 ? 2 : 1;
    const auto quarters = static_cast<uint64_t>(std::clamp(size * 4, 4.0f, 4000.0f) + 0.5f);
    const int line = std::clamp(static_cast<int>(outline * static_cast<float>(finer) + 0.5f), 0, 127);
    const int step = static_cast<int>(shift * static_cast<float>(finer) + 0.5f) % finer;
    uint64_t key = static_cast<uint64_t>(letter.id) << 32 | static_cast<uint64_t>(letter.font) << 28 |
                   quarters << 12 | static_cast<uint64_t>(line) << 4 | static_cast<uint64_t>(step);
    auto [entry, isNew] = letterPictures.try_emplace(key);
    if (isNew) {
        float drawn = static_cast<float>(quarters) / 4 * fonts[letter.font].scale;
        entry->second = Draw(letter, drawn, finer, line, step);
    }
    return entry->second;
}

void LetterPicture::StartFrame() {
    if (pageCount >= kMostPages) ForgetPictures();
}
