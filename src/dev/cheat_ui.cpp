/*
 * Drives a running battle from a tester's panel. Some buttons write straight into BattleState,
 * some reach units through a skill circle, and the tower builder presses the real ring buttons, so
 * that locks and prices still count. JoinBattle must come after the battle's controller and its UI
 * manager exist, because it takes the parent, camera and screen group from them. The HUD toggle
 * and the fast forward keep their state in the component between presses.
 */
#include "dev/cheat_ui.h"

#include <fmt/format.h>

#include "battle/effects/skill_kit.h"
#include "battle/flow/base_game_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/unit_interfaces.h"
#include "data/game_limits.h"
#include "data/qa_manager.h"
#include "data/stat_type.h"
#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/core/random.h"
#include "engine/scene/scene_file.h"
#include "framework/device/diagnostics.h"
#include "framework/time/time_manager.h"
#include "tutorial/tutorial_manager.h"

REGISTER_COMPONENT(CheatUI);

static GamePlay::BattleState& Battle() { return GamePlay::BattleState::Instance(); }

void CheatUI::Describe(Type<CheatUI>& t) {
    t.Base<Component>();
    t.Field("cheatPanel", &CheatUI::cheatPanel);
    t.Field("btnCheat", &CheatUI::btnCheat);
    t.Field("btnHideHUD", &CheatUI::btnHideHUD);
    t.Field("towerIdInput", &CheatUI::towerIdInput);
    t.Field("branchIdInput", &CheatUI::branchIdInput);
    t.Field("healthInput", &CheatUI::healthInput);
    t.Field("listHUD", &CheatUI::listHUD);
    t.Action("OnClickCheatBtn", &CheatUI::OnClickCheatBtn);
    t.Action("OnClickSkipBtn", &CheatUI::OnClickSkipBtn);
    t.Action("OnClickGoldBtn", &CheatUI::OnClickGoldBtn);
    t.Action("OnClickHpBtn", &CheatUI::OnClickHpBtn);
    t.Action("OnClickHp1000Btn", &CheatUI::OnClickHp1000Btn);
    t.Action("OnClickHPUnit", &CheatUI::OnClickHPUnit);
    t.Action("OnClickHPEnemy", &CheatUI::OnClickHPEnemy);
    t.Action("OnClickUnitSpeed", &CheatUI::OnClickUnitSpeed);
    t.Action("OnClickWinBtn", &CheatUI::OnClickWinBtn);
    t.Action("OnClickLoseBtn", &CheatUI::OnClickLoseBtn);
    t.Action("OnClickLowFps", &CheatUI::OnClickLowFps);
    t.Action("OnClickSpeedX10", &CheatUI::OnClickSpeedX10);
    t.Action("ShowHideHUD", &CheatUI::ShowHideHUD);
    t.Action("OnClickSkipTut", &CheatUI::OnClickSkipTut);
    t.Action("OnClickAutoBuild", &CheatUI::OnClickAutoBuild);
}

// Copies the HUD's camera and draws one order above it, so the panel lies over the battle's
// screen. The screen group joins listHUD here because it belongs to the battle and not to the
// template; without it ShowHideHUD would leave that screen visible.
void CheatUI::JoinBattle() {
    const UIManager& hud = *BaseGameController::Instance()->managerUI;
    SceneObject& tools = FindTemplate("Dev/CheatUI")->Instantiate(*hud.Object().Parent());
    Canvas& canvas = *tools.Get<Canvas>();
    canvas.camera = hud.Get<Canvas>()->camera;
    canvas.order = hud.Get<Canvas>()->order + 1;
    tools.Get<CheatUI>()->listHUD.push_back(hud.screenGroup);
}

void CheatUI::OnStart() {
    btnCheat->SetActive(QAManager::IsTesting());
    textFPS = World::Instance().FindComponent<FPS>();
}

// ---- the battle's numbers ----

void CheatUI::OnClickSkipBtn() {
    // With a TotalWave of 10, wave 8 becomes 9, and 9 stays, so the number never passes the last
    // index.
    if (Battle().CurrentWave() < Battle().TotalWave - 1) Battle().SetCurrentWave(Battle().CurrentWave() + 1);
}

void CheatUI::OnClickGoldBtn() { Battle().SetGold(Battle().Gold() + 2000); }

void CheatUI::OnClickHpBtn() { Battle().SetLivesLeft(Battle().StartLives); }

void CheatUI::OnClickHp1000Btn() {
    int lives = 0;
    // Text that is no number, or a number below 1, leaves the lives as they are.
    if (!ParseNumber(Trim(healthInput->text), lives) || lives < 1) return;
    // StartLives changes as well, so that OnClickHpBtn later refills to this number and not to the
    // old one.
    Battle().StartLives = lives;
    Battle().SetLivesLeft(lives);
}

void CheatUI::End(bool isVictory) {
    BaseGameController::Instance()->EndBattle(isVictory);
    cheatPanel->SetActive(false);
}

// ---- everybody on the field ----

static void MeetEverybody(int layer, void (*meet)(BaseUnit*)) {
    SkillKit::OpenCircle({.radius = 100, .layer = layer, .time = 0.1f}, {nullptr, "cheat", meet});
}

static void HealByCheat(BaseUnit* unit) { unit->RaiseMaxHealth(10000); }

static void HalveAttackSpeed(BaseUnit* unit) {
    // Worked out before SetAttackTime, because the listener is told the difference and not the new
    // value: an attackTime of 1.2 gives -0.6 and leaves 0.6. Another press starts from what the
    // last one left.
    const float change[] = {unit->attackTime * -0.5f};
    unit->SetAttackTime(unit->attackTime + change[0]);
    // Units that don't implement IUpdateStatChange give null here and are only changed, not told.
    if (auto* listener = dynamic_cast<IUpdateStatChange*>(unit))
        listener->UpdateStatChange(StatType::ATTACK_SPEED, change);
}

void CheatUI::OnClickHPUnit() { MeetEverybody(LayerConstants::ALLY_ONLY, HealByCheat); }

void CheatUI::OnClickHPEnemy() { MeetEverybody(LayerConstants::ENEMY_ONLY, HealByCheat); }

void CheatUI::OnClickUnitSpeed() {
    for (int layer : {LayerConstants::ALLY_ONLY, LayerConstants::ENEMY_ONLY, LayerConstants::TOWER_ONLY})
        MeetEverybody(layer, HalveAttackSpeed);
}

// ---- the screen and its pace ----

void CheatUI::OnClickLowFps() { App::frameRate = 15; }

// A toggle: at a scale of 2, the first press keeps 2 and sets 20, the second puts 2 back. The
// exchange clears speedBefore in the same step, which marks the fast forward as off. The 20 is an
// absolute scale, not a multiple of the current one.
void CheatUI::OnClickSpeedX10() {
    if (speedBefore != 0) return TimeManager::SetTimeScale(std::exchange(speedBefore, 0));
    speedBefore = TimeManager::GetTimeScale();
    TimeManager::SetTimeScale(20);
}

void CheatUI::ShowHideHUD() {
    _isHideHUD = !_isHideHUD;
    // Only the alpha changes; catchesTouches is left alone, unlike in the groups below, since this
    // button must also bring the HUD back.
    btnHideHUD->alpha = _isHideHUD ? 0 : 0.05f;
    for (const Ref<CanvasGroup>& part : listHUD) {
        part->alpha = _isHideHUD ? 0 : 1;
        part->catchesTouches = !_isHideHUD;
    }
    if (_isHideHUD) UIManager::Instance()->CloseCurrentUI(true);
    if (textFPS) textFPS->SetEnabled(!_isHideHUD);
}

void CheatUI::OnClickSkipTut() {
    TutorialManager::SkipPrologue();
    TutorialManager::SaveData();
}

// ---- towers ----

int CheatUI::GetRandomTowerId() { return otherDice.Whole(0, 5); }

// The upper bound is excluded: this draws 0, 1 or 2, as the tower draw above gives 0 to 4. Both
// ranges fit the counts that OnClickAutoBuild passes to RingPlace.
int CheatUI::GetRandomSkillId() { return otherDice.Whole(0, 3); }

// Two touches of a button of that point's ring, if a player could give them.
static void PressRing(TowerPointController& point, size_t index, TowerOption::ACTION action) {
    point.OnPressed();
    const auto& buttons = TowerOption::Instance()->myButton;
    TowerButton& button = *buttons[index];
    // A step that the ring doesn't offer is passed over silently, so callers may ask for more
    // levels than the tower or the gold allows. The ring then stays as it is, and the caller
    // closes it.
    if (!button.IsActive() || button.myAction != action || button.isLock || button.notEnough) return;
    button.FakeOnPressed(action);
    button.FakeOnConfirmed(action);
}

// The last of `count` choices stands at the top of the ring.
static size_t RingPlace(int choice, int count) {
    // With a count of 5, choices 0 to 3 keep their own place, and 4 or more go to the top. The
    // choice must not be negative, because it becomes an index.
    return choice >= count - 1 ? ConfigStatics::OPTION_BUILD_TOWER_PURPLE : static_cast<size_t>(choice);
}

void CheatUI::OnClickAutoBuild() {
    auto chosen = [](const InputField& field, int (*draw)()) {
        int number = 0;
        // An empty, unreadable or negative entry falls back to the draw. This runs anew for each
        // point, so a typed number holds for all of them while drawn ones differ.
        return ParseNumber(Trim(field.text), number) && number >= 0 ? number : draw();
    };
    // Collected first, so that building can't disturb the walk through the scene.
    std::vector<Ref<TowerPointController>> points;
    Object().Parent()->ForEach<TowerPointController>([&](auto& point) { points.emplace_back(&point); });
    for (const Ref<TowerPointController>& point : points) {
        UIManager::Instance()->CloseCurrentUI(true);
        PressRing(*point, RingPlace(chosen(*towerIdInput, GetRandomTowerId), 5), TowerOption::BUILD);
        for (int level = 0; level < 2; ++level) PressRing(*point, 4, TowerOption::UPGRADE);
        const int branch = chosen(*branchIdInput, GetRandomSkillId);
        // Logs the number before RingPlace limits it: a typed 7 is told as 7, though the top
        // button is pressed.
        Log::Info(fmt::format("button index {0}", branch));
        PressRing(*point, RingPlace(branch, 3), TowerOption::UPGRADE);
        for (size_t skill : {0u, 1u})
            for (int level = 0; level < 3; ++level) PressRing(*point, skill, TowerOption::SKILL);
    }
    UIManager::Instance()->CloseCurrentUI(true);
    TowerOption::Instance()->openPoint = nullptr;
}
