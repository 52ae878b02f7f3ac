// The interface: rectangles with pictures, texts and controls. A Canvas lies over the world and is 1280 x 720
// reference pixels large or larger, never smaller, on every screen.
#pragma once
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/draw/draw.h"
#include "engine/draw/text.h"
#include "engine/scene/object.h"

union SDL_Event;

// The root of a part of the interface. Everything visible below it is drawn in the order of the tree.
class Canvas : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Canvas;
    SortingLayer layer = SortingLayer::UI;
    int order = 0;
    Ref<Camera> camera;         // drawn together with it; none: over everything
    bool isInSafeArea = false;  // its rectangle leaves out what a camera hole or a rounded corner covers
    static void Describe(Type<Canvas>& t);

    static Vec2 ReferenceSize();   // of the whole screen: 1280 x 960 on 4:3, 1680 x 720 on 21:9
    static float PixelsPerUnit();  // device pixels of one reference pixel
    Matrix ToScreen() const;       // from the canvas's own place to the window
    Vec2 FromScreen(Vec2 pixels) const { return ToScreen().Inverse().Apply(pixels); }
    // From an element of this canvas to the window.
    Matrix ToScreen(const SceneObject& element) const;
    // The active canvases in the order in which they are drawn: a press goes to the last one first.
    static const std::vector<Canvas*>& FromBackToFront();

    // Takes the size of the screen. One that stands on another canvas keeps the rectangle it has there, but
    // is drawn by its own layer and order.
    void Fit();
    void OnEnable() override { Fit(); }
    void Frame() override { Fit(); }
    Matrix FromWorld() const;  // where objects of this canvas stand in the tree, to the window
};

// Whatever is drawn or touched on a canvas, over its object's rectangle.
class Graphic : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Graphic;
    Color color;
    bool catchesTouches = true;
    static void Describe(Type<Graphic>& t);
    virtual void Draw(Painter& painter, const Matrix& toScreen) = 0;
};

ENUM(ImageMode, Simple, Sliced, Tiled, FilledHorizontal, FilledVertical, FilledRadial)
class Image : public Graphic {
  public:
    const Sprite* sprite = nullptr;      // none: a plain rectangle of its colour
    ImageMode mode = ImageMode::Simple;  // a sliced sprite is drawn sliced in any case
    float fill = 1;
    bool fillsFromEnd = false;  // from the right, or the top, or against the clock
    bool keepsAspect = false;
    bool isGrey = false;
    static void Describe(Type<Image>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
    void SetNativeSize();

  private:
    void DrawRadial(Painter& painter, const Matrix& toScreen, Rect place, const Sprite* shown) const;
};

ENUM(TextAlign, TopLeft, Top, TopRight, Left, Center, Right, BottomLeft, Bottom, BottomRight)
// 0, 0.5 or 1 from the left, and from the top.
Vec2 PartOf(TextAlign align);
// Text in the font of the language, with tags: <color=#RRGGBB>, <size=30>, <b>, <sprite=Icons/coin>.
class Label : public Graphic {
  public:
    std::string text;  // a key of the text store, or the text itself
    float size = 26;
    bool isBold = true;  // ExtraBold
    float outline = 0;   // part of the size; titles and buttons have 0.1
    Color outlineColor{0, 0, 0, 1};
    TextAlign align = TextAlign::Center;
    bool wraps = false;     // breaks lines at the rectangle's width
    float shrinkTo = 0.8f;  // of the size, when the text does not fit; then it ends in "..."
    float lineHeight = 1.3f;
    float shown = 1;  // part of the letters that shows: a text that is being typed
    // For what a player has written: it is no key, and what looks like a tag is letters.
    bool isVerbatim = false;
    bool isGrey = false;     // the letters of what cannot be used, whatever colours they have
    bool hasCursor = false;  // behind the last letter: somebody is writing
    static void Describe(Type<Label>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
    void SetText(std::string value) { text = std::move(value); }
    const std::string& Text() const { return text; }
    Vec2 PreferredSize() const;  // also without a window
    // Its letters as they are drawn, and the place that they take within the object.
    const TextLayout& Letters() const;
    Rect LettersPlace() const;
    // Turns a key into the text of the current language; set by the game, which then calls
    // `Fonts::SetLanguage` each time the language changes.
    static inline std::function<std::string(std::string_view)> translate;

  private:
    // A layout, and what it was made from.
    struct Arranged {
        std::string text;
        TextStyle style;
        float height = 0;
        float shrinkTo = 0;
        int version = -1;
        TextLayout layout;
    };
    const TextLayout& Arrange(Arranged& arranged, Vec2 room, float shrinkTo) const;
    void DrawLetters(Painter& painter, const Matrix& toText, float outlineWidth) const;
    mutable Arranged drawn, preferred;
    float pixels = 0;     // of one unit when the letters were last drawn sharp
    float lastScale = 0;  // of the frame before
};

// A press goes to the topmost element that catches touches, and to the control it belongs to. A control
// catches them over its own rectangle and its pictures; one smaller than 72 x 72 also around them, where no
// other control is in the way. Places are pixels of the window, as in Touch.
class Selectable : public Component {
  public:
    bool isInteractable = true;
    // It spends: where it comes under the finger that has asked for it, only a touch after a pause is meant.
    bool isCostly = false;
    static void Describe(Type<Selectable>& t);
    virtual void OnPress(Vec2) {}
    virtual void OnRelease(Vec2) {}
    virtual void OnClick() {}  // released over the control that was pressed, without a drag in between
    virtual void OnDrag(Vec2, Vec2 /*moved*/) {}
    virtual void OnCancel() {}  // a drag or a closing screen took the press away
    // Whether a drag in this direction is for this control. Else it goes to the next one above that takes it,
    // as from a button to the list around it.
    virtual bool TakesDrag(Vec2 /*direction*/) const { return false; }
    bool IsPressed() const { return isPressed; }
    // A place of the window in this control's own rectangle.
    Vec2 FromScreen(Vec2 screen) const;

  private:
    friend class TouchState;
    bool isPressed = false;
};

class Button : public Selectable {
  public:
    Event<> click;
    Ref<SceneObject> face;  // moves 6 down while pressed
    static void Describe(Type<Button>& t);
    void OnClick() override;
    void OnPress(Vec2) override;
    void OnRelease(Vec2) override;
    void OnCancel() override;
};

class ToggleGroup;
class Toggle : public Selectable {
  public:
    bool isOn = false;
    Ref<SceneObject> on;   // shown while on
    Ref<SceneObject> off;  // shown while off
    Ref<ToggleGroup> group;
    Event<bool> changed;
    static void Describe(Type<Toggle>& t);
    void SetOn(bool value, bool tells = true);
    void OnWake() override;
    void OnClick() override;

  private:
    void Show();
};

// Of its toggles one at most is on.
class ToggleGroup : public Component {
  public:
    bool allowsNone = false;
    static void Describe(Type<ToggleGroup>& t);
    Toggle* Chosen() const;  // none when all are off

  private:
    friend class Toggle;
    std::vector<Ref<Toggle>> toggles;
};

class Slider : public Selectable {
  public:
    float value = 0;
    float least = 0;
    float most = 1;
    bool isWhole = false;
    Ref<SceneObject> handle;
    Ref<Image> filled;
    Event<float> changed;
    static void Describe(Type<Slider>& t);
    void SetValue(float value);
    void OnWake() override;
    void OnPress(Vec2) override;
    void OnDrag(Vec2, Vec2) override;
    bool TakesDrag(Vec2) const override { return true; }

  private:
    void Show();
};

class InputField : public Selectable {
  public:
    std::string text;
    int limit = 0;  // characters; 0: none
    Ref<Label> label;
    Ref<Label> placeholder;
    Event<const std::string&> changed;
    Event<const std::string&> entered;
    static void Describe(Type<InputField>& t);
    void SetText(std::string value);
    void OnWake() override;
    void OnClick() override;
    void OnDisable() override;

    // The one that is being written in; typed text and keys go there.
    static InputField* Focused();
    void Write(std::string_view typed);
    void Erase();
    void EndWriting();  // tells `entered`

  private:
    void Show();
};

// Fades and blocks everything below it.
class CanvasGroup : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Group;
    float alpha = 1;
    bool isInteractable = true;
    bool catchesTouches = true;
    static void Describe(Type<CanvasGroup>& t);
};

// Shows only what lies inside its rectangle.
class Clip : public Component {
  public:
    static constexpr Drawn kDrawn = Drawn::Clip;
    static void Describe(Type<Clip>& t);
};

// A window onto larger content, moved by a finger, with inertia and soft ends. The window is the rectangle of
// the content's parent.
class ScrollView : public Selectable {
  public:
    Ref<SceneObject> content;
    bool isHorizontal = false;
    bool isVertical = true;
    float deceleration = 0.135f;  // part of the speed that is left after a second
    bool isBounded = true;        // the ends draw back; else someone else places the content
    // Above 0, for a map that is dragged sideways: the wheel zooms it, from its whole height down to this
    // much.
    float closestHeight = 0;
    Event<Vec2> changed;   // the normalised position
    Event<Vec2> released;  // after a drag: its way on the canvas
    static void Describe(Type<ScrollView>& t);
    Vec2 NormalizedPosition() const;  // 0 at the left and lower end, 1 at the right and upper end
    void SetNormalizedPosition(Vec2 value);
    // How far the window has moved right and down from the content's upper left corner.
    Vec2 Offset() const;
    void SetOffset(Vec2 value);  // stays within the ends
    Vec2 WindowSize() const;
    void StopMoving();
    // A mouse's wheel, away from the player above 0. False when there is nothing to scroll.
    bool OnWheel(Vec2 screen, float notches);
    // What lies `x` from the window's left edge stays there, as far as the ends allow.
    void SetZoom(float scale, float x);
    void OnPress(Vec2) override;
    void OnDrag(Vec2, Vec2) override;
    void OnRelease(Vec2) override;
    void OnCancel() override;
    bool TakesDrag(Vec2 direction) const override;
    void Frame() override;

  private:
    struct Span;
    Span SpanOf(int axis) const;
    void MoveContent(Vec2 by);
    Vec2 speed;
    Vec2 dragged;  // since the last frame
    Vec2 way;      // of the finger since its press
    Vec2 told;
    bool isHeld = false;
};

// Places its active children in rows; a column is a grid with one column, a row one with more columns than
// children.
class Grid : public Component {
  public:
    Vec2 cell;  // the size its children get; 0: each child's own
    Vec2 spacing;
    Rect padding;     // left, bottom, right, top
    int columns = 0;  // 0: as many as fit
    TextAlign align = TextAlign::TopLeft;
    bool fitsContent = false;  // becomes as large as its children need; the side that `align` names stays
    static void Describe(Type<Grid>& t);
    void Arrange();  // at once; otherwise before the next drawing, when something has changed
    void OnEnable() override;
    void OnDisable() override;

  private:
    void ArrangeChanged();
    uint64_t Signature() const;
    uint64_t arranged = 0;
};

// A list of any length that keeps only the visible cells.
class RecycledList : public Component {
  public:
    Ref<ScrollView> scroll;
    Ref<SceneObject> cell;  // a template, or an inactive child that is copied
    float spacing = 8;
    int columns = 1;
    std::function<int()> count;
    std::function<void(int index, SceneObject& cell)> fill;
    std::function<float(int index)> cellSize;  // along the list; none: the cell's own
    static void Describe(Type<RecycledList>& t);
    void Reload(bool keepsPlace = false);
    void JumpTo(int index);
    // The same in so many real seconds; `done` is called when it has arrived.
    void JumpTo(int index, float seconds, Action done);
    int FirstVisibleIndex() const;  // -1 for an empty list
    SceneObject* VisibleCell(int index) const;
    void Frame() override;

  private:
    struct Cell {
        int index;
        Ref<SceneObject> object;
    };
    void ShowCells();
    void Place(int index, SceneObject& object);
    std::vector<float> starts;  // of each line, then the end of the last
    std::vector<Cell> cells;
    std::vector<Ref<SceneObject>> spare;
    int total = 0;
};

// Where touches and keys arrive, from the device or from a play.
struct Touch {
    int finger = 0;
    Vec2 position;  // window pixels, y down
    Vec2 moved;     // in this frame
    bool isDown = false;
    bool wentDown = false;
    bool wentUp = false;
    bool isOverInterface = false;  // it began on the interface
};
class Touches {
  public:
    static const std::vector<Touch>& All();  // in this frame
    static bool BackPressed();               // the back key or Escape went down in this frame
    // From now on only this hears the back key, as long as its owner lives; an empty one gives it back.
    static void GiveBackKeyTo(Action action);
    static bool KeyPressed(int key);
    // How far a mouse's wheel turned over the battlefield in this frame; over a list it scrolls that instead.
    struct WheelTurn {
        Vec2 position;
        float notches = 0;
    };
    static WheelTurn Wheel();
    // The hit test: what the topmost element under the point belongs to.
    static Selectable* SelectableAt(Vec2 screen);
    static bool IsOverInterface(Vec2 screen);
    // The topmost element itself; none over the battlefield.
    static const SceneObject* ObjectAt(Vec2 screen);

    // From the device or a play; they count from the next frame on.
    static void HandleEvent(const SDL_Event& event);
    static void Move(int finger, Vec2 screen, bool isDown);
    static void TurnWheel(Vec2 screen, float notches);
    static void PressBack();
    static void PressKey(int key);
    static void Type(std::string_view text);
    // Cancels every press and forgets what has not been handled yet, when the app comes back from the
    // background.
    static void Reset();
};
