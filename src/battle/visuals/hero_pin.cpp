#include "battle/map/camera_controller.h"

// Points down at a hero. Where he stands at the upper edge of the picture, it comes down into it.
class HeroPin final : public Component {
  public:
    static void Describe(Type<HeroPin>& t) { t.Base<Component>(); }
    void OnWake() override { place = Object().Position(); }
    void Frame() override {
        constexpr float kHeight = 0.35f;  // of its upper half, at the top of its way
        const CameraController* camera = CameraController::Instance();
        if (!camera) return;  // nobody looks
        const float edge = camera->Position().y + camera->myCamera->height / 2 - kHeight;
        const float hangsAt = Object().Parent()->WorldPosition().y + place.y;
        Object().SetPosition(place - Vec2{0, std::max(hangsAt - edge, 0.0f)});
    }

  private:
    Vec2 place;
};
REGISTER_COMPONENT(HeroPin);
