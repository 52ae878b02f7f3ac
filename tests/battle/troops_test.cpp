// The troops of the barracks' branches and the dragons, in a real battle.
#include "battle/battlefield.h"
#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/chosen_battle.h"
#include "battle/soldiers/dragons/dragon_soldier.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/units/range_detectors.h"
#include "engine/scene/scene_file.h"

namespace {

using namespace EffectIdConstants;
using TroopSkill = SkillCase::Bought;
// Branch indexes, passed to Build and to the skill tables. Equal numbers mean different branches
// under TowerType::Barrack and under TowerType::Dragon, so a constant only makes sense next to its
// own tower type.
constexpr int kMountain = 0, kSilver = 1, kSilvan = 2;
constexpr int kFireDragon = 0, kEarthDragon = 1, kIceDragon = 2;

// The cast is to a reference, so a tower that trains no troops throws std::bad_cast here. The list
// may be empty while troops are in training, so front() is only good after a wait or an assertion.
const std::vector<Ref<Soldier>>& Squad(BaseTower& tower) {
    return dynamic_cast<TroopTower&>(tower).trainModule().Troops();
}

// All have come to the flag, and no critical hit blurs their numbers. Answers the first.
Soldier& Muster(Battlefield& field, BaseTower& tower) {
    // Waiting for one troop moves the whole field on, so the later ones have often arrived
    // already. Only the troops in the list at this moment lose their critical chance; whoever is
    // trained afterwards is not touched.
    for (const auto& troop : Squad(tower)) {
        EXPECT_TRUE(field.RunUntil([&] { return troop->myState() != Blocker::AI_STATE::RALLY; }));
        troop->critChance = 0;
    }
    return *Squad(tower).front();
}
Soldier& Muster(const TroopSkill& skill) { return Muster(skill.field, skill.tower); }

// He stands and hurts nobody.
BaseEnemy& Dummy(Battlefield& field, float ahead = 0, float armor = 0, float resistance = 0) {
    BaseEnemy& enemy = field.Stand(ahead);
    // With no damage from the dummy, a troop's health changes only through what the check does to
    // it, so health can be compared exactly.
    enemy.minDamage = enemy.maxDamage = 0;
    enemy.isRooted = true;  // a slow would give him the least speed that anybody has
    // Current and maximum are set together, so that a formula gets the same number whichever of
    // the two it reads.
    enemy.maxArmor = enemy.armor = armor;
    enemy.maxResistance = enemy.resistance = resistance;
    return enemy;
}

std::vector<Battlefield::Blow> BlowsOn(const Battlefield& field, const BaseUnit& victim, AttackType type,
                                       const BaseUnit* by = nullptr) {
    std::vector<Battlefield::Blow> found;
    for (const auto& blow : field.blows)
        if (blow.target == &victim && blow.attackType == type && (!by || blow.attacker == by))
            found.push_back(blow);
    return found;
}

void ExpectBlows(const std::vector<Battlefield::Blow>& blows, size_t count, float damage, DamageType type,
                 float interval = 0) {
    // A failed ASSERT leaves only this function, and the calling check goes on. It is still needed
    // first, since the loop below indexes up to count.
    ASSERT_EQ(blows.size(), count);
    for (size_t i = 0; i < count; ++i) {
        EXPECT_NEAR(blows[i].damage, damage, 0.01f);
        EXPECT_EQ(blows[i].damageType, type);
        // The first blow has nothing before it to measure from, and an interval of 0 leaves the
        // rhythm unchecked. With an interval of 1, blows at 7.0, 8.0 and 9.0 pass, while a gap of
        // 1.1 fails.
        if (i > 0 && interval > 0) {
            EXPECT_NEAR(blows[i].time - blows[i - 1].time, interval, 0.02f);
        }
    }
}

// Waits for the effect to come, and answers how long it stays.
float TimeUnder(Battlefield& field, const BaseUnit& unit, int effectId) {
    // The wait is long because a skill may have to go through its whole cooldown first. The second
    // wait is not checked here: an effect that never ends shows up as a wrong time in the caller's
    // comparison.
    EXPECT_TRUE(field.RunUntil([&] { return unit.HasEffect(effectId); }, 200));
    const float begin = field.Now();
    field.RunUntil([&] { return !unit.HasEffect(effectId); });
    return field.Now() - begin;
}

// Waits until a troop's skill has been spent, and answers how long it then takes to be ready.
float TimeToBeReady(Battlefield& field, const SkillState& own) {
    // Both waits are needed to catch the very moment of spending. Were the skill already cooling
    // down when this is called, timing from there would give only the rest of the cooldown.
    EXPECT_TRUE(field.RunUntil([&] { return own.isReady; }));
    EXPECT_TRUE(field.RunUntil([&] { return !own.isReady; }));
    const float begin = field.Now();
    field.RunUntil([&] { return own.isReady; });
    return field.Now() - begin;
}

// The cast throws for a soldier that is no GrownDragon, so this is only for dragons that can fly
// off on a skill.
void AwaitFlight(Battlefield& field, const Soldier& dragon, bool isFlying) {
    EXPECT_TRUE(
        field.RunUntil([&] { return dynamic_cast<const GrownDragon&>(dragon).IsFlying() == isFlying; }));
}

// ---- the barracks ----

void CheckDrink(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& fighter = Muster(skill);
    // Without regeneration, anything gained above the 100 set below must come from the drink.
    fighter.regenRate = 0;
    struct Case {
        const char* what;
        float ahead;
        int fallen;
        bool isSilent;
        int drinks;
    };
    // The cases run one after another on the same fighter and field, so each sets his health and
    // his silence anew.
    for (const Case& row : {Case{"his own enemy", 0, 1, false, 1}, Case{"two at once", 0, 2, false, 2},
                            Case{"far away", 5, 1, false, 0}, Case{"silenced", 0, 1, true, 0}}) {
        std::vector<BaseEnemy*> enemies;
        for (int i = 0; i < row.fallen; ++i) enemies.push_back(&Dummy(field, row.ahead));
        field.Run(2);
        fighter.health = 100;
        fighter.SetSilenced(row.isSilent);
        // No time passes between the kills, so two deaths fall in the same moment and must still
        // give two drinks. If a drink healed 30, he would end at 160, or at his maximum if that is
        // lower.
        for (BaseEnemy* enemy : enemies) Battlefield::Kill(*enemy);
        field.Run(3);
        const float healed = 100 + static_cast<float>(row.drinks) * skill.Number("healing_health");
        EXPECT_FLOAT_EQ(fighter.health, std::min(healed, fighter.maxHealth)) << row.what;
    }
    // With nothing else to do he first lifts his tankard.
    fighter.SetSilenced(false);
    BaseEnemy& flier = Dummy(field);
    // A flying enemy leaves him without anyone to fight, which the cases above do not do, so here
    // the healing goes through the animation.
    flier.myType.push_back(UnitType::FLY);
    field.Run(1);
    fighter.health = 100;
    Battlefield::Kill(flier);
    // The two short runs pin down when the healing lands: after 0.3 s he is drinking but still has
    // 100, after 0.6 s he has the health. Healing at the moment of death would fail the first
    // half.
    field.Run(0.3f);
    EXPECT_TRUE(fighter.IsAnimating({"skill_1"}));
    EXPECT_EQ(fighter.health, 100);
    field.Run(0.3f);
    EXPECT_EQ(fighter.health, 100 + skill.Number("healing_health"));
}

void CheckStoneFace(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& fighter = Muster(skill);
    BaseEnemy& enemy = Dummy(field);
    // The skill must be active before the test hit, or the full 100 would go through.
    ASSERT_TRUE(field.RunUntil([&] { return fighter.HasEffect(MOUNTAIN_SHIELD_EFFECT); }));
    // A hit of exactly 100 turns a percentage into points: with a reduction of 40 he loses 60. The
    // damage is DIRECT and comes from nobody.
    fighter.EventGetAttacked({100, DamageType::DIRECT, AttackType::OTHER, nullptr, &fighter});
    EXPECT_NEAR(fighter.maxHealth - fighter.health, 100 - skill.Number("reduced_damage"), 0.01f);
    // Drops the blows struck before this point, so that the count below covers only the time under
    // the effect.
    field.blows.clear();
    EXPECT_NEAR(TimeUnder(field, fighter, REDUCE_TAKE_DAMAGE_ATTACK), skill.Number("effect_lifetime"), 0.05f);
    // Under the effect each swing leaves two records, the ordinary physical blow and the DIRECT
    // bonus. Six records are therefore three swings, and three bonuses are expected.
    const size_t blows = BlowsOn(field, enemy, AttackType::MELEE, &fighter).size() / 2;
    EXPECT_GT(blows, 1u);
    // He goes on hitting for 4 s after the effect has ended. The physical blows are then thrown
    // out, so a bonus that outlived its effect would make the count too high.
    field.Run(4);
    auto bonuses = BlowsOn(field, enemy, AttackType::MELEE, &fighter);
    std::erase_if(bonuses, [](auto& blow) { return blow.damageType == DamageType::PHYSICAL; });
    ExpectBlows(bonuses, blows, skill.Number("pure_damage_bonus") + skill.Share("hp_per") * fighter.maxHealth,
                DamageType::DIRECT);
    EXPECT_NEAR(TimeToBeReady(field, fighter.myOwnSkill[1]), skill.Cooldown(), 0.05f);
}

void CheckSilverMark(const TroopSkill& skill) {
    Muster(skill);
    BaseEnemy& enemy = Dummy(skill.field, 0, 0, 50);
    skill.field.Run(8);
    // No attacker is named, so the blows of the whole squad count together towards the stacks.
    // More than 12 are demanded so that several marks must have gone off.
    const size_t blows = BlowsOn(skill.field, enemy, AttackType::MELEE).size();
    EXPECT_GT(blows, 12u);
    // The division drops the remainder, since an unfinished stack deals nothing: with a stack of
    // 3, 14 blows give 4 hits. At a share of 20%, each would deal 10 to this enemy with 50
    // resistance.
    ExpectBlows(BlowsOn(skill.field, enemy, AttackType::OTHER),
                blows / static_cast<size_t>(skill.Number("stack_count")),
                50 * skill.Share("damage_bonus_by_magic_resistance"), DamageType::PHYSICAL);

    // The bonus is a share of resistance, so without it there should be nothing to add. The limit
    // of 1000 is a loose ceiling for 4 s of ordinary blows, not an exact sum.
    enemy.maxResistance = 0;
    const float health = enemy.health;
    skill.field.Run(4);
    EXPECT_LT(health - enemy.health, 1000) << "without resistance only the blows hurt";
}

void CheckSilverRage(const TroopSkill& skill) {
    Soldier& knight = Muster(skill);
    // Regeneration could lift him over the edge by itself, and he is set only one point away from
    // it.
    knight.regenRate = 0;
    const float edge = skill.Share("health_condition") * knight.maxHealth;
    // Crosses the threshold down, up and down again, so the bonuses must also go away and come
    // back without piling up. With an edge of 100 the targets are 101, 99, 101 and 99; the third
    // step passes a damage of -2, which has to raise his health.
    for (const float health : {edge + 1, edge - 1, edge + 1, edge - 1}) {
        knight.EventGetAttacked(
            {knight.health - health, DamageType::DIRECT, AttackType::OTHER, nullptr, &knight});
        skill.field.Run(0.05f);
        const bool rages = health < edge;
        EXPECT_EQ(knight.HasEffect(SILVER_KNIGHT_RAGE_SHIELD_EFFECT), rages);
        // A shorter attack time means faster blows, so the ratio is taken this way round: with a
        // bonus of 50%, a maxAttackTime of 1.5 s becomes 1 s and the ratio is 1.5.
        EXPECT_NEAR(knight.maxAttackTime / knight.attackTime, rages ? 1 + skill.Share("aspd_bonus") : 1,
                    1e-4f);
        EXPECT_NEAR(knight.lifeSteal, rages ? skill.Share("lifesteal_bonus") : 0, 1e-4f);
    }
}

// Skill hits come in the tower's name, once for each ordinary attack that armed them.
void ExpectSilvanHits(const TroopSkill& skill, const BaseUnit& enemy, AttackType type, float damage) {
    // The second BlowsOn counts everybody's blows, the tower's among them, so the hits are taken
    // off to leave the ordinary attacks. With 125 records, 25 of them the tower's, the rate is 25
    // / 100.
    const auto hits = BlowsOn(skill.field, enemy, type, &skill.tower);
    const auto ordinary = static_cast<float>(BlowsOn(skill.field, enemy, type).size() - hits.size());
    // The rate comes from chance, hence the wide tolerance and the long runs in the callers.
    EXPECT_NEAR(static_cast<float>(hits.size()) / ordinary, skill.Share("trigger_rate"), 0.08f);
    const auto plain =
        std::ranges::count_if(hits, [&](auto& hit) { return std::abs(hit.damage - damage) < 0.01f; });
    const auto doubled =
        std::ranges::count_if(hits, [&](auto& hit) { return std::abs(hit.damage - 2 * damage) < 0.01f; });
    // A hit may deal the plain damage or exactly twice as much, and nothing else. The next line
    // also fails when there were no hits at all, since 0 is not greater than 0.
    EXPECT_EQ(plain + doubled, std::ssize(hits));
    EXPECT_GT(plain, 2 * doubled);
}

void CheckRoundDance(const TroopSkill& skill) {
    Muster(skill);
    BaseEnemy &enemy = Dummy(skill.field, 0, 0, 40), &far = Dummy(skill.field, 5);
    // A long run, to gather enough blows for the measured trigger rate to settle within its
    // tolerance.
    skill.field.Run(100);
    ExpectSilvanHits(skill, enemy, AttackType::MELEE,
                     skill.Number("damage") + 40 * skill.Share("percent_convert_resist"));
    EXPECT_EQ(far.health, far.maxHealth);
}

void CheckGapFinder(const TroopSkill& skill) {
    Muster(skill);
    // The extra hits come in the tower's name, and Muster takes the critical chance only from the
    // soldiers.
    skill.tower.critChance = 0;
    // He stands too far off for a sword fight, because the check counts only RANGED blows. His
    // armour of 40 feeds the converted part of the damage.
    BaseEnemy& enemy = Dummy(skill.field, 2.2f, 40);
    skill.field.Run(120);
    ExpectSilvanHits(skill, enemy, AttackType::RANGED,
                     skill.Number("damage") + 40 * skill.Share("percent_convert_armor"));
}

// ---- the dragons ----

void CheckFireball(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    // Taken before anything has run, so that the check further down can show that a newly bought
    // skill starts with its cooldown instead of firing at once.
    const float bought = field.Now();
    Soldier& dragon = Muster(skill);
    BaseEnemy& enemy = Dummy(field, 1.5f);
    EXPECT_NEAR(TimeUnder(field, enemy, FIRE_DRAGON_MARK_EFFECT), skill.Number("duration_effect"), 0.05f);
    // TimeUnder has returned only after the mark ran out, so by now the ball and the burning have
    // been recorded as well.
    const auto balls = BlowsOn(field, enemy, AttackType::OTHER);
    ExpectBlows(balls, 1,
                skill.Number("damage") + skill.Share("atk_percent_convert") * dragon.maxRangedDamage,
                DamageType::MAGIC);
    EXPECT_GT(balls.at(0).time - bought, skill.Cooldown());
    auto burns = BlowsOn(field, enemy, AttackType::DAMAGE_OVER_TIME);
    const float burn = skill.Share("hp_per_convert_damage") * enemy.maxHealth;
    // Both burns arrive as DAMAGE_OVER_TIME and can be told apart only by size. This holds as long
    // as a tick of the ordinary shots stays more than 1 below a tick of the skill.
    std::erase_if(burns, [&](auto& tick) { return tick.damage < burn - 1; });  // those of its shots
    ExpectBlows(burns, static_cast<size_t>(skill.Number("duration")), burn, DamageType::DIRECT, 1);
    EXPECT_NEAR(TimeToBeReady(field, dragon.myOwnSkill[0]), skill.Cooldown(), 0.05f);
}

void CheckFireBreath(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& dragon = Muster(skill);
    BaseEnemy &enemy = Dummy(field, 1), &marked = Dummy(field, 1.4f), &far = Dummy(field, -2.5f);
    AwaitFlight(field, dragon, true);
    // Laid only once the dragon is on its way, so that the 10 s last through the whole breath.
    Lay(FIRE_DRAGON_MARK_EFFECT, &marked, 10);
    // The breath is over when the dragon has landed, so all its blows can be counted, and it must
    // be back at its flag.
    AwaitFlight(field, dragon, false);
    EXPECT_LT(Distance(dragon.Position(), field.spot), 0.01f);
    const auto ticks = static_cast<size_t>(skill.Number("blows"));
    const float damage = skill.Number("damage") + skill.Share("atk_percent_convert") * dragon.maxRangedDamage;
    ExpectBlows(BlowsOn(field, enemy, AttackType::OTHER), ticks, damage, DamageType::MAGIC,
                skill.Number("interval"));
    // The mark changes the type of the damage from MAGIC to DIRECT but not its amount.
    ExpectBlows(BlowsOn(field, marked, AttackType::OTHER), ticks, damage, DamageType::DIRECT);
    EXPECT_TRUE(BlowsOn(field, far, AttackType::OTHER).empty());
    EXPECT_NEAR(TimeToBeReady(field, dragon.myOwnSkill[1]), skill.Cooldown(), 0.05f);
}

void CheckPoisonTrail(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& dragon = Muster(skill);
    BaseEnemy& enemy = Dummy(field, 0.5f, 0, 50);
    ASSERT_TRUE(field.RunUntil([&] { return enemy.HasEffect(EARTH_DRAGON_POISON_SKILL_1_EFFECT); }));
    // A reference into the effect that lies on the enemy, so its values are read before the field
    // runs on.
    const auto& poison = dynamic_cast<PoisonEffect&>(*enemy.GetEffect(EARTH_DRAGON_POISON_SKILL_1_EFFECT));
    EXPECT_FLOAT_EQ(poison.damagePerSec, skill.Number("damage") + 50 * skill.Share("res_percent_convert"));
    EXPECT_FLOAT_EQ(poison.reduceMoveSpeedPercent, skill.Share("ratio_reduce"));
    EXPECT_GT(enemy.attackTime, enemy.maxAttackTime);
    // He may stand in the next pool too.
    EXPECT_NEAR(TimeUnder(field, enemy, EARTH_DRAGON_POISON_SKILL_1_EFFECT),
                skill.Number("duration_effect") + 0.2f, 0.3f);
    EXPECT_NEAR(TimeToBeReady(field, dragon.myOwnSkill[0]), skill.Cooldown(), 0.05f);
    // The trail must come a second time after its cooldown, not only once for each purchase.
    ASSERT_TRUE(field.RunUntil([&] { return enemy.HasEffect(EARTH_DRAGON_POISON_SKILL_1_EFFECT); }));
}

void CheckSoftMoss(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& dragon = Muster(skill);
    Soldier& soldier = Muster(field, field.Build(TowerType::Barrack, 1));
    // The soldier is almost dead and the dragon unhurt, which shows both uses of the same number:
    // with hp_buff at 40 he rises to 41, while the dragon gets a shield of 40.
    soldier.health = 1, soldier.regenRate = 0;
    BaseEnemy& enemy = Dummy(field, 2.5f);
    ASSERT_TRUE(field.RunUntil([&] { return soldier.HasEffect(EARTH_DRAGON_BUFF_EFFECT); }));
    field.Run(0.1f);
    EXPECT_FLOAT_EQ(soldier.health, 1 + skill.Number("hp_buff"));
    EXPECT_FLOAT_EQ(dragon.ShieldLeft(), skill.Number("hp_buff"));
    // Long enough for every stack to be laid. The bonus must then stop at its limit: 3 stacks of 5
    // give 15 above the maximum, however often the buff returns.
    field.Run(10);
    for (const Soldier* unit : {&dragon, &soldier}) {
        EXPECT_FLOAT_EQ(unit->armor - unit->maxArmor, skill.Number("stack") * skill.Number("armor_bonus"));
        EXPECT_FLOAT_EQ(unit->resistance - unit->maxResistance,
                        skill.Number("stack") * skill.Number("res_bonus"));
    }
    EXPECT_FALSE(enemy.HasEffect(EARTH_DRAGON_BUFF_EFFECT));
    // The barrack was built only for this check and leaves with it.
    Battlefield::Sell(*soldier.homeTower);
}

void CheckColdBreath(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& dragon = Muster(skill);
    BaseEnemy& enemy = Dummy(field, 1, 100);
    // The slow lasts half a second longer than time_slow, which is as long as the interval between
    // two blows checked below.
    EXPECT_NEAR(TimeUnder(field, enemy, SLOW), 0.5f + skill.Number("time_slow"), 0.05f);
    const auto ticks = static_cast<size_t>(skill.Number("blows"));
    ExpectBlows(BlowsOn(field, enemy, AttackType::OTHER), ticks,
                skill.Number("damage") + 100 * skill.Share("percent_convert_armor"), DamageType::MAGIC, 0.5f);
    EXPECT_NEAR(TimeToBeReady(field, dragon.myOwnSkill[0]), skill.Cooldown(), 0.05f);
}

void CheckSnowGlobe(const TroopSkill& skill) {
    Battlefield& field = skill.field;
    Soldier& dragon = Muster(skill);
    BaseEnemy &enemy = Dummy(field, 1), &behind = Dummy(field, -1.5f), &far = Dummy(field, 5);
    // The second round shows that the nova comes again and deals the same. The blows are cleared
    // each time, so that each round counts only its own.
    for (int nova = 0; nova < 2; ++nova) {
        field.blows.clear();
        // The 0.9 s on top of time_freeze are three of the 0.3 s intervals between the blows.
        EXPECT_NEAR(TimeUnder(field, behind, FROZEN), 0.9f + skill.Number("time_freeze"), 0.05f);
        const auto ticks = static_cast<size_t>(skill.Number("blows"));
        ExpectBlows(BlowsOn(field, behind, AttackType::OTHER), ticks,
                    skill.Number("damage") + skill.Share("ratio_atk_convert") * dragon.maxRangedDamage,
                    DamageType::MAGIC, 0.3f);
        // Uses at(0) because a failed count in ExpectBlows does not stop this check; an empty list
        // then throws instead of being read.
        const float begin = BlowsOn(field, behind, AttackType::OTHER).at(0).time;
        const auto shots = BlowsOn(field, enemy, AttackType::RANGED);
        // Only the first round starts from zero shots. The second begins when the freeze has run
        // out, and the dragon may have shot again before that.
        if (nova == 0) {
            EXPECT_EQ(std::ranges::count_if(shots, [&](auto& shot) { return shot.time < begin; }),
                      static_cast<int>(skill.Number("stack")));
        }
    }
    EXPECT_EQ(far.health, far.maxHealth);

    // The next one ends with the dragon.
    ASSERT_TRUE(field.RunUntil([&] { return behind.HasEffect(FROZEN); }));
    // The level decides how the dragon goes, so a run over several levels covers both death and
    // sale. This has to stay at the end of the check, as there is no dragon left for anything
    // after it.
    skill.level == 0 ? Battlefield::Kill(dragon) : Battlefield::Sell(skill.tower);
    field.blows.clear();
    field.Run(2);
    EXPECT_TRUE(BlowsOn(field, behind, AttackType::OTHER).empty());
}

// Each row gives the tower type, the branch, the index of the skill, the check that plays it out,
// and pieces of its text. The names in braces are keys of the skill's table, like those the checks
// read with Number and Share.
TEST(TroopsTest, TheSkillsOfTheBarracksDoWhatTheirTablesSay) {
    constexpr TowerType kType = TowerType::Barrack;
    CheckSkills(
        {{kType, kMountain, 0, CheckDrink, {"Heals {healing_health} "}},
         {kType,
          kMountain,
          1,
          CheckStoneFace,
          {"For {effect_lifetime} s", "{reduced_damage}% less", "{pure_damage_bonus} more, plus {hp_per}%"}},
         {kType,
          kSilver,
          0,
          CheckSilverMark,
          {"for {effect_lifetime} s", "{damage_bonus_by_magic_resistance}% of resistance"}},
         {kType,
          kSilver,
          1,
          CheckSilverRage,
          {"Below {health_condition}%", "{aspd_bonus}% faster", "{lifesteal_bonus}% life"}},
         {kType,
          kSilvan,
          0,
          CheckRoundDance,
          {"{trigger_rate}% of his blows", "{damage} damage and {percent_convert_resist}%"}},
         {kType,
          kSilvan,
          1,
          CheckGapFinder,
          {"{trigger_rate}% of his arrows", "{damage} damage and {percent_convert_armor}%"}}});
}

// The skill index in a row must agree with the index into myOwnSkill that its check uses for the
// cooldown.
TEST(TroopsTest, TheSkillsOfTheDragonsDoWhatTheirTablesSay) {
    constexpr TowerType kType = TowerType::Dragon;
    CheckSkills(
        {{kType,
          kFireDragon,
          0,
          CheckFireball,
          {"{damage} damage and {atk_percent_convert}%",
           "{duration_effect} s and burns {hp_per_convert_damage}% of health a second for {duration} s"}},
         {kType,
          kFireDragon,
          1,
          CheckFireBreath,
          {"{blows} times: {damage} damage and {atk_percent_convert}%"}},
         {kType,
          kEarthDragon,
          0,
          CheckPoisonTrail,
          {"{duration_effect} s: {damage} damage and {res_percent_convert}% of resistance a second",
           "slows by {ratio_reduce}%"}},
         {kType,
          kEarthDragon,
          1,
          CheckSoftMoss,
          {"{hp_buff} health and {armor_bonus} armour for {duration} s", "{stack} times",
           "up to {max_shield_percent}%"}},
         {kType,
          kIceDragon,
          0,
          CheckColdBreath,
          {"{blows} times: {damage} damage and {percent_convert_armor}%",
           "slows by {ratio_slow}% for {time_slow} s"}},
         {kType,
          kIceDragon,
          1,
          CheckSnowGlobe,
          {"After {stack} shots", "{blows} times: {damage} damage, {ratio_atk_convert}%",
           "frozen until {time_freeze} s"}}});
}

TEST(TroopsTest, ADragonsShotsAfflictOnceAlsoInItsSecondLife) {
    // Without a chance key, every shot has to afflict; with one, the share of afflicting shots is
    // compared with that chance.
    struct Case {
        int branch, effectId;
        const char *time, *chance;
    };
    for (const Case& row : {Case{kFireDragon, BURNING, "time_burn", nullptr},
                            Case{kEarthDragon, POISON, "time_poison", nullptr},
                            Case{kIceDragon, FROZEN, "time_freeze", "chance"}}) {
        SCOPED_TRACE(row.time);
        Battlefield field;
        BaseTower& tower = field.Build(TowerType::Dragon, 3, row.branch);
        // The first dragon is killed before the enemy appears, so everything counted belongs to
        // its second life. The 25 s cover the training.
        Battlefield::Kill(Muster(field, tower));
        field.Run(25);
        Muster(field, tower);
        BaseEnemy& enemy = Dummy(field, 1);
        // He has to outlive up to 300 s of shots and burning.
        enemy.maxHealth = enemy.health = 1e9f;
        const TowerSkillTable& data = *tower.mySkills[2].skill;
        ExpectTold(tower, 2, 0, {std::string("for {") + row.time + "} s"});
        float laid = 0;
        // Counts each laying of the effect as it happens, which a look at the enemy's effects
        // afterwards could not do. Effects with other ids are passed over.
        enemy.OnNewEffectAdded += {&enemy, "count", [&](DynamicEffect* effect) {
                                       if (effect->id != row.effectId) return;
                                       ++laid;
                                       EXPECT_EQ(effect->liveTime, data.Value(row.time, 0));
                                   }};
        field.Run(row.chance ? 300 : 10);
        const auto shots = static_cast<float>(BlowsOn(field, enemy, AttackType::RANGED).size());
        // One effect for each shot gives 1. If the second life hooked itself up beside the first,
        // each shot would afflict twice and give 2.
        EXPECT_NEAR(laid / shots, row.chance ? data.Value(row.chance, 0, true) : 1, 0.05f);
        EXPECT_FALSE(enemy.target) << "a dragon blocks nobody";
    }
}

TEST(TroopsTest, WhateverBreaksOffAFlightLeavesADragonThatObeysAndFights) {
    struct Case {
        const char* what;
        // The tower is a reference to a pointer because the sale puts a new tower in its place,
        // and the lines after it must look at that one.
        std::function<void(Battlefield&, BaseTower*&, Soldier&)> happen;
    };
    const Case cases[] = {{"stun", [](auto&, auto&, Soldier& dragon) { SkillKit::Stun(&dragon, 1); }},
                          {"lock", [](auto&, auto&, Soldier& dragon) { dragon.homeTower->LockFor(1); }},
                          {"death", [](auto&, auto&, Soldier& dragon) { Battlefield::Kill(dragon); }},
                          {"sale", [](Battlefield& field, BaseTower*& tower, Soldier&) {
                               Battlefield::Sell(*tower);
                               tower = &field.Build(TowerType::Dragon, 3, tower->branch);
                           }}};
    // Three branches, four interruptions and two moments make 24 battles, each on a field of its
    // own.
    for (const int branch : {kFireDragon, kEarthDragon, kIceDragon})
        for (const Case& row : cases)
            for (const bool isCasting : {false, true}) {
                SCOPED_TRACE(std::to_string(branch) + " " + row.what +
                             (isCasting ? " in the cast" : " on the way"));
                Battlefield field;
                BaseTower* tower = &field.Build(TowerType::Dragon, 3, branch);
                // The skill for which the dragon leaves its flag: the second one for the fire
                // dragon, the first for the others.
                const int skill = branch == kFireDragon ? 1 : 0;
                Battlefield::Buy(*tower, skill, 1);
                Soldier& dragon = Muster(field, *tower);
                SkillState& own = dragon.myOwnSkill[static_cast<size_t>(skill)];
                own.isReady = true;
                BaseEnemy& enemy = Dummy(field, 1);
                AwaitFlight(field, dragon, true);
                // The skill counts as spent once the cast begins, so this separates the cast from
                // the flight towards it.
                if (isCasting) field.RunUntil([&] { return !own.isReady; });
                field.Run(0.2f);
                row.happen(field, tower, dragon);
                // Keeps the skill from starting again by itself, so that any skill damage in the
                // next 7 s could only be left over from the broken flight. The short run before
                // the clear lets the interruption take effect.
                own.isReady = false;
                field.Run(0.05f);
                field.blows.clear();
                field.Run(7);
                EXPECT_TRUE(BlowsOn(field, enemy, AttackType::OTHER).empty());
                EXPECT_FALSE(enemy.HasEffect(EARTH_DRAGON_POISON_SKILL_1_EFFECT));
                // The wait is long enough for a fallen or sold dragon to be replaced by a trained
                // one.
                ASSERT_TRUE(
                    field.RunUntil([&] { return !BlowsOn(field, enemy, AttackType::RANGED).empty(); }, 25));
                EXPECT_LT(Distance(Squad(*tower).front()->Position(), field.spot), 0.01f);
            }
}

TEST(TroopsTest, ADragonFliesToItsFlagGrowsThereAndComesBackAfterItsTraining) {
    Battlefield field;
    auto& baby = dynamic_cast<TroopTower&>(field.Build(TowerType::Dragon, 0));
    const Vec2 flag = field.spot + Vec2{1, 1};
    baby.HandleOnRallyDone(flag, true);
    EXPECT_LT(Distance(Muster(field, baby).Position(), flag), 0.001f);

    // An upgrade puts another tower on the plot, so the plot is kept and asked for its tower
    // afterwards.
    const TowerPointController& plot = *baby.myPoint;
    baby.UpgradeTo(0);
    auto& tower = dynamic_cast<TroopTower&>(*plot.myTower);
    auto& young = dynamic_cast<DragonSoldier&>(*Squad(tower).front());
    EXPECT_EQ(young.id, 1);
    // No time has run since the upgrade, so the grown dragon must appear at the moved flag and not
    // fly there from the tower.
    EXPECT_LT(Distance(young.Position(), flag), 0.001f);
    tower.SetRangeBonus(2);
    // A range bonus of 2 comes on top of the usual range, 1 + 2 = 3 times.
    EXPECT_FLOAT_EQ(young._detectRanged->myCircle->radius, 3 * young.attackRange);

    Battlefield::Kill(young);
    const float death = field.Now();
    ASSERT_TRUE(field.RunUntil([&] { return !Squad(tower).empty() && !Squad(tower).front()->IsDead(); }));
    // The return takes a fixed 3 s after the death and then the training time.
    EXPECT_NEAR(field.Now() - death, 3 + tower.timeTrainNewSoldier, 0.05f);
    EXPECT_FLOAT_EQ(young._detectRanged->myCircle->radius, 3 * young.attackRange);
}

TEST(TroopsTest, ADragonThatGrowsAtAnyMomentLeavesOneDragonThatFightsAtItsFlag) {
    struct Case {
        const char* what;
        std::function<void(Battlefield&, TroopTower&, Soldier&)> happen;
    };
    // The stun of 100 s outlasts the 33 s the test runs afterwards, so the new dragon can fight
    // only if it did not inherit it.
    const Case cases[] = {
        {"it draws breath", [](auto& field, auto&, auto&) { field.Run(0.15f); }},
        {"its shot flies",
         [](Battlefield& field, auto&, auto&) {
             field.RunUntil([&] { return field.world.Root().GetInChildren<BaseBullet>() != nullptr; });
         }},
        {"it flies to a new flag",
         [](Battlefield& field, TroopTower& tower, auto&) {
             tower.HandleOnRallyDone(field.spot + Vec2{1, 1}, true);
             field.Run(0.3f);
         }},
        {"it is stunned", [](auto&, auto&, Soldier& old) { SkillKit::Stun(&old, 100); }},
        {"it is locked", [](auto&, TroopTower& tower, auto&) { tower.LockFor(3); }},
        {"it has fallen", [](auto&, auto&, Soldier& old) { Battlefield::Kill(old); }}};
    for (const Case& row : cases) {
        SCOPED_TRACE(row.what);
        Battlefield field;
        auto& young = dynamic_cast<TroopTower&>(field.Build(TowerType::Dragon, 2));
        Soldier& old = Muster(field, young);
        BaseEnemy& enemy = Dummy(field, 1);
        row.happen(field, young, old);
        // Read after the event, because one of the cases moves the flag.
        const Vec2 flag = young.rallyModule.rallyPoint;
        const TowerPointController& plot = *young.myPoint;
        young.UpgradeTo(kIceDragon);

        // Gives the upgrade, the lock and any flight time to settle before the counting starts.
        field.Run(8);
        field.blows.clear();
        field.Run(25);  // longer than the training of another
        const auto& squad = Squad(*plot.myTower);
        ASSERT_EQ(squad.size(), 1u);
        EXPECT_FALSE(old.Object().IsActive());
        EXPECT_TRUE(old.myEffects.empty());
        EXPECT_LT(Distance(squad[0]->Position(), flag), 0.001f);
        // At an attack time of 1.25 s that is 20 shots, give or take one. Fewer would mean that
        // the dragon idled, and about twice as many that a second one was shooting too.
        EXPECT_NEAR(static_cast<float>(BlowsOn(field, enemy, AttackType::RANGED).size()),
                    25 / squad[0]->attackTime, 1);
    }
}

// They come and go while it stands, and must neither miss its bonus nor keep it.
TEST(TroopsTest, TroopsHaveACelestialAuraJustAsLongAsItStands) {
    for (const TowerType type : {TowerType::Barrack, TowerType::Dragon}) {
        Battlefield field;
        BaseTower& tower = field.Build(type, 3, 2);
        const Soldier& first = Muster(field, tower);
        // The plain values, taken before the golem stands, from which both expectations below are
        // reckoned.
        const float damage = first.maxRangedDamage, delay = first.attackTime;
        auto expectAll = [&](float more, float faster) {
            for (const auto& troop : Squad(tower)) {
                EXPECT_NEAR(troop->maxRangedDamage, damage * (1 + more), 0.01f);
                // Speed divides the delay: 25% faster turns 1 s into 0.8 s.
                EXPECT_NEAR(troop->attackTime, delay / (1 + faster), 0.001f);
            }
        };
        BaseTower& golem = field.Build(TowerType::Golem, 3, 1);
        golem.SetPosition(tower.Position() + Vec2{2, 0});
        Battlefield::Buy(golem, 0, 3);
        field.Run(2);
        // Those who survive had the aura laid on them, while the replacement is trained under it;
        // after 25 s all must show the same bonus.
        Battlefield::Kill(*Squad(tower).front());
        field.Run(25);
        // Values are indexed from 0, so the third level bought above is index 2.
        const TowerSkillTable& aura = *golem.mySkills[0].skill;
        expectAll(aura.Value("damage_bonus", 2, true), aura.Value("aspd_bonus", 2, true));
        Battlefield::Sell(golem);
        field.Run(1);
        // Both the old troops and the replacement must be back at the plain values, neither above
        // nor below them.
        expectAll(0, 0);
    }
}

TEST(TroopsTest, TroopsSeeFurtherJustAsLongAsTheirTowersRangeIsRaised) {
    for (const TowerType type : {TowerType::Barrack, TowerType::Dragon}) {
        Battlefield field;
        BaseTower& tower = field.Build(type, 0);
        // Dragons and foot soldiers keep their sight in different detectors, so the radius is read
        // from whichever the troop has.
        auto sight = [](Soldier& troop) {
            auto* dragon = dynamic_cast<DragonSoldier*>(&troop);
            return (dragon ? dragon->_detectRanged->myCircle : troop.sightCircle->myCircle)->radius;
        };
        const float usual = sight(Muster(field, tower));
        SkillKit::Raise(&tower, StatType::ATTACK_RANGE, 0.5f, 30);
        Battlefield::Kill(*Squad(tower).front());
        // The raise lasts 30 s. The first look, after 25 s, finds the replacement trained under
        // it; the second, after 50 s, finds it expired.
        for (const float expected : {usual + 0.5f, usual}) {
            field.Run(25);
            ASSERT_FALSE(Squad(tower).empty());
            for (const auto& troop : Squad(tower)) EXPECT_NEAR(sight(*troop), expected, 0.001f);
        }
    }
}

TEST(TroopsTest, WhoIsTrainedUnderALoanGivesItBackOnce) {
    for (const auto type : {TowerType::Barrack, TowerType::Dragon}) {
        Battlefield field;
        BaseTower& tower = field.Build(type, 0);
        constexpr StatType kLent[] = {StatType::ARMOR, StatType::CRIT_RATE, StatType::HP_REGEN};
        // The order must match kLent, because one index serves both the values and the name in the
        // failure message.
        auto values = [](const Soldier& troop) {
            return std::vector{troop.armor, troop.critChance, troop.regenRate};
        };
        field.RunUntil([&] { return !Squad(tower).empty(); });
        const std::vector<float> usual = values(*Squad(tower).front());
        for (StatType stat : kLent) SkillKit::Raise(&tower, stat, 0.5f, 30);
        Battlefield::Kill(*Squad(tower).front());
        // After 25 s the loan still runs, after 50 s it is over. A troop that gave it back twice
        // would end 0.5 below the usual value.
        for (const float lent : {0.5f, 0.0f}) {
            field.Run(25);
            ASSERT_FALSE(Squad(tower).empty());
            for (const auto& troop : Squad(tower))
                for (size_t i = 0; i < usual.size(); ++i)
                    EXPECT_NEAR(values(*troop)[i], usual[i] + lent, 0.001f) << ToText(kLent[i]);
        }
    }
}

TEST(TroopsTest, AnUpgradedSquadStandsInFormationWhoeverHadFallen) {
    Battlefield field;
    BaseTower& barrack = field.Build(TowerType::Barrack, 0);
    Battlefield::Kill(Muster(field, barrack));
    // Waits until the fallen soldier has left the list, so that the upgrade meets a squad with a
    // gap in it.
    ASSERT_TRUE(field.RunUntil([&] { return Squad(barrack).size() == 2; }));
    const TowerPointController& plot = *barrack.myPoint;
    barrack.UpgradeTo(0);
    field.Run(5);
    // Each troop must stand at his own offset from the flag, so two who shared a place would be
    // found out.
    for (const auto& troop : Squad(*plot.myTower))
        EXPECT_LT(Distance(troop->Position(), field.spot + troop->soldierRallyModule.Diff()), 0.001f);
}

TEST(TroopsTest, AgainstAGodThePoisonTrailRunsThroughTheTarget) {
    Battlefield field;
    auto& tower = dynamic_cast<TroopTower&>(field.Build(TowerType::Dragon, 3, kEarthDragon));
    Battlefield::Buy(tower, 0, 1);
    BaseEnemy& enemy = Dummy(field);
    // The first half of the test needs a place where the trail finds no road; the flag is moved
    // along so that the dragon can reach the enemy.
    enemy.SetPosition(field.spot + Vec2{0, 40});  // far from any road
    tower.HandleOnRallyDone(enemy.Position() + Vec2{1, 0}, true);
    auto isPoisoned = [&] { return enemy.HasEffect(EARTH_DRAGON_POISON_SKILL_1_EFFECT); };
    EXPECT_FALSE(field.RunUntil(isPoisoned, 40));
    EXPECT_LT(enemy.health, enemy.maxHealth) << "without a road it shoots";
    // The mode is static and would carry over into other tests, so it is set back at the end. That
    // is why the line between uses EXPECT: a failing ASSERT would leave before the reset.
    ChosenBattle::selectedMode = GameMode::TRIALOFGODS;
    EXPECT_TRUE(field.RunUntil(isPoisoned, 6));
    ChosenBattle::selectedMode = GameMode::CAMPAIGN;
}

TEST(TroopsTest, ASkeletonFightsAndIsReplacedByANewOne) {
    for (const char* path : {"Soldiers/soldier_6", "Soldiers/soldier_7"}) {
        Battlefield field;
        // The template is changed on a tower taken from the spawner and handed back, so that the
        // Build below gives out a tower that trains this kind of soldier.
        auto& model = dynamic_cast<TroopTower&>(*TowerSpawner::Instance()->TakeTower(1, 0, 0));
        model.troopTemplate = FindTemplate(path)->Get<Soldier>();
        TowerSpawner::Instance()->ReturnTower(&model);
        BaseTower& tower = field.Build(TowerType::Barrack, 0);
        // A Ref and not a plain reference, since it can be asked below whether the soldier still
        // exists.
        const Ref<Soldier> first = &Muster(field, tower);
        EXPECT_TRUE(first->MyName().starts_with("Bony"));
        EXPECT_EQ(first->GetUnitTag(), "Summoned");
        BaseEnemy& enemy = Dummy(field);
        EXPECT_TRUE(
            field.RunUntil([&] { return !BlowsOn(field, enemy, AttackType::MELEE, first.Get()).empty(); }));
        Battlefield::Kill(*first);
        field.Run(15);
        // The fallen skeleton must be gone for good and not be used again, while the squad is back
        // to three.
        EXPECT_FALSE(first);
        EXPECT_EQ(Squad(tower).size(), 3u);
    }
}

}  // namespace
