// The floors of the house, as docs/architecture.md draws them: a folder of src/ includes only what stands on
// its own floor or below.
#include <filesystem>
#include <fstream>
#include <sstream>

#include "content/content_check.h"
#include "engine/core/content.h"

namespace fs = std::filesystem;

// From the top down. A line of the picture begins with the folders of one floor; what follows explains it.
static std::vector<std::vector<std::string>> DrawnFloors(const fs::path& home) {
    std::ifstream page(home / "docs/architecture.md");
    std::string line;
    while (std::getline(page, line) && line != "## The floors") continue;
    while (std::getline(page, line) && line != "```") continue;
    std::vector<std::vector<std::string>> floors;
    while (std::getline(page, line) && line != "```") {
        if (line.starts_with(' ')) continue;
        std::istringstream words(line);
        std::vector<std::string>& floor = floors.emplace_back();
        for (std::string word; words >> word && fs::is_directory(home / "src" / word);) floor.push_back(word);
    }
    return floors;
}

CONTENT_CHECK(NoIncludePointsUpwards) {
    const fs::path home = fs::path(Content::folder).parent_path();
    const std::vector<std::vector<std::string>> floors = DrawnFloors(home);
    std::map<std::string, size_t> depth;  // 0 is the top
    for (size_t i = 0; i < floors.size(); ++i)
        for (const std::string& folder : floors[i]) depth[folder] = i;

    constexpr std::string_view kInclude = "#include \"";
    for (const auto& folder : fs::directory_iterator(home / "src")) {
        if (!folder.is_directory()) continue;
        const auto own = depth.find(folder.path().filename().string());
        if (own == depth.end()) {
            faults.push_back("src/" + folder.path().filename().string() +
                             " stands on no floor of docs/architecture.md");
            continue;
        }
        for (const auto& entry : fs::recursive_directory_iterator(folder)) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path());
            for (std::string line; std::getline(file, line);) {
                if (!line.starts_with(kInclude)) continue;
                const auto other = depth.find(line.substr(kInclude.size(), line.find('/') - kInclude.size()));
                if (other != depth.end() && other->second < own->second)
                    faults.push_back(fs::relative(entry.path(), home).string() + ": " + line +
                                     " points upwards");
            }
        }
    }
}
