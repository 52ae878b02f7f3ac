/*
 * Carries a tower's troop from the pool through its fights and back. Init begins a life, resets
 * the skills and hooks up life steal; OnDeath leaves the body lying for a while, then
 * ReturnSoldier pools it and asks the tower for a replacement. Entry i of myOwnSkill holds the
 * state of skills[i], and casting, upgrades and cooldowns all go through that pairing. While
 * locked, a troop has its fighting flags cleared and its sight switched off until a timer frees
 * it.
 */
#include "battle/soldiers/soldier.h"

#include "battle/effects/dynamic_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/soldiers/troop_tower.h"
#include "data/names/animation_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pool_ids.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Soldier);

void Soldier::Describe(Type<Soldier>& t) {
    t.Base<Blocker>();
    t.Field("myOwnSkill", &Soldier::myOwnSkill);
}

// ---- its life ----

void Soldier::Init(TroopTower* troopTower, Vec2 firstPos, int variation) {
    homeTower = troopTower;
    BeginLife(firstPos, variation);
    SetSkillData();
    // Taken off before it is added, so that a second Init cannot leave it subscribed twice and
    // heal twice for one hit.
    OnDealDamage -= {this, &Soldier::StealLife};
    OnDealDamage += {this, &Soldier::StealLife};
    // Keeps the longest of the melee clips; UpdateAttackAnimationSpeed measures the attack time
    // against it.
    for (std::string_view name : {ATTACK_MELEE1_NAME, ATTACK_MELEE2_NAME, ATTACK_MELEE3_NAME})
        _attackAnimationLength = std::max(_attackAnimationLength, GetAnimationLength(name));
    if (troopTower) lifeSteal = MaxLifeSteal = troopTower->lifeSteal;
}

// Copies the tower's present values next to its maxima, so a troop trained during a boost starts
// with the boost. Without a tower nothing changes.
void Soldier::CopyTowerData(const BaseTower* tower) {
    if (!tower) return;
    maxHealth = tower->maxHealth;
    health = maxHealth;  // it has just been trained
    // What is lent to the tower at the moment is lent to it, too: the end of it counts for all.
    maxMoveSpeed = tower->maxMoveSpeed, moveSpeed = tower->moveSpeed;
    maxAttackTime = tower->maxAttackTime;
    maxArmor = tower->maxArmor, armor = tower->armor;
    maxResistance = tower->maxResistance, resistance = tower->resistance;
    minDamage = tower->minDamage, maxDamage = tower->maxDamage;
    minRangedDamage = tower->minRangedDamage, maxRangedDamage = tower->maxRangedDamage;
    maxAttackRange = tower->maxAttackRange, attackRange = tower->attackRange;
    maxCritChance = tower->maxCritChance, critChance = tower->critChance;
    maxCritDamage = tower->maxCritDamage, critDamage = tower->critDamage;
    maxRegenRate = tower->maxRegenRate, regenRate = tower->regenRate;
    pastLimits = tower->pastLimits;
    SetAttackTime(tower->attackTime);
}

void Soldier::InitBaseTowerData(const BaseTowerData* data, int levelUpgrade, int levelUpgradeStarPurple) {
    if (!data) return;
    // Starts from the totals for the tower's id and both upgrade levels, not from the values of a
    // tower on the field. Damage goes into the Init fields rather than into minDamage and
    // maxDamage.
    const UnitStats stats = data->GetTotals(data->id, levelUpgrade, levelUpgradeStarPurple);
    maxHealth = stats.health;
    maxMoveSpeed = stats.moveSpeed;
    maxAttackTime = stats.attackTime;
    maxArmor = stats.armor;
    maxResistance = resistance = stats.resistance;
    minDamageInit = stats.minDamage, maxDamageInit = stats.maxDamage;
    minRangedDamageInit = stats.minRangedDamage, maxRangedDamageInit = stats.maxRangedDamage;
    maxAttackRange = stats.attackRange;
    maxCritChance = stats.critChance;
    maxCritDamage = stats.critDamage;
    maxRegenRate = stats.hpRegen;
}

void Soldier::OnUpgradeFrom(Soldier* oldSoldier) {
    if (!oldSoldier) return;
    // The place at the flag is taken over in every case, even from a fallen or locked troop; the
    // position and the fight are not.
    soldierRallyModule.TakeOverPlace(oldSoldier->soldierRallyModule.rallyPoint);
    const AI_STATE state = oldSoldier->myState();
    if (state == AI_STATE::DIE || state == AI_STATE::LOCKING) return;
    SetPosition(oldSoldier->Position());
    if (state == AI_STATE::RALLY) {
        SetDirection(oldSoldier->Direction());
    } else if (state == AI_STATE::ATTACK) {
        // Watching is switched on before the ATTACK state, as the new troop joins a fight that is
        // already under way.
        WatchForEnemies(true);
        SetMyState(AI_STATE::ATTACK);
        BaseEnemy* enemy = oldSoldier->TargetEnemy();
        // Keeps the old role: a helper goes on helping, since the enemy may be held by another
        // troop, and a blocker goes on blocking.
        oldSoldier->isHelping ? HelpAgainst(enemy) : BlockEnemy(enemy);
    }
}

void Soldier::OnSell() {
    // Only the troop that holds the enemy cancels the fight; a helper leaves without doing so.
    if (target && !isHelping) OnCancelCombat();
    SellSkills();
}

void Soldier::OnDeath() {
    SetDeathState();
    PlayDieSound();
    SkillKit::Show(EffectIdConstants::ENEMY_DEAD_EXPLODE, Position());
    // The fade and the return share this time, so the body is not pooled before it has had its
    // three seconds.
    constexpr float kLying = 3;
    FadeAwayIn(kLying);
    TimerService::Instance().Invoke(this, &Soldier::ReturnSoldier, kLying);
}

void Soldier::PlayDieSound() { SoundManager::Instance().PlayBarrackDie(); }

void Soldier::ReturnSoldier() {
    // Effects and the life steal hook are removed before the troop goes back, so that its next
    // life does not inherit them.
    RemoveAllEffect();
    OnDealDamage -= {this, &Soldier::StealLife};
    ReturnToPool();
    // homeTower is read after the return to the pool, so an override of ReturnToPool must leave it
    // set or nobody replaces the fallen.
    if (homeTower) homeTower->ReplaceFallen(this);
}

void Soldier::ReturnToPool() {
    // Without a spawner the object is just switched off.
    if (SoldierSpawner* pool = SoldierSpawner::Instance())
        pool->ReturnSoldier(this);
    else
        Object().SetActive(false);
}

// ---- skills ----

void Soldier::SkillAttack() {
    // The first castable skill in list order wins, and one call starts at most one. Only its clip
    // starts here: a TriggeredSkill acts later, at the event named by the trigger. If none can be
    // cast, nothing is held and the caller may go on to a normal attack.
    for (size_t i = 0; i < myOwnSkill.size(); ++i) {
        if (!CheckSkillCondition(static_cast<int>(i))) continue;
        SetAnimation(myOwnSkill[i].skill->trigger, false, IDLE_NAME, true);
        return HoldAttack(attackTime);
    }
}

void Soldier::AskForClips(ClipNeeds& needs) const {
    Blocker::AskForClips(needs);
    for (const SkillState& own : myOwnSkill)
        if (own.skill && !own.skill->trigger.empty()) needs.Clip(own.skill->trigger, own.skill->trigger);
}

bool Soldier::CheckSkillCondition(int index) const {
    const SkillState& own = myOwnSkill[static_cast<size_t>(index)];
    // Level -1 stands for a skill not bought yet and 0 for its first level. The index is not
    // checked here, so it must lie within myOwnSkill.
    return own.skill && own.skill->myType != TowerSkillTable::PASSIVE && !isSilent && own.level >= 0 &&
           own.isReady;
}

void Soldier::SetSkillData() {
    skills.clear();
    // Skills are paired with entries by the order in which they are found, so reordering them on
    // the object changes which data each one gets.
    Object().ForEach<SoldierSkill>([this](SoldierSkill& skill) { skills.push_back(&skill); }, true);
    if (skills.size() != myOwnSkill.size()) {
        Log::Error("[Soldier] " + PlaceOf(this) + " needs one SoldierSkill for each entry of myOwnSkill");
        // Cut to the shorter length, so the loop below never reads past myOwnSkill: three skills
        // with two entries leave two.
        skills.resize(std::min(skills.size(), myOwnSkill.size()));
    }
    // Every life starts with nothing bought and nothing cooling down; this must precede BelongTo,
    // which is handed the entries.
    for (SkillState& own : myOwnSkill) own.level = -1, own.isReady = true;
    // The skills receive pointers into myOwnSkill, so resizing that vector afterwards would leave
    // them dangling wherever they are kept.
    for (size_t i = 0; i < skills.size(); ++i) skills[i]->BelongTo(this, &myOwnSkill[i], myOwnSkill[i].skill);
}

void Soldier::UpgradeSkill(int index, int level) {
    if (index < 0 || index >= static_cast<int>(skills.size())) return;
    SkillState& own = myOwnSkill[static_cast<size_t>(index)];
    // Levels count from zero: with a MaxLevel of 3, a request for 5 becomes 2. The level is stored
    // even for a dead troop, whose skill is not told.
    own.level = std::min(level, TowerSkillTable::MaxLevel - 1);
    // The skills of a fallen troop have stopped listening, and stay so.
    if (!isDead) skills[static_cast<size_t>(index)]->UpgradeSkill(this, &own, own.skill);
}

void Soldier::SellSkills() {
    for (SoldierSkill* skill : skills) skill->OnSell();
}

Routine Soldier::StartCooldown(int index) {
    SkillState& own = myOwnSkill[static_cast<size_t>(index)];
    own.isReady = false;
    // The wait is chosen once, by the level at the start, so an upgrade during it does not shorten
    // it. An unbought skill at -1 uses the first entry.
    co_await Seconds(own.skill->cooldown[static_cast<size_t>(std::max(own.level, 0))]);
    // Looked up again by index after the wait instead of through the reference taken before it.
    myOwnSkill[static_cast<size_t>(index)].isReady = true;
}

void Soldier::SetAnimation(std::string_view name, bool loop, std::string_view animEnd, bool loopAnimEnd) {
    Blocker::SetAnimation(name, loop, animEnd, loopAnimEnd);
    // Sent after the base has taken the clip, for each call, repeated or idle ones included. The
    // follow-up clip in animEnd is not announced here.
    animationStarted(name);
}

// ---- blows ----

std::string_view Soldier::RandomMeleeAnimation() {
    return RandomUtils::RollChance(0.5f, battleDice) ? ATTACK_MELEE1_NAME : ATTACK_MELEE2_NAME;
}

void Soldier::Attack() {
    if (target) {
        // Marks the hit as melee before the base carries out the attack. Without a target only the
        // sound below is played.
        _attackType = AttackType::MELEE;
        BaseUnit::Attack();
        UpdateHomeTower(target.Get());
    }
    SoundManager::Instance().PlayBarrackCast();
}

// Half as much again as the tower's rally range: 2 gives 3. A troop without a tower gets 0.
float Soldier::StrikeBackRange() const { return homeTower ? 1.5f * homeTower->rallyRange : 0; }

float Soldier::GetModifyDealDamage(const Hit& hit) {
    return Penetrate(hit, armorPenetrate, resistancePenetrate);
}

void Soldier::StealLife(const Hit& hit) {
    if (lifeSteal <= 0 || IsDead()) return;
    // Healing is damage below zero: a lifeSteal of 0.1 on a hit of 50 gives -5. The dead are
    // turned away above, so a late hit cannot heal them.
    TakeDamage({-lifeSteal * hit.damage, DamageType::DIRECT, AttackType::DAMAGE_OVER_TIME, nullptr, this});
    Lay(EffectIdConstants::REGEN_2, this, attackTime * 2 / 3);
}

void Soldier::UpdateAttackAnimationSpeed() {
    // Falls back on maxAttackTime while attackTime is not set. The clip is sped up only when it is
    // longer than the attack: 1.5 seconds of clip in 1 second plays at 1.5.
    const float seconds = attackTime > 0 ? attackTime : maxAttackTime;
    if (seconds > 0 && seconds < _attackAnimationLength)
        AttackAnimationSpeed = _attackAnimationLength / seconds;
    SetAttackAnimationSpeed(AttackAnimationSpeed);
}

// ---- locked ----

void Soldier::LockFor(float duration) {
    // Without this check a lock would overwrite DIE, and EndLocking would then put the dead troop
    // back to NONE.
    if (currentAIState == AI_STATE::DIE) return;
    currentAIState = AI_STATE::LOCKING;
    SetAnimation(IDLE_NAME, true);
    TimerService::Instance().Invoke(this, &Soldier::EndLocking, duration);
}
void Soldier::EndLocking() {
    // The timer may go off after the troop has died or changed state in another way; that state
    // must stand.
    if (currentAIState != AI_STATE::LOCKING) return;
    currentAIState = AI_STATE::NONE;
    target = nullptr;
    WatchForEnemies(true);  // it may have been on its way, seeing nobody
}
void Soldier::ExecuteLockingState() {
    // Clears whatever would let the troop strike, help or count as in place; after the lock it has
    // to find its opponent and its footing anew.
    canAttack = readyToAttack = isHelping = isInPlaceToFight = isAtTaunter = false;
    SwitchSightCircle(false);
}

std::string Soldier::MyName() const {
    const BaseTower* troopTower = homeTower.Get();
    return troopTower ? troopTower->MyName() : myName;
}

std::string Soldier::GetUnitTagKey() const {
    // Dragons share one tag, while other troops get one by id: id 3 puts a 3 after SOLDIER_TAG.
    if (homeTower && homeTower->GetTowerType() == TowerType::Dragon)
        return std::string(LocalizeKey::DRAGON_TAG);
    return std::string(LocalizeKey::SOLDIER_TAG) + std::to_string(id);
}
