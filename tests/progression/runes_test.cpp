/*
 * Checks runes from the moment they are given: wearing and saving them, making one of three, the
 * chances of each star, the lines that describe them and their growth by level. The fixture starts
 * from a new player, and its runes come in through the ordinary gift path. State sits in the
 * shared BaseUser and BaseData instances, so a test that changes what a hero wears must have his
 * stats worked out again before it reads them.
 */
#include <gtest/gtest.h>

#include "data/build_settings.h"
#include "data/records/runes.h"
#include "engine/scene/scene_file.h"
#include "player/new_player_test.h"
#include "progression/runes/rune_drop_rate_scene.h"
#include "progression/runes/rune_utils.h"
#include "rewards/reward_utils.h"

namespace {

struct RunesTest : NewPlayerTest {
    void SetUp() override {
        NewPlayerTest::SetUp();
        BaseUser::Instance().RefreshData();
    }
    static RuneData& Runes() { return BaseUser::Instance().Accessories.Runes; }
    // Returns the id of the last rune in the list, so it relies on a new gift being put at the
    // end.
    static int64_t Add(RuneType type, int star, int level) {
        RewardUtils::GiveGifts(RuneItem(static_cast<int>(type), 1, star, level), true, "test");
        return Runes().GetAllRunes().back().uId;
    }
};

TEST_F(RunesTest, WhatAHeroWearsIsSavedAndMakesHimStronger) {
    // The stars differ (2 and 0) so that the rune found in place 4 after loading can be told from
    // the other.
    const int64_t first = Add(RuneType::Damage, 2, 1), second = Add(RuneType::Damage, 0, 0);
    Runes().EquipRune(first, 0, 3);
    Runes().EquipRune(second, 0, 3);  // takes its place
    EXPECT_EQ(Runes().GetHeroRunes(0).size(), 1u);
    Runes().EquipRune(first, 0, 4);
    // Set 1 is still empty, so both runes are unworn there; yet neither is in no set, because set
    // 0 holds them.
    Runes().SetSetsIndex(1);
    EXPECT_EQ(Runes().UnwornRunes().size(), 2u);
    EXPECT_TRUE(Runes().RunesInNoSet().empty());
    // Back to the set that holds the runes before saving, since the checks after loading read the
    // chosen set.
    Runes().SetSetsIndex(0);
    BaseUser::Instance().Accessories.SaveData();
    AutoSaveData::Instance().Save();

    // Drops the player held in memory, so what follows can come only from storage. Runes() asks
    // for the instance on each call and therefore reaches the new one.
    BaseUser::Forget();
    BaseUser::Instance().LoadData();
    const auto* hero = BaseData::Instance().GetTableRow<TableKind::Hero>(0);
    BaseUser::Instance().RefreshData();
    ASSERT_EQ(Runes().GetHeroRunes(0).size(), 2u);
    EXPECT_EQ(Runes().GetHeroRune(0, 4)->star, 2);
    // Kept as a number, because the same row is read again once the runes are off.
    const float with = hero->Total().maxDamage;
    Runes().UnequipFromAllSets(first);
    Runes().UnequipFromAllSets(second);
    BaseData::Instance().RenewHeroStats(0);
    EXPECT_GT(with, hero->Total().maxDamage);
}

TEST_F(RunesTest, ThreeOfAKindBecomeOneOfTheNextStar) {
    // Of the five runes only three may go in: the one asked for comes first, then the others from
    // the lowest level up (0, then 3). The one hero 2 wears and the one of star 2 are passed over.
    const int64_t kept = Add(RuneType::Armor, 1, 5);
    const int64_t high = Add(RuneType::Armor, 1, 3), worn = Add(RuneType::Armor, 1, 0);
    const int64_t low = Add(RuneType::Armor, 1, 0);
    Add(RuneType::Armor, 2, 0);
    Runes().EquipRune(worn, 2, 0);
    Runes().EquipRune(kept, 3, 0);
    const std::vector<int64_t> used = Runes().GetListCompose(kept);
    EXPECT_EQ(used, (std::vector<int64_t>{kept, low, high}));
    Runes().ComposeRune(used);
    // Five runes less three used, plus one made. The new one takes the place of `kept` on hero 3,
    // a star higher, and its level starts again at 0.
    EXPECT_EQ(Runes().GetNumberRunes(), 3);
    EXPECT_EQ(Runes().GetHeroRune(3, 0)->star, 2);
    EXPECT_EQ(Runes().GetHeroRune(3, 0)->level, 0);
    // Star 99 is also beyond the limit, and the next line expects it cut down to the highest star.
    EXPECT_GT(Add(RuneType::Armor, 99, 99), used.back());  // no id comes twice
    EXPECT_EQ(Runes().GetAllRunes().back().star, BuildSettings::Instance().LimitMaxStarRune);
}

TEST_F(RunesTest, ChancesBelongToTheHighestStars) {
    const int top = BuildSettings::Instance().LimitMaxStarRune;
    // The last rate belongs to the top star, and the draw is measured from there down: below 8 is
    // top, below 38 is top - 1, below 98 is top - 2. A draw of 99 is past the sum and falls to
    // star 0.
    const std::vector<float> rates{60, 30, 8};
    const std::pair<float, int> cases[] = {{1.5f, top}, {10, top - 1}, {95, top - 2}, {99, 0}};
    for (auto [drawn, star] : cases) EXPECT_EQ(RuneUtils::RuneStar(rates, drawn), star) << drawn;
    EXPECT_EQ(RuneUtils::SummonRune(11).size(), 11u);
}

TEST_F(RunesTest, ThePopupOfChancesTellsThem) {
    LoadScene("RuneDropInfoScene", world.Root());
    const auto& popup = *world.FindComponent<RuneDropRateScene>();
    EXPECT_EQ(popup.lbType->Text(), "Each ordinary kind: 8.8%");
    EXPECT_EQ(popup.lbStars[3]->Text(), "2.5%");
}

TEST_F(RunesTest, LinesTellWhatChanges) {
    // The third field makes a share into percent: 0.15 reads 15%. For the return time the sign is
    // turned round, since a bonus of 2 makes it shorter and a loss of 2 makes it longer.
    EXPECT_EQ(RuneUtils::GetDetails({0.15f, 0, true, false, StatValueType::ATTACK_SPEED}),
              "Attack speed +15%");
    EXPECT_EQ(RuneUtils::GetDetails({2, 0, false, false, StatValueType::RESPAWN_TIME}, "#607C11"),
              "Return time<color=#607C11> -2 s</color>");
    // The place of the word "base" stays empty.
    EXPECT_EQ(RuneUtils::GetDetailsSet({0.05f, 0, true, false, StatValueType::CRIT_RATE}),
              "+5% Critical chance");
    const RuneItem rune(static_cast<int>(RuneType::Damage), 1, 0, 0);
    const Color green = Color::FromHex(0x00FF00), red = Color::FromHex(0xFF0000);
    // The second rune of a kind completes a set, so the gain speaks of the set as well as of the
    // rune's own damage.
    const std::string gain = HeroRuneSetStats::GetStatsFormat({rune}, {rune, rune}, green, red);
    EXPECT_EQ(std::count(gain.begin(), gain.end(), '\n'), 2) << gain;
    EXPECT_NE(gain.find("Set: Damage +"), std::string::npos) << gain;
    EXPECT_EQ(gain.find("#FF0000"), std::string::npos) << gain;
    const std::string loss = HeroRuneSetStats::GetStatsFormat({rune, rune}, {}, green, red);
    EXPECT_NE(loss.find("#FF0000"), std::string::npos) << loss;
    EXPECT_NE(loss.find("Set: Damage -"), std::string::npos) << loss;
    EXPECT_EQ(RuneUtils::GetEnhanceDetails({-0.15f, 0, true, true, StatValueType::ATTACK_SPEED}),
              "Attack speed -15%");
    EXPECT_EQ(RuneUtils::GetEnhanceDetails({-2, 0, false, true, StatValueType::RESPAWN_TIME}),
              "Return time +2 s");
    EXPECT_EQ(HeroRuneSetStats::GetStatsFormat({rune}, {rune}, green, red), "");
}

// Gods' runes hold fractions, which whole numbers would hide from one level to the next.
TEST_F(RunesTest, EachLevelOfARuneIsWorthMoreAndSaysSo) {
    for (const RuneItemData* kind : BaseData::Instance().GetTableRows<TableKind::RuneItem>())
        for (int star = 0; star <= BuildSettings::Instance().LimitMaxStarRune; ++star)
            for (int level = 1; level <= BuildSettings::Instance().LimitMaxEnhanceRune; ++level) {
                // A kind with a power of its own is described by that; the others by their first
                // bonus. A kind with neither makes at(0) throw.
                auto told = [&](int at) {
                    const std::string power = kind->GetDescBaseRune(star, at);
                    return power.empty() ? RuneUtils::GetDetails(kind->GetBonus(star, at).at(0)) : power;
                };
                EXPECT_GT(kind->GetValueApply(star, level), kind->GetValueApply(star, level - 1));
                EXPECT_NE(told(level), told(level - 1)) << kind->MyName() << " " << star << "+" << level;
            }
}

}  // namespace
