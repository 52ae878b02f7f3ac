// The sounds that an enemy has for one occasion, and how often it is heard. Templates write them as
// "goblin_hit_1;goblin_hit_2 30": the clips, then the chance in percent.
#pragma once
#include <vector>

#include "engine/audio/audio.h"

struct EnemySounds {
    std::vector<Sound> Audios;
    float ratio = 30;

    // None when there are no clips or the chance fails. A negative index draws one; the last of several is
    // kept for those who ask for it by number.
    Sound DrawSound(int index) const;
    // The chance alone; 100 is always.
    bool RollWhetherHeard() const;
    // Any of them, without the chance.
    Sound GetAny() const;
    // From a template's text, which may leave the chance out; false when it does not fit.
    bool Read(std::string_view text, float usualPercent);
};

template <>
struct Value<EnemySounds> final : PlainValue<EnemySounds> {
    std::string Name() const override { return "sounds and a chance (hit_1;hit_2 30)"; }
    bool Read(EnemySounds& value, std::string_view text) const override;
    std::string Write(const EnemySounds& value) const override;
};
