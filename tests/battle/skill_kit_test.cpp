/*
 * Checks the SkillKit helpers and the effects they lay on units: finding units in a circle,
 * changing a stat, adorning an effect and lending something while a guest stays inside a range.
 * The fixture's units start with 10 armour and 1000 health, and the expected values are counted
 * from there. Much of it turns on pooling: an effect that has ended may be handed out again at
 * once, even in the middle of an event it listens to, and must bring nothing along from its last
 * bearer.
 */
#include "bare_units.h"
#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/while_inside.h"
#include "battle/units/range_detectors.h"

namespace {

using SkillKitTest = UnitsTest;

TEST_F(SkillKitTest, ACircleFindsThoseWhomItConcerns) {
    world.Create("bullets").Add<BulletSpawner>();
    const std::vector<UnitType> types[] = {
        {UnitType::FLY}, {UnitType::GROUND}, {UnitType::GROUND, UnitType::BOSS}, {UnitType::GROUND}};
    // The id is the index, so a string of digits tells who was found. These four stand within 0.6
    // of the centre, while number 9, at 3 units, is outside every circle below.
    for (int i = 0; i < 4; ++i) MakeEnemy({0.2f * static_cast<float>(i), 0}, types[i]).id = i;
    MakeEnemy({3, 0}).id = 9;
    // A unit passes "only" if it has one of the listed types, and "except" outweighs it: unit 2 is
    // GROUND and BOSS and drops out of the fourth case. The limit counts those who pass, so the
    // first case skips the flyer 0, takes 1 and 2 and leaves 3 out.
    struct {
        SkillKit::Circle circle;
        std::string found;
    } cases[] = {
        {{.radius = 1, .limit = 2, .who = {.except = UnitType::FLY}}, "12"},
        {{.radius = 1}, "0123"},
        {{.radius = 1, .who = {.only = {UnitType::FLY, UnitType::BOSS}}}, "02"},
        {{.radius = 1, .who = {.only = UnitType::GROUND, .except = UnitType::BOSS}}, "13"},
        {{.radius = 1, .layer = LayerConstants::ALLY_ONLY}, ""},
    };
    for (const auto& c : cases) {
        // The same circle is asked in two ways: at once, and by opening it and listening for 0.2
        // s. Comparing strings means that the order has to agree as well.
        std::string now, told;
        for (BaseUnit* unit : SkillKit::UnitsIn(c.circle)) now += std::to_string(unit->id);
        SkillKit::OpenCircle(c.circle,
                             {nullptr, "test", [&](BaseUnit* unit) { told += std::to_string(unit->id); }});
        Run(0.2f);
        EXPECT_EQ(now, c.found);
        EXPECT_EQ(told, c.found);
    }
}

TEST_F(SkillKitTest, AChangeOfAStatInheritsNothingFromTheLastOne) {
    BaseUnit& unit = Make();
    SkillKit::Raise(&unit, StatType::ARMOR, 5, 1, {.isStackable = true});
    SkillKit::Raise(&unit, StatType::ARMOR, 5, 1, {.isStackable = true});
    // Two stackable raises add up: 10 + 5 + 5.
    EXPECT_EQ(unit.armor, 20);
    Run(1.1f);
    SkillKit::Raise(&unit, StatType::ARMOR, 5, 1);
    SkillKit::Raise(&unit, StatType::ARMOR, 7, 1);
    // The stackable raises have run out after 1.1 s. The plain ones do not add up, so the 7 takes
    // the place of the 5 and gives 17. An effect that was still stackable from its last use would
    // give 22.
    EXPECT_EQ(unit.armor, 17);
    SkillKit::LowerByPart(&unit, StatType::ATTACK_SPEED, 1, 1);
    EXPECT_EQ(unit.attackTime, 1.5f);
}

TEST_F(SkillKitTest, AStateGetsItsCommonLookBackWhenItsAdornmentHasGone) {
    BaseUnit& unit = Make();
    const auto isShown = [&](std::string_view name) { return world.Find(name)->IsActive(); };
    const auto raise = [&] {
        return SkillKit::Raise(&unit, StatType::ARMOR, 5, 1,
                               {.effectId = EffectIdConstants::BUFF_STAT_EFFECT})
            .Get();
    };
    DynamicEffect* state = raise();
    // The look is part of the pooled effect object, so this reference stays good when the effect
    // is removed and raised again.
    const SceneObject& commonLook = *state->Object().FindByName("look");
    SkillKit::Adorn(EffectIdConstants::MYSTIC_THOUGHTS, state, 2);
    // Stays just under the raise's 1 s, so the state is still on the unit when its looks are
    // checked.
    Run(0.9f);
    EXPECT_FALSE(commonLook.IsActive());
    EXPECT_TRUE(isShown("stack2"));
    EXPECT_FALSE(isShown("stack3"));
    EXPECT_EQ(unit.myEffects.size(), 1u) << "no rule may find it on the unit";

    // The pool hands the same one out again before the adornment has had its next step.
    state->RemoveFromUnit();
    // The rest depends on getting the same object back. With another one the look would be shown
    // anyway and nothing would be proved.
    ASSERT_EQ(raise(), state);
    // In this time the adornment takes its step. It has to notice that its state has begun another
    // life, hide its own stacks and give the common look back.
    Run(0.1f);
    EXPECT_TRUE(commonLook.IsActive());
    EXPECT_FALSE(isShown("stack1"));
}

// The effect on the first unit is ended by an earlier listener and laid on a second one, and still hears the
// rest of the raise.
TEST_F(SkillKitTest, AnEffectThatMovedOnHearsNothingOfItsLastBearer) {
    using Laying = std::function<LifeRef<DynamicEffect>(BaseUnit*)>;
    const Laying stun = [](BaseUnit* unit) { return SkillKit::Stun(unit, 5); };
    const Laying ice = [](BaseUnit* unit) { return SkillKit::Freeze(unit, 5); };
    const Laying armor = [](BaseUnit* unit) {
        return Lay<FireArmorEffect>(EffectIdConstants::FIRE_ARMOR_EFFECT_FOR_SKIN_AZARISH, unit,
                                    [&](auto& fire) { fire.SetFireArmorData(0.1f, 1, 5, unit); });
    };
    const Laying mark = [](BaseUnit* unit) {
        return Lay<MelaenaMarkEffect>(EffectIdConstants::MelaenaMark, unit,
                                      [&](auto& laid) { laid.SetData(unit, nullptr, 0, 0, 5, 2); });
    };
    // The stun listens for the kill, so its blow of 5000 must exceed the health of 1000. The
    // others listen for damage and need a bearer who survives, hence 100.
    const std::tuple<const char*, Laying, CombatEvent BaseUnit::*, float> cases[] = {
        {"stun", stun, &BaseUnit::OnGetKilled, 5000},
        {"ice", ice, &BaseUnit::OnTakeDamage, 100},
        {"fire armour", armor, &BaseUnit::OnTakeDamage, 100},
        {"mark", mark, &BaseUnit::OnTakeDamage, 100}};
    for (const auto& c : cases) {
        const auto& [name, lay, event, damage] = c;
        BaseUnit &first = Make(), &second = Make(), &attacker = Make();
        LifeRef<DynamicEffect> moved;
        // This listener is added before the effect is laid, so it hears the event before the
        // effect does. It sends the effect to the pool and takes it out again for the second unit
        // while the raise is still going on.
        first.*event += {nullptr, "test", [&](const Hit&) {
                             first.RemoveAllEffect();
                             moved = std::get<Laying>(c)(&second);
                         }};
        const DynamicEffect* laid = lay(&first).Get();
        first.EventGetAttacked(Blow(damage, first, &attacker));
        Run(1);
        // Confirms that the pool really gave the same object again; otherwise the two checks below
        // would mean little.
        EXPECT_EQ(moved, laid) << name;
        // An effect that took the old blow for its new bearer's could harm him here, or the
        // attacker below.
        EXPECT_EQ(second.health, 1000) << name;
        EXPECT_EQ(attacker.health, 1000) << name;
    }
}

TEST_F(SkillKitTest, AnEffectLeavesNothingForItsNextLife) {
    // A refused slow has no end to tell.
    BaseUnit &immune = Make(), &other = Make();
    immune.RefuseDebuffs();
    int told = 0;
    EXPECT_FALSE(Lay<SlowEffect>(EffectIdConstants::SLOW, &immune, [&](SlowEffect& slow) {
        // The listener is added before the slow is refused. If it stayed on the pooled object, the
        // next slow, which runs out on the other unit after 0.5 s, would call it.
        slow.expired += {nullptr, "test", [&] { ++told; }};
    }));
    SkillKit::Slow(&other, 50, 0.5f);
    Run(1);
    EXPECT_EQ(told, 0);

    // A mark whose burst kills its bearer lies on the next one at once.
    using Marking = std::function<LifeRef<DynamicEffect>(BaseUnit*)>;
    const Marking marks[] = {
        [&](BaseUnit* unit) {
            return Lay<MelaenaMarkEffect>(EffectIdConstants::MelaenaMark, unit,
                                          [&](auto& mark) { mark.SetData(unit, &other, 5000, 0, 5, 2); });
        },
        [&](BaseUnit* unit) {
            return Lay<WarriorMarkEffect>(EffectIdConstants::WARRIOR_MARK_EFFECT, unit,
                                          [&](auto& mark) { mark.SetData(unit, &other, 5000, 5, 2); });
        }};
    for (const Marking& mark : marks) {
        BaseUnit &first = Make(), &second = Make();
        first.maxResistance = 1;
        DynamicEffect* laid = mark(&first).Get();
        LifeRef<DynamicEffect> next;
        // Runs inside the burst itself: its 5000 damage kills the first bearer, and the mark is
        // laid on the second before the burst has finished.
        first.OnGetKilled += {nullptr, "test", [&](const Hit&) { next = mark(&second); }};
        // The two marks burst in different ways: one when the warriors mark the unit again, the
        // other when its bearer is hit.
        if (auto* warriors = dynamic_cast<WarriorMarkEffect*>(laid))
            warriors->Mark(&other, 0, 5);
        else
            first.EventGetAttacked(Blow(1, first));
        Run(1);
        EXPECT_EQ(next, laid) << laid->id;
        // What the burst still had to clear away must not take the mark off its new bearer.
        EXPECT_TRUE(laid->IsAttached()) << laid->id;
    }
}

TEST_F(SkillKitTest, WhatIsGivenInsideIsTakenBack) {
    struct Field {
        BaseUnit &owner, &guest;
        RangeCircle& range;
        WhileInside aura;
    };
    auto toPool = [](BaseUnit& unit) {
        unit.Object().SetActive(false);
        unit.Object().EndLives();
    };
    using Change = std::function<void(Field&)>;
    struct {
        const char* name;
        Change takes, undoes;
        // False where the aura itself has ended. Bringing a sold owner back does not open it
        // again, while silence, death or a range switched off merely interrupt it.
        bool comesAgain;
    } cases[] = {
        {"leaves",
         [](Field& f) {
             f.guest.SetPosition({9, 0});
         },
         [](Field& f) { f.guest.SetPosition({}); }, true},
        {"silence", [](Field& f) { f.owner.SetSilenced(true); }, [](Field& f) { f.owner.SetSilenced(false); },
         true},
        {"death", [](Field& f) { Kill(f.owner); }, [](Field& f) { f.owner.Init(); }, true},
        {"place off", [](Field& f) { f.range.Object().SetActive(false); },
         [](Field& f) { f.range.Object().SetActive(true); }, true},
        {"guest pooled", [&](Field& f) { toPool(f.guest); },
         [](Field& f) { f.guest.Object().SetActive(true); }, true},
        {"sold", [&](Field& f) { toPool(f.owner); }, [](Field& f) { f.owner.Object().SetActive(true); },
         false},
        {"closed", [](Field& f) { f.aura.Close(); }, [](Field&) {}, false},
    };
    for (const auto& c : cases) {
        SceneObject& place = world.Create("range");
        place.layer = LayerConstants::ENEMY_ONLY;
        place.Add<CircleArea>();
        Field f{Make(), MakeEnemy({}), place.Add<RangeCircle>(), {}};
        Run(0.1f);
        // No real count is -1, so the checks show that the listener was called.
        int counted = -1;
        f.aura.Open(
            f.range, &f.owner,
            {nullptr, "give",
             [&](BaseUnit* unit) {
                 // The raise has no end of its own. Handing it to the aura is what gets it taken
                 // back when the guest leaves or the aura stops.
                 f.aura.AddGivenEffect(
                     SkillKit::Raise(unit, StatType::ARMOR, 5, UNTIL_REMOVED, {.isStackable = true}));
             }},
            {.endsWithSilence = true, .changed = {nullptr, "count", [&] { counted = f.aura.Count(); }}});
        EXPECT_EQ(f.guest.armor, 15) << c.name;
        EXPECT_EQ(counted, 1) << c.name;
        c.takes(f);
        Run(0.1f);
        EXPECT_EQ(f.guest.armor, 10) << c.name;
        EXPECT_EQ(counted, 0) << c.name;
        c.undoes(f);
        Run(0.1f);
        EXPECT_EQ(f.guest.armor, c.comesAgain ? 15 : 10) << c.name;
        // The next round puts its range on the same spot, and this guest would be counted there as
        // a second one.
        f.guest.Object().SetActive(false);
    }
}

}  // namespace
