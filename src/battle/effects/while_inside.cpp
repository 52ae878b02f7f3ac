/*
 * Keeps an effect on the units in a place while they are inside and the owner is able to give it.
 * Entering and leaving maintain the list of units, the callback gives, and AddGivenEffect records
 * each gift so that it can be taken back. An update on every turn catches what no event reports
 * and either pauses the giving, resumes it for everybody inside, or closes for good.
 */
#include "battle/effects/while_inside.h"

#include "battle/units/range_detectors.h"
#include "engine/scene/world.h"

void WhileInside::Open(RangeCircle& newRange, BaseUnit* newOwner, Callback<BaseUnit*> newGive,
                       InsideOptions newOptions) {
    // This must come first: it closes the former place, which would clear the new range, and Enter
    // refuses everybody until it is open.
    OpenAt(newRange, newOwner, std::move(newGive), std::move(newOptions));
    range = &newRange;
    range->UnitInRange += {this, &WhileInside::Enter};
    range->UnitOutRange += {this, &WhileInside::Leave};
    // Those already in the range are entered by hand. The index stays valid should giving change
    // the list on the way.
    for (size_t i = 0; i < newRange.listUnitDetect.size(); ++i) Enter(newRange.listUnitDetect[i].Get());
}

void WhileInside::Open(const SkillKit::Circle& area, BaseUnit* newOwner, Callback<BaseUnit*> newGive,
                       InsideOptions newOptions) {
    const auto opened = SkillKit::OpenCircle(area, {this, &WhileInside::Enter}, {this, &WhileInside::Leave});
    if (!opened) return Close();
    OpenAt(*opened, newOwner, std::move(newGive), std::move(newOptions));
    // Stored only now, because the Close inside OpenAt would otherwise send the new circle back.
    circle = opened;
}

void WhileInside::OpenAt(const Component& newPlace, BaseUnit* newOwner, Callback<BaseUnit*> newGive,
                         InsideOptions newOptions) {
    Close();
    place = &newPlace;
    owner = newOwner;
    ownerInThisLife = newOwner;
    // Tells an opening without an owner, which may go on giving, from one whose owner is gone,
    // which must close.
    hasOwner = newOwner != nullptr;
    give = std::move(newGive);
    options = std::move(newOptions);
    isOpen = true;
    isGiving = MayGive();
    World::Instance().On(Turn::Update) += {this, &WhileInside::GiveOrRemove};
    if (!owner) return;
    owner->OnGetKilled += {this, &WhileInside::HandleOwnerKilled};
    owner->onSilent += {this, &WhileInside::HandleOwnerSilenced};
}

void WhileInside::Close() {
    // The flag falls first, so a Close called again from one of the steps below returns at once.
    if (!std::exchange(isOpen, false)) return;
    World::Instance().On(Turn::Update) -= {this, &WhileInside::GiveOrRemove};
    if (owner) {
        owner->OnGetKilled -= {this, &WhileInside::HandleOwnerKilled};
        owner->onSilent -= {this, &WhileInside::HandleOwnerSilenced};
    }
    if (RangeCircle* left = std::exchange(range, {}).Get()) {
        left->UnitInRange -= {this, &WhileInside::Enter};
        left->UnitOutRange -= {this, &WhileInside::Leave};
    }
    if (circle) circle->ReturnBullet();
    // Cleared before the gifts are removed, so whoever reacts to a removal counts nobody and no
    // new gift is accepted.
    isGiving = false;
    inside.clear();
    RemoveGivenEffects(nullptr);
    options.changed();
}

void WhileInside::Enter(BaseUnit* unit) {
    if (!isOpen || !unit || unit->isDead || !options.who.Admits(*unit) ||
        std::find(inside.begin(), inside.end(), unit) != inside.end())
        return;
    // Remembered even while nothing is given, so the unit gets its share when the owner is back.
    inside.push_back(unit);
    if (!isGiving) return;
    give(unit);
    options.changed();
}

void WhileInside::Leave(BaseUnit* unit) {
    if (!unit || std::erase_if(inside, [&](const auto& known) { return known == unit; }) == 0) return;
    RemoveGivenEffects(unit);
    options.changed();
}

void WhileInside::AddGivenEffect(LifeRef<DynamicEffect> gift) {
    if (!gift) return;
    // Giving it may have been the end of the owner.
    if (!isGiving) return gift->RemoveFromUnit();
    // Gifts that ended by themselves are swept out here, or the list would grow for as long as the
    // place is open.
    std::erase_if(gifts, [](const auto& known) { return !known; });
    gifts.push_back(gift);
}

bool WhileInside::MayGive() const {
    return !owner ||
           (!owner->isDead && owner->Object().IsActive() && !(options.endsWithSilence && owner->isSilent));
}

// Whatever happens without a report: a sale, a return to the pool, a revival.
void WhileInside::GiveOrRemove() {
    if (!isOpen) return;
    // This end is final, whereas a dead, inactive or silenced owner only pauses the giving below.
    if (!place || (hasOwner && !ownerInThisLife)) return Close();
    // A place that is switched off forgets everybody, and meets them anew afterwards.
    const bool isPlaceOff = !place->Object().IsActive();
    bool hasChanged = std::erase_if(inside, [&](const auto& unit) { return !unit || isPlaceOff; }) > 0;
    if (isPlaceOff) RemoveGivenEffects(nullptr);
    if (isGiving != MayGive()) {
        hasChanged = true;
        isGiving = !isGiving;
        RemoveGivenEffects(nullptr);
        // isGiving is asked again at each step because a gift may be the end of the owner and stop
        // the giving halfway.
        for (size_t i = 0; isGiving && i < inside.size(); ++i)
            if (inside[i] && !inside[i]->isDead) give(inside[i].Get());
    }
    if (hasChanged) options.changed();
}

void WhileInside::RemoveGivenEffects(const BaseUnit* unit) {
    for (size_t i = 0; i < gifts.size();) {
        DynamicEffect* gift = gifts[i].Get();
        if (gift && unit && gift->target.Get() != unit) {
            ++i;
            continue;
        }
        // Taken off the list before the removal, which may call back into this object; i stays, as
        // the next gift has moved into its place.
        gifts.erase(gifts.begin() + static_cast<long>(i));
        if (gift) gift->RemoveFromUnit();
    }
}
