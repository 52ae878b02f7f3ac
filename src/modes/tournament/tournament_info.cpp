/*
 * Fills the tournament's information views: the prize tables, the rules and the entry for the hero
 * bonus. The rewards scene has one layout for two tables, and its tab decides whether LoadUI fills
 * it by tier or LoadGrandUI by percentage band. Both use the same kind of row, whose two SetData
 * methods differ in heading and icon.
 */
#include "modes/tournament/tournament_info.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/reward_item_ui.h"
#include "framework/widgets/tab_bar.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "rewards/item_view.h"

REGISTER_COMPONENT(TournamentRewardItemUI);
REGISTER_COMPONENT(TournamentRewardsScene);
REGISTER_COMPONENT(TournamentRules);
REGISTER_COMPONENT(TournamentHeroUI);

// ---- prizes ----

void TournamentRewardItemUI::Describe(Type<TournamentRewardItemUI>& t) {
    t.Base<Component>();
    t.Field("listGift", &TournamentRewardItemUI::listGift);
    t.Field("TierNameLb", &TournamentRewardItemUI::TierNameLb);
    t.Field("TierImg", &TournamentRewardItemUI::TierImg);
}

void TournamentRewardItemUI::SetData(const Prizes& list, int tier) {
    TierNameLb->SetText(
        LocalizeUtils::GetText(std::string(LocalizeKey::TOURNAMENT_RANK) + std::to_string(tier)));
    TierImg->sprite = Sprite::Find(PathUtils::TierIcon(tier));
    // Switched on explicitly, because the version for bands switches it off and a row may have
    // shown a band before.
    TierImg->Object().SetActive(true);
    for (size_t i = 0; i < listGift.size(); ++i) {
        // The row has a fixed set of slots. With 4 slots and 2 prizes the last two are hidden;
        // prizes beyond the number of slots are not shown.
        listGift[i]->SetActive(i < list.size());
        if (i >= list.size()) continue;
        const Sprite* sprite = PathUtils::GetIcon(static_cast<ItemType>(list[i].type), list[i].id, 0, true);
        listGift[i]->SetTournamentSeasonReward(list[i], sprite);
    }
}

// Lets the tier version fill the gifts, then hides the icon and replaces the heading. A
// firstPercent of -2, -1 or 0 is a mark and not a percentage: first place, the top ten, and the
// band that begins at the eleventh place and so names only its end.
void TournamentRewardItemUI::SetData(const Prizes& list, int firstPercent, int lastPercent, int tier) {
    SetData(list, tier);
    TierImg->Object().SetActive(false);
    TierNameLb->SetText(
        firstPercent == -2   ? LocalizeUtils::GetText("social/tournament_first")
        : firstPercent == -1 ? LocalizeUtils::GetText("social/tournament_top_ten")
        : firstPercent == 0
            ? LocalizeUtils::GetFormattedText("social/tournament_from_eleventh", {lastPercent})
            : LocalizeUtils::GetFormattedText("social/tournament_band", {firstPercent, lastPercent}));
}

void TournamentRewardsScene::Describe(Type<TournamentRewardsScene>& t) {
    t.Base<SSController>();
    t.Field("layout", &TournamentRewardsScene::layout);
    t.Field("tabBar", &TournamentRewardsScene::tabBar);
    t.Field("hint", &TournamentRewardsScene::hint);
    t.Field("grandNumberGift", &TournamentRewardsScene::grandNumberGift);
    t.Action("OnTabBarChanged", &TournamentRewardsScene::OnTabBarChanged);
}

void TournamentRewardsScene::OnSet(const Data&) { tabBar->SetSelected(0); }

void TournamentRewardsScene::OnTabBarChanged(int index) {
    hint->SetText(LocalizeUtils::GetText(index == 0 ? "social/tournament_session_hint"
                                                    : "social/tournament_season_hint"));
    // Index 0 is the session table; any other index shows the grand season.
    index == 0 ? LoadUI() : LoadGrandUI();
}

// The highest tier comes first.
void TournamentRewardsScene::LoadUI() {
    // Without a configuration an empty table is used, and the list simply has no rows.
    const auto table = TournamentService::Instance().Config.season.value_or(TournamentConfig::Season());
    std::vector<int> tiers;
    // Counts down to 0 and leaves out tiers without prizes, so the Find in the row callback below
    // does not come back null.
    for (int tier = static_cast<int>(TierType::None); tier >= 0; --tier)
        if (table.rewards.Find(tier)) tiers.push_back(tier);
    Fill<TournamentRewardItemUI>(*layout, tiers, [&](TournamentRewardItemUI& row, int tier) {
        row.SetData(*table.rewards.Find(tier), tier);
    });
}

void TournamentRewardsScene::LoadGrandUI() {
    const auto table =
        TournamentService::Instance().Config.grand_reward.value_or(TournamentConfig::GrandReward());
    // The three negative entries become the marks of the first three rows once 1 is added. With
    // rates of 1 and 10 the list is -3, -2, -1, 1, 10, 100, and the rows get -2, -1, 0 to 1, 2 to
    // 10 and 11 to 100.
    std::vector<int> listRate = {-3, -2, -1};
    listRate.insert(listRate.end(), table.rate.begin(), table.rate.end());
    listRate.push_back(100);
    // A row without a band is left out.
    std::vector<TournamentRewardItemUI::Prizes> list;
    // Each row needs an entry and the one after it, so six entries allow five rows at most. This
    // bound keeps the index at + 1 below within the list.
    for (int key = 0; key < grandNumberGift && list.size() + 1 < listRate.size(); ++key)
        if (const auto* prizes = table.rewards.Find(key)) list.push_back(*prizes);
    Fill<TournamentRewardItemUI>(
        *layout, list, [&](TournamentRewardItemUI& row, const TournamentRewardItemUI::Prizes& prizes, int i) {
            const auto at = static_cast<size_t>(i);
            row.SetData(prizes, listRate[at] + 1, listRate[at + 1], i);
        });
}

// ---- rules ----

void TournamentRules::Describe(Type<TournamentRules>& t) {
    t.Base<SSController>();
    t.Field("ruleLb", &TournamentRules::ruleLb);
    t.Field("scroll", &TournamentRules::scroll);
}

void TournamentRules::OnSet(const Data&) {
    ruleLb->SetText(LocalizeUtils::GetText("social/tournament_story") + "\n\n" +
                    LocalizeUtils::GetText(LocalizeKey::TOURNAMENT_RULE));
}
// Goes back to the top at each showing, so the text does not open where it was last left.
void TournamentRules::OnShow() { scroll->SetOffset({0, 0}); }

// ---- the bonus ----

void TournamentHeroUI::Describe(Type<TournamentHeroUI>& t) {
    t.Base<Component>();
    t.Field("buffHeroBadgeUI", &TournamentHeroUI::buffHeroBadgeUI);
    t.Field("heroesBuffUI", &TournamentHeroUI::heroesBuffUI);
    t.Field("statBuffIcon", &TournamentHeroUI::statBuffIcon);
    t.Action("OnClickHeroBanned", &TournamentHeroUI::OnClickHeroBanned);
    t.Action("OnClickHeroBuff", &TournamentHeroUI::OnClickHeroBuff);
}

// Keeps the two callbacks for the clicks. The badge takes the value of this moment, so this has to
// be called again after an upgrade that changes it.
void TournamentHeroUI::SetData(Action banned, Action buff) {
    onClickHeroBanned = std::move(banned);
    onClickHeroBuff = std::move(buff);
    buffHeroBadgeUI->UpdateBadge(BaseUser::Instance().TournamentUserData.CanUpgradeLevelBuff());
}
