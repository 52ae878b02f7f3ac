/*
 * Stages fights with Azarish on a HeroField and compares what happens with the numbers in her own
 * skill table. CheckHeroSkills is given one function for each skill; the function receives a
 * Learned with the field, the hero and the skill, and works out its expectations from Number and
 * Share, so a change of balance needs no change here. Time passes when a function calls Run or
 * RunUntil, which makes the order of placing enemies, running and checking part of each test. Two
 * further tests interrupt her change into a dragon at several moments and find the distance from
 * which she flies.
 */
#include "battle/heroes/roster/azarish.h"

#include "battle/heroes/hero_field.h"
#include "engine/animation/puppet.h"
#include "engine/physics/ground.h"

namespace {

void AzarishBreathes(const Learned& azarish) {
    HeroField& field = azarish.field;
    BaseHero& hero = azarish.hero;
    // Left to detect enemies, she could start a fight of her own instead of just carrying out the
    // order below.
    hero.SetDetectingEnemies(false);
    const Vec2 aim = field.Road(4);
    // Foe takes a place relative to field.spot, so the aim is converted first. The late one waits
    // 6 away from her, clear of the breath.
    BaseEnemy &victim = field.Foe(aim - field.spot), &late = field.Foe({0, 6});
    hero.OrderSkill(aim, nullptr);
    ASSERT_TRUE(field.RunUntil([&] { return victim.health < victim.maxHealth; }, 6));
    // The first loss of health marks the moment she breathes. She then hovers 2.05 to either side
    // of the aim, hence the abs, and 0.86 above it.
    EXPECT_NEAR(std::abs(hero.Position().x - aim.x), 2.05f, 0.01f);
    EXPECT_NEAR(hero.Position().y - aim.y, 0.86f, 0.01f);
    field.Run(1.2f);
    // Moved in 1.2 s after the first damage, this enemy catches the tail of the breath: one tick,
    // where the victim takes them all.
    late.SetPosition(aim);
    field.Run(7);
    // Breath and burning are both logged as DAMAGE_OVER_TIME, so blows are told apart by damage
    // type and amount: MAGIC for a tick, DIRECT for the burn.
    auto count = [&](const BaseUnit& unit, DamageType type, float damage) {
        return std::ranges::count_if(field.BlowsOn(unit, AttackType::DAMAGE_OVER_TIME), [&](const Hit& hit) {
            return hit.damageType == type && std::abs(hit.damage - damage) < 0.01f;
        });
    };
    const float tick = azarish.Number("damage") + hero.resistance * azarish.Share("resistance_percent");
    // A whole count is compared with a quotient, so duration must be a multiple of interval: 3 s
    // at 0.5 s would mean 6 ticks.
    EXPECT_EQ(count(victim, DamageType::MAGIC, tick),
              azarish.Number("duration") / azarish.Number("interval"));
    EXPECT_EQ(count(late, DamageType::MAGIC, tick), 1);
    // Both are expected to burn for the same number of blows, one for each second of burn_time.
    // The many ticks on the victim must therefore not pile up several burns.
    for (const BaseEnemy* enemy : {&victim, &late})
        EXPECT_EQ(count(*enemy, DamageType::DIRECT, enemy->maxHealth * azarish.Share("hp_percent")),
                  azarish.Number("burn_time"));
    EXPECT_EQ(hero.myAnimSkeleton->Current(), "Azarish/idle");
    EXPECT_TRUE(Ground::IsWalkable(hero.Position()));
}

void AzarishWarms(const Learned& azarish) {
    HeroField& field = azarish.field;
    BaseHero &hero = azarish.hero, &guest = field.Call(HeroType::Lucius, {}, {1, 0});
    const float bonus = azarish.Number("damage_bonus") + hero.maxHealth * azarish.Share("hp_percent");
    // Takes 1 or 0 as a factor, so one formula covers both cases: with 0 the bonus and the healing
    // vanish. Health is set to 10 to leave room for the healing, and a new enemy is placed for
    // each call because a blow of 1e9 is meant to finish it.
    auto expectWarm = [&](BaseHero& one, float isWarm) {
        EXPECT_NEAR(one.maxDamage, one.maxDamageInit + isWarm * bonus, 0.01f);
        one.health = 10;
        BaseEnemy& victim = field.Foe({0, 9});
        one.EventAttack({1e9f, DamageType::DIRECT, AttackType::OTHER, &one, &victim});
        EXPECT_NEAR(one.health, 10 + isWarm * azarish.Number("hp_regen_each_hit_enemy"), 0.01f);
    };
    // Gaining the warmth is given 2.1 s here and after the revival, while losing it has to show
    // within 0.05 s of walking out of reach, and at once when she dies.
    field.Run(2.1f);
    expectWarm(hero, 1), expectWarm(guest, 1);
    guest.SetPosition(field.spot + Vec2{4, 0});
    field.Run(0.05f);
    expectWarm(guest, 0);
    // Back at a distance of 1, the guest is near her when she dies, so distance can't be the
    // reason for the missing bonus.
    guest.SetPosition(field.spot + Vec2{1, 0});
    field.Run(0.05f);
    Battlefield::Kill(hero);
    expectWarm(guest, 0);
    hero.Revive();
    field.Run(2.1f);
    expectWarm(hero, 1), expectWarm(guest, 1);
}

void AzarishCoats(const Learned& azarish) {
    HeroField& field = azarish.field;
    BaseHero &hero = azarish.hero, &near = field.Call(HeroType::Lucius, {}, {1.5f, 0});
    BaseHero& far = field.Call(HeroType::Gale, {}, {-3, 0});
    // The skill starts on a full cooldown, which is why it is cast directly further down instead
    // of being waited for.
    EXPECT_NEAR(azarish.skill.CooldownRemain(), azarish.Number("cooldown"), 0.1f);
    // The reduction is in percentage points. As the test blow does 100 damage, the points can be
    // subtracted as they are: 15 + 5 * 2000 / 1000 = 25 leaves a loss of 75.
    const float less = azarish.Number("ratio") +
                       azarish.Number("bonus_percent") * hero.maxHealth / azarish.Number("hp_convert");
    BaseEnemy& attacker = field.Foe({0, 7});
    // Health is filled up before each blow, so calls don't influence each other and the result is
    // the cost of this one blow.
    auto lost = [&](BaseHero& one) {
        one.health = one.maxHealth;
        one.EventGetAttacked({100, DamageType::DIRECT, AttackType::OTHER, &attacker, &one});
        return one.maxHealth - one.health;
    };
    azarish.skill.CastByItself();
    // The coat must still hold 0.3 s past its duration and be gone 0.6 s past it, so it has to
    // begin between 0.3 and 0.6 s after the cast.
    field.Run(azarish.Number("duration") + 0.3f);
    EXPECT_NEAR(lost(far), 100, 0.01f);
    for (BaseHero* one : {&hero, &near}) EXPECT_NEAR(lost(*one), 100 - less, 0.01f);
    field.Run(0.3f);
    // The attacker burns for having struck the coated heroes in the checks above. Without those
    // blows there would be no entry, and at(0) would throw.
    EXPECT_FLOAT_EQ(field.BlowsOn(attacker, AttackType::DAMAGE_OVER_TIME).at(0).damage,
                    attacker.maxHealth * azarish.Share("hp_percent"));
    EXPECT_NEAR(lost(hero), 100, 0.01f);
}

void AzarishFeeds(const Learned& azarish) {
    HeroField& field = azarish.field;
    BaseEnemy &victim = field.Foe({2.5f, 0}), &apart = field.Foe({5, 0});
    // One pass burns both enemies but counts a single stack, so just one of the two, at 2.5 and at
    // 5, may add charge. With a stack of 25 the skill must be unready at 0, 25, 50 and 75, and
    // ready after the fourth pass.
    for (float charge = 0; charge < 100; charge += azarish.Number("stack")) {
        EXPECT_FALSE(azarish.skill.IsReady);
        for (BaseEnemy* enemy : {&victim, &apart}) SkillKit::Burn(enemy, 1, 1, nullptr);
    }
    EXPECT_TRUE(azarish.skill.IsReady);
    // Charged shots are logged as AOE and plain ones as RANGED, so the first RANGED blow shows
    // that the charged ones are used up and can be counted.
    ASSERT_TRUE(field.RunUntil([&] { return !field.BlowsOn(victim, AttackType::RANGED).empty(); }, 8));
    const auto charged = field.BlowsOn(victim, AttackType::AOE);
    ASSERT_EQ(charged.size(), azarish.Number("limit_number"));
    EXPECT_FLOAT_EQ(charged[0].damage, azarish.Number("damage") +
                                           azarish.hero.resistance * azarish.Share("percent_convert_resist"));
    EXPECT_EQ(charged[0].damageType, DamageType::DIRECT);
}

}  // namespace

TEST(Azarish, HerSkillsDoWhatTheirTablesSay) {
    CheckHeroSkills(
        HeroType::Azarish,
        {{0,
          AzarishBreathes,
          {"{damage} damage and {resistance_percent}%", "every {interval} s for {duration} s",
           "Burns {hp_percent}% of health a second for {burn_time} s"}},
         {1, AzarishWarms, {"{damage_bonus} attack and {hp_percent}%", "by {hp_regen_each_hit_enemy}"}},
         {2,
          AzarishCoats,
          {"{ratio}% less damage", "{bonus_percent}% less for every {hp_convert}", "for {duration} s",
           "burn for {burn_time} s"}},
         {3,
          AzarishFeeds,
          {"adds {stack}", "next {limit_number} shots do {damage} damage and {percent_convert_resist}%"}}});
}

// Five moments times four disturbances run on the same field with the same hero, so each round has
// to leave her fit for the next one.
TEST(Azarish, HerChangesAndHerBreathCanBeDisturbed) {
    using Order = void (*)(BaseHero&, Vec2 away);
    const Order disturbances[] = {[](BaseHero& hero, Vec2) { Battlefield::Kill(hero); },
                                  [](BaseHero& hero, Vec2) { SkillKit::Stun(&hero, 1); },
                                  [](BaseHero& hero, Vec2) { SkillKit::Silence(&hero, 1); },
                                  [](BaseHero& hero, Vec2 away) { hero.SendTo(away); }};
    HeroField field;
    BaseHero& hero = field.Call(HeroType::Azarish, {1});
    // A short revival lets a killed hero be back and idle well within the 10 s that follow each
    // disturbance.
    hero.timeRevive = 1;
    const Vec2 aim = field.Road(3), away = field.Road(-3);
    // Changing, flying, drawing breath, breathing, and changing back.
    const std::pair<std::string_view, float> moments[] = {{"Azarish/transform_start", 0.1f},
                                                          {"Dragon/fly", 0},
                                                          {"Dragon/skill_active", 0.2f},
                                                          {"Dragon/skill_active", 1},
                                                          {"Azarish/transform_end", 0.1f}};
    for (const auto& [clip, later] : moments)
        for (size_t i = 0; i < std::size(disturbances); ++i) {
            SCOPED_TRACE(std::string(clip) + ", disturbance " + std::to_string(i));
            hero.OrderSkill(aim, nullptr);
            // Lambdas could not capture a structured binding before C++20, so the clip gets a
            // plain variable of its own.
            const std::string_view awaited = clip;
            ASSERT_TRUE(field.RunUntil([&] { return hero.myAnimSkeleton->Current() == awaited; }, 10));
            field.Run(later);
            disturbances[i](hero, away);
            field.Run(10);
            EXPECT_EQ(hero.myAnimSkeleton->Current(), "Azarish/idle");
            // The dragon's clips belong to another skeleton, so both the clip and the skeleton
            // have to be back.
            EXPECT_EQ(hero.myAnimSkeleton->SkeletonName(), "heroes/azarish");
            // Placed at the aim after the disturbance, this enemy would be hurt by any breath that
            // went on without her.
            BaseEnemy& foe = field.Foe(aim - field.spot);
            hero.SendTo(field.spot);
            EXPECT_TRUE(field.RunUntil([&] { return Distance(hero.Position(), field.spot) < 0.01f; }, 6));
            EXPECT_TRUE(field.BlowsOn(foe, AttackType::DAMAGE_OVER_TIME).empty());
            // Two away from the spot is near enough for her to attack it, which proves she still
            // fights after the disturbance.
            foe.SetPosition(field.spot + Vec2{2, 0});
            foe.health = foe.maxHealth;
            EXPECT_TRUE(field.RunUntil([&] { return foe.health < foe.maxHealth; }, 3));
            foe.ReturnEnemy();
            field.Run(1);
            // The log is shared by all rounds, and the next one expects to find no breath in it.
            field.blows.clear();
        }
}

TEST(Azarish, SheFliesALongWayAndWalksAShortOne) {
    // The two distances lie 0.01 on either side of the limit of 3.5. Each gets a field of its own,
    // so she starts afresh from the spot.
    for (float way : {3.49f, 3.51f}) {
        HeroField field;
        BaseHero& hero = field.Call(HeroType::Azarish);
        hero.Move(field.spot + Vec2{way, 0}, HeroMoveType::STRAIGHT);
        field.Run(1);
        EXPECT_EQ(hero.myAnimSkeleton->Current(), way > 3.5f ? "Dragon/fly" : "Azarish/run");
        // After one second the way covered equals the speed, so whatever comes before the flight
        // may cost her no more than 0.05 of it.
        EXPECT_NEAR(hero.Position().x - field.spot.x, way > 3.5f ? hero.moveSpeedFast : hero.moveSpeed,
                    0.05f);
    }
}
