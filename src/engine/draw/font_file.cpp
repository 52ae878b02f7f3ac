/*
 * Finds out which characters a font has, opens it and shapes text with it. Has() works from a list
 * of ranges and needs no open font, so a font can be chosen before its file is read. Open() tries
 * the file on this machine and otherwise asks BackgroundLoading for it; both ways end in Take(),
 * which sets up FreeType for outlines and HarfBuzz for shaping from the same bytes. Shape() needs
 * an Open() that has returned true.
 */
#include "engine/draw/font_file.h"

#include <ft2build.h>
#include FT_FREETYPE_H
#include <hb-ot.h>

#include <algorithm>
#include <charconv>

#include "engine/core/background_loading.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/strings.h"
#include "engine/draw/letter_pictures.h"

// The entries stand in the order of the enum Name, which is their index; a new font needs its
// place in both.
FontFile& FontFile::Of(int which) {
    static FontFile files[Count] = {{"dosis_extra_bold", 1}, {"dosis_bold", 1},  {"andika", 0.88f},
                                    {"loma", 0.95f},         {"signs", 0.92f},   {"more_ja", 0.92f},
                                    {"more_ko", 0.92f},      {"more_zh", 0.92f}, {"ja", 0.92f},
                                    {"ko", 0.92f},           {"zh", 0.92f}};
    return files[which];
}

// The line of fonts.txt behind the font's name: "20-7e a0 2013-2014".
static std::string_view LettersOf(std::string_view font) {
    // Read once and kept, since the result is a view into it. The space demanded after the name
    // keeps a font from taking the line of another whose name merely begins the same.
    static const std::string list = Content::ReadBuilt("fonts/fonts.txt").value_or("");
    for (std::string_view line : Split(list, '\n'))
        if (line.starts_with(font) && line.substr(font.size()).starts_with(' '))
            return line.substr(font.size());
    Log::Error("fonts/fonts.txt lacks " + std::string(font) + ": build the target \"fonts\" anew");
    return "";
}

bool FontFile::Has(char32_t character) {
    if (letters.empty()) {
        for (std::string_view range : Words(LettersOf(name))) {
            uint32_t first = 0;
            const char* end = range.data() + range.size();
            // Stops at the dash or at the end: "20-7e" gives 0x20 to 0x7e, while "a0" gives a
            // range of one character.
            const char* at = std::from_chars(range.data(), end, first, 16).ptr;
            uint32_t last = first;
            if (at != end) std::from_chars(at + 1, end, last, 16);
            letters.emplace_back(first, last);
        }
        // A filler, so that a font without a line is not looked up again for each character.
        if (letters.empty()) letters.emplace_back(0, 0);
    }
    // The range before the first one that begins after the character is the only one that can hold
    // it, provided that the list is sorted. With 20-7e and a0, 0x80 lands on 20-7e and is refused
    // by its end.
    const auto next = std::upper_bound(letters.begin(), letters.end(), character,
                                       [](char32_t c, const auto& range) { return c < range.first; });
    return next != letters.begin() && character <= std::prev(next)->second;
}

bool FontFile::Open() {
    // One attempt is made: a missing or broken font stays missing, and while it is under way no
    // second load begins.
    if (state != State::Unknown) return state == State::Open;
    const std::string path = Content::built + "/fonts/" + std::string(name) + ".otf";
    // Only what is looked at is read.
    if (hb_blob_t* data = hb_blob_create_from_file_or_fail(path.c_str())) {
        Take(data);
        return state == State::Open;
    }
    // Set before the call, so that it cannot overwrite what the callback sets.
    state = State::UnderWay;
    BackgroundLoading::Load(
        path, BackgroundLoading::Kind::Bytes, BackgroundLoading::Priority::Now,
        [this](std::shared_ptr<const BackgroundLoading::LoadedFile> loaded) {
            // Holds if nothing has come; otherwise Take() decides anew.
            state = State::Missing;
            if (!loaded) return;
            auto* kept = new auto(loaded);  // as long as the blob
            Take(hb_blob_create(reinterpret_cast<const char*>(loaded->bytes.data()),
                                static_cast<unsigned>(loaded->bytes.size()), HB_MEMORY_MODE_READONLY, kept,
                                [](void* user) { delete static_cast<decltype(kept)>(user); }));
            // Until now widths were estimates, and texts measured with them have to be measured
            // again.
            Letters::MeasureAnew();
        });
    return false;
}

FT_Library FontFile::Library() {
    static const FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    return library;
}

// Takes over the caller's reference to the blob and gives it up on both ways out.
void FontFile::Take(hb_blob_t* data) {
    unsigned size = 0;
    const char* bytes = hb_blob_get_data(data, &size);
    if (FT_New_Memory_Face(Library(), reinterpret_cast<const FT_Byte*>(bytes), static_cast<FT_Long>(size), 0,
                           &outlines) != 0) {
        state = State::Missing;
        hb_blob_destroy(data);
        return Log::Error("fonts/" + std::string(name) + ".otf is broken: build the target \"fonts\" anew");
    }
    // The face holds its own reference to the blob, and the font one to the face, so ours can go.
    // FreeType reads from these bytes as well and copies nothing: they must live as long as the
    // outlines.
    hb_face_t* face = hb_face_create(data, 0);
    hb_blob_destroy(data);
    shaping = hb_font_create(face);
    hb_face_destroy(face);
    unitsPerEm = outlines->units_per_EM;
    state = State::Open;
}

std::vector<FontFile::Glyph> FontFile::Shape(std::string_view text) const {
    static hb_buffer_t* const buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    hb_buffer_add_utf8(buffer, text.data(), static_cast<int>(text.size()), 0, -1);
    hb_buffer_guess_segment_properties(buffer);
    // Each letter has a picture of its own.
    const hb_feature_t separate[] = {{HB_TAG('l', 'i', 'g', 'a'), 0, 0, ~0u},
                                     {HB_TAG('c', 'l', 'i', 'g'), 0, 0, ~0u}};
    hb_shape(shaping, buffer, separate, std::size(separate));
    unsigned count = 0;
    const hb_glyph_info_t* glyphs = hb_buffer_get_glyph_infos(buffer, &count);
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, nullptr);
    std::vector<Glyph> shape;
    float pen = 0;
    // After shaping, codepoint holds the number of a glyph in the font and no longer a character.
    // Offsets move a glyph without moving the pen: after an advance of 500, the next one stands at
    // 500 plus its own offset.
    for (unsigned i = 0; i < count; ++i) {
        const auto advance = static_cast<float>(places[i].x_advance);
        shape.push_back({glyphs[i].codepoint, pen + static_cast<float>(places[i].x_offset),
                         static_cast<float>(places[i].y_offset), advance});
        pen += advance;
    }
    return shape;
}
