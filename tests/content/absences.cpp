/*
 * Collects what is asked for and not there, and weighs it against a list of excuses. Both sides
 * use the same key, "KIND NAME", so an excuse works only if it is spelled as the check spells it.
 * The list and the needs may come in either order, but both have to be complete before Faults
 * compares them. Checks in other files register themselves in one shared vector, and the content
 * check below runs them all on one Absences.
 */
#include "content/absences.h"

#include "content/content_check.h"
#include "content/sources.h"
#include "engine/audio/audio.h"
#include "engine/core/content.h"
#include "engine/draw/draw.h"

void Absences::ReadList(const std::string& file, const std::string& text) {
    int number = 0;
    for (std::string_view line : Split(text, '\n')) {
        // The number grows before blank lines and remarks are skipped, so it stays the line's
        // number in the file.
        const std::string place = file + ":" + std::to_string(++number);
        if (Trim(line).empty() || line.starts_with('#')) continue;
        const size_t colon = line.find(": ");
        const std::string entry(Trim(line.substr(0, colon)));
        // Without a colon and a blank, the whole line becomes the entry. It is told for its
        // missing reason but still listed, so the absence itself is not told as well.
        if (colon == line.npos) listFaults.push_back(place + ": " + entry + " has no reason");
        if (!listed.emplace(entry, place).second)
            listFaults.push_back(place + ": " + entry + " stands in " + listed[entry] + " already");
    }
}

void Absences::Need(bool isThere, const std::string& kind, const std::string& name,
                    const std::string& place) {
    // emplace keeps the first place that asked, so a thing missing in many places is one fault.
    if (!isThere) absent.emplace(kind + " " + name, place);
}
void Absences::NeedScene(const std::string& name, const std::string& place) {
    Need(Content::Exists("scenes/" + name + ".xml"), "scene", name, place);
}
void Absences::NeedTemplate(const std::string& path, const std::string& place) {
    Need(Content::Exists("templates/" + path + ".xml"), "template", path, place);
}
void Absences::NeedPicture(const std::string& name, const std::string& place) {
    Need(Sprite::Has(name), "picture", name, place);
}
void Absences::NeedSound(const std::string& name, const std::string& place) {
    Sound sound;
    // A sound is there when its name parses as a Sound value; the parsed sound itself is not used.
    Need(ValueOf<Sound>().Parse(&sound, name, {}), "sound", name, place);
}
// A key "wave_" passes if "wave_0" exists; no other number is tried.
void Absences::NeedText(const std::string& key, const std::string& place) {
    // Some keys are completed by a number.
    Need(TextKeys().contains(key) || TextKeys().contains(key + "0"), "text", key, place);
}

static std::string WhatIsWrong(const std::string& entry) {
    if (entry.starts_with("component ")) return entry + " is in no scene or template, and no code adds it";
    if (entry.starts_with("event ")) return entry + " is heard here, and nobody tells it";
    return entry + " is not there";
}

std::vector<std::string> Absences::Faults() const {
    std::vector<std::string> faults = listFaults;
    // Both maps are sorted by entry, so the faults come in the same order on every run.
    for (const auto& [entry, place] : absent)
        if (!listed.contains(entry)) faults.push_back(place + ": " + WhatIsWrong(entry));
    for (const auto& [entry, place] : listed)
        if (!absent.contains(entry))
            faults.push_back(place + ": " + entry + " is not absent: take the line out");
    return faults;
}

std::vector<Absences::Check>& Absences::Checks() {
    // Created at the first call, so it exists for whichever file registers a check first during
    // start-up.
    static std::vector<Check> checks;
    return checks;
}

CONTENT_CHECK(NothingIsAbsentInSilence) {
    Absences absences;
    const char* list = "tests/content/without_user.txt";
    absences.ReadList(list, ProjectFile(list));
    for (Absences::Check check : Absences::Checks()) check(absences);
    faults = absences.Faults();
}

TEST(Absences, OnlyTheListExcusesAndOnlyWhileSomethingIsAbsent) {
    Absences absences;
    absences.ReadList("a.txt", "scene Bare\n# of old\nscene Fair: closed\nscene WorldMap: lost\n");
    // Fair is absent and excused, so it is not told. WorldMap exists, which makes its line in the
    // list the fault.
    for (const char* scene : {"Bare", "Fair", "WorldMap", "Circus"}) absences.NeedScene(scene, "door.cpp:7");
    EXPECT_EQ(absences.Faults(),
              (std::vector<std::string>{"a.txt:1: scene Bare has no reason",
                                        "door.cpp:7: scene Circus is not there",
                                        "a.txt:4: scene WorldMap is not absent: take the line out"}));
}
