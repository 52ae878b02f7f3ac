#include <signal.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <random>

#include "engine/core/app.h"
#include "holdings.h"
#include "home/title_test.h"
#include "platform/local/local_world.h"
#include "shop/rewards/reward_utils.h"
#include "shop/store/shop_service.h"

namespace {

// What a game finds at its start.
struct FoundAtStart {
    int paid = 0;  // by the store's own books
    int rubies = 0, points = 0, runes = 0, pickedRunes = 0;
};

// Starts the game, tells what it finds, and buys a sale with a picked rune until somebody kills it.
[[noreturn]] void BuyUntilKilled(const std::string& folder, int told) {
    constexpr int kPick = 3;
    App::dataFolder = folder;
    Preferences::Close();
    BaseUser::Forget();
    World world;
    Play play{[&world](int steps) { world.RunFrame(World::kStep, steps); }};
    auto run = [&play](const std::string& steps) {
        const std::string fault = play.RunText("buyer", steps);
        if (!fault.empty()) _exit(std::fputs(fault.c_str(), stderr));
    };
    Preferences::Instance().SetInt("show_community", 1);
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    run("set store confirm\nuntil touch_to_play\ntap touch_to_play\nuntil WorldMap\nwait 1");

    FoundAtStart found;
    BaseUser& user = BaseUser::Instance();
    const Holdings holdings;
    found.paid = LocalWorld::Instance().DeviceState().value("purchases", 0);
    found.rubies = holdings.Of(ItemType::Ruby) - LockScene::Instance().InitialGem;
    found.points = holdings.Of(ItemType::Mileage);
    found.runes = holdings.Of(ItemType::Rune);
    for (const RuneItem& rune : user.Accessories.Runes.GetAllRunes()) found.pickedRunes += rune.id == kPick;

    const ShopItemData& sale = *IAPManager::Instance().Products["flashsale0"];
    if (write(told, &found, sizeof found) != sizeof found) _exit(1);
    for (;;) {
        user.ShopData.SetItemSelected("flashsale0_1", {kPick, 1, ItemType::Rune, 3});
        bool isAnswered = false;
        ShopService::Buy(sale,
                         {nullptr, "buyer", [&](bool, const std::vector<GiftItem>&) { isAnswered = true; }});
        while (!isAnswered) world.RunFrame(World::kStep, 1);
        // No purchase may live on the pick of the one before it.
        user.ShopData.ClearItemSelected("flashsale0_1");
        user.ShopData.AddStackSaveData();
        if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    }
}

void KillWhilePaying(int times) {
    const std::string folder = std::filesystem::temp_directory_path() / ("buyer" + std::to_string(getpid()));
    std::minstd_rand random(7);
    int caught = 0, paid = 0;
    for (int round = 0; round <= times; ++round) {
        std::filesystem::create_directories(folder);
        int told[2];
        ASSERT_EQ(pipe(told), 0);
        const pid_t child = fork();
        if (child == 0) BuyUntilKilled(folder, told[1]);
        close(told[1]);
        FoundAtStart found;
        const bool hasStarted = read(told[0], &found, sizeof found) == sizeof found;
        usleep(static_cast<useconds_t>(random() % 30000));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(told[0]);
        ASSERT_TRUE(hasStarted);
        ASSERT_EQ(std::tuple(found.rubies, found.points, found.runes, found.pickedRunes),
                  std::tuple(300 * found.paid, 30 * found.paid, found.paid, found.paid))
            << "after kill " << round;
        if (std::ifstream books{folder + "/services.json"})
            caught += !Json::parse(books).value("pending", Json()).empty();
        paid = found.paid;
    }
    std::filesystem::remove_all(folder);
    std::printf("%d purchases; %d kills fell between a payment and its completion\n", paid, caught);
    EXPECT_TRUE(times < 100 || caught > 0) << "no kill fell where it matters";
}

TEST(KilledPurchase, ArrivesExactlyOnce) { KillWhilePaying(3); }
TEST(LongKilledPurchase, TwoHundredArriveExactlyOnce) { KillWhilePaying(200); }

}  // namespace
