// A canvas draws in the order of its tree: figures that stand on one have to be sorted.
#pragma once
#include <algorithm>

#include "engine/scene/object.h"

// The children, from the farthest to the nearest.
inline void SortByDepth(SceneObject& parent) {
    std::vector<SceneObject*> figures;
    for (int i = 0; i < parent.ChildCount(); ++i) figures.push_back(&parent.Child(i));
    std::ranges::stable_sort(figures, std::greater(), &SceneObject::Depth);
    for (size_t i = 0; i < figures.size(); ++i) figures[i]->SetSiblingIndex(static_cast<int>(i));
}
