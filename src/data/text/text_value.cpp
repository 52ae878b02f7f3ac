#include "data/text/text_value.h"

#include "engine/core/log.h"
#include "engine/core/strings.h"

static std::map<std::string_view, TextValue::Read>& Rows() {
    static std::map<std::string_view, TextValue::Read> rows;
    return rows;
}

const std::map<std::string_view, TextValue::Read>& TextValue::All() { return Rows(); }

bool TextValue::Register(std::string_view name, Read read) { return Rows().emplace(name, read).second; }

std::string TextValue::Fill(std::string text) {
    for (size_t brace = text.find('{'); brace != text.npos; brace = text.find('{', brace + 1)) {
        const size_t end = text.find('}', brace);
        if (end == text.npos || !std::islower(static_cast<unsigned char>(text[brace + 1]))) continue;
        const std::string name = text.substr(brace + 1, end - brace - 1);
        if (auto row = Rows().find(name); row != Rows().end())
            text.replace(brace, end + 1 - brace, FormatFloat(static_cast<float>(row->second())));
        else
            Log::Error("A text tells {" + name + "}, which no rule fills");
    }
    return text;
}
