#include "battle/ui/start_wave_button.h"

#include "battle/flow/battle_state.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/camera_controller.h"
#include "battle/ui/field_below.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/ui_manager.h"
#include "engine/canvas/touch_delay.h"
#include "framework/popups/loading_bar.h"
#include "framework/sound/sound_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(StartWaveButton);

// Where buttons slide along each edge, on the reference screen with y up.
static constexpr Vec2 RANGE_RIGHT{168, 606.5f}, RANGE_LEFT{160, 585}, RANGE_TOP{295, 1099},
    RANGE_BOTTOM{420, 792};
static constexpr Vec2 kReference{1280, 720};
static constexpr float kUnitPanel = 94;   // from the upper edge, where the numbers of the chosen unit end
static constexpr float kBelowUnit = 143;  // its middle below them
static constexpr float kSmall = 0.55f;    // beside a hero

void StartWaveButton::Describe(Type<StartWaveButton>& t) {
    t.Base<Component>();
    t.Field("pointer", &StartWaveButton::pointer);
    t.Field("nextWaveTimer", &StartWaveButton::nextWaveTimer);
    t.Field("myImage", &StartWaveButton::myImage);
    t.Field("myIcon", &StartWaveButton::myIcon);
    t.Field("sprites", &StartWaveButton::sprites);
    t.Action("OnPressed", &StartWaveButton::OnPressed);
}

void StartWaveButton::OnWake() {
    group = Get<CanvasGroup>();
    WhenStartButtonConfirmed += {this, &StartWaveButton::HandleConfirmed};
}
void StartWaveButton::OnDestroy() { WhenStartButtonConfirmed -= {this, &StartWaveButton::HandleConfirmed}; }
void StartWaveButton::OnEnable() { _gates.assign(1, id); }

void StartWaveButton::Init(Vec2 position, int gate) {
    target = position;
    id = gate;
    _gates.assign(1, id);
    const CameraController& camera = *CameraController::Instance();
    const bool isBetween = position.y > camera.bottomBound && position.y < camera.topBound;
    isOnDoor = isBetween && position.x > camera.leftBound && position.x < camera.rightBound;
    if (isBetween)
        myLocation = position.x > 0 ? LOCATION::RIGHT : LOCATION::LEFT;
    else
        myLocation = position.y > 0 ? LOCATION::TOP : LOCATION::BOTTOM;
    Place();
}

// The nearest spot within the range along its edge where the button lies on no place for a tower, or, where
// there is none, at least on the middle of no place.
static Vec2 ClearOfPlaces(Vec2 wanted, bool isAtSide, Vec2 range) {
    float& start = isAtSide ? wanted.y : wanted.x;
    start = std::clamp(start, range.x, range.y);
    for (const float size : {0.7f, 0.3f})
        for (float aside : {0.0f, 30.0f, -30.0f, 60.0f, -60.0f, 90.0f, -90.0f, 120.0f, -120.0f}) {
            Vec2 spot = wanted;
            (isAtSide ? spot.y : spot.x) = std::clamp(start + aside, range.x, range.y);
            const Vec2 middle = Vec2{spot.x / kReference.x, 1 - spot.y / kReference.y} * Screen::Size();
            if (!FieldBelow(middle).HidesBuildPoint(size)) return spot;
        }
    return wanted;
}

void StartWaveButton::Place() {
    screenSeen = Screen::Size();
    const Vec2 screen = CameraController::Instance()->WorldToScreen(target), size = Screen::Size();
    const Vec2 gate = Vec2{screen.x / size.x, 1 - screen.y / size.y} * kReference;
    auto within = [](float value, Vec2 range) { return std::clamp(value, range.x, range.y); };
    const float top = kReference.y * (1 - kBelowUnit / Canvas::ReferenceSize().y);
    Vec2 spot;
    if (isOnDoor)
        spot = {within(gate.x, {60, 1220}), within(gate.y + 30, {60, top})};
    else if (myLocation == LOCATION::RIGHT)
        spot = ClearOfPlaces({1220, gate.y}, true, RANGE_RIGHT);
    else if (myLocation == LOCATION::LEFT)
        spot = ClearOfPlaces({60, gate.y}, true, RANGE_LEFT);
    else if (myLocation == LOCATION::TOP)
        spot = ClearOfPlaces({gate.x, top}, false, RANGE_TOP);
    else
        spot = ClearOfPlaces({gate.x, 60}, false, RANGE_BOTTOM);
    place = (Vec2{spot.x / kReference.x, spot.y / kReference.y} - Vec2{0.5f, 0.5f}) * Canvas::ReferenceSize();
    Object().SetPosition(place + aside);
    TurnPointer();
}

// A button at the edge stays where it is when the camera moves; its gate does not.
void StartWaveButton::TurnPointer() {
    gateSeen = CameraController::Instance()->WorldToScreen(target);
    const Vec2 middle = Object().GetInParents<Canvas>()->ToScreen(Object()).origin;
    below = FieldBelow(middle);
    const Vec2 way = gateSeen - middle;
    if (pointer) pointer->SetRotation(std::atan2(-way.y, way.x) / kDegToRad);
}

void StartWaveButton::Show(float seconds) {
    duration = seconds;
    shownAt = World::Instance().GameTime();
    if (nextWaveTimer) nextWaveTimer->fill = 0;
    ShowSelected();
    SetIconWave(id);
    TouchDelay::Begin(Object(), 0.5f);
}

void StartWaveButton::Frame() {
    if (CameraController::Instance()->WorldToScreen(target) != gateSeen)
        isOnDoor || Screen::Size() != screenSeen ? Place() : TurnPointer();
    // Nobody comes or goes in a few frames, and between two touches it stays under the finger.
    if (World::Instance().FrameCount() % 8 == 0 && !isSelected) GiveWay();
    Slide();
    if (duration <= 0) return;
    const float part = static_cast<float>(World::Instance().GameTime() - shownAt) / duration;
    if (nextWaveTimer) nextWaveTimer->fill = std::min(part, 1.0f);
    if (part >= 1) Hide();
}

// Where a hero is behind it, it stands at the nearest spot where it hides none, or at the one that hides
// least. Who fights moves to and fro, so it comes back when he has been away for a while, and is small until
// then. Before the first wave nobody fights, and all wait for this button: it stays large, and looks further
// for room.
void StartWaveButton::GiveWay() {
    constexpr double kAWhile = 1.5;
    const bool isFirst = duration <= 0;
    const float radius = 36 * (isFirst ? 1 : kSmall), furthest = isFirst ? 160 : 80;
    const Matrix toScreen = Object().GetInParents<Canvas>()->ToScreen(*Object().Parent());
    const double now = World::Instance().RealTime();
    const FieldBelow whole(toScreen.Apply(place));
    if (whole.DistanceToHero() < 0.2f) heroSeenAt = now;  // he may come nearer before the next look
    const bool givesWay = now - heroSeenAt < kAWhile;
    isSmall = givesWay && !isFirst;
    isFaint = false;
    if (!givesWay) {
        asideWanted = {};
        return;
    }
    const auto at = [&](Vec2 way) { return FieldBelow(toScreen.Apply(place + way), radius); };
    const auto isOnScreen = [&](Vec2 spot) {
        const Vec2 edge = Canvas::ReferenceSize() / 2 - Vec2{radius, radius};
        return std::abs(spot.x) < edge.x && spot.y > -edge.y && spot.y < edge.y - kUnitPanel;
    };
    const auto isFree = [&](Vec2 way) { return isOnScreen(place + way) && !at(way).HidesBuildPoint(0.3f); };
    const bool isNear = asideWanted.Length() < furthest + 1;  // the first wave's may lie further away
    float most = isNear && isFree(asideWanted) ? at(asideWanted).DistanceToHero() : -1;
    if (most >= 0) return;
    // With some room to spare he can move without sending it on at once.
    for (float distance = 0; distance <= furthest; distance += 20)
        for (float turn = 0; turn < 360 && most < 0.2f; turn += 45) {
            constexpr float kWorthAMove = 0.1f;
            const Vec2 way = Matrix::Make({}, turn, {distance, distance}).x;
            const float room = at(way).DistanceToHero();
            if (room > most + kWorthAMove && isFree(way)) most = room, asideWanted = way;
        }
    isFaint = most < -0.1f;
}

void StartWaveButton::Slide() {
    const float time = World::Instance().FrameTime();
    const auto slide = [](float from, float to, float most) {
        return std::clamp(to, from - most, from + most);
    };
    group->alpha = slide(group->alpha, isFaint && !isSelected ? 0.45f : 1, 4 * time);
    const float before = Object().Scale().x, size = slide(before, isSmall ? kSmall : 1, 3 * time);
    if (size == before && aside == asideWanted) return;
    Object().SetScale({size, size});
    const Vec2 way = asideWanted - aside;
    const float most = 300 * time;
    aside = way.Length() < most ? asideWanted : aside + way.Normalized() * most;
    Object().SetPosition(place + aside);
    TurnPointer();
}

void StartWaveButton::Hide() {
    Close();
    Object().SetActive(false);
}

void StartWaveButton::SetIconWave(int gate) {
    const Sprite* icon =
        ChooseIcon(static_cast<EnemyIconType>(GamePlay::BattleState::Instance().GetIconTypeEnemy(gate)));
    if (!myIcon) return;
    myIcon->Object().SetActive(icon != nullptr);
    myIcon->sprite = icon;
    if (icon) myIcon->SetNativeSize();
}

const Sprite* StartWaveButton::ChooseIcon(EnemyIconType type) {
    EnemyIcon = type;
    const auto index = static_cast<size_t>(type);
    return index < sprites.size() ? sprites[index] : nullptr;
}

void StartWaveButton::MergeGates(StartWaveButton& other) {
    _gates.insert(_gates.end(), other._gates.begin(), other._gates.end());
    other.Hide();
}

// A road may pass behind it: who touches a hero there must not call a wave.
static bool GoesToHero(const FieldBelow& below) {
    for (const Touch& touch : Touches::All()) {
        BaseHero* hero = touch.wentUp ? below.HeroAt(touch.position) : nullptr;
        if (!hero) continue;
        if (UIManager::Instance()->currentUnit != hero) hero->SelectUnit();
        return true;
    }
    return false;
}

void StartWaveButton::OnPressed() {
    if (!LoadingBar::IsNull() && LoadingBar::Instance().IsShowLoading()) return;
    if (isSelected) {
        SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
        return WhenStartButtonConfirmed(this);
    }
    if (GoesToHero(below)) return;
    // A finger that slips from a button of an open ring has called nobody.
    const bool mayBeSlip = TowerOption::Instance()->IsOpen();
    UIManager::Instance()->TryOpenUI(this);
    if (isSelected && !mayBeSlip && BaseUser::Instance().SettingData.enableFastClickGameplay) OnPressed();
}

// A red ring waits for the second touch; else the countdown runs on it.
void StartWaveButton::ShowSelected() {
    if (myImage) myImage->color = Color::FromHex(isSelected ? 0xE4483F : 0x4C3D6B);
    if (nextWaveTimer) nextWaveTimer->Object().SetActive(!isSelected);
}

void StartWaveButton::Open() {
    UIManager::Instance()->DeselectUnit();
    isSelected = true;
    ShowSelected();
    WhenStartButtonPressed(this);
}

void StartWaveButton::Close() {
    const bool wasSelected = std::exchange(isSelected, false);
    ShowSelected();
    if (wasSelected) WhenStartButtonUnconfirmed(this);
}

void StartWaveButton::HandleConfirmed(StartWaveButton*) {
    isSelected = false;
    Object().SetActive(false);
    if (CameraController* camera = CameraController::Instance()) camera->SetState(CAMERA_STATE::FREE);
}
