#include <algorithm>

#include "battle/flow/chosen_battle.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "engine/scene/world.h"

// Points down at a hero. Where he stands at the upper edge of the picture it comes down into sight. It is
// smaller there, where his face is near, while it would hide that of another hero, and where a whole company
// fights.
class HeroPin final : public Component {
  public:
    static void Describe(Type<HeroPin>& t) { t.Base<Component>(); }
    void OnWake() override {
        place = Object().Position();
        bearer = Object().GetInParents<BaseHero>();
    }
    void OnEnable() override {
        constexpr size_t kCompany = 4;
        full = ChosenBattle::selectedHeroes.size() < kCompany ? 1 : 0.5f;
        size = full;
    }
    void Frame() override {
        constexpr float kHeight = 0.35f;  // of its upper half, at the top of its way
        const CameraController* camera = CameraController::Instance();
        if (!camera) return;  // nobody looks
        // As one sees it: heroes who stand together are drawn beside their places.
        const Vec2 bar = Object().Parent()->WorldPosition() + bearer->DrawnShift();
        const Vec2 wanted = bar + place * full;
        const float room = camera->Position().y + camera->myCamera->height / 2 - wanted.y;
        const float y = wanted.y + std::min(0.0f, room - kHeight * size);
        Object().SetPosition(Vec2{wanted.x, y} - bar);
        const float most = 5 * World::Instance().FrameTime();
        const float aim = room < kHeight ? 0.5f : HidesFace({wanted.x, y}) ? std::min(full, 0.8f) : full;
        size = std::clamp(aim, size - most, size + most);
        Object().SetScale({size, size});
    }

  private:
    bool HidesFace(Vec2 middle) const {
        return std::ranges::any_of(HeroSpawner::Instance()->HeroesOnField(), [&](const Ref<BaseHero>& hero) {
            if (!hero || hero.Get() == bearer || !hero->IsActive() || hero->isDead) return false;
            const Vec2 way = middle - hero->Position() - hero->DrawnShift() - Vec2{0, 0.8f};
            return std::abs(way.x) < 0.3f + 0.25f * full && std::abs(way.y) < 0.35f + 0.27f * full;
        });
    }

    Vec2 place;
    const BaseHero* bearer = nullptr;
    float full = 1, size = 1;
};
REGISTER_COMPONENT(HeroPin);
