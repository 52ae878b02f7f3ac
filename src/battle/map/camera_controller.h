// The camera of a battle. It follows a finger across the map, tells taps from drags, and finds what a tap
// means: an order that waits for a place, or a build point, a unit or a thing on the map.
#pragma once
#include <map>

#include "engine/animation/tween.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/draw.h"

ENUM(CAMERA_STATE, FREE, MOVE, ZOOM, LOCK, NONE)

// A thing on a map that answers a tap.
class ITappable {
  public:
    virtual void OnTap() = 0;
    // Otherwise a touch goes to what else lies there.
    virtual bool CanTap() const { return true; }
};

class CameraController : public Component {
  public:
    static void Describe(Type<CameraController>& t);
    static CameraController* Instance() { return instance.Get(); }

    Ref<Camera> myCamera;
    CAMERA_STATE cameraState = CAMERA_STATE::NONE;
    // Half of the height that it shows, at most and at least, on a 16:9 screen. Others see as wide a part.
    float maxOrtho = 5.76f, minOrtho = 4;
    // The edges of the map.
    float topBound = 5.76f, bottomBound = -5.76f, leftBound = -10.24f, rightBound = 10.24f;
    float maxDeltaDistance = 16;  // reference pixels that a finger may stray without dragging
    float maxTimeForTap = 1;      // seconds that it may stay

    Signal<> OnCameraMove;
    Signal<> OnCameraZoom;
    Signal<Vec2> OnTap;  // the place on the screen

    void Setup(float minOrtho, float maxOrtho, float topBound, float bottomBound, float leftBound,
               float rightBound);
    void SetState(CAMERA_STATE state) { cameraState = state; }
    bool CanZoomCamera() const { return canZoom; }
    void SetCanZoom(bool can) { canZoom = can; }
    bool CanMoveCamera() const { return canMove; }
    void SetCanMoveCamera(bool can) { canMove = can; }
    void SetLessonOpen(bool isTutorial) { isLessonOpen = isTutorial; }
    void LockScreen(bool isLock);
    void CatchTouches(bool isActive);
    float OrthographicSize() const { return HeightForScreen(maxOrtho); }

    Vec2 Position() const { return Object().WorldPosition(); }
    void SetPosition(Vec2 position) { Object().SetWorldPosition(position); }
    void GlideTo(Vec2 position, float seconds);
    // Where it was when he last could see the map: before a glide that has only begun.
    Vec2 SeenPosition() const;
    Vec2 home;  // where it shows the gate, and as much of the roads as it can
    void SetToDefaultPosition();
    Vec2 ClampCameraPosition(Vec2 position) const;
    // How far its middle may go.
    struct Limits {
        float left = 0, right = 0, top = 0, bottom = 0;
    };
    Limits GetBound(float orthoSize) const;
    float HeightForScreen(float currentSize) const;
    Vec2 WorldToScreen(Vec2 world) const { return myCamera->WorldToScreen(world); }
    Vec2 ScreenToWorld(Vec2 screen) const { return myCamera->ScreenToWorld(screen); }

    // In real time: where the battle runs faster, the picture would flicker.
    void Shake() { Shake(0.3f, {0, 0.2f}, 10, 0); }
    void Shake(float duration, Vec2 strength, int vibrato, float randomness);

    void EventOnTap(Vec2 position) { OnTap(position); }
    // Taps for the player.
    void TapForPlayer(Vec2 position) { Tap(position); }
    // What a finger there means, not farther away than that; or none.
    SceneObject* FindTouched(Vec2 point, float reach = 0) const;
    // How far from its middle a finger still covers the map.
    float FingerReach() const;

    void OnWake() override;
    void Frame() override;
    void OnDestroy() override;

  private:
    static inline Ref<CameraController> instance;
    float Height() const { return myCamera->height / 2; }
    void SetHeight(float orthoSize) { myCamera->height = orthoSize * 2; }
    void KeepInBounds() { SetPosition(ClampCameraPosition(Position())); }
    void UpdateFree(const std::vector<Touch>& fingers);
    void UpdateMove(const std::vector<Touch>& fingers);
    void UpdateZoom(const std::vector<Touch>& fingers);
    void ZoomAround(Vec2 middle, float factor);
    bool IsZoom(const std::vector<Touch>& fingers) const;
    bool IsDrag(const Touch& finger) const;
    bool UpdateHoldingFinger(const Touch& finger);
    void ForgetOldPresses();
    void HandleTaps(const std::vector<Touch>& fingers);
    float DistanceDragged(const Touch& finger) const;
    // The map follows the finger from where it was.
    Vec2 Follow(Vec2 from, Vec2 to) const {
        return ClampCameraPosition(Position() + ScreenToWorld(from) - ScreenToWorld(to));
    }
    void BeginCameraMotion(CAMERA_STATE state);
    void Tap(Vec2 position);
    bool IsNoOrder(const SceneObject& touched, Vec2 point) const;
    static void AnswerTap(SceneObject& touched);
    void EndZoom() { cameraState = CAMERA_STATE::FREE; }

    Vec2 screenSize;
    Vec2 previousZoomPosition;  // to which the last zoom has led
    struct Press {
        Vec2 start;
        double time = 0;
        bool canTap = false;
        bool isResting = false;  // it only holds the phone, until it moves
        Vec2 place;              // where it lies now, and since when
        double since = 0;
        double end = std::numeric_limits<double>::max();  // who lifts it later means nothing by it
    };
    void TapAsSeen(const Press& press);
    std::map<int, Press> presses;  // the last of each finger
    Press order;                   // the last one that gave one
    double aimBegan = 0;
    Vec2 glideFrom;
    double glideBegan = -1;
    bool canZoom = false, canMove = false;
    bool isLessonOpen = false;
    bool isCameraLocked = false;

  public:
    // ---- nobody calls these at present ----
    void ForbidZoom(bool isForbidden) { canZoom = !isForbidden; }
    void ZoomCamera(float orthoSize, Vec2 targetPosition, float duration, Action moveComplete = {});
    void RevertZoomCamera(float duration, Action moveComplete = {});
};

// On a map: the part of the world that the camera may show.
class SetupCameraMap : public Component {
  public:
    float minOrtho = 4, maxOrtho = 5.76f;
    float topBound = 7.68f, bottomBound = -7.68f, leftBound = -10.24f, rightBound = 10.24f;
    static void Describe(Type<SetupCameraMap>& t);
    void OnEnable() override;
};
