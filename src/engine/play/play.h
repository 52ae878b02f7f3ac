// A scripted game: a text file that taps, waits and looks at the screen as a player would, one step a line.
//
//     options --map 1              on the first line only: with which options the game is started
//     until WorldMap               an object shows; "until GoldLabel >= 70": a number is reached; either may
//                                  end with the seconds after which it gives up
//     until not PausePopupScene    it shows no longer
//     tap Stage3                   by name, once nothing fades over it, or by point: "tap 640 360"
//     tap Stage3 twice             an impatient finger: again after 0.3 s, whatever lies there by then
//     drag 640 360 300 360
//     finger 0 down 60 670         or a name; it stays there, and other fingers and taps may come beside it
//     finger 0 move 90 670 5       gets there within 5 frames; without the number in one
//     finger 0 up
//     wait 2.5                     seconds of game time; real ones while the game is paused
//     back                         the back key
//     expect GoldLabel 240         it shows, with this text when one is given
//     expect not PausePopupScene
//     expect sound click           it was asked for by the last action
//     expect error Sign-in failed  the last action may log a warning or an error with these words
//     type Ada                     into the text field that has the keyboard
//     kill                         the process ends at once, as a success; NAME.2.play sees what is left
//     set network off              a switch that the game has added; "set log on" shows all of the log
//     set luck 7                   the dice of the screens begin anew: the same chest, whatever came before
//     print GoldLabel              writes the text to standard output
//     shot before.png              a picture of the screen
//     draws 12                     the last picture took at most so many draw calls
//
// "PausePopupScene/close" is the object `close` inside that scene. Actions and the answers of the interface
// take frames but no game steps; only `until` and `wait` let steps pass, one by one, so that the same play
// gives the same battle at every speed. A warning or an error in the log, also one from before the first
// line, ends a play as a failed line does.
//
// A step of a finger takes no more frames than it says, so that the next one can be quick: a slip, or a
// second touch before the game has answered. A "wait" lets the finger rest, and the interface answer.
//
// The game adds steps and switches of its own, each beside its subject: search for PLAY_STEP, PLAY_SWITCH
// and PLAY_TARGET.
#pragma once
#include <functional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/log.h"
#include "engine/core/math.h"

class SceneObject;

class Play {
  public:
    // `runFrame` lets one frame of the game pass, with that many steps.
    explicit Play(std::function<void(int steps)> runFrame);
    ~Play();

    // Empty when every line was fulfilled; else "FILE:LINE: the step: the reason".
    std::string RunFile(const std::string& file);
    std::string RunText(std::string_view file, std::string_view text);

    // What the game adds gets the words behind its name, and answers why it failed, or nothing. A step counts
    // as an action: the interface has its frames to answer.
    using Words = std::vector<std::string_view>;
    using Step = std::string (*)(const Words& words);
    static bool AddStep(std::string_view verb, Step step);
    static bool AddSwitch(std::string_view name, Step set);
    // A name for whatever the game means by it at the moment; none while there is nothing. A tap waits for
    // it.
    using Finder = SceneObject* (*)();
    static bool AddTarget(std::string_view name, Finder find);
    // "network off"
    static std::string Set(std::string_view text);
    // For a step that takes its own time: one frame of the play that runs.
    static void Pass(int steps) { running->runFrame(steps); }

    // What a play means by that name at the moment; none when it does not show.
    static SceneObject* FindShown(std::string_view name);
    // Where a finger has to touch this object, in pixels of the window. Answers why it cannot: outside the
    // screen, covered, switched off; or nothing.
    static std::string PlaceToTap(SceneObject& object, Vec2& place);
    // The screen that the points of a play are meant for.
    static inline Vec2 writtenFor{1280, 720};
    // Off for a game in another language than the play: it knows the numbers of that one, but no words.
    static inline bool readsWords = true;
    // "set luck" has seeded whatever chance decides on the screens from now on.
    static inline bool isLuckChosen = false;
    // What the object shows as text; empty when it has none.
    static std::string ShownText(const SceneObject& object);
    // As a line of a play finds it: with the scene it belongs to.
    static std::string NameOf(const SceneObject& object);
    static std::string ScreensShown();

  private:
    // One step; answers the reason when it fails.
    std::string Do(std::string_view line);
    std::string Until(std::string_view condition);
    std::string Tap(std::string_view where);
    std::string Drag(std::string_view points);
    std::string Finger(Words words);
    void Glide(int finger, Vec2 from, Vec2 to, int frames);
    // The place that a name or two numbers mean; or answers why it cannot be touched.
    std::string Find(const Words& words, Vec2& place);
    std::string Expect(std::string_view what);
    // The reason why it does not hold now, or nothing.
    std::string Check(std::string_view condition);
    void Answer();

    static inline Play* running = nullptr;
    std::function<void(int steps)> runFrame;
    std::string logged;                // the first error that no line has told yet
    std::vector<std::string> allowed;  // what the lines that follow the running action let it log
    std::function<void(Log::Level, std::string_view)> listenerBefore;
    std::set<std::string, std::less<>> sounds;  // asked for by the last action
};

//     PLAY_STEP(grant) { return words.size() == 3 ? Grant(words) : "needs a type, an id and a quantity"; }
#define PLAY_WORD(function, Add, name)                                           \
    static std::string function(const Play::Words&);                             \
    [[maybe_unused]] static const bool k##function = Play::Add(name, &function); \
    static std::string function([[maybe_unused]] const Play::Words& words)
#define PLAY_STEP(verb) PLAY_WORD(PlayStep_##verb, AddStep, #verb)
// A switch whose name is followed by a point, "remote.KEY VALUE", gets KEY as its first word.
#define PLAY_SWITCH(name) PLAY_WORD(PlaySwitch_##name, AddSwitch, #name)
#define PLAY_TARGET(name)                                                                               \
    static SceneObject* PlayTarget_##name();                                                            \
    [[maybe_unused]] static const bool kPlayTarget_##name = Play::AddTarget(#name, &PlayTarget_##name); \
    static SceneObject* PlayTarget_##name()
