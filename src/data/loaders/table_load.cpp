/*
 * Turns short table paths into files, reads or checks them, and gathers what is wrong in one list
 * of faults. Nothing here throws or stops the loading: callers compare the length of that list
 * before and after their work to learn whether it went well. Each file asked for is also noted in
 * files, even when it is missing.
 */
#include "data/loaders/table_load.h"

#include "engine/core/content.h"

static std::string FileOf(std::string_view path) { return "tables/" + std::string(path) + ".csv"; }

// Whether a line after the first one begins with a cell.
static bool HasRow(std::string_view text) {
    // Both line ends count, so the empty stretch inside "\r\n" is not taken for a line.
    // "id,name\n5,x" has a row; "id,name\n,,\n" has none, since its second line begins with a
    // comma.
    auto isEnd = [](char c) { return c == '\r' || c == '\n'; };
    for (size_t i = 1; i < text.size(); ++i)
        if (isEnd(text[i - 1]) && !isEnd(text[i]) && text[i] != ',') return true;
    return false;
}

// A missing file still gives a table, an empty one, so callers can loop over it without a check of
// their own.
CsvTable TableLoad::Read(std::string_view path) {
    const std::string file = FileOf(path);
    auto text = Content::Read(file);
    if (!text)
        Fault(path, "is missing");
    else if (text->empty() || !HasRow(*text))
        Fault(path, "has no row");
    files.push_back(file);
    // The table gets the address of faults to report bad cells to, so this TableLoad must stay in
    // place while the table is in use.
    return CsvTable(file, std::move(text).value_or(""), &faults, isStrict);
}

void TableLoad::RequireFile(std::string_view path) {
    if (!Exists(path)) Fault(path, "is missing");
    files.push_back(FileOf(path));
}

bool TableLoad::Exists(std::string_view path) const { return Content::Exists(FileOf(path)); }

void TableLoad::Fault(std::string_view path, std::string_view what) {
    faults.push_back(FileOf(path) + ": " + std::string(what));
}

// Returns one of the two views it was given, so the caller's text has to outlive the result.
std::string_view TableLoad::Variant(std::string_view flag, std::string_view usual, std::string_view variant) {
    const bool isOn = remoteFlags.contains(flag);
    // Checks the path that is not chosen; the chosen one is checked when the caller reads it.
    RequireFile(isOn ? usual : variant);  // the flag may change at any time
    return isOn ? variant : usual;
}

std::string TableLoad::Numbered(std::string_view folder, int number) {
    return std::string(folder) + "/" + std::to_string(number);
}
