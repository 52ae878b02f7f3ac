// What has just come, or changed, has to be seen before it can be meant: until then it rests, and takes no
// press. It looks the same.
#pragma once
#include "engine/core/math.h"

class SceneObject;

class TouchDelay {
  public:
    // For everything on this object, which has just come: a touch means what it covers. A finger that goes on
    // touching has to pause before it is answered there.
    static void Begin(SceneObject& object, float seconds);
    // For what a hand knows by heart, and which has come so many pixels away from where he expects it. At
    // first a touch means what it covers, then what would lie there if it stood where he expects it, unless
    // the finger lies nearer to the middle of what it shows. A touch that could mean either presses none.
    static void BeginForMoved(SceneObject& object, Vec2 away);
    static constexpr double kUnseen = 0.45;  // seconds until a finger can mean what has moved
    // For the moving content of a list, in each frame: the touch that stops it presses nothing there.
    static void BeginWhileMoving(SceneObject& object);
    // For the control whose click is being answered, when that has used something up.
    static void BeginForClicked();
    // The same for a double tap of what the second click would switch back: nobody touches twice to have
    // nothing.
    static void BeginForToggled();
    // What is on this object only goes on talking: it takes the touches of a finger in a hurry, too.
    static void Exempt(SceneObject& object);
    // Seconds since the player last clicked a control or pressed back: what comes much later, he has not
    // called.
    static double SecondsSinceClick();
    static double SecondsSinceBackKey();  // of the back key alone
    // Where he clicked, while what he gets for it can still be on its way: in pixels of the window. Else the
    // middle.
    static Vec2 PlaceOfLastClick();
    // What comes next has a cause of its own, whatever he has pressed just now.
    static void ForgetLastClick();
};
