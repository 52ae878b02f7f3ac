/*
 * Buys the same sale over and over in a game that gets killed at some moment, and checks at each
 * new start that every payment in the store's books has arrived exactly once. BuyUntilKilled first
 * reports what it finds, then buys without end. KillWhilePaying compares each report with the
 * number of payments.
 */
#include <fstream>
#include <nlohmann/json.hpp>

#include "data/build_settings.h"
#include "holdings.h"
#include "home/killed_game.h"
#include "platform/local/cloud_world.h"
#include "rewards/reward_utils.h"
#include "shop/store/shop_service.h"

namespace {

// What a game finds at its start.
struct FoundAtStart {
    int paid = 0;     // by the store's own books
    int pending = 0;  // payments that the store did not know to have arrived
    int rubies = 0, points = 0, runes = 0, pickedRunes = 0;
};

// A missing file counts as no payments, and so does a file without the "pending" entry, since an
// empty Json has size 0.
int CountPending() {
    std::ifstream books{App::dataFolder + "/services.json"};
    return books ? static_cast<int>(Json::parse(books).value("pending", Json()).size()) : 0;
}

// Buys a sale with a picked rune until somebody kills it.
void BuyUntilKilled(int told) {
    constexpr int kPick = 3;
    FoundAtStart found;
    // Counted before KilledGame is built, so that the file is read as the last kill left it.
    found.pending = CountPending();
    KilledGame game("store confirm");
    BaseUser& user = BaseUser::Instance();
    const Holdings holdings;
    found.paid = CloudWorld::Instance().DeviceState().value("purchases", 0);
    // The starting rubies are taken off, which leaves those that came from purchases.
    found.rubies = holdings.Of(ItemType::Ruby) - BuildSettings::Instance().InitialGem;
    found.points = holdings.Of(ItemType::Mileage);
    found.runes = holdings.Of(ItemType::Rune);
    for (const RuneItem& rune : user.Accessories.Runes.GetAllRunes()) found.pickedRunes += rune.id == kPick;
    KilledGame::Tell(told, found);

    const ShopItemData& sale = *IAPManager::Instance().Products["flashsale0"];
    for (;;) {
        user.ShopData.SetItemSelected("flashsale0_1", {kPick, 1, ItemType::Rune, 3});
        bool isAnswered = false;
        // The callback holds a reference to isAnswered, so this turn of the loop must not end
        // before the answer has come.
        ShopService::Buy(sale,
                         {nullptr, "buyer", [&](bool, const std::vector<GiftItem>&) { isAnswered = true; }});
        while (!isAnswered) game.world.RunFrame(World::kStep, 1);
        // No purchase may live on the pick of the one before it.
        user.ShopData.ClearItemSelected("flashsale0_1");
        user.ShopData.QueueSave();
        if (!AutoSaveData::Instance().SaveToDisk()) _exit(1);
    }
}

void KillWhilePaying(int times) {
    int caught = 0, paid = 0;
    KilledGame::Kill<FoundAtStart>(times, 30000, BuyUntilKilled, [&](const FoundAtStart& found) {
        // One purchase is worth 300 rubies, 30 points and one rune of the picked kind. After 4
        // payments the tuple must be 1200, 120, 4, 4. A failed assertion leaves this lambda before
        // the totals below are updated.
        ASSERT_EQ(std::tuple(found.rubies, found.points, found.runes, found.pickedRunes),
                  std::tuple(300 * found.paid, 30 * found.paid, found.paid, found.paid));
        caught += found.pending > 0;
        paid = found.paid;
    });
    std::printf("%d purchases; %d kills fell between a payment and its completion\n", paid, caught);
    // A short run may miss the moment between payment and completion; a run of 100 or more kills
    // must hit it at least once.
    EXPECT_TRUE(times < 100 || caught > 0) << "no kill fell where it matters";
}

TEST(KilledPurchase, ArrivesExactlyOnce) { KillWhilePaying(3); }
TEST(LongKilledPurchase, TwoHundredArriveExactlyOnce) { KillWhilePaying(200); }

}  // namespace
