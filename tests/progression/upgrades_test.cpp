/*
 * Checks star upgrades from purchase to effect. The first fixture plays the whole game by script,
 * through a battle, a purchase and a second battle, and also restores saved copies. The second
 * sets levels directly on a new player and compares what the panels say with the values a battle
 * would use. Player, tables and preferences are shared by the whole process, so each test starts
 * from a cleared state, and direct changes need PlayerChanged::Run() before derived numbers are
 * read.
 */
#include <gtest/gtest.h>

#include <regex>

#include "battle/flow/game_controller.h"
#include "battle/towers/base_tower.h"
#include "data/base_data.h"
#include "data/build_settings.h"
#include "data/data_storage.h"
#include "data/data_utils.h"
#include "data/names/loc_keys.h"
#include "data/player_changed.h"
#include "data/records/heroes.h"
#include "data/records/power_items.h"
#include "data/records/units.h"
#include "engine/core/app.h"
#include "engine/play/play.h"
#include "engine/scene/scene_file.h"
#include "engine/storage/preferences.h"
#include "player/new_player_test.h"
#include "progression/upgrades/upgrade_scene.h"

namespace {

struct UpgradesTest : testing::Test {
    World world;
    // The scripts move this world by fixed steps, so their waits are game time. It is declared
    // after the world that its function uses.
    Play play{[this](int steps) { world.RunFrame(World::kStep, steps); }};

    void SetUp() override {
        // Stored preferences go first, so that the player created on the next access finds nothing
        // of an earlier test.
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
    }
    void TearDown() override {
        // The chosen player is a global of the process and would otherwise play on in the next
        // test.
        App::player.clear();
        Preferences::Instance().DeleteAll();
        BaseUser::Forget();
    }
    // What an archer tower can do in the battle that runs.
    static float SecondsBetweenShots() {
        // Asks the running battle's spawner, so it works only once a battle has started.
        return TowerSpawner::Instance()->TakeTower(static_cast<int>(TowerType::Archer), 0, 0)->maxAttackTime;
    }
};

TEST_F(UpgradesTest, WhoWinsAndBuysAnUpgradeHasStrongerTowersInTheNextBattle) {
    // Lets a built-in player fight the battle; the script itself gives no orders there and only
    // waits for the reward.
    App::player = "sensible";
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    // RunText gives back an empty string when all steps went through, and otherwise tells what
    // failed.
    ASSERT_EQ(play.RunText("first", R"(until touch_to_play
tap touch_to_play
until WorldMap
tap Stage1
until StartButton
tap StartButton
until StartWave0 30
)"),
              "");
    const float before = SecondsBetweenShots();
    ASSERT_EQ(play.RunText("between", R"(until RewardPopupScene 600
wait 3
tap RewardPopupScene/HomeButton
until WorldMap 30
tap BtnMenuUpgrade
until UpgradeScene
wait 1
tap ArcherUpgrades/node_4
expect stars_owned (you have 3)
tap ArcherUpgrades/node_0
tap BuyUpgradeButton
expect ArcherUpgrades/node_0/number I
back
until WorldMap 25
tap Stage1
until StartButton
tap StartButton
until StartWave0 30
)"),
              "");
    // "5% faster" divides the time between shots: one second would become about 0.952, not 0.95.
    EXPECT_NEAR(SecondsBetweenShots(), before / 1.05f, 1e-4f);
}

TEST_F(UpgradesTest, AGodsPowerKeepsItsUpgradeThroughNewTablesAndFollowsARestore) {
    Play::Set("calendar seen");
    LoadScene("Boot", world.Root());
    ASSERT_EQ(play.RunText("title", "until touch_to_play\ntap touch_to_play\nuntil WorldMap"), "");
    // Looks the row up on each call, since the steps below load the tables anew and a kept pointer
    // might then be stale.
    auto damage = [] { return BaseData::Instance().GetTableRow<TableKind::Item>(0)->damage; };
    const float plain = damage();
    // Taken before the upgrade, so that restoring it must also take the bonus away.
    const std::string without = BaseUser::Instance().CopyForCloud();
    Upgrade& jupiter = BaseUser::Instance().ProgressData.PowerUpUpgrades.at(0);
    jupiter.level = 1;
    jupiter.SetItemLevel(0, 2);
    // Values are counted from 0, so item level 2 reads place 1. It is worked out here, before a
    // restore can replace the player that `jupiter` belongs to.
    const float upgraded = plain + GetPowerUpUpgradeData(0, 0)->values.at(1);
    // Without a real difference the comparisons below would hold even if the upgrade were lost.
    ASSERT_GT(upgraded, plain);

    // Restoring a player equal to the present one must add the bonus once, not on top of the one
    // already there.
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(BaseUser::Instance().CopyForCloud()));
    EXPECT_FLOAT_EQ(damage(), upgraded);
    // Fresh tables hold plain values, so the player's upgrade has to be applied to them again.
    ASSERT_TRUE(DataStorage::Instance().LoadData());
    EXPECT_FLOAT_EQ(damage(), upgraded);
    ASSERT_TRUE(BaseUser::ReplaceWithCopy(without));
    EXPECT_FLOAT_EQ(damage(), plain);
}

// ---- each level gives more, and says what ----

struct LevelsTest : NewPlayerTest {
    static ProgressRecord& PlayerProgress() { return BaseUser::Instance().ProgressData; }
};

// What a battle takes from one upgrade of a tree.
std::vector<float> ValuesOf(StarType tree, int category, int item) {
    // Here the category is the row of a god's power, and the item is not looked at: all its
    // numbers are returned, so the test needs no list of which item changes which.
    if (tree == StarType::HARD) {
        const PowerUpItemData& god = *BaseData::Instance().GetTableRow<TableKind::Item>(category);
        return {god.damage,        static_cast<float>(god.numOfMeteor),
                god.cooldown,      god.killPercent,
                god.damagePerSec,  god.damageBonusPerKill,
                god.slowTime,      god.frozenTime,
                god.damagePercent, god.extraWhileStunned,
                god.duration,      god.attackSpeedPercent,
                god.bonusRange,    god.hp,
                god.attackHaste,   god.lifeSteal,
                god.critRate,      god.bonusDamagePerKill,
                god.number,        god.doubleDamagePercent,
                god.reduceTime,    god.reduceDamagePercent};
    }
    const auto kind = static_cast<UpgradeType>(category);
    if (tree == StarType::CHALLENGE) {
        using Data = UpgradeStarPurpleData;
        using Getters = std::vector<float (Data::*)(int, int) const>;
        // One row for each item of the purple tree, in the order of the nodes, with the values
        // that this item may change. A new item needs a row here, or the index runs past the end.
        static const Getters kGetters[] = {
            {&Data::GetGoldRefundPercent, &Data::GetIncreaseMoveSpeedPercent},
            {&Data::GetIgnoreArmorResistancePercent},
            {&Data::GetCostReducePercent, &Data::GetTimeReviveReduce},
            {&Data::GetIncreaseDamagePerActive},
            {&Data::GetKillIncreaseAttackSpeedPercent, &Data::GetKillIncreaseAttackSpeedTime,
             &Data::GetDieIncreaseDamageHpPercent, &Data::GetMeteorRatePercent, &Data::GetMeteorDamage,
             &Data::GetMeteorResistancePercent, &Data::GetHealthPercent, &Data::GetMagicDamage,
             &Data::GetMagicDamagePoint, &Data::GetRatePercent, &Data::GetPureDamageRatePercent,
             &Data::GetPureDamagePercent}};
        std::vector<float> values;
        // Fetched on each call, so that it shows the level just set.
        const PlayerView& player = PlayerView::Current();
        for (auto getter : kGetters[item])
            values.push_back(
                (GetTowerUpgradePurpleData(kind).*getter)(player.GetTowerUpgradeStarPurpleLevel(kind),
                                                          player.GetTowerUpgradePurpleItemLevel(kind, item)));
        return values;
    }
    // Must come before the tower branch, which uses the category as a tower type as well. Hero 0
    // stands for all heroes.
    if (kind == UpgradeType::Hero) {
        const auto& hero = BaseData::Instance().GetTableRow<TableKind::Hero>(0)->Total();
        return {hero.attackTime, hero.maxDamage, hero.health, hero.armor, hero.resistance};
    }
    const auto* row = BaseData::Instance().GetTableRow<BaseTowerData>(
        GetTowerDataType(static_cast<TowerType>(category)), 0);
    // Level 0 of the bench keeps enhancement out, so only the star upgrades can move these
    // numbers.
    const UnitStats tower = row->GetTotals(row->id, PlayerView::Current().GetTowerUpgradeLevel(kind), 0);
    return {tower.attackTime,  tower.maxDamage,  tower.maxRangedDamage, tower.health,
            tower.attackRange, tower.critChance, tower.critDamage};
}

// Whether one of the values has changed by that number, as a player reads it: "5" may be a part, and "5%
// faster" shortens the time between two blows.
bool HasChangedBy(float number, const std::vector<float>& before, const std::vector<float>& now) {
    for (size_t i = 0; i < now.size(); ++i) {
        // A time that goes from 1 to 0.8 matches "0.2", "20" and "25": the plain change, the
        // change in percent, and how much faster it is (1 / 0.8 - 1). The last is left at 0 where
        // the new value isn't positive, to avoid a division by zero.
        const float gain = std::abs(now[i] - before[i]);
        for (float shown : {gain, gain * 100, now[i] > 0 ? (before[i] / now[i] - 1) * 100 : 0})
            if (std::abs(shown - number) < 0.01f) return true;
    }
    return false;
}

TEST_F(LevelsTest, EachLevelOfAnUpgradeGivesWhatItsPanelSays) {
    LoadScene("UpgradeScene", world.Root());
    auto& scene = *world.FindComponent<UpgradeScene>();
    // In the order of the tabs, since the tab's number chooses the tree.
    std::vector<Upgrade>* const trees[] = {&PlayerProgress().TowerUpgrades, &PlayerProgress().PowerUpUpgrades,
                                           &PlayerProgress().TowerUpgradesPurple};
    for (int tab = 0; tab < 3; ++tab) {
        scene.OnTabBarChanged(tab);
        UpgradePanel& panel = *scene.panels[static_cast<size_t>(tab)];
        // Counts the nodes over the whole panel, so it depends on the order in which they are
        // visited: with five nodes to a category, place 7 is category 1, item 2.
        int place = 0;
        panel.Object().ForEach<UpgradeItemUI>(
            [&](UpgradeItemUI& node) {
                const int category = place / UpgradePanel::NODES, item = place++ % UpgradePanel::NODES;
                Upgrade& upgrade = (*trees[tab])[static_cast<size_t>(category)];
                // The category's own level is full from the start, so that only the item's level
                // varies in the loop.
                upgrade.level = UpgradePanel::NODES;
                panel.Select(node);
                std::vector<float> first, last;
                std::string said;
                for (int level = 0; level <= 5; ++level) {
                    SCOPED_TRACE(panel.Name() + " " + std::to_string(level));
                    // The order matters: the level first, then the numbers that depend on it, then
                    // the labels. Values and texts read earlier would belong to the level before.
                    upgrade.SetItemLevel(item, level);
                    PlayerChanged::Run();
                    scene.SetData();
                    const std::vector<float> values = ValuesOf(panel.tree, category, item);
                    const std::string& text = scene.upgradeDetailLb->Text();
                    const std::string all =
                        scene.upgradeLevelLb->Text() + text + scene.upgradeNextDetailLb->Text();
                    // At level 0 both sides of these two checks differ by themselves, because
                    // nothing has been noted yet.
                    EXPECT_NE(values, last);
                    EXPECT_NE(all, said);
                    last = values, said = all;
                    // Nothing is gained yet at level 0. Its values become the base for all later
                    // levels, since a panel tells the whole gain and not the step from the last
                    // level.
                    if (level == 0) {
                        first = values;
                        continue;
                    }
                    // Signs are left out, which fits HasChangedBy: it compares sizes of changes,
                    // up or down.
                    static const std::regex number("[0-9]+([.][0-9]+)?");
                    for (std::sregex_iterator found(text.begin(), text.end(), number), end; found != end;
                         ++found)
                        EXPECT_TRUE(HasChangedBy(std::stof(found->str()), first, values)) << text;
                }
                // Put back, or this node's bonus would stay in the values of the next one.
                upgrade.level = 0;
                upgrade.ResetAllItemLevel();
            },
            true);
    }
}

// Also when only higher levels are left; nothing shines where nothing can be bought.
TEST_F(LevelsTest, TheScreenOpensWhereSomethingCanBeBought) {
    ProgressRecord& info = PlayerProgress();
    std::vector<Upgrade>* const trees[] = {&info.TowerUpgrades, &info.PowerUpUpgrades,
                                           &info.TowerUpgradesPurple};
    // Stars in plenty on every map, so that only levels and rubies decide what can be bought.
    for (MapItem& map : info.Maps) map.star = 9;
    BaseUser::Instance().MoneyData.RecountStars();
    constexpr int kAll = 5;
    // The screen should open at the first tree where something can be bought, and at tab 0 if
    // there is none. With the first tree full and the second at 3, it opens at tab 1; with the
    // same levels and no rubies no dot shines and it stays at 0.
    const struct {
        int levels[3];  // of all upgrades, by tree
        int rubies, tab;
        std::vector<bool> dots;
    } cases[] = {{{0, 0, 0}, 5000, 0, {true, true, true}},
                 {{kAll, 3, 0}, 5000, 1, {false, true, true}},
                 {{kAll, kAll, 4}, 5000, 2, {false, false, true}},
                 {{kAll, kAll, kAll}, 5000, 0, {false, false, false}},
                 {{kAll, 3, 0}, 0, 0, {false, false, false}}};
    for (const auto& c : cases) {
        SCOPED_TRACE(fmt::format("{} {} {}, {} rubies", c.levels[0], c.levels[1], c.levels[2], c.rubies));
        for (size_t tree = 0; tree < 3; ++tree)
            for (Upgrade& upgrade : *trees[tree]) {
                upgrade.level = c.levels[tree] > 0 ? UpgradePanel::NODES : 0;
                for (int item = 0; item < UpgradePanel::NODES; ++item)
                    upgrade.SetItemLevel(item, c.levels[tree]);
            }
        BaseUser::Instance().MoneyData.SetRuby(c.rubies);
        LoadScene("UpgradeScene", world.Root());
        auto& scene = *world.FindComponent<UpgradeScene>();
        // Called by hand, because the scene is loaded directly and not opened by the scene
        // manager.
        scene.OnSet({});
        EXPECT_EQ(scene.tabBar->activeIndex, c.tab);
        std::vector<bool> dots;
        for (const Ref<BadgeUI>& badge : scene.badges) dots.push_back(badge->Go->IsSelfActive());
        EXPECT_EQ(dots, c.dots);
        // The player's own answer must agree with the dots, since it is given without the screen.
        EXPECT_EQ(info.CheckCanUpgrade(), std::ranges::count(dots, true) > 0);
        // The old screen must be gone before the next case, where FindComponent might otherwise
        // find it instead of the new one.
        scene.Object().Destroy();
        world.RunFrame(World::kStep, 1);
    }
}

TEST_F(LevelsTest, EachLevelOfASkillGivesMoreAndSaysSo) {
    // The numbers that belong to the level stand in red; the words around them stay the same and
    // would prove nothing.
    static const std::regex marked("<color=red>([^<]*)</color>");
    for (const HeroItem& owned : PlayerProgress().Heroes)
        for (int index = 0; index < 4; ++index) {
            Skill* skill = PlayerProgress().GetHeroItem(owned.id)->GetSkill(index);
            std::string before;
            // The skill's own level is the counter, so the texts asked for inside are those of the
            // level being looked at.
            for (skill->level = 1; skill->level <= BuildSettings::Instance().LimitMaxSkillHero;
                 ++skill->level) {
                const DataUtils::SkillTexts texts = DataUtils::GetSkillTexts(owned.id, index);
                if (texts.title.empty()) break;  // the warrior whom a god sends learns nothing
                // A level may shorten the wait or change any marked number; one difference in the
                // joined text is enough.
                std::string now = texts.cooldown;
                for (std::sregex_iterator found(texts.info.begin(), texts.info.end(), marked), end;
                     found != end; ++found)
                    now += " " + found->str(1);
                EXPECT_NE(now, before) << texts.title << " " << skill->level << ": " << texts.info;
                before = now;
            }
        }
    for (int type = 0; type < 5; ++type)
        for (const BaseTower* tower : TowersAssets::TemplatesOf(static_cast<TowerType>(type)))
            for (size_t i = 0; i < tower->mySkills.size(); ++i) {
                const TowerSkillTable& skill = *tower->mySkills[i].skill;
                // A skill without a price has no levels to buy.
                if (skill.GetPrice(0) == 0) continue;
                // The key ends in tower type, row and place of the skill: type 1, row 0, skill 2
                // gives "1_0_2".
                const std::string key =
                    fmt::format("{}{}_{}_{}", LocalizeKey::TOWER_SKILL_DETAILS, type, tower->RowOfType(), i);
                // Levels count from 0 here, so the first comparison is between the first and the
                // second.
                for (int level = 1; level < TowerSkillTable::MaxLevel; ++level)
                    EXPECT_NE(skill.GetDetails(key, level - 1), skill.GetDetails(key, level)) << key;
            }
}

}  // namespace
