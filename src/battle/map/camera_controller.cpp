#include "battle/map/camera_controller.h"

#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/range_detectors.h"
#include "data/names/tags_layers.h"
#include "engine/canvas/canvas.h"
#include "framework/popups/loading_bar.h"

REGISTER_COMPONENT(CameraController);
REGISTER_COMPONENT(SetupCameraMap);

static constexpr float kFinger = 36 / kPixelsPerUnit;  // half of the least size of what one can touch

void CameraController::Describe(Type<CameraController>& t) {
    t.Base<Component>();
    t.Field("myCamera", &CameraController::myCamera);
    t.Field("maxOrtho", &CameraController::maxOrtho);
    t.Field("minOrtho", &CameraController::minOrtho);
    t.Field("topBound", &CameraController::topBound);
    t.Field("bottomBound", &CameraController::bottomBound);
    t.Field("leftBound", &CameraController::leftBound);
    t.Field("rightBound", &CameraController::rightBound);
    t.Field("maxDeltaDistance", &CameraController::maxDeltaDistance);
    t.Field("maxTimeForTap", &CameraController::maxTimeForTap);
}

void SetupCameraMap::Describe(Type<SetupCameraMap>& t) {
    t.Base<Component>();
    t.Field("minOrtho", &SetupCameraMap::minOrtho);
    t.Field("maxOrtho", &SetupCameraMap::maxOrtho);
    t.Field("topBound", &SetupCameraMap::topBound);
    t.Field("bottomBound", &SetupCameraMap::bottomBound);
    t.Field("leftBound", &SetupCameraMap::leftBound);
    t.Field("rightBound", &SetupCameraMap::rightBound);
}

void SetupCameraMap::OnEnable() {
    if (CameraController* camera = CameraController::Instance())
        camera->Setup(minOrtho, maxOrtho, topBound, bottomBound, leftBound, rightBound);
}

void CameraController::OnWake() {
    instance = this;
    Setup(minOrtho, maxOrtho, topBound, bottomBound, leftBound, rightBound);
}

void CameraController::OnDestroy() {
    OnCameraMove.Clear();
    OnCameraZoom.Clear();
    OnTap.Clear();
}

void CameraController::Setup(float newMinOrtho, float newMaxOrtho, float top, float bottom, float left,
                             float right) {
    minOrtho = newMinOrtho;
    maxOrtho = newMaxOrtho;
    topBound = top;
    bottomBound = bottom;
    leftBound = left;
    rightBound = right;
    screenSize = Screen::Size();
    SetHeight(OrthographicSize());
    KeepInBounds();
    onUITutorial = isPressed = false;
}

float CameraController::CameraOrthographicSizeCalculator(float currentSize) const {
    return currentSize * (screenSize.y / screenSize.x) * 16 / 9;
}

CameraController::Limits CameraController::GetBound(float orthoSize) const {
    const float width = orthoSize * screenSize.x / screenSize.y;
    return {leftBound + width, rightBound - width, topBound - orthoSize, bottomBound + orthoSize};
}

Vec2 CameraController::ClampCameraPosition(Vec2 position) const {
    // A map that is smaller than the view has its limits the wrong way round.
    const Limits limits = GetBound(Height());
    return {std::max(limits.left, std::min(position.x, limits.right)),
            std::max(limits.bottom, std::min(position.y, limits.top))};
}

void CameraController::SetToDefaultPosition() {
    SetPosition({});
    SetHeight(OrthographicSize());
    if (UIManager* ui = UIManager::Instance()) ui->CloseCurrentUI(true);
}

void CameraController::SetLockCamera(bool isLock) {
    _isLockCamera = isLock;
    if (UIManager* ui = UIManager::Instance()) {
        ui->isLock = isLock;
        ui->CloseCurrentUI(true);
    }
    cameraState = isLock ? CAMERA_STATE::LOCK : CAMERA_STATE::FREE;
}

void CameraController::SetActiveGamePlayGraphic(bool isActive) {
    UIManager* ui = UIManager::Instance();
    if (ui && ui->mainGraphicRaycaster) ui->mainGraphicRaycaster->catchesTouches = isActive;
}

// ---- what the fingers do ----

void CameraController::Frame() {
    if (!(Screen::Size() == screenSize))
        Setup(minOrtho, maxOrtho, topBound, bottomBound, leftBound, rightBound);
    if (onUITutorial || _isLockCamera) return;
    if (!LoadingBar::IsNull() && LoadingBar::Instance().IsShowLoading()) return;
    if (const auto wheel = Touches::Wheel();
        wheel.notches != 0 && canZoom && cameraState == CAMERA_STATE::FREE) {
        OnCameraZoom();
        ZoomAround(wheel.position, std::pow(0.9f, wheel.notches));
    }
    if (cameraState == CAMERA_STATE::FREE)
        UpdateFree();
    else if (cameraState == CAMERA_STATE::MOVE)
        UpdateMove();
    else if (cameraState == CAMERA_STATE::ZOOM)
        UpdateZoom();
}

void CameraController::UpdateFree() {
    if (BeginZoom()) return;
    const std::vector<Touch>& touches = Touches::All();
    if (touches.empty()) return;
    const Touch& touch = touches.front();
    if (touch.wentDown) {
        isPressed = !touch.isOverInterface;
        mouseDownPos = touch.position;
        pressTime = Scene().RealTime();
    }
    if (!isPressed) return;
    // A finger that points at a target may take its time, and never moves the map.
    const bool isAiming = UIManager::Instance() && UIManager::Instance()->IsAiming();
    if (touch.wentUp) {
        isPressed = false;
        if (isAiming || Scene().RealTime() - pressTime <= maxTimeForTap) Tap(touch.position);
        return;
    }
    if (isAiming) return;
    const float threshold = maxDeltaDistance * Canvas::PixelsPerUnit();
    if (touch.moved.Length() > threshold || Distance(touch.position, mouseDownPos) >= 5 * threshold) {
        cameraState = CAMERA_STATE::MOVE;
        isPressed = false;
        Tween::Stop(Object(), true);
        OnCameraMove();
        previousMousePos = ScreenToWorld(touch.position);
    }
}

void CameraController::UpdateMove() {
    if (BeginZoom()) return;
    const std::vector<Touch>& touches = Touches::All();
    if (!canMove || touches.empty() || !touches.front().isDown) {
        cameraState = CAMERA_STATE::FREE;
        return;
    }
    const Vec2 finger = touches.front().position;
    SetPosition(ClampCameraPosition(Position() + previousMousePos - ScreenToWorld(finger)));
    previousMousePos = ScreenToWorld(finger);
}

static bool AreTwoFingersDown(const std::vector<Touch>& touches) {
    return touches.size() == 2 && touches[0].isDown && touches[1].isDown && !touches[0].isOverInterface &&
           !touches[1].isOverInterface;
}

bool CameraController::BeginZoom() {
    if (!canZoom || !AreTwoFingersDown(Touches::All())) return false;
    cameraState = CAMERA_STATE::ZOOM;
    isPressed = false;
    OnCameraZoom();
    return true;
}

void CameraController::UpdateZoom() {
    const std::vector<Touch>& touches = Touches::All();
    if (!canZoom || !AreTwoFingersDown(touches)) {
        cameraState = CAMERA_STATE::FREE;
        return;
    }
    const float now = Distance(touches[0].position, touches[1].position);
    const float before =
        Distance(touches[0].position - touches[0].moved, touches[1].position - touches[1].moved);
    ZoomAround((touches[0].position + touches[1].position) / 2, before / std::max(now, 1.0f));
}

// The map stays under the fingers.
void CameraController::ZoomAround(Vec2 middle, float factor) {
    const Vec2 held = ScreenToWorld(middle);
    const float size = Height() * factor;
    SetHeight(std::clamp(size, CameraOrthographicSizeCalculator(minOrtho), OrthographicSize()));
    SetPosition(ClampCameraPosition(Position() + held - ScreenToWorld(middle)));
}

void CameraController::Tap(Vec2 position) {
    FindHits(position);
    if (CheckTapProp()) return;
    OnTap(position);
    CheckSelectUnit();
}

void CameraController::SelectPointTutorial(Vec2 position) {
    OnTap(position);
    FindHits(position);
    CheckSelectUnit();
}

void CameraController::FindHits(Vec2 position) {
    const Vec2 point = ScreenToWorld(position);
    Overlap::FindAt(point, ~0u, hits);
    // Beside it only what nothing covers is meant.
    std::vector<Area*> around;
    Overlap::FindInCircle(point, kFinger, ~0u, around);
    std::stable_sort(around.begin(), around.end(), [&](const Area* a, const Area* b) {
        return (a->Object().WorldPosition() - point).SqrLength() <
               (b->Object().WorldPosition() - point).SqrLength();
    });
    for (Area* area : around)
        if (std::find(hits.begin(), hits.end(), area) == hits.end()) hits.push_back(area);
}

bool CameraController::CheckTapProp() {
    for (const Area* area : hits) {
        const std::string& tag = area->Object().tag;
        if (tag != TagConstants::FROZEN_FLOWER && tag != TagConstants::PINEAL_EXPLODE) continue;
        auto* prop = area->Object().Get<ITappable>();
        if (!prop) continue;
        prop->OnTap();
        return true;
    }
    return false;
}

void CameraController::CheckSelectUnit() {
    for (const Area* area : hits) {
        SceneObject& object = area->Object();
        const std::string& tag = object.tag;
        if (tag == TagConstants::TOWER_POINT) {
            if (auto* point = object.Get<TowerPointController>()) return point->OnPressed();
        } else if (tag == TagConstants::ENVIRONMENT) {
            if (auto* prop = object.Get<ITappable>()) return prop->OnTap();
        } else if (tag == TagConstants::UNIT_BODY) {
            auto* body = object.Get<UnitBody>();
            if (body && body->myUnit) return body->myUnit->SelectUnit();
        } else if (tag == TagConstants::TOWER || tag == TagConstants::ENEMY || tag == TagConstants::SOLDIER ||
                   tag == TagConstants::DRAGON || tag == TagConstants::ALLY) {
            if (auto* unit = object.Get<BaseUnit>()) return unit->SelectUnit();
        }
    }
}

// ---- what scenes do with it ----

void CameraController::Shake(float duration, Vec2 strength, int vibrato, float) {
    // It would tear the map from under the fingers.
    if (cameraState == CAMERA_STATE::MOVE || cameraState == CAMERA_STATE::ZOOM) return;
    Tween::Stop(Object(), true);
    Tween::PunchMove(Object(), strength, duration, vibrato).OnEnd({this, &CameraController::KeepInBounds});
}

void CameraController::ZoomCamera(float orthoSize, Vec2 targetPosition, float duration, Action moveComplete) {
    if (UIManager* ui = UIManager::Instance()) ui->CloseCurrentUI(true);
    cameraState = CAMERA_STATE::LOCK;
    previousZoomPosition = ClampCameraPosition(targetPosition);
    Tween::MoveWorld(Object(), previousZoomPosition, duration).RealTime();
    Tween::Value(Object(), Height(), orthoSize, duration, [this](float size) { SetHeight(size); })
        .RealTime()
        .OnEnd(std::move(moveComplete));
}

void CameraController::RevertZoomCamera(float duration, Action moveComplete) {
    Tween::MoveWorld(Object(), previousZoomPosition, 1).RealTime();
    Tween::Value(Object(), Height(), OrthographicSize(), duration, [this](float size) { SetHeight(size); })
        .RealTime()
        .OnEnd(std::move(moveComplete));
    Tween::Run(Object(), std::max(duration, 1.0f), [](float) {})
        .RealTime()
        .OnEnd({this, &CameraController::EndZoom});
}
