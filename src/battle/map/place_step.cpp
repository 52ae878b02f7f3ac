// "place Props/Flower 2 -1.5" in a play: that template stands on the battle's map from now on.
#include "battle/map/map_controller.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"

PLAY_STEP(place) {
    Vec2 position;
    if (words.size() != 3 || !ParseNumber(words[1], position.x) || !ParseNumber(words[2], position.y))
        return "needs a template and a point";
    if (!MapController::Instance()) return "no battle is running";
    const SceneObject* model = FindTemplate(words[0]);
    if (!model) return "there is no such template";
    model->Instantiate(MapController::Instance()->Object()).SetPosition(position);
    return "";
}
