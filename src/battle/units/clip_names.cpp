/*
 * Answers clip names by number, out of lists that Describe ties to text keys. The numbered getters
 * all go through NameAt, which logs a number outside the list and still gives back a string. The
 * random getters draw a number and hand it to the numbered ones.
 */
#include "battle/units/clip_names.h"

#include "data/formulas/random_utils.h"
#include "engine/core/log.h"

void ClipNames::Describe(Type<ClipNames>& t) {
    t.Field("_nameMeleeAttack", &ClipNames::_nameMeleeAttack);
    t.Field("_nameRangeAttack", &ClipNames::_nameRangeAttack);
    t.Field("_nameDie", &ClipNames::_nameDie);
    t.Field("_nameIdle", &ClipNames::_nameIdle);
    t.Field("_nameRun", &ClipNames::_nameRun);
    t.Field("_nameRun_90", &ClipNames::_nameRun_90);
    t.Field("_nameRun_270", &ClipNames::_nameRun_270);
    t.Field("_nameSkill", &ClipNames::_nameSkill);
    t.Field("_specialAnim", &ClipNames::_specialAnim);
}

// The message is complete but for the number, which is added when it ends in a blank.
static const std::string& NameAt(const std::vector<std::string>& names, int index, std::string_view message) {
    // Static, because the getters pass the reference on, so it must outlive this call even when
    // the list is empty.
    static const std::string none;
    // The test for below zero must stay ahead of the cast, which would turn -1 into a huge index.
    // Of three names, 0 to 2 pass, and 3 goes on to the log.
    if (index >= 0 && index < static_cast<int>(names.size())) return names[static_cast<size_t>(index)];
    Log::Error(std::string(message) + (message.ends_with(' ') ? std::to_string(index) : ""));
    return names.empty() ? none : names[0];
}

const std::string& ClipNames::NameSkill(int index) const {
    return NameAt(_nameSkill, index, "index out range name skill   ");
}
const std::string& ClipNames::NameMeleeAttack(int index) const {
    return NameAt(_nameMeleeAttack, index, "index out range name Melee attack");
}
const std::string& ClipNames::NameRangeAttack(int index) const {
    return NameAt(_nameRangeAttack, index, "index out range name Range attack   ");
}
const std::string& ClipNames::NameSpecialAnim(int index) const {
    return NameAt(_specialAnim, index, "index out range name special anima   ");
}
const std::string& ClipNames::RandomNameMeleeAttack() const {
    return NameMeleeAttack(RandomUtils::Range(0, static_cast<int>(_nameMeleeAttack.size()), battleDice));
}
const std::string& ClipNames::RandomNameRangeAttack() const {
    return NameRangeAttack(RandomUtils::Range(0, static_cast<int>(_nameRangeAttack.size()), battleDice));
}
