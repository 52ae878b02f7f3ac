/*
 * Plays out the skills of a hero who fights either on foot or riding, and then the change between
 * the two. Small helpers set the stance, stop his own attacks and reach into a skill's rider or
 * foot half, where the waits are kept apart. The scenarios go through CheckHeroSkills, with
 * separate rows for the two halves of a skill. The remaining tests cover what can go wrong between
 * states: a change that is interrupted, orders given during a cast, a cast that finds nobody, a
 * foe without a lane, and the arena.
 */
#include "battle/heroes/roster/reinhard_stance_skills.h"

#include "battle/effects/skill_kit.h"
#include "battle/flow/battle_mode.h"
#include "battle/flow/game_play_utils.h"
#include "battle/heroes/hero_field.h"
#include "battle/units/range_detectors.h"
#include "engine/animation/puppet.h"

namespace {

// The change is ordered through a static event and takes some time to play out, so the field runs
// on before the caller goes ahead.
void MountReinhard(HeroField& field) { Reinhard::EventChangeStateHero(true), field.Run(0.7f); }
// So that only what a test casts hits anybody.
void BlindReinhard(BaseHero& hero) { hero.SetDetectingEnemies(false); }
// The cast is to a reference, so a skill that has no two halves throws here instead of yielding a
// null pointer.
BaseSkillHero& StanceSkill(BaseSkillHero& main, bool isRider) {
    auto& both = dynamic_cast<ReinhardSkillMain&>(main);
    return isRider ? *both._skillRider : *both._skillOnFoot;
}

void ReinhardShootsThrough(const Learned& x) {
    BlindReinhard(x.hero);
    BaseEnemy &first = x.field.Foe({2, 0.5f}), &second = x.field.Foe({5, 0.5f});
    BaseEnemy &beyond = x.field.Foe({8, 0.5f}), &aside = x.field.Foe({3, 2.5f});
    // Armour of its own makes the share of armour in the damage visible.
    second.armor = 40;
    // A far place is only a direction.
    x.hero.OrderSkill(x.hero.FirePoint() + Vec2{9, 0}, nullptr);
    EXPECT_NEAR(x.skill.CooldownRemain(), x.Number("cooldown"), 0.01f);
    EXPECT_EQ(x.skill.GetSkillButtonData().stack, x.Number("stack"));
    x.field.Run(2);
    // Each foe in the line is hit three times, and the third hit adds a share of its greatest
    // health. With 50 damage, 50% of 40 armour and 5% of 1000 health, the second hit does 70 and
    // the third 120.
    for (BaseEnemy* enemy : {&first, &second}) {
        const auto hits = x.field.BlowsOn(*enemy, AttackType::MELEE);
        ASSERT_EQ(hits.size(), 3u);
        const float plain = x.Number("damage") + enemy->armor * x.Share("armor_percent");
        EXPECT_FLOAT_EQ(hits[1].damage, plain);
        EXPECT_FLOAT_EQ(hits[2].damage, plain + enemy->maxHealth * x.Share("hp_percent"));
    }
    for (BaseEnemy* enemy : {&beyond, &aside}) EXPECT_EQ(enemy->health, enemy->maxHealth);
}

void ReinhardIsTough(const Learned& x) {
    BaseHero& mate = x.field.Call(HeroType::Lucius, {}, {-3, 0});
    for (bool isRider : {false, true}) {
        Reinhard::EventChangeStateHero(isRider);
        // The second stance must start from full health, or the blow of the first would still show
        // in the result.
        x.hero.health = x.hero.maxHealth;
        // The blow is far beyond his health, but only a fixed share may be lost to it: with a
        // share of 30% he is left at 70%.
        HeroField::Hurt(x.hero, 1e6f);
        EXPECT_NEAR(1 - x.hero.HealthPercent(), x.Share(isRider ? "ratio_rider" : "ratio_landing"), 0.001f);
        // Riding raises armour and being on foot raises resistance. The member pointer lets the
        // same lines check either one, on him and on his mate.
        float BaseUnit::*const stat = isRider ? &BaseUnit::armor : &BaseUnit::resistance;
        const float own = x.hero.*stat, gain = x.Number(isRider ? "armor_increase" : "resistance_increase");
        // The ceiling is reckoned from his own stat, and it is the limit for the mate as well.
        const float ceiling = own + x.Number(isRider ? "maximum_armor" : "maximum_resistance");
        // The mate starts one and a half gains under the ceiling. The first kill fits, the second
        // would overshoot and is not given even in part: with a gain of 4 and a ceiling of 50 it
        // goes from 44 to 48 and stays there.
        mate.*stat = ceiling - gain * 1.5f;
        for (int kill = 0; kill < 2; ++kill) {
            BaseEnemy& victim = x.field.Foe({0, 6});
            // The victim is struck in his name, so the kill is counted as his.
            victim.EventGetAttacked({1e9f, DamageType::DIRECT, AttackType::OTHER, &x.hero, &victim});
        }
        EXPECT_FLOAT_EQ(x.hero.*stat, own + 2 * gain);
        EXPECT_FLOAT_EQ(mate.*stat, ceiling - gain / 2);
    }
    // A knock-out is the exception to the limit on a single blow: it must kill him outright.
    x.hero.EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::OTHER, nullptr, &x.hero});
    EXPECT_TRUE(x.hero.isDead);
}

void ReinhardsDragonSpits(const Learned& x) {
    BlindReinhard(x.hero);
    MountReinhard(x.field);
    x.skill.CastByItself();
    x.field.Run(1);  // it waits for somebody
    BaseEnemy& aim = x.field.Foe({2.5f, 0});
    x.field.Run(0.1f);
    // The cast was given a second before anybody came. A nearly full wait shows that it starts
    // when a target is found.
    EXPECT_NEAR(StanceSkill(x.skill, true).CooldownRemain(), x.Number("cooldown_rider"), 0.1f);
    BaseEnemy &beside = x.field.Foe({2.8f, -0.7f}), &apart = x.field.Foe({5, 0});
    ASSERT_TRUE(x.field.RunUntil([&] { return beside.health < beside.maxHealth; }, 2));
    const Hit burst = x.field.BlowsOn(aim, AttackType::AOE).at(0);
    EXPECT_FLOAT_EQ(burst.damage, x.Number("damage_magic") + x.hero.armor * x.Share("percent_convert_armor"));
    EXPECT_EQ(burst.damageType, DamageType::MAGIC);
    // The blow of 10 brings the foe to exactly 1000, so whatever is missing below that is the
    // extra. The mark's share is then expected of those 1000 that are left after the blow.
    auto extraOn = [&](BaseEnemy& enemy) {
        enemy.health = 1010;
        x.hero.EventAttack({10, DamageType::DIRECT, AttackType::RANGED, &x.hero, &enemy});
        return 1000 - enemy.health;
    };
    // The mark is tried 0.1 s before its end and again 0.1 s after it. The foe out of reach of the
    // burst must never have got one.
    x.field.Run(x.Number("mark_time") - 0.1f);
    EXPECT_NEAR(extraOn(beside), 1000 * x.Share("hp_percent_rider"), 0.01f);
    EXPECT_EQ(extraOn(apart), 0);
    x.field.Run(0.2f);
    EXPECT_EQ(extraOn(beside), 0);
}

void ReinhardsDragonBurnsTheRoad(const Learned& x) {
    BlindReinhard(x.hero);
    BaseSkillHero& flight = StanceSkill(x.skill, false);
    // Unlike the riding half, which waits for somebody, this one must not be spent while there is
    // nobody.
    x.skill.CastByItself();
    EXPECT_TRUE(flight.IsReady) << "there is nobody to fly at";
    BaseEnemy& enemy = x.field.Stand(2);
    // Puts the foe exactly on a point of its own lane, as the fire burns along the road.
    enemy.SetPosition(enemy.ownLane->points.at(static_cast<size_t>(enemy.currentPoint)));
    x.skill.CastByItself();
    ASSERT_TRUE(x.field.RunUntil([&] { return enemy.health < enemy.maxHealth; }, 20));
    EXPECT_FLOAT_EQ(x.field.blows.at(0).damage, enemy.maxHealth * x.Share("hp_percent_landing"));
    // The plain 3 brings the foe to 1000, so the result is only what the burning adds. A physical
    // blow gets the extra even without an attacker, a direct one gets none even from the hero.
    auto extraOf = [&](DamageType type, BaseUnit* attacker) {
        enemy.health = 1003;
        enemy.EventGetAttacked({3, type, AttackType::OTHER, attacker, &enemy});
        return 1000 - enemy.health;
    };
    EXPECT_NEAR(extraOf(DamageType::PHYSICAL, nullptr), x.hero.resistance * x.Share("ratio"), 0.01f);
    EXPECT_EQ(extraOf(DamageType::DIRECT, &x.hero), 0);
    x.field.Run(x.Number("burn_time") + 0.5f);
    EXPECT_EQ(extraOf(DamageType::PHYSICAL, nullptr), 0);
    // The first tick finds nobody yet.
    const auto ticks = std::ranges::count_if(x.field.blows, [](const Hit& hit) { return hit.damage != 3; });
    // The blows of 3 are the test's own and are left out of the count. With 4 s of fire and a tick
    // each 0.5 s there are 8 ticks, of which 7 strike. Rounding keeps a quotient such as 7.9999
    // from losing a tick.
    EXPECT_EQ(ticks, std::lround(x.Number("burn_time") / x.Number("duration")) - 1);
    EXPECT_FALSE(flight.IsReady);
    // The skill is spent by now, but its wait begins only later. The run stops at the first moment
    // it is above 0, where it must still be nearly full.
    ASSERT_TRUE(x.field.RunUntil([&] { return flight.CooldownRemain() > 0; }, 20));
    EXPECT_NEAR(flight.CooldownRemain(), x.Number("cooldown_landing"), 0.1f);
}

void ReinhardDives(const Learned& x) {
    BlindReinhard(x.hero);
    MountReinhard(x.field);
    BaseTower& tower = x.field.Build(TowerType::Barrack, 0);
    const float plain = tower.critChance;
    BaseEnemy &near = x.field.Foe({1.8f, 0}), &behind = x.field.Foe({2.4f, 0}), &apart = x.field.Foe({5, 0});
    // The dive adds a share of the health that is missing, so the foe has to lack a known amount.
    behind.health -= 1000;
    x.field.Run(0.05f);
    x.skill.CastByItself();
    EXPECT_NEAR(StanceSkill(x.skill, true).CooldownRemain(), x.Number("cooldown_rider"), 0.01f);
    ASSERT_TRUE(x.field.RunUntil([&] { return near.isStunned; }, 1));
    EXPECT_FLOAT_EQ(x.field.BlowsOn(behind, AttackType::AOE).at(0).damage,
                    x.Number("damage_rider") + 1000 * x.Share("hp_percent_rider"));
    EXPECT_FALSE(apart.isStunned);
    // He does not land on the foe itself but three quarters of the way to it, at 1.35 of 1.8.
    EXPECT_NEAR(x.hero.Position().x - x.field.spot.x, 1.8f * 0.75f, 0.1f);
    x.field.Run(x.Number("stun_time") - 0.1f);
    EXPECT_TRUE(behind.isStunned);
    x.field.Run(0.2f);
    EXPECT_FALSE(behind.isStunned);
    // Built while the effect lasts, this tower must get the bonus too. Two foes were struck, and
    // the bonus is twice the share.
    BaseTower& late = x.field.Build(TowerType::Barrack, 0);
    for (BaseTower* each : {&tower, &late})
        EXPECT_NEAR(each->critChance, plain + 2 * x.Share("increase_crit_rate"), 1e-5f);
    // This leads to 0.1 s past the end of the effect, counted from the dive. The later tower loses
    // the bonus at the same time and gets no duration of its own.
    x.field.Run(x.Number("effect_duration") - x.Number("stun_time"));
    for (BaseTower* each : {&tower, &late}) EXPECT_NEAR(each->critChance, plain, 1e-5f);
}

void ReinhardCleaves(const Learned& x) {
    BlindReinhard(x.hero);
    BaseSkillHero& volley = *x.hero.skillModule->GetSkill(0);
    // A second skill is learned only so that there is a wait which kills can cut.
    volley.Learn(0);
    BaseEnemy &soon = x.field.Foe({1, 0}), &late = x.field.Foe({-1, 0}), &apart = x.field.Foe({3, 0});
    soon.health -= 1000;
    x.field.Run(0.05f);
    x.skill.CastByItself();
    EXPECT_NEAR(StanceSkill(x.skill, false).CooldownRemain(), x.Number("cooldown_landing"), 0.01f);
    x.field.Run(0.4f + x.Number("duration"));
    EXPECT_FLOAT_EQ(x.field.BlowsOn(soon, AttackType::MELEE).at(0).damage,
                    x.Number("damage_landing") + 1000 * x.Share("hp_percent_landing"));
    EXPECT_EQ(apart.health, apart.maxHealth);
    const float wait = volley.tableCooldown;
    // The time for kills has run out here, so this death cuts nothing. The other foe dies within
    // the time of the second cast, and the final check allows for exactly one cut.
    Battlefield::Kill(soon);
    x.skill.CastByItself();
    x.field.Run(1);
    EXPECT_EQ(x.field.BlowsOn(late, AttackType::MELEE).size(), 1u) << "who has stayed is not struck again";
    Battlefield::Kill(late);
    EXPECT_FLOAT_EQ(volley.tableCooldown, wait - x.Number("mark_time"));
}

}  // namespace

TEST(Reinhard, HisSkillsDoWhatTheirTablesSay) {
    // The last two skills have two rows each, because their riding and foot halves do different
    // things and take their numbers from different parameters.
    CheckHeroSkills(
        HeroType::Reinhard,
        {{0,
          ReinhardShootsThrough,
          {"{damage} damage and {armor_percent}%", "in {count} adds {hp_percent}%", "{stack} in the quiver"}},
         {1,
          ReinhardIsTough,
          {"{ratio_rider}% of his health riding, {ratio_landing}%",
           "{armor_increase} armour, up to {maximum_armor} above his own",
           "{resistance_increase} resistance, up to {maximum_resistance} above his own"}},
         {2,
          ReinhardsDragonSpits,
          {"Riding, every {cooldown_rider} s: {damage_magic} magic damage and {percent_convert_armor}%",
           "{hp_percent_rider}% of health a hit for {mark_time} s"}},
         {2,
          ReinhardsDragonBurnsTheRoad,
          {"On foot, every {cooldown_landing} s: fire for {burn_time} s",
           "{hp_percent_landing}% of health each {duration} s, and {ratio}%"}},
         {3,
          ReinhardDives,
          {"Riding, every {cooldown_rider} s: dives for {damage_rider} and {hp_percent_rider}%",
           "stuns {stun_time} s", "{increase_crit_rate}% critical hits for {effect_duration} s"}},
         {3,
          ReinhardCleaves,
          {"On foot, every {cooldown_landing} s: {damage_landing} and {hp_percent_landing}%",
           "each kill in {duration} s cuts waits by {mark_time} s"}}});
}

TEST(Reinhard, AChangeOfStanceCanBeDisturbed) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Reinhard);
    // A short revival fits into the 2 s that pass after each disturbance, as do the stun and the
    // silence of 1 s.
    hero.timeRevive = 1;
    const Vec2 away = field.Road(-2);
    const std::function<void()> disturbances[] = {
        [&] { Battlefield::Kill(hero); }, [&] { SkillKit::Stun(&hero, 1); },
        [&] { SkillKit::Silence(&hero, 1); }, [&] { hero.SendTo(away); }};
    for (const auto& disturb : disturbances)
        for (bool isRider : {true, false}) {
            Reinhard::EventChangeStateHero(isRider);
            // He counts as flying, or no longer so, as soon as the change is ordered, not when it
            // has played out.
            EXPECT_EQ(hero.IsType(UnitType::FLY), isRider);
            field.Run(0.2f);
            // This falls into the middle of the change. The checks after it make sure that the
            // look and the health bar end up as the ordered stance wants them.
            disturb();
            field.Run(2);
            EXPECT_EQ(hero.myAnimSkeleton->Skin(), isRider ? "reinhard_rider" : "reinhard");
            EXPECT_TRUE(hero.healthBar->healthBarFrame->IsActive());
            // One of the disturbances sends him away, and the foe is placed relative to the spot,
            // so he has to return first.
            hero.SendTo(field.spot);
            EXPECT_TRUE(field.RunUntil([&] { return Distance(hero.Position(), field.spot) < 0.01f; }, 4));
            BaseEnemy& foe = field.Foe({0.8f, 0});
            // Blows from earlier rounds would otherwise be read as his first one in this stance.
            field.blows.clear();
            ASSERT_TRUE(field.RunUntil([&] { return foe.health < foe.maxHealth; }, 3));
            if (isRider) {
                EXPECT_EQ(field.blows.at(0).attackType, AttackType::RANGED);
            }
            foe.ReturnEnemy();
            field.Run(1);
        }
}

TEST(Reinhard, OrdersAndAutomaticCastsWaitForASkillInTheSaddle) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Reinhard, {1, 0, 1, 0});
    BlindReinhard(hero);
    MountReinhard(field);
    BaseEnemy& foe = field.Foe({2, 0});
    field.Run(0.1f);
    BaseSkillHero &volley = *hero.skillModule->GetSkill(0), &bolt = *hero.skillModule->GetSkill(2);
    // The riding cast begins first. The order for the other skill and the automatic play that
    // follow must both leave it undisturbed.
    bolt.CastByItself();
    AutoCast::IsAutoPlay = true;
    hero.OrderSkill(foe.Position(), &foe);
    field.Run(0.8f);
    EXPECT_TRUE(volley.IsReady);
    // The order was kept and not dropped: once the cast is over, the waiting skill is used.
    field.Run(0.2f);
    // The flag is static, so if it stayed on it would also steer the rest of this test and those
    // that run after it.
    AutoCast::IsAutoPlay = false;
    EXPECT_FALSE(volley.IsReady);
    field.Run(2);

    bolt.CastByItself();
    // An order to walk waits in the same way. He has not moved at all after 0.8 s and is on his
    // way 0.3 s later.
    hero.SendTo(field.Road(-3));
    field.Run(0.8f);
    EXPECT_EQ(hero.Position(), field.spot);
    field.Run(0.3f);
    EXPECT_NE(hero.Position(), field.spot);
}

TEST(Reinhard, ASkillThatWaitedInVainIsReadyAgainWithItsStanceOrHisLife) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Reinhard, {0, 0, 0, 1});
    BaseSkillHero& skill = *hero.skillModule->GetSkill(3);
    // With nobody about, the cast has nothing to strike and is left waiting, and meanwhile the
    // skill must not decide to cast again.
    skill.CastByItself();
    EXPECT_FALSE(skill.DecidesToCast());
    MountReinhard(field);
    EXPECT_TRUE(skill.DecidesToCast());
    Reinhard::EventChangeStateHero(false);
    EXPECT_TRUE(skill.DecidesToCast());
    // The same wait once more, this time ended by his death instead of a change of stance.
    skill.CastByItself();
    Battlefield::Kill(hero);
    field.Run(0.1f);
    EXPECT_TRUE(skill.DecidesToCast());
}

TEST(Reinhard, HeStrikesOneWhoHasNoLaneForHisDragon) {
    HeroField field;
    field.Call(HeroType::Reinhard, {0, 0, 1, 0});
    BaseEnemy& foe = field.Foe({0.8f, 0});
    // The foot half of this skill works along a foe's lane. A foe without one must neither break
    // it nor keep him from his plain blows.
    foe.SetPath(nullptr, 0);
    EXPECT_TRUE(field.RunUntil([&] { return foe.health < foe.maxHealth; }, 4));
}

TEST(Reinhard, InAnArenaHisDragonCrossesAtTheHeightOfTheHealthiest) {
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Reinhard, {0, 0, 1, 0});
    BlindReinhard(hero);
    // Foes are placed relative to the field's spot, so taking it off gives fixed places in the
    // world. The two at height -2 share the line of the flight, and the one at 3 does not.
    BaseEnemy &weak = field.Foe(Vec2{0, 3} - field.spot), &strong = field.Foe(Vec2{0, -2} - field.spot);
    BaseEnemy& atTheEdge = field.Foe(Vec2{8, -2} - field.spot);
    // This leaves the foe with full health as the healthiest, so its height is the one to be
    // chosen.
    weak.health = atTheEdge.health = 500;
    // The mode is shared by everything in battle, so it is set only around the cast and put back
    // before the field runs. The choice of an arena flight must therefore be made during the cast
    // itself.
    BattleMode::Current().isArena = true;
    hero.skillModule->GetSkill(2)->CastByItself();
    BattleMode::Current().isArena = false;
    field.Run(12.2f);
    EXPECT_LT(strong.health, strong.maxHealth);
    // Both started at 500, so the sum shows that neither was hurt: one stands off the line, the
    // other on it but too far out at the side.
    EXPECT_EQ(weak.health + atTheEdge.health, 1000);
    EXPECT_GT(StanceSkill(*hero.skillModule->GetSkill(2), false).CooldownRemain(), 0);
}
