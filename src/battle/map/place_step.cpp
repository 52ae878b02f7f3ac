// "place Props/Flower 2 -1.5" in a play: that template stands on the battle's map from now on. A fourth
// word makes it so many times as large.
#include "battle/map/map_controller.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"

PLAY_STEP(place) {
    Vec2 position;
    float size = 1;
    if (words.size() < 3 || words.size() > 4 || !ParseNumber(words[1], position.x) ||
        !ParseNumber(words[2], position.y) || (words.size() == 4 && !ParseNumber(words[3], size)))
        return "needs a template and a point, and may name a size";
    if (!MapController::Instance()) return "no battle is running";
    const SceneObject* model = FindTemplate(words[0]);
    if (!model) return "there is no such template";
    SceneObject& thing = model->Instantiate(MapController::Instance()->Object());
    thing.SetPosition(position);
    thing.SetScale({size, size});
    return "";
}
