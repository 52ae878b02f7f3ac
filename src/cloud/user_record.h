// The player as the cloud knows him, below "/users/": his name, his place in the tournament, and the prizes
// that wait for him.
#pragma once
#include <map>

#include "data/records/tournament.h"
#include "platform/device_clock.h"

struct UserRecord {
    // How the last session that he has played ended for him. Only the server writes it.
    struct Session {
        std::string id;      // empty in a world that does not tell
        int place = 0;       // in his group
        int rise = 0;        // by how many tiers; below 0 when he fell
        int grandPlace = 0;  // in the grand season, when it ended, too
    };
    std::string userId;
    bool block = false;  // from the online modes; the server's to say, as is the tier
    std::string country;
    std::string currGroup, currSession;
    std::string currGrand;
    std::string playedSession;  // the last one in which he has a result
    std::vector<int> usedHero;
    std::string language;
    int tier = 0;
    int tournamentEnergy = 0;
    std::string energyNote;  // of the writes that have changed it last
    int energyVideos = 0;    // for more of it, on that day
    std::string email;
    std::map<std::string, std::string> claims;
    std::vector<GiftItem> giftsClaim;  // not granted yet
    DateTime energyFilledAt;
    int networkDays = 0;  // on which he has come with a network, with whichever device
    DateTime lastNetworkDay;
    std::string loginProvider;
    std::string userName;
    Session lastSession;

    // The whole record as one update, with the balances of the player on this device and his country.
    Json AsUpdate() const;
    Json AsUpdate(const std::string& writtenCountry) const;
    // The part of it that the tournament changes: energy, group and prizes.
    Json Standing() const;
    // His name and country in every table of results in which he stands.
    Json NameInAllResults() const;
    // Throws when a value cannot be read; those before it are taken.
    void Read(const std::string& id, const Json& record);
    void ClearData();
    bool IsMissingUID() const { return userId.empty(); }
    std::string ConvertUsedHeroToData() const;

    // ---- prizes ----
    bool IsSessionPrizeTaken() const { return HasClaim("sessionclaim", currSession); }
    bool IsGrandPrizeTaken() const { return HasClaim("grandclaim", currGrand); }
    std::string ClaimedSessionId() const;
    void SetClaimedSessionId(std::string id) { claims["sessionclaim"] = std::move(id); }
    void FlagClaimBySession() { SetClaimedSessionId(currSession); }
    void FlagClaimByGrand() { claims["grandclaim"] = currGrand; }
    bool IsNoneClaim() const { return giftsClaim.empty(); }
    void ResetClaim() { giftsClaim.clear(); }
    void AddRewardEndSeason(const std::vector<TournamentConfig::Reward>& rewards);
    void ClaimReward(int& gold, int& gem);

  private:
    bool HasClaim(const std::string& key, const std::string& value) const;
    int ClaimedNumber(const std::string& key) const;
    void ChangeClaim(const std::string& key, int value, bool isPlus);
    void WriteClaims(Json& changes, const std::string& prefix) const;
    void ReadClaim(const std::string& key, const Json& value);

  public:
    // ---- nobody calls these at present ----
    void ChangeClaimGem(int value, bool isPlus) { ChangeClaim("gem", value, isPlus); }
    void ChangeClaimTopaz(int value, bool isPlus) { ChangeClaim("gold", value, isPlus); }
    void ChangeClaimElo(int value, bool isPlus) { ChangeClaim("elo", value, isPlus); }
};
