// The four rankings in the tournament's lobby: the player's group, the session, the grand season and all
// time.
#pragma once
#include "cloud/rankings/ranking_reader.h"
#include "modes/shared/rank_row.h"
#include "modes/tournament/tournament_item.h"

struct RankModel;
class TabBar;

// Beside a RankRow.
class TournamentItemUI final : public Component {
  public:
    Ref<Label> waveLb, scoreLb, eloLb;
    Ref<Image> TierImg;
    std::vector<Ref<Image>> heroImgs;
    std::vector<Ref<SceneObject>> heroesGo;
    Ref<SceneObject> seasonGo, grandSeasonGo;  // one session's result, or the sum of several
    static void Describe(Type<TournamentItemUI>& t);
    void SetData(const TournamentItem& row, int currTab);
};

class TournamentContentUI final : public RankingList {
  public:
    int index = 0;                      // of its tab
    Ref<SceneObject> noPlace;           // below his own row
    static inline int fetchedTab = -1;  // the tab that has been fetched
    static void Describe(Type<TournamentContentUI>& t);
    static void ForgetFetchedTab() { fetchedTab = -1; }
    bool IsGroup() const { return index == 0; }

    void OnTabBarChanged(int tab);
    void SetData(std::vector<TournamentItem> rows);
    void ClearData();
    // An empty list may be one that the cloud has not sent: then nobody knows whether he has a place.
    void Show(bool hasFailed);
    void LoadUI() { enhancedScroller().Reload(); }
    // Only the list of the open tab.
    void ReloadUI();
    int GetNumberOfCells() const override { return static_cast<int>(data.size()); }
    void SetDataItem(SceneObject& cell, int dataIndex) override;

    // Numbered from 1; an entry without a uid takes no place.
    static std::vector<TournamentItem> NumberedRows(const std::vector<RankModel>& entries,
                                                    bool areByTier = false);
    // The place of a player who is not among these rows, guessed from his score; -1 without one.
    static int64_t GuessPlaceAmong(const std::vector<TournamentItem>& rows, int elo);

  private:
    RankingReader<RankModel>& Reader() const;
    void ShowTop(const std::vector<RankModel>& list);
    void ShowOwnEntry(const OwnEntry<RankModel>& own);
    const TournamentItem* OwnListed() const;
    void ShowOwnerGroupItem(const TournamentItem* row);

    std::vector<TournamentItem> data;
};

// The root of the template TournamentRankings: the tabs and their lists.
class TournamentRankings final : public Component {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<TournamentContentUI>> Contents;
    static void Describe(Type<TournamentRankings>& t);

    // Empties all lists, and fetches the group's.
    void Load();
    void ReloadUI();
    void ShowFailure();

  private:
    void OnTabBarChanged(int tab);
};
