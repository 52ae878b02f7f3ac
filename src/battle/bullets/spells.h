// Four spells for a hero or a tower to cast: a zone that pulses, a slash of fire, a ball of light that flies
// a curve, and a bolt of lightning.
#pragma once
#include "battle/bullets/flights.h"

class BaseEnemy;

// It shares its damage among eight pulses, and slows and counts everybody once.
class AarendelSkill0Bullet final : public BaseBullet {
  public:
    static void Describe(Type<AarendelSkill0Bullet>& t);
    static constexpr float TIME_PUSH_SKILL = 5, TIME_DEAL_DAMAGE = 0.25f;
    static constexpr int NUMBER_DEAL_DAMAGE = 8;
    // `onEnemyDealDamage` is told how many were hit for the first time.
    void Init(float damage, float region, DamageType damageType, float slowShare, float timeSlow,
              float timeDelay, Vec2 position, BaseUnit* shooter, Callback<int> onEnemyDealDamage);
    // Its animator calls these two.
    void BeginPulses() { Start(DealPulses()); }
    void NotifyNewVictims();

  private:
    Routine IdleThenReturn(float delayTime);
    Routine DealPulses();
    void HandleOnDealDamage(BaseUnit* unit);
    float slowShare = 0, slowTime = 0, region = 0;
    Callback<int> onEnemyDealDamage;
    std::vector<LifeRef<BaseUnit>> listEnemy;
    int count = 0;
};

ENUM(DirectionType, UPDOWN, LEFTRIGHT, OTHER)

// It flies through its aim and well beyond, and hurts every enemy on its way.
class BurningSlashBullet final : public StraightBullet {
  public:
    static void Describe(Type<BurningSlashBullet>& t);
    BurningSlashBullet();
    // Three of each.
    std::vector<const Sprite*> OtherSprites, UpSprites, LeftSprites;
    std::vector<const Sprite*> OtherBuffSprites, UpBuffSprites, LeftBuffSprites;
    Ref<SpriteRenderer> mySprite;  // on a child
    // `OnDetectEnemy` is told of the dead too.
    void SetData(float damage, DamageType damageType, DirectionType directionType, float size,
                 float minRegion, bool isBuff, Vec2 target, Vec2 position, int spriteIndex, BaseUnit* shooter,
                 Callback<BaseEnemy*> OnDetectEnemy);

  private:
    bool Advance(float seconds) override;
    void OnMeet(BaseUnit* unit) override;
    Callback<BaseEnemy*> OnDetectEnemy;
    bool isFade = false;
};

// It swings out to one side, then to the other, and arrives within a second.
class LightBall final : public StraightBullet {
  public:
    static void Describe(Type<LightBall>& t);
    LightBall() { SetHit(ShotHits::Target, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }
    float curveMagnitude = 0.3f;  // of the length of its way
    // From where it is. `side` is 1 or -1.
    void Init(float damage, float side, BaseUnit* shooter, BaseUnit* target, bool showTrailMarkMagic);
    void SetVisible(bool isVisible);

  private:
    void Aim(const Shot& shot) override;
    bool Advance(float seconds) override;
    void MakeImpact(Vec2 place) override;
    float side = 1;
    Vec2 tempPoint, tempPoint1;
    int numOfStep = 1, count = 0;
};

// It hits at once, and is seen for a while.
class LightningBoltBullet final : public BaseBullet {
  public:
    static void Describe(Type<LightningBoltBullet>& t);
    LightningBoltBullet() { hitWay = HitWay::GetAttacked; }
    std::vector<Ref<Beam>> lightning;  // they begin at its object
    void Init(float damage, DamageType damageType, BaseUnit* shooter, BaseUnit* target, Vec2 start,
              float time);
};
