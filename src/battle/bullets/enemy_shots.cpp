#include "battle/bullets/enemy_shots.h"

#include "battle/effects/text_effect.h"
#include "battle/units/range_detectors.h"
#include "data/formulas/random_utils.h"
#include "data/names/pool_ids.h"
#include "data/records/skills.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BulletEnemy22);
REGISTER_COMPONENT(BulletSkillWizard);
REGISTER_COMPONENT(EggSpiderBullet);
REGISTER_COMPONENT(HarpyStone);
REGISTER_COMPONENT(TentacleBossEloraBullet);

namespace {

constexpr float kLeapTime = 0.5f;

// The player's living soldiers and heroes around a place.
std::vector<BaseUnit*> AlliesAround(Vec2 center, float radius) {
    std::vector<Area*> areas;
    Overlap::FindInCircle(center, radius, 1u << LayerConstants::ALLY, areas);
    std::vector<BaseUnit*> units;
    for (Area* area : areas) {
        BaseUnit* unit = UnitOf({area, area->Id()});
        if (unit && !unit->IsDead() && std::find(units.begin(), units.end(), unit) == units.end())
            units.push_back(unit);
    }
    return units;
}

}  // namespace

void BulletEnemy22::Describe(Type<BulletEnemy22>& t) {
    t.Base<HomingBullet>();
    t.Field("vfxSkill", &BulletEnemy22::vfxSkill);
}

void BulletEnemy22::Init(float amount, BaseUnit* caster, BaseUnit* to, const SkillData* skill, float delay) {
    activeSkill = skill && RandomUtils::GetBool(skill->ratio / 100, rules);
    damageRatio = skill ? skill->ratio1 / 100 : 0;
    maxNumberTarget = skill ? static_cast<int>(skill->stack) : 0;
    rangeDetect = skill ? skill->range : 0;
    stackDealDamage = 0;
    listCache.clear();
    allyTarget = nullptr;
    damageType = DamageType::PHYSICS;
    if (vfxSkill) vfxSkill->SetActive(activeSkill);
    Launch(amount, caster, to, {}, delay);
}

void BulletEnemy22::UpdateManually() {
    if (!hasReachDestination) return HomingBullet::UpdateManually();
    BaseUnit* unit = allyTarget.Get();
    if (!unit) return GoOn();
    leapTime += TimeManager::GetDeltaTime();
    Object().SetWorldPosition(Lerp(leapStart, unit->EffectPoint(), std::min(leapTime / kLeapTime, 1.0f)));
    if (leapTime < kLeapTime) return;
    ++stackDealDamage;
    HitNow(unit, damage * damageRatio);
    GoOn();
}

void BulletEnemy22::PlayImpactAnimation() {
    HitNow(&*target, damage);
    GoOn();
}

void BulletEnemy22::HitNow(BaseUnit* unit, float amount) {
    ShowEffect(impactEffect, unit->EffectPoint());
    SoundManager::Instance().PlayRandomSound(audios);
    unit->EventGetAttacked({amount, DamageType::PHYSICS, AttackType::RANGED, shooter.Get(), unit});
}

void BulletEnemy22::GoOn() {
    BaseUnit* next = activeSkill && stackDealDamage < maxNumberTarget ? Choose() : nullptr;
    if (!next) return PushBulletToPool();
    allyTarget = next;
    listCache.push_back(next);
    leapStart = Object().WorldPosition();
    leapTime = 0;
}

BaseUnit* BulletEnemy22::Choose() {
    const Vec2 place = Object().WorldPosition();
    BaseUnit* nearest = nullptr;
    for (BaseUnit* unit : AlliesAround(place, rangeDetect)) {
        if (target == unit ||
            std::find(listCache.begin(), listCache.end(), LifeRef<BaseUnit>(unit)) != listCache.end())
            continue;
        if (!nearest || (unit->Position() - place).SqrLength() < (nearest->Position() - place).SqrLength())
            nearest = unit;
    }
    return nearest;
}

void BulletSkillWizard::Describe(Type<BulletSkillWizard>& t) {
    t.Base<BaseBullet>();
    t.Field("beam", &BulletSkillWizard::beam);
}

void BulletSkillWizard::SetData(float amount, BaseUnit* caster, BaseUnit* to, const SkillData* data) {
    damage = amount;
    SetShooter(caster);
    target = to;
    if (beam) beam->end = to->EffectPoint();
    Strike(to, damage, DamageType::MAGIC, AttackType::RANGED);
    PushBulletToPool(0.5f);
    if (!data) return;
    range = data->range;
    ratio = data->ratio / 100;
    stack = static_cast<int>(data->stack);
    InvokeProxy::Iinvoke().Invoke(this, &BulletSkillWizard::Link, 0.2f);
}

void BulletSkillWizard::Link() {
    BaseUnit* last = target.Get();
    if (!last || !shooter) return;
    std::vector<BaseUnit*> around = AlliesAround(last->Position(), range);
    std::erase(around, last);
    for (int i = 0; i < stack && i < static_cast<int>(around.size()); ++i) {
        auto* link = BulletSpawner::Instance()->GetBullet<BulletSkillWizard>(id);
        if (!link || !shooter) return;
        BaseUnit* next = around[static_cast<size_t>(i)];
        link->Object().SetWorldPosition(last->EffectPoint());
        link->SetData(damage * ratio * static_cast<float>(i + 1), shooter.Get(), next, nullptr);
        last = next;
    }
}

void EggSpiderBullet::Init(float timeFly, Vec2 start, Vec2 end, Action complete) {
    onComplete = std::move(complete);
    Object().SetWorldPosition(start);
    flight.Begin(start, end, timeFly, 1);
}

void EggSpiderBullet::UpdateManually() {
    flight.Advance(TimeManager::GetDeltaTime());
    Object().SetWorldPosition(flight.Position());
    if (!flight.IsOver()) return;
    std::exchange(onComplete, Action{})();
    PushBulletToPool();
}

void HarpyStone::Describe(Type<HarpyStone>& t) {
    t.Base<ZoneBullet>();
    t.Field("myEffect", &HarpyStone::myEffect);
}

void HarpyStone::Init(float amount, float damageRange, DamageType type, Burst finish) {
    list.clear();
    damage = amount;
    damageType = type;
    onFlyFinish = std::move(finish);
    Place(Object().WorldPosition(), damageRange, LayerConstants::ALLY_ONLY);
}

void HarpyStone::OnLeave(BaseUnit* unit) {
    std::erase_if(list, [&](const auto& known) { return !known || known == unit; });
}

void HarpyStone::ChangeLayer() {
    Object().layer = LayerConstants::ALLY_ONLY;
    StopMotion();
}

void HarpyStone::StopMotion() {
    const Vec2 place = Object().WorldPosition();
    ShowEffect(myEffect, place);
    TextEffect::Show(TEXT_TYPE::EXPLODE, place + Vec2{0, 1});
    auto finish = std::exchange(onFlyFinish, {});
    finish(list, place);
    list.clear();
    PushBulletToPool();
}

void TentacleBossEloraBullet::Describe(Type<TentacleBossEloraBullet>& t) {
    t.Base<BaseBullet>();
    t.Field("sprite", &TentacleBossEloraBullet::sprite);
}

void TentacleBossEloraBullet::Init(float time, Vec2 position) {
    Object().SetWorldPosition(position);
    const float size = RandomUtils::RangeFloat(0.5f, 1.5f, looks);
    Object().SetScale({size, size});
    if (sprite) sprite->flipX = RandomUtils::GetBool(0.5f, looks);
    PushBulletToPool(time);
}
