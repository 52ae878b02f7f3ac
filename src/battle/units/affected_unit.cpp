/*
 * Looks after the effects on a unit and what it refuses. Kinds and ids are refused through two
 * lists that Refuses searches, debuffs through a listener on OnNewEffectAdded that marks the
 * effect as not accepted. Removal by condition goes through EndEffects, which works on a copy
 * because myEffects changes while effects end.
 */
#include "battle/units/affected_unit.h"

#include <algorithm>

#include "battle/effects/dynamic_effect.h"
#include "engine/animation/puppet.h"

template <class T>
static void AddOnce(std::vector<T>& list, const T& value) {
    if (std::ranges::find(list, value) == list.end()) list.push_back(value);
}

// Called by the signal only between RefuseDebuffs and AcceptDebuffs. It merely clears a flag and
// does not end the effect itself.
void AffectedUnit::HandleOnNewEffectAdded(DynamicEffect* effect) {
    if (effect->IsDebuffEffect()) effect->isAccepted = false;
}

bool AffectedUnit::Refuses(const DynamicEffect& effect) const {
    return std::find(refusedKinds.begin(), refusedKinds.end(), effect.myType) != refusedKinds.end() ||
           std::find(refusedIds.begin(), refusedIds.end(), effect.id) != refusedIds.end();
}

void AffectedUnit::RefuseEffects(EFFECT_TYPE type) { AddOnce(refusedKinds, type); }
void AffectedUnit::RefuseEffectId(int effectId) { AddOnce(refusedIds, effectId); }

void AffectedUnit::RefuseDebuffs() { OnNewEffectAdded += {this, &AffectedUnit::HandleOnNewEffectAdded}; }
// Lifts only what RefuseDebuffs set up; the refused kinds and ids stay in their lists.
void AffectedUnit::AcceptDebuffs() { OnNewEffectAdded -= {this, &AffectedUnit::HandleOnNewEffectAdded}; }

bool AffectedUnit::CheckIsEffectBuff(const DynamicEffect* effect) {
    return effect && effect->KeepsTimeOnBosses();
}

template <class F>
void AffectedUnit::EndEffects(F matches) {
    // An effect that ends leaves the list at once, and may take others along. The memory of the copy is kept.
    static std::vector<LifeRef<DynamicEffect>> spare;
    // Moving the spare list out leaves it empty, so if an effect that ends sets off the same
    // removal again, that call gets a list of its own and does not disturb this one.
    std::vector<LifeRef<DynamicEffect>> ending = std::move(spare);
    ending.clear();
    for (const auto& effect : myEffects)
        if (effect && matches(*effect)) ending.push_back(effect);
    // Each is tested again, since one that ended earlier in this loop may have taken it along.
    for (const auto& effect : ending)
        if (effect) effect->RemoveFromUnit();
    spare = std::move(ending);
}

void AffectedUnit::RemoveAllEffect() {
    EndEffects([](const DynamicEffect&) { return true; });
}
void AffectedUnit::RemoveAllEffectDebuff() {
    EndEffects([](const DynamicEffect& effect) { return effect.IsDebuffEffect(); });
}
// Sorts by CheckIsEffectBuff and not by IsDebuffEffect as the form without an id does, so the two
// can pick different effects.
void AffectedUnit::RemoveAllEffectDebuff(int effectIgnoreId) {
    EndEffects([&](const DynamicEffect& effect) {
        return !CheckIsEffectBuff(&effect) && effect.id != effectIgnoreId;
    });
}
void AffectedUnit::RemoveEffect(EFFECT_TYPE type) {
    EndEffects([&](const DynamicEffect& effect) { return effect.myType == type; });
}
void AffectedUnit::RemoveEffect(int effectId) {
    // Ends only the first match, which is the oldest; RemoveAllEffect with the same id ends every
    // one.
    if (DynamicEffect* effect = GetEffect(effectId)) effect->RemoveFromUnit();
}
void AffectedUnit::RemoveAllEffect(int effectId) {
    EndEffects([&](const DynamicEffect& effect) { return effect.id == effectId; });
}

DynamicEffect* AffectedUnit::GetEffect(int effectId) const {
    for (const auto& effect : myEffects)
        if (effect && effect->id == effectId) return effect.Get();
    return nullptr;
}

std::vector<DynamicEffect*> AffectedUnit::GetEffects(int effectId) const {
    std::vector<DynamicEffect*> found;
    for (const auto& effect : myEffects)
        if (effect && effect->id == effectId) found.push_back(effect.Get());
    return found;
}

void AffectedUnit::ShowGlaze() {
    Puppet* figure = myAnimSkeleton.Get();
    if (!figure) return;
    // Alpha 0 clears the last colour. Later effects then overwrite earlier ones, and those without
    // a colour are passed over: alphas 0.5 and 0 leave the first.
    figure->glaze = {1, 1, 1, 0};
    for (const auto& effect : myEffects)
        if (effect && effect->glaze.a > 0) figure->glaze = effect->glaze;
}
