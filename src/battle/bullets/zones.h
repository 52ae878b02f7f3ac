// Places that act for a moment on whoever is inside: blasts, stuns, and the plain circle that tells a skill
// who is there. The layer says whom they meet: ENEMY_ONLY, ALLY_ONLY, TOWER_ONLY.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/units/unit_filter.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"

// What all of them share: a circle that is open for a time.
class ZoneBullet : public BaseBullet {
  public:
    static void Describe(Type<ZoneBullet>& t);
    Ref<CircleArea> myCircle;
    void OnWake() override;

  protected:
    // Who comes in or goes out while it is open.
    virtual void OnMeet(BaseUnit* unit) = 0;
    virtual void OnLeave(BaseUnit* /*unit*/) {}
    void Place(Vec2 position, float radius, int layer);

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};

// Only tells who comes in and who goes out.
class CircleColliderBullet : public ZoneBullet {
  public:
    static void Describe(Type<CircleColliderBullet>& t) { t.Base<ZoneBullet>(); }
    UnitFilter who;  // the others are neither told of nor counted; for this use only
    // Those beyond `maxNumber` are not told of; 0 for no limit.
    void Init(float region, float time, Vec2 position, Callback<BaseUnit*> inRange,
              Callback<BaseUnit*> outRange, int layerTarget, int maxNumber = 0);
    void PushBulletToPool() override;
    using BaseBullet::PushBulletToPool;

  protected:
    void OnMeet(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override;

  private:
    Callback<BaseUnit*> inRange, outRange;
    int maxNumber = 0;
    int numberCurrent = 0;
};

// A thrown blade: the circle flies out and back, and turns.
class BumerangBullet : public CircleColliderBullet, public IUpdatable {
  public:
    static void Describe(Type<BumerangBullet>& t) { t.Base<CircleColliderBullet>(); }
    void InitAnimation(Vec2 targetPosition, Vec2 returnPoint, float flyTime, float rotateSpeed);
    void UpdateManually() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override;

  private:
    Vec2 start, out, home;
    float flyTime = 0;  // of each way
    float passed = 0;
    float rotateSpeed = 0;
};
using ThirioStrBullet = CircleColliderBullet;

// Hits everybody inside once.
class DamageCircle : public ZoneBullet {
  public:
    static void Describe(Type<DamageCircle>& t);
    int effectPrefab = 0;  // the number of the effect of its explosion

    struct Options {
        BaseUnit* target = nullptr;
        Callback<BaseUnit*> callback;  // after each hit
        Action onComplete;             // once, at its end
        float timeDelay = 0;           // it stays open so much longer
        bool canCrit = false;
        int layer = LayerConstants::ENEMY_ONLY;
        bool ignoreFly = false;
    };
    void Init(float damage, float region, DamageType damageType, AttackType attackType, Vec2 position,
              BaseUnit* shooter, const Options& options);
    void Init(float damage, float region, DamageType damageType, AttackType attackType, Vec2 position,
              BaseUnit* shooter) {
        Init(damage, region, damageType, attackType, position, shooter, Options());
    }
    // Its explosion, as large as the circle.
    void InitExplodeEffect(float effectTime, float region, BaseUnit* target);
    void InitEffect();
    void PushBulletToPool() override;
    using BaseBullet::PushBulletToPool;

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    Callback<BaseUnit*> callback;
    Action onComplete;
    bool canCrit = false;
    bool ignoreFly = false;
};

// The same with corners.
class DamageBox : public DamageCircle {
  public:
    static void Describe(Type<DamageBox>& t) { t.Base<DamageCircle>(); }
    void Init(float damage, float width, float height, DamageType damageType, AttackType attackType,
              Vec2 position, BaseUnit* shooter, const Options& options);
};

// Opens late, and hits everybody who is inside for a third of a second.
class DamageFanShape : public ZoneBullet {
  public:
    static void Describe(Type<DamageFanShape>& t) { t.Base<ZoneBullet>(); }
    std::vector<LifeRef<BaseUnit>> victims;
    void SetData(float damage, float region, DamageType damageType, AttackType attackType, Vec2 position,
                 float timeDelay, BaseUnit* shooter);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    void Open() { Object().layer = LayerConstants::ENEMY_ONLY; }
};

// Stuns everybody who is inside when it opens.
class StunCircle : public ZoneBullet {
  public:
    static void Describe(Type<StunCircle>& t);
    int effectPrefab = 12;  // the number of the stun that it lays on them
    void Init(float region, float time, Vec2 position, BaseUnit* shooter, BaseUnit* target, float timeDelay);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    void Open() { Object().layer = LayerConstants::ENEMY_ONLY; }
    void Close() { Object().layer = LayerConstants::DEFAULT; }
    float time = 0;
};

// Takes a part of everybody's highest health.
class HpTakenCircleBullet : public ZoneBullet {
  public:
    static void Describe(Type<HpTakenCircleBullet>& t) { t.Base<ZoneBullet>(); }
    void SetData(float damage, BaseUnit* shooter, BaseUnit* target, DamageType damageType,
                 AttackType attackType);
    void Init(Vec2 position, float hpPercent, Callback<BaseUnit*> onTakeDamage, float timeDelay);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    float hpPercent = 0;
    Callback<BaseUnit*> onTakeDamage;
};

// Keeps the list of the units in a box.
class BoxCollision : public Component {
  public:
    static void Describe(Type<BoxCollision>& t);
    std::vector<LifeRef<BaseUnit>> list;
    Callback<BaseUnit*> InRange, OutRange;
    void SetActive(bool v) { Object().SetActive(v); }
    void IEHide() { InRange = {}, OutRange = {}; }
    void OnWake() override;
    void OnDisable() override { list.clear(); }

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};
