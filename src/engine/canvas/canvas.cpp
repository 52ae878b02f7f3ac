/*
 * Fits the interface to the window and draws its pictures. One scale, taken from the safe area,
 * turns reference units into device pixels; it sizes the outermost canvas and goes into the
 * matrices from the tree to the window. An image settles its copy and its place first, then the
 * part that its fill leaves, and last the painter's call that suits them.
 */
#include "engine/canvas/canvas.h"

#include "engine/canvas/picture_copy.h"
#include "engine/draw/shared_pages.h"

REGISTER_COMPONENT(Canvas);
REGISTER_COMPONENT(Image);

void Canvas::Describe(Type<Canvas>& t) {
    t.Base<Component>();
    t.Field("layer", &Canvas::layer);
    t.Field("order", &Canvas::order);
    t.Field("camera", &Canvas::camera);
    t.Field("isInSafeArea", &Canvas::isInSafeArea);
}

// The smaller ratio wins, so that 1280 x 720 units fit into the safe area both ways. 2048 x 1536
// pixels, all of them safe, give min(1.6, 2.13) = 1.6, and so a reference size of 1280 x 960.
float Canvas::PixelsPerUnit() {
    const Vec2 free = Screen::SafeArea().Size();
    return std::min(free.x / 1280, free.y / 720);
}
Vec2 Canvas::ReferenceSize() { return Screen::Size() / PixelsPerUnit(); }

// The one that it stands on, or itself.
static const Canvas* OutermostOf(const Canvas& canvas) {
    const Canvas* outermost = &canvas;
    // Goes on up to the root: the last canvas found is the outermost.
    for (const SceneObject* o = canvas.Object().Parent(); o; o = o->Parent())
        for (const auto& component : o->Components())  // in every frame, so without a slow cast
            if (component->GetType().drawn == Drawn::Canvas)
                outermost = static_cast<Canvas*>(component.get());
    return outermost;
}

void Canvas::Fit() {
    if (OutermostOf(*this) != this) return;
    SceneObject& object = Object();
    RectLayout layout = object.HasRect() ? object.Layout() : RectLayout{};
    // The middle, because FromWorld puts the tree's origin at the middle of the screen or of the
    // safe area.
    layout.anchorMin = layout.anchorMax = layout.pivot = {0.5f, 0.5f};
    layout.size = isInSafeArea ? Screen::SafeArea().Size() / PixelsPerUnit() : ReferenceSize();
    object.SetLayout(layout);
}

Matrix Canvas::FromWorld() const {
    float scale = PixelsPerUnit();
    const bool isSafe = OutermostOf(*this)->isInSafeArea;
    // The tree's y goes up and the window's down, hence the minus. At a scale of 1.5 on 1920 x
    // 1080, {100, 50} comes to {960 + 150, 540 - 75}.
    return {{scale, 0}, {0, -scale}, isSafe ? Screen::SafeArea().Center() : Screen::Size() / 2};
}
Matrix Canvas::ToScreen() const { return FromWorld() * Object().Transform(); }
Matrix Canvas::ToScreen(const SceneObject& element) const { return FromWorld() * element.Transform(); }

void Graphic::Describe(Type<Graphic>& t) {
    t.Base<Component>();
    t.Field("color", &Graphic::color);
    t.Field("catchesTouches", &Graphic::catchesTouches);
}

// ---- image ----

void Image::Describe(Type<Image>& t) {
    t.Base<Graphic>();
    t.Field("sprite", &Image::sprite);
    t.Field("mode", &Image::mode);
    t.Field("fill", &Image::fill);
    t.Field("fillsFromEnd", &Image::fillsFromEnd);
    t.Field("keepsAspect", &Image::keepsAspect);
    t.Field("isGrey", &Image::isGrey);
}

void Image::SetNativeSize() {
    if (sprite) Object().SetSize(sprite->size);
}

static const Sprite* WholeCopy(const Image& image) {
    return image.sprite && image.isGrey ? image.sprite->Grey() : image.sprite;
}
// Where it lies on the object.
static Rect PlaceOf(const Image& image, const Sprite* shown) {
    const Rect place = image.Object().LocalRect();
    if (!shown || !image.keepsAspect) return place;
    // The smaller ratio keeps the whole sprite inside: 50 x 50 in a place of 200 x 100 doubles,
    // with 50 left free on either side.
    const float scale = std::min(place.w / shown->size.x, place.h / shown->size.y);
    const Vec2 center = place.Center(), size = shown->size * scale;
    return {center.x - size.x / 2, center.y - size.y / 2, size.x, size.y};
}
static const Sprite& CopyFor(const Sprite& whole, float width) {
    return width <= whole.size.x ? *whole.Small() : whole;
}
// Has to choose as the last branch of Image::Draw does, with `unit` for the length of the matrix's
// x axis.
const Sprite* ShownCopy(const Image& image, float unit) {
    const Sprite* whole = WholeCopy(image);
    return whole ? &CopyFor(*whole, PlaceOf(image, whole).w * unit) : nullptr;
}

void Image::Draw(Painter& painter, const Matrix& toScreen) {
    const Sprite* shown = WholeCopy(*this);
    const Rect place = PlaceOf(*this, shown);
    if (place.w <= 0 || place.h <= 0 || color.a <= 0) return;
    if (mode == ImageMode::FilledRadial) return DrawRadial(painter, toScreen, place, shown);
    Rect part{0, 0, 1, 1};
    // In fractions of the place: a fill of 0.25 from the end starts at x = 0.75.
    if (mode == ImageMode::FilledHorizontal) part.w = Clamp01(fill), part.x = fillsFromEnd ? 1 - part.w : 0;
    if (mode == ImageMode::FilledVertical) part.h = Clamp01(fill), part.y = fillsFromEnd ? 1 - part.h : 0;
    if (part.w <= 0 || part.h <= 0) return;
    if (!shown) {
        painter.Fill(
            toScreen,
            {place.x + part.x * place.w, place.y + part.y * place.h, part.w * place.w, part.h * place.h},
            color);
    } else if (mode == ImageMode::Tiled) {
        painter.Tiled(*shown, toScreen, place, color);
    } else if (shown->IsSliced() || part != Rect{0, 0, 1, 1}) {
        // A part of a plain sprite goes this way too, as Picture takes no part.
        painter.Sliced(*shown, toScreen, place, color, part);
    } else {
        painter.Picture(CopyFor(*shown, place.w * toScreen.x.Length()), toScreen, place, color);
    }
}

// From the top with the clock, or against it.
void Image::DrawRadial(Painter& painter, const Matrix& toScreen, Rect place, const Sprite* shown) const {
    if (fill <= 0 || (shown && !SharedPages::PreparePicture(*shown))) return;
    const Rect outer = shown ? shown->ShownIn(place) : place;
    const Rect uv = shown ? shown->uv : Rect{};
    const Vec2 center = outer.Center();
    // At most the centre, the top, four corners and the end of the turn; that makes 5 triangles.
    Painter::Vertex vertices[7];
    int indices[15], count = 0;
    auto add = [&](Vec2 p) {  // -1 to 1 from the centre
        // Turned before place and uv are taken from it, so the wedge is mirrored but not the
        // picture.
        if (fillsFromEnd) p.x = -p.x;
        Vec2 at = center + p * outer.Size() / 2;
        vertices[count++] = {
            toScreen.Apply(at), {uv.x + uv.w * (p.x + 1) / 2, uv.y + uv.h * (1 - p.y) / 2}, color};
    };
    // The ray from the centre, up to the edge of the square.
    auto ray = [&](float turn) {
        Vec2 way{std::sin(turn * 6.2831853f), std::cos(turn * 6.2831853f)};
        add(way / std::max(std::abs(way.x), std::abs(way.y)));
    };
    const float turn = Clamp01(fill);
    add({0, 0});
    add({0, 1});
    // Corners already passed become points, or the edge would cut across them. A fill of 0.5
    // passes two and ends at {0, -1}: 5 points, 3 triangles.
    for (float corner : {0.125f, 0.375f, 0.625f, 0.875f})
        if (corner < turn) ray(corner);
    ray(turn);
    int used = 0;
    for (int i = 2; i < count; ++i)
        for (int corner : {0, i - 1, i}) indices[used++] = corner;
    painter.Triangles(shown ? shown->page : -1, vertices, count, indices, used);
}
