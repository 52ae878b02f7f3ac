/*
 * Plays a map's scenes at up to three moments: a set time after the battle comes into view, and
 * when an event calls for the change of phase or, on the last map, for the end. Enabling the map
 * prepares the first scene, starts the wait and registers the listeners; disabling it removes
 * them. The first two go through SpawnOnce, which plays a scene in full once and afterwards skips
 * it at once.
 */
#include "battle/map/cutscene_maps.h"

#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "battle/map/cutscenes.h"
#include "engine/animation/puppet.h"
#include "engine/draw/shared_pages.h"
#include "engine/storage/preferences.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/loading_bar.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(Map20Controller);
REGISTER_COMPONENT(Map40Controller);

void CutsceneMapController::Describe(Type<CutsceneMapController>& t) {
    t.Base<MapController>();
    t.Field("cutsceneStart", &CutsceneMapController::cutsceneStart);
    t.Field("cutsceneChangePhase", &CutsceneMapController::cutsceneChangePhase);
    t.Field("cutsceneEndMap", &CutsceneMapController::cutsceneEndMap);
    t.Field("timeDelayStartCutscene", &CutsceneMapController::timeDelayStartCutscene);
}

bool Map40Controller::HasCutscenes() const { return BattleMode::Current().hasMapEvents; }

static std::string SeenKey(const SceneObject& cutscene) { return "seen_scene_" + cutscene.name; }
// A won map counts as seen even where the preferences hold no key for the scene.
static bool IsKnown(const SceneObject& cutscene) {
    return Preferences::Instance().Has(SeenKey(cutscene)) ||
           BaseUser::Instance().ProgressData.IsMapWon(ChosenBattle::selectedMapId);
}

void CutsceneMapController::OnEnable() {
    if (!HasCutscenes()) return;
    // A known scene is skipped as soon as it is made, so only a new one is worth loading ahead.
    if (cutsceneStart && !IsKnown(*cutsceneStart)) {
        SharedPages::Preload(*cutsceneStart);
        Puppet::Prepare(*cutsceneStart);
    }
    Start(WaitForBattle());
    EventDispatcher& events = EventDispatcher::Instance();
    events.RegisterListener(
        IsLastMap() ? EventID::SpawnCutsceneChangePhase40 : EventID::SpawnCutsceneChangePhase20,
        {this, &CutsceneMapController::SpawnChangePhase});
    if (IsLastMap())
        events.RegisterListener(EventID::SpawnCutsceneEndMap40, {this, &CutsceneMapController::SpawnEnd});
}

bool IsBattleInView() {
    return BaseGameController::Instance()->isReady && !LoadingBar::Instance().IsCovering();
}

Routine CutsceneMapController::WaitForBattle() {
    // The delay counts from the moment the battle can be seen, not from the end of loading.
    co_await UntilStep([] { return IsBattleInView(); });
    TimerService::Instance().Invoke(this, &CutsceneMapController::SpawnStart, timeDelayStartCutscene);
}

void CutsceneMapController::OnDisable() {
    EventDispatcher& events = EventDispatcher::Instance();
    // The event must be chosen as in OnEnable, or the listener would stay registered.
    events.RemoveListener(
        IsLastMap() ? EventID::SpawnCutsceneChangePhase40 : EventID::SpawnCutsceneChangePhase20,
        {this, &CutsceneMapController::SpawnChangePhase});
    events.RemoveListener(EventID::SpawnCutsceneEndMap40, {this, &CutsceneMapController::SpawnEnd});
}

void CutsceneMapController::SpawnOnce(const Ref<SceneObject>& cutscene) {
    if (!cutscene) return;
    // Asked before the key is written below, or even the first showing would count as known.
    const bool isKnown = IsKnown(*cutscene);
    auto& scene = *cutscene->Instantiate(Object()).Get<Cutscene::CutsceneController>();
    // A known scene is still made, because its skip may do what the battle needs, such as bringing
    // in a boss.
    if (isKnown) return scene.SkipCutscene();
    Preferences::Instance().SetInt(SeenKey(*cutscene), 1);
}

// Unlike the other two, this scene is played in full each time, and no key is kept for it.
void CutsceneMapController::SpawnEnd(Referable*, const Data&) {
    if (cutsceneEndMap) cutsceneEndMap->Instantiate(Object());
}
