// Pictures on the screen: sprites from the picture pages, cameras, and the painter that turns everything
// visible into a few draw calls.
#pragma once
#include <array>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/enum_names.h"
#include "engine/scene/object.h"

struct SDL_Renderer;

// One picture on a page. Sizes are in reference pixels (a picture file may be drawn larger).
struct Sprite {
    std::string name;  // "UI/button_green"
    int page = 0;
    Rect uv;              // parts of the page, y down
    Vec2 size;            // of the whole picture
    Vec2 pivot;           // the point that is placed, from its lower left corner
    Rect shown;           // the part with something on it, from the lower left corner of the whole
    float slice[4] = {};  // left, top, right, bottom borders that keep their size when stretched

    bool IsSliced() const { return slice[0] + slice[1] + slice[2] + slice[3] > 0; }
    // Where the shown part lies when the whole picture fills a place.
    Rect ShownIn(const Rect& place) const {
        Vec2 scale{place.w / size.x, place.h / size.y};
        return {place.x + shown.x * scale.x, place.y + shown.y * scale.y, shown.w * scale.x,
                shown.h * scale.y};
    }
    // By its path below content/pictures, without ending. A missing one is named in the log once and answered
    // by "SpentsIcons/item_unknown"; `Has` asks first. Works without a window.
    static const Sprite* Find(std::string_view name);
    static bool Has(std::string_view name);
    static std::vector<const Sprite*> Below(std::string_view folder);
    // Those that the build has put on a picture page.
    static const std::vector<const Sprite*>& On(int page);
    // Its grey or white copy, or that for a place of half its size, where the picture is marked to have one;
    // else itself.
    const Sprite* Grey() const { return grey ? grey : this; }
    const Sprite* White() const { return white ? white : this; }
    const Sprite* Small() const { return small ? small : this; }

  private:
    friend struct Atlas;
    const Sprite* grey = nullptr;
    const Sprite* white = nullptr;
    const Sprite* small = nullptr;
};
// Scene files name a sprite by its path.
template <>
struct Value<const Sprite*> final : ValueType {
    std::string Name() const override { return "picture"; }
    bool Parse(void* value, std::string_view text, const ReadContext& context) const override;
    std::string Print(const void* value) const override;
    void ToJson(const void* value, Json& json) const override { JsonTree::SetText(json, Print(value)); }
    bool FromJson(void* value, const Json& json) const override;
    void Copy(void* to, const void* from) const override;
};

// Pixels of the reference screen in one unit of the world.
constexpr float kPixelsPerUnit = 62.5f;

// From back to front.
ENUM(SortingLayer, map, unit, bullet, normal, Effect, UI, Tutorial)

// Collects triangles in drawing order. What lies on one page becomes one draw call, as long as nothing from
// another page has to come between. Screen positions are pixels of the window, y down; `toScreen` of whoever
// draws leads there.
class Painter {
  public:
    void Picture(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color);
    // Many small pictures that lie together, as the parts of a figure do: they look for one draw call.
    struct Piece {
        const Sprite* sprite;
        Matrix toScreen;
        Rect shown;  // where the sprite's painted part lies
        Color color;
    };
    void Pieces(const std::vector<Piece>& pieces);
    // Keeps the borders of a sliced sprite and stretches the rest; `part` of the place is drawn.
    void Sliced(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color,
                Rect part = {0, 0, 1, 1});
    void Tiled(const Sprite& sprite, const Matrix& toScreen, Rect place, const Color& color);
    // A part of any page.
    void Part(int page, const Rect& uv, const Matrix& toScreen, Rect place, const Color& color) {
        AddQuad(page, toScreen, place, uv, Pack(color));
    }
    // One colour without a picture.
    void Fill(const Matrix& toScreen, Rect place, const Color& color);
    struct Vertex {
        Vec2 position;
        Vec2 uv;
        Color color;
    };
    // Anything else: three corners a triangle, on one page (-1: none).
    void Triangles(int page, const Vertex* vertices, int count, const int* indices, int indexCount);
    // Only what lies inside is drawn, until the matching end; nested ones intersect.
    void BeginClip(Rect screen);
    void EndClip();
    // Whether anything inside could be seen; what lies outside need not be drawn at all.
    bool Shows(const Matrix& toScreen, Rect place) const;
    float alpha = 1;               // of all that is drawn next
    Color background{0, 0, 0, 1};  // behind everything

    void Clear();
    // The places in which it differs from what the other one draws: no place when both give the same picture,
    // and nothing at all when they differ in so much that all is better drawn anew.
    std::optional<std::vector<Rect>> LittleChanges(const Painter& other) const;
    // So that a frame knows before it is shown whether all of it is there.
    void AskForPages() const;
    // Hands everything to the renderer and answers with how many calls.
    int Submit(SDL_Renderer& renderer) const;

  private:
    struct Corner {
        Vec2 position;
        uint32_t color = 0;
        Vec2 uv;
        bool operator==(const Corner&) const = default;
    };
    // A list that is filled anew each frame and keeps its memory.
    template <class T>
    struct Buffer {
        std::vector<T> items;
        size_t count = 0;
        T* Add(int more) {
            const size_t first = count;
            count += static_cast<size_t>(more);
            if (count > items.size()) items.resize(count * 2);
            return items.data() + first;
        }
        bool operator==(const Buffer& o) const {
            return count == o.count && std::equal(items.data(), items.data() + count, o.items.data());
        }
    };
    // One draw call, and which cells of a coarse grid over the screen it touches.
    static constexpr int kRows = 16, kColumns = 32;
    struct Batch {
        int page = 0;
        Rect clip;
        Buffer<Corner> corners;
        Buffer<int> indices;
        std::array<uint32_t, kRows> cells{};
    };
    // Room for corners with these extreme points; `added` are the indices, counted from the first of them.
    Corner* Add(int page, Vec2 least, Vec2 most, int count, const int* added, int indexCount);
    void AddQuad(int page, const Matrix& toScreen, Rect place, Rect uv, uint32_t color);
    bool Sees(Vec2 least, Vec2 most) const {
        return least.x < seen.Right() && most.x > seen.x && least.y < seen.Top() && most.y > seen.y;
    }
    uint32_t Pack(const Color& color) const;
    int PlainPage(Vec2& spot) const;

    std::vector<Batch> batches;  // kept with their memory; `used` of them belong to this frame
    size_t used = 0;
    std::vector<Rect> clips;
    Rect seen;  // the screen, or what the present clip leaves of it
    Vec2 cellsPerPixel;
};
// Draws everything that the cameras and canvases show.
void DrawScene(Painter& painter);

// What an animation does to a picture, while its object stays as the game has placed it.
struct DrawnPose {
    Vec2 offset;
    float turn = 0;
    Vec2 scale{1, 1};
    float alpha = 1;
    bool operator==(const DrawnPose&) const = default;
};

// Whatever is drawn in the world: register it with REGISTER_COMPONENT and override Draw.
class Visual : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Visual;
    SortingLayer layer = SortingLayer::normal;
    int order = 0;  // within the layer; then WorldDepth(), then the tree
    Color color;
    DrawnPose pose;
    static void Describe(Type<Visual>& t);

    // From where it is drawn to the world.
    Matrix ToWorld() const {
        if (pose == DrawnPose{}) return Object().Transform();
        return Object().Transform() * Matrix::Make(pose.offset, pose.turn, pose.scale);
    }

    // `toScreen` leads from the object's own place to the window. The painter leaves out what nobody sees;
    // ask `Shows` first where the drawing itself takes time.
    virtual void Draw(Painter& painter, const Matrix& toScreen) = 0;
};

class SpriteRenderer : public Visual {
  public:
    const Sprite* sprite = nullptr;
    Vec2 pivot{-1, -1};  // as part of the picture; -1: the picture's own
    bool flipX = false;
    Vec2 size;  // sliced or tiled to this size when set, in units of the world
    bool isTiled = false;
    static void Describe(Type<SpriteRenderer>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
    Rect Bounds() const;  // around the object's own place
};

// Sees a part of the world. Several are drawn one over the other, by `depth`.
class Camera : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Camera;
    float depth = 0;
    float height = 11.52f;  // units of the world from the lower to the upper edge (720 pixels of 62.5)
    bool clears = true;     // paints `background` first; else it draws over what the cameras before it drew
    Color background{0, 0, 0, 1};
    bool seesWorld = true;  // else only the canvases that belong to it
    static void Describe(Type<Camera>& t);

    Matrix ToScreen() const;
    Vec2 WorldToScreen(Vec2 world) const { return ToScreen().Apply(world); }
    Vec2 ScreenToWorld(Vec2 screen) const { return ToScreen().Inverse().Apply(screen); }
    // The active camera whose object is tagged "MainCamera".
    static Camera* Main();
};

// The window, or the hidden one of a play that takes pictures; none at all otherwise.
class Screen {
  public:
    static Vec2 Size();      // in pixels of the device; known also without a window
    static Rect SafeArea();  // what no camera hole or rounded corner covers, y down
    static void SetSize(Vec2 size);
    // What the device covers at its left, top, right and bottom edges.
    static void SetMargins(float left, float top, float right, float bottom);
    // False when no window could be opened; the reason is in the log.
    static bool Open(Vec2 size, bool isHidden);
    // What the desk shows of the open window.
    static void SetName(const std::string& name, const Sprite& icon);
    static void Close();
    static bool IsOpen();
    static void Draw();  // the frame's turn
    // Below 1 the picture is drawn on fewer pixels and stretched, for slow devices.
    static void SetSharpness(float part);
    // Writes what is on the screen; opens a hidden window when there is none.
    static bool SavePicture(const std::string& path);
    static int DrawCalls();  // of the last frame
    static bool IsStill();   // the last frame showed nothing new
};
