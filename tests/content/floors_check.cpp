// The five lowest floors of the house include only what lies below them.
#include <filesystem>
#include <fstream>

#include "content/content_check.h"
#include "engine/core/content.h"

CONTENT_CHECK(NoIncludePointsUpwards) {
    namespace fs = std::filesystem;
    const fs::path sources = fs::path(Content::folder).parent_path() / "src";
    std::set<std::string> allowed;
    for (const char* floor : {"engine", "platform", "data", "framework", "player"}) {
        allowed.insert(floor);
        for (const auto& entry : fs::recursive_directory_iterator(sources / floor)) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path());
            constexpr std::string_view kInclude = "#include \"";
            for (std::string line; std::getline(file, line);)
                if (line.starts_with(kInclude) &&
                    !allowed.contains(line.substr(kInclude.size(), line.find('/') - kInclude.size())))
                    faults.push_back(fs::relative(entry.path(), sources).string() + ": " + line +
                                     " points upwards");
        }
    }
}
