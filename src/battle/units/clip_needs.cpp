/*
 * Gathers what is asked of a figure, one entry in needs per call, in the order of the calls and
 * without merging repeats.
 */
#include "battle/units/clip_needs.h"

#include "data/names/animation_names.h"

void ClipNeeds::Clip(std::string_view clip, std::string_view event, int form) {
    needs.push_back({.clip = std::string(clip), .form = form});
    // Without an event the entry's list stays empty, so the clip alone is asked for.
    if (!event.empty()) needs.back().events.emplace_back(event);
}

void ClipNeeds::ClipOf(const Puppet* figure, std::string_view clip) {
    needs.push_back({.clip = std::string(clip), .figure = figure});
}

void ClipNeeds::Blow(std::string_view clip) {
    needs.push_back({std::string(clip), {std::begin(Anim::BLOW_EVENTS), std::end(Anim::BLOW_EVENTS)}});
}

void ClipNeeds::Shot(std::string_view clip) {
    needs.push_back({std::string(clip), {std::begin(Anim::SHOT_EVENTS), std::end(Anim::SHOT_EVENTS)}});
}
