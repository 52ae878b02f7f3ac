#include "player/base_user.h"

#include <nlohmann/json.hpp>

#include "data/data_storage.h"
#include "data/names/push_keys.h"
#include "data/player_changed.h"
#include "data/player_view.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_utils.h"
#include "framework/sound/sound_manager.h"
#include "framework/time/game_clock.h"
#include "player/player_answers.h"

namespace {

struct Row {
    IData& (*of)(BaseUser&);
    std::string_view cloud;  // its name in the cloud's copy; empty for what belongs to this device
    int refresh;             // its turn when all are refreshed; 0 for none
    bool isCleared = true;   // when the player signs out
};
template <auto Member>
IData& Of(BaseUser& user) {
    return user.*Member;
}

// In this order they are loaded: the tutorial looks at the maps.
constexpr Row kRecords[] = {
    {Of<&BaseUser::DataVersion>, "", 0, false},
    {Of<&BaseUser::AnalyticData>, "", 2, false},
    {Of<&BaseUser::SocialData>, "so", 0},
    {Of<&BaseUser::Daily>, "da", 4},
    {Of<&BaseUser::InfoData>, "i", 3},
    {Of<&BaseUser::GuideData>, "1", 5},
    {Of<&BaseUser::CrystalMine>, "cm", 0, false},
    {Of<&BaseUser::QuestData>, "qe", 0},
    {Of<&BaseUser::MoneyData>, "mo", 1},
    {Of<&BaseUser::SettingData>, "", 0, false},
    {Of<&BaseUser::UserInfoData>, "ui", 7},
    {Of<&BaseUser::ShopData>, "sh", 6},
    {Of<&BaseUser::TutorialData>, "09", 9},
    {Of<&BaseUser::Accessories>, "0", 8},
    {Of<&BaseUser::EventData>, "2", 10},
    {Of<&BaseUser::OfflineEventData>, "03", 11},
    {Of<&BaseUser::TournamentUserData>, "04", 12},
    {Of<&BaseUser::DailyQuestUserData>, "05", 13},
    {Of<&BaseUser::WeeklyQuestUserData>, "06", 14},
    {Of<&BaseUser::AdsData>, "07", 0},
    {Of<&BaseUser::EnergyUserData>, "08", 0},
    {Of<&BaseUser::ColosseumUserData>, "10", 15},
    {Of<&BaseUser::TrialOfGodsUserData>, "11", 16},
    {Of<&BaseUser::UserTowerEnhanceData>, "12", 17, false},
};
constexpr int kLastRefresh = 17;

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

BaseUser& BaseUser::Instance() {
    if (!Current()) Current() = std::make_unique<BaseUser>();
    return *Current();
}

int BaseUser::GetCountNotifyFacebook(int maxShare, int maxInvite, int maxLike, int maxJoin) const {
    return Daily.Facebook.CheckCanReceiveInvite(maxInvite) + Daily.Facebook.CheckCanReceiveShare(maxShare) +
           SocialData.facebook.CheckCanReceiveJoin(maxJoin) +
           SocialData.facebook.CheckCanReceiveLike(maxLike);
}

void BaseUser::Load(IData& record) {
    AutoSaveData::Instance().Save();  // what has changed would be read over
    record.LoadAndInsertData();
}

void BaseUser::LoadData() {
    if (!AreTablesRead()) return;
    AutoSaveData::Instance().Save();
    for (const Row& row : kRecords) row.of(*this).LoadAndInsertData();
    BeginToAnswer();
}

void BaseUser::BeginToAnswer() {
    isDataLoaded = true;
    isCleared = false;
    Accessories.RefreshData();  // his luck begins with him
    SettingData.Apply();
    PlayerAnswers::Begin();
    const Action refreshDay(this, &BaseUser::OnDayKnown);
    TimeManager::synced -= refreshDay;
    TimeManager::synced += refreshDay;
}
void BaseUser::OnDayKnown() {
    EventData.eventRookieRushData.RefreshData();
    Daily.RefreshAll();
}

void BaseUser::RefreshData() {
    Log::Info("[Data] BaseUser Refresh Data****************");
    for (int turn = 1; turn <= kLastRefresh; ++turn)
        for (const Row& row : kRecords)
            if (row.refresh == turn) row.of(*this).RefreshAll();
    SoundManager::Instance().UpdateData(SettingData.OnMusic(), SettingData.OnSound());
    PlayerChanged::Run();
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

std::vector<const IData*> BaseUser::Records() const {
    std::vector<const IData*> records;
    for (const Row& row : kRecords) records.push_back(&row.of(const_cast<BaseUser&>(*this)));
    return records;
}
RecordTexts BaseUser::Texts() const {
    RecordTexts texts;
    for (const IData* record : Records()) texts.emplace_back(record->key, record->Text());
    return texts;
}
bool BaseUser::Owns(const IData& record) const {
    const std::vector<const IData*> records = Records();
    return std::find(records.begin(), records.end(), &record) != records.end();
}

void BaseUser::ClearStored() {
    isCleared = true;
    Preferences::Instance().DeleteAll();
}

void BaseUser::ResetData() {
    for (const Row& row : kRecords)
        if (row.isCleared) row.of(Instance()).ClearData();
    AutoSaveData::Instance().ClearStack();
    Forget();
    // The map and its timers go on until the title shows: they find a new player, of whom nothing is saved.
    for (const Row& row : kRecords) row.of(Instance()).InitAll();
}
void BaseUser::Forget() {
    const bool wasLoaded = Current() && Current()->isDataLoaded;
    Current().reset();
    if (!wasLoaded) return;
    PlayerView::SetCurrent(nullptr);
    PlayerChanged::Run();
}

std::string BaseUser::GetDataCloud() const {
    if (!isDataLoaded) return "";
    Json copy = Json::object();
    for (const Row& row : kRecords)
        if (!row.cloud.empty()) row.of(const_cast<BaseUser&>(*this)).ToJson(copy[std::string(row.cloud)]);
    copy["IsDataLoaded"] = true;
    return JsonTree::Print(copy);
}

// The whole player of the copy, or a reason why he cannot be read.
static void ReadCopy(BaseUser& user, const std::string& text) {
    const Json copy = JsonTree::Parse(text);
    bool isPlayer = false;
    for (const Row& row : kRecords) {
        IData& record = row.of(user);
        if (row.cloud.empty()) {
            // The settings start anew.
            if (&record == &user.SettingData)
                record.InitAll();
            else
                record.LoadAndInsertData();
            continue;
        }
        record.InitAll();
        const auto stored = copy.find(row.cloud);
        if (stored == copy.end() || stored->is_null()) continue;
        if (!stored->is_object() || !record.InsertJson(*stored))
            throw std::runtime_error("its record \"" + std::string(row.cloud) + "\" is damaged");
        isPlayer = true;
    }
    if (!isPlayer) throw std::runtime_error("it holds no player");
}

bool BaseUser::SetDataFromCloud(const std::string& text) {
    if (text.empty()) {
        Log::Warning("[CLOUD] Data could is empty");
        return false;
    }
    if (!AreTablesRead()) return false;
    AutoSaveData::Instance().Save();  // the counters of this device go on
    // Records look at each other through Instance() while they are read.
    auto before = std::exchange(Current(), std::make_unique<BaseUser>());
    try {
        ReadCopy(*Current(), text);
    } catch (const std::exception& e) {
        Current() = std::move(before);
        Log::Error(std::string("[CLOUD] the copy cannot be restored: ") + e.what());
        return false;
    }
    Current()->BeginToAnswer();
    Current()->RefreshData();
    if (before)
        for (const auto& [id, what] : before->ShopData.ReceiptsUnknownTo(Current()->ShopData))
            missesReceipt(id, what);
    AutoSaveData::Instance().Save();
    return true;
}
