#include "battle/units/clip_needs.h"

void ClipNeeds::Clip(std::string_view clip, std::string_view event, int form) {
    needs.push_back({.clip = std::string(clip), .form = form});
    if (!event.empty()) needs.back().events.emplace_back(event);
}

void ClipNeeds::ClipOf(const Puppet* figure, std::string_view clip) {
    needs.push_back({.clip = std::string(clip), .figure = figure});
}

void ClipNeeds::Blow(std::string_view clip) {
    needs.push_back(
        {std::string(clip), {"attack_melee", "attack_melee_1", "attack_melee_2", "attack_melee_3"}});
}

void ClipNeeds::Shot(std::string_view clip) {
    needs.push_back(
        {std::string(clip), {"attack_range", "attack_range_1", "attack_range_2", "attack_range_3"}});
}
