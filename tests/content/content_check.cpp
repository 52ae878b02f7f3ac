/*
 * Finds content files by their ending and runs one check at a time, turning what it collects into
 * a single test failure. A check only appends to the list it is given; TellFaults then sorts the
 * faults, drops repeats and fails once for all of them. A folder that does not exist gives an
 * empty list, so it raises no fault by itself.
 */
#include "content/content_check.h"

#include <filesystem>
#include <set>

#include "engine/core/content.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"

std::vector<std::string> ContentFiles(const std::string& folder, std::string_view ending) {
    std::vector<std::string> files;
    std::filesystem::path top = std::filesystem::path(Content::folder) / folder;
    if (std::filesystem::exists(top))
        for (const auto& entry : std::filesystem::recursive_directory_iterator(top))
            if (entry.is_regular_file() && entry.path().string().ends_with(ending))
                files.push_back(std::filesystem::relative(entry.path(), Content::folder));
    // A directory is walked in no fixed order; sorting makes the list the same on every machine.
    std::sort(files.begin(), files.end());
    return files;
}

void TellFaults(void (*check)(std::vector<std::string>& faults)) {
    World world;
    std::vector<std::string> faults;
    check(faults);
    std::string text;
    // What a template does wrong is found again in every scene that uses it.
    for (const std::string& fault : std::set(faults.begin(), faults.end())) text += "\n" + fault;
    EXPECT_TRUE(faults.empty()) << "Faults in " << Content::folder << ":" << text;
}

CONTENT_CHECK(ScenesAndTemplates) {
    for (const char* folder : {"templates", "scenes"})
        for (const std::string& file : ContentFiles(folder, ".xml")) ReadSceneFile(file, faults);
}
