/*
 * Picks what a hero says: one in the list goes through his sounds in turn, any other id draws at
 * random from entry 0, which must therefore exist.
 */
#include "progression/heroes/hero_voices.h"

#include "data/formulas/random_utils.h"

REGISTER_COMPONENT(HeroVoices);

Sound HeroVoice::GetRandomVoice() const {
    if (voices.empty()) return {};
    return voices[static_cast<size_t>(RandomUtils::Range(0, static_cast<int>(voices.size()), otherDice))];
}

Sound HeroVoice::NextVoice() {
    if (voices.empty()) return {};
    // Moves on before it reads, so three voices play as 1, 2, 0, 1.
    _indexVoice = (_indexVoice + 1) % static_cast<int>(voices.size());
    return voices[static_cast<size_t>(_indexVoice)];
}

bool Value<HeroVoice>::Read(HeroVoice& value, std::string_view text) const {
    value.voices.clear();
    // The first name that fails ends the reading; the voices before it stay in the value.
    for (std::string_view name : Words(text))
        if (!ValueOf<Sound>().Parse(&value.voices.emplace_back(), name, {})) return false;
    return true;
}

std::string Value<HeroVoice>::Write(const HeroVoice& value) const {
    std::vector<std::string> names;
    for (Sound voice : value.voices) names.emplace_back(voice.Name());
    return Join(names, " ");
}

void HeroVoices::Describe(Type<HeroVoices>& t) {
    t.Base<Component>();
    t.Field("heroVoice", &HeroVoices::heroVoice);
}

Sound HeroVoices::NextVoiceOf(int heroId) {
    return HasVoice(heroId) ? heroVoice[static_cast<size_t>(heroId)].NextVoice()
                            : heroVoice.at(0).GetRandomVoice();
}
