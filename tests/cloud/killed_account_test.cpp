// Whoever signs out, comes back, buys, redeems a code or lives through the end of a season keeps all that he
// has, and gets nothing twice, whenever his phone kills the game.
#include "cloud/auth.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/build_settings.h"
#include "data/text/localize_utils.h"
#include "engine/child_process.h"
#include "events/event_service.h"
#include "framework/scene/scene_manager.h"
#include "home/killed_game.h"
#include "modes/shared/season_prize.h"
#include "platform/local/cloud_world.h"
#include "shop/store/shop_service.h"

namespace {

constexpr int kMark = 3;  // a hero who tells his game from a new one
constexpr int kCandy = 35, kRubiesOfCode = 100, kRubiesOfPack = 550;

struct Fortune {
    int worth = 0;  // rubies, and candy that is worth as many
    int paid = 0;   // by the store's own books
    bool isSeasonOver = false;
};

struct Life : KilledGame {
    // On the last day of Halloween.
    explicit Life(bool isFirst)
        : KilledGame(std::string("account Ada\nstore confirm\ntutorial off") +
                     (isFirst ? "\ndate 2026-11-02" : "")) {
        BuildSettings::Instance().LimitRestore = 9999;
        if (isFirst)
            Do("grant Hero " + std::to_string(kMark) + " 1\ngrant HalloweenCandy 0 " +
               std::to_string(kCandy));
    }
    // On a device that shares its cloud.
    Life(const std::string& cloud, const std::string& settings)
        : KilledGame("store confirm\ntutorial off\noffers held\n" + settings, cloud) {}
    static BaseUser& User() { return BaseUser::Instance(); }
    static std::string Top() { return SSSceneManager::Instance().GetCurrentScreen(); }
    void GoHome() {
        // The back key passes through a notice to the map, which would ask whether he wants to quit.
        while (Top() != "WorldMap") Do(Top() == "NotifyPopupScene" ? "wait 0.4" : "back\nwait 0.4");
    }
    void OpenAccount() {
        GoHome();
        Do("tap player\nuntil BackupRestorePopupScene\nwait 0.3");
        if (Auth::IsUserLoggedIn) return;
        // Killed while he signed out: his game is still there, and remembers him.
        const bool isRemembered = !User().UserInfoData.token_id.empty();
        Do(isRemembered
               ? "tap save\nuntil RequirePopupLogin\nwait 0.3\ntap RequirePopupLogin/sign_in\nwait 1.5"
               : "tap sign_in\nwait 1.5");
        Settle();
        OpenAccount();
    }
    // He may be asked which game he wants, and has it in his hands when the title has opened again.
    void Settle() {
        const SSSceneManager& scenes = SSSceneManager::Instance();
        SayWhoseItIs();
        if (scenes.IsSceneActive("RequirePopupBackupScene")) {
            auto mapOf = [](const char* label) {
                return std::atoi(Play::ShownText(*Play::FindShown(label)).c_str());
            };
            const bool isHereFurther = mapOf("device/map") > mapOf("cloud/map");
            Do(std::string("tap ") + (isHereFurther ? "device" : "cloud") + "/go_on\nwait 1.5");
            SayWhoseItIs();
        }
        if (scenes.IsShowLoading() || !scenes.IsSceneActive("WorldMap"))
            Do("until touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
    }
    // As the map would ask him.
    void Choose() {
        if (!Ownership::Instance().HasToChoose()) return;
        Ownership::Instance().AskToChooseGame(Ownership::Instance().otherGame);
        Do("until RequirePopupBackupScene\nwait 0.5");
        Settle();
    }
    void Restore() {
        OpenAccount();
        Do("tap restore\nwait 0.5");
        if (Top() == "RequirePopupScene") {
            const bool isSame = Play::ShownText(*Play::FindShown("RequirePopupScene/text")) ==
                                LocalizeUtils::GetText("social/same_in_cloud");
            Do(isSame ? "tap no\nwait 0.5" : "tap yes\nwait 1.5");
        }
        Settle();
    }
    void SignOut() {
        OpenAccount();
        Do("tap sign_out\nuntil yes\nwait 0.3\ntap yes\nuntil touch_to_play\ntap touch_to_play\nuntil "
           "WorldMap\nwait 1");
    }
    // To a friend, who has a look at his own game.
    void Lend() {
        SignOut();
        Do("set account Friend");
        OpenAccount();
        TakeBack();
    }
    void TakeBack() {
        if (Auth::AccountName() == "Friend") SignOut();
        Do("set account Ada");
    }
    void Redeem() {
        GoHome();
        Do("popup GiftCodeScene\nuntil GiftCodeScene\nwait 0.3\ntap code_field\ntype WELCOME\ntap "
           "redeem\nwait 1");
    }
    void Buy() {
        bool isAnswered = false;
        auto hear = [&](bool, const std::vector<GiftItem>&) { isAnswered = true; };
        ShopService::Buy(*IAPManager::Instance().Products["ruby1"], {nullptr, "buyer", hear});
        while (!isAnswered) world.RunFrame(World::kStep, 1);
    }
};

void LiveUntilKilled(int told) {
    Life life(!std::filesystem::exists(App::dataFolder + "/player.db"));
    life.TakeBack();
    life.OpenAccount();
    if (!Life::User().ProgressData.HasHero(kMark)) life.Restore();
    life.Redeem();
    life.GoHome();
    const EventData& events = Life::User().EventData;
    Fortune found;
    found.worth = static_cast<int>(Life::User().MoneyData.Ruby()) + events.halloweenEventData.Candy();
    found.paid = CloudWorld::Instance().DeviceState().value("purchases", 0);
    found.isSeasonOver = events.halloweenEventData.Candy() == 0;
    if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    KilledGame::Tell(told, found);

    std::minstd_rand random(static_cast<unsigned>(getpid()));
    for (;;) {
        const unsigned act = random() % 5;
        if (act == 0) life.Buy();
        if (act == 1) life.Restore();
        if (act == 2)
            life.SignOut(), life.Buy(), life.OpenAccount();  // it reaches the game from before first
        if (act == 3 && EventService::Instance().IsEventOpen(EventType::VirenHalloween, false))
            life.GoHome(), life.Do("later 15 h\nwait 1");
        if (act == 4) life.Lend();
    }
}

void KillWhileLiving(int times) {
    int paid = 0;
    bool isSeasonOver = false;
    KilledGame::Kill<Fortune>(times, 1500000, LiveUntilKilled, [&](const Fortune& found) {
        ASSERT_EQ(found.worth, 100 + kCandy + kRubiesOfCode + kRubiesOfPack * found.paid);
        paid = found.paid;
        isSeasonOver |= found.isSeasonOver;
    });
    std::printf("%d purchases; the season has %s\n", paid, isSeasonOver ? "ended" : "not ended");
}

// The second start types the code again, whatever became of the first.
void RedeemUntilKilled(int told) {
    const bool isFirst = !std::filesystem::exists(App::dataFolder + "/player.db");
    Life life(isFirst);
    life.OpenAccount();
    if (!isFirst) life.Redeem();
    KilledGame::Tell(told, static_cast<int>(Life::User().MoneyData.Ruby()) - (isFirst ? 0 : kRubiesOfCode));
    if (isFirst) life.Redeem();
    for (;;) life.world.RunFrame(World::kStep, 1);
}

TEST(LongKilledAccount, ACodeArrivesOnce) {
    for (int life = 0; life < 60 && !HasFatalFailure(); ++life)
        KilledGame::Kill<int>(1, 60000, RedeemUntilKilled, [](int rubies) { ASSERT_EQ(rubies, 100); });
}

// A phone and a tablet share one game, in turn or both without a network for a while. Each day somebody buys,
// each week a season pays, and he is asked which game he wants when both have gone on; not on every day does
// he answer. Each Sunday he loses both, and looks what a new phone brings back.
struct DayOnDevice {
    int worth = 0, paid = 0, map = 0;
    bool isOnline = false;
};
void TakePrize(int week) {
    const SeasonPrize prize{
        "test " + std::to_string(week), "worldmap/trial", {{0, kRubiesOfPack, ItemType::Ruby}}, "test", ""};
    auto pay = [prize](ClaimHolder holder) {
        if (holder == ClaimHolder::ThisDevice && !prize.IsPaid()) prize.Give();
    };
    prize.Claim({nullptr, "prize", pay});
}
DayOnDevice LiveADay(const std::string& folder, const std::string& device, int day) {
    App::dataFolder = folder + "/" + device;
    std::filesystem::create_directories(App::dataFolder);
    Preferences::Close();
    BaseUser::Forget();
    std::minstd_rand random(static_cast<unsigned>(day * 2 + (device == "phone")) * 7919u + 1);
    random.discard(3);
    const bool isNew = device.starts_with("new"), isSunday = day % 7 == 6;
    DayOnDevice lived{.isOnline = day == 0 || isSunday || random() % 4 > 0};
    Life life(folder + "/cloud.db", std::string("account Ada\nnetwork ") + (lived.isOnline ? "on" : "off"));
    life.Settle();
    life.Do("wait 2");  // a prize that has waited for the network
    if (lived.isOnline) life.OpenAccount();
    life.GoHome();
    if (isNew || random() % 3 > 0) life.Choose();
    if (!isNew) {
        if (day == 0) life.Redeem(), life.GoHome();
        if (day % 7 > 3) TakePrize(day / 7);
        for (unsigned buys = lived.isOnline ? random() % 5 : 0; buys > 0; --buys) life.Buy(), ++lived.paid;
        life.Do("won " + std::to_string(3 + day % 30) + "\nwait 1\nlater 11 h\nwait 2");
        life.Settle();
    }
    lived.worth = static_cast<int>(Life::User().MoneyData.Ruby());
    Life::User().Lineage.Update();
    lived.map = Life::User().Lineage.map;
    if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    return lived;
}

void LiveOnTwoDevices(int days) {
    const std::string folder =
        std::filesystem::temp_directory_path() / ("two_devices" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    int paid = 0, furthest = 0;
    auto live = [&](const std::string& device, int day) {
        SCOPED_TRACE(device + " on day " + std::to_string(day));
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t child = ForkWhenOthersRest();
        if (child == 0) {
            KilledGame::Tell(told[1], LiveADay(folder, device, day));
            _exit(0);
        }
        close(told[1]);
        DayOnDevice lived;
        ASSERT_EQ(read(told[0], &lived, sizeof lived), static_cast<ssize_t>(sizeof lived))
            << "a step has failed";
        close(told[0]);
        waitpid(child, nullptr, 0);
        paid += lived.paid;
        // Whoever is online has all of it; the other one nothing twice. Ended events bring a little more.
        const int seasons = (day + 1) / 7, all = 100 + kRubiesOfCode + kRubiesOfPack * (paid + seasons);
        ASSERT_LT(lived.worth, all + kRubiesOfPack * (day % 7 > 3 && day % 7 < 6 ? 2 : 1));
        if (lived.isOnline) {
            ASSERT_GE(lived.worth, all);
        }
        if (device.starts_with("new")) {
            ASSERT_EQ(lived.map, furthest);
        }
        if (lived.isOnline) furthest = std::max(furthest, lived.map);
    };
    for (int day = 0; day < days && !testing::Test::HasFatalFailure(); ++day) {
        live("phone", day);
        if (!testing::Test::HasFatalFailure()) live("tablet", day);
        if (day % 7 == 6 && !testing::Test::HasFatalFailure()) live("new" + std::to_string(day), day);
    }
    std::filesystem::remove_all(folder);
}
TEST(TwoDevices, ShareWhatWasPaid) { LiveOnTwoDevices(7); }
TEST(LongTwoDevices, ShareWhatWasPaidForSixtyDays) { LiveOnTwoDevices(60); }

// Two who live together, each with a phone and an account. They take whichever phone lies there, say what is
// true, and forget to sign out; some days there is no network.
struct Visit {
    int worth = 0, map = 0;
    bool isIn = false;
};
Visit TakePhone(const std::string& folder, const std::string& owner, const std::string& who, int day,
                bool isOnline, int buys) {
    App::dataFolder = folder + "/" + owner;
    std::filesystem::create_directories(App::dataFolder);
    Preferences::Close();
    BaseUser::Forget();
    KilledGame::guest = owner == "Ada" ? "Friend" : "Ada";
    Life life(folder + "/cloud.db", "account " + owner + "\nnetwork " + (isOnline ? "on" : "off"));
    life.Settle();
    if (isOnline && Auth::IsUserLoggedIn && Auth::AccountName() != who) life.SignOut();
    Visit visit;
    if (!isOnline && Auth::AccountName() != who) return visit;
    life.Do("set account " + who);
    if (isOnline) life.OpenAccount();
    life.GoHome();
    life.Choose();
    for (int i = 0; i < buys; ++i) life.Buy();
    life.Do("won " + std::to_string(day + 3) + "\nwait 1\nlater 3 h\nwait 2");
    life.Settle();
    Life::User().Lineage.Update();
    visit = {static_cast<int>(Life::User().MoneyData.Ruby()), Life::User().Lineage.map, Auth::IsUserLoggedIn};
    if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    return visit;
}
TEST(LongFamily, EachFindsHisOwnGameOnWhicheverPhoneHeTakes) {
    const std::string folder = std::filesystem::temp_directory_path() / ("family" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    std::map<std::string, int> paid;
    std::minstd_rand random(5);
    for (int day = 0; day < 36 && !testing::Test::HasFatalFailure(); ++day) {
        const std::string owner = (day < 2 ? day : random()) % 2 == 0 ? "Ada" : "Friend",
                          other = owner == "Ada" ? "Friend" : "Ada",
                          who = day < 2 || random() % 2 == 0 ? owner : other;
        const bool isOnline = day < 2 || random() % 4 > 0;
        const int buys = isOnline ? static_cast<int>(random() % 3) : 0;
        SCOPED_TRACE(who + " takes the phone of " + owner + " on day " + std::to_string(day));
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t child = ForkWhenOthersRest();
        if (child == 0) {
            KilledGame::Tell(told[1], TakePhone(folder, owner, who, day, isOnline, buys));
            _exit(0);
        }
        close(told[1]);
        Visit visit;
        ASSERT_EQ(read(told[0], &visit, sizeof visit), static_cast<ssize_t>(sizeof visit)) << "a step failed";
        close(told[0]);
        waitpid(child, nullptr, 0);
        if (!visit.isIn) continue;
        paid[who] += buys;
        ASSERT_EQ(visit.map, day + 3);
        ASSERT_LT(visit.worth, 100 + kRubiesOfPack * (paid[who] + 1));
        if (isOnline) {
            ASSERT_GE(visit.worth, 100 + kRubiesOfPack * paid[who]);
        }
    }
    std::filesystem::remove_all(folder);
}

TEST(KilledAccount, LosesNothingAndGetsNothingTwice) { KillWhileLiving(4); }
TEST(LongKilledAccount, ThreeHundredKillsTakeNothing) { KillWhileLiving(300); }

}  // namespace
