// Changes to objects at keyed moments, written as text: what sprite animators and cut-scenes play.
//
//     leaf turn 0 -10                 OBJECT CHANNEL SECONDS VALUES... [EASE, of the way from the key before]
//     leaf turn 0.4 10 OutBack
//     dragon play 1.2 fly loop
//     call 0.3 Ready                  an action of the object that plays, or of those above it
//
// OBJECT is the name of an object below the one that plays, or "self". Channels: move X Y, turn DEGREES,
// scale X [Y], alpha A, tint RRGGBB, picture NAME, show on|off, play ANIMATION [loop]. Nothing is touched
// before its first key.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/tween.h"
#include "engine/draw/draw.h"

class Graphic;

ENUM(KeyChannel, move, turn, scale, alpha, tint, picture, show, play)

struct KeyedClip {
    struct Key {
        float time = 0;
        Color value;  // its numbers, as many as the channel has
        const Sprite* sprite = nullptr;
        std::string animation;
        bool loops = false;
        Ease ease = Ease::Linear;
    };
    struct Track {
        std::string object;
        KeyChannel channel = KeyChannel::move;
        std::vector<Key> keys;  // by time
    };
    struct Call {
        std::string action;
        float time = 0;
    };
    float length = 0;  // grows with what it holds
    std::vector<Track> tracks;
    std::vector<Call> calls;  // by time

    // Adds a line of the text; answers what is wrong with it, or nothing.
    std::string Read(const std::vector<std::string_view>& words);
};

// Hands on the words of each line of a file below content/; `read` answers what is wrong with them, or
// nothing.
void ReadClipLines(
    const std::string& path,
    const std::function<std::string(const std::vector<std::string_view>& words, int line)>& read);

// Calls an action without values, found as scene files find it: on this object, then on its parents. False
// when there is none.
bool CallAction(SceneObject& from, std::string_view name);

// A clip at work on the objects below one.
class ClipPlayer {
  public:
    // With `isDrawnOnly`, pictures are moved, turned, scaled and faded where they are drawn, while their
    // objects stay as the game places them; the next clip finds them as if nothing had happened.
    void Begin(const KeyedClip& clip, SceneObject& root, bool isDrawnOnly);
    // Shows everything as it is at this time; animations start when it passes their key.
    void Show(float time);
    void Rewind() { shown = -1, nextCall = 0; }
    // The next action whose moment lies before this time, each once; none when there is no more.
    const std::string* NextCall(float before) {
        if (!clip || nextCall >= clip->calls.size() || clip->calls[nextCall].time >= before) return nullptr;
        return &clip->calls[nextCall++].action;
    }

  private:
    // What a track moves, with what is drawn there: that lives as long as its object.
    struct Target {
        Ref<SceneObject> object;
        Visual* visual = nullptr;
        Graphic* graphic = nullptr;
    };
    void Show(const KeyedClip::Track& track, const Target& target, SceneObject& object, float time);

    const KeyedClip* clip = nullptr;
    std::vector<Target> targets;  // one for each track
    bool isDrawnOnly = false;
    float shown = -1;
    size_t nextCall = 0;
};
