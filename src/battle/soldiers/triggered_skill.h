// A skill of a troop that acts at the event of an animation, the `trigger` of its data.
#pragma once
#include "battle/soldiers/soldier.h"

class TriggeredSkill : public SoldierSkill {
  public:
    static void Describe(Type<TriggeredSkill>& t) { t.Base<SoldierSkill>(); }
    void StartListening() override {
        SoldierSkill::StartListening();
        myUnit->SubscribeAnimationEvent({this, &TriggeredSkill::PlaySkill}, skillData->trigger);
    }
    void StopListeningToSignals() override {
        SoldierSkill::StopListeningToSignals();
        myUnit->UnsubscribeAnimationEvent({this, &TriggeredSkill::PlaySkill}, skillData->trigger);
    }
    virtual void PlaySkill() = 0;

  protected:
    template <class T = Soldier>
    T& Troop() const {
        return static_cast<T&>(*myUnit);
    }
};
