/*
 * Keeps a running score for one tournament battle and turns it into a result record. Init fills
 * the points table and notes the session, and ListenToBattle ties the handlers to the battle's
 * events. The start event sets score, waves and time to zero, then kills and called waves add
 * points through SetScore, which also refreshes the label. The finish event closes the score to
 * further points. Init has to come before the first kill, because it sizes the two lists that
 * kills are looked up in.
 */
#include "modes/tournament/tournament_scorer.h"

#include <fmt/format.h>

#include "battle/enemies/base_enemy.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/ui/ui_manager.h"
#include "cloud/player_cloud.h"
#include "data/names/analytics_names.h"
#include "data/text/wording.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "modes/tournament/tournament_service.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

REGISTER_COMPONENT(TournamentScorer);

static Label* ScoreLabel() { return UIManager::Instance() ? UIManager::Instance()->scoreLb.Get() : nullptr; }

TournamentScorer* TournamentScorer::Instance() {
    const BaseGameController* battle = BaseGameController::Instance();
    return battle ? battle->Get<TournamentScorer>() : nullptr;
}

void TournamentScorer::Init(bool isActive) {
    if (Label* label = ScoreLabel()) label->Object().Parent()->SetActive(isActive);
    if (!isActive) return;
    const PlayerCloud& cloud = PlayerCloud::Instance();
    // Copied now, so the result names the session, group and tier in which the battle was set up,
    // even if the cloud's records change while it runs.
    place = {cloud.currDataSession.sessionId, cloud.currDataSession.grandSessionId,
             cloud.userRecord.currGroup, cloud.userRecord.tier};
    const auto points = TournamentService::Instance().Config.score.value_or(TournamentConfig::Score());
    scoreCallWaveEarly = static_cast<float>(points.score_per_second_call_wave_early);
    listScore.clear();
    // The list has a slot for each id below the limit, and an enemy without points gets 0. With
    // points for id 2 alone, say 15, it begins 0, 0, 15, 0. Kills worth 0 are still counted.
    for (int id = 0; id < BaseData::Instance().configGuide.MaxNumberEnemy; ++id)
        listScore.push_back(points.enemy_score.Find(id) ? *points.enemy_score.Find(id) : 0);
    listEnemyKill.assign(listScore.size(), 0);
}

void TournamentScorer::ListenToBattle(bool isActive) {
    auto listen = [&](auto& signal, auto method) {
        // Taking the handler off first means that a second call with true does not make a kill
        // count twice.
        signal -= {this, method};
        if (isActive) signal += {this, method};
    };
    listen(EventManager::EnemyKilled, &TournamentScorer::HandleEnemyKilled);
    listen(EventManager::NextWaveCalled, &TournamentScorer::HandleIsNextWaveCalledEarly);
    listen(EventManager::BattleFinished, &TournamentScorer::HandleFinishGame);
    listen(EventManager::BattleStarted, &TournamentScorer::HandleStartGame);
}

void TournamentScorer::Step() { playTime += TimeManager::GetDeltaTime(); }

void TournamentScorer::SetScore(float value) {
    score = value;
    if (Label* label = ScoreLabel()) label->SetText(Wording::Number(value, "0"));
}

void TournamentScorer::HandleStartGame() {
    Log::Info("[TOURNAMENT] Start game tournament");
    SetScore(0);
    timeNextWaveCalledEarly = wave = 0;
    playTime = 0;
    listHero = ChosenBattle::selectedHeroes;
    isBattleOver = false;
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().ShowLoading(0, 0, false);
    GameAnalytics::LogEvent(AnalyticsConstants::ANALYTICS_EVENT_TOURNAMENT_PLAY, {});
}

void TournamentScorer::HandleEnemyKilled(BaseEnemy* enemy, BaseUnit*) {
    // A negative id turns into a huge number here, so the one comparison below rejects it along
    // with ids past the list.
    const auto id = static_cast<size_t>(enemy->id);
    if (isBattleOver || id >= listEnemyKill.size()) return;
    ++listEnemyKill[id];
    SetScore(score + static_cast<float>(listScore[id]));
}

void TournamentScorer::HandleIsNextWaveCalledEarly(int timeRemain) {
    if (isBattleOver) return;
    timeNextWaveCalledEarly += timeRemain;
    ++wave;
    // With 5 seconds left and 2 points a second, a call adds 10 points. With 0 seconds left it
    // raises the wave count only.
    SetScore(score + scoreCallWaveEarly * static_cast<float>(timeRemain));
}

void TournamentScorer::HandleFinishGame(bool) {
    // The flag is set and tested in one step: a second finish event returns here and is not logged
    // again.
    if (std::exchange(isBattleOver, true)) return;
    Log::Info(fmt::format("[TOURNAMENT] End game tournament time: {}", playTime));
    GameAnalytics::LogPlayTournament(AnalyticsConstants::ANALYTICS_EVENT_SCORE_MAP_TOURNAMENT,
                                     static_cast<int>(score), wave, playTime);
}

TournamentBattleResult TournamentScorer::GetResultEndGameData() const {
    TournamentBattleResult result;
    result.place = place;
    result.SetWave(wave);
    result.SetCallWaveEarlyTime(timeNextWaveCalledEarly);
    result.SetPlayTime(static_cast<int>(playTime));
    // The fraction is cut off, so 57.9 is reported as 57. This has to precede the lines on the
    // best score, which read result.Score.
    result.SetScore(static_cast<int>(score));
    const float earlierBest = TournamentService::Instance().Data.bestScore;
    result.SetBestScore(static_cast<int>(std::max(earlierBest, result.Score)));
    // A first score is no beaten record: with an earlier best of 0, a 120 becomes the best but
    // this stays false. With an earlier best of 100 it is true.
    result.hasBeatenBest = earlierBest > 0 && result.Score > earlierBest;
    for (size_t id = 0; id < listEnemyKill.size(); ++id) {
        if (listEnemyKill[id] > 0) result.monster_killed[static_cast<int>(id)] = listEnemyKill[id];
        result.EnemyKill += listEnemyKill[id];
    }
    result.SetGem(GamePlay::BattleState::Instance().gem());
    result.used_heroes = listHero;
    for (int id : listHero)
        result.used_skin_heroes[id] = BaseUser::Instance().Accessories.GetSkinIdCurrent(id);
    return result;
}
