// How a hero grows, falls and comes back, and what his hits do beside their damage.
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "battle/heroes/base_hero.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/skill_button.h"
#include "battle/units/range_detectors.h"
#include "data/build_settings.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/pool_ids.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

namespace {
constexpr float kGraveDelay = 3;  // seconds that he lies there
// Healing travels as a hit with a negative amount: 10 points become a hit of -10 on the unit, with
// no attacker. Its DAMAGE_OVER_TIME kind also keeps it from counting as an attack in TakeDamage.
Hit Heal(float amount, BaseUnit* unit) {
    return {-amount, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, unit};
}
}  // namespace

// ---- experience ----

void BaseHero::GainExpFor(BaseEnemy* enemy, bool upExp) {
    // At the level limit nothing is gained, and the dead learn nothing. Experience is a running
    // total that a new level does not use up, and it must exceed the threshold: with 100 needed,
    // exactly 100 is not enough.
    const bool canGrow = level < BuildSettings::Instance().LimitMaxLevelHero;
    if (isDead || !canGrow) return;
    if (upExp) experience += static_cast<float>(enemy->expGain);
    if (experience > expForNextLevel) {
        // The level is raised first, so the new threshold belongs to the level just reached.
        expForNextLevel = StatsUtils::GetExpHeroUpLevel(++level);
        // One enemy can be worth several levels. The repeated call passes false so that its
        // expGain is not added a second time.
        if (experience > expForNextLevel) GainExpFor(enemy, false);
        ShowEffect(rebornEffect);
        SetHealth(maxHealth, 0);
        if (HeroButton* button = movementModule->btnHeroUI.Get()) button->UpdateExpUpLevel();
        NotifyLevel();
    }
    OnExpChange();
}

// Tells the statistics and the listeners of a new level, but stays silent for a hero the player
// has not unlocked and in the prologue.
void BaseHero::NotifyLevel() {
    const HeroItem* owned = BaseUser::Instance().ProgressData.GetHeroItem(id);
    if (!owned || !owned->IsUnlocked() || ChosenBattle::IsPrologue()) return;
    // The message carries a fresh item with the saved experience and the level reached in this
    // battle; the player's own record is not touched here.
    HeroItem risen(id);
    risen.exp = owned->exp;
    risen.level = level;
    GameAnalytics::HeroLevelUp(level, ToText(static_cast<HeroType>(id)));
    PostEvent(this, EventID::HeroLevelUp, risen);
}

// ---- fall and return ----

void BaseHero::HandleOnGetKilled(const Hit& hit) {
    BaseUnit::HandleOnGetKilled(hit);
    HandleOnGetKillSound();
    Die();
}

// Puts him into the state of a dead hero and returns true just for the call that did so. A second
// death finds hasFallen set and changes nothing, so Die neither reports it nor restarts the
// countdown.
bool BaseHero::BeginDeath() {
    if (std::exchange(hasFallen, true)) return false;
    OnCancelCombat();
    isDead = true;
    SetDetectingEnemies(false);
    SetVisibleToEnemies(false);
    untilRevival = timeRevive;
    movementModule->isMoveWaiting = movementModule->CanControl = false;
    // The plain StopMove would run the callback of his walk as if he had arrived, which a dead
    // hero must not do.
    movementModule->StopMoveIgnoreCallback();
    skillModule->isSkillWaiting = isSkillHeld = false;
    SetState(StateUnit::DIE);
    SetHealth(0, 0);
    return true;
}

void BaseHero::Die() {
    if (!BeginDeath()) return;
    PlayClip(ChooseClip(AnimationType::DIE), false);
    ShowOverlay();
    EventManager::OnHeroKilled(this);
    // Where heroes fight alone CountRevival never brings him back, so the buttons show a last
    // absence instead of a countdown.
    const bool isForGood = BattleMode::Current().heroesFightAlone;
    if (HeroButton* button = movementModule->btnHeroUI.Get())
        isForGood ? button->ShowLastAbsence() : button->ShowAbsence(timeRevive);
    if (SkillButton* button = skillModule->btnSkillUI.Get())
        isForGood ? button->ShowLastAbsence() : button->ShowAbsence(timeRevive);
    SetActiveAura(false);
    TimerService::Instance().Invoke(this, &BaseHero::ShowGrave, kGraveDelay);
}

// Swaps the figure for the grave. It comes from a timer, hence the check that he is still dead; a
// hero without a grave object just vanishes.
void BaseHero::ShowGrave() {
    if (!isDead) return;
    if (graveGo) graveGo->SetActive(true);
    flipGo->SetActive(false);
}

// Skips the wait for the grave. The timer started by Die still runs and, if he is not revived
// before, sets the same two objects again.
void BaseHero::DeadImmediate() {
    Die();
    ShowGrave();
}

void BaseHero::CountRevival() {
    if (BattleMode::Current().heroesFightAlone) return;
    untilRevival -= TimeManager::GetDeltaTime();
    if (untilRevival <= 0) Revive();
}

// The event goes out before InitHero, while isDead is still set. The pending ShowGrave is
// cancelled, or a hero who falls again soon would get his grave too early.
void BaseHero::Revive() {
    if (!isDead) return;
    EventManager::OnHeroRevived(this);
    untilRevival = 0;
    TimerService::Instance().CancelInvoke(this, &BaseHero::ShowGrave);
    InitHero(false);
    OnHeroRevive(this);
    if (HeroButton* button = movementModule->btnHeroUI.Get()) button->ShowAbsence(0);
    if (SkillButton* button = skillModule->btnSkillUI.Get()) button->ShowAbsence(0);
}

// ---- being hit ----

void BaseHero::TakeDamage(const Hit& hit) {
    BaseUnit::TakeDamage(hit);
    if (isDead) return;
    SetHealth(health, 0);
    const bool isAttack = hit.attackType == AttackType::MELEE || hit.attackType == AttackType::RANGED ||
                          hit.attackType == AttackType::AOE;
    // A blow of 0 damage still disturbs his rest; a negative one is healing and does not.
    if (hit.damage >= 0 && isAttack && myState == StateUnit::REST) StrikeBack(hit);
}

// Who cannot shoot goes for whoever disturbs his rest from afar.
void BaseHero::StrikeBack(const Hit& hit) {
    // The rest is broken before the checks below, so his idle time starts anew even if he then
    // stays where he is.
    movementModule->idleTime = 0;
    BaseUnit* attacker = hit.attacker;
    if (CanShoot() || !movementModule->CheckCanMove() || !attackModule->canAttack ||
        attackModule->strikingCircle->First() || !attacker || attacker->IsDead() ||
        !attacker->CanBeStruckBack() || attacker->IsType(UnitType::FLY) ||
        movementModule->IsOffMap(attacker->Position()))
        return;
    target = attacker;
    attackModule->AttackTypeUnit = AttackType::MELEE;
    const Vec2 place = attackModule->ChooseFightingPlace(attacker);
    // An attacker that already has a target is left to its fight; a free one is stopped so that he
    // can reach it.
    if (!attacker->target) StopEnemyToFight(attacker);
    Move(place, HeroMoveType::STRAIGHT);
}

// ---- what his hits add ----

float BaseHero::GetModifyDealDamage(const Hit& hit) {
    return Penetrate(hit, dataModule->DamageIgnoreArmor.percent, dataModule->DamageIgnoreResistance.percent);
}

void BaseHero::HandleOnDealDamage(const Hit& hit) {
    BaseUnit::HandleOnDealDamage(hit);
    // The extra hits below are sent as DAMAGE_OVER_TIME or DAMAGE_BONUS, so they would end here
    // and cannot set off further extras.
    if (hit.attackType != AttackType::MELEE && hit.attackType != AttackType::RANGED) return;
    StealLifeAndDealBonus();
    if (pureDamageRatePercent > 0 && RandomUtils::RollChance(pureDamageRatePercent, battleDice))
        DealPureDamage(hit);
}

void BaseHero::StealLifeAndDealBonus() {
    if (lifeSteal > 0 && !isDead) {
        const AttackType type = attackModule->AttackTypeUnit;
        // The life drawn comes from a new roll of his own damage, not from the hit just dealt.
        // With lifeSteal 0.1 and a roll of 40 he takes a hit of -4.
        const float drawn = type == AttackType::MELEE    ? RollMeleeDamage()
                            : type == AttackType::RANGED ? RollRangedDamage()
                                                         : 0;
        TakeDamage(Heal(lifeSteal * drawn, this));
        Lay(EffectIdConstants::REGEN_2, this, attackTime * 0.6666667f);
    }
    DealBonus(dataModule->BonusDamageBaseOnArmor);
    DealBonus(dataModule->BonusDamageBaseOnResistance);
}

// The ratio is the chance, the percent the share of the target's own armor or resistance: armor 40
// and percent 0.25 give 10. The dice are rolled last, so a missing or dead target uses up no roll
// of battleDice.
float BaseHero::RollDamageBonus(const BaseUnit* unit, const BonusDamageItem& bonus) const {
    if (bonus.percent <= 0 || !unit || unit->IsDead() || !RandomUtils::RollChance(bonus.ratio, battleDice))
        return 0;
    if (bonus.statType == StatType::RESISTANCE) return unit->resistance * bonus.percent;
    if (bonus.statType == StatType::ARMOR) return unit->armor * bonus.percent;
    Log::Error("[DamageBonus] Damage bonus not implement.");
    return 0;
}

void BaseHero::DealBonus(const BonusDamageItem& bonus) {
    BaseUnit* unit = target.Get();
    const float amount = RollDamageBonus(unit, bonus);
    // An amount above 0 also proves that there is a unit, since RollDamageBonus returns 0 for
    // none.
    if (amount > 0)
        unit->EventGetAttacked({amount, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, this, unit});
}

void BaseHero::DealPureDamage(const Hit& hit) {
    // Half of minimum plus maximum is the average: 20 to 30 with a pureDamagePercent of 0.5 gives
    // 0.5 * 50 / 2 = 12.5.
    const float average = CanShoot() ? minRangedDamage + maxRangedDamage : minDamage + maxDamage;
    const float amount = pureDamagePercent * average / 2;
    // The hit that led here may have killed the target; then there is neither extra damage nor
    // healing.
    if (hit.target->IsDead()) return;
    hit.target->EventGetAttacked({amount, DamageType::DIRECT, AttackType::DAMAGE_BONUS, this, hit.target});
    if (isDead) return;
    SkillKit::Heal(this, 0);
    // He gets back as much as he dealt, provided he is still alive after his blow.
    Hit heal = Heal(amount, this);
    heal.attackType = AttackType::DAMAGE_BONUS;
    EventTakeDamage(heal);
}

// ---- what the player bought with purple stars ----

void BaseHero::RegisterEventUpgradePurple() {
    const PlayerView& player = PlayerView::Current();
    const UpgradeHeroPurpleData& purple = GetTowerUpgradePurpleData(UpgradeType::Hero);
    const int reached = player.GetTowerUpgradeStarPurpleLevel(UpgradeType::Hero);
    auto bought = [&](int index) { return player.GetTowerUpgradePurpleItemLevel(UpgradeType::Hero, index); };
    using namespace ConfigStatics;
    // Zero says that his damage holds no share yet, so this has to run on stats without one; an
    // older share would stay in them for good.
    damageIncrease = 0;
    damageIncreasePerActive =
        purple.GetIncreaseDamagePerActive(reached, bought(LEVEL_UPGRADE_PURPLE_4_INDEX));
    pureDamageRatePercent = purple.GetPureDamageRatePercent(reached, bought(LEVEL_UPGRADE_PURPLE_5_INDEX));
    pureDamagePercent = purple.GetPureDamagePercent(reached, bought(LEVEL_UPGRADE_PURPLE_5_INDEX));
    for (auto* event :
         {&EventManager::NewHeroSpawned, &EventManager::HeroKilled, &EventManager::HeroRevived}) {
        *event -= {this, &BaseHero::HandleUpgradePurpleHeroChange};
        if (damageIncreasePerActive > 0) *event += {this, &BaseHero::HandleUpgradePurpleHeroChange};
    }
}

void BaseHero::AddOwnDamage(float value) {
    if (CanShoot()) minRangedDamage += value, maxRangedDamage += value;
    if (CanMelee()) minDamage += value, maxDamage += value;
}

// The old share is taken off before the new one is added, so shares never pile up. With 2 per hero
// and three standing he has +6; when one falls, 6 goes and 4 comes.
void BaseHero::HandleUpgradePurpleHeroChange(BaseUnit*) {
    if (isDead || damageIncreasePerActive <= 0) return;
    AddOwnDamage(-damageIncrease);
    damageIncrease =
        damageIncreasePerActive * static_cast<float>(BattleTally::Instance().CountStandingHeroes());
    AddOwnDamage(damageIncrease);
}
