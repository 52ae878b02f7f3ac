// Who meets whom on the battlefield: bodies, ranges, shots and blasts are circles or turned boxes that pass
// through each other and report who enters and who leaves.
//
//     area->entered += {this, &RangeCircle::OnEnter};      void OnEnter(const Contact& contact)
//
// All reports come in one phase, at the beginning of a step, and never from inside the change that caused
// them: first every leaving, then every entering. Which layers meet is set once with `Overlap::Meet`.
#pragma once
#include <algorithm>
#include <cstdint>
#include <vector>

#include "engine/scene/object.h"

class Area;

// The other one of a report.
struct Contact {
    Ref<Area> area;  // none when it was destroyed meanwhile
    int id = 0;      // Area::Id()
};

class Area : public Component {
  public:
    static void Describe(Type<Area>& t);

    // Whoever was inside already is reported too when an area is switched on, moved, enlarged or put on
    // another layer. A leaving is reported whatever caused it, but not to an area whose own object was
    // switched off.
    Signal<const Contact&> entered{SignalOption::Isolated};
    Signal<const Contact&> exited{SignalOption::Isolated};

    Vec2 offset;           // from the object's place, before it is turned and scaled
    bool isSwept = false;  // a fast shot: it meets whatever its way since the last step has touched

    // Its own for the whole run.
    int Id() const { return id; }
    bool Contains(Vec2 point) const;

    void OnEnable() override;
    void OnDisable() override;

  protected:
    friend class Overlap;
    explicit Area(bool isBox);

  private:
    int id;
    int slot = -1;
    bool isBox;
};

class CircleArea : public Area {
  public:
    CircleArea() : Area(false) {}
    float radius = 0.5f;  // times the object's scale; 0 meets nothing
    static void Describe(Type<CircleArea>& t);
};

class BoxArea : public Area {
  public:
    BoxArea() : Area(true) {}
    Vec2 size{1, 1};
    static void Describe(Type<BoxArea>& t);
};

class Overlap : public Referable {
  public:
    Overlap();
    ~Overlap() override;

    // Areas on these two layers meet each other. Nobody does before.
    static void Meet(int layer, int other);
    // A bit for each layer that this one meets.
    static uint32_t LayersMeeting(int layer) { return Get().meets[layer]; }

    // Everything on `layers` (a bit for each) at this moment, also between two steps. The given list is
    // cleared first.
    static void FindInCircle(Vec2 center, float radius, uint32_t layers, std::vector<Area*>& found);

  private:
    friend class Area;
    static constexpr int kLayers = 32;
    struct Shape;
    struct Slot;
    struct Crowd;
    struct AreaContacts;
    struct Report;

    static Overlap& Get();
    static Vec2 CenterOf(const Area& area, const Matrix& place);
    static float RadiusOf(const CircleArea& area, const Matrix& place);
    static Shape ShapeOf(const Area& area);
    static void SetBox(Shape& shape, Vec2 size, const Matrix& place);
    static bool Touches(const Shape& a, const Shape& b);

    void Add(Area& area);
    void Remove(Area& area);
    void Step();
    void Refresh();
    void Locate(uint32_t number);
    bool HasChanged(const Slot& slot, AreaContacts& contacts) const;
    void Compare(uint32_t listener);
    static bool TouchesExactly(const Slot& slot, const Slot& other);
    static float NearestPartOfWay(const Slot& slot, Vec2 point);
    void Deliver();

    uint32_t meets[kLayers] = {};
    std::vector<Slot> slots;
    std::vector<uint64_t> used;              // a bit for each slot that is in use
    std::vector<uint32_t> heard;             // the slots to whom reports may be due
    std::vector<Crowd> crowds;               // one for each layer
    std::vector<AreaContacts> areaContacts;  // one for each area that is heard
    std::vector<int> freeAreaContacts;
    std::vector<uint32_t> now;  // who is inside the area that is looked at
    std::vector<size_t> freeSlots, leftSlots;
    std::vector<Report> exits, enters;
};
