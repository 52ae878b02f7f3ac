/*
 * Runs the battle against a god from the time to build to the final score. PrepareEnemies places
 * the god and listens to the hits on him, WaitToStartBattle runs the countdown, and ReleaseEnemies
 * lets him appear. During the fight hits go to the damage log, and emptied bars add chests. Time
 * running out and the player leaving both lead to EndBattle, which stops further damage and writes
 * the total into the shared tally before the base class ends the battle. FillResult takes one
 * TrialScore of all this, counts it into the record and the result, and then sends it.
 */
#include "modes/trial_of_gods/trial_controller.h"

#include "battle/enemies/gods/base_god.h"
#include "battle/enemies/gods/health_bar_god.h"
#include "battle/flow/battle_tally.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "data/names/analytics_names.h"
#include "data/records/gods.h"
#include "data/records/trial_of_gods.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/time_manager.h"
#include "framework/time/time_remain_ui.h"
#include "framework/time/timer_service.h"
#include "modes/shared/result_notice.h"
#include "modes/shared/season_prize.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(TrialOfGodController);

void TrialOfGodController::Describe(Type<TrialOfGodController>& t) {
    t.Base<ArenaController>();
    t.Field("hpBoss", &TrialOfGodController::hpBoss);
    t.Field("timePrepare", &TrialOfGodController::timePrepare);
    t.Field("goTimePrepare", &TrialOfGodController::goTimePrepare);
}

void TrialOfGodController::OnWake() {
    ArenaController::OnWake();
    // The tally is one shared instance, so the count of emptied bars starts again here for each
    // battle.
    BattleTally::Instance().godBarsEmptied = 0;
    hpBoss->SetActive(false);
    // Only the full time is written here. It starts to run in WaitToStartBattle, once loading is
    // complete.
    timePrepare->SetText(TimeManager::TimeTaken(TrialSeason::Config()->timeWait));
    goTimePrepare->SetActive(true);
}

void TrialOfGodController::RegisterEvent() {
    ArenaController::RegisterEvent();
    EventDispatcher& events = EventDispatcher::Instance();
    // Both listeners have to be removed in DropListeners with the same event and method. The
    // dispatcher is shared and would otherwise go on calling this controller.
    events.RegisterListener(EventID::ResetGodHp, {this, &TrialOfGodController::HandleResetHp});
    events.RegisterListener(EventID::ExitBattle, {this, &TrialOfGodController::HandleExitBattle});
}

void TrialOfGodController::DropListeners() {
    ArenaController::DropListeners();
    EventDispatcher& events = EventDispatcher::Instance();
    events.RemoveListener(EventID::ResetGodHp, {this, &TrialOfGodController::HandleResetHp});
    events.RemoveListener(EventID::ExitBattle, {this, &TrialOfGodController::HandleExitBattle});
}

int64_t TrialOfGodController::TimeCountdown() const { return TrialSeason::Config()->timeCountdown; }

// A wide screen shows less height. The view narrows towards the foot of the lower left plot, which so stays
// above the six heroes' buttons.
void TrialOfGodController::OnFinishReadingMapData() {
    constexpr float kFootOfPlot = -2.8f;
    ArenaController::OnFinishReadingMapData();
    CameraController& camera = *CameraController::Instance();
    // The share of the height that is lost. A size of 4 with a maxOrtho of 5 gives 0.2, which asks
    // for a camera at y = -0.56; at full size it stays at 0. The lower bound of 0 keeps a size
    // above the maximum from pushing the view upwards.
    const float hidden = std::max(1 - camera.OrthographicSize() / camera.maxOrtho, 0.0f);
    camera.SetPosition(camera.ClampCameraPosition({0, kFootOfPlot * hidden}));
}

// ---- who fights ----

Routine TrialOfGodController::PrepareEnemies() {
    // A copy, because this routine pauses after each god and the list it came from need not stay
    // as it is over those frames.
    const std::vector<EnemySpawnInfo> gods =
        *GamePlay::BattleState::Instance().GetListEnemyStartInfoByWave(0);
    for (const EnemySpawnInfo& row : gods) {
        // One enemy that cannot be brought cancels the whole battle. There is no fight with only
        // some of them.
        if (!CanBringEnemy(row.id)) {
            CancelUnplayableBattle();
            co_return;
        }
        BaseEnemy* god = PlaceGod(row.id, World::Instance().FindTagged("god").at(0)->WorldPosition());
        EventManager::OnNewEnemySpawned(god);
        // Added in the same frame in which he is placed, before the routine pauses, so that his
        // hits reach the log from the start.
        god->OnTakeDamageModified += {this, &TrialOfGodController::HandleGodTakeDamage};
        // Summed over all gods: two with 1000 and 500 health add 1500. Score reports it as bars,
        // next to the damage done.
        BattleTally::Instance().GodBarsHealth += god->maxHealth;
        co_await EndOfFrame();
    }
}

int TrialOfGodController::GetSlotIndexHero(int heroId) const {
    return TrialSeason::Record().GetSlotIndexHero(heroId);
}

void TrialOfGodController::OnHeroPlaced(BaseHero& hero) {
    constexpr int kSlotsOnTheLeft = 3;
    ArenaController::OnHeroPlaced(hero);
    // Slots 0 to 2 look to the right, slot 3 and up to the left.
    hero.SetFacingRight(GetSlotIndexHero(hero.id) < kSlotsOnTheLeft);
    hero.attackModule->WidenShootingCircle(TrialSeason::Config()->rangeDetectIncreaseRatio);
}

void TrialOfGodController::HandleNewTowerBuilt(BaseTower* tower) {
    ArenaController::HandleNewTowerBuilt(tower);
    tower->SetRangeBonus(2);
}

// ---- the fight ----

void TrialOfGodController::WaitToStartBattle() {
    const int64_t seconds = TrialSeason::Config()->timeWait;
    FreeControls();
    timePrepare->SetTimeRemain(seconds, TimeRemainFormatType::HHMMSS,
                               {this, &TrialOfGodController::HandleEndCountDown});
    // A second clock beside the label's, which rings kBeats seconds earlier. If the wait were 30
    // and kBeats 3, the effect would start at 27. The wait therefore has to be longer than kBeats.
    TimerService::Instance().Invoke(this, &TrialOfGodController::ShowEffectStart,
                                    static_cast<float>(seconds - kBeats));
}

void TrialOfGodController::BeginFight() {
    // Begun at most once. ReleaseEnemies and EndBattle both call this, and the first call fixes
    // the season and the receipt that the score will carry.
    if (!fight) fight = TrialSeason::BeginFight();
}

void TrialOfGodController::ReleaseEnemies() {
    BeginFight();
    // The label's own clock calls this too. Whichever comes second changes nothing.
    HandleEndCountDown();  // his bar takes that place
    hpBoss->SetActive(true);
    for (const LifeRef<BaseEnemy>& enemy : arenaEnemies) {
        enemy->Object().SetActive(true);
        // Switched on first, then told to appear. An enemy that is no IGod is only switched on.
        if (auto* god = dynamic_cast<IGod*>(enemy.Get())) god->Appear();
    }
}

void TrialOfGodController::HandleResetHp(Referable*, const Data& param) {
    if (!param.Is<EmptiedBars>()) return;
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::TrialOfGodsRewardConfig>();
    // Bars count from 1 and rows from 0. With 10 rows, bar 3 takes row 2, and bar 12 takes row 9,
    // so bars beyond the table repeat its last chests. A bar of 0 or an empty table gives -1 and
    // drops nothing.
    const int row = std::min(param.Get<EmptiedBars>().first, static_cast<int>(rows.size())) - 1;
    if (row < 0) return;
    for (const BaseItem& chest : rows[static_cast<size_t>(row)]->rewards) _listChestDrop.emplace_back(chest);
}

// ---- the end ----

void TrialOfGodController::EndBattle(bool isVictory) {
    // Whoever leaves while still building has not reached ReleaseEnemies. The fight is begun here
    // then, so that his score has a season and a receipt too.
    if (!isBattleOver) BeginFight();
    // What is still in the air counts for nothing: no damage, no bar, no chest.
    for (const LifeRef<BaseEnemy>& god : arenaEnemies) god->SetImmortal(true);
    // Quests read it when they hear of the end.
    BattleTally::Instance().TotalDealDamageGod = GetTotalDamage();
    ArenaController::EndBattle(isVictory);
}

static void ShowIfNotRanked(ResultPush outcome) {
    // Holds the outcome by value, because it is handed on and may run after this function has
    // returned.
    auto tell = [outcome] {
        if (outcome == ResultPush::SeasonOver)
            Popups::ShowNotifyPopup(LocalizeUtils::GetText("trial_of_god/season_over"));
        else
            OutcomeSound::Done(LocalizeUtils::GetText("trial_of_god/sent_later"));
    };
    // Done is passed over in silence. SeasonOver gets a popup, and each other outcome is told as
    // sent later.
    if (outcome != ResultPush::Done) ShowOverResult({nullptr, "not ranked", tell});
}

void TrialScore::Describe(Type<TrialScore>& t) {
    t.Field("season", &TrialScore::season);
    t.Field("seasonEnd", &TrialScore::seasonEnd);
    t.Field("receipt", &TrialScore::receipt);
    t.Field("mapId", &TrialScore::mapId);
    t.Field("damage", &TrialScore::damage);
    t.Field("bars", &TrialScore::bars);
    t.Field("log", &TrialScore::log);
    t.Field("chests", &TrialScore::chests);
}

TrialScore TrialOfGodController::Score() const {
    // Before the fight has begun an empty TrialFight stands in, so a score can be asked for at any
    // moment.
    const TrialFight begun = fight.value_or(TrialFight());
    // The values are matched to the fields by position alone. Damage and bars are both float, so
    // swapping them would still compile.
    return {begun.season,     begun.seasonEnd,
            begun.receipt,    ChosenBattle::selectedMapId,
            GetTotalDamage(), BattleTally::Instance().GodBarsHealth,
            GetLogDamage(),   _listChestDrop};
}

// The first games noted no season.
bool TrialScore::IsRanked() const { return season == 0 || season == TrialSeason::Record().CurrentSeason(); }

bool TrialScore::IsTooLate() const {
    // An end of 0 sets no limit. With an end of 1000, a score counted at 999 is in time and one at
    // 1000 is too late. A score can thus be ranked and too late at once, if the record has not
    // moved on to the next season.
    return !IsRanked() || (seasonEnd > 0 && TimeManager::Instance().SeasonNowInSeconds() >= seasonEnd);
}

bool TrialScore::IsPaid() const { return BaseUser::Instance().ShopData.HasReceived(receipt); }

void TrialScore::NotePaid() const {
    // Without a receipt there is nothing by which IsPaid could find the payment again.
    if (receipt.empty()) return;
    SeasonPrize paid;
    // Keeps the receipt from kPrize to its end. The receipt has to contain it, since substr throws
    // when find has found nothing.
    paid.name = receipt.substr(receipt.find(TrialFight::kPrize));
    paid.mode = "worldmap/trial";
    paid.gifts = RewardUtils::CompactGift(chests);
    paid.source = AnalyticsConstants::trial_of_god_clear_stage;
    paid.sourceId = std::to_string(mapId);
    BaseUser::Instance().ShopData.NoteReceived(receipt, paid.Text());
}

void TrialScore::Send() const {
    if (!IsRanked()) return ShowIfNotRanked(ResultPush::SeasonOver);
    // The answer goes to a free function with no owner, so it does not depend on this score still
    // being there.
    TrialSeason::SaveToCloud({nullptr, "ranked", ShowIfNotRanked});
}

// Works from the score's own fields and not from the running battle. It does not ask IsPaid, so
// whoever may count the same fight twice has to ask first.
void TrialScore::Count(BattleResult& result) const {
    BattleTally::Instance().TotalDealDamageGod = damage;
    BattleTally::Instance().GodBarsHealth = bars;
    BattleTally::Instance().isGodSeasonOver = IsTooLate();
    result.ListReward = chests;
    PostEvent(&BaseUser::Instance(), EventID::DamageTrialOfGod, damage);
    TrialOfGodsUserData& record = TrialSeason::Record();
    // Out of season the log and the best score stay untouched. The chests, the damage event and
    // the receipt are for every score.
    if (IsRanked()) {
        record.AddChallengeLog(log, false);
        record.SaveBestScore(damage);
    }
    record.SaveData();
    NotePaid();
}

void TrialOfGodController::FillResult(BattleResult& result) {
    const TrialScore score = Score();
    // Count comes first, so that the best score is in the record before Send has it ranked.
    score.Count(result);
    score.Send();
}
