#include "battle/map/cutscenes.h"

#include "battle/enemies/bosses/map_boss.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/game_controller.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/map/scenery.h"
#include "battle/ui/ui_manager.h"
#include "engine/animation/animation_clock.h"
#include "engine/draw/effects.h"
#include "framework/events/event_dispatcher.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

namespace Cutscene {

static CutSceneController* Playing() {
    const MapController* map = MapController::Instance();
    auto* scene = map ? map->Object().GetInChildren<CutSceneController>() : nullptr;
    return scene && scene->IsInputBlocked() ? scene : nullptr;
}

bool IsPlaying() { return Playing(); }

bool Skip() {
    CutSceneController* scene = Playing();
    if (scene) scene->SkipCutScene();
    return scene;
}

REGISTER_COMPONENT(CutSceneSound);
REGISTER_COMPONENT(CutSceneStartMap2Controller);
REGISTER_COMPONENT(CutSceneStartMap20Controller);
REGISTER_COMPONENT(CutSceneEndWaveMap20Controller);
REGISTER_COMPONENT(CutSceneStartMap40);
REGISTER_COMPONENT(CutSceneLastWaveMap40);
REGISTER_COMPONENT(CutSceneEndMap40);

void CutSceneController::Describe(Type<CutSceneController>& t) {
    t.Base<Component>();
    t.Field("overviewCamera", &CutSceneController::overviewCamera);
    t.Field("aim", &CutSceneController::aim);
    t.Action("StartCutScene", &CutSceneController::StartCutScene);
    t.Action("DisableCameraInGame", &CutSceneController::DisableCameraInGame);
    t.Action("EnableCameraInGame", &CutSceneController::EnableCameraInGame);
    t.Action("HideAllHero", &CutSceneController::HideAllHero);
    t.Action("SkipCutScene", &CutSceneController::SkipCutScene);
}

void CutSceneController::StartCutScene() {
    BeginWithBattleCamera();
    DisableCameraInGame();
    BlockInput(true);
}

void CutSceneController::BeginWithBattleCamera() {
    CameraController& battle = *CameraController::Instance();
    overviewCamera->height = playersHeight = battle.myCamera->height;
    overviewCamera->depth = battle.myCamera->depth;
    overviewCamera->Object().SetWorldPosition(battle.Position());
    battle.SetToDefaultPosition();  // afterwards the player has every road and the goal before him
}

void CutSceneController::SwitchCameras(bool isOverview) {
    CameraController::Instance()->Object().SetActive(!isOverview);
    overviewCamera->Object().SetActive(isOverview);
}

void CutSceneController::Frame() {
    constexpr float kGlide = 4.35f;  // parts of what is left, a second
    SceneObject& eye = overviewCamera->Object();
    if (!eye.IsActive()) return;
    const CameraController& battle = *CameraController::Instance();
    const float seconds = heldSpeed ? Scene().FrameTime() : TimeManager::GetDeltaTime();
    const float part = 1 - std::exp(-kGlide * seconds);
    const float wanted = std::min(playersHeight, 2 * battle.OrthographicSize() * aim->Scale().y);
    overviewCamera->height += (wanted - overviewCamera->height) * part;
    const Vec2 next = eye.WorldPosition() + (aim->WorldPosition() - eye.WorldPosition()) * part;
    const CameraController::Limits limits = battle.GetBound(overviewCamera->height / 2);
    eye.SetWorldPosition({std::max(limits.left, std::min(next.x, limits.right)),
                          std::max(limits.bottom, std::min(next.y, limits.top))});
}

void CutSceneController::BlockInput(bool isBlocked) {
    isInputBlocked = isBlocked;
    Object().FindByName("touch")->SetActive(isBlocked);
    UIManager& ui = *UIManager::Instance();
    if (isBlocked) ui.CloseCurrentUI(true);
    CameraController::Instance()->CatchTouches(!isBlocked);
    // The gates' buttons would stand where the battle's camera sees their gates.
    ui.screenGroup->alpha = isBlocked ? 0 : 1;
    isBlocked ? HoldBattle() : ReleaseBattle();
}

static void MoveInRealTime(SceneObject& tree, bool isRealTime) {
    auto set = [=](Component& part) {
        if (auto* moving = dynamic_cast<Animated*>(&part)) moving->isRealTime = isRealTime;
    };
    tree.ForEach<Component>(set, true);
}

static SpawnBossInMap* BossSeat() {
    return MapController::Instance()->Object().GetInChildren<SpawnBossInMap>();
}

static void MoveSeatedBoss(bool isRealTime) {
    if (const SpawnBossInMap* seat = BossSeat()) MoveInRealTime(seat->Object(), isRealTime);
}

void CutSceneController::HoldBattle() {
    if (heldSpeed || GamePlay::BattleState::Instance().CurrentWave() == 0 ||
        BaseGameController::IsBattleOver())
        return;
    heldSpeed = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
    MoveInRealTime(Object(), true);
    Object().ForEach<Particles>([](Particles& bits) { bits.isRealTime = true; }, true);
    MoveSeatedBoss(true);
}

void CutSceneController::ReleaseBattle() {
    if (!heldSpeed) return;
    TimeManager::SetTimeScale(*heldSpeed);
    heldSpeed.reset();
    MoveSeatedBoss(false);
}

// Only from sight: switched off they would lose the auras and charms that they begin a battle with.
void CutSceneController::HideAllHero() {
    for (BaseHero* hero : HeroSpawner::Instance()->LivingHeroes()) {
        hiddenHeroes.emplace_back(hero);
        SetDrawnAlpha(hero->Object(), 0);
    }
}

void CutSceneController::ShowHeroes() {
    for (const Ref<BaseHero>& hero : hiddenHeroes) SetDrawnAlpha(hero->Object(), 1);
    hiddenHeroes.clear();
}

void CutSceneController::GiveBack() {
    EnableCameraInGame();
    ShowHeroes();
    BlockInput(false);
    Object().Destroy();
}

void CutSceneSound::Describe(Type<CutSceneSound>& t) {
    t.Base<Component>();
    t.Field("sound", &CutSceneSound::sound);
    t.Field("tune", &CutSceneSound::tune);
}

void CutSceneSound::OnEnable() {
    SoundManager::Instance().PlaySound(sound);
    if (tune) SoundManager::Instance().PlayMusicMap(tune);
}

// ---- map 2 ----

void CutSceneStartMap2Controller::Describe(Type<CutSceneStartMap2Controller>& t) {
    t.Base<CutSceneController>();
    t.Field("skipButton", &CutSceneStartMap2Controller::skipButton);
    t.Action("EndScene", &CutSceneStartMap2Controller::EndScene);
    t.Action("RemoveScene", &CutSceneStartMap2Controller::RemoveScene);
}

void CutSceneStartMap2Controller::OnWake() {
    constexpr int kLesson = 11;
    if (TutorialData& lessons = BaseUser::Instance().TutorialData;
        !lessons.CheckCompleteGroupTutorial(kLesson)) {
        lessons.CompleteGroup(kLesson);
        lessons.QueueSave();
    }
    skipButton->SetActive(true);
    StartCutScene();
    HideAllHero();
}

void CutSceneStartMap2Controller::EndScene() {
    EnableCameraInGame();
    ShowHeroes();
    showBuildPoints();
    BlockInput(false);
    skipButton->SetActive(false);
}

void CutSceneStartMap2Controller::SkipCutScene() {
    EndScene();
    RemoveScene();
}

// ---- map 20 ----

void CutSceneStartMap20Controller::Describe(Type<CutSceneStartMap20Controller>& t) {
    t.Base<CutSceneController>();
    t.Action("EndScene", &CutSceneStartMap20Controller::EndScene);
}

void CutSceneStartMap20Controller::OnWake() {
    BeginWithBattleCamera();
    BlockInput(true);
}

void CutSceneStartMap20Controller::SkipCutScene() {
    EndScene();
    if (SpawnBossInMap* seat = BossSeat()) seat->SpawnEnemy();
}

void CutSceneEndWaveMap20Controller::Describe(Type<CutSceneEndWaveMap20Controller>& t) {
    t.Base<CutSceneController>();
    t.Action("EndCutScene", &CutSceneEndWaveMap20Controller::EndCutScene);
}

// The keeper sets out as soon as he has been introduced, or not let speak.
void CutSceneEndWaveMap20Controller::EndCutScene() {
    PostEvent(this, EventID::SkipChangePhase20);
    GiveBack();
}

// ---- map 40 ----

void CutSceneStartMap40::Describe(Type<CutSceneStartMap40>& t) {
    t.Base<CutSceneController>();
    t.Action("EndCutScene", &CutSceneStartMap40::EndCutScene);
}

void CutSceneLastWaveMap40::Describe(Type<CutSceneLastWaveMap40>& t) {
    t.Base<CutSceneController>();
    t.Field("_idBoss39", &CutSceneLastWaveMap40::_idBoss39);
    t.Action("EndCutScene", &CutSceneLastWaveMap40::EndCutScene);
}

void CutSceneLastWaveMap40::SkipCutScene() {
    PostEvent(this, EventID::SkipChangePhase40);
    EndCutScene();
}

void CutSceneLastWaveMap40::EndCutScene() {
    SpawnBoss();
    GiveBack();
}

void CutSceneLastWaveMap40::SpawnBoss() {
    constexpr int kPath = 2, kLane = 0;
    MapController& map = *MapController::Instance();
    const SceneObject* door = map.Object().FindByName("PosStartBoss39LastWave");
    const Vec2 start = door ? door->WorldPosition() : Vec2{-4.76f, 10.72f};
    MapBoss::Enter(_idBoss39, map.LaneFrom(kPath, kLane, start));
    GameController::Instance()->waveController->isBannerHeld = false;
}

void CutSceneEndMap40::Describe(Type<CutSceneEndMap40>& t) {
    t.Base<CutSceneController>();
    t.Action("EndCutScene", &CutSceneEndMap40::EndCutScene);
}

void CutSceneEndMap40::StartCutScene() {
    TimeManager::SetTimeScale(1);
    CutSceneController::StartCutScene();
}

void CutSceneEndMap40::EndCutScene() {
    BaseGameController::Instance()->isVictoryHeld = false;
    GiveBack();
}

}  // namespace Cutscene
