// The New Year's quests: a list for each of its days, and one for all of it.
#include "data/names/analytics_names.h"
#include "events/event_service.h"
#include "events/holidays/holiday_screen.h"
#include "framework/events/event_dispatcher.h"
#include "framework/widgets/tab_bar.h"
#include "player/base_user.h"
#include "quests/quest_scene.h"
#include "rewards/hud_text.h"

static NewYearEventData& NewYearRecord() { return BaseUser::Instance().EventData.newYearEventData; }

// The list is a template argument, so the lambdas capture nothing, and they look the record up at
// each call instead of holding a reference. Progress is the single list, while record is the whole
// New Year data that both lists share.
template <auto List>
static QuestListSource NewYearList(QuestType type, TableKind table, std::optional<EventID> claimed = {}) {
    return {.type = type,
            .table = table,
            .progress = []() -> QuestProgress& { return NewYearRecord().*List; },
            .record = []() -> RecordPart& { return NewYearRecord(); },
            .source = AnalyticsConstants::new_year_quest,
            .claimed = claimed};
}
// The daily list names an event for its claims; the achievements leave claimed empty.
static const FeatureRow<QuestListSource> kNewYearDaily{NewYearList<&NewYearEventData::DailyQuestData>(
    QuestType::NewYearDailyQuest, TableKind::NewYearQuestDaily, EventID::OnReceiveNewYearDailyQuest)};
static const FeatureRow<QuestListSource> kNewYearAchievements{
    NewYearList<&NewYearEventData::AchievementQuestData>(QuestType::NewYearAchievementQuest,
                                                         TableKind::NewYearAchievementQuest)};

// Holds what both lists do on a claim; the two types below differ in the quest type they pass on.
class NewYearQuestUI : public QuestContentUI {
  protected:
    using QuestContentUI::QuestContentUI;

  private:
    // Give answers null when nothing was given, and then neither gifts nor tabs are touched.
    // Otherwise the quest is brought up to date, the gifts are shown, the tabs are told and the
    // list is drawn.
    void Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) override {
        BaseQuest* paid = Give(quest.id, gifts);
        if (!paid) return;
        // Done before the event and SetData, so that the tabs and the list both read the
        // achievement as it stands after the claim.
        if (type == QuestType::NewYearAchievementQuest) paid->ReloadData();
        HudTextManager::Instance().ShowGifts(gifts);
        // Last, so that the tabs also know of a quest that this claim has completed.
        PostEvent(this, EventID::OnReloadNewYearQuest);
        SetData();
    }
};
struct NewYearDailyQuestUI final : NewYearQuestUI {
    // The type is fixed here so that the component can be created without arguments.
    NewYearDailyQuestUI() : NewYearQuestUI(QuestType::NewYearDailyQuest) {}
};
struct NewYearAchievementQuestUI final : NewYearQuestUI {
    NewYearAchievementQuestUI() : NewYearQuestUI(QuestType::NewYearAchievementQuest) {}
};
REGISTER_COMPONENT(NewYearDailyQuestUI);
REGISTER_COMPONENT(NewYearAchievementQuestUI);

// Joins the tabs with their pages. A claim on a page reaches the tabs through
// OnReloadNewYearQuest, so the pages need not know this scene.
class NewYearQuestScene final : public HolidayScreen {
  public:
    Ref<TabBar> tabBar;
    std::vector<Ref<QuestTabBarButtonUI>> tabBarsUI;
    std::vector<Ref<QuestContentUI>> pages;

    static void Describe(Type<NewYearQuestScene>& t) {
        t.Base<HolidayScreen>();
        t.Field("tabBar", &NewYearQuestScene::tabBar);
        t.Field("tabBarsUI", &NewYearQuestScene::tabBarsUI);
        t.Field("pages", &NewYearQuestScene::pages);
        t.Action("OnTabBarChanged", &NewYearQuestScene::OnTabBarChanged);
    }

    void OnSet(const Data&) override {
        // Selects the tab that is already active, so a new day, which runs OnSet again, leaves the
        // player where he was.
        tabBar->SetSelected(tabBar->activeIndex);
        UpdateTabBarUI();
    }
    void OnEnable() override {
        EventDispatcher::Instance().RegisterListener(EventID::OnReloadNewYearQuest,
                                                     {this, &NewYearQuestScene::HandleOnReloadNewYearQuest});
    }
    // Names the same event, object and method as OnEnable, so that the listener added there is the
    // one removed.
    void OnDisable() override {
        EventDispatcher::Instance().RemoveListener(EventID::OnReloadNewYearQuest,
                                                   {this, &NewYearQuestScene::HandleOnReloadNewYearQuest});
    }

  private:
    void HandleOnReloadNewYearQuest(Referable*, const Data&) { UpdateTabBarUI(); }
    // All pages get the index, not just the chosen one, so that the others can react to losing
    // their place.
    void OnTabBarChanged(int index) {
        for (const Ref<QuestContentUI>& page : pages) page->OnTabBarChanged(index);
    }
    // The last argument is true for the achievements at any time, but for the daily list on the
    // season's last day alone, when no further day follows.
    void UpdateTabBarUI() {
        for (const Ref<QuestTabBarButtonUI>& tab : tabBarsUI)
            tab->SetData(CanReceive(tab->questType), true, GetTimeRemainReset(tab->questType), true,
                         tab->questType != QuestType::NewYearDailyQuest || IsLastDay());
    }

    // Once the event is closed the answer is no, even with a finished quest left, and the progress
    // is not read.
    static bool CanReceive(QuestType type) {
        return EventService::Instance().IsEventOpen(EventType::NewYear, false) &&
               QuestListSource::Of(type).progress().CanReceive();
    }

    // A list whose time is over has none left; below 0 it would read as having no limit.
    static int64_t GetTimeRemainReset(QuestType type) {
        // The daily list is cut off at 0 in any case, so -5 becomes 0.
        if (type == QuestType::NewYearDailyQuest)
            return std::max<int64_t>(NewYearRecord().DailyQuestData.GetTimeRemainReset(), 0);
        // For the achievements it depends on whether the event's data exists: with it -5 becomes
        // 0, without it -5 is passed on and reads as no limit.
        const int64_t left = NewYearRecord().AchievementQuestData.GetTimeRemainReset();
        return EventService::Instance().GetEventData(EventType::NewYear) ? std::max<int64_t>(left, 0) : left;
    }
};
REGISTER_COMPONENT(NewYearQuestScene);
