// What a great kill pays is not only a number: coins burst out of the place and fly to the counter, which
// counts each when it arrives. The player can spend them at once, so all are counted while he sees prices.
#pragma once
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"

class FlyingCoins final : public Component {
  public:
    static void Describe(Type<FlyingCoins>& t);
    Ref<SceneObject> coin;  // the model of what flies
    Ref<SceneObject> icon;  // where it goes
    Sound sound;            // of each that arrives

    // So much will come with the next burst.
    static void AddToNextBurst(int gold);
    // From that place on the field; nothing where gold is not counted.
    static void Burst(Vec2 place);
    // Those that still fly, too.
    static void CountFlyingGold();
    // What the counter does not show yet.
    static int GoldNotCountedYet() { return instance ? instance->promised : 0; }

    void OnWake() override { instance = this; }
    void Frame() override;
    void OnDisable() override { End(); }

  private:
    void End();
    void Count(int landed);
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
    int promised = 0;
};
