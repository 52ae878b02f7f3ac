#include "cloud/tournament_records.h"

#include <nlohmann/json.hpp>

#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "engine/core/strings.h"

void CurrSessionModel::Read(const Json& record) {
    CloudValue::Take(record, "sessionid", sessionId);
    CloudValue::Take(record, "prevsessionid", prevSessionId);
    CloudValue::Take(record, "gsid", grandSessionId);
    CloudValue::Take(record, "live-session", isLiveSession);
    CloudValue::Take(record, "start-session", startSession);
    CloudValue::Take(record, "end-session", endSession);
    CloudValue::Take(record, "curr-time", currTime);
    CloudValue::Take(record, "time-wait", startWaitNewSession);
    int tier = 0;
    for (std::string* group :
         {&currGroup_0, &currGroup_1, &currGroup_2, &currGroup_3, &currGroup_4, &currGroup_5})
        CloudValue::Take(record, ("curr-group-" + std::to_string(tier++)).c_str(), *group);
    CloudValue::Take(record, "sessionCount", sessionCount);
    CloudValue::Take(record, "map-id", currentMapID);
    CloudValue::Take(record, "total-map", totalMap);
}

const std::string& CurrSessionModel::GroupOfTier(int tier) const {
    // The three highest tiers are few, and play together.
    const std::string* const groups[] = {&currGroup_0, &currGroup_1, &currGroup_2, &currGroup_3,
                                         &currGroup_4, &currGroup_5, &currGroup_5, &currGroup_5};
    return *groups[tier >= 0 && tier < std::ssize(groups) ? tier : 0];
}

void GrandSessionModel::Read(const std::string& key, const Json& record) {
    id = key;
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
    CloudValue::Take(record, "callwave-early", callwaveearly);
    CloudValue::Take(record, "playtime", playTime);
    CloudValue::Take(record, "uid", uid);
    CloudValue::Take(record, "username", username);
    CloudValue::Take(record, "wave", wave);
    CloudValue::Take(record, "used-hero", usedHeroes);
    monsterkill.Clear();
    for (const auto& kills : CloudValue::Child(record, "monster-kill").items())
        monsterkill[CloudValue::Int(kills.key())] = CloudValue::Int(kills.value());
    CloudValue::Take(record, "group", group);
    CloudValue::Take(record, "session", session);
    CloudValue::Take(record, "grand", grand);
    CloudValue::Take(record, "elo", elo);
    CloudValue::Take(record, "rank", tier);
    CloudValue::Take(record, "country", country);
}

void TournamentModel::CalculateElo(const std::optional<TournamentConfig::Score>& score) {
    elo = 0;
    if (!score) return;
    for (const auto& [enemy, kills] : monsterkill)
        if (const int* points = score->enemy_score.Find(enemy))
            elo += static_cast<int>(static_cast<float>(*points) * static_cast<float>(kills));
    elo += callwaveearly * score->score_per_second_call_wave_early;
}

// ---- rankings ----

void RankModel::ConvertUsedHero(const Json& child) {
    usedHero.clear();
    heroSkins.clear();
    const std::string text = CloudValue::Text(child);
    for (std::string_view part : Split(text, ',')) {
        if (part.empty()) continue;
        const std::vector<int> pair = CloudValue::Ints(part, '-');
        if (pair.size() < 2 || !heroSkins.emplace(pair[0], pair[1]).second)
            throw std::runtime_error("[Cloud] a team names a hero twice, or without his look");
        usedHero.push_back(pair[0]);
    }
}

void RankModel::Read(const Json& record) {
    CloudValue::Take(record, "uid", uid);
    CloudValue::Take(record, "username", username);
    if (record.contains("used-hero")) ConvertUsedHero(record["used-hero"]);
    CloudValue::Take(record, "wave", wave);
    CloudValue::Take(record, "elo", elo);
    CloudValue::Take(record, "rank", tier);
    CloudValue::Take(record, "country", country);
    CloudValue::Take(record, "index", place);
    CloudValue::Take(record, "total", total);
}

void RankModel::ReadGrandSession(const Json& record) {
    CloudValue::Take(record, "uid", uid);
    CloudValue::Take(record, "username", username);
    CloudValue::Take(record, "country", country);
    CloudValue::Take(record, "rank", tier);
    CloudValue::Take(record, "gs", gsId);
    ConvertUsedHero(CloudValue::Child(CloudValue::Child(record, "best-elo"), "used-hero"));
    const Json& played = CloudValue::Child(record, "sessions");
    const Json& running = CloudValue::Child(played, PlayerCloud::Instance().currDataSession.sessionId);
    CloudValue::Take(running, "elo", elo);
    CloudValue::Take(running, "wave", wave);
    sessions.clear();
    for (const auto& session : played.items()) sessions.push_back(session.key());
}

void TopMasterModel::Read(const std::string& key, const Json& record) {
    id = key;
    CloudValue::Take(record, "elo-session", eloSession);
    CloudValue::Take(record, "rank", place);
    CloudValue::Take(record, "uid", uid);
    CloudValue::Take(record, "sessionid", sessionId);
}

void GiftLogModel::Read(const Json& record) { CloudValue::Take(record, "uid", uid); }

// ---- settings ----

void TournamentConfigModel::ImportFromJson(const std::string& text) {
    *this = {};
    const Json document = JsonTree::Parse(text);
    CloudValue::Take(document, "levelRequire", levelRequire);
    CloudValue::Take(document, "numHeroCanUse", numHeroCanUse);
    CloudValue::Take(document, "numPerItemCanUse", numPerItemCanUse);
    CloudValue::Take(document, "maxRank", maxRank);
    CloudValue::Take(document, "numUserMaster", numUserMaster);
    CloudValue::Take(document, "topGroup", topGroup);
    for (const Json& row : CloudValue::Child(document, "rankDefine"))
        rankDefine[row.value("id", 0)] = row.value("name", "");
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
    for (const auto& [id, name] : rankDefine) last = id;
    return last;
}
