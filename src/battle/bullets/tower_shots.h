// What towers bring down on their enemies besides arrows and magic.
#pragma once
#include "battle/bullets/arrows.h"
#include "battle/bullets/zones.h"
#include "engine/draw/effects.h"

// A rock that bursts on its target.
class RockGolem : public ZoneBullet {
  public:
    static void Describe(Type<RockGolem>& t) { t.Base<ZoneBullet>(); }
    void Init(float damage, float region, BaseUnit* shooter, BaseUnit* target);

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    void Settle() { Object().layer = LayerConstants::DEFAULT; }
};

// It falls straight onto a point and hurts whoever is there when it lands.
class Meteor : public ZoneBullet, public IUpdatable {
  public:
    static void Describe(Type<Meteor>& t);
    float speed = 18;       // units a second
    int myEffect = 0;       // the number of the effect of its landing
    Ref<SceneObject> body;  // hidden once it has landed

    // `direction` leads from the point to where it comes from.
    void Init(Vec2 des, Vec2 direction, float damage, float damageBonusResistancePercent, float radius,
              int layer);
    void UpdateManually() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override { UpdateManager::Instance().Unregister(this); }

  protected:
    void OnMeet(BaseUnit* unit) override;

  private:
    bool isFlying = false;
    Vec2 des;
    int landingLayer = LayerConstants::ENEMY_ONLY;
    float damageBonusResistancePercent = 0;
};

// The wardens' volley: a bolt that splits on its way. Thorns grow where it lands.
class BlackwoodWardensBulletSkill0 final : public Arrow {
  public:
    static void Describe(Type<BlackwoodWardensBulletSkill0>& t) { t.Base<Arrow>(); }
    // The thorns take `hpConvertPer` of the health that their victims have lost, besides the damage.
    void InitBulletSkill(float durationImpact, float damage, float hpConvertPer, float rootingDuration,
                         float timeFly, BaseUnit* shooter, BaseUnit* target);

  private:
    void Split();
    void HandleImpact(BaseUnit*);
    Vec2 des;
    float _timeFly = 0, _hpConvert = 0, _rootingDuration = 0, _durationImpact = 0;
};
