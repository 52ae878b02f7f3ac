/*
 * Runs the ring of buttons around a point of the map: fills it with what the point allows, finds
 * room for it on the screen and turns touches into orders for TowerManager. A touch goes through
 * PressButton, which looks at lock and gold and then signals; the ring listens, shows a preview or
 * begins a rally, and on confirmation places the order and closes. openPoint has to be set before
 * the ring opens. Closing removes the preview and lets the map glide back, while a rally goes on
 * with a tower of its own.
 */
#include "battle/ui/tower_option.h"

#include "battle/flow/battle_state.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/flying_coins.h"
#include "battle/ui/start_wave_button.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "battle/units/unit_interfaces.h"
#include "data/game_limits.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/sound/outcome_sound.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(TowerOption);
REGISTER_COMPONENT(TowerButton);

using GamePlay::BattleState;

// ---- the ring ----

static constexpr float kMapMoves = 0.25f;

void TowerOption::Describe(Type<TowerOption>& t) {
    t.Base<Component>();
    t.Field("myButton", &TowerOption::myButton);
    t.Field("body", &TowerOption::body);
}

void TowerOption::OnWake() {
    instance = this;
    for (size_t i = 0; i < myButton.size(); ++i) {
        myButton[i]->id = static_cast<int>(i);
    }
    TowerButton::OnPressed += {this, &TowerOption::HandleOnPressed};
    TowerButton::OnPressedLocked += {this, &TowerOption::HandleOnPressedLocked};
    TowerButton::OnConfirmed += {this, &TowerOption::HandleOnConfirmed};
}

void TowerOption::OnDestroy() {
    TowerButton::OnPressed -= {this, &TowerOption::HandleOnPressed};
    TowerButton::OnPressedLocked -= {this, &TowerOption::HandleOnPressedLocked};
    TowerButton::OnConfirmed -= {this, &TowerOption::HandleOnConfirmed};
}

void TowerOption::Frame() {
    if (!body->IsActive() || !openPoint) return;
    if (Object().Parent()->Size() != roomSize) MakeRoom();  // the phone was turned or unfolded
    Object().SetPosition(OnCanvas(openPoint->Object().WorldPosition()) + aside);
    // The fight with a god begins while he builds: from then on a sale pays less.
    TowerButton& sale = *myButton[5];
    BaseTower* tower = openPoint->myTower.Get();
    // A new Init also takes back a first touch, so nobody confirms a price he has not seen. It
    // updates iCost, so the next frame finds both equal.
    if (tower && sale.IsActive() && sale.myAction == SELL && sale.iCost != tower->SellPrice())
        sale.Init(tower, SELL);
}

// Of this screen, for a point of the map.
Vec2 TowerOption::OnCanvas(Vec2 point) const {
    const CameraController& camera = *CameraController::Instance();
    return Object().GetInParents<Canvas>()->FromScreen(camera.WorldToScreen(point));
}

float TowerOption::PixelsPerUnit() const { return Distance(OnCanvas({1, 0}), OnCanvas({})); }

// All its buttons count, also those that are not shown: so the map stands the same around an empty place and
// each of its towers.
RingLayout::Spot TowerOption::FindSpot() const {
    const CameraController& camera = *CameraController::Instance();
    const UIManager& ui = *UIManager::Instance();
    const SceneObject& screen = *Object().Parent();
    std::vector<Vec2> buttons;
    for (const Ref<TowerButton>& button : myButton) buttons.push_back(button->Object().Position());
    RingLayout layout(std::move(buttons), screen.LocalRect());

    const auto keepClear = [&](const SceneObject& object) {
        layout.AvoidControl(ScrollExtensions::TransformBoundsTo(object, screen));
    };
    keepClear(ui.unitInfo->Object());  // it comes with a tower
    for (const Label* number : {ui.textGold.Get(), ui.livesText.Get(), ui.textWaveStatus.Get()})
        if (number->IsActive()) keepClear(*number->Object().Parent());
    if (ui.btnAuto->IsActive()) keepClear(*ui.autoPriceGo);  // it stands out above the button
    screen.ForEach<Selectable>([&](const Selectable& control) {
        // A wave's call moves with its gate.
        if (!control.Get<StartWaveButton>() && !control.Object().IsInside(Object()))
            keepClear(control.Object());
    });
    const Vec2 place = OnCanvas(openPoint->Object().WorldPosition());
    Rect reach{place.x, place.y, 0, 0};
    if (camera.CanMoveCamera()) {
        constexpr Vec2 kFar{1000, 1000};
        const float unit = PixelsPerUnit();
        const Vec2 least = camera.ClampCameraPosition(kFar * -1), most = camera.ClampCameraPosition(kFar);
        // The further the camera goes to one side, the further the point goes to the other. With
        // the camera at x 2, a range from -3 to 5 and 20 pixels per unit, the corner lies 60
        // pixels left of the present place and the size is 160, so the point can be brought from
        // 60 pixels left to 100 right of it.
        const Vec2 corner = place + (camera.Position() - most) * unit, size = (most - least) * unit;
        reach = {corner.x, corner.y, size.x, size.y};
    }
    return layout.Find(place, reach);
}

// The map moves, as little as it can, until the ring closes around its place.
void TowerOption::MakeRoom() {
    CameraController& camera = *CameraController::Instance();
    const Vec2 now = camera.Position();
    Tween::Stop(camera.Object(), true);  // on its way back from another ring
    // Where that glide would have ended. The spot is found from here and not from halfway, so
    // after several rings the map still returns to where it first stood.
    const Vec2 before = camera.Position();
    const RingLayout::Spot spot = FindSpot();
    const Vec2 way = spot.place - OnCanvas(openPoint->Object().WorldPosition());
    aside = spot.aside;
    roomSize = Object().Parent()->Size();
    // The camera goes against the way of the point: 50 pixels to the right at 25 per unit take it
    // 2 units to the left, as far as its range allows.
    cameraForRing = camera.ClampCameraPosition(before - way / PixelsPerUnit());
    cameraBefore.reset();
    if (cameraForRing != before) cameraBefore = before;
    // Back to where the player sees it, so that the glide starts without a jump.
    camera.SetPosition(now);
    camera.GlideTo(cameraForRing, kMapMoves);
}

// Who knows the ring expects it around the place where he has seen that: so many pixels from there it comes
// to stand.
Vec2 TowerOption::ShiftFromExpectedPlace() const {
    // Adds the ring's way from its point, as a screen distance without the matrix's offset, to the
    // map's way from the seen camera position to the end of its glide. MakeRoom must have set
    // aside and cameraForRing before.
    const CameraController& camera = *CameraController::Instance();
    const Matrix toScreen = Object().GetInParents<Canvas>()->ToScreen(*Object().Parent());
    return toScreen.Apply(aside) - toScreen.Apply({}) + camera.WorldToScreen(camera.SeenPosition()) -
           camera.WorldToScreen(cameraForRing);
}

// Unless something else has moved it.
void TowerOption::MoveMapBack() {
    if (!cameraBefore) return;
    CameraController& camera = *CameraController::Instance();
    const Vec2 now = camera.Position();
    // Ends the glide at its goal, so a ring closed while the map still moves counts as arrived. If
    // the camera is then elsewhere, it is not sent back.
    Tween::Stop(camera.Object(), true);
    if (Distance(camera.Position(), cameraForRing) < 0.01f) {
        camera.SetPosition(now);
        camera.GlideTo(*cameraBefore, kMapMoves);
    }
    cameraBefore.reset();
}

void TowerOption::Open() { OpenRingAt(openPoint.Get()); }

// MakeRoom and Frame read openPoint, so `point` has to be the same one. All buttons are hidden
// first, as Init shows those that are needed; without a point none is shown.
void TowerOption::OpenRingAt(TowerPointController* point) {
    for (Ref<TowerButton>& button : myButton) button->Object().SetActive(false);
    if (!point) return;
    if (BaseTower* tower = point->myTower.Get()) {
        ShowChoices(*tower);
    } else {
        const auto& towers = TowerManager::Instance()->basicTower;
        static constexpr size_t kPlaces[] = {0, 1, 2, 3, ConfigStatics::OPTION_BUILD_TOWER_PURPLE};
        for (size_t i = 0; i < towers.size() && i < std::size(kPlaces); ++i)
            myButton[kPlaces[i]]->Init(towers[i].Get(), BUILD);
    }
    chosen = point->chosen;
    chosen->SetActive(true);
    MakeRoom();
    body->SetActive(true);
    TouchDelay::BeginForMoved(*body, ShiftFromExpectedPlace());
    FlyingCoins::CountFlyingGold();
    // Puts the ring in its place before it starts to grow. The body must be active by now, or
    // Frame would return at once.
    Frame();
    Tween::Stop(*body);
    body->SetScale({0.7f, 0.7f});
    Tween::Scale(*body, {1, 1}, 0.12f).SetEase(Ease::OutQuad).RealTime();
}

// An upgrade button gets the next tower, so it shows that one's icon and price; the other orders
// get the tower that stands here. The number of next towers decides the places: none puts skills
// at 0 and 1, one takes 4, two take 0 and 1.
void TowerOption::ShowChoices(BaseTower& tower) {
    if (dynamic_cast<HasUnitTower*>(&tower)) myButton[3]->Init(&tower, RALLY);
    EventManager::OnUnitSelected(&tower);
    const auto& next = tower.nextLevelTower;
    // With more than three, the ring offers neither sale nor upgrade, only the rally if the tower
    // has troops.
    if (next.size() > 3) return;
    if (!tower.unsellable) myButton[5]->Init(&tower, SELL);
    if (next.empty()) {
        myButton[0]->Init(&tower, SKILL);
        myButton[1]->Init(&tower, SKILL);
        if (tower.GetTowerType() == TowerType::Dragon) myButton[6]->Init(&tower, SKILL);
    } else if (next.size() == 1) {
        myButton[4]->Init(next[0].Get(), UPGRADE);
    } else {
        myButton[0]->Init(next[0].Get(), UPGRADE);
        myButton[1]->Init(next[1].Get(), UPGRADE);
        if (next.size() > ConfigStatics::TOWER_BRANCH_INDEX_2)
            myButton[ConfigStatics::OPTION_BUILD_TOWER_PURPLE]->Init(
                next[ConfigStatics::TOWER_BRANCH_INDEX_2].Get(), UPGRADE);
    }
}

void TowerOption::Close() {
    // A hero who was chosen meanwhile stays chosen.
    BaseTower* tower = openPoint ? openPoint->myTower.Get() : nullptr;
    // A preview counts as the point's tower here, so it is deselected before RemovePreview gives
    // it back.
    if (tower && tower == UIManager::Instance()->currentUnit.Get()) EventManager::OnUnitDeselected(tower);
    RemovePreview();
    HideEvent();
    if (chosen) chosen->SetActive(false);
    MoveMapBack();
    body->SetActive(false);
}

// The preview stands in myTower like a built one, so Close finds it there. If the spawner has none
// to give, the point stays empty and visible.
void TowerOption::ShowPreview(int type) {
    RemovePreview();
    const BaseTower& model = *TowerManager::Instance()->basicTower[static_cast<size_t>(type)];
    BaseTower* tower = TowerSpawner::Instance()->TakeTower(model.id, model.level, model.branch);
    if (!tower) return;
    tower->SetPosition(openPoint->Object().WorldPosition());
    openPoint->SetVisible(false);
    openPoint->myTower = preview = tower;
    previewPoint = openPoint;
    EventManager::OnUnitSelected(tower);
}

void TowerOption::RemovePreview() {
    // Cleared only while the point still holds the preview, so a tower that has taken its place
    // stays.
    if (previewPoint && preview && previewPoint->myTower == preview) {
        previewPoint->myTower = nullptr;
        previewPoint->SetVisible(true);
    }
    if (preview) TowerSpawner::Instance()->ReturnTower(preview.Get());
    preview = nullptr;
    previewPoint = nullptr;
}

// A button past the end stands for the last tower: with five towers id 2 gives 2 and id 6 gives 4.
int TowerOption::BasicTowerOf(const TowerButton& button) {
    return std::min(button.id, static_cast<int>(TowerManager::Instance()->basicTower.size()) - 1);
}

// Taking the others back first leaves at most one button that waits for a second touch. A rally
// needs just one. With fast clicks the other orders confirm themselves, but a sale still waits for
// the second touch.
void TowerOption::HandleOnPressed(TowerButton* button, ACTION action) {
    for (Ref<TowerButton>& other : myButton)
        if (other.Get() != button) other->ResetConfirm();
    if (!button || !openPoint) return;
    if (action == BUILD) ShowPreview(BasicTowerOf(*button));
    if (action == RALLY)
        BeginRally();
    else if (action != SELL && BaseUser::Instance().SettingData.enableFastClickGameplay)
        button->ConfirmSoon();
}

void TowerOption::HandleOnPressedLocked(TowerButton* button, ACTION) {
    for (Ref<TowerButton>& other : myButton)
        if (other.Get() != button) other->ResetConfirm();
}

void TowerOption::HandleOnConfirmed(TowerButton* button, ACTION action) {
    if (!button || !openPoint || action == RALLY) return;
    // The gold may have been spent since the ring opened: each order looks at it again.
    TowerManager& orders = *TowerManager::Instance();
    switch (action) {
        case BUILD:
            // The preview leaves the point first, so Build does not find it there as a tower.
            RemovePreview();
            orders.Build(*openPoint, BasicTowerOf(*button));
            break;
        case UPGRADE:
            orders.Upgrade(*openPoint, button->GetNextTowerIndex());
            break;
        case SELL: {
            // Held here because the point may have lost it after the sale, and the deselection
            // still needs it.
            const Ref<BaseTower> tower = openPoint->myTower;
            if (orders.SellTower(*openPoint)) EventManager::OnUnitDeselected(tower.Get());
            break;
        }
        case SKILL:
            orders.UpgradeSkill(*openPoint, SkillIndexOf(*button, *openPoint->myTower));
            break;
        case RALLY:
            break;
    }
    UIManager::Instance()->CloseCurrentUI(true);
}

// ---- the next touch of the map sends the troops ----

void TowerOption::BeginRally() {
    UIManager& screen = *UIManager::Instance();
    screen.SetMyUIState(UI_STATE::RALLY);
    rallyTower = openPoint->myTower.Get();
    // Added after the state has been set, so HandleRallyCancel does not hear of that change
    // itself.
    EventManager::RallyDone += {this, &TowerOption::HandleRallyDone};
    EventManager::UIStateChanged += {this, &TowerOption::HandleRallyCancel};
    screen.CloseCurrentUI(false);
}

bool TowerOption::IsInRallyRange(Vec2 point) const {
    return rallyTower && Distance(rallyTower->Position(), point) <= rallyTower->rallyRange;
}

// The cast gives null when the tower is gone or has no troops, and then nothing happens. The
// handlers stay on until the UI state changes.
void TowerOption::HandleRallyDone(Vec2 point, bool isSuccess) {
    if (auto* troops = dynamic_cast<HasUnitTower*>(rallyTower.Get()))
        troops->HandleOnRallyDone(point, isSuccess);
}

void TowerOption::HandleRallyCancel() {
    EventManager::RallyDone -= {this, &TowerOption::HandleRallyDone};
    EventManager::UIStateChanged -= {this, &TowerOption::HandleRallyCancel};
    if (auto* troops = dynamic_cast<HasUnitTower*>(rallyTower.Get())) troops->HandleOnRallyCancel();
    rallyTower = nullptr;
}

// ---- its buttons ----

void TowerButton::Describe(Type<TowerButton>& t) {
    t.Base<Component>();
    t.Field("icon", &TowerButton::icon);
    t.Field("face", &TowerButton::face);
    t.Field("cost", &TowerButton::cost);
    t.Field("confirmImage", &TowerButton::confirmImage);
    t.Field("lockImage", &TowerButton::lockImage);
    t.Field("flagImage", &TowerButton::flagImage);
    t.Field("sellImage", &TowerButton::sellImage);
    t.Field("faceImage", &TowerButton::faceImage);
    t.Field("confirmFace", &TowerButton::confirmFace);
    t.Field("lockFace", &TowerButton::lockFace);
    t.Field("coin", &TowerButton::coin);
    t.Field("skillFrame", &TowerButton::skillFrame);
    t.Field("skillLevel", &TowerButton::skillLevel);
    t.Field("inactiveColor", &TowerButton::inactiveColor);
    t.Action("PressButton", &TowerButton::PressButton);
}

void TowerButton::OnEnable() { BattleState::OnGoldChange += {this, &TowerButton::HandleOnGoldChange}; }
void TowerButton::OnDisable() { BattleState::OnGoldChange -= {this, &TowerButton::HandleOnGoldChange}; }

// Clears what the button was before, as one button serves different orders. Skill, rally and sale
// finish in the switch; building and upgrading go on to the lock, which is that of the tower to
// come.
void TowerButton::Init(BaseTower* tower, ACTION action) {
    Object().SetActive(true);
    isLock = isSecondTouch = false;
    // The map may bring it under the finger that has opened the ring.
    Get<Button>()->isCostly = BaseUser::Instance().SettingData.enableFastClickGameplay;
    myAction = action;
    SetAffordable(true);
    cost->Object().Parent()->SetActive(action != TowerOption::RALLY);
    skillFrame->SetActive(false);
    coin->SetActive(true);
    if (!tower) return;
    switch (action) {
        case TowerOption::SKILL:
            return InitSkill(*tower);
        case TowerOption::RALLY:
            return ShowIcon(OriginImage = flagImage, faceImage);
        case TowerOption::SELL:
            ShowIcon(OriginImage = sellImage, faceImage);
            iCost = tower->SellPrice();
            return cost->SetText("+" + Wording::Number(iCost));
        case TowerOption::BUILD:
        case TowerOption::UPGRADE:
            break;
    }
    isLock = !BattleState::Instance().CheckTowerUnlock(tower->id, tower->level, tower->branch);
    if (isLock) {
        ShowIcon(OriginImage = lockImage, lockFace);
        coin->SetActive(false);
        cost->color = kPlain;
        return cost->SetText("---");
    }
    ShowIcon(OriginImage = tower->myIcon, faceImage);
    SetPrice(tower->cost);
}

// With three skills, buttons 0 and 1 give their own number and button 6 gives 2. An empty list
// would give -1, so InitSkill looks at the count before it asks.
int TowerOption::SkillIndexOf(const TowerButton& button, const BaseTower& tower) {
    return std::min(button.id, static_cast<int>(tower.mySkills.size()) - 1);
}

void TowerButton::InitSkill(BaseTower& tower) {
    const int count = static_cast<int>(tower.mySkills.size());
    // With a single skill, button 1 is hidden. A dragon's button may lie past the end, as its
    // number 6 takes the last skill.
    if (count == 0 || (id >= count && tower.GetTowerType() != TowerType::Dragon))
        return Object().SetActive(false);
    const int index = TowerOption::SkillIndexOf(*this, tower);
    const SkillState& skill = tower.mySkills[static_cast<size_t>(index)];
    // From the third skill on the level counts as the highest, so such a button is locked and its
    // frame full.
    const int level = index < 2 ? skill.level : TowerSkillTable::MaxLevel - 1;
    skillFrame->SetActive(true);
    skillLevel->fill = static_cast<float>(level + 1) / TowerSkillTable::MaxLevel;
    ShowIcon(OriginImage = skill.skill ? skill.skill->Icon() : nullptr, faceImage);
    isLock = level >= TowerSkillTable::MaxLevel - 1 || !skill.skill;
    coin->SetActive(!isLock);
    if (isLock) {
        cost->color = kPlain;
        return cost->SetText("default/max_level");
    }
    SetPrice(skill.skill->GetPrice(level + 1));
}

void TowerButton::SetPrice(int price) {
    iCost = price;
    cost->SetText(Wording::Number(price));
    SetAffordable(price <= BattleState::Instance().Gold());
}

void TowerButton::SetAffordable(bool isAffordable) {
    notEnough = !isAffordable;
    icon->isGrey = notEnough;
    face->isGrey = notEnough;
    cost->color = notEnough ? inactiveColor : kAffordable;
}

void TowerButton::ShowIcon(const Sprite* sprite, const Sprite* disc) {
    // Towers fill the disc, signs leave it some air.
    const bool isTower = myAction == TowerOption::BUILD || myAction == TowerOption::UPGRADE;
    // Depends on myAction, so Init sets that first. A lock on a tower's button comes with lockFace
    // and gets the smaller size.
    UIManager::ShowPicture(*icon, sprite, isTower && disc == faceImage ? Vec2{62, 64} : Vec2{50, 46});
    face->sprite = disc;
}

// Only lights a button, never greys it: at a price of 100 a rise from 99 to 100 is enough. Gold
// spent later is left to the check of each order.
void TowerButton::HandleOnGoldChange() {
    if (notEnough && !isLock && BattleState::Instance().Gold() >= iCost) SetAffordable(true);
}

void TowerButton::ResetConfirm() {
    if (std::exchange(isSecondTouch, false)) ShowIcon(OriginImage, faceImage);
}

void TowerButton::PressButton() {
    // A locked skill is no refusal: it still sends OnPressed, but never waits for a second touch.
    const bool isRefused = isLock ? myAction != TowerOption::SKILL : notEnough;
    isRefused ? OutcomeSound::Refused() : SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
    if (isLock) {
        if (myAction == TowerOption::SKILL) return OnPressed(this, myAction);
        return OnPressedLocked(this, myAction);
    }
    if (notEnough) {
        SceneObject& plate = *cost->Object().Parent();
        // Brings the plate back to rest first, or quick touches would shift it further and
        // further.
        Tween::Stop(plate, true);
        Tween::PunchMove(plate, {9, 0}, 0.4f, 6).RealTime();
        UIManager::Instance()->ShowNotEnoughGold();
        return OnNotEnoughGold(this, myAction);
    }
    if (isSecondTouch) {
        isSecondTouch = false;
        return OnConfirmed(this, myAction);
    }
    // Set before the signal: its handler may ask for ConfirmSoon, and ConfirmNow confirms only
    // while this is set.
    isSecondTouch = true;
    ShowIcon(confirmImage, confirmFace);
    OnPressed(this, myAction);
}

// Waits one step, so PressButton has come to its end before the order is placed.
void TowerButton::ConfirmSoon() {
    TimerService::Instance().Invoke(this, &TowerButton::ConfirmNow, static_cast<float>(World::kStep));
}

void TowerButton::ConfirmNow() {
    // Meanwhile Init or another button may have taken the first touch back, or a second touch may
    // have confirmed it. The exchange lets the order go out once.
    if (isLock || notEnough || !std::exchange(isSecondTouch, false)) return;
    OnConfirmed(this, myAction);
}
