// What the battlefield tells the player: the banners of the last wave and of a boss, the lives that a guest
// has cost, and what somebody says.
#pragma once
#include "battle/effects/base_effect.h"
#include "engine/audio/audio.h"
#include "engine/canvas/canvas.h"

class BaseUnit;

class FinalWaveEffect final : public BaseEffect {
  public:
    static void Describe(Type<FinalWaveEffect>& t);
    Sound finalWave;
    static FinalWaveEffect* Shown();  // none while none is
    using BaseEffect::Init;
    void Init() override;
};

// The face and the name of a boss who has just come.
class BossBanner final : public BaseEffect {
  public:
    static void Describe(Type<BossBanner>& t);
    Ref<SpriteRenderer> face;
    Ref<Label> bossName;
    Sound fanfare;
    static BossBanner* Shown();  // none while none is
    using BaseEffect::Init;
    void Init(Vec2 position, const BaseUnit& boss);
};

// A heart breaks where a guest has got through.
class LifeLostEffect final : public BaseEffect {
  public:
    static void Describe(Type<LifeLostEffect>& t);
    Ref<Label> number;

    using BaseEffect::Init;
    void Init(Vec2 position, int lives);
};

// A speech bubble; its animator puts it on the chosen side.
class DialogEffect final : public BaseEffect {
  public:
    enum class DIALOG_POSITION { UP_LEFT, UP_RIGHT, BOTTOM_LEFT, BOTTOM_RIGHT };
    static void Describe(Type<DialogEffect>& t);
    Color dialogColor, textColor;
    Ref<Label> myText;
    std::string content;

    using BaseEffect::Init;
    void Init(std::string text);
    void Init(std::string text, DIALOG_POSITION pos, Color bubble, Color letters, float time);
    void Init(Vec2 position, std::string text, DIALOG_POSITION pos, Color bubble, Color letters, float time);
    void SetText(std::string text);
};
