// The numbers that players see, worked out by hand.
#include <gtest/gtest.h>

#include "battle/heroes/base_hero.h"
#include "data/build_settings.h"
#include "data/records/maps.h"
#include "data/records/power_items.h"
#include "data/records/runes.h"
#include "data/records/shop.h"
#include "data/records/skill_stat_change.h"
#include "data/records/trial_of_gods.h"

namespace {

// The answers ignore their arguments: one field sets the level for all towers, places or heroes at
// once. A test changes a field and asks the record again.
struct FakePlayer final : BeginnerPlayer {
    int upgradeLevel = 0, itemLevel = 0, purpleItemLevel = 0, powerLevel = 0;
    Hero hero;
    std::vector<Rune> runes;
    bool isMember = false;

    int GetTowerUpgradeLevel(UpgradeType) const override { return upgradeLevel; }
    int GetTowerUpgradeItemLevel(UpgradeType, int) const override { return itemLevel; }
    int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return purpleItemLevel; }
    int GetPowerUpItemLevel(int, int) const override { return powerLevel; }
    Hero GetHero(int) const override { return hero; }
    std::vector<Rune> GetHeroRunes(int) const override { return runes; }
    bool HasMembership() const override { return isMember; }
};

// Gives a test empty tables and a player without upgrades, and takes both away afterwards. Records
// are written as small texts and go through the real reader, so units such as percents are
// converted as in the game.
class Records : public testing::Test {
  protected:
    Records() {
        BaseData::Reset();
        PlayerView::SetCurrent(&player);
    }
    ~Records() override {
        PlayerView::SetCurrent(nullptr);
        BaseData::Reset();
        // Checked here for all tests of the fixture: a fault in any table read with this list
        // fails the test, even if its numbers came out right.
        EXPECT_EQ(faults, std::vector<std::string>());
    }

    // The records of a table written here.
    template <class T>
    std::vector<T> Rows(const char* text) {
        return CSVReader::ReadAndParseData<T>(CsvTable("table", text, &faults));
    }
    template <class T>
    T Row(const char* text) {
        // at throws when the text has no row, where an index would read past the end.
        return Rows<T>(text).at(0);
    }
    template <TableKind Kind>
    void Set(const char* text) {
        // Replaces the whole table of this kind, so a second call does not add to the first.
        BaseData::Instance().SetTableData<Kind>(Rows<TableRow<Kind>>(text));
    }

    FakePlayer player;
    std::vector<std::string> faults;
};

TEST_F(Records, EnhancementRaisesOneStat) {
    struct Case {
        const char* row;
        StatType stat;
        float ofFifty;
    };
    // The value and the ratio do not mean the same for each stat. Attack gains 10% of 50 = 5 and
    // armor the plain 3, but health gains 50 * 2 + 5 = 105. The -50 of ignore_def is not taken of
    // the 50, which would give 1 - 25; the result is 0.5.
    for (const auto& [row, stat, ofFifty] :
         {Case{"attack,0,10", StatType::DAMAGE, 5}, Case{"armor,3,0", StatType::ARMOR, 3},
          Case{"health,2,10", StatType::HEALTH, 105}, Case{"ignore_def,1,-50", StatType::IGNORE_DEF, 0.5f}}) {
        auto gain = Row<EnhanceUnitData>((std::string("stats_gain,value,ratio\n") + row).c_str());
        EXPECT_EQ(gain.statsUnitEnum, stat) << row;
        EXPECT_FLOAT_EQ(gain.GetValueEnhance(50), ofFifty) << row;
    }

    auto tower =
        Row<BaseTowerData>("min_ranged_damage,max_ranged_damage,attack_speed,time_train_soldier\n20,30,1,10");
    // Each call changes the tower itself, so the gains build up. A gain in attack speed or
    // training makes the time shorter: 1 becomes 0.8, and 10 less 20% becomes 8.
    tower.EnhanceStats(Row<EnhanceUnitData>("stats_gain,value,ratio\nattack,0,10"));
    tower.EnhanceStats(Row<EnhanceUnitData>("stats_gain,value,ratio\nattack_speed,0.2,0"));
    tower.EnhanceStats(Row<EnhanceUnitData>("stats_gain,value,ratio\ntime_train_soldier,0,20"));
    EXPECT_EQ(tower.maxDamage, 0) << "it deals no such damage";
    EXPECT_FLOAT_EQ(tower.minRangedDamage, 22);
    EXPECT_FLOAT_EQ(tower.maxRangedDamage, 33);
    EXPECT_FLOAT_EQ(tower.attackTime, 0.8f);
    EXPECT_FLOAT_EQ(tower.timeTrainNewSoldier, 8);
}

TEST_F(Records, TowersGrowWithThePlayersUpgrades) {
    // One column for each upgrade level, opened from 1 to 5 in the order of the cases below. The
    // item level picks the value within a column's list, counting from 1.
    Set<TableKind::TowerUpgrade>(
        "attack_speed_percents,attacks,ranges,crit_change_percents,crit_damage_percents\n50,2@4@6,0.5,5,20");
    auto stage = Row<BaseTowerData>(
        "health,attack_speed,min_damage,max_damage,min_ranged_damage,max_ranged_damage,attack_range,crit_"
        "chance\n"
        "100,1,1,2,10,20,3,10");
    player.itemLevel = 1;
    struct Case {
        int upgradeLevel;
        float attackTime, minRanged, range, critChance, critDamage;
    };
    // A level keeps what the levels before it gave. Level 1 turns the time into 1 / 1.5 = 0.6667,
    // level 2 adds 2 to the damage, 3 adds 0.5 to the range, 4 makes the chance 10% + 5%, and 5
    // gives 20% critical damage.
    for (const Case& c :
         {Case{0, 1, 10, 3, 0.1f, 0}, Case{1, 0.6666667f, 10, 3, 0.1f, 0},
          Case{2, 0.6666667f, 12, 3, 0.1f, 0}, Case{3, 0.6666667f, 12, 3.5f, 0.1f, 0},
          Case{4, 0.6666667f, 12, 3.5f, 0.15f, 0}, Case{5, 0.6666667f, 12, 3.5f, 0.15f, 0.2f}}) {
        UnitStats total = stage.GetTotals(0, c.upgradeLevel, 0);
        EXPECT_FLOAT_EQ(total.attackTime, c.attackTime) << c.upgradeLevel;
        EXPECT_FLOAT_EQ(total.minRangedDamage, c.minRanged) << c.upgradeLevel;
        EXPECT_FLOAT_EQ(total.attackRange, c.range) << c.upgradeLevel;
        EXPECT_FLOAT_EQ(total.critChance, c.critChance) << c.upgradeLevel;
        EXPECT_FLOAT_EQ(total.critDamage, c.critDamage) << c.upgradeLevel;
    }
    // The third value of 2@4@6 is added: 20 + 6 = 26.
    player.itemLevel = 3;
    EXPECT_EQ(stage.GetTotalMaxRangeDamage(0, 2, 0), 26);
    player.itemLevel = 9;
    EXPECT_EQ(stage.GetTotalMaxRangeDamage(0, 2, 0), 26) << "beyond the table its last level counts";
    player.itemLevel = 0;
    EXPECT_EQ(stage.GetTotalMaxRangeDamage(0, 5, 0), 20) << "open, but not bought";
    // The time between attacks is held between 0.1667 and 6, even for a tower without upgrades.
    for (auto [interval, total] : {std::pair{0.1f, 0.1667f}, {8.0f, 6.0f}}) {
        stage.attackTime = interval;
        EXPECT_EQ(stage.GetTotalAttackTime(0, 0, 0), total);
    }
}

// Whole numbers that come out one lower when a step is not rounded to single precision.
TEST_F(Records, TowerPricesAreRoundedAfterEveryStep) {
    Set<TableKind::UpgradeStarPurple>("gold_refund_percents,cost_reduce_percents\n80,10");
    auto stage = Row<BaseTowerData>("cost,sell_cost\n100,30");
    player.purpleItemLevel = 1;
    // The third argument has to reach 3 before the cost falls by 10%; with 2 it is still 100. The
    // refund is 80% of the reduced cost, 90 * 0.8 = 72, and takes the place of the written 30.
    EXPECT_EQ(stage.GetTotalCost(0, 0, 3), 90);
    EXPECT_EQ(stage.GetTotalSellCost(0, 0, 3), 72);
    EXPECT_EQ(stage.GetTotalCost(0, 0, 2), 100);
    EXPECT_EQ(stage.GetTotalSellCost(0, 0, 0), 30);
    stage.cost = 111;
    // 111 less 10% is 99.9, and the fraction is cut off, not rounded up.
    EXPECT_EQ(stage.GetTotalCost(0, 0, 3), 99);
    // Dragons are left out of both changes: they keep the written cost and the written refund.
    stage.id = static_cast<int>(TowerType::Dragon);
    EXPECT_EQ(stage.GetTotalCost(0, 0, 3), 111);
    EXPECT_EQ(stage.GetTotalSellCost(0, 0, 3), 30);
}

TEST_F(Records, UpgradesDescribeThemselves) {
    auto upgrade = Row<TowerUpgradeData>("attack_speed_percents,attacks\n10@20,2@4@6");
    // The first argument picks the column and the second the level, counted from 1. An unknown
    // column gives the pattern back as it is, but a level beyond the list gives an empty text.
    EXPECT_EQ(upgrade.GetDescription(0, 2, "{0}%"), "20%");
    EXPECT_EQ(upgrade.GetDescription(1, 0, "{0}"), "2") << "a level to come is shown as the first";
    EXPECT_EQ(upgrade.GetDescription(7, 1, "{0}"), "{0}");
    EXPECT_EQ(upgrade.GetDescription(1, 9, "{0}"), "");

    auto golem =
        Row<UpgradeStarPurpleData>("meteor_rate_percents,meteor_damages,meteor_resistance_percents\n3,90,20");
    // This one upgrade fills three gaps from three columns. A gap with no value empties the whole
    // text, so a half-filled sentence is not shown.
    EXPECT_EQ(golem.GetDescription(4, 1, "{0} {1} {2}"), "3 90 20");
    EXPECT_EQ(golem.GetDescription(4, 1, "{0} {3}"), "");
}

TEST_F(Records, EnemySkillsDependOnTheDifficulty) {
    // Two skills with three rows each, a row for each difficulty. The enemy gets the shared tables
    // and picks the row when asked, so the nightmare reads the second row of both.
    auto tables = std::make_shared<std::vector<SkillAllLevelData>>(2);
    (*tables)[0].ParseData(CsvTable("skill", "cooldown,content\n10,A\n9,\n8,C", &faults));
    (*tables)[1].ParseData(CsvTable("skill", "value\n1\n2\n3", &faults));
    BaseEnemyData enemy;
    EXPECT_TRUE(enemy.GetSkills().empty());
    enemy.enemyDataType = EnemyDataType::NIGHTMARE;
    enemy.SetSkills(tables);
    ASSERT_EQ(enemy.GetSkills().size(), 2u);
    EXPECT_EQ(enemy.GetSkills()[0].cooldown, 9);
    // The texts are A, none and C. The empty one is not kept, which makes C the second text
    // although it was written in the third row.
    EXPECT_EQ(enemy.GetSkills()[0].content, "C") << "an empty text leaves its place to the next";
    // Counts from the skill with that index to the last. An index at the end gives an empty list
    // and not an error.
    EXPECT_EQ(enemy.GetSkillsFromIndex(1).at(0).value, 2);
    EXPECT_TRUE(enemy.GetSkillsFromIndex(2).empty());
    // A level outside the table answers with an empty record, so the caller need not test the
    // level first.
    EXPECT_EQ((*tables)[0].GetSkillData(-1).cooldown, 0);
    EXPECT_EQ((*tables)[0].GetDetailsFrom(6, 2), "");
}

TEST_F(Records, HeroSkillsAnswerByColumnAndDescribeAllLevels) {
    UnitSkillData skill;
    skill.ParseData(CsvTable(
        "skill", "cooldown,bonus_attack_percent,slow_percent\n12,10,30\n10,15,30\n1.5,20,30", &faults));
    // The third argument asks for a percent as a share, 15 as 0.15; without it the number comes as
    // written. Levels count from 0 here.
    EXPECT_FLOAT_EQ(skill.GetParam("bonus_attack_percent", 1, true), 0.15f);
    EXPECT_FLOAT_EQ(skill.GetParam("bonus_attack_percent", 1), 15);
    EXPECT_FALSE(skill.IsExistParam("stun_time"));
    // A missing column reads as 0, just like a written 0, so only IsExistParam can tell them
    // apart.
    EXPECT_EQ(skill.GetParam("stun_time", 0), 0);
    // GetDetails counts levels from 1: 2 marks the 15 among 10/15/20. A column with the same value
    // at all levels is shown as a single number.
    EXPECT_EQ(skill.GetDetails("bonus_attack_percent", 2),
              "<size=86%>10/<size=116%><b><color=red>15</color></b></size>/20</size>");
    EXPECT_EQ(skill.GetDetails("slow_percent", 2), "30");
    EXPECT_EQ(skill.GetDetails("stun_time", 1), "");

    ASSERT_TRUE(skill.GetCooldownStats());
    // Half of 12, 10 and 1.5 would be 6, 5 and 0.75; the last is raised to 1, the shortest
    // cooldown.
    skill.GetCooldownStats()->ApplyStats(0.5f);
    EXPECT_EQ(skill.GetCooldownStats()->Cooldowns(), (std::vector<float>{6, 5, 1}));
    // Levels count from 1 here, and 0, a skill not learned yet, shows the first level's cooldown.
    EXPECT_EQ(skill.GetCooldownStats()->GetCooldownForHeroRoom(0), 6);
    EXPECT_EQ(skill.GetCooldownStats()->GetCooldownForHeroRoom(2), 5);
}

// Adds a hero with id 4, a skin for him and upgrades whose only numbers stand in the fifth row,
// the one heroes read. The item level is 1, so an upgrade counts as soon as its level is open.
class HeroStats : public Records {
  protected:
    HeroStats() {
        Set<TableKind::TowerUpgrade>("attacks\n0\n0\n0\n0");
        auto upgrades = Rows<TowerUpgradeData>("attack_speed_percents,attacks\n0,0\n0,0\n0,0\n0,0\n10,20");
        BaseData::Instance().SetTableData<TableKind::TowerUpgrade>(std::move(upgrades));
        Set<TableKind::HERO_SKIN>("hero_id,skin_id,attack_speed,respawn_time,health\n4,7,20,150,50");
        hero = Row<BaseHeroData>(
            "id,health,attack_speed,min_damage,max_damage,armor,time_revive,life_steal\n"
            "4,1000,1.2,10,20,50,20,0.15");
        player.itemLevel = 1;
    }
    // Has to be called after each change of the player or the hero: the layers are worked out
    // here, and Total() only gives the last result. The returned reference shows the newer numbers
    // after another call.
    const HeroStatsLayer& Update(int upgrade = 0, int promote = 0) {
        hero.RenewLayers(0, upgrade, 0, player.runes, promote);
        return hero.Total();
    }
    BaseHeroData hero;
};

TEST_F(HeroStats, LayersAddUp) {
    EXPECT_FLOAT_EQ(Update().lifeSteal, 0.15f);
    // 10% more speed divides the time by 1.1. The second level then adds 20 to the damage of 20,
    // while ranged damage stays 0 because he has none of his own.
    EXPECT_FLOAT_EQ(Update(1).attackTime, 1.2f / 1.1f);
    EXPECT_EQ(Update(2).maxDamage, 40);
    EXPECT_EQ(hero.Total().maxRangedDamage, 0) << "he does not shoot";
    EXPECT_EQ(hero.GetTotalMaxAttack(1, 2, 3), 40);

    player.hero.skinId = 7;
    // The skin and the upgrade divide one after the other, 1.2 / 1.2 / 1.1, and their percents are
    // not added first. The skin's respawn_time of 150 takes off 1.5 seconds: 20 becomes 18.5.
    EXPECT_FLOAT_EQ(Update(1).attackTime, 1.2f / 1.2f / 1.1f);
    EXPECT_FLOAT_EQ(hero.Total().respawnTime, 18.5f);
    EXPECT_EQ(hero.Total().health, 1050);

    // Promotions add up over the rows: level 2 gives 10 + 20 on top of 1050, which is 1080. Level
    // 9 is past the table and gets all three, 70, so 1120.
    hero.promoteHeroData =
        Rows<PromoteHeroData>("level,health_increment,ranged_atk_increment\n1,10,5\n2,20,5\n3,40,5");
    EXPECT_EQ(Update(0, 2).health, 1080);
    EXPECT_EQ(Update(0, 9).health, 1120);

    // The gain of a level is multiplied by 20 levels: 1050 + 200 = 1250 for health, and 1.2 - 20 *
    // 0.01 = 1 for the time, which here is subtracted and not divided.
    hero.levelUpData = std::make_shared<BaseHeroData>(Row<BaseHeroData>("health,attack_speed\n10,0.01"));
    hero.RenewLayers(20, 0, 0, {}, 0);
    EXPECT_EQ(hero.Total().health, 1250);
    EXPECT_FLOAT_EQ(hero.Layer(StatsLayer::Base).attackTime, 1);

    // The benefit's table alone changes nothing; the player has to be a member too.
    Set<TableKind::MEMBERSHIP_BENEFIT>("increase_crit_rate\n5");
    EXPECT_EQ(Update().critChance, 0);
    player.isMember = true;
    EXPECT_FLOAT_EQ(Update().critChance, 0.05f);
}

TEST_F(HeroStats, KeepToTheirLimits) {
    // Limits of the total, not of the hero's own numbers: respawning takes at least 1 second, and
    // the attack time stays between 0.1667 and 6.
    hero.respawnTime = 0.4f;
    hero.attackTime = 0.1f;
    EXPECT_EQ(Update().respawnTime, 1);
    EXPECT_EQ(hero.Total().attackTime, 0.1667f);
    hero.attackTime = 7;
    EXPECT_EQ(Update().attackTime, 6);
}

TEST_F(HeroStats, TheWarriorOfAGodTakesNothingOfThePlayers) {
    // The same upgrade level brings the hero with id 4 to 40; with id 1 he stays at his own 20.
    hero.id = 1;
    EXPECT_EQ(Update(2, 5).maxDamage, 20);
}

TEST_F(HeroStats, TwoSkillsChangeThem) {
    hero.id = static_cast<int>(HeroType::Graldur);
    // The skill that shortens his respawn is the third one, so there must be three of them, and
    // its level is the third entry of skillLevels.
    hero.skills.resize(3);
    hero.skills[2].ParseData(CsvTable("skill", "health_trigger,reduce_time\n300,2\n200,2", &faults));
    EXPECT_EQ(Update().respawnTime, 20);
    player.hero.skillLevels = {0, 0, 1, 0};
    // At level 1 each full 300 of his 1000 health takes off 2 seconds: 20 - 3 * 2 = 14. At level 2
    // the measure is 200, so 20 - 5 * 2 = 10. At level 0 nothing is taken off.
    EXPECT_EQ(Update().respawnTime, 14) << "three full measures of health";
    player.hero.skillLevels = {0, 0, 2, 0};
    EXPECT_EQ(Update().respawnTime, 10);
}

TEST_F(HeroStats, RunesAddTheirValueAndTheirSets) {
    Set<TableKind::RuneItem>(
        "id,is_ratio,is_apply_base,upgrade_chance,set_2,set_3,set_4,armor_0,armor_1,armor_2\n"
        "1,0,0,10,1@0.1,3@0.2,2@0.3,2,5,10");
    // A rune is its id, the index of its armor column and its level. Column armor_2 holds 10, and
    // three levels of 10% each build on one another: 10 * 1.1 * 1.1 * 1.1 = 13.31.
    player.runes = {{1, 2, 3}};
    EXPECT_NEAR(Update().armor, 50 + 13.31, 0.001);
    // Two runes give 2 each, and the set of two adds 10% of the hero's own 50, which is 5. The
    // third rune keeps that and adds the set of three, 20% of 1000 health.
    player.runes = {{1, 0, 0}, {1, 0, 0}};
    EXPECT_FLOAT_EQ(Update().armor, 50 + 4 + 5);
    EXPECT_EQ(hero.Total().health, 1000);
    player.runes.push_back({1, 0, 0});
    EXPECT_FLOAT_EQ(Update().health, 1200) << "three of them also give health";

    const RuneItemData& rune = *RuneRowOf(1);
    EXPECT_FLOAT_EQ(rune.GetBonus(2, 3).at(0).value, 13.31f);
    EXPECT_TRUE(rune.GetStatDataSetRune(3)->isRatio);
    EXPECT_FALSE(rune.GetStatDataSetRune(5));
    EXPECT_FALSE(RuneRowOf(5));

    // Changes a copy, since the reference above leads into the shared table.
    RuneItemData part = rune;
    part.isRatio = part.isApplyBase = 1;
    HeroStatsLayer base, layer;
    base.armor = 50;
    // With both marks set, the 13.31 is a factor of the base layer: 50 * 13.31 = 665.5. The base
    // is only read and the result goes to the other layer.
    part.Equip(base, layer, 2, 3);
    EXPECT_NEAR(layer.armor, 665.5, 0.01);
}

TEST_F(HeroStats, ASetMakesEveryHeroAsMuchFasterAsItSays) {
    Set<TableKind::RuneItem>(
        "id,set_2,set_3,set_4,damage_0,attack_speed_0\n"
        "0,0@0.08,4@0.1,6@0.15,0,0\n"
        "4,4@0.08,5@0.1,0@0.15,0,0");
    // Two different own times show that the bonus is a share: a fixed number of seconds taken off
    // could not give both 0.75 / 1.08 and 1.3 / 1.08.
    for (const float ownTime : {0.75f, 1.3f}) {
        hero.attackTime = ownTime;
        player.runes = {{4, 0, 0}, {4, 0, 0}};
        EXPECT_FLOAT_EQ(Update().attackTime, ownTime / 1.08f);
        player.runes = {{0, 0, 0}, {0, 0, 0}, {0, 0, 0}};
        EXPECT_FLOAT_EQ(Update().attackTime, ownTime / 1.1f);
    }
}

TEST_F(Records, RunesHavePrices) {
    // The second row ends after its id, so its prices are missing, not zero.
    auto prices = Rows<RunePrice>("id,compose,unequip,sell\n0,0@500@0,0@5@9,0@100@9\n1");
    EXPECT_EQ(prices[0].PriceToCompose()->quantity, 500);
    // What is passed in is added to the written reward, 100 + 4. Without a written reward those 4
    // are still paid.
    EXPECT_EQ(prices[0].GetSellReward(4).quantity, 104);
    EXPECT_EQ(prices[0].GetSellReward(4).type, ItemType::Topaz);
    EXPECT_FALSE(prices[1].PriceToCompose()) << "not for sale is not free";
    EXPECT_EQ(prices[1].GetSellReward(4).quantity, 4);

    auto enhance = Row<RuneEnhanceItemData>("level,chance,gem_price\n1,50,10@20@30");
    // The level is an index from 0 here, so 1 reads the second price. Past the list the price is
    // 0.
    EXPECT_EQ(enhance.GetEnhanceGemPrice(1), 20);
    EXPECT_EQ(enhance.GetEnhanceGemPrice(3), 0);
    EXPECT_EQ(enhance.PriceToEnhance(3).size(), 2u);

    auto summon = Row<RuneSummonItemData>(
        "id,expand,expand_number,expand_increment,price,rate\n0,0@100@0,0@5@0,50,60.5,60@30@10");
    const int first = BuildSettings::Instance().InitialInventory;
    EXPECT_EQ(summon.PriceToSummon().quantity, 60);
    // The price grows by 50 for each full 5 places beyond the first size: 12 more places are two
    // full steps, 100 + 2 * 50 = 200. A bag below the first size costs the same as at the start.
    EXPECT_EQ(summon.PriceOfLargerBag(first)->quantity, 100);
    EXPECT_EQ(summon.PriceOfLargerBag(first + 12)->quantity, 200);
    EXPECT_EQ(summon.PriceOfLargerBag(first - 10)->quantity, 100);
    EXPECT_FALSE(Row<RuneSummonItemData>("id,expand,rate\n0,,1").PriceOfLargerBag(first));

    // The rates are kept as running sums, 0.5 and then 0.5 + 0.5 = 1, so the order of the columns
    // matters.
    auto rates = Row<RuneRateTypeItemData>("id,rune_type_0,rune_type_1\n0,50,50");
    EXPECT_EQ(rates.rate, (std::vector<float>{0.5f, 1}));
}

TEST_F(Records, GodPowersAreUpgradedFromTheirTableEachTime) {
    auto upgrades = [&](const char* text, PowerType power) {
        return PowerUpUpgradeData::ReadTable(CsvTable("upgrades", text, &faults), power);
    };
    auto jupiter = Row<PowerUpItemData>(
        "id,num_of_meteor,damage,area_of_effect,explode_radius,ignore_resistance,damage_percent,"
        "damage_percent_time,kill_percent\n0,8,60,1,1,0,0,0,6");
    EXPECT_EQ(jupiter.GetDetails(), (std::vector<std::string>{"8", "60", "6"}));
    auto more = upgrades("type,damages,numbers\n0,6@12,\n1,,1.7@2", PowerType::Jupiter);
    // Level 0 means not bought and changes nothing. Level 1 adds 1.7 to 8, and the fraction is cut
    // off: 9.
    more[1].ApplyUpgrade(jupiter, 0);
    EXPECT_EQ(jupiter.numOfMeteor, 8);
    more[1].ApplyUpgrade(jupiter, 1);
    EXPECT_EQ(jupiter.numOfMeteor, 9);
    EXPECT_EQ(more[0].GetDescription(0, 2, "{0}"), "12");
    EXPECT_EQ(more[0].GetDescription(5, 1, "{0}"), "");

    auto glacia = Row<PowerUpItemData>(
        "id,cooldown,duration,duration_stun,slow_percent,frozen_time,area_of_effect,damage_per_sec\n1,60,6,4,"
        "30,1,2,20");
    EXPECT_EQ(glacia.slowPercent, 30);
    // An upgrade of the cooldown is taken away, not added: at level 2 it is 60 - 4 = 56.
    upgrades("type,cooldowns\n2,2@4", PowerType::Glacia)[0].ApplyUpgrade(glacia, 2);
    EXPECT_EQ(glacia.cooldown, 56);

    PowerUpItemData asura;
    auto stronger = upgrades("type,attack_per_skills\n4,1@2@3", PowerType::Asura);
    // Here the upgrade sets the value and does not add to it: level 3 applied twice is 3, not 6.
    for (int i = 0; i < 2; ++i) stronger[0].ApplyUpgrade(asura, 3);
    EXPECT_EQ(asura.bonusDamagePerKill, 3);

    BaseData& data = BaseData::Instance();
    data.SetTableData<TableKind::Item>({jupiter});
    data.SetTableData<TableKind::PowerUpJupiterUpgradeStat>(more);
    player.powerLevel = 2;
    // Taken before the upgrade, to see that the old record neither changes nor goes away when a
    // new one takes its place in the table.
    const PowerUpItemData* before = data.GetTableRow<TableKind::Item>(0);
    // The second run starts again from the table's own 60, so the damage is 60 + 12 = 72 and not
    // 84.
    for (int i = 0; i < 2; ++i) ApplyPowerUpUpgrade();
    EXPECT_EQ(data.GetTableRow<TableKind::Item>(0)->damage, 72);
    EXPECT_EQ(before->damage, 60) << "whoever holds the old record keeps it as it was";
}

TEST_F(Records, OffersTellTheirPrices) {
    struct Case {
        const char* row;
        int spent;
    };
    // Prices become whole numbers, halves to the even neighbour: 2.5 gives 2 and 3.5 gives 4. A
    // written spent_quantity goes before the price.
    for (const auto& [row, spent] : {Case{"2.5,", 2}, Case{"3.5,", 4}, Case{"0.99,", 1}, Case{"5,30", 30}})
        EXPECT_EQ(
            Row<ShopItemData>((std::string("price,spent_quantity\n") + row).c_str()).PriceInGame().quantity,
            spent)
            << row;
    auto offer = Row<ShopItemData>(
        "id,quantity,type,price,price_previous,bonus,vip_point,product_id,champion\n1,25,0,4.99,9.99,10,12.7,"
        " gems1 ,1");
    // 10% of 25 is 2.5, and the sum of 27.5 is cut to 27. VIP points lose their fraction in the
    // same way.
    EXPECT_EQ(offer.GiftWithBonus().quantity, 27);
    EXPECT_EQ(offer.GetVipPoint(), 12);
    EXPECT_EQ(offer.productID, "gems1");
    // 4.99 is 49.95% of 9.99, so the saving is shown as 50 percent.
    EXPECT_EQ(offer.GetSaleOffPercentDisplay(), 50);
    EXPECT_TRUE(offer.isChampion);
    EXPECT_TRUE(Row<ShopItemData>("id\n1").CostsNothing());
}

TEST_F(Records, BonusesThatFollowAnotherStatAreAddedOnce) {
    UnitSkillData table;
    table.ParseData(
        CsvTable("skill",
                 "number_attack_for_bonus_attack_speed,attack_speed_bonus_percent_from_attack_ranger,"
                 "number_atk_for_bonus_crit_chance,crit_chance_bonus_from_atk\n100,0.05,100,5",
                 &faults));
    World world;
    BaseHero unit;
    unit.maxRangedDamage = 250;
    SkillStatChange speed(AttackSpeedChangeBaseOnRangedDamage, table);
    SkillStatChange crit(CritChanceChangeBaseOnTotalMaxRangerAttack, table);
    speed.Calculate(unit, 0);
    EXPECT_EQ(unit.attackTime, 0);
    // Both run twice with the same damage of 250, and the bonus must not grow. Speed counts two
    // full hundreds, 2 * 0.05 = 0.1, while the critical chance also counts the half: 2.5 * 5% =
    // 0.125. The earlier call at level 0 gave nothing.
    for (int i = 0; i < 2; ++i) speed.Calculate(unit, 1), crit.Calculate(unit, 1);
    EXPECT_FLOAT_EQ(unit.attackTime, 0.1f) << "full hundreds only";
    EXPECT_FLOAT_EQ(unit.critChance, 0.125f);

    table.ParseData(
        CsvTable("skill", "number_magic_res_for_bonus_atk,atk_bonus_from_magic_res\n10,3", &faults));
    SkillStatChange damage(DamageChangeBaseOnTotalResistance, table);
    UnitStats layer;
    // The resistances would give 6 and 9. The layer ends with 9, not 15, because the change takes
    // back its earlier share before adding the new one.
    for (float resistance : {20.0f, 30.0f}) damage.CalculateLayer({.resistance = resistance}, layer, 1);
    EXPECT_FLOAT_EQ(layer.maxDamage, 9) << "the second change takes the place of the first";
}

TEST_F(Records, FurtherRowsOfAnExchangeLeaveItsPriceEmpty) {
    // Both rows have index 0 and make one offer. The first gives the price, while the second only
    // adds an item, so its empty price and limit must not count as faults.
    const CsvTable table("table",
                         "index,id,quantity,type,limit_number_in_day,price,rune_star\n"
                         "0,0,100,0,3,40,\n0,2,1,12,,,4",
                         &faults);
    const auto offer = CSVReader::ReadItemLocalData<TrialOfGodExchangeItemData>(table, "index").at(0);
    EXPECT_EQ(offer.priceItem, 40);
    EXPECT_EQ(offer.ItemsData.at(1).runeStar, 4);
}

TEST_F(Records, ChallengesCountWhatWasUsed) {
    struct Case {
        ChallengeCondition condition;
        BattleUse use;
        bool isPassed;
    };
    using Type = ChallengeConditionType;
    // The numbers of BattleUse go by place: barracks first, archers second, dragons fifth. For
    // barracks the condition is an upper bound, so 2 passes and 3 does not, but for hearts 0 is
    // too few. The ONLY kinds fail as soon as another tower was used, and NONE accepts anything.
    for (const Case& c :
         {Case{{Type::BARRACK, 2}, {2}, true}, Case{{Type::BARRACK, 2}, {3}, false},
          Case{{Type::HEART, 1}, {}, false}, Case{{Type::ONLY_ARCHER, 0}, {0, 5}, true},
          Case{{Type::ONLY_ARCHER, 0}, {0, 5, 0, 0, 1}, false},
          Case{{Type::ONLY_DRAGON, 0}, {0, 0, 0, 0, 7}, true}, Case{{Type::ONLY_DRAGON, 0}, {0, 0, 1}, false},
          Case{{Type::NONE, 0}, {9, 9}, true}})
        EXPECT_EQ(c.condition.IsPass(c.use), c.isPassed) << ToText(c.condition.conditionType);
}

}  // namespace
