// What a great kill pays is not only a number: coins burst out of the place and fly to the counter, which has
// counted them already.
#pragma once
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"

class FlyingCoins final : public Component {
  public:
    static void Describe(Type<FlyingCoins>& t);
    Ref<SceneObject> coin;  // the model of what flies
    Ref<SceneObject> icon;  // where it goes
    Sound sound;            // of each that arrives

    // From that place on the field; nothing where gold is not counted.
    static void Burst(Vec2 place);

    void OnWake() override { instance = this; }
    void Frame() override;
    void OnDisable() override { End(); }

  private:
    void End();
    struct Coin {
        Ref<SceneObject> object;
        Vec2 landing;  // from the icon, as `start`
        float height = 0;
    };
    static inline Ref<FlyingCoins> instance;
    std::vector<Coin> coins;
    Vec2 start;
    float age = -1;  // below 0: none fly
    int arrived = 0;
};
