// The numbers in texts that belong to rules.
#include <regex>

#include "content/content_check.h"
#include "content/sources.h"
#include "data/data_storage.h"
#include "data/text/text_value.h"

// Works in both directions: a name in braces needs a TEXT_VALUE that fills it, and a TEXT_VALUE
// needs a text that names it.
CONTENT_CHECK(NumbersInTexts) {
    DataStorage::Instance().LoadData();
    std::vector<std::string> files{"texts/en.txt"};
    for (const char* folder : {"scenes", "templates"})
        for (const std::string& file : ContentFiles(folder, ".xml")) files.push_back(file);
    std::set<std::string> told;
    // Names must begin with a small letter, so a positional gap such as {0} is passed over. For
    // "{gold}", group 0 keeps the braces for the message and group 1 is the bare name for the
    // lookup.
    const std::regex name(R"(\{([a-z]\w*)\})");
    for (const std::string& file : files) {
        const std::string text = ProjectFile("content/" + file);
        for (std::string_view line : Split(text, '\n')) {
            if (line.starts_with('#')) continue;
            // A skill's own numbers come from its table.
            const bool isOfSkill = line.starts_with("hero/hero_skill") ||
                                   line.starts_with("tower/tower_skill") ||
                                   line.starts_with("trial_of_god/skill_des");
            for (std::cregex_iterator found(line.begin(), line.end(), name), end; found != end; ++found)
                if (told.insert((*found)[1]); !isOfSkill && !TextValue::All().contains((*found)[1].str()))
                    faults.push_back("content/" + file + ": no TEXT_VALUE fills " + (*found)[0].str() +
                                     " in " + std::string(line));
        }
    }
    // Has to wait until the last file is read, since told is complete only then.
    for (const auto& [value, read] : TextValue::All())
        if (!told.contains(std::string(value)) || read() <= 0)
            faults.push_back("TEXT_VALUE(" + std::string(value) + "): no text tells it, or it is nothing");
}
