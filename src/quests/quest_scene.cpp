/*
 * Shows the daily, weekly and achievement quests on pages under a tab bar and pays what the player
 * claims. A claim goes from the row to HandleOnReceive(), which has the choices among gifts
 * settled, then to the page's Claim() and on to Give(), which marks the quest and hands the gifts
 * over. An event then has the screen redraw its tabs and the open page. The daily and weekly pages
 * show their quests only while the clock is synced with the server, and their claims allow for a
 * period that ends in the meantime.
 */
#include "quests/quest_scene.h"

#include "data/names/analytics_names.h"
#include "data/names/scene_names.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/rows/world_map_rows.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/tab_bar.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "quests/doubled_claim.h"
#include "quests/quest_manager.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(QuestScene);
REGISTER_COMPONENT(DailyQuestContentUI);
REGISTER_COMPONENT(WeeklyQuestContentUI);
REGISTER_COMPONENT(AchievementQuestContentUI);

static const FeatureRow<WorldMapDoor> kQuestDoor{{
    .place = DoorPlace::Menus,
    .order = 1,
    .button = "QuestButton",
    .icon = "UI/quests",
    .text = "worldmap/quests",
    .badge = BadgeType::Quest,
    .scene = SceneNameConstants::QUEST,
    .isPopup = true,
    .onClosed =
        [](WorldMapScene& map) {
            TimeManager::Instance().BeginCount();
            // Claims made in the popup can change the badge, so the map's signs are drawn again.
            map.RefreshSigns();
        },
}};
// The count is a yes or no, so it gives 1 or 0 and not the number of quests to claim.
static const FeatureRow<WorldMapBadge> kQuestBadge{{
    .order = 1,
    .type = BadgeType::Quest,
    .count = [] { return QuestScene::FirstTabToClaim() >= 0; },
}};

// ---- a page ----

void QuestContentUI::Describe(Type<QuestContentUI>& t) {
    t.Base<Component>();
    t.Field("index", &QuestContentUI::index);
    t.Field("scroller", &QuestContentUI::scroller);
}

void QuestContentUI::OnTabBarChanged(int tab) {
    // Forgetting the order here makes SetData() take the freshly sorted one when the page is
    // opened.
    listQuests.clear();
    Refresh(tab);
}

void QuestContentUI::Refresh(int tab) {
    if (tab == index) SetData();
}

std::vector<BaseQuest*> QuestContentUI::Quests() const { return QuestManager::Instance().ListOf(type).All(); }

void QuestContentUI::SetData() {
    std::vector<int> sorted;
    for (const BaseQuest* quest : QuestScene::SortedQuests(Quests())) sorted.push_back(quest->id);
    // What he claims stays under his finger until he opens the page again.
    const bool keepsPlace = std::ranges::is_permutation(sorted, listQuests);
    // Only the set of ids is compared, not their order: with 1, 2, 3 on show, a new order 3, 1, 2
    // changes nothing, while a new or missing id brings in the sorted list.
    if (!keepsPlace) listQuests = std::move(sorted);
    scroller->count = [this] { return static_cast<int>(listQuests.size()); };
    scroller->fill = [this](int place, SceneObject& cell) {
        // The page keeps ids and looks the quest up at each fill, because a list that is read
        // again destroys its quests and a kept pointer would lead nowhere.
        const int id = listQuests[static_cast<size_t>(place)];
        cell.name = "quest_" + std::to_string(id);
        if (const BaseQuest* quest = QuestManager::Instance().ListOf(type).Find(id))
            cell.Get<QuestItemUI>()->SetData(*quest, {this, &QuestContentUI::HandleOnReceive});
    };
    scroller->Reload(keepsPlace);
}

void QuestContentUI::HandleOnReceive(QuestItemUI& row) {
    // The choice may stay open while the list is read again, so the quest is held by a Ref and
    // tested once more in the callback. A choice that was not settled claims nothing.
    const Ref<BaseQuest> quest = QuestManager::Instance().ListOf(type).Find(row.id);
    if (!quest) return;
    quest->ResolveChoices({this, "gifts", [this, quest](bool isSettled, const std::vector<GiftItem>& gifts) {
                               if (isSettled && quest) Claim(*quest, gifts);
                           }});
}

// Finds the quest anew by its id and asks CanReceive() right before paying, so a claim that came
// too late pays nothing. Null means that nothing was given, and callers must then show no gifts.
BaseQuest* QuestContentUI::Give(int questId, const std::vector<GiftItem>& gifts, std::string_view source) {
    BaseQuest* quest = QuestManager::Instance().ListOf(type).Find(questId);
    QuestItem* item = quest ? quest->QuestData() : nullptr;
    if (!item || !item->CanReceive()) return nullptr;
    // Marked before the gifts are given, so whatever the giving sets off already finds the quest
    // taken.
    item->SetReceived(1);
    const QuestListSource& list = QuestListSource::Of(type);
    // An empty source stands for the list's own; a doubled claim brings another.
    RewardUtils::GiveGifts(gifts, true, source.empty() ? list.source : source, std::to_string(questId));
    quest->QueueRecordSave();
    if (list.claimed) PostEvent(this, *list.claimed, *item);
    return quest;
}

// ---- the day and the week ----

const RenewedQuestContentUI::Period RenewedQuestContentUI::kDay{
    QuestType::Daily, TARGET_TYPE::ALL_DAILY_QUEST, AdsPlacementType::DAILY_QUEST,
    AnalyticsConstants::daily_quest_ads,
    [] { return BaseUser::Instance().DailyQuestUserData.timeResetQuest; }};
// The end is a function, not a value, so it tells the current reset time whenever it is asked.
// ReceiveGifts() relies on that to notice a renewal.
const RenewedQuestContentUI::Period RenewedQuestContentUI::kWeek{
    QuestType::Weekly, TARGET_TYPE::ALL_WEEKLY_QUEST, AdsPlacementType::WEEKLY_QUEST,
    AnalyticsConstants::weekly_quest_ads,
    [] { return BaseUser::Instance().WeeklyQuestUserData.timeResetQuest; }};

void RenewedQuestContentUI::Describe(Type<RenewedQuestContentUI>& t) {
    t.Base<QuestContentUI>();
    t.Field("requireInternetGo", &RenewedQuestContentUI::requireInternetGo);
}

void RenewedQuestContentUI::SetData() {
    const bool isSynced = TimeManager::Instance().IsSyncedTimeWithServer;
    // The notice and the list exclude each other: exactly one of them is active.
    requireInternetGo->SetActive(!isSynced);
    scroller->scroll->Object().SetActive(isSynced);
    if (isSynced) return QuestContentUI::SetData();
    requireInternetGo->Get<NoConnectionPanel>()->WaitForConnection(
        {this, &RenewedQuestContentUI::OnConnection});
}

void RenewedQuestContentUI::OnConnection(bool isThere) {
    // The event comes back through the screen to SetData(), which tests the clock again and shows
    // the quests if it is synced by then.
    if (isThere) PostEvent(this, EventID::OnReloadQuestNormal);
}

void RenewedQuestContentUI::Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) {
    // The callback keeps copies of the gifts, the id and the end of the period as they are at the
    // question. It does not keep the quest, which may be gone when the answer comes.
    const Callback<bool> pay(this, "pay", [this, gifts, id = quest.id, end = period.end()](bool isDoubled) {
        ReceiveGifts(isDoubled, gifts, id, end);
    });
    // The offer to double is made just for the quest that asks for all others; the rest are paid
    // at once.
    if (quest.targetType == period.allQuests)
        DoubledClaim::OfferDouble(period.placement, gifts, pay);
    else
        pay(false);
}

void RenewedQuestContentUI::ReceiveGifts(bool canDouble, std::vector<GiftItem> gifts, int questId,
                                         int64_t end) {
    // The question stayed open over the end, which has paid them once. His video still doubles them.
    if (period.end() != end) {
        // Without the video nothing is left to give. With it, one payment is made for each end: if
        // doubledAfter is 0 and end is 1000, the exchange answers 0 and pays, and a second call
        // gets 1000 and leaves.
        if (!canDouble || std::exchange(doubledAfter, end) == end) return;
        // The gifts go out once here, not twice, as this is merely the second half. Give() is
        // passed by, since the id now belongs to the new period's quest.
        RewardUtils::GiveGifts(gifts, true, period.sourceDoubled, std::to_string(questId));
        return HudTextManager::Instance().ShowGifts(gifts);
    }
    // The loop runs over a copy, because push_back() may move the vector's storage while it is
    // being walked. Gifts A and B become A, B, A, B.
    if (canDouble)
        for (const GiftItem& gift : std::vector(gifts)) gifts.push_back(gift);
    // Nothing is shown if the quest was already taken or is no longer there.
    if (!Give(questId, gifts, canDouble ? period.sourceDoubled : "")) return;
    HudTextManager::Instance().ShowGifts(gifts);
    PostEvent(this, EventID::OnReloadQuestNormal);
}

// ---- achievements ----

std::vector<BaseQuest*> AchievementQuestContentUI::WithoutMapQuests(std::vector<BaseQuest*> quests) {
    std::erase_if(quests, [](const BaseQuest* quest) { return quest->IsMapCampaignQuest(); });
    return quests;
}

void AchievementQuestContentUI::Claim(const BaseQuest& quest, const std::vector<GiftItem>& gifts) {
    BaseQuest* paid = Give(quest.id, gifts);
    if (!paid) return;
    // The quest is brought up to date before the event below has the page draw it.
    paid->ReloadData();
    HudTextManager::Instance().ShowGifts(gifts);
    PostEvent(this, EventID::OnReloadQuestNormal);
}

// ---- the screen ----

void QuestScene::Describe(Type<QuestScene>& t) {
    t.Base<SSController>();
    t.Field("tabBar", &QuestScene::tabBar);
    t.Field("tabBarsUI", &QuestScene::tabBarsUI);
    t.Field("pages", &QuestScene::pages);
    t.Action("OnTabBarChanged", &QuestScene::OnTabBarChanged);
}

void QuestScene::OnEnable() {
    // Listens just while enabled; OnDisable() has to name the same event, object and method to
    // take the listener off.
    EventDispatcher::Instance().RegisterListener(EventID::OnReloadQuestNormal,
                                                 {this, &QuestScene::HandleOnReloadQuestNormal});
}

void QuestScene::OnDisable() {
    EventDispatcher::Instance().RemoveListener(EventID::OnReloadQuestNormal,
                                               {this, &QuestScene::HandleOnReloadQuestNormal});
}

void QuestScene::OnSet(const Data&) {
    const int index = FirstTabToClaim();
    // Opens the first tab with something to claim, or keeps the active one when the answer is -1.
    tabBar->SetSelected(index >= 0 ? index : tabBar->activeIndex);
    UpdateTabBarUI();
}

// Something was claimed, or a new day has begun.
void QuestScene::HandleOnReloadQuestNormal(Referable*, const Data&) {
    UpdateTabBarUI();
    // The pages keep their order here, unlike on a change of tab, so a claimed row does not jump
    // away.
    for (const Ref<QuestContentUI>& page : pages) page->Refresh(tabBar->activeIndex);
}

void QuestScene::OnTabBarChanged(int index) {
    for (const Ref<QuestContentUI>& page : pages) page->OnTabBarChanged(index);
}

void QuestScene::UpdateTabBarUI() {
    const bool isSynced = TimeManager::Instance().IsSyncedTimeWithServer;
    for (const Ref<QuestTabBarButtonUI>& tab : tabBarsUI) {
        const int64_t time = GetTimeRemainReset(tab->questType);
        // A time below 0 means no limit, so such a tab passes true as its last argument even
        // without a synced clock.
        tab->SetData(CanReceive(tab->questType), true, time, isSynced || time < 0);
    }
}

// The value of the type doubles as the index of the tab, so the first three types and the tabs
// must keep the same order. The order of the loop decides: with the week and the achievements both
// claimable the answer is 1.
int QuestScene::FirstTabToClaim() {
    for (QuestType type : {QuestType::Daily, QuestType::Weekly, QuestType::Achievement})
        if (CanReceive(type)) return static_cast<int>(type);
    return -1;
}

bool QuestScene::CanReceive(QuestType type) {
    const BaseUser& user = BaseUser::Instance();
    // Asked before the clock is, so achievements can be claimed without a synced time.
    if (type == QuestType::Achievement) return user.Achievements.CanReceive();
    if (!TimeManager::Instance().IsSyncedTimeWithServer) return false;  // until then both pages are closed
    if (type == QuestType::Daily) return user.DailyQuestUserData.CanReceive();
    return type == QuestType::Weekly && user.WeeklyQuestUserData.CanReceive();
}

// A list whose time is over has none left; below 0 it would read as having no limit.
int64_t QuestScene::GetTimeRemainReset(QuestType type) {
    const BaseUser& user = BaseUser::Instance();
    // A list that ended 90 seconds ago would answer -90, which becomes 0.
    if (type == QuestType::Daily) return std::max<int64_t>(user.DailyQuestUserData.GetTimeRemainReset(), 0);
    if (type == QuestType::Weekly) return std::max<int64_t>(user.WeeklyQuestUserData.GetTimeRemainReset(), 0);
    // Achievements pass their time on unchanged, so a value below 0 reaches the tab and means no
    // limit there.
    return type == QuestType::Achievement ? user.Achievements.GetTimeRemainReset() : 0;
}

std::vector<BaseQuest*> QuestScene::SortedQuests(std::vector<BaseQuest*> quests) {
    // A stable sort leaves quests that compare as equal in the order of the table. The vector is a
    // copy, so the list itself keeps its order.
    std::ranges::stable_sort(
        quests, [](const BaseQuest* x, const BaseQuest* y) { return QuestSortOrder::Compare(*x, *y) < 0; });
    return quests;
}
