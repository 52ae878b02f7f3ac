// Where letters become pictures, beside what text.h tells of them.
#pragma once
#include <string>

#include "engine/draw/text.h"

struct Letters {
    // Brings those that are new in this frame onto their pages, before it is shown.
    static void Upload();
    // The characters of a letter, with its marks.
    static std::string TextOf(const Letter& letter);
    // A font has come: texts that were to be written in it are laid out anew.
    static void MeasureAnew();
    // Thai stands without spaces: its lines break by a dictionary, which takes longer to read than a frame.
    static void PreloadThaiDictionary();
};
