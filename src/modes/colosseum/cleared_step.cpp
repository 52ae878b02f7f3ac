// In a play, "cleared 2 80 30": the player has won these stages of the colosseum, each in so many seconds.
#include "data/game_limits.h"
#include "engine/play/play.h"
#include "player/base_user.h"

PLAY_STEP(cleared) {
    int first = 0, last = 0, seconds = 0;
    if (words.size() != 3 || !ParseNumber(words[0], first) || !ParseNumber(words[1], last) ||
        !ParseNumber(words[2], seconds) || first < 1 || last > ConfigStatics::MAX_NUMBER_MAP_COLOSSEUM)
        return "needs the first and the last of the stages, and the seconds of each";
    ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    for (int stage = first; stage <= last; ++stage) {
        record.SaveBestTime(stage - 1, seconds);
        if (record.CurrentStage() == stage - 1) record.ReachStage(stage);
    }
    record.QueueSave();
    return "";
}
