// What the leaderboards of the colosseum and the trial of gods have in common: two tabs, of which the second
// lists what each bracket of places will be paid.
#pragma once
#include "framework/scene/scene_controller.h"
#include "modes/shared/base_scroll_view_enhanced.h"
#include "modes/shared/rank_brackets.h"

class TabBar;

// A row that shows the rewards of a bracket.
class BaseItemListRewardLeaderboard : public Component {
  public:
    Ref<SceneObject> _parentReward;  // its first child is the model of the rewards
    Ref<SceneObject> noPlace;        // of a player's row: tells him how he gets a place
    static void Describe(Type<BaseItemListRewardLeaderboard>& t);
    // No bracket shows nothing.
    void ShowListReward(const RankGiftsRow* bracket);
};

class ItemListRewardsUI final : public BaseItemListRewardLeaderboard {
  public:
    Ref<Label> _textRewardRank;
    Ref<Image> medal;
    static void Describe(Type<ItemListRewardsUI>& t);
    void SetDataItem(const std::string& title, const RankGiftsRow& bracket);
};

class ScrollViewListRewards final : public BaseScrollViewEnhanced {
  public:
    static void Describe(Type<ScrollViewListRewards>& t) { t.Base<BaseScrollViewEnhanced>(); }
    void SetDataRewardLeaderboard(RankBrackets shown);
    int GetNumberOfCells() const override { return static_cast<int>(brackets.rows.size()); }
    void SetDataItem(SceneObject& cell, int dataIndex) override;

  private:
    RankBrackets brackets;
};

class Leaderboard : public SSController {
  public:
    Ref<TabBar> tabs;
    Ref<ScrollViewListRewards> leaderboardRewardContent;
    static void Describe(Type<Leaderboard>& t);

    void OpenLeaderboardTab(bool isTabLeaderboard);

  protected:
    virtual RankBrackets Brackets() const = 0;
    // Its tab has been opened.
    virtual void ShowRanking() = 0;

  private:
    void OnTabBarChanged(int index);
};

// ---- nobody uses these names at present ----
using ItemListRewardsToGUi = ItemListRewardsUI;
using ScrollViewRewardLeaderboardToG = ScrollViewListRewards;
