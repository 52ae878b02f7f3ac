#include "battle/units/clip_needs.h"

#include "data/names/animation_names.h"

void ClipNeeds::Clip(std::string_view clip, std::string_view event, int form) {
    needs.push_back({.clip = std::string(clip), .form = form});
    if (!event.empty()) needs.back().events.emplace_back(event);
}

void ClipNeeds::ClipOf(const Puppet* figure, std::string_view clip) {
    needs.push_back({.clip = std::string(clip), .figure = figure});
}

void ClipNeeds::Blow(std::string_view clip) {
    using namespace AnimationConstants;
    const auto events = {ATTACK_MELEE_NAME, ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME, ATTACK_MELEE3_NAME};
    needs.push_back({std::string(clip), {events.begin(), events.end()}});
}

void ClipNeeds::Shot(std::string_view clip) {
    using namespace AnimationConstants;
    const auto events = {ATTACK_RANGE_NAME, ATTACK_RANGE1_NAME, ATTACK_RANGE2_NAME, ATTACK_RANGE3_NAME};
    needs.push_back({std::string(clip), {events.begin(), events.end()}});
}
