// The long lists of the modes and events: every cell is as large as the others and comes from one template,
// so a list only says how many there are and fills one.
//
//     <Object name="list"><RecycledList scroll="#window" cell="Modes/PassStage"/>
//                         <ScrollViewColosseumPass _heightItem="178"/></Object>
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/widgets/reward_item_ui.h"

// Beside a RecycledList.
class BaseScrollViewEnhanced : public Component {
  public:
    int _heightItem = 0;  // along the list

    static void Describe(Type<BaseScrollViewEnhanced>& t);
    virtual int GetNumberOfCells() const = 0;
    float GetCellViewSize(int) const { return static_cast<float>(_heightItem); }
    // All of the cell: it may have shown another entry.
    virtual void SetDataItem(SceneObject& cell, int dataIndex) = 0;
    // Also before its object has been shown. Reload it when the entries have changed.
    RecycledList& enhancedScroller();
};

// One reward of a place (template RewardItem); a touch tells what it is good for.
using ItemRewardLeaderboard = RewardItemUI;
