/*
 * Makes a parent's children serve as list entries, reusing those it has before copying the model,
 * so a later call with a smaller count just hides the surplus.
 */
#include "framework/widgets/growing_list.h"

std::vector<Ref<SceneObject>> ShowEntries(SceneObject& parent, SceneObject& model, size_t count) {
    if (model.Parent() == &parent) model.SetActive(false);
    std::vector<Ref<SceneObject>> entries;
    for (int i = 0; i < parent.ChildCount(); ++i) {
        SceneObject& child = parent.Child(i);
        if (&child == &model) continue;
        child.SetActive(entries.size() < count);
        if (entries.size() < count) entries.emplace_back(&child);
    }
    while (entries.size() < count) {
        entries.emplace_back(&model.Instantiate(parent));
        // The copy may come from a model that was hidden above, so it is switched on explicitly.
        entries.back()->SetActive(true);
    }
    return entries;
}
