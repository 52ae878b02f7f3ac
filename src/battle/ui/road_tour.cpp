#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/map/boss_maps.h"
#include "battle/map/camera_controller.h"
#include "battle/map/cutscenes.h"
#include "battle/ui/ui_manager.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/game_clock.h"

// A long screen does not show all of a map's road at once. There the battle begins with a slow glide from the
// entrance to the gate, which any touch of the map ends, and in the first such battle a hand shows that the
// map can be dragged.
class RoadTour final : public Component {
  public:
    Ref<SceneObject> hand;
    static void Describe(Type<RoadTour>& t) {
        t.Base<Component>();
        t.Field("hand", &RoadTour::hand);
    }
    void OnStart() override { Start(IETour()); }

  private:
    static constexpr std::string_view kLearned = "map_dragged";
    static constexpr float kDrag = 1.8f;  // units of the world

    // Heights of the camera: at the first it sees the lower end of the road, at the second the upper one, and
    // at the last the gate and as much of the road as it can.
    struct Heights {
        float lower = 0, upper = 0, home = 0;
        bool isUpperFirst = false;  // the enemies come from there
        bool isTour = false;        // it does not see both ends at once
    };

    static std::optional<Heights> FindHeights() {
        constexpr float kFeet = 0.5f, kHead = 1, kGateBelow = 0.9f, kGateAbove = 1.3f;
        constexpr float kEnough = 0.3f;  // to be worth a look
        const CameraController& camera = *CameraController::Instance();
        const float half = camera.OrthographicSize();
        if (half > camera.maxOrtho - kEnough) return std::nullopt;
        float low = 100, high = -100;
        std::optional<Vec2> entrance, gate;
        for (const Path& path : MapController::Instance()->GetPaths())
            for (const Vec2 point : path.wayPoint[1].points) {
                // Beyond that no screen shows how they come.
                if (std::abs(point.y) > camera.maxOrtho || std::abs(point.x) > camera.rightBound) continue;
                low = std::min(low, point.y), high = std::max(high, point.y);
                if (!entrance) entrance = point;
                gate = point;
            }
        if (!gate) return std::nullopt;
        Heights found{.lower = low - kFeet + half, .upper = high + kHead - half};
        found.isTour = found.upper - found.lower > kEnough;
        const float middle = found.isTour ? (found.lower + found.upper) / 2
                                          : std::clamp(0.0f, found.upper, found.lower + kEnough);
        found.home = std::max(gate->y + kGateAbove - half, std::min(middle, gate->y - kGateBelow + half));
        found.isUpperFirst = entrance->y > (low + high) / 2;
        for (float* height : {&found.lower, &found.upper, &found.home})
            *height = camera.ClampCameraPosition({0, *height}).y;
        return found;
    }

    static bool IsMapThere() {
        const BaseGameController* battle = BaseGameController::Instance();
        return battle && battle->isReady && MapController::Instance() && CameraController::Instance();
    }
    // Nothing else has the screen. A scene comes a moment after the battle is seen.
    static bool IsCalm() {
        const CameraController& camera = *CameraController::Instance();
        return !SSSceneManager::IsNull() && IsBattleInView() && !Cutscene::IsPlaying() &&
               camera.Object().IsActive() && camera.cameraState == CAMERA_STATE::FREE &&
               TimeManager::GetTimeScale() > 0 &&
               SSSceneManager::Instance().InHand() == BattleMode::Current().scene;
    }
    static bool IsMapTouched() {
        return std::ranges::any_of(
            Touches::All(), [](const Touch& finger) { return finger.isDown && !finger.isOverInterface; });
    }

    Routine IETour() {
        co_await Until(IsMapThere);
        const std::optional<Heights> heights = FindHeights();
        if (!heights) co_return;
        CameraController& camera = *CameraController::Instance();
        camera.home = {0, heights->home};
        camera.SetPosition(camera.home);
        if (!heights->isTour) co_return;
        if (!IsLearned()) camera.OnCameraMove += {this, &RoadTour::Learn};
        const float first = heights->isUpperFirst ? heights->upper : heights->lower;
        const float second = heights->isUpperFirst ? heights->lower : heights->upper;
        camera.SetPosition({0, first});
        co_await Until(IsCalm);
        co_await RealSeconds(0.3f);  // a scene may begin by now
        co_await Until(IsCalm);
        camera.SetPosition({0, first});
        isTouched = false;
        co_await Glide(first, 0.8f);
        co_await Glide(second, 0.8f + std::abs(second - first) * 0.8f);
        co_await Glide(heights->home, 0.6f + std::abs(heights->home - second) * 0.5f);
        const float away = heights->home > (heights->lower + heights->upper) / 2 ? -kDrag : kDrag;
        while (!IsLearned()) co_await ShowDragging(away);
    }

    Routine Glide(float height, float seconds) {
        CameraController& camera = *CameraController::Instance();
        const float from = camera.Position().y;
        for (float time = 0; time < seconds && !isTouched;) {
            co_await NextFrame();
            isTouched |= IsMapTouched();
            if (isTouched || !IsCalm()) continue;
            time += Scene().FrameTime();
            camera.SetPosition({0, Lerp(from, height, ApplyEase(Ease::InOutSine, Clamp01(time / seconds)))});
        }
    }

    // The hand takes hold of the map, pulls it so far, and brings it back; or it leaves at the next touch,
    // and comes again when the player has come to rest.
    Routine ShowDragging(float away) {
        constexpr float kRest = 1.5f, kPress = 0.3f, kPull = 1.1f, kHold = 0.25f;
        constexpr float kAll = 2 * (kPress + kPull) + kHold;
        CameraController& camera = *CameraController::Instance();
        isTouched = false;
        for (float time = 0; time < kRest; time += Scene().FrameTime()) {
            co_await NextFrame();
            if (IsMapTouched() || !IsCalm() || UIManager::Instance()->MyUIState() != UI_STATE::FREE) time = 0;
        }
        if (IsLearned()) co_return;  // by himself
        const Vec2 from = camera.Position();
        const Vec2 place = hand->Position();
        const float pixels = Canvas::ReferenceSize().y / camera.myCamera->height;
        hand->SetActive(true);
        for (float time = 0; time < kAll && !isTouched; time += Scene().FrameTime()) {
            const float there = Clamp01((time - kPress) / kPull);
            const float back = Clamp01((time - kPress - kPull - kHold) / kPull);
            const float part = ApplyEase(Ease::InOutSine, there) - ApplyEase(Ease::InOutSine, back);
            camera.SetPosition(camera.ClampCameraPosition(from + Vec2{0, away * part}));
            hand->SetPosition(place + (from - camera.Position()) * pixels);
            const float held = std::min(time, kAll - time) / kPress;
            hand->SetScale(Vec2{1, 1} * Lerp(1.25f, 1.0f, Clamp01(held)));
            hand->Get<CanvasGroup>()->alpha = Clamp01(2 * held);
            co_await NextFrame();
            isTouched = IsMapTouched() || !IsCalm();
        }
        hand->SetActive(false);
        hand->SetPosition(place);
        if (!isTouched) Learn();
    }

    static bool IsLearned() { return Preferences::Instance().Has(kLearned); }
    void Learn() { Preferences::Instance().SetInt(kLearned, 1); }

    bool isTouched = false;
};
REGISTER_COMPONENT(RoadTour);
