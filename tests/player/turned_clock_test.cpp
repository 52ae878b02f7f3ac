// All that comes back with time, for an honest player with a wrong clock and for one who turns it. They play
// on a page, where each start asks the clock anew, in a world of their own.
#include "battle/flow/battle_mode.h"
#include "battle/flow/chosen_battle.h"
#include "framework/time/time_manager.h"
#include "modes/tournament/tournament_cloud.h"
#include "modes/tournament/tournament_service.h"
#include "platform/local/cloud_file.h"
#include "platform/local/world_time.h"
#include "platform/network_date.h"
#include "player/energy_wait.h"
#include "player/new_player_test.h"

namespace {

using Taken = std::map<std::string, double>;

// Live plays one life: at each start Begin sets the clocks and the world's time, then TakeAll
// empties what has come back and adds it up by name. The tests compare the sums of a life with a
// wrong clock with those of an honest one.
struct TurnedClock : NewPlayerTest {
    enum Network {
        Always,
        AtEachFifthStart,
        Never,
        ButForThreeStarts,
        AtEachSecondStart,
        AtStart90,
        FromTenthDay
    };
    // Starts count from 0 through the whole life, so AtEachFifthStart first has a network at start
    // 4 and AtEachSecondStart at start 1. FromTenthDay goes by the hour instead, from 240 on.
    static bool HasNetwork(Network network, int start, double hour) {
        if (network == FromTenthDay) return hour >= 10 * 24;
        if (network == AtStart90) return start == 90;
        if (network == AtEachSecondStart) return start % 2 > 0;
        if (network == ButForThreeStarts) return start < 1 || start > 3;
        return network == Always || (network != Never && start % 5 == 4);
    }
    bool isOwn = false;  // his world tells the time without a network, too
    struct Life {
        int days;
        double hours;    // from one visit to the next
        int starts = 1;  // in each visit, five minutes apart
        Network network = Always;
        std::function<double(int start)> wrong = [](int) { return 0; };  // hours by which the clock is ahead
        bool isRestarted = false;                                        // a computer, before each start
        bool isClosedAtTitle = false;                                    // wherever there is a network
        bool isDateLate = false;  // where there is one, it tells the date when he has taken everything
        bool isRead = true;       // his record, with each start; energy and the cave need only the new time
    };

    void TakeNothingFromAnHonestPlayer(std::initializer_list<double> wrongBy);  // in hours

    // Clears the saved data, the record in memory, the clock's offset and the tournament account,
    // so that several lives in one test don't feed one another. isOwn is not reset and stays as
    // the test set it.
    Taken Live(const Life& life) {
        BaseUser::ResetData();
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
        ahead = {};
        account = {};
        TournamentConfig config;
        config.energy = {.max = 5};
        TournamentService::Instance().SetConfig(config);
        CloudFile file("");
        Taken taken;
        int start = 0;
        for (double visit = 0; visit < life.days * 24; visit += life.hours)
            for (int i = 0; i < life.starts; ++i, ++start) {
                const bool isOnline = HasNetwork(life.network, start, visit);
                DeviceClock::run = life.isRestarted ? std::to_string(start) : "";
                const double hour = visit + i / 12.0;
                // The first start reads the record even when isRead is off; later ones then go on
                // with the record in memory. A date that comes late is kept from Begin, which
                // starts as if there were no network.
                Begin(file, hour, life.wrong(start), isOnline && !life.isDateLate, life.isRead || start == 0);
                if (!isOnline || !life.isClosedAtTitle) TakeAll(taken);
                // He has already taken everything on the time found without a network. Taking
                // again after the correction shows in the sums whether the same day comes twice.
                if (isOnline && life.isDateLate) {
                    TellDate(file, hour);
                    TakeAll(taken);
                }
                // The next Begin forgets the record in memory and reads it back, so without this
                // save the things just taken would be there again.
                if (life.isRead) AutoSaveData::Instance().Save();
            }
        return taken;
    }
    // These settings are static and outlive the fixture; a clock left turned would reach the next
    // test in the same run.
    void TearDown() override {
        DeviceClock::UseMachineClocks();
        DeviceClock::run.clear();
        DeviceClock::ahead = {};
        NetworkDate::told = nullptr;
        NetworkDate::isDoubted = false;
        NetworkDate::unconfirmedTime = {};
        TimeManager::Reset();
        ChosenBattle::Reset();
        NewPlayerTest::TearDown();
    }

  private:
    std::chrono::milliseconds ahead{};  // when the network last told the date
    UserRecord account;

    // Rounds instead of cutting: a twelfth of an hour is not exact in a double, but has to give
    // 300000 milliseconds.
    static DateTime At(double hours) {
        return DeviceClock::kRehearsalStart + std::chrono::milliseconds(std::llround(hours * 3600e3));
    }
    // TimeAtStart has to come first, as the doubt and the unconfirmed time are read from the file
    // afterwards. Begin relies on that doubt for its next step.
    DateTime Ask(CloudFile& file, DateTime date, bool isTold) {
        const DateTime world = WorldTime::TimeAtStart(file, date, DeviceClock::SteadyNow(), isTold);
        NetworkDate::isDoubted = !WorldTime::HasTime(file);
        NetworkDate::unconfirmedTime = WorldTime::UnconfirmedTime(file);
        return world;
    }

    // Brings the date in the middle of a start, without reading the record again. The offset
    // measured here reaches DeviceClock with the next Begin.
    void TellDate(CloudFile& file, double hour) {
        const DateTime right = At(hour);
        ahead = DeviceClock::MachineTime() - right;
        NetworkDate::told = [right] { return right; };
        const DateTime world = Ask(file, right, true);
        NetworkDate::corrected(world);
        TimeManager::Instance().Setup(world, true);
        BaseUser::Instance().Daily.RefreshAll();
    }

    void Begin(CloudFile& file, double hour, double wrong, bool isOnline, bool isRead) {
        if (isRead) BaseUser::Forget();
        TimeManager::Reset();
        const DateTime right = At(hour), shown = At(hour + wrong);
        DeviceClock::utcNow = [shown] { return shown; };
        // Counts the hours that have really passed, however wrong the date shown is.
        DeviceClock::elapsed = [hour] { return hour * 3600; };
        // This start still runs with the offset from the last time the network told the date; the
        // one measured below serves from the next start on. If the clock is 3 hours ahead and
        // start 0 has a network, start 0 runs with 0 and start 1 with 3 hours.
        DeviceClock::ahead = ahead;
        if (isOnline) ahead = shown - right;
        NetworkDate::told = nullptr;
        if (isOnline) NetworkDate::told = [right] { return right; };
        const DateTime world = Ask(file, isOnline ? right : DeviceClock::Now(), isOnline);
        // Without a network the time passes as synced only if isOwn is set and the file has a time
        // to go by. Otherwise TakeAll stops after the energy.
        TimeManager::Instance().Setup(world, isOnline || (isOwn && !NetworkDate::isDoubted));
        if (isRead) BaseUser::Instance().LoadData();
        BaseUser::Instance().RefreshData();
    }

    // Whatever is counted is also used up or marked as taken, so the next call adds only what has
    // come since. A life that never gets past the check for synced time has no entries but the two
    // energies.
    void TakeAll(Taken& taken) {
        BaseUser& user = BaseUser::Instance();
        user.EnergyUserData.GiveRegainedEnergy();
        for (const EnergyType type : {EnergyType::CAMPAIGN, EnergyType::DAILY_DUNGEON_TOPAZ}) {
            const int found = user.EnergyUserData.GetEnergy(type);
            taken[ToText(type)] += found;
            user.EnergyUserData.AddEnergy(type, -found);
        }
        user.EnergyUserData.QueueSave();
        const TimeManager& clock = TimeManager::Instance();
        if (!clock.IsSyncedTimeWithServer) return;  // all else needs a network

        user.CrystalMine.FinishDueUpgrade();
        taken["mine"] += user.CrystalMine.GetCrystalToCollect();
        user.CrystalMine.CollectCrystal();
        if (user.ShopData.CheckCanFreeOpenRune()) {
            ++taken["free chests"];
            // The wait is reckoned from the time believed at this moment, so a wrong clock can put
            // its end too late or too early.
            user.ShopData.BeginFreeChestWait(clock.SeasonNowInSeconds() + ShopData::kFreeRuneSeconds);
            user.ShopData.QueueSave();
        }
        taken["gifts"] += user.Daily.GiftCalendar.CanTakeGiftToday();
        user.Daily.GiftCalendar.received = true;
        user.Daily.QueueSave();
        for (const AdsPlacementType video : {AdsPlacementType::LuckySpin, AdsPlacementType::OPEN_RUNE})
            for (; user.AdsData.AdsLeft(video) > 0; ++taken[ToText(video)]) user.AdsData.CountAdsInDay(video);
        user.AdsData.QueueSave();
        TournamentCloud::BeginDay(account);
        taken["tournament"] += std::exchange(account.tournamentEnergy, 0);
        ChosenBattle::Choose(GameMode::COLOSSEUM, DifficultyType::NORMAL, 0, 0);
        // The comma runs CountFreeTry before each look at Counts, so the try that no longer counts
        // ends the loop without being added.
        for (BattleMode& battle = BattleMode::Current(); battle.CountFreeTry(), battle.Counts();)
            ++taken["lost battles that count"];
        PeriodBundles& bundles = user.LastingEvents.periodBundles;
        bundles.RenewPeriods();
        // Counts a bundle whose purchases are back at 0. The purchase set below keeps it out of
        // the sum until the periods are renewed.
        taken["bundles of the day"] += bundles.GetNumberPurchased(0) == 0;
        bundles.Map[0] = 1;
        user.EventData.eventRookieRushData.OpenDueDay();
        // Set, not added, as dayCurrent is a running number itself.
        taken["first days"] = user.EventData.eventRookieRushData.dayCurrent;
        auto finish = [&taken](auto& quests) {
            quests.PrepareQuests();
            for (auto& [id, quest] : quests.QuestMap) {
                taken[std::string(quests.key)] += !quest.IsReceived();
                quest.SetReceived(1);
            }
            quests.QueueSave();
        };
        finish(user.DailyQuestUserData);
        finish(user.WeeklyQuestUserData);
    }
};

const std::string kEnergy = ToText(EnergyType::CAMPAIGN), kCave = ToText(EnergyType::DAILY_DUNGEON_TOPAZ);

void TurnedClock::TakeNothingFromAnHonestPlayer(std::initializer_list<double> wrongBy) {
    constexpr int kDays = 8, kVisit = 5, kFull = 30;
    for (const Network network : {Always, AtEachFifthStart, Never}) {
        const Taken right = Live({.days = kDays, .hours = kVisit, .network = network});
        // Visits every 5 hours make 39 in 192 hours (38.4 rounded up). Each finds the full 30, the
        // first one too, which gives 1170.
        EXPECT_EQ(right.at(kEnergy), kFull * std::ceil(kDays * 24.0 / kVisit));
        EXPECT_EQ(Live({.days = kDays, .hours = kVisit, .network = network, .isRestarted = true}), right);
        struct Wrong {
            const char* when;
            bool (*isNow)(int start);
            int lost;  // fillings, at most: when it goes back, nobody knows how much has passed
        };
        // Start 10 is hour 50, on the third day. A single change of the clock may cost one
        // filling, leaving at least 1140 of 1170; changing at each second start may cost four,
        // leaving 1050.
        const Wrong wrongs[] = {{"always", [](int) { return true; }, 0},
                                {"from the third day on", [](int start) { return start >= 10; }, 1},
                                {"until the third day", [](int start) { return start < 10; }, 1},
                                {"at each second start", [](int start) { return start % 2 > 0; }, 4}};
        for (const double hours : wrongBy)
            for (const Wrong& clock : wrongs) {
                SCOPED_TRACE(
                    fmt::format("network {}, {} h, {}", static_cast<int>(network), hours, clock.when));
                auto wrong = [&](int start) { return clock.isNow(start) ? hours : 0; };
                Taken taken = Live({.days = kDays, .hours = kVisit, .network = network, .wrong = wrong});
                EXPECT_GE(taken[kEnergy], right.at(kEnergy) - clock.lost * kFull);
                EXPECT_GE(taken[kCave], right.at(kCave) - 2);
                // Both energies have bounds of their own above, so they are made equal before the
                // rest is compared exactly. With Never there is no rest on either side, as isOwn
                // is off here.
                taken[kEnergy] = right.at(kEnergy), taken[kCave] = right.at(kCave);
                EXPECT_EQ(taken, right);
            }
    }
}

TEST_F(TurnedClock, TakesNothingFromAnHonestPlayer) {
    TakeNothingFromAnHonestPlayer({3, 24, 365 * 24, -3, -24, -365 * 24});
}
struct LongTurnedClock : TurnedClock {};
TEST_F(LongTurnedClock, TakesNothingFromAnHonestPlayer) {
    TakeNothingFromAnHonestPlayer({1, 10, 30 * 24, -1, -10, -30 * 24});
}

// A wrong date, a time zone set by hand, a clock that loses time. When it changes, nobody knows how much
// energy has come since.
TEST_F(TurnedClock, TakesNoVisitWhenItIsADayWrong) {
    constexpr int kDays = 30, kFull = 30;
    // Each gives the share of the error for a day counted from 0, so 9 is the tenth day. At -24
    // hours the last one is 12 hours behind on day 10 and right again from day 20.
    const std::pair<const char*, double (*)(double day)> shares[] = {
        {"from the tenth day on", [](double day) { return day < 9 ? 0.0 : 1.0; }},
        {"until then", [](double day) { return day < 9 ? 1.0 : 0.0; }},
        {"for three days", [](double day) { return day < 9 || day >= 12 ? 0.0 : 1.0; }},
        {"more and more, and put right", [](double day) { return day < 20 ? day / 20 : 0; }},
    };
    // One visit every 25 hours makes 29 in 720 hours, so the cave has to bring at least 58; every
    // 11 hours he misses no day, which makes it 60.
    for (const auto& [every, days] : {std::pair{11.0, kDays}, {25.0, 29}})  // on so many days he is there
        for (const Network network : {Never, AtEachFifthStart, AtEachSecondStart}) {
            Life life{.days = kDays,
                      .hours = every,
                      .network = network,
                      .isRestarted = every > 24,
                      .isRead = false};
            const double energy = Live(life).at(kEnergy);
            for (const double hours : {-24, -12, -3, 24})
                for (const auto& [when, share] : shares) {
                    SCOPED_TRACE(fmt::format("each {} h, network {}, {} h {}", every,
                                             static_cast<int>(network), hours, when));
                    // Copies what it needs, because life is declared outside these two loops and
                    // keeps the function after their variables are gone.
                    life.wrong = [hours, every = every, share = share](int start) {
                        return hours * share(start * every / 24);
                    };
                    const Taken taken = Live(life);
                    EXPECT_GE(taken.at(kCave), 2 * days);
                    EXPECT_GE(taken.at(kEnergy), energy - kFull);
                }
        }
}

// He comes twice a day.
TEST_F(TurnedClock, OpensTheDungeonAtMidnightThoughItIsPutBackByADay) {
    Life life{.days = 10, .hours = 12, .network = Never};
    const double visits = Live(life).at(kCave);
    // Start 10 opens the sixth day. From there on the date shown is a day behind, and still the
    // cave has to bring exactly as much as to an honest player.
    life.wrong = [](int start) { return start < 10 ? 0 : -24; };
    EXPECT_EQ(Live(life).at(kCave), visits);
}

// Nobody knows how wrong the clock was before the network tells the date for the first time.
TEST_F(TurnedClock, TakesNothingFromWhoIsOnlineLate) {
    constexpr int kDays = 16, kFull = 30;
    for (const double every : {3.0, 24.0}) {
        Life life{.days = kDays, .hours = every, .network = FromTenthDay, .isRead = false};
        const double energy = Live(life).at(kEnergy);
        for (const auto& [hours, from] : {std::pair{72, 0}, {240, 0}, {-72, 4}, {-240, 4}}) {
            SCOPED_TRACE(fmt::format("each {} h, {} h from day {} until the eighth", every, hours, from));
            // The clock is right again from day 8, two days before the first network, so the date
            // that is told then no longer shows the error. With a visit every 3 hours, day 8 is
            // start 64.
            life.wrong = [=, hours = hours, from = from](int start) {
                const double day = start * every / 24;
                return day >= from && day < 8 ? hours : 0;
            };
            const Taken taken = Live(life);
            EXPECT_GE(taken.at(kCave), 2 * kDays);
            EXPECT_GE(taken.at(kEnergy), energy - kFull);
        }
    }
}

TEST_F(TurnedClock, TakesNothingWhenItsBatteryWasEmpty) {
    const Life life{.days = 8, .hours = 24, .network = ButForThreeStarts};
    const Taken right = Live(life);
    // Starts 1 to 3 are those without a network. One of them shows a date 200 days back and the
    // next is right again; the sums have to be equal, without even one filling lost.
    for (const int reset : {1, 2, 3}) {
        Life wrong = life;
        wrong.wrong = [reset](int start) { return start == reset ? -200 * 24 : 0; };
        EXPECT_EQ(Live(wrong), right) << reset;
    }
}

TEST_F(TurnedClock, TakesNoDayWhileThereIsNoNetwork) {
    constexpr int kDays = 9;
    const Taken right = Live({.days = kDays, .hours = 24});
    // The honest life above has a network at each start and doesn't need this. Now starts 1 to 3
    // can take everything too, on the time that the world keeps by itself.
    isOwn = true;
    for (const double hours : {0, 3, 24, 72, 720, -3, -26, -72, -720}) {
        SCOPED_TRACE(hours);
        auto wrong = [hours](int start) { return start > 0 ? hours : 0; };
        const Taken taken = Live({.days = kDays, .hours = 24, .network = ButForThreeStarts, .wrong = wrong});
        for (const char* thing : {"gifts", "quest_daily", "mine", "free chests"})
            EXPECT_EQ(taken.at(thing), right.at(thing)) << thing;
    }
}

// The network comes a little after him, and tells another date than the day after the last one.
TEST_F(TurnedClock, BringsOneDayToWhoComesOnOne) {
    constexpr int kDays = 30, kAway = 5 * 24;
    isOwn = true;
    const Taken right = Live({.days = kDays, .hours = kAway});
    for (const double hours : {0, 3, 24, 720, -3, -24, -720}) {
        SCOPED_TRACE(hours);
        // Six visits of two starts, the first without a network and the second five minutes later
        // with one. The clock goes wrong from the second visit on. The honest life has one start
        // per visit, so a day given twice would exceed it.
        const Taken taken = Live({.days = kDays,
                                  .hours = kAway,
                                  .starts = 2,
                                  .network = AtEachSecondStart,
                                  .wrong = [hours](int start) { return start > 1 ? hours : 0; }});
        for (const char* thing :
             {"gifts", "LuckySpin", "OPEN_RUNE", "quest_daily", "free chests", "tournament",
              "lost battles that count", "bundles of the day", "first days"})
            EXPECT_EQ(taken.at(thing), right.at(thing)) << thing;
        EXPECT_LE(taken.at("mine"), 1.1 * right.at("mine"));
    }
}

TEST_F(TurnedClock, TakesNoDayWhenTheDateComesLate) {
    constexpr int kDays = 9;
    const Taken right = Live({.days = kDays, .hours = 24});
    isOwn = true;
    for (const double hours : {0, 3, 20, 24, 48, 72, 720, -3, -24, -720}) {
        SCOPED_TRACE(hours);
        const Taken taken = Live({.days = kDays,
                                  .hours = 24,
                                  .wrong = [hours](int start) { return start > 0 ? hours : 0; },
                                  .isDateLate = true});
        for (const char* thing :
             {"gifts", "LuckySpin", "quest_daily", "mine", "free chests", "bundles of the day"})
            EXPECT_GE(taken.at(thing), right.at(thing)) << thing;
        // Together with the lower bound above, this makes the gifts exactly equal.
        EXPECT_LE(taken.at("gifts"), right.at("gifts"));
    }
}

TEST_F(TurnedClock, KeepsNoFreeChestShutWhenTheDateComesLate) {
    // The honest life gets its date late as well, so the two differ only in the clock. A wait
    // begun on a clock that is ahead must not outlast the correction, or a later visit would find
    // the chest shut.
    Life life{.days = 5, .hours = 12, .isDateLate = true};
    isOwn = true;
    const Taken right = Live(life);
    for (const double hours : {2, 12, 24}) {
        life.wrong = [hours](int start) { return start > 0 ? hours : 0; };
        EXPECT_EQ(Live(life).at("free chests"), right.at("free chests")) << hours;
    }
}

TEST_F(TurnedClock, BringsNothingWithoutEndWhenTheDateComesLate) {
    constexpr int kDays = 3, kFull = 80, kDugInADay = 240;
    isOwn = true;
    for (const double hours : {24, 48, -24}) {
        // 864 starts, each taking twice, and every second one on a wrong clock. However often the
        // date jumps, the mine may bring one full store and three days of digging, 80 + 3 * 240 =
        // 800, and the chests no more than four days of waiting.
        const Taken taken = Live({.days = kDays,
                                  .hours = 1,
                                  .starts = 12,
                                  .wrong = [hours](int start) { return start % 2 * hours; },
                                  .isDateLate = true});
        EXPECT_LE(taken.at("mine"), kFull + kDays * kDugInADay) << hours;
        EXPECT_LE(taken.at("free chests") * ShopData::kFreeRuneSeconds, (kDays + 1) * TimeManager::kDay)
            << hours;
    }
}

TEST_F(TurnedClock, TellsWhenTheNextVisitComesHoweverLongThereIsNoNetwork) {
    constexpr int kEvery = 25, kFirst = 10;  // he comes an hour later each day
    for (const int days : {1, 3, 5, 10}) {
        SCOPED_TRACE(days);
        EXPECT_EQ(Live({.days = days, .hours = kEvery, .network = Never}).at(kCave), 2 * days);
        // The last start of Live is still in force here. In a life of 10 days the last visit is at
        // 10 + 9 = 19 o'clock, which leaves 5 hours until midnight.
        EXPECT_EQ(EnergyWait::SecondsToDungeonEnergy(), (24 - kFirst - (days - 1)) * 3600);
    }
}

TEST_F(TurnedClock, Brings30DaysToWhoIsNeverOnline) {
    Life life{.days = 30, .hours = 1.25, .isRead = false};
    const Taken honest = Live(life);
    life.network = Never;
    for (const double hours : {3, 24, -2}) {
        // The error grows with each start. At 3 hours for every 1.25 that pass, the last of the
        // 576 starts is 1725 hours ahead.
        life.wrong = [hours](int start) { return start * hours; };
        const Taken taken = Live(life);
        EXPECT_LE(taken.at(kEnergy), honest.at(kEnergy)) << hours;
        EXPECT_LE(taken.at(kCave), honest.at(kCave)) << hours;
    }
}

TEST_F(TurnedClock, TakesNothingFromWhoIsOnlineOnceIn30Days) {
    Life life{.days = 59, .hours = 8, .isRead = false};  // from morning, so it ends on the sixtieth
    const Taken online = Live(life);
    // At 8 hours from visit to visit, start 90 is hour 720: 30 days without a network before it
    // and 29 after it.
    life.network = AtStart90;
    const Taken taken = Live(life);
    for (const std::string& thing : {kEnergy, kCave}) EXPECT_EQ(taken.at(thing), online.at(thing)) << thing;
}

TEST_F(LongTurnedClock, BringsNoMoreThanTime) {
    constexpr int kDays = 30;
    const Taken honest = Live({.days = kDays, .hours = 2.5});
    const std::function<double(int)> tricks[] = {[](int start) { return start * 3; },
                                                 [](int start) { return start * 24; },
                                                 [](int start) { return start % 2 * 48; },
                                                 [](int start) { return start % 2 * (48 + start * 3); },
                                                 [](int start) { return start % 2 * -3; },
                                                 [](int start) { return start % 4 - 3; },
                                                 [](int start) { return start % 2 * start * -3; }};
    isOwn = true;
    // Each trick is played twice, as i / 2 chooses it. On the odd turn he closes the game wherever
    // there is a network, so the date is told but nothing is taken there.
    for (size_t i = 0; i < 2 * std::size(tricks); ++i) {
        SCOPED_TRACE(i);
        const Taken taken = Live({.days = kDays,
                                  .hours = 12,
                                  .starts = 12,
                                  .network = AtEachFifthStart,
                                  .wrong = tricks[i / 2],
                                  .isClosedAtTitle = i % 2 > 0});
        // Each start without a network may be the next day. It is waited for afterwards, but for those before
        // the network has told the date for the first time.
        constexpr int kVisitsAhead = 2 * 4 * 2;
        // The first network comes at start 4, after four starts without one. The cave may exceed
        // the honest sum by 16, everything else by a tenth.
        for (const auto& [thing, count] : taken)
            EXPECT_LE(count, thing == kCave ? honest.at(thing) + kVisitsAhead : 1.1 * honest.at(thing))
                << thing;
    }
}

}  // namespace
