// Places that act on whoever is inside: blasts, stuns, and the plain circle that tells a skill who is there.
// The layer says whom they meet: ENEMY_ONLY, ALLY_ONLY, TOWER_ONLY.
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/bullets/timed_area.h"
#include "battle/units/unit_filter.h"

// It does not fly: it lies where its target stands or at its point, opens as its area says, and goes back
// after its time.
class ZoneBullet : public BaseBullet {
  public:
    static void Describe(Type<ZoneBullet>& t);
    float liveTime = 0;          // when its shooter names no time; 0: until somebody ends it
    float fadeTime = 0;          // then it closes, its animator is told "fade", and it stays so much longer
    Ref<SceneObject> rangeLook;  // drawn for a radius of 1; it grows with the radius of each use
    void Launch(const Shot& shot) override;
    virtual void Fade();

  protected:
    // From now on, in the place of an earlier plan.
    void FadeAfter(float seconds);
};

// Only tells who comes in and who goes out.
class CircleColliderBullet : public ZoneBullet {
  public:
    UnitFilter who;  // the others are neither told of nor counted; for this use only
    // Those beyond `maxNumber` are not told of; 0 for no limit.
    virtual void Init(float region, float time, Vec2 position, Callback<BaseUnit*> inRange,
                      Callback<BaseUnit*> outRange, int layerTarget, int maxNumber = 0);
    void ReturnBullet() override;
    using BaseBullet::ReturnBullet;

  protected:
    void OnMeet(BaseUnit* unit) override;
    void OnLeave(BaseUnit* unit) override;

  private:
    Callback<BaseUnit*> inRange, outRange;
    int maxNumber = 0;
    int numberCurrent = 0;
};

// A circle that is seen: `region` scales it together with its picture, and it tells of everybody.
class VisibleCircleBullet : public CircleColliderBullet {
  public:
    void Init(float region, float time, Vec2 position, Callback<BaseUnit*> inRange,
              Callback<BaseUnit*> outRange, int layerTarget, int maxNumber = 0) override;
};

// A thrown blade: the circle flies out and back, and turns.
class BoomerangBullet : public VisibleCircleBullet {
  public:
    // ---- nobody calls these at present ----
    void InitAnimation(Vec2 targetPosition, const SceneObject* returnPoint, float flyTime, float rotateSpeed);
};

// Hits everybody inside once.
class DamageCircle : public ZoneBullet {
  public:
    static void Describe(Type<DamageCircle>& t);
    DamageCircle() { hits = ShotHits::AllOnTouch; }
    int effectNumber = 0;  // the number of the effect of its explosion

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
    void PoolReset() override;
    void ReturnBullet() override;
    using BaseBullet::ReturnBullet;

  private:
    Action onComplete;
};

// The same with corners.
class DamageBox : public DamageCircle {
  public:
    void Init(float damage, float width, float height, DamageType damageType, AttackType attackType,
              Vec2 position, BaseUnit* shooter, const Options& options);
};

// Opens late, and hits every enemy who is inside for a third of a second.
class DamageFanShape : public ZoneBullet {
  public:
    DamageFanShape() { hitWay = HitWay::GetAttacked; }
    std::vector<LifeRef<BaseUnit>> victims;
    void SetData(float damage, float region, DamageType damageType, AttackType attackType, Vec2 position,
                 float timeDelay, BaseUnit* shooter);

  protected:
    void OnMeet(BaseUnit* unit) override;
};

// Stuns everybody who is inside when it opens.
class StunCircle : public ZoneBullet {
  public:
    static void Describe(Type<StunCircle>& t);
    StunCircle() { hits = ShotHits::AllOnTouch; }
    int effectNumber = 12;  // the number of the stun that it lays on them
    void Init(float region, float time, Vec2 position, BaseUnit* shooter, BaseUnit* target, float timeDelay);

  protected:
    void Wound(BaseUnit* unit) override;

  private:
    float time = 0;
};

// Takes a part of everybody's highest health.
class HpTakenCircleBullet : public ZoneBullet {
  public:
    HpTakenCircleBullet() { hitWay = HitWay::GetAttacked; }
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
    std::vector<LifeRef<BaseUnit>> list;
    Callback<BaseUnit*> InRange, OutRange;
    void SetActive(bool v) { Object().SetActive(v); }
    void Forget() { InRange = {}, OutRange = {}; }
    void OnWake() override;
    void OnDisable() override { list.clear(); }

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};
