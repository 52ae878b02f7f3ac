// Whoever signs out, comes back, buys, redeems a code or lives through the end of a season keeps all that he
// has, and gets nothing twice, whenever his phone kills the game.
#include "cloud/auth.h"
#include "data/lock_scene.h"
#include "events/event_service.h"
#include "framework/scene/scene_manager.h"
#include "home/killed_game.h"
#include "platform/local/local_world.h"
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
        : KilledGame(std::string("store confirm\ntutorial off") + (isFirst ? "\ndate 2026-11-02" : "")) {
        LockScene::Instance().LimitRestore = 9999;
        if (isFirst)
            Do("grant Hero " + std::to_string(kMark) + " 1\ngrant HalloweenCandy 0 " +
               std::to_string(kCandy));
    }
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
        Do(isRemembered ? "tap save\nuntil RequirePopupLogin\nwait 0.3\ntap RequirePopupLogin/sign_in\nwait 1"
                        : "tap sign_in\nuntil save\nwait 0.3");
    }
    void Restore() {
        OpenAccount();
        Do("tap restore\ntap yes\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
    }
    void SignOut() {
        OpenAccount();
        Do("tap sign_out\ntap yes\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");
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
    life.OpenAccount();
    if (!Life::User().InfoData.CheckUnlockHero(kMark)) life.Restore();
    life.Redeem();
    life.GoHome();
    const EventData& events = Life::User().EventData;
    Fortune found;
    found.worth = static_cast<int>(Life::User().MoneyData.Ruby()) + events.halloweenEventData.Candy();
    found.paid = LocalWorld::Instance().DeviceState().value("purchases", 0);
    found.isSeasonOver = events.halloweenEventData.Candy() == 0;
    if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    KilledGame::Tell(told, found);

    std::minstd_rand random(static_cast<unsigned>(getpid()));
    for (;;) {
        const unsigned act = random() % 4;
        if (act == 0) life.Buy();
        if (act == 1) life.Restore();
        if (act == 2) life.SignOut(), life.Buy(), life.Restore();  // it reaches the new game first
        if (act == 3 && EventService::Instance().CheckEventOnlineOpen(EventType::VirenHalloween, false))
            life.GoHome(), life.Do("later 15 h\nwait 1");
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

TEST(KilledAccount, LosesNothingAndGetsNothingTwice) { KillWhileLiving(4); }
TEST(LongKilledAccount, ThreeHundredKillsTakeNothing) { KillWhileLiving(300); }

}  // namespace
