/*
 * Runs what maps do on their own: a popup that shows new towers, and a one-time animation at the
 * first wave through a certain gate. NewTowerEvent sends its text key and sprites along with the
 * popup, and NewTowerScene fills its images from them. MapEvent7 listens for waves from Init on,
 * until its gate is used or it is destroyed.
 */
#include "battle/map/map_events.h"

#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/map/camera_controller.h"
#include "data/names/scene_names.h"
#include "engine/animation/sprite_animator.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(NewTowerEvent);
REGISTER_COMPONENT(NewTowerScene);
REGISTER_COMPONENT(MapEvent7);

// ---- new towers ----

void NewTowerEvent::Describe(Type<NewTowerEvent>& t) {
    t.Base<MapEvent>();
    t.Field("map", &NewTowerEvent::map);
    t.Field("key", &NewTowerEvent::key);
    t.Field("towers", &NewTowerEvent::towers);
}

void NewTowerEvent::Init() {
    using enum GameMode;
    const GameMode mode = ChosenBattle::selectedMode;
    if (TutorialData::isSwitchedOff || BaseUser::Instance().ProgressData.IsMapWon(map)) return;
    if (mode == TOURNAMENT || mode == HERO_TRIAL || mode == CHALLENGE) return;
    SSSceneManager::Instance().PopUp(SceneNameConstants::NEW_TOWER_SCENE, NewTowerData{key, towers},
                                     {this, &NewTowerEvent::HandleShown},
                                     {this, &NewTowerEvent::HandleClosed});
}

// The camera stays locked while the popup is up; HandleClosed frees it.
void NewTowerEvent::HandleShown(SSController&) { CameraController::Instance()->SetState(CAMERA_STATE::LOCK); }
void NewTowerEvent::HandleClosed(SSController&) {
    CameraController::Instance()->SetState(CAMERA_STATE::FREE);
}

void NewTowerScene::Describe(Type<NewTowerScene>& t) {
    t.Base<SSController>();
    t.Field("towerImage", &NewTowerScene::towerImage);
    t.Field("description", &NewTowerScene::description);
    t.Action("Close", &NewTowerScene::OnClickClose);
}

void NewTowerScene::OnSet(const Data& data) {
    myData = data.GetOr(NewTowerData());
    // Switching the parent hides the whole frame: with three images and two towers the third goes.
    // Towers beyond the images are not shown.
    for (size_t i = 0; i < towerImage.size(); ++i) {
        const bool isUsed = i < myData.towers.size();
        towerImage[i]->Object().Parent()->SetActive(isUsed);
        if (isUsed) towerImage[i]->sprite = myData.towers[i];
    }
    description->SetText(myData.key);
}

void NewTowerScene::OnShow() { SoundManager::Instance().PlayUISound(UI_SOUND::POPUP_OPEN); }
void NewTowerScene::OnHide() { SSSceneManager::Instance().HideCamera(); }

// ---- the third gate ----

void MapEvent7::Describe(Type<MapEvent7>& t) {
    t.Base<MapEvent>();
    t.Field("myAnim", &MapEvent7::myAnim);
}

void MapEvent7::Init() { EventManager::NewWaveStarted += {this, &MapEvent7::EventManager_NewWaveStarted}; }
void MapEvent7::StopListening() {
    EventManager::NewWaveStarted -= {this, &MapEvent7::EventManager_NewWaveStarted};
}

void MapEvent7::EventManager_NewWaveStarted(int) {
    // Gates count from 0.
    constexpr int kGate = 2;
    if (std::ranges::count(GamePlay::BattleState::Instance().usedGate, kGate) == 0) return;
    // Done before the check of myAnim, so that the event is spent even without an animation.
    StopListening();
    if (!myAnim) return;
    myAnim->Object().SetActive(true);
    TimerService::Instance().Invoke(this, &MapEvent7::StopAnim, 8);
}

// Scheduled only once myAnim is known to be set. Destroying this component leads to OnDestroy,
// which removes the handler again, so removal must bear a handler that is already gone.
void MapEvent7::StopAnim() {
    myAnim->Object().Destroy();
    Destroy();
}
