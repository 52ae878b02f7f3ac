/*
 * Loads whole files as strings, by a path below one of two root folders whose first values are
 * fixed at build time. The public methods join root and path and leave the work to two static
 * helpers, of which each platform has its own pair with the same signatures. Exists looks below
 * `folder`, not below `built`.
 */
#include "engine/core/content.h"

#ifndef __ANDROID__
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#else
#include <SDL.h>
#endif

std::string Content::folder = CONTENT_DIR;
std::string Content::built = BUILT_CONTENT_DIR;

#ifndef __ANDROID__

// The tables alone are some hundred small files: a stream would ask the system twice as much for each.
static std::optional<std::string> ReadFile(const std::string& path) {
    const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file < 0) return std::nullopt;
    std::optional<std::string> text;
    struct stat about {};
    // A folder can be opened for reading too, so it is turned away here.
    if (fstat(file, &about) == 0 && S_ISREG(about.st_mode)) {
        text.emplace(static_cast<size_t>(about.st_size), '\0');
        // A short read counts as failure. An empty file gives an empty text, not none.
        if (read(file, text->data(), text->size()) != about.st_size) text.reset();
    }
    close(file);
    return text;
}
static bool HasFile(const std::string& path) { return access(path.c_str(), F_OK) == 0; }

#else  // there they lie inside the app's package, where only SDL finds them

static std::optional<std::string> ReadFile(const std::string& path) {
    SDL_RWops* file = SDL_RWFromFile(path.c_str(), "rb");
    if (!file) return std::nullopt;
    Sint64 size = SDL_RWsize(file);
    std::string text;
    if (size >= 0) {
        text.resize(static_cast<size_t>(size));
        // Cut to what really arrived, so the comparison below notices a short read.
        text.resize(SDL_RWread(file, text.data(), 1, text.size()));
    }
    SDL_RWclose(file);
    if (size < 0 || text.size() != static_cast<size_t>(size)) return std::nullopt;
    return text;
}
static bool HasFile(const std::string& path) {
    SDL_RWops* file = SDL_RWFromFile(path.c_str(), "rb");
    if (file) SDL_RWclose(file);
    return file != nullptr;
}

#endif

std::optional<std::string> Content::Read(std::string_view path) {
    return ReadFile(folder + "/" + std::string(path));
}
std::optional<std::string> Content::ReadBuilt(std::string_view path) {
    return ReadFile(built + "/" + std::string(path));
}

bool Content::Exists(std::string_view path) { return HasFile(folder + "/" + std::string(path)); }
