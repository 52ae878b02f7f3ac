// Every shot, thrown thing and danger zone. It is taken from the pool by its number and launched; from then
// on it runs by itself, hits whom it meets, and goes back. How it flies is its template's business:
//
//     LaunchBullet(bullet, {.damage = 12, .shooter = this, .from = firePoint, .target = enemy});
#pragma once
#include <optional>

#include "battle/bullets/shooter.h"
#include "engine/audio/audio.h"

class Particles;
class SpriteAnimator;
class TimedArea;

// What a shooter says of one shot. Each kind takes what concerns it; what is left out is the template's.
struct Shot {
    float damage = 0;
    std::optional<DamageType> damageType;  // else that of the shooter's ranged attack
    BaseUnit* shooter = nullptr;
    std::optional<Vec2> from;  // else where it has been put
    BaseUnit* target = nullptr;
    Vec2 point;                    // its aim when there is no target
    std::optional<float> time;     // seconds that an arc takes or a zone lasts
    std::optional<float> speed;    // of a straight or homing shot
    std::optional<float> range;    // a straight shot flies so far, short of its aim or beyond
    std::optional<float> radius;   // of its area
    std::optional<int> layer;      // whom its area meets
    float delay = 0;               // it waits so long before it flies
    std::optional<float> stay;     // seconds between its landing and its return
    bool isFacingRight = false;    // its shooter does
    Callback<BaseUnit*> onWound;   // after each hit, with the victim
    Callback<BaseUnit*> onFinish;  // once at the end of a flight: with its target if it hit that, else none
    Callback<Vec2> onLand;         // the same with the place
};

// Whom a shot wounds. Target: at the end of its flight, wherever that one stands. TargetOnTouch: only when
// it comes near enough, which ends the flight; FirstOnTouch the same with whoever enters its area. The last
// three take everybody in its area: each as he enters, all at the end of the flight, or all at each pulse.
ENUM(ShotHits, Nobody, Target, TargetOnTouch, FirstOnTouch, AllOnTouch, AllAtEnd, AllOnPulse)

class IPoolItem {
  public:
    virtual void PoolReset() = 0;
};

class BaseBullet : public Component, public IPoolItem {
  public:
    static void Describe(Type<BaseBullet>& t);

    int id = 0;  // the number of its template and its pool
    float damage = 0;
    Shooter shooter;
    LifeRef<BaseUnit> target;
    Ref<Particles> particleSystem;
    Ref<SpriteAnimator> myAnim;  // told "idle" at the launch; none: the one on its object, if any
    Ref<TimedArea> area;         // none: the first on its object or below, if any
    ShotHits hits = ShotHits::Nobody;
    HitWay hitWay = HitWay::Attack;
    DamageType damageType = DamageType::PHYSICAL;
    bool keepsDamageType = false;  // whatever its shooter says
    AttackType attackType = AttackType::RANGED;
    int impactEffect = 0;       // the number of the effect where it lands; 0 for none
    std::vector<Sound> audios;  // one of them there
    bool isInPool = false;      // it lies in its pool

    virtual void Launch(const Shot& shot);
    virtual void ReturnBullet();
    virtual void ReturnBullet(float delay);
    // Before each use.
    void PoolReset() override;

    Vec2 Position() const { return Object().WorldPosition(); }
    void SetLayer(int layer) { Object().layer = layer; }
    void SetTarget(BaseUnit* unit) { target = unit; }

    void OnWake() override;

  protected:
    // For a constructor: how this kind always hits.
    void SetHit(ShotHits whom, HitWay way, DamageType type, AttackType attack);
    // Who comes into its area or goes out, dead or alive.
    virtual void OnMeet(BaseUnit* unit);
    virtual void OnLeave(BaseUnit* /*unit*/) {}
    // What it does to each of its victims.
    virtual void Wound(BaseUnit* unit) { Strike(unit, damage); }
    // The effect and the sound of its landing.
    virtual void MakeImpact(Vec2 place);

    void Strike(BaseUnit* victim, float amount) {
        shooter.Strike(hitWay, victim, amount, damageType, attackType);
    }
    // Wound(), and the word to whoever launched it.
    void HitUnit(BaseUnit* unit);
    void HitAllInside();
    // On the ground, among the units.
    void PutDown(Vec2 place);
    void ReturnToPool() { ReturnBullet(); }
    // Nothing for 0.
    static void ShowEffect(int effectId, Vec2 position);

  private:
    Callback<BaseUnit*> onWound;

  public:
    // ---- nobody calls these at present ----
    void SetShooter(BaseUnit* unit) { shooter = unit; }
};

class BulletSpawner : public Component {
  public:
    static constexpr int MAX_NUMBER_BULLET = 500;
    static BulletSpawner* Instance() { return instance.Get(); }

    // Active and clean, where it was last left. None, with a line in the log, when there is no such template.
    BaseBullet* TakeBullet(int id);
    BaseBullet* TakeBullet(const BaseBullet* model);
    template <class T>
    T* TakeBullet(int id) {
        return AsClassOrReturn<T>(TakeBullet(id), id);
    }
    void ReturnBullet(BaseBullet* bullet);

    void OnWake() override;

  private:
    template <class T>
    T* AsClassOrReturn(BaseBullet* bullet, int id) {
        T* found = dynamic_cast<T*>(bullet);
        if (bullet && !found) {
            Log::Error("[Bullet] " + std::to_string(id) + " is no " + std::string(TypeName<T>()));
            ReturnBullet(bullet);
        }
        return found;
    }
    BaseBullet* Take(int id, const SceneObject* model);
    static inline Ref<BulletSpawner> instance;
    std::vector<std::vector<BaseBullet*>> poolBullet;  // by id; the first one back is the first one out

  public:
    // ---- nobody calls these at present ----
    void PushAllBulletActive();
};

// The shot of that number and class at a place, still to be launched; none when it is of another class.
template <class T>
T* PutBullet(int bulletId, Vec2 place) {
    T* bullet = BulletSpawner::Instance()->TakeBullet<T>(bulletId);
    if (bullet) bullet->Object().SetWorldPosition(place);
    return bullet;
}

// Takes a shot of that number from the pool and launches it.
void LaunchBullet(int bulletId, const Shot& shot);
