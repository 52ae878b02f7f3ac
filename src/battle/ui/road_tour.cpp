#include "battle/enemies/base_enemy.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_mode.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/cutscene_maps.h"
#include "battle/map/cutscenes.h"
#include "battle/ui/field_below.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"

// A long screen does not show all of a map's road at once. There the battle opens where most can be seen of
// the heroes, the gate and the building places. A slow glide then leads from the entrance to the gate and
// back; any touch of the map ends it, and in the first such battle a hand shows that the map can be dragged.
class RoadTour final : public Component {
  public:
    Ref<SceneObject> hand;
    std::vector<Ref<SceneObject>> controls;  // what lies over the field all the time
    static void Describe(Type<RoadTour>& t) {
        t.Base<Component>();
        t.Field("hand", &RoadTour::hand);
        t.Field("controls", &RoadTour::controls);
    }
    void OnStart() override { Start(ShowAllRoads()); }

  private:
    static constexpr std::string_view kLearned = "map_dragged";
    static constexpr float kDrag = 1.8f;  // units of the world

    // Heights of the camera from which it sees the lower and the upper end of the road.
    struct Ends {
        float lower = 100, upper = -100;
        void Include(float y, float half) {
            constexpr float kFeet = 0.5f, kHead = 1;
            lower = std::min(lower, y - kFeet + half);
            upper = std::max(upper, y + kHead - half);
        }
    };
    struct Heights {
        Ends ends;
        float home = 0;             // where the player has most before him
        bool isUpperFirst = false;  // the enemies come from there
        bool isTour = false;        // from there it does not see all of the road
        float drag = 0;             // how far from there the hand pulls it
    };

    static Rect InWindow(Vec2 from, Vec2 size) {
        const CameraController& camera = *CameraController::Instance();
        const Vec2 low = camera.WorldToScreen(from), high = camera.WorldToScreen(from + size);
        return {low.x, high.y, high.x - low.x, low.y - high.y};
    }
    // How much of this the window's edges and the controls hide, of 1. What a button covers can count for
    // more.
    float Hidden(const Rect& thing, float belowButton = 1) const {
        const Rect seen = thing.Intersect({0, 0, Screen::Size().x, Screen::Size().y});
        float area = seen.w * seen.h;
        for (const Ref<SceneObject>& control : controls) {
            if (!control->IsActive()) continue;
            const Matrix toScreen = control->GetInParents<Canvas>()->ToScreen(*control);
            const Rect covered = seen.Intersect(toScreen.BoundsOf(control->LocalRect()));
            area -= covered.w * covered.h * (control->Get<Selectable>() ? belowButton : 1);
        }
        return 1 - area / (thing.w * thing.h);
    }
    // Heroes and the gate count for more than a place where nothing stands yet, unless that lies below a
    // button: who touches it would press the button.
    float HiddenFrom(float height, Vec2 gate) const {
        constexpr float kDear = 5;
        CameraController::Instance()->SetPosition({0, height});
        float hidden = kDear * Hidden(InWindow(gate - Vec2{0.8f, 0.9f}, {1.6f, 2.2f}));
        for (const Ref<BaseHero>& hero : HeroSpawner::Instance()->HeroesOnField()) {
            Rect place = PlaceInWindow(*hero);
            place.h *= 1.4f;  // with the ground on which he stands
            hidden += kDear * Hidden(place);
        }
        MapController::Instance()->Object().ForEach<TowerPointController>([&](TowerPointController& place) {
            hidden +=
                Hidden(InWindow(place.Object().WorldPosition() - Vec2{0.8f, 0.5f}, {1.6f, 1.1f}), kDear);
        });
        return hidden;
    }

    std::optional<Heights> FindHeights() const {
        constexpr float kEnough = 0.3f;    // to be worth a look
        constexpr float kComingIn = 1.6f;  // from an edge, before anybody fights
        const CameraController& camera = *CameraController::Instance();
        const float half = camera.OrthographicSize();
        if (half > camera.maxOrtho - kEnough) return std::nullopt;
        Heights found;
        Ends fight;
        std::optional<Vec2> entrance, gate;
        for (const Path& path : MapController::Instance()->GetPaths())
            for (bool isIn = false; const Vec2 point : path.gateLanes[1].points) {
                // Beyond that no screen shows how they come.
                if (std::abs(point.y) > camera.maxOrtho || std::abs(point.x) > camera.rightBound) continue;
                isIn |= std::abs(point.y) < camera.maxOrtho - kComingIn;
                found.ends.Include(point.y, half);
                if (isIn) fight.Include(point.y, half);
                if (!entrance) entrance = point;
                gate = point;
            }
        if (!gate) return std::nullopt;
        for (float* height : {&found.ends.lower, &found.ends.upper})
            *height = camera.ClampCameraPosition({0, *height}).y;
        const float middle = (fight.lower + fight.upper) / 2;
        const CameraController::Limits limits = camera.GetBound(half);
        float least = std::numeric_limits<float>::max();
        for (float height = limits.bottom; height <= limits.top; height += 0.05f) {
            constexpr float kAway = 0.1f;  // from the middle of the fight, where all else is equal
            const float lost = HiddenFrom(height, *gate) + kAway * std::abs(height - middle);
            if (lost < least) least = lost, found.home = height;
        }
        const auto priceOfDrag = [&](float way) {
            const float there = camera.ClampCameraPosition({0, found.home + way}).y;
            return (1 + HiddenFrom(there, *gate)) / std::abs(there - found.home);
        };
        found.drag = priceOfDrag(kDrag) < priceOfDrag(-kDrag) ? kDrag : -kDrag;
        found.isTour = found.home > found.ends.lower + kEnough || found.home < found.ends.upper - kEnough;
        found.isUpperFirst = entrance->y > (found.ends.lower + found.ends.upper) / 2;
        return found;
    }

    static bool IsMapThere() {
        const BaseGameController* battle = BaseGameController::Instance();
        return battle && battle->isReady && MapController::Instance() && CameraController::Instance();
    }
    // Nothing else has the screen. A scene comes a moment after the battle is seen.
    static bool IsBattleUndisturbed() {
        const CameraController& camera = *CameraController::Instance();
        return !SSSceneManager::IsNull() && IsBattleInView() && !Cutscene::IsPlaying() &&
               camera.Object().IsActive() && camera.cameraState == CAMERA_STATE::FREE &&
               TimeManager::GetTimeScale() > 0 &&
               SSSceneManager::Instance().SceneInUse() == BattleMode::Current().scene;
    }
    static bool IsMapTouched() {
        return std::ranges::any_of(
            Touches::All(), [](const Touch& finger) { return finger.isDown && !finger.isOverInterface; });
    }

    Routine ShowAllRoads() {
        co_await Until(IsMapThere);
        const std::optional<Heights> heights = FindHeights();
        if (!heights) co_return;
        CameraController& camera = *CameraController::Instance();
        camera.home = {0, heights->home};
        camera.SetPosition(camera.home);
        if (!heights->isTour) co_return;
        camera.OnCameraMove += {this, &RoadTour::Learn};
        // Who tries the same map again knows the way.
        const std::string map = MapController::Instance()->Object().name;
        if (std::exchange(lastTour, map) != map) co_await ShowRoad(*heights);
        while (!IsLearned()) co_await ShowDragging(heights->drag);
    }

    Routine ShowRoad(Heights heights) {
        CameraController& camera = *CameraController::Instance();
        const float first = heights.isUpperFirst ? heights.ends.upper : heights.ends.lower;
        const float second = heights.isUpperFirst ? heights.ends.lower : heights.ends.upper;
        co_await Until(IsBattleUndisturbed);
        co_await RealSeconds(0.3f);  // a scene may begin by now
        co_await Until(IsBattleUndisturbed);
        camera.SetPosition({0, heights.home});
        isTouched = false;
        co_await Glide(heights.home, 1);
        co_await Glide(first, 0.6f + std::abs(first - heights.home) * 0.5f);
        co_await Glide(first, 0.4f);
        co_await Glide(second, 0.8f + std::abs(second - first) * 0.8f);
        co_await Glide(heights.home, 0.6f + std::abs(heights.home - second) * 0.5f);
        co_await ReturnTo(heights.home);
    }

    // Who has begun to build meanwhile is brought there when he has come to rest.
    Routine ReturnTo(float height) {
        while (isTouched && !isDragged) {
            co_await WaitUntilUntouched();
            isTouched = false;
            if (!isDragged) co_await Glide(height, 1);
        }
    }

    Routine WaitUntilUntouched() {
        for (float time = 0; time < 1.5f; time += World::Instance().FrameTime()) {
            co_await NextFrame();
            if (IsMapTouched() || !IsBattleUndisturbed() ||
                UIManager::Instance()->MyUIState() != UI_STATE::FREE)
                time = 0;
        }
    }

    Routine Glide(float height, float seconds) {
        CameraController& camera = *CameraController::Instance();
        const float from = camera.Position().y;
        for (float time = 0; time < seconds && !isTouched;) {
            co_await NextFrame();
            isTouched |= IsMapTouched();
            // By a button he has chosen a hero, and wants to see him.
            if (!isTouched && UIManager::Instance()->MyUIState() != UI_STATE::FREE) {
                isTouched = true;
                camera.GlideTo(camera.home, 0.3f);
            }
            if (isTouched || !IsBattleUndisturbed()) continue;
            time += World::Instance().FrameTime();
            const float part = ApplyEase(Ease::InOutSine, Clamp01(time / seconds));
            camera.SetPosition({camera.Position().x, Lerp(from, height, part)});
        }
    }

    // Who sees the hand on a hero would drag him, and on a building place would build.
    Vec2 FreeOfHeroes(Vec2 usual) const {
        constexpr float kHand = 60, kRoom = 0.35f;
        constexpr Vec2 kMiddle{14, -26};  // of the glove and its ring
        const Matrix toScreen = hand->GetInParents<Canvas>()->ToScreen(*hand->Parent());
        for (const float aside : {0.0f, -80.0f, 80.0f, -160.0f, 160.0f, -240.0f, 240.0f, -380.0f})
            for (const float above : {0.0f, 60.0f, -60.0f}) {
                const Vec2 place = usual + Vec2{aside, above};
                const FieldBelow below(toScreen.Apply(place + kMiddle), kHand);
                if (below.DistanceToHero() > kRoom && !below.HidesBuildPoint(0.3f)) return place;
            }
        return usual;
    }

    // The hand takes hold of the map, pulls it so far, and brings it back; or it leaves at the next touch,
    // and comes again when the player has come to rest.
    Routine ShowDragging(float away) {
        constexpr float kPress = 0.3f, kPull = 1.1f, kHold = 0.25f;
        constexpr float kAll = 2 * (kPress + kPull) + kHold;
        CameraController& camera = *CameraController::Instance();
        // In the middle of a fight nobody wants to be shown anything.
        const auto& guests = EnemySpawner::Instance()->enemiesOnField;
        do co_await WaitUntilUntouched();
        while (!guests.empty());
        if (IsLearned()) co_return;  // by himself
        const Vec2 from = camera.Position();
        const Vec2 usual = hand->Position(), place = FreeOfHeroes(usual);
        const float pixels = Canvas::ReferenceSize().y / camera.myCamera->height;
        isTouched = false;
        hand->SetActive(true);
        for (float time = 0; time < kAll && !isTouched; time += World::Instance().FrameTime()) {
            const float there = Clamp01((time - kPress) / kPull);
            const float back = Clamp01((time - kPress - kPull - kHold) / kPull);
            const float part = ApplyEase(Ease::InOutSine, there) - ApplyEase(Ease::InOutSine, back);
            camera.SetPosition(camera.ClampCameraPosition(from + Vec2{0, away * part}));
            hand->SetPosition(place + (from - camera.Position()) * pixels);
            const float held = std::min(time, kAll - time) / kPress;
            hand->SetScale(Vec2{1, 1} * Lerp(1.25f, 1.0f, Clamp01(held)));
            hand->Get<CanvasGroup>()->alpha = Clamp01(2 * held);
            co_await NextFrame();
            isTouched = IsMapTouched() || !IsBattleUndisturbed();
        }
        hand->SetActive(false);
        hand->SetPosition(usual);
        if (isTouched)
            co_await ReturnTo(from.y);
        else
            Learn();
    }

    static bool IsLearned() { return Preferences::Instance().Has(kLearned); }
    void Learn() {
        isDragged = true;
        if (!IsLearned()) Preferences::Instance().SetInt(kLearned, 1);
    }

    static inline std::string lastTour;  // the map that was shown
    bool isTouched = false, isDragged = false;
};
REGISTER_COMPONENT(RoadTour);
