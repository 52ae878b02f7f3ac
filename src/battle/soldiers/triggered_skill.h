// A skill of a troop that acts at the event of an animation, the `trigger` of its data.
#pragma once
#include "battle/soldiers/soldier.h"

class TriggeredSkill : public SoldierSkill {
  public:
    static void Describe(Type<TriggeredSkill>& t) { t.Base<SoldierSkill>(); }
    void BeginHearing() override {
        SoldierSkill::BeginHearing();
        myUnit->SubscribeAnimationEvent({this, &TriggeredSkill::PlaySkill}, skillData->trigger);
    }
    void StopHearing() override {
        SoldierSkill::StopHearing();
        myUnit->UnsubscribeAnimationEvent({this, &TriggeredSkill::PlaySkill}, skillData->trigger);
    }
    virtual void PlaySkill() = 0;

  protected:
    template <class T = Soldier>
    T& Troop() const {
        return static_cast<T&>(*myUnit);
    }
};
