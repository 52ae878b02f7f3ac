/*
 * Shows cutscenes on boss maps: one a set delay after the map is enabled, the others when the
 * event dispatcher announces a change of phase or, on the last map, the end. OnEnable and
 * OnDisable pair the subscriptions.
 */
#include "battle/map/boss_maps.h"

#include "battle/flow/battle_mode.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(Map20Controller);
REGISTER_COMPONENT(Map40Controller);

void CutsceneMapController::Describe(Type<CutsceneMapController>& t) {
    t.Base<MapController>();
    t.Field("cutsceneStart", &CutsceneMapController::cutsceneStart);
    t.Field("cutsceneChangePhase", &CutsceneMapController::cutsceneChangePhase);
    t.Field("cutsceneEndMap", &CutsceneMapController::cutsceneEndMap);
    t.Field("timeDelayStartCutscene", &CutsceneMapController::timeDelayStartCutscene);
}

// Here the battle mode decides: without map events OnEnable sets neither timer nor listeners.
bool Map40Controller::HasCutscenes() const { return BattleMode::Current().hasMapEvents; }

void CutsceneMapController::OnEnable() {
    if (!HasCutscenes()) return;
    InvokeProxy::Iinvoke().Invoke(this, &CutsceneMapController::SpawnStart, timeDelayStartCutscene);
    EventDispatcher& events = EventDispatcher::Instance();
    events.RegisterListener(
        IsLastMap() ? EventID::SpawnCutSceneChangePhase40 : EventID::SpawnCutSceneChangePhase20,
        {this, &CutsceneMapController::SpawnChangePhase});
    if (IsLastMap())
        events.RegisterListener(EventID::SpawnCutSceneEndMap40, {this, &CutsceneMapController::SpawnEnd});
}

// Picks the event by the same question as OnEnable, so the two must agree. HasCutscenes is not
// asked again, so a changed answer leaves no listener behind.
void CutsceneMapController::OnDisable() {
    EventDispatcher& events = EventDispatcher::Instance();
    events.RemoveListener(
        IsLastMap() ? EventID::SpawnCutSceneChangePhase40 : EventID::SpawnCutSceneChangePhase20,
        {this, &CutsceneMapController::SpawnChangePhase});
    events.RemoveListener(EventID::SpawnCutSceneEndMap40, {this, &CutsceneMapController::SpawnEnd});
}

// A cutscene field left empty is simply passed over.
void CutsceneMapController::Spawn(const Ref<SceneObject>& cutscene) {
    if (cutscene) cutscene->Instantiate(Object());
}
