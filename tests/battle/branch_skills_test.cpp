// The eighteen skills of the highest archers, mages and golems, each at its three levels in a real battle.
#include "battle/battlefield.h"
#include "battle/bullets/traps.h"
#include "battle/effects/aura.h"
#include "battle/effects/skill_kit.h"
#include "battle/heroes/base_hero.h"
#include "battle/soldiers/soldier.h"
#include "battle/towers/mage_tower.h"
#include "battle/units/range_detectors.h"

namespace branch_skills {

using Skill = const SkillCase::Bought&;
using Blows = std::vector<Battlefield::Blow>;
using namespace EffectIdConstants;
constexpr float kTick = 0.06f;  // a few steps

// Without critical hits every blow has the size that its rule gives it.
void Calm(BaseUnit& unit) {
    // Goes through the units below this one as well, such as a tower's crew, because they strike
    // with their own chance.
    unit.Object().ForEach<BaseUnit>([](BaseUnit& part) { part.critChance = 0; });
}

// One who stands beyond the reach of every skill.
BaseEnemy& Away(Skill s) {
    BaseEnemy& enemy = s.field.Stand();
    // No frame passes between standing at the spot and being moved, so nothing can hit it there.
    enemy.SetPosition(s.tower.Position() + Vec2{0, 30});
    return enemy;
}

Blows Of(Skill s, const BaseUnit& victim, AttackType kind) {
    Blows found;
    std::ranges::copy_if(s.field.blows, std::back_inserter(found),
                         [&](const Hit& hit) { return hit.target == &victim && hit.attackType == kind; });
    return found;
}

// The next blow that fits; one of no damage when none comes.
Battlefield::Blow Next(Skill s, const std::function<bool(const Hit&)>& fits, float seconds = 60) {
    // Starts at the end of the list, so blows that were there before do not count. An index is
    // used because the list grows while the battle runs.
    Blows& blows = s.field.blows;
    size_t at = blows.size();
    const bool hasCome = s.field.RunUntil(
        [&] {
            while (at < blows.size() && !fits(blows[at])) ++at;
            return at < blows.size();
        },
        seconds);
    EXPECT_TRUE(hasCome) << "the blow does not come";
    // An empty blow lets the check go on after the failure without reading past the list.
    return hasCome ? blows[at] : Battlefield::Blow{};
}
Battlefield::Blow Next(Skill s, const BaseUnit& victim, AttackType kind) {
    return Next(s, [&](const Hit& hit) { return hit.target == &victim && hit.attackType == kind; });
}

// The moment at which the unit has that effect, and the seconds from now until it has lost it.
float Receives(Skill s, const BaseUnit& unit, int effect, float seconds = 60) {
    // If the unit already has the effect, this returns at once with the present time.
    EXPECT_TRUE(s.field.RunUntil([&] { return unit.HasEffect(effect); }, seconds)) << "no effect " << effect;
    return s.field.Now();
}
float Keeps(Skill s, const BaseUnit& unit, int effect) {
    const float from = s.field.Now();
    // Gives up after the usual 60 seconds, and the answer is 0 when the effect is not there to
    // begin with.
    s.field.RunUntil([&] { return !unit.HasEffect(effect); });
    return s.field.Now() - from;
}

// A ready skill waits for the end of the attack that goes on, and some begin to cool only as they strike.
void ExpectCooldown(Skill s, float seconds) {
    // For a cooldown of 10 seconds and an attack time of 1, anything from 9.94 to 11.7 seconds
    // passes.
    EXPECT_GE(seconds, s.Cooldown() - kTick);
    EXPECT_LE(seconds, s.Cooldown() + s.tower.maxAttackTime + 0.7f);
}

void LetItKill(Skill s) {
    BaseEnemy& prey = s.field.Stand();
    // With 1 health left, practically the first hit is a kill and counts as one for the tower.
    prey.health = 1;
    EXPECT_TRUE(s.field.RunUntil([&] { return prey.IsDead(); }, 6));
}

// As often as chance allows.
void ExpectRate(float rate, int special, int all) {
    const float count = static_cast<float>(all);
    // Allows three standard deviations of a binomial count: at a rate of 0.2 and 400 tries, 80
    // plus or minus 24.
    EXPECT_NEAR(static_cast<float>(special), rate * count, 3 * std::sqrt(count * rate * (1 - rate)));
}

// A soldier who stands on the road and fights nobody, of a barrack that is sold when he is no longer needed.
struct Friend {
    // Six seconds let the troops come out and reach the spot. All of them are locked, and the last
    // one visited becomes the unit. Only the maximum of health is raised, so there is room for
    // healing, and without regeneration any gain comes from a skill.
    explicit Friend(Battlefield& field) : barrack(field.Build(TowerType::Barrack, 0)) {
        field.Run(6);
        field.world.Root().ForEach<Soldier>([&](Soldier& soldier) {
            soldier.LockFor(1000);
            soldier.maxHealth = Battlefield::kHealth;
            soldier.regenRate = 0;
            unit = &soldier;
        });
    }
    // The field has to outlive the friend, since the barrack is sold through it when a check ends.
    ~Friend() { Battlefield::Sell(barrack); }
    BaseTower& barrack;
    Soldier* unit = nullptr;
};

// Gives the place of the last trap visited, and leaves it untouched when there is none.
int TrapsOn(Battlefield& field, Vec2* place = nullptr) {
    int count = 0;
    field.world.Root().ForEach<Trap>([&](Trap& trap) {
        ++count;
        if (place) *place = trap.Position();
    });
    return count;
}

// ---- archers ----

void Rage(Skill s) {
    BaseEnemy& enemy = s.field.Stand();
    const float first = Receives(s, s.tower, SILVAN_HUNTER_RAGE_EFFECT, 1);
    // A bonus of 0.25 shortens an attack time of 1 second to 0.8.
    EXPECT_NEAR(s.tower.attackTime, s.tower.maxAttackTime / (1 + s.Share("attack_speed_bonus")), 1e-4);
    EXPECT_NEAR(Keeps(s, s.tower, SILVAN_HUNTER_RAGE_EFFECT), s.Number("duration"), kTick);
    EXPECT_FLOAT_EQ(s.tower.attackTime, s.tower.maxAttackTime);

    // The poisoned arrows are the tower's own, and none flies between two rages.
    auto isPoisoned = [&](const Hit& hit) {
        return hit.attacker == &s.tower && hit.attackType == AttackType::RANGED;
    };
    // Arrows still on their way land within this second and are then wiped from the list, so they
    // are not taken for poisoned ones between rages.
    s.field.Run(1);
    s.field.blows.clear();
    ExpectCooldown(s, Receives(s, s.tower, SILVAN_HUNTER_RAGE_EFFECT) - first);
    EXPECT_EQ(std::ranges::count_if(s.field.blows, isPoisoned), 0);
    // All ranged hits on the enemy are counted during twelve rages; those dealt by the tower
    // itself are the poisoned share.
    int arrows = 0, poisoned = 0;
    for (int rage = 0; rage < 12; ++rage) {
        enemy.SetPosition(s.field.spot);  // poison leaves even him the lowest speed
        Receives(s, s.tower, SILVAN_HUNTER_RAGE_EFFECT);
        s.field.blows.clear();
        Keeps(s, s.tower, SILVAN_HUNTER_RAGE_EFFECT);
        arrows += static_cast<int>(Of(s, enemy, AttackType::RANGED).size());
        poisoned += static_cast<int>(std::ranges::count_if(s.field.blows, isPoisoned));
    }
    ExpectRate(s.Share("poison_rate"), poisoned, arrows);
    Next(s, isPoisoned, 120);
    s.field.blows.clear();
    // No new arrow may renew the poison while it is measured. Since 0.7 seconds pass first and an
    // arrow may still land in them, the rest may be from 0.8 below the full duration to 0.1 above
    // it.
    s.tower.canAttack = false;
    s.field.Run(0.7f);
    EXPECT_NEAR(Keeps(s, enemy, POISON), s.Number("effect_duration") - 0.35f, 0.45f);
    EXPECT_EQ(Of(s, enemy, AttackType::DAMAGE_OVER_TIME).at(0).damage,
              s.Number("poisonous_damage_per_second"));
}

void Traps(Skill s) {
    const int most = static_cast<int>(s.Number("max_of_trap"));
    // The first trap lies as soon as the skill is bought, before any frame has run; the second
    // comes only after a full cooldown.
    EXPECT_EQ(TrapsOn(s.field), 1);
    s.field.Run(s.Cooldown() - kTick);
    EXPECT_EQ(TrapsOn(s.field), 1);
    s.field.Run(2 * kTick);
    EXPECT_EQ(TrapsOn(s.field), 2);
    // Time enough for three more traps, of which only those up to the maximum may be laid.
    s.field.Run(3 * s.Cooldown());
    Vec2 place;
    EXPECT_EQ(TrapsOn(s.field, &place), most);
    EXPECT_LT(Distance(place, s.field.spot), s.tower.attackRange + 1.5f);

    BaseEnemy& enemy = Away(s);
    enemy.SetPosition(place);
    Receives(s, enemy, SILVAN_HUNTER_TRAP_STUN_EFFECT, 1);
    EXPECT_EQ(TrapsOn(s.field), most + 1);  // the next one lies before the sprung one is gone
    // The enemy has no resistance of its own, so with a table value of 20 a blow of 100 counts as
    // 120.
    EXPECT_FLOAT_EQ(enemy.GetModifyDamageTaken(100, DamageType::MAGIC), 100 + s.Number("broken_resistance"));
    EXPECT_NEAR(Keeps(s, enemy, SILVAN_HUNTER_TRAP_STUN_EFFECT), s.Number("effect_duration"), kTick);
    Battlefield::Kill(enemy);
}

void ArmourStrike(Skill s) {
    Calm(s.tower);
    // The strike works only during a streak, which is the branch's other skill, so that one is
    // bought too.
    Battlefield::Buy(s.tower, 1, 1);
    // A shorter attack time fits enough blows into the 5 seconds to see past the strike.
    s.tower.maxAttackTime = s.tower.attackTime = 0.7f;
    const auto hits = static_cast<size_t>(s.Number("bonus_attack_index"));
    for (float armor : {7.0f, 0.0f}) {
        BaseEnemy& enemy = s.field.Stand();
        enemy.armor = armor;
        s.field.blows.clear();
        s.field.Run(6);
        for (const Hit& hit : s.field.blows) EXPECT_NE(hit.attacker, &s.tower);  // no streak, no strike

        // Reports a kill without a victim, which is enough to start the streak.
        s.tower.EventKill({});
        s.field.blows.clear();
        s.field.Run(5);
        std::erase_if(s.field.blows, [&](const Hit& hit) { return hit.attacker != &s.tower; });
        ASSERT_GT(s.field.blows.size(), hits + 1);
        // With a bonus_attack_index of 4, blows 0 to 3 are ordinary, blow 4 is the strike and blow
        // 5 is ordinary again. Against an enemy without armour blow 4 is ordinary as well.
        for (size_t i = 0; i <= hits + 1; ++i) {
            if (i == hits && armor > 0)
                EXPECT_FLOAT_EQ(s.field.blows[i].damage, armor * s.Share("bonus_damage_by_armor"));
            else
                EXPECT_GE(s.field.blows[i].damage, s.tower.minRangedDamageInit);
        }
        Battlefield::Kill(enemy);
        // Lets the streak run out, so the second enemy is also met without one at first.
        s.field.Run(s.tower.mySkills[1].skill->Value("effect_duration", 0));
    }
}

void Streak(Skill s) {
    // The bonus for each kill is a share of the average starting damage: for 20 to 40 damage and
    // 10% it is 3.
    const float step =
        (s.tower.minRangedDamageInit + s.tower.maxRangedDamageInit) / 2 * s.Share("bonus_damage_per_head");
    // One kill more than the stack allows, to see that the bonus stops growing.
    for (float kills = 1; kills <= s.Number("max_stack") + 1; ++kills) {
        LetItKill(s);
        // During a streak the tower itself is named as the attacker; the kill that starts the
        // streak is still dealt by another.
        EXPECT_EQ(s.field.blows.back().attacker == &s.tower, kills > 1);
        EXPECT_NEAR(s.tower.maxRangedDamage - s.tower.maxRangedDamageInit,
                    step * std::min(kills, s.Number("max_stack")), 0.01);
    }
    EXPECT_NEAR(Keeps(s, s.tower, MURDER_EFFECT), s.Number("effect_duration"), kTick);
    EXPECT_NEAR(s.tower.maxRangedDamage, s.tower.maxRangedDamageInit, 0.01);
    // After the streak has lapsed, a new kill counts as the first and does not bring back the old
    // height.
    LetItKill(s);
    EXPECT_NEAR(s.tower.maxRangedDamage - s.tower.maxRangedDamageInit, step, 0.01);
}

void Volley(Skill s) {
    const float bought = s.field.Now();
    BaseEnemy& target = s.field.Stand();
    s.field.Run(kTick);
    BaseEnemy &near = s.field.Stand(0.5f), &far = Away(s);
    // Having lost 1000 health makes the second part of the damage visible: a share of 0.1 adds
    // 100.
    near.health -= 1000;
    const auto first = Next(s, near, AttackType::AOE);
    ExpectCooldown(s, first.time - bought - 0.9f);
    EXPECT_FLOAT_EQ(first.damage, s.Number("damage") + 1000 * s.Share("convert_per"));
    EXPECT_EQ(first.damageType, DamageType::PHYSICAL);
    EXPECT_NEAR(Keeps(s, near, ROOTING_EFFECT), s.Number("time_rooting"), kTick);
    // By now the root has ended, and the whole volley has struck its neighbour just once.
    EXPECT_EQ(Of(s, target, AttackType::AOE).size(), 1u);
    ExpectCooldown(s, Next(s, near, AttackType::AOE).time - first.time);
    EXPECT_EQ(far.health, far.maxHealth);
}

void Barb(Skill s) {
    Calm(s.tower);
    const float bought = s.field.Now();
    BaseEnemy& enemy = s.field.Stand();
    // With an attack of 100, a percentage of it is the same number in points, so the table values
    // can be used below without conversion.
    enemy.maxDamage = enemy.maxDamageInit = 100;
    auto isBolt = [&](const Hit& hit) {
        return hit.attacker == &s.tower && hit.attackType == AttackType::RANGED;
    };
    const auto first = Next(s, isBolt);
    ExpectCooldown(s, first.time - bought - 0.7f);
    EXPECT_FLOAT_EQ(first.damage, s.Number("damage") + s.Number("convert_per"));
    EXPECT_FLOAT_EQ(enemy.maxDamage, 100 - s.Number("reduce_atk_percent"));
    EXPECT_NEAR(Keeps(s, enemy, BLEED), s.Number("time_bleed"), kTick);
    EXPECT_EQ(Of(s, enemy, AttackType::DAMAGE_OVER_TIME).at(0).damage, s.Number("hp_bleed"));
    ExpectCooldown(s, Next(s, isBolt).time - first.time);
}

// ---- mages ----

void Blast(Skill s) {
    Calm(s.tower);
    const Friend ally(s.field);
    const float health = ally.unit->health;
    BaseEnemy &target = s.field.Stand(), &near = s.field.Stand(0.5f), &far = Away(s);
    near.moveSpeed = 0.01f;
    near.critChance = near.critDamage = 1;  // which is no business of the blast
    const auto first = Next(s, near, AttackType::AOE);
    EXPECT_EQ(first.damage, s.Number("damage"));
    EXPECT_EQ(first.damageType, DamageType::MAGIC);
    EXPECT_EQ(Of(s, target, AttackType::AOE).size(), 1u);
    EXPECT_NEAR(Keeps(s, near, ARCANE_DRUID_SKILL0_SLOW), s.Number("slow_time"), kTick);
    // Two enemies stand within the blast, so the friend is healed twice; the distant one adds
    // nothing.
    EXPECT_FLOAT_EQ(ally.unit->health - health, 2 * s.Number("hp_regen_each_hit_enemy"));
    near.maxMoveSpeed = near.moveSpeed = 0;
    ExpectCooldown(s, Next(s, near, AttackType::AOE).time - first.time);
    EXPECT_EQ(far.health, far.maxHealth);
    // A slowing share can only be read from somebody who walks, so this one keeps its own speed
    // and gets health enough to survive.
    BaseEnemy& walker = s.field.Send(1);
    walker.maxHealth = walker.health = Battlefield::kHealth;
    // Casts the skill directly, without waiting for the cooldown.
    dynamic_cast<ShootingTower&>(s.tower).GetTowerSkill(0)->Utilize();
    Receives(s, walker, ARCANE_DRUID_SKILL0_SLOW, 1);
    EXPECT_NEAR(walker.moveSpeed, walker.maxMoveSpeed * (1 - s.Share("slow_percent")), 1e-4);
    Battlefield::Kill(walker);
}

void Cloak(Skill s) {
    BaseHero& hero = *s.field.world.Root().GetInChildren<BaseHero>();
    // The hero stands 3 beyond the range and is stunned, so he stays there. The tower fights on
    // meanwhile, but must keep the cloak ready.
    hero.SetPosition(s.tower.Position() + Vec2{0, s.Number("range") + 3});
    SkillKit::Stun(&hero, 1000);
    s.field.Stand();
    s.field.Run(4);
    EXPECT_TRUE(s.tower.mySkills[1].isReady);
    EXPECT_FALSE(s.field.blows.empty());

    const float damage = hero.maxDamage;
    hero.SetPosition(s.tower.Position() + Vec2{0, 1});
    const float first = Receives(s, hero, BUFF_SHIELD, 3);
    EXPECT_FLOAT_EQ(hero.ShieldLeft(), hero.maxHealth * s.Share("shield_percent"));
    EXPECT_FLOAT_EQ(hero.maxDamage, damage * (1 + s.Share("bonus_attack_percent")));
    EXPECT_NEAR(Keeps(s, hero, BONUS_ATK_PERCENT), s.Number("effect_duration"), kTick);
    // The shield has to go together with the attack bonus, at most a moment later.
    s.field.Run(kTick);
    EXPECT_EQ(hero.ShieldLeft(), 0);
    ExpectCooldown(s, Receives(s, hero, BUFF_SHIELD) - first);
}

void HeavyBall(Skill s) {
    Calm(s.tower);
    // A faster tower casts more often in the 120 seconds, which gives the rate enough tries.
    s.tower.attackTime = 0.5f;
    BaseEnemy& target = s.field.Stand();
    s.field.Run(kTick);
    BaseEnemy &near = s.field.Stand(0.4f), &far = Away(s);
    s.field.Run(120);
    const Blows balls = Of(s, near, AttackType::AOE);
    const auto count = static_cast<int>(balls.size());
    // A heavy ball shows as a blast on the neighbour and a plain spell as a ranged hit on the
    // target, so the two together are all the casts.
    ExpectRate(s.Share("active_rate"), count,
               count + static_cast<int>(Of(s, target, AttackType::RANGED).size()));
    EXPECT_FLOAT_EQ(balls.at(0).damage, s.tower.maxRangedDamage * s.Share("damage_base_on_attack"));
    EXPECT_EQ(far.health, far.maxHealth);
}

void ClearMind(Skill s) {
    for (float kills = 1; kills <= s.Number("stack") + 1; ++kills) {
        LetItKill(s);
        // With 10% for each kill and a stack of 5, the sixth kill still leaves 50%, that is the
        // attack time divided by 1.5.
        const float bonus = s.Share("aspd_bonus") * std::min(kills, s.Number("stack"));
        EXPECT_NEAR(s.tower.attackTime, s.tower.maxAttackTime / (1 + bonus), 1e-4);
    }
    BaseEnemy& enemy = s.field.Stand();
    // Goes on fighting for twice the time after which the bonus lapses. That it is still there
    // afterwards shows that attacking keeps it up.
    s.field.Run(2 * s.Number("auto_debuff_time"));
    Next(s, enemy, AttackType::RANGED);
    // Killed right after a hit, so the time until the bonus ends is counted from the last attack.
    Battlefield::Kill(enemy);
    EXPECT_NEAR(Keeps(s, s.tower, BUFF_STAT_EFFECT), s.Number("auto_debuff_time"), kTick);
    EXPECT_NEAR(s.tower.attackTime, s.tower.maxAttackTime, 1e-4);
}

void BlackSpot(Skill s) {
    BaseEnemy& enemy = Away(s);
    auto hit = [&](AttackType kind) {
        BaseUnit& mage = *dynamic_cast<MageTower&>(s.tower).myMage;
        // The hits are dealt by hand in the mage's name with a damage of 1, out of his reach, so
        // none of his own spells mix with them.
        enemy.EventGetAttacked({1, DamageType::MAGIC, kind, &mage, &enemy});
    };
    auto hitUntil = [&](bool isMarked) {
        int hits = 0;
        // Counts hits until the mark appears or is used up; the limit of 500 ends the loop if that
        // never happens.
        for (; hits < 500 && enemy.HasEffect(DarkBishopMark) != isMarked; ++hits) hit(AttackType::RANGED);
        return hits;
    };
    // Blasts must not mark at all, however many there are.
    for (int i = 0; i < 100; ++i) hit(AttackType::AOE);
    EXPECT_FALSE(enemy.HasEffect(DarkBishopMark));
    hitUntil(true);
    EXPECT_NEAR(Keeps(s, enemy, DarkBishopMark), s.Number("time"), kTick);

    enemy.myType.push_back(UnitType::BOSS);
    int hits = 0;
    // Each round has two successes, one hit that sets the mark and one that sets it off, so 40
    // rounds give 80 among all the hits.
    for (int i = 0; i < 40; ++i) hits += hitUntil(true), hits += hitUntil(false);
    ExpectRate(s.Share("rate"), 80, hits);
    const Blows onBoss = Of(s, enemy, AttackType::OTHER);
    // Setting off the mark deals one extra blow in each round; a boss survives it.
    ASSERT_EQ(onBoss.size(), 40u);
    EXPECT_FLOAT_EQ(onBoss[0].damage, s.tower.maxRangedDamage * s.Share("damage_percent"));
    EXPECT_EQ(onBoss[0].damageType, DamageType::MAGIC);

    // By his own spells this time.
    enemy.myType.pop_back();
    // So much health that ordinary spells cannot kill in the time, and the death below can only
    // come from the mark.
    enemy.maxHealth = enemy.health = 1e6f;
    enemy.SetPosition(s.field.spot);
    s.tower.attackTime = 0.5f;
    EXPECT_EQ(Next(s, enemy, AttackType::OTHER).damageType, DamageType::DIRECT);
    EXPECT_TRUE(enemy.IsDead());
}

void Bell(Skill s) {
    s.field.Stand();
    BaseEnemy &inside = Away(s), &outside = Away(s);
    // The edge of the bell's circle has to lie between these two distances from the tower. The
    // first enemy, at the spot, only gives the tower something to fight.
    inside.SetPosition(s.tower.Position() + Vec2{3.9f, 0});
    outside.SetPosition(s.tower.Position() + Vec2{4.8f, 0});
    inside.resistance = 50;
    const auto first = Next(s, inside, AttackType::OTHER);
    // A resistance of 50 and a share of 0.2 add 10 to the damage.
    EXPECT_FLOAT_EQ(first.damage, s.Number("damage") + 50 * s.Share("resistance_percent"));
    EXPECT_EQ(first.damageType, DamageType::MAGIC);
    EXPECT_NEAR(Keeps(s, inside, SILENT), s.Number("silent_time"), kTick);
    ExpectCooldown(s, Next(s, inside, AttackType::OTHER).time - first.time);
    EXPECT_EQ(outside.health, outside.maxHealth);
}

// ---- golems ----

void HotGround(Skill s) {
    const Friend ally(s.field);
    BaseEnemy &enemy = s.field.Stand(), &late = Away(s), &tooLate = Away(s);
    // The skill stops being ready when the cast begins, which gives the start from which the
    // ground's duration counts.
    s.field.RunUntil([&] { return !s.tower.mySkills[0].isReady; });
    const float cast = s.field.Now();
    const float first = Receives(s, enemy, ARCANE_DRUID_SKILL0_SLOW, 1);
    EXPECT_GT(first - cast, 0.5f);  // not before his blow
    EXPECT_NEAR(ally.unit->attackTime, ally.unit->maxAttackTime / (1 + s.Share("aspd_bonus")), 1e-4);
    EXPECT_NEAR(Keeps(s, enemy, ARCANE_DRUID_SKILL0_SLOW), s.Number("auto_debuff_time"), kTick);
    EXPECT_EQ(Of(s, enemy, AttackType::DAMAGE_OVER_TIME).at(0).damage, s.Number("hp_burn"));

    // If the ground lasts 5 seconds, the late one steps on it at 4.8 and is slowed. At 5.1 it is
    // over, so the one who comes then is slowed only by the next cast.
    s.field.Run(cast + s.Number("effect_duration") - 0.2f - s.field.Now());
    late.SetPosition(s.field.spot);
    // At a speed of 1, the slowed speed is simply 1 less the share.
    late.maxMoveSpeed = late.moveSpeed = 1;
    s.field.Run(0.3f);
    EXPECT_NEAR(late.moveSpeed, 1 - s.Share("slow_percent"), 1e-4);
    Battlefield::Kill(late);
    tooLate.SetPosition(s.field.spot);
    ExpectCooldown(s, Receives(s, tooLate, ARCANE_DRUID_SKILL0_SLOW) - first);
}

void Quake(Skill s) {
    Calm(s.tower);
    BaseEnemy &enemy = s.field.Stand(), &far = Away(s);
    enemy.armor = 50;
    const auto first = Next(s, enemy, AttackType::AOE);
    // An armour of 50 and a share of 0.4 add 20 to the damage.
    EXPECT_FLOAT_EQ(first.damage, s.Number("damage") + 50 * s.Share("percent_convert_armor"));
    EXPECT_NEAR(Keeps(s, enemy, SILVAN_HUNTER_TRAP_STUN_EFFECT), s.Number("stun_time"), kTick);
    ExpectCooldown(s, Receives(s, enemy, SILVAN_HUNTER_TRAP_STUN_EFFECT) - first.time);
    EXPECT_EQ(far.health, far.maxHealth);
}

void GoodCompany(Skill s) {
    BaseTower &near = s.field.Build(TowerType::Archer, 0), &far = s.field.Build(TowerType::Archer, 0);
    // Both are moved by hand so that one stands just inside the aura and the other outside it.
    near.SetPosition(s.tower.Position() + Vec2{3.9f, 0});
    far.SetPosition(s.tower.Position() + Vec2{5, 0});
    auto expectBonus = [&](const BaseTower& tower, float share) {
        EXPECT_NEAR(tower.maxRangedDamage, tower.maxRangedDamageInit * (1 + share * s.Share("damage_bonus")),
                    0.01);
        EXPECT_NEAR(tower.attackTime, tower.maxAttackTime / (1 + share * s.Share("aspd_bonus")), 1e-4);
    };
    if (s.level == 0) {
        // The aura does not work from the first moment, so the neighbour must still have its plain
        // numbers here.
        s.field.Run(0.65f);
        expectBonus(near, 0);
    }
    s.field.Run(20);
    expectBonus(s.tower, 1), expectBonus(near, 1), expectBonus(far, 0);
    // The sale has to take the bonus back from the neighbour within a few steps.
    Battlefield::Sell(s.tower);
    s.field.Run(kTick);
    expectBonus(near, 0);
}

void FallingStar(Skill s) {
    Calm(s.tower);
    BaseEnemy &enemy = s.field.Stand(), &far = Away(s);
    enemy.resistance = 50;
    enemy.critChance = enemy.critDamage = 1;  // which is no business of the star
    const float damage = s.Number("damage") + 50 * s.Share("percent_convert_resist");
    // A star is known by its exact damage, since other blows land in the same fight.
    auto isStar = [&](const Hit& hit) { return std::abs(hit.damage - damage) < 0.001f; };
    const auto first = Next(s, isStar, 2);
    s.field.RunUntil([&] { return s.tower.mySkills[1].isReady; });
    s.field.RunUntil([&] { return !s.tower.mySkills[1].isReady; });
    // Put there just as the second cast begins, with 1 health. The third star then has to come
    // within 1.5 seconds, while the fourth waits for the whole cooldown again.
    s.field.Stand(0.5f).health = 1;
    const auto second = Next(s, isStar);
    ExpectCooldown(s, second.time - first.time);
    const auto third = Next(s, isStar);
    EXPECT_LT(third.time - second.time, 1.5f);
    ExpectCooldown(s, Next(s, isStar).time - third.time);
    EXPECT_EQ(far.health, far.maxHealth);
}

void MossBlanket(Skill s) {
    const Friend ally(s.field);
    // Asks what is left of a blow of 100, so the answer reads as a percentage.
    auto taken = [](const BaseUnit& unit) { return unit.GetModifyDamageTaken(100, DamageType::PHYSICAL); };
    const float less = 100 - s.Number("reduce_atk_percent");
    BaseEnemy& enemy = s.field.Stand();
    s.field.RunUntil([&] { return !s.tower.mySkills[0].isReady; });
    const float cast = s.field.Now(), first = Receives(s, *ally.unit, GOLEM_BRANCH_2_SKILL_0_BUFF, 1);
    EXPECT_FLOAT_EQ(taken(*ally.unit), less);
    EXPECT_EQ(taken(enemy), 100);
    // The protection belongs to the place: it is lost at 8 from the tower and there again at 1.
    for (float away : {8.0f, 1.0f}) {
        ally.unit->SetPosition(s.tower.Position() + Vec2{away, 0});
        s.field.Run(kTick);
        EXPECT_NEAR(taken(*ally.unit), away > 4 ? 100 : less, 0.001);
    }
    Keeps(s, *ally.unit, GOLEM_BRANCH_2_SKILL_0_BUFF);
    EXPECT_NEAR(s.field.Now() - cast, s.Number("duration"), kTick);
    ExpectCooldown(s, Receives(s, *ally.unit, GOLEM_BRANCH_2_SKILL_0_BUFF) - first);
    // A new blanket has just been cast. Its protection has to end with the sale itself, for no
    // frame runs before the next check.
    Battlefield::Sell(s.tower);
    EXPECT_NEAR(taken(*ally.unit), 100, 0.001);
}

void StayAWhile(Skill s) {
    Calm(s.tower);
    constexpr int kRoot = GOLEM_BRANCH_2_SKILL_1_ROOT;
    BaseEnemy& flier = Away(s);
    // It stands at the spot before all the walkers, so only its kind can be the reason that the
    // roots pass it by.
    flier.myType.push_back(UnitType::FLY);
    flier.SetPosition(s.field.spot);
    std::vector<BaseEnemy*> walkers;
    for (int i = 0; i < 5; ++i) {
        // They come one after another, which fixes the order: with a limit of 3, the first three
        // are rooted and the last two are not.
        s.field.Run(kTick);
        walkers.push_back(&s.field.Stand());
    }
    BaseEnemy& enemy = *walkers[0];
    enemy.armor = 40;
    const float first = Receives(s, enemy, kRoot, 1);
    EXPECT_FALSE(flier.HasEffect(kRoot));
    for (size_t i = 0; i < walkers.size(); ++i)
        EXPECT_EQ(walkers[i]->isRooted, static_cast<float>(i) < s.Number("limit_number"));
    EXPECT_NEAR(Keeps(s, enemy, kRoot), s.Number("duration"), kTick);
    EXPECT_FLOAT_EQ(Of(s, enemy, AttackType::DAMAGE_OVER_TIME).at(1).damage,
                    s.Number("damage") + 40 * s.Share("percent_convert_armor"));
    ExpectCooldown(s, Receives(s, enemy, kRoot) - first);

    // Roots that have grown go on squeezing.
    s.field.Run(0.5f);
    Battlefield::Sell(s.tower);
    // Fails unless the roots deal another blow after the tower is gone.
    Next(s, enemy, AttackType::DAMAGE_OVER_TIME);
}

struct Row {
    TowerType type;
    int branch, skill;
    // A plain function pointer, because the rows are compared with Cloak below and a std::function
    // could not be.
    void (*check)(Skill);
    std::vector<std::string> told;
};
constexpr auto kArcher = TowerType::Archer, kMage = TowerType::Mage, kGolem = TowerType::Golem;
// Each branch has a row for skill 0 and one for skill 1; the sale test uses the first of them to
// visit each branch once.
const Row kRows[] = {
    {kArcher,
     0,
     0,
     Rage,
     {"{attack_speed_bonus}% faster for {duration} s",
      "{poison_rate}% of arrows poison for {effect_duration} s"}},
    {kArcher,
     0,
     1,
     Traps,
     {"every {cooldown} s", "{broken_resistance}% more damage for {effect_duration} s"}},
    {kArcher, 1, 0, ArmourStrike, {"{bonus_attack_index} hits", "{bonus_damage_by_armor}% of its armour"}},
    {kArcher, 1, 1, Streak, {"{bonus_damage_per_head}% damage for {effect_duration} s", "{max_stack} times"}},
    {kArcher, 2, 0, Volley, {"for {time_rooting} s", "{damage} damage", "{convert_per}% of lost health"}},
    {kArcher,
     2,
     1,
     Barb,
     {"{damage} damage and {convert_per}%", "{hp_bleed} health a second",
      "{reduce_atk_percent}% attack for {time_bleed} s", "Every {cooldown} s"}},
    {kMage,
     0,
     0,
     Blast,
     {"{damage} damage", "slows by {slow_percent}% for {slow_time} s", "{hp_regen_each_hit_enemy} for each"}},
    {kMage, 0, 1, Cloak, {"({shield_percent}%)", "{bonus_attack_percent}% attack for {effect_duration} s"}},
    {kMage, 1, 0, HeavyBall, {"{active_rate}% of spells", "{damage_base_on_attack}% of the damage"}},
    {kMage, 1, 1, ClearMind, {"{aspd_bonus}% faster", "{stack} times", "after {auto_debuff_time} s"}},
    {kMage, 2, 0, BlackSpot, {"{rate}% of hits mark for {time} s", "bosses take {damage_percent}%"}},
    {kMage,
     2,
     1,
     Bell,
     {"{damage} damage", "{resistance_percent}% of resistance", "{silent_time} s of silence"}},
    {kGolem,
     0,
     0,
     HotGround,
     {"ground for {effect_duration} s", "burns for {auto_debuff_time} s, {hp_burn} a second",
      "{slow_percent}% slower", "{aspd_bonus}% faster"}},
    {kGolem, 0, 1, Quake, {"{damage} damage and {percent_convert_armor}% of armour", "for {stun_time} s"}},
    {kGolem, 1, 0, GoodCompany, {"{damage_bonus}% more damage", "{aspd_bonus}% faster"}},
    {kGolem, 1, 1, FallingStar, {"{damage} damage and {percent_convert_resist}% of resistance"}},
    {kGolem, 2, 0, MossBlanket, {"For {duration} s", "{reduce_atk_percent}% less damage"}},
    {kGolem,
     2,
     1,
     StayAWhile,
     {"{limit_number} enemies for {duration} s", "{damage} damage a second and {percent_convert_armor}%"}},
};

class BranchSkillsTest : public testing::TestWithParam<size_t> {};
TEST_P(BranchSkillsTest, DoesAtEachLevelWhatThePlayerIsTold) {
    const Row& row = kRows[GetParam()];
    // Only the cloak needs a hero to lie on. With one in the battle, CheckSkills leaves out the
    // silence after the sale.
    CheckSkills({{.type = row.type,
                  .branch = row.branch,
                  .skill = row.skill,
                  .check = row.check,
                  .told = row.told,
                  .heroes = row.check == Cloak ? std::vector{0} : std::vector<int>{}}});
}
// Type, branch and skill together make each test name unique, which the framework demands.
INSTANTIATE_TEST_SUITE_P(All, BranchSkillsTest, testing::Range<size_t>(0, std::size(kRows)), [](auto& info) {
    const Row& row = kRows[info.param];
    return fmt::format("{}{}Skill{}", ToText(row.type), row.branch, row.skill);
});

// The same object is built again each time, so what a sale forgets shows in its next life.
TEST(BranchSaleTest, ASaleAtAnyMomentOfASkillLeavesNothingBehind) {
    for (const Row& row : kRows) {
        if (row.skill > 0) continue;
        Battlefield field;
        for (float moment : {0.1f, 0.5f, 0.64f, 0.9f, 1.4f, 2.0f}) {
            SCOPED_TRACE(fmt::format("{} {} after {} s", ToText(row.type), row.branch, moment));
            BaseTower& tower = field.Build(row.type, 3, row.branch);
            BaseTower& neighbour = field.Build(kArcher, 0);
            // The neighbour is there only to catch effects that a sale leaves on others, and it
            // must not add blows of its own.
            neighbour.canAttack = false;
            neighbour.SetPosition(tower.Position() + Vec2{1, 0});
            BaseEnemy& enemy = field.Stand();
            field.blows.clear();
            field.Run(4);
            // Outside the golems, the crew deals the ordinary blows, so a blow in the tower's own
            // name could only come from a skill.
            for (const Hit& hit : field.blows)
                EXPECT_TRUE(row.type == kGolem || hit.attacker != &tower) << "a skill that was not bought";
            EXPECT_TRUE(tower.myEffects.empty());

            for (int skill : {0, 1}) Battlefield::Buy(tower, skill, 1);
            // These two skills begin with a cooldown after the purchase; made ready by hand, they
            // can be cast within the chosen moment.
            if (row.type == kArcher && row.branch == 2)
                for (SkillState& skill : tower.mySkills) skill.isReady = true;
            // Lets the attack begin at once, so the moments of sale fall at known points of a
            // cast.
            dynamic_cast<ShootingTower&>(tower).readyToAttack = true;
            // Starts a streak where there is a crew, so that a running bonus is part of the sale
            // too.
            if (auto* crew = tower.Object().GetInChildren<TowerCrew>()) crew->EventKill({});
            field.Run(moment);
            Battlefield::Sell(tower);
            const int traps = TrapsOn(field);
            // The enemy springs one of the traps that outlast the sale. That one must be gone
            // later, and the others must still lie there.
            if (Vec2 place; TrapsOn(field, &place) > 0) enemy.SetPosition(place);

            field.Run(9);
            field.blows.clear();
            field.Run(2);
            EXPECT_TRUE(field.blows.empty());
            EXPECT_EQ(TrapsOn(field), std::max(traps - 1, 0));
            EXPECT_TRUE(enemy.myEffects.empty());
            EXPECT_TRUE(neighbour.myEffects.empty());
            EXPECT_FALSE(field.world.Root().GetInChildren<BaseAura>());
            field.world.Root().ForEach<BaseEffect>([](BaseEffect& effect) {
                // Singleton effects may stay in the scene; any other has to be put away by now.
                EXPECT_TRUE(effect.isSingleton) << effect.Object().name << " is still out";
            });
            // The field serves all six moments, so the plot and the road are cleared for the next
            // one.
            Battlefield::Sell(neighbour);
            Battlefield::Kill(enemy);
        }
    }
}

TEST(BranchSaleTest, TheDruidsCloakRunsItsCourseWhenHeIsSoldButOneThatIsStillBeingCastNeverComes) {
    for (const bool hasArrived : {false, true}) {
        Battlefield field({0});
        auto& tower = dynamic_cast<ShootingTower&>(field.Build(kMage, 3, 0));
        BaseHero& hero = *field.world.Root().GetInChildren<BaseHero>();
        hero.SetPosition(tower.Position() + Vec2{0, 1});
        SkillKit::Stun(&hero, 1000);
        const float damage = hero.maxDamage, time = tower.mySkills[1].skill->Value("effect_duration", 0);
        Battlefield::Buy(tower, 1, 3);
        field.Run(0.1f);
        field.Stand();
        // Sells either once the shield is on the hero, or as soon as the tower has begun its
        // attack and the shield is still to come.
        ASSERT_TRUE(
            field.RunUntil([&] { return hasArrived ? hero.ShieldLeft() > 0 : !tower.readyToAttack; }, 3));
        Battlefield::Sell(tower);
        // Stops 0.1 seconds short of the full duration and then goes 0.1 past it, so a cloak that
        // ends too early or too late is noticed.
        field.Run(time - 0.1f);
        EXPECT_EQ(hero.ShieldLeft() > 0, hasArrived);
        EXPECT_EQ(hero.maxDamage > damage, hasArrived);
        field.Run(0.2f);
        EXPECT_EQ(hero.ShieldLeft(), 0);
        EXPECT_NEAR(hero.maxDamage, damage, 0.001f);
    }
}

TEST(BranchRulesTest, TheDruidCastsFromHisTwoLeavesInTurnAndHisCirclesGrowWithHisRange) {
    Battlefield field;
    auto& tower = dynamic_cast<MageTower&>(field.Build(kMage, 3, 0));
    field.Stand();
    std::vector<Vec2> from;
    for (size_t casts = 1; casts <= 3; ++casts) {
        // Each cast gives one blow, so the shooting point is read once after each of three casts:
        // the first and third must agree, the second must differ.
        ASSERT_TRUE(field.RunUntil([&] { return field.blows.size() == casts; }, 3));
        from.push_back(tower.ShootPoint());
    }
    EXPECT_NE(from[0], from[1]);
    EXPECT_EQ(from[0], from[2]);

    auto expectCircles = [&](float radius) {
        tower.Object().ForEach<RangeCircle>(
            [&](RangeCircle& range) { EXPECT_FLOAT_EQ(range.myCircle->radius, radius); });
    };
    const float radius = tower.mySkills[1].skill->Value("range", 0);
    // A bonus of 0.2 turns a radius of 3 into 3.6.
    tower.SetRangeBonus(0.2f);
    expectCircles(radius * 1.2f);
    Battlefield::Sell(tower);
    // The next tower has to be the very same object, or the check would not show that the sale
    // took the range bonus back.
    ASSERT_EQ(&field.Build(kMage, 3, 0), &tower);
    expectCircles(radius);
}

TEST(BranchRulesTest, TheWardensCastTheVolleyFirstAndEachCastTakesItsTime) {
    Battlefield field;
    auto& tower = dynamic_cast<ShootingTower&>(field.Build(kArcher, 3, 2));
    for (int skill : {0, 1}) Battlefield::Buy(tower, skill, 1);
    // Without an enemy nothing is cast, so both skills have time to become ready and the order of
    // casting can show itself.
    field.Run(30);
    field.Stand();
    ASSERT_TRUE(field.RunUntil([&] { return !tower.mySkills[0].isReady; }, 1));
    const float volley = field.Now();
    field.RunUntil([&] { return !tower.mySkills[1].isReady; }, 3);
    EXPECT_NEAR(field.Now() - volley, 1.34f, kTick);
    field.Run(0.8f);
    // While the two casts go on, the crew must not shoot, so all blows so far belong to the tower.
    EXPECT_TRUE(std::ranges::none_of(field.blows, [&](const Hit& hit) { return hit.attacker != &tower; }));
}

TEST(BranchRulesTest, AFullStreakGrowsWithTheLevelThatIsBought) {
    Battlefield field;
    BaseTower& tower = field.Build(kArcher, 3, 1);
    Battlefield::Buy(tower, 1, 1);
    // Meant to be more kills than the stack holds, so that the streak is full.
    for (int i = 0; i < 20; ++i) tower.EventKill({});
    const float bonus = tower.maxRangedDamage - tower.maxRangedDamageInit;
    Battlefield::Buy(tower, 1, 2);
    const TowerSkillTable& data = *tower.mySkills[1].skill;
    // The level bought must change the running streak without a new kill: going from 2% to 3% for
    // each head has to make the bonus 1.5 times as large.
    EXPECT_NEAR((tower.maxRangedDamage - tower.maxRangedDamageInit) / bonus,
                data.Value("bonus_damage_per_head", 1) / data.Value("bonus_damage_per_head", 0), 0.001);
}

}  // namespace branch_skills
