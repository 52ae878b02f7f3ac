/*
 * Shows how a battle of the tournament ended, credits it and sends its score to the cloud. Settle
 * comes first, while the battle is being saved: it pays the gems, raises the best score and saves
 * the record. The popup then gets the same result through OnSet, and OnShow sends it and fills the
 * labels. Both ways build the cloud record with ResultForCloud. Game time stands still while the
 * result is shown; OnDisable starts it again and goes home, and the flag set in OnHide leads the
 * world map on to the lobby.
 */
#include "modes/tournament/tournament_result.h"

#include <fmt/format.h>

#include "cloud/player_cloud.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "home/rating.h"
#include "home/world_map.h"
#include "modes/tournament/tournament_cloud.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(TournamentResultScene);

void TournamentResultScene::Describe(Type<TournamentResultScene>& t) {
    t.Base<SSController>();
    t.Field("WaveLb", &TournamentResultScene::WaveLb);
    t.Field("EnemiesKilledLb", &TournamentResultScene::EnemiesKilledLb);
    t.Field("ScoreLb", &TournamentResultScene::ScoreLb);
    t.Field("BestScoreLb", &TournamentResultScene::BestScoreLb);
    t.Field("gemLb", &TournamentResultScene::gemLb);
    t.Action("OnClickBtn", &TournamentResultScene::OnClickBtn);
}

void TournamentResultScene::OnSet(const Data& given) {
    // Data of another type leaves this empty; then nothing is sent and the labels keep their
    // zeros.
    data = given.Is<TournamentBattleResult>() ? std::optional(given.Get<TournamentBattleResult>())
                                              : std::nullopt;
    // A scene that is opened again with a new result must send that one too.
    isSent = false;
    for (const Ref<Label>& label : {ScoreLb, EnemiesKilledLb, WaveLb}) label->SetText("0");
}

// Sending goes first, because LoadUI sets the time scale to 0.
void TournamentResultScene::OnShow() {
    SendScore();
    LoadUI();
}

void TournamentResultScene::OnHide() { WorldMapScene::goesOnToTournament = true; }

void TournamentResultScene::OnDisable() {
    // Undoes the halt made in LoadUI; without it the scenes that follow would stand still.
    TimeManager::SetTimeScale(1);
    // The manager may be gone already when the whole game is being torn down.
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().GoHome();
}

// Keeps the order of the heroes, and one without an entry in skin gets 0: heroes 3 and 7 with only
// 7 mapped to 2 give "3-0,7-2". No heroes give an empty text.
std::string TournamentResultScene::HeroesWithSkins(const std::vector<int>& hero,
                                                   const OrderedMap<int, int>& skin) {
    std::string text;
    for (int id : hero)
        text += fmt::format("{}{}-{}", text.empty() ? "" : ",", id, skin.Find(id) ? *skin.Find(id) : 0);
    return text;
}

// Tier, group, session and grand come from the place stored with the battle, not from the player's
// present record, so a result that is sent late still belongs to where it was fought.
static TournamentModel ResultForCloud(const TournamentBattleResult& battle) {
    const PlayerCloud& cloud = PlayerCloud::Instance();
    TournamentModel result;
    result.callwaveearly = battle.time_call_wave_early;
    result.playTime = battle.play_time;
    result.wave = battle.wave;
    result.monsterkill = battle.monster_killed;
    result.usedHeroes = TournamentResultScene::HeroesWithSkins(battle.used_heroes, battle.used_skin_heroes);
    result.uid = cloud.userRecord.userId;
    result.username = cloud.userRecord.userName;
    result.tier = battle.place.tier;
    result.group = battle.place.group;
    result.session = battle.place.session;
    result.grand = battle.place.grand;
    result.country = BaseUser::Instance().UserInfoData.country;
    // Stays last, when the other fields have been filled.
    result.CalculateElo(TournamentService::Instance().Config.score);
    return result;
}

static void ShowWhetherItCounts(TournamentOutcome outcome) {
    // A lost battle is no moment to ask whether he likes the game.
    if (outcome != TournamentOutcome::Done)
        RatingService::Instance().ResetEvent(RatingType::TOURNAMENT_RESULT);
    // Without a network the clock alone knows that the session has ended.
    const bool isKept = outcome == TournamentOutcome::Failed && TournamentCloud::CanResultStillCount();
    if (outcome != TournamentOutcome::Done && !isKept)
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText("social/tournament_too_late"));
    OutcomeSound::Done(LocalizeUtils::GetText(outcome == TournamentOutcome::Done
                                                  ? LocalizeKey::UPDATE_SCORE_COMPLETE
                                                  : "social/tournament_unsent"));
}

// A score of 0 pays and saves nothing, just as SendScore sends nothing for it.
void TournamentResultScene::Settle(const TournamentBattleResult& battle) {
    if (battle.Score == 0) return;
    RewardUtils::GiveGifts(BaseItem(0, battle.Gem, ItemType::Ruby), true,
                           AnalyticsConstants::TOURNAMENT_PLAY);
    TournamentService& service = TournamentService::Instance();
    service.SaveBestBattle(battle);
    // A weaker battle never lowers the best: after 500, a score of 300 leaves 500.
    service.Data.bestScore = std::max(service.Data.bestScore, battle.Score);
    service.Data.SaveData();
    TournamentCloud::SaveResult(ResultForCloud(battle));
}

void TournamentResultScene::SendScore() {
    if (!data || data->Score == 0) return SSSceneManager::Instance().HideLoading();
    // The exchange returns the old value, so the first call passes and a repeated OnShow does not
    // send the result twice.
    if (std::exchange(isSent, true)) return;
    // The answer goes to a free function without an owner, since it may come when this scene has
    // long been closed.
    TournamentCloud::Instance().SaveAndSendResult(ResultForCloud(*data),
                                                  {nullptr, "sent", ShowWhetherItCounts});
    BaseUser::Instance().EventData.SaveData();  // at once: the game's time is about to stand still
    BaseUser::AskForBackup("Tournament result");
}

void TournamentResultScene::LoadUI() {
    if (!data) return;
    WaveLb->SetText(Wording::Number(data->wave));
    EnemiesKilledLb->SetText(Wording::Number(data->EnemyKill));
    ScoreLb->SetText(Wording::Number(data->Score, "0"));
    BestScoreLb->SetText(Wording::Number(data->BestScore, "0"));
    gemLb->SetText(Wording::Number(data->Gem));
    TimeManager::SetTimeScale(0);
    SoundManager::Instance().PlayUISound(UI_SOUND::VICTORY);
}

// For 57 the step is 57 / 10 = 5: it shows 0, 5, 10 and so on up to 45, then 57 itself, because
// the division drops the rest. It waits in real seconds, as LoadUI has stopped game time. Zero or
// less leaves the text as it was.
Routine TournamentResultScene::IEShowEffectScore(int value, Ref<Label> label, float timeDelay) {
    if (timeDelay > 0) co_await RealSeconds(timeDelay);
    label->Object().SetActive(true);
    SoundManager::Instance().PlayUISound(UI_SOUND::GEM_COUNT);
    if (value <= 0) co_return;
    for (int i = 0; i < 10; ++i) {
        label->SetText(Wording::Number(i * (value / 10)));
        co_await RealSeconds(0.1f);
    }
    label->SetText(Wording::Number(value));
}
