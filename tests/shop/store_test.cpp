/*
 * Checks that a payment brings its goods once and is told once, whatever the store answers and
 * however late. Purchases go through ShopService, IAPManager or the Store itself; the fixture's
 * callbacks collect the answers in the order in which they come, so an unanswered purchase shows
 * as a missing entry. Late payments stay with the store until they are delivered or fail. One test
 * also covers remote flags, which choose the tables and so have to be set before the game loads
 * them.
 */
#include "data/data_storage.h"
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"
#include "platform/local/cloud_world.h"
#include "shop/store/shop_service.h"

namespace {

struct StoreTest : TitleTest {
    std::vector<bool> answers;
    static BaseUser& User() { return BaseUser::Instance(); }
    void Buy(const std::string& id) {
        auto hear = [this](bool isBought, const std::vector<GiftItem>&) { answers.push_back(isBought); };
        ShopService::Buy(*IAPManager::Instance().Products[id], {nullptr, "test", hear});
    }
};

TEST_F(StoreTest, OnlyWhatIsPaidArrivesAndOnlyOnce) {
    Open("WorldMap");
    Do("wait 1");
    const double rubies = User().MoneyData.Ruby();
    for (const std::string store : {"cancel", "fail", "late"}) {
        Do("set store " + store);
        Buy("ruby1");
        Do("wait 0.5");
    }
    // Cancel and fail each answer false. The late purchase has not answered yet, so there are two
    // entries and not three.
    EXPECT_EQ(answers, (std::vector{false, false}));
    EXPECT_EQ(User().MoneyData.Ruby(), rubies);

    // The game dies each time before the store hears that it has arrived.
    int deliveries = 0;
    // The capture keeps the real handler before it is replaced. The wrapper lets it deliver but
    // tells the store true only at the third time, so the store offers the same purchase again at
    // the next Connect.
    Store::Instance().confirmed = [&, take = Store::Instance().confirmed](const Store::Purchase& purchase) {
        EXPECT_TRUE(take(purchase));
        // The transaction must be in the stored text before the store is told, or a stop between
        // the two would lose the payment or pay it out twice.
        EXPECT_NE(Preferences::Instance().GetText("shop_data").find(purchase.transactionId),
                  std::string::npos);
        return ++deliveries >= 3;
    };
    for (int start = 0; start < 4; ++start) {
        Store::Instance().Connect({{"ruby0"}, {"ruby1"}}, {});
        Do("wait 0.5");
        // Drops what has not been saved yet, as a sudden end would, before the player is read
        // back. The purchase gives its 550 rubies once over all four starts, and the fourth brings
        // no delivery at all.
        AutoSaveData::Instance().ForgetWaiting();
        BaseUser::Forget();
        User().LoadData();
        EXPECT_EQ(User().MoneyData.Ruby(), rubies + 550);
    }
    EXPECT_EQ(deliveries, 3);

    answers.clear();
    Do("set store ask");
    Buy("ruby0");
    Do("until LocalStore\nwait 0.5\ntap confirm\nwait 0.5");
    EXPECT_EQ(answers, std::vector{true}) << "the store's sheet lies above the cover";

    Do("set network off\nwait 0.5");
    answers.clear();
    Buy("ruby0");
    Do("until NotifyPopupScene");
    EXPECT_TRUE(answers.empty());
}

TEST_F(StoreTest, ALatePaymentIsToldOnceWhereverThePlayerIsByThen) {
    Open("WorldMap");
    Do("wait 1\nset store late");
    const double rubies = User().MoneyData.Ruby();
    auto buyAndGoOn = [this](const char* product, const Referable* page, int seconds = 31) {
        auto hear = [this](bool isBought, const std::vector<GiftItem>&) { answers.push_back(isBought); };
        IAPManager::Instance().Buy(product, {page, "test", hear});
        Do("wait " + std::to_string(seconds) +
           "\nexpect NotifyRequirePopupScene\nback\nuntil not NotifyRequirePopupScene");
    };
    buyAndGoOn("ruby0", nullptr);
    buyAndGoOn("membership0", nullptr);
    // The same membership again while the first is under way is refused within a second, so the
    // count of payments stays at 2.
    buyAndGoOn("membership0", nullptr, 1);
    EXPECT_EQ(CloudWorld::Instance().DeviceState().value("purchases", 0), 2) << "none is paid twice";
    Store::Instance().DeliverPendingPurchases();
    Store::Instance().DeliverPendingPurchases();
    Do("until RewardGiftPopupScene 5\nwait 0.5\nexpect RewardGiftPopupScene/hint Your payment went through: "
       "Rubies x100, Membership\nback\nwait 2\nexpect not RewardGiftPopupScene");
    // 100 rubies come from ruby0 and the other 300 with the membership, though everything was
    // delivered twice.
    EXPECT_EQ(User().MoneyData.Ruby(), rubies + 400);
    EXPECT_TRUE(answers.empty());

    // This time the purchase names a page that still exists, so its callback gets the answer and
    // no popup may tell it a second time.
    buyAndGoOn("ruby1", SSSceneManager::Instance().GetController("WorldMap"));
    Store::Instance().DeliverPendingPurchases();
    EXPECT_EQ(answers, std::vector{true}) << "the page on which he has bought it shows the gifts";
    Do("wait 2\nexpect not RewardGiftPopupScene");

    IAPManager::Instance().Buy("ruby1", {});
    Do("wait 31\nexpect NotifyRequirePopupScene\ndeliver\nuntil RewardGiftPopupScene 5\nwait 0.5\n"
       "expect not NotifyRequirePopupScene\nback\nuntil not RewardGiftPopupScene");

    buyAndGoOn("ruby1", nullptr);
    Store::Instance().failed("ruby1", "nobody has paid at the kiosk");
    Do("until NotifyRequirePopupScene 5\nwait 0.5\nexpect NotifyRequirePopupScene/text The payment did not "
       "go "
       "through. Nothing was bought.\nback\nuntil not NotifyRequirePopupScene");

    IAPManager::Instance().RestorePurchases();
    // A restore names what has arrived in its own notice, so no popup of gifts may follow.
    Store::Instance().DeliverPendingPurchases();
    Do("until NotifyPopupScene 2\nexpect NotifyPopupScene/text Restore success: Rubies x550\nwait 4\n"
       "expect not RewardGiftPopupScene");
}

TEST_F(StoreTest, RemoteFlagsChooseTheTablesAndOpenAFlashSaleOnce) {
    ASSERT_EQ(Play::Set("remote.bl_shop_sale_bundle true"), "");
    Open("WorldMap");
    Do("wait 1");
    EXPECT_EQ(IAPManager::Instance().Products["bundle0"]->RollGifts().at(0).quantity, 360);
    DataStorage::Instance().SetRemoteFlag("bl_shop_sale_bundle", false);  // for the next test
    DataStorage::Instance().LoadData();

    ShopData& shop = User().ShopData;
    EXPECT_EQ(shop.LastOpenFlashSale(), -1);
    // Winning maps 6 and 20 opens sale 2. It is closed after 25 hours and must not open again 8
    // days later, though the maps are still won.
    for (int map : {6, 20}) User().ProgressData.GetMap(map)->star = 1;
    EXPECT_EQ(shop.LastOpenFlashSale(), 2);
    for (const char* step : {"later 25 h", "later 8 d"}) {
        Do(step);
        EXPECT_EQ(shop.LastOpenFlashSale(), -1) << step;
    }
}

}  // namespace
