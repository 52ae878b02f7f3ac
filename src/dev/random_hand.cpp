// "fumble 3000" in a play: so many touches by a hand that does anything. It taps, drags, types, presses back,
// lets hours pass, leaves the game and comes back, and switches the services off and on. Time and again it
// has to find its way home from wherever it got to. The same --seed gives the same run; each touch is told on
// standard output, under its number.
#include <SDL.h>
#include <fmt/format.h>

#include "battle/flow/base_game_controller.h"
#include "data/names/scene_names.h"
#include "data/names/tags_layers.h"
#include "engine/canvas/canvas.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/core/strings.h"
#include "engine/play/play.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "platform/local/cloud_world.h"

namespace {

class RandomHand {
  public:
    RandomHand();
    ~RandomHand() { Log::listener = listenerBefore; }
    std::string Fumble(int touches);
    // To the title or the world map. Answers where it got stuck, or nothing.
    std::string GoHome();

  private:
    void DoAnything();
    void Tap(Vec2 place);
    void TapControl();
    void TapAnywhere();
    void TapOnTheField();
    void TwoFingers();
    void Drag();
    void Type();
    void Wait();
    void PassTime();
    void Leave();
    void Switch();

    void TapOnTheWayHome();

    Selectable* ChooseControl(Vec2& place, bool prefersWaysOut = false);
    Vec2 AnyPlace();
    bool Chance(float part) { return dice.Between(0, 1) < part; }
    template <class List>
    const auto& OneOf(const List& list) {
        return list[static_cast<size_t>(dice.Whole(0, static_cast<int>(std::size(list))))];
    }
    void Frames(int count);
    void Tell(const std::string& what);

    Random dice{App::seed};
    int number = 0;
    bool hasFailed = false;  // the log has told an error: the run ends there
    std::function<void(Log::Level, std::string_view)> listenerBefore;
};

RandomHand::RandomHand() {
    listenerBefore = Log::listener;
    Log::listener = [this](Log::Level level, std::string_view line) {
        hasFailed |= level != Log::Level::Info;
        listenerBefore(level, line);
    };
}

std::string RandomHand::Fumble(int touches) {
    int next = 0;
    while (number < touches && !hasFailed) {
        DoAnything();
        if (++number < std::min(next, touches)) continue;
        next = number + dice.Whole(30, 200);
        if (std::string stuck = GoHome(); !stuck.empty()) return stuck;
    }
    return "";
}

void RandomHand::DoAnything() {
    struct Deed {
        int weight;
        void (RandomHand::*run)();
    };
    static constexpr Deed kDeeds[] = {
        {600, &RandomHand::TapControl}, {60, &RandomHand::TapAnywhere}, {150, &RandomHand::TapOnTheField},
        {20, &RandomHand::TwoFingers},  {80, &RandomHand::Drag},        {30, &RandomHand::Type},
        {40, &RandomHand::Wait},        {15, &RandomHand::PassTime},    {15, &RandomHand::Leave},
        {20, &RandomHand::Switch},
    };
    constexpr int kBack = 40;
    int left = kBack;
    for (const Deed& deed : kDeeds) left += deed.weight;
    left = dice.Whole(0, left);
    for (const Deed& deed : kDeeds)
        if ((left -= deed.weight) < 0) return (this->*deed.run)();
    Tell("back");
    Touches::PressBack();
    Frames(dice.Whole(1, 20));
}

// ---- what it does ----

static std::string OnCanvas(Vec2 place) {
    place = place / Canvas::PixelsPerUnit();
    return fmt::format("{:.0f} {:.0f}", place.x, place.y);
}

// Now and then the next touch comes before the game has answered this one.
void RandomHand::Tap(Vec2 place) {
    Touches::Move(0, place, true);
    Frames(dice.Whole(1, 4));
    Touches::Move(0, place, false);
    Frames(Chance(0.3f) ? dice.Whole(0, 5) : dice.Whole(8, 30));
}

void RandomHand::TapControl() {
    Vec2 place;
    Selectable* control = ChooseControl(place);
    // While a screen comes or goes there is none. Mostly it waits for the next.
    for (int i = 0; i < 12 && !control && Chance(0.9f); ++i) Frames(5), control = ChooseControl(place);
    if (!control) return TapAnywhere();
    Tell("tap " + Play::NameOf(control->Object()));
    Tap(place);
}

void RandomHand::TapAnywhere() {
    const Vec2 place = AnyPlace();
    Tell("tap " + OnCanvas(place));
    Tap(place);
}

// Whoever stands on the field, and where towers are built.
void RandomHand::TapOnTheField() {
    const std::vector<SceneObject*> all = World::Instance().FindTagged(
        OneOf(std::array{TagConstants::TOWER_POINT, TagConstants::HERO, TagConstants::ENEMY,
                         TagConstants::SOLDIER, TagConstants::TOWER}));
    Vec2 place;
    if (all.empty()) return TapControl();
    SceneObject& object = *OneOf(all);
    if (!Play::PlaceToTap(object, place).empty()) return TapControl();
    Tell("tap " + object.name);
    Tap(place);
}

void RandomHand::TwoFingers() {
    Vec2 first, second;
    Selectable* a = ChooseControl(first);
    Selectable* b = ChooseControl(second);
    if (!a || !b) return;
    Tell("tap together " + Play::NameOf(a->Object()) + " and " + Play::NameOf(b->Object()));
    Touches::Move(0, first, true);
    Touches::Move(1, second, true);
    Frames(dice.Whole(0, 4));
    Touches::Move(0, first, false);
    Frames(dice.Whole(0, 2));
    Touches::Move(1, second, false);
    Frames(dice.Whole(1, 20));
}

void RandomHand::Drag() {
    Vec2 from = AnyPlace();
    const Vec2 to = AnyPlace();
    if (Chance(0.7f)) ChooseControl(from);
    Tell("drag " + OnCanvas(from) + " " + OnCanvas(to));
    const int frames = dice.Whole(2, 12);
    for (int i = 0; i <= frames; ++i) {
        Touches::Move(0, Lerp(from, to, static_cast<float>(i) / static_cast<float>(frames)), true);
        Frames(1);
    }
    if (Chance(0.1f)) Touches::PressBack();
    Touches::Move(0, to, false);
    Frames(dice.Whole(1, 20));
}

void RandomHand::Type() {
    static const std::string kTexts[] = {"Ada",
                                         "",
                                         "7",
                                         "-1",
                                         "  ",
                                         "<b>Bo</b> {0} %s",
                                         "Zoë Ünal 한국",
                                         "\"'\\/",
                                         ".",
                                         "a/b#c$[d]",
                                         std::string(300, 'W')};
    if (!InputField::Focused()) {
        std::vector<SceneObject*> fields;
        World::Instance().Root().ForEach<InputField>(
            [&](InputField& field) { fields.push_back(&field.Object()); });
        Vec2 place;
        if (fields.empty() || !Play::PlaceToTap(*OneOf(fields), place).empty()) return TapControl();
        Tap(place);
    }
    const std::string& text = OneOf(kTexts);
    Tell("type " + text);
    Touches::Type(text);
    if (Chance(0.3f)) Touches::PressKey(SDLK_BACKSPACE);
    if (Chance(0.5f)) Touches::PressKey(SDLK_RETURN);
    Frames(dice.Whole(1, 10));
}

// A battle needs its time, or none would ever end.
void RandomHand::Wait() {
    const bool isInBattle = BaseGameController::Instance() && Chance(0.5f);
    const int frames = isInBattle ? dice.Whole(600, 3600) : dice.Whole(10, 300);
    Tell("wait " + FormatFloat(static_cast<float>(frames * World::kStep)));
    Frames(frames);
}

void RandomHand::PassTime() {
    using namespace std::chrono;
    const minutes time = Chance(0.5f)   ? minutes(dice.Whole(1, 120))
                         : Chance(0.8f) ? minutes(hours(dice.Whole(2, 30)))
                                        : minutes(days(dice.Whole(2, 15)));
    Tell("later " + std::to_string(time.count()) + " m");
    App::SetInBackground(true);
    CloudWorld::Instance().SkipTime(time);
    App::SetInBackground(false);
    Frames(dice.Whole(0, 30));
}

void RandomHand::Leave() {
    Tell("later 0 m");
    App::SetInBackground(true);
    App::SetInBackground(false);
    Frames(dice.Whole(0, 10));
}

void RandomHand::Switch() {
    static constexpr const char* kSwitches[] = {
        "network off", "network on", "network on",    "cloud slow 3", "cloud refuse", "cloud ok",
        "cloud ok",    "store ask",  "store confirm", "store cancel", "store fail",   "ads ask",
        "ads watch",   "ads skip",   "ads none",      "clock +3h",    "clock +0h"};
    const std::string text = OneOf(kSwitches);
    Tell("set " + text);
    Play::Set(text);
    Frames(1);
}

// ---- the way home ----

// The title or the world map answers touches; in a lesson it may be a single one.
bool IsHome() {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    const std::string top = scenes.GetCurrentScreen();
    if (scenes.IsBusy() || scenes.IsShowLoading()) return false;
    if (top != SceneNameConstants::WORLD_MAP && top != SceneNameConstants::MAIN_MENU) return false;
    bool answers = false;
    Vec2 place;
    scenes.GetRoot(top)->ForEach<Button>(
        [&](Button& button) { answers = answers || Play::PlaceToTap(button.Object(), place).empty(); });
    return answers;
}

std::string RandomHand::GoHome() {
    constexpr int kMost = 400;  // to leave a battle takes three right touches in a row
    for (int i = 0; i < kMost && !hasFailed; ++i) {
        if (IsHome()) return "";
        if (Chance(0.35f)) {
            Tell("back, on the way home");
            Touches::PressBack();
        } else {
            TapOnTheWayHome();
        }
        Frames(40);
    }
    if (hasFailed || IsHome()) return "";
    Screen::SavePicture("stuck.png");
    return "no way leads home, see stuck.png; on the screen:" + Play::ScreensShown();
}

void RandomHand::TapOnTheWayHome() {
    Vec2 place = AnyPlace();
    Selectable* control = ChooseControl(place, true);
    Tell("tap " + (control ? Play::NameOf(control->Object()) : "anywhere") + ", on the way home");
    Touches::Move(0, place, true);
    Frames(1);
    Touches::Move(0, place, false);
}

// ---- where it touches ----

// One that a finger can press now, and where; else the place stays as it was.
Selectable* RandomHand::ChooseControl(Vec2& place, bool prefersWaysOut) {
    static constexpr std::string_view kWaysOut[] = {"QUIT", "CLOSE", "BACK", "EXIT", "YES",  "OK",
                                                    "HOME", "SKIP",  "NEXT", "MAP",  "CLAIM"};
    // While a screen comes or goes, everything is covered.
    SSSceneManager& scenes = SSSceneManager::Instance();
    if (scenes.IsBusy() || scenes.IsShowLoading()) return nullptr;
    std::vector<Selectable*> controls;
    for (Canvas* canvas : Canvas::FromBackToFront())
        canvas->Object().ForEach<Selectable>([&](Selectable& control) { controls.push_back(&control); });
    for (size_t i = controls.size(); i > 1; --i)
        std::swap(controls[i - 1], controls[static_cast<size_t>(dice.Whole(0, static_cast<int>(i)))]);
    // Those of the screen on top first: they are hardly ever covered.
    if (const SceneObject* top = scenes.GetRoot(scenes.GetCurrentScreen()))
        std::stable_partition(controls.begin(), controls.end(),
                              [top](const Selectable* control) { return control->Object().IsInside(*top); });
    if (prefersWaysOut && Chance(0.7f))
        std::stable_partition(controls.begin(), controls.end(), [](const Selectable* control) {
            const std::string name = StringUtils::ToUpper(control->Object().name);
            return std::ranges::any_of(kWaysOut,
                                       [&](std::string_view way) { return name.find(way) != name.npos; });
        });
    for (Selectable* control : controls)
        if (Vec2 found; Play::PlaceToTap(control->Object(), found).empty()) return place = found, control;
    return nullptr;
}

Vec2 RandomHand::AnyPlace() {
    return {dice.Between(0, Screen::Size().x - 1), dice.Between(0, Screen::Size().y - 1)};
}

void RandomHand::Frames(int count) {
    for (int i = 0; i < count && !hasFailed; ++i) Play::Pass(World::Instance().DueSteps(World::kStep));
}

void RandomHand::Tell(const std::string& what) {
    std::printf("%d %s\n", number, what.c_str());
    std::fflush(stdout);
}

}  // namespace

PLAY_STEP(fumble) {
    int touches = 0;
    if (words.size() != 1 || !ParseNumber(words[0], touches)) return "needs the number of touches";
    return RandomHand().Fumble(touches);
}

// "home": it only goes there.
PLAY_STEP(home) { return RandomHand().GoHome(); }
