/*
 * Shows the unworn runes as a scrolling grid and turns a touch into a choice, a sale or a
 * question. ReloadData rebuilds the list of ids from the player's record, and the scroller then
 * asks NumberOfCells and ShowCell for what stands in it. HandleOnClick sends a touch on to OnClick
 * or, during a sale, to the sale's content, and ShowMarks redraws the checks. AutoEquipRune
 * dresses the chosen hero from the same filtered list.
 */
#include "progression/runes/rune_bag.h"

#include <tuple>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/popups.h"
#include "player/base_user.h"
#include "progression/runes/rune_page.h"
#include "progression/runes/rune_sell.h"
#include "progression/runes/rune_utils.h"
#include "rewards/price_button.h"

REGISTER_COMPONENT(RuneBag);

// A negative star or level and the kind None let everything through: Star 2 alone takes runes of
// star 2 of every kind and level.
bool RuneFilter::Matches(const RuneItem& rune) const {
    return (RuneType == ::RuneType::None || static_cast<int>(RuneType) == rune.id) &&
           (Star < 0 || Star == rune.star) && (Level < 0 || Level == rune.level);
}

bool RuneStandsBefore(const RuneItem& a, const RuneItem& b) {
    // Compared from left to right, with the greater first: star 3 at level 0 stands before star 2
    // at level 9. Two alike stand before neither, as a sort needs.
    return std::tie(a.star, a.id, a.level) > std::tie(b.star, b.id, b.level);
}

void RuneBag::Describe(Type<RuneBag>& t) {
    t.Base<Component>();
    t.Field("scroller", &RuneBag::scroller);
    t.Field("numberItemLb", &RuneBag::numberItemLb);
    t.Field("autoEquip", &RuneBag::autoEquip);
    t.Field("sell", &RuneBag::sell);
    t.Field("expand", &RuneBag::expand);
    t.Field("emptyGo", &RuneBag::emptyGo);
    t.Field("sellRuneContent", &RuneBag::sellRuneContent);
    t.Field("s_equip", &RuneBag::s_equip);
    t.Action("OnClickReverseBtn", &RuneBag::OnClickReverseBtn);
    t.Action("OnClickExpandBtn", &RuneBag::OnClickExpandBtn);
    t.Action("AutoEquipRune", &RuneBag::AutoEquipRune);
}

void RuneBag::OnEnable() {
    // An empty bag has no cells at all, not even the offer of more; emptyGo stands there instead.
    // Both functions are set before ReloadData, which makes the scroller use them.
    scroller->count = [this] { return listData.empty() ? 0 : NumberOfCells(); };
    scroller->fill = [this](int index, SceneObject& cell) { ShowCell(index, *cell.Get<RuneItemUI>()); };
    ReloadData();
    scroller->JumpTo(0);
    auto& events = EventDispatcher::Instance();
    events.RegisterListener(EventID::OnReloadBagRune, {this, &RuneBag::OnReloadBagRune});
    events.RegisterListener(EventID::OnReloadLimitNumberRune, {this, &RuneBag::OnReloadLimitNumberRune});
}

void RuneBag::OnDisable() {
    // ShowCell has already reset the counters of the runes it showed, so their marks end here.
    newRunes.clear();
    auto& events = EventDispatcher::Instance();
    events.RemoveListener(EventID::OnReloadBagRune, {this, &RuneBag::OnReloadBagRune});
    events.RemoveListener(EventID::OnReloadLimitNumberRune, {this, &RuneBag::OnReloadLimitNumberRune});
}

// ---- what it shows ----

void RuneBag::LoadData(Callback<RuneId> onClick) {
    OnClick = std::move(onClick);
    runeSelect = NO_RUNE;
    dataIndex = -1;
    ReloadData();
}

std::vector<RuneId> RuneBag::StrongestFirst() const {
    std::vector<const RuneItem*> runes = OwnedRunes::Record().UnwornRunes();
    std::erase_if(runes, [this](const RuneItem* rune) { return !filter.Matches(*rune); });
    std::stable_sort(runes.begin(), runes.end(), [](auto* a, auto* b) { return RuneStandsBefore(*a, *b); });
    std::vector<RuneId> ids;
    for (const RuneItem* rune : runes) ids.push_back(rune->uId);
    return ids;
}

void RuneBag::ReloadData() {
    if (!Object().IsActive()) return;
    listData = StrongestFirst();
    if (isReverse) std::reverse(listData.begin(), listData.end());
    ShowNumber();
    emptyGo->SetActive(listData.empty());
    sell->whyNot = listData.empty() ? LocalizeUtils::GetText("rune/bag_empty") : "";
    // With an empty bag both buttons give the same reason; that the hero is not owned counts only
    // when there are runes.
    autoEquip->whyNot = listData.empty() || BaseUser::Instance().ProgressData.HasHero(_heroId)
                            ? sell->whyNot
                            : LocalizeUtils::GetFormattedText(LocalizeKey::UNLOCK_HERO_NOTICE,
                                                              {LocalizeUtils::GetHeroName(_heroId)});
    // Five to a row, and more on a wide screen.
    const float width = scroller->cell->Size().x + scroller->spacing;
    window = scroller->scroll->WindowSize();
    // A window 700 wide with cells of 120 and a spacing of 10 holds 700 / 130, cut to 5. At least
    // 1, so that a narrow window still has a column.
    scroller->columns = std::max(1, static_cast<int>(window.x / width));
    scroller->Reload(true);
}

void RuneBag::Frame() {
    // ReloadData keeps the new size, so a change of the window rebuilds the grid once.
    if (scroller->scroll->WindowSize() != window) ReloadData();
}

// Behind the last rune one more cell offers to get others. Free places fill the window.
int RuneBag::NumberOfCells() const {
    const auto rows = static_cast<int>(window.y / scroller->cell->Size().y);
    // Four rows of five with 8 runes and room for 50 give max(9, min(20, 50)) = 20 cells; with 30
    // runes it is 31.
    return std::max(static_cast<int>(listData.size()) + 1,
                    std::min(rows * scroller->columns, OwnedRunes::Record().BagSize()));
}

void RuneBag::ShowNumber() {
    const RuneData& runes = OwnedRunes::Record();
    numberItemLb->SetText(
        *Wording::Fill("{0}/{1}", {static_cast<int>(runes.UnwornRunes().size()), runes.BagSize()}));
    const auto price = RuneUtils::PriceOfLargerBag();
    expand->whyNot = price ? "" : LocalizeUtils::GetText(LocalizeKey::SHOP_NOTIFY_LIMIT_INVENTORY);
    PriceButton::Show(expand->Object(), price ? std::vector{*price} : std::vector<BaseItem>());
}

void RuneBag::ShowCell(int index, RuneItemUI& cell) {
    const auto place = static_cast<size_t>(index);
    // With 8 runes, cells 0 to 7 hold them, 8 is the offer and those from 9 on are free places
    // that cannot be touched.
    RuneItem* rune = place < listData.size() ? OwnedRunes::Find(listData[place]) : nullptr;
    cell.Object().name = rune                       ? "BagRune" + std::to_string(index)
                         : place == listData.size() ? "MoreRunes"
                                                    : "FreePlace";
    cell.SetData(rune, {this, &RuneBag::HandleOnClick}, index);
    cell.Object().FindByName("plus")->SetActive(place == listData.size());
    cell.Get<Button>()->isInteractable = place <= listData.size();
    // The mark moves from the player's record to newRunes, so the rune counts as seen at once and
    // yet stays marked when its cell is scrolled away and drawn again.
    if (rune && std::exchange(rune->showNewRune, 0) > 0) newRunes.insert(rune->uId);
    cell.newRuneGo->SetActive(newRunes.contains(cell.GetData()));
    ShowMark(cell);
}

void RuneBag::ShowMark(RuneItemUI& cell) const {
    const RuneId rune = cell.GetData();
    cell.SetMultiSelect(isMultiSelect);
    // A free place must not match runeSelect, which is NO_RUNE too while nothing is chosen.
    cell.SetActiveCheck(rune != NO_RUNE &&
                        (isMultiSelect ? sellRuneContent->Holds(rune) : rune == runeSelect));
    cell.UpdateEquip();
}

void RuneBag::ShowMarks() {
    scroller->scroll->content->ForEach<RuneItemUI>([this](RuneItemUI& cell) { ShowMark(cell); });
}

RuneItemUI* RuneBag::GetRowItem(RuneId rune) const {
    const auto found = std::find(listData.begin(), listData.end(), rune);
    if (found == listData.end()) return nullptr;
    SceneObject* cell = scroller->VisibleCell(static_cast<int>(found - listData.begin()));
    return cell ? cell->Get<RuneItemUI>() : nullptr;
}

void RuneBag::ReloadItemData(RuneId rune) {
    if (RuneItemUI* cell = GetRowItem(rune)) cell->ReloadData();
}

void RuneBag::GoOnToNextRune() {
    ReloadData();
    if (runeSelect == NO_RUNE || listData.empty()) return;
    // dataIndex is the place before the reload: if the rune at 3 went, the one at 2 is chosen, and
    // after 0 it is 0 again. The clamp also holds when the list has shrunk by more.
    const int index = std::clamp(dataIndex - 1, 0, static_cast<int>(listData.size()) - 1);
    scroller->JumpTo(index);
    HandleOnClick(listData[static_cast<size_t>(index)], index);
}

// ---- choosing ----

void RuneBag::SetCanMultiSelect(bool isOn) {
    isMultiSelect = isOn;
    if (isOn) ShowMarks();  // a sale may go on after a visit to the shop
}

void RuneBag::HandleOnClick(RuneId rune, int index) {
    if (rune == NO_RUNE) return OnAddMoreRuneButtonClick();
    newRunes.erase(rune);
    if (isMultiSelect) return sellRuneContent->OnClickItem(rune, {this, &RuneBag::ShowMarks});
    // Set before OnClick is told, so a redraw that it causes already finds the new choice.
    runeSelect = rune;
    dataIndex = index;
    OnClick(RuneId(rune));
    ShowMarks();
}

void RuneBag::MarkRune(RuneId rune) {
    runeSelect = rune;
    ShowMarks();
}

void RuneBag::LetGoOfRune(RuneId rune) {
    runeSelect = NO_RUNE;
    if (isMultiSelect) return sellRuneContent->OnClickItem(rune, {this, &RuneBag::ShowMarks});
    ShowMarks();
}

// ---- its buttons ----

void RuneBag::OnClickReverseBtn() {
    isReverse = !isReverse;
    ReloadData();
    scroller->JumpTo(0);
}

void RuneBag::OnClickExpandBtn() {
    auto answer = [this](bool hasGrown) {
        if (hasGrown) ShowNumber();
    };
    RuneUtils::ExpandRuneBag({this, "OnClickExpandBtn", answer}, false);
}

void RuneBag::OnAddMoreRuneButtonClick() {
    auto answer = [](bool isSure) {
        if (isSure) RuneSceneContent::GoToSummon();
    };
    Popups::ShowQuestion(LocalizeUtils::GetText(LocalizeKey::NOTIFY_MORE_RUNE),
                         {this, "OnAddMoreRuneButtonClick", answer});
}

void RuneBag::UpdateContentPosition() {
    const float way = static_cast<int>(listData.size()) > 3 * scroller->columns ? 0.1f : -0.1f;
    scroller->scroll->SetNormalizedPosition(scroller->scroll->NormalizedPosition() + Vec2{0, way});
}

// ---- dressing the hero by itself ----

bool RuneBag::CheckCanEquip(RuneId rune) const {
    // The list leaves out only what is worn in the current set, so runes worn in another are
    // refused here.
    return BaseUser::Instance().ProgressData.HasHero(_heroId) && !OwnedRunes::Record().IsWornInAnySet(rune);
}

bool RuneBag::IsBetterThan(const RuneItem& rune, const RuneItem& other) {
    // Of one kind, a grown one may give more than one with more stars.
    if (rune.id == other.id) {
        auto gives = [kind = RuneRowOf(rune.id)](const RuneItem& one) {
            // By size, so a bonus below zero counts as much as one above.
            return std::abs(kind->GetValueApply(one.star, one.level));
        };
        return gives(rune) > gives(other);
    }
    // Between kinds both must be higher, unless both are at level 0: star 3 level 2 beats star 2
    // level 1, but star 3 level 1 does not.
    return rune.star > other.star && (rune.level > other.level || rune.level + other.level == 0);
}

void RuneBag::AutoFillRuneSlot(RuneId rune) {
    const int slot = OwnedRunes::GetEmptySlot(_heroId);
    if (slot < 0) return;
    OwnedRunes::PutRuneOn(rune, _heroId, slot, "[Auto Equip]");
    PostEvent(this, EventID::RuneEquip, *OwnedRunes::Find(rune));
}

void RuneBag::ReplaceRuneSlot(RuneId dataNew, const RuneItem& dataOld) {
    // Off first, or AutoFillRuneSlot would find no slot and do nothing. The saving there covers
    // both steps.
    OwnedRunes::Record().UnequipRune(dataOld, _heroId);
    AutoFillRuneSlot(dataNew);
}

void RuneBag::AutoEquipRune() {
    // Taken once, with the bag's filter but without its reversal. The ids stay good while runes go
    // on and off, but whether one is still free must be asked anew.
    const std::vector<RuneId> candidates = StrongestFirst();
    bool hasChanged = false;
    if (OwnedRunes::GetEmptySlot(_heroId) >= 0) {
        for (RuneId rune : candidates) {
            if (OwnedRunes::GetEmptySlot(_heroId) < 0 || !CheckCanEquip(rune)) continue;
            AutoFillRuneSlot(rune);
            hasChanged = true;
        }
    } else {
        // A new rune goes to the end of what he wears, so the next old one moves into the place.
        for (size_t i = 0; i < RuneConstants::MAX_RUNE_EQUIPPED;) {
            // Asked again each round, as a swap shifts the row: A B C D E F with N for A becomes B
            // C D E F N, and i = 0 now means B. Only when nothing betters a rune does i go on, so
            // N gets its turn too.
            const RuneItem worn = OwnedRunes::WornBy(_heroId).at(i);
            const auto better = std::find_if(candidates.begin(), candidates.end(), [&](RuneId rune) {
                return IsBetterThan(*OwnedRunes::Find(rune), worn) && CheckCanEquip(rune);
            });
            if (better == candidates.end()) {
                ++i;
                continue;
            }
            ReplaceRuneSlot(*better, worn);
            hasChanged = true;
        }
    }
    if (hasChanged) SoundManager::Instance().PlaySound(s_equip);
    ReloadData();
}
