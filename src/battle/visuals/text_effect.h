// The word that jumps up over a fighter: a critical hit, a headshot, the sound of a killing blow.
#pragma once
#include "battle/effects/base_effect.h"
#include "engine/canvas/canvas.h"

ENUM(TEXT_TYPE, EXPLODE, MAGIC, BOW, MELEE, CRIT, HEADSHOT, ATK_SPEED)

class TextEffect : public BaseEffect {
  public:
    // Each kind shows one of its words, in its colour.
    std::vector<std::string> explodeText, magicText, bowText, meleeText, critText, headshotText, atkSpeedText;
    std::vector<Color> colors;  // by TEXT_TYPE
    Ref<Label> word;
    static void Describe(Type<TextEffect>& t);

    using BaseEffect::Init;
    void Init(TEXT_TYPE type);
    // Takes one from the pool for that place, unless another word has just come up near it.
    static void Show(TEXT_TYPE type, Vec2 position);
};
