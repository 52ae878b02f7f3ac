#include <algorithm>

#include "battle/flow/start_game_data.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/ui_manager.h"
#include "engine/scene/world.h"

// Points down at a hero. Where he stands at the upper edge of the picture, or under the counters there, it
// comes down into sight. It is smaller while it would hide another hero's face, and where a whole company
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
        full = StartGameData::selectedHeroes.size() < kCompany ? 1 : 0.5f;
        size = full;
    }
    void Frame() override {
        constexpr float kHeight = 0.35f;  // of its upper half, at the top of its way
        const CameraController* camera = CameraController::Instance();
        if (!camera) return;  // nobody looks
        // As one sees it: heroes who stand together are drawn beside their places.
        const Vec2 bar = Object().Parent()->WorldPosition() + bearer->DrawnShift();
        const Vec2 wanted = bar + place * full;
        const float y = std::min(wanted.y, UpperEdge(*camera, wanted.x) - kHeight);
        Object().SetPosition(Vec2{wanted.x, y} - bar);
        const float aim = HidesFace({wanted.x, y}) ? std::min(full, 0.8f) : full,
                    most = 5 * Scene().FrameTime();
        size = std::clamp(aim, size - most, size + most);
        Object().SetScale({size, size});
    }

  private:
    static float UpperEdge(const CameraController& camera, float x) {
        float edge = camera.Position().y + camera.myCamera->height / 2;
        const UIManager* ui = UIManager::Instance();
        if (!ui) return edge;
        for (const Ref<Label>& label : {ui->textWaveStatus, ui->textGold}) {
            if (!label || !label->IsActive()) continue;
            const SceneObject& counter = *label->Object().Parent();
            const Rect seen = counter.GetInParents<Canvas>()->ToScreen(counter).Around(counter.LocalRect());
            const Vec2 corner = camera.ScreenToWorld({seen.Right(), seen.Top()});
            if (x < corner.x + 0.2f) edge = std::min(edge, corner.y);
        }
        return edge;
    }

    bool HidesFace(Vec2 middle) const {
        return std::ranges::any_of(HeroSpawner::Instance()->ListHero(), [&](const Ref<BaseHero>& hero) {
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
