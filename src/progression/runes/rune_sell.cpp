/*
 * Runs the sale of runes: clicks fill or empty the counter slots, and the sale turns all that lies
 * there into one topaz reward. The slots in ItemsUI are the only record of what is chosen; price,
 * button states and the list of runes still to offer are worked out from them each time. SetData
 * has to build the slots before a rune can be laid down. A sale ends by clearing the counter and
 * reporting SellComplete.
 */
#include "progression/runes/rune_sell.h"

#include <tuple>

#include "data/names/analytics_names.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_utils.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/growing_list.h"
#include "progression/runes/rune_bag.h"
#include "progression/runes/rune_utils.h"
#include "rewards/hud_text.h"
#include "rewards/reward_utils.h"

REGISTER_COMPONENT(RuneSellRunesContent);

void RuneSellRunesContent::Describe(Type<RuneSellRunesContent>& t) {
    t.Base<RuneContentUI>();
    t.Field("runeListUI", &RuneSellRunesContent::runeListUI);
    t.Field("slots", &RuneSellRunesContent::slots);
    t.Field("_maxSellSlots", &RuneSellRunesContent::_maxSellSlots);
    t.Field("quantityLb", &RuneSellRunesContent::quantityLb);
    t.Field("_autoSelectButton", &RuneSellRunesContent::_autoSelectButton);
    t.Field("s_sell", &RuneSellRunesContent::s_sell);
    t.Action("OnClickAutoSelectButtonClick", &RuneSellRunesContent::OnClickAutoSelectButtonClick);
    t.Action("OnClickBtnSell", &RuneSellRunesContent::OnClickBtnSell);
    t.Action("OnClickBtnExit", &RuneSellRunesContent::OnClickBtnExit);
}

// The bag allows several chosen runes only while this panel is active; OnDisable takes that back.
void RuneSellRunesContent::OnEnable() { runeListUI->SetCanMultiSelect(true); }

void RuneSellRunesContent::OnDisable() {
    if (runeListUI) runeListUI->SetCanMultiSelect(false);
}

void RuneSellRunesContent::SetData(RuneId rune, RuneCallback answer, int hero) {
    RuneContentUI::SetData(rune, std::move(answer), hero);
    // Every call starts with an empty counter. Each slot gets its own position as index, which
    // CounterSlotOf returns later.
    ItemsUI = Fill<RuneSellItemUI>(*slots, std::vector<int>(static_cast<size_t>(_maxSellSlots)),
                                   [](RuneSellItemUI& slot, int, int index) {
                                       slot.Object().name = "SellSlot" + std::to_string(index);
                                       slot.SetData(nullptr, {}, index);
                                   });
    UpdateRewardUI();
    runeListUI->LetGoOfRune(rune);
}

// ---- the counter ----

bool RuneSellRunesContent::CanAutoSelect() const {
    // Needs both a free slot and at least one rune that is not precious, since
    // OnClickAutoSelectButtonClick passes over the precious ones.
    return !CheckFullSlot() && std::ranges::any_of(RunesToSell(), [](const RuneItem* rune) {
        return !RuneUtils::IsPrecious(*rune);
    });
}

// Asked for NO_RUNE it finds the first empty slot, which is how GetSlotEmptyIndex works. With
// three slots and only slot 0 filled that is 1; with all filled it is -1, and the counter counts
// as full.
int RuneSellRunesContent::CounterSlotOf(RuneId rune) const {
    for (const auto& slot : ItemsUI)
        if (slot->GetData() == rune) return slot->dataIndex;
    return -1;
}

std::vector<RuneId> RuneSellRunesContent::GetRunesSelect() const {
    std::vector<RuneId> runes;
    for (const auto& slot : ItemsUI)
        if (slot->data) runes.push_back(slot->GetData());
    return runes;
}

void RuneSellRunesContent::OnClickItem(RuneId rune, Action onChanged) {
    // With a full counter the question is skipped, as there would be no place for the rune once it
    // was taken off.
    if (OwnedRunes::Record().IsWornInAnySet(rune) && !CheckFullSlot()) {
        auto answer = [this, rune, onChanged](bool isSure) {
            if (!isSure) return;
            // Read before the rune is taken off, since afterwards no set wears it and the answer
            // would be lost.
            const bool isWornNow = OwnedRunes::Record().IsWornInCurrentSet(rune);
            OwnedRunes::Record().UnequipFromAllSets(rune);
            OwnedRunes::Save(isWornNow);
            // The second pass finds the rune in no set, so it goes past the question and lays it
            // on the counter. After a no, neither the counter nor onChanged is touched.
            OnClickItem(rune, onChanged);
        };
        return Popups::Ask(
            QuestionKind::Plain, LocalizeUtils::GetText(LocalizeKey::NOTIFY_UNEQUIP_RUNE_ALL_SET),
            {this, "OnClickItem", answer}, LocalizeUtils::GetText(LocalizeKey::UNEQUIP_ALL_NAME));
    }
    // A click on a rune that already lies here takes it back. With no free slot a new one is not
    // laid down, yet onChanged still runs.
    if (Holds(rune))
        ItemsUI[static_cast<size_t>(CounterSlotOf(rune))]->ResetData();
    else if (const int free = GetSlotEmptyIndex(); free >= 0)
        ItemsUI[static_cast<size_t>(free)]->SetData(
            OwnedRunes::Find(rune), {this, &RuneSellRunesContent::HandleOnClickSellItem}, free);
    UpdateRewardUI();
    onChanged();
}

void RuneSellRunesContent::HandleOnClickSellItem(RuneId rune, int) { runeListUI->LetGoOfRune(rune); }

// Always in topaz, whatever the table names.
int RuneSellRunesContent::Quantity() const {
    // Empty slots, unknown kinds and runes without a sell reward add nothing: rewards of 30 and 50
    // beside an empty slot make 80.
    int quantity = 0;
    for (const auto& slot : ItemsUI)
        if (const RuneItemData* kind = slot->data ? RuneRowOf(slot->data->id) : nullptr)
            if (const auto reward = kind->GetSellReward(slot->data->star, slot->data->level))
                quantity += reward->quantity;
    return std::max(quantity, 0);
}

void RuneSellRunesContent::UpdateRewardUI() {
    quantityLb->SetText(Wording::Number(Quantity()));
    // The reason is empty when the button may be used. For the auto-select button the full counter
    // is tested first, because CanAutoSelect is false in both cases.
    quantityLb->Object().GetInParents<ButtonLook>()->whyNot =
        GetRunesSelect().empty() ? LocalizeUtils::GetText("rune/choose_to_sell") : "";
    ButtonLook::Of(*_autoSelectButton).whyNot = CanAutoSelect() ? ""
                                                : CheckFullSlot()
                                                    ? LocalizeUtils::GetText("rune/counter_full")
                                                    : LocalizeUtils::GetText("rune/none_to_sell");
}

std::vector<const RuneItem*> RuneSellRunesContent::RunesToSell() const {
    std::vector<const RuneItem*> runes = OwnedRunes::Record().RunesInNoSet();
    std::erase_if(runes, [this](const RuneItem* rune) { return Holds(rune->uId); });
    // Level counts before stars: level 1 with 5 stars comes before level 2 with 1 star. Equal
    // runes keep the order they had.
    std::stable_sort(runes.begin(), runes.end(), [](const RuneItem* a, const RuneItem* b) {
        return std::tie(a->level, a->star) < std::tie(b->level, b->star);
    });
    return runes;
}

void RuneSellRunesContent::OnClickAutoSelectButtonClick() {
    Log::Info("Auto-Select");
    // The list is made once, before the first click changes the counter. Free slots are checked
    // again for each rune, since the clicks use them up.
    for (const RuneItem* rune : RunesToSell()) {
        if (CheckFullSlot()) break;
        if (!RuneUtils::IsPrecious(*rune)) runeListUI->HandleOnClick(rune->uId, -1);
    }
}

// ---- the sale ----

// He is shown what he would miss.
void RuneSellRunesContent::OnClickBtnSell() {
    std::vector<GiftItem> precious;
    for (const auto& slot : ItemsUI)
        if (slot->data && RuneUtils::IsPrecious(*slot->data)) precious.push_back(*slot->data);
    if (precious.empty()) return SellRune();
    // SellRune reads the counter when the answer comes, so price and runes are those lying there
    // at that moment.
    auto answer = [this](bool isSure) {
        if (isSure) SellRune();
    };
    Popups::Ask(QuestionKind::Loses, LocalizeUtils::GetText(LocalizeKey::NOTIFY_WARNING_SELL_RUNE),
                {this, "OnClickBtnSell", answer}, LocalizeUtils::GetText("rune/sell"), std::move(precious));
}

void RuneSellRunesContent::SellRune() {
    // The reward is worked out while the slots are still filled; the SetData below empties them. A
    // total of 0 ends the sale before any rune is removed.
    const BaseItem reward(0, Quantity(), ItemType::Topaz);
    if (reward.quantity <= 0) return;
    HudTextManager::Instance().ShowGiftText(reward);
    SoundManager::Instance().PlaySound(s_sell);
    OwnedRunes::Record().RemoveRune(GetRunesSelect());
    OwnedRunes::Save(false);
    RewardUtils::GiveGifts(reward, true, AnalyticsConstants::RUNE_SELL);
    PostEvent(this, EventID::CrystalSellRune, reward.quantity);
    // The counter is cleared before the report, because RunePanels may answer it by closing this
    // panel.
    SetData(NO_RUNE, callback, heroId);
    Report(RuneReport::SellComplete, NO_RUNE);
}
