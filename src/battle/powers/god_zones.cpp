/*
 * Runs four areas that act on the units inside them. The ice and the lightning wait after Init for
 * the animation event "powerup", whose BreakOut opens the area or starts the strikes; the other
 * two go to work from Init through Launch. OnMeet and OnLeave put effects on units and take them
 * off. What happens later runs in routines, which hold a victim by LifeRef and test him again
 * after the wait.
 */
#include "battle/powers/god_zones.h"

#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "data/formulas/random_utils.h"
#include "data/names/animation_names.h"
#include "engine/animation/sprite_animator.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(FrostNova);
REGISTER_COMPONENT(Jupiter);
REGISTER_COMPONENT(NyxStrikes);
REGISTER_COMPONENT(SolWard);

void GodZone::Describe(Type<GodZone>& t) {
    t.Base<ZoneBullet>();
    t.Field("sfx", &GodZone::sfx);
}

void GodZone::OnWake() {
    ZoneBullet::OnWake();
    myAnim->event += {this, &GodZone::HandleEvent};
}

void GodZone::HandleEvent(std::string_view name) {
    if (name == "powerup") BreakOut();
}

void GodZone::MakeImpact(Vec2) { SoundManager::Instance().PlaySound(sfx); }

// ---- Glacia ----

void FrostNova::Describe(Type<FrostNova>& t) {
    t.Base<GodZone>();
    t.Field("breakSound", &FrostNova::breakSound);
    t.Field("myEffect", &FrostNova::myEffect);
    t.Field("poisonEffect", &FrostNova::poisonEffect);
    t.Field("slowTime", &FrostNova::slowTime);
    t.Field("slowStunTime", &FrostNova::slowStunTime);
    t.Field("slowPercent", &FrostNova::slowPercent);
    t.Field("frozenTime", &FrostNova::frozenTime);
}

void FrostNova::Init(float time, float slowStun, float slow, float frozen, float damagePerSecond,
                     float bonusStunned, bool isMute) {
    slowTime = time;
    slowStunTime = slowStun;
    slowPercent = slow;
    frozenTime = frozen;
    damagePerSec = damagePerSecond;
    extraWhileStunned = bonusStunned;
    // Kept before the first sound, since it silences both that one and the one in BreakOut.
    // OnDisable clears it for the next use.
    muteSound = isMute;
    if (!muteSound) MakeImpact(Position());
    myAnim->SetTrigger(Anim::IDLE);
}

// Takes the numbers and muteSound as they stand, so whoever wants others must set them before the
// call.
void FrostNova::Init() {
    if (!muteSound) MakeImpact(Position());
    area->Begin();
    FadeAfter(slowTime);
}

void FrostNova::BreakOut() {
    if (breakSound && !muteSound) SoundManager::Instance().PlaySound(breakSound);
    // The Init without arguments may have opened the area already, and it is not begun twice.
    if (!area->IsOpen()) area->Begin();
    FadeAfter(slowTime);
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
}

// It stays open while it melts.
void FrostNova::Fade() {
    myAnim->SetTrigger(Anim::EFFECT_FADE);
    ReturnBullet(fadeTime);
}

void FrostNova::OnMeet(BaseUnit* unit) {
    SkillKit::Slow(unit, slowPercent, slowTime, EffectIdConstants::SLOW_GLACIA);
    if (damagePerSec > 0)
        SkillKit::Poison(unit, damagePerSec, slowTime, nullptr,
                         {.effectId = poisonEffect, .damageType = DamageType::MAGIC});
    // Others who walk in are slowed and poisoned, but only enemies are exposed and frozen.
    if (!dynamic_cast<BaseEnemy*>(unit)) return;
    // One second longer than the slowing: 4 seconds for a slowTime of 3. OnLeave may end it
    // sooner, and a freeze sets it anew.
    unit->ExposeWhileStunned(extraWhileStunned, slowTime + 1);
    Start(IEFrozen(unit, slowStunTime));
}

// With a wait of 1 and a frozenTime of 2, an enemy who enters at 0 and stands inside at 1 is
// frozen until 3. Only the moment after the wait counts, so stepping out and back in between does
// not spare him.
Routine FrostNova::IEFrozen(LifeRef<BaseUnit> victim, float time) {
    co_await Seconds(time);
    if (!victim || !victim->IsValidTarget() || !area->IsInside(victim.Get())) co_return;
    SkillKit::Freeze(victim.Get(), frozenTime, myEffect);
    victim->ExposeWhileStunned(extraWhileStunned, frozenTime);
}

void FrostNova::OnLeave(BaseUnit* unit) {
    if (!dynamic_cast<BaseEnemy*>(unit) || unit->isDead) return;
    // A frozen enemy keeps his exposure, which IEFrozen has timed to the ice; for the rest it ends
    // at the edge of the zone.
    if (!unit->HasEffect(myEffect)) unit->EndExposure();
    unit->RemoveEffect(EffectIdConstants::SLOW_GLACIA);
    if (damagePerSec > 0) unit->RemoveEffect(poisonEffect);
}

// ---- Jupiter ----

void Jupiter::Describe(Type<Jupiter>& t) {
    t.Base<GodZone>();
    t.Field("lightningEffect", &Jupiter::lightningEffect);
    t.Field("strikeSound", &Jupiter::strikeSound);
}

void Jupiter::Init(Vec2 position, int strikes, float strike, float bonusPerKill, DamageType type,
                   float killChance) {
    number = strikes;
    damageBonusPerKill = bonusPerKill;
    killPercent = killChance;
    // A storm used before still holds its old values. Old kills would strengthen the new strikes,
    // and a flag left true would keep BreakOut from starting them.
    numberKill = 0;
    isSpawning = false;
    Launch({.damage = strike, .damageType = type, .point = position});
}

void Jupiter::BreakOut() {
    // The flag is read and set in one step, so a repeated event does not start a second series.
    if (!std::exchange(isSpawning, true)) Start(SpawnLightnings(number));
}

// There is a wait after each strike, the last included: 10 strikes take about a second before the
// fading begins. With none it fades at once.
Routine Jupiter::SpawnLightnings(int strikes) {
    for (int i = 0; i < strikes; ++i) {
        SpawnLightning();
        co_await Seconds(0.1f);
    }
    Fade();  // meanwhile the last strike still tells its kills
}

// The places fill a square 3 wide around the storm, not a circle. With a radius of 1 for each
// strike, units up to 2.5 away along either axis can be hit.
void Jupiter::SpawnLightning() {
    const Vec2 offset{RandomUtils::RangeFloat(-1.5f, 1.5f, battleDice),
                      RandomUtils::RangeFloat(-1.5f, 1.5f, battleDice)};
    const Vec2 place = Object().WorldPosition() + offset;
    ShowEffect(lightningEffect, place);
    SkillKit::OpenCircle({.center = place, .radius = 1}, {this, &Jupiter::HandleDealDamage});
    SoundManager::Instance().PlaySound(strikeSound);
}

void Jupiter::HandleDealDamage(BaseUnit* unit) {
    // With a damage of 50, a bonus of 5 and 3 kills so far, the strike is 65.
    const float strike = damage + damageBonusPerKill * static_cast<float>(numberKill);
    // A boss is tested before the roll, so he takes the ordinary strike whatever the chance is.
    if (!unit->IsBoss() && RandomUtils::RollChance(killPercent, battleDice))
        shooter.Strike(HitWay::GetAttacked, unit, kKnockOutDamage, DamageType::KO, attackType);
    else
        shooter.Strike(HitWay::GetAttacked, unit, strike, damageType, AttackType::AOE);
    // Counted after the blow, so a kill strengthens the following blows, even those of the same
    // lightning, but not its own.
    if (damageBonusPerKill > 0 && unit->IsDead()) ++numberKill;
}

// ---- Nyx ----

void NyxStrikes::Describe(Type<NyxStrikes>& t) {
    t.Base<GodZone>();
    t.Field("markEffect", &NyxStrikes::markEffect);
    t.Field("strikeEffect", &NyxStrikes::strikeEffect);
    t.Field("strikeSound", &NyxStrikes::strikeSound);
}

void NyxStrikes::Init(float range, float time, float, float strike, float count, float doubleChance,
                      float reduceShare, float reduceTime) {
    number = count;
    doubleDamagePercent = doubleChance;
    reduceDamagePercent = reduceShare;
    reduceDamageTime = reduceTime;
    Launch({.damage = strike, .point = Position(), .time = time, .radius = range});
    Start(IEApply());
}

Routine NyxStrikes::IEApply() {
    // The area has this long to gather those in range. It is closed before it is read, so later
    // comers are not chosen.
    co_await Seconds(0.2f);
    area->Close();
    std::vector<LifeRef<BaseUnit>> units = area->Inside();
    // Units that are gone must be dropped first, because the sorting reads the health of each
    // without a test.
    std::erase_if(units, [](const LifeRef<BaseUnit>& unit) { return !unit; });
    std::stable_sort(units.begin(), units.end(), [](const LifeRef<BaseUnit>& a, const LifeRef<BaseUnit>& b) {
        return a->health > b->health;
    });
    // The number is a float and a fraction counts as one more: 2.5 marks three. For 2 and healths
    // of 80, 200 and 120, those with 200 and 120 are marked.
    for (size_t i = 0; static_cast<float>(i) < number && i < units.size(); ++i) {
        // The mark is laid for as long as the blow waits, so the two threes belong together.
        Lay(markEffect, units[i].Get(), 3);
        Start(IEDealDamage(units[i], 3));
    }
}

Routine NyxStrikes::IEDealDamage(LifeRef<BaseUnit> unit, float delayTime) {
    co_await Seconds(delayTime);
    if (!unit) co_return;
    if (reduceDamagePercent > 0)
        SkillKit::LowerByPart(unit.Get(), StatType::DAMAGE, reduceDamagePercent, reduceDamageTime,
                              {.kind = EFFECT_TYPE::REDUCE_DAMAGE});
    // Luck and rank cancel out: 100 becomes 200 on a lucky roll, 50 against a boss, and 100 again
    // for a lucky roll against a boss.
    float strike = damage;
    if (RandomUtils::RollChance(doubleDamagePercent, battleDice)) strike *= 2;
    if (unit->IsBoss()) strike /= 2;
    if (!unit->IsDead()) ShowEffect(strikeEffect, unit->Position() + unit->DrawnShift());
    SoundManager::Instance().PlaySound(strikeSound);
    unit->EventGetAttacked({strike, DamageType::DIRECT, AttackType::AOE, nullptr, unit.Get()});
}

// ---- Sol ----

void SolWard::Describe(Type<SolWard>& t) {
    t.Base<GodZone>();
    t.Field("buffEffect", &SolWard::buffEffect);
}

void SolWard::Init(float range, float time, float damageBonus, float speedBonus, float rangeBonus) {
    // All numbers are stored before Launch, because OnMeet reads them for the towers that the area
    // finds.
    liveTime = time;
    damagePercent = damageBonus;
    attackSpeedPercent = speedBonus;
    bonusRange = rangeBonus;
    Launch({.point = Position(), .time = time, .radius = range});
}

void SolWard::OnMeet(BaseUnit* unit) {
    if (!dynamic_cast<BaseTower*>(unit)) return;
    // Taken off first, so a tower under a second ward carries one set of bonuses, with the numbers
    // and time of the newer ward.
    for (EFFECT_TYPE type : {EFFECT_TYPE::SOL_ATTACK_SPEED, EFFECT_TYPE::SOL_DAMAGE, EFFECT_TYPE::SOL_RANGE})
        unit->RemoveEffect(type);
    if (const auto light = Lay<TwoStageDynamicEffect>(buffEffect, unit, liveTime)) light->SetEffectSize(1);
    SkillKit::RaiseByPart(unit, StatType::ATTACK_SPEED, attackSpeedPercent, liveTime,
                          {.kind = EFFECT_TYPE::SOL_ATTACK_SPEED});
    SkillKit::RaiseByPart(unit, StatType::DAMAGE, damagePercent, liveTime, {.kind = EFFECT_TYPE::SOL_DAMAGE});
    // Range grows by a fixed amount, while speed and damage above grow by a share of their own
    // value.
    SkillKit::Raise(unit, StatType::ATTACK_RANGE, bonusRange, liveTime, {.kind = EFFECT_TYPE::SOL_RANGE});
}
