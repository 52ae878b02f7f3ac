/*
 * Runs a script line by line against the living game and answers with the first failure as text;
 * an empty string means success throughout. RunText cleans each line and hands it to Do, which
 * looks at the scene or moves fingers and lets frames pass through `runFrame`. Meanwhile the log
 * listener keeps the first error that is not allowed in `logged`; waiting loops stop once it is
 * filled, and RunText turns it into the failure of the running line. Steps, switches and targets
 * that the game adds lie in tables shared by the whole process.
 */
#include "engine/play/play.h"

#include <cctype>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <map>
#include <sstream>

#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"
#include "engine/core/random.h"
#include "engine/core/strings.h"
#include "engine/scene/world.h"
#include "engine/storage/preferences.h"

namespace {

constexpr double kPatience = 60;  // seconds of frames that `until` waits
constexpr int kAnswer = 24;       // frames after an action: a button's delay, a popup's or screen's opening
constexpr int kFading = 30;       // frames that a loading screen or a popup takes to fade away
constexpr int kDragFrames = 12;
constexpr int kImpatience = 18;  // frames from one press to the next: just when most popups have come

// "3,120 / 5,000" is 3120; false when the text shows no number.
bool FirstNumber(std::string_view text, double& number) {
    // Gathers the first run of digits and skips commas within it. A minus counts only in front,
    // and one that no number follows is dropped: "- 5" gives 5. A point counts only after
    // something gathered, and those at the end are cut off, so "Level 3." gives 3.
    std::string digits;
    for (char c : text) {
        bool isPart = std::isdigit(static_cast<unsigned char>(c)) || (c == '.' && !digits.empty()) ||
                      (c == '-' && digits.empty());
        if (isPart)
            digits += c;
        else if (digits == "-")
            digits.clear();
        else if (!digits.empty() && c != ',')
            break;
    }
    while (digits.ends_with('.')) digits.pop_back();
    return ParseNumber(digits, number);
}

std::string WithoutTags(const std::string& text) {
    // The flag is set before the character is copied and cleared after it, which leaves out both
    // brackets. A "<" that is not closed swallows the rest of the text.
    std::string plain;
    bool isInTag = false;
    for (char c : text) {
        if (c == '<') isInTag = true;
        if (!isInTag) plain += c == '\n' ? ' ' : c;
        if (c == '>') isInTag = false;
    }
    return std::string(Trim(plain));
}

bool IsNamed(const SceneObject& object, const std::vector<std::string_view>& path) {
    // The last word must be the object's own name; the words before it must turn up among its
    // ancestors in that order, with others in between if need be. "Shop/close" finds `close` in
    // Shop > Panel > close.
    if (object.name != path.back()) return false;
    size_t left = path.size() - 1;
    for (const SceneObject* o = object.Parent(); o && left > 0; o = o->Parent())
        if (o->name == path[left - 1]) --left;
    return left == 0;
}

// The last one in tree order lies on top. Most of a game's objects are in closed screens and on closed pages.
SceneObject* FindLast(SceneObject& object, const std::vector<std::string_view>& path, bool mustShow) {
    // Leaves out the whole branch below a switched-off object, which also keeps the search short.
    if (mustShow && !object.IsActive()) return nullptr;
    // Children come before the object itself, so of a parent and a child with the same name the
    // child is found.
    for (int i = object.ChildCount(); i-- > 0;)
        if (SceneObject* found = FindLast(object.Child(i), path, mustShow)) return found;
    return IsNamed(object, path) ? &object : nullptr;
}

// The map lives inside the function because the macros register from static initializers of other
// source files, which may run before a map at file level is built. Its keys are views: a name must
// last as long as the process, as the literals of the macros do.
std::map<std::string_view, Play::Finder>& Targets() {
    static std::map<std::string_view, Play::Finder> targets;
    return targets;
}

std::string WhyNotShown(std::string_view name) {
    // Searches a second time, now through switched-off objects too, to tell a closed screen from a
    // misspelt name.
    const bool exists = FindLast(World::Instance().Root(), Split(name, '/'), false);
    return (exists ? "nothing shows of " : "there is no ") + std::string(name);
}

// On a screen of another shape: what lies at an edge stays there, all else as far from the middle.
Vec2 OnScreen(Vec2 point) {
    // Brings the intended screen to units in which it measures at least 1280 by 720: 2560 by 1440
    // becomes 1280 by 720, while 1600 by 720 stays. The points of a play are read in these units.
    const Vec2 written = Play::writtenFor / std::min(Play::writtenFor.x / 1280, Play::writtenFor.y / 720);
    const Vec2 wider = Canvas::ReferenceSize() - written;
    // With 1280 units written and 1600 there, `more` is 320: 100 lies in the first sixth and
    // stays, 640 moves by half to 800, and 1200 lies in the last sixth and becomes 1520.
    auto moved = [](float at, float size, float more) {
        return at < size / 6 ? at : at > size * 5 / 6 ? at + more : at + more / 2;
    };
    return Vec2{moved(point.x, written.x, wider.x), moved(point.y, written.y, wider.y)} *
           Canvas::PixelsPerUnit();
}

using AddedSteps = std::map<std::string_view, Play::Step>;
AddedSteps& Steps() {
    static AddedSteps steps;
    return steps;
}
AddedSteps& Switches() {
    static AddedSteps switches;
    return switches;
}

// The touch of a finger that has not been lifted.
const Touch* Held(int finger) {
    for (const Touch& touch : Touches::All())
        if (touch.finger == finger && touch.isDown) return &touch;
    return nullptr;
}

// A play may tap beside a finger that rests.
int FreeFinger() {
    // The lowest number that is not down: while finger 0 rests, a tap uses 1.
    int finger = 0;
    while (Held(finger)) ++finger;
    return finger;
}

std::string_view WithoutComment(std::string_view line) {
    // Only a "#" at the beginning or after a space opens a comment, so a name like "Item#3" stays
    // whole. After a cut, nothing is left to find and the loop ends.
    for (size_t at = line.find('#'); at != line.npos; at = line.find('#', at + 1))
        if (at == 0 || std::isspace(static_cast<unsigned char>(line[at - 1]))) line = line.substr(0, at);
    return Trim(line);
}

// What the `expect error` lines say that stand between this action and the next.
std::vector<std::string> ErrorsAllowedAfter(const std::vector<std::string_view>& lines, size_t action) {
    constexpr std::string_view kStep = "expect error ";
    std::vector<std::string> texts;
    // Gathered before the action runs, since the listener has to judge an error the moment it is
    // logged. Empty lines, comments and other `expect` lines do not end the search; the next line
    // of any other kind does.
    for (size_t i = action + 1; i < lines.size(); ++i) {
        std::string_view line = WithoutComment(lines[i]);
        if (!line.empty() && !line.starts_with("expect ")) break;
        if (line.starts_with(kStep)) texts.emplace_back(Trim(line.substr(kStep.size())));
    }
    return texts;
}

}  // namespace

// The first entry of a name stays; adding it again changes nothing and answers false.
bool Play::AddStep(std::string_view verb, Step step) { return Steps().emplace(verb, step).second; }
bool Play::AddSwitch(std::string_view name, Step set) { return Switches().emplace(name, set).second; }
bool Play::AddTarget(std::string_view name, Finder find) { return Targets().emplace(name, find).second; }

std::string Play::Set(std::string_view text) {
    // At least two words are required, so a switch finds a word at index 0 without checking.
    Words words = ::Words(text);
    if (words.size() < 2) return "needs a name and a value";
    const size_t point = words[0].find('.');
    auto found = Switches().find(words[0].substr(0, point));
    if (found == Switches().end()) {
        std::string reason = "there is no such switch, only";
        for (const auto& entry : Switches()) (reason += ' ') += entry.first;
        return reason;
    }
    // "network off" hands on "off" alone; "remote.KEY VALUE" finds `remote` and hands on "KEY" and
    // "VALUE".
    if (point == std::string_view::npos)
        words.erase(words.begin());
    else
        words[0].remove_prefix(point + 1);
    return found->second(words);
}

PLAY_SWITCH(log) {
    if (words[0] != "on" && words[0] != "off") return "is on or off";
    Log::IsTest = words[0] == "on";
    return "";
}

PLAY_SWITCH(luck) {
    int seed = 0;
    if (!ParseNumber(words[0], seed)) return "is a whole number";
    otherDice.Seed(static_cast<uint64_t>(seed));
    Play::isLuckChosen = true;
    return "";
}

Play::Play(std::function<void(int steps)> runFrame) : runFrame(std::move(runFrame)) {
    // Pass goes through this pointer, so it may be called only while a Play lives. The listeners
    // below hold `this` as well, and the destructor has to take them away.
    running = this;
    listenerBefore = std::exchange(Log::listener, [this](Log::Level level, std::string_view line) {
        // Only the first error is kept, as later ones often follow from it. RunText empties the
        // text when it reports it.
        if (level == Log::Level::Info || !logged.empty()) return;
        if (std::none_of(allowed.begin(), allowed.end(),
                         [&](const std::string& text) { return line.find(text) != line.npos; }))
            logged = "the log says: " + std::string(line);
    });
    Audio::asked += {nullptr, "Play", [this](std::string_view name) { sounds.emplace(name); }};
}
Play::~Play() {
    running = nullptr;
    isLuckChosen = false;
    // Puts back the listener that the constructor replaced; plays that overlap would have to end
    // in the reverse order of their beginning.
    Log::listener = listenerBefore;
    Audio::asked -= {nullptr, "Play", {}};
}

std::string Play::RunFile(const std::string& file) {
    std::ifstream stream(file);
    // On some systems a directory can be opened as a stream. It would then read as an empty text,
    // and a play without lines succeeds.
    if (!stream || std::filesystem::is_directory(file)) return file + ": cannot be read";
    std::stringstream text;
    text << stream.rdbuf();
    return RunText(file, text.str());
}

std::string Play::RunText(std::string_view file, std::string_view text) {
    std::string failure;
    bool isFirst = true;
    std::vector<std::string_view> lines = Split(text, '\n');
    for (size_t i = 0; i < lines.size() && failure.empty(); ++i) {
        std::string_view line = WithoutComment(lines[i]);
        // `isFirst` stays true over comments and empty lines, so the options may stand below a
        // heading. Further down, "options" goes to Do like any other verb.
        if (line.empty() || (isFirst && line.starts_with("options "))) continue;
        isFirst = false;
        allowed = ErrorsAllowedAfter(lines, i);
        std::string reason = Do(line);
        // A step's own reason goes before a logged error; the log is asked only when the step
        // succeeded.
        if (reason.empty()) reason = std::exchange(logged, "");
        if (!reason.empty())
            failure =
                std::string(file) + ":" + std::to_string(i + 1) + ": " + std::string(line) + ": " + reason;
    }
    return failure;
}

std::string Play::Do(std::string_view line) {
    size_t space = std::min(line.find(' '), line.size());
    std::string_view verb = line.substr(0, space), rest = Trim(line.substr(space));
    if (verb == "expect") return Expect(rest);
    if (verb == "print") {
        SceneObject* object = FindShown(rest);
        if (!object) return WhyNotShown(rest);
        std::printf("%s\n", ShownText(*object).c_str());
        std::fflush(stdout);
        return "";
    }
    if (verb == "shot") {
        std::filesystem::path folder = std::filesystem::path(rest).parent_path();
        std::error_code error;
        // A failure here is not reported by itself; it shows when the picture cannot be written.
        if (!folder.empty()) std::filesystem::create_directories(folder, error);
        runFrame(0);
        return Screen::SavePicture(std::string(rest)) ? "" : "the picture could not be written";
    }
    if (verb == "draws") {
        float most = 0;
        if (!ParseNumber(rest, most)) return "needs a number of draw calls";
        const int calls = Screen::DrawCalls();
        if (calls == 0) return "needs a shot before it";
        return static_cast<float>(calls) <= most
                   ? ""
                   : "the picture took " + std::to_string(calls) + " draw calls";
    }

    // The verbs above only look, so a `print` or `shot` may stand between an action and its
    // "expect sound". From here on each verb begins a new record, `until` and `wait` too.
    sounds.clear();
    if (verb == "until") return Until(rest);
    if (verb == "tap") return Tap(rest);
    if (verb == "drag") return Drag(rest);
    if (verb == "finger") return Finger(::Words(rest));
    if (verb == "back") {
        Touches::PressBack();
        Answer();
        return "";
    }
    if (verb == "wait") {
        double seconds = 0;
        if (!ParseNumber(rest, seconds) || seconds < 0) return "needs a number of seconds";
        // Ends early at the first error; the empty answer lets RunText report that one.
        for (uint64_t left = World::StepsIn(seconds); left > 0 && logged.empty(); --left) runFrame(1);
        return "";
    }
    if (verb == "type") {
        if (!InputField::Focused()) return "no text field has the keyboard";
        Touches::Type(rest);
        Answer();
        return "";
    }
    if (verb == "kill") {
        // A play's seconds take no time. In real ones, what the game has given to the disk would be there.
        Preferences::Instance().WaitForDisk();
        // _Exit runs no destructors and need not write out buffered output, so all open streams
        // are flushed by hand.
        std::fflush(nullptr);
        std::_Exit(0);
    }
    if (verb == "set") return Set(rest);
    // Looked up last: an added step named like a verb above is not reached.
    auto added = Steps().find(verb);
    if (added == Steps().end()) return "there is no such step";
    std::string reason = added->second(::Words(rest));
    if (reason.empty()) Answer();
    return reason;
}

std::string Play::Until(std::string_view condition) {
    // The seconds stand last: "WorldMap 90", "GoldLabel >= 70 90".
    std::vector<std::string_view> words = ::Words(condition);
    const bool isGone = words.size() > 1 && words[0] == "not";
    if (isGone) words.erase(words.begin());
    double patience = kPatience;
    // Only two or four words can end in seconds. In "GoldLabel >= 70" the 70 is the third word and
    // stays part of the condition; in "GoldLabel >= 70 90" the 90 is taken off.
    if ((words.size() == 2 || words.size() == 4) && ParseNumber(words.back(), patience)) words.pop_back();
    if (words.size() != 1 && words.size() != 3) return "needs a name, or a name, a comparison and a number";
    std::string text(words[0]);
    for (size_t i = 1; i < words.size(); ++i) text += " " + std::string(words[i]);

    auto check = [&] { return isGone ? Expect("not " + text) : Check(text); };
    // The check comes before the frame, so a condition that holds already costs no time. The
    // patience counts game steps, not real seconds.
    for (double left = patience; left > 0 && logged.empty(); left -= World::kStep) {
        // Why it does not show is looked for once, at the end.
        if ((isGone || FindShown(words[0])) && check().empty()) return "";
        runFrame(1);
    }
    return logged.empty() ? check() + " after " + FormatFloat(static_cast<float>(patience)) +
                                " s; on the screen:" + ScreensShown()
                          : "";
}

std::string Play::Check(std::string_view condition) {
    size_t space = std::min(condition.find(' '), condition.size());
    std::string_view name = condition.substr(0, space), wanted = Trim(condition.substr(space));
    SceneObject* object = FindShown(name);
    if (!object) return WhyNotShown(name);
    if (wanted.empty()) return "";
    std::string shown = ShownText(*object);

    // Two words, a known comparison and a number are compared as numbers; anything else must equal
    // the shown text exactly. For "240 gold", "= 240" holds but plain "240" does not. Without
    // `readsWords`, plain text passes unchecked, even when it is a number.
    std::vector<std::string_view> words = ::Words(wanted);
    double number = 0, shownNumber = 0;
    static constexpr std::string_view kComparisons[] = {">=", "<=", ">", "<", "="};
    auto comparison = std::find(std::begin(kComparisons), std::end(kComparisons), words[0]);
    if (words.size() != 2 || comparison == std::end(kComparisons) || !ParseNumber(words[1], number))
        return shown == wanted || !readsWords ? "" : "it shows \"" + shown + "\"";
    if (!FirstNumber(shown, shownNumber)) return "it shows no number but \"" + shown + "\"";
    // In the order of kComparisons, as the place found there is the index here.
    bool holds[] = {shownNumber >= number, shownNumber <= number, shownNumber > number, shownNumber < number,
                    shownNumber == number};
    return holds[comparison - std::begin(kComparisons)] ? "" : "it shows \"" + shown + "\"";
}

std::string Play::Expect(std::string_view what) {
    if (what.starts_with("error ")) return "";  // it has had its say while the action ran
    if (what.starts_with("sound ")) {
        std::string_view name = Trim(what.substr(6));
        if (sounds.contains(name)) return "";
        return sounds.empty() ? "no sound was asked for"
                              : "only these were asked for: " + Join({sounds.begin(), sounds.end()}, ", ");
    }
    if (what.starts_with("not ")) {
        const std::string_view condition = Trim(what.substr(4));
        const bool shows = FindShown(condition.substr(0, condition.find(' ')));
        // Check would let any plain text pass in another language, and its opposite would then
        // fail each time. So a condition with more than a name is passed over, comparisons
        // included.
        if (!readsWords && condition.find(' ') != condition.npos) return "";
        return shows && Check(condition).empty() ? "it is so" : "";
    }
    return what.empty() ? "needs a name" : Check(what);
}

SceneObject* Play::FindShown(std::string_view name) {
    // A target goes before objects of the same name, and its answer is final: when it gives none,
    // the tree is not searched.
    if (auto added = Targets().find(name); added != Targets().end()) return added->second();
    return FindLast(World::Instance().Root(), Split(name, '/'), true);
}

std::string Play::Find(const Words& words, Vec2& place) {
    if (words.size() == 2 && ParseNumber(words[0], place.x) && ParseNumber(words[1], place.y)) {
        place = OnScreen(place);
        const bool isOnScreen = Rect{0, 0, Screen::Size().x, Screen::Size().y}.Contains(place);
        return isOnScreen ? "" : "it lies outside the screen";
    }
    if (words.size() != 1) return "needs a name or two numbers";
    // Only a target is waited for, with game steps passing; an ordinary name must show at once.
    if (Targets().contains(words[0]))
        if (std::string reason = Until(words[0]); !reason.empty()) return reason;
    // Up to 30 frames without game steps, so 31 looks, give a fading cover time to go. The object
    // is searched anew each time because a frame may have closed or replaced it.
    for (int left = kFading;; --left) {
        SceneObject* object = FindShown(words[0]);
        if (!object) return WhyNotShown(words[0]);
        std::string reason = PlaceToTap(*object, place);
        if (reason.empty() || left == 0) return reason;
        runFrame(0);
    }
}

std::string Play::Tap(std::string_view where) {
    Words words = ::Words(where);
    const bool isTwice = !words.empty() && words.back() == "twice";
    if (isTwice) words.pop_back();
    Vec2 place;
    if (std::string reason = Find(words, place); !reason.empty()) return reason;
    const int finger = FreeFinger();
    // The lift is only noted here; the frames that follow let the game see it.
    auto touch = [&] {
        Touches::Move(finger, place, true);
        runFrame(0);
        Touches::Move(finger, place, false);
    };
    touch();
    if (isTwice) {
        // One frame passed inside the first touch and 17 pass here: 18 from press to press. The
        // place is not looked up again, so the second press hits whatever has come there.
        for (int i = 1; i < kImpatience; ++i) runFrame(0);
        touch();
    }
    Answer();
    return "";
}

std::string Play::Drag(std::string_view points) {
    std::vector<std::string_view> words = ::Words(points);
    Vec2 from, to;
    if (words.size() != 4 || !ParseNumber(words[0], from.x) || !ParseNumber(words[1], from.y) ||
        !ParseNumber(words[2], to.x) || !ParseNumber(words[3], to.y))
        return "needs four numbers";
    // Unlike the place of a tap by point, neither end is checked to lie on the screen.
    from = OnScreen(from), to = OnScreen(to);
    const int finger = FreeFinger();
    Touches::Move(finger, from, true);
    runFrame(0);
    Glide(finger, from, to, kDragFrames);
    for (int i = 0; i < kDragFrames; ++i) runFrame(0);  // it rests before it lifts, so that nothing is flung
    Touches::Move(finger, to, false);
    Answer();
    return "";
}

// "0 down HeroButton0", "1 down 455 540", "1 move 467 540", "1 move 900 540 5", "1 up"
std::string Play::Finger(Words words) {
    int finger = 0;
    if (words.size() < 2 || !ParseNumber(words[0], finger) || finger < 0)
        return "needs the number of a finger, and down, move or up";
    const std::string_view what = words[1];
    words.erase(words.begin(), words.begin() + 2);
    const Touch* touch = Held(finger);
    // `down` needs a free finger, everything else one that is held.
    if (what == "down" ? touch != nullptr : !touch) return touch ? "it is down already" : "it is not down";
    Vec2 place = touch ? touch->position : Vec2{};
    if (what == "down") {
        if (std::string reason = Find(words, place); !reason.empty()) return reason;
        Touches::Move(finger, place, true);
    } else if (what == "move") {
        int frames = 1;
        // A count of frames is recognized only behind two other words, as in "900 540 5"; a move
        // to a name takes one frame.
        if (words.size() == 3 && ParseNumber(words[2], frames) && frames > 0) words.pop_back();
        const Vec2 from = place;
        if (std::string reason = Find(words, place); !reason.empty()) return reason;
        Glide(finger, from, place, frames);
        // Glide has let its frames pass already; the one at the end would make the move longer
        // than the line says.
        return "";
    } else if (what == "up" && words.empty()) {
        Touches::Move(finger, place, false);
    } else {
        return "knows down, move and up";
    }
    runFrame(0);
    return "";
}

void Play::Glide(int finger, Vec2 from, Vec2 to, int frames) {
    // Starts at 1 because the finger is at `from` already: with 5 frames it goes to 1/5, 2/5 and
    // so on, and the last lands on `to`.
    for (int i = 1; i <= frames; ++i) {
        Touches::Move(finger, Lerp(from, to, static_cast<float>(i) / static_cast<float>(frames)), true);
        runFrame(0);
    }
}

void Play::Answer() {
    // Frames without game steps, so the interface can react while the battle stands still.
    for (int i = 0; i < kAnswer && logged.empty(); ++i) runFrame(0);
}

std::string Play::PlaceToTap(SceneObject& object, Vec2& place) {
    if (!object.IsActive()) return "it is switched off";
    Canvas* canvas = object.GetInParents<Canvas>();
    // Under a canvas the middle of the object's rectangle counts; otherwise its position as the
    // main camera sees it.
    if (canvas) {
        place = canvas->ToScreen(object).Apply(object.LocalRect().Center());
    } else {
        Camera* camera = Camera::Main();
        if (!camera) return "no camera sees it";
        place = camera->WorldToScreen(object.WorldPosition());
    }
    Vec2 size = Screen::Size();
    if (!Rect{0, 0, size.x, size.y}.Contains(place)) return "it lies outside the screen";

    Selectable* hit = Touches::SelectableAt(place);
    // Either may lie inside the other: a label in a button is as good a name as the button, and so
    // is a panel around it. For an object without a canvas, any control at the place is a cover.
    if (canvas && hit && (hit->Object().IsInside(object) || object.IsInside(hit->Object())))
        return hit->isInteractable ? "" : "it cannot be pressed now";
    if (hit) return NameOf(hit->Object()) + " covers it";
    const SceneObject* top = Touches::ObjectAt(place);
    // An object of the world needs nothing but a free view, while one on a canvas needs a control
    // to take the touch.
    if (!canvas && !top) return "";
    if (top && !top->IsInside(object) && !object.IsInside(*top)) return NameOf(*top) + " covers it";
    return "it is no control";
}

std::string Play::ShownText(const SceneObject& object) {
    Label* label = object.GetInChildren<Label>();
    if (!label) return "";
    // Verbatim text keeps its tags and line breaks; all other text is translated first and then
    // stripped, so a play compares what a reader would see.
    if (label->isVerbatim) return label->Text();
    return WithoutTags(Label::translate ? Label::translate(label->Text()) : label->Text());
}

std::string Play::NameOf(const SceneObject& object) {
    // Ends as the outermost ancestor with a canvas, the root left out. When that is the object
    // itself, or there is none, the bare name is enough.
    const SceneObject* top = &object;  // the scene it belongs to
    for (const SceneObject* o = &object; o->Parent(); o = o->Parent())
        if (o->Get<Canvas>()) top = o;
    return top == &object ? object.name : top->name + "/" + object.name;
}

std::string Play::ScreensShown() {
    std::string names;
    // Each name brings its own space in front, since Until appends the list directly behind a
    // colon.
    World::Instance().Root().ForEach<Canvas>([&](Canvas& canvas) { names += " " + canvas.Object().name; });
    return names.empty() ? " nothing" : names;
}
