#include "battle/ui/field_below.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/world.h"

// A sign over the field: a hero who is behind it shows through.
class SeeThrough final : public Component {
  public:
    float least = 0.4f;  // how much of it is left then
    static void Describe(Type<SeeThrough>& t) {
        t.Base<Component>();
        t.Field("least", &SeeThrough::least);
    }
    void OnWake() override { group = Get<CanvasGroup>(); }
    void Frame() override {
        constexpr double kAWhile = 1;  // who fights moves to and fro
        // Nobody comes or goes in a few frames.
        if (World::Instance().FrameCount() % 8 == 0 && HidesHero(Object()))
            heroSeenAt = World::Instance().RealTime();
        const float wanted = World::Instance().RealTime() - heroSeenAt < kAWhile ? least : 1;
        const float most = 4 * World::Instance().FrameTime();
        group->alpha = std::clamp(wanted, group->alpha - most, group->alpha + most);
    }

  private:
    Ref<CanvasGroup> group;
    double heroSeenAt = -100;
};
REGISTER_COMPONENT(SeeThrough);
