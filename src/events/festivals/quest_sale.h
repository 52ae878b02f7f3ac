// The summer's and the colosseum's event, whose quests are thresholds in a table of their own: when they have
// something for the player, their button on the map, and the screen that lists and pays those quests.
#pragma once
#include "events/festivals/festival.h"
#include "framework/rows/world_map_rows.h"
#include "framework/widgets/badge.h"
#include "player/events/event_record.h"

struct QuestSale {
    std::string_view scene;
    TableKind questTable;
    std::string_view questSource;  // of their gifts, for analytics
    SaleRules bundles;
    Signal<> actionShowNotifyUi{}, actionHideNotifyUi{};

    const std::vector<const QuestEventItemData*>& Quests() const;
    // Marks the quest as claimed, gives what it pays and answers that; nothing unless it is complete.
    std::vector<GiftItem> Give(const QuestEventItemData& quest) const;
    EndedEvent GiveUnclaimed(std::string_view name) const;
    // Tells the open screen whether a quest can be claimed.
    void ShowOrHideBadge();

    // With its state and what a touch does.
    WorldMapOffer MapButton(WorldMapOffer button);
    // It opens by itself on its first and last day.
    WorldMapPopup MapPopup(int order);

    // Whether a quest can be claimed, which the button's dot tells.
    bool HasClaimableQuest() const;
};
extern QuestSale SummerQuestSale, ColosseumQuestSale;

class QuestSaleScene : public FestivalScene {
  public:
    static void Describe(Type<QuestSaleScene>& t) { t.Base<FestivalScene>(); }
    void OnEnable() override;
    void OnDisable() override;

  protected:
    QuestSaleScene(QuestSale& event, std::string_view nameKey, std::string_view picture)
        : FestivalScene({event.bundles, nameKey, picture}), event(event) {}
    void UpdateBadge() override;

  private:
    void ShowQuests() override { RefreshListItem(); }
    void RefreshListItem();
    void OnClickBtnClaim(QuestItemUI& row);
    void ShowNotify() { questBadge->UpdateBadge(true); }
    void HideNotify() { questBadge->UpdateBadge(false); }

    QuestSale& event;
    std::vector<size_t> _listDataQuest;  // their places in the table, in the order of the rows
};
