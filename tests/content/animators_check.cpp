// An animator is read when it first plays, which for a rare effect may be in a player's hands.
#include <filesystem>

#include "content/content_check.h"
#include "content/sources.h"
#include "engine/animation/sprite_animator.h"

CONTENT_CHECK(Animators) {
    Log::listener = [&](Log::Level level, std::string_view line) {
        if (level == Log::Level::Error) faults.emplace_back(line);
    };
    for (const std::string& file : ContentFiles("animators", ".txt")) {
        SpriteAnimator animator;
        animator.animator =
            std::filesystem::path(file).replace_extension().lexically_relative("animators").string();
        animator.ClipLength("idle");
    }
    Log::listener = nullptr;
}
