// The part of a shot, a blast or a hazard that meets units: shut at first, open for a time, and aware of who
// is inside. Its shape is the circle or box on the same object.
//
//     <CircleArea radius="1.2"/>
//     <TimedArea meets="11" opensAfter="0.6" openFor="0.1"/>
#pragma once
#include "battle/units/base_unit.h"
#include "data/names/tags_layers.h"
#include "engine/physics/overlap.h"

class TimedArea final : public Component {
  public:
    static void Describe(Type<TimedArea>& t);
    int meets = LayerConstants::ENEMY_ONLY;  // its layer while it is open
    float opensAfter = 0;                    // seconds from Begin()
    float openFor = 0;                       // 0: until it is closed
    float pulse = 0;                         // seconds between two pulses while it is open; 0: none
    bool ignoreFly = false;                  // fliers pass over it
    bool keepsLeavers = false;               // who has come stays in the list, once for each coming

    // Who is there when it opens enters too; who is there when it closes leaves. Switched off, it forgets
    // everybody in silence.
    Signal<BaseUnit*> entered, left;
    Signal<> opened;
    Signal<BaseUnit*> pulsed;  // at each pulse, for everybody who lives inside

    void Begin() { Begin(opensAfter, openFor); }
    // However short the time, it meets everybody who is there.
    void Begin(float after, float seconds);
    void Close();
    bool IsOpen() const { return Object().layer != LayerConstants::DEFAULT; }
    void SetRadius(float radius);

    // In the order in which they came.
    const std::vector<LifeRef<BaseUnit>>& Inside() const { return inside; }
    bool IsInside(const BaseUnit* unit) const;
    template <class F>
    void ForEachLiving(F visit) const {
        // A visit may switch the area off, which empties the list.
        for (size_t i = 0; i < inside.size(); ++i)
            if (BaseUnit* unit = inside[i].Get(); unit && !unit->IsDead()) visit(unit);
    }

    void OnWake() override;
    void OnDisable() override;

  private:
    void Open();
    void Pulse();
    BaseUnit* UnitSeen(const Contact& contact) const;
    void OnEnter(const Contact& contact);
    void OnExit(const Contact& contact);
    std::vector<LifeRef<BaseUnit>> inside;
    float duration = 0;  // of this opening
};

inline bool IsEnemy(const BaseUnit* unit) { return unit && unit->Object().tag == TagConstants::ENEMY; }
