/*
 * Runs the scripted side of the prologue and of maps 1 and 2: it builds the towers the player is
 * given, starts lesson steps at their moment and sets up targets for the hand. MapScript keeps
 * what they share, which is the list of plots, the overlay and the tie to TutorialManager. The
 * order matters in each Init: plots are gathered first, towers built on them next, and only then
 * does a lesson begin. There are two ways out, and both must undo things: HandleGivenUp returns
 * the battle's controls to the player, while OnDisable drops subscriptions and cancels the lesson.
 */
#include "tutorial/map_scripts.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/flow/game_play_scene.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/cutscene_maps.h"
#include "battle/map/scenery.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "data/names/scene_names.h"
#include "data/names/tags_layers.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_ui.h"

using namespace AnyTutorialConstants;

REGISTER_COMPONENT(TowerPointOverlay);
REGISTER_COMPONENT(SignalCutscene);
REGISTER_COMPONENT(PrologueScript);
REGISTER_COMPONENT(Map1Script);
REGISTER_COMPONENT(Map2Script);

static bool IsNormalDifficulty() { return ChosenBattle::selectedDifficulty == DifficultyType::NORMAL; }

// The same call puts a target up or takes it away; null tells the caller that there is none to
// point at.
static SceneObject* ShowTarget(FieldTarget& button, SceneObject& over, bool isShow) {
    if (isShow) return button.ShowOver(over);
    button.Object().SetActive(false);
    return nullptr;
}

// ---- a plot under the hand ----

void TowerPointOverlay::Describe(Type<TowerPointOverlay>& t) {
    t.Base<Component>();
    t.Field("towerPointBtn", &TowerPointOverlay::towerPointBtn);
    t.Action("OnTowerPointClick", &TowerPointOverlay::OnTowerPointClick);
}

// The overlay is instantiated under its plot, which is why the controller is found among the
// parents.
void TowerPointOverlay::OnWake() { towerPointController = Object().GetInParents<TowerPointController>(); }

void TowerPointOverlay::OnTowerPointClick() {
    towerPointController->OnPressed();
    // Only switched off: MapScript still holds the overlay and destroys it with the next one or
    // when the lesson is given up.
    Object().SetActive(false);
}

// ---- a scene ----

void SignalCutscene::Describe(Type<SignalCutscene>& t) {
    t.Base<CutsceneController>();
    t.Action("NotifyMoment", &SignalCutscene::NotifyMoment);
    t.Action("NotifyEnd", &SignalCutscene::NotifyEnd);
}

void SignalCutscene::Play() {
    CameraController& camera = *CameraController::Instance();
    // Taken before the scene starts and restored after, so a move made by StartCutscene does not
    // stay.
    const Vec2 place = camera.Position();
    Object().SetActive(true);
    StartCutscene();
    camera.SetPosition(place);
}

void SignalCutscene::NotifyEnd() {
    EnableCameraInGame();
    BlockInput(false);
    Object().SetActive(false);
    // Comes last: the callback may start the next step, and what that step blocks must not be
    // undone by the lines above.
    callbackComplete();
}

// ---- all three maps ----

void MapScript::Init() {
    // The plots keep the order in which FindTagged gives them. Build addresses them by that index,
    // so another order in the map would put the given towers on other plots.
    for (SceneObject* point : World::Instance().FindTagged(TagConstants::TOWER_POINT))
        anyTowerPoints.emplace_back(point->Get<TowerPointController>());
}

// Uses the ordinary orders for building and upgrading. A `branch` below 0 means plain upgrades
// only; otherwise one more upgrade takes the branch and both skills are raised. Build(point,
// Golem, 2, 1) gives one build, two plain upgrades, branch 1 and six skill orders.
void MapScript::Build(size_t index, TowerType type, int upgrades, int branch) {
    constexpr int kEnough = 100000;
    GamePlay::BattleState& battle = GamePlay::BattleState::Instance();
    TowerManager& orders = *TowerManager::Instance();
    // An index beyond the last plot throws here, before the gold or the flag has been touched.
    TowerPointController& point = *anyTowerPoints.at(index);
    // Enough gold that no order fails for its price. The last line sets StartGold again, so this
    // belongs before the battle: gold earned or spent until then would be lost.
    battle.SetGold(kEnough);
    // The flag is static and seen by every order, so it has to be off again before the player
    // gives one.
    TowerManager::isMapBuilding = true;
    orders.Build(point, static_cast<int>(type));
    for (int i = 0; i < upgrades; ++i) orders.Upgrade(point, 0);
    if (branch >= 0) {
        orders.Upgrade(point, branch);
        for (int skill : {0, 1})
            for (int level = 0; level < 3; ++level) orders.UpgradeSkill(point, skill);
    }
    TowerManager::isMapBuilding = false;
    point.isGiven = true;
    battle.SetGold(battle.StartGold);
}

SceneObject* MapScript::SpawnTowerPointOverlayTutorial(TowerPointController& towerPoint) {
    // Only one overlay lives at a time, whichever plot it was for.
    if (overlay) overlay->Destroy();
    overlay = &FindTemplate("Tutorial/TowerPointOverlay")->Instantiate(towerPoint.Object());
    return overlay->Get<TowerPointOverlay>()->towerPointBtn->ShowOver(towerPoint.Object());
}

void MapScript::BeginLesson() {
    hasLesson = true;
    // Cancelled before subscribing, so that if this ends an older lesson, the new map does not
    // take it for its own being given up.
    TutorialManager::Instance().Cancel();
    TutorialManager::Instance().givenUp += {this, &MapScript::HandleGivenUp};
}

void MapScript::HandleGivenUp() {
    if (overlay) overlay->Destroy();
    CameraController::Instance()->SetLessonOpen(false);
    CameraController::Instance()->LockScreen(false);
    // Back to the speed of the battle, which need not be 1.
    TimeManager::SetTimeScale(GamePlayScene::Instance()->currentSpeed);
}

void MapScript::OnDisable() {
    EventManager::NewWaveStarted -= {this, &MapScript::TriggerWaveStart};
    // A map without a lesson leaves the manager alone, and the exchange makes a second OnDisable
    // do nothing here. IsNull is asked before Instance because the manager may already be gone.
    if (!std::exchange(hasLesson, false) || TutorialManager::IsNull()) return;
    // Unsubscribed before the cancel, so leaving the map is not handled as giving up.
    TutorialManager::Instance().givenUp -= {this, &MapScript::HandleGivenUp};
    TutorialManager::Instance().Cancel();
}

void MapScript::ListenToWaves() { EventManager::NewWaveStarted += {this, &MapScript::TriggerWaveStart}; }

void MapScript::TriggerWaveStart(int wave) {
    // Other waves pass unheeded. The battle can end during the delay, so a handler has to check
    // for that itself.
    if (wave == 1) TimerService::Instance().Invoke(this, &MapScript::HandleSecondWave, 10);
}

static bool IsTowerPresented() {
    return SSSceneManager::Instance().IsSceneInAnyStack(SceneNameConstants::NEW_TOWER_SCENE);
}
bool MapScript::IsFieldInView() { return !LoadingBar::Instance().IsShowLoading() && !IsTowerPresented(); }

// ---- the prologue ----

void PrologueScript::Describe(Type<PrologueScript>& t) {
    t.Base<MapScript>();
    t.Field("cutsceneStartGame", &PrologueScript::cutsceneStartGame);
    t.Field("cutsceneSoldier", &PrologueScript::cutsceneSoldier);
    t.Field("cutsceneEndGame", &PrologueScript::cutsceneEndGame);
    t.Field("pointUseSkillLydia", &PrologueScript::pointUseSkillLydia);
    t.Field("btnTargetSkillLydia", &PrologueScript::btnTargetSkillLydia);
    t.Field("goSupport", &PrologueScript::goSupport);
}

void PrologueScript::OnWake() {
    Instance = this;
    // Set on waking, so the callbacks are in place before a scene is played.
    cutsceneStartGame->OnMomentCall({this, &PrologueScript::ShowAllHero});
    cutsceneStartGame->OnEndCall({this, &PrologueScript::CompleteCutsceneStart});
    cutsceneSoldier->OnMomentCall({this, &PrologueScript::ShowSoldier});
    cutsceneSoldier->OnEndCall({this, &PrologueScript::CompleteCutsceneSoldier});
    cutsceneEndGame->OnEndCall({this, &PrologueScript::CompleteCutsceneEnd});
}

void PrologueScript::Init() {
    // On other battles no plots are gathered and nothing is built.
    if (!ChosenBattle::IsPrologue()) return;
    MapScript::Init();
    // For who has skipped all it is a battle like any other.
    if (TutorialManager::IsSkipped()) return AutoBuild();

    // Only the output: the player's setting has to be the same if the game is stopped now.
    SoundManager::Instance().SetCanPlaySound(false);
    // Tells RestoreSound that this script has taken the sound away. The towers go up after this,
    // so their building is not heard.
    isMuted = true;
    AutoBuild();
    BeginLesson();
    ListenToWaves();
    EventManager::TutorialBattleFinished += {this, &PrologueScript::FinishGame};
    Start(StartTutorial());
}

void PrologueScript::OnDisable() {
    MapScript::OnDisable();
    EventManager::TutorialBattleFinished -= {this, &PrologueScript::FinishGame};
    RestoreSound();
    // The layer is looked up and checked, since it may be gone before this script is.
    if (TutorialUi* layer = TutorialUi::Find()) layer->HideSkipButton();
}

// Seven towers, each with two plain upgrades, a branch and both skills raised; only the golems
// take branch 1.
void PrologueScript::AutoBuild() {
    for (size_t point : {IndexTowerGolem1, IndexTowerGolem2}) Build(point, TowerType::Golem, 2, 1);
    for (size_t point : {IndexTowerMagic1, IndexTowerMagic2}) Build(point, TowerType::Mage, 2, 0);
    for (size_t point : {IndexTowerArcher1, IndexTowerArcher2}) Build(point, TowerType::Archer, 2, 0);
    Build(IndexTowerBarrack1, TowerType::Barrack, 2, 0);
}

Routine PrologueScript::StartTutorial() {
    // Blocked before the first wait, so the player cannot act while the field is being made ready.
    TutorialUi::Instance().BlockTouches();
    CameraController& camera = *CameraController::Instance();
    camera.SetPosition({camera.Position().x, 0});
    HideHeroes();
    HideUiGamePlay();
    co_await Seconds(2);
    // Both waits have to pass: if loading ends after one second the step starts at two, if it ends
    // after three, at three.
    co_await Until(IsFieldInView);
    RestoreSound();
    TutorialManager::Instance().ExecuteStepTutorial(SHOW_ANIM_0);
}

void PrologueScript::RestoreSound() {
    // Called by the opening and again by OnDisable; the flag lets only the first of them act. The
    // value comes from the player's setting, so sound that was off stays off.
    if (std::exchange(isMuted, false))
        SoundManager::Instance().SetCanPlaySound(BaseUser::Instance().SettingData.IsSoundOn());
}

void PrologueScript::HideHeroes() {
    // Filled anew at each call. At the closing scene a hero who has fallen is no longer in the
    // list, and ShowHeroes leaves him out.
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    listHeroes.assign(heroes.begin(), heroes.end());
    for (BaseHero* hero : heroes) hero->Object().SetActive(false);
}

void PrologueScript::HideUiGamePlay() {
    UIManager& hud = *UIManager::Instance();
    hud.ShowBtnPause(false);
    hud.ShowBtnPowerUp(false);
    hud.ShowBtnAuto(false);
    hud.HideSkillButtons();
    // The buttons return in parts: ShowAllHero brings back two heroes, ShowLydia the third.
    hud.HideHeroButtons();
    StartButtonManager::Instance()->Object().SetActive(false);
}

void PrologueScript::ShowHeroes() {
    for (const Ref<BaseHero>& hero : listHeroes) hero->Object().SetActive(true);
}

// They stand on the layout's spots, to which the scene has led their doubles.
void PrologueScript::ShowAllHero() {
    ShowHeroes();
    for (const Ref<BaseHero>& hero : listHeroes) hero->SetFacingRight(true);
    for (HeroType hero : {HeroType::Daena, HeroType::Lucius})
        UIManager::Instance()->ShowBtnHero(static_cast<int>(hero));
    Start(KeepLydiaInFront());
}

void PrologueScript::CompleteCutsceneStart() { Start(ZoomOutCamera()); }

// It rests on the heroes for a second, as the scene has left it, then opens out while the first of them
// speaks.
Routine PrologueScript::ZoomOutCamera() {
    constexpr float kNear = 4.5f;
    const auto zoom = [](float part) {
        CameraController& camera = *CameraController::Instance();
        // Part 0 gives kNear and part 1 gives maxOrtho: with a maxOrtho of 7.5, half way is 6. The
        // height is set first, so the clamp works on the new view.
        camera.myCamera->height = 2 * camera.HeightForScreen(kNear + part * (camera.maxOrtho - kNear));
        camera.SetPosition(camera.ClampCameraPosition({}));
    };
    zoom(0);
    co_await Seconds(1);
    TutorialManager::Instance().CompleteCurrentTutorial();
    for (float time = 0; time < 1; time += static_cast<float>(World::kStep)) {
        zoom(time);
        co_await NextStep();
    }
    // The loop stops short of 1, so this call lands exactly on the widest view: with steps of 0.25
    // it would have ended at 0.75.
    zoom(1);
}

void PrologueScript::CompleteCutsceneSoldier() { TutorialManager::Instance().CompleteCurrentTutorial(); }

// Until the player leads her she keeps beside whoever is furthest up the road: there the guests are held up.
Routine PrologueScript::KeepLydiaInFront() {
    constexpr float kBeside = 1, kNear = 1.5f;
    BaseHeroMovementModule& way = *Lydia().movementModule;
    // `place` is the last rally point known to this routine. Any other value in RallyPoint means
    // that someone else has given her an order, and the loop ends for good.
    for (Vec2 place = way.RallyPoint; !isLydiaShown && !isGivenUp && way.RallyPoint == place;) {
        const auto foremost = std::ranges::max_element(listHeroes, {}, [](const Ref<BaseHero>& hero) {
            // A fallen hero gets a value so low that a living one wins: with the dead at 5 and a
            // living one at 2, the one at 2 is foremost.
            return hero->IsDead() ? -100 : hero->Position().x;
        });
        const Vec2 ahead = (*foremost)->Position() - Lydia().Position();
        // When she is foremost herself the distance is 0 and she stays. The gap between kBeside
        // and kNear keeps her from starting again at every small step of the others.
        if (ahead.Length() > kNear && !way.IsMoving && !Lydia().IsDead()) {
            // `place` changes together with RallyPoint, or her own move would look like the
            // player's order. With the foremost at (5, 0) and Lydia at (1, 0), she goes to (4, 0).
            way.RallyPoint = place = (*foremost)->Position() - ahead.Normalized() * kBeside;
            Lydia().OnCancelCombat();
            Lydia().Move(place, HeroMoveType::AROUND);
        }
        co_await Seconds(0.3f);
    }
}

// Hers is a blast for crowds: it waits until one comes, and the hand points there. With each second one guest
// less will do, for the towers shoot on, and she flies a unit farther. Whoever has shot them all before gets
// it all the same.
Routine PrologueScript::WaitForCrowd() {
    constexpr int kCrowd = 6;
    constexpr float kReach = 6;  // units
    Crowd crowd;
    // The number asked for falls with each full second: 6 at first, 3 after 3.2 seconds, 0 after
    // 6, when the wait ends even on an empty field. While Lydia is dead it goes on, however many
    // have come.
    for (float time = 0; Lydia().IsDead() || crowd.size < kCrowd - static_cast<int>(time); time += 0.1f) {
        co_await Seconds(0.1f);
        crowd = FindCrowd(kReach + time);
    }
    // `place` holds a sum, so dividing gives the middle: guests at x 4, 5 and 6 put the target at
    // 5. With nobody counted the target stays where it was.
    if (crowd.size > 0) pointUseSkillLydia->SetPosition(crowd.place / static_cast<float>(crowd.size));
    // Also ends KeepLydiaInFront, so she is not sent elsewhere during her lesson.
    isLydiaShown = true;
    ShowLydia();
}

// Whom her blast will meet by the time she has flown there.
PrologueScript::Crowd PrologueScript::FindCrowd(float reach) const {
    constexpr Vec2 kLane{4.4f, 1.1f};
    constexpr float kRange = 4, kCast = 0.65f;  // units, seconds
    constexpr float kEdge = 9;                  // of what every screen shows
    const Vec2 from = Lydia().Position();
    const auto& guests = EnemySpawner::Instance()->enemiesOnField;
    Crowd most;
    for (const Ref<BaseEnemy>& aim : guests) {
        // She flies only until the aim is kRange away. An aim at 6 means a flight of 2, which at a
        // speed of 4 takes 0.5 seconds and with the cast 1.15; an aim at 3 needs the cast alone.
        const float distance = Distance(aim->Position(), from), flight = std::max(distance - kRange, 0.0f);
        if (distance > reach) continue;
        const float time = flight / Lydia().moveSpeed + kCast;
        const Vec2 course = (aim->GetFuturePosition(time) - from).Normalized();
        Crowd crowd;
        for (const Ref<BaseEnemy>& guest : guests) {
            const Vec2 place = guest->GetFuturePosition(time), way = place - from - course * flight;
            // Measured from where the flight ends, then split into a part along the course and a
            // part across it. Facing right, a guest 3 ahead and 0.5 aside is counted; one 0.6
            // aside is not, as the lane reaches 0.55 to each side, nor is one behind her.
            const float along = Dot(way, course), beside = Dot(way, {course.y, -course.x});
            if (guest->IsDead() || std::abs(place.x) > kEdge || along < 0 || along > kLane.x ||
                std::abs(beside) > kLane.y / 2)
                continue;
            ++crowd.size;
            crowd.place += place;
        }
        // Of two equal crowds the first one found is kept.
        if (crowd.size > most.size) most = crowd;
    }
    return most;
}

// Takes it for granted that she is in the list, so it may be called only after HideHeroes has
// filled it with her alive.
BaseHero& PrologueScript::Lydia() const {
    return **std::ranges::find(listHeroes, static_cast<int>(HeroType::Lydia),
                               [](const Ref<BaseHero>& hero) { return hero->id; });
}

void PrologueScript::ShowLydia() {
    // This follows a wait, during which the lesson may have been given up or the battle decided.
    if (isGivenUp || BaseGameController::IsBattleOver()) return;
    constexpr int kLydia = static_cast<int>(HeroType::Lydia);
    UIManager::Instance()->ShowBtnHero(kLydia);
    UIManager::Instance()->ShowBtnSkill(kLydia);
    TutorialManager::Instance().ExecuteStepTutorial(DIALOG_LYDIA_0);
}

SceneObject* PrologueScript::ShowPointTargetSkill(bool isShow) {
    return ShowTarget(*btnTargetSkillLydia, *pointUseSkillLydia, isShow);
}

void PrologueScript::FinishGame(bool isVictory) {
    // A defeat starts nothing here.
    if (isVictory) Start(EndAfterLesson());
}

// A victory that comes before Lydia has had her turn waits for it.
Routine PrologueScript::EndAfterLesson() {
    co_await Until([this] {
        const TutorialManager& manager = TutorialManager::Instance();
        // Waits until that step is the current one and has finished running. Giving up has to
        // release it too, since the step would then never come.
        return isGivenUp || (manager.IsCurrentTutorial(FOCUS_TARGET_USE_SKILL) && !manager.Running());
    });
    TutorialManager::Instance().ExecuteStepTutorial(SHOW_ANIM_2);
}

void PrologueScript::StartCutsceneEndGame() {
    // The heroes go before the scene is played, so they do not stand beside the figures in it.
    HideHeroes();
    HideUiGamePlay();
    goSupport->SetActive(false);
    cutsceneEndGame->Play();
}

void PrologueScript::CompleteCutsceneEnd() {
    TutorialUi::Instance().HideSkipButton();
    TutorialManager::Instance().CompleteCurrentTutorial();
}

void PrologueScript::HandleGivenUp() {
    MapScript::HandleGivenUp();
    // Releases EndAfterLesson and KeepLydiaInFront, and keeps ShowLydia from opening her dialogue.
    isGivenUp = true;
    ShowPointTargetSkill(false);
    ShowHeroes();
    StartButtonManager::Instance()->Object().SetActive(true);
    // Each hero in the list gets both buttons back, however far the lesson had brought them.
    for (const Ref<BaseHero>& hero : listHeroes) {
        UIManager::Instance()->ShowBtnHero(hero->id);
        UIManager::Instance()->ShowBtnSkill(hero->id);
    }
}

// ---- map 1 ----

// A contest on these maps teaches nothing.
static bool HasLessons() {
    // Shared by both maps: once GOD_POWER_GROUP is complete, neither teaches again.
    return BattleMode::Current().hasMapEvents && !TutorialManager::IsSkipped() &&
           !TutorialManager::CheckCompleteGroupTutorial(GOD_POWER_GROUP);
}

void Map1Script::Init() {
    MapScript::Init();
    // The towers do not depend on the lesson: they stand on normal difficulty even for a player
    // who has finished or skipped it.
    if (IsNormalDifficulty())
        for (size_t point : {0u, 1u}) Build(point, TowerType::Barrack, 1);
    if (!HasLessons() || TutorialManager::CheckCompleteGroupTutorial(GROUP_12)) return;
    if (!BaseUser::Instance().ProgressData.IsMapWon(1) && ChosenBattle::selectedMode == GameMode::CAMPAIGN &&
        IsNormalDifficulty())
        Start(StartTutorial());
    // Stands outside the condition above, so the button is hidden here even when the lesson does
    // not start.
    UIManager::Instance()->ShowBtnPowerUp(false);
}

Routine Map1Script::StartTutorial() {
    BeginLesson();
    // The plot has to be empty still, and in view.
    TutorialUi::Instance().BlockTouches();
    co_await Seconds(2.4f);
    co_await Until(IsFieldInView);
    TutorialManager::Instance().ExecuteStepTutorial(FOCUS_BUILD_ARCHER_TOWER);
}

// ---- map 2 ----

void Map2Script::Describe(Type<Map2Script>& t) {
    t.Base<MapScript>();
    t.Field("btnTargetPowerUp", &Map2Script::btnTargetPowerUp);
    t.Field("btnPowerUp", &Map2Script::btnPowerUp);
    t.Field("cutsceneStart", &Map2Script::cutsceneStart);
}

void Map2Script::Init() {
    MapScript::Init();
    // The map must hold an object tagged "power_up": at(0) throws without one, whether there are
    // lessons or not.
    pointUsePowerUp = World::Instance().FindTagged("power_up").at(0);
    if (IsNormalDifficulty())
        for (size_t point : {0u, 1u}) Build(point, TowerType::Barrack, 2);
    if (!HasLessons()) return;
    BeginLesson();
    ListenToWaves();
    UIManager::Instance()->ShowBtnPowerUp(false);
    // Only the opening hangs on this group. The listener is already set, so the dialogue of
    // HandleSecondWave still comes when the opening has been seen before.
    if (!TutorialManager::CheckCompleteGroupTutorial(STAGE_2_SCENE_GROUP)) Start(BeginWhenInView());
}

Routine Map2Script::BeginWhenInView() {
    TutorialUi::Instance().BlockTouches();
    co_await Seconds(0.5f);
    co_await Until([] { return IsBattleInView() && !IsTowerPresented(); });
    // The block was meant for the wait alone and is lifted before the scene is created.
    TutorialUi::Instance().LetTouchesPass();
    SpawnCutsceneStart();
}

void Map2Script::SpawnCutsceneStart() {
    // Hidden before the scene exists; bringing the plots back is left to the callback it receives.
    HideAllTowerPoint();
    cutsceneStart->Instantiate(Object()).Get<Cutscene::CutsceneStartMap2Controller>()->SetMapTutorialControl(
        {this, &Map2Script::ShowAllTowerPoint});
}

// Only from sight: a tower that is switched off sends its troops home.
void Map2Script::FadeField(bool isSeen) {
    // A plot with a tower fades the tower, an empty one fades itself. The soldiers hang on their
    // spawner and need a call of their own.
    for (const Ref<TowerPointController>& point : anyTowerPoints)
        FadeDrawn(point->myTower ? point->myTower->Object() : point->Object(), isSeen);
    FadeDrawn(SoldierSpawner::Instance()->Object(), isSeen);
}

void Map2Script::HandleSecondWave() {
    // The timer may fire after the battle has been decided, and then no dialogue opens.
    if (!BaseGameController::IsBattleOver()) TutorialManager::Instance().ExecuteStepTutorial(DIALOG_DAENA_4);
}

SceneObject* Map2Script::ShowButtonPower(bool isShow) {
    return ShowTarget(*btnPowerUp, InventoryButton::Instance()->Object(), isShow);
}

SceneObject* Map2Script::ShowPointTargetPower(bool isShow) {
    return ShowTarget(*btnTargetPowerUp, *pointUsePowerUp, isShow);
}

void Map2Script::HandleGivenUp() {
    MapScript::HandleGivenUp();
    // Both targets are put away whether or not their step has come, as switching off needs no
    // earlier showing.
    ShowButtonPower(false);
    ShowPointTargetPower(false);
    // Hidden since Init, and with the lesson gone no step is left to bring it back.
    UIManager::Instance()->ShowBtnPowerUp(true);
}
