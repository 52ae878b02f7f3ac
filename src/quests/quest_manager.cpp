/*
 * Makes the quest objects, keeps them in one list for each type, and replaces them when the player
 * or a record changes. Start steps, cloud steps and events drive it: a read rebuilds a list and
 * binds it to its record, and a renewed record has its list read again. What was earned in a daily
 * or weekly list is paid out before that list begins anew. A second set of quests follows the
 * achievements of the games service, has no record here and reports its progress in per cent.
 */
#include "quests/quest_manager.h"

#include "cloud/cloud_steps.h"
#include "data/base_data.h"
#include "data/names/analytics_names.h"
#include "events/event_end.h"
#include "framework/events/event_manager.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "quests/quest_kinds.h"
#include "rewards/reward_utils.h"
#include "services/achievements.h"
#include "services/game_analytics.h"
#include "services/social_manager.h"

static AchievementKeeper& PlatformAchievements() { return SocialManager::Instance().Achievements(); }

static const FeatureRow<StartStep> kReadQuests{{
    .moment = StartMoment::DataRead,
    .run = [] { QuestManager::Instance().Init(); },
}};
static const FeatureRow<StartStep> kAskForAchievements{{
    .moment = StartMoment::CanPlay,
    .run = [] { PlatformAchievements().Init(); },
}};
static const FeatureRow<CloudStep> kForgetQuests{{
    .moment = CloudMoment::PlayerForgotten,
    .run = [] { QuestManager::Instance().ClearData(); },
}};
static const FeatureRow<WorldMapStep> kRenewQuests{
    {.moment = VisitMoment::EnergyReloaded, .run = [](WorldMapScene&) { QuestManager::RenewDueLists(); }}};

QuestManager::QuestManager() {
    // The lists exist, though empty, before the first handler is added, so a handler that asks
    // ListOf() finds its place filled.
    MakeLists();
    EventManager::LanguageChanged += {this, &QuestManager::HandleOnLanguageChange};
    EventManager::PlayerRestored += {this, &QuestManager::HandleOnRestoreData};
    QuestProgress::renewed += {this, &QuestManager::HandleOnRenewed};
    auto renew = [] {
        // The clock may be synced before a player is loaded, and then there is no record to renew.
        if (!BaseUser::Instance().IsDataLoaded()) return;
        BaseUser::Instance().Daily.RefreshAll();  // it knows whether they are those of his first day
        RenewDueLists();
    };
    TimeManager::synced += {this, "renew", renew};
    PlatformAchievements().loaded += {this, &QuestManager::ReadAchievementData};
}

QuestManager::~QuestManager() {
    EventManager::LanguageChanged -= {this, &QuestManager::HandleOnLanguageChange};
    EventManager::PlayerRestored -= {this, &QuestManager::HandleOnRestoreData};
    QuestProgress::renewed -= {this, &QuestManager::HandleOnRenewed};
}

// The caller owns the new quest and still has to give it its row and call Init(). An unknown type
// gives null, which callers must test for.
std::unique_ptr<BaseQuest> QuestManager::CreateQuest(QUEST_TYPE type) {
    switch (type) {
        case QUEST_TYPE::KILL:
            return std::make_unique<KillQuest>();
        case QUEST_TYPE::KILL_BY:
            return std::make_unique<KillByQuest>();
        case QUEST_TYPE::BUILD:
            return std::make_unique<BuildQuest>();
        case QUEST_TYPE::PLAY:
            return std::make_unique<PlayQuest>();
        case QUEST_TYPE::COMPLETE:
            return std::make_unique<CompleteQuest>();
        case QUEST_TYPE::USE:
            return std::make_unique<UseQuest>();
        case QUEST_TYPE::CAST:
            return std::make_unique<CastQuest>();
        case QUEST_TYPE::BUY:
            return std::make_unique<BuyQuest>();
        case QUEST_TYPE::COUNT:
            return std::make_unique<CountQuest>();
        case QUEST_TYPE::SELL:
            return std::make_unique<SellQuest>();
        case QUEST_TYPE::SURVIVAL:
            return std::make_unique<SurvivalQuest>();
        case QUEST_TYPE::EQUIP_RUNE:
            return std::make_unique<EquipRuneQuest>();
        case QUEST_TYPE::SPENT:
            return std::make_unique<SpentQuest>();
        case QUEST_TYPE::SUMMON:
            return std::make_unique<SummonQuest>();
        case QUEST_TYPE::ENHANCE:
            return std::make_unique<EnhanceQuest>();
        case QUEST_TYPE::COMPOSE:
            return std::make_unique<ComposeQuest>();
        case QUEST_TYPE::UPGRADE:
            return std::make_unique<UpgradeQuest>();
        case QUEST_TYPE::EARN:
            return std::make_unique<EarnQuest>();
        case QUEST_TYPE::PLAY_VICTORY:
            return std::make_unique<PlayVictoryQuest>();
        default:
            Log::Error("[QuestType] questtype not found: " + ToText(type));
            return nullptr;
    }
}

// ---- the lists ----

void QuestManager::MakeLists() {
    // ListOf() uses the value of the type as an index, so the entries have to come in the order of
    // their values and without gaps: Daily at 0, Weekly at 1, Achievement at 2.
    questLists.clear();
    for (const auto& entry : NamesOf(QuestType{}).Entries()) {
        const auto type = static_cast<QuestType>(entry.value);
        // These two types need their own classes, because Growth() and Dragons() cast to them
        // without a check.
        if (type == QuestType::GrowthPackage)
            questLists.push_back(std::make_unique<GrowthPackageQuest>());
        else if (type == QuestType::UnlockDragonQuest)
            questLists.push_back(std::make_unique<UnlockDragonQuest>());
        else
            questLists.push_back(std::make_unique<QuestList>(type));
    }
}

GrowthPackageQuest& QuestManager::Growth() {
    return static_cast<GrowthPackageQuest&>(ListOf(QuestType::GrowthPackage));
}

UnlockDragonQuest& QuestManager::Dragons() {
    return static_cast<UnlockDragonQuest&>(ListOf(QuestType::UnlockDragonQuest));
}

// The quests are made first, since the other two steps walk over them. A type for which no feature
// has brought a source throws here.
void QuestManager::Read(QuestType type) {
    QuestList& list = ListOf(type);
    list.ReadQuests();
    list.RefreshLocalize();
    list.BindToRecord();
}

void QuestManager::ReadQuestData() {
    // Lists that are not read at the start stay empty until Read() is called for them.
    for (const QuestListSource* source :
         FeatureRow<QuestListSource>::Where(&QuestListSource::isReadAtStart, true))
        Read(source->type);
    // The assignment destroys the former quest before Init() runs on the new one, so the two are
    // not at work side by side.
    encyclopediaQuest = std::make_unique<EncyclopediaQuest>();
    encyclopediaQuest->Init();
}

void QuestManager::RefreshLocalizeQuest() {
    for (const auto& list : questLists) list->RefreshLocalize();
}

void QuestManager::ClearData() {
    // New lists also drop the quests of those that ReadQuestData() does not read again.
    MakeLists();
    ReadQuestData();
}

void QuestManager::RenewDueLists() {
    BaseUser& user = BaseUser::Instance();
    // Gifts come before PrepareQuests(): once a list has begun anew, what was earned in it could
    // no longer be claimed.
    GiveUnclaimed(QuestType::Daily, user.DailyQuestUserData, TimeManager::kDay);
    GiveUnclaimed(QuestType::Weekly, user.WeeklyQuestUserData, TimeManager::kWeek);
    user.DailyQuestUserData.PrepareQuests();
    user.WeeklyQuestUserData.PrepareQuests();
    if (user.ShopData.GrowthData.IsOpen()) user.ShopData.GrowthData.PrepareQuests();
}

void QuestManager::GiveUnclaimed(QuestType type, const QuestUserData& record, int64_t period) {
    QuestList& list = Instance().ListOf(type);
    if (!TimeManager::Instance().HasCome(record.timeResetQuest, period) || !list.GetCountCanReceive()) return;
    // Kept for its lifetime, not for its value: it covers both the claim and the giving below.
    const Lineage::UncountedChanges byItself;
    EndedEvent end{std::string(EventEnd::kQuests), list.ClaimGifts(), {}};
    RewardUtils::GiveGifts(end.gifts, true, QuestListSource::Of(type).source);
    // The event is moved away here, so its gifts have to be given before this line.
    EventEnd::ShowOnMap(std::move(end));
}

void QuestManager::HandleOnRenewed(const QuestProgress& progress) {
    // A record is recognised by its address. One that belongs to no source has nothing read, but
    // the event below is still posted, and it comes after the reading so that listeners find the
    // new quests.
    for (const QuestListSource* source : FeatureRow<QuestListSource>::All())
        if (&source->progress() == &progress) Read(source->type);
    PostEvent(this, EventID::OnReloadQuestNormal);
}

// ---- the games service, which counts in per cent ----

void QuestManager::ReadAchievementData() {
    Log::Info("[Achievement] Read achievement data");
    // Starting from nothing keeps a second answer of the service from doubling the quests.
    platformQuests.clear();
    for (const QuestItemData* row : BaseData::Instance().GetTableRows<TableKind::QuestAchievement>()) {
        // For these rows the description is the key under which the service knows the achievement.
        const AchievementData* known = PlatformAchievements().Achievements.Find(row->description);
        std::unique_ptr<BaseQuest> made = CreateQuest(row->questType);
        // Left out are unknown kinds, achievements that the service did not name, and those
        // already unlocked.
        if (!made || !known || known->unlock) continue;
        BaseQuest& quest = *platformQuests.emplace_back(std::move(made));
        quest.SetTableData(row);
        quest.IsQuestAchievement = true;
        quest.Init();
        quest.OnFinish += {this, &QuestManager::CompleteAchievement};
        quest.OnIncrement += {this, &QuestManager::IncrementAchievement};
        // Turns per cent back into a count, rounded down: step 33 of a goal of 10 gives 330 / 100
        // = 3. The product is made in 64 bits, since a large goal times the step could overflow an
        // int.
        quest.SetCurrentCount(static_cast<int>(int64_t{known->step} * quest.Goal() / 100));
        // Per cent are too coarse to tell each map, so quests about maps also look at the stars
        // that the player has.
        if (auto* map = dynamic_cast<CompleteQuest*>(&quest)) map->CatchUpWithMaps();
    }
}

void QuestManager::IncrementAchievement(BaseQuest& quest) {
    const AchievementData* known = PlatformAchievements().Achievements.Find(quest.description);
    // The share is capped at 1 and then cut, not rounded: 5 of 8 is 0.625 and gives 62.
    const auto percent = static_cast<int>(std::min(quest.GetProgressComplete(), 1.0f) * 100);
    // The service is sent the difference to what it already has: 62 now and 40 there sends 22.
    if (known) PlatformAchievements().IncrementAchievement(quest.description, percent - known->step);
}

void QuestManager::CompleteAchievement(BaseQuest& quest) {
    PlatformAchievements().UnlockAchievement(quest.description);
    GameAnalytics::LogUnlockAchievement(quest.description);
    IncrementAchievement(quest);
    // Comes last, because the calls above still read the quest. The object itself stays in
    // platformQuests until the next read.
    quest.EndForGood();
}
