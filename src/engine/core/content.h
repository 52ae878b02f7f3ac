// The files that come with the game: scenes, templates, tables, texts, pictures and sounds.
#pragma once
#include <optional>
#include <string>
#include <string_view>

struct Content {
    // Where the files lie; `built` holds what the build makes of them (picture pages).
    static std::string folder;
    static std::string built;

    // The whole file, by its path below `folder`; none when it does not exist or cannot be read.
    static std::optional<std::string> Read(std::string_view path);
    static std::optional<std::string> ReadBuilt(std::string_view path);
    static bool Exists(std::string_view path);
};
