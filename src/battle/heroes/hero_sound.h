// The sounds that a hero has for one occasion. Written like an enemy's, "sword;axe 50"; but without a chance
// one is always heard, and each of them is as likely.
#pragma once
#include "battle/enemies/enemy_sounds.h"

struct HeroSound : private EnemySounds {
    using EnemySounds::Audios;
    using EnemySounds::ratio;
    HeroSound() { ratio = 100; }
    // None when there are no clips or the chance fails. An index that there is not draws one.
    Sound DrawSound(int index) const {
        if (!RollWhetherHeard()) return {};
        return index >= 0 && index < std::ssize(Audios) ? Audios[static_cast<size_t>(index)] : GetAny();
    }
    friend struct Value<HeroSound>;
};

template <>
struct Value<HeroSound> final : PlainValue<HeroSound> {
    std::string Name() const override { return Value<EnemySounds>().Name(); }
    bool Read(HeroSound& value, std::string_view text) const override {
        return value.Read(text, HeroSound().ratio);
    }
    std::string Write(const HeroSound& value) const override { return Value<EnemySounds>().Write(value); }
};
