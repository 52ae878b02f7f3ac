// The camera of a battle. It follows a finger across the map, tells taps from drags, and hands a tap to what
// lies under it: a build point, a unit, or a thing on the map.
#pragma once
#include <functional>

#include "engine/draw.h"
#include "engine/overlap.h"
#include "engine/tween.h"

ENUM(CAMERA_STATE, FREE, MOVE, ZOOM, LOCK, NONE)

class CameraController : public Component {
  public:
    static void Describe(Type<CameraController>& t);
    static CameraController* Instance() { return instance.Get(); }

    Ref<Camera> myCamera;
    // Half of the height that it shows, at most and at least; on a 16:9 screen.
    float maxOrtho = 5.76f, minOrtho = 4;
    CAMERA_STATE cameraState = CAMERA_STATE::NONE;
    // The edges of the map.
    float topBound = 5.76f, bottomBound = -5.76f, leftBound = -10.24f, rightBound = 10.24f;
    float maxDeltaDistance = 10;  // pixels that a finger may move in a frame without dragging the map
    float maxTimeForTap = 1;      // seconds that a finger may stay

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
    void SetCanZoomCamera(bool isZoom) { canZoom = !isZoom; }
    void SetOnTutorialUI(bool isTutorial) { onUITutorial = isTutorial; }
    void SetLockCamera(bool isLock);
    void SetActiveGamePlayGraphic(bool isActive);
    float OrthographicSize() const { return orthographicSize; }

    Vec2 Position() const { return Object().WorldPosition(); }
    void SetPosition(Vec2 position);
    void SetToDefaultPosition();
    Vec2 ClampCameraPosition(Vec2 position) const;
    Vec2 CheckPointMove(Vec2 point) const { return ClampCameraPosition(point); }
    // How far its middle may go: left, right, top, bottom.
    struct Limits {
        float left = 0, right = 0, top = 0, bottom = 0;
    };
    Limits GetBound(float orthoSize) const;
    float CameraOrthographicSizeCalculator(float currentSize) const { return ratio * currentSize; }
    Vec2 WorldToScreen(Vec2 world) const { return myCamera->WorldToScreen(world); }
    Vec2 ScreenToWorld(Vec2 screen) const { return myCamera->ScreenToWorld(screen); }

    void Shake() { Shake(0.3f, {0, 0.4f}, 10, 0); }
    void Shake(float duration, Vec2 strength, int vibrato, float randomness);
    void ZoomCamera(float orthoSize, Vec2 targetPosition, float duration, Action moveComplete = {});
    void RevertZoomCamera(float duration, Action moveComplete = {});

    void EventOnTap(Vec2 position) { OnTap(position); }
    // Taps for the player.
    void SelectPointTutorial(Vec2 position);

    void OnWake() override;
    void Frame() override;
    void OnDestroy() override;

  private:
    static inline Ref<CameraController> instance;
    float ratio = 1;
    float screenRatio = 1;
    float orthographicSize = 5.76f;
    Limits limits;
    Vec2 mouseDownPos;
    Vec2 previousMousePos;
    Vec2 previousZoomPosition;
    double pressTime = 0;
    bool canZoom = false, canMove = false;
    bool onUITutorial = false;
    bool _isLockCamera = false;
    std::vector<Area*> hits;

    void SetHalfHeight(float value);
    void Tap(Vec2 position);
    bool CheckSelectUnit(Vec2 position, bool onlyProps);
};
