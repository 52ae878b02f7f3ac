// What the player has reached in this season of the colosseum, and the pieces of heroes that he has won
// there. The pieces outlast the season: they promote his heroes.
#pragma once
#include "data/item_type.h"
#include "player/record.h"

ENUM(EnumTypeItemRewardColosseumPass, Normal, Premium, Both)

struct DataUserFlashSaleBundleModeColosseum {
    int64_t timeEndBundle = 0;
    bool isPurchaseBundle = false;
    static void Describe(Type<DataUserFlashSaleBundleModeColosseum>& t);
};

class ColosseumUserData final : public SavedRecord<ColosseumUserData> {
  public:
    ColosseumUserData() : SavedRecord("colosseum") {}
    static void Describe(Type<ColosseumUserData>& t);
    void InitData() override { *this = {}; }
    void ClearData() override { InitData(); }

    void UpdateDataPieceHero(int idHero, int amount);
    int GetQuantityPiecesHero(int idHero) const;

    // As the quests of events count it: the last but one is as good as the last.
    int currentStageFixMaxNumber() const { return _currentStage < 79 ? _currentStage : 80; }

  private:
    OrderedMap<int, int> _heroesCollection;  // by their place in the team
    int _currentStage = 0;
    OrderedMap<int, int> _timeClearStages;  // the best, in seconds
    int _currentSeason = 0;
    OrderedMap<int, int> _dataPieceHeroes;
    int _numCountWatchVideoInExchange = 0;
    // What was claimed of the two passes, by stage.
    OrderedMap<int, EnumTypeItemRewardColosseumPass> _dataStateLockItemColosseumPass,
        _dataStateLockItemColosseumPass1;
    bool _isPremiumColosseumPass = false, _isPremiumColosseumPass1 = false;
    int _numBundleOpenInFlashSale = 0;
    OrderedMap<ItemType, DataUserFlashSaleBundleModeColosseum> _dataUserBundleFlashSale;
};
