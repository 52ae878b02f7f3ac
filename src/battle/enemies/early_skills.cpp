/*
 * Carries out the skills of a set of ordinary enemies, in two families. The cast ones work in
 * OnHit: they strike a single victim, or hand ForAllInReach a callback that deals with the units
 * around the caster. The passive ones subscribe to their owner's events in OnWake and answer hits
 * dealt, hits taken or death. What must happen later goes through a timer, or through a routine
 * that carries its own copy of the values it needs.
 */
#include "battle/enemies/early_skills.h"

#include "battle/bullets/enemy_shots.h"
#include "battle/effects/control_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_kinds.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/map_controller.h"
#include "battle/units/range_detectors.h"
#include "data/base_data.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "framework/events/event_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(LizardmanWarriorSkill0);
REGISTER_COMPONENT(FireDancerSkill0);
REGISTER_COMPONENT(DervishSkill0);
REGISTER_COMPONENT(EnemyHobgoblinSkill0);
REGISTER_COMPONENT(EnemyMageSkill0);
REGISTER_COMPONENT(ZirozoArbalistSkill0);
REGISTER_COMPONENT(EnemyWizardSkill0);
REGISTER_COMPONENT(BarduckSkill0);
REGISTER_COMPONENT(HaroldSkill0);
REGISTER_COMPONENT(HaroldSkill1);
REGISTER_COMPONENT(GoblinArcherSkill0);
REGISTER_COMPONENT(GoblinRiderSkill0);
REGISTER_COMPONENT(ZirozoSpearmanSkill0);
REGISTER_COMPONENT(RattlewingSkill0);

// ---- cast skills ----

void LizardmanWarriorSkill0::OnHit() {
    BaseUnit* victim = Victim();
    if (!victim) return;
    Strike(victim, damage, DamageType::PHYSICAL, AttackType::MELEE);
    SkillKit::Bleed(victim, bleeding, bleedTime, enemy.Get(), 0.3f);
}

void FireDancerSkill0::Describe(Type<FireDancerSkill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_range", &FireDancerSkill0::_range);
    t.Field("ringEffect", &FireDancerSkill0::ringEffect);
}
// May run again for the same enemy: removing the handler before adding it keeps a single
// subscription. The missing circle has to be caught before Close, which uses _range unchecked.
void FireDancerSkill0::ReadRow(const SkillData& dataSkill) {
    AnimatedSkill::ReadRow(dataSkill);
    if (!_range) return Log::Error("[Skill] " + PlaceOf(this) + " has no _range to burn in");
    _range->UnitInRange -= {this, &FireDancerSkill0::HandleTrigger};
    _range->UnitInRange += {this, &FireDancerSkill0::HandleTrigger};
    Close();
}
void FireDancerSkill0::OnHit() {
    if (!_range) return;
    _range->Object().SetActive(true);
    // burnTime is both how long the ring stays open and how long each burn lasts. With 3 seconds,
    // a unit caught 2 seconds after the opening is still given a burn of 3, which outlives the
    // ring.
    Lay(ringEffect, enemy.Get(), burnTime);
    TimerService::Instance().Invoke(this, &FireDancerSkill0::Close, burnTime);
}
void FireDancerSkill0::Close() { _range->Object().SetActive(false); }
void FireDancerSkill0::HandleTrigger(BaseUnit* unit) {
    if (unit->IsDead() || unit->IsType(UnitType::FLY)) return;
    SkillKit::Burn(unit, damage, burnTime, enemy.Get(), {.interval = interval});
}

void DervishSkill0::OnHit() {
    ForAllInReach(LayerConstants::ENEMY_ONLY, {this, &DervishSkill0::HandleTrigger});
}
// Works on the dervish's own side: debuffs are cleared first, then the haste share is turned into
// an attack speed increase that depends on the unit's wait between attacks.
void DervishSkill0::HandleTrigger(BaseUnit* unit) {
    if (unit->IsDead()) return;
    unit->RemoveAllEffectDebuff();
    constexpr int kMoonHowler = 28;  // is faster already, and gains from what it has
    const float wait = unit->id == kMoonHowler ? unit->attackTime : unit->maxAttackTime;
    SkillKit::Raise(unit, StatType::ATTACK_SPEED, StatsUtils::GetAttackSpeedIncrease(haste, wait), hasteTime,
                    {.by = enemy.Get()});
    SkillKit::ShowOn(EffectIdConstants::ENEMY_12_BUFF_ARMOR, unit, 1);
}

void EnemyHobgoblinSkill0::OnHit() {
    BaseUnit* victim = Victim();
    if (!victim) return;
    SkillKit::Stun(victim, stunTime);
    // The share is taken of maximum health, so wounds do not soften the blow: damage 50 and
    // healthPart 0.1 against 400 maximum health make 90.
    Strike(victim, damage + healthPart * victim->maxHealth, DamageType::PHYSICAL, AttackType::MELEE);
}

void EnemyMageSkill0::OnHit() { ForAllInReach(LayerConstants::ENEMY_ONLY, {this, &EnemyMageSkill0::Heal}); }
void EnemyMageSkill0::Heal(BaseUnit* unit) {
    // The unhurt are passed over, so the healing effect is not shown on them.
    if (unit->IsDead() || unit->maxHealth <= unit->health) return;
    // Healing travels as a hit with negative damage, here without an attacker: healing 30 is sent
    // as -30.
    unit->EventTakeDamage({-healing, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, unit});
    SkillKit::ShowOn(EffectIdConstants::ENEMY_HEALING, unit, 1, SkillKit::SizeOf(*unit));
}

void ZirozoArbalistSkill0::OnHit() {
    auto* shooter = dynamic_cast<ZirozoArbalist*>(enemy.Get());
    if (!shooter) return;
    // A shot target already chosen is kept; the current target merely fills the gap.
    if (!shooter->shotTarget) shooter->shotTarget = shooter->target;
    if (shooter->shotTarget) shooter->SkillAttack(damage);
}

void BarduckSkill0::OnHit() {
    ForAllInReach(LayerConstants::ALLY_ONLY, {this, &BarduckSkill0::HandleTrigger});
}
void BarduckSkill0::HandleTrigger(BaseUnit* unit) {
    SkillKit::Stun(unit, stunTime);
    Strike(unit, damage, DamageType::DIRECT, AttackType::RANGED);
}

bool HaroldSkill0::CanBeCast() const {
    return AnimatedSkill::CanBeCast() && enemy->target && enemy->target->IsValidTarget();
}
void HaroldSkill0::OnHit() {
    // The target takes this blow and, if it stands within reach, the blast as well: damage 100
    // then comes to two hits of 100. It is checked again because it may have gone since CanBeCast.
    if (enemy->target) Strike(enemy->target.Get(), damage, DamageType::DIRECT, AttackType::AOE);
    ForAllInReach(LayerConstants::ALLY_ONLY, {this, &HaroldSkill0::HandleTrigger});
}
void HaroldSkill0::HandleTrigger(BaseUnit* unit) {
    Strike(unit, damage, DamageType::DIRECT, AttackType::AOE);
    // The stun follows the damage, so those whom the blast kills are not stunned.
    if (!unit->IsDead()) SkillKit::Stun(unit, stunTime);
}

void HaroldSkill1::OnHit() { ForAllInReach(LayerConstants::ALLY_ONLY, {this, &HaroldSkill1::HandleTrigger}); }
void HaroldSkill1::HandleTrigger(BaseUnit* unit) {
    Strike(unit, kKnockOutDamage, DamageType::KO, AttackType::AOE);
}

void EnemyWizardSkill0::OnHit() {
    BulletSpawner* pool = BulletSpawner::Instance();
    // The target that CanBeCast saw may be gone by the time the animation reaches the hit.
    if (!enemy->target || !pool) return;
    auto* beam = pool->TakeBullet<BulletSkillWizard>(BulletIdConstants::ENEMY_WIZARD_SKILL_BULLET);
    if (!beam) return;
    beam->SetData(damage, enemy.Get(), enemy->target.Get(), {1, leapDamage, leaps, leapRange});
}

// ---- passive skills ----

void GoblinArcherSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnDealDamage += {this, &GoblinArcherSkill0::HandleOnDealDamage};
}
void GoblinArcherSkill0::HandleOnDealDamage(const Hit& hit) {
    // Healings and empty hits, blows that are not ranged, and hits on the dead cannot poison. They
    // leave before the roll, so they use up no throw of battleDice.
    if (hit.damage <= 0 || hit.attackType != AttackType::RANGED || hit.target->IsDead()) return;
    if (!RandomUtils::RollChance(poisonChance, battleDice)) return;
    SkillKit::Show(EffectIdConstants::GOBLIN_ARCHER_BAD_SAUSAGE, hit.target->Position());
    const auto* slow = BaseData::Instance().GetTableRow<TableKind::POISON_AFFECT_STAT_DATA>(0);
    // Without the table row the poison still works, but slows neither walking nor attacks.
    SkillKit::Poison(hit.target, poison, poisonTime, enemy.Get(),
                     {.slower = slow ? slow->reduceMoveSpeedPercent : 0,
                      .slowerAttacks = slow ? slow->reduceAttackSpeedPercent : 0});
}

void GoblinRiderSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnGetKilled += {this, &GoblinRiderSkill0::HandleOnDead};
}
namespace {
// What the archer needs to know of its rider, who may be back in the pool when it jumps off.
struct FallenRider {
    Vec2 position;
    int gate = 0, currentPoint = 0;
    Ref<const Lane> path;
    float health = 0, damage = 0, armor = 0, resistance = 0, moveSpeed = 0;  // increases
};

// The rider is taken by value, so the routine owns its copy across the wait, whatever becomes of
// the unit meanwhile.
Routine IESpawnGoblinArcher(FallenRider rider) {
    co_await Seconds(1);
    constexpr int kGoblinArcher = 0;
    // Looked up after the wait, not before it, so that a spawner gone by then ends the routine
    // quietly.
    EnemySpawner* pool = EnemySpawner::Instance();
    if (!pool) co_return;
    const bool isArena = BattleMode::Current().isArena;
    SkillKit::Show(EffectIdConstants::GRANDO_DIE_EFFECT, rider.position, 1);
    BaseEnemy* archer = pool->TakeEnemy(kGoblinArcher, rider.health, rider.damage, rider.armor,
                                        rider.resistance, isArena ? 0 : rider.moveSpeed);
    if (!archer) co_return;
    if (isArena) {
        // JoinArena announces the new enemy itself; going on to the lines below would announce it
        // a second time and put it on a lane.
        archer->JoinArena(rider.position, 5);
        co_return;
    }
    EventManager::OnNewEnemySpawned(archer);
    const MapController* map = MapController::Instance();
    archer->gate = rider.gate;
    // With a map the archer takes lane 1 of the rider's gate, whichever lane the rider was on; the
    // rider's own lane serves when there is no map. PutOnLane then sets it where the rider fell,
    // with the same waypoint index.
    archer->Init(map ? &map->LaneOf(rider.gate, 1) : rider.path.Get());
    archer->PutOnLane(rider.currentPoint, rider.position);
    archer->EndHiding();
}
}  // namespace

void GoblinRiderSkill0::HandleOnDead(const Hit&) {
    const BaseEnemy& rider = *enemy;
    SkillKit::Show(EffectIdConstants::GOBLIN_RIDER_CARROT, rider.Position());
    // Started on the world rather than on the rider, who is dying, and with everything copied now.
    World::Instance().Start(IESpawnGoblinArcher(
        {rider.Position(), rider.gate, rider.currentPoint, rider.ownLane, rider.HealthIncrease,
         rider.DamageIncrease, rider.ArmorIncrease, rider.ResistanceIncrease, rider.MoveSpeedIncrease}));
}

void ZirozoSpearmanSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnTakeDamage += {this, &ZirozoSpearmanSkill0::HandleOnTakeDamage};
    enemy->OnGetKilled += {this, &ZirozoSpearmanSkill0::ExpireEffect};
}
void ZirozoSpearmanSkill0::ReadRow(const SkillData& dataSkill) {
    BaseSkillEnemy::ReadRow(dataSkill);
    isReady = isActive = false;
}
void ZirozoSpearmanSkill0::HandleOnTakeDamage(const Hit&) {
    // The hit is still to be applied.
    TimerService::Instance().Invoke(this, &ZirozoSpearmanSkill0::LookAtHealth, 0.01f);
}
void ZirozoSpearmanSkill0::LookAtHealth() {
    const bool isHurt = enemy->health < enemy->maxHealth * hurtBelow;
    // Acts when the limit is crossed, not at each hit. With 200 maximum health and hurtBelow 0.3
    // the limit is 60: falling to 59 hastes him once, and further hits change nothing. A recovery
    // is noticed at the next hit, since nothing else calls this.
    if (enemy->IsDead() || isHurt == isActive) return;
    isActive = isHurt;
    if (isHurt) {
        SkillKit::Show(EffectIdConstants::SPEARMAN_OLIVE, enemy->Position());
        effectAttackSpeed =
            SkillKit::RaiseByPart(enemy.Get(), StatType::ATTACK_SPEED, haste, hasteTime, {.by = enemy.Get()});
    } else if (effectAttackSpeed) {
        effectAttackSpeed->Expire();
    }
}
// Death ends the haste at once and clears the flag, so that being hurt in another life can trigger
// it afresh.
void ZirozoSpearmanSkill0::ExpireEffect(const Hit&) {
    isActive = false;
    if (effectAttackSpeed) effectAttackSpeed->Expire();
}

void RattlewingSkill0::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnTakeDamage += {this, &RattlewingSkill0::HandleOnTakeDamage};
}
void RattlewingSkill0::HandleOnTakeDamage(const Hit&) {
    auto* flier = dynamic_cast<Rattlewing*>(enemy.Get());
    if (!flier || flier->IsDead()) return;
    flier->PlaySoundSkill();
    // The effect marks the start of the slow gait; hits during it do not show it again.
    if (!flier->usesSkillGait) SkillKit::Show(EffectIdConstants::RATTLEWING_CUTLERY, flier->Position());
    if (const LifeRef<SlowEffect> slow = SkillKit::Slow(flier, slowPercent, slowTime))
        slow->expired += {this, &RattlewingSkill0::EndSlow};
    // Asks the unit instead of assuming success, so a slow that did not take hold leaves the gait
    // as it was.
    flier->usesSkillGait = flier->HasEffect<SlowEffect>();
}
// Another slow may still be on the unit when this one expires, and then the gait stays.
void RattlewingSkill0::EndSlow() {
    if (auto* flier = dynamic_cast<Rattlewing*>(enemy.Get()))
        flier->usesSkillGait = flier->HasEffect<SlowEffect>();
}
