// Reinhard's dragon without its rider: it flies along a lane, or across an arena, and sets a stretch of the
// ground on fire.
#pragma once
#include "battle/bullets/timed_area.h"
#include "battle/effects/base_effect.h"
#include "battle/map/lane.h"
#include "battle/units/clip_needs.h"

class BaseEnemy;

// What the burning ground does.
struct ReinhardDragonFireHits {
    Ref<BaseUnit> Reinhard;
    float RatioHp = 0;               // of the health that is left, with each tick
    float RatioMagicResistance = 0;  // of Reinhard's, on top of every other hit
    float TimeEffectBurn = 0;
    float TimeDelayTakeDamageTarget = 0;  // between two ticks
};

class DragonReinhard final : public Component, public IAsksForClips {
  public:
    static void Describe(Type<DragonReinhard>& t);
    Ref<Puppet> _skeleton;
    std::vector<std::string> skins;  // palettes, by the skins of his hero
    float _moveSpeed = 0;            // along a lane
    int _partSpitFire = 3;           // the greater, the shorter the fire
    bool _isReverseMove = false;
    Ref<SceneObject> _posRiderShot, _posImpact;      // its mouth, and where its fire lands
    std::string _fireTemplate, _prefabEffectImpact;  // "{0}" is the number of the look
    int burnEffect = 0;
    Action _actionStartCooldown, _actionPlaySoundSkill;  // it has left; it begins to breathe fire

    // From the lane's beginning; the fire begins where the target is now.
    void Init(const BaseEnemy& target, const Lane& lane, int idSkin, const ReinhardDragonFireHits& data);
    // From left to right at the target's height; the fire falls in the middle.
    void Init(const BaseUnit& target, int idSkin, const ReinhardDragonFireHits& data);
    void AskForClips(ClipNeeds& needs) const override;
    void Step() override;

  private:
    void TakeOff(Vec2 place, int idSkin, const ReinhardDragonFireHits& data);
    void SetSkinDragon(int idSkin);
    void CreateEffect(int idSkin);
    void SetTimeEffectImpact(float time);
    void CalculatePointSpitFire(const BaseEnemy& target);
    void FlyAlongLane();
    void FlyAcross();
    void SpitFireOnLane();
    void SpitFireAcross();
    void OnStepComplete() { ++_currentPoint, ++_nextPoint; }
    void OnReverseStepComplete();
    void FlipSkeleton(bool facesRight) { Object().SetScale({facesRight ? 1.0f : -1.0f, 1}); }
    void SpitFire(bool isSpitting);
    void Leave();
    Routine WaitCreateEffectBurn();
    Routine WaitDisableDragon();

    ReinhardDragonFireHits _dataSkill;
    Ref<const Lane> _lane;  // none across an arena
    int _currentPoint = 0, _nextPoint = 1;
    int _pointStartSpitFire = 0, _pointEndSpitFire = 0;
    bool _isSpittingFire = false, isLeaving = false;
    Ref<SceneObject> _effectFire, _effectImpact;
};

// Burning ground. It eats at whoever stands on it, and makes every other hit on him worse.
class ReinhardDragonGround final : public BaseEffect {
  public:
    static void Describe(Type<ReinhardDragonGround>& t) { t.Base<BaseEffect>(); }
    void InitEffect(Vec2 position, const ReinhardDragonFireHits& data);
    void ReturnEffect() override;
    void OnWake() override;

  private:
    void Enter(BaseUnit* unit);
    Routine WaitTakeDamageTarget();
    void WorsenHit(const Hit& hit);  // of each hit that a victim takes
    ReinhardDragonFireHits _dataSkill;
    Ref<TimedArea> area;
    std::vector<Ref<BaseUnit>> _listVictims;  // all to whom it listens, also those who have left
};
