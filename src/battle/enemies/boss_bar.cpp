// A boss is taller than the room above the roads at the upper edge of a map: there his bar and its number
// slide down over him, so that they can be read.
#include "battle/map/camera_controller.h"
#include "engine/scene/object.h"

class BossBarInView final : public Component {
  public:
    void OnStart() override { overHead = Bar().Position(); }

    void Frame() override {
        constexpr float kRoomForNumber = 0.6f, kLowest = 0.3f;
        const CameraController* camera = CameraController::Instance();
        if (!camera) return;
        const float top = camera->Position().y + camera->myCamera->height / 2;
        const float room = top - kRoomForNumber - Bar().Parent()->WorldPosition().y;
        Bar().SetPosition({overHead.x, std::min(std::max(room, kLowest), overHead.y)});
    }

  private:
    SceneObject& Bar() const { return *Object().Parent(); }

    Vec2 overHead;
};
REGISTER_COMPONENT(BossBarInView);
