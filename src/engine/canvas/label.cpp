/*
 * Lays out a label's text and draws its letters, sharp at rest and stretched while the label
 * changes its size. Layouts are kept until something they were made from changes, one for drawing
 * and one for measuring, so that neither pushes out the other. DrawLetters reads the kept layout
 * as it is, so Letters has to run before it; Draw sees to that through LettersPlace.
 */
#include "engine/canvas/canvas.h"

REGISTER_COMPONENT(Label);

void Label::Describe(Type<Label>& t) {
    t.Base<Graphic>();
    t.Field("text", &Label::text);
    t.Field("size", &Label::size);
    t.Field("isBold", &Label::isBold);
    t.Field("outline", &Label::outline);
    t.Field("outlineColor", &Label::outlineColor);
    t.Field("align", &Label::align);
    t.Field("wraps", &Label::wraps);
    t.Field("shrinkTo", &Label::shrinkTo);
    t.Field("lineHeight", &Label::lineHeight);
    t.Field("shown", &Label::shown);
    t.Field("isVerbatim", &Label::isVerbatim);
    t.Field("isGrey", &Label::isGrey);
}

Vec2 PartOf(TextAlign align) {
    int number = static_cast<int>(align);
    // Rests on the order of the enum, three to a row: BottomRight is 8, so 8 % 3 = 2 and 8 / 3 = 2
    // give {1, 1}.
    return {static_cast<float>(number % 3) / 2, static_cast<float>(number / 3) / 2};
}

// Lays the text out anew when anything about it has changed.
const TextLayout& Label::Arrange(Arranged& arranged, Vec2 room, float least) const {
    TextStyle style{size, 1, lineHeight, room.x, PartOf(align).x, isBold, wraps, !isVerbatim};
    // Compares the key and not its translation: a new language is noticed only by
    // `Fonts::version`. The width of the room is compared as part of the style.
    if (arranged.version == Fonts::version && arranged.text == text && arranged.style == style &&
        arranged.height == room.y && arranged.shrinkTo == least)
        return arranged.layout;
    arranged.version = Fonts::version;
    arranged.text = text;
    arranged.style = style;
    arranged.height = room.y;
    arranged.shrinkTo = least;
    std::string words = translate && !isVerbatim ? translate(text) : text;
    if (least > 0)
        arranged.layout.Fit(words, style, room.y, least);
    else
        arranged.layout.Set(words, style);
    return arranged.layout;
}

// With 0 for `least` nothing is shrunk to a height; only a wrapping label is bound to its object's
// width.
Vec2 Label::PreferredSize() const { return Arrange(preferred, {wraps ? Object().Size().x : 0, 0}, 0).size; }

const TextLayout& Label::Letters() const { return Arrange(drawn, Object().LocalRect().Size(), shrinkTo); }
Rect Label::LettersPlace() const {
    const Rect rect = Object().LocalRect();
    const Vec2 taken = Letters().size, part = PartOf(align);
    return {rect.x + (rect.w - taken.x) * part.x, rect.Top() - taken.y - (rect.h - taken.y) * part.y, taken.x,
            taken.y};
}

void Label::Draw(Painter& painter, const Matrix& toScreen) {
    // Taller than the letters and blue, so that nobody takes it for one.
    if (hasCursor) {
        // Before the test for an empty text, since an empty field needs its cursor too. It then
        // stands where the first letter would, by the alignment.
        const Rect letters = LettersPlace();
        Vec2 end{letters.x, letters.Center().y - size * Fonts::CapHeight() / 2};
        if (const auto& pieces = Letters().pieces; !pieces.empty())
            end = {letters.x + pieces.back().pen.x + pieces.back().advance,
                   letters.Top() + pieces.back().pen.y};
        const float middle = end.y + size * Fonts::CapHeight() / 2;
        painter.Fill(toScreen, {end.x + size / 8, middle - size * 0.65f, 4, size * 1.3f},
                     Color::FromHex(0x3F7FDB));
    }
    if (text.empty() || color.a <= 0) return;
    // While a label grows or shrinks its letters are only stretched, and not far; at rest they are drawn
    // sharp.
    constexpr float kMostStretched = 1.2f;
    float scale = toScreen.x.Length(), usual = Canvas::PixelsPerUnit();
    // The same scale twice means rest. A label that starts very small gets letters of the usual
    // size at once: with `usual` 1.5 and a first scale of 0.3 they are made for 1.5, serve up to
    // 1.8, and are made anew beyond that.
    if (scale == lastScale)
        pixels = scale;
    else if (pixels == 0)
        pixels = scale > usual / 2 ? scale : usual;
    else if (scale > pixels * kMostStretched)
        pixels = std::max(scale, usual);
    lastScale = scale;
    const Rect place = LettersPlace();
    Matrix toText = toScreen * Matrix{{1, 0}, {0, 1}, {place.x, place.Top()}};
    // All outlines come first, or one letter's outline would cover its neighbour.
    if (outline > 0) DrawLetters(painter, toText, outline);
    DrawLetters(painter, toText, 0);
}

static constexpr Color kGrey = Color::FromHex(0xE9E7EE), kGreyLine = Color::FromHex(0x383346);

void Label::DrawLetters(Painter& painter, const Matrix& toText, float outlineWidth) const {
    const bool isOutline = outlineWidth > 0;
    const bool isSharp = toText.x == Vec2{pixels, 0} && toText.y == Vec2{0, -pixels};
    const auto& pieces = drawn.layout.pieces;
    // Rounded up, and a sprite counts as one: 10 pieces at 0.25 show 3.
    auto count = static_cast<size_t>(std::ceil(static_cast<float>(pieces.size()) * Clamp01(shown)));
    for (size_t i = 0; i < count; ++i) {
        const TextLayout::Piece& piece = pieces[i];
        if (piece.sprite) {
            if (isOutline) continue;
            float middle = piece.pen.y + piece.size * Fonts::CapHeight() / 2;
            painter.Picture(*piece.sprite, toText,
                            {piece.pen.x, middle - piece.size * 0.55f, piece.advance, piece.size * 1.1f},
                            {1, 1, 1, color.a});
            continue;
        }
        float letterSize = piece.size * pixels;
        Vec2 pen = toText.Apply(piece.pen);
        float shift = 0;
        if (isSharp) {
            float step = LetterPicture::PenStep(letterSize);
            // To the nearest step; whole pixels go to the pen and the rest into the letter's
            // picture. With a step of 0.25, 10.37 becomes 10.25: pen 10, shift 0.25.
            float x = std::floor(pen.x / step + 0.5f) * step;
            pen = {std::floor(x), std::floor(pen.y + 0.5f)};
            shift = x - pen.x;
        }
        const LetterPicture& picture =
            LetterPicture::Find(piece.letter, letterSize, outlineWidth * letterSize, shift);
        if (picture.page < 0) continue;
        Color tint = piece.hasColor ? piece.color.WithAlpha(piece.color.a * color.a) : color;
        if (isOutline) tint = outlineColor.WithAlpha(outlineColor.a * color.a);
        // Last, so that grey also replaces the colours of tags; only the alpha is kept.
        if (isGrey) tint = (isOutline ? kGreyLine : kGrey).WithAlpha(tint.a);
        Matrix place =
            isSharp ? Matrix{{1, 0}, {0, -1}, pen} : Matrix{toText.x / pixels, toText.y / pixels, pen};
        // The picture is measured in device pixels, so when stretched its matrix was divided by
        // `pixels`: made for 1.5 and shown at 1.8, it grows by 1.2.
        painter.Part(picture.page, picture.uv, place, picture.place, tint);
    }
}
