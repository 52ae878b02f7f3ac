#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/start_button_manager.h"
#include "engine/canvas/canvas.h"
#include "engine/scene/world.h"

// Stands at the edge of the screen while guests outside of the picture have nearly reached the gate, and
// points at the foremost. A touch brings the map there.
class AlarmSign final : public Component {
  public:
    Ref<SceneObject> sign, pointer;
    static void Describe(Type<AlarmSign>& t) {
        t.Base<Component>();
        t.Field("sign", &AlarmSign::sign);
        t.Field("pointer", &AlarmSign::pointer);
        t.Action("OnPressed", &AlarmSign::OnPressed);
    }
    void Frame() override {
        // Nobody gets far in a few frames, and to ask a whole crowd is dear.
        if (World::Instance().FrameCount() % (isNeeded ? 10 : 30) == 0) Look();
        CanvasGroup& group = *sign->Get<CanvasGroup>();
        const float most = 5 * World::Instance().FrameTime();
        group.alpha = std::clamp(isNeeded ? 1.0f : 0.0f, group.alpha - most, group.alpha + most);
        sign->SetActive(group.alpha > 0);
        if (group.alpha > 0) Place();
    }

  private:
    // How far they still have to go, in points of their lane, each half a unit from the next.
    static int WayLeft(const BaseEnemy& enemy) {
        constexpr int kFar = 1000;
        if (!enemy.ownLane || enemy.IsDead() || enemy.cost <= 0) return kFar;
        return static_cast<int>(enemy.ownLane->points.size()) - enemy.currentPoint;
    }
    static bool IsOutside(Vec2 foot) {
        constexpr float kHead = 0.5f;
        const CameraController& camera = *CameraController::Instance();
        const Vec2 way = foot - camera.Position();
        const float half = camera.myCamera->height / 2, side = half * Screen::Size().x / Screen::Size().y;
        return way.y > half - kHead || way.y < -half || std::abs(way.x) > side;
    }
    void Look() {
        const EnemySpawner* enemies = EnemySpawner::Instance();
        isNeeded = false;
        if (!enemies || !CameraController::Instance()) return;
        for (int least = 16; const Ref<BaseEnemy>& enemy : enemies->enemiesOnField) {
            const int left = WayLeft(*enemy);
            if (left >= least || !IsOutside(enemy->Position())) continue;
            least = left;
            foremost = enemy->Position();
            isNeeded = true;
        }
    }
    // At the edge, but clear of the controls in the corners.
    static Vec2 AtEdge(Vec2 place) {
        constexpr Vec2 kEdge{64, 64};
        constexpr float kCounters = 300, kButtons = 230, kHeroes = 400, kPowers = 300, kCorner = 190;
        const Vec2 most = Canvas::ReferenceSize() / 2 - kEdge;
        Vec2 spot{std::clamp(place.x, -most.x, most.x), std::clamp(place.y, -most.y, most.y)};
        if (spot.y > most.y - kCorner)
            spot.x = std::clamp(spot.x, kCounters - most.x, most.x - kButtons);
        else if (spot.y < kCorner - most.y)
            spot.x = std::clamp(spot.x, kHeroes - most.x, most.x - kPowers);
        return spot;
    }
    static bool HidesWaveButton(Vec2 spot) {
        constexpr float kApart = 112;  // with both pointers
        const StartButtonManager* calls = StartButtonManager::Instance();
        return calls &&
               std::ranges::any_of(calls->startWaveButtons, [spot](const Ref<StartWaveButton>& call) {
                   return call->IsActive() && Distance(call->Object().Position(), spot) < kApart;
               });
    }
    // The nearest spot beside the buttons that call a wave.
    static Vec2 BesideWaveButtons(Vec2 wanted) {
        constexpr float kFurthest = 400, kStep = 8;
        for (float distance = 0; distance <= kFurthest; distance += kStep)
            for (const Vec2 way : {Vec2{1, 0}, {-1, 0}, {0, 1}, {0, -1}})
                if (const Vec2 spot = AtEdge(wanted + way * distance); !HidesWaveButton(spot)) return spot;
        return wanted;
    }
    void Place() {
        const CameraController& camera = *CameraController::Instance();
        const Vec2 place = sign->GetInParents<Canvas>()->FromScreen(camera.WorldToScreen(foremost));
        const Vec2 spot = BesideWaveButtons(AtEdge(place));
        sign->SetPosition(spot);
        const Vec2 way = place - spot;
        pointer->SetRotation(std::atan2(way.y, way.x) / kDegToRad);
    }
    void OnPressed() {
        CameraController& camera = *CameraController::Instance();
        Tween::Stop(camera.Object(), true);
        Tween::MoveWorld(camera.Object(), camera.ClampCameraPosition(foremost), 0.4f)
            .SetEase(Ease::OutQuad)
            .RealTime();
    }

    Vec2 foremost;
    bool isNeeded = false;
};
REGISTER_COMPONENT(AlarmSign);
