/*
 * Holds the one player as an object that can be exchanged whole, and walks his records through the
 * table kRecords, so that loading, refreshing, clearing and copying follow the same rows. The
 * stored keys in Preferences are the state that these steps share: LoadData() reads the game from
 * them, and the drawers are copies of them under a longer key. A cloud copy is a single JSON text;
 * ReplacePlayer() reads it into a new player beside the old one and takes the old one back if that
 * fails. After either way of reading, OnPlayerRead() allows saving and connects the player to the
 * clock. RefreshData() then works out what depends on the time and on other records, which
 * LoadData() leaves to its caller.
 */
#include "player/base_user.h"

#include <nlohmann/json.hpp>

#include "data/data_storage.h"
#include "data/names/pref_keys.h"
#include "data/names/push_keys.h"
#include "data/player_changed.h"
#include "data/player_view.h"
#include "engine/core/json_member.h"
#include "engine/core/strings.h"
#include "engine/storage/disk_state.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/events/event_manager.h"
#include "framework/scene/scene_utils.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/time_manager.h"
#include "player/player_answers.h"
#include "player/purse.h"
#include "player/saved_copy.h"
#include "player/taken_receipts.h"
#include "player/wrong_clock.h"

namespace {

// A row holds a function and not a reference, because the player object is exchanged: the same
// table must serve the old player, the new one and one that is only being read.
struct Row {
    StoredRecord& (*of)(BaseUser&);
    std::string_view cloud;  // its name in the cloud's copy; empty for what belongs to this device
    int refresh;             // its turn when all are refreshed; 0 for none
    bool isCleared = true;   // when a new player begins
};
// Turns a pointer to a member into a plain function, so that records of different types fit into
// one constexpr table.
template <auto Member>
StoredRecord& Of(BaseUser& user) {
    return user.*Member;
}

constexpr std::string_view kLineage = "13", kShop = "sh", kProgress = "i", kLessons = "09", kRunes = "0",
                           kTowers = "12", kLoaded = "IsDataLoaded";

// In this order they are loaded: the tutorial looks at the maps.
constexpr Row kRecords[] = {
    {Of<&BaseUser::DataVersion>, "", 0, false},
    {Of<&BaseUser::AnalyticData>, "", 2, false},
    {Of<&BaseUser::SocialData>, "so", 0},
    {Of<&BaseUser::Daily>, "da", 4},
    {Of<&BaseUser::ProgressData>, kProgress, 3},
    {Of<&BaseUser::GuideData>, "1", 5},
    {Of<&BaseUser::CrystalMine>, "cm", 0, false},
    {Of<&BaseUser::Achievements>, "qe", 0},
    {Of<&BaseUser::MoneyData>, "mo", 1},
    {Of<&BaseUser::SettingData>, "", 0, false},
    {Of<&BaseUser::UserInfoData>, "ui", 7},
    {Of<&BaseUser::ShopData>, kShop, 6},
    {Of<&BaseUser::TutorialData>, kLessons, 9},
    {Of<&BaseUser::Accessories>, kRunes, 8},
    {Of<&BaseUser::EventData>, "2", 10},
    {Of<&BaseUser::LastingEvents>, "03", 11},
    {Of<&BaseUser::TournamentUserData>, "04", 12},
    {Of<&BaseUser::DailyQuestUserData>, "05", 13},
    {Of<&BaseUser::WeeklyQuestUserData>, "06", 14},
    {Of<&BaseUser::AdsData>, "07", 0},
    {Of<&BaseUser::EnergyUserData>, "08", 0},
    {Of<&BaseUser::ColosseumUserData>, "10", 15},
    {Of<&BaseUser::TrialOfGodsUserData>, "11", 16},
    {Of<&BaseUser::UserTowerEnhanceData>, kTowers, 17, false},
    {Of<&BaseUser::Lineage>, kLineage, 0},
    {Of<&BaseUser::UnknownRecords>, "", 0},
};
// Must be the highest turn in kRecords. RefreshData() counts up to it, so a row with turn 18 would
// be passed over until this is raised.
constexpr int kLastRefresh = 17;

// What stays where it is when games change places. The keys of all others begin with kDrawers.
constexpr std::string_view kOfDevice[] = {PlayerPrefsConstants::VERSION_UPDATE_DATA,
                                          PlayerPrefsConstants::ANALYTICS_DATA,
                                          PlayerPrefsConstants::SETTING,
                                          PlayerPrefsConstants::LANGUAGE_LOCAL,
                                          PlayerPrefsConstants::PRIZE_DEVICE,
                                          PlayerPrefsConstants::VERIFY_CLIENT_CODE,
                                          PlayerPrefsConstants::VERIFY_CLIENT_VERSION,
                                          Preferences::kRecordId,
                                          "time_count",
                                          "days_without_world"};
// The key "x" of the game in drawer "a" is stored as "drawer/a/x".
constexpr std::string_view kDrawers = "drawer/";
// What was paid, counted or taken in a day, a week or a season. It goes with the game in hand wherever that
// goes on, so that no change of accounts makes it undone.
constexpr std::string_view kPast = "past.";

// A key belongs to the game unless it is listed in kOfDevice or lies in a drawer, so a new key
// moves with the game without being named here. The answer is a list of its own, and callers may
// delete or copy keys while they go through it.
std::vector<std::string> KeysOfGame() {
    std::vector<std::string> keys = Preferences::Instance().Keys("");
    std::erase_if(keys, [](const std::string& key) {
        return key.starts_with(kDrawers) || std::ranges::count(kOfDevice, key) > 0;
    });
    return keys;
}

// The keys in place go first, or those that the drawer does not have would pass into the other
// game. Then "drawer/a/x" becomes "x" again and the drawer is emptied. From an empty drawer
// nothing comes back, and the next LoadData() finds a new player.
void RestoreKeysFrom(const std::string& drawer) {
    Preferences& kept = Preferences::Instance();
    for (const std::string& key : KeysOfGame()) kept.Delete(key);
    const std::string place = BaseUser::KeyPrefixOf(drawer);
    for (const std::string& key : kept.Keys(place)) kept.Copy(key, key.substr(place.size()));
    BaseUser::EmptyDrawer(drawer);
}

// Empty before the first Instance() and after Forget(), so whoever uses it directly has to check.
std::unique_ptr<BaseUser>& Current() {
    static std::unique_ptr<BaseUser> current;
    return current;
}

// A player's lists are as long as the tables: read without them, he would lose everything.
bool AreTablesRead() {
    if (DataStorage::Instance().IsLoaded()) return true;
    Log::Error("[Data] no player can be read before the tables are");
    return false;
}

}  // namespace

// An empty name counts as known, too, because the rows of this device have one. kLoaded is only
// the mark at the end of a copy and must not be carried along as a foreign record.
static bool IsOwnRecord(std::string_view name) {
    return name == kLoaded || std::ranges::count(kRecords, name, &Row::cloud) > 0;
}

UnknownRecords::UnknownRecords() : SavedRecord(PlayerPrefsConstants::LATER_RECORDS) {}

void UnknownRecords::Describe(Type<UnknownRecords>& t) {
    t.Field("texts", &UnknownRecords::texts);
    t.Field("names", &UnknownRecords::names);
}

// The names go into the saved record, so that another version can tell which key belongs to which
// name in the cloud. The keys are asked of Instance(), so this must not run while the first player
// is still being constructed: Current() is empty then, and Instance() would construct another.
void UnknownRecords::InitData() {
    texts.Clear();
    names.Clear();
    for (const Row& row : kRecords)
        if (!row.cloud.empty()) names[std::string(row.of(BaseUser::Instance()).key)] = row.cloud;
}

// Until InitData() replaces them, `names` are those of the version that saved this record. Only a
// name that this version does not know is taken by its key, and a text found there replaces the
// one carried so far.
void UnknownRecords::Collect(const std::function<std::string(const std::string& key)>& take) {
    OrderedMap<std::string, std::string> all = texts;
    for (const auto& [key, name] : names)
        if (std::string text = IsOwnRecord(name) ? "" : take(key); !text.empty()) all[name] = std::move(text);
    // Clears `texts` as well and writes the names of this version, so the collected texts are put
    // back only afterwards.
    InitData();
    texts = std::move(all);
}

// A player made here is not loaded, and CanSave() is false for him. Don't keep the reference
// across Forget(), ResetData() or ReplacePlayer(): they destroy the object behind it.
BaseUser& BaseUser::Instance() {
    if (!Current()) Current() = std::make_unique<BaseUser>();
    return *Current();
}

int BaseUser::GetCountNotifyFacebook(int maxShare, int maxInvite, int maxLike, int maxJoin) const {
    return Daily.Facebook.CheckCanReceiveInvite(maxInvite) + Daily.Facebook.CheckCanReceiveShare(maxShare) +
           SocialData.facebook.CheckCanReceiveJoin(maxJoin) +
           SocialData.facebook.CheckCanReceiveLike(maxLike);
}

void BaseUser::Load(StoredRecord& record) {
    AutoSaveData::Instance().Save();  // what has changed would be read over
    record.LoadAndInsertData();
}

void BaseUser::LoadData() {
    if (!AreTablesRead()) return;
    AutoSaveData::Instance().Save();
    for (const Row& row : kRecords) row.of(*this).LoadAndInsertData();
    // Moves the foreign records out of their own keys into this one, so each is kept in a single
    // place. Their old keys are deleted as they are read.
    UnknownRecords.Collect([](const std::string& key) {
        std::string text = Preferences::Instance().GetText(key);
        Preferences::Instance().Delete(key);
        return text;
    });
    // An earlier version has carried them.
    for (const Row& row : kRecords) {
        const std::string* text = UnknownRecords.texts.Find(std::string(row.cloud));
        // A text stored under the record's own key wins over the carried one. The carried one is
        // removed in both cases, or MakeCopy() would write the same name twice.
        if (text && row.of(*this).StoredText().empty()) row.of(*this).InsertJson(JsonTree::Parse(*text));
        if (text) UnknownRecords.texts.Remove(std::string(row.cloud));
    }
    // The copy in the cloud may be whole. This one replaces it only when the player wants that.
    if (std::ranges::any_of(Records(), &StoredRecord::isBroken)) Lineage.BecomeNewGame();
    OnPlayerRead();
    Lineage.Begin();
}

// Runs for each player that is read, from LoadData() or ReplacePlayer(). Each handler is therefore
// taken off its signal before it is added, or a second load would make it run twice.
void BaseUser::OnPlayerRead() {
    isDataLoaded = true;
    isCleared = false;
    Accessories.RefreshData();  // his luck begins with him
    SettingData.Apply();
    PlayerAnswers::Begin();
    const Action refreshDay(this, &BaseUser::OnDayKnown);
    TimeManager::synced -= refreshDay;
    TimeManager::synced += refreshDay;
    const Action goOnWithPaid(this, "paid", WrongClock::GoOnWithPaid);
    TimeManager::corrected -= goOnWithPaid;
    TimeManager::corrected += goOnWithPaid;
    const Action refreshOffers(&EventData.eventRookieRushData, &EventRookieRushData::RefreshData);
    for (Signal<>* moment : {&Connectivity::changed, &EventManager::DayBegan}) {
        *moment -= refreshOffers;
        *moment += refreshOffers;
    }
}
void BaseUser::OnDayKnown() {
    EventData.eventRookieRushData.RefreshData();
    Daily.RefreshAll();
    EnergyUserData.GiveRegainedEnergy();
}

void BaseUser::RefreshData() {
    Log::Info("[Data] BaseUser Refresh Data****************");
    // Asked before the records change, because the refresh itself may look like progress in the
    // game.
    const bool wasCounted = Lineage.IsCounted();
    // The table stands in the order of loading, so each turn searches it anew: MoneyData with turn
    // 1 runs before AnalyticData with turn 2, although it stands further down. Rows with 0 are
    // never met, since counting starts at 1.
    for (int turn = 1; turn <= kLastRefresh; ++turn)
        for (const Row& row : kRecords)
            if (row.refresh == turn) row.of(*this).RefreshAll();
    EnergyUserData.GiveRegainedEnergy();
    if (wasCounted) Lineage.IgnoreLastChanges();  // his runes are in order now, for example
    AdsData.RestoreToday();
    SoundManager::Instance().ApplySwitches(SettingData.IsMusicOn(), SettingData.IsSoundOn());
    // Told last, so that whoever listens finds all records in order.
    PlayerChanged::Run();
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

// The pointers follow the order of kRecords and hold only as long as this player does. The cast is
// needed because the rows take a player that can be changed; what is handed out is const again.
std::vector<const StoredRecord*> BaseUser::Records() const {
    std::vector<const StoredRecord*> records;
    for (const Row& row : kRecords) records.push_back(&row.of(const_cast<BaseUser&>(*this)));
    return records;
}
RecordTexts BaseUser::Texts() const {
    RecordTexts texts;
    for (const StoredRecord* record : Records()) texts.emplace_back(record->key, record->Text());
    return texts;
}
// While this is false, StoreInDrawer() and ReplaceInDrawer() leave the drawer as it is, so a fresh
// or cleared player cannot take the place of a game that waits there.
bool BaseUser::CanSave() const { return isDataLoaded && !isCleared && DiskState::IsRead(); }
// Compares addresses, not contents: a record built on its own, such as the one LineageOf()
// answers, belongs to no player.
bool BaseUser::Owns(const StoredRecord& record) const { return std::ranges::count(Records(), &record) > 0; }

void BaseUser::ClearStored() {
    isCleared = true;
    Preferences::Instance().DeleteAll();
}

// Rows with isCleared false keep what is stored, such as the settings and the mine. After
// Forget(), Instance() makes a new player, and it is his records that the last loop fills.
void BaseUser::ResetData() {
    for (const Row& row : kRecords)
        if (row.isCleared) row.of(Instance()).ClearData();
    // Has to come before Forget(), which destroys the records that are waiting.
    AutoSaveData::Instance().ForgetWaiting();
    Forget();
    // The map and its timers go on until the title shows: they find a new player, of whom nothing is saved.
    for (const Row& row : kRecords) row.of(Instance()).InitAll();
}
void BaseUser::Forget() {
    // Remembered now, because the next line destroys the object. A player who was never loaded was
    // shown to nobody, so nobody is told.
    const bool wasLoaded = Current() && Current()->isDataLoaded;
    Current().reset();
    if (!wasLoaded) return;
    PlayerView::SetCurrent(nullptr);
    PlayerChanged::Run();
}

std::string BaseUser::Owner() const {
    return UserInfoData.token_id.empty() ? Lineage.Game() : UserInfoData.token_id;
}
// An empty owner is accepted for any game. Otherwise it may be the account, the game's own name,
// or one of the names listed under kReplacedGames.
bool BaseUser::IsOwnedBy(const std::string& owner) const {
    if (owner.empty() || owner == UserInfoData.token_id || owner == Lineage.Game()) return true;
    const std::string left = Preferences::Instance().GetText(kReplacedGames);
    return std::ranges::count(Words(left), owner) > 0;
}

// ---- games in drawers ----

void BaseUser::StoreInDrawer(const std::string& drawer) {
    if (!CanSave()) return;
    // The copy is made from stored keys and not from the records in memory, so the lineage is
    // brought up to date and everything is saved before the keys are copied.
    Lineage.Update();
    AutoSaveData::Instance().Save();
    EmptyDrawer(drawer);
    const std::string place = KeyPrefixOf(drawer);
    for (const std::string& key : KeysOfGame()) Preferences::Instance().Copy(key, place + key);
}

void BaseUser::ReplaceInDrawer(const std::string& drawer) {
    if (!CanSave()) return;
    AutoSaveData::Instance().Save();
    // Chooses what passes into the other game: its records except the user info, which keeps the
    // name there, and the keys that begin with kPast. Any other key in the drawer stays.
    auto goesOn = [this](std::string_view key) {
        return key.starts_with(kPast) ||
               (key != UserInfoData.key && std::ranges::count(Records(), key, &StoredRecord::key) > 0);
    };
    Preferences& kept = Preferences::Instance();
    const std::string place = KeyPrefixOf(drawer);
    // Deleted first, so that a key which the game in hand does not have is gone there, too.
    for (const std::string& key : kept.Keys(place))
        if (goesOn(key.substr(place.size()))) kept.Delete(key);
    for (const std::string& key : KeysOfGame())
        if (goesOn(key)) kept.Copy(key, place + key);
}

std::string BaseUser::KeyPrefixOf(const std::string& drawer) { return std::string(kDrawers) + drawer + "/"; }

// `to` is emptied before `from` is read, so the two must be different drawers.
void BaseUser::CopyDrawer(const std::string& from, const std::string& to) {
    EmptyDrawer(to);
    const std::string place = KeyPrefixOf(from);
    for (const std::string& key : Preferences::Instance().Keys(place))
        Preferences::Instance().Copy(key, KeyPrefixOf(to) + key.substr(place.size()));
}

void BaseUser::EmptyDrawer(const std::string& drawer) {
    for (const std::string& key : Preferences::Instance().Keys(KeyPrefixOf(drawer)))
        Preferences::Instance().Delete(key);
}

void BaseUser::LoadFromDrawer(const std::string& drawer) {
    ResetData();
    RestoreKeysFrom(drawer);
}

// ---- the copy in the cloud ----

// `textOf` answers the text of each record, or nothing.
static std::string MakeCopy(const UnknownRecords& later,
                            const std::function<std::string(const StoredRecord& record)>& textOf) {
    // Every entry ends with a comma, and the mark kLoaded closes the list, so the text is valid
    // however many entries there are: {"so":{...},"da":null,"IsDataLoaded":true}. The texts are
    // JSON already and go in as they are. An empty one becomes null, which ReadCopy() takes for a
    // missing record.
    std::string copy = "{";
    auto add = [&copy](std::string_view name, std::string_view text) {
        copy.append(JsonTree::Print(name)).append(":").append(text.empty() ? "null" : text).append(",");
    };
    for (const Row& row : kRecords)
        if (!row.cloud.empty()) add(row.cloud, textOf(row.of(BaseUser::Instance())));
    for (const auto& [name, text] : later.texts)
        if (Json::accept(text)) add(name, text);  // a broken one would spoil the whole copy
    return copy + JsonTree::Print(kLoaded) + ":true}";
}

std::string BaseUser::CopyForCloud() const {
    return isDataLoaded ? MakeCopy(UnknownRecords, &StoredRecord::Text) : "";
}
// Built from what is stored, while CopyForCloud() takes the records as they are in memory.
std::string SavedCopy() { return MakeCopy(BaseUser::Instance().UnknownRecords, &StoredRecord::StoredText); }

// No player is made for this: each record's key is looked up below the drawer's prefix. The player
// in hand only lends the keys.
std::string BaseUser::CopyInDrawer(const std::string& drawer) {
    const std::string place = KeyPrefixOf(drawer);
    if (Preferences::Instance().Keys(place).empty()) return "";
    auto textOf = [&place](std::string_view key) {
        return Preferences::Instance().GetText(place + std::string(key));
    };
    ::UnknownRecords later;
    if (const std::string text = textOf(later.key); !text.empty()) later.InsertJson(JsonTree::Parse(text));
    // The drawer may have been filled by another version, so its foreign records are collected
    // here as in LoadData(), but nothing is deleted from the drawer.
    later.Collect(textOf);
    return MakeCopy(later, [&textOf](const StoredRecord& record) { return textOf(record.key); });
}

// The whole player of the copy, or a reason why he cannot be read.
static void ReadCopy(BaseUser& user, const std::string& text) {
    // Throws at the first damaged record; the caller then throws away the half-read player.
    const Json copy = JsonTree::Parse(text);
    bool isPlayer = false;
    for (const Row& row : kRecords) {
        StoredRecord& record = row.of(user);
        if (row.cloud.empty()) {
            record.LoadAndInsertData();  // it belongs to this device
            continue;
        }
        // A record that is missing or null in the copy thus begins anew.
        record.InitAll();
        const auto stored = copy.find(row.cloud);
        if (stored == copy.end() || stored->is_null()) continue;
        if (!stored->is_object() || !record.InsertJson(*stored))
            throw std::runtime_error("its record \"" + std::string(row.cloud) + "\" is damaged");
        isPlayer = true;
    }
    if (!isPlayer) throw std::runtime_error("it holds no player");
    user.UnknownRecords.InitAll();
    for (const auto& record : copy.items())
        if (!IsOwnRecord(record.key()))
            user.UnknownRecords.texts[record.key()] = JsonTree::Print(record.value());
}

// Out of another copy of the game in hand, which has this money. What it lends of it, this one lends, too.
static void TakeMissingReceipts(const ShopData& paid, const Purse& money, const Loans& loansThere) {
    const BaseUser& user = BaseUser::Instance();
    const ShopData::Receipts missing = user.ShopData.ReceiptsOnlyIn(paid, user.UserInfoData.token_id, true);
    const Purse come = TakeReceipts(paid, missing, money + loansThere.Lent());
    // An example in rubies: with 100 here and 30 lent there, 130 are offered to TakeReceipts(). If
    // 120 come, 20 are more than the money and within the 30, so 20 are taken from the current
    // game again and added to its loans.
    const Purse lent = (come - money).LimitedTo(loansThere.Lent());
    if (lent == Purse()) return;
    (Purse() - lent).AddToCurrentGame();
    Loans loans = Loans::Current();
    loans.SetLent(loans.Lent() + lent);
    loans.SaveToCurrentGame();
}

// `prepare` runs when it is sure to succeed.
bool BaseUser::ReplacePlayer(const std::string& copy, const std::string& owner, const ::ShopData& waiting,
                             const std::function<void()>& prepare) {
    if (copy.empty()) {
        Log::Warning("[CLOUD] Data could is empty");
        return false;
    }
    if (!AreTablesRead()) return false;
    AutoSaveData::Instance().Save();  // the counters of this device go on
    // Records look at each other through Instance() while they are read.
    auto before = std::exchange(Current(), std::make_unique<BaseUser>());
    try {
        ReadCopy(*Current(), copy);
    } catch (const std::exception& e) {
        // Puts the old player back; nothing stored has been touched up to here.
        Current() = std::move(before);
        Log::Error(std::string("[CLOUD] the copy cannot be restored: ") + e.what());
        return false;
    }
    // For a drawer this replaces the stored keys of the game. It has to run before the Save()
    // below, or it would delete what was just written for the new player.
    prepare();
    BaseUser& user = *Current();
    user.UserInfoData.token_id = owner;
    if (before && before->isDataLoaded) user.ShopData.TakeOrdersOf(before->ShopData, waiting);
    user.Lineage.BeginOwnLine();
    user.OnPlayerRead();
    user.RefreshData();
    // Once more after RefreshData(), whose changes would otherwise count as played.
    user.Lineage.IgnoreLastChanges();  // nobody has played it here yet
    // What has come to his game since that copy comes along. Both are written at once, or neither is.
    if (before && before->UserInfoData.token_id == owner && before->Lineage.IsSameGame(user.Lineage)) {
        TakeMissingReceipts(before->ShopData, {before->MoneyData.Ruby(), before->MoneyData.Topaz()},
                            Loans::Of(before->Lineage));
    }
    AutoSaveData::Instance().Save();
    return true;
}

bool BaseUser::ReplaceWithCopy(const std::string& text) {
    // The account stays that of the player in hand, whatever the copy says.
    return ReplacePlayer(text, std::string(Instance().UserInfoData.token_id), {}, [] {});
}
bool BaseUser::LoadFromDrawer(const std::string& drawer, const std::string& copy) {
    // ShopOf() is worked out before the call, while the drawer is still full; RestoreKeysFrom()
    // empties it later.
    return ReplacePlayer(copy, drawer, ShopOf(CopyInDrawer(drawer)), [&drawer] { RestoreKeysFrom(drawer); });
}

// The first games did not write one. Heroes, maps and rubies are there to be counted.
static void CountHeroesAndMaps(const Json& records, Lineage& lineage) {
    // at() throws when there is no such record, which is how LineageOf() refuses a text without a
    // player. The map becomes the highest index with stars: for 3, 0, 1, 0 it is 2.
    const Json& info = records.at("i");
    for (const Json& hero : info.at("he")) lineage.heroes += hero.value("un", 0.0) > 0;
    for (size_t map = 0; map < info.at("ma").size(); ++map)
        if (info["ma"][map].value("s", 0) > 0) lineage.map = static_cast<int>(map);
    lineage.rubies = records.at("mo").value("g", 0.0);
    lineage.topaz = records.at("mo").value("0", 0.0);
    lineage.name = records.value("ui", Json::object()).value("n", "");
}

// Throws when it holds no player.
Lineage BaseUser::LineageOf(const std::string& copy) {
    ::Lineage lineage;
    // Reads this one member first; the whole copy is parsed only when it has none.
    const Json own = ParseMember(copy, kLineage);
    if (own.contains(kLineage))
        lineage.InsertJson(own[std::string(kLineage)]);
    else
        CountHeroesAndMaps(JsonTree::Parse(copy), lineage);
    return lineage;
}

// The record is written into an empty object, so no member of the old one is left. `records` is a
// copy of its own unless the caller moves it in.
static std::string CopyWith(Json records, std::string_view name, const StoredRecord& record) {
    Json& own = records[std::string(name)] = Json::object();
    record.ToJson(own);
    return JsonTree::Print(records);
}
std::string BaseUser::CopyWithLineage(const std::string& copy, const ::Lineage& lineage) {
    return CopyWith(JsonTree::Parse(copy), kLineage, lineage);
}

// InitAll() comes first, so a copy without progress gives a fresh record and not what was read
// before.
static void ReadProgress(ProgressRecord& progress, const Json& records) {
    progress.InitAll();
    if (const auto own = records.find(kProgress); own != records.end()) progress.InsertJson(*own);
}

std::string BaseUser::CopyWithStarsOf(const std::string& copy, const std::string& other) {
    Json records = JsonTree::Parse(copy), theirs = JsonTree::Parse(other);
    ProgressRecord progress, won;
    ReadProgress(progress, records), ReadProgress(won, theirs);
    bool isNew = false;
    // Takes the better result for each map: 3, 1, 0 and 2, 2, 0 give 3, 2, 0, and the second map
    // sets isNew. One index serves both records, which relies on their Maps being equally long.
    for (size_t map = 0; map < progress.Maps.size(); ++map) {
        const int before =
            std::exchange(progress.Maps[map].star, std::max(progress.Maps[map].star, won.Maps[map].star));
        isNew |= progress.Maps[map].star != before;
    }
    // The very same text, not one printed anew: HasAllMapsAndNoLess() compares the two as strings.
    if (!isNew) return copy;
    // If the other copy has no lessons either, this writes null, which is read as a missing
    // record.
    if (!records.contains(kLessons)) records[std::string(kLessons)] = theirs[std::string(kLessons)];
    ::Lineage lineage = LineageOf(copy);
    const ::Lineage played = LineageOf(other);
    lineage.map = std::max(lineage.map, played.map);
    lineage.playedAt = std::max(lineage.playedAt, played.playedAt);
    return CopyWithLineage(CopyWith(std::move(records), kProgress, progress), lineage);
}

bool HasAllMapsAndNoLess(const std::string& copy, const std::string& other) {
    // A changed text means that the other copy has a star which this one lacks.
    if (BaseUser::CopyWithStarsOf(copy, other) != copy) return false;
    auto read = [](const std::string& text) {
        const Json records = JsonTree::Parse(text);
        // A list in the order of the names below, so played[0] is the progress. All that remains
        // must be equal; being further on in runes or towers also makes the answer false.
        Json played;
        for (std::string_view name : {kProgress, kRunes, kTowers})
            played.push_back(records.value(std::string(name), Json::object()));
        for (const char* name : {"ma", "au"}) played[0].erase(name);  // maps, and videos of the day
        return played;
    };
    return read(copy) == read(other);
}

ShopData BaseUser::ShopOf(const std::string& copy) {
    ::ShopData shop;
    // An empty text, as CopyInDrawer() answers for an empty drawer, gives a fresh ShopData.
    const Json records = copy.empty() ? Json() : ParseMember(copy, kShop);
    if (records.contains(kShop)) shop.InsertJson(records[std::string(kShop)]);
    return shop;
}

// With the heroes 1, 2 and 5 asked for and only 1 and 5 in the copy, the answer is 1.
int CountMissingHeroes(const std::string& copy, const std::set<int>& heroes) {
    if (heroes.empty()) return 0;
    ProgressRecord progress;
    ReadProgress(progress, ParseMember(copy, kProgress));
    return static_cast<int>(
        std::ranges::count_if(heroes, [&progress](int id) { return !progress.HasHero(id); }));
}

void BaseUser::AddMissingReceipts(const ::ShopData::Receipts& missing) {
    if (missing.IsEmpty()) return;
    // Works by its lifetime: it has to stand before the loop and live until the last receipt has
    // been given.
    const ::Lineage::ChangesWithoutPlaying comesByItself;
    for (const auto& [id, what] : missing) missesReceipt(id, what);
}

// LineageOf() throws when the text holds no player; a copy of another game is passed over without
// a word.
void BaseUser::AddMissingReceipts(const std::string& copy) {
    if (copy.empty()) return;
    const ::Lineage other = LineageOf(copy);
    if (!Instance().Lineage.IsSameGame(other)) return;
    TakeMissingReceipts(ShopOf(copy), Purse::Of(other), Loans::Of(other));
}
