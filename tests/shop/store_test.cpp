#include "data/data_storage.h"
#include "data/records/plans.h"
#include "holdings.h"
#include "home/title_test.h"
#include "shop/rewards/reward_utils.h"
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

TEST_F(StoreTest, EveryProductBringsWhatItsRowSaysForItsPrice) {
    Open("WorldMap");
    Do("set store confirm\nwait 1");
    for (const auto& [id, row] : IAPManager::Instance().Products) {
        SCOPED_TRACE(id);
        for (HeroItem& hero : User().InfoData.Heroes) hero.SetUnlock(hero.id < 3);
        User().ShopData.InitAll();
        User().ShopData.HeroSelectedSpecial = {4, 5};
        std::vector<GiftItem> shown{row->GetOnceGift()};
        if (!row->gifts.empty()) shown = row->gifts;
        if (const auto* bundle = dynamic_cast<const SaleBundleItemData*>(row))
            shown = bundle->GetRawGiftsItemsData();
        if (const auto* plan = dynamic_cast<const InvestItemData*>(row)) shown = {plan->Gifts[0]};
        Holdings expected;
        bool isDrawn = false;
        for (size_t i = 0; i < shown.size(); ++i) {
            const GiftItem pick(0, 1, ItemType::Rune);
            User().ShopData.SetItemSelected(id + "_" + std::to_string(i), pick);
            if (shown[i].type == ItemType::GiftRandom || shown[i].CheckSame({19, 1, ItemType::CustomItem}))
                isDrawn = true;
            else if (shown[i].type != ItemType::Mileage)
                expected.Add(RewardUtils::IsCustomSelected(shown[i]) ? std::vector{pick}
                                                                     : ExpandGift(shown[i]));
        }
        expected.Add({GiftItem(0, row->GetVipPoint(), ItemType::Mileage)});
        answers.clear();
        Buy(id);
        Buy(id);
        Do("wait 0.3");
        ASSERT_EQ(answers, (std::vector{false, true})) << "the second tap is refused";
        // What chance adds comes on top.
        const Holdings found;
        for (const auto& [name, amount] : found.amounts)
            EXPECT_TRUE(isDrawn ? amount >= expected.amounts[name] : amount == expected.amounts[name])
                << name << ": " << amount << " for " << expected.amounts[name];
        EXPECT_EQ(found == expected, !isDrawn);
        const std::string title = Store::Instance().Find(id)->title;
        EXPECT_TRUE(title != id && !title.empty()) << title;
        const PlayerView& player = PlayerView::Current();
        for (const GiftItem& gift : shown) {
            EXPECT_TRUE(gift.type != ItemType::Hero || player.HasHero(gift.id));
            EXPECT_TRUE(gift.type != ItemType::HeroSelectedSpecial ||
                        (player.HasHero(4) && player.HasHero(5)));
            EXPECT_TRUE(gift.type != ItemType::UnlockTowerPurple || player.HasPurpleTower(gift.id));
            EXPECT_TRUE(!IsTypeHeroSkin(gift.type) || player.HasSkin(gift.type));
        }
        EXPECT_EQ(player.HasMembership(), row->type == ItemType::MemberShip);
        EXPECT_FLOAT_EQ(User().ShopData.RevenueBuyIAP, static_cast<float>(Store::Instance().Find(id)->price));
        EXPECT_LT(User().ShopData.RevenueBuyIAP, 100);
    }
    EXPECT_TRUE(User().InfoData.autoSkillData.isUnlocked);
}

TEST_F(StoreTest, OnlyWhatIsPaidArrivesAndOnlyOnce) {
    Open("WorldMap");
    Do("wait 1");
    const double rubies = User().MoneyData.Ruby();
    for (const std::string store : {"cancel", "fail", "late"}) {
        Do("set store " + store);
        Buy("ruby1");
        Do("wait 0.5");
    }
    EXPECT_EQ(answers, (std::vector{false, false}));
    EXPECT_EQ(User().MoneyData.Ruby(), rubies);

    // The game dies each time before the store hears that it has arrived.
    int deliveries = 0;
    Store::Instance().confirmed = [&, take = Store::Instance().confirmed](const Store::Purchase& purchase) {
        EXPECT_TRUE(take(purchase));
        EXPECT_NE(Preferences::Instance().GetText("shop_data").find(purchase.transactionId),
                  std::string::npos);
        return ++deliveries >= 3;
    };
    for (int start = 0; start < 4; ++start) {
        Store::Instance().Connect({{"ruby0"}, {"ruby1"}}, {});
        Do("wait 0.5");
        AutoSaveData::Instance().ClearStack();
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

TEST_F(StoreTest, RemoteFlagsChooseTheTablesAndOpenAFlashSaleOnce) {
    ASSERT_EQ(Play::Set("remote.bl_shop_sale_bundle true"), "");
    Open("WorldMap");
    Do("wait 1");
    EXPECT_EQ(IAPManager::Instance().Products["bundle0"]->GetGifts().at(0).quantity, 360);
    DataStorage::Instance().SetRemoteFlag("bl_shop_sale_bundle", false);  // for the next test
    DataStorage::Instance().LoadData();

    ShopData& shop = User().ShopData;
    EXPECT_EQ(shop.CheckCanOpenAnyPackage(), -1);
    for (int map : {6, 20}) User().InfoData.GetMap(map)->star = 1;
    EXPECT_EQ(shop.CheckCanOpenAnyPackage(), 2);
    for (const char* step : {"later 25 h", "later 8 d"}) {
        Do(step);
        EXPECT_EQ(shop.CheckCanOpenAnyPackage(), -1) << step;
    }
}

}  // namespace
