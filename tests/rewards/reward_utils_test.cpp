/*
 * Gives and takes rewards through RewardUtils on a new player and checks what reaches the player's
 * records: balances, heroes, runes, skins and shop unlocks. Gifts of special kinds are first
 * turned into real things, by fixed rules or by what the player chose for that place. The tests
 * also follow the side effects of a gift: the unlock event, hero strength in the shared tables,
 * analytics lines and the automatic save. Error lines are gathered for each test, so an empty log
 * is often part of the expected result.
 */
#include "rewards/reward_utils.h"

#include <gtest/gtest.h>

#include "data/formulas/stats_utils.h"
#include "data/player_view.h"
#include "data/records/heroes.h"
#include "data/records/shop.h"
#include "engine/draw/draw.h"
#include "framework/content/resource_paths.h"
#include "framework/events/event_dispatcher.h"
#include "player/new_player_test.h"
#include "rewards/gifts.h"
#include "services/game_analytics.h"

namespace {

struct RewardUtilsTest : NewPlayerTest {
    std::string logged;

    void SetUp() override {
        NewPlayerTest::SetUp();
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error) logged += line;
        };
    }
    void TearDown() override {
        Log::listener = nullptr;
        NewPlayerTest::TearDown();
    }
    static HeroItem& Hero(int id) { return *BaseUser::Instance().ProgressData.GetHeroItem(id); }
};

TEST_F(RewardUtilsTest, GivesAndTakesWhateverIsCounted) {
    BaseUser& user = BaseUser::Instance();
    struct Case {
        ItemType type;
        int id;
        std::function<double()> balance;
    } cases[] = {
        {ItemType::Ruby, 0, [&] { return user.MoneyData.Ruby(); }},
        {ItemType::Topaz, 0, [&] { return user.MoneyData.Topaz(); }},
        {ItemType::RuneKey, 0, [&] { return user.MoneyData.RuneKey(); }},
        {ItemType::GoldHammer, 0, [&] { return user.MoneyData.GoldHammer(); }},
        {ItemType::Stamina, 0, [&] { return user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); }},
        {ItemType::Power, 2, [&] { return user.ProgressData.GetPower(2)->quantity; }},
    };
    for (const Case& c : cases) {
        const double before = c.balance();
        RewardUtils::GiveGifts(BaseItem(c.id, 50, c.type), true, "test");
        // 50 given and 30 then paid must leave 20 more than before, whatever the balance was.
        EXPECT_EQ(c.balance(), before + 50) << ToText(c.type);
        RewardUtils::PayPrice(BaseItem(c.id, 30, c.type), true, "test");
        EXPECT_EQ(c.balance(), before + 20) << ToText(c.type);
    }
    EXPECT_EQ(logged, "");
}

TEST_F(RewardUtilsTest, HeroesComeAndGrowAndLoseNothing) {
    int told = -1;
    auto listen = [&told](Referable*, const Data& hero) { told = hero.Get<HeroItem>().id; };
    EventDispatcher::Instance().RegisterListener(EventID::HeroUnlock, {nullptr, "test", listen});
    RewardUtils::GiveGifts(BaseItem(3, 1, ItemType::Hero), true, "test");
    EXPECT_EQ(told, 3);
    EXPECT_TRUE(Hero(3).IsUnlocked());
    Hero(3).exp = 10;  // of the 32 of the first level
    // A quantity of 2 brings a hero of level 1 to level 2, not 3. Experience goes up to the 32 of
    // the first level; the 10 already there are not added on top.
    RewardUtils::GiveGifts(BaseItem(3, 2, ItemType::UpLevelHero), true, "test");
    EXPECT_EQ(Hero(3).level, 2);
    EXPECT_EQ(Hero(3).exp, StatsUtils::GetExpHeroUpLevel(1));
    RewardUtils::GiveGifts(BaseItem(3, 99, ItemType::UpLevelHero), true, "test");
    EXPECT_EQ(Hero(3).level, 20);

    // Puts the experience 5 beyond the mark of level 20, so a gift that simply set the hero to
    // that mark would show as a loss.
    const float far = Hero(3).exp = StatsUtils::GetExpHeroUpLevel(20) + 5;
    RewardUtils::GiveGifts(BaseItem(3, 1, ItemType::HeroLevel20), true, "test");
    EXPECT_EQ(Hero(3).exp, far);
    EXPECT_EQ(Hero(3).GetSkill(3)->level, 5);

    RewardUtils::GiveGifts(BaseItem(99, 1, ItemType::Hero), true, "test");
    // The whole log is this one line, so the unknown id is reported once and the gifts before it
    // logged no error.
    EXPECT_EQ(logged, "[Hero] Hero null: 99");
}

TEST_F(RewardUtilsTest, AGivenLevelMakesTheHeroStrongerAtOnce) {
    auto health = [] { return BaseData::Instance().GetTableRow<TableKind::Hero>(3)->Total().health; };
    BaseUser::Instance().RefreshData();
    float before = health();
    for (const BaseItem& gift :
         {BaseItem(3, 5, ItemType::UpLevelHero), BaseItem(3, 1, ItemType::HeroLevel20)}) {
        RewardUtils::GiveGifts(gift, true, "test");
        // No refresh is called after a gift, so the gift itself must bring the totals in the hero
        // table up to date.
        EXPECT_GT(health(), before) << ToText(gift.type);
        before = health();
    }
}

TEST_F(RewardUtilsTest, WhoSignsOutLeavesNoStrengthBehind) {
    auto health = [] { return BaseData::Instance().GetTableRow<TableKind::Hero>(0)->Total().health; };
    const float atFirst = health();
    RewardUtils::GiveGifts(BaseItem(0, 10, ItemType::UpLevelHero), true, "test");
    // Without a real gain here, the last comparison would hold even if ResetData left the hero
    // table as it was.
    ASSERT_GT(health(), atFirst);
    BaseUser::ResetData();
    EXPECT_EQ(health(), atFirst);
}

TEST_F(RewardUtilsTest, OnlyWhatWasGivenAndIsCountedIsReported) {
    GameAnalytics::Init();
    world.RunFrame(World::kStep);
    int reports = 0;
    Log::listener = [&](Log::Level, std::string_view line) {
        reports += line.find("resource_update") != line.npos;
    };
    // Power 99 is not a known one, so nothing is given or reported; a hero level is given but is
    // not a counted resource.
    const std::pair<BaseItem, int> cases[] = {{{2, 1, ItemType::Power}, 1},
                                              {{99, 1, ItemType::Power}, 0},
                                              {{3, 1, ItemType::HeroLevel20}, 0},
                                              {{0, 1, ItemType::TournamentEnergy}, 1}};
    for (const auto& [item, expected] : cases) {
        reports = 0;
        RewardUtils::GiveGifts(item, true, "test");
        EXPECT_EQ(reports, expected) << item.GetKeyCheckSame();
    }
}

TEST_F(RewardUtilsTest, SomeThingsAreSavedUnasked) {
    const BaseUser& user = BaseUser::Instance();
    auto isSaved = [](ItemType type, const StoredRecord& record) {
        // Saves first, so that the record matches its stored text. The gift then changes the
        // record, and SaveIfWaiting writes it only if the gift itself asked for a save, so the
        // texts agree again only in that case.
        AutoSaveData::Instance().Save();
        RewardUtils::GiveGifts(BaseItem(0, 5, type), false, "test");
        AutoSaveData::Instance().SaveIfWaiting();
        return record.StoredText() == record.Text();
    };
    EXPECT_FALSE(isSaved(ItemType::HalloweenEnergy, user.EnergyUserData));
    EXPECT_TRUE(isSaved(ItemType::GoldHammer, user.MoneyData));
}

TEST_F(RewardUtilsTest, AGiftKeepsItsStarLevelAndLook) {
    const RuneItem rune(3, 1, 4, 7);
    RewardUtils::GiveGifts(rune, true, "test");
    // The rune and its form as a gift are equal, yet CompactGift leaves them as two, so with the
    // first there are three. The key 3_12_4_7 holds the id 3, the type 12, the star 4 and the
    // level 7.
    RewardUtils::GiveGifts(RewardUtils::CompactGift({rune, *GiftOf(rune)}), true, "test");
    const std::vector<RuneItem>& runes = BaseUser::Instance().Accessories.Runes.GetAllRunes();
    ASSERT_EQ(runes.size(), 3u);
    for (const RuneItem& owned : runes) EXPECT_EQ(owned.GetKeyCheckSame(), "3_12_4_7");
    EXPECT_EQ(PathUtils::GetIcon(rune), Sprite::Find("EventsIcons/rune_4_-1"));
    EXPECT_EQ(PathUtils::GetIcon(SkinItem(2, 1, ItemType::SkinHero, 2)),
              Sprite::Find(PathUtils::HeroIcon(2, 2)));
    EXPECT_EQ(logged, "");
}

TEST_F(RewardUtilsTest, ARowOfTheShopTravelsAsEachOfItsBases) {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(3);
    // Data holds the pointer to the table row and can be read as a pointer to a base of it, but
    // not as a kind of row that it is not.
    const Data data = row;
    EXPECT_EQ(data.Get<const ShopItemData*>(), row);
    EXPECT_EQ(GiftOf(data)->id, 3);
    EXPECT_FALSE(data.Is<const SaleBundleItemData*>());
    EXPECT_FALSE(Data(*row).Is<const ShopItemData*>()) << "it would point into the Data";

    EXPECT_FALSE(RewardUtils::CheckReceivedUnlockHero(row));
    RewardUtils::AddUnlockHeroDataPurchase(row, "test");
    EXPECT_TRUE(RewardUtils::CheckReceivedUnlockHero(row));
}

TEST_F(RewardUtilsTest, WhatThePlayerChoosesIsWhatHeChoseForThatPlace) {
    struct Chooser : BeginnerPlayer {
        std::optional<GiftItem> GetItemSelected(std::string_view key) const override {
            return key == "pack_1" ? std::optional(GiftItem(2, 1, ItemType::Rune, 4, 5)) : std::nullopt;
        }
    } chooser;
    auto special = [](SpecialItemType type) {
        return BaseItem(static_cast<int>(type), 5, ItemType::CustomItem);
    };
    auto print = [](const std::vector<GiftItem>& gifts) {
        return ValueOf<std::vector<GiftItem>>().Print(&gifts);
    };
    const BaseItem choice = special(SpecialItemType::SelectedRune5StarLevel5), gems(0, 9, ItemType::Ruby);
    SaleBundleItemData bundle;
    bundle.productID = "pack";
    for (const BaseItem& item : {gems, choice, special(SpecialItemType::SelectedSilverHammer)})
        static_cast<BaseItem&>(bundle.itemList.emplace_back()) = item;
    EXPECT_FALSE(PlayerView::Current().HasChosen("pack_1"));

    PlayerView::SetCurrent(&chooser);
    // The key is the product and the place in the list: the choice is at index 1, hence pack_1,
    // and becomes rune 2 with quantity 1, type 12, star 4 and level 5. The hammer at index 2 has
    // no choice and comes out as a plain item with its quantity of 5.
    EXPECT_EQ(print(static_cast<const ShopItemData&>(bundle).RollGifts()), "0@9@0;2@1@12@4@5;0@5@180");
    EXPECT_EQ(print(RewardUtils::ResolveChoices({choice, gems}, {}, "pack_1")), "2@1@12@4@5;0@9@0");
    std::string told;
    auto tell = [&](bool isSettled, const std::vector<GiftItem>& gifts) {
        told = isSettled ? print(gifts) : "";
    };
    RewardUtils::ResolveChoices({choice, gems}, {nullptr, "test", tell}, "");
    EXPECT_EQ(told, "0@9@0") << "without a key nothing is chosen";
    // The chooser is a local of this test, so the view must let go of it before the test ends.
    PlayerView::SetCurrent(nullptr);
    EXPECT_EQ(logged, "");
}

TEST_F(RewardUtilsTest, ALookGoesToItsHero) {
    RewardUtils::GiveGifts(BaseItem(0, 1, ItemType::DaenaSkinDragon), true, "test");
    EXPECT_TRUE(BaseUser::Instance().Accessories.HasSkin(ItemType::DaenaSkinDragon));
    EXPECT_FALSE(BaseUser::Instance().Accessories.HasSkin(ItemType::LydiaSkinDragon));
}

TEST_F(RewardUtilsTest, SpecialRewardsTurnIntoWhatTheyStandFor) {
    auto give = [](SpecialItemType type, int quantity) {
        RewardUtils::GiveGifts(BaseItem(static_cast<int>(type), quantity, ItemType::CustomItem), true,
                               "test");
    };
    const BaseUser& user = BaseUser::Instance();
    const int before = BaseUser::Instance().ProgressData.GetPower(4)->quantity;
    give(SpecialItemType::ItemPack, 2);
    EXPECT_EQ(BaseUser::Instance().ProgressData.GetPower(4)->quantity, before + 2);
    // Here the quantity is a number of runes, two of them; in the next call it picks the kind, so
    // 3 gives one rune with the id 3.
    give(SpecialItemType::RandomRune4Star, 2);
    give(SpecialItemType::Rune5Star, 3);  // one of kind 3
    const std::vector<RuneItem>& runes = user.Accessories.Runes.GetAllRunes();
    ASSERT_EQ(runes.size(), 3u);
    // Stars are stored from 0, so a rune of four stars holds 3.
    EXPECT_EQ(runes[0].star, 3);
    EXPECT_EQ(runes[2].id, 3);
    EXPECT_EQ(logged, "");
    give(SpecialItemType::SelectedHero, 1);
    EXPECT_NE(logged, "");
}

TEST_F(RewardUtilsTest, EqualGiftsAreShownOnceButEachRuneAlone) {
    std::vector<GiftItem> merged = RewardUtils::CompactGift({{0, 50, ItemType::Ruby},
                                                             {1, 1, ItemType::Rune},
                                                             {0, 20, ItemType::Ruby},
                                                             {1, 1, ItemType::Rune},
                                                             {1, 1, ItemType::Power}});
    // The rubies join at the place of the first, 50 + 20 = 70; the two runes stay apart and the
    // power is kept, which makes 1 + 2 + 1 = 4.
    ASSERT_EQ(merged.size(), 4u);
    EXPECT_EQ(merged[0].quantity, 70);
}

}  // namespace
