// A ring on the ground around whoever can reach so far. The first one belongs to the chosen tower or hero, or
// to the skill that is being aimed; the second one shows what a button of the tower ring would bring.
#pragma once
#include "battle/ui/tower_option.h"
#include "battle/units/base_unit.h"
#include "engine/draw/draw.h"

class BaseSkillHero;

namespace GamePlay {

class RangeRing : public Component {
  public:
    static constexpr float kRadius = 3.3174f;  // of the picture, in units of the world

    static void Describe(Type<RangeRing>& t);

    Ref<SpriteRenderer> myRenderer;
    Color rallyColor, rangeColor;
    bool isPrimary = false;
    LifeRef<BaseUnit> followedUnit;  // whom it follows

    void OnWake() override { Hide(); }
    void OnStart() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void HandleSelectUnit(BaseUnit* unit);
    void HandleDeselectUnit(BaseUnit*) { Hide(); }
    void HandleSkillSelected(BaseSkillHero* skill);
    void HandleTargetDone(Vec2, bool, BaseUnit*) { Hide(); }
    void HandleOnPressed(TowerButton* button, TowerOption::ACTION action);
    void ShowUpgrade(const TowerButton& button);
    void HandleRallyDone(Vec2, bool) { Hide(); }

    void Show(Vec2 place, float radius, const Color& color);
    void Hide();
};

}  // namespace GamePlay
