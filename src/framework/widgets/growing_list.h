// A short list with an entry for each item: the cards of a page, the things of a reward, the lines of a
// table. It copies an untouched model until there are enough entries and hides the rest. Nothing is
// destroyed, so a card's own touch may fill its page again. Lists that can be long are a RecycledList.
//
//     Fill<SkinItemUI>(*skinParent, skins, [](SkinItemUI& card, const HeroSkinData* skin) { ... });
#pragma once
#include "engine/scene/object.h"

// The first `count` children of `parent` beside the model, shown; all others are hidden, the model too.
std::vector<Ref<SceneObject>> ShowEntries(SceneObject& parent, SceneObject& model, size_t count);

// Calls fill(card, item) or fill(card, item, index) for each item, and answers the cards. `Card` is a
// component of the model, or SceneObject.
template <class Card, class Items, class F>
std::vector<Ref<Card>> Fill(SceneObject& parent, SceneObject& model, const Items& items, F fill) {
    const auto entries = ShowEntries(parent, model, std::size(items));
    std::vector<Ref<Card>> cards;
    for (const auto& item : items) {
        const int index = static_cast<int>(cards.size());
        SceneObject& entry = *entries[cards.size()];
        if constexpr (std::is_same_v<Card, SceneObject>)
            cards.emplace_back(&entry);
        else
            cards.emplace_back(entry.Get<Card>());
        if constexpr (std::is_invocable_v<F, Card&, decltype(item), int>)
            fill(*cards.back(), item, index);
        else
            fill(*cards.back(), item);
    }
    return cards;
}

// The parent's first child is the model.
template <class Card, class Items, class F>
std::vector<Ref<Card>> Fill(SceneObject& parent, const Items& items, F fill) {
    return Fill<Card>(parent, parent.Child(0), items, fill);
}
