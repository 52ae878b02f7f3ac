// What the skills of the three grown dragons have in common.
#pragma once
#include "battle/soldiers/triggered_skill.h"

// One that is cast. It has a whole cooldown before it whenever it is bought, and with each new dragon.
class DragonSkill : public TriggeredSkill {
  public:
    static void Describe(Type<DragonSkill>& t) { t.Base<TriggeredSkill>(); }
    void Init() override { state->isReady = false; }
    void UpgradeSkill(BaseUnit* unit, SkillState* given, TowerSkillTable* data) override;
    void StopListeningToSignals() override;
    // The cast is over, or broken off.
    virtual void StopSkill() {}
};

// One that hurts everybody in a place several times, unless its cast is broken off.
class DragonAreaSkill : public DragonSkill {
  public:
    static void Describe(Type<DragonAreaSkill>& t);
    Ref<SceneObject> rangeDetect;  // the middle of the place, with what is seen of it; on while it lasts
    float radius = 0;

    void PlaySkill() override;
    void StopSkill() override { StopDealDamage(); }
    void StopDealDamage();

  protected:
    virtual float GetInterval() const = 0;
    virtual void Wound(BaseUnit* unit) = 0;
    void Strike(BaseUnit* unit, float damage, DamageType type) const;

  private:
    void DealDamage();
    int blowsLeft = 0;
};

// The skill that a dragon has from the start: it acts on everybody whom an ordinary shot hurts.
class DragonPassiveSkill : public SoldierSkill {
  public:
    static void Describe(Type<DragonPassiveSkill>& t) { t.Base<SoldierSkill>(); }
    void BelongTo(BaseUnit* unit, SkillState* given, TowerSkillTable* data) override;
    void OnSell() override;

  protected:
    virtual void Afflict(BaseUnit* unit) = 0;

  private:
    void HandleOnDealDamage(const Hit& hit);
};
