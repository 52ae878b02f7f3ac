// What the heroes say when they are chosen in their room.
#pragma once
#include "engine/audio/audio.h"
#include "engine/scene/object.h"

struct HeroVoice {
    std::vector<Sound> voices;
    int _indexVoice = 0;

    // Both none for one who says nothing.
    Sound GetRandomVoice() const;
    Sound NextVoice();  // they take turns, beginning with the second
};

// In a scene: the names of his sounds, with spaces between them.
template <>
struct Value<HeroVoice> final : PlainValue<HeroVoice> {
    std::string Name() const override { return "names in content/sounds/sounds.txt"; }
    bool Read(HeroVoice& value, std::string_view text) const override;
    std::string Write(const HeroVoice& value) const override;
};

class HeroVoices : public Component {
  public:
    std::vector<HeroVoice> heroVoice;  // by the hero's id

    static void Describe(Type<HeroVoices>& t);
    bool HasVoice(int heroId) const { return heroId >= 0 && heroId < std::ssize(heroVoice); }
    // His next one; for a hero beyond the list, any of the first hero's.
    Sound NextVoiceOf(int heroId);
};
