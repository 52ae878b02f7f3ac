/*
 * Serves the two tabs that the leaderboards of both modes share. A change of tab either hands over
 * to the mode through ShowRanking or asks it for its Brackets, which the scroll view stores before
 * it reloads. Cells are then filled by index, and each gets the title, pictures and gifts of the
 * bracket at that index.
 */
#include "modes/shared/leaderboard.h"

#include "data/records/gift_tables.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/tab_bar.h"
#include "modes/shared/rank_row.h"

REGISTER_COMPONENT(ItemListRewardsUI);
REGISTER_COMPONENT(ScrollViewListRewards);

void BaseItemListRewardLeaderboard::Describe(Type<BaseItemListRewardLeaderboard>& t) {
    t.Base<Component>();
    t.Field("_parentReward", &BaseItemListRewardLeaderboard::_parentReward);
    t.Field("noPlace", &BaseItemListRewardLeaderboard::noPlace);
}

void BaseItemListRewardLeaderboard::ShowListReward(const RankGiftsRow* bracket) {
    Fill<ItemRewardLeaderboard>(
        *_parentReward, bracket ? bracket->ItemsData : std::vector<BaseItem>(),
        [](ItemRewardLeaderboard& view, const BaseItem& item) { view.SetData(item); });
}

void ItemListRewardsUI::Describe(Type<ItemListRewardsUI>& t) {
    t.Base<BaseItemListRewardLeaderboard>();
    t.Field("_textRewardRank", &ItemListRewardsUI::_textRewardRank);
    t.Field("medal", &ItemListRewardsUI::medal);
}

void ItemListRewardsUI::SetDataItem(const std::string& title, const RankGiftsRow& bracket) {
    const RankPictures sprites;
    // A bracket's id is its first place, so the row wears the pictures of the best place in it: a
    // bracket from place 4 on gets medal 4, one from place 5 on gets the plain card and no medal.
    Get<Image>()->sprite = sprites.CardOfPlace(bracket.id);
    medal->sprite = sprites.MedalOfPlace(bracket.id);
    medal->Object().SetActive(medal->sprite);
    _textRewardRank->text = title;
    ShowListReward(&bracket);
}

void ScrollViewListRewards::SetDataRewardLeaderboard(RankBrackets shown) {
    // Stored before the reload, because the number of cells and their contents are both read from
    // here.
    brackets = std::move(shown);
    enhancedScroller().Reload();
}

void ScrollViewListRewards::SetDataItem(SceneObject& cell, int dataIndex) {
    cell.Get<ItemListRewardsUI>()->SetDataItem(brackets.NameOfBracket(dataIndex), *brackets.rows[dataIndex]);
}

void Leaderboard::Describe(Type<Leaderboard>& t) {
    t.Base<SSController>();
    t.Field("tabs", &Leaderboard::tabs);
    t.Field("leaderboardRewardContent", &Leaderboard::leaderboardRewardContent);
    t.Action("OnTabBarChanged", &Leaderboard::OnTabBarChanged);
}

void Leaderboard::OpenLeaderboardTab(bool isTabLeaderboard) { tabs->SetSelected(isTabLeaderboard ? 0 : 1); }

void Leaderboard::OnTabBarChanged(int index) {
    // Index 0 is the ranking and any other index lists the rewards, which matches the 0 and 1 that
    // OpenLeaderboardTab selects.
    if (index == 0) return ShowRanking();
    leaderboardRewardContent->SetDataRewardLeaderboard(Brackets());
}
