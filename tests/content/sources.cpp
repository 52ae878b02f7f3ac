/*
 * Turns source code into a flat row of tokens, so that checks can recognise a use by its
 * neighbouring words without a parser. The sources and the text keys are each read on the first
 * call and kept for the rest of the run, so later callers share the same data.
 */
#include "content/sources.h"

#include "content/content_check.h"
#include "engine/core/content.h"
#include "engine/core/strings.h"

SourceFile::SourceFile(std::string file, std::string_view code) : path(std::move(file)) {
    auto isLetter = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    int line = 1;
    for (size_t at = 0; at < code.size();) {
        const std::string_view rest = code.substr(at);
        const char first = rest[0];
        size_t length = 1;
        if (first == '\n' || first == ' ') {
            line += first == '\n';
        } else if (rest.starts_with("//") || rest.starts_with("#include")) {
            // Stops before the newline, so that the next round counts it.
            length = std::min(rest.find('\n'), rest.size());
        } else if (first == '"' || first == '\'') {
            // A backslash takes the next sign with it, so \" does not end the text. That step of
            // two can pass the end, hence the size test below. Single quotes are consumed without
            // leaving a token.
            while (length < rest.size() && rest[length] != first && rest[length] != '\n')
                length += rest[length] == '\\' ? 2 : 1;
            if (first == '"') tokens.push_back({std::string(rest.substr(1, length - 1)), true, line});
            length += length < rest.size() && rest[length] == first;
        } else {
            const bool isNumber = std::isdigit(static_cast<unsigned char>(first));
            // A sign stays one character long. Inside a number ' is a separator: 1'000 is one
            // token and opens no quote.
            while (isLetter(first) && length < rest.size() &&
                   (isLetter(rest[length]) || (isNumber && rest[length] == '\'')))
                ++length;
            if (rest.starts_with("::")) length = 2;
            tokens.push_back({std::string(rest.substr(0, length)), false, line});
        }
        at += length;
    }
}

const std::string& SourceFile::Word(size_t at) const {
    // The result is a reference, so the empty word has to outlive the call.
    static const std::string none;
    return at < tokens.size() && !tokens[at].isQuoted ? tokens[at].text : none;
}

std::string ProjectFile(const std::string& path) { return Content::Read("../" + path).value(); }

const std::vector<SourceFile>& Sources() {
    static const std::vector<SourceFile> sources = [] {
        std::vector<SourceFile> all;
        // Paths come as "../src/a.h"; dropping three characters leaves "src/a.h", the form the
        // checks compare with.
        for (const char* ending : {".h", ".cpp"})
            for (const std::string& file : ContentFiles("../src", ending))
                all.emplace_back(file.substr(3), Content::Read(file).value());
        return all;
    }();
    return sources;
}

const std::set<std::string>& TextKeys() {
    static const std::set<std::string> keys = [] {
        std::set<std::string> all;
        const std::string text = Content::Read("texts/en.txt").value();
        // The first " = " divides key from text, so a text may contain another one.
        for (std::string_view line : Split(text, '\n'))
            if (size_t equals = line.find(" = "); equals != line.npos && !line.starts_with('#'))
                all.emplace(Trim(line.substr(0, equals)));
        return all;
    }();
    return keys;
}
