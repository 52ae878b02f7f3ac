// What a hero's hits do beside their damage: they pierce, heal him and hurt again.
#include "battle/heroes/hero_field.h"
#include "data/player_view.h"
#include "data/records/heroes.h"

namespace {

TEST(HeroHits, PierceOnlyTheDefenceOfTheirOwnKind) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Elduin);
    BaseEnemy& enemy = field.Foe({6, 0});
    enemy.armor = enemy.resistance = 100;
    hero.dataModule->DamageIgnoreResistance.percent = 0.5f;
    // The losses fit 100 / (1 + defence / 100). Magic meets half of the resistance, 50, which
    // gives 66.67; physical meets the full armour of 100, which gives 50; direct damage passes
    // both.
    const std::pair<DamageType, float> cases[] = {
        {DamageType::MAGIC, 66.67f}, {DamageType::PHYSICAL, 50}, {DamageType::DIRECT, 100}};
    for (const auto& [type, lost] : cases) {
        const float before = enemy.health;
        enemy.EventGetAttacked({100, type, AttackType::AOE, &hero, &enemy});
        EXPECT_NEAR(before - enemy.health, lost, 0.05f);
    }
}

TEST(HeroHits, OnlyBlowsAndShotsStealLifeAndTurnArmourAgainstItsWearer) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Elduin);
    BaseEnemy& enemy = field.Foe({6, 0});
    enemy.armor = 80;
    hero.target = &enemy;
    hero.minDamage = hero.maxDamage = 50;
    hero.lifeSteal = 0.1f;
    // A quarter of the enemy's 80 armour adds 20, so a hit of 1 takes 21. The life stolen is 0.1
    // of his own 50 damage, which lifts him from 10 to 15. An AOE hit gets neither and takes just
    // 1.
    hero.dataModule->BonusDamageBaseOnArmor = {0.25f, 1, StatType::ARMOR};
    for (AttackType type : {AttackType::MELEE, AttackType::RANGED, AttackType::AOE}) {
        const bool counts = type != AttackType::AOE;
        const float before = enemy.health;
        hero.health = 10;
        enemy.EventGetAttacked({1, DamageType::DIRECT, type, &hero, &enemy});
        EXPECT_FLOAT_EQ(hero.health, counts ? 15 : 10);  // by his own damage, whatever this hit has done
        EXPECT_FLOAT_EQ(before - enemy.health, counts ? 21 : 1);
    }
}

// Makes a player with level 5 in every purple upgrade the current one for the length of a test.
// `player` is initialised before the constructor's body runs, so it still holds the former view.
// The destructor puts that back while `owner` is alive, and then renews the stats of the two
// heroes used here, which were worked out with the purple levels.
class PurpleHeroes : public testing::Test {
  protected:
    static constexpr int kLevel = 5;
    struct Owner : BeginnerPlayer {
        int GetTowerUpgradeStarPurpleLevel(UpgradeType) const override { return kLevel; }
        int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return kLevel; }
    };
    PurpleHeroes() { PlayerView::SetCurrent(&owner); }
    ~PurpleHeroes() override {
        PlayerView::SetCurrent(player);
        for (HeroType type : {HeroType::Elduin, HeroType::Daena})
            BaseData::Instance().RenewHeroStats(static_cast<int>(type));
    }

    Owner owner;
    HeroField field;
    const PlayerView* player = &PlayerView::Current();
    const UpgradeHeroPurpleData& purple = GetTowerUpgradePurpleData(UpgradeType::Hero);
};

TEST_F(PurpleHeroes, StrikeHarderForEachOfThemWhoStands) {
    const float each = purple.GetIncreaseDamagePerActive(kLevel, kLevel);
    ASSERT_GT(each, 0);
    BaseHero& first = field.Call(HeroType::Elduin);
    BaseHero& second = field.Call(HeroType::Daena);
    // He counts himself: two standing heroes give two shares, and the fall of the other takes one
    // away until she is revived.
    EXPECT_NEAR(first.maxDamage, first.maxDamageInit + 2 * each, 1e-3f);
    // Who has no ranged damage gets none from the bonus.
    EXPECT_EQ(first.maxRangedDamage, 0);
    field.Kill(second);
    EXPECT_NEAR(first.maxDamage, first.maxDamageInit + each, 1e-3f);
    second.Revive();
    EXPECT_NEAR(first.maxDamage, first.maxDamageInit + 2 * each, 1e-3f);
    EXPECT_NEAR(second.minRangedDamage, second.minRangedDamageInit + 2 * each, 1e-3f);
}

TEST_F(PurpleHeroes, SometimesHitAgainAndAreHealedByIt) {
    BaseHero& hero = field.Call(HeroType::Elduin);
    BaseEnemy& enemy = field.Foe({6, 0});
    const float amount = purple.GetPureDamagePercent(kLevel, kLevel) * (hero.minDamage + hero.maxDamage) / 2;
    const float chance = ChanceOf([&] {
        // Both start every try from fixed values: the first hit of 1 leaves exactly 999, so
        // anything below that is the second hit. At 1 health the hero has room for the healing to
        // show.
        hero.health = 1;
        enemy.health = 1000;
        enemy.EventGetAttacked({1, DamageType::DIRECT, AttackType::MELEE, &hero, &enemy});
        const bool hitsAgain = enemy.health < 999;
        EXPECT_NEAR(999 - enemy.health, hitsAgain ? amount : 0, 1e-2f);
        EXPECT_NEAR(hero.health - 1, hitsAgain ? amount : 0, 1e-2f);
        return hitsAgain;
    });
    EXPECT_NEAR(chance, purple.GetPureDamageRatePercent(kLevel, kLevel), 0.04f);
}

}  // namespace
