// Beside the tower ring: what the tower or skill behind the touched button is and can do.
#pragma once
#include "battle/ui/tower_option.h"

class Instruction : public Component {
  public:
    using ACTION = TowerOption::ACTION;
    static void Describe(Type<Instruction>& t);
    static Instruction* Instance() { return instance.Get(); }

    Ref<SceneObject> myTransform;  // the panel
    Ref<Label> title, body;
    Ref<SceneObject> stats;
    // Each stands in a row with its sign.
    Ref<Label> healthText, armorText, resistText, damageText, meleeText, speedText, rangeText;
    std::vector<Ref<SceneObject>> controls;  // which it never covers
    // Reference pixels: how near its middle comes to the sides of the screen, and how far it is from the
    // ring's.
    float leftLimit = 202, rightLimit = 202;
    float distance = 317;

    void HandleOnPress(TowerButton* button, ACTION action);
    void HandleOnPressedLocked(TowerButton* button, ACTION action);
    void HandleOnHide();

    void OnWake() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void ShowTower(const BaseTower& tower);
    void ShowSkill(const BaseTower& tower, int index);
    void ShowStats(const BaseTower& tower);
    // As high as its texts need.
    void Show(TowerButton& button);

    Ref<TowerButton> explained;
    static inline Ref<Instruction> instance;
};
