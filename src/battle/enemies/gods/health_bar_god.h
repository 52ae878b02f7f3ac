// The panel over a fight with a god: how much of his present bar is gone, and how many he has lost.
#pragma once
#include "engine/canvas/canvas.h"

class Data;

// With EventID::UpdateHpGodBar: his health and its maximum.
using GodHealth = std::pair<float, float>;
// With EventID::ResetGodHp: the bars emptied in this battle, and what the last hit took of the new one.
using EmptiedBars = std::pair<int, float>;

class HealthBarGod final : public Component {
  public:
    static void Describe(Type<HealthBarGod>& t);
    Ref<Image> hp;
    Ref<Label> txtHp, txtResetHp;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void HandleUpdateHp(Referable* sender, const Data& param);
    void OnBarEmptied(Referable* sender, const Data& param);
    float deltaHp = 0;  // what the hit that emptied the last bar took of this one; it is not shown
};
