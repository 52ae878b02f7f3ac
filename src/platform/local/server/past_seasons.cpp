/*
 * Keeps snapshots of the contests' trees and the players' ranks and prizes in the cloud's file,
 * one for each season, and brings them back. SaveSeason writes a snapshot as JSON text in pieces,
 * which Lists joins again for both ways of restoring. RestoreSeason puts a whole snapshot back,
 * while RestoreResults enters only the players' results of one contest and has them ranked anew.
 * Nothing is held between calls: all state is in the tree that the caller passes.
 */
#include "platform/local/server/past_seasons.h"

#include <fmt/format.h>

#include <climits>
#include <nlohmann/json.hpp>

#include "engine/core/strings.h"

namespace {

constexpr const char* kPast = "server/past-seasons";
constexpr size_t kMostKeptSeasons = 8;
// The lists are one text, cut into pieces: a long value would slow down each search that passes its row.
constexpr size_t kPiece = 500;

std::string PathOf(std::string_view season) { return fmt::format("{}/{}", kPast, season); }

// Relies on the pieces coming in the order of their keys. A season that is not kept gives an empty
// object, since empty text could not be parsed.
Json Lists(CloudTree& file, std::string_view season) {
    std::string text;
    for (const Json& piece : file.Read({PathOf(season) + "/lists"})) text += piece.get<std::string>();
    return text.empty() ? Json::object() : JsonTree::Parse(text);
}

// The latest first.
std::vector<std::string> KeptSeasons(CloudTree& file) { return file.KeysByNumber(kPast, "season", 0); }

}  // namespace

void PastSeasons::SaveSeason(CloudTree& file, int season) {
    Json lists = Json::object();
    // A path with nothing there is saved as null, so restoring it also clears what has come since.
    auto add = [&](const std::string& path) { lists[path] = file.Read({path}); };
    for (const Contest* contest : Contest::All()) {
        for (const std::string& tree : contest->trees) add(tree);
        add("server/" + contest->name);
    }
    const Json users = file.Read({"users"});
    for (const auto& user : users.items())
        for (const char* key :
             {"rank", "last-session", "currgroup", "currsession", "currgrand", "sessionplay", "claims/gem",
              "claims/gold", "claims/rune", "claims/other", "claims/sessionclaim", "claims/grandclaim"})
            add("users/" + user.key() + "/" + key);
    constexpr bool kOnlyAscii = true;  // no piece ends within a letter
    const std::string text = lists.dump(-1, ' ', kOnlyAscii, Json::error_handler_t::replace);
    Json pieces;
    // 1200 characters become pieces at 000000000, 000000500 and 000001000; the leading zeros make
    // the order of the keys that of the text.
    for (size_t at = 0; at < text.size(); at += kPiece)
        pieces[fmt::format("{:09}", at)] = text.substr(at, kPiece);
    file.Write(PathOf(std::to_string(season)), {{"season", season}, {"lists", pieces}});
    const std::vector<std::string> kept = KeptSeasons(file);
    // The last is the oldest. A season older than the eight already kept is therefore dropped as
    // soon as it is saved.
    if (kept.size() > kMostKeptSeasons) file.Write(PathOf(kept.back()), {});
}

void PastSeasons::RestoreSeason(CloudTree& file, int season) {
    const std::vector<std::string> kept = KeptSeasons(file);
    // The first match is the nearest one not after the season: with 12, 10 and 9 kept, 11 restores
    // 10.
    const auto last = std::find_if(kept.begin(), kept.end(),
                                   [season](const std::string& past) { return std::stoi(past) <= season; });
    if (last == kept.end()) return;
    const Json lists = Lists(file, *last);
    for (const auto& [path, value] : lists.items()) {
        const Json now = file.Read({path});
        // A later prize, which he has collected, may have held this one.
        const bool isCollected =
            path.find("/claims/") != path.npos && (now.is_null() || now == 0 || now == "");
        // A gem prize saved as 50 that now reads 0 stays 0, or it would be paid twice.
        if (!isCollected) file.Write(path, value);
    }
}

int PastSeasons::SeasonAfter(CloudTree& file, int season) {
    int after = INT_MAX;
    // Going from the latest down, the last hit is the nearest: with 12, 10 and 9 kept, 9 gives 12,
    // then 10. INT_MAX means that none follows.
    for (const std::string& past : KeptSeasons(file))
        if (std::stoi(past) > season) after = std::stoi(past);
    return after;
}

// Takes exactly this season, not an earlier one as RestoreSeason does; if it is not kept, nothing
// happens.
void PastSeasons::RestoreResults(CloudTree& file, const Contest& contest, int season) {
    const Json lists = Lists(file, std::to_string(season)).value(contest.results, Json::object());
    for (const auto& [list, entries] : lists.items())
        for (const auto& [player, entry] : entries.items()) {
            const std::vector<std::string> keys = {contest.results, list, player};
            if (player.starts_with(Rival::kUidStart) || !contest.IsListOf(season, list)) continue;
            file.Write(Join(keys, "/"), entry);
            // The entry before is null, so it is ranked as a player's first result.
            contest.RankResult(file, {season, 0}, keys, {}, entry);
        }
}
