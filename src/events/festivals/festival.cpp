/*
 * Fills the screen that the festivals share and the rows of its quest list. OnSet runs when the
 * screen gets its data: it shows the time left, builds the bundles, chooses the quest tab and has
 * the derived scene update its badge. The quest list is left to the derived scene, which is asked
 * for it through ShowQuests when the quest tab is reported as selected, and which passes each
 * quest to EventQuestRow::Show.
 */
#include "events/festivals/festival.h"

#include <fmt/format.h>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/growing_list.h"
#include "framework/widgets/tab_bar.h"

REGISTER_COMPONENT(EventQuestRow);

void EventQuestRow::Describe(Type<EventQuestRow>& t) {
    t.Base<QuestItemUI>();
    t.Field("_transformReward", &EventQuestRow::_transformReward);
    t.Field("portrait", &EventQuestRow::portrait);
}

void EventQuestRow::Show(const Shown& quest, Callback<QuestItemUI&> onClaim) {
    const auto [count, target, isClaimed] = quest.progress;
    QuestItem item(quest.id);
    item.Count = count;
    // A paid quest counts as complete even if its count is below the target, so it cannot fall
    // back to open.
    item.SetComplete(isClaimed || count >= target);
    item.SetReceived(isClaimed);
    SetData(&item, item.CanReceive(), quest.gifts, 0, target, quest.text, quest.id, std::move(onClaim));
    if (isClaimed) progressLb->SetText(LocalizeUtils::GetText(LocalizeKey::SUCCESS));
    const bool isHero = quest.sign.starts_with("HeroIcons/");
    (isHero ? portrait : sign)->sprite = Sprite::Find(quest.sign);
    // The portrait sits in a frame, so its parent is switched, while the sign is switched itself.
    // Both are set at each call, because a row may have shown another kind of quest before.
    portrait->Object().Parent()->SetActive(isHero);
    sign->Object().SetActive(!isHero);
    Object().name = "quest_" + std::to_string(quest.id);
    Fill<RewardView>(*_transformReward, quest.gifts,
                     [](RewardView& view, const GiftItem& gift) { view.SetData(gift); });
}

void FestivalScene::Describe(Type<FestivalScene>& t) {
    t.Base<SalePopup>();
    t.Field("tabBar", &FestivalScene::tabBar);
    t.Field("questBadge", &FestivalScene::questBadge);
    t.Field("bundles", &FestivalScene::bundles);
    t.Field("bundlesWindow", &FestivalScene::bundlesWindow);
    t.Field("quests", &FestivalScene::quests);
    t.Action("OnTabBarChanged", &FestivalScene::OnTabBarChanged);
    t.Action("OnBought", &FestivalScene::OnBought);
}

void FestivalScene::OnSet(const Data&) {
    ShowTime(sale.rules.event);
    Fill<SaleBundle>(*bundles, sale.rules.Rows(),
                     [this](SaleBundle& row, const EventOfferRow*, int index) { ShowBundle(row, index); });
    bundles->Get<Grid>()->Arrange();
    bundlesWindow->SetOffset({});
    tabBar->SetSelected(kQuestTab);  // what there is to do comes before what there is to buy
    // This also reaches what a derived scene adds to its UpdateBadge, such as the summer's skin
    // pack.
    UpdateBadge();
}

void FestivalScene::ShowBundle(SaleBundle& row, int index) const {
    row.Object().name = "bundle_" + std::to_string(index);
    row.SetData(sale.rules, index);
    // The pattern is known only at run time, so fmt::runtime has to take it past the check that
    // fmt makes while compiling. With index 1, "event/summer_bundle_{0}" becomes
    // "event/summer_bundle_1".
    row._textBundleName->SetText(LocalizeUtils::GetText(fmt::format(fmt::runtime(sale.nameKey), index)));
    row._iconBundle->sprite = Sprite::Find(fmt::format(fmt::runtime(sale.picture), index));
}

// The other pages need nothing here, since OnSet has already filled the bundles.
void FestivalScene::OnTabBarChanged(int index) {
    if (index == kQuestTab) ShowQuests();
}
