#include "battle/bullets/base_bullet.h"

#include <set>

#include "battle/effects/base_effect.h"
#include "data/formulas/random_utils.h"
#include "engine/draw/effects.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/time/timer_service.h"

REGISTER_COMPONENT(BulletSpawner);

void BaseBullet::Describe(Type<BaseBullet>& t) {
    t.Base<Component>();
    t.Field("id", &BaseBullet::id);
    t.Field("particleSystem", &BaseBullet::particleSystem);
    t.Field("damageType", &BaseBullet::damageType);
    t.Field("attackType", &BaseBullet::attackType);
}

void BaseBullet::PushBulletToPool() {
    if (particleSystem) particleSystem->Stop(), particleSystem->Clear();
    BulletSpawner::Instance()->PushBullet(this);
}

void BaseBullet::PushBulletToPool(float delay) {
    if (delay <= 0) return PushBulletToPool();
    InvokeProxy::Iinvoke().Invoke(this, &BaseBullet::ReturnToPool, delay);
}

void BaseBullet::PoolReset() {
    shooter = nullptr;
    target = nullptr;
    critChance = critDamage = 0;
}

void BaseBullet::SetShooter(BaseUnit* unit) {
    shooter = unit;
    critChance = unit ? unit->critChance : 0;
    critDamage = unit ? unit->critDamage : 0;
}

void BaseBullet::Strike(BaseUnit* victim, float amount, DamageType type, AttackType attack) {
    Hit hit{amount, type, attack, shooter.Get(), victim};
    if (hit.attacker) return hit.attacker->EventAttack(hit);
    if (RandomUtils::GetBool(critChance, rules)) hit.damage += hit.damage * critDamage;
    victim->EventGetAttacked(hit);
}

void BaseBullet::ShowEffect(int effectId, Vec2 position) {
    if (effectId <= 0 || !EffectSpawner::Instance()) return;
    if (BaseEffect* effect = EffectSpawner::Instance()->GetEffect(effectId)) effect->Init(position);
}

void BulletSpawner::OnWake() {
    instance = this;
    poolBullet.resize(MAX_NUMBER_BULLET);
}

BaseBullet* BulletSpawner::GetBullet(int id) { return Take(id, nullptr); }

BaseBullet* BulletSpawner::GetBullet(const BaseBullet* model) {
    return model ? Take(model->id, &model->Object()) : nullptr;
}

BaseBullet* BulletSpawner::Take(int id, const SceneObject* model) {
    BaseBullet* bullet = nullptr;
    if (id >= 0 && id < MAX_NUMBER_BULLET && !poolBullet[static_cast<size_t>(id)].empty()) {
        auto& pool = poolBullet[static_cast<size_t>(id)];
        bullet = pool.front();
        pool.erase(pool.begin());
        bullet->Object().SetActive(true);
    } else {
        if (!model) model = FindTemplate(PrefabPathUtils::Bullet(id));
        if (model) bullet = model->Instantiate(Object()).Get<BaseBullet>();
        if (!bullet) {
            static std::set<int> missing;
            if (missing.insert(id).second)
                Log::Error("[Bullet] there is no shot at templates/" + PrefabPathUtils::Bullet(id) + ".xml");
            return nullptr;
        }
    }
    bullet->PoolReset();
    bullet->IsPushToPool = false;
    return bullet;
}

void BulletSpawner::PushBullet(BaseBullet* bullet) {
    if (!bullet || bullet->IsPushToPool) return;
    bullet->IsPushToPool = true;
    bullet->Object().SetActive(false);
    bullet->Object().EndLives();
    if (bullet->id < 0 || bullet->id >= MAX_NUMBER_BULLET) return bullet->Object().Destroy();
    poolBullet[static_cast<size_t>(bullet->id)].push_back(bullet);
}

void BulletSpawner::PushAllBulletActive() {
    std::vector<BaseBullet*> active;
    Object().ForEach<BaseBullet>([&](BaseBullet& bullet) { active.push_back(&bullet); });
    for (BaseBullet* bullet : active) bullet->PushBulletToPool();
}
