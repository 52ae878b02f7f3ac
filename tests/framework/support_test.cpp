/*
 * Checks small helpers for paths, icons, stats, chance, curves and numbers, mostly at or beyond
 * the edge of their input, where they fall back to a first or unknown entry, hold to a limit or
 * round. The tests do not build on each other. Draws that could vary come from a generator with a
 * fixed seed, so a run can be repeated.
 */
#include <gtest/gtest.h>

#include "battle/map/geometry.h"
#include "data/formulas/random_utils.h"
#include "data/formulas/stats_utils.h"
#include "engine/draw/draw.h"
#include "engine/scene/world.h"
#include "framework/content/picture_sets.h"
#include "framework/content/resource_paths.h"
#include "framework/text/number_extensions.h"

// Input out of range goes different ways: a map number of -2 falls back to picture 0, a rune star
// of 7 gives an empty path, and an unknown stat gets the unknown icon. RandomRuneStar(3) names a
// 2, as the files count one lower.
TEST(Paths, EdgesOfTheNamingScheme) {
    struct Case {
        std::string path;
        const char* expected;
    } cases[] = {
        {PathUtils::TournamentMapIcon(-2), "MapsIcons/map_icon_0"},
        {PathUtils::DailyDungeonTopazIcon(1), "MapsIcons/daily_dungeon_topaz_map_icon_1"},
        {PathUtils::RandomRuneStar(3), "DailysIcons/rune_random_2_star"},
        {PathUtils::RandomRuneStar(7), ""},
        {PathUtils::LanguageIcon(6), "LanguagesIcons/6_ja"},
        {PathUtils::HeroSkillIcon(4, 1), "HeroIcons/Hero_4/hero_skill_icon1_4"},
        {PathUtils::StatIcon(StatType::SKILL_COOLDOWN, false), "UI/Stats/icon_cooldown_reduction"},
        {PathUtils::StatIcon(StatType(4096), false), "SpentsIcons/item_unknown"},
        {TemplatePaths::Hero(12, 3), "Heroes/hero_12_0"},
        {TemplatePaths::DragonSoldier(2), "Soldiers/dragon_4_2_0"},
        {TemplatePaths::DragonSoldier(5), "Soldiers/dragon_4_3_2"},
        {TemplatePaths::ColosseumMap(3), "Maps/colosseum_map_0"},
        {TemplatePaths::TrialOfGodsMap(-1), "Maps/trial_of_god_map_0"},
    };
    for (auto& c : cases) EXPECT_EQ(c.path, c.expected);
    EXPECT_EQ(PathUtils::GetEnergyItemType(GameMode::CHALLENGE), ItemType::CampaignEnergy);
    EXPECT_EQ(PathUtils::GetEnergyItemType(GameMode::COLOSSEUM), ItemType::None);
}

TEST(Paths, EveryItemHasAnIcon) {
    // Sprites are compared by pointer here, which relies on Find giving the same object for the
    // same path.
    const Sprite* unknown = Sprite::Find("SpentsIcons/item_unknown");
    for (ItemType type : {ItemType::Ruby, ItemType::Topaz, ItemType::Rune, ItemType::RewardVideo,
                          ItemType::DaenaSkinDragon, ItemType::GoldChest})
        EXPECT_NE(PathUtils::GetIcon(type, 1, 4), unknown) << ToText(type);
    EXPECT_EQ(PathUtils::GetIcon(ItemType::Quest, 0), unknown);
}

TEST(Paths, ALookOfANewerGameShowsAsTheFirst) {
    EXPECT_EQ(PictureSets::GetHeroImageFromResources(0, 1), Sprite::Find(PathUtils::HeroIcon(0, 1)));
    EXPECT_EQ(PictureSets::GetHeroImageFromResources(0, 99), Sprite::Find(PathUtils::HeroIcon(0, 0)));
}

// Each call but the one for level 9 goes past a limit or meets one: attack speed rises from 0.1 to
// its floor of 0.1667, cooldown falls from 0.9 to its cap of 0.7, and a negative cost or level
// gives 0.
TEST(Stats, KeepToTheirLimits) {
    EXPECT_EQ(StatsUtils::ClampStat(StatType::ATTACK_SPEED, 0.1f), 0.1667f);
    EXPECT_EQ(StatsUtils::ClampStat(StatType::SKILL_COOLDOWN, 0.9f), 0.7f);
    EXPECT_EQ(StatsUtils::ClampCost(-3.5f), 0);
    EXPECT_FLOAT_EQ(StatsUtils::GetClampBonusMoveSpeed(-5, 1), -0.9f);
    EXPECT_EQ(StatsUtils::GetExpHeroUpLevel(9), 20000);
    EXPECT_EQ(StatsUtils::GetExpHeroUpLevel(-3), 0);
    EXPECT_EQ(StatsUtils::GetHeroUpLevelPrice(5, 0.5f), 2);
    // 2 reduced by 0.7 of itself would leave 0.6; the result is 1.
    EXPECT_EQ(StatsUtils::CalculateReduceSkillCooldown(2, 0.7f), 1);
}

struct Prize : IRateData {
    // Prizes 0 and 3 keep this zero and so must never be drawn.
    int weight = 0;
    int Weight() const override { return weight; }
};

TEST(Chance, FollowsTheWeights) {
    Prize prizes[4];
    prizes[1].weight = 3, prizes[2].weight = 1;
    std::vector<Prize*> list;
    // The list points into the array, so a drawn pointer less the array's start is the prize's
    // index.
    for (Prize& prize : prizes) list.push_back(&prize);
    Random dice(5);
    int drawn[4] = {}, spun[3] = {};
    for (int i = 0; i < 4000; ++i) {
        ++drawn[RandomUtils::RandomWeight(list, dice) - prizes];
        ++spun[RandomFromDistribution::RandomChoiceFollowingDistribution({0, 0.2f, 0.8f}, dice)];
    }
    EXPECT_EQ(drawn[0] + drawn[3] + spun[0], 0) << "what has no weight is never drawn";
    // Weights 3 and 1 give 4000 * 3 / 4 = 3000, and a share of 0.8 gives 3200. The usual spread is
    // below 30 either way, so 150 leaves ample room.
    EXPECT_NEAR(drawn[1], 3000, 150);
    EXPECT_NEAR(spun[2], 3200, 150);

    // Five are asked for out of three: all three come, each once. They are sorted because their
    // order is random.
    auto mixed = RandomUtils::GetRandomIndex(5, 3, dice);
    std::sort(mixed.begin(), mixed.end());
    EXPECT_EQ(mixed, (std::vector{0, 1, 2}));
    // With the upper end below the lower one, the lower one is the answer.
    EXPECT_EQ(RandomUtils::Range(7, 3, battleDice), 7);
    for (int i = 0; i < 100; ++i)
        EXPECT_NE(RandomUtils::RandomEnumValue({GameMode::NONE}, dice), GameMode::NONE);
}

TEST(Geometry, CurvesAndQuickFormulasReachTheirEnds) {
    // Places outside 0 to 1 are held at the ends: 2 gives the last point and -1 the first.
    EXPECT_EQ(Bezier::GetPoint({0, 0}, {1, 2}, {3, 1}, 2), (Vec2{3, 1}));
    EXPECT_EQ(Bezier::GetPoint({0, 0}, {1, 2}, {2, 2}, {3, 1}, -1), (Vec2{0, 0}));
    Parabola stone;
    stone.Init(2, {1, 1}, {4, -2}, 0.8f);
    EXPECT_NEAR(Distance(stone.GetPosition(0.8f), {4, -2}), 0, 1e-5);
    EXPECT_LT(stone.GetDirection(0.8f).y, stone.GetDirection(0).y);
    // From -9 to 9 is more than a full turn each way, so angles that have to be wrapped are
    // covered too. Steps of 0.25 are exact in a float and do not drift.
    for (float angle = -9; angle < 9; angle += 0.25f) {
        EXPECT_NEAR(MathUtils::FastSin(angle), std::sin(angle), 1.1e-3) << angle;
        EXPECT_NEAR(MathUtils::FastCos(angle), std::cos(angle), 1.1e-3) << angle;
    }
    EXPECT_EQ(PathExtensions::GetIndexMidPath({Vec2{0, 0}, Vec2{10, 0}, Vec2{5, 0}}), 2);
    EXPECT_EQ(MathUtils::GetDamageIgnoreArmor(100, 50, 1), 150);
    EXPECT_FALSE(MathUtils::IsOffMap({50, 50}, 0, 5));
    // 0.125 and 0.375 are exact in a float, so both are true halves, and they go to the even
    // digit: 0.12 and 0.38.
    EXPECT_EQ(NumberExtensions::GetDecimalNumber(0.125f, 2), 0.12f);
    EXPECT_EQ(NumberExtensions::GetDecimalNumber(0.375f, 2), 0.38f);

    // RealTimeOf is not handed the world but follows its time scale: at 2, one second is half a
    // real one. At 0 it must give 0 and not the result of dividing by zero.
    World world;
    world.SetTimeScale(2);
    EXPECT_EQ(MyMathExtensions::RealTimeOf(1), 0.5f);
    world.SetTimeScale(0);
    EXPECT_EQ(MyMathExtensions::RealTimeOf(0), 0);
}
