// How heroes get into their slots: touched or dragged out of a list of buttons, and dragged from one slot to
// another.
#pragma once
#include <map>
#include <optional>

#include "engine/canvas/canvas.h"

class ListSlotsHero;
class OutlineSelectHero;
class Slot;
struct HeroItem;

// What the buttons and the slots ask of their screen.
class ISelectHero {
  public:
    virtual bool IsTeamFull() const = 0;
    // His figure, which is shown for that.
    virtual SceneObject& FigureOf(int idHero) = 0;
    virtual void PickHeroToSlot(int idHero) = 0;
    virtual void PickHeroToSlot(int idHero, int idSlot) = 0;
    virtual void UnPickHero(int idHero) = 0;
    virtual void LetListScroll(bool active) = 0;

  protected:
    ~ISelectHero() = default;
};

// Says that the team is full, and not again for a moment.
struct TeamFullNotice {
    static void Show();
    static bool IsShowing();
};

// A long press on a hero's button, after which his figure follows the finger.
class HeroCarrier {
  public:
    static constexpr float TIME_HOLD = 0.86f;

    HeroCarrier(ISelectHero& selectHero, int idHero, ListSlotsHero& slots)
        : _selectHero(&selectHero), _idHero(idHero), _listSlotsHero(&slots) {}

    bool isDragging = false;

    // Each frame of the press, with the finger's place in the window.
    void Hold(Vec2 screen);
    void Reset();
    // Drops the figure; whether it has landed on a slot.
    bool DropFigure();
    // Forgets the slot below it.
    void ForgetSlot() { _indexSlot = -1; }

  private:
    void SetFirstPosUiHero(Vec2 press);
    void Drag(Vec2 press);

    ISelectHero* _selectHero;
    int _idHero;
    ListSlotsHero* _listSlotsHero;
    float _countTime = 0;
    Ref<SceneObject> _trfUiHero;
    int _indexSlot = -1;
    Vec2 _vtDelta;
};

class LineUpHeroButton final : public Selectable {
  public:
    static void Describe(Type<LineUpHeroButton>& t);
    void SetDataButton(const HeroItem& hero, ISelectHero& selectHero, ListSlotsHero& slotList);
    void SetStateButton(bool isPick);
    void OnClickBtnPickHero();

    void OnPress(Vec2 screen) override;
    void OnDrag(Vec2 screen, Vec2) override { _finger = screen; }
    bool TakesDrag(Vec2 direction) const override;
    void OnRelease(Vec2) override;
    void OnCancel() override;
    void OnClick() override;
    void Frame() override;

  private:
    Ref<Image> _iconHero;
    Ref<Label> _textLevelHero;
    Ref<SceneObject> _panelCheck;
    int _idHero = -1;
    bool _isPicked = false;
    ISelectHero* _selectHero = nullptr;
    std::optional<HeroCarrier> _input;
    Vec2 _finger;
    bool hasDragged = false;  // then the press is no tap
};

// The buttons and the figures of the heroes, each made once.
class LineUpFigures {
  public:
    // One for each hero whom the player has, none of them picked; no figure shows.
    void ShowBtnSelectHero(const SceneObject& model, SceneObject& parent, ISelectHero& selectHero,
                           ListSlotsHero& slotList);
    // None for a hero who has no button.
    LineUpHeroButton* ButtonSelectHero(int idHero) const;
    SceneObject& ShowFigure(int idHero, SceneObject& parent);
    void ShowFigureIn(int idHero, SceneObject& parent, const Slot& slot);
    // Hides his figure; false when he has none.
    bool HideFigure(int idHero);
    void SetPosUiHero(const Slot& slot);

  private:
    void CreateBtnSelectHero(const SceneObject& model, SceneObject& parent, const HeroItem& hero,
                             ISelectHero& selectHero, ListSlotsHero& slotList);

    std::map<int, Ref<SceneObject>> _dicUiHero;
    std::map<int, Ref<LineUpHeroButton>> _dicBtnSelectHero;
};

// Lies over the slots: a short touch is a tap on one, a longer one lifts its hero.
class InputSwapUiHero final : public Selectable {
  public:
    static void Describe(Type<InputSwapUiHero>& t) { t.Base<Selectable>(); }

    bool isHold = false;  // the last press has lifted somebody
    Callback<int> slotTapped;
    Action setDown;  // a lifted hero stands again

    void Init(ISelectHero& selectHero, ListSlotsHero& slots, LineUpFigures& logic,
              OutlineSelectHero& outline);

    void OnPress(Vec2 screen) override;
    void OnDrag(Vec2 screen, Vec2) override;
    bool TakesDrag(Vec2) const override { return _isDrag; }
    void OnRelease(Vec2 screen) override;
    void OnCancel() override { SwapHero(-1); }
    void OnClick() override;
    void Frame() override;

  private:
    // Sets the lifted hero down on that slot; -1: where he stood.
    void SwapHero(int target);

    ISelectHero* _selectHero = nullptr;
    ListSlotsHero* _listSlotsHero = nullptr;
    LineUpFigures* _logicSelectHero = nullptr;
    OutlineSelectHero* _outlineSelectHero = nullptr;
    bool _isDrag = false;  // a slot with a hero is pressed
    float _countTime = 0;
    Vec2 _finger;
    Ref<SceneObject> _trfUiHeroSelect;
    int _slotSelect = -1;
};
