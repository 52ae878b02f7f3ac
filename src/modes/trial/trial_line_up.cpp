/*
 * Runs the screen on which a team is picked for a stage of the trial. OnSet stores the stage and
 * shows its enemies and map. A tap on start leads to StartFight, either at once or after a reward
 * video, depending on the attempts left and on membership.
 */
#include "modes/trial/trial_line_up.h"

#include "battle/flow/game_play_utils.h"
#include "data/player_view.h"
#include "data/records/gods.h"
#include "framework/events/action_events.h"
#include "framework/scene/global_function.h"
#include "modes/trial/god_views.h"
#include "modes/trial/trial_season.h"
#include "player/trial_of_gods_user_data.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(TrialOfGodSelectHero);

// The last attempts are the ones that cost a video: with a maxWatchAds of 2 and 5 attempts left,
// the first three are free and the last two are not.
static bool IsAttackForVideo() { return TrialSeason::GetTimesRemain() <= TrialSeason::Config()->maxWatchAds; }

void TrialOfGodSelectHero::Describe(Type<TrialOfGodSelectHero>& t) {
    t.Base<LineUpScreen>();
    t.Field("_canvasGroupBtnStartBattle", &TrialOfGodSelectHero::_canvasGroupBtnStartBattle);
    t.Field("_canvasGroupBtnAdsBattle", &TrialOfGodSelectHero::_canvasGroupBtnAdsBattle);
    t.Field("teamEnemy", &TrialOfGodSelectHero::teamEnemy);
    t.Field("mapBgrs", &TrialOfGodSelectHero::mapBgrs);
}

void TrialOfGodSelectHero::OnSet(const Data& data) {
    _stageSelected = data.Get<int>();
    hasStarted = false;
    SetInfoStage();
}

void TrialOfGodSelectHero::SetInfoStage() {
    // One above this screen's own order, so that the enemy team is drawn over it.
    teamEnemy->ShowTeamEnemy(_stageSelected, Get<Canvas>()->order + 1);
    mapBgrs->Show(_stageSelected);
}

OrderedMap<int, int>& TrialOfGodSelectHero::HeroesCollection() {
    return TrialSeason::Record().HeroesCollection;
}

void TrialOfGodSelectHero::AddStackSaveData() { TrialSeason::Record().AddStackSaveData(); }

void TrialOfGodSelectHero::UpdateStateButtonStartBattle() {
    auto show = [this](CanvasGroup& button, bool isShown) {
        button.Object().SetActive(isShown);
        // Too few heroes only dim the button; the tap itself is turned away by CheckEnoughHero.
        button.alpha = isPlayerPickEnoughHero() ? 1 : 0.5f;
    };
    show(*_canvasGroupBtnAdsBattle, IsAttackForVideo());
    show(*_canvasGroupBtnStartBattle, !IsAttackForVideo());
}

void TrialOfGodSelectHero::OnClickBtnStartBattle() {
    // hasStarted is set only in StartFight, so a video that was broken off leaves the button
    // usable.
    if (hasStarted || !GlobalFunction::IsConnect(true) || TrialSeason::GetTimesRemain() < 1) return;
    if (!CheckEnoughHero()) return;
    if (!IsAttackForVideo()) return StartFight();
    if (!PlayerView::Current().HasMembership())
        return AdsManager::Instance().ShowRewardAds(AdsPlacementType::ToGFight,
                                                    {this, &TrialOfGodSelectHero::OnVideo});
    EventGame::InvokeEventFinishAd();  // for quests it is as good as one
    StartFight();
}

void TrialOfGodSelectHero::OnVideo(bool isWatched) {
    if (isWatched) StartFight();
}

void TrialOfGodSelectHero::StartFight() {
    hasStarted = true;
    // Saved first, because ChooseHeroes below reads the team from the trial's record.
    SaveDataHeroesCollection();
    StartGameData::SetData(GameMode::TRIALOFGODS, DifficultyType::NORMAL, _stageSelected, 0);
    StartGameData::ChooseHeroes(TrialSeason::Record().GetHeroCollections());
    GamePlayUtils::PlayGame(true);
}
