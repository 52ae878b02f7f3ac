/*
 * Checks four kinds of passive runes on living heroes, their description texts, and how a tower
 * chooses among several givers. Wear puts runes into the player's bag, equips them and only then
 * calls the hero, and it returns a Wearer with the summed worth of those runes. The check
 * functions take that Wearer and compare what happens in battle with the sum, once for a single
 * rune and once for two. The last test lets three wearers of different strength come, go and die
 * around one tower.
 */
#include "battle/effects/skill_kit.h"
#include "battle/heroes/hero_field.h"
#include "battle/ui/skill_button.h"
#include "data/records/runes.h"
#include "player/base_user.h"

namespace {

struct Rune {
    int star, level;
};

// A hero who wears runes of one god, and what they are worth together.
struct Wearer {
    // These are references, so a Wearer may be used only as long as the field it was made on.
    HeroField& field;
    BaseHero& hero;
    const RuneItemData& table;
    float value = 0, cap = 0;
};

// The runes have to be equipped before the hero is called, so that he enters the field wearing
// them. The id for equipping is read from the end of the bag, which relies on a new rune being
// added last.
Wearer Wear(HeroField& field, HeroType who, RuneType god, const std::vector<Rune>& runes, Vec2 offset = {}) {
    RuneData& bag = BaseUser::Instance().Accessories.Runes;
    const RuneItemData& table = *RuneRowOf(static_cast<int>(god));
    float value = 0, cap = 0;
    int slot = 0;
    for (const auto& [star, level] : runes) {
        bag.AddRune(RuneItem(static_cast<int>(god), 1, star, level));
        bag.EquipRune(bag.GetAllRunes().back().uId, static_cast<int>(who), slot++);
        value += table.GetValueApply(star, level), cap += table.GetCapValueApply(star);
    }
    BaseHero& hero = field.Call(who, {1, 0, 0, 0}, offset);
    field.Run(0.1f);
    return {field, hero, table, value, cap};
}

void Kills(const Wearer& x) {
    BaseHero& hero = x.hero;
    // Each hit gets a foe of its own. With full health as the damage it kills, and with 1 it only
    // wounds.
    auto hit = [&](float damage) {
        BaseEnemy& foe = x.field.Foe({6, 0});
        hero.EventAttack({damage, DamageType::DIRECT, AttackType::RANGED, &hero, &foe});
        x.field.Run(0.02f);
    };
    // Besides returning the gain it checks that the smallest melee damage and the greatest ranged
    // damage have grown by the same amount.
    auto gain = [&] {
        EXPECT_NEAR(hero.minDamage - hero.minDamageInit, hero.maxRangedDamage - hero.maxRangedDamageInit,
                    1e-3f);
        return hero.maxRangedDamage - hero.maxRangedDamageInit;
    };
    hit(1);
    EXPECT_EQ(gain(), 0);
    hit(Battlefield::kHealth);
    EXPECT_NEAR(gain(), x.value, 1e-4f);
    // The gain grows in steps and may stop short of the cap by less than one step. The middle and
    // the tolerance together allow everything from cap - value to cap: with steps of 2 and a cap
    // of 25 it stops at 24, within 23 to 25.
    for (int i = 0; i < 45; ++i) hit(Battlefield::kHealth);
    EXPECT_NEAR(gain(), x.cap - x.value / 2, x.value / 2 + 1e-3f);
    // What was gathered outlives death, and after the revival the gain is expected at the cap
    // itself.
    Battlefield::Kill(hero);
    hero.Revive();
    EXPECT_NEAR(gain(), x.cap, 1e-3f);
}

void Lightning(const Wearer& x) {
    BaseEnemy &foe = x.field.Foe({2.6f, 0}), &beside = x.field.Foe({3.4f, 0.4f}),
              &apart = x.field.Foe({4.4f, 0});
    for (int round = 1; round <= 2; ++round) {
        x.hero.EventAttack({1, DamageType::DIRECT, AttackType::AOE, &x.hero, &foe});  // it does not count
        ASSERT_TRUE(x.field.RunUntil([&] { return beside.isStunned; }));
        // The blows recorded on this foe add up over both rounds. If the area hit above counted,
        // the lightning would come one shot too early and this number would be one short.
        EXPECT_EQ(std::ssize(x.field.BlowsOn(foe, AttackType::RANGED)), round * x.table.stackTrigger);
        // In the second round the list still holds the bolt of the first, so the newest is taken.
        const Hit bolt = x.field.BlowsOn(beside, AttackType::AOE).back();
        EXPECT_FLOAT_EQ(bolt.damage, x.value * std::max(x.hero.maxDamage, x.hero.maxRangedDamage));
        EXPECT_EQ(bolt.damageType, DamageType::MAGIC);
        // The stun must be over before the next round, or the wait there would end at once on the
        // old one.
        x.field.Run(x.table.timeStun + 0.05f);
        EXPECT_FALSE(beside.isStunned);
    }
    EXPECT_EQ(apart.health, apart.maxHealth);
}

void Burst(const Wearer& x) {
    BaseHero& other = x.field.Call(HeroType::Lucius, {1, 0, 0, 0}, {-2, 0});
    BaseEnemy &foe = x.field.Foe({5, 0}), &beside = x.field.Foe({5.8f, 0});
    // The button is made available before each cast, so the skill's own wait does not limit how
    // many casts can follow one another.
    auto cast = [&](BaseHero& hero, int times) {
        for (int i = 0; i < times; ++i) {
            SkillButton& button = *hero.skillModule->btnSkillUI;
            button.isAvailable = true;
            button.HandleTargetDone(hero.Position(), true, nullptr);
            x.field.Run(2);
        }
    };
    // Makes one ranged hit and returns all area blows recorded on the neighbour so far, so the
    // list grows from call to call.
    auto bursts = [&] {
        x.hero.EventAttack({1, DamageType::DIRECT, AttackType::RANGED, &x.hero, &foe});
        x.field.Run(0.3f);
        return x.field.BlowsOn(beside, AttackType::AOE);
    };
    // Together these casts reach the trigger, but one of them is another hero's and must not count
    // for the wearer.
    cast(x.hero, x.table.stackTrigger - 1), cast(other, 1);
    EXPECT_TRUE(bursts().empty());
    // With a trigger of 3, the two casts from before and these four make six, enough for two
    // bursts. The first hit must release one, and the second hit, made by the next call, none.
    cast(x.hero, x.table.stackTrigger + 1);  // enough for two, but it holds one
    EXPECT_FLOAT_EQ(bursts().at(0).damage, x.value * x.hero.maxHealth);
    EXPECT_EQ(bursts().size(), 1u);
}

void Sunlight(const Wearer& x) {
    BaseTower& tower = x.field.Build(TowerType::Archer, 0);
    // The position is set anew on each call, so a gain of 0 while he is dead comes from his death
    // and not from the distance.
    auto gainAt = [&](float distance) {
        x.hero.SetPosition(tower.Position() + Vec2{distance, 0});
        x.field.Run(0.1f);
        return tower.maxRangedDamage - tower.maxRangedDamageInit;
    };
    EXPECT_NEAR(gainAt(x.table.region - 0.1f), x.value, 1e-4f);
    EXPECT_NEAR(gainAt(x.table.region + 1.2f), 0, 1e-4f);
    EXPECT_NEAR(gainAt(1), x.value, 1e-4f);
    Battlefield::Kill(x.hero);
    EXPECT_NEAR(gainAt(1), 0, 1e-4f);
    x.hero.Revive();
    EXPECT_NEAR(gainAt(1), x.value, 1e-4f);
}

}  // namespace

TEST(PassiveRunes, EachDoesWhatItsTableSaysAndSeveralAddUp) {
    const std::pair<RuneType, void (*)(const Wearer&)> cases[] = {{RuneType::Asura, Kills},
                                                                  {RuneType::Jupiter, Lightning},
                                                                  {RuneType::Nyx, Burst},
                                                                  {RuneType::Sol, Sunlight}};
    for (const auto& [god, check] : cases)
        for (const std::vector<Rune>& runes : {std::vector<Rune>{{0, 0}}, {{5, 15}, {2, 3}}}) {
            SCOPED_TRACE(std::to_string(runes.size()) + " of " + ToText(god));
            HeroField field;
            check(Wear(field, HeroType::Daena, god, runes));
        }
}

TEST(PassiveRunes, ThePlayerIsToldTheirNumbers) {
    HeroField field;
    // Their tables hold fractions, so all four are told to the hundredth where they need it, and Asura's to
    // the thousandth, by which it grows.
    // The columns are the value, that in a hundred, the cap, the count, the stun and the reach.
    const std::pair<RuneType, const char*> cases[] = {
        {RuneType::Asura, "adds {0:.3g} damage, up to {2:g}"},
        {RuneType::Jupiter,
         "Every {3} blows lightning strikes for {1:.4g}% of the damage and stuns for {4:g} s"},
        {RuneType::Nyx, "After {3} casts the next hit bursts for {1:.4g}%"},
        {RuneType::Sol, "within {5:g} of the hero do {0:.3g} more"}};
    for (const auto& [god, phrase] : cases)
        for (const auto& [star, level] : {Rune{0, 0}, Rune{5, 15}}) {
            const RuneItemData& table = *RuneRowOf(static_cast<int>(god));
            const float value = table.GetValueApply(star, level);
            const std::string text = table.GetDescBaseRune(star, level);
            // All six values are passed for every phrase, and each phrase picks its own by index.
            // The phrase comes from a table, hence fmt::runtime instead of a format checked at
            // compile time.
            const std::string told =
                fmt::format(fmt::runtime(phrase), value, value * 100, table.GetCapValueApply(star),
                            table.stackTrigger, table.timeStun, table.region);
            EXPECT_NE(text.find(told), text.npos) << '"' << text << "\" lacks \"" << told << '"';
        }
}

TEST(PassiveRunes, ATowerHasTheGreatestGiftOfSolAmongThoseNearIt) {
    HeroField field;
    // A pointer, because the tower is sold and replaced below, and the later checks must read the
    // new one.
    BaseTower* tower = &field.Build(TowerType::Archer, 0);
    const Vec2 near = tower->Position() + Vec2{1, 0}, far = near + Vec2{5, 0};
    // Wear expects an offset from the field's spot, so that is taken off the place beside the
    // tower.
    const Wearer weak = Wear(field, HeroType::Lucius, RuneType::Sol, {{0, 0}}, near - field.spot),
                 middling = Wear(field, HeroType::Daena, RuneType::Sol, {{2, 0}}, near - field.spot),
                 strong = Wear(field, HeroType::Gale, RuneType::Sol, {{5, 0}}, near - field.spot);
    // The gain must equal one giver's value. A sum over the heroes nearby would be too great.
    auto expect = [&](const Wearer& giver) {
        field.Run(0.1f);
        EXPECT_NEAR(tower->maxRangedDamage, tower->maxRangedDamageInit + giver.value, 1e-3f);
    };
    expect(strong);
    strong.hero.SetPosition(far);
    expect(middling);
    strong.hero.SetPosition(near);
    expect(strong);
    // The new tower is built when the heroes already stand there, so it must find the gift without
    // anybody arriving.
    Battlefield::Sell(*tower);
    tower = &field.Build(TowerType::Archer, 0);
    expect(strong);
    // The second best leaves first, which must change nothing. When the strongest then dies, only
    // the weakest is still near.
    middling.hero.SetPosition(far);
    expect(strong);
    Battlefield::Kill(strong.hero);
    expect(weak);
}
