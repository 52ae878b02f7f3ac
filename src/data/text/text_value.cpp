/*
 * Fills the named places of a text with numbers that rules have registered, or with other texts.
 * Rows are added through Register. Fill looks each name up, words the number for the player's
 * language and fits the words around it.
 */
#include "data/text/text_value.h"

#include "data/text/localize_utils.h"
#include "data/text/word_fitting.h"
#include "data/text/wording.h"
#include "engine/core/log.h"

static std::map<std::string_view, TextValue::Read>& Rows() {
    // Made at the first call, because TEXT_VALUE registers from static initializers, whose order
    // across source files is not fixed.
    static std::map<std::string_view, TextValue::Read> rows;
    return rows;
}

const std::map<std::string_view, TextValue::Read>& TextValue::All() { return Rows(); }

bool TextValue::Register(std::string_view name, Read read) { return Rows().emplace(name, read).second; }

std::string TextValue::Fill(std::string text) {
    bool isFilled = false;
    for (size_t brace = text.find('{'); brace != text.npos; brace = text.find('{', brace + 1)) {
        const size_t end = text.find('}', brace);
        // Names begin with a small letter, so "{0}" is passed over and stays for GetFormattedText.
        if (end == text.npos || !std::islower(static_cast<unsigned char>(text[brace + 1]))) continue;
        const std::string place = text.substr(brace + 1, end - brace - 1);
        const size_t bar = std::min(place.find('|'), place.size());
        const std::string name = place.substr(0, bar);
        std::string told;
        if (name.find('/') != name.npos)
            told = LocalizeUtils::GetText(name);
        else if (auto row = Rows().find(name); row != Rows().end())
            told = Wording::Number(static_cast<float>(row->second()));
        if (told.empty()) {
            Log::Error("A text tells {" + name + "}, which no rule fills");
            continue;
        }
        if (bar < place.size()) told = Wording::Form(std::string_view(place).substr(bar + 1), told);
        std::string before = text.substr(0, brace);
        FitWordBefore(before, told);
        text = before + told + text.substr(end + 1);
        brace = before.size();
        isFilled = true;
    }
    // Endings depend on the words before them, so they wait until no place is left open, "{0}"
    // included.
    if (isFilled && text.find('{') == text.npos) FitEndings(text);
    return text;
}
