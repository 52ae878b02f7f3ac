/*
 * Runs the scenes in the middle of a battle. A controller takes over the battle camera's view,
 * switches to its own camera, blocks the player's input and holds the battle's time; GiveBack
 * undoes this and destroys the scene. Meanwhile Frame lets the overview camera glide after the
 * aim. The steps are registered as named actions for a timeline to call. The subclasses differ in
 * how they begin and in what they leave to the battle when they end or are skipped: an event, a
 * boss or the release of a held victory.
 */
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

// Scenes are made under the map's object, so they are found among its children. One that has given
// the input back no longer counts, even if it still exists.
static CutsceneController* Playing() {
    const MapController* map = MapController::Instance();
    auto* scene = map ? map->Object().GetInChildren<CutsceneController>() : nullptr;
    return scene && scene->IsInputBlocked() ? scene : nullptr;
}

bool IsPlaying() { return Playing(); }

bool Skip() {
    CutsceneController* scene = Playing();
    if (scene) scene->SkipCutscene();
    // The scene may have destroyed itself by now; its pointer is only compared with null. The
    // answer is true even where SkipCutscene does nothing.
    return scene;
}

REGISTER_COMPONENT(CutsceneSound);
REGISTER_COMPONENT(CutsceneStartMap2Controller);
REGISTER_COMPONENT(CutsceneStartMap20Controller);
REGISTER_COMPONENT(CutsceneEndWaveMap20Controller);
REGISTER_COMPONENT(CutsceneStartMap40);
REGISTER_COMPONENT(CutsceneLastWaveMap40);
REGISTER_COMPONENT(CutsceneEndMap40);

void CutsceneController::Describe(Type<CutsceneController>& t) {
    t.Base<Component>();
    t.Field("overviewCamera", &CutsceneController::overviewCamera);
    t.Field("aim", &CutsceneController::aim);
    // StartCutscene and SkipCutscene are virtual, so these entries reach the override of a
    // subclass. EndCutscene is not, so each subclass registers its own.
    t.Action("StartCutscene", &CutsceneController::StartCutscene);
    t.Action("DisableCameraInGame", &CutsceneController::DisableCameraInGame);
    t.Action("EnableCameraInGame", &CutsceneController::EnableCameraInGame);
    t.Action("HideHeroes", &CutsceneController::HideHeroes);
    t.Action("ShowHeroes", &CutsceneController::ShowHeroes);
    t.Action("SkipCutscene", &CutsceneController::SkipCutscene);
}

void CutsceneController::StartCutscene() {
    BeginWithBattleCamera();
    DisableCameraInGame();
    BlockInput(true);
}

void CutsceneController::BeginWithBattleCamera() {
    CameraController& battle = *CameraController::Instance();
    // The view is copied before the battle's camera goes to its default place, so that the scene
    // begins with what the player last saw, without a jump.
    overviewCamera->height = playersHeight = battle.myCamera->height;
    overviewCamera->depth = battle.myCamera->depth;
    overviewCamera->Object().SetWorldPosition(battle.Position());
    battle.SetToDefaultPosition();  // afterwards the player has every road and the goal before him
}

void CutsceneController::SwitchCameras(bool isOverview) {
    CameraController::Instance()->Object().SetActive(!isOverview);
    overviewCamera->Object().SetActive(isOverview);
}

void CutsceneController::Frame() {
    constexpr float kGlide = 4.35f;  // parts of what is left, a second
    SceneObject& eye = overviewCamera->Object();
    if (!eye.IsActive()) return;
    const CameraController& battle = *CameraController::Instance();
    // While the battle is held its time scale is 0, so the glide then takes the frame time of the
    // world.
    const float seconds = heldSpeed ? World::Instance().FrameTime() : TimeManager::GetDeltaTime();
    // The exponential makes the glide independent of the frame rate: a frame of 1/60 s covers
    // about 7% of what is left, and a whole second about 98.7%, in however many steps.
    const float part = 1 - std::exp(-kGlide * seconds);
    // OrthographicSize is half a height, hence the 2. If it is 5.76 and the aim's scale is 0.5,
    // the wanted height is 5.76, or the player's own if that is less.
    const float wanted = std::min(playersHeight, 2 * battle.OrthographicSize() * aim->Scale().y);
    overviewCamera->height += (wanted - overviewCamera->height) * part;
    const Vec2 next = eye.WorldPosition() + (aim->WorldPosition() - eye.WorldPosition()) * part;
    const CameraController::Limits limits = battle.GetBound(overviewCamera->height / 2);
    // Should the limits ever cross, left and bottom win; std::clamp would be undefined there.
    eye.SetWorldPosition({std::max(limits.left, std::min(next.x, limits.right)),
                          std::max(limits.bottom, std::min(next.y, limits.top))});
}

void CutsceneController::BlockInput(bool isBlocked) {
    isInputBlocked = isBlocked;
    // Each scene needs an object named touch in its tree.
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

// The seat belongs to the map and not to the scene, so it has to be switched separately.
static void MoveSeatedBoss(bool isRealTime) {
    if (const SpawnBossInMap* seat = BossSeat()) MoveInRealTime(seat->Object(), isRealTime);
}

void CutsceneController::HoldBattle() {
    // Nothing is held before the first wave or after the battle's end. A second call must not get
    // through either: at speed 2 the first stores 2 and sets 0, and the second would store that 0,
    // so that the battle never ran again.
    if (heldSpeed || GamePlay::BattleState::Instance().CurrentWave() == 0 ||
        BaseGameController::IsBattleOver())
        return;
    heldSpeed = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(0);
    MoveInRealTime(Object(), true);
    Object().ForEach<Particles>([](Particles& bits) { bits.isRealTime = true; }, true);
    MoveSeatedBoss(true);
}

void CutsceneController::ReleaseBattle() {
    if (!heldSpeed) return;
    TimeManager::SetTimeScale(*heldSpeed);
    heldSpeed.reset();
    // The scene's own parts stay in real time; GiveBack destroys them right afterwards.
    MoveSeatedBoss(false);
}

// Only from sight: switched off they would lose the auras and charms that they begin a battle with.
void CutsceneController::HideHeroes() {
    for (BaseHero* hero : HeroSpawner::Instance()->LivingHeroes()) {
        hiddenHeroes.emplace_back(hero);
        FadeDrawn(hero->Object(), false);
    }
}

// Emptying the list makes a second call harmless, as when a scene shows the heroes early and its
// end does so again.
void CutsceneController::ShowHeroes() {
    for (const Ref<BaseHero>& hero : hiddenHeroes) FadeDrawn(hero->Object(), true);
    hiddenHeroes.clear();
}

// Destroying comes last, since BlockInput still looks for an object in the scene's tree.
void CutsceneController::GiveBack() {
    EnableCameraInGame();
    ShowHeroes();
    BlockInput(false);
    Object().Destroy();
}

void CutsceneSound::Describe(Type<CutsceneSound>& t) {
    t.Base<Component>();
    t.Field("sound", &CutsceneSound::sound);
    t.Field("tune", &CutsceneSound::tune);
}

void CutsceneSound::OnEnable() {
    SoundManager::Instance().PlaySound(sound);
    if (tune) SoundManager::Instance().PlayMusic(tune);
}

// ---- map 2 ----

void CutsceneStartMap2Controller::Describe(Type<CutsceneStartMap2Controller>& t) {
    t.Base<CutsceneController>();
    t.Field("skipButton", &CutsceneStartMap2Controller::skipButton);
    t.Action("ShowField", &CutsceneStartMap2Controller::ShowField);
    t.Action("EndCutscene", &CutsceneStartMap2Controller::EndCutscene);
    t.Action("RemoveScene", &CutsceneStartMap2Controller::RemoveScene);
}

void CutsceneStartMap2Controller::OnWake() {
    constexpr int kLesson = 11;
    // The lesson is marked as complete when the scene begins, not when it ends.
    if (TutorialData& lessons = BaseUser::Instance().TutorialData;
        !lessons.CheckCompleteGroupTutorial(kLesson)) {
        lessons.CompleteGroup(kLesson);
        lessons.QueueSave();
    }
    skipButton->SetActive(true);
    StartCutscene();
    HideHeroes();
}

void CutsceneStartMap2Controller::ShowField() {
    ShowHeroes();
    // The action is taken out before it is called, so EndCutscene, which shows the field again,
    // does not run it a second time.
    std::exchange(showBuildPoints, {})();
}

// Does the work of GiveBack but leaves the scene alive, so that its last seconds can play while
// the player already acts. RemoveScene destroys it.
void CutsceneStartMap2Controller::EndCutscene() {
    EnableCameraInGame();
    ShowField();
    BlockInput(false);
    skipButton->SetActive(false);
}

void CutsceneStartMap2Controller::SkipCutscene() {
    EndCutscene();
    RemoveScene();
}

// ---- map 20 ----

void CutsceneStartMap20Controller::Describe(Type<CutsceneStartMap20Controller>& t) {
    t.Base<CutsceneController>();
    t.Action("EndCutscene", &CutsceneStartMap20Controller::EndCutscene);
}

// Unlike StartCutscene, this leaves the battle's camera on; the action DisableCameraInGame can
// switch over later.
void CutsceneStartMap20Controller::OnWake() {
    BeginWithBattleCamera();
    BlockInput(true);
}

void CutsceneStartMap20Controller::SkipCutscene() {
    EndCutscene();
    // Ending the scene brings no boss by itself, so a skip has to ask the seat for it. The seat
    // outlives the scene, which has just been given up.
    if (SpawnBossInMap* seat = BossSeat()) seat->SpawnEnemy();
}

void CutsceneEndWaveMap20Controller::Describe(Type<CutsceneEndWaveMap20Controller>& t) {
    t.Base<CutsceneController>();
    t.Action("EndCutscene", &CutsceneEndWaveMap20Controller::EndCutscene);
}

// The keeper sets out as soon as he has been introduced, or not let speak.
void CutsceneEndWaveMap20Controller::EndCutscene() {
    // Posted first, because the event carries this scene as its sender and GiveBack destroys it.
    PostEvent(this, EventID::SkipChangePhase20);
    GiveBack();
}

// ---- map 40 ----

void CutsceneStartMap40::Describe(Type<CutsceneStartMap40>& t) {
    t.Base<CutsceneController>();
    t.Action("EndCutscene", &CutsceneStartMap40::EndCutscene);
}

void CutsceneLastWaveMap40::Describe(Type<CutsceneLastWaveMap40>& t) {
    t.Base<CutsceneController>();
    t.Field("_idBoss39", &CutsceneLastWaveMap40::_idBoss39);
    t.Action("EndCutscene", &CutsceneLastWaveMap40::EndCutscene);
}

// Only a skip posts the event; the boss comes either way, through EndCutscene.
void CutsceneLastWaveMap40::SkipCutscene() {
    PostEvent(this, EventID::SkipChangePhase40);
    EndCutscene();
}

void CutsceneLastWaveMap40::EndCutscene() {
    // The boss enters before GiveBack lets the battle's time run on.
    SpawnBoss();
    GiveBack();
}

void CutsceneLastWaveMap40::SpawnBoss() {
    constexpr int kPath = 2, kLane = 0;
    MapController& map = *MapController::Instance();
    const SceneObject* door = map.Object().FindByName("PosStartBoss39LastWave");
    // A map without an object of that name gets the fixed starting place.
    const Vec2 start = door ? door->WorldPosition() : Vec2{-4.76f, 10.72f};
    MapBoss::Enter(_idBoss39, map.LaneFrom(kPath, kLane, start));
    GameController::Instance()->waveController->isLastWaveBannerHeld = false;
}

void CutsceneEndMap40::Describe(Type<CutsceneEndMap40>& t) {
    t.Base<CutsceneController>();
    t.Action("EndCutscene", &CutsceneEndMap40::EndCutscene);
}

void CutsceneEndMap40::StartCutscene() {
    // Once the battle is over HoldBattle holds nothing, and the scene runs in the battle's time:
    // at a speed of 2 it would play twice as fast. The old speed is not restored.
    TimeManager::SetTimeScale(1);
    CutsceneController::StartCutscene();
}

// SkipCutscene is not overridden here and does nothing, so the held victory is let go only by this
// action.
void CutsceneEndMap40::EndCutscene() {
    BaseGameController::Instance()->isVictoryHeld = false;
    GiveBack();
}

}  // namespace Cutscene
