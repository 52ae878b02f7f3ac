/*
 * Lays effects on units, lets the world run for a moment and compares the units' numbers before,
 * during and after. Most tests check twice, shortly before an effect's time is up and shortly
 * after, so a wrong duration fails as surely as a wrong number. What laying returns doubles as a
 * sign of life: it turns false once the effect is gone, or at once if the effect was refused. All
 * tests share one fixture, which adds bare effects, allies and zones to the units it inherits.
 */
#include "bare_units.h"
#include "battle/effects/cleansing_effects.h"
#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/signature/buff_zones.h"
#include "battle/effects/signature/companion_effects.h"
#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/signature/stat_buffs.h"
#include "battle/effects/signature/tower_effects.h"
#include "battle/effects/small_effects.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/announcements.h"
#include "data/formulas/random_utils.h"
#include "engine/animation/sprite_animator.h"

namespace {

using namespace EffectIdConstants;

struct EffectsTest : UnitsTest {
    // One of a class that no template carries.
    template <class T>
    T& Bare() {
        // Only the component is added here: the caller still has to give it data and call its
        // Init.
        T& effect = effects->Object().AddChild("bare").Add<T>();
        // All bare effects carry this one id, whatever their class, so the id does not tell two of
        // them apart.
        effect.id = 498;
        return effect;
    }
    // An ally is made as an enemy and then moved to the other layer. The two layers are made to
    // meet first, so that a zone on ALLY_ONLY can find it.
    BaseUnit& MakeAlly(Vec2 place) {
        Overlap::Meet(LayerConstants::ALLY_ONLY, LayerConstants::ALLY);
        BaseUnit& unit = MakeEnemy(place);
        unit.SetLayer(LayerConstants::ALLY);
        return unit;
    }
    template <class T>
    T& UtcOffset() {
        // The spawner and the circle are in place before T is added. The zone does nothing until
        // the caller has called SetData and Init.
        world.Create("bullets").Add<BulletSpawner>();
        SceneObject& object = world.Create("zone");
        object.Add<CircleArea>();
        return object.Add<T>();
    }
};

TEST_F(EffectsTest, ABuffGivesItsNumbersAndTakesThemBack) {
    using Stats = std::array<float, 6>;
    // Reads the unit anew at each call, so the same function serves before, during and after.
    auto statsOf = [](const BaseUnit& u) -> Stats {
        return {u.minDamage, u.maxDamage, u.maxRangedDamage, u.attackTime, u.armor, u.critChance};
    };
    // A unit starts with damage 10 to 20, no ranged damage, attack time 1, armour 10 and the crit
    // chance of 0.25 set below. Ranged damage stays 0 in every row: no buff gives a ranged attack
    // to a unit without one.
    struct {
        const char* name;
        std::function<void(BaseUnit*)> lay;
        Stats during;
    } cases[] = {
        {"berserk",
         [](BaseUnit* u) {
             // Both ends of the damage gain the same 7.5, half of the mean 15, and not half of
             // themselves. Attacks twice as fast bring the time from 1 to 0.5, and a fifth of the
             // armour goes, 10 to 8.
             Lay<BerserkEffect>(BUFF_DAMAGE, u, [&](auto& e) { e.Init(u, 0.5f, 1, 0.2f, 2); });
         },
         {17.5f, 27.5f, 0, 0.5f, 8, 0.25f}},
        {"blessing",
         [](BaseUnit* u) {
             // Here each end grows by its own half: 10 to 15 and 20 to 30.
             Lay<BonusAtkEffect>(BONUS_ATK_PERCENT, u, [&](auto& e) { e.SetData(0.5f, 2, u); });
         },
         {15, 30, 0, 1, 10, 0.25f}},
        {"harder",
         [](BaseUnit* u) {
             // Taking 15 away leaves 5 of 20, but the lower end stops at 1 instead of falling to
             // -5.
             Lay<BuffDamageZanniaSkill1>(INCREASE_DAMAGE_ZANNIA, u,
                                         [&](auto& e) { e.SetAttackDamageChange(-15, 2, u); });
         },
         {1, 5, 0, 1, 10, 0.25f}},
        {"harder and faster",
         [](BaseUnit* u) {
             Lay<BuffZanniaSkill2>(BUFF_ZANNIA_SKILL2, u, [&](auto& e) { e.SetData(3, 2, 2, u); });
         },
         {13, 23, 0, 0.1667f, 10, 0.25f}},
        {"fury",
         [](BaseUnit* u) {
             // Damage and crit chance both double, which is why the unit needs a crit chance above
             // 0 for it to show.
             Lay<AsuraGodFury>(ASURA_GOD_SKILL2_AURA, u, [&](auto& e) { e.InitDataAura(u, 2, 1, 1); });
         },
         {20, 40, 0, 1, 10, 0.5f}},
        {"armour",
         [this](BaseUnit* u) { Bare<ArmorUpEffect>().Init(u, 2, 5, 5); },
         {10, 20, 0, 1, 15, 0.25f}},
    };
    for (const auto& c : cases) {
        BaseUnit& unit = Make();
        unit.myType = {UnitType::BOSS};  // buffs keep their whole time
        unit.critChance = 0.25f;
        const Stats before = statsOf(unit);
        c.lay(&unit);
        // Every row lays its buff for 2 s, so the checks fall at 1.9 s, just before the end, and
        // at 2.1 s, just after it.
        Run(1.9f);
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_NEAR(statsOf(unit)[i], c.during[i], 1e-4f) << c.name << i;
        Run(0.2f);
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_NEAR(statsOf(unit)[i], before[i], 1e-4f) << c.name << i;
    }
}

// Lays four random effects on a unit, 0.1 s apart, so that they overlap and end in mixed order,
// sometimes with a death in between. An effect that gives back a remembered value instead of its
// own share would leave a difference here.
TEST_F(EffectsTest, InWhateverOrderTheyComeAndGoNothingIsLeft) {
    BaseUnit& other = Make();
    const std::function<void(BaseUnit*, float)> layings[] = {
        [](BaseUnit* u, float t) { SkillKit::Slow(u, 50, t); },
        [](BaseUnit* u, float t) { SkillKit::Slow(u, 100, t, SLOW_GLACIA); },
        [](BaseUnit* u, float t) { SkillKit::Freeze(u, t); },
        [](BaseUnit* u, float t) { SkillKit::Stun(u, t); },
        [](BaseUnit* u, float t) { SkillKit::Raise(u, StatType::DAMAGE, 10, t); },
        [](BaseUnit* u, float t) {
            SkillKit::LowerByPart(u, StatType::DAMAGE, 0.9f, t, {.kind = EFFECT_TYPE::REDUCE_DAMAGE});
        },
        [](BaseUnit* u, float t) { SkillKit::RaiseByPart(u, StatType::ATTACK_SPEED, 3, t); },
        [](BaseUnit* u, float t) { SkillKit::Lower(u, StatType::ATTACK_SPEED, 2, t); },
        [](BaseUnit* u, float t) { SkillKit::LowerByPart(u, StatType::MOVE_SPEED, 0.9f, t); },
        [](BaseUnit* u, float t) { SkillKit::LowerByPart(u, StatType::ARMOR, 1, t); },
        [](BaseUnit* u, float t) {
            SkillKit::Poison(u, 1, t, nullptr, {.slower = 0.5f, .slowerAttacks = 1});
        },
        [](BaseUnit* u, float t) {
            Lay<BerserkEffect>(BUFF_DAMAGE, u, [&](auto& e) { e.Init(u, 1, 2, 0.2f, t); });
        },
        [](BaseUnit* u, float t) {
            Lay<BuffZanniaSkill2>(BUFF_ZANNIA_SKILL2, u, [&](auto& e) { e.SetData(20, 2, t, u); });
        },
        [](BaseUnit* u, float t) {
            Lay<class LuciusCompanionBuff>(EffectIdConstants::LuciusCompanionBuff, u,
                                           [&](auto& e) { e.SetAffectData(30, 5, 5, nullptr, u, t); });
        },
        [&](BaseUnit* u, float t) {
            // The mark works both ways: here the other unit steals from this one, and in the next
            // entry this one steals, so its numbers also change through an effect that sits on
            // somebody else.
            Lay<AldrychMark>(ALDRYCH_MARK, u, [&](auto& e) { e.InitMark(&other, u, 0.5f, t); });
        },
        [&](BaseUnit* u, float t) {
            Lay<AldrychMark>(ALDRYCH_MARK, &other, [&](auto& e) { e.InitMark(u, &other, 0.5f, t); });
        },
    };
    constexpr int kKinds = static_cast<int>(std::size(layings));
    // The stun flag is turned into a float so that it can be compared along with the rest.
    auto statsOf = [](const BaseUnit& u) -> std::vector<float> {
        return {u.minDamage,  u.maxDamage,           u.minRangedDamage, u.maxRangedDamage,
                u.attackTime, u.moveSpeed,           u.armor,           u.resistance,
                u.critChance, u.GetAnimationSpeed(), 1.0f * u.isStunned};
    };
    // The seed is fixed, so a failing round comes back in the next run.
    Random dice(1);
    for (int round = 0; round < 1000; ++round) {
        BaseUnit& unit = Make();
        // Gives the unit an animation speed of its own, which is one of the numbers compared.
        unit.myAnim = &unit.Object().Add<SpriteAnimator>();
        unit.minRangedDamageInit = unit.maxRangedDamageInit = 30;
        // Enough health that poison cannot kill by itself; the only deaths are the blows of 2e6
        // below. Init has to follow, as it turns the starting values into current ones.
        unit.maxHealth = 1e6f;
        unit.Init();
        const std::vector<float> before = statsOf(unit);
        std::string order;
        for (int i = 0; i < 4; ++i) {
            // The upper bound is left out, so kind stays a valid index and tenths runs from 1 to
            // 5.
            const int kind = RandomUtils::Range(0, kKinds, dice);
            const int tenths = RandomUtils::Range(1, 6, dice);
            order += fmt::format(" {} for 0.{} s,", kind, tenths);
            layings[kind](&unit, 0.1f * static_cast<float>(tenths));
            Run(0.1f);
            if (RandomUtils::Range(0, 5, dice) == 0) {
                unit.EventGetAttacked(Blow(2e6f, unit, nullptr, DamageType::DIRECT));
                // Half of the dead are revived at once and half after a short run, so effects must
                // cope with a return both before and after the world has moved on.
                if (RandomUtils::Range(0, 2, dice) == 0) Run(0.05f);
                unit.Init();
                order += " killed,";
            }
            // Holds in the middle of the pile too: even with damage lowered by 0.9 and attacks
            // slowed, neither value may reach 0.
            EXPECT_GT(std::min(unit.minDamage, unit.minRangedDamage), 0) << order;
            EXPECT_GT(unit.attackTime, 0) << order;
        }
        // The longest effect lasts 0.5 s, so 0.6 s outlasts even the one laid last, also on the
        // other unit, which is kept for all rounds.
        Run(0.6f);
        EXPECT_TRUE(unit.myEffects.empty()) << order;
        for (size_t i = 0; i < before.size(); ++i)
            EXPECT_NEAR(statsOf(unit)[i], before[i], 1e-3f) << i << order;
        unit.Object().Destroy();
        // One broken order is enough to read; the remaining rounds would only repeat it.
        if (HasFailure()) return;
    }
}

TEST_F(EffectsTest, TheEarthDragonHealsShieldsAndHardens) {
    BaseUnit& unit = Make();
    unit.health = 970;
    // Of the 100 offered, 30 fill the health from 970 to 1000 and the remaining 70 become a
    // shield.
    const auto care = Lay<EarthDragonBuffEffect>(
        EARTH_DRAGON_BUFF_EFFECT, &unit, [&](auto& e) { e.SetData(&unit, nullptr, 100, 10, 0, 2, 3, 0.2f); });
    // After each attack of the dragon: what it offers of armour, and what the unit has then.
    const std::array<float, 3> attacks[] = {{10, 20, 70}, {5, 30, 170}, {20, 70, 270}, {20, 70, 270}};
    // Armour is the own 10 plus the best offer so far times the number of attacks, counted up to
    // three: 10 + 10, then 10 + 2 * 10 as the offer of 5 is worse, then 10 + 3 * 20. The fourth
    // attack adds neither armour nor shield.
    for (const auto& [offered, armor, shield] : attacks) {
        // The first attack is the laying itself, so only the later ones call Buff.
        if (shield > 70) care->Buff(2, 100, offered, 0);
        Run(0.4f);
        EXPECT_EQ(unit.health, 1000);
        EXPECT_EQ(unit.armor, armor);
        EXPECT_EQ(unit.ShieldLeft(), shield);
    }
    // Each attack starts the 2 s again. The last one was 0.4 s ago, so the armour still holds at
    // 1.9 s and is gone at 2.1 s.
    Run(1.5f);
    EXPECT_EQ(unit.armor, 70);
    Run(0.2f);
    EXPECT_EQ(unit.armor, 10);
    EXPECT_TRUE(unit.myEffects.empty());
    // The effect has left the unit, but its object lingers for up to another second.
    EXPECT_TRUE(care);
    Run(1);
    EXPECT_FALSE(care);
}

TEST_F(EffectsTest, StolenDamageGoesBackToTheLiving) {
    struct {
        const char* name;
        std::function<void(BaseUnit&, BaseUnit&)> happens;
        float ownerHealth, victimDamage;
    } cases[] = {
        {"its time is over", [](BaseUnit&, BaseUnit&) {}, 500, 20},
        {"the victim dies", [](BaseUnit&, BaseUnit& victim) { Kill(victim); }, 504, 16},
        {"the owner dies and is back", [](BaseUnit& owner, BaseUnit&) { Kill(owner), owner.Init(); }, 1000,
         20},
    };
    for (const auto& c : cases) {
        BaseUnit &owner = Make(), &victim = Make();
        owner.minRangedDamageInit = owner.maxRangedDamageInit = 30;
        owner.Init();
        // Set after Init, which fills the health up again, as the 1000 in the last row shows.
        owner.health = 500;
        Lay<AldrychMark>(ALDRYCH_MARK, &victim, [&](auto& mark) { mark.InitMark(&owner, &victim, 0.2f, 1); });
        // A fifth of the victim's 10 to 20 is 2 to 4. It is added to the ranged damage as well, so
        // 30 and 30 become 32 and 34.
        EXPECT_EQ(DamagesOf(owner), (Damages{12, 24, 32, 34})) << c.name;
        EXPECT_EQ(victim.maxDamage, 16) << c.name;
        c.happens(owner, victim);
        Run(1.1f);
        EXPECT_EQ(DamagesOf(owner), (Damages{10, 20, 30, 30})) << c.name;
        EXPECT_EQ(owner.health, c.ownerHealth) << c.name;
        // A dead victim does not get its share back and stays at 16; a living one is at 20 again,
        // even if the owner died.
        EXPECT_EQ(victim.maxDamage, c.victimDamage) << c.name;
    }
}

TEST_F(EffectsTest, DebuffsAreKeptOffForATime) {
    auto cleanse = [this](BaseUnit* unit, int priority) {
        auto& effect = Bare<CleanseEffect>();
        effect.priority = priority;
        effect.SetData(1, {}, unit, 1, false);
        effect.Init();
    };
    struct {
        const char* name;
        std::function<void(BaseUnit*)> protect;
        // Whether a slow laid before the protection outlives it. Immunity only refuses what is
        // new, while the other three also clear what is there.
        bool keepsTheOld;
    } cases[] = {
        {"immunity", [](BaseUnit* unit) { Lay<AntiDebuffEffect>(IMMUNE_EFFECT, unit, 1); }, true},
        {"cleanse", [&](BaseUnit* unit) { cleanse(unit, 0); }, false},
        {"a refused cleanse", [&](BaseUnit* unit) { cleanse(unit, 1), cleanse(unit, 0); }, false},
        {"zone",
         [this](BaseUnit*) {
             auto& zone = UtcOffset<RemoveDebuff>();
             zone.SetData(1, 1, LayerConstants::ALLY_ONLY, {});
             zone.Init();
         },
         false},
    };
    for (const auto& c : cases) {
        BaseUnit& unit = MakeAlly({});
        // Lasts 9 s, so if it is missing after 0.6 s it was removed and did not simply run out.
        const auto old = SkillKit::Slow(&unit, 50, 9);
        c.protect(&unit);
        Run(0.3f);
        // Comes 0.3 s after the protection began and must stay open to a stun, even on the same
        // spot as the zone.
        BaseUnit& late = MakeAlly({});
        Run(0.3f);
        EXPECT_EQ(static_cast<bool>(old), c.keepsTheOld) << c.name;
        EXPECT_FALSE(SkillKit::Stun(&unit, 1)) << c.name;
        for (const EFFECT_TYPE type : {EFFECT_TYPE::TAUNT, EFFECT_TYPE::MARK}) {
            auto& effect = Bare<DynamicEffect>();
            effect.myType = type;
            effect.SetData(1, {}, &unit, 1, false);
            effect.Init();
            EXPECT_FALSE(effect.IsAttached()) << c.name;
        }
        EXPECT_TRUE(SkillKit::Stun(&late, 1)) << c.name;
        EXPECT_TRUE(SkillKit::Heal(&unit, 1)) << c.name;
        EXPECT_TRUE(SkillKit::LowerByPart(&unit, StatType::ATTACK_SPEED, 1, 1, {.ignoresDebuffRules = true}))
            << c.name;
        // Now 1.4 s have passed and the protection of 1 s is over.
        Run(0.8f);
        EXPECT_TRUE(SkillKit::Stun(&unit, 1)) << c.name;
    }
}

TEST_F(EffectsTest, HealsOfOneMomentAllArrive) {
    BaseUnit& unit = Make();
    unit.health = 500;
    // The three must add up and not replace each other, 500 + 30 + 12, and the heal of 0 must not
    // stay behind on the unit.
    for (float health : {30.0f, 12.0f, 0.0f}) SkillKit::Heal(&unit, health);
    Run(2);
    EXPECT_EQ(unit.health, 542);
    EXPECT_TRUE(unit.myEffects.empty());
}

TEST_F(EffectsTest, ASlowOfMoreThanAllStopsAndGivesBackTheSpeed) {
    BaseUnit& unit = Make();
    const float speed = unit.moveSpeed = 2;
    // Taken literally, 150 percent off 2 would be -1. The speed stops at 0, and the end must still
    // give back exactly 2.
    SkillKit::Slow(&unit, 150, 1);
    EXPECT_EQ(unit.moveSpeed, 0);
    Run(1.2f);
    EXPECT_EQ(unit.moveSpeed, speed);
}

TEST_F(EffectsTest, NoHealingTakesHoldUnderTheDarkMark) {
    BaseUnit& unit = Make();
    Lay<AntiHealingEffect>(DarkBishopMark, &unit, 1);
    EXPECT_FALSE(SkillKit::Heal(&unit, 5));
    EXPECT_TRUE(SkillKit::Shield(&unit, 5, 1));
    Run(1.1f);
    EXPECT_TRUE(SkillKit::Heal(&unit, 5));
}

TEST_F(EffectsTest, AHardeningZoneLeavesAtLeastTheOwnArmour) {
    BaseUnit& unit = MakeAlly({});
    // Below the own 10 on purpose. The zone lifts it to 12, and taking 10 away again would leave
    // 2, but the unit ends with its own 10.
    unit.armor = 2;
    int ends = 0;
    auto& zone = UtcOffset<CircleBuff>();
    zone.SetData(1, 1, 10, 0, LayerConstants::ALLY_ONLY, {}, {nullptr, "test", [&] { ++ends; }});
    zone.Init();
    Run(1);
    EXPECT_EQ(unit.armor, 12);
    Run(0.3f);
    EXPECT_EQ(unit.armor, 10);
    EXPECT_EQ(ends, 1);
    EXPECT_TRUE(zone.isInPool);
}

TEST_F(EffectsTest, EachDrainLastsUntilItsHeroIsGone) {
    BaseUnit &lord = Make(), &dying = Make(), &leaving = Make(), &staying = Make();
    lord.health = 100;
    auto link = [&](BaseUnit& hero) {
        return Lay<PaleCountLifeSteal>(ENEMY_27_LIFE_STEAL, &lord,
                                       [&](auto& e) { e.SetHealingData(&lord, &hero, 10, 3, 1, nullptr); });
    };
    const auto first = link(dying), second = link(leaving), third = link(staying);
    Run(0.5f);
    Kill(dying);
    second->ForceExpire();
    Run(0.2f);
    EXPECT_FALSE(first);
    EXPECT_FALSE(second);
    EXPECT_TRUE(third);
    Run(4);
    // All three heroes are drained of 10 once before two links end, and the third twice more: five
    // times 10 on top of 100.
    EXPECT_EQ(lord.health, 150);
    EXPECT_EQ(leaving.health, 990);
    EXPECT_EQ(staying.health, 970);
    EXPECT_FALSE(third);
}

TEST_F(EffectsTest, TheDarkShieldGoesWhenItIsUsedUp) {
    BaseUnit& unit = Make();
    const auto shield =
        Lay<PaleCountShield>(ENEMY_27_SHIELD, &unit, [&](auto& e) { e.SetShield(200, 9, &unit); });
    // The shield takes 200 of the 250 and the other 50 reach the health. It was laid for 9 s, so
    // only the blow can have ended it.
    unit.EventGetAttacked(Blow(250, unit, nullptr, DamageType::DIRECT));
    Run(0.05f);
    EXPECT_FALSE(shield);
    EXPECT_EQ(unit.health, 950);
}

TEST_F(EffectsTest, WhoeverIsOnPoisonedGroundAtItsEndHasLeftIt) {
    BaseUnit& unit = MakeEnemy({});
    std::string told;
    auto tell = [&](const char* word) {
        // The word is captured by value, since the callback is used after tell has returned.
        return Callback<BaseUnit*>(nullptr, word,
                                   [&, word](BaseUnit* who) { told += who == &unit ? word : "?"; });
    };
    // The unit never moves, so each "out" comes from the end of the effect. The second use shows
    // that nothing of the first is left over.
    for (int use = 0; use < 2; ++use) {
        effects->TakeEffect<EffectPoisonEarthDragon>(EARTH_DRAGON_POISON_EFFECT)
            ->InitEffect(tell("in "), tell("out "), 1);
        Run(1.2f);
    }
    EXPECT_EQ(told, "in out in out ");
}

TEST_F(EffectsTest, ExtraTimeIsHandedOverAndGoneThen) {
    BaseUnit& boss = Make();
    boss.myType = {UnitType::BOSS};
    auto& extra = Bare<ExtendExistTimeEffect>();
    extra.SetData(2, 7, {}, &boss);
    extra.Init();
    // Later than half of the 2 s, so a halved effect would be gone by now.
    Run(1.5f);
    EXPECT_TRUE(extra.IsAttached());  // a buff, whose time no boss halves
    EXPECT_EQ(extra.Use(), 7);
    EXPECT_TRUE(boss.myEffects.empty());
    EXPECT_TRUE(extra.isInPool);
}

TEST_F(EffectsTest, ABubbleSpeaksOnItsSideForItsTime) {
    auto& bubble = Bare<DialogEffect>();
    SceneObject& look = bubble.Object().AddChild("look");
    bubble.myRenderer = &look.Add<SpriteRenderer>();
    bubble.myText = &look.Add<Label>();
    // Switched off while the animator gets its name, so that it is already set when the object
    // wakes.
    look.SetActive(false);
    bubble.myAnim = &look.Add<SpriteAnimator>();
    bubble.myAnim->animator = "bob";
    look.SetActive(true);
    const Color red{1, 0, 0, 1}, blue{0, 0, 1, 1};
    bubble.Init({3, 4}, "Halt!", DialogEffect::DIALOG_POSITION::BOTTOM_LEFT, red, blue, 1);
    Run(0.9f);
    EXPECT_EQ(bubble.myText->Text(), "Halt!");
    EXPECT_EQ(bubble.myAnim->GetFloat("pos"), 2);
    EXPECT_EQ(bubble.myRenderer->color, red);
    EXPECT_EQ(bubble.myText->color, blue);
    EXPECT_FALSE(bubble.isInPool);
    Run(0.2f);
    EXPECT_TRUE(bubble.isInPool);
}

TEST_F(EffectsTest, TheWatchOfAnAreaComplainsOfAllThatHappens) {
    std::string told;
    // The listener writes into a local string, so the former one must be back before the test
    // ends.
    const auto before =
        std::exchange(Log::listener, [&](Log::Level, std::string_view line) { told += line; });
    SceneObject& object = world.Create("watch");
    object.layer = LayerConstants::ENEMY_ONLY;
    object.Add<CircleArea>();
    object.Add<TriggerExitOnDisable>();
    BaseUnit& unit = MakeEnemy({});
    Run(0.1f);
    unit.SetPosition({9, 0});
    Run(0.1f);
    object.SetActive(false);
    Log::listener = before;
    EXPECT_EQ(told, "[Trigger] entered[Trigger] left[Trigger] switched off");
}

TEST_F(EffectsTest, LightningLeapsAlongAndStartsNoFurtherChain) {
    BaseUnit& god = Make();
    std::vector<BaseUnit*> row;
    // The whole row is 1.2 long and lies within the range of 3, so those who stay unhurt were not
    // out of reach.
    for (int i = 0; i < 5; ++i) row.push_back(&MakeAlly({0.3f * static_cast<float>(i), 0}));
    Lay<JupiterGodSkill2Aura>(JUPITER_GOD_SKILL2_AURA, &god, [&](auto& aura) {
        aura.InitDataAura(&god, 9, 1, {.chance = 1, .damage = 0.5f, .leaps = 3, .range = 3});
    });
    EXPECT_EQ(god.attackTime, 0.5f);
    god.EventAttack({100, DamageType::MAGIC, AttackType::AOE, &god, row[0]});
    god.EventAttack({100, DamageType::MAGIC, AttackType::RANGED, &god, row[0]});
    Run(3);
    std::vector<float> health;
    for (const BaseUnit* unit : row) health.push_back(unit->health);
    // Lightning does half of a blow of 100. Two neighbours lose 50 and nobody loses it twice, as
    // would happen if its own hits set off more.
    EXPECT_EQ(health, (std::vector<float>{800, 1000, 950, 950, 1000}));
}

}  // namespace
