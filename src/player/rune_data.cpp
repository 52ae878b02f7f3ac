/*
 * Keeps the player's runes in one list and lets five sets of heroes refer to them by unique id and
 * slot, so a rune's star and level stand in one place only. AddRune gives out the id, EquipRune
 * notes it for a hero in the current set, and the questions about worn runes look the id up again
 * through GetRune. Removing a rune therefore has to clear its id from the sets as well. After
 * loading, RefreshData brings the old lists into this form, and composing works on the ids that
 * GetListCompose picks.
 */
#include "player/rune_data.h"

#include <tuple>

#include "data/build_settings.h"
#include "data/game_limits.h"

// ---- one rune ----

void RuneItem::Describe(Type<RuneItem>& t) {
    t.Base<BaseItem>();
    t.Field("star", &RuneItem::star).Json("0");
    t.Field("level", &RuneItem::level).Json("1");
    t.Field("enhanceRatioBonus", &RuneItem::enhanceRatioBonus).Json("2");
    t.Field("uId", &RuneItem::uId).Json("3");
    t.Field("showNewRune", &RuneItem::showNewRune).Json("4");
}

// Neither the unique id nor the bonus is part of it, so two runes of one kind with the same star
// and level share a key.
std::string RuneItem::GetKeyCheckSame() const {
    return BaseItem::GetKeyCheckSame() + "_" + std::to_string(star) + "_" + std::to_string(level);
}

// Unique id and the mark for a new rune stay as they are. Neither limit may lie below 0, since
// std::clamp needs its bounds in order.
void RuneItem::Reset() {
    enhanceRatioBonus = 0;
    star = std::clamp(star, 0, BuildSettings::Instance().LimitMaxStarRune);
    level = std::clamp(level, 0, BuildSettings::Instance().LimitMaxEnhanceRune);
}

void RuneItem::Enhance(bool isSuccess) {
    if (!isSuccess) {
        enhanceRatioBonus += ConfigStatics::RUNE_RATIO_BONUS_FAIL;
        return;
    }
    // Reset cuts the level back to the limit and drops the bonus that failures have gathered. With
    // a limit of 15, a success at level 15 goes to 16 and back to 15.
    ++level;
    Reset();
}

void RuneHeroItemData::Describe(Type<RuneHeroItemData>& t) {
    t.Field("uId", &RuneHeroItemData::uId).Json("0");
    t.Field("slotIndex", &RuneHeroItemData::slotIndex).Json("1");
}
void RuneHeroItem::Describe(Type<RuneHeroItem>& t) {
    t.Base<BaseItem>();
    t.Field("listRuneOld", &RuneHeroItem::listRuneOld).Json("0");
    t.Field("listRunes", &RuneHeroItem::listRunes).Json("1");
}

// ---- the record ----

void RuneData::Describe(Type<RuneData>& t) {
    t.Field("heroRunesOld", &RuneData::heroRunesOld).Json("0");
    t.Field("runesOld", &RuneData::runesOld).Json("1");
    // The described name differs from the member: limitNumber is bagSize.
    t.Field("limitNumber", &RuneData::bagSize).Json("2");
    t.Field("heroRunes", &RuneData::heroRunes).Json("3");
    t.Field("runes", &RuneData::runes).Json("4");
    t.Field("runeUId", &RuneData::runeUId).Json("5");
    t.Field("setsIndex", &RuneData::setsIndex).Json("6");
    t.Field("heroRunes1", &RuneData::heroRunes1).Json("7");
    t.Field("heroRunes2", &RuneData::heroRunes2).Json("8");
    t.Field("heroRunes3", &RuneData::heroRunes3).Json("9");
    t.Field("heroRunes4", &RuneData::heroRunes4).Json("10");
    t.Field("unlockSet", &RuneData::unlockSet).Json("11");
}

// The assignment empties every field of this class but keeps the owner, because RecordPart's own
// operator= copies nothing. QueueSave still finds its record afterwards.
void RuneData::InitData() {
    *this = {};
    bagSize = BuildSettings::Instance().InitialInventory;
    AddFreeSets();
}

void RuneData::InsertData(const RuneData& loaded) {
    SubRecord::InsertData(loaded);
    // A fresh object starts with 0, so loaded data without a size would otherwise leave a bag that
    // holds nothing.
    if (bagSize < 1) bagSize = BuildSettings::Instance().InitialInventory;
}

void RuneData::RefreshData() {
    ConvertOldRunes();
    bagSize = std::min(bagSize, BuildSettings::Instance().LimitMaxInventory);
    // Loading may have replaced unlockSet by a list without sets 0 and 1, so they are added once
    // more; those already there are not doubled.
    AddFreeSets();
}

void RuneData::AddFreeSets() {
    for (int index : {0, 1})
        if (!CheckUnlockRuneSet(index)) unlockSet.push_back(index);
}

// Highest first: star decides, then level, then id. A rune of star 3 and level 0 comes before one
// of star 2 and level 9.
static bool RuneSortInData(const RuneItem& a, const RuneItem& b) {
    return std::tie(a.star, a.level, a.id) > std::tie(b.star, b.level, b.id);
}

void RuneData::ConvertOldRunes() {
    // std::exchange leaves the old list empty, so the next refresh does not add the same runes
    // again.
    for (const RuneItem& rune : std::exchange(runesOld, {})) AddRune(rune);
    for (const auto& [heroId, hero] : std::exchange(heroRunesOld, {}))
        for (size_t slot = 0; slot < hero.listRuneOld.size(); ++slot) {
            // The place in the old list is the slot. AddRune gives a new unique id, and
            // runes.back() is where to find it; sorting must wait until the loops are done, or
            // back() would be another rune.
            AddRune(hero.listRuneOld[slot]);
            EquipRune(runes.back().uId, heroId, static_cast<int>(slot));
        }
    std::stable_sort(runes.begin(), runes.end(), RuneSortInData);
}

// ---- the bag ----

void RuneData::AddRune(RuneItem rune) {
    rune.showNewRune = 1;
    // Whatever id came in is replaced. With runeUId at 7 this rune gets 7 and the next one 8; the
    // counter is stored too, so ids go on from there after loading.
    rune.uId = runeUId++;
    rune.Reset();
    // One call adds one entry, whatever the quantity says. Growing the list may move it, which
    // makes pointers from GetRune or UnwornRunes invalid.
    runes.push_back(rune);
}
void RuneData::RemoveRune(int64_t uId) {
    UnequipFromAllSets(uId);
    std::erase_if(runes, [uId](const RuneItem& rune) { return rune.uId == uId; });
}
void RuneData::RemoveRune(const std::vector<int64_t>& uIds) {
    for (int64_t uId : uIds) RemoveRune(uId);
}
// The counter runeUId goes on, so ids of cleared runes do not come back.
void RuneData::ClearAllRune() {
    runes.clear();
    for (int i = 0; i < SETS; ++i) Set(i).Clear();
}

// The pointer leads into the list itself and holds only until a rune is added, removed or sorted.
RuneItem* RuneData::GetRune(int64_t uId) {
    auto found = std::find_if(runes.begin(), runes.end(), [uId](const RuneItem& r) { return r.uId == uId; });
    return found == runes.end() ? nullptr : &*found;
}
std::vector<const RuneItem*> RuneData::UnwornRunes() const {
    std::vector<const RuneItem*> free;
    for (const RuneItem& rune : runes)
        if (!IsWornInCurrentSet(rune.uId)) free.push_back(&rune);
    return free;
}
std::vector<const RuneItem*> RuneData::RunesInNoSet() const {
    std::vector<const RuneItem*> free;
    for (const RuneItem& rune : runes)
        if (!IsWornInAnySet(rune.uId)) free.push_back(&rune);
    return free;
}
bool RuneData::WouldOverfill(int requireNumber) const {
    // With a bag of 100 and 98 unworn runes, 2 more fit, as 100 < 100 is false, and 3 more do not.
    return bagSize < requireNumber + static_cast<int>(UnwornRunes().size());
}
bool RuneData::HoldsMostRunes() const {
    // Counts worn runes too, and measures against the highest limit rather than the present bag
    // size.
    return GetNumberRunes() >= BuildSettings::Instance().LimitMaxInventory;
}
bool RuneData::IsBagLargest() const { return bagSize >= BuildSettings::Instance().LimitMaxInventory; }

// ---- sets ----

RuneData::HeroRunes& RuneData::Set(int index) {
    // An index outside 0 to 4 yields set 0. The list must grow along with SETS, since places
    // without an entry would be null.
    HeroRunes* const sets[SETS] = {&heroRunes, &heroRunes1, &heroRunes2, &heroRunes3, &heroRunes4};
    return *sets[index > 0 && index < SETS ? index : 0];
}
bool RuneData::CheckUnlockRuneSet(int setIndex) const {
    return std::find(unlockSet.begin(), unlockSet.end(), setIndex) != unlockSet.end();
}
void RuneData::SetSetsIndex(int index) {
    setsIndex = index;
    QueueSave();
}
void RuneData::SetUnlockSet(int index) {
    if (!CheckUnlockRuneSet(index)) unlockSet.push_back(index);
    QueueSave();
}
int RuneData::LastOpenSet() const {
    // The highest index, not the one unlocked last: {0, 3, 1} gives 3.
    return unlockSet.empty() ? 0 : *std::max_element(unlockSet.begin(), unlockSet.end());
}

// ---- wearing ----

void RuneData::EquipRune(int64_t uId, int heroId, int slotIndex) {
    // An unknown id leaves the slot as it was; that is why this comes before the slot is cleared.
    if (!GetRune(uId)) return;
    UnequipRune(slotIndex, heroId);
    // The index makes an entry for a hero who has none yet, whereas unequipping uses Find and adds
    // nobody.
    Set(setsIndex)[heroId].listRunes.push_back({uId, slotIndex});
}
void RuneData::UnequipRune(int slotIndex, int heroId) {
    if (RuneHeroItem* hero = Set(setsIndex).Find(heroId))
        std::erase_if(hero->listRunes,
                      [=](const RuneHeroItemData& worn) { return worn.slotIndex == slotIndex; });
}
void RuneData::UnequipRune(const RuneItem& rune, int heroId) {
    if (RuneHeroItem* hero = Set(setsIndex).Find(heroId))
        std::erase_if(hero->listRunes, [&](const RuneHeroItemData& worn) { return worn.uId == rune.uId; });
}
void RuneData::UnequipFromAllSets(int64_t uId) {
    for (int i = 0; i < SETS; ++i)
        for (auto& [heroId, hero] : Set(i))
            std::erase_if(hero.listRunes, [uId](const RuneHeroItemData& worn) { return worn.uId == uId; });
}

// A rune that is worn in two sets appears twice.
std::vector<RuneHeroItemData> RuneData::GetRuneEquipAllSet() const {
    std::vector<RuneHeroItemData> worn;
    for (int i = 0; i < SETS; ++i)
        for (const auto& [heroId, hero] : Set(i))
            worn.insert(worn.end(), hero.listRunes.begin(), hero.listRunes.end());
    return worn;
}
// The order is that in which the runes were put on, not that of the slots. Ids without a rune are
// passed over.
std::vector<const RuneItem*> RuneData::GetHeroRunes(int heroId) const {
    std::vector<const RuneItem*> worn;
    if (const RuneHeroItem* hero = Set(setsIndex).Find(heroId))
        for (const RuneHeroItemData& item : hero->listRunes)
            if (const RuneItem* rune = GetRune(item.uId)) worn.push_back(rune);
    return worn;
}
const RuneItem* RuneData::GetHeroRune(int heroId, int slotIndex) const {
    if (const RuneHeroItem* hero = Set(setsIndex).Find(heroId))
        for (const RuneHeroItemData& item : hero->listRunes)
            if (item.slotIndex == slotIndex) return GetRune(item.uId);
    return nullptr;
}
bool RuneData::CheckExistsRuneEquip(int heroId, const RuneItem& rune) const {
    const auto worn = GetHeroRunes(heroId);
    return std::any_of(worn.begin(), worn.end(), [&](const RuneItem* r) { return r->uId == rune.uId; });
}
bool RuneData::IsWornIn(int64_t uId, const HeroRunes& set) {
    for (const auto& [heroId, hero] : set)
        for (const RuneHeroItemData& worn : hero.listRunes)
            if (worn.uId == uId) return true;
    return false;
}
bool RuneData::IsWornInAnySet(int64_t uId) const {
    for (int i = 0; i < SETS; ++i)
        if (IsWornIn(uId, Set(i))) return true;
    return false;
}
bool RuneData::IsSetBonus(const RuneItem& rune, int numberRuneOfSet, int heroId) const {
    if (!CheckExistsRuneEquip(heroId, rune)) return false;
    const auto worn = GetHeroRunes(heroId);
    // Only the kind counts, not star or level, and the rune itself is included. If he wears kinds
    // 4, 4 and 7, a rune of kind 4 reaches 2 but not 3.
    return std::count_if(worn.begin(), worn.end(), [&](const RuneItem* r) { return r->id == rune.id; }) >=
           numberRuneOfSet;
}
int RuneData::CountStar(const RuneHeroItem& hero, int star) const {
    return static_cast<int>(
        std::count_if(hero.listRunes.begin(), hero.listRunes.end(), [&](const RuneHeroItemData& worn) {
            const RuneItem* rune = GetRune(worn.uId);
            return rune && (star < 0 || rune->star == star);
        }));
}
int RuneData::CountWornRunes(int star, int heroId) const {
    const RuneHeroItem* hero = Set(setsIndex).Find(heroId);
    return hero ? CountStar(*hero, star) : 0;
}
// The largest count of a single hero in a single set, not a sum: 3 in one set and 5 in another
// give 5.
int RuneData::MostRunesWorn(int star) const {
    int most = 0;
    for (int i = 0; i < SETS; ++i)
        for (const auto& [heroId, hero] : Set(i)) most = std::max(most, CountStar(hero, star));
    return most;
}

// ---- composing ----

std::vector<int64_t> RuneData::GetListCompose(int64_t uId) const {
    const RuneItem* first = GetRune(uId);
    if (!first) return {};
    std::vector<const RuneItem*> others;
    // Putting each at the front turns the order of the bag around. The stable sort keeps that
    // among equal levels, so the rune added later is used up first.
    for (const RuneItem* rune : RunesInNoSet())
        if (rune != first && rune->CheckSame(*first)) others.insert(others.begin(), rune);
    std::stable_sort(others.begin(), others.end(),
                     [](const RuneItem* a, const RuneItem* b) { return a->level < b->level; });
    std::vector<int64_t> used{uId};
    // The list may stay shorter than the maximum when too few runes match. The rune asked for is
    // always first and may itself be worn.
    for (const RuneItem* rune : others)
        if (static_cast<int>(used.size()) < ConfigStatics::RUNE_MAX_NUMBER_COMPOSE) used.push_back(rune->uId);
    return used;
}

void RuneData::ComposeRune(const std::vector<int64_t>& used) {
    if (used.empty()) return;
    // The others go before the first is looked up, because erasing moves entries and would spoil a
    // pointer taken earlier.
    for (size_t i = 1; i < used.size(); ++i) RemoveRune(used[i]);
    if (RuneItem* rune = GetRune(used[0])) {
        ++rune->star;
        rune->level = 0;
        // Brings the star back within the limit and clears the bonus.
        rune->Reset();
    }
}
