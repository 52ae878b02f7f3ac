// What an event still owes the player when it is over.
#include "events/event_end.h"
#include "cloud/cloud_steps.h"
#include "data/records/gods.h"
#include "events/event_service.h"
#include "events/rookie/rookie_milestones.h"
#include "framework/events/event_manager.h"
#include "framework/time/time_manager.h"
#include "home/frame_clock_test.h"
#include "modes/colosseum/shops/colosseum_pass_info.h"
#include "modes/trial_of_gods/trial_season.h"
#include "platform/store.h"
#include "quests/quest_manager.h"
#include "shop/holdings.h"

namespace {

struct EventEndTest : FrameClockTest {
    static BaseUser& User() { return BaseUser::Instance(); }
    static EventData& Events() { return User().EventData; }
    void Begin(const std::string& setting) {
        ASSERT_EQ(Play::Set(setting), "");
        Open("WorldMap");
        Do("wait 1");
    }
    // For a test of other events, all of which outlast his first days.
    static void EndFirstDays() {
        // Otherwise the end of the first days could pay into the totals that a test compares.
        Events().eventRookieRushData.Reset();
        Events().eventRookieRushData.StartRookieClock(0);
    }
    // The same as leaving the game and starting it again: the user is written, dropped from memory
    // and read back, so only what was saved counts.
    static void LoadAgain() {
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        User().LoadData();
        User().RefreshData();
    }
    static void Schedule(const ScheduledEvent& entry) {
        EventOnlineConfig config;
        for (EventType type : {EventType::VirenHalloween, EventType::NewYear, EventType::EventSummer,
                               EventType::EventColosseum, EventType::EventToG, EventType::EventRookieRush})
            config.eventConfig[static_cast<int>(type)] = entry;
        EventService::Instance().SetData(config);
    }
    // Loads first, so that the change of season has to be found from saved data. Read as Unix
    // seconds, the new season starts in 2096, so it is known but has not begun.
    void NextYear() {
        LoadAgain();
        Schedule({.seasonId = 9999, .isLive = true, .startTime = 4000000000, .endTime = 4100000000});
    }
};

struct Owed {
    const char* setting;
    void (*earn)();
    std::map<ItemType, int> gifts;
};

void Complete(QuestType list) {
    BaseQuest& quest = *QuestManager::Instance().ListOf(list).All().front();
    quest.SetCurrentCount(quest.Goal());
}
// All but the first, which asks for the others.
void CompleteNewYearsDay() {
    for (BaseQuest* quest : QuestManager::Instance().ListOf(QuestType::NewYearDailyQuest).All())
        if (quest->id > 0) quest->SetCurrentCount(quest->Goal());
}
// Only who may visit the gods has their quests.
void CompleteForGods() {
    // The order matters: the star opens the map, then the quests are read again, and only after
    // that is there a first one to complete.
    BaseUser::Instance().ProgressData.GetMap(TrialSeason::Config()->mapUnlock)->star = 1;
    QuestManager::Instance().ReadEventTrialOfGodQuest();
    Complete(QuestType::EventTrialOfGodQuest);
}
void PlayFiveMaps() {
    for (int i = 0; i < 5; ++i) EventManager::OnCampaignMapStarted();
}

struct EndOfEvent : EventEndTest, testing::WithParamInterface<Owed> {};

// Whether the game runs on over the end, or comes back when the next season is known.
TEST_P(EndOfEvent, PaysOnceWhatIsLeft) {
    Begin(GetParam().setting);
    EndFirstDays();
    GetParam().earn();
    LoadAgain();
    // Both rounds begin from this one copy, so what the first was paid cannot reach the second.
    const std::string earned = User().CopyForCloud();
    for (bool isThere : {true, false}) {
        ASSERT_TRUE(BaseUser::ReplaceWithCopy(earned));
        const Holdings before;
        // With isThere the clock passes the end while the game is open; without it, the change is
        // met in NextYear. Either way the rise must be the full gift.
        if (isThere) Do("later 15 d\nwait 1");
        NextYear();
        const Holdings after;
        for (const auto& [type, quantity] : GetParam().gifts)
            EXPECT_EQ(after.Of(type) - before.Of(type), quantity) << ToText(type) << isThere;
        // Yet another season, for which nothing is owed: a second payment for the old one would
        // show here.
        Schedule({.seasonId = 10000, .isLive = true, .startTime = 4000000000, .endTime = 4100000000});
        EXPECT_EQ(Holdings(), after) << isThere;
    }
}
// The setting starts the event, the function earns something in it, and gifts is the rise expected
// at its end: 35 Halloween currency left over must become 35 Ruby.
INSTANTIATE_TEST_SUITE_P(
    All, EndOfEvent,
    testing::Values(
        Owed{"date 2026-11-02",
             [] { BaseUser::Instance().EventData.halloweenEventData.SetCurrency(35); },
             {{ItemType::Ruby, 35}}},
        Owed{"date 2027-01-11", [] { Complete(QuestType::NewYearAchievementQuest); }, {{ItemType::Ruby, 70}}},
        Owed{"date 2027-01-11", CompleteNewYearsDay, {{ItemType::Ruby, 5 * 10 + 20}}},
        Owed{"date 2027-07-21", PlayFiveMaps, {{ItemType::Ruby, 40}}},
        Owed{"event 3010", CompleteForGods, {{ItemType::Ruby, 20}}}));

TEST_F(EventEndTest, TheFirstDaysPayMissionsAndTheMilestonesThatTheyReach) {
    Begin("date 2027-03-17");
    Do("grant RookieMedal 0 345\nwait 0.5\nexpect RookieRushButton/dot");
    const int before = Holdings().Of(ItemType::Ruby);
    Do("later 11 d\nwait 1");
    EXPECT_TRUE(User().ProgressData.HasHero(13));
    EXPECT_EQ(Holdings().Of(ItemType::Ruby) - before, 160);
    const Holdings paid;
    // Two changes of season and one more day must leave everything as it was paid, so missions and
    // milestones are settled once.
    NextYear();
    NextYear();
    Do("later 1 d\nwait 1");
    EXPECT_EQ(Holdings(), paid);
}

TEST_F(EventEndTest, QuestsOfADayOrAWeekPayWhatWasNotTaken) {
    constexpr TARGET_TYPE kAllOthers[] = {TARGET_TYPE::ALL_DAILY_QUEST, TARGET_TYPE::ALL_WEEKLY_QUEST,
                                          TARGET_TYPE::NEW_YEAR_ALL_DAILY_QUEST};
    auto money = [] {
        return std::map<ItemType, int>{{ItemType::Ruby, Holdings().Of(ItemType::Ruby)},
                                       {ItemType::NewYearCurrency, Events().newYearEventData.Currency()}};
    };
    Begin("date 2027-01-01");
    EndFirstDays();
    for (const auto& [list, days] :
         {std::pair{QuestType::Daily, 1}, {QuestType::NewYearDailyQuest, 1}, {QuestType::Weekly, 7}}) {
        SCOPED_TRACE(ToText(list));
        std::map<ItemType, int> owed;
        for (BaseQuest* quest : QuestManager::Instance().ListOf(list).All()) {
            // Summed for every quest, also for those in kAllOthers, which are not completed by
            // hand: finishing the other quests has to complete them.
            for (const GiftItem& gift : quest->RawGifts()) owed[gift.type] += gift.quantity;
            if (std::ranges::count(kAllOthers, quest->targetType) == 0) quest->SetCurrentCount(quest->Goal());
        }
        EXPECT_FALSE(owed.empty());
        const std::map<ItemType, int> before = money();
        Do("later " + std::to_string(days) + " d\nwait 1");
        const std::map<ItemType, int> after = money();
        // Only Ruby and New Year currency are compared, and only where the list gives them. A gift
        // of another type is not checked here.
        for (const auto& [type, quantity] : before)
            EXPECT_TRUE(!owed.contains(type) || after.at(type) - quantity == owed[type]) << ToText(type);
        EXPECT_EQ(std::ranges::count(Events().endedEvents, EventEnd::kQuests, &EndedEvent::name), 1);
        Events().endedEvents.clear();
    }
}

TEST_F(EventEndTest, SeveralEndsAreToldOneAfterTheOther) {
    Begin("date 2027-03-17");
    EndFirstDays();
    for (const char* name : {"event/text_title_event_rookie_rush", "colosseum/season", "quest/title"})
        EventEnd::ShowOnMap({name, {{0, 10, ItemType::Ruby}}, {}});
    Do("set calendar due\nlater 1 m\nuntil RewardGiftPopupScene 5");
    for (const char* title : {"First Days: the end", "The Colosseum season: the end", "Quests"})
        Do("wait 0.6\nexpect RewardGiftPopupScene/title " + std::string(title) + "\nback");
    Do("wait 1\nexpect not RewardGiftPopupScene");
    EXPECT_TRUE(Events().endedEvents.empty());

    // Here the gift calendar comes first, and the end is told after the player has been to another
    // screen and back.
    EventEnd::ShowOnMap({"colosseum/season", {{0, 10, ItemType::Ruby}}, {}});
    Do("until GiftCalendarScene\nwait 0.6\nback\nwait 1\ntap BtnMenuUpgrade\nuntil UpgradeScene\nwait "
       "0.5\nback\n"
       "until RewardGiftPopupScene 5");
}

TEST_F(EventEndTest, AHeroWhomHeHasIsWorthRubies) {
    Begin("date 2027-03-17");
    Do("grant RookieMedal 0 350\ngrant Hero 13 1");
    const int before = Holdings().Of(ItemType::Ruby);
    EXPECT_EQ(RookieMilestone{6}.Claim().at(0).type, ItemType::Ruby);
    EXPECT_EQ(Holdings().Of(ItemType::Ruby) - before, 1000) << "no more than she costs";

    // He has won the hero whom he has chosen while the store was waiting for his money.
    User().ShopData.SetItemSelected("flashsale2_1", {14, 1, ItemType::Hero});
    Do("grant Hero 14 1");
    // Counted after the hero he chose has been granted, so the one more that the late payment
    // brings must be someone else.
    const int owned = User().ProgressData.GetNumberUnlockedHero();
    EXPECT_TRUE(Store::Instance().confirmed({"flashsale2", "late"}));
    EXPECT_EQ(User().ProgressData.GetNumberUnlockedHero(), owned + 1);
}

// What he has paid for and taken in it neither goes nor comes again.
TEST_F(EventEndTest, ASeasonThatOnlyAWrongClockHasEndedGoesOnAsHeLeftIt) {
    Begin("date 2026-11-02");
    TimeManager& clock = TimeManager::Instance();
    // Read once, as each round sets the clock from this same day and not from the round before.
    const DateTime today = clock.Now();
    HalloweenEventData& season = Events().halloweenEventData;
    season.IsBattlePassPremium = true;
    season.BundlesBought.AddNumberPurchased(3);
    season.SetCurrency(35);
    const int rubies = Holdings().Of(ItemType::Ruby);
    // Out of the season and back, twice, since a first return could work while the second pays
    // again or finds nothing to restore.
    for (const int day : {5, 0, 5, 0}) {
        clock.IsSyncedTimeWithServer = false;
        clock.Setup(today + std::chrono::days(day), true);
        const bool isOn = day == 0;
        EXPECT_EQ(season.IsBattlePassPremium, isOn);
        // isOn compares as 1 or 0: one purchase is on record for 3 while the season is on, and
        // none while it is over.
        EXPECT_EQ(season.BundlesBought.GetNumberPurchased(3), isOn);
        EXPECT_EQ(season.Currency(), isOn ? 35 : 0);
        // The 35 currency turns into 35 Ruby at the end and has to be taken back on return, or
        // each swing of the clock would add 35 more.
        EXPECT_EQ(Holdings().Of(ItemType::Ruby), isOn ? rubies : rubies + 35);
    }
}

TEST_F(EventEndTest, ANewcomerWithoutANetworkKeepsHisFirstDayAndHisClockWaitsForTheServers) {
    // Both are set before the map opens, so that the game starts without a network and with its
    // clock 40 days behind.
    Play::Set("network off");
    Play::Set("clock -40d");
    Begin("date 2027-03-17");
    EventRookieRushData& rookie = Events().eventRookieRushData;
    EXPECT_LE(rookie.RookieSecondsLeft(), 0) << "it has not begun";
    TimeManager::Instance().IsSyncedTimeWithServer = true;
    rookie.StartRookieClock(10);
    rookie.ClaimMilestone(0);
    // The milestone was claimed before a schedule arrived. If this first one counted as a change
    // of season, the claim would be lost.
    Schedule({.seasonId = 1, .isLive = true, .startTime = -1});
    EXPECT_TRUE(rookie.IsMilestoneClaimed(0)) << "the first schedule only names its season";
}

TEST_F(EventEndTest, ASeasonOfTheColosseumPaysThePassStepsThatWereReached) {
    Begin("date 2027-03-17");
    ColosseumUserData& ladder = User().ColosseumUserData;
    ColosseumPassInfo::BeginSeason(5);
    ladder.ReachStage(3);
    ladder.SetPremium(ColosseumPassId::FirstPass);
    const ColosseumPassInfo& pass = ColosseumPassInfo::Of(ColosseumPassId::FirstPass);
    // One step is taken by hand first, and the holdings are read after it, so the rise checked
    // below comes from what the change of season pays.
    pass.Claim(*pass.Stages().at(0), ColosseumPassInfo::Track::Normal);
    const Holdings before;
    ColosseumPassInfo::BeginSeason(6);
    EXPECT_FALSE(Holdings() == before);
    ASSERT_EQ(Events().endedEvents.size(), 1u);
    EXPECT_FALSE(pass.IsPremium());
    // Nothing was reached in season 6, so its end adds no second entry.
    ColosseumPassInfo::BeginSeason(7);
    EXPECT_EQ(Events().endedEvents.size(), 1u);
}

}  // namespace
