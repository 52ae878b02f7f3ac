// Who meets whom on the battlefield: bodies, ranges, shots and blasts are circles or turned boxes that pass
// through each other and report who enters and who leaves.
//
//     area->entered += {this, &RangeUnit::OnEnter};      void OnEnter(const Contact& contact)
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

struct RayHit {
    Area* area;
    Vec2 point;
    float distance;  // from the ray's beginning
};

class Overlap : public Target {
  public:
    Overlap();

    // Areas on these two layers meet each other. Nobody does before.
    static void Meet(int layer, int other);
    // A bit for each layer that this one meets.
    static uint32_t LayersMeeting(int layer) { return Get().meets[layer]; }

    // Everything on `layers` (a bit for each) at this moment, also between two steps. The given list is
    // cleared first.
    static void FindInCircle(Vec2 center, float radius, uint32_t layers, std::vector<Area*>& found);
    static void FindOnRay(Vec2 from, Vec2 to, uint32_t layers, std::vector<RayHit>& found);  // nearest first

  private:
    friend class Area;
    static constexpr int kLayers = 32;

    // Where an area is: its circle, or the circle around its box.
    struct Shape {
        Vec2 center;
        float radius = 0;
        Vec2 right{1, 0};  // along the box's width
        Vec2 half;         // of the box's size; 0 for a circle
    };
    struct Slot {
        Area* area = nullptr;  // while it is live
        const SceneObject* object = nullptr;
        Ref<Area> ref;
        int id = 0;
        bool isLive = false;   // otherwise it leaves everyone with the next step
        bool isMuted = false;  // its object was switched off: nothing is reported to it any more
        bool isHeard = false;  // somebody listens to its reports
        bool isSwept = false;
        bool isBox = false;
        bool hasLast = false;
        uint32_t layer = 0;  // its bit; 0 for whoever meets nobody
        Vec2 center;         // in this step
        Vec2 last;           // in the step before
        float radius = 0;
        int row = -1;     // who is inside, for an area that is heard
        int inside = -1;  // as many as the row has; -1 when it has to be looked at anew
    };
    // The field is cut into upright strips, so that only who is near is looked at.
    static constexpr int kStrips = 32;
    static int StripOf(float x) {
        return static_cast<int>(std::clamp(x + kStrips / 2, 0.0f, kStrips - 1.0f));
    }
    struct Standing {
        int strip;
        uint32_t slot;
    };
    // Whom a layer meets, strip by strip, as plain numbers for the tests of everyone with everyone.
    struct Crowd {
        std::vector<float> x, y, radius;
        std::vector<uint32_t> slots;
        uint32_t begins[kStrips + 1];  // of each strip, and the end of the last
        int stripCount = 0;            // of those that have their beginning
        float largest = 0;             // of the radii
        bool hasBox = false;
        uint32_t size = 0;  // the vectors have room for more

        void MakeRoom(size_t count) {
            if (slots.size() < count)
                x.resize(count), y.resize(count), radius.resize(count), slots.resize(count);
        }
        void BeginStrips(int end) {
            while (stripCount < end) begins[stripCount++] = size;
        }
    };
    struct Report {
        LifeRef<Area> listener;
        Contact other;
        size_t slot = 0;
        size_t otherSlot = 0;
        float way = 0;  // how far along its way a swept area met the other
    };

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
    uint32_t LayersMeeting(const Slot& slot) const;
    bool FindInside(size_t listener);
    void Compare(size_t listener);
    bool TouchesExactly(const Slot& slot, const Slot& other) const;
    static float WayTo(const Slot& slot, Vec2 point);
    void Deliver();
    template <class F>
    void ForEachOn(uint32_t layers, F visit) const;

    uint32_t meets[kLayers] = {};
    std::vector<Slot> slots;
    std::vector<Standing> standing;  // the slots in use, strip by strip
    Crowd crowds[kLayers];
    std::vector<uint8_t> touched;   // of a crowd: 1 for whoever is inside
    std::vector<uint32_t> company;  // their slots
    std::vector<uint64_t> used;     // a bit for each slot that is in use
    std::vector<uint64_t> heard;    // and for each to whom reports may be due
    // A bit for each slot that is inside: of the area that is looked at, and of each that is heard.
    std::vector<uint64_t> now;
    std::vector<std::vector<uint64_t>> rows;
    std::vector<int> freeRows;
    std::vector<size_t> freeSlots, leftSlots;
    std::vector<Report> exits, enters;
};
