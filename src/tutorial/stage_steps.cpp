// The lessons that lead from the world map into the first stages, to the first upgrade and to the other ways
// to play; and which of all lessons a visit to the map begins.
#include "battle/flow/chosen_battle.h"
#include "battle/ui/result_popup.h"
#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/settings.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_dispatcher.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "home/select_hero_scene.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "progression/runes/owned_runes.h"
#include "progression/upgrades/upgrade_scene.h"
#include "services/game_analytics.h"
#include "tutorial/finding_objects.h"
#include "tutorial/tutorial_manager.h"
#include "tutorial/tutorial_step.h"

using namespace AnyTutorialConstants;

// Takes the function that finds the button, not the button itself: the rows are built when the
// manager wakes, long before the screen that holds it needs to exist.
StepRow DoorStep(int id, SceneObject* (*button)()) {
    return {.id = id, .target = button, .then = StepThen::Awaits};
}

// The lambda keeps a view of the screen's name, not a copy, so the characters must outlive the
// row. The scene name constants do; a temporary string would not. Callers pass -1 where leaving
// completes no group.
StepRow ExitStep(int id, std::string_view screen, int completesGroup) {
    return {.id = id,
            .target = [screen] { return FindingObjects::FindButtonExit(screen); },
            .completesGroup = completesGroup,
            .then = StepThen::Ends};
}

// ---- stages ----

static StepRow StageStep(int id, int stage) {
    // The stage is captured by value, as both lambdas run long after this function has returned.
    // Both look the map up anew and do nothing, or give nullptr, when it is not there.
    return {.id = id,
            .begin =
                [stage] {
                    if (WorldMapScene* map = FindingObjects::FindWorldMapScene()) map->ScrollToMapId(stage);
                    // Stage 1 puts Lucius into the first campaign slot, so that the step after the
                    // start of this lesson has just Daena left to choose. Other stages leave the
                    // team as the player made it.
                    if (stage == 1)
                        BaseUser::Instance().SettingData.SetSlotHeroId(GameMode::CAMPAIGN, SlotType::SLOT0,
                                                                       static_cast<int>(HeroType::Lucius));
                },
            .wait = 0.3f,
            .target = [stage]() -> SceneObject* {
                // The stage number is the index itself, with nothing subtracted: stage 1 is
                // listBtnMap.at(1), stage 3 is at(3).
                const WorldMapScene* map = FindingObjects::FindWorldMapScene();
                return map ? &map->listBtnMap.at(static_cast<size_t>(stage))->Object() : nullptr;
            }};
}

// Makes the step that points at Daena needless when she already stands in one of the campaign
// slots, whichever it is.
static bool IsDaenaInTeam() {
    const std::vector<int> team = BaseUser::Instance().SettingData.GetAllSlotHeroId(GameMode::CAMPAIGN);
    return std::ranges::count(team, static_cast<int>(HeroType::Daena)) > 0;
}

static SceneObject* DaenasChoice(SelectHeroScene& choice) {
    ButtonHeroUI* button = choice.GetHeroButton(static_cast<int>(HeroType::Daena));
    return button ? &button->Object() : nullptr;
}

static SceneObject* StartButtonOf(SelectHeroScene& choice) { return choice.startButton.Get(); }

// The group is completed with the start of the battle, not with its victory. So STAGE_1_GROUP can
// be learned while map 1 is still unwon, and that is the case for which kFirstStageAgain exists.
static StepRow StartBattleStep(int id, float wait, int completesGroup) {
    return {.id = id,
            .wait = wait,
            .target = On(FindingObjects::FindSelectHeroScene, StartButtonOf),
            .completesGroup = completesGroup,
            .end = GameAnalytics::TutorialEnd,
            .then = StepThen::Ends};
}

// A result shows either the button for a victory or the one for a defeat. Asking which is active
// lets one step serve both, which map 1 needs, as its hint also comes after a defeat.
static SceneObject* ContinueButtonOf(RewardPopupScene& result) {
    return (result.btnContinueWin->IsActive() ? result.btnContinueWin : result.btnContinueLose).Get();
}

// Nothing covers his stars and the confetti.
static StepRow ContinueStep(int id) {
    return {.id = id,
            .wait = RewardPopupScene::kCelebration,
            .target = On(FindingObjects::FindRewardPopupSceneController, ContinueButtonOf),
            .isHint = true,
            .then = StepThen::Ends};
}

// ---- the first upgrade ----

static SceneObject* FirstArcherUpgrade(UpgradeScene& screen) {
    // Panel 0 has to belong to the same tower as TowerUpgrades.at(0) in CanBuyFirstUpgrade.
    // Otherwise the lesson would begin on the strength of one upgrade and point at another.
    return &screen.panels.at(0)->Object().GetInChildren<UpgradeItemUI>()->Object();
}

static SceneObject* UpgradeButtonOf(UpgradeScene& screen) { return &screen.btnUpgrade->Object(); }

// Gives nullptr while the tournament screen is not there, and the row for this button reads that
// as needless, so a door that refused leaves no step waiting for a screen.
static SceneObject* TournamentPlayButton() {
    SceneObject* screen = FindingObjects::FindTournamentScene();
    return screen ? screen->FindByName("btnPlay") : nullptr;
}

std::vector<StepRow> StageSteps() {
    using enum StepThen;
    // The row of the colosseum completes no group, unlike that of the tournament. Its group is
    // completed by NoteWayFound once the scene has really opened, so a door that refuses leaves
    // the lesson due for a later visit.
    return {
        {.id = DIALOG_LUCIUS_7},
        StageStep(FOCUS_STAGE_1, 1),
        {.id = FOCUS_HERO_DAENA,
         .wait = 0.5f,
         .isNeedless = IsDaenaInTeam,
         .target = On(FindingObjects::FindSelectHeroScene, DaenasChoice)},
        StartBattleStep(FOCUS_BUTTON_START, 0, STAGE_1_GROUP),
        ContinueStep(FOCUS_BUTTON_CONTINUE),

        StageStep(FOCUS_STAGE_2, 2),
        StartBattleStep(FOCUS_BUTTON_START_1, 0.5f, STAGE_2_GROUP),
        ContinueStep(FOCUS_BUTTON_CONTINUE_1),

        DoorStep(FOCUS_BUTTON_UPGRADE, FindingObjects::FindButtonUpgrade),
        {.id = FOCUS_BUTTON_UPGRADE_ARCHER,
         .wait = 0.5f,
         .target = On(FindingObjects::FindUpgradeSceneController, FirstArcherUpgrade)},
        {.id = FOCUS_BUTTON_UPGRADE_CONFIRM,
         .target = On(FindingObjects::FindUpgradeSceneController, UpgradeButtonOf)},
        ExitStep(FOCUS_BUTTON_CLOSE_UPGRADE, SceneNameConstants::UPGRADE, FIRST_UPGRADE_GROUP),
        StageStep(FOCUS_STAGE_3, 3),
        StartBattleStep(FOCUS_BUTTON_START_2, 0.5f, -1),

        // These doors may refuse, or ask to sign in: nothing waits behind them.
        {.id = DIALOG_DAENA_5},
        {.id = FOCUS_BUTTON_TOURNAMENT,
         .wait = 0.5f,
         .target = FindingObjects::FindButtonTournament,
         .needsServer = true,
         .completesGroup = TOURNAMENT_GROUP,
         .then = Ends},
        {.id = FOCUS_BUTTON_START_TOURNAMENT,
         .wait = 0.2f,
         .isNeedless = [] { return !TournamentPlayButton(); },
         .target = TournamentPlayButton,
         .completesGroup = TOURNAMENT_BATTLE_GROUP,
         .then = Ends},
        {.id = FOCUS_BUTTON_COLOSSEUM,
         .wait = 0.3f,
         .target = FindingObjects::FindButtonColosseum,
         .needsServer = true,
         .then = Ends},
    };
}

// ---- the way on from a result ----

static void PointToNextButton(const BattleResult& result) {
    if (ChosenBattle::selectedMode != GameMode::CAMPAIGN) return;
    // Map 1 gets the hint after a victory and after a defeat, map 2 just after a victory. A lost
    // map 2 and a won map 3 both return here.
    if (result.MapId != 1 && !(result.MapId == 2 && result.IsVictory)) return;
    const int step = result.MapId == 1 ? FOCUS_BUTTON_CONTINUE : FOCUS_BUTTON_CONTINUE_1;
    // A step once completed is not shown again, so replaying map 1 or 2 later brings no hand.
    if (!TutorialManager::CheckStepComplete(step)) TutorialManager::Instance().ExecuteStepTutorial(step);
}

// It has to be done before the battle goes, which cancels what is still running.
static void EndPointing() {
    TutorialManager& tutorial = TutorialManager::Instance();
    // CompleteCurrentTutorial completes whatever step is running, so the id is checked first; an
    // answer to the result must not end some other lesson.
    if (tutorial.IsCurrentTutorial(FOCUS_BUTTON_CONTINUE) ||
        tutorial.IsCurrentTutorial(FOCUS_BUTTON_CONTINUE_1))
        tutorial.CompleteCurrentTutorial();
}

// The bool exists for its initialiser, which hooks both handlers in as the program loads; its
// value is not read. The handlers are free functions, hence the null owner.
[[maybe_unused]] static const bool isListening = [] {
    RewardPopupScene::shown += {nullptr, "lesson", PointToNextButton};
    RewardPopupScene::answered += {nullptr, "lesson", EndPointing};
    return true;
}();

// ---- which lesson a visit to the world map begins ----

static bool IsWon(int map) { return BaseUser::Instance().ProgressData.IsMapWon(map); }
static bool IsLearned(int group) { return TutorialManager::CheckCompleteGroupTutorial(group); }

// The conditions overlap and rely on the order to pick one. With nothing won or learned, the rows
// 3 to 8 are all due at once, and the summoning with order 3 has to come first. A new lesson must
// therefore be placed with regard to its neighbours, not just given a condition. The condition is
// a plain function pointer and cannot capture.
static WorldMapTutorial Lesson(int order, int step, bool (*isDue)()) {
    return {.order = order, .isDue = isDue, .begin = [step] {
                TutorialManager::Instance().ExecuteStepTutorial(step);
            }};
}

// Asks for level 0, at least six stars and the ruby price of the first level, which comes from the
// settings. With five stars the lesson stays away however many rubies there are, so it does not
// lead to a button the player cannot use.
static bool CanBuyFirstUpgrade() {
    constexpr int kStars = 6;
    BaseUser& user = BaseUser::Instance();
    const BaseItem price(0, Settings<UpgradeSettings>().GetCost(StarType::NORMAL, 1), ItemType::Ruby);
    return user.ProgressData.TowerUpgrades.at(0).level == 0 && user.MoneyData.Star() >= kStars &&
           user.MoneyData.CanPay(price);
}

// The first two stages are free.
static bool CanPayForStage() {
    // Having exactly the energy of one normal campaign battle is enough.
    return BaseUser::Instance().EnergyUserData.GetEnergy(EnergyType::CAMPAIGN) >=
           DataUtils::GetEnergyPlay(GameMode::CAMPAIGN, DifficultyType::NORMAL);
}

// Written out instead of built by Lesson because it also swaps the runes. The three runes given
// here are for the time being: ReplaceRunesByKeys clears them again when the step for the
// equipment tab begins.
static const FeatureRow<WorldMapTutorial> kSummonLesson{{
    .order = 3,
    .isDue = [] { return !IsWon(1) && !IsLearned(SUMMON_RUNES_GROUP); },
    .begin =
        [] {
            TutorialManager::Instance().ExecuteStepTutorial(DIALOG_DAENA_2);
            TutorialManager::ReplaceRunes();
        },
}};
// Its group is completed on leaving the hero room after Daena's turn. Whoever breaks off before
// that starts the wearing again from its first dialog.
static const FeatureRow<WorldMapTutorial> kWearLesson{
    Lesson(4, DIALOG_LUCIUS_6, [] { return !IsWon(1) && !IsLearned(WEAR_RUNES_GROUP); })};
// No longer due once the first battle has been started, even if it was lost; kFirstStageAgain
// takes over from there.
static const FeatureRow<WorldMapTutorial> kFirstStageLesson{
    Lesson(5, DIALOG_LUCIUS_7, [] { return !IsWon(1) && !IsLearned(STAGE_1_GROUP); })};
// For a player who has started map 1 but not won it. Before the continue step is done, he is sent
// back to the stage. Once it is done and the enhancing is not yet learned, this row stands aside
// and kEnhanceLesson with order 7 gets its turn. When that is learned, this row is due again and
// leads him back, stronger, to the stage.
static const FeatureRow<WorldMapTutorial> kFirstStageAgain{Lesson(6, FOCUS_STAGE_1, [] {
    return !IsWon(1) &&
           (!TutorialManager::CheckStepComplete(FOCUS_BUTTON_CONTINUE) || IsLearned(ENHANCE_RUNE_GROUP));
})};
// Has no condition for the means to pay. PrepareLesson sees to that beforehand by marking the
// group as learned for a player who cannot afford it.
static const FeatureRow<WorldMapTutorial> kEnhanceLesson{
    Lesson(7, FOCUS_HERO_ROOM_1, [] { return !IsLearned(ENHANCE_RUNE_GROUP); })};
// Needs no check that map 1 is won: while it is not, either the enhancing or kFirstStageAgain is
// due, and both come earlier in the order.
static const FeatureRow<WorldMapTutorial> kSecondStageLesson{
    Lesson(8, FOCUS_STAGE_2, [] { return !IsLearned(STAGE_2_GROUP); })};
static const FeatureRow<WorldMapTutorial> kUpgradeLesson{Lesson(9, FOCUS_BUTTON_UPGRADE, [] {
    return IsWon(2) && !IsLearned(FIRST_UPGRADE_GROUP) && CanBuyFirstUpgrade();
})};
// Due just as long as the step that closed the upgrade screen is still the current id. Another
// lesson begun in between, or a restored player, whose id becomes 0, loses this one for good or
// until the upgrade lesson ends anew.
static const FeatureRow<WorldMapTutorial> kThirdStageLesson{Lesson(10, FOCUS_STAGE_3, [] {
    return TutorialManager::Instance().IsCurrentTutorial(FOCUS_BUTTON_CLOSE_UPGRADE) && !IsWon(3) &&
           CanPayForStage();
})};

// This lesson and the next lead to doors that open with a network, and wait for one as long as it takes.
static bool NoteTournamentLesson() {  // true: it begins now
    // Called as a condition, but it also writes: the preference remembers that the lesson was
    // owed, so that it outlasts the time without a network.
    constexpr std::string_view kWaits = "tournament_lesson_waits";
    if (IsLearned(TOURNAMENT_GROUP) || !IsWon(ConfigStatics::STAGE_UNLOCK_TOURNAMENT)) return false;
    // Noted before the server is asked about, since the note matters most without one. Say the
    // unlocking stage is won offline: the note becomes 1 and the answer is false. If the next
    // stage is won before the network returns, nothing new is noted, but the old 1 still lets the
    // lesson begin. A player who is past that next stage at the first call gets no note and no
    // lesson.
    if (!IsWon(ConfigStatics::STAGE_UNLOCK_TOURNAMENT + 1)) Preferences::Instance().SetInt(kWaits, 1);
    return NoConnectionPanel::IsServerThere() && Preferences::Instance().GetInt(kWaits) > 0;
}
static const FeatureRow<WorldMapTutorial> kTournamentLesson{Lesson(11, DIALOG_DAENA_5, NoteTournamentLesson)};
// Keeps no note as the tournament does: it stays due from the tenth victory on until the group is
// learned, and just waits for the server.
static const FeatureRow<WorldMapTutorial> kColosseumLesson{Lesson(12, FOCUS_BUTTON_COLOSSEUM, [] {
    return IsWon(10) && !IsLearned(COLOSSEUM_GROUP) && NoConnectionPanel::IsServerThere();
})};

// Who has got in by himself needs no hand.
static void NoteWayFound(Referable*, const Data& opened) {
    // The event carries the name of the opened scene as a string.
    const auto scene = opened.Get<std::string>();
    for (const auto& [door, group] : {std::pair(SceneNameConstants::TOURNAMENT, TOURNAMENT_GROUP),
                                      std::pair(SceneNameConstants::COLOSSEUM_SCENE, COLOSSEUM_GROUP)}) {
        // Passing over a learned group keeps later visits to the same scene from queueing a save
        // again.
        if (scene != door || IsLearned(group)) continue;
        BaseUser::Instance().TutorialData.CompleteGroup(group);
        TutorialManager::SaveData();
    }
}
// Listens to every change of scene from the boot on, whether a lesson or the player's own touch
// caused it, so both ways complete the group.
static const FeatureRow<StartStep> kNoteWays{{.moment = StartMoment::Boot, .run = [] {
                                                  EventDispatcher::Instance().RegisterListener(
                                                      EventID::ChangeScene,
                                                      {nullptr, "lesson", NoteWayFound});
                                              }}};

// Looks at the first rune that Lucius wears. Without one, or with one at the highest level, there
// is nothing to teach. The price is that of the coming level: a rune at level 0 is checked against
// the cost of level 1, and each part of it must be payable.
static bool CanEnhanceFirstRune() {
    const std::vector<const RuneItem*> worn =
        OwnedRunes::Record().GetHeroRunes(static_cast<int>(HeroType::Lucius));
    if (worn.empty() || worn.front()->level >= BuildSettings::Instance().LimitMaxEnhanceRune) return false;
    const RuneItem& rune = *worn.front();
    return std::ranges::all_of(
        RuneRowOf(rune.id)->PriceToEnhance(rune.star, rune.level + 1),
        [](const BaseItem& price) { return BaseUser::Instance().MoneyData.CanPay(price); });
}

// Runs ahead of the lesson that the visit will begin. Players who have neither learned GROUP_0 nor
// won map 1 are left alone, as are those who skip the tutorial. The touches are blocked just when
// some row is due, since otherwise no step would come to free them and the player would sit out
// the manager's longest wait.
static void PrepareLesson(WorldMapScene&) {
    if (TutorialManager::IsSkipped() || !(IsLearned(GROUP_0) || IsWon(1))) return;
    // A lesson for which he has not the means would bar the way to all later ones.
    if ((IsLearned(STAGE_1_GROUP) || IsWon(1)) && !IsLearned(ENHANCE_RUNE_GROUP) && !CanEnhanceFirstRune()) {
        // Has to happen before the rows are asked below, because it changes their answers: with
        // this group learned, kEnhanceLesson falls away and the second stage can have its turn on
        // the same visit.
        BaseUser::Instance().TutorialData.CompleteGroup(ENHANCE_RUNE_GROUP);
        TutorialManager::SaveData();
    }
    // It begins in a moment: he shall not have walked off by then.
    if (std::ranges::any_of(FeatureRow<WorldMapTutorial>::All(),
                            [](const WorldMapTutorial* row) { return row->isDue(); }))
        TutorialManager::Instance().BlockTouchesUntilNextStep();
}

static const FeatureRow<WorldMapStep> kPrepareLesson{{.moment = VisitMoment::Enabled, .run = PrepareLesson}};
