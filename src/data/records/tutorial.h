// The steps of the tutorial: who says what, and which of them are completed together.
#pragma once
#include "data/base_data.h"
#include "engine/core/type.h"

struct StepTutorialData {
    int tutorialId = 0;
    int groupId = 0;
    std::string animationSpine;  // what the speaker does
    std::string dialog;
    int speakerId = 0;
    bool isAutoCompleteGroup = false;  // whoever gets here has completed the group
    int customizeNextTutorialId = 0;   // goes on there instead of at the next step
    std::string descFocus;             // what stands beside the thing to touch
    static void Describe(Type<StepTutorialData>& t);
};
TABLE_RECORD(TUTORIAL_CONFIG, StepTutorialData);

// None when there is no such step.
const StepTutorialData* GetStepTutorialData(int stepId);
std::vector<const StepTutorialData*> GetAllStepInGroupData(int groupId);
int CalculateCountTutorialInGroup(int groupId);
