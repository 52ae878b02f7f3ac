// The lobby of a mode that is played in seasons. Before it lets the player fight it makes sure of connection,
// season, own entry and name; when the season has changed it pays the last one's reward and shows its hall of
// fame. What cannot be read changes nothing: he does not fight before it has been asked for again.
#pragma once
#include <optional>

#include "cloud/cloud_wait.h"
#include "cloud/rankings/ranking_reader.h"
#include "framework/scene/scene_controller.h"
#include "modes/shared/previous_season_reward.h"

class TimeRemainUI;

class SeasonLobby : public SSController {
  public:
    Ref<TimeRemainUI> textTimeSeasonEnd;
    Ref<Button> btnChallenge;  // grey unless the season runs and his record is in it
    static void Describe(Type<SeasonLobby>& t);

    // The `entry` of its door on the world map: a connection, that map won, no ban, signed in.
    static void RequireEntry(int mapUnlock, Action enter);

    void OnSet(const Data&) override;
    // Who overrides these calls them too.
    void OnEnable() override;
    void OnDisable() override;

  protected:
    struct Season {
        int id = 0;
        bool isLive = false;
        int64_t timeRemain = 0;      // until it ends
        int64_t waitTimeRemain = 0;  // until the next one begins
        bool isKnown = true;         // this version of the game has all that it needs
    };
    // Whether the cloud has answered; "there is none" is an answer.
    using Done = Callback<bool>;

    // ---- what each mode adds, in the order in which it is called ----
    virtual void ReadSeason(Done done) = 0;
    // As it was read last.
    virtual Season CurrentSeason() const = 0;
    // The one that the player's saved record is in.
    virtual int SavedSeason() const = 0;
    // His entry of the season before, when this device has a reward to pay for it (see ClaimReward); else
    // empty data.
    virtual void ReadUnclaimedEntry(Callback<bool, const Data&> done) = 0;
    // Empties his record for the current season, and saves it.
    virtual void StartSeason() = 0;
    // Opens the hall of fame through ShowHall, when there is one.
    virtual void ReadHall() = 0;
    // His record is in the current season: takes over what another device of his has done in it.
    virtual void ReadOwnEntry(Done done) = 0;
    // The season is known. Called again when his entry has been read.
    virtual void ShowUi() = 0;
    // In place of ShowUi: there is no connection, or no season.
    virtual void ShowClosed() = 0;
    // What keeps him from a fight in a season that runs; empty when nothing does.
    virtual std::string WhyNoFight() const { return ""; }

    // Answers ReadUnclaimedEntry. A reward is taken before it is paid, so that no other device of his pays it
    // too. A cloud that lets nobody take it does not keep him from the new season: it comes later.
    template <class Entry>
    void ClaimReward(const OwnEntry<Entry>& own, bool hasPlayed, Callback<bool, const Data&> done) {
        const bool isRanked =
            own.entry && hasPlayed && own.entry->place > 0 && own.entry->IsRewardDue(SavedSeason());
        const SeasonPrize prize = isRanked ? PreviousSeasonReward::PrizeOf(*own.entry) : SeasonPrize();
        if (!isRanked || prize.IsPaid()) return done(!own.isFailed, Data());
        auto hear = [done, entry = Data(*own.entry)](ClaimHolder holder) {
            done(holder != ClaimHolder::Unknown, holder == ClaimHolder::ThisDevice ? entry : Data());
        };
        prize.Claim({this, "reward", hear});
    }

    template <class Entry>
    void ShowHall(const std::vector<Entry>& best) {
        if (!best.empty()) OpenHallOfFame(best);
    }
    bool changesWhileWaiting = false;  // a new season is entered also before it is live
    bool isRenewed = false;  // it reads by itself: nothing covers the screen, and no failure is told

  private:
    void Renew();
    void RenewWhenOnline();
    std::string WhyNoChallenge() const;
    void OnSeasonRead(bool isRead);
    void RequireName(bool isRead);
    void LoadUi();
    void ShowLastReward(bool isRead, const Data& entry);
    void EnterSeason();
    void Open(bool isRead);
    void OpenHallOfFame(Data best);
    void SetTextTimeSeasonEnd();
    void Wait();
    void EndWait();
    void ShowFailure();

    std::optional<CloudWait> wait;
    bool isEntered = false;   // his record is in the season
    bool isOutdated = false;  // a season has ended or begun while he was not here
};
