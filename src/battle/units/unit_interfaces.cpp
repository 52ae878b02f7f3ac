/*
 * Gives the common name of an animation by using the number of its AnimationType as the index into
 * a table.
 */
#include "battle/units/unit_interfaces.h"

#include "data/names/animation_names.h"

std::string_view CommonAnimationName(AnimationType type) {
    using namespace AnimationConstants;
    // Has to keep the order of AnimationType: MOVE is 3 and finds RUN_NAME.
    static constexpr std::string_view names[] = {
        IDLE_NAME,         ATTACK_MELEE1_NAME,  ATTACK_RANGE1_NAME,  RUN_NAME,           DIE_NAME,
        SKILL_ACTIVE_NAME, SKILL_PASSIVE1_NAME, SKILL_PASSIVE2_NAME, SKILL_PASSIVE3_NAME};
    const auto index = static_cast<size_t>(type);
    return index < std::size(names) ? names[index] : std::string_view();
}
