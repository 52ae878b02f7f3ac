// Above the field: who is selected, and what he can.
#pragma once
#include "battle/units/base_unit.h"
#include "engine/canvas/canvas.h"

class UnitInfo : public Component {
  public:
    static void Describe(Type<UnitInfo>& t);

    Ref<Image> unitIcon;
    Ref<Label> unitName, unitTag;
    Ref<Label> livesTakenText;  // the lives that he takes at the gate, on a heart
    // Each stands in a row with its sign; rows that say nothing of a unit are hidden.
    Ref<Label> healthText, damageText, magicDamageText, attackSpeedText;
    Ref<Label> rangeText, armorText, magicArmorText, moveSpeedText;
    Ref<SceneObject> testStats;  // only in builds for trying things out
    Ref<Label> hpRegenText, lifeStealText, critDamageText, critRateText, respawnTimeText;

    void Show(const BaseUnit& unit);
    // Whether it shows, and the finger lies on it.
    bool IsUnder(Vec2 finger) const;
    // What changes in a fight.
    void ShowStat(const BaseUnit& unit);
    void ShowStatTest(const BaseUnit& unit);
    void SwitchTestStats();

  private:
    using Numbers = std::array<float, 10>;
    static Numbers NumbersOf(const BaseUnit& unit);
    void ShowNumbers(const BaseUnit& unit);
    void ShowReach(const BaseUnit& unit);  // range and speed of attack

    Numbers shown{};  // what ShowStat wrote last
};
