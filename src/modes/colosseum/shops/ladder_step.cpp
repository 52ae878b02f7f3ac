// "ladder 12" in a play: he has reached that stage of the colosseum, with all that it opens, without a fight.
#include "engine/core/strings.h"
#include "engine/play/play.h"
#include "player/base_user.h"

PLAY_STEP(ladder) {
    int stage = 0;
    if (words.size() != 1 || !ParseNumber(words[0], stage)) return "needs the number of a stage";
    BaseUser::Instance().ColosseumUserData.SetCurrentStage(stage);
    BaseUser::Instance().ColosseumUserData.AddStackSaveData();
    return "";
}
