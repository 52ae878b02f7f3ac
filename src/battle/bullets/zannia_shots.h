// What Zannia throws: fire from her ladle, a spark that marks, and the whole pot. All of it burns in the
// colour of her skin.
#pragma once
#include "battle/bullets/flights.h"

// The look of one of her shots, in the air and where it lands.
class ZanniaFire final : public Component {
  public:
    static void Describe(Type<ZanniaFire>& t);
    std::vector<Ref<SceneObject>> effects;  // for the skins from 1 on; none where it has but one look
    int myEffect = 0;                       // the number of its impact
    void Dress(const BaseUnit* shooter);
    void ShowImpact(Vec2 place) const;

  private:
    int _skinId = 0;
};

// A way to fly, with a ZanniaFire beside it.
template <class Flying>
class ZanniaShot : public Flying {
  public:
    void Launch(const Shot& shot) override {
        this->template Get<ZanniaFire>()->Dress(shot.shooter);
        Flying::Launch(shot);
    }

  protected:
    void MakeImpact(Vec2 place) override {
        this->template Get<ZanniaFire>()->ShowImpact(place);
        Flying::MakeImpact(place);
    }
};

class ZanniaBullet final : public ZanniaShot<HomingBullet> {
  public:
    ZanniaBullet() { SetHit(ShotHits::Target, HitWay::Attack, DamageType::MAGIC, AttackType::RANGED); }
};

// It hurts everybody near the end of its way, and whoever steps there just after it.
class ZanniaBulletSkill3 final : public ZanniaShot<ArcBullet> {
  public:
    ZanniaBulletSkill3();
};

// It hurts everybody near the end of its way, and sets them on fire.
class ZanniaBulletSkillActive final : public ZanniaShot<ArcBullet> {
  public:
    ZanniaBulletSkillActive();
    // The fire takes that part of the highest health each second.
    void Init(const Shot& shot, float hpPercentConvertBurnDamage, float timeBurning);

  private:
    void Wound(BaseUnit* unit) override;
    float _hpPercentConvertBurnDamage = 0, _timeBurning = 0;
};
