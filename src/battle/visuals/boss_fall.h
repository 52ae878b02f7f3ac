// A boss falls, and the whole field feels it: the ground shakes, everybody is thrown up and looks at him, and
// his gold flies to the counter.
#pragma once
#include "battle/effects/base_effect.h"
#include "data/names/animation_names.h"
#include "engine/audio/audio.h"

class BaseEnemy;

class BossFall final : public BaseEffect {
  public:
    static void Describe(Type<BossFall>& t);
    Sound impactSound;
    // The killing blow has just landed, and will pay so much; its animator tells when he hits the ground. A
    // god only reels.
    static void Show(const BaseEnemy& boss, int gold, std::string_view way = Anim::IDLE_NAME);

  private:
    void Land();
};
