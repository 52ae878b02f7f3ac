// Every shot, thrown thing and danger zone. It is taken from the pool by its number, placed and launched;
// from then on it runs by itself, hits whom it meets, and goes back.
#pragma once
#include "battle/units/base_unit.h"

class Particles;

class IPoolItem {
  public:
    virtual void PoolReset() = 0;
};

class BaseBullet : public Component, public IPoolItem {
  public:
    static void Describe(Type<BaseBullet>& t);

    int id = 0;  // the number of its template and its pool
    float damage = 0;
    LifeRef<BaseUnit> shooter;
    LifeRef<BaseUnit> target;
    Ref<Particles> particleSystem;
    DamageType damageType = DamageType::PHYSICS;
    AttackType attackType = AttackType::RANGED;
    bool IsPushToPool = false;  // it lies in its pool

    virtual void PushBulletToPool();
    virtual void PushBulletToPool(float delay);
    // Before each use.
    void PoolReset() override;

    void SetLayer(int layer) { Object().layer = layer; }
    // The shot keeps its critical values: a hit counts as much when the shooter is gone meanwhile.
    void SetShooter(BaseUnit* unit);
    void SetTarget(BaseUnit* unit) { target = unit; }

  protected:
    Hit HitOn(BaseUnit* victim) const { return {damage, damageType, attackType, shooter.Get(), victim}; }
    void ReturnToPool() { PushBulletToPool(); }
    // The shooter's attack, which may be critical.
    void Strike(BaseUnit* victim, float amount, DamageType type, AttackType attack);
    // Nothing for 0.
    static void ShowEffect(int effectId, Vec2 position);

    float critChance = 0;
    float critDamage = 0;
};

class BulletSpawner : public Component {
  public:
    static constexpr int MAX_NUMBER_BULLET = 500;
    static BulletSpawner* Instance() { return instance.Get(); }

    // Active and clean, where it was last left. None, with a line in the log, when there is no such template.
    BaseBullet* GetBullet(int id);
    BaseBullet* GetBullet(const BaseBullet* model);
    template <class T>
    T* GetBullet(int id) {
        return Expect<T>(GetBullet(id), id);
    }
    void PushBullet(BaseBullet* bullet);
    void PushAllBulletActive();

    void OnWake() override;

  private:
    template <class T>
    T* Expect(BaseBullet* bullet, int id) {
        T* found = dynamic_cast<T*>(bullet);
        if (bullet && !found) {
            Log::Error("[Bullet] " + std::to_string(id) + " is no " + std::string(TypeName<T>()));
            PushBullet(bullet);
        }
        return found;
    }
    BaseBullet* Take(int id, const SceneObject* model);
    static inline Ref<BulletSpawner> instance;
    std::vector<std::vector<BaseBullet*>> poolBullet;  // by id; the first one back is the first one out
};
