/*
 * Decides whether a sound is heard and which one, and turns the list and its percentage into text
 * and back. DrawSound rolls the chance itself; GetAny doesn't, so its callers roll first if the
 * chance should count.
 */
#include "battle/enemies/enemy_sounds.h"

#include "data/formulas/random_utils.h"

bool EnemySounds::RollWhetherHeard() const {
    // A ratio of 0 is never above the roll, and 100 skips it.
    return !Audios.empty() && (ratio == 100 || ratio > static_cast<float>(otherDice.Whole(0, 100)));
}

Sound EnemySounds::DrawSound(int index) const {
    if (!RollWhetherHeard()) return {};
    const int count = static_cast<int>(Audios.size());
    if (index < 0 || index >= count) index = otherDice.Whole(0, count - 1);
    return Audios[static_cast<size_t>(index)];
}

Sound EnemySounds::GetAny() const { return RandomUtils::Random(Audios, otherDice); }

// The ratio stands behind the last space, or else is `usualPercent`. Parsing fills a local copy,
// so a failure leaves this object unchanged.
bool EnemySounds::Read(std::string_view text, float usualPercent) {
    EnemySounds read{{}, usualPercent};
    text = Trim(text);
    if (size_t space = text.rfind(' '); space != text.npos) {
        if (!ValueOf<float>().Parse(&read.ratio, text.substr(space + 1), {})) return false;
        text = text.substr(0, space);
    }
    if (!ValueOf<std::vector<Sound>>().Parse(&read.Audios, text, {})) return false;
    *this = std::move(read);
    return true;
}

bool Value<EnemySounds>::Read(EnemySounds& value, std::string_view text) const {
    return value.Read(text, EnemySounds().ratio);
}
std::string Value<EnemySounds>::Write(const EnemySounds& value) const {
    return ValueOf<std::vector<Sound>>().Print(&value.Audios) + ' ' + ValueOf<float>().Print(&value.ratio);
}
