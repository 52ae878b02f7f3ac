/*
 * Checks the way of a text from what is written to the pieces that are drawn: LegibleText filters
 * what players write, TextLayout reads tags, breaks, shrinks and cuts, and Label measures its
 * translated text. Shown turns a layout back into a string, so that line breaks can be compared.
 * The language and the translation are shared state, so tests that change them set them back at
 * the end.
 */
#include "engine/draw/text.h"

#include <gtest/gtest.h>

#include "engine/canvas/canvas.h"
#include "engine/core/strings.h"
#include "engine/draw/font_file.h"
#include "engine/draw/legible.h"
#include "engine/scene/world.h"

namespace {

// The text as it stands on the screen, "/" between its lines.
std::string Shown(const TextLayout& layout) {
    // A new height of the pen marks a new line, except before the first piece shown. Only the
    // first code point of each letter is written, which is why the Thai cases expect words without
    // the marks above and below.
    std::string shown;
    float line = 0;
    for (const auto& piece : layout.pieces) {
        if (!shown.empty() && piece.pen.y != line) shown += '/';
        line = piece.pen.y;
        if (piece.sprite)
            shown += "[" + piece.sprite->name + "]";
        else if (piece.letter.first >= ' ')
            AppendUtf8(shown, piece.letter.first);
    }
    return shown;
}

TEST(Text, OfAPlayerKeepsWhatEverybodySees) {
    // Letters left out take their surplus blanks with them: blanks at the beginning vanish and any
    // run of them becomes one space. A text of nothing but blanks or invisible marks becomes
    // empty.
    const std::pair<const char*, const char*> cases[] = {
        {"Zoë, Зоя, 中文, 한국, ไทย, Đặng ♥", "Zoë, Зоя, 中文, 한국, ไทย, Đặng ♥"},
        {"Hold 😀👍🏽 the נ gate", "Hold the gate"},
        {" x\n\n\u3000\u3000\u3164y ", "x y "},  // he may be about to write on
        {"\u3000\u3164 \u2003", ""},
        {"\u200B\u202E\u2060", ""},
        {"مرحبا", ""},
    };
    for (const auto& [written, seen] : cases) EXPECT_EQ(LegibleText(written), seen) << written;
    // The limit counts the letters that are kept, neither bytes nor those left out: the emoji
    // takes up no place, and "ü" would be the third.
    EXPECT_EQ(LegibleText("é😀öü", 2), "éö");
}

TEST(Text, BreaksShrinksAndIsCutToItsPlace) {
    // A width or height of 0 sets no bound. Letters start at 26 and may shrink to 0.8 of that,
    // 20.8; what still does not fit is cut and ends in "...". Wrapping to a width alone leaves the
    // size at 26. The space at a break stays on the upper line, and many cases hold what must stay
    // together, such as "1,5 s", "5-mal" or "« Héros »".
    struct {
        const char *language, *text;
        float width, height;
        bool wraps;
        const char* shown;
        float size;  // of the letters, at least 20
    } cases[] = {
        {"en", "Two words", 0, 0, false, "Two words", 26},
        {"en", "Upgrades now", 130, 0, false, "Upgrades now", 22},
        {"en", "A name that is much too long", 150, 0, false, "A name that is...", 20.8f},
        {"en", "one two three four", 100, 0, true, "one two /three /four", 26},
        {"en", "one two three four", 100, 30, true, "one two...", 20.8f},
        {"en", "first\n\nthird", 300, 0, true, "first / /third", 26},
        {"ja", "王国を守れ！英雄", 130, 0, true, "王国を/守れ！英雄", 26},
        {"ja", "今すぐルビー、さらに三十日間毎日", 375, 0, true, "今すぐルビー、さらに/三十日間毎日", 26},
        {"ja", "ランクの賞品はここ。四ラウンドで終わり", 330, 0, true,
         "ランクの賞品はここ。/四ラウンドで終わり", 26},
        {"ja", "竜はいつものお店で買います", 210, 0, true, "竜はいつもの/お店で買います", 26},
        {"en", "Ten hobgoblins come to tea", 285, 0, true, "Ten hobgoblins /come to tea", 26},
        {"en", "Three skins for one price. Sand is included.", 400, 0, true,
         "Three skins for one price. Sand /is included.", 26},
        {"de", "Halte die Straße, solange du kannst. Die Wellen hören nicht auf und werden stärker.", 300, 0,
         true, "Halte die Straße, solange /du kannst. Die Wellen /hören nicht auf und /werden stärker.", 26},
        {"ja", "敵にダメージ", 130, 0, true, "敵に/ダメージ", 26},
        {"ja", "敵を一体ずつ撃ち、空までも届きます。", 340, 0, true, "敵を一体ずつ撃ち、/空までも届きます。",
         26},
        {"zh", "保卫王国，", 100, 0, true, "保卫王/国，", 26},
        {"th", "ปกป้องและโจมตี", 130, 0, true, "ปกปอง/และโจมต", 26},
        {"th", "แลกรูนพลังได้", 100, 0, true, "แลกรน/พลงได", 26},
        {"ko", "왕국을 지켜라", 90, 0, true, "왕국을 /지켜라", 26},
        {"de", "Betäubt 1,5 s lang", 130, 0, true, "Betäubt /1,5 s lang", 26},
        {"de", "Spiele 5-mal Schach-Duelle", 120, 0, true, "Spiele /5-mal /Schach-/Duelle", 26},
        {"pl", "Za <b>12\u00A0500</b> rubinów", 90, 0, true, "Za /12 500 /rubinów", 26},
        {"fr", "Va dans « Héros »", 120, 0, true, "Va dans /« Héros »", 26},
        {"ja", "気絶する時間は30秒", 205, 0, true, "気絶する/時間は30秒", 26},
    };
    for (auto& c : cases) {
        // Must come before Fit, because the rules for breaking a line depend on the language.
        Fonts::SetLanguage(c.language);
        TextLayout layout;
        TextStyle style;
        style.width = c.width;
        style.wraps = c.wraps;
        layout.Fit(c.text, style, c.height, 0.8f);
        EXPECT_EQ(Shown(layout), c.shown);
        EXPECT_NEAR(layout.pieces[0].size, c.size, 0.6f) << c.text;
        EXPECT_TRUE(c.width == 0 || layout.size.x <= c.width + 0.1f) << c.text;
    }
    Fonts::SetLanguage("en");
}

// Names and comments hold letters that no text of the game has.
TEST(Text, PlayersLettersComeFromAFontThatHasThem) {
    for (const char* language : {"en", "ja", "zh", "th"}) {
        Fonts::SetLanguage(language);
        // Each letter is tried under each language, so most of them are foreign to the language
        // that is set.
        for (std::string_view letter : {"Ж", "ő", "鰯", "귤", "ぬ", "们", "♥", "ก"}) {
            size_t position = 0;
            const Letter& found = Fonts::Next(letter, position, true);
            // Asks the chosen font itself, so a substitute sign from a font without the letter
            // would not pass.
            EXPECT_TRUE(FontFile::Of(found.font).Has(found.first)) << letter;
            EXPECT_GT(found.advance, 0.2f) << letter;
        }
    }
    Fonts::SetLanguage("en");
}

TEST(Text, TagsColourSizeAndPictureAndAllElseIsText) {
    TextLayout layout;
    // Tags take no piece, while a picture takes one like a letter: a, b and c are 0 to 2, the coin
    // is 3 and the blank after it 4. So "c" has the outer colour together with the inner size, and
    // piece 4 is back at the usual 26. The alpha 80 is hexadecimal, 128 of 255.
    layout.Set("a<color=#FF000080>b<size=40>c</size></color><sprite=UI/coin> <x> 1<2", {});
    EXPECT_EQ(Shown(layout), "abc[UI/coin] <x> 1<2");
    EXPECT_FALSE(layout.pieces[0].hasColor);
    EXPECT_TRUE(layout.pieces[2].hasColor);
    EXPECT_NEAR(layout.pieces[2].color.a, 0.5f, 0.01f);
    EXPECT_EQ(layout.pieces[2].size, 40);
    EXPECT_EQ(layout.pieces[4].size, 26);
}

TEST(Text, ALabelTellsItsSizeWithoutAWindowAndFollowsTheLanguage) {
    World world;
    auto& label = world.Create("label").Add<Label>();
    Label::translate = [](std::string_view key) {
        return key == "ok" ? std::string("Agreed") : std::string(key);
    };
    label.text = "ok";
    // No frame has run yet, so the size must be worked out on request.
    Vec2 english = label.PreferredSize();
    EXPECT_GT(english.x, 60);
    EXPECT_LT(english.x, 100);
    // The label's own text stays "ok"; a size remembered from "Agreed" would be too wide for the
    // two letters of "Ja".
    Label::translate = [](std::string_view) { return std::string("Ja"); };
    Fonts::SetLanguage("de");
    EXPECT_LT(label.PreferredSize().x, english.x / 2);
    Label::translate = nullptr;
    Fonts::SetLanguage("en");
}

}  // namespace
