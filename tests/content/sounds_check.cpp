/*
 * Gathers the words that scenes, templates, two settings files and the sources use for sounds, and
 * reports the entries of the sound list that are not among them. All sources feed one set of
 * names, so a single mention anywhere is enough for a sound to count as played. The comparison
 * runs from the list to the uses: a name that is used but not listed is not told here.
 */
#include <nlohmann/json.hpp>

#include "content/absences.h"
#include "content/content_check.h"
#include "content/sources.h"
#include "engine/audio/audio.h"
#include "engine/core/content.h"
#include "engine/core/json.h"
#include "engine/scene/scene_file.h"

namespace {

using Names = std::set<std::string>;

// All words of a value: "howl;bite 30".
void AddWords(Names& names, std::string text) {
    std::ranges::replace(text, ';', ' ');
    for (std::string_view word : Words(text)) names.emplace(word);
}

// Takes the values at any depth, but not the keys of objects. A text goes in whole, unlike in
// AddWords, and numbers, booleans and nulls add nothing.
void AddTexts(Names& names, const Json& json) {
    if (json.is_string()) names.insert(json.get<std::string>());
    if (json.is_structured())
        for (const Json& part : json) AddTexts(names, part);
}

// In scenes and templates only what stands in a field for sounds counts: other things are called "coin", too.
Names PlayedSounds() {
    Names played;
    for (const char* folder : {"templates", "scenes"})
        for (const std::string& file : ContentFiles(folder, ".xml")) {
            std::vector<std::string> faults;  // another check tells them
            std::unique_ptr<SceneObject> root = ReadSceneFile(file, faults);
            if (!root) continue;
            root->ForEach<Component>(
                [&](Component& component) {
                    for (const FieldInfo& field : component.GetType().info().fields)
                        if (field.value->Name().find("sounds") != std::string::npos)
                            AddWords(played, field.value->Print(field.At(&component)));
                },
                true);
        }
    for (const char* settings : {"sounds", "outcomes"})
        AddTexts(played, JsonTree::Parse(*Content::Read("settings/" + std::string(settings) + ".json")));
    // Starts at 3 so that i - 3 cannot wrap below zero. Two distances cover two spellings: in
    // Sound("howl") the quoted word stands two tokens after Sound, in Sound cry("howl") three.
    for (const SourceFile& file : Sources())
        for (size_t i = 3; i < file.tokens.size(); ++i)
            if (file.tokens[i].isQuoted && (file.Word(i - 2) == "Sound" || file.Word(i - 3) == "Sound"))
                played.insert(file.tokens[i].text);
    return played;
}

}  // namespace

ABSENCE_CHECK(SoundsThatNobodyPlays) {
    const Names played = PlayedSounds();
    const std::string list = Content::Read("sounds/sounds.txt").value();
    // Only the first word of a line is the sound's name. A comment needs its # as a separate word,
    // since the whole word is compared.
    for (std::string_view line : Split(list, '\n'))
        if (const auto words = Words(line); !words.empty() && words[0] != "#")
            absences.Need(played.contains(std::string(words[0])), "use of sound", std::string(words[0]),
                          "content/sounds/sounds.txt");
}
