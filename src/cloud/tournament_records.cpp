/*
 * Moves the tournament's records between JSON and their types, works out the score of a result and
 * loads the settings. CalculateElo has to run before AsUpdate, which writes whatever `elo` holds.
 * A ranking entry comes in two shapes: Read takes a flat one, ReadGrandSession one with the played
 * sessions below it, and both take the team apart with ConvertUsedHero. That one throws on a
 * malformed team, so the entry's Read fails as a whole.
 */
#include "cloud/tournament_records.h"

#include <nlohmann/json.hpp>

#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "engine/core/strings.h"

void CurrSessionModel::Read(const Json& record) {
    CloudValue::ReadMember(record, "sessionid", sessionId);
    CloudValue::ReadMember(record, "prevsessionid", prevSessionId);
    CloudValue::ReadMember(record, "gsid", grandSessionId);
    CloudValue::ReadMember(record, "live-session", isLiveSession);
    CloudValue::ReadMember(record, "start-session", startSession);
    CloudValue::ReadMember(record, "end-session", endSession);
    CloudValue::ReadMember(record, "curr-time", currTime);
    CloudValue::ReadMember(record, "time-wait", startWaitNewSession);
    int tier = 0;
    // The position in this list makes the key, "curr-group-0" for the first and "curr-group-5" for
    // the last, so the order must not change.
    for (std::string* group :
         {&currGroup_0, &currGroup_1, &currGroup_2, &currGroup_3, &currGroup_4, &currGroup_5})
        CloudValue::ReadMember(record, ("curr-group-" + std::to_string(tier++)).c_str(), *group);
    CloudValue::ReadMember(record, "sessionCount", sessionCount);
    CloudValue::ReadMember(record, "map-id", currentMapID);
    CloudValue::ReadMember(record, "total-map", totalMap);
}

const std::string& CurrSessionModel::GroupOfTier(int tier) const {
    // The three highest tiers are few, and play together.
    const std::string* const groups[] = {&currGroup_0, &currGroup_1, &currGroup_2, &currGroup_3,
                                         &currGroup_4, &currGroup_5, &currGroup_5, &currGroup_5};
    // Tiers 5, 6 and 7 get the same group. Anything outside 0 to 7, such as -1 or 8, gets that of
    // tier 0. The reference points into this model and lasts no longer than it does.
    return *groups[tier >= 0 && tier < std::ssize(groups) ? tier : 0];
}

void GrandSessionModel::Read(const std::string& key, const Json& record) {
    id = key;
    // Only the keys count; what stands below a session is not looked at.
    for (const auto& session : CloudValue::Child(record, "sessions").items()) sessions[session.key()] = true;
}

// ---- a result ----

Json TournamentModel::AsUpdate() const {
    Json keys = {{"callwave-early", callwaveearly},
                 {"playtime", playTime},
                 {"uid", uid},
                 {"username", username},
                 {"wave", wave},
                 {"used-hero", usedHeroes}};
    // Each enemy gets a path of its own, such as "monster-kill/12". Read expects the numbers as
    // children of "monster-kill", so this flat object cannot be handed straight back to it.
    for (const auto& [enemy, kills] : monsterkill) keys["monster-kill/" + std::to_string(enemy)] = kills;
    keys.update(Json{{"group", group},
                     {"session", session},
                     {"grand", grand},
                     {"elo", elo},
                     {"rank", tier},
                     {"country", country}});
    return keys;
}

void TournamentModel::Read(const Json& record) {
    CloudValue::ReadMember(record, "callwave-early", callwaveearly);
    CloudValue::ReadMember(record, "playtime", playTime);
    CloudValue::ReadMember(record, "uid", uid);
    CloudValue::ReadMember(record, "username", username);
    CloudValue::ReadMember(record, "wave", wave);
    CloudValue::ReadMember(record, "used-hero", usedHeroes);
    // Emptied first, or enemies of an earlier record that are missing from this one would stay and
    // count in the score.
    monsterkill.Clear();
    for (const auto& kills : CloudValue::Child(record, "monster-kill").items())
        monsterkill[CloudValue::Int(kills.key())] = CloudValue::Int(kills.value());
    CloudValue::ReadMember(record, "group", group);
    CloudValue::ReadMember(record, "session", session);
    CloudValue::ReadMember(record, "grand", grand);
    CloudValue::ReadMember(record, "elo", elo);
    CloudValue::ReadMember(record, "rank", tier);
    CloudValue::ReadMember(record, "country", country);
}

void TournamentModel::CalculateElo(const std::optional<TournamentConfig::Score>& score) {
    // Without a score table the result is worth 0, and an enemy the table lacks adds nothing. With
    // 10 points for an enemy, 3 of them killed, 20 for `callwaveearly` and 2 points a second, it
    // is 30 + 40 = 70.
    elo = 0;
    if (!score) return;
    for (const auto& [enemy, kills] : monsterkill)
        if (const int* points = score->enemy_score.Find(enemy))
            elo += static_cast<int>(static_cast<float>(*points) * static_cast<float>(kills));
    elo += callwaveearly * score->score_per_second_call_wave_early;
}

// ---- rankings ----

void RankModel::ConvertUsedHero(const Json& child) {
    // "12-3,7-0" makes `usedHero` 12 and 7, in that order, and `heroSkins` 12 to 3 and 7 to 0.
    // Empty parts, as after a last comma, are skipped.
    usedHero.clear();
    heroSkins.clear();
    const std::string text = CloudValue::Text(child);
    for (std::string_view part : Split(text, ',')) {
        if (part.empty()) continue;
        const std::vector<int> pair = CloudValue::Ints(part, '-');
        // The size is tested first because the emplace reads both numbers. "12" alone throws, and
        // so does "12-3,12-4", as the second emplace finds 12 taken.
        if (pair.size() < 2 || !heroSkins.emplace(pair[0], pair[1]).second)
            throw std::runtime_error("[Cloud] a team names a hero twice, or without his look");
        usedHero.push_back(pair[0]);
    }
}

void RankModel::Read(const Json& record) {
    CloudValue::ReadMember(record, "uid", uid);
    CloudValue::ReadMember(record, "username", username);
    // Without the key the team stays as it was, since ConvertUsedHero, which empties both lists,
    // is not called.
    if (record.contains("used-hero")) ConvertUsedHero(record["used-hero"]);
    CloudValue::ReadMember(record, "wave", wave);
    CloudValue::ReadMember(record, "elo", elo);
    CloudValue::ReadMember(record, "rank", tier);
    CloudValue::ReadMember(record, "country", country);
    CloudValue::ReadMember(record, "index", place);
    CloudValue::ReadMember(record, "total", total);
}

void RankModel::ReadGrandSession(const Json& record) {
    CloudValue::ReadMember(record, "uid", uid);
    CloudValue::ReadMember(record, "username", username);
    CloudValue::ReadMember(record, "country", country);
    CloudValue::ReadMember(record, "rank", tier);
    CloudValue::ReadMember(record, "gs", gsId);
    // The team is that of the player's best result, while score and wave below come from the
    // session PlayerCloud holds as the running one. They need not belong to the same battle, and
    // that session has to be read before this.
    ConvertUsedHero(CloudValue::Child(CloudValue::Child(record, "best-elo"), "used-hero"));
    const Json& played = CloudValue::Child(record, "sessions");
    const Json& running = CloudValue::Child(played, PlayerCloud::Instance().currDataSession.sessionId);
    CloudValue::ReadMember(running, "elo", elo);
    CloudValue::ReadMember(running, "wave", wave);
    sessions.clear();
    for (const auto& session : played.items()) sessions.push_back(session.key());
}

void TopMasterModel::Read(const std::string& key, const Json& record) {
    id = key;
    CloudValue::ReadMember(record, "elo-session", eloSession);
    CloudValue::ReadMember(record, "rank", place);
    CloudValue::ReadMember(record, "uid", uid);
    CloudValue::ReadMember(record, "sessionid", sessionId);
}

void GiftLogModel::Read(const Json& record) { CloudValue::ReadMember(record, "uid", uid); }

// ---- settings ----

void TournamentConfigModel::ImportFromJson(const std::string& text) {
    *this = {};
    // The settings are already back at their defaults here, so a text that cannot be parsed leaves
    // those and not the former values.
    const Json document = JsonTree::Parse(text);
    CloudValue::ReadMember(document, "levelRequire", levelRequire);
    CloudValue::ReadMember(document, "numHeroCanUse", numHeroCanUse);
    CloudValue::ReadMember(document, "numPerItemCanUse", numPerItemCanUse);
    CloudValue::ReadMember(document, "maxRank", maxRank);
    CloudValue::ReadMember(document, "numUserMaster", numUserMaster);
    CloudValue::ReadMember(document, "topGroup", topGroup);
    // A row without an id lands under 0, and of two rows with the same id the later one counts.
    // The tables below work the same way.
    for (const Json& row : CloudValue::Child(document, "rankDefine"))
        rankDefine[row.value("id", 0)] = row.value("name", "");
    // The score is passed in because only the session's rewards read one from their rows; those of
    // "rewardGS" get 0.
    auto reward = [](const Json& row, int elo) {
        return Reward{row.value("rankNum", 0), row.value("gold", 0), row.value("gem", 0), elo};
    };
    for (const Json& row : CloudValue::Child(document, "rewardSession"))
        rewardSession[row.value("rankNum", 0)] = reward(row, row.value("elo", 0));
    for (const Json& row : CloudValue::Child(document, "rewardGS"))
        rewardGS[row.value("rankNum", 0)] = reward(row, 0);
    for (const Json& row : CloudValue::Child(document, "monsterElo"))
        monsterElo[row.value("id", 0)] = {row.value("id", 0), row.value("elo", 0), row.value("name", "")};
}

int TournamentConfigModel::RankKingID() const {
    int last = 0;
    // Answers the id reached last, or 0 when no rank is defined. It is the highest one only as
    // long as `rankDefine` is ordered by its key.
    for (const auto& [id, name] : rankDefine) last = id;
    return last;
}
