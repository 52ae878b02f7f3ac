// What a name or a number that is filled into a sentence changes beside it: "d'Aldrych" in French, "l'8%" in
// Italian, "%20'si" in Turkish, the particles of Korean. docs/texts.md tells translators how to write them.
#pragma once
#include <string>
#include <string_view>

// `before` ends with the word that stands before `value`.
void FitWordBefore(std::string& before, std::string_view value);
// Of a sentence in which nothing has to be filled any more.
void FitEndings(std::string& sentence);
