// A scripted game: a text file that taps, waits and looks at the screen as a player would, one step a line.
//
//     options --map 1              on the first line only: with which options the game is started
//     until WorldMap               an object shows; "until GoldLabel >= 70": a number is reached; either may
//                                  end with the seconds after which it gives up
//     tap Stage3                   by name, or by point on the reference screen: "tap 640 360"
//     drag 640 360 300 360
//     wait 2.5                     seconds of game time; real ones while the game is paused
//     back                         the back key
//     expect GoldLabel 240         it shows, with this text when one is given
//     expect not PausePopupScene
//     expect sound click           it was asked for by the last action
//     print GoldLabel              writes the text to standard output
//     shot before.png              a picture of the screen
//
// "PausePopupScene/close" is the object `close` inside that scene. Actions and the answers of the interface
// take frames but no game steps; only `until` and `wait` let steps pass, one by one, so that the same play
// gives the same battle at every speed. An error in the log, also one from before the first line, ends a play
// as a failed line does.
#pragma once
#include <functional>
#include <set>
#include <string>
#include <string_view>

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

    // Where a finger has to touch this object, in pixels of the window. Answers why it cannot: outside the
    // screen, covered, switched off; or nothing.
    static std::string PlaceToTap(SceneObject& object, Vec2& place);
    // What the object shows as text; empty when it has none.
    static std::string ShownText(const SceneObject& object);

  private:
    // One step; answers the reason when it fails.
    std::string Do(std::string_view line);
    std::string Until(std::string_view condition);
    std::string Tap(std::string_view where);
    std::string Drag(std::string_view points);
    std::string Expect(std::string_view what);
    // The reason why it does not hold now, or nothing.
    std::string Check(std::string_view condition);
    void Answer();

    std::function<void(int steps)> runFrame;
    std::string logged;  // the first error that no line has told yet
    std::function<void(Log::Level, std::string_view)> listenerBefore;
    std::set<std::string, std::less<>> sounds;  // asked for by the last action
};
