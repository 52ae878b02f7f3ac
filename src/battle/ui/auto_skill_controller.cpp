/*
 * Uses a hero's skill through its button when the player has left that to the game. Events keep
 * three flags: whether it is wanted, whether the battle has begun, and whether a cast is still
 * under way. UpdateManually goes through them together with the hero's state, then picks a target:
 * his own opponent first, later the nearest enemy. In the arena a fixed point serves until then.
 */
#include "battle/ui/auto_skill_controller.h"

#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/heroes/base_hero.h"
#include "battle/ui/ui_manager.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"

REGISTER_COMPONENT(AutoSkillController);

static constexpr float kPatience = 15;  // seconds before a hero without an opponent looks for one
static constexpr Vec2 kArenaMiddle{1.5f, 0};

static bool IsArena() { return BattleMode::Current().isArena; }
static bool IsWithWaves() { return BattleMode::Current().autoSkill == BattleMode::AutoSkill::ForTicket; }

void AutoSkillController::Describe(Type<AutoSkillController>& t) {
    t.Base<Component>();
    t.Field("skillButton", &AutoSkillController::skillButton);
}

// Starts from nothing each time it is enabled. The arena reads the player's choice at once; with
// waves it stays off until the first wave or a touch of the switch.
void AutoSkillController::OnEnable() {
    _timeCount = 0;
    isCasting = hasBegun = false;
    isAutoOn = IsArena() && BattleMode::Current().AutoSkillChoice();
    if (IsWithWaves() && UIManager::CanAutoCast())
        EventManager::NewWaveStarted += {this, &AutoSkillController::HandleNewWaveStarted};
    EventManager::BattleFinished += {this, &AutoSkillController::HandleFinishGame};
    EventDispatcher& events = EventDispatcher::Instance();
    events.RegisterListener(EventID::UpdateStatusAutoUseSkill,
                            {this, &AutoSkillController::UpdateStatusAutoUseSkill});
    events.RegisterListener(EventID::UpdateUseSkillComplete,
                            {this, &AutoSkillController::UpdateUseSkillComplete});
    events.RegisterListener(EventID::StartBattle, {this, &AutoSkillController::HandleStartBattle});
    UpdateManager::Instance().Register(this);
}

void AutoSkillController::OnDisable() {
    // May be removed without having been added, as OnEnable adds it under a condition.
    EventManager::NewWaveStarted -= {this, &AutoSkillController::HandleNewWaveStarted};
    EventManager::BattleFinished -= {this, &AutoSkillController::HandleFinishGame};
    EventDispatcher& events = EventDispatcher::Instance();
    events.RemoveListener(EventID::UpdateStatusAutoUseSkill,
                          {this, &AutoSkillController::UpdateStatusAutoUseSkill});
    events.RemoveListener(EventID::UpdateUseSkillComplete,
                          {this, &AutoSkillController::UpdateUseSkillComplete});
    events.RemoveListener(EventID::StartBattle, {this, &AutoSkillController::HandleStartBattle});
    UpdateManager::Instance().Unregister(this);
}

void AutoSkillController::HandleNewWaveStarted(int wave) {
    // Waves count from 0. Later ones leave the flags alone.
    if (wave != 0) return;
    hasBegun = true;
    isAutoOn = BattleMode::Current().AutoSkillChoice();
}

void AutoSkillController::UpdateStatusAutoUseSkill(Referable*, const Data& isOn) {
    isAutoOn = isOn.Get<bool>();
    // The choice is written back to the mode, where OnEnable and the first wave read it again.
    BattleMode::Current().AutoSkillChoice() = isAutoOn;
    // With waves, a touch of the switch counts as the beginning too, so nothing has to wait for
    // wave 0.
    if (IsWithWaves()) hasBegun = true;
}

void AutoSkillController::UpdateManually() {
    _timeCount += TimeManager::GetDeltaTime();
    BaseHero* hero = skillButton ? skillButton->HeroControl() : nullptr;
    if (!hero) return;
    // A hero who falls on the way never ends his cast.
    if (hero->IsDead()) isCasting = false;
    // One reason is enough to wait for the next update. A hero on the move is not interrupted, and
    // isCasting keeps a second cast from starting before the first has ended.
    if (!hasBegun || !isAutoOn || !skillButton->isAvailable || isCasting || hero->IsDead() ||
        hero->myState == StateUnit::MOVE || hero->isStunned || hero->isSilent ||
        !(IsArena() || IsWithWaves()))
        return;
    if (BaseUnit* opponent = hero->target.Get()) return Cast(*opponent);
    // The time runs from OnEnable and no cast sets it back. Once 15 seconds are over, a hero
    // without an opponent gets the nearest enemy straight away. Before that the arena aims at its
    // middle with no target, and a battle with waves does nothing.
    if (_timeCount >= kPatience) {
        if (BaseUnit* enemy = FindNearestEnemy()) Cast(*enemy);
    } else if (IsArena()) {
        skillButton->HandleTargetDone(kArenaMiddle, true, nullptr);
    }
}

void AutoSkillController::Cast(BaseUnit& target) {
    // Set before the button is told: if the cast ended within that call, the flag would otherwise
    // be raised after its end and block the next one.
    isCasting = true;
    skillButton->HandleTargetDone(IsArena() ? target.Position() : target.EffectPoint(), true, &target);
}

// Compares squared distances, which order the same without a root: 3 and 4 away gives 25, nearer
// than 36. Of two equally near the first stays. Null if nobody living is on the field.
BaseUnit* AutoSkillController::FindNearestEnemy() const {
    const Vec2 place = skillButton->HeroControl()->Position();
    BaseUnit* nearest = nullptr;
    float best = 0;
    for (const Ref<BaseEnemy>& enemy : EnemySpawner::Instance()->enemiesOnField) {
        if (!enemy || !enemy->Object().IsActive() || enemy->IsDead()) continue;
        const float distance = (enemy->Position() - place).SqrLength();
        if (nearest && distance >= best) continue;
        best = distance;
        nearest = enemy.Get();
    }
    return nearest;
}
