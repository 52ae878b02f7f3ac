// A text is written in one manner: the font of its language has every letter of it.
#include <filesystem>

#include "content/content_check.h"
#include "engine/core/content.h"
#include "engine/core/strings.h"
#include "engine/draw/text.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/rows/world_map_rows.h"
#include "home/world_map_buttons.h"

CONTENT_CHECK(LettersOfTexts) {
    for (const std::string& file : ContentFiles("texts", ".txt")) {
        Fonts::SetLanguage(std::filesystem::path(file).stem().string());
        const std::string texts = Content::Read(file).value_or("");
        for (std::string_view line : Split(texts, '\n')) {
            if (line.starts_with('#')) continue;
            for (size_t i = std::min(line.size(), line.find(" = ")); i < line.size();) {
                const size_t start = i;
                if (!Fonts::CanWrite(NextCharacter(line, i)))
                    faults.push_back(file + ": the font lacks " + std::string(line.substr(start, i - start)));
            }
        }
    }
    Fonts::SetLanguage("en");
}

// A button on the map has no room for more than two lines, and none for half a word.
CONTENT_CHECK(NamesOfOffersFitTheirBoards) {
    World world;
    Label& name = *FindTemplate("OfferButton")->Instantiate(world.Root()).Get<BundleButtonUi>()->nameLb;
    for (const std::string& file : ContentFiles("texts", ".txt")) {
        Fonts::SetLanguage(std::filesystem::path(file).stem().string());
        const std::string texts = Content::Read(file).value_or("");
        for (std::string_view line : Split(texts, '\n')) {
            const size_t sign = std::min(line.size(), line.find(" = "));
            if (FeatureRow<WorldMapOffer>::Where(&WorldMapOffer::text, line.substr(0, sign)).empty())
                continue;
            name.SetText(std::string(line.substr(sign + 3)));
            if (name.Letters().isCut) faults.push_back(file + ": too long for its board: " + name.text);
        }
    }
    Fonts::SetLanguage("en");
}
