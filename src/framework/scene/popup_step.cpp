// "popup ShopPromotionScene" in a play, for a popup to which no button leads. A number after it is its data.
#include "engine/core/strings.h"
#include "engine/play/play.h"
#include "framework/scene/scene_manager.h"

PLAY_STEP(popup) {
    int number = 0;
    if (words.size() != 1 && (words.size() != 2 || !ParseNumber(words[1], number)))
        return "needs the name of a scene, and perhaps a number";
    SSSceneManager::Instance().PopUp(words[0], words.size() == 2 ? Data(number) : Data());
    return "";
}
