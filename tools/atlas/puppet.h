// A skeleton together with the drawing of its parts.
#pragma once

#include <filesystem>
#include <string>
#include <vector>

#include "engine/skeleton.h"

struct DrawnPart {
    std::string id;    // in the SVG
    std::string part;  // of the skeleton; several drawn parts may stand for one
    Skeleton::Point pivot;
};

struct Puppet {
    Skeleton skeleton;
    std::filesystem::path drawing;
    std::vector<DrawnPart> drawn;

    // What stands for each part of the skeleton; none where the palette leaves it out.
    std::vector<const DrawnPart*> Worn(const Skeleton::Palette& palette) const;

    // The style that shows these parts alone, in the palette's colours.
    std::string Style(const Skeleton::Palette& palette, const std::vector<const DrawnPart*>& shown) const;
};

Puppet ReadPuppet(const std::filesystem::path& file);
