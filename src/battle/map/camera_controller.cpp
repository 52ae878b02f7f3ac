#include "battle/map/camera_controller.h"

#include "battle/ui/hero_button.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "battle/units/range_detectors.h"
#include "data/names/tags_layers.h"
#include "engine/canvas/held_controls.h"
#include "engine/canvas/touch_delay.h"
#include "engine/physics/ground.h"
#include "engine/physics/overlap.h"
#include "framework/events/event_manager.h"
#include "framework/popups/loading_bar.h"

REGISTER_COMPONENT(CameraController);
REGISTER_COMPONENT(SetupCameraMap);

// In reference pixels.
static constexpr float kFinger = 36;        // half of the least size of what one can touch
static constexpr float kLostDistance = 72;  // farther away, a finger no longer means what it pressed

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
    EventManager::UIStateChanged += {this, &CameraController::ForgetOldPresses};
}

void CameraController::OnDestroy() {
    EventManager::UIStateChanged -= {this, &CameraController::ForgetOldPresses};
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
    isLessonOpen = false;
    presses.clear();
}

float CameraController::HeightForScreen(float currentSize) const {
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
    SetPosition(home);
    SetHeight(OrthographicSize());
    if (UIManager* ui = UIManager::Instance()) ui->CloseCurrentUI(true);
}

void CameraController::GlideTo(Vec2 position, float seconds) {
    glideFrom = SeenPosition();
    glideBegan = World::Instance().RealTime();
    Tween::MoveWorld(Object(), position, seconds).RealTime();
}

Vec2 CameraController::SeenPosition() const {
    return World::Instance().RealTime() - glideBegan > TouchDelay::kUnseen ? Position() : glideFrom;
}

void CameraController::LockScreen(bool isLock) {
    isCameraLocked = isLock;
    if (UIManager* ui = UIManager::Instance()) {
        ui->isLock = isLock;
        ui->CloseCurrentUI(true);
    }
    cameraState = isLock ? CAMERA_STATE::LOCK : CAMERA_STATE::FREE;
}

void CameraController::CatchTouches(bool isActive) {
    UIManager* ui = UIManager::Instance();
    if (ui && ui->screenGroup) ui->screenGroup->catchesTouches = isActive;
}

// ---- what the fingers do ----

static bool IsAiming() { return UIManager::Instance() && UIManager::Instance()->IsAiming(); }

// Those that began on the field, the first one first. A thumb that rests on a control counts for nothing.
static std::vector<Touch> FingersOnField() {
    std::vector<Touch> fingers = Touches::All();
    std::erase_if(fingers, [](const Touch& finger) { return finger.isOverInterface; });
    return fingers;
}

void CameraController::Frame() {
    if (!(Screen::Size() == screenSize))
        Setup(minOrtho, maxOrtho, topBound, bottomBound, leftBound, rightBound);
    if (isLessonOpen || isCameraLocked || cameraState == CAMERA_STATE::LOCK ||
        cameraState == CAMERA_STATE::NONE ||
        (!LoadingBar::IsNull() && LoadingBar::Instance().IsShowLoading()))
        return presses.clear();
    if (const auto wheel = Touches::Wheel();
        wheel.notches != 0 && canZoom && cameraState == CAMERA_STATE::FREE) {
        Tween::Stop(Object(), true);
        OnCameraZoom();
        ZoomAround(wheel.position, std::pow(0.9f, wheel.notches));
    }
    std::vector<Touch> fingers = FingersOnField();
    for (const Touch& finger : fingers)
        if (finger.wentDown) {
            const double now = World::Instance().RealTime();
            presses[finger.finger] = {finger.position, now, true, false, finger.position, now};
        }
    std::erase_if(fingers, [this](const Touch& finger) { return UpdateHoldingFinger(finger); });
    if (cameraState == CAMERA_STATE::FREE)
        UpdateFree(fingers);
    else if (cameraState == CAMERA_STATE::MOVE)
        UpdateMove(fingers);
    else if (cameraState == CAMERA_STATE::ZOOM)
        UpdateZoom(fingers);
}

// Who points at a target takes his time, but not for ever; any other finger that stays holds the phone. It
// neither gives the next order when it lifts nor turns another one's pull into a pinch. It may slip, and
// rests again; only one half of a pinch may lie still for as long as it likes.
bool CameraController::UpdateHoldingFinger(const Touch& finger) {
    Press& press = presses[finger.finger];
    const double now = World::Instance().RealTime();
    if (Distance(finger.position, press.place) > maxDeltaDistance * Canvas::PixelsPerUnit()) {
        press.place = finger.position;
        press.since = now;
        press.isResting = false;
    }
    constexpr double kLongestAim = 3;
    if (IsAiming() ? now - press.since > kLongestAim : now - press.time > maxTimeForTap) press.canTap = false;
    if (!press.canTap && now - press.since > maxTimeForTap && cameraState != CAMERA_STATE::ZOOM)
        press.isResting = true;
    return press.isResting;
}

// A finger that lay there before an aim began does not answer it, unless two thumbs only overlap in haste.
void CameraController::ForgetOldPresses() {
    constexpr double kOverlap = 0.2, kHaste = 0.5;
    if (!IsAiming()) return;
    aimBegan = World::Instance().RealTime();
    for (auto& [finger, press] : presses) {
        if (World::Instance().RealTime() - press.time > kOverlap) press.canTap = false;
        press.end = press.time + kHaste;
    }
}

// Who acts where the map is touched next.
static bool ChoosesForNextTouch(const Selectable& control) {
    const auto* hero = control.Get<HeroButton>();
    const auto* skill = control.Get<SkillButton>();
    const auto* tower = control.Get<TowerButton>();
    return (hero && !hero->isSelected) || (skill && !skill->isSelected) || control.Get<ItemButton>() ||
           (tower && tower->myAction == TowerOption::RALLY);
}

void CameraController::HandleTaps(const std::vector<Touch>& fingers) {
    for (const Touch& finger : fingers) {
        Press& press = presses[finger.finger];
        if (!finger.wentUp || !std::exchange(press.canTap, false) || World::Instance().RealTime() > press.end)
            continue;
        // One thumb has not left the hero yet when the other one sends him.
        HeldControls::Click(IsAiming() ? aimBegan : 0, press.time, ChoosesForNextTouch);
        // Who points at a target may take his time, and means where he lifts his finger.
        if (IsAiming())
            Tap(finger.position);
        else if (DistanceDragged(finger) <= kLostDistance)
            TapAsSeen(press);
    }
}

void CameraController::UpdateFree(const std::vector<Touch>& fingers) {
    HandleTaps(fingers);
    if (IsZoom(fingers))
        BeginCameraMotion(CAMERA_STATE::ZOOM);
    else if (!fingers.empty() && IsDrag(fingers.front()))
        BeginCameraMotion(CAMERA_STATE::MOVE);
}

// From now on the fingers move it, and none of them taps.
void CameraController::BeginCameraMotion(CAMERA_STATE state) {
    cameraState = state;
    for (auto& [finger, press] : presses) press.canTap = false;
    glideBegan = -1;
    Tween::Stop(Object(), true);
    state == CAMERA_STATE::MOVE ? OnCameraMove() : OnCameraZoom();
}

// In reference pixels, since its press.
float CameraController::DistanceDragged(const Touch& finger) const {
    const auto press = presses.find(finger.finger);
    return press == presses.end() ? 0
                                  : Distance(finger.position, press->second.start) / Canvas::PixelsPerUnit();
}

// Only where the map has somewhere to go. An aim stands more than other touches.
bool CameraController::IsDrag(const Touch& finger) const {
    constexpr float kSomewhere = 0.02f;  // of the world
    return canMove && finger.isDown &&
           DistanceDragged(finger) > (IsAiming() ? kLostDistance : maxDeltaDistance) &&
           Distance(Follow(presses.at(finger.finger).start, finger.position),
                    ClampCameraPosition(Position())) > kSomewhere;
}

static bool AreTwoDown(const std::vector<Touch>& fingers) {
    return fingers.size() == 2 && fingers[0].isDown && fingers[1].isDown;
}

// Two fingers that only tap at the same time do not zoom: one of them has to move while both are there.
bool CameraController::IsZoom(const std::vector<Touch>& fingers) const {
    if (!canZoom || !AreTwoDown(fingers)) return false;
    const Press &one = presses.at(fingers[0].finger), &other = presses.at(fingers[1].finger);
    return std::max(one.since, other.since) > std::max(one.time, other.time);
}

void CameraController::UpdateMove(const std::vector<Touch>& fingers) {
    if (IsZoom(fingers)) return BeginCameraMotion(CAMERA_STATE::ZOOM);
    if (!canMove || fingers.empty() || !fingers.front().isDown) {
        cameraState = CAMERA_STATE::FREE;
        return UpdateFree(fingers);
    }
    HandleTaps(fingers);  // of another hand
    const Touch& finger = fingers.front();
    SetPosition(Follow(finger.position - finger.moved, finger.position));
}

void CameraController::UpdateZoom(const std::vector<Touch>& fingers) {
    if (!canZoom || !AreTwoDown(fingers)) {
        cameraState = CAMERA_STATE::FREE;
        return;
    }
    const Vec2 one = fingers[0].position, other = fingers[1].position;
    const float before = Distance(one - fingers[0].moved, other - fingers[1].moved);
    ZoomAround((one + other) / 2, before / std::max(Distance(one, other), 1.0f));
}

// The map stays under the fingers.
void CameraController::ZoomAround(Vec2 middle, float factor) {
    const Vec2 held = ScreenToWorld(middle);
    const float size = Height() * factor;
    SetHeight(std::clamp(size, HeightForScreen(minOrtho), OrthographicSize()));
    SetPosition(ClampCameraPosition(Position() + held - ScreenToWorld(middle)));
}

// ---- what a tap means ----

// None for the dead, and for whatever is no unit.
static BaseUnit* UnitIn(const SceneObject& touched) {
    const auto* body = touched.Get<UnitBody>();
    BaseUnit* unit = body ? body->myUnit.Get() : touched.Get<BaseUnit>();
    return unit && !unit->IsDead() ? unit : nullptr;
}

// Where one sees it: among others a fighter is drawn beside his place.
static Vec2 MiddleOf(const SceneObject& object) {
    const auto* unit = object.Get<BaseUnit>();
    return unit ? unit->Position() + unit->DrawnShift() + unit->headEffectOffset / 2 : object.WorldPosition();
}

static bool IsBuildingPlace(const SceneObject& touched) {
    return touched.tag == TagConstants::TOWER || touched.Get<TowerPointController>();
}

// A chosen hero is sent where the finger points, unless it means somebody else: another hero, to whom nobody
// stands nearer, or a place for a tower; its rim may lie on the road. Who chooses heroes by their portraits
// sends one to the other in this way, unless they stand together.
bool CameraController::IsNoOrder(const SceneObject& touched, Vec2 point) const {
    constexpr float kHeart = 0.5f, kTogether = 1.2f;
    const UIManager* ui = UIManager::Instance();
    if (!IsAiming() || !ui->currentUnit || ui->currentUnit->Object().tag != TagConstants::HERO) return false;
    if (touched.tag == TagConstants::HERO) {
        const bool isByPortrait =
            std::ranges::any_of(ui->listBtnHero, [](const auto& button) { return button->isChosenHere; });
        const bool isFar = Distance(ui->currentUnit->Position(), MiddleOf(touched)) > kTogether;
        return !(isByPortrait && isFar) && &touched == FindTouched(point, FingerReach());
    }
    if (IsBuildingPlace(touched))
        return Distance(point, MiddleOf(touched)) < kHeart || !Ground::IsWalkable(point);
    return !Ground::FindNear(point, FingerReach());
}

static bool AnswersTouch(const SceneObject& object) {
    if (const auto* thing = object.Get<ITappable>()) return thing->CanTap();
    return object.Get<TowerPointController>() || UnitIn(object);
}

// These act in the battle.
static bool IsWeapon(const SceneObject& thing) {
    return thing.tag == TagConstants::FROZEN_FLOWER || thing.tag == TagConstants::BURSTING_PLANT;
}

// Who touches in haste has not seen yet that the map glides and that a ring opens: he means the place that
// lay under his finger before, and no button.
void CameraController::TapAsSeen(const Press& press) {
    if (press.time - glideBegan > TouchDelay::kUnseen) return Tap(press.start);
    const Vec2 before = press.start + WorldToScreen(glideFrom) - WorldToScreen(Position());
    const SceneObject* place = FindTouched(ScreenToWorld(before));
    if (place && IsBuildingPlace(*place)) {
        glideBegan = press.time;  // his next touch, too, goes by what he has seen
        Tap(before);
    } else if (!Touches::SelectableAt(press.start)) {
        Tap(press.start);
    }
}

// The questions in their order: a ripe plant under the finger, an order that waits for a place, what else
// lies under the finger, and what lies beside it.
void CameraController::Tap(Vec2 position) {
    constexpr double kHurry = 0.39;
    const bool isAnswer = IsAiming();
    // A second touch in haste means the order, too, and not whoever stands where it sends somebody.
    if (!isAnswer && World::Instance().RealTime() - order.time < kHurry &&
        Distance(position, order.start) < kFinger * Canvas::PixelsPerUnit())
        return;
    const Vec2 point = ScreenToWorld(position);
    SceneObject* touched = FindTouched(point);
    UIManager* ui = UIManager::Instance();
    // Through the numbers of who is chosen one sees the road and can send him there, or build; nothing else.
    if (ui && ui->unitInfo && ui->unitInfo->IsUnder(position)) {
        const bool isRoad = isAnswer && Ground::FindNear(point, FingerReach());
        if (!isRoad && !(touched && IsBuildingPlace(*touched))) return;
    }
    if (touched && IsWeapon(*touched)) return AnswerTap(*touched);
    // Who is chosen stays so.
    if (touched && ui && ui->currentUnit && UnitIn(*touched) == ui->currentUnit) return;
    if (touched && IsNoOrder(*touched, point)) {
        ui->CloseOrDeselect();
        return AnswerTap(*touched);
    }
    OnTap(position);
    if (isAnswer) {
        order = {position, World::Instance().RealTime()};
        return;
    }
    touched = FindTouched(point);  // what was open may have closed with a tower that was only shown
    if (!touched) touched = FindTouched(point, FingerReach());
    if (touched) AnswerTap(*touched);
}

// From the feet to the top of the head.
static bool IsOnFigure(const BaseUnit& unit, Vec2 point) {
    constexpr float kSlimness = 0.4f, kEdge = 0.15f;
    const float height = unit.headEffectOffset.y;
    const Vec2 place = point - unit.Position() - unit.DrawnShift();
    return std::abs(place.x) < kSlimness * height && place.y > -kEdge && place.y < height + kEdge;
}

SceneObject* CameraController::FindTouched(Vec2 point, float reach) const {
    SceneObject *found = nullptr, *hero = nullptr;
    float least = 0;
    // The one whose middle is nearest: so everybody is found at his middle, whoever else stands there.
    const auto consider = [&](SceneObject& object, Vec2 middle) {
        const float distance = Distance(middle, point);
        if ((!found || distance < least) && AnswersTouch(object)) found = &object, least = distance;
    };
    std::vector<Area*> areas;
    Overlap::FindInCircle(point, reach, ~0u, areas);
    for (const Area* area : areas) consider(area->Object(), area->Object().Transform().Apply(area->offset));
    // A crowd must not cover a plot: its figures count only where nothing else lies.
    constexpr float kTallest = 3;
    Overlap::FindInCircle(point, kTallest, ~0u, areas);
    for (const Area* area : areas) {
        const auto* unit = area->Get<BaseUnit>();
        const std::string& tag = area->Object().tag;
        const bool isWhole = reach > 0 || tag == TagConstants::HERO || tag == TagConstants::TOWER;
        if (unit && isWhole && IsOnFigure(*unit, point)) consider(area->Object(), MiddleOf(area->Object()));
        if (!unit || tag != TagConstants::HERO || IsAiming()) continue;
        if (IsOnFigure(*unit, point) && AnswersTouch(area->Object())) hero = &area->Object();
        // In a crowd his pin may be all that one sees of him.
        constexpr float kPin = 0.3f;
        const SceneObject* pin = area->Object().FindByName("pin");
        if (!pin) continue;
        const Vec2 middle = pin->WorldPosition() + unit->DrawnShift();
        if (Distance(middle, point) < kPin * pin->Scale().x) consider(area->Object(), middle);
    }
    // He is seen before the crowd.
    const bool isOfCrowd = found && found->Get<BaseUnit>() && found->tag != TagConstants::HERO &&
                           found->tag != TagConstants::TOWER;
    return hero && isOfCrowd ? hero : found;
}

float CameraController::FingerReach() const {
    return Distance(ScreenToWorld({kFinger * Canvas::PixelsPerUnit(), 0}), ScreenToWorld({}));
}

void CameraController::AnswerTap(SceneObject& touched) {
    if (auto* thing = touched.Get<ITappable>()) return thing->OnTap();
    if (auto* point = touched.Get<TowerPointController>()) return point->OnPressed();
    UnitIn(touched)->SelectUnit();
}

// ---- what scenes do with it ----

void CameraController::Shake(float duration, Vec2 strength, int vibrato, float) {
    // It would tear the map from under the fingers.
    if (cameraState == CAMERA_STATE::MOVE || cameraState == CAMERA_STATE::ZOOM) return;
    Tween::Stop(Object(), true);
    Tween::PunchMove(Object(), strength, duration, vibrato)
        .RealTime()
        .OnEnd({this, &CameraController::KeepInBounds});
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
