#include "battle/enemies/late/weaver.h"

#include "battle/bullets/enemy_hazards.h"
#include "battle/effects/skill_steps.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/find_random_unit.h"
#include "battle/enemies/late/late_shots.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/geometry.h"
#include "battle/map/map_controller.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"
#include "engine/draw/effects.h"
#include "framework/events/battle_events.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"

using namespace AnimationConstants;

REGISTER_COMPONENT(EnemySpider38);
REGISTER_COMPONENT(EnemySpider38Skill0);
REGISTER_COMPONENT(EnemySpider38Skill1);
REGISTER_COMPONENT(EnemySpider38Skill2);
REGISTER_COMPONENT(Enemy38);
REGISTER_COMPONENT(Enemy38Skill0);
REGISTER_COMPONENT(Enemy38Skill1);
REGISTER_COMPONENT(Enemy38Skill2);

// A spider's head is not above her middle.
static Routine WaitUpdatePointHeadEffect(BaseEnemy* spider) {
    do {
        co_await Seconds(0.5f);
        spider->effectHeadPoint =
            EffectPoint::EffectPointFollowAnim(spider->effectHeadPoint, spider->myAnimSkeleton->Object());
    } while (!spider->IsDead());
}

// ---- the first form ----

void EnemySpider38::Describe(Type<EnemySpider38>& t) {
    t.Base<BaseRangedEnemy>();
    t.Field("_idBullet", &EnemySpider38::_idBullet);
    t.Field("_idEffectBulletImpact", &EnemySpider38::_idEffectBulletImpact);
    t.Field("_speedBullet", &EnemySpider38::_speedBullet);
    t.Field("_radiusImpactBulletRange", &EnemySpider38::_radiusImpactBulletRange);
    t.Field("_pointCombat", &EnemySpider38::_pointCombat);
    t.Field("_idMiniBoss", &EnemySpider38::_idMiniBoss);
    t.Field("unravelEffect", &EnemySpider38::unravelEffect);
}

void EnemySpider38::OnEnable() {
    _hasRisen = false;
    BaseRangedEnemy::OnEnable();
    Start(WaitUpdatePointHeadEffect(this));
}

void EnemySpider38::SetDirection(Vec2 value) {
    if (!isStun) BaseEnemy::SetDirection(value);
}

bool EnemySpider38::CheckDistanceAttackMelee() const {
    return target && Distance(target->Position(), Position()) < meleeDistance + target->meleeDistance;
}

void EnemySpider38::Attack() {
    if (target) EventAttack({target->maxHealth * 2, DamageType::KO, AttackType::AOE, this, target.Get()});
}

void EnemySpider38::AttackRange() {
    if (!tempRangeTarget) return;
    if (auto* venom = PutBullet<BulletRangeEnemy38Spider>(_idBullet, GetFirePoint()))
        venom->Init(GetRandomRangedDamage(), _speedBullet, this, tempRangeTarget.Get(), _idEffectBulletImpact,
                    _radiusImpactBulletRange);
}

void EnemySpider38::HandleOnGetKilled(const Hit& hit) {
    if (std::exchange(_hasRisen, true)) return;
    // First, or the battle would be won between the two.
    RaiseSecondForm();
    BaseRangedEnemy::HandleOnGetKilled(hit);
}

void EnemySpider38::RaiseSecondForm() {
    BaseEnemy* unbound = EnemySpawner::Instance()->GetEnemy(_idMiniBoss);
    if (!unbound) return;
    Steps::Show(unravelEffect, Position());
    unbound->gate = gate;
    if (BattleMode::Current().isArena) {
        unbound->InitAutoAttack();
        unbound->SetPosition(Position());
        EventManager::OnNewEnemySpawned(unbound);
        unbound->AddRangeAutoAttack();
        unbound->SetRangeAutoAttack(rangeAutoAttack ? _radiusDetect : attackRange);
        return unbound->StartAutoAttack();
    }
    unbound->Init(&MapController::Instance()->LaneOf(gate, true));
    unbound->FindPoint(currentPoint, Position());
    unbound->EndHiding();
    EventManager::OnNewEnemySpawned(unbound);
}

void EnemySpider38Skill0::Describe(Type<EnemySpider38Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_rangeSkill", &EnemySpider38Skill0::_rangeSkill).Required();
    t.Field("radius", &EnemySpider38Skill0::radius);
    t.Field("giftEffect", &EnemySpider38Skill0::giftEffect);
}

void EnemySpider38Skill0::SetData(const SkillData& dataSkill) {
    AnimatedSkill::SetData(dataSkill);
    _arrayIdEnemyBuff = ListedEnemies();
    _rangeSkill->Init(RangeSkill::kEverybody, radius, {this, &EnemySpider38Skill0::BuffEnemy});
}

void EnemySpider38Skill0::PlaySkill() {
    _countEnemyBuff = 0;
    AnimatedSkill::PlaySkill();
    _rangeSkill->OpenFor(GetDurationSkill());
}

void EnemySpider38Skill0::BuffEnemy(BaseUnit* unit) {
    auto* wearer = dynamic_cast<BaseEnemy*>(unit);
    if (!wearer || _countEnemyBuff >= guests || std::ranges::count(_arrayIdEnemyBuff, unit->id) == 0 ||
        unit->myAnimSkeleton->Skin() == SKIN_POWER)
        return;
    ++_countEnemyBuff;
    unit->myAnimSkeleton->SetSkin(std::string(SKIN_POWER));
    unit->AddHealth(unit->health * growth);
    wearer->ShowHealthBar();
    for (float* stat : {&unit->minDamage, &unit->maxDamage, &unit->armor, &unit->resistance})
        *stat *= 1 + growth;
    Steps::Show(giftEffect, unit->EffectHeadPoint());
}

void EnemySpider38Skill1::Describe(Type<EnemySpider38Skill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idBullet", &EnemySpider38Skill1::_idBullet);
    t.Field("_speedBullet", &EnemySpider38Skill1::_speedBullet);
    t.Field("_posBullet", &EnemySpider38Skill1::_posBullet);
}

void EnemySpider38Skill1::OnHit() {
    BaseUnit* victim = FindRandomUnit::Get();
    if (!victim) return;
    if (auto* web = PutBullet<BulletEnemy38SpiderSkill1>(_idBullet, enemy->PlaceBeside(_posBullet)))
        web->Init(_speedBullet, webTime, enemy.Get(), victim);
}

void EnemySpider38Skill2::Describe(Type<EnemySpider38Skill2>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idEffectPoison", &EnemySpider38Skill2::_idEffectPoison);
}

void EnemySpider38Skill2::OnHit() {
    for (const BaseUnit* unit : FindRandomUnit::Gets(pools)) {
        auto* pool = EffectSpawner::Instance()->GetEffect<EffectPoisonEnemy38SpiderSkill2>(_idEffectPoison);
        if (!pool) return;
        pool->SetPosition(unit->Position());
        pool->InitEffect(enemy.Get(), {damage, interval, slowness, poolTime});
    }
}

// ---- the second form ----

void Enemy38::Describe(Type<Enemy38>& t) {
    t.Base<BaseEnemy>();
    t.Field("_posCombat", &Enemy38::_posCombat);
    t.Field("_cacheEffectAttackMelee", &Enemy38::_cacheEffectAttackMelee).Required();
}

void Enemy38::OnEnable() {
    BaseEnemy::OnEnable();
    Start(WaitUpdatePointHeadEffect(this));
}

bool Enemy38::IsShieldedAgainst(DamageType type) const {
    return type == (_dataEnemy38Skill2.isPhysicShield ? DamageType::PHYSICS : DamageType::MAGIC);
}
void Enemy38::HandleOnTakeDamage(const Hit& hit) {
    if (!IsShieldedAgainst(hit.damageType)) BaseEnemy::HandleOnTakeDamage(hit);
}
void Enemy38::TakeDamage(const Hit& hit) {
    if (!IsShieldedAgainst(hit.damageType)) BaseEnemy::TakeDamage(hit);
}

std::string_view Enemy38::GetAnimationName(AnimationType type) {
    if (type != AnimationType::MELEE_ATTACK) return BaseEnemy::GetAnimationName(type);
    return ClipName(meleeAnimations.at(_isFirstMeleeType ? 0 : 1));
}

void Enemy38::PlayAttackSound() {
    if (AttackSound.Audios.size() >= 2)
        SoundManager::Instance().PlaySound(AttackSound.Audios[_isFirstMeleeType ? 0 : 1]);
}

void Enemy38::RegisterAnimationEvents() {
    BaseEnemy::RegisterAnimationEvents();
    SubscribeAnimationEvent({this, &Enemy38::PlayEffectAttackMelee}, ATTACK_MELEE_NAME);
}

void Enemy38::PlayEffectAttackMelee() {
    _isFirstMeleeType = !_isFirstMeleeType;
    _cacheEffectAttackMelee->Object().SetWorldPosition(PlaceBeside(_posCombat) + Vec2{0, 0.4f});
    _cacheEffectAttackMelee->Play();
}

void Enemy38Skill0::Describe(Type<Enemy38Skill0>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_collider", &Enemy38Skill0::_collider).Required();
    t.Field("_radius", &Enemy38Skill0::_radius);
    t.Field("_effect1", &Enemy38Skill0::_effect1).Required();
    t.Field("_effect2", &Enemy38Skill0::_effect2).Required();
    t.Field("_effect3", &Enemy38Skill0::_effect3).Required();
}

void Enemy38Skill0::SetData(const SkillData& dataSkill) {
    AnimatedSkill::SetData(dataSkill);
    _collider->Init(RangeSkill::kEverybody, _radius, {this, &Enemy38Skill0::Collect});
    Hide();
}

void Enemy38Skill0::PlaySkill() {
    _listUnit.clear();
    _collider->OpenFor(GetDurationSkill());
    AnimatedSkill::PlaySkill();
    Stop(showing);
    Hide();
    showing = Start(IEShow());
}

Routine Enemy38Skill0::IEShow() {
    static constexpr float kWaits[] = {0.35f, 0.4f, 0.8f};
    for (int stage = 0; stage < 3; ++stage) {
        co_await Seconds(kWaits[stage]);
        if (enemy->myAnimSkeleton->Current() != Animation()) break;  // she was stopped
        (stage == 0 ? _effect1 : stage == 1 ? _effect2 : _effect3)->SetActive(true);
    }
    _effect1->SetActive(false);
    _effect2->SetActive(false);
    co_await Seconds(1);
    Hide();
}

void Enemy38Skill0::Hide() {
    for (const Ref<SceneObject>& stage : {_effect1, _effect2, _effect3}) stage->SetActive(false);
}

void Enemy38Skill0::OnHit() {
    _collider->SetActiveCollider(false);
    for (const LifeRef<BaseUnit>& unit : _listUnit)
        if (unit)
            enemy->EventAttack({damage + unit->health * healthPart, DamageType::PHYSICS, AttackType::MELEE,
                                enemy.Get(), unit.Get()});
    _listUnit.clear();
}

void Enemy38Skill1::Describe(Type<Enemy38Skill1>& t) {
    t.Base<AnimatedSkill>();
    t.Field("_idEffectPoison", &Enemy38Skill1::_idEffectPoison);
    t.Field("_posPoison", &Enemy38Skill1::_posPoison);
    t.Field("signEffect", &Enemy38Skill1::signEffect);
}

void Enemy38Skill1::PlaySkill() {
    AnimatedSkill::PlaySkill();
    Steps::Show(signEffect, enemy->PlaceBeside(_posPoison), 1.2f);
}

void Enemy38Skill1::OnHit() {
    if (auto* cloud = EffectSpawner::Instance()->GetEffect<EffectPoisonMiniBoss38>(_idEffectPoison))
        cloud->InitEffect(enemy->PlaceBeside(_posPoison), enemy.Get());
}

void Enemy38Skill2::Describe(Type<Enemy38Skill2>& t) {
    t.Base<BaseSkillEnemy>();
    t.Field("_effectPhysicShield", &Enemy38Skill2::_effectPhysicShield).Required();
    t.Field("_effectMagicShield", &Enemy38Skill2::_effectMagicShield).Required();
}

void Enemy38Skill2::OnWake() {
    BaseSkillEnemy::OnWake();
    enemy->OnGetKilled += {this, &Enemy38Skill2::HandleOnGetKilled};
}

void Enemy38Skill2::SetData(const SkillData& dataSkill) {
    BaseSkillEnemy::SetData(dataSkill);
    RaiseShield(true);
}

void Enemy38Skill2::RaiseShield(bool isPhysic) {
    dynamic_cast<Enemy38&>(*enemy)._dataEnemy38Skill2.isPhysicShield = isPhysic;
    _effectPhysicShield->SetActive(isPhysic);
    _effectMagicShield->SetActive(!isPhysic);
    enemy->PlaySkillSound(isPhysic ? 2 : 3);
    if (shieldTime > 0) TimerService::Instance().Invoke(this, &Enemy38Skill2::ChangeShield, shieldTime);
}

void Enemy38Skill2::ChangeShield() {
    if (!enemy->IsDead()) RaiseShield(!_effectPhysicShield->IsSelfActive());
}

void Enemy38Skill2::HandleOnGetKilled(const Hit&) {
    _effectPhysicShield->SetActive(false);
    _effectMagicShield->SetActive(false);
}
