// Small things to look at on the battlefield: the ring under the chosen unit, and what a kill pays.
#pragma once
#include "battle/effects/base_effect.h"
#include "battle/units/base_unit.h"
#include "engine/canvas/canvas.h"
#include "framework/time/update_manager.h"

class SelectUnitEffect : public BaseEffect, public IUpdatable {
  public:
    static void Describe(Type<SelectUnitEffect>& t);
    Color enemyColor{1, 0.3f, 0.3f, 1}, allyColor{0.4f, 1, 0.5f, 1};
    const Sprite* normalSprite = nullptr;
    const Sprite* heroSprite = nullptr;
    std::vector<Vec2> unitSize;  // by UnitSize

    using BaseEffect::Init;
    void Init() override { Object().SetActive(true); }
    void UpdateManually() override;
    void OnWake() override;
    void OnEnable() override { UpdateManager::Instance().Register(this); }
    void OnDisable() override;
    void OnDestroy() override;

  private:
    void HandleSelectUnit(BaseUnit* unit);
    void HandleDeselectUnit(BaseUnit* unit);
    LifeRef<BaseUnit> _target;
};

// A label that stands on the battlefield instead of a canvas.
class WorldLabel : public Visual {
  public:
    Ref<Label> label;
    static void Describe(Type<WorldLabel>& t);
    void Draw(Painter& painter, const Matrix& toScreen) override;
};

// What a kill or an early wave pays, rising.
class PayEffect : public BaseEffect {
  public:
    enum class TYPE { GEM, GOLD };
    static void Describe(Type<PayEffect>& t);
    Ref<Label> textUI;
    Ref<SceneObject> objGem, objGold;
    using BaseEffect::Init;
    void Init(int number, TYPE type);
};
