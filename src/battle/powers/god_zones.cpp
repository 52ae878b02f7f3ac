#include "battle/powers/god_zones.h"

#include "battle/effects/affect_stat_effect.h"
#include "battle/effects/control_effects.h"
#include "battle/effects/damage_effects.h"
#include "battle/enemies/base_enemy.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "data/names/pool_ids.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(FrostNova);
REGISTER_COMPONENT(Jupiter);
REGISTER_COMPONENT(NixPowerBullet);
REGISTER_COMPONENT(SolWard);

namespace {
constexpr float kGather = 0.5f;  // from the call to the moment when the power breaks out
constexpr int kLightning = 401;  // effects with a look of their own
constexpr int kNyxMark = 402;
constexpr int kSolBuff = 403;
}  // namespace

// ---- Glacia ----

void FrostNova::Describe(Type<FrostNova>& t) {
    t.Base<ZoneBullet>();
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
    damageBonusStuningPercent = bonusStunned;
    muteSound = isMute;
    Init();
}

void FrostNova::Init() {
    if (!muteSound) SoundManager::Instance().PlayItemFreeze();
    Object().layer = LayerConstants::DEFAULT;
    InvokeProxy::Iinvoke().Invoke(this, &FrostNova::Open, kGather);
}

void FrostNova::Open() {
    Object().layer = LayerConstants::ENEMY_ONLY;
    if (CameraController* camera = CameraController::Instance()) camera->Shake();
    PushBulletToPool(slowTime + 1);
}

void FrostNova::OnMeet(BaseUnit* unit) {
    EffectSpawner& effects = *EffectSpawner::Instance();
    if (auto* slow = effects.GetEffect<SlowEffect>(EffectIdConstants::SLOW_GLACIA)) {
        slow->SetSlowData(slowPercent, slowTime, unit);
        slow->Init();
    }
    if (damagePerSec > 0 && !unit->isDead) {
        if (auto* poison = effects.GetEffect<PoisonEffect>(EffectIdConstants::POISON)) {
            poison->SetPoisonData(slowTime, unit->Position(), unit, 1, damagePerSec, 0, 0, DamageType::MAGIC);
            poison->Init();
        }
    }
    if (!dynamic_cast<BaseEnemy*>(unit)) return;
    unit->SetDamageBonusStuningPercentTime(damageBonusStuningPercent, slowTime + 1);
    victims.push_back(unit);
    Start(IEFrozen(unit, slowStunTime));
}

Routine FrostNova::IEFrozen(LifeRef<BaseUnit> victim, float time) {
    co_await Seconds(time);
    if (!victim || !victim->IsValidTarget() ||
        std::find(victims.begin(), victims.end(), victim) == victims.end())
        co_return;
    if (auto* ice = EffectSpawner::Instance()->GetEffect<FrozenEffect>(EffectIdConstants::FROZEN))
        ice->Init(victim.Get(), frozenTime);
    victim->SetDamageBonusStuningPercentTime(damageBonusStuningPercent, frozenTime);
}

void FrostNova::OnLeave(BaseUnit* unit) {
    if (!dynamic_cast<BaseEnemy*>(unit)) return;
    if (!unit->isDead) {
        if (!unit->HasEffect(EffectIdConstants::FROZEN)) unit->ExpireDamageBonusStuningPercent();
        unit->RemoveEffect(EffectIdConstants::SLOW_GLACIA);
        if (damagePerSec > 0) unit->RemoveEffect(EffectIdConstants::POISON);
    }
    std::erase(victims, LifeRef<BaseUnit>(unit));
}

void FrostNova::PushBulletToPool() {
    victims.clear();
    muteSound = false;
    ZoneBullet::PushBulletToPool();
}

// ---- Jupiter ----

void Jupiter::Init(Vec2 position, int number, float strike, float bonusPerKill, DamageType type,
                   float killChance) {
    Object().SetWorldPosition(position);
    damage = strike;
    damageBonusPerKill = bonusPerKill;
    damageType = type;
    killPercent = killChance;
    numberKill = 0;
    Start(IESpawnLigtning(number));
}

Routine Jupiter::IESpawnLigtning(int number) {
    co_await Seconds(kGather);
    for (int i = 0; i < number; ++i) {
        SpawnLighting();
        co_await Seconds(0.1f);
    }
    co_await Seconds(0.5f);  // the last strike still tells its kills
    PushBulletToPool();
}

void Jupiter::SpawnLighting() {
    const Vec2 offset{RandomUtils::RangeFloat(-1.5f, 1.5f, rules),
                      RandomUtils::RangeFloat(-1.5f, 1.5f, rules)};
    const Vec2 place = Object().WorldPosition() + offset;
    EffectSpawner::Instance()->GetEffect(kLightning)->Init(place);
    if (auto* circle =
            BulletSpawner::Instance()->GetBullet<CircleColliderBullet>(BulletIdConstants::CIRCLE_COLLIDER))
        circle->Init(1, 0.1f, place, {this, &Jupiter::HandleDealDamage}, {}, LayerConstants::ENEMY_ONLY);
    SoundManager::Instance().PlaySound(Sound("thunder"));
}

void Jupiter::HandleDealDamage(BaseUnit* target) {
    if (!target->IsBoss() && RandomUtils::GetBool(killPercent, rules))
        target->EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::AOE, shooter.Get(), target});
    else
        target->EventGetAttacked({damage + damageBonusPerKill * static_cast<float>(numberKill), damageType,
                                  AttackType::AOE, shooter.Get(), target});
    if (damageBonusPerKill > 0 && target->IsDead()) ++numberKill;
}

// ---- Nyx ----

void NixPowerBullet::Init(float range, float liveTime, float, float strike, float count, float doubleChance,
                          float reducePercent, float reduceTime) {
    damage = strike;
    number = count;
    doubleDamagePercent = doubleChance;
    reduceDamagePercent = reducePercent;
    reduceDamageTime = reduceTime;
    units.clear();
    Place(Object().WorldPosition(), range, LayerConstants::ENEMY_ONLY);
    PushBulletToPool(liveTime + 0.5f);
    Start(IEApply());
}

Routine NixPowerBullet::IEApply() {
    co_await Seconds(0.2f);
    Object().layer = LayerConstants::DEFAULT;
    std::erase_if(units, [](const LifeRef<BaseUnit>& unit) { return !unit; });
    std::stable_sort(units.begin(), units.end(), [](const LifeRef<BaseUnit>& a, const LifeRef<BaseUnit>& b) {
        return a->health > b->health;
    });
    for (size_t i = 0; static_cast<float>(i) < number && i < units.size(); ++i) {
        if (auto* mark = EffectSpawner::Instance()->GetEffect<DynamicEffect>(kNyxMark)) {
            mark->SetData(3, units[i]->Position(), units[i].Get(), 1, false);
            mark->Init();
        }
        Start(IEDealDamage(units[i], 3));
    }
}

Routine NixPowerBullet::IEDealDamage(LifeRef<BaseUnit> unit, float delayTime) {
    co_await Seconds(delayTime);
    if (!unit) co_return;
    if (reduceDamagePercent > 0)
        AffectStatEffect::Start(reduceDamagePercent, true, shooter.Get(), unit.Get(),
                                EFFECT_TYPE::REDUCE_DAMAGE, StatType::DAMAGE, false, reduceDamageTime);
    float strike = damage;
    if (RandomUtils::GetBool(doubleDamagePercent, rules)) strike *= 2;
    if (unit->IsBoss()) strike /= 2;
    SoundManager::Instance().PlaySound(Sound("magic_hit"));
    unit->EventGetAttacked({strike, DamageType::DIRECT, AttackType::AOE, nullptr, unit.Get()});
}

// ---- Sol ----

void SolWard::Init(float range, float time, float damageBonus, float speedBonus, float rangeBonus) {
    liveTime = time;
    damagePercent = damageBonus;
    attackSpeedPercent = speedBonus;
    bonusRange = rangeBonus;
    Place(Object().WorldPosition(), range, LayerConstants::TOWER_ONLY);
    InvokeProxy::Iinvoke().Invoke(this, &SolWard::Close, 0.2f);
    PushBulletToPool(liveTime + 0.5f);
}

void SolWard::OnMeet(BaseUnit* unit) {
    if (!dynamic_cast<BaseTower*>(unit)) return;
    for (EFFECT_TYPE type : {EFFECT_TYPE::SOL_ATTACK_SPEED, EFFECT_TYPE::SOL_DAMAGE, EFFECT_TYPE::SOL_RANGE})
        unit->RemoveEffect(type);
    if (auto* look = EffectSpawner::Instance()->GetEffect<DynamicEffect>(kSolBuff)) {
        look->SetData(liveTime, unit->Position(), unit, 1, false);
        look->Init();
    }
    AffectStatEffect::Start(StatsUtils::GetAttackSpeedIncrease(attackSpeedPercent, unit->maxAttackSpeed),
                            false, nullptr, unit, EFFECT_TYPE::SOL_ATTACK_SPEED, StatType::ATTACK_SPEED, true,
                            liveTime);
    AffectStatEffect::Start(damagePercent, true, nullptr, unit, EFFECT_TYPE::SOL_DAMAGE, StatType::DAMAGE,
                            true, liveTime);
    AffectStatEffect::Start(bonusRange, false, nullptr, unit, EFFECT_TYPE::SOL_RANGE, StatType::ATTACK_RANGE,
                            true, liveTime);
}
