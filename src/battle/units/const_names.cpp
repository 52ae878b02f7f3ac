/*
 * Looks up clip names in lists bound to text keys by Describe. A numbered lookup ends in NameAt,
 * so a bad number costs a line in the log and not a crash. The random lookups draw their number
 * with rules and then take the same path.
 */
#include "battle/units/const_names.h"

#include "data/formulas/random_utils.h"
#include "engine/core/log.h"

void SOConstName::Describe(Type<SOConstName>& t) {
    t.Field("_nameMeleeAttack", &SOConstName::_nameMeleeAttack);
    t.Field("_nameRangeAttack", &SOConstName::_nameRangeAttack);
    t.Field("_nameDie", &SOConstName::_nameDie);
    t.Field("_nameIdle", &SOConstName::_nameIdle);
    t.Field("_nameRun", &SOConstName::_nameRun);
    t.Field("_nameRun_90", &SOConstName::_nameRun_90);
    t.Field("_nameRun_270", &SOConstName::_nameRun_270);
    t.Field("_nameSkill", &SOConstName::_nameSkill);
    t.Field("_specialAnim", &SOConstName::_specialAnim);
}

// The message is complete but for the number, which is added when it ends in a blank.
static const std::string& NameAt(const std::vector<std::string>& names, int index, std::string_view message) {
    static const std::string none;
    if (index >= 0 && index < static_cast<int>(names.size())) return names[static_cast<size_t>(index)];
    Log::Error(std::string(message) + (message.ends_with(' ') ? std::to_string(index) : ""));
    // Of two names, number 5 gives the first; an empty list has no first, hence the static string.
    // What is returned refers into the list itself, so it holds only until that list changes.
    return names.empty() ? none : names[0];
}

const std::string& SOConstName::NameSkill(int index) const {
    return NameAt(_nameSkill, index, "index out range name skill   ");
}
const std::string& SOConstName::NameMeleeAttack(int index) const {
    return NameAt(_nameMeleeAttack, index, "index out range name Melee attack");
}
const std::string& SOConstName::NameRangeAttack(int index) const {
    return NameAt(_nameRangeAttack, index, "index out range name Range attack   ");
}
const std::string& SOConstName::NameSpecialAnim(int index) const {
    return NameAt(_specialAnim, index, "index out range name special anima   ");
}
const std::string& SOConstName::RandomNameMeleeAttack() const {
    return NameMeleeAttack(RandomUtils::Range(0, static_cast<int>(_nameMeleeAttack.size()), rules));
}
const std::string& SOConstName::RandomNameRangeAttack() const {
    // The bound is the list's size at the time of the call, and the number drawn is still checked
    // in NameAt.
    return NameRangeAttack(RandomUtils::Range(0, static_cast<int>(_nameRangeAttack.size()), rules));
}
