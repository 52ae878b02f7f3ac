// What a player gains flies from its picture to its counter, which counts up: at once, or when he next sees a
// counter of that thing. The counter always holds the true amount; meanwhile another stands in for it, above
// whatever popup covers it.
#pragma once
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"

class CountsGains final : public Component {
  public:
    // What time has brought since the program began is no gain: the counter only counts it up.
    int regained = 0;
    static void Describe(Type<CountsGains>& t);
    void OnEnable() override;
    void Frame() override;
    void OnDisable() override { End(); }
    // Something is on its way.
    bool IsCounting() const { return age >= 0; }
    // One of them shows how much there is of the thing with that picture.
    static bool IsCounted(const Sprite* thing);
    // A button is about to answer, and the things on its card may be gone when they are paid.
    static void NoteThingsBeside(const SceneObject& button);
    // The same for one that the card shows by a picture of its own.
    static void NoteThing(const Sprite* thing, const SceneObject& picture);

  private:
    void Begin(double first, double last);
    void TakeOff();
    void LeaveTitles();
    Vec2 PlaceOfThing() const;  // in pixels of the window
    void Show(float time);
    void End();

    Ref<Label> amount;
    Ref<SceneObject> lit;  // what stands in for the counter
    Ref<Label> counting;   // its label
    Ref<Image> icon, litIcon;
    Ref<SceneObject> flier;  // the model of what flies
    Sound sound;             // of each that arrives

    struct Flight {
        Ref<SceneObject> object;
        Vec2 start, burst;  // from the icon
    };
    std::vector<Flight> flights;
    Vec2 aside;  // from the counter to what stands in for it
    double shownSince = 0;
    std::string seen;
    double from = 0, to = 0;
    float age = -1;  // below 0: nothing is being counted
    int count = 0, arrived = 0;
    int framesToWait = 0;  // for the window that shows what was gained
};
