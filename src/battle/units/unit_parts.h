// Small things that units carry along: a watch for friends, a bar of charges, and what turns with them.
#pragma once
#include "battle/units/base_unit.h"
#include "engine/canvas/canvas.h"
#include "engine/physics/overlap.h"

class HasAllyRangeUnit {
  public:
    virtual void OnDetectAllyInRange(BaseUnit* unit) = 0;
    virtual void OnAllyGetOutRange(BaseUnit* unit) = 0;
};

// Tells its host of friends that come into its circle and leave it, dead ones too.
class AllyRange : public Component {
  public:
    static void Describe(Type<AllyRange>& t);
    Ref<BaseUnit> myHost;  // none: the unit on its object or above
    Ref<CircleArea> myCircle;
    void OnWake() override;

  private:
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
};

// Fills with the charges of a skill.
class StackBar : public Component {
  public:
    static void Describe(Type<StackBar>& t);
    Ref<Image> _stackBarImage;
    Color _normalColor;
    float _fillTime = 0.2f;  // of a change that is shown slowly

    void Init() { SetStack(_stack); }
    void SetStack(float stack);
    void SetFillAmount(float fillAmount);
    void OnEnable() override { Init(); }

  private:
    float Share() const { return _maxStack > 0 ? _stack / _maxStack : 0; }
    float _stack = 0, _maxStack = 0;
    bool canStack = false;

  public:
    // ---- nobody calls these at present ----
    bool IsFullStack() const { return _stackBarImage && _stackBarImage->fill >= 1; }
    // Only while charges count.
    void IncrementStack(float offset);
    void SetCanStack(bool value) { canStack = value; }
    void SetMaxStack(float stack) { _maxStack = stack; }
};

// Mirrors what is fastened to a unit whenever that turns around.
class TurnsWithUnit : public Component {
  public:
    static void Describe(Type<TurnsWithUnit>& t);
    Ref<BaseUnit> objectFollow;  // none: the unit on its object or above
    std::vector<Ref<SceneObject>> listTransformFollows;
    std::vector<Ref<SpriteRenderer>> listSpriteFollows;
    void OnStart() override;
    void Frame() override;

  private:
    bool isFlipX = false;
};
