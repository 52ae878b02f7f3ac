/*
 * Keeps which hero stands in which slot and shows it by sprite and scale. ListSlotsHero makes one
 * Slot for each child of its parent, in child order, so an index means the same place throughout.
 * Changes to a team go through SetDataSlot, which also resets the slot's look, while searches from
 * a point end in Nearest and lighting in Highlight.
 */
#include "modes/shared/hero_slots.h"

#include "engine/animation/tween.h"

REGISTER_COMPONENT(SlotPictures);

void TeamSize::Describe(Type<TeamSize>& t) {
    t.Field("_numMinAvailableHero", &TeamSize::numMinAvailableHero);
    t.Field("_numMinHeroPick", &TeamSize::numMinHeroPick);
    t.Field("_numMaxHeroPick", &TeamSize::numMaxHeroPick);
}

void SlotPictures::Describe(Type<SlotPictures>& t) {
    t.Base<Component>();
    t.Field("_sprites", &SlotPictures::_sprites);
}

// ---- one slot ----

Slot::Slot(SceneObject& transform, const SlotPictures& spriteSlot)
    : _transform(&transform),
      _image(transform.Get<Image>()),
      _spriteSlot(&spriteSlot),
      _scaleCache(transform.Scale()) {
    SetDataSlot(false, -1);
}

void Slot::SetDataSlot(bool isPick, int id) {
    // Back to the resting scale first, so that the punch for a filled slot does not start from a
    // lit or half-grown one.
    UnselectSlot();
    isPicked = isPick;
    idHero = id;
    SetSpriteSlot();
}

void Slot::SetSpriteSlot() {
    _image->sprite = _spriteSlot->SpriteSlot(isPicked);
    if (isPicked) Tween::PunchScale(*_transform, {0.15f, 0.15f}, 0.2f, 1, 1).RealTime();
}

void Slot::SelectSlot(float scale) {
    Tween::Stop(*_transform);
    Tween::Scale(*_transform, {scale, scale}, 0.15f).SetEase(Ease::OutBack).RealTime();
}

void Slot::UnselectSlot() {
    Tween::Stop(*_transform);
    _transform->SetScale(_scaleCache);
}

void Slot::LightSlot(bool highlight) {
    highlight ? SelectSlot(1.25f) : UnselectSlot();
    _image->sprite = _spriteSlot->SpriteSlot(highlight || isPicked);
}

// ---- all of them ----

ListSlotsHero::ListSlotsHero(SceneObject& parent, const SlotPictures& sprites, const TeamSize& condition)
    : _parent(&parent), _minHeroPick(condition.numMinHeroPick), _maxHeroPick(condition.numMaxHeroPick) {
    for (int i = 0; i < parent.ChildCount(); ++i) _listSlots.emplace_back(parent.Child(i), sprites);
}

Slot& ListSlotsHero::PutInEmptySlot(int idHero) {
    const auto empty = std::ranges::find(_listSlots, false, &::Slot::isPicked);
    // Callers have to make sure of a free slot beforehand.
    if (empty == _listSlots.end()) throw std::logic_error("Can't get empty slot");
    empty->SetDataSlot(true, idHero);
    return *empty;
}

void ListSlotsHero::EmptySlotOf(int idHero) {
    // Written ::Slot because inside this class Slot names the member function.
    for (::Slot& slot : _listSlots)
        if (slot.idHero == idHero) slot.SetDataSlot(false, -1);
}

void ListSlotsHero::Swap(int first, int second) {
    // A copy, since the next line overwrites the first slot. Swapping a slot with itself leaves
    // its hero in place.
    const ::Slot before = Slot(first);
    Slot(first).SetDataSlot(Slot(second).isPicked, Slot(second).idHero);
    Slot(second).SetDataSlot(before.isPicked, before.idHero);
}

int ListSlotsHero::CountPicked() const {
    return static_cast<int>(std::ranges::count(_listSlots, true, &::Slot::isPicked));
}

Vec2 ListSlotsHero::ScreenToWorldPoint(Vec2 screen) const {
    const Canvas& canvas = *_parent->GetInParents<Canvas>();
    return canvas.Object().Transform().Apply(canvas.FromScreen(screen));
}

int ListSlotsHero::Nearest(Vec2 point, float squareReach) const {
    int nearest = -1;
    for (int i = 0; i < Count(); ++i) {
        const float distance =
            LineUpScale::SquareDistance(point, _listSlots[static_cast<size_t>(i)].Position());
        // The reach shrinks to the best distance so far: from 3, slots at 2.5, 1.2 and 1.9 give
        // index 1. Distances are squared field units, so a reach of 1 is 88 canvas pixels and 3
        // about 152.
        if (distance > squareReach) continue;
        squareReach = distance;
        nearest = i;
    }
    return nearest;
}

int ListSlotsHero::Highlight(int index) {
    // Called every frame of a drag; without this check the growing of the lit slot would start
    // anew each time.
    if (std::exchange(litSlot, index) != index)
        for (int i = 0; i < Count(); ++i) Slot(i).LightSlot(i == index);
    return index;
}

void OutlineSelectHero::Show(Vec2 position) {
    _outlineSelectHero->SetActive(true);
    _outlineSelectHero->SetWorldPosition(position);
    _outlineSelectHero->SetScale({kScale, kScale});
}
