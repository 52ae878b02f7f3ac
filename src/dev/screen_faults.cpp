#include "dev/screen_faults.h"

#include <cstdio>
#include <set>

#include "battle/map/map_controller.h"
#include "data/text/localize_utils.h"
#include "engine/canvas/canvas.h"
#include "engine/canvas/touch_targets.h"
#include "engine/core/content.h"
#include "engine/core/strings.h"
#include "engine/play/play.h"
#include "engine/scene/world.h"

namespace {

// A text, a picture or a control, in reference pixels of the screen.
struct Shown {
    const SceneObject* object;
    const Label* label;         // none: a picture or a bare control
    const Selectable* control;  // on the same object
    const Canvas* canvas;
    Rect place;   // of the letters, without the air around them, or of the object
    Rect window;  // outside it, a clip hides everything
    bool scrolls;
};

bool IsWithin(const Rect& inner, const Rect& outer, float slack) {
    return inner.x >= outer.x - slack && inner.y >= outer.y - slack &&
           inner.Right() <= outer.Right() + slack && inner.Top() <= outer.Top() + slack;
}

Rect PlaceOf(const SceneObject& object, const Canvas& canvas, const Rect& part) {
    const Rect r = canvas.ToScreen(object).BoundsOf(part);
    const float pixels = Canvas::PixelsPerUnit();
    return {r.x / pixels, r.y / pixels, r.w / pixels, r.h / pixels};
}

// The letters as they are drawn: without tags, and with the dots of what was cut.
std::string LettersOf(const Label& label) {
    std::string letters;
    for (const auto& piece : label.Letters().pieces)
        if (!piece.sprite) AppendUtf8(letters, piece.letter.first);
    return letters;
}

class ScreenFaults {
  public:
    std::map<std::string, Vec2> found;

    ScreenFaults() {
        const Vec2 size = Canvas::ReferenceSize();
        screen = {0, 0, size.x, size.y};
        for (const Canvas* canvas : Canvas::FromBackToFront()) {
            float alpha = 1;
            for (const SceneObject* o = canvas->Object().Parent(); o; o = o->Parent())
                if (const auto* group = o->Get<CanvasGroup>(); group && group->IsActive())
                    alpha *= group->alpha;
            Collect(canvas->Object(), *canvas, alpha, screen, false);
        }
        for (size_t i = 0; i < shown.size(); ++i) {
            if (shown[i].label) LookAtText(i);
            if (shown[i].control) LookAtControl(shown[i]), LookAround(shown[i]);
        }
    }

  private:
    void Collect(const SceneObject& object, const Canvas& canvas, float alpha, Rect window, bool scrolls) {
        if (&object != &canvas.Object() && object.Get<Canvas>()) return;  // it has its own turn
        if (const auto* group = object.Get<CanvasGroup>(); group && group->IsActive()) alpha *= group->alpha;
        if (alpha < 0.95f) return;  // it comes or goes
        if (const auto* clip = object.Get<Clip>(); clip && clip->IsActive())
            window = window.Intersect(PlaceOf(object, canvas, object.LocalRect()));
        const auto* control = object.Get<Selectable>();
        if (dynamic_cast<const ScrollView*>(control)) scrolls = true, control = nullptr;
        if (control && !control->IsActive()) control = nullptr;
        if (control && !object.Get<Graphic>())
            shown.push_back({&object, nullptr, control, &canvas, PlaceOf(object, canvas, object.LocalRect()),
                             window, scrolls});
        for (const auto& component : object.Components()) {
            if (component->GetType().drawn != Drawn::Graphic || !component->IsActive()) continue;
            const auto& graphic = static_cast<const Graphic&>(*component);
            const auto* label = dynamic_cast<const Label*>(&graphic);
            if (graphic.color.a * alpha < 0.5f || (label && LettersOf(*label).empty())) continue;
            Rect part = object.LocalRect();
            if (label) {
                part = label->LettersPlace();
                const float air = std::min(part.h * 0.25f, label->size * 0.3f);
                part.y += air, part.h -= 2 * air;
            } else if (const auto* image = dynamic_cast<const Image*>(&graphic);
                       image && image->sprite && !image->keepsAspect && !control) {
                part = image->sprite->ShownIn(part);
            }
            shown.push_back({&object, label, std::exchange(control, nullptr), &canvas,
                             PlaceOf(object, canvas, part), window, scrolls});
        }
        for (int i = 0; i < object.ChildCount(); ++i)
            if (object.Child(i).IsActive()) Collect(object.Child(i), canvas, alpha, window, scrolls);
    }

    void LookAtText(size_t index) {
        const Shown& text = shown[index];
        const Rect seen = text.place.Intersect(text.window);
        if (seen.w < 2 || seen.h < 2 || IsCovered(index, seen, shown.size())) return;
        const std::string letters = LettersOf(*text.label);
        if (text.label->Letters().isCut) Tell("cut", text, letters);
        if (!text.scrolls && !IsWithin(text.place, text.window, 1)) Tell("half hidden", text, letters);
        if (!IsWithin(text.place, Room(text), 3)) Tell("too large", text, letters);
        for (size_t i = index + 1; i < shown.size(); ++i) {
            const Shown& other = shown[i];
            if (other.canvas != text.canvas || text.object->IsInside(*other.object)) continue;
            const Rect both = other.place.Intersect(other.window).Intersect(seen);
            if (both.w < 6 || both.h < 6 || (!other.label && !other.object->Get<Image>())) continue;
            if (IsCovered(index, both, i)) continue;
            // It has to rest as well: what passes over a text hides it for a moment only.
            Tell("under " + (other.label ? "\"" + LettersOf(*other.label) + "\"" : other.object->name), text,
                 letters, other.place.Center());
        }
        if (!text.label->isVerbatim) LookAtWords(text, letters);
    }

    void LookAtWords(const Shown& text, const std::string& letters) {
        if (letters.find("://") != letters.npos) return;
        if (letters.find_first_of("{<") != letters.npos) Tell("markup", text, letters);
        const size_t slash = letters.find('/');
        if (slash != letters.npos && letters.find_first_of(" 0123456789") > slash && slash > 1 &&
            letters.find_first_not_of("abcdefghijklmnopqrstuvwxyz_") == slash && slash + 1 < letters.size())
            Tell("key", text, letters);
        const LanguageType language = LocalizeUtils::Language();
        if (language == LanguageType::en) return;
        // Two languages may share a word that each uses for another thing.
        if (English().contains(letters) && std::ranges::none_of(English(), [&](const auto& entry) {
                return entry.first.find('{') == entry.first.npos &&
                       LocalizeUtils::GetText(entry.second) == letters;
            }))
            return Tell("English", text, letters);
        // Languages with other letters show what the code has put together.
        constexpr LanguageType kOthers[] = {LanguageType::ru, LanguageType::th, LanguageType::zh,
                                            LanguageType::ko, LanguageType::ja};
        if (std::find(std::begin(kOthers), std::end(kOthers), language) == std::end(kOthers)) return;
        int inARow = 0;
        for (char c : ReplaceAll(letters, LocalizeUtils::GetText("default/game_name"), "")) {
            inARow = c >= 'a' && c <= 'z' ? inARow + 1 : 0;
            if (inARow == 4) return Tell("in Latin letters", text, letters);
        }
    }

    void LookAtControl(const Shown& control) {
        const Rect seen = control.place.Intersect(screen);
        const bool isCurtain = control.place.w >= screen.w || control.place.h >= screen.h;
        if (control.scrolls || isCurtain || !control.control->isInteractable || control.place.w <= 0) return;
        if (seen.w < control.place.w * 0.9f || seen.h < control.place.h * 0.9f)
            Tell("off the screen", control, "");
    }

    // A finger that misses the middle a little has to hit it all the same.
    void LookAround(const Shown& control) {
        constexpr float kMiss = 20;
        const Vec2 middle = control.place.Center();
        if (!screen.Intersect(control.window).Contains(middle)) return;
        const Selectable* other = nullptr;
        bool isReached = false;  // else it lies below a popup
        for (Vec2 by : {Vec2{}, Vec2{kMiss, 0}, Vec2{-kMiss, 0}, Vec2{0, kMiss}, Vec2{0, -kMiss}}) {
            const Selectable* hit = selectableAt((middle + by) * Canvas::PixelsPerUnit());
            if (hit == control.control) isReached = true;
            if (hit && IsInTheWay(hit->Object(), control)) other = hit;
        }
        if (isReached && other) Tell("its touches go to " + other->Object().name, control, "");
    }

    // A gift on its row is no accident, and what scrolls can be drawn out from under a button.
    static bool IsInTheWay(const SceneObject& other, const Shown& control) {
        if (other.IsInside(*control.object) || other.Get<ScrollView>()) return false;
        return !control.scrolls ||
               other.GetInParents<ScrollView>() == control.object->GetInParents<ScrollView>();
    }

    // Whether one of the pictures that are drawn later, up to another thing, hides all of that place.
    bool IsCovered(size_t index, const Rect& place, size_t end) const {
        for (size_t i = index + 1; i < end; ++i)
            if (!shown[i].label && shown[i].object->Get<Image>() &&
                IsWithin(place, shown[i].place.Intersect(shown[i].window), 1))
                return true;
        return false;
    }

    // What the text stands on: the nearest picture or control, and its own place if that reaches out of it.
    static Rect Room(const Shown& text) {
        for (const SceneObject* o = text.object; o && o != &text.canvas->Object(); o = o->Parent()) {
            if (!o->HasRect() || (!o->Get<Image>() && !o->Get<Selectable>())) continue;
            const Rect ground = PlaceOf(*o, *text.canvas, o->LocalRect());
            if (ground.w <= 0 || ground.h <= 0) continue;
            const Rect own = PlaceOf(*text.object, *text.canvas, text.object->LocalRect());
            const float x = std::min(ground.x, own.x), y = std::min(ground.y, own.y);
            return {x, y, std::max(ground.Right(), own.Right()) - x, std::max(ground.Top(), own.Top()) - y};
        }
        return {-1e6f, -1e6f, 2e6f, 2e6f};
    }

    void Tell(const std::string& kind, const Shown& item, const std::string& letters, Vec2 cover = {}) {
        std::string path = item.object->name;
        for (const SceneObject* o = item.object->Parent(); o && o->Parent(); o = o->Parent())
            if (o->Get<Canvas>() || !o->Parent()->Parent()) path = o->name + "/" + path;
        found.emplace(kind + ": " + path + ": \"" + letters + "\"", item.place.Center() + cover);
    }

    // The keys of each English text.
    static const std::multimap<std::string, std::string>& English() {
        static const std::multimap<std::string, std::string> keys = [] {
            std::multimap<std::string, std::string> read;
            const std::string texts = Content::Read("texts/en.txt").value_or("");
            for (std::string_view line : Split(texts, '\n'))
                if (const size_t equals = line.find(" = "); !line.starts_with('#') && equals != line.npos)
                    read.emplace(Trim(line.substr(equals + 3)), Trim(line.substr(0, equals)));
            return read;
        }();
        return keys;
    }

    Rect screen;
    std::vector<Shown> shown;  // from back to front
    const std::function<Selectable*(Vec2)> selectableAt = TouchTargets::Now();
};

class FaultFinder : public Referable {
  public:
    FaultFinder() { World::Instance().On(Turn::Draw).Add({this, &FaultFinder::Look}); }

  private:
    // What moves or has just come is no fault yet: it has to stay for some looks.
    void Look() {
        constexpr uint64_t kEvery = 5;
        constexpr int kLooks = 3;
        if (World::Instance().FrameCount() % kEvery != 0) return;
        // After a tap a play holds the battle, and the ring of towers stays half open.
        const uint64_t steps = std::exchange(lastStep, World::Instance().StepCount());
        if (steps == lastStep && World::Instance().TimeScale() > 0 && MapController::Instance()) return;
        std::map<std::string, Seen> found;
        for (const auto& [fault, place] : FindScreenFaults()) {
            const auto before = last.find(fault);
            const bool rests = before != last.end() && Distance(before->second.place, place) < 0.5f;
            const int looks = rests ? before->second.looks + 1 : 1;
            found[fault] = {place, looks};
            if (looks < kLooks || !told.insert(fault).second) continue;
            std::printf("FAULT %s\n", fault.c_str());
            std::fflush(stdout);
        }
        last = std::move(found);
    }

    struct Seen {
        Vec2 place;
        int looks;
    };
    std::map<std::string, Seen> last;
    uint64_t lastStep = 0;
    std::set<std::string> told;
};

}  // namespace

std::map<std::string, Vec2> FindScreenFaults() { return ScreenFaults().found; }

PLAY_SWITCH(faults) {
    if (words[0] != "on") return "is on";
    World::Instance().Service<FaultFinder>();
    return "";
}
