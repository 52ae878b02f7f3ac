// A skeleton together with the drawing of its parts.
#pragma once

#include <array>
#include <filesystem>
#include <map>
#include <set>
#include <string>
#include <vector>

#include "engine/animation/skeleton.h"

struct DrawnPart {
    std::string id;    // in the SVG
    std::string part;  // of the skeleton; several drawn parts may stand for one
    Skeleton::Point pivot;
    std::set<std::string> classes;  // that give it its colours
};

struct Puppet {
    Skeleton skeleton;
    std::filesystem::path drawing;
    float left = 0, top = 0;  // of the drawing's own units
    Skeleton::Point foot;     // where the figure stands: the pivot of its shadow
    std::vector<DrawnPart> drawn;
    std::map<std::string, std::array<std::string, 4>> colours;  // base, line, light, dark

    // What stands for each part of the skeleton; nothing where the palette leaves it out, or wears nothing
    // for a part that is drawn under other names only.
    std::vector<const DrawnPart*> Worn(const Skeleton::Palette& palette) const;

    // The style that shows these parts alone, in the palette's colours.
    std::string Style(const Skeleton::Palette& palette, const std::vector<const DrawnPart*>& shown) const;
};

// By the path of its text below content/puppets, without ending.
Puppet ReadPuppet(const std::filesystem::path& content, const std::string& name);
