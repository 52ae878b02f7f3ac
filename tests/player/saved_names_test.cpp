// Every key and every number that a released game has saved. They never change: players have them on their
// devices and in the cloud. docs/saved_games.md tells what to do instead.
#include <fmt/format.h>

#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

#include "data/ads_placement.h"
#include "data/event_type.h"
#include "data/hero_type.h"
#include "data/names/server_codes.h"
#include "data/records/runes.h"
#include "data/stat_type.h"
#include "engine/core/content.h"
#include "home/comments.h"
#include "modes/tournament/tournament_service.h"
#include "player/new_player_test.h"

namespace {

using Names = std::set<std::string>;

// ---- keys ----

// A map takes it for an entry, a record carries it as it is.
const std::string kProbe = "4711";
const Json kMark = {{"?", "?"}};

void Fill(Json& json) {
    if (json.is_null()) json = Json::object();
    if (json.is_array() && json.empty()) json.push_back(Json::object());
    if (!json.is_structured()) return;
    for (Json& inner : json)
        if (inner != kMark) Fill(inner);
    if (json.is_object() && !json.contains(kProbe)) json[kProbe] = kMark;
}

void AddKeys(const Json& json, const std::string& way, Names& names) {
    const bool isRecord = json.is_object() && json.value(kProbe, Json()) == kMark;
    for (const auto& inner : json.items()) {
        if (isRecord && (inner.key() == kProbe || kMark.contains(inner.key()))) continue;
        const std::string below = way + "/" + (isRecord ? inner.key() : "*");
        if (isRecord) names.insert(below);
        if (inner.value().is_structured()) AddKeys(inner.value(), below, names);
    }
}

void AddKeysOf(IData& record, Names& names) {
    Json json;
    record.ToJson(json);
    for (int depth = 0; depth < 6; ++depth) {  // each fills what the one before has made
        Fill(json);
        record.InsertJson(json);
        record.ToJson(json);
    }
    AddKeys(json, std::string(record.key), names);
}

// ---- numbers ----

template <NamedEnum E>
void AddNumbersOf(Names& names) {
    const auto& entries = NamesOf(E{}).Entries();
    for (const EnumNames::Entry& entry : entries)
        if (entry.name != "None" || &entry != &entries.back())  // which only marks the end
            names.insert(fmt::format("{} {:4} {}", TypeName<E>(), entry.value, entry.name));
}
template <NamedEnum... Es>
void AddNumbers(Names& names) {
    (AddNumbersOf<Es>(names), ...);
}

Names NamesNow() {
    Names names;
    for (const IData* record : BaseUser::Instance().Records()) AddKeysOf(const_cast<IData&>(*record), names);
    TournamentData tournament;
    CommentLikeData likes;
    for (IData* record : std::initializer_list<IData*>{&tournament, &likes}) AddKeysOf(*record, names);
    AddNumbers<ItemType, SpecialItemType, RuneType, HeroType, TowerType, PowerType, UnlockTowerPurpleType,
               UpgradeType, DifficultyType, GameMode, EnergyType, AdsPlacementType, RewardVideoType, StatType,
               LanguageType, EventType, EnumTypeItemRewardColosseumPass, ServerMessageKey,
               GiftCodeServerMessageKey>(names);
    return names;
}

using SavedNames = NewPlayerTest;

TEST_F(SavedNames, StayAsTheyWereReleased) {
    const std::string file = "tests/player/saved_names.txt";
    const Names now = NamesNow();
    Names released, told;
    std::ifstream lines(Content::folder + "/../" + file);
    for (std::string line; std::getline(lines, line);) released.insert(line);
    for (const std::string& name : released) {
        if (now.contains(name)) continue;
        const size_t type = name.find(' ');
        if (type == name.npos)
            ADD_FAILURE() << "Players have saved \"" << name
                          << "\", and nothing reads it any more: whoever updates loses what it held. If the "
                             "field has got another name, only its key has to stay: .Json(\""
                          << name.substr(name.rfind('/') + 1)
                          << "\").\ndocs/saved_games.md tells what else can be done.";
        else if (told.insert(name.substr(0, type)).second)  // all that follow have moved, too
            ADD_FAILURE()
                << "Players have saved the number of \"" << name
                << "\", which means something else now, or nothing. New names of an ENUM come last, and "
                   "old ones stay.\ndocs/saved_games.md tells what else can be done.";
    }
    std::string added;
    for (const std::string& name : now)
        if (!released.contains(name) && !told.contains(name.substr(0, name.find(' ')))) added += name + "\n";
    if (!added.empty())
        ADD_FAILURE() << "These are new, and from now on they stay. Add the lines to " << file << ":\n"
                      << added;
}

}  // namespace
