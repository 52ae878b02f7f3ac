/*
 * Pays the quests of a festival and connects them with the map and the screen. Both ways of
 * paying, a touch on a row and the settlement when the event ends, go through Give, which marks a
 * quest before it hands out the gifts. The screen listens to the sale's two signals while it is
 * enabled, and ShowOrHideBadge raises one of them after asking the quests. The list sorts places
 * in the table, not the table itself, and a row carries its place as the id by which it is
 * claimed.
 */
#include "events/festivals/quest_sale.h"

#include <numeric>

#include "data/records/special_item.h"
#include "events/event_screen.h"
#include "framework/content/resource_paths.h"
#include "home/world_map.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

// ---- the dots ----

const std::vector<const QuestEventItemData*>& QuestSale::Quests() const {
    return BaseData::Instance().GetTableRows<QuestEventItemData>(questTable);
}

bool QuestSale::HasClaimableQuest() const {
    return std::ranges::any_of(Quests(), &QuestEventItemData::IsClaimable);
}

std::vector<GiftItem> QuestSale::Give(const QuestEventItemData& quest) const {
    std::vector<GiftItem> gifts;
    // A second touch on a paid quest ends here with an empty list, because its state is now
    // Claimed.
    if (quest.State() != QuestState::Complete) return gifts;
    // Marked first, so that the quest is no longer complete by the time its gifts are given.
    quest.SetClaimed();
    for (const BaseItem& reward : quest.ItemsData) AppendGifts(gifts, ExpandGift(reward));
    RewardUtils::GiveGifts(gifts, true, questSource, std::to_string(quest.id));
    return gifts;
}

// It asks Give, not IsClaimable, so a last stage quest that shows no dot yet is paid too. The
// gifts stay empty when nothing was complete.
EndedEvent QuestSale::GiveUnclaimed(std::string_view name) const {
    EndedEvent end{std::string(name), {}, {}};
    for (const QuestEventItemData* quest : Quests()) AppendGifts(end.gifts, Give(*quest));
    return end;
}

void QuestSale::ShowOrHideBadge() { HasClaimableQuest() ? actionShowNotifyUi() : actionHideNotifyUi(); }

WorldMapOffer QuestSale::MapButton(WorldMapOffer button) {
    button.state = [this] { return EventButtonState(bundles.event, HasClaimableQuest()); };
    // Only the open function is taken from this popup, so the 0 has no effect. Button and popup
    // thus open the same screen in the same way.
    button.tap = MapPopup(0).open;
    button.hidesAtEnd = true;
    return button;
}

WorldMapPopup QuestSale::MapPopup(int order) {
    return {.order = order,
            .kind = PopupKind::Event,
            .name = scene,
            .event = bundles.event,
            .open = [this](WorldMapScene& map) {
                // Claims made on the screen may have changed the dot, so the map's signs are
                // refreshed when it closes.
                map.Open({.scene = scene, .isPopup = true, .onClosed = &WorldMapScene::RefreshSigns});
            }};
}

// ---- the screen ----

void QuestSaleScene::OnEnable() {
    event.actionShowNotifyUi += {this, &QuestSaleScene::ShowNotify};
    event.actionHideNotifyUi += {this, &QuestSaleScene::HideNotify};
}

// The sale outlives the screen, so a listener left behind would be called on a screen that is
// gone.
void QuestSaleScene::OnDisable() {
    event.actionShowNotifyUi -= {this, &QuestSaleScene::ShowNotify};
    event.actionHideNotifyUi -= {this, &QuestSaleScene::HideNotify};
}

void QuestSaleScene::UpdateBadge() { event.ShowOrHideBadge(); }

static std::string SignOfEventQuest(const QuestEventItemData& quest) {
    if (quest.typeQuest == QUEST_TYPE::PASS_STAGE) return "UI/colosseum";
    if (quest.typeQuest == QUEST_TYPE::PLAY_CAMPAIGN) return "UI/sword";
    if (quest.typeQuest == QUEST_TYPE::WATCH_ADS) return "UI/video";
    return PathUtils::HeroIcon(quest.idHero, 0);
}

void QuestSaleScene::RefreshListItem() {
    _listDataQuest.resize(event.Quests().size());
    std::iota(_listDataQuest.begin(), _listDataQuest.end(), 0);
    // Stable, so that rows with the same order keep the sequence of the table.
    std::ranges::stable_sort(_listDataQuest, {},
                             [this](size_t place) { return event.Quests()[place]->RowOrder(); });
    quests->count = [this] { return static_cast<int>(_listDataQuest.size()); };
    quests->fill = [this](int index, SceneObject& cell) {
        // The row on the screen and the place in the table differ after sorting: with {2, 0, 1},
        // the first row shows quest 2 and must also claim quest 2.
        const size_t place = _listDataQuest[static_cast<size_t>(index)];
        const QuestEventItemData& quest = *event.Quests().at(place);
        cell.Get<EventQuestRow>()->Show({.id = static_cast<int>(place),
                                         .text = quest.Text(),
                                         .progress = quest.Progress(),
                                         .gifts = {quest.ItemsData.begin(), quest.ItemsData.end()},
                                         .sign = SignOfEventQuest(quest)},
                                        {this, &QuestSaleScene::OnClickBtnClaim});
    };
    quests->Reload();
}

void QuestSaleScene::OnClickBtnClaim(QuestItemUI& row) {
    const std::vector<GiftItem> gifts = event.Give(*event.Quests().at(static_cast<size_t>(row.id)));
    if (gifts.empty()) return;
    HudTextManager::Instance().ShowGifts(gifts);
    // Reload alone does not sort again. The paid quest moves to its new place when RefreshListItem
    // next runs.
    quests->Reload(true);  // what he claims stays under his finger
    event.ShowOrHideBadge();
}
