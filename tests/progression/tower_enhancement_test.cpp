/*
 * Checks tower enhancement at the bench, in the numbers of TowerExtensions and in a running
 * battle. The fixture walks from the map to the bench, and the tests then tap through it, call its
 * handlers or write levels straight into the player's record. A direct write must be followed by
 * PlayerChanged::Run(), so that numbers worked out from the old levels are renewed. The last test
 * needs no screen and feeds plain rows to the formatting functions.
 */
#include "battle/towers/base_tower.h"
#include "data/player_changed.h"
#include "home/title_test.h"
#include "progression/enhancement/enhanced_tower_scene.h"

namespace {

struct TowerEnhancementTest : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        Do("tap TowersButton\nuntil EnhancedTower\nwait 0.5");
    }
    // Goes past price and purse, and stores the level as given, even one above the highest.
    static void SetLevel(TowerStage tower, int level) {
        auto& record = BaseUser::Instance().UserTowerEnhanceData;
        record.EnhanceLevelOf(tower.towerType, tower.id).levelEnhance = level;
        PlayerChanged::Run();
    }
    static Money& Purse() { return BaseUser::Instance().MoneyData; }
    static float Shot(TowerStage tower) { return TowerExtensions::Record(tower).minRangedDamage; }
};

TEST_F(TowerEnhancementTest, WhatCannotBeEnhancedSaysWhyAndTakesNothing) {
    // Waits for the notice to come and to go again, since a notice still open would cover the next
    // thing to tap.
    const std::string told = "\nuntil NotifyPopupScene\nuntil not NotifyPopupScene\nwait 0.3\n";
    // Two bronze hammers against a price of three: one too few, so the tap brings a notice and the
    // level stays 0.
    Do("grant BronzeHammer 0 2\ngrant GoldHammer 0 50\ntap barrack_tab\ntap TowerCard0\nwait 0.4\n"
       "expect bronze_price/count 2/3\nexpect not gold_price\ntap EnhanceTowerButton" +
       told);
    EXPECT_EQ(TowerExtensions::Level({TowerType::Barrack, 0}), 0);
    // Ten is the last level: the bench then shows neither a next card nor a price nor a button.
    SetLevel({TowerType::Barrack, 1}, 10);
    Do("tap BenchTower1\nexpect bench_done/word Highest level\nexpect bench_numbers/HEALTH/name Health\n"
       "expect not next_card\nexpect not silver_price\nexpect not EnhanceTowerButton");
    EXPECT_EQ(Purse().BronzeHammer(), 2);
    EXPECT_EQ(Purse().GoldHammer(), 50);
    Do("tap mage_tab\nexpect BenchTower0/side_focus\nexpect level_now Level 0\ntap dragon_tab" + told +
       "expect not bench\nexpect TowerCard0/card_lock\nexpect not TowerCard0/card_level\ntap TowerCard0" +
       told + "expect not bench");
}

TEST_F(TowerEnhancementTest, EveryLevelGivesWhatItShowedForItsPriceAndTheBattleHasIt) {
    BaseUser::Instance().GuideData.UnlockAllTower();
    auto& screen = *world.FindComponent<EnhancedTowerScene>();
    ContentEnhanceTower& bench = *screen._contentEnhanced;
    for (int kind = 0; kind < 5; ++kind) {
        screen._btnTabs->SetSelected(kind);
        for (TowerStage tower : TowerExtensions::TowersOf(TowerType(kind))) {
            SCOPED_TRACE(std::to_string(kind) + "-" + std::to_string(tower.id));
            // Filled anew for each tower. Ten levels cost 35 bronze, 30 silver and 33 gold, which
            // leaves the 1, 1 and 17 checked below.
            Purse().SetBronzeHammer(36), Purse().SetSilverHammer(31), Purse().SetGoldHammer(50);
            screen.SetDataContentEnhanced(tower);
            for (const EnhanceUnitData* row : TowerExtensions::Levels(tower)) {
                // Copied before the click, because the click replaces the text with the promise of
                // the following level.
                const std::string promised = bench._textNextStat->Text();
                const int master = TowerExtensions::IndexMaster(tower.towerType);
                bench.OnClickBtnEnhance();
                // This click also brought a master, whose bonus comes on top of the promised
                // number, so the two can't be compared.
                if (master != TowerExtensions::IndexMaster(tower.towerType)) continue;  // he got more
                const std::string now =
                    TowerExtensions::StatsUnit(TowerExtensions::Record(tower), row->statsUnitEnum, kind == 1);
                EXPECT_TRUE(promised.ends_with(now)) << promised << " " << now;
            }
            EXPECT_EQ(TowerExtensions::Level(tower), 10);
            EXPECT_EQ(Purse().BronzeHammer(), 1);
            EXPECT_EQ(Purse().SilverHammer(), 1);
            EXPECT_EQ(Purse().GoldHammer(), 17);
        }
        EXPECT_EQ(TowerExtensions::IndexMaster(TowerType(kind)), 2);
    }
    // The upgrades bought with stars are raised too, so that the battle is compared with all
    // bonuses together and not with the bench's alone.
    for (Upgrade& tree : BaseUser::Instance().ProgressData.TowerUpgrades) {
        tree.level = 5;
        for (int place = 0; place < 5; ++place) tree.SetItemLevel(place, 3);
    }
    PlayerChanged::Run();
    Do("back\nwait 0.5\nback\nuntil WorldMap\ntap Stage1\nuntil SelectHeroScene/title\ntap StartButton\n"
       "until StartWave0 20");
    using T = TowerExtensions;
    // Each tower the battle builds from must have the numbers that the bench shows, compared as
    // text because both are rounded by the same function.
    for (int kind = 0; kind < 5; ++kind)
        for (const BaseTower* built : TowersAssets::TemplatesOf(TowerType(kind))) {
            SCOPED_TRACE(built->MyName());
            auto shown = [&](StatType stat, bool isMelee = true) {
                return T::StatsUnit(T::Record({TowerType(kind), built->RowOfType()}), stat, isMelee);
            };
            EXPECT_EQ(shown(StatType::HEALTH), T::GetStringValueStats(built->maxHealth, false));
            // A tower keeps seconds between blows, while the bench shows blows per second.
            EXPECT_EQ(shown(StatType::ATTACK_SPEED), T::GetStringValueStats(1 / built->maxAttackTime, false));
            EXPECT_EQ(shown(StatType::ATTACK_RANGE), T::GetStringValueStats(built->maxAttackRange, false));
            EXPECT_EQ(shown(StatType::DAMAGE),
                      T::GetStringValueStats(built->minDamageInit, built->maxDamageInit, false));
            EXPECT_EQ(shown(StatType::DAMAGE, false),
                      T::GetStringValueStats(built->minRangedDamageInit, built->maxRangedDamageInit, false));
        }
}

TEST_F(TowerEnhancementTest, AMasterNeedsAllTowersOfHisKind) {
    constexpr TowerType kArchers = TowerType::Archer;
    // Puts every tower of the kind at one level, then tells whether that brought a master who was
    // not there before.
    auto reach = [](int level) {
        for (TowerStage tower : TowerExtensions::TowersOf(kArchers)) SetLevel(tower, level);
        return TowerExtensions::GrantMasterBonus(kArchers);
    };
    EXPECT_FALSE(reach(3));  // the purple one is locked
    EXPECT_EQ(Shot({kArchers, 5}), 61);
    BaseUser::Instance().ShopData.GivePurpleTower(UnlockTowerPurpleType::Archer);
    EXPECT_FALSE(reach(2));
    // Level 7 brings both masters in one call, so the same level again and a higher one bring
    // nothing new. The bare 10 then grows to about 10.93.
    EXPECT_TRUE(reach(7));
    EXPECT_FALSE(reach(7));
    EXPECT_FALSE(reach(12));
    // Twelve levels are the ten that there are, four of them for damage; and both masters' rows count.
    EXPECT_NEAR(Shot({kArchers, 0}), 10 * std::pow(1.015, 4) * 1.01 * 1.02, 1e-4);
    reach(7);
    // One tower of six stands at ten and the rest at seven, hence 1/6.
    SetLevel({kArchers, 0}, 10);
    Do("tap MasterButton\nexpect bonus_done\nexpect bonus_count 1/6");

    // A new player sees the bare 10 again: bonuses must not stay behind in the shared rows.
    BaseUser::Forget();
    EXPECT_EQ(Shot({kArchers, 0}), 10);
}

TEST(TowerNumbers, AreRoundedAndTellWhatARowWillReallyDo) {
    EXPECT_EQ(TowerExtensions::GetStringValueStats(0.125f, true), "12.5%");
    // 0.125 lies exactly between two roundings, and goes to the even digit: 0.12.
    EXPECT_EQ(TowerExtensions::GetStringValueStats(0.125f, false), "0.12");
    EXPECT_EQ(TowerExtensions::GetStringValueStats(10, 15, false), "10 - 15");
    BaseTowerData tower;
    tower.attackTime = 1;
    // Half a second comes off the one second between blows, which makes two blows per second, not
    // one and a half.
    const EnhanceUnitData faster{.statsUnitEnum = StatType::ATTACK_SPEED, .enhanceValue = 0.5f};
    EXPECT_EQ(TowerExtensions::StatsUnit(tower, faster, false), "2");
}

}  // namespace
