// The page holds the files that the game reads at once, and hands them over when they are asked for.
#include "engine/core/content.h"

#include <emscripten.h>

std::string Content::folder = "/content";
std::string Content::built = "/build/content";

// clang-format off
EM_JS(int, FindFile, (const char* path), {
    Module.found = Module.file(UTF8ToString(path));
    return Module.found ? Module.found.length : -1;
});
EM_JS(void, CopyFound, (char* to), { HEAPU8.set(Module.found, to); });
// clang-format on

static std::optional<std::string> ReadFile(const std::string& path) {
    const int size = FindFile(path.c_str());
    if (size < 0) return std::nullopt;
    std::string text(static_cast<size_t>(size), '\0');
    CopyFound(text.data());
    return text;
}

std::optional<std::string> Content::Read(std::string_view path) {
    return ReadFile(folder + "/" + std::string(path));
}
std::optional<std::string> Content::ReadBuilt(std::string_view path) {
    return ReadFile(built + "/" + std::string(path));
}

bool Content::Exists(std::string_view path) {
    return FindFile((folder + "/" + std::string(path)).c_str()) >= 0;
}
