// What a skill gives to everybody in a place for as long as they are there. It remembers whom it gave what,
// and takes it back when the unit leaves or goes to its pool, while the owner is dead or switched off, and
// for good when the owner is sold, the place is gone, or it is closed.
//
//     field.Open(*range, tower, {this, &Field::Give});                 // a member of the skill
//     void Field::Give(BaseUnit* unit) { field.AddGivenEffect(SkillKit::Slow(unit, 30, UNTIL_REMOVED)); }
#pragma once
#include "battle/bullets/zones.h"
#include "battle/effects/skill_kit.h"

class RangeCircle;

struct InsideOptions {
    UnitFilter who{};
    bool endsWithSilence = false;  // and begins again after it
    Action changed{};              // those who have it are others now
};

class WhileInside final : public Referable {
  public:
    // `give` is called for each living unit that comes, and for all again when the owner is back. Without an
    // owner only the place counts. Opened again, it first takes back what it gave: so a new level is given.
    void Open(RangeCircle& range, BaseUnit* owner, Callback<BaseUnit*> give, InsideOptions options = {});
    // The same in a circle of its own, until its time is over.
    void Open(const SkillKit::Circle& circle, BaseUnit* owner, Callback<BaseUnit*> give,
              InsideOptions options = {});
    // The same for any other place, whose reports go to Enter and Leave.
    void OpenAt(const Component& place, BaseUnit* owner, Callback<BaseUnit*> give,
                InsideOptions options = {});
    void Close();
    bool IsOpen() const { return isOpen; }

    void Enter(BaseUnit* unit);
    void Leave(BaseUnit* unit);
    // An effect that was just given; none is passed over.
    void AddGivenEffect(LifeRef<DynamicEffect> gift);

    // Of those who have it now.
    template <class T = BaseUnit>
    int Count() const {
        auto counts = [](const LifeRef<BaseUnit>& unit) { return dynamic_cast<T*>(unit.Get()) != nullptr; };
        return isGiving ? static_cast<int>(std::count_if(inside.begin(), inside.end(), counts)) : 0;
    }

  private:
    void GiveOrRemove();
    void HandleOwnerKilled(const Hit&) { GiveOrRemove(); }
    void HandleOwnerSilenced(bool) { GiveOrRemove(); }
    bool MayGive() const;
    // Of one unit; of everybody for none.
    void RemoveGivenEffects(const BaseUnit* unit);

    LifeRef<Component> place;
    Ref<RangeCircle> range;
    LifeRef<CircleColliderBullet> circle;
    Ref<BaseUnit> owner;
    LifeRef<BaseUnit> ownerInThisLife;
    bool hasOwner = false;
    Callback<BaseUnit*> give;
    InsideOptions options;
    bool isOpen = false, isGiving = false;
    std::vector<LifeRef<BaseUnit>> inside;
    std::vector<LifeRef<DynamicEffect>> gifts;
};
