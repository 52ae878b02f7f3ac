/*
 * Shows a rune's numbers, words and set bonuses with the buttons that fit its state, and puts it
 * on or takes it off the hero in heroId. Presses meet in OnClickBtn: wearing is handled here, and
 * the other choices are reported to the panel's owner with the rune's id. A change is checked
 * first, then made in the record, and only then told to others through a report or an event.
 * UIChoiceSlot is the chooser opened when the hero has no free slot; it answers with a slot's
 * index, or -1 for cancel.
 */
#include "progression/runes/rune_menu.h"

#include "data/build_settings.h"
#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/records/runes.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "events/event_service.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/reward_item_ui.h"
#include "player/base_user.h"
#include "progression/heroes/hero_info.h"
#include "progression/heroes/hero_scene.h"
#include "progression/runes/rune_utils.h"
#include "rewards/price_button.h"
#include "rewards/reward_utils.h"
#include "shop/offers/hero_offers.h"

REGISTER_COMPONENT(UIChoiceSlot);
REGISTER_COMPONENT(RuneMenuContent);

void UIChoiceSlot::Describe(Type<UIChoiceSlot>& t) {
    t.Base<Component>();
    t.Field("slots", &UIChoiceSlot::slots);
    t.Field("cancel", &UIChoiceSlot::cancel);
}

// The buttons are bound anew at each showing, since the answer may differ. Each keeps its own copy
// of the callback, which therefore outlives the reference passed in. The chooser does not close
// itself: whoever gets the answer has to hide it.
void UIChoiceSlot::Show(const Callback<int>& answer) {
    auto bind = [&](BaseButtonUI& button, int slot) {
        button.SetData({this, "slot", [answer, slot] { answer(int(slot)); }});
    };
    for (size_t i = 0; i < slots.size(); ++i) bind(*slots[i], static_cast<int>(i));
    bind(*cancel, -1);
    Object().SetActive(true);
}

// ---- what the menu shows ----

void RuneMenuContent::Describe(Type<RuneMenuContent>& t) {
    t.Base<RuneContentUI>();
    t.Field("itemUI", &RuneMenuContent::itemUI);
    t.Field("nameRuneLb", &RuneMenuContent::nameRuneLb);
    t.Field("detailsItem", &RuneMenuContent::detailsItem);
    t.Field("detailsItemLong", &RuneMenuContent::detailsItemLong);
    t.Field("detailsScroller", &RuneMenuContent::detailsScroller);
    t.Field("detailsSetLb", &RuneMenuContent::detailsSetLb);
    t.Field("_runeSetColor", &RuneMenuContent::_runeSetColor);
    t.Field("buttons", &RuneMenuContent::buttons);
    t.Field("unequipOtherSetGo", &RuneMenuContent::unequipOtherSetGo);
    t.Field("unequipPrice", &RuneMenuContent::unequipPrice);
    t.Field("equipSlotGo", &RuneMenuContent::equipSlotGo);
    t.Field("unlockHeroGo", &RuneMenuContent::unlockHeroGo);
    t.Action("ShowUnlockHeroPopup", &RuneMenuContent::ShowUnlockHeroPopup);
    t.Field("s_equip", &RuneMenuContent::s_equip);
    t.Field("s_unequip", &RuneMenuContent::s_unequip);
}

// Buttons are found by the numeric value of the report, except Exit, which sits in place 0. The
// scene's list must keep the order of RuneReport, and a list that is too short makes at() throw.
Button& RuneMenuContent::ButtonOf(RuneReport type) const {
    return *buttons.at(type == RuneReport::Exit ? 0 : static_cast<size_t>(type));
}

void RuneMenuContent::OnWake() {
    using enum RuneReport;
    auto bind = [this](SceneObject& button, RuneReport type) {
        button.Get<BaseButtonUI>()->SetData({this, "OnClickBtn", [this, type] { OnClickBtn(type); }});
    };
    for (RuneReport type : {Compose, Enhance, Sell, Equip, Unequip, Exit})
        bind(ButtonOf(type).Object(), type);
    // This button is an object of its own outside the buttons list, so ButtonOf is not used for
    // it.
    bind(*unequipOtherSetGo, UnequipOtherSet);
}

void RuneMenuContent::SetData(RuneId rune, RuneCallback answer, int hero) {
    RuneContentUI::SetData(rune, std::move(answer), hero);
    ShowRuneInfo();
}

void RuneMenuContent::HideEquipSlot() {
    if (equipSlotGo) equipSlotGo->Object().SetActive(false);
}

void RuneMenuContent::ShowRuneInfo() {
    // A chooser still open would belong to the rune shown before.
    HideEquipSlot();
    const RuneItem* rune = Rune();
    if (!rune) return;
    itemUI->SetData(rune);
    // Done before the kind is looked up, so the buttons are right even for a rune whose config row
    // is missing.
    SetStateBtn();
    const RuneItemData* kind = RuneRowOf(rune->id);
    if (!kind) return;
    nameRuneLb->SetText(kind->MyName() + " <color=#2C6E32>+" + Wording::Number(rune->level) + "</color>");
    // Only the runes of gods have words of their own; all others are told by their numbers.
    const std::string words = kind->GetDescBaseRune(rune->star, rune->level);
    // A kind with words lists only the stats marked isApplyBase, and a kind without words lists
    // all of them. If one of two stats is marked, a kind with words shows that one alone.
    std::string numbers;
    for (const StatValueItem& stat : kind->GetBonus(rune->star, rune->level))
        if (stat.isApplyBase || words.empty())
            numbers += (numbers.empty() ? "" : " ") + RuneUtils::GetDetails(stat);
    detailsItem->SetText(numbers);
    detailsItemLong->SetText(words);
    // Numbers win over words: a single number is enough to keep the scrolling text hidden.
    detailsScroller->Object().SetActive(numbers.empty());

    const std::vector<StatValueItem> tiers = kind->GetBonusDataSetRune();
    for (size_t i = 0; i < detailsSetLb.size(); ++i) {
        // The first label stands for two runes of the set, the second for three. There must be a
        // tier for each label, as tiers.at throws otherwise.
        const int needed = static_cast<int>(i) + 2;
        const bool isOn = OwnedRunes::Record().IsSetBonus(*rune, needed, heroId);
        detailsSetLb[i]->SetText(LocalizeUtils::GetFormattedText(LocalizeKey::RUNE_SET_OF, {needed}) + " " +
                                 RuneUtils::GetDetailsSet(tiers.at(i)) + " " +
                                 LocalizeUtils::GetText(isOn ? LocalizeKey::ACTIVE : LocalizeKey::INACTIVE));
        detailsSetLb[i]->color =
            _runeSetColor.at(isOn ? RUNE_SET_ACTIVE_COLOR_INDEX : RUNE_SET_INACTIVE_COLOR_INDEX);
    }
    if (const auto price = kind->PriceToTakeOff(rune->star)) {
        unequipPrice->SetPrice(*price);
        PriceButton::Show(unequipPrice->Object(), *price);
    }
    // Comes last, because it measures the text that was just set.
    ShowAnimationRuneDetails();
}

void RuneMenuContent::ShowAnimationRuneDetails() {
    // The text box is never lower than its window: a text 180 high in a window of 120 gets 182,
    // while one 50 high gets 120 and has nothing to scroll.
    UiExtensions::ResizeHeight(detailsItemLong->Object(), std::max(detailsItemLong->PreferredSize().y + 2,
                                                                   detailsScroller->WindowSize().y));
    detailsScroller->SetOffset({});
    // Ends the scrolling begun for the rune shown before, which would otherwise go on moving the
    // new text.
    StopAll();
    if (detailsScroller->Object().IsActive()) Start(IEAutoScroll());
}

// Who leaves the screen alone for a while is shown the rest of the words.
Routine RuneMenuContent::IEAutoScroll() {
    // One step counts as a sixtieth of a second of waiting and, later, as a sixtieth of the
    // scroll's length. A scroll from top to bottom thus takes 60 steps however long the text is.
    constexpr float kBeat = 1.0f / 60;
    // Any touch sets the wait back to nothing, so scrolling starts only after a full stretch
    // without one.
    for (float idle = 0; idle <= TIME_DELAY_AUTO_SCROLL; idle += kBeat) {
        co_await NextStep();
        for (const Touch& touch : Touches::All())
            if (touch.isDown) idle = 0;
    }
    // Starts from wherever the player left the text, with 1 as the top and 0 as the bottom. The
    // clamp makes the last step land exactly on 0.
    for (float place = detailsScroller->NormalizedPosition().y; place > 0;) {
        place = std::max(place - kBeat, 0.0f);
        detailsScroller->SetNormalizedPosition({0, place});
        co_await NextStep();
    }
}

void RuneMenuContent::ShowUnlockHeroPopup() {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(heroId);
    if (!row) return;
    // A hero that an event gives is not offered for sale here; the player is led to the event
    // instead.
    if (const EventType event = UnlockButtonUI::EventThatGives(*row); event != EventType::NONE)
        return EventService::GoToEvent(event);
    HeroScene* room = HeroScene::Instance.Get();
    auto pay = [room, map = row->mapUnlockId] {
        // A negative map means no map has to be won. Maps count from 0 but are told from 1, so an
        // unbeaten map 4 is named as 5.
        if (map < 0 || BaseUser::Instance().ProgressData.IsMapWon(map)) return room->OnBtnUnlockHero();
        Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::BEAT_MAP_TO_UNLOCK, {map + 1}));
    };
    const BuyHeroPopupData offer{row,
                                 {room, "pay", pay},
                                 {room, &HeroScene::OnClickPurchaseUnlockHero},
                                 LocalizeUtils::GetFormattedText(LocalizeKey::UNLOCK_HERO_NOTICE,
                                                                 {LocalizeUtils::GetHeroName(heroId)})};
    SSSceneManager::Instance().PopUp(SceneNameConstants::BUY_HERO_POPUP, offer);
}

// Compose, Enhance and Sell carry a reason when they cannot be used, while the wearing buttons are
// shown or hidden outright. Sell is also hidden whenever the rune can be taken off other sets.
void RuneMenuContent::SetStateBtn() {
    unlockHeroGo->SetActive(!RewardUtils::HasHero(heroId));
    using enum RuneReport;
    auto show = [this](RuneReport type, bool can, std::string_view whyNot) {
        ButtonLook::Of(ButtonOf(type)).whyNot = can ? "" : LocalizeUtils::GetText(whyNot);
    };
    show(Compose, CheckCanCompose(), "rune/all_stars");
    show(Enhance, CheckCanEnhance(), LocalizeKey::LIMIT_LEVEL);
    show(Sell, CheckCanSellItem(), "rune/take_off_first");
    ButtonOf(Equip).Object().SetActive(CheckCanEquip());
    ButtonOf(Unequip).Object().SetActive(CanUnequip());
    unequipOtherSetGo->SetActive(CanUnequipOtherSet());
    ButtonOf(Sell).Object().SetActive(!CanUnequipOtherSet());
}

// This and the checks below dereference Rune() without a test. ShowRuneInfo and OnClickBtn both
// make sure there is a rune before these are reached.
bool RuneMenuContent::CheckCanCompose() const {
    return Rune()->star < BuildSettings::Instance().LimitMaxStarRune;
}
bool RuneMenuContent::CheckCanEnhance() const {
    return Rune()->level < BuildSettings::Instance().LimitMaxEnhanceRune;
}
// This asks about the rune without naming a hero, whereas CanUnequip asks about heroId, so neither
// should be replaced by the negation of the other.
bool RuneMenuContent::CheckCanEquip() const { return !OwnedRunes::Record().IsWornInCurrentSet(data); }
bool RuneMenuContent::CanUnequip() const {
    return OwnedRunes::Record().CheckExistsRuneEquip(heroId, *Rune());
}
// Excludes what CanUnequip covers, so at most one of the two buttons for taking off is visible.
bool RuneMenuContent::CanUnequipOtherSet() const {
    return !CanUnequip() && OwnedRunes::Record().IsWornInAnySet(data);
}

void RuneMenuContent::OnClickBtn(RuneReport type) {
    // The handlers below read the rune unguarded and rely on this test.
    if (!Rune()) return Log::Error("Rune item is null");
    switch (type) {
        case RuneReport::Equip:
            return OnClickEquip();
        case RuneReport::Unequip:
            return OnClickUnequip();
        case RuneReport::UnequipOtherSet:
            return UnequipAllSet();
        default:
            return Report(type, data);
    }
}

void RuneMenuContent::GoBack() {
    // With the chooser open, the first step back only closes it and the next one leaves the menu.
    equipSlotGo->Object().IsSelfActive() ? HideEquipSlot() : RuneContentUI::GoBack();
}

// Asks whether one more rune would still fit. If not, it opens the way to a bigger bag and still
// answers false, so the action is dropped and has to be pressed again afterwards.
static bool RequireRoomInBag() {
    const bool isFull = OwnedRunes::Record().WouldOverfill(1);
    if (isFull) RuneUtils::ExpandRuneBag({}, true);
    return !isFull;
}

// ---- on ----

void RuneMenuContent::OnClickEquip() {
    if (!BaseUser::Instance().ProgressData.HasHero(heroId))
        return Popups::ShowNotifyPopup(LocalizeUtils::GetFormattedText(LocalizeKey::UNLOCK_HERO_NOTICE,
                                                                       {LocalizeUtils::GetHeroName(heroId)}));
    if (!CheckCanEquip()) return;
    // A free slot is used without asking. A negative number means all are taken, and the player
    // then picks which one to give up.
    if (const int slot = OwnedRunes::GetEmptySlot(heroId); slot >= 0) return EquipItem(slot);
    equipSlotGo->Show({this, &RuneMenuContent::OnClickSlotEquip});
}

void RuneMenuContent::OnClickSlotEquip(int slotIndex) {
    HideEquipSlot();
    if (slotIndex < 0) return Log::Info("Deselect, slot index=" + std::to_string(slotIndex));
    // Only a taken slot needs room in the bag, for the rune that has to leave it.
    const bool isTaken = OwnedRunes::Record().CheckExistsRuneEquip(heroId, slotIndex);
    if (!isTaken || RequireRoomInBag()) EquipItem(slotIndex);
}

void RuneMenuContent::EquipItem(int slotIndex) {
    // Copied before anything changes: Report hands control to the owner, and after that Rune()
    // need not give the same rune.
    const RuneItem rune = *Rune();
    OwnedRunes::PutRuneOn(rune.uId, heroId, slotIndex);
    SoundManager::Instance().PlaySound(s_equip);
    Report(RuneReport::Equip, rune.uId);
    PostEvent(this, EventID::RuneEquip, rune);
}

// ---- off ----

std::optional<RewardItemData> RuneMenuContent::RequirePriceToTakeOff() const {
    // Room is asked for before money. Every refusal comes back as an empty price, so the caller
    // has one thing to test. A rune without a price for taking off counts as an error, not as
    // free.
    if (!RequireRoomInBag()) return std::nullopt;
    const RuneItemData* kind = RuneRowOf(Rune()->id);
    const auto price = kind ? kind->PriceToTakeOff(Rune()->star) : std::nullopt;
    if (!price) Log::Error("Data is null");
    return price && BaseUser::Instance().MoneyData.RequirePrice(*price) ? price : std::nullopt;
}

void RuneMenuContent::OnClickUnequip() {
    const auto price = CanUnequip() ? RequirePriceToTakeOff() : std::nullopt;
    if (!price) return;
    const RuneItem rune = *Rune();
    // Paid for only once the rune is off and the record saved; the checks above have already made
    // sure of the price.
    OwnedRunes::Record().UnequipRune(rune, heroId);
    OwnedRunes::Save(true);
    RewardUtils::PayPrice(*price, true, AnalyticsConstants::RUNE_EQUIP);
    SoundManager::Instance().PlaySound(s_unequip);
    Report(RuneReport::Unequip, rune.uId);
    PostEvent(this, EventID::RuneUnequip, rune);
}

// It costs nothing.
void RuneMenuContent::UnequipAllSet() {
    if (!RequireRoomInBag()) return;
    // Must be read before the rune is taken off, because afterwards it would no longer count as
    // worn and Save would be told false.
    const bool isWornNow = !CheckCanEquip();
    OwnedRunes::Record().UnequipFromAllSets(data);
    OwnedRunes::Save(isWornNow);
    SoundManager::Instance().PlaySound(s_unequip);
    // Nothing is reported to the owner on this path, so the menu redraws itself to bring its
    // buttons up to date.
    ShowRuneInfo();
    PostEvent(this, EventID::OnReloadBagRune);
}
