// Two marks that skills may lay on an enemy: one that eats its armour, and one that bursts when it dies.
#pragma once
#include "battle/effects/stat_change.h"
#include "engine/audio/audio.h"

// Each further one on the same enemy takes as much again, up to a number of times.
class ArmorReduceEffect : public StatChangingEffect {
  public:
    static void Describe(Type<ArmorReduceEffect>& t) { t.Base<DynamicEffect>(); }
    ArmorReduceEffect() { isStackable = true; }
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float armorReduce, int maxStack);
    void HandleOnNewEffectAdded(DynamicEffect* effect) override;

  protected:
    void Begin() override { AddStack(); }

  private:
    void AddStack();
    float armorResistanceReduce = 0;
    int maxStack = 1;
    int stack = 0;
};

// Hurts everybody around when its bearer dies in time.
class MagicMarkEffect : public DynamicEffect {
  public:
    static void Describe(Type<MagicMarkEffect>& t);
    int damageEffect = 37;  // the number of the blast
    std::vector<Sound> explodeSound;
    void SetData(float damage, float region, float time, float timeExplode, DamageType damageType,
                 AttackType attackType, BaseUnit* shooter, BaseUnit* enemy);

  protected:
    void End() override;

  private:
    float damage = 0, region = 0, timeExplode = 0;
    DamageType damageType = DamageType::MAGIC;
    AttackType attackType = AttackType::AOE;
    LifeRef<BaseUnit> shooter;
};
