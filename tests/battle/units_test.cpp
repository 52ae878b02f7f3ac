/*
 * Checks the rules a unit follows when it is hit, killed, given timed effects or surrounded by
 * auras, mostly by comparing exact health and stat values. Several tests walk through a table in
 * which a row is one case, and its name is printed on failure; a new unit is made for each row so
 * that nothing carries over. Effects are laid first, then Run lets time pass to just short of an
 * end or just beyond it, and the state is compared on both sides. Pools and reused units are
 * covered too, because a unit or effect taken out again must bring nothing along.
 */
#include <gtest/gtest.h>

#include "bare_units.h"
#include "battle/effects/aura.h"
#include "engine/animation/sprite_animator.h"
#include "engine/physics/overlap.h"

namespace {

// The rows follow a blow through defence, then protection, then the shield, then health. A defence
// of 100 lets 100 / (100 + 100) through, so 50 of 100; with half of it ignored, 100 / 150 gives
// 66.667. A defence of -50 adds damage instead: 2 - 100 / 150 makes 133.333. The changes 0.2 and
// 0.1 are summed before they multiply, so 50 becomes 65 and not 66.
TEST_F(UnitsTest, AHitIsWeakenedByDefenceProtectionAndShield) {
    struct {
        const char* name;
        float damage;
        DamageType type;
        // The part ignored is a share of the defence. The two changes are shares of the damage,
        // and negative ones protect. A knock-out passes by all of them: defence 500 and changes of
        // -2 together still leave health at 0.
        float defence, ignored, own, any, shield;
        // Immortality stops even a knock-out, yet a negative damage of -50 still heals such a unit
        // from 900 to 950.
        bool isImmortal;
        // The tag decides whether a blow that comes to nothing still hurts. An enemy loses 100 of
        // 1000 from a blow of 0, and also when a shield of 40 swallows a blow of 40; a soldier
        // loses nothing. Protection below -1 is different: that enemy stays at 500.
        std::string_view tag;
        float health, healthAfter, shieldAfter;
    } cases[] = {
        {"armour", 100, DamageType::PHYSICAL, 100, 0, 0, 0, 0, false, "", 1000, 950, 0},
        {"half of the armour", 100, DamageType::PHYSICAL, 100, 0.5f, 0, 0, 0, false, "", 1000, 933.333f, 0},
        {"broken resistance", 100, DamageType::MAGIC, -50, 0, 0, 0, 0, false, "", 1000, 866.667f, 0},
        {"changes add up", 100, DamageType::PHYSICAL, 100, 0, 0.2f, 0.1f, 0, false, "", 1000, 935, 0},
        {"protection never heals", 100, DamageType::PHYSICAL, 0, 0, -1, -0.5f, 0, false, "enemy", 500, 500,
         0},
        {"shield holds", 30, DamageType::DIRECT, 0, 0, 0, 0, 50, false, "", 1000, 1000, 20},
        {"shield breaks", 80, DamageType::DIRECT, 0, 0, 0, 0, 50, false, "", 1000, 970, 0},
        {"an enemy feels nothing as a tenth", 0, DamageType::PHYSICAL, 0, 0, 0, 0, 0, false, "enemy", 1000,
         900, 0},
        {"a soldier does not", 0, DamageType::PHYSICAL, 0, 0, 0, 0, 0, false, "soldier", 1000, 1000, 0},
        {"shield just broken", 40, DamageType::DIRECT, 0, 0, 0, 0, 40, false, "enemy", 1000, 900, 0},
        {"immortal", kKnockOutDamage, DamageType::KO, 0, 0, 0, 0, 0, true, "", 1000, 1000, 0},
        {"immortal but healed", -50, DamageType::DIRECT, 0, 0, 0, 0, 0, true, "", 900, 950, 0},
        {"healed no further than whole", -50, DamageType::DIRECT, 0, 0, 0, 0, 30, false, "", 980, 1000, 30},
        {"knocked out", kKnockOutDamage, DamageType::KO, 500, 0, -1, -1, 0, false, "", 1000, 0, 0},
    };
    for (const auto& c : cases) {
        BaseUnit& unit = Make(c.tag);
        unit.health = c.health;
        // Both defences get the same value, so a row needs one number and its damage type picks
        // which of them counts.
        unit.armor = unit.resistance = c.defence;
        unit.SetArmorPartLost(c.ignored);
        unit.takenPhysical.Percent = c.own;
        unit.takenAny.Percent = c.any;
        unit.SetShieldLeft(c.shield);
        unit.SetImmortal(c.isImmortal);
        unit.EventGetAttacked(Blow(c.damage, unit, nullptr, c.type));
        EXPECT_NEAR(unit.health, c.healthAfter, 0.01f) << c.name;
        EXPECT_NEAR(unit.ShieldLeft(), c.shieldAfter, 0.01f) << c.name;
    }
}

// However the last health is lost, the killer hears of it first and the victim second, once for
// each life. Blows on a dead unit must stay silent and leave its health at 0.
TEST_F(UnitsTest, ADeathIsToldOnceWhoeverKills) {
    struct {
        const char* name;
        std::function<void(BaseUnit&, BaseUnit&)> kill;
    } cases[] = {
        {"a blow", [](auto& unit, auto& killer) { unit.EventGetAttacked(Blow(5000, unit, &killer)); }},
        {"a skill that tells nobody",
         [](auto& unit, auto& killer) { unit.TakeDamage(Blow(5000, unit, &killer)); }},
        {"more damage while stunned",
         [](auto& unit, auto& killer) {
             unit.isStunned = true;
             // The extra is added to the whole blow: 600 * (1 + 2) is 1800 before armour, enough
             // for a full health of 1000 that 600 alone would not empty.
             unit.extraWhileStunned = 2;
             unit.EventGetAttacked(Blow(600, unit, &killer));
         }},
        {"ice",
         [this](auto& unit, auto& killer) {
             // Ice adds half, so 900 counts as 1350 before armour.
             LayEffect<FrozenEffect>(EffectIdConstants::FROZEN, unit, 2);
             unit.EventGetAttacked(Blow(900, unit, &killer));
         }},
    };
    for (const auto& c : cases) {
        BaseUnit &unit = Make(), &killer = Make();
        std::string told;
        // The handlers keep a reference to the string of this pass of the loop, so these two units
        // must not be struck again after it ends.
        unit.OnGetKilled += {nullptr, "test", [&](const Hit&) { told += "killed "; }};
        killer.OnKill += {nullptr, "test", [&](const Hit& hit) {
                              EXPECT_EQ(hit.target, &unit);
                              told += "kill ";
                          }};
        c.kill(unit, killer);
        // Two ways of being hit are tried on the dead unit, and neither may add a word.
        unit.EventGetAttacked(Blow(10, unit, &killer));
        unit.EventTakeDamage(Blow(10, unit, &killer));
        EXPECT_EQ(told, "kill killed ") << c.name;
        EXPECT_TRUE(unit.isDead) << c.name;
        EXPECT_EQ(unit.health, 0) << c.name;
        // A new Init begins another life but leaves the handlers in place, which is why the same
        // string grows by one more pair.
        unit.Init();
        unit.EventGetAttacked(Blow(5000, unit, &killer));
        EXPECT_EQ(told, "kill killed kill killed ") << c.name << ", in the next life";
    }
}

// Each event carries the number that is true at its moment. The blow starts as 20, the critical
// one is 20 * 1.5 = 30, but only 25 health is left, so dealing and killing report 25. The closing
// event reports the plain 20 again.
TEST_F(UnitsTest, ACriticalBlowTellsWhatItReallyTook) {
    BaseUnit &attacker = Make(), &victim = Make();
    victim.health = 25, victim.armor = 0;
    attacker.target = &victim;
    attacker.minDamage = attacker.maxDamage = 20;
    attacker.critChance = 1, attacker.critDamage = 0.5f;
    std::vector<std::pair<std::string, float>> told;
    auto hear = [&](CombatEvent& event, const char* name) {
        event += {nullptr, name, [&told, name](const Hit& hit) { told.emplace_back(name, hit.damage); }};
    };
    hear(attacker.OnStartAttack, "start");
    hear(attacker.OnCrit, "crit");
    hear(attacker.OnDealDamage, "deal");
    hear(attacker.OnKill, "kill");
    hear(attacker.OnAttack, "attack");
    attacker.Attack();
    const std::vector<std::pair<std::string, float>> expected = {
        {"start", 20}, {"crit", 30}, {"deal", 25}, {"kill", 25}, {"attack", 20}};
    EXPECT_EQ(told, expected);
}

// A changed stat has to return exactly to its old value, even where a limit cut the change short:
// armour 10 less 15 stops at 0 and still comes back as 10, not 15.
TEST_F(UnitsTest, AStatComesBackAsItWas) {
    struct {
        const char* name;
        StatType stat;
        float value;
        // A share works on speed, not on time: half as fast again turns an attack time of 1 into 1
        // / 1.5 = 0.66667. The limits are 1 for damage, 0.1667 for attack time and 0.1 for move
        // speed, but a stat that was 0 stays 0 and is not lifted to its limit.
        bool isPercent, isIncrease;
        float BaseUnit::*field;
        float before, during;
        // Added health is taken away again at the end, whatever happened in between. 100 + 50 - 30
        // - 50 leaves 70; 10 + 50 - 30 - 50 would be -20, so the unit is kept at 1.
        std::optional<float> leftOfHealth{};  // after a hit of 30 meanwhile
    } cases[] = {
        {"armour below nothing", StatType::ARMOR, 15, false, false, &BaseUnit::armor, 10, 0},
        {"damage", StatType::DAMAGE, 0.5f, true, true, &BaseUnit::maxDamage, 20, 30},
        {"no damage at all", StatType::DAMAGE, 1, true, false, &BaseUnit::maxDamage, 20, 1},
        {"what it cannot do", StatType::DAMAGE, 1, true, true, &BaseUnit::maxRangedDamage, 0, 0},
        {"faster by a part", StatType::ATTACK_SPEED, 0.5f, true, true, &BaseUnit::attackTime, 1, 0.66667f},
        {"as fast as can be", StatType::ATTACK_SPEED, 2, false, true, &BaseUnit::attackTime, 1, 0.1667f},
        {"never quite still", StatType::MOVE_SPEED, 2, false, false, &BaseUnit::moveSpeed, 1, 0.1f},
        {"stopped already", StatType::MOVE_SPEED, 0.5f, true, false, &BaseUnit::moveSpeed, 0, 0},
        {"regeneration", StatType::HP_REGEN, 3, false, true, &BaseUnit::regenRate, 5, 8},
        {"health", StatType::HEALTH, 50, false, true, &BaseUnit::health, 100, 150, 70},
        {"nobody dies of its end", StatType::HEALTH, 50, false, true, &BaseUnit::health, 10, 60, 1},
    };
    for (const auto& c : cases) {
        BaseUnit& unit = Make();
        unit.myType = {UnitType::BOSS};  // keeps it for the whole time all the same
        unit.*c.field = c.before;
        ASSERT_TRUE(AffectStatEffect::Start(c.value, c.isPercent, nullptr, &unit, EFFECT_TYPE::CURSE, c.stat,
                                            c.isIncrease, 4));
        // The effect lasts 4 seconds, so it is looked at after 3.9 and again after 4.1.
        Run(3.9f);
        EXPECT_NEAR(unit.*c.field, c.during, 0.001f) << c.name;
        if (c.leftOfHealth) unit.EventGetAttacked(Blow(30, unit, nullptr, DamageType::DIRECT));
        Run(0.2f);
        EXPECT_NEAR(unit.*c.field, c.leftOfHealth.value_or(c.before), 0.001f) << c.name;
        EXPECT_FALSE(unit.isDead) << c.name;
        EXPECT_TRUE(unit.myEffects.empty()) << c.name;
    }
}

// A refused effect must leave no trace, and an accepted one must halve the speed for its time and
// then give it back. A newcomer of equal strength replaces the old slow, so the 9 seconds shrink
// to 4; against a stronger one it is refused and the old 9 seconds run on.
TEST_F(UnitsTest, AUnitDecidesWhatLiesOnIt) {
    struct {
        const char* name;
        std::function<void(BaseUnit&)> prepare;
        bool isAccepted;
        float seconds;  // of 4
    } cases[] = {
        {"anybody", [](BaseUnit&) {}, true, 4},
        {"a boss shakes it off sooner", [](BaseUnit& unit) { unit.myType = {UnitType::BOSS}; }, true, 2},
        {"a unit that knows no effects", [](BaseUnit& unit) { unit.myType = {UnitType::IGNORE_EFFECT}; },
         false, 0},
        {"a unit that refuses slows", [](BaseUnit& unit) { unit.RefuseEffects(EFFECT_TYPE::SLOW); }, false,
         0},
        {"an immune unit", [](BaseUnit& unit) { unit.RefuseDebuffs(); }, false, 0},
        {"a dead one", [](BaseUnit& unit) { unit.EventGetAttacked(Blow(5000, unit)); }, false, 0},
        {"a weaker one gives way", [this](BaseUnit& unit) { Slow(unit, 9, 0); }, true, 4},
        {"a stronger one stays", [this](BaseUnit& unit) { Slow(unit, 9, 5); }, false, 9},
    };
    for (const auto& c : cases) {
        BaseUnit& unit = Make();
        c.prepare(unit);
        EXPECT_EQ(Slow(unit, 4, 0)->isAccepted, c.isAccepted) << c.name;
        // No time at all means that nothing lies on the unit, so there is no end to wait for.
        if (c.seconds == 0) {
            EXPECT_TRUE(unit.myEffects.empty()) << c.name;
            continue;
        }
        EXPECT_FLOAT_EQ(unit.moveSpeed, 0.5f) << c.name;
        Run(c.seconds - 0.1f);
        EXPECT_EQ(unit.myEffects.size(), 1u) << c.name;
        Run(0.2f);
        EXPECT_TRUE(unit.myEffects.empty()) << c.name;
        EXPECT_FLOAT_EQ(unit.moveSpeed, 1) << c.name;
    }
}

TEST_F(UnitsTest, NothingOfOneLifeReachesTheNext) {
    BaseUnit& unit = Make();
    Slow(unit, 1, 0);
    LayEffect<StunEffect>(EffectIdConstants::STUN, unit, 2);
    unit.ExposeWhileStunned(0.3f, 1);
    unit.SetImmortal(1.0f);
    Run(0.5f);
    // Back to its pool and out again before anything had its next turn.
    unit.Object().SetActive(false);
    unit.Object().EndLives();
    unit.Object().SetActive(true);
    unit.Init();
    EXPECT_TRUE(unit.myEffects.empty());
    EXPECT_FALSE(unit.isStunned);
    unit.SetImmortal(true);
    LayEffect<StunEffect>(EffectIdConstants::STUN, unit, 5);
    // Three seconds outlast every leftover timer but not the new stun of 5. An old end that still
    // fired would lift the new stun or immortality.
    Run(3);
    EXPECT_TRUE(unit.isStunned);
    EXPECT_TRUE(unit.IsImmortal());
    EXPECT_EQ(unit.moveSpeed, 1);
    EXPECT_EQ(unit.extraWhileStunned, 0);
}

// Were the second return to put the effect into the pool again, two users would be given the same
// object.
TEST_F(UnitsTest, AnEffectReturnedTwiceHasOneNextUser) {
    BaseEffect* first = effects->TakeEffect(EffectIdConstants::DEAD_VOICE_EFFECT);
    effects->ReturnEffect(first);
    effects->ReturnEffect(first);
    EXPECT_EQ(effects->TakeEffect(EffectIdConstants::DEAD_VOICE_EFFECT), first);
    EXPECT_NE(effects->TakeEffect(EffectIdConstants::DEAD_VOICE_EFFECT), first);
}

TEST_F(UnitsTest, AnEffectWithoutATemplateIsNamedOnceAndDoesItsWork) {
    std::vector<std::string> lines;
    Log::listener = [&](Log::Level, std::string_view line) { lines.emplace_back(line); };
    EXPECT_TRUE(SkillKit::Stun(&Make(), 1, 450));
    EXPECT_TRUE(SkillKit::Stun(&Make(), 1, 450));
    // Taken away before the first check that can leave the test, because the listener refers to a
    // local list.
    Log::listener = nullptr;
    ASSERT_EQ(lines.size(), 1u);
    EXPECT_NE(lines[0].find("effect_450"), std::string::npos);
}

TEST_F(UnitsTest, WhoRefusesHisDeathKeepsEverything) {
    struct Stubborn : BaseUnit {
        int lives = 1;
        // Refuses once: the count goes from 1 to 0, and the next death is accepted.
        bool RefuseDeath(const Hit&) override { return lives-- > 0; }
    };
    auto& unit = Make<Stubborn>();
    int deaths = 0;
    unit.OnGetKilled += {nullptr, "test", [&](const Hit&) { ++deaths; }};
    SkillKit::Slow(&unit, 50, 9);
    unit.TakeDamage(Blow(5000, unit));
    EXPECT_FALSE(unit.isDead);
    EXPECT_EQ(unit.health, 1);
    EXPECT_EQ(unit.myEffects.size(), 1u);
    EXPECT_EQ(deaths, 0);
    Kill(unit);
    EXPECT_TRUE(unit.isDead);
    EXPECT_EQ(deaths, 1);
}

TEST_F(UnitsTest, WhoeverIsFrozenWhileSlowMovesAtHisOwnPaceAfterwards) {
    BaseUnit& unit = Make();
    unit.myAnim = &unit.Object().Add<SpriteAnimator>();
    Slow(unit, 3, 0);
    LayEffect<FrozenEffect>(EffectIdConstants::FROZEN, unit, 1);
    EXPECT_EQ(unit.GetAnimationSpeed(), 0);
    // Taking this slow would show at the end: after 3.1 seconds the first is over, while one of 9
    // seconds would still hold.
    Slow(unit, 9, 0);  // in ice it finds no hold, and the first one stays
    unit.EventGetAttacked(Blow(100, unit, nullptr, DamageType::DIRECT));
    EXPECT_EQ(unit.health, 850);  // ice hurts again by half
    Run(1.1f);
    EXPECT_FLOAT_EQ(unit.GetAnimationSpeed(), 0.5f);
    EXPECT_FLOAT_EQ(unit.moveSpeed, 0.5f);
    Run(2);
    EXPECT_FLOAT_EQ(unit.GetAnimationSpeed(), 1);
    EXPECT_FLOAT_EQ(unit.moveSpeed, 1);
}

// Three seconds give ticks at 0, 1 and 2, so 30 in all. The boss has 1.5 seconds, which hold only
// the ticks at 0 and 1, so he loses 20.
TEST_F(UnitsTest, PoisonTicksAtOnceAndThenEverySecondAndHalfAsLongOnABoss) {
    BaseUnit &unit = Make(), &boss = Make();
    boss.myType = {UnitType::BOSS};
    for (BaseUnit* victim : {&unit, &boss}) SkillKit::Poison(victim, 10, 3, nullptr);
    Run(0.1f);
    EXPECT_EQ(unit.health, 990);
    Run(5);
    EXPECT_EQ(unit.health, 970);
    EXPECT_EQ(boss.health, 980);
}

// Auras do not add up; the highest priority alone acts. On a damage of 20 that gives 22, then 30,
// and still 30 when a middle one joins. When the strongest ends, the middle one follows with 24,
// not the first with 22.
TEST_F(UnitsTest, TheStrongestAuraActsAndTheNextTakesOver) {
    Overlap::Meet(LayerConstants::TOWER_ONLY, LayerConstants::TOWER);
    auto& auras = world.Create("auras").Add<AuraSpawner>();
    BaseUnit& tower = Make(TagConstants::TOWER);
    tower.Object().layer = LayerConstants::TOWER;
    tower.Object().Add<CircleArea>();
    auto surround = [&](int priority, float bonus) {
        auto* aura = dynamic_cast<CelestialGuardianAura*>(auras.TakeAura(0));
        aura->Init(nullptr, 4, priority, bonus, 0);
        Run(0.1f);
        return aura;
    };
    BaseAura* weak = surround(1, 0.1f);
    EXPECT_FLOAT_EQ(tower.maxDamage, 22);
    BaseAura* strong = surround(3, 0.5f);
    EXPECT_FLOAT_EQ(tower.maxDamage, 30);
    surround(2, 0.2f);
    EXPECT_FLOAT_EQ(tower.maxDamage, 30);
    strong->EndAura();
    Run(0.3f);
    EXPECT_FLOAT_EQ(tower.maxDamage, 24);
    // Out of reach of every aura left, the tower must be back at its own 20.
    tower.Object().SetWorldPosition({9, 0});
    Run(0.1f);
    EXPECT_FLOAT_EQ(tower.maxDamage, 20);
    EXPECT_FALSE(weak->Contains(&tower));
}

}  // namespace
