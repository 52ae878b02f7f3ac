/*
 * Holds a message back in a routine until the fight's result is on screen.
 */
#include "modes/shared/result_notice.h"

#include "battle/flow/base_game_controller.h"
#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"

static bool IsResultShown() {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    return scenes.IsSceneActive(SceneNameConstants::REWARD_POPUP) ||
           scenes.IsSceneActive(SceneNameConstants::TRIAL_OF_GOD_REWARD);
}

static Routine ShowOnceResultIsSeen(Action tell) {
    // A missing game controller ends the wait too, so the message also comes when a fight is left
    // without a result.
    co_await Until([] { return !BaseGameController::Instance() || IsResultShown(); });
    tell();
}

void ShowOverResult(Action tell) {
    // IsResultShown needs the scene manager; without one the message is dropped.
    if (!SSSceneManager::IsNull()) World::Instance().Start(ShowOnceResultIsSeen(std::move(tell)));
}
