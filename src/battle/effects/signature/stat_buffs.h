// Effects of single skills that change several stats of a unit at once, and give back exactly that.
#pragma once
#include "battle/effects/stat_change.h"

// The earth dragon's care. Each stack heals and hardens; what is too much to heal becomes a shield.
class EarthDragonBuffEffect final : public StatChangingEffect {
  public:
    // `maxBuffShield` is the part of the highest health from which on no shield is added.
    void SetData(BaseUnit* unit, BaseUnit* sender, float hpBuff, float armorBuff, float resBuff,
                 float lifeTime, float maxStackCount, float maxBuffShield);
    // One more stack and the whole time again. Better numbers also count for the stacks that are there.
    void Buff(float lifeTime, float hpBuff, float armorBuff, float resBuff);

  protected:
    void Begin() override { Stack(); }
    float LingerTime() const override { return 1; }

  private:
    void Stack();
    void BuffHp();
    float _currStack = 0, _maxStack = 0;
    float _hpBuff = 0, _armorBuff = 0, _resBuff = 0;  // of each stack
    float _maxPercentShieldBuff = 0;
    LifeRef<BaseUnit> _sender;

  public:
    // ---- nobody calls these at present ----
    BaseUnit* Sender() const { return _sender.Get(); }
};

// Harder and faster blows, at the price of the defence.
class BerserkEffect final : public StatChangingEffect {
  public:
    using DynamicEffect::Init;
    // All three are parts: of the average damage, of the speed, of the highest armour and resistance.
    void Init(BaseUnit* unit, float damagePart, float speedPart, float armorPart, float duration);
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;
    void End() override;

  private:
    float damageBonus = 0, rangeDamageBonus = 0, speedBonus = 0, armorPenalty = 0, resistPenalty = 0;
    float animationSpeed = 1;
};

// A druid's blessing: more damage by a part of what the unit deals when it is given.
class BonusAtkEffect final : public StatChangingEffect {
  public:
    void SetData(float bonusPercent, float duration, BaseUnit* unit);
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void Begin() override;

  private:
    Damages bonuses{};
};

// Zannia strikes harder.
class BuffDamageZanniaSkill1 : public StatChangingEffect {
  public:
    void SetAttackDamageChange(float damage, float time, BaseUnit* unit);

  protected:
    void Begin() override { change.AddWithinLimits(*target, StatType::DAMAGE, _damageBonus, false); }

  private:
    float _damageBonus = 0;
};

// Harder, and so many seconds sooner.
class BuffZanniaSkill2 final : public BuffDamageZanniaSkill1 {
  public:
    void SetData(float damage, float aspdBonus, float time, BaseUnit* unit);

  protected:
    void Begin() override;

  private:
    float _aspdBonus = 0;
};

// Takes a part of its bearer's damage for Aldrych, who is healed when the bearer dies.
class AldrychMark final : public StatChangingEffect {
  public:
    void InitMark(BaseUnit* owner, BaseUnit* unit, float damageConvert, float time);
    bool CanLieOn(const BaseUnit* unit) const override { return !unit->isDead; }

  protected:
    void Begin() override;
    void End() override;

  private:
    void HandleOwnerKilled(const Hit& hit);
    Damages stolen{};
    StatChange gain;  // of the owner
    LifeRef<BaseUnit> _owner;
};

class ArmorUpEffect final : public StatChangingEffect {
  public:
    using DynamicEffect::Init;
    void Init(BaseUnit* unit, float duration, float armor, float resistance);
    bool KeepsTimeOnBosses() const override { return true; }

  protected:
    void Begin() override;

  private:
    float armorBonus = 0, resisBonus = 0;
};
