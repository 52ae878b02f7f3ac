/*
 * Checks the rules behind the shop directly on the player's data, without any scene: the odds of
 * random gifts, what plans pay, when memberships and plans end, when offers open and close, and
 * what survives saving and loading. The helpers of the fixture change the saved state in place of
 * playing, by marking maps as won and letting days pass. A test usually sets such a state, calls
 * the shop's data classes and then asks them or PlayerView for the outcome.
 */
#include <gtest/gtest.h>

#include "data/records/gift_tables.h"
#include "data/records/plans.h"
#include "data/records/special_item.h"
#include "framework/time/time_manager.h"
#include "player/new_player_test.h"
#include "rewards/reward_utils.h"

namespace {

struct ShopDataTest : NewPlayerTest {
    static ShopData& Shop() { return BaseUser::Instance().ShopData; }
    static void Win(int map) { BaseUser::Instance().ProgressData.GetMap(map)->star = 1; }
    // The clock itself stands still. The daily refresh runs once for each day, while the end of
    // the membership is moved nearer by the same number of days. That has to happen before its own
    // refresh, which would otherwise see the old end.
    static void PassDays(int days) {
        for (int i = 0; i < days; ++i) BaseUser::Instance().Daily.RefreshNewDay();
        Shop().MembershipData.timeEnd -= days * TimeManager::kDay;
        Shop().MembershipData.RefreshNewDay();
    }
    static const SaleBundleItemData* Bundle(int id) {
        return BaseData::Instance().GetTableRow<TableKind::ShopSaleBundle>(id);
    }
};

TEST_F(ShopDataTest, RandomGiftsComeAsOftenAsTheirTablesSay) {
    constexpr int kDraws = 20000;
    // The number of draws is passed as the quantity, so one call of ExpandGift makes all of them.
    const BaseItem chest(static_cast<int>(SpecialItemType::SecretChest), kDraws, ItemType::CustomItem);
    const BaseItem box(0, kDraws, ItemType::GiftRandom);
    const struct {
        BaseItem from;
        ItemType type;
        double share;
        int least, most;
    } cases[] = {{chest, ItemType::Ruby, 0.35, 60, 120}, {chest, ItemType::Topaz, 0.30, 240, 480},
                 {chest, ItemType::RuneKey, 0.15, 1, 2}, {chest, ItemType::Power, 0.15, 2, 3},
                 {chest, ItemType::Rune, 0.05, 1, 1},    {box, ItemType::Ruby, 0.40, 40, 80},
                 {box, ItemType::RuneKey, 0.20, 1, 1}};
    for (const auto& c : cases) {
        // Sorted and with duplicates kept: the size counts the draws of this type, and the two
        // ends are the least and the greatest amount.
        std::multiset<int> amounts;
        for (const GiftItem& gift : ExpandGift(c.from))
            if (gift.type == c.type) amounts.insert(gift.quantity);
        // For a share of 0.35 about 7000 of the 20000 draws are expected, and 6600 to 7400 pass.
        // This must be an assertion: the smallest share is 0.05, so an empty set fails here and
        // its ends are not read below.
        ASSERT_NEAR(static_cast<double>(amounts.size()) / kDraws, c.share, 0.02) << ToText(c.type);
        EXPECT_EQ(*amounts.begin(), c.least) << ToText(c.type);
        EXPECT_EQ(*amounts.rbegin(), c.most) << ToText(c.type);
    }
    // The id -1 names no single hero: the pieces are shared out among 14 of them, and hero 1 is
    // left out.
    std::map<int, int> pieces;
    for (const GiftItem& share : ExpandGift({-1, 1400, ItemType::PieceHero}))
        pieces[share.id] = share.quantity;
    EXPECT_EQ(pieces.size(), 14u);
    EXPECT_FALSE(pieces.contains(1));
}

TEST_F(ShopDataTest, ThePlansPayWhatTheyShow) {
    const auto* growth = BaseData::Instance().GetTableRow<GrowthItemData>(TableKind::ShopPlan, 2);
    ASSERT_TRUE(growth);
    Shop().GrowthData.OpenGrowthPackage();
    std::vector<GiftItem> paid;
    // Adds up the gifts of all quests and merges equal ones, so that the sum of the parts can be
    // compared with the totals that the plan shows.
    for (const auto& [id, quest] : Shop().GrowthData.QuestMap) AppendGifts(paid, growth->GetGiftQuest(id));
    paid = RewardUtils::CompactGift(paid);
    ASSERT_EQ(paid.size(), 2u);
    for (size_t i = 0; i < 2; ++i) EXPECT_EQ(paid[i].quantity, growth->Gifts[i].quantity);
}

TEST_F(ShopDataTest, AnInvestmentWaitsForItsLastClaimAndAMembershipEnds) {
    RewardUtils::BeginSmallPlan("test");
    Shop().MembershipData.currentDay = 1;
    Shop().MembershipData.SetTimeEnd();
    // Claims days 1 to 29 and leaves day 30 open. That one claim must keep the plan open after 30
    // days, when the membership has already ended. Once it is made, the next day closes the plan.
    for (int day = 1; day < 30; ++day) Shop().SmallPlan.AddDayClaim(day);
    PassDays(29);
    EXPECT_TRUE(PlayerView::Current().HasMembership());
    PassDays(1);
    EXPECT_FALSE(PlayerView::Current().HasMembership());
    EXPECT_EQ(Shop().SmallPlan.currentDay, 30);
    EXPECT_TRUE(Shop().SmallPlan.CheckCanClaim());
    EXPECT_FALSE(Shop().BigPlan.IsOpen());
    Shop().SmallPlan.AddDayClaim(30);
    PassDays(1);
    EXPECT_FALSE(Shop().SmallPlan.IsOpen());
}

// He has paid with two devices.
TEST_F(ShopDataTest, WhatIsPaidForAgainWhileItRunsComesASecondTime) {
    Shop().MembershipData.AddPaid();
    PassDays(10);
    Shop().MembershipData.AddPaid();
    EXPECT_EQ(Shop().MembershipData.currentDay, 11);
    // The second payment adds its 30 days to the 20 that are left, which makes 50. The membership
    // therefore lasts another 49 days and ends with the one after.
    EXPECT_GT(Shop().MembershipData.GetTimeRemain(), 49 * TimeManager::kDay);
    PassDays(49);
    EXPECT_TRUE(PlayerView::Current().HasMembership());
    PassDays(1);
    EXPECT_FALSE(PlayerView::Current().HasMembership());

    GrowthData& growth = Shop().GrowthData;
    growth.OpenGrowthPackage();
    growth.SetQuestReceived(0);
    // Paying again must not wipe the claims of the running pack, so quest 0 stays received for
    // now.
    growth.OpenGrowthPackage();
    EXPECT_TRUE(growth.GetQuest(0)->IsReceived()) << "the others of the first pack are still due";
    // Claiming all of the first pack starts the second, so quest 0 is open again after the first
    // round. After the second round no pack is waiting, and it stays received.
    for (const bool isFirst : {true, false}) {
        for (auto& [id, quest] : growth.QuestMap) growth.SetQuestReceived(id);
        EXPECT_EQ(growth.GetQuest(0)->IsReceived(), !isFirst);
    }
}

TEST_F(ShopDataTest, OffersOpenByProgressAndCloseByPurchase) {
    EXPECT_FALSE(Shop().CheckOpenSaleBundle(Bundle(2)));
    Win(4);
    EXPECT_FALSE(Shop().CheckOpenSaleBundle(Bundle(0))) << "while the champion is on offer";
    // Both bundles open with map 4, but a purchase closes just the bundle with id 4. The one with
    // id 2 stays on sale.
    for (int id : {2, 4}) {
        EXPECT_TRUE(Shop().CheckOpenSaleBundle(Bundle(id)));
        RewardUtils::AddSaleBundleDataPurchase(Bundle(id), "test");
        Shop().AddItemPurchase(Bundle(id)->productID);
        EXPECT_EQ(Shop().CheckOpenSaleBundle(Bundle(id)), id == 2);
    }
    EXPECT_TRUE(Shop().CheckOpenSaleBundle(Bundle(0)));

    EXPECT_FALSE(Shop().Promotion1.OpenIfDue(0));
    Win(7);
    EXPECT_TRUE(Shop().Promotion1.OpenIfDue(0));
    // Brings the end nearer and keeps the changed value. If the second call started the offer
    // anew, the end would move and the comparison below would fail.
    const int64_t end = Shop().Promotion1.offerEnd -= 100;
    EXPECT_TRUE(Shop().Promotion1.OpenIfDue(0));
    EXPECT_EQ(Shop().Promotion1.offerEnd, end) << "a second look gives no more time";

    EXPECT_FALSE(Shop().CheckCanUnlockNewTowerPurple());
    BaseUser::Instance().MoneyData.SetHellStar(6);
    EXPECT_TRUE(Shop().CheckCanUnlockNewTowerPurple());
}

TEST_F(ShopDataTest, NotAgainTodayMeansTodayWhateverTheClockSaidThen) {
    OfferSnooze& snooze = Shop().StarterPackData;
    snooze.HideForToday();
    EXPECT_FALSE(snooze.MayShowToday());
    // An end 100 days further off is what remains if the device's clock was far ahead when the
    // offer was put off. Such a date must not keep the offer hidden.
    snooze.hiddenUntil += 100 * TimeManager::kDay;
    EXPECT_TRUE(snooze.MayShowToday());
}

TEST_F(ShopDataTest, TowersChoicesAndAnUnopenedChestOutlastARestart) {
    RewardUtils::GiveGifts(BaseItem(5, 1, ItemType::UnlockTowerPurple), true, "test");
    // The ids are chosen so that one product's name begins with the other's: clearing pack1 must
    // leave the choice for pack10 alone. The second choice for pack10_0 replaces the first, so the
    // rune with level 5 is expected below.
    Shop().SetItemSelected("pack1_0", {3, 1, ItemType::Hero});
    Shop().SetItemSelected("pack10_0", {4, 1, ItemType::Hero});
    Shop().SetItemSelected("pack10_0", {2, 1, ItemType::Rune, 4, 5});
    Shop().ClearItemSelectedWithProductId("pack1");
    // A rune that was won but not yet handed over; it must be among the player's runes after
    // loading.
    Shop().waitingRunes = {RuneItem(1, 1, 2, 0)};
    // Saves and loads twice, since a waiting rune that was not crossed off after the first start
    // would be given again at the second. The count of 1 at the end rules that out.
    for (int start = 0; start < 2; ++start) {
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        BaseUser::Instance().LoadData();
        BaseUser::Instance().RefreshData();
    }
    const PlayerView& player = PlayerView::Current();
    // Runs past both sides of the granted tower, from -1 to 8, to show that tower 5 and no other
    // is owned.
    for (int tower = -1; tower <= 8; ++tower) EXPECT_EQ(player.HasPurpleTower(tower), tower == 5);
    EXPECT_TRUE(BaseUser::Instance().GuideData.Towers[400].IsUnlocked());
    EXPECT_FALSE(player.HasChosen("pack1_0"));
    EXPECT_EQ(player.GetItemSelected("pack10_0").value().level, 5);
    EXPECT_EQ(BaseUser::Instance().Accessories.Runes.GetNumberRunes(), 1);
}

}  // namespace
