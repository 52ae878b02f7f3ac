// What one effect has changed in the stats of its unit. It remembers every amount as it was really applied,
// so that exactly that can be taken back, and tells a tower that passes such changes on to its troops.
#pragma once
#include <array>

#include "battle/effects/dynamic_effect.h"
#include "data/stat_type.h"

// The lowest and highest melee damage, the lowest and highest ranged damage; or a change of each.
using Damages = std::array<float, 4>;
Damages DamagesOf(const BaseUnit& unit, float factor = 1);

// More ATTACK_SPEED is faster: so many seconds less between two blows.
class StatChange {
  public:
    // Exactly so much, whatever becomes of the stat.
    void Add(BaseUnit& unit, StatType stat, float amount);
    void AddDamage(BaseUnit& unit, const Damages& amounts);
    // As far as the limits of the stat let it, which is the answer; DAMAGE changes every value above 0. A
    // part is one of the present stat, but of ATTACK_SPEED one of the unit's own pace.
    float AddWithinLimits(BaseUnit& unit, StatType stat, float value, bool isPart);
    // All of it, in the order in which it came.
    void Undo(BaseUnit& unit);

  private:
    struct Entry {
        StatType stat = StatType::NONE;
        float amount = 0;
    };
    void Change(BaseUnit& unit, StatType stat, float amount, const Damages& damageAmounts);

    std::array<Entry, 6> entries;  // one for each stat; no effect changes more
    size_t count = 0;
    Damages damages{};
};

// An effect whose `change` is undone when it ends.
class StatChangingEffect : public DynamicEffect {
  public:
    void PoolReset() override;

  protected:
    void End() override { change.Undo(*target); }
    StatChange change;
};
