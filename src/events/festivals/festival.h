// The events that are a sale with quests beside it: the summer's, the colosseum's and the gods'. This is what
// their screens share (template Events/Festival): the time that is left, a tab for each page, the bundles
// one below the other, and a quest's row. An event that ends while its screen is open stays there until the
// player closes it: it still pays what he has earned, but sells nothing.
#pragma once
#include "events/festivals/event_quests.h"
#include "events/sales/sale_bundle.h"
#include "events/sales/sale_popup.h"
#include "quests/quest_widgets.h"

class TabBar;

// One quest, and the button that claims it.
class EventQuestRow final : public QuestItemUI {
  public:
    Ref<SceneObject> _transformReward;
    Ref<Image> portrait;  // in a frame, in place of the sign: a hero's head is cut at its edges
    static void Describe(Type<EventQuestRow>& t);

    struct Shown {
        int id = 0;
        std::string text;
        EventQuestProgress progress;
        std::vector<GiftItem> gifts;
        std::string sign;  // a picture
    };
    void Show(const Shown& quest, Callback<QuestItemUI&> onClaim);
};

class FestivalScene : public SalePopup {
  public:
    static constexpr int kQuestTab = 1;
    Ref<TabBar> tabBar;
    Ref<BadgeUI> questBadge;
    Ref<SceneObject> bundles;  // its first child is their model
    Ref<ScrollView> bundlesWindow;
    Ref<RecycledList> quests;
    static void Describe(Type<FestivalScene>& t);

    void OnSet(const Data& data) override;
    void OnTabBarChanged(int index);

  protected:
    struct Sale {
        const SaleRules& rules;
        // With {0} for a bundle's place.
        std::string_view nameKey, picture;
    };
    explicit FestivalScene(Sale sale) : sale(sale) {}
    // The red dots of the tabs.
    virtual void UpdateBadge() = 0;
    // From the first one on.
    virtual void ShowQuests() = 0;

  private:
    void ShowBundle(SaleBundle& row, int index) const;
    void OnBought() { UpdateBadge(); }
    const Sale sale;
};

// ---- nobody uses these names at present ----
using ItemQuestEventSummerUI = EventQuestRow;
using ItemQuestEventColosseumUI = EventQuestRow;
using ItemQuestEventTrialOfGodUi = EventQuestRow;
using ButtonTabContent = QuestTabBarButtonUI;
using ImageTab = QuestTabBarButtonUI;
