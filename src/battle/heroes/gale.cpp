/*
 * Runs a melee hero who leaps, lands killing blows, strengthens nearby troops and stomps. The leap
 * and the stomp begin in PlaySkill but do their harm later, when the animation event reaches
 * HandleTriggerEvent. The killing blow and the stomp's count hang on the hero's attack and damage
 * events, which SetData subscribes to. Much of it is measured by his maxHealth, which GaleSkill2
 * raises for each barrack in range, so barracks also strengthen the leap, the stomp and the chance
 * of a killing blow.
 */
#include "battle/heroes/gale.h"

#include "battle/effects/companion_effects.h"
#include "battle/effects/skill_steps.h"
#include "battle/map/camera_controller.h"
#include "battle/soldiers/troop_tower.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "data/names/pool_ids.h"
#include "engine/physics/ground.h"
#include "framework/sound/sound_manager.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(Gale);
REGISTER_COMPONENT(GaleSkill0);
REGISTER_COMPONENT(GaleSkill1);
REGISTER_COMPONENT(GaleSkill2);
REGISTER_COMPONENT(GaleSkill3);

std::string_view Gale::GetAnimationName(AnimationType type) {
    return type == AnimationType::MELEE_ATTACK ? EitherOf(ATTACK_MELEE2_NAME, ATTACK_MELEE1_NAME)
                                               : BaseHero::GetAnimationName(type);
}

// ---- the leap ----

void GaleSkill0::Describe(Type<GaleSkill0>& t) {
    t.Base<BaseSkillHero>();
    t.Field("audioClip", &GaleSkill0::audioClip);
    t.Field("impactEffect", &GaleSkill0::impactEffect);
}

void GaleSkill0::SetData(int level) {
    BaseSkillHero::SetData(level);
    if (!IsReady) return;
    range = Param("range");
    damage = Param("damage");
    healthPercent = Percent("health_percent");
    stunTime = Param("stun_time");
    region = Param("region");
}

// The cooldown and the animation start before the ground is checked, so a cast on an obstacle is
// still spent: he swings where he stands.
void GaleSkill0::PlaySkill(Vec2 position, const std::vector<BaseUnit*>& targets) {
    BaseSkillHero::PlaySkill(position, targets);
    const std::string_view animation = myHero->GetAnimationName(AnimationType::SKILL0);
    myHero->SetTriggerAnim(animation, false, IDLE_NAME);
    myHero->PlaySkillSound(0);
    StartCooldown();
    StartEndSkillCoroutine(myHero->GetDurationAnim(animation), true);
    SoundManager::Instance().PlaySound(audioClip);
    // Where nobody can stand he does not land.
    if (Ground::IsObstacle(position)) return;
    constexpr float kFlight = 0.8f;  // a moment before the hammer comes down
    BaseHeroMovementModule& move = *myHero->movementModule;
    // The rally point moves with him; otherwise his post would still be the place he leapt from.
    move.RallyPoint = position;
    // Speed is chosen so that any distance takes 0.8 seconds: a leap of 4 units goes at 5 units a
    // second.
    move.Move(position, Distance(myHero->Position(), position) / kFlight, HeroMoveType::NOT_AI, {});
}

void GaleSkill0::HandleTriggerEvent(std::string_view name) {
    if (name != SKILL1_NAME || myHero->isDead) return;
    // The circle is centred on where he is when the event comes, not on the chosen place, so it
    // also fits a cast that did not move him.
    Steps::OpenCircle({myHero->Position(), region}, {this, &GaleSkill0::DealDamage});
    if (impactEffect > 0) Steps::Show(impactEffect, myHero->Position());
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

void GaleSkill0::DealDamage(BaseUnit* unit) {
    Steps::Stun(unit, stunTime);
    // His own size counts: damage 50 with 400 maxHealth and a part of 0.1 deals 90.
    unit->EventGetAttacked({damage + myHero->maxHealth * healthPercent, DamageType::DIRECT,
                            AttackType::RANGED, myHero.Get(), unit});
}

void GaleSkill0::ActionEndSkill() {
    if (!myHero->isDead) myHero->OnCancelCombat();
}

// ---- the deadly blow ----

void GaleSkill1::SetData(int level) {
    BaseSkillHero::SetData(level);
    if (!IsReady) return;
    _triggerPercent = Percent("trigger_rate");
    _hpConvert = Param("hp_convert");
    _numberPercentConvert = Percent("convert_per");
    _hpBossPercent = Percent("hp_per");
    myHero->OnAttack -= {this, &GaleSkill1::HandleOnDealDamage};
    myHero->OnAttack += {this, &GaleSkill1::HandleOnDealDamage};
}

bool GaleSkill1::CheckCondition() {
    // This rolls the dice, so an extra call is an extra chance. The roll is skipped when the base
    // condition fails, and HandleOnDealDamage must refresh the bonus before it asks.
    return BaseSkillHero::CheckCondition() &&
           RandomUtils::GetBool(_triggerPercent + _totalTriggerBonus, rules);
}

void GaleSkill1::HandleOnDealDamage(const Hit& hit) {
    // With maxHealth 1000, a convert of 200 and 0.01 per step, the bonus is 5 * 0.01 = 0.05. A
    // convert of zero gives no bonus instead of a division by zero.
    _totalTriggerBonus = _hpConvert > 0 ? myHero->maxHealth / _hpConvert * _numberPercentConvert : 0;
    const bool isBlow = hit.attackType == AttackType::MELEE || hit.attackType == AttackType::AOE;
    // The blow itself has landed already.
    if (hit.damage <= 0 || !isBlow || hit.target->IsDead() || !CheckCondition()) return;
    // Marked as OTHER, so the killing blow does not itself pass the isBlow test and cannot lead to
    // another.
    Hit deadly{kKnockOutDamage, DamageType::KO, AttackType::OTHER, myHero.Get(), hit.target};
    if (hit.target->IsBoss())
        deadly.damage = hit.target->health * _hpBossPercent, deadly.damageType = DamageType::DIRECT;
    hit.target->EventGetAttacked(deadly);
    myHero->PlaySkillSound(1);
}

// ---- barracks ----

void GaleSkill2::Describe(Type<GaleSkill2>& t) {
    t.Base<BaseSkillHero>();
    t.Field("rangeSkill", &GaleSkill2::rangeSkill);
}

void GaleSkill2::SetData(int level) {
    BaseSkillHero::SetData(level);
    healthGiven = 0;  // it went with his old numbers
    _listBuffs.Close();
    rangeSkill->Object().SetActive(false);
    if (!IsReady) return;
    _hpBonusPercent = Percent("health_bonus");
    _attackBonus = Param("damage_bonus");
    _apsdBonusPercent = Percent("attack_speed_percent");
    _respawnBonus = Param("respawn_time");
    // Taken before the barracks are counted, so their bonus is reckoned from his plain health and
    // does not grow upon itself.
    _hpBaseCache = myHero->maxHealth;
    rangeSkill->Object().SetActive(true);
    _listBuffs.Open(*rangeSkill, myHero.Get(), {this, &GaleSkill2::Buff},
                    {.endsWithSilence = true, .changed = {this, &GaleSkill2::CountBarracks}});
}

// Barracks get a shorter wait for soldiers, soldiers get damage and attack speed, and other units
// get nothing. The effects have no useful end of their own, so each is handed to _listBuffs to
// keep.
void GaleSkill2::Buff(BaseUnit* unit) {
    using namespace EffectIdConstants;
    if (auto* barrack = dynamic_cast<BarrackTower*>(unit)) {
        _listBuffs.Keep(Lay<GaleReduceTimeSpawnSoldierEffect>(
            GALE_REDUCE_TIME_SPAWN_SOLDIER, unit,
            [&](auto& sooner) { sooner.SetDataEffect(_respawnBonus, barrack); }));
    } else if (dynamic_cast<Soldier*>(unit)) {
        _listBuffs.Keep(Steps::Raise(unit, StatType::DAMAGE, _attackBonus, UNCONTROL_LIFETIME,
                                     {.by = myHero.Get(), .effectId = GALE_SKILL_ATTACK}));
        _listBuffs.Keep(Steps::RaiseByPart(unit, StatType::ATTACK_SPEED, _apsdBonusPercent,
                                           UNCONTROL_LIFETIME,
                                           {.by = myHero.Get(), .effectId = GALE_SKILL_ATTACK_SPEED}));
    }
}

// Works out the whole bonus anew and applies the difference from what was given before. With a
// base of 1000 and 0.05 each, two barracks give 100; if one is lost, the new total is 50 and
// maxHealth drops by 50. Current health is cut to the new maximum but not raised with it.
void GaleSkill2::CountBarracks() {
    const float health =
        _hpBaseCache * _hpBonusPercent * static_cast<float>(_listBuffs.Count<BarrackTower>());
    myHero->maxHealth += health - std::exchange(healthGiven, health);
    myHero->health = std::min(myHero->health, myHero->maxHealth);
}

// ---- the stomp ----

void GaleSkill3::SetData(int level) {
    BaseSkillHero::SetData(level);
    const bool isLearned = IsReady;
    if (isLearned) {
        // One less, because the stomp itself is the last blow of the row: a stack of 5 needs four
        // blows gathered.
        _stack = Param("stack") - 1;
        _slowPercent = Percent("slow_percent");
        _healthPercent = Percent("health_percent");
        _timeExpire = Param("time_expire");
        myHero->OnDealDamage -= {this, &GaleSkill3::HandleOnDealDamage};
        myHero->OnDealDamage += {this, &GaleSkill3::HandleOnDealDamage};
    }
    // Even a learned skill starts unready: here IsReady means that the blows are gathered, and
    // HandleOnDealDamage sets it.
    IsReady = false;
    SetStackCurrent(0);
}

void GaleSkill3::SetStackCurrent(float value) {
    _stackCurrent = value;
    // Shown as a part of the whole, so 2 of 4 is 0.5; a zero _stack shows 0 rather than dividing
    // by it.
    myHero->ShowStack(_stack > 0 ? value / _stack : 0, Level >= 0);
}

void GaleSkill3::HandleOnDealDamage(const Hit& hit) {
    // The stomp strikes as AOE, so its own hits do not count towards the next one.
    if (hit.damage <= 0 || hit.attackType != AttackType::MELEE) return;
    if (!IsMaxStack()) SetStackCurrent(std::min(_stackCurrent + 1, _stack));
    if (IsMaxStack()) IsReady = true;
}

void GaleSkill3::PlaySkill() {
    BaseSkillHero::PlaySkill();
    const std::string_view animation = myHero->GetAnimationName(AnimationType::SKILL3);
    myHero->SetTriggerAnim(animation, false, IDLE_NAME);
    StartEndSkillCoroutine(myHero->GetDurationAnim(animation), false);
    IsReady = false;
    SetStackCurrent(0);
}

void GaleSkill3::HandleTriggerEvent(std::string_view name) {
    if (name == SKILL_PASSIVE3_NAME && !myHero->isDead)
        Steps::OpenCircle({.center = myHero->Position(), .radius = 1.5f, .time = 0.2f},
                          {this, &GaleSkill3::Stomp});
}

void GaleSkill3::Stomp(BaseUnit* unit) {
    // The circle stays open for 0.2 seconds, and he may die before the last unit is met.
    if (myHero->isDead) return;
    unit->EventGetAttacked(
        {myHero->maxHealth * _healthPercent, DamageType::PHYSICS, AttackType::AOE, myHero.Get(), unit});
    if (unit->IsDead()) return;
    Steps::Slow(unit, _slowPercent * 100, _timeExpire);
    Steps::Silence(unit, _timeExpire);
}
