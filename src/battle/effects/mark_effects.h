// Marks that count the hits on a unit and act when they are full.
#pragma once
#include "battle/effects/dynamic_effect.h"

// A sign, and beside it how far it has counted.
class CountingMarkEffect : public DynamicEffect {
  public:
    static void Describe(Type<CountingMarkEffect>& t);
    Ref<SpriteRenderer> counter;
    std::vector<const Sprite*> pictures;  // for one stack, two, ...

  protected:
    void ShowCount(int count);
};

// Counted by the skill that sets it, which is told of every stack.
class StackMarkEffect : public CountingMarkEffect {
  public:
    void SetStackMarkData(int current, int most, Callback<StackMarkEffect*> onIncrease);
    void CountOneMore();
    void LastFor(float time);    // from now on
    void SetAlpha(float alpha);  // of the sign
    bool IsMaxStack() const { return stackCurrent >= maxStack - 1; }
    int StackCurrent() const { return stackCurrent; }
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }
    void PoolReset() override;
    void ApplyLiveTime(float time) override;

  private:
    int stackCurrent = 0;
    int maxStack = 0;
    Callback<StackMarkEffect*> onIncreaseStack;

  public:
    // ---- nobody calls these at present ----
    int MaxStack() const { return maxStack; }
};

// What both kinds share that burst by themselves: every further hit of any attacker adds a stack, and the
// mark stays to be seen for two seconds after its end.
class BurstingMarkEffect : public CountingMarkEffect {
  public:
    using DynamicEffect::Init;
    void Init(Vec2 position) override;

  protected:
    bool Prepare(BaseUnit* unit, BaseUnit* attacker, float lifeTime, int maxStackCount);
    float LingerTime() const override { return 2; }
    LifeRef<BaseUnit> _attacker;
    int _stack = 0;
    int _maxStackCount = 0;
};

// Bursts by the resistance of its bearer.
class WarriorMarkEffect final : public BurstingMarkEffect {
  public:
    void SetData(BaseUnit* unit, BaseUnit* attacker, float bonusDamageByMagicResistance, float lifeTime,
                 int maxStackCount);
    void Mark(BaseUnit* attacker, float bonusDamageByMagicResistance, float lifeTime);  // its end stays

  private:
    void AddStack();
    float _bonusDamageByMagicResistance = 0;
};

// Sets its bearer on fire; once full, again with every hit.
class FireDragonMarkEffect final : public BurstingMarkEffect {
  public:
    void SetData(BaseUnit* unit, BaseUnit* attacker, float ratioHpConvert, float burnTime, float interval,
                 float lifeTime, int maxStackCount);
    void Mark(BaseUnit* attacker, float lifeTime);  // its end stays

  private:
    void AddStack();
    float _ratioHpConvertToDamage = 0;
    float _burnTime = 0;
    float _intervalTime = 0;
};
