// Text on its way to the screen: the fonts of the languages, and how a text is measured and broken into
// lines. All of this works without a window; only `LetterPicture` needs one.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/math.h"

struct Sprite;

// A letter with the marks that belong to it, in the font that has it.
struct Letter {
    uint32_t id = 0;     // its character, or a number for one with marks
    int font = 0;        // one of those that `Fonts` knows
    float advance = 0;   // to the next letter, as part of the size
    char32_t first = 0;  // of its characters
    char32_t last = 0;
};

class Fonts {
  public:
    // "en", "vi", "zh", ...: picks the font, and every text is looked up and measured anew.
    static void SetLanguage(std::string_view code);
    static inline int version = 0;  // counts these changes
    // Whether the language's own font can write it; whatever it lacks comes from another, in another manner.
    static bool CanWrite(char32_t character);

    // Takes the next letter of a text, from `position` on.
    static const Letter& Next(std::string_view text, size_t& position, bool isBold);
    // How much further two neighbours stand apart than the first one's advance says, as part of the size.
    static float Kerning(const Letter& left, const Letter& right);
    // Of a capital above its line, as part of the size.
    static float CapHeight();
};

// The picture of a letter on a page.
struct LetterPicture {
    int page = -1;  // -1: nothing to see, as of a space
    Rect uv;
    Rect place;  // from the pen, in pixels, y up

    // `size` and `outline` are pixels of the device; `shift` is how far right of a whole pixel the pen
    // stands. Good until the next call of `MakeRoom`.
    static const LetterPicture& Find(const Letter& letter, float size, float outline, float shift);
    // Makes room when too many have gathered.
    static void MakeRoom();
    // Pens stand at quarters of a pixel where letters are small, else at whole ones.
    static float PenStep(float size) { return size < 36 ? 0.25f : 1; }
};

struct TextStyle {
    float size = 26;
    float scale = 1;  // of this size and of those in tags
    float lineHeight = 1.3f;
    float width = 0;      // of the lines; 0: without end
    float across = 0.5f;  // 0 left, 0.5 centred, 1 right
    bool isBold = true;
    bool wraps = false;
    bool hasTags = true;
    bool operator==(const TextStyle&) const = default;
};

// Where each letter of a text stands.
struct TextLayout {
    struct Piece {
        Letter letter;
        const Sprite* sprite = nullptr;  // a picture in the line instead of a letter
        Vec2 pen;                        // on the line, from the upper left corner of the text, y up
        float size = 0;
        float advance = 0;
        bool hasColor = false;  // its own, from a tag
        Color color;
    };
    std::vector<Piece> pieces;
    Vec2 size;
    bool isCut = false;  // it did not fit, and ends in "..."

    void Set(std::string_view text, const TextStyle& style);
    // Makes the text smaller, down to `shrinkTo`, until it fits into the width and the height; then ends it
    // in "...".
    void Fit(std::string_view text, TextStyle style, float height, float shrinkTo);

  private:
    struct Line {
        size_t first, end;  // of its pieces
        float width, size;
    };
    void Parse(std::string_view text, const TextStyle& style);
    void Break(const TextStyle& style);
    void Place(const TextStyle& style);
    void Shorten(const TextStyle& style, float height);
    void Measure(Line& line) const;
    std::vector<Line> lines;
    bool isTorn = false;  // a word was longer than its line
};
