/*
 * Turns presses, drags, clicks and typed text into the state of the controls, and tells listeners
 * about it. Toggle, slider and text field change in one way: a setter leaves when nothing is new,
 * else it stores the value, brings the visible objects in line and calls `changed` last, so that
 * listeners find the new state in place. On waking the state is only shown, not told.
 */
#include "engine/canvas/canvas.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/strings.h"
#include "engine/draw/legible.h"

REGISTER_COMPONENT(Button);
REGISTER_COMPONENT(Toggle);
REGISTER_COMPONENT(ToggleGroup);
REGISTER_COMPONENT(Slider);
REGISTER_COMPONENT(InputField);
REGISTER_COMPONENT(CanvasGroup);
REGISTER_COMPONENT(Clip);

void Selectable::Describe(Type<Selectable>& t) {
    t.Base<Component>();
    t.Field("interactable", &Selectable::isInteractable);
    t.Field("costly", &Selectable::isCostly);
}

Vec2 Selectable::FromScreen(Vec2 screen) const {
    const Canvas* canvas = Object().GetInParents<Canvas>();
    // Without a canvas around it every place comes out as {0, 0}.
    return canvas ? canvas->ToScreen(Object()).Inverse().Apply(screen) : Vec2{};
}

// ---- button ----

constexpr Vec2 kPressed{0, -6};

void Button::Describe(Type<Button>& t) {
    t.Base<Selectable>();
    t.Field("click", &Button::click);
    t.Field("face", &Button::face);
}

void Button::OnClick() { click(); }
// Moves the face by a step instead of to a fixed place, so it may lie anywhere. Each press
// therefore needs exactly one OnRelease or OnCancel after it, or the face stays shifted by 6.
void Button::OnPress(Vec2) {
    if (face) face->SetPosition(face->Position() + kPressed);
}
void Button::OnRelease(Vec2) {
    if (face) face->SetPosition(face->Position() - kPressed);
}
void Button::OnCancel() { OnRelease({}); }

// ---- toggle ----

void Toggle::Describe(Type<Toggle>& t) {
    t.Base<Selectable>();
    t.Field("isOn", &Toggle::isOn);
    t.Field("on", &Toggle::on);
    t.Field("off", &Toggle::off);
    t.Field("group", &Toggle::group);
    t.Field("changed", &Toggle::changed);
}

void Toggle::OnWake() {
    // A group knows only toggles that have woken, in that order.
    if (group) group->toggles.push_back(this);
    Show();
}

void Toggle::Show() {
    if (on) on->SetActive(isOn);
    if (off) off->SetActive(!isOn);
}

void Toggle::SetOn(bool value, bool tells) {
    if (isOn == value) return;
    isOn = value;
    Show();
    // `isOn` is set already, so a listener of the one that goes off finds this one as Chosen. With
    // A on and B clicked, A tells false first and then B tells true. The calls go no deeper, since
    // switching off does not enter here.
    if (value && group) {
        auto others = group->toggles;  // whoever hears of it may add further ones
        for (const Ref<Toggle>& other : others)
            if (other && other != this) other->SetOn(false, tells);
    }
    if (tells) changed(value);
}

void Toggle::OnClick() {
    // Only the click is held back here; SetOn(false) from code can still leave the group with
    // none.
    if (isOn && group && !group->allowsNone) return;
    TouchDelay::BeginForToggled();
    SetOn(!isOn);
}

void ToggleGroup::Describe(Type<ToggleGroup>& t) {
    t.Base<Component>();
    t.Field("allowsNone", &ToggleGroup::allowsNone);
}

Toggle* ToggleGroup::Chosen() const {
    for (const Ref<Toggle>& toggle : toggles)
        if (toggle && toggle->isOn) return toggle.Get();
    return nullptr;
}

// ---- slider ----

void Slider::Describe(Type<Slider>& t) {
    t.Base<Selectable>();
    t.Field("value", &Slider::value);
    t.Field("least", &Slider::least);
    t.Field("most", &Slider::most);
    t.Field("isWhole", &Slider::isWhole);
    t.Field("handle", &Slider::handle);
    t.Field("filled", &Slider::filled);
    t.Field("changed", &Slider::changed);
}

void Slider::OnWake() { Show(); }

void Slider::Show() {
    // Ends that are equal or the wrong way round give 0 instead of a division by zero.
    float part = most > least ? Clamp01((value - least) / (most - least)) : 0;
    if (filled) filled->fill = part;
    if (!handle) return;
    RectLayout layout = handle->Layout();
    layout.anchorMin.x = layout.anchorMax.x = part;
    layout.position.x = 0;
    handle->SetLayout(layout);
}

void Slider::SetValue(float wanted) {
    if (isWhole) wanted = std::round(wanted);
    // After the rounding, so the ends count for more than whole numbers. The inner max keeps the
    // clamp valid when `most` lies below `least`; the value is then `least`.
    wanted = std::clamp(wanted, least, std::max(least, most));
    if (value == wanted) return;
    value = wanted;
    Show();
    changed(value);
}

void Slider::OnPress(Vec2 screen) {
    Rect r = Object().LocalRect();
    float x = FromScreen(screen).x;
    // A finger beyond the ends counts as at the end. With x 150 from the left edge of 200 and
    // values from 0 to 10 this gives 7.5, or 8 when whole.
    if (r.w > 0) SetValue(Lerp(least, most, Clamp01((x - r.x) / r.w)));
}
void Slider::OnDrag(Vec2 screen, Vec2) { OnPress(screen); }

// ---- text field ----

void InputField::Describe(Type<InputField>& t) {
    t.Base<Selectable>();
    t.Field("text", &InputField::text);
    t.Field("limit", &InputField::limit);
    t.Field("label", &InputField::label);
    t.Field("placeholder", &InputField::placeholder);
    t.Field("changed", &InputField::changed);
    t.Field("entered", &InputField::entered);
}

void InputField::OnWake() { Show(); }
void InputField::OnDisable() { EndWriting(); }

void InputField::Show() {
    bool isWriting = Focused() == this;
    if (label) {
        label->isVerbatim = true;
        label->hasCursor = isWriting;
        label->SetText(text);
    }
    if (placeholder) placeholder->Object().SetActive(text.empty() && !isWriting);
}

void InputField::SetText(std::string value) {
    value = limit > 0 ? LegibleText(value, limit) : LegibleText(value);
    // Compared after the text was made legible and cut, so typing that adds nothing is not told.
    if (value == text) return;
    text = std::move(value);
    Show();
    changed(text);
}

void InputField::Write(std::string_view typed) { SetText(text + std::string(typed)); }

void InputField::Erase() {
    size_t last = 0;
    // Ends with the start of the last character, so that one of several bytes goes as a whole. An
    // empty text stays empty and tells nothing.
    for (size_t at = 0; at < text.size(); NextCharacter(text, at)) last = at;
    SetText(text.substr(0, last));
}

// ---- what lies around controls ----

void CanvasGroup::Describe(Type<CanvasGroup>& t) {
    t.Base<Component>();
    t.Field("alpha", &CanvasGroup::alpha);
    t.Field("interactable", &CanvasGroup::isInteractable);
    t.Field("catchesTouches", &CanvasGroup::catchesTouches);
}

void Clip::Describe(Type<Clip>& t) { t.Base<Component>(); }
