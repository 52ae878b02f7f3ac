// Whom a skill concerns, by the types of a unit.
//
//     {.except = UnitType::FLY}        {.only = UnitType::HERO}
//     {.except = {UnitType::FLY, UnitType::BOSS}}
#pragma once
#include <cstdint>
#include <initializer_list>

#include "battle/units/base_unit.h"

class UnitTypes {
  public:
    constexpr UnitTypes() = default;
    constexpr UnitTypes(UnitType type) : bits(Bit(type)) {}
    constexpr UnitTypes(std::initializer_list<UnitType> types) {
        for (UnitType type : types) bits |= Bit(type);
    }
    bool IsEmpty() const { return bits == 0; }
    // The unit is of at least one of them.
    bool Has(const BaseUnit& unit) const {
        return std::any_of(unit.myType.begin(), unit.myType.end(),
                           [&](UnitType type) { return bits & Bit(type); });
    }

  private:
    static constexpr uint32_t Bit(UnitType type) { return 1u << static_cast<int>(type); }
    uint32_t bits = 0;
};

struct UnitFilter {
    UnitTypes only{};  // empty: everybody
    UnitTypes except{};
    bool Admits(const BaseUnit& unit) const {
        return (only.IsEmpty() || only.Has(unit)) && !except.Has(unit);
    }
};
