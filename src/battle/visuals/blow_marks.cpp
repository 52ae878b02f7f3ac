/*
 * Notes blows in a ring of 64 marks and draws those that are still young. Show writes the time,
 * place and size of a blow and counts the marks that crowd it; Draw works out growth and fading
 * from the age alone, so no mark has to be removed when it is over.
 */
#include "battle/visuals/blow_marks.h"

#include "battle/units/base_unit.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"

REGISTER_COMPONENT(BlowMarks);

void BlowMarks::Describe(Type<BlowMarks>& t) {
    t.Base<Visual>();
    t.Field("physical", &BlowMarks::physical).Required();
    t.Field("magic", &BlowMarks::magic).Required();
    t.Field("direct", &BlowMarks::direct).Required();
}

void BlowMarks::Show(const BaseUnit& victim, const Hit& hit, bool isCritical) {
    BlowMarks* self = instance.Get();
    if (!self || !hit.IsBlow()) return;
    Mark mark;
    mark.sprite = hit.damageType == DamageType::PHYSICAL ? self->physical
                  : hit.damageType == DamageType::MAGIC  ? self->magic
                                                         : self->direct;
    mark.time = World::Instance().GameTime();
    mark.place = victim.EffectPoint() + victim.DrawnShift();
    if (hit.attacker) mark.place.x += hit.attacker->Position().x < victim.Position().x ? -0.16f : 0.16f;
    mark.size = isCritical || hit.damageType == DamageType::KO ? 1.15f : 0.56f;
    // Goes back from the newest mark and can stop at the first that is too old, as marks are noted
    // in order of time. The bound keeps count - back from falling below zero while the ring is not
    // yet full.
    for (size_t back = 1; back <= std::min(self->count, self->marks.size()); ++back) {
        Mark& other = self->marks[(self->count - back) % self->marks.size()];
        if (mark.time - other.time > 0.25) break;
        if (Distance(mark.place, other.place) > 0.9f) continue;
        // The older mark gives way to the newer one. Only marks of the same moment shrink each
        // other.
        ++other.covering;
        if (other.time == mark.time) ++mark.covering;
    }
    // With count at 64, the new mark takes slot 0, which holds the oldest.
    self->marks[self->count++ % self->marks.size()] = mark;
}

void BlowMarks::Draw(Painter& painter, const Matrix& toScreen) {
    for (size_t i = 0; i < marks.size(); ++i) {
        const Mark& mark = marks[i];
        // An ordinary mark of size 0.56 lasts 0.184 seconds, a large one of 1.15 about 0.27.
        const float life = 0.1f + 0.15f * mark.size;
        const float part = static_cast<float>(World::Instance().DrawnTime() - mark.time) / life;
        // Slots that were never written have no sprite.
        if (!mark.sprite || part >= 1) continue;
        // Under a hail of blows one still has to see who is hit.
        const float size = mark.size * Lerp(0.6f, 1.15f, ApplyEase(Ease::OutCubic, part)) /
                           (1 + 0.6f * static_cast<float>(mark.covering));
        // Its place in the row turns and moves each a little differently.
        const auto number = static_cast<float>(i);
        const Vec2 place = mark.place + Vec2{0, 0.1f * std::sin(number * 2.4f)};
        // Stays at full strength for two thirds of its life and then fades: at a part of 0.9 the
        // alpha is 0.3.
        painter.Picture(*mark.sprite, toScreen * Matrix::Make(place, number * 47, {size, size}),
                        {-0.5f, -0.5f, 1, 1}, color.WithAlpha(Clamp01(3 * (1 - part))));
    }
}
