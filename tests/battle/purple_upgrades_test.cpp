// What purple stars buy, measured in a battle beside the numbers that its panel tells.
#include <regex>

#include "battle/heroes/hero_field.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/shooting_tower.h"
#include "data/player_view.h"
#include "data/records/heroes.h"
#include "data/text/localize_utils.h"

namespace purple_upgrades {

// Has every purple upgrade, or none at level 0.
struct Owner : BeginnerPlayer {
    // The fixture sets this from the test's parameter after construction, and a test may change it
    // between two steps.
    int level = 0;
    // The star count does not grow with level: levels 1 and 5 both report five stars, so only the
    // item level below tells the two runs apart.
    int GetTowerUpgradeStarPurpleLevel(UpgradeType) const override { return level > 0 ? 5 : 0; }
    int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return level; }
};

// The constructor makes owner the current player before it sets the level, so a test body starts
// with the upgrades in force, while field is a member and is therefore built before that switch.
class PurpleUpgrades : public testing::TestWithParam<int> {
  protected:
    PurpleUpgrades() {
        PlayerView::SetCurrent(&owner);
        owner.level = GetParam();
    }
    ~PurpleUpgrades() override {
        // This runs before the members are destroyed, so the current view never points at a dead
        // owner.
        PlayerView::SetCurrent(player);
        // It follows the switch back, so the renewal happens under the former player and not under
        // owner.
        BaseData::Instance().RenewHeroStats(static_cast<int>(HeroType::Elduin));
    }

    // The numbers of its description, in their order.
    std::vector<float> Told(UpgradeType tree, int item) const {
        // The level comes from GetParam() and not from owner.level, so the told numbers stay those
        // of the tested level even while a test sets the owner to 0. Callers read with at(), which
        // throws if the text holds fewer numbers than they expect.
        const std::string text = GetTowerUpgradePurpleData(tree).GetDescription(
            item, GetParam(),
            LocalizeUtils::GetText(
                fmt::format("tower_upgrade_purple/upgrade_description_{}_{}", static_cast<int>(tree), item)));
        // A dot counts only with a digit after it, so "0.5 s" gives 0.5 and a full stop after a
        // number is left out. Signs are not read.
        static const std::regex kNumber(R"(\d+(\.\d+)?)");
        std::vector<float> told;
        // The iterator points into text, which must therefore be a named local that outlives the
        // loop. "3% of spells do 40 more damage to hurt enemies, and 1 more each time" gives {3,
        // 40, 1}.
        for (std::sregex_iterator at(text.begin(), text.end(), kNumber), end; at != end; ++at)
            told.push_back(std::stof(at->str()));
        return told;
    }

    Owner owner;
    HeroField field;
    const PlayerView* player = &PlayerView::Current();
};
INSTANTIATE_TEST_SUITE_P(FirstAndLastLevel, PurpleUpgrades, testing::Values(1, 5));

// "4% of armour and resistance do not count."
TEST_P(PurpleUpgrades, WeakSpot) {
    for (UpgradeType tree : {UpgradeType::Archer, UpgradeType::Barrack, UpgradeType::Mage, UpgradeType::Golem,
                             UpgradeType::Hero}) {
        SCOPED_TRACE(ToText(tree));
        BaseUnit* by = nullptr;
        if (tree == UpgradeType::Hero) {
            by = &field.Call(HeroType::Elduin);
        } else {
            // The cast needs tower and upgrade trees to share their numeric values.
            BaseTower& tower = field.Build(static_cast<TowerType>(tree), 0);
            by = tower.Object().GetInChildren<TowerCrew>();
            // Blows of a barrack come from its soldiers, who are looked up from the root of the
            // world; a tower with no crew strikes for itself.
            if (tree == UpgradeType::Barrack) by = field.world.Root().GetInChildren<Soldier>();
            if (!by) by = &tower;
        }
        // At 4% told, 96 of the 100 points count, so a blow of 100 takes 100 * 100 / 196 = 51.02
        // instead of 50.
        const float left = 100 - Told(tree, 1).at(0);
        for (DamageType type : {DamageType::PHYSICAL, DamageType::MAGIC}) {
            BaseEnemy& enemy = field.Foe({6, 0});
            enemy.armor = enemy.resistance = 100;
            enemy.EventGetAttacked({100, type, AttackType::AOE, by, &enemy});
            EXPECT_NEAR(enemy.maxHealth - enemy.health, 100 * 100 / (100 + left), 0.1f);
        }
    }
}

// "Archers who fell an enemy shoot 6% faster for a while."
// "When a soldier falls, the others get 1% of his strength."
TEST_P(PurpleUpgrades, AFallHelpsWhoStands) {
    BaseTower& tower = field.Build(TowerType::Archer, 0);
    const float wait = tower.attackTime;
    // The event is raised by hand, with an empty hit, so no enemy has to die.
    tower.EventKill({});
    EXPECT_NEAR(wait / tower.attackTime, 1 + Told(UpgradeType::Archer, 4).at(0) / 100, 1e-3f);

    auto& barrack = dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, 0));
    field.Run(0.1f);
    const auto& troops = barrack.trainModule().Troops();
    Soldier &first = *troops.at(0), &second = *troops.at(1);
    // Both are copied before the kill, because the fall changes them on the survivor.
    const float health = second.maxHealth, damage = second.maxDamage;
    const float share = Told(UpgradeType::Barrack, 4).at(0) / 100;
    Battlefield::Kill(first);
    // The share of health is taken from the fallen soldier, that of damage from the survivor's own
    // value before the fall.
    EXPECT_NEAR(second.maxHealth - health, first.maxHealth * share, 0.05f);
    EXPECT_NEAR(second.maxDamage - damage, damage * share, 0.05f);
}

// "3% of spells do 40 more damage to hurt enemies, and 1 more each time."
TEST_P(PurpleUpgrades, SecondThought) {
    const auto told = Told(UpgradeType::Mage, 4);
    // A short wait gives up to about 1000 spells in 300 s, enough to measure a chance of a few
    // percent.
    field.Build(TowerType::Mage, 0).attackTime = 0.3f;
    BaseEnemy& enemy = field.Stand();
    field.Run(60);
    EXPECT_TRUE(field.BlowsOn(enemy, AttackType::DAMAGE_BONUS).empty());
    // Just under half health; at full health the minute before must bring no bonus at all.
    enemy.health = enemy.maxHealth * 0.49f;
    // Without this the spells of the first minute would swell the count that the bonus hits are
    // divided by.
    field.blows.clear();
    field.Run(300);
    const auto more = field.BlowsOn(enemy, AttackType::DAMAGE_BONUS);
    const auto spells = static_cast<float>(field.BlowsOn(enemy, AttackType::RANGED).size());
    ASSERT_GE(more.size(), 2u);
    EXPECT_NEAR(static_cast<float>(more.size()) / spells, told.at(0) / 100, 0.04f);
    // The growth already counts for the first hit: with 40 and 1 told, the two are 41 and 42.
    for (size_t i = 0; i < 2; ++i)
        EXPECT_FLOAT_EQ(more[i].damage, told.at(1) + static_cast<float>(i + 1) * told.at(2));
}

// "3% of stones call a star: 60 damage and 20% of resistance."
TEST_P(PurpleUpgrades, ShootingStar) {
    const auto told = Told(UpgradeType::Golem, 4);
    field.Build(TowerType::Golem, 0).attackTime = 1;
    BaseEnemy& enemy = field.Stand();
    enemy.resistance = 50;
    field.Run(600);
    // With 60 and 20% told and a resistance of 50, a star does 60 + 50 * 20 / 100 = 70. Stars are
    // known among the blows by this damage alone.
    const float star = told.at(1) + 50 * told.at(2) / 100;
    const auto isStar = [&](const Hit& hit) { return std::abs(hit.damage - star) < 0.01f; };
    const auto stars = static_cast<float>(std::ranges::count_if(field.blows, isStar));
    EXPECT_GT(stars, 0);
    // The divisor leaves the stars out, so the rate is stars for each other blow.
    EXPECT_NEAR(stars / (static_cast<float>(field.blows.size()) - stars), told.at(0) / 100, 0.04f);
}

// "Heroes walk 3% faster.", "Fallen heroes return 0.5 s sooner."
TEST_P(PurpleUpgrades, HeroesWalkFasterAndReturnSooner) {
    owner.level = 0;
    const BaseHero& plain = field.Call(HeroType::Elduin);
    // Plain numbers are copied here, before the level rises and the second hero is called.
    const float speed = plain.maxMoveSpeed, away = plain.timeRevive;
    owner.level = GetParam();
    const BaseHero& hero = field.Call(HeroType::Elduin);
    EXPECT_NEAR(hero.maxMoveSpeed / speed, 1 + Told(UpgradeType::Hero, 0).at(0) / 100, 1e-3f);
    EXPECT_NEAR(away - hero.timeRevive, Told(UpgradeType::Hero, 2).at(0), 1e-3f);
}

}  // namespace purple_upgrades
