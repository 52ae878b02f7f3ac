/*
 * Places sprites in the world and hands them to the painter, and works out how a camera maps the
 * world to the screen. `Draw` has a short way for sprites of their own size and pivot; the others
 * start from the rectangle of `Bounds`. The `Describe` methods give fields the names under which
 * they are registered.
 */
#include "engine/draw/draw.h"
#include "engine/draw/shared_pages.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(SpriteRenderer);
REGISTER_COMPONENT(Camera);

void Visual::Describe(Type<Visual>& t) {
    t.Base<Component>();
    t.Field("layer", &Visual::layer);
    t.Field("order", &Visual::order);
    t.Field("color", &Visual::color);
}

void SpriteRenderer::Describe(Type<SpriteRenderer>& t) {
    t.Base<Visual>();
    t.Field("sprite", &SpriteRenderer::sprite);
    t.Field("pivot", &SpriteRenderer::pivot);
    t.Field("flipX", &SpriteRenderer::flipX);
    t.Field("size", &SpriteRenderer::size);
    t.Field("isTiled", &SpriteRenderer::isTiled);
}

// In units of the world.
Rect SpriteRenderer::Bounds() const {
    if (!sprite) return {};
    // A size of zero stands for the sprite's own, and a negative `pivot.x` for its own pivot,
    // which is in pixels and becomes a part of the size here.
    Vec2 whole = size == Vec2{} ? sprite->size / kPixelsPerUnit : size;
    Vec2 part =
        pivot.x < 0 ? Vec2{sprite->pivot.x / sprite->size.x, sprite->pivot.y / sprite->size.y} : pivot;
    if (flipX) part.x = 1 - part.x;
    return {-part.x * whole.x, -part.y * whole.y, whole.x, whole.y};
}

void SpriteRenderer::Draw(Painter& painter, const Matrix& toScreen) {
    if (!sprite) return;
    if (pivot.x < 0 && !flipX && size == Vec2{}) {  // by far the most
        if (!SharedPages::PreparePicture(*sprite)) return;
        constexpr float kUnit = 1 / kPixelsPerUnit;
        const Rect& shown = sprite->shown;
        return painter.Part(sprite->page, sprite->uv,
                            {toScreen.x * kUnit, toScreen.y * kUnit, toScreen.origin},
                            {shown.x - sprite->pivot.x, shown.y - sprite->pivot.y, shown.w, shown.h}, color);
    }
    Rect place = Bounds();
    // The negative width mirrors the picture: x -1 and width 4 become x 3 and width -4.
    if (flipX) place = {place.Right(), place.y, -place.w, place.h};
    if (size == Vec2{}) return painter.Picture(*sprite, toScreen, place, color);
    // Borders and tiles are measured in pixels.
    Matrix scaled{toScreen.x / kPixelsPerUnit, toScreen.y / kPixelsPerUnit, toScreen.origin};
    // Here the axis is mirrored instead, and the width is positive again: x 3 and width -4 become
    // x -3 and width 4.
    if (flipX) scaled.x = -scaled.x, place = {-place.x, place.y, -place.w, place.h};
    place = {place.x * kPixelsPerUnit, place.y * kPixelsPerUnit, place.w * kPixelsPerUnit,
             place.h * kPixelsPerUnit};
    if (isTiled)
        painter.Tiled(*sprite, scaled, place, color);
    else
        painter.Sliced(*sprite, scaled, place, color);
}

// ---- camera ----

void Camera::Describe(Type<Camera>& t) {
    t.Base<Component>();
    t.Field("depth", &Camera::depth);
    t.Field("height", &Camera::height);
    t.Field("clears", &Camera::clears);
    t.Field("background", &Camera::background);
    t.Field("seesWorld", &Camera::seesWorld);
}

Matrix Camera::ToScreen() const {
    Vec2 screen = Screen::Size();
    // `height` units of the world fill the screen: 1080 pixels and a height of 10 make 108 pixels
    // per unit. The y axis turns over, as the screen counts downwards.
    float scale = screen.y / height;
    Matrix fromCamera{{scale, 0}, {0, -scale}, screen / 2};
    return fromCamera * Object().Transform().Inverse();
}

Camera* Camera::Main() {
    Camera* found = nullptr;
    // Parents come before their children, and the first match ends the search. An inactive object
    // hides all that is below it.
    auto visit = [&](auto& self, SceneObject& object) -> void {
        if (found || !object.IsActive()) return;
        if (object.tag == "MainCamera")
            if (auto* camera = object.Get<Camera>(); camera && camera->IsActive()) found = camera;
        for (int i = 0; i < object.ChildCount(); ++i) self(self, object.Child(i));
    };
    visit(visit, World::Instance().Root());
    return found;
}
