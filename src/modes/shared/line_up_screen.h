// The last screen before the colosseum or the trial of gods: the player puts his heroes into the slots, and
// finds them there the next time. Whom they face and what a start costs is left to each mode.
#pragma once
#include "framework/scene/scene_controller.h"
#include "modes/shared/hero_picking.h"
#include "modes/shared/hero_slots.h"

class LineUpScreen : public SSController, public ISelectHero {
  public:
    static void Describe(Type<LineUpScreen>& t);

    bool IsTeamFull() const override { return _listSlotsHero->IsTeamFull(); }
    SceneObject& FigureOf(int idHero) override;
    void PickHeroToSlot(int idHero) override;
    void PickHeroToSlot(int idHero, int idSlot) override;
    void UnPickHero(int idHero) override;
    void LetListScroll(bool active) override { _contentBtnSelectHero->isHorizontal = active; }

    // The first tap chooses a slot, the second swaps it with another.
    void OnClickSlot(int idSlot);
    void OnClickBtnSlideContentSelectHero(bool isLeft);
    virtual void OnClickBtnStartBattle() = 0;

    // Who overrides them calls these too.
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  protected:
    // The mode's record of who stands in which slot, and how that is queued for saving.
    virtual OrderedMap<int, int>& HeroesBySlot() = 0;
    virtual void QueueSave() = 0;
    // After every change of the team.
    virtual void UpdateStateButtonStartBattle() = 0;

    // Empty while there are enough in the team to fight.
    std::string WhyNotReady() const;
    void SaveTeam() const { _listSlotsHero->SaveTeam(); }

  private:
    void PutTeamInSlots();
    void SaveHeroSelected(const std::vector<::Slot>& slots);
    void ShowPicked(const ::Slot& slot);
    void UnselectPrevious();
    void OnClickBack() { Close(); }
    void SlideLeft() { OnClickBtnSlideContentSelectHero(true); }
    void SlideRight() { OnClickBtnSlideContentSelectHero(false); }

    Ref<SceneObject> _btnSelectHero;  // the model
    Ref<SceneObject> _parentBtnSelectHero, _parentUiHero, _parentSlot, _outlineSelectHero;
    Ref<ScrollView> _contentBtnSelectHero;
    Ref<InputSwapUiHero> _inputSwapUiHero;
    Ref<SlotPictures> _spriteSlot;

    LineUpFigures _logicSelectHero;
    std::optional<ListSlotsHero> _listSlotsHero;
    std::optional<OutlineSelectHero> _logicOutlineSelectHero;
    int _idSlotPrevious = -1;
};
