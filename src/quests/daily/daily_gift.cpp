/*
 * Shows the calendar of daily gifts and pays them out. The popup waits for a connection, refreshes
 * the day and selects the week of the next gift; the content then fills one cell for each day of
 * the chosen week. A click on the open day leads through the offer to double it and the resolving
 * of choices to Give, which marks the day in the record and pays. Cells, tabs, badge and popup all
 * read that one record through Calendar, so it has to change before they are redrawn. The check-in
 * cell at the end serves events and leaves the click to its holder.
 */
#include "quests/daily/daily_gift.h"

#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/names/scene_names.h"
#include "data/records/gift_tables.h"
#include "data/records/plans.h"
#include "data/text/localize_utils.h"
#include "framework/content/resource_paths.h"
#include "framework/device/connectivity.h"
#include "framework/rows/setting_rows.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_manager.h"
#include "framework/widgets/item_info_button.h"
#include "framework/widgets/tab_bar.h"
#include "player/base_user.h"
#include "quests/doubled_claim.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(DailyGiftItemUI);
REGISTER_COMPONENT(DailyGiftTabUI);
REGISTER_COMPONENT(DailyGiftContentUI);
REGISTER_COMPONENT(GiftCalendarScene);
REGISTER_COMPONENT(CheckInItemUI);

static constexpr int kDaysOfWeek = ConfigStatics::DAILY_GIFT_PER_WEEK;

// Fetched anew on each use, so no reference to a former player's record is kept.
static DailyGiftRecord& Calendar() { return BaseUser::Instance().Daily.GiftCalendar; }
static void OpenCalendar() { SSSceneManager::Instance().PopUp(SceneNameConstants::GIFT_CALENDAR); }

static const FeatureRow<WorldMapDoor> kGiftCalendarDoor{{
    .place = DoorPlace::Folded,
    .order = 1,
    .button = "GiftButton",
    .icon = "UI/gift",
    .text = "worldmap/gifts",
    .badge = BadgeType::DailyGift,
    .scene = SceneNameConstants::GIFT_CALENDAR,
    .isPopup = true,
}};
// Badge and popup below ask the same question, so they agree on whether a gift is waiting.
static const FeatureRow<WorldMapBadge> kDailyGiftBadge{
    {.order = 20, .type = BadgeType::DailyGift, .count = [] { return Calendar().CanTakeGiftToday(); }}};
static const FeatureRow<WorldMapPopup> kDailyGiftPopup{{
    .order = 2,
    .kind = PopupKind::Gift,
    .name = SceneNameConstants::GIFT_CALENDAR,
    .isDue = [](WorldMapScene&) { return Calendar().CanTakeGiftToday(); },
    .open = [](WorldMapScene&) { OpenCalendar(); },
}};
static const FeatureRow<SettingKind> kCheckIn{{.type = TypeBtnSetting::CheckIn, .action = OpenCalendar}};

// ---- a day ----

void DailyGiftItemUI::Describe(Type<DailyGiftItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("lbQuantity", &DailyGiftItemUI::lbQuantity);
    t.Field("lbDay", &DailyGiftItemUI::lbDay);
    t.Field("imgType", &DailyGiftItemUI::imgType);
    t.Field("BadgeImg", &DailyGiftItemUI::BadgeImg);
    t.Field("effectFocus", &DailyGiftItemUI::effectFocus);
    t.Field("check", &DailyGiftItemUI::check);
    t.Field("receivedBG", &DailyGiftItemUI::receivedBG);
    t.Field("cover", &DailyGiftItemUI::cover);
    t.Field("infoBtn", &DailyGiftItemUI::infoBtn);
}

void DailyGiftItemUI::SetData(const DailyGiftRow* data, int day, Callback<bool> onReceived) {
    // Without a row the cell keeps what it showed before.
    if (!data) return;
    OnReceived = std::move(onReceived);
    // ShowGift sets the index by which FollowRecord then asks the record.
    ShowGift(data->Gift(), day);
    FollowRecord();
}

void DailyGiftItemUI::SetData(const DailyPlanRow& data, int day) {
    ShowGift(data.GetGiftPurchase(), day);
    // A plan's gift borrows the look of an open day without asking the calendar. The button is
    // switched off below, so a click cannot claim it.
    canReceive = true;
    isReceived = false;
    ShowState();
    Get<Button>()->isInteractable = false;
}

void DailyGiftItemUI::ShowGift(const BaseItem& item, int day) {
    gift = item;
    index = day;
    lbQuantity->SetText(StringUtils::NumberOfThings(gift.quantity));
    // Days count from 0 inside and from 1 on the label.
    lbDay->SetText(LocalizeUtils::GetNameOfDay(day + 1));
    imgType->sprite = PathUtils::GetIcon(gift.type, gift.id);
    infoBtn->SetData(BaseItem(gift.id, 0, gift.type), imgType.Get());
}

void DailyGiftItemUI::FollowRecord() {
    canReceive = Calendar().CheckCanReceive(index);
    isReceived = Calendar().CheckReceived(index);
    ShowState();
}

// Three looks: a received day is dimmed to half and checked, an open one has badge and glow, and
// one that is neither lies under the cover. The info button gives way just on the open day, where
// the click claims.
void DailyGiftItemUI::ShowState() {
    const float light = isReceived ? 0.5f : 1;
    imgType->color = {light, light, light, 1};
    check->SetActive(isReceived);
    receivedBG->SetActive(isReceived);
    BadgeImg->SetActive(canReceive);
    effectFocus->SetActive(canReceive);
    infoBtn->SetActive(!canReceive);
    cover->SetActive(!canReceive && !isReceived);
}

void DailyGiftItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // Nothing is paid yet: the answer to the offer arrives in ReceiveGift.
    if (canReceive)
        DoubledClaim::OfferDouble(AdsPlacementType::CHECK_IN, {gift}, {this, &DailyGiftItemUI::ReceiveGift});
}

void DailyGiftItemUI::ReceiveGift(bool isDoubled) {
    auto pay = [this, isDoubled](bool isSettled, const std::vector<GiftItem>& gifts) {
        // If the choice is not settled, the record stays untouched and the day can still be
        // claimed.
        if (isSettled) Give(gifts, isDoubled);
    };
    RewardUtils::ResolveChoices({gift}, {this, "pay", pay}, "");
}

void DailyGiftItemUI::Give(const std::vector<GiftItem>& gifts, bool isDoubled) {
    DailyGiftRecord& calendar = Calendar();
    if (!calendar.CheckCanReceive(index)) return;  // a second question has waited behind the first
    // The day is marked before the gifts go out, so a second answer stops at the check above.
    // Index 6 makes giftsTaken 7, which is also the index of the next day.
    calendar.received = true;
    calendar.giftsTaken = index + 1;
    calendar.QueueSave();

    const std::string day = std::to_string(index + 1);
    // A copy, as the list on display may grow while the one being paid must not.
    std::vector<GiftItem> shown = gifts;
    RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::daily_gift, day);
    if (isDoubled) {
        // The second share is paid separately under its own analytics name; the display lists
        // both.
        RewardUtils::GiveGifts(gifts, true, AnalyticsConstants::daily_gift_ads, day);
        shown.insert(shown.end(), gifts.begin(), gifts.end());
    }
    HudTextManager::Instance().ShowGifts(shown);
    // Redrawn from the record, which now has the day as taken.
    FollowRecord();
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
    NotificationCenter::DefaultCenter().PostNotificationBadge(BadgeType::DailyGift,
                                                              calendar.CanTakeGiftToday());
    // Told last, so the holder finds the record already up to date.
    OnReceived(true);
}

// ---- a week ----

void DailyGiftTabUI::Describe(Type<DailyGiftTabUI>& t) {
    t.Base<Component>();
    t.Field("nameLabels", &DailyGiftTabUI::nameLabels);
    t.Field("NotifyGo", &DailyGiftTabUI::NotifyGo);
}

void DailyGiftTabUI::SetTabName(const std::string& name) {
    for (const Ref<Label>& label : nameLabels) label->SetText(name);
}

void DailyGiftContentUI::Describe(Type<DailyGiftContentUI>& t) {
    t.Base<Component>();
    t.Field("GiftsUI", &DailyGiftContentUI::GiftsUI);
    t.Field("Tabs", &DailyGiftContentUI::Tabs);
    t.Field("hintLb", &DailyGiftContentUI::hintLb);
    t.Action("OnTabBarChanged", &DailyGiftContentUI::OnTabBarChanged);
}

void DailyGiftContentUI::OnEnable() {
    // Raised before use, so the first tab reads as week 1.
    int week = 0;
    for (const Ref<DailyGiftTabUI>& tab : Tabs)
        tab->SetTabName(LocalizeUtils::GetFormattedText(
            LocalizeKey::FIX_FORMAT_WEEK, {LocalizeUtils::GetText(LocalizeKey::WEEK_NAME), ++week}));
    // Fills the cells again for the week last looked at, since the record may have changed while
    // this was hidden.
    OnTabBarChanged(indexTab);
}

void DailyGiftContentUI::OnTabBarChanged(int week) {
    indexTab = week;
    const std::span days(BaseData::Instance().GetTableRows<TableKind::DailyGift>());
    // With weeks of seven days, week 2 begins at index 14 and needs 21 rows. A week that the table
    // does not fill completely is shown empty.
    const auto first = static_cast<size_t>(week * kDaysOfWeek);
    const bool isWhole = first + kDaysOfWeek <= days.size();
    SetData(isWhole ? days.subspan(first, kDaysOfWeek) : days.first(0), week * kDaysOfWeek);
}

void DailyGiftContentUI::SetData(std::span<const DailyGiftRow* const> data, int firstDay) {
    for (size_t i = 0; i < GiftsUI.size(); ++i) {
        // Cells beyond the data are hidden, so they need no new contents.
        GiftsUI[i]->SetActive(i < data.size());
        if (i < data.size())
            GiftsUI[i]->SetData(data[i], firstDay + static_cast<int>(i),
                                {this, &DailyGiftContentUI::HandleOnReceived});
    }
    SetStateTab();
}

void DailyGiftContentUI::SetStateTab() {
    const bool isWaiting = Calendar().CanTakeGiftToday();
    // giftsTaken is the index of the next gift, so dividing it gives its week: 7 taken, at seven a
    // week, marks the second tab.
    for (size_t week = 0; week < Tabs.size(); ++week)
        Tabs[week]->SetNotify(isWaiting && static_cast<int>(week) == Calendar().giftsTaken / kDaysOfWeek);
    hintLb->SetText(LocalizeUtils::GetText(isWaiting ? "worldmap/gifts_take" : "worldmap/gifts_tomorrow"));
}

// ---- the popup ----

void GiftCalendarScene::Describe(Type<GiftCalendarScene>& t) {
    t.Base<SSController>();
    t.Field("noConnection", &GiftCalendarScene::noConnection);
    t.Field("tabBar", &GiftCalendarScene::tabBar);
    t.Field("goContent", &GiftCalendarScene::goContent);
    t.Action("LoadData", &GiftCalendarScene::LoadData);
}

void GiftCalendarScene::OnSet(const Data&) {
    noConnection->WaitForConnection({this, &GiftCalendarScene::OnConnection});
}

// A day may have begun since the map was opened, or while there was no connection.
void GiftCalendarScene::OnConnection(bool isThere) {
    // Refreshed before the content appears, so the cells do not show yesterday's state.
    if (isThere) BaseUser::Instance().Daily.RefreshAll();
    goContent->SetActive(isThere);
    if (isThere) LoadData();
}

void GiftCalendarScene::LoadData() {
    // The clamp matters once all is taken: with 28 days in weeks of seven, 28 would give a fifth
    // tab, while 27 stays on the fourth.
    tabBar->SetSelected(std::clamp(Calendar().giftsTaken, 0, ConfigStatics::DAILY_GIFT_NUMBER_DAY - 1) /
                        kDaysOfWeek);
}

// ---- the day of an event ----

void CheckInItemUI::Describe(Type<CheckInItemUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("dayLb", &CheckInItemUI::dayLb);
    t.Field("check", &CheckInItemUI::check);
    t.Field("effectGo", &CheckInItemUI::effectGo);
    t.Field("listItemView", &CheckInItemUI::listItemView);
}

void CheckInItemUI::SetData(const std::vector<GiftItem>& gifts, ItemViewType viewType, int day,
                            std::string dayText, bool isClaimed, bool isHighlighted,
                            Callback<CheckInItemUI&> onClick) {
    // The shared part is set first, then the gifts. The shorter form leaves the item list as it
    // is.
    SetData(day, std::move(dayText), isClaimed, isHighlighted, std::move(onClick));
    listItemView->ShowAs(gifts, viewType);
}

void CheckInItemUI::SetData(int day, std::string dayText, bool isClaimed, bool isHighlighted,
                            Callback<CheckInItemUI&> onClick) {
    dayIndex = day;
    dayLb->SetText(std::move(dayText));
    check->SetActive(isClaimed);
    effectGo->SetActive(isHighlighted);
    // Just a highlighted day takes clicks.
    Get<Button>()->isInteractable = isHighlighted;
    OnClick = std::move(onClick);
}

void CheckInItemUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    // Pays and records nothing itself; the handler gets the cell and with it the day.
    OnClick(*this);
}
