// A text is written in one manner: the font of its language has every letter of it.
#include <filesystem>

#include "content/content_check.h"
#include "engine/core/content.h"
#include "engine/core/strings.h"
#include "engine/draw/text.h"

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
