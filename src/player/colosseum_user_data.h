// What the player has reached in this season of the colosseum, and the pieces of heroes that he has won
// there. The pieces outlast the season: they promote his heroes. Whoever changes the team or a stage has the
// record saved; all else saves itself.
#pragma once
#include "data/item_type.h"
#include "engine/core/signal.h"
#include "player/mode_lineup.h"
#include "player/saved_record.h"

ENUM(EnumTypeItemRewardColosseumPass, Normal, Premium, Both)
ENUM(ColosseumPassId, FirstPass, SecondPass)

// A look at one of the season's two rows of gifts along the stages. Not to be kept.
struct ColosseumPassState {
    using Track = EnumTypeItemRewardColosseumPass;
    const OrderedMap<int, Track>& claimed;  // by stage
    bool isPremium;
    bool isUnseen;  // that track: it goes on in the next season

    bool IsClaimed(int stage, Track track) const;
    // Whether that stage has something left to give, once it is reached.
    bool IsWaiting(int stage) const;
};

// An offer that a stage has opened.
struct ColosseumOffer {
    int64_t timeEndBundle = 0;
    bool isPurchaseBundle = false;

    bool CanPurchase() const;
    static void Describe(Type<ColosseumOffer>& t);
};

class ColosseumUserData final : public SavedRecord<ColosseumUserData>, public ModeLineup {
  public:
    using Track = EnumTypeItemRewardColosseumPass;
    ColosseumUserData();
    static void Describe(Type<ColosseumUserData>& t);
    void InitData() override;
    void RefreshData() override;
    void ClearData() override;

    // ---- the season ----
    int CurrentSeason() const { return _currentSeason; }
    // Another season than his begins from nothing, or as he left it; the team, the pieces and the day's
    // videos stay. A number below 1 is no season.
    void BeginSeasonAnew(int seasonId);
    // Forgets what he has picked in the flash sales.
    static void ForgetPicks();

    // ---- the team ----
    // A battle begins: the events count its heroes.
    void CountHeroesOfBattle() const;

    // ---- the stages, from 0 ----
    // The one after the furthest that he has won.
    int CurrentStage() const { return _currentStage; }
    // Never back. Quests hear of it.
    void ReachStage(int stage);
    // The best time is kept.
    void SaveBestTime(int stage, int time);
    // Whether he has won it.
    bool HasWonStage(int stageId) const { return _timeClearStages.Contains(stageId); }
    int GetTimeClearStage(int stageId) const;
    // For the ranking: what he has won under the account that he is in now. Who takes his game along into
    // another one begins there with nothing.
    int GetTotalStageClear() const;
    int GetTotalTimeClear() const;
    // Season and stage in one number, for analytics; below 0: the stage that he has reached.
    int StageForAnalytics(int stageId) const;

    // ---- the passes ----
    static inline Signal<ColosseumPassId> passClaimed;
    ColosseumPassState Pass(ColosseumPassId pass) const;
    void Claim(ColosseumPassId pass, int stage, Track track);
    void SetPremium(ColosseumPassId pass, bool isPremium = true);
    // The store may confirm a track when its season is over. So it outlasts seasons until he has seen it.
    void DeliverPremium(ColosseumPassId pass);
    void SeePremium(ColosseumPassId pass);

    using enum ColosseumPassId;

    // ---- the exchange ----
    void AddHeroPieces(int idHero, int amount);
    int GetQuantityPiecesHero(int idHero) const;
    // Those of heroes who are complete. Answers how many coins they are worth.
    int TakeSparePieces();
    // Today's.
    int NumCountWatchVideo() const { return _numCountWatchVideoInExchange; }
    void AddWatchedVideo() { ++_numCountWatchVideoInExchange, SaveData(); }
    void ResetNumCountWatchVideo() { _numCountWatchVideoInExchange = 0, SaveData(); }

    // ---- the flash sales ----
    // Whoever marks one as bought has the record saved.
    OrderedMap<ItemType, ColosseumOffer> OpenedOffers;
    // Opens it for so many seconds, unless it was opened before.
    void OpenOfferFor(ItemType type, int64_t duration);
    // 0 for one that was never opened.
    int64_t GetTimeEndBundleFlashSale(ItemType type) const;
    int NumBundleOpenInFlashSale() const { return _numBundleOpenInFlashSale; }
    // Never fewer.
    void RaiseNumBundleOpenInFlashSale(int value);

  private:
    int _currentStage = 0;
    bool IsWonByAccount(int stage) const;
    OrderedMap<int, int> _timeClearStages;  // the best, in seconds
    OrderedMap<int, std::string> accountOfStages;
    int _currentSeason = 0;
    OrderedMap<int, int> _dataPieceHeroes;
    int _numCountWatchVideoInExchange = 0;
    OrderedMap<int, Track> claimedOfPass1, claimedOfPass2;
    bool _isPremiumColosseumPass = false, isPremiumColosseumPass2 = false;
    bool isPremiumUnseen = false, isPremium2Unseen = false;
    int _numBundleOpenInFlashSale = 0;

  public:
    // ---- nobody calls these at present ----
    bool IsItemClaimed(int numStage, Track type) const { return Pass(FirstPass).IsClaimed(numStage, type); }
    bool IsSecondPassItemClaimed(int numStage, Track type) const {
        return Pass(SecondPass).IsClaimed(numStage, type);
    }
    bool IsItemStateWaitingClaimed(int numStage) const { return Pass(FirstPass).IsWaiting(numStage); }
    void ClaimFirstPass(int numStage, Track value) { Claim(FirstPass, numStage, value); }
    bool IsFirstPassPremium() const { return _isPremiumColosseumPass; }
    bool IsSecondPassPremium() const { return isPremiumColosseumPass2; }
    void SetFirstPassPremium(bool value = true) { SetPremium(FirstPass, value); }
    void SetSecondPassPremium(bool value = true) { SetPremium(SecondPass, value); }
    // Each of its places takes the hero whom `heroes` has there.
    void UpdateHeroesCollection(const OrderedMap<int, int>& heroes);
    // As the quests of events count it: the last but one is as good as the last.
    int currentStageFixMaxNumber() const { return _currentStage < 79 ? _currentStage : 80; }
    // For testers.
    void UnlockAllColosseumStage();
    bool IsItemPass2StateWaitingClaimed(int numStage) const { return Pass(SecondPass).IsWaiting(numStage); }
    void ClaimSecondPass(int numStage, Track value) { Claim(SecondPass, numStage, value); }
};
