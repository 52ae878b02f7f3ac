// Who has hurt the season's god most: the first places in the lobby, and the best two hundred in a popup that
// a touch on those opens.
#pragma once
#include "cloud/rankings/ranking_reader.h"
#include "cloud/rankings/season_records.h"
#include "modes/shared/leaderboard.h"
#include "modes/shared/rank_row.h"
#include "modes/shared/ranking_renewal.h"

// What the lobby has read, and opens the popup with.
struct TrialRanking {
    int place = 0;  // the player's; 0 outside the list
    std::optional<TrialOfGodUserDataRDB> own = {};
    std::vector<TrialOfGodUserDataRDB> top = {};
    bool hasFailed = false;
};

// Beside a RankRow. In the lobby it has neither damage nor rewards.
class ItemRankingToGUi final : public BaseItemListRewardLeaderboard {
  public:
    Ref<Label> textTotalDamage;
    static void Describe(Type<ItemRankingToGUi>& t);
    // No entry: the player himself, who has not fought yet.
    void SetData(const std::optional<TrialOfGodUserDataRDB>& entry, int place);
    void SetDataItem(int place, const std::optional<TrialOfGodUserDataRDB>& entry,
                     const RankBrackets& brackets);
    static std::string GetRankingString(bool hasEntry, int place) {
        return RankRow::PlaceText(hasEntry ? place : 0, 200);
    }
};

// Beside an AwaitedList.
class TopRankingTrialOfGodController final : public Component {
  public:
    std::vector<Ref<ItemRankingToGUi>> listTopRanking;
    Ref<ItemRankingToGUi> myRanking;
    static void Describe(Type<TopRankingTrialOfGodController>& t);
    void OnEnable() override {
        renewal.emplace(Action(this, &TopRankingTrialOfGodController::ReadTrialRanking));
    }
    void OnDisable() override { renewal.reset(); }

    // Something has been read. The popup may be open.
    static inline Signal<const TrialRanking&> changed;
    void ReadTrialRanking();
    // The same for who has come to see it: he waits for the first list, if the cloud has answered so far.
    void AwaitTrialRanking(bool isAnswering = true);
    void RankingClick();

  private:
    void ShowTop(const std::vector<TrialOfGodUserDataRDB>& list);
    void ShowUi(const OwnEntry<TrialOfGodUserDataRDB>& own);
    int GetMyRank() const;

    TrialRanking ranking{.hasFailed = true};  // until there is an answer
    bool isReading = false;
    std::optional<RankingRenewal> renewal;
};

class ScrollViewLeaderboardToG final : public RankingList {
  public:
    static void Describe(Type<ScrollViewLeaderboardToG>& t) { t.Base<RankingList>(); }
    void SetDataLeaderboard(TrialRanking shown, RankBrackets paid, bool keepsPlace = false);
    int GetNumberOfCells() const override { return static_cast<int>(ranking.top.size()); }
    void SetDataItem(SceneObject& cell, int dataIndex) override;

  private:
    TrialRanking ranking;
    RankBrackets brackets;
};

class TrialOfGodLeaderboard final : public Leaderboard {
  public:
    Ref<ScrollViewLeaderboardToG> leaderboardContent;
    static void Describe(Type<TrialOfGodLeaderboard>& t);
    // A TrialRanking.
    void OnSet(const Data& data) override;
    void OnEnable() override {
        TopRankingTrialOfGodController::changed += {this, &TrialOfGodLeaderboard::Follow};
    }
    void OnDisable() override {
        TopRankingTrialOfGodController::changed -= {this, &TrialOfGodLeaderboard::Follow};
    }

  private:
    RankBrackets Brackets() const override { return RankBrackets::TrialOfGods(); }
    void ShowRanking() override { leaderboardContent->SetDataLeaderboard(ranking, Brackets()); }
    void Follow(const TrialRanking& shown);

    TrialRanking ranking;
};
