/*
 * Takes a power from the touch on the bag to its strike on the map. InventoryButton opens either
 * its bar or a note with the reason against it; an ItemButton touched in the bar hands its number
 * to OnItemSelected, which then waits for EventManager::TargetDone. Only a successful target calls
 * the power and pays for it, so backing out costs nothing. Two limits work side by side: each
 * ItemButton has its own stock and cooldown, while powersLeft in the bag counts the uses of all
 * powers together.
 */
#include "battle/ui/inventory_button.h"

#include "battle/flow/battle_losses.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/chosen_battle.h"
#include "battle/ui/start_wave_button.h"
#include "battle/ui/ui_manager.h"
#include "data/build_settings.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_delay.h"
#include "framework/events/event_manager.h"
#include "framework/scene/global_function.h"
#include "framework/sound/outcome_sound.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"

REGISTER_COMPONENT(ItemButton);
REGISTER_COMPONENT(InventoryButton);

// ---- one power ----

void ItemButton::Describe(Type<ItemButton>& t) {
    t.Base<Component>();
    t.Field("myItem", &ItemButton::myItem);
    t.Field("inventoryButton", &ItemButton::inventoryButton);
    t.Field("myImage", &ItemButton::myImage);
    t.Field("face", &ItemButton::face);
    t.Field("mask", &ItemButton::mask);
    t.Field("quantity", &ItemButton::quantity);
    t.Field("cooldownLb", &ItemButton::cooldownLb);
    t.Action("OnPressed", &ItemButton::OnPressed);
}

void ItemButton::OnEnable() { ShowQuantity(); }
// A cooldown may still be running, and its timer would call BecomeReady on a button that is gone.
void ItemButton::OnDestroy() { TimerService::Instance().CancelInvoke(this); }

// A power the player has no record of counts as a stock of 0, so it is drawn grey and refused like
// one that is used up.
static int StockOf(int id) {
    const PowerItem* item = BaseUser::Instance().ProgressData.GetPower(id);
    return item ? item->quantity : 0;
}

void ItemButton::ShowQuantity() {
    if (!myItem) return;
    const int stock = StockOf(myItem->id);
    quantity->SetText(Wording::Number(stock));
    quantity->color = Color::FromHex(stock > 0 ? 0xFFF6DF : 0xFF8A7A);
    myImage->isGrey = face->isGrey = stock <= 0;
}

void ItemButton::Init() {
    Object().SetActive(myItem != nullptr);
    if (myItem) {
        myImage->sprite = myItem->myIcon;
        // Taken off before it is put on, so that a second Init does not leave two subscriptions
        // and shorten the cooldown twice.
        myItem->OnCooldownShortened -= {this, &ItemButton::ShortenCooldown};
        myItem->OnCooldownShortened += {this, &ItemButton::ShortenCooldown};
    }
    isAvailable = true;
    mask->fill = 0;
    cooldownLb->Object().SetActive(false);
}

void ItemButton::OnPressed() {
    if (!myItem) return;
    if (!isAvailable || StockOf(myItem->id) <= 0) return OutcomeSound::Refused();
    SoundManager::Instance().PlayUISound(UI_SOUND::SKILL_SELECT);
    // Has to come before OnItemSelected: InventoryButton::Close puts the book back and stops
    // listening for the target, which would undo the choice just made.
    UIManager::Instance()->CloseCurrentUI(false);
    OnButtonPressed(myItem.Get());
    inventoryButton->OnItemSelected(myItem->id);
}

// Called once the power has struck. Marks the button as busy first, because Remaining gives 0 for
// as long as isAvailable is set.
void ItemButton::UseItem() {
    isAvailable = false;
    SetInvokeCooldown(myItem->cooldown);
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    if (PowerItem* item = info.GetPower(myItem->id)) --item->quantity;
    info.QueueSave();
    BattleLosses::Instance().Use({myItem->id, 1, ItemType::Power});
    EventManager::OnPowerUsed(myItem->id, 1);
}

// Keeps the cooldown twice: readyAt is what Remaining and the mask count down to, and the timer is
// what makes the power usable again. Both have to be set together. The old timer goes first, as a
// shortened cooldown starts a new one while it still runs.
void ItemButton::SetInvokeCooldown(float time) {
    readyAt = World::Instance().GameTime() + time;
    TimerService::Instance().CancelInvoke(this);
    TimerService::Instance().Invoke(this, &ItemButton::BecomeReady, time);
}

void ItemButton::BecomeReady() {
    isAvailable = true;
    readyAt = 0;
}

float ItemButton::Remaining() const {
    // Kept at 0 from below for the moment when readyAt has passed but the timer has not called
    // yet.
    return isAvailable ? 0 : std::max(static_cast<float>(readyAt - World::Instance().GameTime()), 0.0f);
}

// Starts the cooldown again with what is left. With 20 seconds to go, an increment of 5 sets a new
// timer for 15; an increment of 25 would leave -5, so the power is ready at once.
void ItemButton::ShortenCooldown(float increment) {
    if (increment <= 0 || isAvailable) return;
    const float left = Remaining() - increment;
    if (left > 0) return SetInvokeCooldown(left);
    TimerService::Instance().CancelInvoke(this);
    BecomeReady();
}

void ItemButton::Frame() {
    if (!myItem) return;
    const float left = Remaining();
    // Measured against the full cooldown, even after a shortening: 15 seconds left of 30 cover
    // half the picture. A power without a cooldown would divide by zero and gets no cover.
    mask->fill = myItem->cooldown > 0 ? left / myItem->cooldown : 0;
    if (!BuildSettings::Instance().IsTest) return;
    cooldownLb->Object().SetActive(left > 0);
    cooldownLb->SetText(GlobalFunction::Format("{0:0.00}", {left}));
}

// ---- the bag ----

void InventoryButton::Describe(Type<InventoryButton>& t) {
    t.Base<Component>();
    t.Field("myItemButton", &InventoryButton::myItemButton);
    t.Field("myImage", &InventoryButton::myImage);
    t.Field("book", &InventoryButton::book);
    t.Field("selectedImage", &InventoryButton::selectedImage);
    t.Field("itemBar", &InventoryButton::itemBar);
    t.Field("note", &InventoryButton::note);
    t.Field("imgLock", &InventoryButton::imgLock);
    t.Field("ItemLb", &InventoryButton::ItemLb);
    t.Field("btn", &InventoryButton::btn);
    t.Action("OnPressed", &InventoryButton::OnPressed);
}

void InventoryButton::OnStart() {
    StartWaveButton::WhenStartButtonConfirmed +=
        {this, &InventoryButton::StartWaveButton_WhenStartButtonConfirmed};
    ReadData();
    Init();
}

void InventoryButton::OnDestroy() {
    StartWaveButton::WhenStartButtonConfirmed -=
        {this, &InventoryButton::StartWaveButton_WhenStartButtonConfirmed};
    StopListening();
}

void InventoryButton::StopListening() {
    EventManager::TargetDone -= {this, &InventoryButton::EventManager_TargetDone};
    EventManager::UIStateChanged -= {this, &InventoryButton::Close};
}

void InventoryButton::ReadData() {
    for (const Ref<ItemButton>& button : myItemButton)
        if (button->myItem)
            button->myItem->SetData(BaseData::Instance().GetTableRow<TableKind::Item>(button->myItem->id));
}

void InventoryButton::Init() {
    RestoreState();
    itemBar->SetActive(false);
    // Locked at first in every mode; the confirmed start button then decides by the mode whether
    // it stays so.
    imgLock->SetActive(true);
    if (BaseUser::Instance().TutorialData.IsCompleteFirstTutorial()) EnableButton();
    powersLeft = ChosenBattle::powersAllowed;
    ShowNumberItem();
    for (const Ref<ItemButton>& button : myItemButton) button->Init();
}

static bool IsBagLocked() { return BattleMode::Current().powerItems == BattleMode::PowerItems::Locked; }

void InventoryButton::StartWaveButton_WhenStartButtonConfirmed(StartWaveButton*) {
    imgLock->SetActive(IsBagLocked());
}

// Only the display depends on the mode. powersLeft goes down and closes the bag at 0 in the other
// modes, too.
void InventoryButton::ShowNumberItem() {
    const bool isCounted = BattleMode::Current().powerItems == BattleMode::PowerItems::Counted;
    ItemLb->Object().Parent()->SetActive(isCounted);
    ItemLb->SetText(isCounted ? Wording::Number(powersLeft) : "");
}

void InventoryButton::OnPressed() {
    TouchDelay::BeginForToggled();
    if (isSelected)
        UIManager::Instance()->CloseCurrentUI(true);
    else
        UIManager::Instance()->TryOpenUI(this);
}

// The lasting reasons come before the passing one: where the mode locks the bag, the player is not
// told to wait even before the first wave.
std::string_view InventoryButton::WhyClosed() const {
    if (IsBagLocked() || powersLeft < 1) return "gameplay/bag_busy";
    return imgLock->IsSelfActive() ? "gameplay/bag_waits" : "";
}

void InventoryButton::Open() {
    UIManager::Instance()->DeselectUnit();
    // Set even when only the note opens, so that the next touch closes it like the bar.
    isSelected = true;
    const std::string_view reason = WhyClosed();
    note->SetText(std::string(reason));
    SceneObject& panel = reason.empty() ? *itemBar : *note->Object().Parent();
    panel.SetActive(true);
    // A tween left from an opening shortly before would go on pulling at the scale that is set
    // next.
    Tween::Stop(panel);
    panel.SetScale({0.7f, 0.7f});
    Tween::Scale(panel, {1, 1}, 0.12f).SetEase(Ease::OutQuad).RealTime();
}

void InventoryButton::Close() {
    RestoreState();
    itemBar->SetActive(false);
    note->Object().Parent()->SetActive(false);
    StopListening();
}

// Leaves selectID alone, since EventManager_TargetDone still needs it after Close.
void InventoryButton::RestoreState() {
    isSelected = false;
    book->SetActive(true);
    myImage->Object().Parent()->SetActive(false);
    selectedImage->SetActive(false);
}

// The number serves as an index into myItemButton, so the buttons must stand in the order of their
// powers' numbers, without gaps.
void InventoryButton::OnItemSelected(int id) {
    selectID = id;
    book->SetActive(false);
    myImage->sprite = myItemButton[static_cast<size_t>(id)]->myItem->myIcon;
    myImage->Object().Parent()->SetActive(true);
    selectedImage->SetActive(true);
    itemBar->SetActive(false);
    // Comes before Close is subscribed to UIStateChanged; otherwise the signal of this very change
    // could put the power back at once.
    UIManager::Instance()->SetMyUIState(UI_STATE::TARGET);
    EventManager::TargetDone += {this, &InventoryButton::EventManager_TargetDone};
    // Whatever else is opened puts the power back.
    EventManager::UIStateChanged += {this, &InventoryButton::Close};
}

bool InventoryButton::IsForTowers() const {
    // selectID keeps its last value after the power is put back, so the image around the bag tells
    // whether one is out now.
    return selectedImage->IsSelfActive() &&
           myItemButton[static_cast<size_t>(selectID)]->myItem->IsForTowers();
}

void InventoryButton::EventManager_TargetDone(Vec2 point, bool isSuccess, BaseUnit*) {
    // Closes on failure as well, which ends the waiting for a target; a later TargetDone then
    // belongs to somebody else.
    Close();
    if (!isSuccess || powersLeft < 1) return;
    ItemButton& button = *myItemButton[static_cast<size_t>(selectID)];
    button.myItem->CallAt(point);
    button.UseItem();
    --powersLeft;
    ++GamePlay::BattleState::Instance().PowerUpUsed;
    ShowNumberItem();
}
