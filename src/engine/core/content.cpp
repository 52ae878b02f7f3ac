#include "engine/core/content.h"

#include <SDL.h>

#include <filesystem>

std::string Content::folder = CONTENT_DIR;
std::string Content::built = BUILT_CONTENT_DIR;

static std::optional<std::string> ReadFile(const std::string& path) {
    // SDL also reads files that lie inside an app's package.
    SDL_RWops* file = SDL_RWFromFile(path.c_str(), "rb");
    if (!file) return std::nullopt;
    Sint64 size = SDL_RWsize(file);
    std::string text;
    if (size >= 0) {
        text.resize(static_cast<size_t>(size));
        text.resize(SDL_RWread(file, text.data(), 1, text.size()));
    }
    SDL_RWclose(file);
    if (size < 0 || text.size() != static_cast<size_t>(size)) return std::nullopt;
    return text;
}

std::optional<std::string> Content::Read(std::string_view path) {
    return ReadFile(folder + "/" + std::string(path));
}
std::optional<std::string> Content::ReadBuilt(std::string_view path) {
    return ReadFile(built + "/" + std::string(path));
}

bool Content::Exists(std::string_view path) {
    const std::string name = folder + "/" + std::string(path);
#ifndef __ANDROID__  // there they lie inside the app's package, where only SDL finds them
    return std::filesystem::exists(name);
#else
    SDL_RWops* file = SDL_RWFromFile(name.c_str(), "rb");
    if (file) SDL_RWclose(file);
    return file != nullptr;
#endif
}
