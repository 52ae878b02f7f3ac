/*
 * Leads from the choice of heroes to a fight that has cost one attack. A press on a start button
 * sets off a chain of answers: the season is read, then the player's own entry, then an attack is
 * claimed, with a video before that where one is due, and only a claim won by this device starts
 * the fight. While an answer is awaited, wait is set; it blocks a second press, and an answer that
 * finds it empty knows that the player has left. OnSet clears what earlier rounds have left
 * behind.
 */
#include "modes/trial_of_gods/trial_line_up.h"

#include "battle/flow/game_play_utils.h"
#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/player_view.h"
#include "data/qa_manager.h"
#include "data/records/gods.h"
#include "data/text/localize_utils.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/widgets/buttons.h"
#include "modes/trial_of_gods/god_views.h"
#include "modes/trial_of_gods/trial_season.h"
#include "player/trial_of_gods_user_data.h"
#include "services/ads_manager.h"

REGISTER_COMPONENT(TrialOfGodSelectHero);

void TrialOfGodSelectHero::Describe(Type<TrialOfGodSelectHero>& t) {
    t.Base<LineUpScreen>();
    t.Field("_canvasGroupBtnStartBattle", &TrialOfGodSelectHero::_canvasGroupBtnStartBattle);
    t.Field("_canvasGroupBtnAdsBattle", &TrialOfGodSelectHero::_canvasGroupBtnAdsBattle);
    t.Field("teamEnemy", &TrialOfGodSelectHero::teamEnemy);
    t.Field("mapBgrs", &TrialOfGodSelectHero::mapBgrs);
}

void TrialOfGodSelectHero::OnSet(const Data& data) {
    _stageSelected = data.Get<int>();
    hasStarted = hasWatched = false;
    othersAttack = 0;
    SetInfoStage();
}

void TrialOfGodSelectHero::OnDisable() {
    LineUpScreen::OnDisable();
    // Leaving ends the wait, which is how OnAnswer and OnTaken tell a late answer from one still
    // wanted.
    EndWait();
}

void TrialOfGodSelectHero::SetInfoStage() {
    // One above this screen's own canvas, so that the enemies are drawn over it.
    teamEnemy->ShowTeamEnemy(_stageSelected, Get<Canvas>()->order + 1);
    mapBgrs->Show(_stageSelected);
}

OrderedMap<int, int>& TrialOfGodSelectHero::HeroesBySlot() { return TrialSeason::Record().HeroesBySlot; }

void TrialOfGodSelectHero::QueueSave() { TrialSeason::Record().QueueSave(); }

bool TrialOfGodSelectHero::IsAttackForVideo() const {
    // The last maxWatchAds attacks cost a video. With 2 of them and 5 attacks left, the attacks at
    // 5, 4 and 3 are free, and those at 2 and 1 are not. A video watched on this screen lifts the
    // demand until OnSet.
    return !hasWatched && TrialSeason::AttacksLeft() <= TrialSeason::Config()->maxWatchAds;
}

void TrialOfGodSelectHero::UpdateStateButtonStartBattle() {
    auto show = [this](CanvasGroup& button, bool isShown) {
        button.Object().SetActive(isShown);
        ButtonLook::Of(button).whyNot = WhyNotReady();
    };
    // Exactly one of the two buttons is shown, and both carry the same reason for not being ready.
    show(*_canvasGroupBtnAdsBattle, IsAttackForVideo());
    show(*_canvasGroupBtnStartBattle, !IsAttackForVideo());
}

void TrialOfGodSelectHero::OnClickBtnStartBattle() {
    // The order matters: a press during a wait or after the start ends before the connection is
    // even asked for.
    if (hasStarted || wait || !GlobalFunction::RequireConnection() || TrialSeason::AttacksLeft() < 1) return;
    // If the season would end before the fight, he is asked first, and only a yes goes on.
    if (!TrialSeason::EndsBeforeFight()) return AskCloud();
    auto hear = [this](bool isSure) {
        if (isSure) AskCloud();
    };
    Popups::ShowQuestion(LocalizeUtils::GetText("trial_of_god/ends_soon"), {this, "late", hear});
}

void TrialOfGodSelectHero::AskCloud() {
    wait.emplace(0.0f, 20.0f);  // longer than its two reads can take
    TrialSeason::Ranking().GetInfoTrialOfGod({this, &TrialOfGodSelectHero::OnSeason});
}

void TrialOfGodSelectHero::OnSeason(bool isRead) {
    // A failed read or an ended season skips the second read. OnAnswer tells the two apart.
    if (!isRead || !TrialSeason::IsRunning()) return OnAnswer(isRead);
    TrialSeason::ReadOwnEntry(
        {this, "own", [this](const OwnEntry<TrialOfGodUserDataRDB>& own) { OnAnswer(!own.isFailed); }});
}

void TrialOfGodSelectHero::OnAnswer(bool isRead) {
    if (!wait) return;  // he has left
    // Ended before the branches below, since SpendAttack sets a wait of its own and a video must
    // not run under this one.
    EndWait();
    // The number of attacks may have changed with the read, and with it which button is right.
    UpdateStateButtonStartBattle();
    if (!isRead) return ShowCloudFailure();
    if (!TrialSeason::IsRunning()) return Close();
    if (TrialSeason::AttacksLeft() < 1) {
        Close();
        return Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::TRIAL_OF_GOD_NOT_ENOUGH_TICKET));
    }
    if (!IsAttackForVideo()) return SpendAttack();
    if (!PlayerView::Current().HasMembership())
        return AdsManager::Instance().ShowRewardAds(AdsPlacementType::ToGFight,
                                                    {this, &TrialOfGodSelectHero::OnVideo});
    EventManager::OnVideoFinished();  // for quests it is as good as one
    // Remembered so that a further round, after another device has taken the attack, goes straight
    // to the claim.
    hasWatched = true;
    SpendAttack();
}

// Before the fight loads, so that whoever ends the game then has spent it all the same.
void TrialOfGodSelectHero::SpendAttack() {
    wait.emplace(0.0f, 20.0f);
    TrialSeason::SpendAttack(othersAttack, {this, &TrialOfGodSelectHero::OnTaken});
}

void TrialOfGodSelectHero::OnTaken(ClaimHolder holder, int attack) {
    const bool isTaken = holder == ClaimHolder::ThisDevice;
    // An attack won after he has left is given back, as no fight will follow. Any other answer has
    // taken nothing and needs nothing.
    if (!wait) return isTaken ? TrialSeason::GiveAttackBack() : void();  // he has left
    EndWait();
    if (isTaken) return StartFight();
    // Neither this device nor another holds it, so the claim has not been settled and no fight
    // starts.
    if (holder != ClaimHolder::AnotherDevice) return ShowCloudFailure();
    // Handed to the next SpendAttack, so that the claim knows which attack has gone to the other
    // device.
    othersAttack = attack;
    AskCloud();  // how many there are now
}

void TrialOfGodSelectHero::EndWait() {
    // May be called with no wait running. The reset matters as much as the End, because the other
    // methods test whether wait is set.
    if (wait) wait->End();
    wait.reset();
}

// A video is long enough for either to happen.
void TrialOfGodSelectHero::OnVideo(bool isWatched) {
    hasWatched = isWatched;
    // The whole round of reads starts again after a video. One broken off spends nothing and
    // leaves the buttons ready for another press.
    if (isWatched) AskCloud();
}

void TrialOfGodSelectHero::StartFight() {
    // Set first, so that further presses do nothing while the battle loads.
    hasStarted = true;
    SaveTeam();
    // A test build takes the map from ChosenGod instead of the stage that this screen was opened
    // with.
    const int stage = BuildSettings::Instance().IsTest ? ChosenGod::Instance().IDMap() : _stageSelected;
    ChosenBattle::Choose(GameMode::TRIALOFGODS, DifficultyType::NORMAL, stage, 0);
    ChosenBattle::ChooseHeroes(TrialSeason::Record().HeroesInTeam());
    // Comes last, when mode, stage and heroes have all been chosen for the battle to read.
    GamePlayUtils::PlayGame(true);
}
