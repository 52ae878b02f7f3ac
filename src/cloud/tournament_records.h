// What the cloud holds of tournaments: the running session, results, and the entries of rankings. Each
// Read throws when a value cannot be read, so whoever reads other players' entries catches that for each.
#pragma once
#include <map>

#include "data/records/tournament.h"
#include "engine/core/type.h"
#include "platform/device_clock.h"

// Only the server writes it.
struct CurrSessionModel {
    std::string sessionId, prevSessionId, grandSessionId;
    bool isLiveSession = false;
    DateTime startSession, endSession, currTime, startWaitNewSession;
    // Which group newcomers of each tier join.
    std::string currGroup_0, currGroup_1, currGroup_2, currGroup_3, currGroup_4, currGroup_5;
    int sessionCount = 0;  // within its grand season, from 1
    int currentMapID = 0, totalMap = 0;

    void Read(const Json& record);
    const std::string& GroupOfTier(int tier) const;
};

struct GrandSessionModel {
    std::string id;
    std::map<std::string, bool> sessions;
    void Read(const std::string& key, const Json& record);
};

// The result of one battle.
struct TournamentModel {
    int callwaveearly = 0;  // seconds gained by calling waves
    int playTime = 0;
    std::string uid, username;
    int wave = 0;
    std::string usedHeroes;  // hero and look of each: "4-0,9-2"
    OrderedMap<int, int> monsterkill;
    std::string group, session, grand;
    int elo = 0;  // the score
    int tier = 0;
    std::string country;

    // By paths below the player's entry.
    Json AsUpdate() const;
    void Read(const Json& record);
    // By what kills and early waves are worth.
    void CalculateElo(const std::optional<TournamentConfig::Score>& score);
};

// One entry of a ranking.
struct RankModel {
    std::string uid, username;
    std::vector<int> usedHero;
    std::map<int, int> heroSkins;  // the look of each hero
    int wave = 0, elo = 0, tier = 0;
    std::string country;
    int place = 0, total = 0;  // his place from 1, and of how many
    std::string gsId;
    std::vector<std::string> sessions;

    void Read(const Json& record);
    void ConvertUsedHero(const Json& child);

    // ---- nobody calls these at present ----
    // Score and wave are those of the running session.
    void ReadGrandSession(const Json& record);
};

struct TopMasterModel {
    std::string id;
    int eloSession = 0, place = 0;
    std::string uid, sessionId;
    void Read(const std::string& key, const Json& record);
};

// That somebody has used a gift code.
struct GiftLogModel {
    std::string uid;
    void Read(const Json& record);
};

// A second form of the tournament's settings.
struct TournamentConfigModel {
    struct Reward {
        int rankNum = 0, gold = 0, gem = 0, elo = 0;
    };
    struct Monster {
        int id = 0, elo = 0;
        std::string name;
    };
    int levelRequire = 0, numHeroCanUse = 0, numPerItemCanUse = 0, maxRank = 0, numUserMaster = 0,
        topGroup = 0;
    OrderedMap<int, std::string> rankDefine;
    OrderedMap<int, Reward> rewardSession, rewardGS;
    OrderedMap<int, Monster> monsterElo;

    // ---- nobody calls these at present ----
    void ImportFromJson(const std::string& text);
    int RankKingID() const;
};
