// The fonts that the build makes (tools/make_fonts). Each is opened when the first letter needs it, and asked
// for where it does not lie on this machine yet.
#pragma once
#include <string_view>
#include <vector>

typedef struct FT_FaceRec_* FT_Face;
typedef struct FT_LibraryRec_* FT_Library;
struct hb_blob_t;
struct hb_font_t;

class FontFile {
  public:
    FontFile(std::string_view name, float scale) : name(name), scale(scale) {}

    // Those that belong to a language, then those that help out, in the order in which they are asked.
    enum Name {
        ExtraBold,
        Bold,
        Andika,
        Loma,
        Signs,
        MoreJapanese,
        MoreKorean,
        MoreChinese,
        Japanese,
        Korean,
        Chinese,
        Count
    };
    static FontFile& Of(int which);
    static FT_Library Library();

    // Known before it is opened.
    bool Has(char32_t character);
    // False while it is under way; `Fonts::version` counts its arrival.
    bool Open();

    // What stands for a text in one line, from its pen on; in the font's own units.
    struct Glyph {
        uint32_t id;
        float x, y, advance;
    };
    std::vector<Glyph> Shape(std::string_view text) const;

    const std::string_view name;
    const float scale;  // some run larger than others
    hb_font_t* shaping = nullptr;
    FT_Face outlines = nullptr;
    float unitsPerEm = 1000;  // the size of a letter in the font's own units

  private:
    void Take(hb_blob_t* data);
    std::vector<std::pair<char32_t, char32_t>> letters;  // ranges, in their order
    enum class State { Unknown, UnderWay, Open, Missing } state = State::Unknown;
};
