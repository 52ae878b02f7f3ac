/*
 * Shows the crystal mine and lets the player empty it, deepen it and shorten the digging. The
 * state is the player's MineData, reached through Mine(); Refresh turns it into texts and buttons.
 * Collecting and upgrading pass through ExecuteIfSyncedTime, then through checks that first finish
 * a due upgrade, and only then move topaz or rubies. Questions and videos answer later through
 * callbacks. The static rows connect the mine with the tables, the map of the world, the start of
 * the program and the rewards.
 */
#include "home/mine/crystal_mine.h"

#include <fmt/format.h>

#include "data/data_storage.h"
#include "data/game_limits.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/mine.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/popups/popups.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/widgets/buttons.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "rewards/grant.h"
#include "rewards/hud_text.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "services/ads_manager.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(CrystalMineScene);

static MineData& Mine() { return BaseUser::Instance().CrystalMine; }

class CrystalMineDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        load.Into<TableKind::CrystalMine>().Rows("crystal_mine/crystal_mine");
    }
};
DATA_LOADER(CrystalMineDataLoader, LoadOrder::Own);

// RefreshSigns runs when the popup closes, because emptying or deepening the mine inside it
// changes what kFullMineBadge has to show.
static const FeatureRow<WorldMapDoor> kMineDoor{{
    .place = DoorPlace::Folded,
    .order = 4,
    .button = "MineButton",
    .icon = "UI/mine",
    .text = "worldmap/mine",
    .badge = BadgeType::CrystalMine,
    .scene = SceneNameConstants::CRYSTAL_MINE,
    .isPopup = true,
    .onClosed = &WorldMapScene::RefreshSigns,
}};
// Nobody can empty it while it is being deepened.
static const FeatureRow<WorldMapBadge> kFullMineBadge{{
    .order = 20,
    .type = BadgeType::CrystalMine,
    .count = [] { return Mine().IsMineStorageFull() && !Mine().IsUpgrading(); },
}};

static void ReportMineLevel(int level) {
    GameAnalytics::CrystalMineUpLevel(level, AnalyticsConstants::CRYSTAL_MINE);
}
// Attached once at boot and without an owner, so levels are reported whether or not the scene is
// open.
static const FeatureRow<StartStep> kReportMineLevels{
    {.moment = StartMoment::Boot, .run = [] {
         MineData::upgraded += {nullptr, "report", ReportMineLevel};
     }}};

// The quantity of this item is the level to reach, not a number of levels. It is turned into the
// gain before SetLevel changes the level it is measured from: at level 3 a grant of 5 leaves a
// quantity of 2 and is logged with 5. At level 5 a grant of 3 leaves -2 and is not logged.
static void GiveMineLevel(Grant& grant) {
    const int wanted = grant.item.quantity;
    grant.item.quantity -= Mine().level;
    Mine().SetLevel(wanted);
    if (grant.item.quantity > 0) grant.LogToAnalytics(wanted);
}
GRANT(GiveMineLevel, ItemType::CrystalMineLevel);

// Here the quantity is passed on as it stands: no difference is taken, and nothing is logged.
static void GiveMineStorage(Grant& grant) { Mine().SetStorage(grant.item.quantity); }
GRANT(GiveMineStorage, ItemType::CrystalMineStorage);

void CrystalMineScene::Describe(Type<CrystalMineScene>& t) {
    t.Base<SSController>();
    t.Field("currentStorage", &CrystalMineScene::currentStorage);
    t.Field("currentProductionRate", &CrystalMineScene::currentProductionRate);
    t.Field("currentMaxStorage", &CrystalMineScene::currentMaxStorage);
    t.Field("timeToFullMineStorage", &CrystalMineScene::timeToFullMineStorage);
    t.Field("level", &CrystalMineScene::level);
    t.Field("remainingUpgradeTime", &CrystalMineScene::remainingUpgradeTime);
    t.Field("upgradePrice", &CrystalMineScene::upgradePrice);
    t.Field("nextProductionRate", &CrystalMineScene::nextProductionRate);
    t.Field("nextMaxStorage", &CrystalMineScene::nextMaxStorage);
    t.Field("currentStorageProgress", &CrystalMineScene::currentStorageProgress);
    t.Field("nextMineStatPanel", &CrystalMineScene::nextMineStatPanel);
    t.Field("deepestGo", &CrystalMineScene::deepestGo);
    t.Field("diggingGo", &CrystalMineScene::diggingGo);
    t.Field("collectButton", &CrystalMineScene::collectButton);
    t.Field("collectDoubleButton", &CrystalMineScene::collectDoubleButton);
    t.Field("upgradeButton", &CrystalMineScene::upgradeButton);
    t.Field("decreaseTimeButton", &CrystalMineScene::decreaseTimeButton);
    t.Action("OnClickCollectButton", &CrystalMineScene::OnClickCollectButton);
    t.Action("OnClickCollectDoubleButton", &CrystalMineScene::OnClickCollectDoubleButton);
    t.Action("OnClickUpgradeButton", &CrystalMineScene::OnClickUpgradeButton);
    t.Action("OnClickUpgradeDecreaseTimeButton", &CrystalMineScene::OnClickUpgradeDecreaseTimeButton);
}

static std::string RateText(const CrystalMineData& row) {
    return fmt::format("{}/{}", row.productionRate, LocalizeUtils::GetText(LocalizeKey::FORMAT_HOUR));
}

// While the mine is being deepened, only the button that shortens the time is shown of the four.
// Otherwise the collect button is there even with nothing to take, and the upgrade button as long
// as there is a next level. A button that is shown but cannot be used carries its reason in
// whyNot.
void CrystalMineScene::Refresh() {
    MineData& mine = Mine();
    // Has to come first: the row, the level and the buttons below would otherwise still show an
    // upgrade that is already over.
    mine.FinishDueUpgrade();
    const CrystalMineData& row = mine.PresentRow();
    const int ready = mine.GetCrystalToCollect();
    currentStorage->SetText(*Wording::Fill("{0}/{1}", {ready, row.storage}));
    SetStorageFillAmount(ready, row.storage);
    currentProductionRate->SetText(RateText(row));
    currentMaxStorage->SetText(Wording::Number(row.storage));
    const int64_t tillFull = mine.GetSecondsToFullMineStorage();
    timeToFullMineStorage->SetText(tillFull > 0 ? TimeRemainUI::Coming("worldmap/mine_full", tillFull)
                                                : LocalizeUtils::GetText("worldmap/mine_is_full"));
    level->SetText(fmt::format("{} {}", LocalizeUtils::GetText(LocalizeKey::GAMEPLAY_LEVEL), mine.level));

    // Null at the deepest level. The panel of the next level then gives way to deepestGo, and its
    // texts and price are left alone.
    const CrystalMineData* next = mine.NextLevel();
    nextMineStatPanel->SetActive(next);
    deepestGo->SetActive(!next);
    if (next) {
        nextProductionRate->SetText(RateText(*next));
        nextMaxStorage->SetText(Wording::Number(next->storage));
        upgradePrice->SetText(Wording::Number(next->gemCost));
        PriceButton::Show(upgradeButton->Object(), {0, next->gemCost, ItemType::Ruby});
    }

    const AdsManager& ads = AdsManager::Instance();
    const std::string whyNoTime = TimeManager::Instance().WhyNoTime();
    const bool isUpgrading = mine.IsUpgrading();
    diggingGo->SetActive(isUpgrading);
    decreaseTimeButton->Object().SetActive(isUpgrading);
    collectButton->Object().SetActive(!isUpgrading);
    // An empty mine is named before a missing time: with 0 ready the player reads that there is
    // nothing to take, even if the time is unknown as well.
    ButtonLook::Of(*collectButton).whyNot =
        ready > 0 ? whyNoTime : LocalizeUtils::GetText(LocalizeKey::NOT_REWARD);
    upgradeButton->Object().SetActive(!isUpgrading && next);
    ButtonLook::Of(*upgradeButton).whyNot = whyNoTime;
    // Offered only when there is something to double. Here a missing time is named before any
    // reason about the video.
    collectDoubleButton->Object().SetActive(!isUpgrading && ready > 0 &&
                                            ads.CanOfferVideo(AdsPlacementType::DOUBLE_REWARD_MINE));
    ButtonLook::Of(*collectDoubleButton).whyNot =
        whyNoTime.empty() ? ads.WhyNoVideo(AdsPlacementType::DOUBLE_REWARD_MINE) : whyNoTime;
    // The rest concerns a running upgrade only; the remaining time has no meaning without one.
    if (!isUpgrading) return;
    remainingUpgradeTime->SetText(
        TimeRemainUI::Coming("worldmap/mine_digging", mine.GetRemainingUpgradeTime()));
    ButtonLook::Of(*decreaseTimeButton).whyNot = ads.WhyNoVideo(AdsPlacementType::UPGRADE_MINE);
}

// 30 of 120 gives 0.25, and 150 of 120 stays at 1. The casts keep the division from dropping the
// fraction, and a target of 0 gives an empty bar instead of a division by zero.
void CrystalMineScene::SetStorageFillAmount(int current, int target) {
    currentStorageProgress->fill =
        target > 0 ? std::clamp(static_cast<float>(current) / static_cast<float>(target), 0.f, 1.f) : 0;
}

static void ShowMineNotice(std::string_view key) { Popups::ShowNotifyPopup(LocalizeUtils::GetText(key)); }

static void LogMineVideo(RewardVideoType kind) {
    GameAnalytics::LogEvent(
        fmt::format("{}{}", AnalyticsConstants::ANALYTICS_EVENT_REWARD_VIDEO, static_cast<int>(kind)));
}

// The server may have told the time just now, with an upgrade over that no frame has ended yet.
static bool RefuseWhileUpgrading() {
    Mine().FinishDueUpgrade();
    if (Mine().IsUpgrading()) ShowMineNotice(LocalizeKey::CRYSTAL_MINE_UPGRADING);
    return Mine().IsUpgrading();
}

// ---- collecting ----

void CrystalMineScene::OnClickCollectButton() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &CrystalMineScene::CollectCrystal});
}

void CrystalMineScene::OnClickCollectDoubleButton() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &CrystalMineScene::CollectDoubleCrystal});
}

// Both ways of collecting ask here, and the player is told which condition failed. The upgrade is
// checked before the amount, since finishing one may change what there is to collect.
bool CrystalMineScene::RequireTopazToTake() {
    if (RefuseWhileUpgrading()) return false;
    if (Mine().GetCrystalToCollect() > 0) return true;
    ShowMineNotice(LocalizeKey::NOT_REWARD);
    return false;
}

// Checks again although Refresh has set the button's look: the mine may have changed since the
// screen was drawn, and the wait for the time may lie between the click and this call.
void CrystalMineScene::CollectCrystal() {
    if (!RequireTopazToTake()) return;
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_CRYSTAL_MINE_COLLECT);
    PayOutTopaz(false);
}

// The event counts the wish to double, before the video is shown; nothing is paid until
// OnDoubleVideo hears that it was watched.
void CrystalMineScene::CollectDoubleCrystal() {
    if (!RequireTopazToTake()) return;
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_CRYSTAL_MINE_COLLECT_DOUBLE);
    AdsManager::Instance().ShowRewardAds(AdsPlacementType::DOUBLE_REWARD_MINE,
                                         {this, &CrystalMineScene::OnDoubleVideo});
}

// The crystals stay in the mine if the video was not watched, and can still be collected singly.
// The video is logged either way.
void CrystalMineScene::OnDoubleVideo(bool isWatched) {
    if (isWatched) PayOutTopaz(true);
    LogMineVideo(RewardVideoType::CollectDoubleCrystal);
}

// With 40 in the mine this pays 40, or 80 when doubled. The amount is read now and not at the
// click, so what was dug during a video counts too.
void CrystalMineScene::PayOutTopaz(bool isDouble) {
    const GiftItem topaz(0, Mine().GetCrystalToCollect() * (isDouble ? 2 : 1), ItemType::Topaz);
    RewardUtils::GiveGifts(topaz, true, AnalyticsConstants::CRYSTAL_MINE);
    // Only after the amount is fixed in topaz: asked after this, the mine would no longer tell
    // what was there. The log and the text on the screen use the same fixed amount.
    Mine().CollectCrystal();
    Log::Info("Collected crystal: " + std::to_string(topaz.quantity));
    HudTextManager::Instance().ShowGifts({topaz});
    Refresh();
}

// ---- digging deeper ----

void CrystalMineScene::OnClickUpgradeButton() {
    TimeManager::Instance().ExecuteIfSyncedTime({this, &CrystalMineScene::UpgradeCrystalMine});
}

// The level that the player may pay for now; otherwise he is told why not.
static const CrystalMineData* LevelOnOffer(CrystalMineScene& mine) {
    constexpr int kRubyPage = 1;
    if (RefuseWhileUpgrading()) return nullptr;
    const CrystalMineData* next = Mine().NextLevel();
    if (next && BaseUser::Instance().MoneyData.Ruby() >= next->gemCost) return next;
    if (next)
        SceneUtils::InviteToShop(mine, LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_BUY_GEM), kRubyPage);
    else
        ShowMineNotice(LocalizeKey::CRYSTAL_MINE_MAX_LEVEL);
    return nullptr;
}

// Nothing is paid yet. The price in the question comes from the row on offer now;
// OnUpgradeAnswered looks the row up again.
void CrystalMineScene::UpgradeCrystalMine() {
    if (const CrystalMineData* next = LevelOnOffer(*this))
        Popups::AskAtPrice(LocalizeUtils::GetText(LocalizeKey::CRYSTAL_MINE_UPGRADE_CONFIRM),
                           {0, next->gemCost, ItemType::Ruby}, {},
                           {this, &CrystalMineScene::OnUpgradeAnswered});
}

// A second question may have waited behind the first.
void CrystalMineScene::OnUpgradeAnswered(bool isSure) {
    // Everything is checked again, because the rubies may be spent or an upgrade may be running by
    // the time he answers. Without this, two questions answered with yes could start and charge
    // two upgrades.
    const CrystalMineData* next = isSure ? LevelOnOffer(*this) : nullptr;
    if (!next) return;
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_CRYSTAL_MINE_UPGRADE);
    Mine().Upgrade(*next);
    // The price comes from the row held since the check. Asking for the next level here, after
    // Upgrade, might give another row and so another cost.
    RewardUtils::PayPrice(BaseItem(0, next->gemCost, ItemType::Ruby), true, AnalyticsConstants::CRYSTAL_MINE);
}

void CrystalMineScene::OnClickUpgradeDecreaseTimeButton() {
    // Seconds to whole hours, rounded down: 7200 would read as 2, and 5400 as 1.
    constexpr int kHours = ConfigStatics::REWARD_VIDEO_CRYSTAL_MINE_DECREASE_TIME / 3600;
    // The button is hidden without an upgrade, but one may end between the last Refresh and the
    // click.
    if (!Mine().IsUpgrading()) return ShowMineNotice(LocalizeKey::SOCIAL_ERROR);
    Popups::ShowQuestion(
        LocalizeUtils::GetFormattedText(LocalizeKey::CRYSTAL_MINE_SPEED_UP_CONFIRM, {kHours}),
        {this, &CrystalMineScene::OnSpeedUpAnswered});
}

// The event counts the yes; the time is shortened only in OnSpeedUpVideo.
void CrystalMineScene::OnSpeedUpAnswered(bool isSure) {
    if (!isSure) return;
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_CRYSTAL_MINE_SPEED_UP);
    AdsManager::Instance().ShowRewardAds(AdsPlacementType::UPGRADE_MINE,
                                         {this, &CrystalMineScene::OnSpeedUpVideo});
}

// Unlike OnDoubleVideo, this logs a video only if it was watched to the end.
void CrystalMineScene::OnSpeedUpVideo(bool isWatched) {
    if (!isWatched) return;
    Mine().DecreaseUpgradeTime();
    LogMineVideo(RewardVideoType::ReduceTimeUpgradeCrystalMine);
}
