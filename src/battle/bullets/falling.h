// What flies or falls straight to a place, and what only shows itself there; mostly their shooters do the
// hurting when they are told.
#pragma once
#include "battle/bullets/flights.h"
#include "battle/bullets/zones.h"

class FlyToPositionBullet final : public StraightBullet {
  public:
    // It draws one of its two trails.
    void Init(Vec2 position, Vec2 endPosition, Callback<Vec2> onFlyFinish, bool showTrailMarkMagic,
              float timeDelay);
};

// It tells of everybody whom it touches, on its way and while it lies there: half a second and more.
class FallFreeBullet : public StraightBullet {
  public:
    FallFreeBullet() { facesItsWay = false, areaTime = AreaTime::Both; }
    virtual void Init(Vec2 position, Vec2 endPosition, const Sprite* sprite, float speed,
                      Callback<BaseBullet*> onFlyComplete, Callback<BaseUnit*> onCollision, float restTime,
                      bool hidesSpriteAtEnd);
    void PoolReset() override;

  protected:
    void OnMeet(BaseUnit* unit) override { onCollision(unit); }

  private:
    void Complete(Vec2);
    Callback<BaseBullet*> onFlyComplete;
    Callback<BaseUnit*> onCollision;
    bool hidesSpriteAtEnd = true;

  public:
    // ---- nobody calls these at present ----
    void SetAngle(Vec2 direction) { Object().SetRotation(DegreesOf(direction)); }
    Vec2 GetEndPosition() const { return destination; }
};

class FallFreeTrailBullet final : public FallFreeBullet {
  public:
    // ---- nobody calls these at present ----
    void FadeSpriteRenderer(float fadeValue, float duration);
};

// It shows itself for a time, and calls back after another.
class InvokeMethodBullet final : public ZoneBullet {
  public:
    static void Describe(Type<InvokeMethodBullet>& t);
    Ref<SpriteRenderer> _mySprite;
    void Init(float timeCallback, float time, Action onCallback, Vec2 position, bool isMirrored);
};

// It follows its target; when that one dies it flies on to where he fell, and hits nobody.
class AncientOfFireMeteor final : public HomingBullet {
  public:
    AncientOfFireMeteor();
    void Init(float damage, Vec2 destination, BaseUnit* caster, BaseUnit* target, Callback<Vec2> onFlyFinish,
              bool showTrailMarkMagic);
};
