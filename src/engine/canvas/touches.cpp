#include <SDL.h>

#include <deque>
#include <map>
#include <unordered_map>

#include "engine/canvas/canvas.h"
#include "engine/canvas/held_controls.h"
#include "engine/canvas/touch_delay.h"
#include "engine/canvas/touch_targets.h"
#include "engine/draw/wait_sign.h"
#include "engine/scene/world.h"

namespace {

constexpr float kTarget = 78;        // what a finger hits, however small the picture; 40 on a small phone
constexpr float kSamePlace = 72;     // so near, a finger has come back to what it touched
constexpr float kDragDistance = 16;  // before it, a finger only trembles
constexpr float kLostDistance = 72;  // farther away, a finger no longer means what it pressed
constexpr double kHurry = 0.39;      // seconds after a touch in which nobody has seen what it changed
constexpr double kHurryAfterPaying = 1.2;  // the same where he has paid, and put away what he got
constexpr double kFieldHurry = 0.45;       // on the field, where nothing asks whether an order was meant
constexpr double kTooNew = 0.3;            // seconds in which a known thing that has come is not meant at all
constexpr double kDoubt = 0.1;             // between the last touches by habit and the first after a look
constexpr float kClear = 12;  // by so much nearer to its middle, the one of two controls is meant
constexpr double kRestingHandSeconds =
    2;                                 // a hand that has lain on a button for so long only holds the phone
constexpr int64_t kMouse = INT64_MIN;  // its place among the fingers of the device

// The ground on which controls lie: small ones reach out over it.
bool IsList(const Selectable* control) { return dynamic_cast<const ScrollView*>(control); }

// What can be touched: a picture or a control, as it lies on the screen.
struct Element {
    Ref<Selectable> control;  // that it belongs to; none: it only stands in the way
    const SceneObject* object;
    Matrix toScreen;
    Rect place;       // in the object
    Rect shown;       // outside it, a clip hides everything
    bool reachesOut;  // a control itself, and no list
};

bool IsInside(const Element& element, Vec2 screen) {
    const Matrix& m = element.toScreen;
    if (m.x.x * m.y.y == m.x.y * m.y.x || !element.shown.Contains(screen)) return false;
    return element.place.Contains(m.Inverse().Apply(screen));
}

// All of them as they lie in this moment, from back to front. One can still ask where the controls were when
// they have gone.
class Elements {
  public:
    explicit Elements(std::vector<const SceneObject*> without = {}) : without(std::move(without)) {
        for (Canvas* canvas : Canvas::FromBackToFront()) {
            Selectable* control = nullptr;
            bool isOpen = true;
            for (const SceneObject* o = canvas->Object().Parent(); o; o = o->Parent()) {
                const Parts parts(*o);
                if (!control) control = parts.control;
                isOpen &= parts.isOpen && !IsLeftOut(*o);
            }
            if (!isOpen) continue;
            fromWorld = canvas->FromWorld();
            Collect(canvas->Object(), canvas, control, {-1e6f, -1e6f, 2e6f, 2e6f});
        }
    }

    const Element* At(Vec2 screen) const {
        for (size_t i = list.size(); i-- > 0;)
            if (IsInside(list[i], screen)) return &list[i];
        return nullptr;
    }

    // The control whose picture is smaller than a finger and ends nearest to the point.
    Selectable* NearestSmallControl(Vec2 screen) const {
        float pixels = Canvas::PixelsPerUnit();
        float nearest = 1e9f;
        Selectable* found = nullptr;
        for (const Element& element : list) {
            if (!element.reachesOut || !element.shown.Contains(screen)) continue;
            Rect box = element.toScreen.BoundsOf(element.place);
            if (box.w <= 0 || box.h <= 0) continue;
            Vec2 center = box.Center();
            Vec2 reach{std::max(box.w, kTarget * pixels) / 2, std::max(box.h, kTarget * pixels) / 2};
            if (std::abs(screen.x - center.x) > reach.x || std::abs(screen.y - center.y) > reach.y) continue;
            // One that is covered where it is nearest cannot be meant.
            Vec2 edge{std::clamp(screen.x, box.x + box.w * 0.05f, box.Right() - box.w * 0.05f),
                      std::clamp(screen.y, box.y + box.h * 0.05f, box.Top() - box.h * 0.05f)};
            const Element* there = At(edge);
            if (!there || there->control != element.control) continue;
            float distance = Distance(edge, screen);
            if (distance < nearest) nearest = distance, found = element.control.Get();
        }
        return found;
    }

    // What a finger at this point means.
    Selectable* ControlAt(Vec2 screen) const {
        const Element* top = At(screen);
        if (top && top->control && !IsList(top->control.Get())) return top->control.Get();
        Selectable* near = NearestSmallControl(screen);
        return near ? near : top ? top->control.Get() : nullptr;
    }

  private:
    // What matters of an object's components. Every touch asks all objects of the interface, so what a class
    // is good for is looked up once.
    struct Parts {
        explicit Parts(const SceneObject& object) {
            for (const auto& component : object.Components()) {
                if (!component->IsEnabled()) continue;
                const Drawn drawn = component->GetType().drawn;
                if (drawn == Drawn::Graphic)
                    isSolid |= static_cast<const Graphic&>(*component).catchesTouches;
                else if (drawn == Drawn::Group)
                    isOpen &= static_cast<const CanvasGroup&>(*component).catchesTouches;
                else if (drawn == Drawn::Clip)
                    isClip = true;
                else if (drawn == Drawn::Canvas)
                    isCanvas = true;
                else if (!control && IsControl(*component))
                    control = static_cast<Selectable*>(component.get());
            }
        }
        Selectable* control = nullptr;
        bool isSolid = false, isOpen = true, isClip = false, isCanvas = false;
    };

    static bool IsControl(const Component& component) {
        static std::unordered_map<const ComponentType*, bool> known;
        const auto [entry, isNew] = known.try_emplace(&component.GetType());
        if (isNew) entry->second = dynamic_cast<const Selectable*>(&component);
        return entry->second;
    }

    void Collect(const SceneObject& object, const Canvas* canvas, Selectable* control, Rect shown) {
        if (!object.IsActive() || IsLeftOut(object)) return;
        const Parts parts(object);
        if (!parts.isOpen || (parts.isCanvas && &object != &canvas->Object())) return;
        const Matrix toScreen = fromWorld * object.Transform();
        if (parts.isClip) shown = shown.Intersect(toScreen.BoundsOf(object.LocalRect()));
        if (parts.control) control = parts.control;
        if (object.HasRect() && (parts.control || parts.isSolid))
            list.push_back({control, &object, toScreen, object.LocalRect(), shown,
                            parts.control && !IsList(parts.control)});
        for (int i = 0; i < object.ChildCount(); ++i) Collect(object.Child(i), canvas, control, shown);
    }

    bool IsLeftOut(const SceneObject& object) const {
        return std::ranges::find(without, &object) != without.end();
    }

    std::vector<const SceneObject*> without;
    Matrix fromWorld;  // of the canvas whose elements are being collected
    std::vector<Element> list;
};

bool CanBeUsed(const Selectable& control) {
    if (!control.isInteractable || !control.IsActive()) return false;
    for (const SceneObject* o = &control.Object(); o; o = o->Parent())
        if (const auto* group = o->Get<CanvasGroup>(); group && group->IsEnabled() && !group->isInteractable)
            return false;
    return true;
}

Selectable* Above(const Selectable& control) {
    const SceneObject* parent = control.Object().Parent();
    return parent ? parent->GetInParents<Selectable>() : nullptr;
}

// What a finger can still move that must not press this control.
Selectable* ScrollViewAround(Selectable* control) {
    while (control && !(IsList(control) && CanBeUsed(*control))) control = Above(*control);
    return control;
}

}  // namespace

// Everything that arrived and has not been handled, and what the fingers hold now.
class TouchState : public Referable {
  public:
    struct Arrival {
        enum Kind { Finger, Back, Key, Text, Wheel } kind;
        int number = 0;  // the finger or the key
        Vec2 position;
        bool isDown = false;
        std::string text;
        float notches = 0;
    };
    struct Press {
        int finger;
        Ref<Selectable> control;
        Vec2 start;
        double began;
        Vec2 away{};  // from the finger to what it means
        bool isDragged = false;
    };
    // A finger touches one place again and again: the last touch that was answered, and what lay around it.
    struct Row {
        Vec2 place;
        double last;  // when the finger was last seen there
        Elements elements{};
        Ref<Selectable> control{};
        Ref<Selectable> till{};  // where it has paid, before windows came over that
        bool isOnField = false;
        bool hasSwitched = false;  // the same again would take it back
        bool hasPaid = false;
    };
    struct Delay {
        Ref<SceneObject> object;
        double end;
        bool hasJustCome;
    };
    // What a hand expects so far away from where it has come.
    struct MovedControl {
        Ref<SceneObject> object{};
        Vec2 away{};
        double begin = 0, end = 0;
    };

    TouchState() { World::Instance().On(Turn::Input).Add({this, &TouchState::Run}); }
    static TouchState& Get() { return World::Instance().Service<TouchState>(); }

    void Run();
    void Down(int finger, Vec2 position);
    bool IsHurriedTouch(const Row& row, const Row& touch);
    static Ref<Selectable> PayButtonBelow(const Row& row, const Row& touch);
    std::vector<const SceneObject*> ObjectsJustShown() const;
    bool IsDelayed(const Selectable& control) const;
    bool IsExempt(const Selectable* control) const;
    void BeginDelay(SceneObject& object, double seconds, bool hasJustCome);
    enum class Claim { None, IsUnclear, Wins };
    Claim ClaimOfMoved(Vec2 position, const Row& touch) const;
    void Drag(int finger, Vec2 position, Vec2 moved);
    void Up(int finger, Vec2 position);
    void Click(Selectable& control, int finger);
    void ClickHeld(double after, double before, bool (*isMeant)(const Selectable&));
    void HandleFinger(const Arrival& arrival);
    void HandleKey(int key);
    void HandleWheel(Vec2 position, float notches);
    // The first of its fingers leads a control.
    bool IsLeadingFinger(const Press& press) const;
    bool IsHeld(const Selectable* control) const;
    static bool IsForgotten(const Press& press);
    void PassPressTo(Selectable* control, Press& press, Vec2 position);
    Press* Find(int finger);
    Touch* FindTouch(int finger);
    int FingerOf(int64_t device, bool isDown);
    static void Cancel(Selectable* control);

    std::vector<Touch> touches;
    std::vector<int> keys;
    bool isBackPressed = false;
    Action backKey;
    Touches::WheelTurn wheel;
    std::deque<Arrival> arrivals;
    std::vector<Press> presses;
    std::map<int, Row> rows;  // of each finger
    std::vector<Delay> delays;
    std::vector<Ref<SceneObject>> exempt;
    MovedControl known;
    Ref<Selectable> clicked;  // whose click is being answered
    int clicker = 0;          // the finger
    double clickedAt = 0, backAt = -1;
    Vec2 clickedPlace;
    Ref<Selectable> used;  // the last one that has used something up
    double usedAt = 0;
    std::vector<int64_t> fingers;  // of the device, by our number; 0 is free
    Ref<InputField> focused;
};

void TouchState::Run() {
    keys.clear();
    isBackPressed = false;
    wheel = {};
    std::erase_if(touches, [](const Touch& touch) { return !touch.isDown; });
    for (Touch& touch : touches) touch.moved = {}, touch.wentDown = false;

    // Whoever closed or was locked meanwhile lets go.
    for (size_t i = presses.size(); i-- > 0;) {
        Press& press = presses[i];
        if (press.control && !CanBeUsed(*press.control)) PassPressTo(nullptr, press, press.start);
    }

    while (!arrivals.empty()) {
        const Arrival& next = arrivals.front();
        // A finger that went up and down again since the last frame counts as two touches in two frames.
        if (next.kind == Arrival::Finger && next.isDown)
            if (const Touch* touch = FindTouch(next.number); touch && touch->wentUp) break;
        Arrival arrival = std::move(arrivals.front());
        arrivals.pop_front();
        if (arrival.kind == Arrival::Back) clickedAt = backAt = World::Instance().RealTime();
        try {
            if (arrival.kind == Arrival::Finger)
                HandleFinger(arrival);
            else if (arrival.kind == Arrival::Key)
                HandleKey(arrival.number);
            else if (arrival.kind == Arrival::Wheel)
                HandleWheel(arrival.position, arrival.notches);
            else if (arrival.kind == Arrival::Text && focused)
                focused->Write(arrival.text);
            else if (arrival.kind == Arrival::Back && focused)
                focused->EndWriting();
            else if (arrival.kind == Arrival::Back && backKey.IsAlive())
                std::invoke(Action(backKey));
            else if (arrival.kind == Arrival::Back)
                isBackPressed = true;
        } catch (const std::exception& e) {
            Log::Exception(e);
        }
        clicked = nullptr;
    }
    // Only now: a finger that has gone up while the game stood still has not stayed.
    for (size_t i = presses.size(); i-- > 0;)
        if (IsForgotten(presses[i]))
            PassPressTo(ScrollViewAround(presses[i].control.Get()), presses[i], presses[i].start);
}

void TouchState::HandleFinger(const Arrival& arrival) {
    Touch* touch = FindTouch(arrival.number);
    Vec2 moved = touch ? arrival.position - touch->position : Vec2{};
    if (arrival.isDown && !touch) {
        touches.push_back(
            {.finger = arrival.number, .position = arrival.position, .isDown = true, .wentDown = true});
        Down(arrival.number, arrival.position);
    } else if (touch && touch->isDown) {
        touch->position = arrival.position;
        touch->moved += moved;
        touch->isDown = arrival.isDown;
        touch->wentUp = !arrival.isDown;
        if (moved != Vec2{}) Drag(arrival.number, arrival.position, moved);
        if (!arrival.isDown) Up(arrival.number, arrival.position);
    }
}

void TouchState::HandleKey(int key) {
    keys.push_back(key);
    if (!focused) return;
    if (key == SDLK_BACKSPACE) focused->Erase();
    if (key == SDLK_RETURN || key == SDLK_KP_ENTER) focused->EndWriting();
}

void TouchState::HandleWheel(Vec2 position, float notches) {
    for (Selectable* s = Touches::SelectableAt(position); s; s = Above(*s))
        if (auto* list = dynamic_cast<ScrollView*>(s);
            list && CanBeUsed(*list) && list->OnWheel(position, notches))
            return;
    if (!Touches::IsOverInterface(position)) wheel = {position, wheel.notches + notches};
}

void TouchState::Down(int finger, Vec2 position) {
    if (WaitSign::takesTouches) {
        FindTouch(finger)->isOverInterface = true;
        return;
    }
    const double now = World::Instance().RealTime();
    // A finger that is on its way while something comes means what was there before.
    Row touch{.place = position, .last = now, .elements = Elements(ObjectsJustShown())};
    Selectable* control = touch.elements.ControlAt(position);
    touch.control = control;
    touch.isOnField = !control && !touch.elements.At(position);
    Vec2 away;
    const Claim claim = ClaimOfMoved(position, touch);
    if (claim == Claim::Wins) {
        away = known.away;
        touch.control = control = Touches::SelectableAt(position + away);
        touch.isOnField = false;
        known.end = now + kHurry;  // he goes on without a look
    }
    const auto row = rows.find(finger);
    const bool isInAHurry = row != rows.end() && !IsExempt(control) && IsHurriedTouch(row->second, touch);
    FindTouch(finger)->isOverInterface = isInAHurry || !touch.isOnField;
    if (isInAHurry) {
        row->second.last = now;
    } else {
        if (row != rows.end()) touch.till = PayButtonBelow(row->second, touch);
        rows.insert_or_assign(finger, std::move(touch));
    }

    if (focused && control != focused.Get()) focused->EndWriting();
    // A touch stops the lists around what it presses.
    for (Selectable* s = control; s; s = Above(*s))
        if (auto* list = dynamic_cast<ScrollView*>(s)) list->StopMoving();
    if (control && (isInAHurry || claim == Claim::IsUnclear || IsDelayed(*control) || !CanBeUsed(*control)))
        control = ScrollViewAround(control);
    presses.push_back({finger, nullptr, position, now, away});
    PassPressTo(control, presses.back(), position);
}

// Who touches the same place again before he can have seen what has changed there means the same as before:
// the button that has come under his finger gets nothing of it, nor does the field that the pressed button
// has left. So it stays until the finger has paused, however often it touches. The touches that have bought
// something and put its window away would buy the next one, and the second one on a button that asks says yes
// to its price: there the pause is longer.
bool TouchState::IsHurriedTouch(const Row& row, const Row& touch) {
    const bool isDear = touch.control && (touch.control == row.till || touch.control->isCostly);
    // What a touch on the field has opened asks no question, and he knows it.
    const bool isKnown =
        row.isOnField && touch.control && known.object && touch.control->Object().IsInside(*known.object);
    const double pause = isKnown         ? TouchDelay::kUnseen + kDoubt
                         : isDear        ? kHurryAfterPaying
                         : touch.control ? kHurry
                                         : kFieldHurry;
    if (touch.last - row.last > pause) return false;
    const float distance = Distance(touch.place, row.place) / Canvas::PixelsPerUnit();
    // Who knows the game builds a tower in half a second: the ring opens around his first touch.
    if (distance > (row.isOnField ? kSamePlace / 2 : kSamePlace)) return false;
    if (touch.control && touch.control == row.control) return row.hasSwitched;
    if (touch.isOnField && row.isOnField) return false;
    // What lies beside it and was there to be seen is meant, unless the finger only trembles. A second touch
    // that misses a button by a little must not fall on the field.
    const bool isTremble = row.control && distance <= (touch.control ? kDragDistance : kSamePlace / 2);
    const Elements& seen = row.elements;
    return isTremble || seen.ControlAt(touch.place) != touch.control.Get() ||
           (!touch.control && seen.At(touch.place));
}

Ref<Selectable> TouchState::PayButtonBelow(const Row& row, const Row& touch) {
    const Ref<Selectable> till = row.hasPaid ? row.control : row.till;
    const bool isSamePlace = Distance(touch.place, row.place) / Canvas::PixelsPerUnit() <= kSamePlace;
    return isSamePlace && till != touch.control ? till : Ref<Selectable>();
}

void TouchState::Drag(int finger, Vec2 position, Vec2 moved) {
    Press* press = Find(finger);
    if (!press || !press->control) return;
    Vec2 way = position - press->start;
    float distance = way.Length() / Canvas::PixelsPerUnit();
    if (!press->isDragged && distance > kDragDistance) {
        Selectable* taker = press->control.Get();
        while (taker && !(taker->TakesDrag(way) && CanBeUsed(*taker))) taker = Above(*taker);
        if (taker || distance > kLostDistance) {
            press->isDragged = true;
            PassPressTo(taker, *press, position);
            press = Find(finger);
        }
    }
    if (press && press->control && IsLeadingFinger(*press)) press->control->OnDrag(position, moved);
}

void TouchState::Up(int finger, Vec2 position) {
    Press* found = Find(finger);
    if (!found) return;
    Press press = *found;
    presses.erase(presses.begin() + (found - presses.data()));
    // A popup may have come over the field meanwhile.
    FindTouch(finger)->isOverInterface |= Elements(ObjectsJustShown()).At(press.start) != nullptr;
    if (const auto row = rows.find(finger); row != rows.end() && !press.isDragged)
        row->second.last = World::Instance().RealTime();
    if (!press.control || IsHeld(press.control.Get())) return;
    bool isClick = !press.isDragged && Touches::SelectableAt(position + press.away) == press.control.Get();
    press.control->isPressed = false;
    press.control->OnRelease(position);
    if (isClick && press.control) Click(*press.control, finger);
}

void TouchState::Click(Selectable& control, int finger) {
    clicked = &control;
    clicker = finger;
    clickedAt = World::Instance().RealTime();
    if (const auto row = rows.find(finger); row != rows.end()) clickedPlace = row->second.place;
    control.OnClick();
    clicked = nullptr;
}

void TouchState::ClickHeld(double after, double before, bool (*isMeant)(const Selectable&)) {
    for (size_t i = presses.size(); i-- > 0;) {
        Press& press = presses[i];
        Selectable* control = press.control.Get();
        if (!control || press.isDragged || press.began < after || press.began > before) continue;
        if (!isMeant(*control)) continue;
        PassPressTo(nullptr, press, press.start);
        if (!IsHeld(control)) return Click(*control, press.finger);
    }
}

// Slow fingers press a button for a second. One that stays longer looks released again, as it is.
bool TouchState::IsForgotten(const Press& press) {
    return !press.isDragged && dynamic_cast<const Button*>(press.control.Get()) &&
           World::Instance().RealTime() - press.began > kRestingHandSeconds;
}

// The finger holds that control from now on, or none, and lets go of what it has held.
void TouchState::PassPressTo(Selectable* control, Press& press, Vec2 position) {
    Selectable* const before = press.control.Get();
    if (control == before) return;
    const bool isFirst = control && !IsHeld(control);
    press.control = control;
    if (before && !IsHeld(before)) Cancel(before);
    if (!isFirst) return;
    control->isPressed = true;
    control->OnPress(position);
}

bool TouchState::IsLeadingFinger(const Press& press) const {
    for (const Press& other : presses)
        if (other.control == press.control) return other.finger == press.finger;
    return false;
}

bool TouchState::IsHeld(const Selectable* control) const {
    for (const Press& press : presses)
        if (press.control == control) return true;
    return false;
}

TouchState::Press* TouchState::Find(int finger) {
    for (Press& press : presses)
        if (press.finger == finger) return &press;
    return nullptr;
}

Touch* TouchState::FindTouch(int finger) {
    for (Touch& touch : touches)
        if (touch.finger == finger) return &touch;
    return nullptr;
}

void TouchState::Cancel(Selectable* control) {
    if (!control->isPressed) return;
    control->isPressed = false;
    control->OnCancel();
}

// Devices number their fingers as they like; ours begin at 0.
int TouchState::FingerOf(int64_t device, bool isDown) {
    auto known = std::find(fingers.begin(), fingers.end(), device);
    if (known == fingers.end()) {
        if (!isDown) return -1;
        known = std::find(fingers.begin(), fingers.end(), 0);
        if (known == fingers.end()) known = fingers.insert(known, 0);
        *known = device;
    }
    return static_cast<int>(known - fingers.begin());
}

// ---- what the game asks ----

const std::vector<Touch>& Touches::All() { return TouchState::Get().touches; }
void Touches::GiveBackKeyTo(Action action) { TouchState::Get().backKey = std::move(action); }
bool Touches::BackPressed() { return TouchState::Get().isBackPressed; }
bool Touches::KeyPressed(int key) {
    const std::vector<int>& keys = TouchState::Get().keys;
    return std::find(keys.begin(), keys.end(), key) != keys.end();
}

Selectable* Touches::SelectableAt(Vec2 screen) { return Elements().ControlAt(screen); }

std::function<Selectable*(Vec2)> TouchTargets::Now() {
    return [elements = Elements()](Vec2 screen) { return elements.ControlAt(screen); };
}

bool Touches::IsOverInterface(Vec2 screen) {
    const Elements elements;
    return elements.At(screen) || elements.NearestSmallControl(screen);
}

const SceneObject* Touches::ObjectAt(Vec2 screen) {
    const Elements elements;
    const Element* top = elements.At(screen);
    return top ? top->object : nullptr;
}

// ---- what rests ----

void TouchState::BeginDelay(SceneObject& object, double seconds, bool hasJustCome) {
    const double now = World::Instance().RealTime();
    std::erase_if(
        delays, [&](const Delay& rest) { return !rest.object || rest.object == &object || rest.end <= now; });
    delays.push_back({&object, now + seconds, hasJustCome});
}

bool TouchState::IsDelayed(const Selectable& control) const {
    return std::ranges::any_of(delays, [&](const Delay& rest) {
        return rest.object && rest.end > World::Instance().RealTime() &&
               control.Object().IsInside(*rest.object);
    });
}

bool TouchState::IsExempt(const Selectable* control) const {
    return control && std::ranges::any_of(exempt, [&](const Ref<SceneObject>& object) {
               return object && control->Object().IsInside(*object);
           });
}

std::vector<const SceneObject*> TouchState::ObjectsJustShown() const {
    std::vector<const SceneObject*> objects;
    for (const Delay& rest : delays)
        if (rest.hasJustCome && rest.end > World::Instance().RealTime()) objects.push_back(rest.object.Get());
    return objects;
}

static float DistanceFromMiddle(const Selectable& control, Vec2 screen) {
    const SceneObject& object = control.Object();
    const Vec2 middle = object.GetInParents<Canvas>()->ToScreen(object).Apply(object.LocalRect().Center());
    return Distance(middle, screen) / Canvas::PixelsPerUnit();
}

// Whether a finger means what would lie there if the known thing stood where he expects it.
TouchState::Claim TouchState::ClaimOfMoved(Vec2 position, const Row& touch) const {
    const double now = World::Instance().RealTime();
    const bool isByHabit = now <= known.end;
    if (!known.object || now < known.begin || now > known.end + kDoubt) return Claim::None;
    const Selectable* expected = Touches::SelectableAt(position + known.away);
    if (!expected || expected == touch.control || !expected->Object().IsInside(*known.object))
        return Claim::None;
    if (!touch.control) return touch.isOnField && isByHabit ? Claim::Wins : Claim::None;
    const float lead =
        DistanceFromMiddle(*touch.control, position) - DistanceFromMiddle(*expected, position + known.away);
    return lead < -kClear ? Claim::None : lead > kClear && isByHabit ? Claim::Wins : Claim::IsUnclear;
}

void TouchDelay::BeginForMoved(SceneObject& object, Vec2 away) {
    TouchState& state = TouchState::Get();
    const double now = World::Instance().RealTime();
    state.known = {&object, away, now + kTooNew, now + kUnseen};
    state.BeginDelay(object, kTooNew, true);
}

void TouchDelay::Begin(SceneObject& object, float seconds) {
    TouchState::Get().BeginDelay(object, static_cast<double>(seconds), true);
}

void TouchDelay::BeginWhileMoving(SceneObject& object) { TouchState::Get().BeginDelay(object, 0.05, false); }

void TouchDelay::BeginForClicked() {
    constexpr double kGoesOn = 1, kImpatient = 0.5;
    TouchState& state = TouchState::Get();
    if (!state.clicked) return;
    state.rows.at(state.clicker).hasPaid = true;
    const double now = World::Instance().RealTime();
    // Who goes on buys a row of them: only his second touch may have been an impatient one.
    const bool goesOn = state.used.Get() == state.clicked.Get() && now - state.usedAt < kGoesOn;
    if (!goesOn) state.BeginDelay(state.clicked->Object(), kImpatient, false);
    state.used = state.clicked;
    state.usedAt = now;
}

void TouchDelay::BeginForToggled() {
    TouchState& state = TouchState::Get();
    if (state.clicked) state.rows.at(state.clicker).hasSwitched = true;
}

void TouchDelay::Exempt(SceneObject& object) { TouchState::Get().exempt.emplace_back(&object); }

void TouchDelay::ForgetLastClick() { TouchState::Get().clickedAt = -1e9; }

Vec2 TouchDelay::PlaceOfLastClick() {
    constexpr double kOnItsWay = 1.5;
    return SecondsSinceClick() < kOnItsWay ? TouchState::Get().clickedPlace : Screen::Size() / 2;
}

double TouchDelay::SecondsSinceClick() { return World::Instance().RealTime() - TouchState::Get().clickedAt; }
double TouchDelay::SecondsSinceBackKey() { return World::Instance().RealTime() - TouchState::Get().backAt; }

void HeldControls::Click(double after, double before, bool (*isMeant)(const Selectable&)) {
    TouchState::Get().ClickHeld(after, before, isMeant);
}

// ---- what arrives ----

void Touches::Move(int finger, Vec2 screen, bool isDown) {
    TouchState::Get().arrivals.push_back({TouchState::Arrival::Finger, finger, screen, isDown, ""});
}
Touches::WheelTurn Touches::Wheel() { return TouchState::Get().wheel; }
void Touches::TurnWheel(Vec2 screen, float notches) {
    TouchState::Get().arrivals.push_back(
        {.kind = TouchState::Arrival::Wheel, .position = screen, .notches = notches});
}
void Touches::PressBack() { TouchState::Get().arrivals.push_back({TouchState::Arrival::Back}); }
void Touches::PressKey(int key) { TouchState::Get().arrivals.push_back({TouchState::Arrival::Key, key}); }
void Touches::Type(std::string_view text) {
    TouchState::Get().arrivals.push_back({TouchState::Arrival::Text, 0, {}, false, std::string(text)});
}

void Touches::Reset() {
    TouchState& state = TouchState::Get();
    state.arrivals.clear();
    state.touches.clear();
    state.fingers.clear();
    for (const TouchState::Press& press : std::exchange(state.presses, {}))
        if (Selectable* control = press.control.Get()) TouchState::Cancel(control);
}

void Touches::HandleEvent(const SDL_Event& event) {
    TouchState& state = TouchState::Get();
    auto move = [&](int64_t device, Vec2 place, bool isDown) {
        int finger = state.FingerOf(device, isDown);
        if (finger < 0) return;
        Move(finger, place, isDown);
        if (!isDown) state.fingers[static_cast<size_t>(finger)] = 0;
    };
    // A window may count fewer points than the device has pixels.
    auto pixels = [](uint32_t windowId, int x, int y) {
        int w = 0, h = 0;
        if (SDL_Window* window = SDL_GetWindowFromID(windowId)) SDL_GetWindowSize(window, &w, &h);
        Vec2 size = Screen::Size();
        Vec2 scale = w > 0 && h > 0 ? Vec2{size.x / static_cast<float>(w), size.y / static_cast<float>(h)}
                                    : Vec2{1, 1};
        return Vec2{static_cast<float>(x), static_cast<float>(y)} * scale;
    };
    switch (event.type) {
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which == SDL_TOUCH_MOUSEID || event.button.button != SDL_BUTTON_LEFT) return;
            return move(kMouse, pixels(event.button.windowID, event.button.x, event.button.y),
                        event.type == SDL_MOUSEBUTTONDOWN);
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID || !(event.motion.state & SDL_BUTTON_LMASK)) return;
            return move(kMouse, pixels(event.motion.windowID, event.motion.x, event.motion.y), true);
        case SDL_MOUSEWHEEL:
            return TurnWheel(pixels(event.wheel.windowID, event.wheel.mouseX, event.wheel.mouseY),
                             event.wheel.preciseY - event.wheel.preciseX);
        case SDL_FINGERDOWN:
        case SDL_FINGERMOTION:
        case SDL_FINGERUP:
            // Shifted by one, since 0 stands for a free place.
            return move(event.tfinger.fingerId + 1, Vec2{event.tfinger.x, event.tfinger.y} * Screen::Size(),
                        event.type != SDL_FINGERUP);
        case SDL_KEYDOWN:
            if (event.key.keysym.sym == SDLK_ESCAPE || event.key.keysym.sym == SDLK_AC_BACK) {
                if (!event.key.repeat) PressBack();
            } else {
                PressKey(event.key.keysym.sym);
            }
            return;
        case SDL_TEXTINPUT:
            return Type(event.text.text);
        case SDL_APP_WILLENTERBACKGROUND:
        case SDL_WINDOWEVENT:
            // A finger that leaves with the window is never reported as lifted.
            if (event.type != SDL_WINDOWEVENT || event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) Reset();
            return;
    }
}

// ---- text fields: they follow the keyboard, so they live beside it ----

InputField* InputField::Focused() { return TouchState::Get().focused.Get(); }

void InputField::OnClick() {
    TouchState::Get().focused = this;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StartTextInput();
    Show();
}

void InputField::EndWriting() {
    if (Focused() != this) return;
    TouchState::Get().focused = nullptr;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_StopTextInput();
    Show();
    entered(text);
}
