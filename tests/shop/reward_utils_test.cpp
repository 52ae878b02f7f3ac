/*
 * Gives the player rewards of many kinds and checks what arrives in his data: counted things,
 * heroes and their levels, looks, runes and special items that turn into other rewards. Each
 * reward is a BaseItem passed to RewardUtils, and the result is read back from the BaseUser
 * singleton. Errors are gathered from the log, so a test can show that a reward was accepted
 * quietly or refused with a message.
 */
#include "shop/rewards/reward_utils.h"

#include <gtest/gtest.h>

#include "data/formulas/stats_utils.h"
#include "player/new_player_test.h"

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
    // Dereferences the result at once, so it is meant for heroes that exist; the unknown id 99
    // below is never looked up through it.
    static HeroItem& Hero(int id) { return *BaseUser::Instance().InfoData.GetHeroItem(id); }
};

TEST_F(RewardUtilsTest, GivesAndTakesWhateverIsCounted) {
    BaseUser& user = BaseUser::Instance();
    struct Case {
        ItemType type;
        int id;
        // A function and not a number, because the balance is read afresh after each change.
        std::function<double()> balance;
    } cases[] = {
        {ItemType::Ruby, 0, [&] { return user.MoneyData.Ruby(); }},
        {ItemType::Topaz, 0, [&] { return user.MoneyData.Topaz(); }},
        {ItemType::RuneKey, 0, [&] { return user.MoneyData.RuneKey(); }},
        {ItemType::GoldHammer, 0, [&] { return user.MoneyData.GoldHammer(); }},
        {ItemType::Stamina, 0, [&] { return user.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); }},
        {ItemType::Power, 2, [&] { return user.InfoData.GetItem(2)->quantity; }},
    };
    for (const Case& c : cases) {
        // All checks are relative to this, so the starting amounts do not matter: 50 come, 30 go,
        // and 20 more than before must remain.
        const double before = c.balance();
        RewardUtils::AddData(BaseItem(c.id, 50, c.type), true, "test");
        EXPECT_EQ(c.balance(), before + 50) << ToText(c.type);
        RewardUtils::AddSpentData(BaseItem(c.id, 30, c.type), true, "test");
        EXPECT_EQ(c.balance(), before + 20) << ToText(c.type);
    }
    EXPECT_EQ(logged, "");
}

TEST_F(RewardUtilsTest, HeroesComeAndGrowAndLoseNothing) {
    RewardUtils::AddData(BaseItem(3, 1, ItemType::Hero), true, "test");
    EXPECT_TRUE(Hero(3).IsUnlock());
    Hero(3).exp = 10;  // of the 32 of the first level
    RewardUtils::AddData(BaseItem(3, 2, ItemType::UpLevelHero), true, "test");
    EXPECT_EQ(Hero(3).level, 2);
    // The experience ends exactly at the threshold; the 10 points from before are not added on
    // top.
    EXPECT_EQ(Hero(3).exp, StatsUtils::GetExpHeroUpLevel(1));
    // A quantity far beyond the last level must stop at level 20.
    RewardUtils::AddData(BaseItem(3, 99, ItemType::UpLevelHero), true, "test");
    EXPECT_EQ(Hero(3).level, 20);

    // Puts the hero 5 points past the threshold. The variable takes the value as the field has
    // stored it, so the exact comparison below is sound. A gift of level 20 must not pull him
    // back, though it still has to raise his skill.
    const float far = Hero(3).exp = StatsUtils::GetExpHeroUpLevel(20) + 5;
    RewardUtils::AddData(BaseItem(3, 1, ItemType::HeroLevel20), true, "test");
    EXPECT_EQ(Hero(3).exp, far);
    EXPECT_EQ(Hero(3).GetSkill(3)->level, 5);

    RewardUtils::AddData(BaseItem(99, 1, ItemType::Hero), true, "test");
    // The whole log is compared, so this also shows that none of the steps before it logged an
    // error.
    EXPECT_EQ(logged, "[Hero] Hero null: 99");
}

TEST_F(RewardUtilsTest, ALookGoesToItsHero) {
    // The id is 0 and names no hero; which hero gets the look follows from the item type.
    RewardUtils::AddData(BaseItem(0, 1, ItemType::DaenaSkinDragon), true, "test");
    EXPECT_TRUE(BaseUser::Instance().Accessories.CheckSkinOwner(ItemType::DaenaSkinDragon));
    EXPECT_FALSE(BaseUser::Instance().Accessories.CheckSkinOwner(ItemType::LydiaSkinDragon));
}

TEST_F(RewardUtilsTest, SpecialRewardsTurnIntoWhatTheyStandFor) {
    // A special reward travels as a CustomItem whose id says which one it is.
    auto give = [](SpecialItemType type, int quantity) {
        RewardUtils::AddData(BaseItem(static_cast<int>(type), quantity, ItemType::CustomItem), true, "test");
    };
    const BaseUser& user = BaseUser::Instance();
    const int before = BaseUser::Instance().InfoData.GetItem(4)->quantity;
    give(SpecialItemType::ItemPack, 2);
    EXPECT_EQ(BaseUser::Instance().InfoData.GetItem(4)->quantity, before + 2);
    give(SpecialItemType::RandomRune4Star, 2);
    // Here the quantity is not a count but the kind of the rune. With the two random ones before
    // it that makes 3 runes, not 5.
    give(SpecialItemType::Rune5Star, 3);  // one of kind 3
    const std::vector<RuneItem>& runes = user.Accessories.Runes.GetAllRunes();
    ASSERT_EQ(runes.size(), 3u);
    // Stars count from zero, so a rune of four stars holds 3.
    EXPECT_EQ(runes[0].star, 3);
    EXPECT_EQ(runes[2].id, 3);
    EXPECT_EQ(logged, "");
    // This reward cannot be given in this way and must log an error, so the log is checked to be
    // empty just before.
    give(SpecialItemType::SelectedHero, 1);
    EXPECT_NE(logged, "");
}

TEST_F(RewardUtilsTest, EqualGiftsAreShownOnceButEachRuneAlone) {
    // The two rubies become one entry of 50 + 20 = 70 in the place of the first. The two equal
    // runes stay apart, and with the power that makes 4 entries.
    std::vector<BaseItem> merged = RewardUtils::CompactGift({{0, 50, ItemType::Ruby},
                                                             {1, 1, ItemType::Rune},
                                                             {0, 20, ItemType::Ruby},
                                                             {1, 1, ItemType::Rune},
                                                             {1, 1, ItemType::Power}});
    ASSERT_EQ(merged.size(), 4u);
    EXPECT_EQ(merged[0].quantity, 70);
}

}  // namespace
