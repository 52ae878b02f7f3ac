/*
 * Looks up tutorial steps in their loaded table, singly or by group. The lookups scan the whole
 * table and hand out pointers to the shared records, which callers must not change.
 */
#include "data/records/tutorial.h"

void StepTutorialData::Describe(Type<StepTutorialData>& t) {
    t.Field("tutorial_id", &StepTutorialData::tutorialId).Lenient();
    t.Field("group_id", &StepTutorialData::groupId).Lenient();
    t.Field("animation_spine", &StepTutorialData::animationSpine);
    t.Field("dialog", &StepTutorialData::dialog);
    t.Field("speaker_id", &StepTutorialData::speakerId).Lenient();
    t.Field("is_auto_complete_group", &StepTutorialData::isAutoCompleteGroup).Lenient();
    t.Field("customize_next_tutorial_id", &StepTutorialData::customizeNextTutorialId).Lenient();
    t.Field("desc_focus", &StepTutorialData::descFocus);
}

const StepTutorialData* GetStepTutorialData(int stepId) {
    // Should two steps share an id, the earlier row wins.
    for (const StepTutorialData* step : BaseData::Instance().GetTableRows<TableKind::TUTORIAL_CONFIG>())
        if (step->tutorialId == stepId) return step;
    return nullptr;
}
std::vector<const StepTutorialData*> GetAllStepInGroupData(int groupId) {
    // A copy of the list, so erasing from it leaves the table whole. An unknown group ends up
    // empty, and its count is 0.
    auto steps = BaseData::Instance().GetTableRows<TableKind::TUTORIAL_CONFIG>();
    std::erase_if(steps, [&](const StepTutorialData* step) { return step->groupId != groupId; });
    return steps;
}
int CalculateCountTutorialInGroup(int groupId) {
    return static_cast<int>(GetAllStepInGroupData(groupId).size());
}
