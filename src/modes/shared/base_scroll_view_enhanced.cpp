/*
 * Connects the RecycledList on the same object with the count, size and fill of the derived list.
 */
#include "modes/shared/base_scroll_view_enhanced.h"

void BaseScrollViewEnhanced::Describe(Type<BaseScrollViewEnhanced>& t) {
    t.Base<Component>();
    t.Field("_heightItem", &BaseScrollViewEnhanced::_heightItem);
}

RecycledList& BaseScrollViewEnhanced::enhancedScroller() {
    // The callbacks hold this component, so it must live as long as the list uses them.
    RecycledList& list = *Get<RecycledList>();
    list.count = [this] { return GetNumberOfCells(); };
    list.cellSize = [this](int index) { return GetCellViewSize(index); };
    list.fill = [this](int index, SceneObject& cell) { SetDataItem(cell, index); };
    return list;
}
