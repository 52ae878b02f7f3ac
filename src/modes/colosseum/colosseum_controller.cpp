/*
 * Keeps count of the living on both sides and ends the battle by it. Both counts rise as the units
 * take their places and fall with the events of their deaths; a revival raises that of the heroes
 * again. A hero's fall and the end of the time are judged at once, an enemy's death only when a
 * timer fires. The enemies come from the battle state, the rules from the first row of the config
 * table.
 */
#include "modes/colosseum/colosseum_controller.h"

#include "battle/effects/base_effect.h"
#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/skill_button.h"
#include "battle/units/range_detectors.h"
#include "data/names/pool_ids.h"
#include "data/records/colosseum.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ColosseumController);

// The door does not open without it.
static const ColosseumConfig& RulesOfFight() {
    return *BaseData::Instance().GetTableRows<TableKind::ColosseumConfig>().at(0);
}

int64_t ColosseumController::TimeCountdown() const { return RulesOfFight().timeCountdown; }

int ColosseumController::GetSlotIndexHero(int heroId) const {
    return BaseUser::Instance().ColosseumUserData.GetSlotIndexHero(heroId);
}

void ColosseumController::RegisterEvent() {
    ArenaController::RegisterEvent();
    EventManager::EnemyKilled += {this, &ColosseumController::HandleEnemyKilled};
    EventManager::HeroKilled += {this, &ColosseumController::HandleHeroFallen};
    EventManager::HeroRevived += {this, &ColosseumController::HandleHeroRevived};
}

void ColosseumController::DropListeners() {
    EventManager::EnemyKilled -= {this, &ColosseumController::HandleEnemyKilled};
    EventManager::HeroKilled -= {this, &ColosseumController::HandleHeroFallen};
    EventManager::HeroRevived -= {this, &ColosseumController::HandleHeroRevived};
    ArenaController::DropListeners();
}

// ---- both sides take their places ----

Routine ColosseumController::PrepareEnemies() {
    // A copy, since the routine sleeps between enemies and the battle's own list may change
    // meanwhile.
    const std::vector<ColosseumMapData> team = GamePlay::BattleState::Instance().colosseumMapData;
    for (const ColosseumMapData& row : team) {
        // One row that cannot be brought cancels the whole battle; the enemies of the rows before
        // it already stand on the field by then.
        if (!CanBringEnemy(row.enemyId)) {
            CancelUnplayableBattle();
            co_return;
        }
        BaseEnemy* enemy = EnemySpawner::Instance()->TakeEnemy(
            row.enemyId, row.hpIncrement, row.damageIncrement, row.armorIncrement, row.resistanceIncrement,
            row.moveSpeedIncrement);
        enemy->SetPosition({row.x, row.y});
        EventManager::OnNewEnemySpawned(enemy);
        enemy->AddRangeAutoAttack();
        enemy->SetHuntingRange(row.rangeAutoAttack);
        co_await EndOfFrame();
    }
}

void ColosseumController::HandleNewEnemySpawned(BaseEnemy* enemy) {
    ++enemiesLeft;
    ArenaController::HandleNewEnemySpawned(enemy);
}

void ColosseumController::OnHeroPlaced(BaseHero& hero) {
    ArenaController::OnHeroPlaced(hero);
    ++heroesLeft;
    hero.SetFacingRight(true);
    if (SkillButton* button = hero.skillModule->btnSkillUI.Get()) button->isAvailable = false;
    auto cut = [](float& damage, float& initial) {
        // A fraction, whatever its name says: 0.25 takes 100 to 75. The initial value is then set
        // to the same 75; a damage of 0 leaves it alone.
        damage -= damage * RulesOfFight().dmgHeroReducePercent;
        if (damage > 0) initial = damage;
    };
    cut(hero.maxDamage, hero.maxDamageInit);
    cut(hero.minDamage, hero.minDamageInit);
    cut(hero.maxRangedDamage, hero.maxRangedDamageInit);
    cut(hero.minRangedDamage, hero.minRangedDamageInit);
    hero.attackModule->WidenShootingCircle(RulesOfFight().rangeDetectHeroPercent);
}

void ColosseumController::HandleLoadingComplete() {
    CameraController::Instance()->LockScreen(true);
    ShowEffectStart();
}

// An enemy keeps to the first hero whom he sees, and at the call he sees them all at once. So the nearest is
// shown to him first: else everybody would walk past the front row to the same one.
void ColosseumController::ReleaseEnemies() {
    for (const LifeRef<BaseEnemy>& enemy : arenaEnemies) {
        enemy->StartHunting();
        auto way = [&](const Ref<BaseHero>& hero) { return Distance(hero->Position(), enemy->Position()); };
        const auto nearest = std::ranges::min_element(_listCacheHeroes, {}, way);
        // The list may be empty, so the end is ruled out before the hero is looked at. With heroes
        // at 3 and 5 and a radius of 4 the one at 3 is shown; with a radius of 2 nobody is.
        if (nearest != _listCacheHeroes.end() && way(*nearest) <= enemy->huntingCircle->myCircle->radius)
            enemy->HandleHuntedComes(nearest->Get());
    }
}

// ---- the end ----

void ColosseumController::HandleEnemyKilled(BaseEnemy* enemy, BaseUnit*) {
    --enemiesLeft;
    // Somebody may still rise from the fallen.
    TimerService::Instance().Invoke(this, &ColosseumController::EndIfWon, 2);
    if (enemy)
        EffectSpawner::Instance()->TakeEffect(EffectIdConstants::ENEMY_DEAD_EXPLODE)->Init(enemy->Position());
}

void ColosseumController::HandleHeroFallen(BaseUnit*) {
    --heroesLeft;
    EndIfLost();
}

void ColosseumController::CallbackTimeout() {
    // The flag stays: while no enemy is left EndIfLost does nothing, and a later check must still
    // know that the time is over.
    isTimeUp = true;
    EndIfLost();
}

// Looks at the count when the timer fires, not when the enemy fell. If the last hero fell while no
// enemy was left, that loss was held back; should an enemy have risen since, only this call asks
// for it again.
void ColosseumController::EndIfWon() { enemiesLeft == 0 ? EndBattle(true) : EndIfLost(); }

// With no enemy left a victory is on its way, whatever happens until then.
void ColosseumController::EndIfLost() {
    if (enemiesLeft != 0 && (heroesLeft < 1 || isTimeUp)) EndBattle(false);
}

void ColosseumController::FillResult(BattleResult& result) {
    // The gift is for the first victory only, so this has to run before the record takes the stage
    // as won. A stage without a row of gifts leaves the list as it was.
    if (!result.IsVictory || BaseUser::Instance().ColosseumUserData.HasWonStage(result.MapId)) return;
    if (const auto* gift = BaseData::Instance().GetTableRow<TableKind::ColosseumGift>(result.MapId))
        result.ListReward = gift->GetGifts();
}
