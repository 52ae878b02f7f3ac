// The steps inside a battle: the prologue, the tower of map 1 and the god of map 2.
#include "battle/flow/game_play_scene.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/instruction.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/wave_info_manager.h"
#include "data/hero_type.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"
#include "tutorial/finding_objects.h"
#include "tutorial/map_scripts.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_step.h"
#include "tutorial/tutorial_ui.h"

using namespace AnyTutorialConstants;

// These steps run only while their map's script is there: it cancels them when it goes.
static PrologueScript& Prologue() { return *FindingObjects::FindPrologueScript(); }
static Map2Script& SecondStage() { return *FindingObjects::FindMap2Script(); }
static CameraController& BattleCamera() { return *CameraController::Instance(); }

// Whoever opens the field relies on a later step to release it: the end of a wave step, AimAt, or
// the beginning of SHOW_ANIM_2.
static void OpenFieldForLesson() { BattleCamera().SetLessonOpen(true); }
static void ReleaseField() { BattleCamera().SetLessonOpen(false); }
// Goes back to the speed the battle had, not to a fixed 1: with currentSpeed at 2 it runs at 2
// again.
static void ResumeTime() { TimeManager::SetTimeScale(GamePlayScene::Instance()->currentSpeed); }

// What waits for its place on the field gets it, as from a touch there.
static void AimAt(Vec2 point) {
    ResumeTime();
    ReleaseField();
    // The tap comes last, with time running and the field released. It is given in screen
    // coordinates, so the point depends on where the camera stands at this moment.
    BattleCamera().TapForPlayer(BattleCamera().WorldToScreen(point));
}

// A step that points at one button of the tower's ring and completes when a tower button is
// confirmed. The button is passed as a member function and looked up when the step asks for its
// target, so no TowerOption has to exist while the table is built.
static StepRow RingStep(int id, TowerButton* (TowerOption::*button)() const) {
    return {.id = id,
            .target = [button] { return &(TowerOption::Instance()->*button)()->Object(); },
            .listen = [](FocusStep& step) { step.CompleteOn(TowerButton::OnConfirmed); },
            .card = [] { return Instruction::Instance()->myTransform.Get(); }};
}

// The first active button wins if there are several; null if there is none.
static SceneObject* GetButtonEnable() {
    for (const Ref<StartWaveButton>& button : StartButtonManager::Instance()->startWaveButtons)
        if (button->Object().IsSelfActive()) return &button->Object();
    return nullptr;
}

// The manager is switched on in begin, so that GetButtonEnable has buttons to look through. The
// prologue passes -1 because its group is completed later, by SHOW_ANIM_2.
static StepRow WaveStep(int id, int completesGroup) {
    return {.id = id,
            .begin = [] { StartButtonManager::Instance()->Object().SetActive(true); },
            .target = GetButtonEnable,
            .listen = [](FocusStep& step) { step.CompleteOn(StartWaveButton::WhenStartButtonConfirmed); },
            .card = [] { return &UIManager::Instance()->waveInfo->Object(); },
            .completesGroup = completesGroup,
            .end = ReleaseField,
            .then = StepThen::Ends};
}

// The barrack is touched and raised until it can choose its branch.
static void RaiseOrBranch() {
    // Together with RaiseStep this forms a loop. At level 1 the upgrade step follows, whose end
    // returns to FOCUS_BARRACK_BUILT_TOWER and so to this function; at level 2 the step for the
    // branch follows and the loop is left. The barrack must already stand, as myTower is used
    // without a test.
    const bool canBranch = Prologue().FirstTowerPoint().myTower->level >= 2;
    TutorialManager::Instance().ExecuteStepTutorial(canBranch ? FOCUS_UPGRADE_SKILL_BARRACK_TOWER
                                                              : FOCUS_UPGRADE_BARRACK_TOWER);
}

static StepRow RaiseStep() {
    StepRow step = RingStep(FOCUS_UPGRADE_BARRACK_TOWER, &TowerOption::GetTowerUpgradeBtn);
    // Replaces the usual way on to the next row: the tower has to be touched again before its
    // level is looked at. Ends goes with it, since this function starts the following step itself.
    step.end = [] { TutorialManager::Instance().ExecuteStepTutorial(FOCUS_BARRACK_BUILT_TOWER); };
    step.then = StepThen::Ends;
    return step;
}

static SceneObject* LydiasSkill() {
    SkillButton* button = UIManager::Instance()->GetButtonSkill(static_cast<int>(HeroType::Lydia));
    // A button that would not answer is no target.
    return button && button->isAvailable && button->CanCast() ? &button->Object() : nullptr;
}

// FOCUS_SKILL_LYDIA had the skill button pressed, and the tap in AimAt gives that skill its place.
// The same call ends the standstill that began with DIALOG_LYDIA_0.
static void CastLydiasSkill() {
    Prologue().ShowPointTargetSkill(false);
    AimAt(Prologue().CalculatePointUseSkill());
    for (HeroType hero : {HeroType::Daena, HeroType::Lucius})
        UIManager::Instance()->ShowBtnSkill(static_cast<int>(hero));
}

// A reference, so that the power lesson can raise the quantity in place.
static PowerItem& AsurasStock() { return *BaseUser::Instance().ProgressData.GetPower(3); }

// It comes in the middle of whatever the player is doing, and points at places that he may have moved off the
// screen.
static void InterruptBattle() {
    BattleCamera().SetToDefaultPosition();
    OpenFieldForLesson();
    // Time stands still through all the steps that follow, until AimAt at the end of the lesson
    // sets it going.
    TimeManager::SetTimeScale(0);
}

static void BeginPowerLesson() {
    InterruptBattle();
    // Locked only after InterruptBattle has moved the camera back, so the view held is the default
    // one. CallAsura takes the lock off again.
    BattleCamera().LockScreen(true);
}

static void CallAsura() {
    SecondStage().ShowPointTargetPower(false);
    AimAt(SecondStage().CalculatePointUsePowerUp());
    // Unlocked after the tap, so the view cannot move while the target point is turned into a
    // place on the screen.
    BattleCamera().LockScreen(false);
}

// Three runs of steps, one for each map, and the last row of each completes its group: GROUP_0,
// GROUP_12 and GOD_POWER_GROUP. The order of the rows matters, since a row that does not say Ends
// leads on to the one below it. The functions are only stored here; scripts, buttons and camera
// are looked up when a step runs.
std::vector<StepRow> BattleSteps() {
    using enum StepThen;
    return {
        // ---- the prologue ----
        {.id = SHOW_ANIM_0,
         .begin = [] { OpenFieldForLesson(), GameAnalytics::TutorialStart(); },
         .scene = [] { Prologue().StartCutscene1(); },
         .end = [] { TutorialUi::Instance().ShowSkipButton(); }},
        {.id = DIALOG_GALE_0},
        {.id = DIALOG_LUCIUS_0},
        {.id = SHOW_ANIM_1, .begin = OpenFieldForLesson, .scene = [] { Prologue().StartCutscene2(); }},
        {.id = DIALOG_LUCIUS_1},
        {.id = FOCUS_BUILD_FIRST_TOWER, .target = [] { return Prologue().ShowFirstTowerPoint(); }},
        RingStep(FOCUS_BARRACK_TOWER, &TowerOption::GetBarrackTowerOptionBtn),
        {.id = DIALOG_DAENA_0},
        {.id = DIALOG_LUCIUS_2},
        {.id = FOCUS_BARRACK_BUILT_TOWER,
         .target = [] { return Prologue().ShowFirstTowerPoint(); },
         .end = RaiseOrBranch,
         .then = Ends},
        RaiseStep(),
        RingStep(FOCUS_UPGRADE_SKILL_BARRACK_TOWER, &TowerOption::GetTowerUpgradeSkillBtn),
        {.id = DIALOG_DAENA_1},
        {.id = DIALOG_LUCIUS_3},
        WaveStep(FOCUS_SPAWN_WAVE, -1),
        {.id = DIALOG_LYDIA_0, .begin = InterruptBattle},
        {.id = FOCUS_SKILL_LYDIA,
         .target = LydiasSkill,
         .listen = [](FocusStep& step) { step.CompleteOn(SkillButton::OnButtonPressed); }},
        {.id = FOCUS_TARGET_USE_SKILL,
         .target = [] { return Prologue().ShowPointTargetSkill(true); },
         .offset = {45, 30},
         .end = CastLydiasSkill,
         .then = Ends},
        {.id = SHOW_ANIM_2,
         .begin = ReleaseField,
         .scene = [] { Prologue().StartCutsceneEndGame(); },
         .completesGroup = GROUP_0,
         .end = TutorialUi::LeavePrologue,
         .then = Ends},

        // ---- map 1 ----
        {.id = FOCUS_BUILD_ARCHER_TOWER,
         .begin = OpenFieldForLesson,
         .target = [] { return FindingObjects::FindMap1Script()->ShowBarrackTowerPoint(); }},
        RingStep(FOCUS_SELECT_BARRACK_TOWER, &TowerOption::GetArcherTowerOptionBtn),
        WaveStep(FOCUS_SPAWN_WAVE_MAP_1, GROUP_12),

        // ---- map 2 ----
        {.id = DIALOG_DAENA_4, .begin = BeginPowerLesson},
        {.id = DIALOG_LUCIUS_8},
        {.id = FOCUS_POWER,
         .begin =
             [] {
                 UIManager::Instance()->ShowBtnPowerUp(true);
                 UIManager::Instance()->Unlock();
             },
         .target = [] { return SecondStage().ShowButtonPower(true); },
         .gift = [] { ++AsurasStock().quantity; },
         .end =
             [] {
                 // Who comes here a second time may have used the gift elsewhere.
                 AsurasStock().quantity = std::max<int>(AsurasStock().quantity, 1);
                 SecondStage().ShowButtonPower(false);
                 // Opened last, when the stock is settled and FOCUS_ITEM_POWER has an Asura to
                 // point at: a stock of 0 has become 1, one of 4 is still 4.
                 InventoryButton::Instance()->OnPressed();
             }},
        {.id = FOCUS_ITEM_POWER,
         .target = [] { return InventoryButton::Instance()->GetAsuraButton(); },
         .listen = [](FocusStep& step) { step.CompleteOn(ItemButton::OnButtonPressed); }},
        {.id = FOCUS_TARGET_USE_POWER,
         .target = [] { return SecondStage().ShowPointTargetPower(true); },
         .completesGroup = GOD_POWER_GROUP,
         .end = CallAsura,
         .then = Ends},
    };
}
