// The ways in which a shot flies: in an arc, straight, or after its target. With their fields most shots need
// no code; the others override Wound() or ArriveAndHit().
#pragma once
#include "battle/bullets/base_bullet.h"
#include "battle/map/geometry.h"
#include "engine/draw/effects.h"

// Against the clock, from the right.
float DegreesOf(Vec2 way);
Vec2 Turned(Vec2 way, float degrees);

// The way of something thrown: it is where it should be at every moment, however long a step is.
class Flight {
  public:
    void Begin(Vec2 from, Vec2 to, float time, float gravityScale);
    void Advance(float seconds) { passed = std::min(passed + seconds, time); }
    // Whether this part of its time, less `early` seconds, has passed.
    bool HasReached(float part, float early) const { return passed >= time * part - early - 1e-4f; }
    bool IsOver() const { return HasReached(1, 0); }
    Vec2 Position() const { return IsOver() ? arc.end : arc.GetPosition(passed); }
    Vec2 Destination() const { return arc.end; }
    Vec2 Direction() const { return arc.GetDirection(passed); }
    float Angle() const { return DegreesOf(Direction()); }

  private:
    Parabola arc;
    float time = 0;
    float passed = 0;
};

// When a shot's area is open: on its way, from its landing until its return, or both.
ENUM(AreaTime, InFlight, Landed, Both)

class MovingBullet : public BaseBullet, public IUpdatable {
  public:
    static void Describe(Type<MovingBullet>& t);
    Ref<SpriteRenderer> myRender;
    Ref<Trail> myTrail;
    Ref<Trail> trailMarkMagic;  // a second trail, for shots that carry a mark
    Ref<SceneObject> body;      // hidden once it has landed
    bool facesItsWay = true;    // it faces its way
    bool aimsAtBody = true;     // else at its target's feet
    float reach = 0.35f;        // it touches its target when it comes so near to the middle of the body
    AreaTime areaTime = AreaTime::InFlight;
    bool meetsTargetsSide = false;  // its area meets enemies or allies, whichever its target is
    float restTime = 0;             // seconds between its landing and its return

    void Launch(const Shot& shot) override;
    void SetFacingRight(bool isFacingRight);
    void UpdateManually() override;
    void PoolReset() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override;

  protected:
    // Sets the course.
    virtual void Aim(const Shot& shot) = 0;
    // One step of the way; true at its end.
    virtual bool Advance(float seconds) = 0;
    // The landing: impact, hits, the word to its shooter, and after a while the return.
    virtual void ArriveAndHit();
    void OnMeet(BaseUnit* unit) override;

    // From now on it can touch.
    void AllowCollide();
    bool CanCollide() const { return canCollide; }
    // Where the shot's target will be after so many seconds, or its point.
    Vec2 AimPoint(const Shot& shot, float seconds) const;
    void Face(Vec2 way);
    void ShowMarkTrail(bool isShown);
    // Ends the flight without anything else.
    void Halt();
    // Tells whoever launched it, once.
    void Finish(BaseUnit* hit);

    Callback<BaseUnit*> onFinish;
    bool flying = false;
    float timeDelay = 0;  // still to wait
    float stay = 0;       // `restTime` of this use

  private:
    bool HasTouched(const BaseUnit& unit, Vec2 from) const;
    void StopAt(BaseUnit* unit);
    bool canCollide = false;
    bool hasArrived = false;
    Callback<Vec2> onLand;
};

// Thrown so that it is at its aim when its time is over, however long a step is.
class ArcBullet : public MovingBullet {
  public:
    static void Describe(Type<ArcBullet>& t);
    float timeFly = 0.5f;  // when its shooter names no time
    float gravityScale = 1;
    float lead = 1;           // it aims at where its target will be after this part of the flight
    bool leadsAllies = true;  // else it aims at where they stand
    // It can touch from a part of its flight, less some seconds; and it lands at another.
    float opensAt = 0, opensEarly = 0;
    float landsAt = 1, landsEarly = 0;

  protected:
    void Aim(const Shot& shot) override;
    bool Advance(float seconds) override;
    Flight flight;
};

// At an even speed to a place that is fixed at the launch.
class StraightBullet : public MovingBullet {
  public:
    static void Describe(Type<StraightBullet>& t);
    float speed = 8;  // units a second

  protected:
    // The shot's time says how far it looks ahead for a target that moves.
    void Aim(const Shot& shot) override;
    bool Advance(float seconds) override;
    Vec2 destination;

  private:
    float flySpeed = 0;
};

// It follows its target and cannot miss. A target that returned to its pool is gone, whoever it has become
// since; the shot then ends without a hit.
class HomingBullet : public StraightBullet {
  public:
    static void Describe(Type<HomingBullet>& t);
    HomingBullet() { hits = ShotHits::Target; }
    bool losesDead = false;  // a target that has died counts as gone
    bool fliesOn = false;    // without a target it goes on to the last place that it knew

    void Launch(const Shot& shot) override;
    void UpdateManually() override;

  protected:
    virtual void LoseTarget();
};
