// The best hundred of the colosseum's season, each with what his place would be paid, and the player below
// them.
#pragma once
#include "cloud/rankings/ranking_reader.h"
#include "cloud/rankings/season_records.h"
#include "modes/shared/leaderboard.h"
#include "modes/shared/rank_row.h"
#include "modes/shared/ranking_renewal.h"

// Beside a RankRow.
class ItemLeaderboardUI final : public BaseItemListRewardLeaderboard {
  public:
    Ref<Label> _textStage, _textTotalTimeUsed;
    static void Describe(Type<ItemLeaderboardUI>& t);
    void SetDataItem(int place, const ColosseumUserDataRDB& entry, const RankBrackets& board);
};

class ScrollViewLeaderboard final : public RankingList {
  public:
    static constexpr int kPlaces = 100;
    static void Describe(Type<ScrollViewLeaderboard>& t) { t.Base<RankingList>(); }
    void OnEnable() override { renewal.emplace(Action(this, &ScrollViewLeaderboard::Read)); }
    void OnDisable() override { renewal.reset(); }
    void Load(RankBrackets brackets);
    int GetNumberOfCells() const override { return static_cast<int>(_listTop.size()); }
    void SetDataItem(SceneObject& cell, int dataIndex) override;

  private:
    void Read();
    void HandleGetTop(const std::vector<ColosseumUserDataRDB>& list);
    void HandleColosseumUserData(const OwnEntry<ColosseumUserDataRDB>& own);
    // One behind the list for whoever has won a stage and is not in it; -1 for no place.
    int PlaceInList(const ColosseumUserDataRDB& entry) const;

    RankBrackets dataColosseumLeaderboard;
    std::vector<ColosseumUserDataRDB> _listTop;
    std::optional<RankingRenewal> renewal;
};

class ColosseumLeaderboard final : public Leaderboard {
  public:
    Ref<ScrollViewLeaderboard> leaderboardContent;
    static void Describe(Type<ColosseumLeaderboard>& t);
    void OnSet(const Data&) override { OpenLeaderboardTab(true); }

  private:
    RankBrackets Brackets() const override { return RankBrackets::Colosseum(); }
    void ShowRanking() override { leaderboardContent->Load(Brackets()); }
};
