/*
 * Keeps one battle panel open at a time and, with it, a state that says what the next tap on the
 * map means. TryOpenUI closes the old panel, takes the state from the new one and opens it; a tap
 * then gives an order, deselects or closes, and leaves the state FREE. Orders go out through
 * EventManager, and handlers here listen to the same events to mark the place. The gold, lives and
 * wave labels follow the signals of BattleState. Paying for heroes who cast by themselves is
 * spread over the button and the wave signal, tied together by the price beside the button.
 */
#include "battle/ui/ui_manager.h"

#include "battle/effects/skill_kit.h"
#include "battle/flow/base_game_controller.h"
#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/game_play_utils.h"
#include "battle/map/camera_controller.h"
#include "battle/towers/base_tower.h"
#include "battle/ui/challenge_rules.h"
#include "battle/ui/flying_coins.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/range_ring.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/unit_info.h"
#include "battle/ui/wave_info_manager.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/pool_ids.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/sprite_animator.h"
#include "engine/canvas/touch_delay.h"
#include "engine/physics/ground.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "player/base_user.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(UIManager);

using GamePlay::BattleState;

void UIManager::Describe(Type<UIManager>& t) {
    t.Base<Component>();
    t.Field("textWaveStatus", &UIManager::textWaveStatus);
    t.Field("livesText", &UIManager::livesText);
    t.Field("textGold", &UIManager::textGold);
    t.Field("scoreLb", &UIManager::scoreLb);
    t.Field("unitInfo", &UIManager::unitInfo);
    t.Field("btnPause", &UIManager::btnPause);
    t.Field("btnSpeedUp", &UIManager::btnSpeedUp);
    t.Field("btnPowerUp", &UIManager::btnPowerUp);
    t.Field("challengeGo", &UIManager::challengeGo);
    t.Field("ImgSpeedUp", &UIManager::ImgSpeedUp);
    t.Field("ListSpriteSpeedUp", &UIManager::ListSpriteSpeedUp);
    t.Field("btnAuto", &UIManager::btnAuto);
    t.Field("autoPriceGo", &UIManager::autoPriceGo);
    t.Field("listSpriteAuto", &UIManager::listSpriteAuto);
    t.Field("waveInfo", &UIManager::waveInfo);
    t.Field("listBtnHero", &UIManager::listBtnHero);
    t.Field("range1", &UIManager::range1);
    t.Field("range2", &UIManager::range2);
    t.Field("screenGroup", &UIManager::screenGroup);
    t.Field("waveSound", &UIManager::waveSound);
    t.Field("lifeLostSound", &UIManager::lifeLostSound);
    t.Field("lifeLostLook", &UIManager::lifeLostLook);
    t.Field("waveLook", &UIManager::waveLook);
    t.Field("tooDearLook", &UIManager::tooDearLook);
    t.Action("ToggleAutoCast", &UIManager::ToggleAutoCast);
    t.Action("OnButtonChallengeClick", &UIManager::OnButtonChallengeClick);
}

void UIManager::OnWake() {
    instance = this;
    BattleState::OnGoldChange += {this, &UIManager::HandleOnGoldChange};
    BattleState::OnLivesChange += {this, &UIManager::HandleOnLivesChange};
    BattleState::OnWaveChange += {this, &UIManager::HandleOnWaveChange};
    EventManager::UnitSelected += {this, &UIManager::HandleSelectUnit};
    EventManager::UnitDeselected += {this, &UIManager::HandleDeselectUnit};
    ShowChallengeButton();
}

void UIManager::OnStart() {
    EventManager::NewWaveStarted += {this, &UIManager::HandleNewWaveStarted};
    EventManager::RallyDone += {this, &UIManager::HandleRallyDone};
    EventManager::Rally2Done += {this, &UIManager::HandleRally2Done};
    EventManager::TargetDone += {this, &UIManager::HandleTargetDone};
    PrepareAutoCast();
    CameraController* camera = CameraController::Instance();
    // Taps and moves need the camera; whatever has to work without one belongs above this line.
    if (!camera) return;
    camera->OnTap += {this, &UIManager::CameraController_Instance_OnTap};
    camera->OnCameraMove += {this, &UIManager::CameraController_Instance_OnCameraMove};
    camera->OnCameraZoom += {this, &UIManager::CameraController_Instance_OnCameraZoom};
}

// The signals of EventManager and BattleState do not belong to this component and can outlive it,
// so each += on them in OnWake and OnStart needs its -= here.
void UIManager::OnDestroy() {
    EventManager::NewWaveStarted -= {this, &UIManager::HandleNewWaveStarted};
    EventManager::RallyDone -= {this, &UIManager::HandleRallyDone};
    EventManager::Rally2Done -= {this, &UIManager::HandleRally2Done};
    EventManager::TargetDone -= {this, &UIManager::HandleTargetDone};
    BattleState::OnGoldChange -= {this, &UIManager::HandleOnGoldChange};
    BattleState::OnLivesChange -= {this, &UIManager::HandleOnLivesChange};
    BattleState::OnWaveChange -= {this, &UIManager::HandleOnWaveChange};
    EventManager::UnitSelected -= {this, &UIManager::HandleSelectUnit};
    EventManager::UnitDeselected -= {this, &UIManager::HandleDeselectUnit};
}

// The state is stored before the event, so listeners read the new one. They are also told when it
// has not changed.
void UIManager::SetMyUIState(UI_STATE state) {
    myUIState = state;
    EventManager::OnUIStateChanged();
}

// The owner and the panel are the same object seen in two ways: the Ref notices when the component
// is gone, the plain interface pointer does not. While locked, the panel that is open stays as it
// is.
void UIManager::TryOpenUI(Component* owner, UIGameplay* ui) {
    if (isLock) return;
    // Not freed here, so no FREE state is announced between the two panels.
    CloseCurrentUI(false);
    currentOwner = owner;
    currentUI = ui;
    // Set before Open, so a state that the panel chooses while opening is not overwritten.
    SetMyUIState(ui->GetUIType());
    ui->Open();
    SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
}

// Leaves currentOwner in place, so a panel closed by a tap gets Close a second time from
// CloseCurrentUI, and Close has to bear that.
void UIManager::CloseOpenPanel() {
    if (currentOwner) currentUI->Close();
}

bool UIManager::CloseOrDeselect() {
    // Having an owner is not enough: a panel put away by a tap on the map is still the current
    // one, and the back key must not be used up on it.
    const bool isOpen = currentOwner && currentUI->IsOpen();
    if (!isOpen && !currentUnit && !IsAiming()) return false;
    DeselectUnit();
    CloseCurrentUI(true);
    return true;
}

void UIManager::CloseCurrentUI(bool free) {
    CloseOpenPanel();
    // Comes after Close, so FREE wins over a state set while closing. With false the caller has to
    // set the next state itself.
    if (free) SetMyUIState(UI_STATE::FREE);
    currentOwner = nullptr;
    currentUI = nullptr;
}

void UIManager::ShowPicture(Image& image, const Sprite* sprite, Vec2 room) {
    image.sprite = sprite;
    image.Object().SetActive(sprite != nullptr);
    if (!sprite) return;
    // The scale comes from the visible part, but the whole sprite is sized and moved by it. A
    // sprite of 100 by 100 with a visible part of 50 by 80 centred at (25, 40), in a room of 100
    // by 100: the scale is min(2, 1.25) = 1.25, the size 125 by 125, and the shift (25, 10) * 1.25
    // = (31.25, 12.5) brings the visible part to the middle.
    const float scale = std::min(room.x / sprite->shown.w, room.y / sprite->shown.h);
    image.Object().SetSize(sprite->size * scale);
    image.Object().SetPosition((sprite->size / 2 - sprite->shown.Center()) * scale);
}

void UIManager::PlaceOnScreen(SceneObject& element, Vec2 pixel) {
    // The element has to hang below a Canvas, for the result is used without a test. The pixel
    // becomes a point of that canvas first, then one of the world.
    const Canvas& canvas = *element.GetInParents<Canvas>();
    element.SetWorldPosition(canvas.Object().Transform().Apply(canvas.FromScreen(pixel)));
}

void UIManager::CameraController_Instance_OnTap(Vec2 position) {
    if (IsAiming())
        GiveOrder(CameraController::Instance()->ScreenToWorld(position));
    else if (myUIState == UI_STATE::SELECT)
        DeselectUnit();
    else if (myUIState == UI_STATE::SOFT || myUIState == UI_STATE::NORMAL)
        CloseOpenPanel();
    // Last, because GiveOrder tells the kinds of aim apart by myUIState. A state that a handler of
    // the order sets meanwhile is replaced by FREE.
    SetMyUIState(UI_STATE::FREE);
}

static const BaseTower* TowerAt(Vec2 point) {
    const SceneObject* touched = CameraController::Instance()->FindTouched(point);
    if (!touched) return nullptr;
    const auto* plot = touched->Get<TowerPointController>();
    // A touch can land on the build point or on the tower itself. A point without a tower gives
    // null.
    return plot ? plot->myTower.Get() : touched->Get<BaseTower>();
}

void UIManager::GiveOrder(Vec2 point) {
    // Who touches a walker's head, or just beside the road, means the road.
    std::optional<Vec2> place = Ground::FindNear(point, CameraController::Instance()->FingerReach());
    // A failed order still goes out, with the touched point in place of the road, so that the mark
    // appears under the finger. Here ground nearby is not enough: the tower must reach it too.
    if (myUIState == UI_STATE::RALLY)
        return EventManager::OnRallyDone(place.value_or(point),
                                         place && TowerOption::Instance()->IsInRallyRange(*place));
    if (myUIState == UI_STATE::RALLY2)
        return EventManager::OnRally2Done(place.value_or(point), place.has_value());
    const InventoryButton* powers = InventoryButton::Instance();  // none in a fight with a god
    // For a power meant for towers the tower's own position replaces the road, and the order
    // succeeds even where no ground was within reach of the finger.
    if (const BaseTower* tower = TowerAt(point); tower && powers && powers->IsForTowers())
        place = tower->Position();
    EventManager::OnTargetDone(place.value_or(point), place.has_value(), nullptr);
}

void UIManager::CameraController_Instance_OnCameraMove() {
    // Zooming comes here as well. The ring must forget the old camera place before it is closed,
    // or the map could be sent back while the player is moving it.
    if (myUIState != UI_STATE::SOFT) return;
    TowerOption::Instance()->LeaveMapToPlayer();
    CloseOpenPanel();
}

void UIManager::HandleTargetDone(Vec2 place, bool isSuccess, BaseUnit*) {
    SkillKit::Show(isSuccess ? EffectIdConstants::VALID_ID : EffectIdConstants::INVALID_ID, place);
}

void UIManager::HandleRallyDone(Vec2 place, bool isSuccess) {
    HandleTargetDone(place, isSuccess, nullptr);
    // A good place gets two effects here, the valid mark and the flag; the second kind of rally
    // shows its flag alone.
    if (isSuccess) SkillKit::Show(EffectIdConstants::FLAG_ID, place);
}

void UIManager::HandleRally2Done(Vec2 place, bool isSuccess) {
    SkillKit::Show(isSuccess ? EffectIdConstants::FLAG_ID_2 : EffectIdConstants::INVALID_ID, place);
}

// ---- the selected unit ----

void UIManager::HandleSelectUnit(BaseUnit* unit) {
    currentUnit = unit;
    // With a null unit the info panel is left as it is; if it is showing, the next Frame finds no
    // unit and puts it away.
    if (!unit || !unitInfo) return;
    unitInfo->Object().SetActive(true);
    unitInfo->Show(*unit);
}

// Sends the event and changes nothing itself; HandleDeselectUnit hears it like other listeners and
// does the clearing.
void UIManager::DeselectUnit() { EventManager::OnUnitDeselected(currentUnit.Get()); }

void UIManager::HandleDeselectUnit(BaseUnit*) {
    currentUnit = nullptr;
    if (unitInfo) unitInfo->Object().SetActive(false);
}

void UIManager::Frame() {
    if (!unitInfo || !unitInfo->IsActive()) return;
    // A unit that is gone or dead falls through to the lines below. Deselecting hides the info
    // panel, so the next frame stops at the first test and this happens once for each unit.
    if (currentUnit && !currentUnit->isDead) return unitInfo->ShowStat(*currentUnit);
    DeselectUnit();
    CloseCurrentUI(true);
}

// ---- the labels ----

void UIManager::HandleOnGoldChange() {
    if (!textGold) return;
    // Coins still in flight are held back until they are counted. Spending can outrun them: with
    // 20 gold left and 50 in flight the difference is -30, and the label shows 0.
    textGold->SetText(
        Wording::Number(std::max(BattleState::Instance().Gold() - FlyingCoins::GoldNotCountedYet(), 0)));
}

void UIManager::HandleOnLivesChange() {
    const int health = BattleState::Instance().LivesLeft();
    // The exchange stores the new count and hands back the old one. As shownLives starts at 0, the
    // first report, say 20, makes no sound; 20 to 19 does, 19 to 20 does not.
    if (health < std::exchange(shownLives, health)) {
        SoundManager::Instance().PlaySound(lifeLostSound);
        if (lifeLostLook) lifeLostLook->Play("hurt");
    }
    if (livesText) livesText->SetText(Wording::Number(health));
}

// The last one has a fanfare of its own.
void UIManager::HandleNewWaveStarted(int) {
    const BattleState& data = BattleState::Instance();
    if (data.CurrentWave() != data.TotalWave) SoundManager::Instance().PlaySound(waveSound);
    if (waveLook) waveLook->Play("called");
}

void UIManager::ShowNotEnoughGold() {
    if (tooDearLook) tooDearLook->Play("short");
}

// Whether this battle asks for tickets, not whether the player has one; CanAutoCast looks at that.
static bool HasAutoTickets() { return BattleMode::Current().autoSkill == BattleMode::AutoSkill::ForTicket; }

static bool HasAutoForFree() { return BaseUser::Instance().ProgressData.autoSkillData.IsAvailable(); }

// Auto cast switched on before the first wave is paid for when wave 1 begins; from then on
// ToggleAutoCast takes the ticket at once. The payment stands above the returns for the label, so
// it does not depend on there being one.
void UIManager::HandleOnWaveChange() {
    const BattleState& data = BattleState::Instance();
    // He pays what the button shows, though his rent may just have ended.
    if (data.CurrentWave() == 1 && isAutoOn && autoPriceGo->IsSelfActive()) SpendAutoTicket();
    if (!textWaveStatus || BaseGameController::IsBattleOver()) return;
    if (BattleMode::Current().isEndless)
        return textWaveStatus->SetText(
            LocalizeUtils::GetFormattedText(LocalizeKey::wave_format, {std::max(data.CurrentWave(), 1)}));
    // Before the first wave the count is 0, but the label already says 1, as it does in an endless
    // battle.
    textWaveStatus->SetText(LocalizeUtils::GetFormattedText(
        "gameplay/wave", {data.CurrentWave() == 0 ? 1 : data.CurrentWaveDisplay(), data.TotalWaveDisplay()}));
}

// ---- who comes next ----

void UIManager::ShowWaveInfo(Vec2 position, const std::vector<int>& gates) {
    if (!waveInfo) return;
    waveInfo->Object().SetActive(true);
    waveInfo->ShowWaveInfo(gates);

    // It opens away from the nearest edge of the screen.
    const Vec2 screen = Screen::Size();
    // Both are shares of the screen, with y turned against the pixels; the last line turns it
    // back.
    const float x = position.x / screen.x, y = 1 - position.y / screen.y;
    Vec2 pivot, place;
    // Away from the sides the panel moves a tenth of the height towards the middle. On 1920 by
    // 1080 the pixel (960, 108) gives x 0.5 and y 0.9, so the pivot is (0.5, 1), the place (0.5,
    // 0.8) and the final pixel (960, 216).
    if (x > 0.1f && x <= 0.9f) {
        pivot = {0.5f, y < 0.5f ? 0.0f : 1.0f};
        place = {x, y + (y < 0.5f ? 0.1f : -0.1f)};
    } else {
        // Near a side the panel hangs by that side: x 0.95 gives the pivot 1 and the place 0.92. A
        // y of 0.05 is moved to 0.1 with the pivot at 0, so that it grows away from the corner.
        pivot = {x > 0.9f ? 1.0f : 0.0f, y < 0.1f ? 0 : y < 0.9f ? 0.5f : 1};
        place = {x > 0.9f ? 0.92f : 0.08f, std::clamp(y, 0.1f, 0.9f)};
    }
    // This is a copy, so the changed pivot counts only after SetLayout.
    RectLayout layout = waveInfo->Object().Layout();
    layout.pivot = pivot;
    waveInfo->Object().SetLayout(layout);
    PlaceOnScreen(waveInfo->Object(), Vec2{place.x, 1 - place.y} * screen);
}

void UIManager::HideWaveInfo() {
    if (waveInfo) waveInfo->Object().SetActive(false);
}

// ---- heroes who cast by themselves ----

bool UIManager::CanAutoCast() { return HasAutoForFree() || BaseUser::Instance().MoneyData.AutoTicket() > 0; }

void UIManager::PrepareAutoCast() {
    // IsAutoPlay is shared beyond this component and could still hold the choice of the last
    // battle.
    hasSpentAutoTicket = AutoCast::IsAutoPlay = false;
    if (btnAuto) {
        const MapItem* map = BaseUser::Instance().ProgressData.GetMap(2);
        // Without a star on map 2 there is no button, and both flags stay off.
        if (!map || map->star <= 0) return ShowBtnAuto(false);
        BattleMode& mode = BattleMode::Current();
        const bool isFree = mode.autoSkill == BattleMode::AutoSkill::Free;
        ShowBtnAuto(isFree || HasAutoTickets());
        // The mode's choice is taken over only if auto cast is free or can be paid for; otherwise
        // it starts switched off. No ticket is spent yet.
        if (isFree || (HasAutoTickets() && CanAutoCast())) isAutoOn = mode.AutoSkillChoice();
        RefreshAutoButton();
        // He may buy a day of it here, or the offer's video may give him a ticket.
        EventDispatcher::Instance().RegisterListener(
            EventID::ReloadShop,
            EventDispatcher::Listener::WithoutArguments(
                this, static_cast<void (Referable::*)()>(&UIManager::RefreshAutoButton)));
    }
    AutoCast::IsAutoPlay = isAutoOn;
}

void UIManager::ToggleAutoCast() {
    // A ticket matters only when switching on, unpaid and without free use. Switching off costs
    // nothing, and once a ticket is spent he can switch as often as he likes.
    if (HasAutoTickets() && !isAutoOn && !hasSpentAutoTicket && !HasAutoForFree()) {
        if (BaseUser::Instance().MoneyData.AutoTicket() <= 0) {
            OutcomeSound::Refused();
            // What he has touched the button for begins as soon as he has got it.
            auto goOn = [this](SSController&) {
                // He may have closed the offer with nothing, so this is tested again. The offer
                // cannot come up twice in a row: CanAutoCast means free use, which skips the outer
                // test, or a ticket, which skips the inner one.
                if (CanAutoCast() && !isAutoOn) ToggleAutoCast();
            };
            return SSSceneManager::Instance().PopUp(SceneNameConstants::AUTO_SCROLL_OFFER_SCENE, {}, {},
                                                    {this, "ToggleAutoCast", goOn});
        }
        // Before wave 1 nothing is taken, so he can still change his mind; HandleOnWaveChange
        // collects it.
        if (BattleState::Instance().CurrentWave() >= 1) SpendAutoTicket();
    }
    SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
    isAutoOn = !isAutoOn;
    // Set before the event, so that its listeners find both flags in agreement.
    AutoCast::IsAutoPlay = isAutoOn;
    PostEvent(this, EventID::UpdateStatusAutoUseSkill, isAutoOn);
    RefreshAutoButton();
    TouchDelay::BeginForToggled();
}

void UIManager::RefreshAutoButton() {
    const size_t index = isAutoOn ? 1 : 0;
    if (index < listSpriteAuto.size()) btnAuto->sprite = listSpriteAuto[index];
    // More than a picture: HandleOnWaveChange reads whether this is shown to decide if a ticket is
    // due, so call this method after a change to any of the three conditions.
    autoPriceGo->SetActive(HasAutoTickets() && !HasAutoForFree() && !hasSpentAutoTicket);
}

// One lasts for the whole battle.
void UIManager::SpendAutoTicket() {
    if (hasSpentAutoTicket || BaseUser::Instance().MoneyData.AutoTicket() <= 0) return;
    Log::Info("Spend auto ticket");
    // Marked before the ticket is taken, so that a call set off by the lines below is turned away
    // by the test above.
    hasSpentAutoTicket = true;
    // The ticket is taken as a gift of -1, while the battle's losses get the same ticket as plus
    // 1.
    RewardUtils::GiveGifts(BaseItem(0, -1, ItemType::AutoTicket), true, AnalyticsConstants::CAMPAIGN);
    BattleLosses::Instance().Use({0, 1, ItemType::AutoTicket});
    RefreshAutoButton();
}

// ---- the rules of a challenge ----

void UIManager::ShowChallengeButton() {
    if (challengeGo) challengeGo->SetActive(BattleMode::Current().hasChallenges);
}

void UIManager::OnButtonChallengeClick() {
    std::vector<ChallengeRuleItem> rules;
    // Taken once, so all goals are judged by the same moment of the battle.
    const BattleUse use = BattleTally::Instance().GetBattleUse();
    for (const ChallengeGoal& goal : GetChallengeGoals(ChosenBattle::selectedMapId)) {
        // A rule without a count keeps its plain text; with the count 2/5 the text gets " (2/5)"
        // at its end.
        const std::string count = ChallengeCountOf(goal.rule);
        const std::string text = count.empty() ? goal.text : goal.text + " (" + count + ")";
        rules.push_back({text, goal.rule.IsPass(use), goal.rule.conditionType, goal.stars});
    }
    SSSceneManager::Instance().PopUp(SceneNameConstants::CHALLENGE_RULE_SCENE, rules);
}

// ---- what scenes and lessons show and hide ----

static void Show(const Ref<SceneObject>& object, bool isShown) {
    if (object) object->SetActive(isShown);
}
void UIManager::ShowBtnSpeedUp(bool isShown) { Show(btnSpeedUp, isShown); }
void UIManager::ShowBtnPause(bool isShown) { Show(btnPause, isShown); }
void UIManager::ShowBtnPowerUp(bool isShown) { Show(btnPowerUp, isShown); }
// An Image and not a SceneObject, so Show does not fit it.
void UIManager::ShowBtnAuto(bool isShown) {
    if (btnAuto) btnAuto->Object().SetActive(isShown);
}

void UIManager::UpdateUISpeedUp(int speed) {
    // Any speed other than 1 and 3 gets the second picture. If the list is too short, the old
    // picture stays.
    const size_t index = speed == 1 ? 0 : speed == 3 ? 2 : 1;
    if (ImgSpeedUp && index < ListSpriteSpeedUp.size()) ImgSpeedUp->sprite = ListSpriteSpeedUp[index];
}

HeroButton* UIManager::FindHero(int heroId) const {
    // Empty places and buttons without a hero are passed over, even if the id would match. The
    // first match wins.
    for (const Ref<HeroButton>& button : listBtnHero)
        if (button && button->hero && button->id == heroId) return button.Get();
    return nullptr;
}

void UIManager::HideHeroButtons() {
    for (const Ref<HeroButton>& button : listBtnHero) button->Object().SetActive(false);
}
// The skill of a hero button that is not active is left as it was.
void UIManager::HideSkillButtons() {
    for (const Ref<HeroButton>& button : listBtnHero)
        if (button->IsActive()) button->mySkill->SetShown(false);
}
void UIManager::ShowBtnHero(int heroId) {
    if (HeroButton* button = FindHero(heroId)) button->Object().SetActive(true);
}
void UIManager::ShowBtnSkill(int heroId) {
    if (HeroButton* button = FindHero(heroId)) button->mySkill->SetShown(true);
}
// Null when no button has that hero, so the caller has to test it.
SkillButton* UIManager::GetButtonSkill(int heroId) const {
    HeroButton* button = FindHero(heroId);
    return button ? button->mySkill.Get() : nullptr;
}
