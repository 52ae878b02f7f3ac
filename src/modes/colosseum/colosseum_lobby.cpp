/*
 * Runs the colosseum's lobby on top of SeasonLobby, which asks it for the season, the player's own
 * entry, the hall and the drawing of the open and the closed state. The season comes from the
 * cloud rankings, while stages, coins and offers come from the player's own record. A stage click
 * arrives as an event and ends in ShowInfoStage, and the stage kept there is what the challenge
 * button hands to the line-up screen. Offers of the flash sale are opened by a static function, so
 * that a stage passed elsewhere can open them without a lobby.
 */
#include "modes/colosseum/colosseum_lobby.h"

#include "cloud/player_cloud.h"
#include "data/names/loc_keys.h"
#include "data/names/push_keys.h"
#include "data/names/scene_names.h"
#include "data/records/colosseum.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/events/notification_center.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/text/string_utils.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "home/popup_director.h"
#include "modes/colosseum/enemy_team.h"
#include "modes/colosseum/shops/badges.h"
#include "modes/colosseum/shops/colosseum_pass_info.h"
#include "modes/colosseum/shops/flash_sale.h"
#include "modes/colosseum/stage_list.h"
#include "modes/colosseum/stage_name.h"
#include "modes/colosseum/standing.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ColosseumScene);
REGISTER_COMPONENT(ColosseumRules);

static ColosseumUserData& PlayerColosseum() { return BaseUser::Instance().ColosseumUserData; }
static ColosseumRankings& Ranking() { return *PlayerCloud::Instance().colosseumRankings; }

// None when its table could not be read: the door stays shut then.
static const ColosseumConfig* Rules() {
    return BaseData::Instance().GetTableRow<TableKind::ColosseumConfig>(0);
}

// The map to win and the entry are functions, so the table is read when the door is asked and not
// while statics are being built. Without rules the map is -1.
static const FeatureRow<WorldMapDoor> kColosseumDoor{{
    .place = DoorPlace::Modes,
    .order = 2,
    .button = "BtnColosseum",
    .icon = "UI/colosseum",
    .text = "worldmap/colosseum",
    .badge = BadgeType::Colosseum,
    .mapToWin = [] { return Rules() ? Rules()->mapUnlock : -1; },
    .scene = SceneNameConstants::COLOSSEUM_SCENE,
    .mode = GameMode::COLOSSEUM,
    .entry =
        [](Action enter) {
            // Without rules the enter action is dropped and never called.
            if (Rules()) SeasonLobby::RequireEntry(Rules()->mapUnlock, std::move(enter));
        },
}};

void ColosseumRules::Describe(Type<ColosseumRules>& t) {
    t.Base<SSController>();
    t.Field("scroll", &ColosseumRules::scroll);
}

void ColosseumScene::Describe(Type<ColosseumScene>& t) {
    t.Base<SeasonLobby>();
    t.Field("textCoin", &ColosseumScene::textCoin);
    t.Field("textNumStage", &ColosseumScene::textNumStage);
    t.Field("textTimeUsed", &ColosseumScene::textTimeUsed);
    t.Field("whyNot", &ColosseumScene::whyNot);
    t.Field("colosseumListStageUi", &ColosseumScene::colosseumListStageUi);
    t.Field("teamEnemy", &ColosseumScene::teamEnemy);
    t.Field("canvas", &ColosseumScene::canvas);
    t.Field("_btnFlashSale", &ColosseumScene::_btnFlashSale);
    t.Action("OnClickBtnChallenge", &ColosseumScene::OnClickBtnChallenge);
    t.Action("OnClickBtnLeaderboard", &ColosseumScene::OnClickBtnLeaderboard);
    t.Action("OnClickBtnExchange", &ColosseumScene::OnClickBtnExchange);
    t.Action("OpenFirstPass", &ColosseumScene::OpenFirstPass);
    t.Action("OpenSecondPass", &ColosseumScene::OpenSecondPass);
    t.Action("OnClickBtnFlashSaleColosseumMode", &ColosseumScene::OnClickBtnFlashSaleColosseumMode);
    // AddObserver in OnEnable is given this key and no method, so the action must be described
    // under the very same key to be found.
    t.Action(PushKeyConstants::UPDATE_RESOURCE, &ColosseumScene::UpdateResource);
    t.Action("InfoClick", &ColosseumScene::InfoClick);
    t.Action("OnClickBack", &ColosseumScene::OnClickBack);
}

static const auto& FlashSales() {
    return BaseData::Instance().GetTableRows<TableKind::FlashSaleModeColosseum>();
}

void ColosseumScene::OnWake() {
    changesWhileWaiting = true;
    // Assigned and not added, so this screen takes the place of whoever listened before.
    FlashSaleColosseumModeScene::EventClosePopup = {this, &ColosseumScene::RefreshFlashSaleButton};
    OpenOffersOfStages(PlayerColosseum().CurrentStage());
    // Stages are passed while this screen is gone.
    EventManager::ColosseumStagePassed += {nullptr, "flash sale", OpenOffersOfStages};
}

// The ladder stands while the season is being read.
void ColosseumScene::OnSet(const Data& data) {
    ShowUi();
    SeasonLobby::OnSet(data);
}

// Coins and offers may have changed while the screen was off and not listening, so both are drawn
// again here and not just on an event.
void ColosseumScene::OnEnable() {
    NotificationCenter::DefaultCenter().AddObserver(this, PushKeyConstants::UPDATE_RESOURCE);
    EventDispatcher::Instance().RegisterListener(EventID::ColosseumStageClick,
                                                 {this, &ColosseumScene::StageSelect});
    SetTextCoin();
    RefreshFlashSaleButton();
    SeasonLobby::OnEnable();
}

// Undoes what OnEnable registered, pair by pair. A listener added there needs its removal here,
// with the same key and method.
void ColosseumScene::OnDisable() {
    SeasonLobby::OnDisable();
    NotificationCenter::DefaultCenter().RemoveObserver(this, PushKeyConstants::UPDATE_RESOURCE);
    EventDispatcher::Instance().RemoveListener(EventID::ColosseumStageClick,
                                               {this, &ColosseumScene::StageSelect});
    Ranking().CancelSeasonRead();
}

// ---- the season ----

void ColosseumScene::ReadSeason(Done done) { Ranking().GetInfoColosseum(std::move(done)); }

// Built from what the rankings hold at the moment, so it tells the present season once ReadSeason
// has been answered.
SeasonLobby::Season ColosseumScene::CurrentSeason() const {
    const ColosseumSeasonData& season = Ranking().currDataSeasonColosseum;
    return {season.seasonId, season.isLive, season.GetTimeRemain(), season.GetWaitTimeRemain()};
}

int ColosseumScene::SavedSeason() const { return PlayerColosseum().CurrentSeason(); }

// An entry counts as worth a reward when it exists and has at least one cleared stage; with
// stageClear at 0 the claim is made with false. The rankings' cache is reset before the claim.
void ColosseumScene::ReadUnclaimedEntry(Callback<bool, const Data&> done) {
    auto hear = [this, done](const OwnEntry<ColosseumUserDataRDB>& own) {
        Ranking().ResetDataCache();
        ClaimReward(own, own.entry && own.entry->stageClear > 0, done);
    };
    Ranking().FetchOwnEntry({this, "unclaimed", hear});
}

// BeginSeason compares this id with the saved season, hands out what is left on the passes and
// then moves the record on.
void ColosseumScene::StartSeason() { ColosseumPassInfo::BeginSeason(CurrentSeason().id); }

void ColosseumScene::ReadHall() {
    Ranking().ReadBestOfLastSeason({this, &ColosseumScene::ShowHall<ColosseumUserDataRDB>});
}

// The answer goes to the caller first, failed or not. A failed read stops there: without the
// cloud's entry nothing can be compared, and no sale is offered.
void ColosseumScene::ReadOwnEntry(Done done) {
    auto hear = [this, done](const OwnEntry<ColosseumUserDataRDB>& own) {
        done(!own.isFailed);
        if (own.isFailed) return;
        // A victory won without connection is in the player's record but not yet in the ranking.
        // If the record is ahead while the season is live, it is sent now.
        if (CurrentSeason().isLive && ColosseumStanding::IsAheadOf(own.entry))
            ColosseumStanding::SaveToCloud();
        // The sale waits 0.3 seconds, in which the screen may have gone; OfferFlashSale therefore
        // asks again whether it is active.
        TimerService::Instance().Invoke(this, &ColosseumScene::OfferFlashSale, 0.3f);
    };
    Ranking().FetchOwnEntry({this, "own", hear});
}

// ---- the stages ----

void ColosseumScene::ShowUi() {
    // Cleared before the stage is shown, because ShowInfoStage goes through ShowChallenge, which
    // reads it.
    isClosed = false;
    SetTextCoin();
    // A new season has taken the passes and the offers away.
    for (ColosseumBadge dot : {ColosseumBadge::Pass, ColosseumBadge::SecondPass}) NotifyColosseum::Push(dot);
    RefreshFlashSaleButton();
    colosseumListStageUi->ShowUi();
    // Puts the choice back on the reached stage, whatever was chosen before.
    ShowInfoStage(ColosseumListStageUi::ReachedStage());
}

// Leaves the ladder and the enemies as they are, but takes the challenge away. The flag has to be
// set before ShowChallenge, which would otherwise still offer the button.
void ColosseumScene::ShowClosed() {
    isClosed = true;
    textTimeSeasonEnd->SetText(LocalizeUtils::GetText("default/no_answer"));
    textTimeUsed->Object().Parent()->SetActive(false);
    ShowChallenge();
}

// One reason decides both widgets, so the button and the hint never show together. A closed lobby
// outweighs a locked stage. With stage 7 as the current one and 3 already won, 3 and 7 can be
// fought, while 8 gets the locked hint.
void ColosseumScene::ShowChallenge() {
    const ColosseumUserData& record = PlayerColosseum();
    const bool isOpen = record.HasWonStage(_stageSelected) || _stageSelected == record.CurrentStage();
    const std::string_view reason = isClosed ? "colosseum/closed_hint"
                                    : isOpen ? ""
                                             : "colosseum/locked_hint";
    btnChallenge->Object().SetActive(reason.empty());
    whyNot->SetText(reason.empty() ? "" : LocalizeUtils::GetText(reason));
}

void ColosseumScene::SetTextCoin() {
    textCoin->SetText(StringUtils::PurseToString(BaseUser::Instance().MoneyData.ColosseumCoin()));
}

void ColosseumScene::StageSelect(Referable*, const Data& stage) { ShowInfoStage(stage.Get<int>()); }

// The choice is stored first, since ShowChallenge judges the stored stage and not the argument.
void ColosseumScene::ShowInfoStage(int stageId) {
    _stageSelected = stageId;
    ShowChallenge();
    textNumStage->SetText(ColosseumStageName(stageId));
    const int best = PlayerColosseum().GetTimeClearStage(stageId);
    // A best time below 1 means there is none to show. The parent is switched, so whatever stands
    // around the label goes with it.
    textTimeUsed->Object().Parent()->SetActive(best >= 1);
    textTimeUsed->SetText(LocalizeUtils::GetText(LocalizeKey::TEXT_TIME_USED_ON_CHALLENGE_COLOSSEUM) + " " +
                          TimeManager::TimeTaken(best));
    // One order above the lobby's canvas, so the figures are drawn over it. The offsets are
    // subtracted from each position, so 0 and 1 move the team down by one unit.
    teamEnemy->ShowTeamEnemy(stageId, canvas->order + 1, 0, 1);
}

// ---- the buttons ----

static void OpenWhenOnline(std::string_view popup) {
    // When RequireConnection says no, the click ends here and no popup opens.
    if (GlobalFunction::RequireConnection()) SSSceneManager::Instance().PopUp(popup);
}

void ColosseumScene::OnClickBtnChallenge() {
    // The chosen stage travels along as the data of the new screen.
    if (GlobalFunction::RequireConnection())
        SSSceneManager::Instance().AddScreen(SceneNameConstants::COLOSSEUM_SELECT_HERO, _stageSelected);
}

void ColosseumScene::OnClickBtnLeaderboard() { OpenWhenOnline(SceneNameConstants::COLOSSEUM_LEADERBOARD); }
void ColosseumScene::OnClickBtnExchange() { OpenWhenOnline(SceneNameConstants::COLOSSEUM_EXCHANGE); }
void ColosseumScene::OpenFirstPass() { OpenWhenOnline(SceneNameConstants::COLOSSEUM_PASS); }
void ColosseumScene::OpenSecondPass() { OpenWhenOnline(SceneNameConstants::COLOSSEUM_PASS_1); }
void ColosseumScene::OnClickBtnFlashSaleColosseumMode() {
    OpenWhenOnline(SceneNameConstants::FLASH_SALE_COLOSSEUM_MODE);
}
void ColosseumScene::InfoClick() { SSSceneManager::Instance().PopUp(SceneNameConstants::COLOSSEUM_RULES); }

// ---- the flash sale ----

void ColosseumScene::OpenOffersOfStages(int stage) {
    // The loop stops at the first sale that asks for a later stage, so the rows must be in rising
    // order of StageCondition. With conditions 5, 10 and 20, stage 12 opens two. Earlier sales are
    // passed to OpenOfferFor again at each call, so it has to cope with offers that are already
    // open, and the count covers all of them, not just the new ones.
    int opened = 0;
    for (const FlashSaleColosseumModeItemData* sale : FlashSales()) {
        if (sale->StageCondition > stage) break;
        PlayerColosseum().OpenOfferFor(sale->type, sale->DurationBundle);
        ++opened;
    }
    PlayerColosseum().RaiseNumBundleOpenInFlashSale(opened);
}

static const FeatureRow<WorldMapPopup> kLobbySale{{.name = SceneNameConstants::FLASH_SALE_COLOSSEUM_MODE}};

// Only once the season is known: a new one takes the offers of the last away.
void ColosseumScene::OfferFlashSale() {
    // The button is brought up to date even when the popup may not open. The popup itself needs an
    // active screen, an offer that can still be bought and the director's consent.
    RefreshFlashSaleButton();
    if (IsActive() && NotifyFlashSaleModeColosseum::HasOfferOnSale() &&
        PopupDirector::MayOpen(kLobbySale.row))
        OnClickBtnFlashSaleColosseumMode();
}

void ColosseumScene::RefreshFlashSaleButton() {
    _btnFlashSale->SetActive(NotifyFlashSaleModeColosseum::HasOfferOnSale());
}
