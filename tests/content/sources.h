// The game's own code as words, for the checks that hold what it names against the content.
#pragma once
#include <set>
#include <string>
#include <vector>

struct SourceFile {
    struct Token {
        std::string text;  // a name, a number, "::", one sign, or what stands between quotes
        bool isQuoted = false;
        int line = 0;
    };
    std::string path;
    std::vector<Token> tokens;  // without comments and includes

    SourceFile(std::string path, std::string_view code);
    // Empty outside the file and for what is quoted.
    const std::string& Word(size_t at) const;
    std::string Place(size_t at) const { return path + ":" + std::to_string(tokens[at].line); }
};

// All of src/.
const std::vector<SourceFile>& Sources();
// By its path from the project's root.
std::string ProjectFile(const std::string& path);
const std::set<std::string>& TextKeys();
