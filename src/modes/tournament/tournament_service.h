// The way into the tournament and into each of its battles: its settings, the checks at its door, its energy,
// and the little that this device remembers.
#pragma once
#include "battle/flow/battle_result.h"
#include "data/records/tournament.h"
#include "modes/tournament/tournament_battle_result.h"
#include "modes/tournament/tournament_standing.h"
#include "player/saved_record.h"

class TournamentData final : public SavedRecord<TournamentData> {
  public:
    TournamentData();
    static void Describe(Type<TournamentData>& t);
    void InitData() override { *this = {}; }

    int64_t _season_end_time = 0;
    bool _can_receive = false;
    int rank_current = 0;
    float bestScore = 0;
    int _data_version = 0;  // of the settings that came last
    int Energy = 0;         // bought less spent in this run; what he has stands in the cloud
    TournamentPlayerData playerData;
    int unsentEnergy = 0;  // bought, earned by a video or given back, until the cloud has it
    int unsentVideos = 0;  // those that have earned some of it
    int givenBack = 0;     // that part of it which ends with the day
    // The notes of writes that nobody has answered, and how much too much each has brought if it has arrived.
    OrderedMap<std::string, int> unansweredEnergy;
    int64_t energyDay = 0;     // to which these two belong
    std::string unsentResult;  // of a battle, likewise
    std::string hallSeenIn;    // the session in which the best of the one before were shown

    // Nothing while the same day goes on. `arrived`: what the cloud has taken of it without an answer.
    void EndEarlierDay(int64_t today, int arrived);

    // ---- nobody calls these at present ----
    void ResetVersionData() { _data_version = 0; }
    void SetSeasonEndTime(int64_t time);
    void SetCanReceived(bool canReceive) { _can_receive = canReceive; }
};

class TournamentService final : public Referable {
  public:
    using PlayCall = Callback<PopupAnswer>;
    TournamentService();
    static TournamentService& Instance() { return World::Instance().Service<TournamentService>(); }

    TournamentConfig Config;  // empty until one has come
    TournamentData Data;
    std::optional<TournamentBattleResult> bestBattle;  // the best battle of this run
    bool isBattlePaid = false;                         // and it has not begun yet

    void SetConfig(TournamentConfig config);
    void LoadData();
    void SaveBestBattle(const TournamentBattleResult& data);

    static int SessionOfGrandSeason();
    static bool HasSession();
    // Not after a session's end, also while nobody is there to close it.
    static bool CheckCanPlay();
    static bool HasWonTournamentMap();
    // The player is told why not.
    static void RequireOpenTournament(Callback<bool> callback);

    // What he has, with that which has not reached the cloud yet.
    int Energy() const;
    // Asks who comes so late that his battle may not count, then offers energy to a player who has none. The
    // way may lead through the shop: `playCall` must not end with a screen.
    void BeginTournamentBattle(PlayCall playCall, bool isShowSelectHero);
    void GoToSelectHeroScene(PlayCall playCall) const;
    // For a battle on the chosen map. The player is told why not.
    void PayForBattle(Callback<bool> callback);
    // For one that was paid and did not come about.
    void GiveEnergyBack();

  private:
    void PlayOrPay(PlayCall playCall, bool isShowSelectHero);
    int EnergyPrice() const { return Config.energy.value().price; }
    bool CanAffordEnergy() const;
    void BuyEnergyWithGems(PlayCall playCall);
    void ShowPopupBuyGem(PlayCall playCall, bool isShowSelectHero);
    void ShowRewardVideo(PlayCall playCall, bool isShowSelectHero);
    void OnEnergyVideo(bool isWatched, bool isShowSelectHero, PlayCall playCall);
    void SaveEnergy(int amount);
    void SendEnergy(PlayCall playCall, bool isShowSelectHero);
    static void ChangeRubies(int amount);
    void ChargeAgain(const std::string& receipt, const std::string& price);
};
