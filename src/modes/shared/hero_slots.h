// The places in which a team stands before it enters an arena. Each is empty or holds one hero.
#pragma once
#include "data/settings.h"
#include "engine/canvas/canvas.h"

// How large a team may be.
struct TeamSize {
    static constexpr std::string_view Name = "line_up";
    int numMinAvailableHero = 0, numMinHeroPick = 0, numMaxHeroPick = 0;
    static void Describe(Type<TeamSize>& t);
};

// How an empty and a filled place look.
class SlotPictures final : public Component {
  public:
    static void Describe(Type<SlotPictures>& t);
    const Sprite* SpriteSlot(bool isPick) const { return _sprites.at(isPick ? 1 : 0); }

  private:
    std::vector<const Sprite*> _sprites;
};

// The arena as the screens before a battle show it.
struct LineUpScale {
    static constexpr float kUnit = 88;            // pixels of the canvas for one unit of the field
    static constexpr float kHoldSeconds = 0.15f;  // seconds before a held hero leaves his place
    // Between two points of the canvas, in units of the field.
    static float SquareDistance(Vec2 a, Vec2 b) { return (a - b).SqrLength() / (kUnit * kUnit); }
};

class Slot {
  public:
    Slot(SceneObject& transform, const SlotPictures& spriteSlot);

    bool isPicked = false;
    int idHero = -1;

    Vec2 Position() const { return _transform->WorldPosition(); }
    void SetDataSlot(bool isPick, int id);
    void SetSpriteSlot();
    void SelectSlot(float scale);
    void UnselectSlot();
    // Lit while a hero is held over it.
    void LightSlot(bool highlight);

  private:
    SceneObject* _transform;
    Image* _image;
    const SlotPictures* _spriteSlot;
    Vec2 _scaleCache;
};

class ListSlotsHero {
  public:
    static constexpr float MAX_DISTANCE = 3;  // squared: so near a hero from the list has to be dropped

    // The parent's children are the slots.
    ListSlotsHero(SceneObject& parent, const SlotPictures& sprites, const TeamSize& condition);

    Callback<const std::vector<::Slot>&> SaveHeroSelectedCallback;

    int Count() const { return static_cast<int>(_listSlots.size()); }
    ::Slot& Slot(int index) { return _listSlots.at(static_cast<size_t>(index)); }
    // Gives the hero the first empty one; throws when there is none.
    ::Slot& PutInEmptySlot(int idHero);
    void EmptySlotOf(int idHero);
    void Swap(int first, int second);
    bool isPlayerPickEnoughHero() const { return CountPicked() >= std::max(_minHeroPick, 1); }
    bool IsTeamFull() const { return CountPicked() >= _maxHeroPick; }
    void SaveTeam() const { SaveHeroSelectedCallback(_listSlots); }

    // ---- under a finger: an index, or -1 ----
    // From a pixel of the window to where slots and figures stand.
    Vec2 ScreenToWorldPoint(Vec2 screen) const;
    int SlotAt(Vec2 point) const { return Nearest(point, 1); }
    // These two also light it up.
    int LitSlotForDrop(Vec2 point) { return Highlight(Nearest(point, MAX_DISTANCE)); }
    void LightSlotAt(Vec2 point) { Highlight(Nearest(point, 1)); }
    void LightNoSlot() { Highlight(-1); }

  private:
    int CountPicked() const;
    int Nearest(Vec2 point, float squareReach) const;
    int Highlight(int index);

    SceneObject* _parent;
    std::vector<::Slot> _listSlots;
    int _minHeroPick, _maxHeroPick;
    int litSlot = -1;
};

// The ring around the place or hero that is about to be swapped.
class OutlineSelectHero {
  public:
    static constexpr float kScale = 1.15f;

    explicit OutlineSelectHero(SceneObject& outline) : _outlineSelectHero(&outline) { Hide(); }
    void Show(Vec2 position);
    void Hide() { _outlineSelectHero->SetActive(false); }

  private:
    SceneObject* _outlineSelectHero;
};
