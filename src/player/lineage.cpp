/*
 * Tells how two copies of a saved game relate: the same, one ahead, diverged, or strangers. Update
 * compares a hash of what the player owns with the last one and, if it differs, adds a step to the
 * latest day in a list of randomly named days. A copy includes another if it knows the other's
 * last day with at least as many steps. Where that does not settle it, leftBehind, the days of
 * copies decided against, does. The guard classes at the middle change how the steps made during
 * their life are counted.
 */
#include "player/lineage.h"

#include <fmt/chrono.h>

#include <nlohmann/json.hpp>
#include <random>

#include "data/build_settings.h"
#include "data/game_limits.h"
#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "engine/storage/preferences.h"
#include "framework/text/security_helper.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

// The 401st day pushes out the oldest. A copy that ended on a dropped day then compares as
// diverged, no longer as older.
static constexpr size_t kDaysKept = 400;
static constexpr std::string_view kForm = "2 ";  // of a state: one of an earlier version tells nothing

// Padded to eight hex digits, so 32 random bits; a game's id joins two of these.
static std::string RandomId() {
    std::random_device random;
    return fmt::format("{:08x}", random());
}

Lineage::Lineage() : SavedRecord(PlayerPrefsConstants::LINEAGE) {}

void Lineage::Describe(Type<Lineage>& t) {
    t.Field("game", &Lineage::game).Json("0");
    t.Field("days", &Lineage::days).Json("1");
    t.Field("lastDay", &Lineage::lastDay).Json("2");
    t.Field("isUnplayedCopy", &Lineage::isUnplayedCopy).Json("3");
    t.Field("state", &Lineage::state).Json("4");
    t.Field("name", &Lineage::name).Json("5");
    t.Field("map", &Lineage::map).Json("6");
    t.Field("heroes", &Lineage::heroes).Json("7");
    t.Field("rubies", &Lineage::rubies).Json("8");
    t.Field("playedAt", &Lineage::playedAt).Json("9");
    t.Field("firstAccount", &Lineage::firstAccount).Json("10");
    t.Field("country", &Lineage::country).Json("11");
    t.Field("topaz", &Lineage::topaz).Json("12");
    t.Field("purchases", &Lineage::purchases).Json("13");
    t.Field("isUndecided", &Lineage::isUndecided).Json("14");
    t.Field("leftBehind", &Lineage::leftBehind).Json("15");
    t.Field("isTried", &Lineage::isTried).Json("17");
    t.Field("gains", &Lineage::gains);
}

void Lineage::InitData() {
    InsertData(Lineage());
    BecomeNewGame();
}
void Lineage::InsertData(const Lineage& loaded) {
    SavedRecord::InsertData(loaded);
    // With the state emptied, the next Update takes the new one as a mere starting point.
    // Otherwise a change of form would look like a step of play.
    if (!state.starts_with(kForm)) state.clear();
}
void Lineage::BecomeNewGame() { game = RandomId() + RandomId(); }

std::string Lineage::Summary() const {
    if (map == 0)
        return name.empty() ? LocalizeUtils::GetFormattedText("popup/your_game", {rubies})
                            : LocalizeUtils::GetFormattedText("social/game_at_prologue", {name, rubies});
    return name.empty() ? LocalizeUtils::GetFormattedText("popup/game_at_map", {map, rubies})
                        : LocalizeUtils::GetFormattedText("social/game_in_short", {name, map, rubies});
}

std::string Lineage::DateOfPlay(const char* format) const {
    return fmt::format(fmt::runtime(format), fmt::localtime(static_cast<std::time_t>(playedAt)));
}

Lineage Lineage::OfNewGame() {
    Lineage game;
    game.heroes = static_cast<int>(ConfigStatics::HERO_ID_NOT_BUY.size());
    game.rubies = BuildSettings::Instance().InitialGem;
    game.topaz = BuildSettings::Instance().InitialCrystal;
    return game;
}
// Money must match exactly, since both spending and earning show that he has played; with 100 at
// the start, neither 99 nor 101 is new.
bool Lineage::IsNew() const {
    const Lineage other = OfNewGame();
    return map == 0 && purchases == 0 && heroes <= other.heroes && rubies == other.rubies &&
           topaz == other.topaz;
}

// What he owns and has achieved, without what comes with time: no energy, and nothing of the mine.
static std::string StateOf(const BaseUser& user, int64_t gains) {
    Json progress;
    user.ProgressData.ToJson(progress);
    progress.erase("au");  // the videos of the day come back by themselves
    std::string all = JsonTree::Print(progress);
    for (const StoredRecord* record : std::initializer_list<const StoredRecord*>{
             &user.MoneyData, &user.Accessories, &user.UserTowerEnhanceData})
        all += record->Text();
    all += fmt::format("{} {}", user.ShopData.CountReceived(), gains);
    // Whoever changes what goes into the hash, or its order, must change kForm too, or each stored
    // game seems played at its next Update.
    return std::string(kForm) + SecurityHelper::HashHelper::HashSHA256(all).substr(0, 16);
}

static void Add(OrderedMap<std::string, int>& days, const std::string& name, int steps) {
    days[name] = steps;
    // The name is copied, because the entry that holds it is being removed.
    if (days.Count() > kDaysKept) days.Remove(std::string(days.begin()->first));
}

// Such a day ends at once: whoever plays on, also with a version that knows nothing of it, begins another.
static constexpr char kUnplayed = '+';
void Lineage::AddUnplayedDay() {
    Add(days, RandomId() + kUnplayed, 1);
    // No real day is 0, so the next counted change opens another day.
    lastDay = 0;
}

void Lineage::GoOnApart() {
    const std::string apart = "apart " + game;  // other games know nothing of it
    const int* times = days.Find(apart);
    // Read before the removal, which ends the entry that times points to. The count grows from 1
    // to 2 and so on, so a copy taken after the first parting does not include the second.
    const int next = times ? *times + 1 : 1;
    // Removed first so that it goes to the end, where comparisons look.
    days.Remove(apart);
    days[apart] = next;
}

// A count and not a flag, so that one guard ending within another does not switch the outer one
// off.
static int changesWithReceipt = 0;  // that live

void Lineage::Update() {
    const BaseUser& user = BaseUser::Instance();
    name = user.UserInfoData.OwnName();
    map = std::max(user.ProgressData.LastMapWon(), 0);
    heroes = user.ProgressData.GetNumberUnlockedHero();
    rubies = user.MoneyData.Ruby();
    topaz = user.MoneyData.Topaz();
    country = user.UserInfoData.country;
    purchases = user.ShopData.NumberBuyIAP;
    const std::string now = StateOf(user, gains);
    // The fields above are refreshed even when no step follows.
    if (now == state) return;
    const bool isFirst = std::exchange(state, now).empty();  // it begins, or what it lent has come back
    if (!isFirst || playedAt == 0) playedAt = TimeManager::Instance().NowInSeconds();
    if (isFirst) return;
    const int64_t today = TimeManager::ToDays(playedAt);
    // Must be worked out before the next line clears isUnplayedCopy. An empty list counts as a new
    // day, so there is a last entry to raise below.
    const bool isNewDay = days.IsEmpty() || isUnplayedCopy || today != lastDay;
    isUnplayedCopy = isTried = false;
    QueueSave();
    if (changesWithReceipt > 0) return AddUnplayedDay();
    // Starts at 0 because the step is added below: three changes on one new day give 3.
    if (isNewDay) Add(days, RandomId(), 0);
    lastDay = today;
    ++std::prev(days.end())->second;
}

// All that lies on the device may have been copied to another one, and both go on: neither knows of the
// other's steps.
void Lineage::Begin() {
    constexpr std::string_view kRun = "lineage_run";
    const std::string run = DeviceClock::SteadyNow().run;
    // The next step then gets a day with a new name. Without this, two copies could each go from 5
    // steps to 6 under one name and pass for the same.
    if (Preferences::Instance().GetText(kRun) != run) lastDay = 0;
    Preferences::Instance().SetText(kRun, run);
    if (state.empty()) Update();
}

// False while something has changed that Update has not yet seen.
bool Lineage::IsCounted() const { return state == StateOf(BaseUser::Instance(), gains); }
void Lineage::IgnoreLastChanges() { state = StateOf(BaseUser::Instance(), gains); }

// Counts what was pending, so that just the changes made during the guard's life are ignored.
Lineage::UncountedChanges::UncountedChanges() { BaseUser::Instance().Lineage.Update(); }
Lineage::UncountedChanges::~UncountedChanges() { BaseUser::Instance().Lineage.IgnoreLastChanges(); }

Lineage::ChangesWithReceipt::ChangesWithReceipt() {
    BaseUser::Instance().Lineage.Update();
    ++changesWithReceipt;
}
Lineage::ChangesWithReceipt::~ChangesWithReceipt() {
    // Must come before the count drops, or these changes would be taken for play.
    BaseUser::Instance().Lineage.Update();
    --changesWithReceipt;
}

Lineage::ChangesWithoutPlaying::ChangesWithoutPlaying() {
    const Lineage& game = BaseUser::Instance().Lineage;
    playedAt = game.playedAt, isUnplayedCopy = game.isUnplayedCopy, isTried = game.isTried;
}
Lineage::ChangesWithoutPlaying::~ChangesWithoutPlaying() {
    Lineage& game = BaseUser::Instance().Lineage;
    game.Update();
    // The step stays in the list of days; the time and the two marks go back to what they were.
    game.playedAt = playedAt, game.isUnplayedCopy = isUnplayedCopy, game.isTried = isTried;
}

// All that was done until that day of another copy.
static bool IncludeDay(const OrderedMap<std::string, int>& days, const std::pair<std::string, int>& other) {
    // Knowing 5 steps of a day includes a copy with 4 or 5 of them, but not one with 6.
    const int* known = days.Find(other.first);
    return known && *known >= other.second;
}

bool Lineage::Includes(const Lineage& other) const {
    return IsSameGame(other) && (other.days.IsEmpty() || IncludeDay(days, *std::prev(other.days.end())));
}

// Goes back past the unplayed days to the last one really played. If there is none, nothing played
// can be lacking.
bool Lineage::HasAllPlayedIn(const Lineage& other) const {
    if (!IsSameGame(other) || other.IsPreferredTo(*this)) return false;
    for (auto day = other.days.end(); day != other.days.begin();)
        if (!(--day)->first.ends_with(kUnplayed)) return IncludeDay(days, *day);
    return true;
}

void Lineage::PreferTo(const Lineage& other, bool hasMoneyMoved) {
    if (other.days.IsEmpty()) return;
    // Asked before anything changes, since the entries added below would alter the answer.
    const bool goesBack = other.HasAllPlayedIn(*this);
    const auto& [day, steps] = *std::prev(other.days.end());
    LeaveBehindWhatWasBy(other);
    Add(leftBehind, day, steps);
    // So that a later choice counts more than an earlier one.
    hasMoneyMoved || goesBack ? Add(days, RandomId(), 1) : AddUnplayedDay();
    QueueSave();
}

void Lineage::LeaveBehindWhatWasBy(const Lineage& other) {
    // Days that this copy has lived through itself are skipped, or it would count its own past as
    // left behind.
    for (const auto& [day, steps] : other.leftBehind)
        if (!leftBehind.Contains(day) && !days.Contains(day)) Add(leftBehind, day, steps);
    QueueSave();
}

void Lineage::TakeChoicesOf(const Lineage& other) {
    const Days own = std::exchange(days, other.days);
    // Own days go after the other's, in their order, so the last own day stays last: own A, B and
    // other A, C give C, A, B.
    for (const auto& [day, steps] : own) {
        days.Remove(day);
        Add(days, day, steps);
    }
    LeaveBehindWhatWasBy(other);
}

// If the other was left at 5 steps and has since reached 6, the choice no longer holds for it.
bool Lineage::IsPreferredTo(const Lineage& other) const {
    return !other.days.IsEmpty() && IncludeDay(leftBehind, *std::prev(other.days.end()));
}

CopyRelation Lineage::CompareTo(const Lineage& other) const {
    const bool hasAll = Includes(other), isIncluded = other.Includes(*this);
    return hasAll && isIncluded ? CopyRelation::Same
           : hasAll             ? CopyRelation::Newer
           : isIncluded         ? CopyRelation::Older
           : IsSameGame(other)  ? CopyRelation::Diverged
                                : CopyRelation::Stranger;
}

// A past choice is asked for just when the days do not decide. If each copy was once preferred to
// the other, this one counts as older.
CopyRelation Lineage::CompareByChoice(const Lineage& other) const {
    const CopyRelation kin = CompareTo(other);
    if (kin != CopyRelation::Diverged && kin != CopyRelation::Stranger) return kin;
    return other.IsPreferredTo(*this) ? CopyRelation::Older
           : IsPreferredTo(other)     ? CopyRelation::Newer
                                      : kin;
}
