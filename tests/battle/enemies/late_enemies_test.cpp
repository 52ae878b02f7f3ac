// The enemies of Glimmermere, the Glass Waste and the High Table, and their two bosses.
#include <set>

#include "battle/effects/signature/boss_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_field.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/late/glass_waste.h"
#include "battle/enemies/late/pale_count.h"
#include "battle/flow/wave_controller.h"
#include "data/names/animation_names.h"
#include "engine/animation/puppet.h"

namespace {
using enum DamageType;
using enum AttackType;

// What a blow of that strength takes from its health.
float Wound(BaseUnit& unit, float damage, DamageType type = DIRECT, BaseUnit* by = nullptr) {
    const float before = unit.health;
    unit.EventGetAttacked({damage, type, MELEE, by, &unit});
    return before - unit.health;
}

// Of a burn or a poison, without those of his own healing.
std::vector<Battlefield::Blow> Ticks(const EnemyCase& x, const BaseUnit& unit) {
    // Healing is recorded among the same blows with a damage of zero or less. With it dropped,
    // at(0) is the first tick that hurt.
    auto ticks = x.HitsOn(unit, DAMAGE_OVER_TIME);
    std::erase_if(ticks, [](const Hit& hit) { return hit.damage <= 0; });
    return ticks;
}

// The wait between two blows of one who strikes faster by that part.
float Hastened(const BaseUnit& unit, float part) { return unit.maxAttackTime / (1 + part); }

BaseEnemy& Bystander(EnemyField& field, int id, Vec2 offset) {
    BaseEnemy& enemy = field.Stand(0, id);
    enemy.SetPosition(field.spot + offset);
    enemy.Stun(0);
    return enemy;
}

// Judged by the skin alone, so a caller who cares about the stats has to check them as well.
bool IsEmpowered(const BaseUnit& unit) {
    return unit.myAnimSkeleton->Skin() == AnimationConstants::SKIN_POWER;
}

// Takes whoever joined the field last, so it must be called right after the kill, before anyone
// else is sent. An empty field would make back() undefined.
BaseEnemy& SecondForm() { return *EnemySpawner::Instance()->enemiesOnField.back(); }

// One ally stands 1 away and another 4 away to show the reach. The blocker shows that the shield
// goes to the caster's own side only.
void CheckShields(const EnemyCase& x) {
    BaseEnemy &near = Bystander(x.field, 1, {0, -1}), &far = Bystander(x.field, 1, {0, -4});
    x.Cast();
    EXPECT_NEAR(x.enemy.ShieldLeft(), x.data.value, 3);
    EXPECT_EQ(near.ShieldLeft(), x.data.value);
    EXPECT_EQ(far.ShieldLeft(), 0);
    EXPECT_EQ(x.blocker.ShieldLeft(), 0);
    x.field.Run(x.data.time);
    EXPECT_EQ(near.ShieldLeft(), 0);
}

void CheckSpilledWine(const EnemyCase& x) {
    x.Cast();
    // He comes after the cast, so what weakens and burns him is the wine on the ground and not the
    // cast itself. At a ratio of 0.25 his resistance of 40 would fall to 30.
    BaseUnit& comer = x.field.Friend({0, -1});
    comer.resistance = 40;
    x.field.Run(1.1f);
    EXPECT_NEAR(comer.resistance, 40 * (1 - x.data.Ratio()), 0.01);
    const Hit burn = Ticks(x, comer).at(0);
    EXPECT_EQ(burn.damage, x.data.value);
    EXPECT_EQ(burn.damageType, MAGIC);
    EXPECT_NEAR(x.enemy.attackTime, Hastened(x.enemy, x.data.Ratio1()), 0.001);
}

void CheckDrain(const EnemyCase& x) {
    BaseUnit& leaver = x.field.Friend({0, -1});
    // The leaver gets a head start of 0.1 s over the three others, since the checks below need him
    // among the drained.
    x.field.Run(0.1f);
    for (float side : {-0.5f, 0.0f, 0.5f}) x.field.Friend({side, 1});
    x.field.Run(0.1f);
    // A known health to start from makes the gain from the sips measurable; it must exceed eight
    // of them.
    x.enemy.health = 1000;
    x.Cast();
    EXPECT_EQ(x.enemy.CountEffects<PaleCountLifeSteal>(), x.data.maxValue);
    const auto sips = Ticks(x, leaver);
    EXPECT_EQ(sips.at(0).damage, x.data.valuePerTime);
    EXPECT_NEAR(sips.at(2).time - sips.at(1).time, x.data.time1, 0.02);
    EXPECT_GT(x.enemy.health, 1000 + 8 * x.data.valuePerTime);
    leaver.SetPosition(x.field.spot + Vec2{0, -4});
    x.field.Run(0.2f);
    // Walking out of reach breaks his link and no other, so the count falls by exactly one.
    EXPECT_EQ(x.enemy.CountEffects<PaleCountLifeSteal>(), x.data.maxValue - 1);
}

void CheckFlourish(const EnemyCase& x) {
    BaseUnit &near = x.field.Friend({0, -1}), &far = x.field.Friend({0, -2.5f});
    x.field.BeginCast(x.skill);
    // This wound falls in the middle of the cast, when part of the damage is held off; the last
    // one comes after it and must count in full. With a ratio of 0.5 the first would take 50 and
    // the last 100.
    EXPECT_NEAR(Wound(x.enemy, 100), 100 * (1 - x.data.Ratio()), 0.1);
    x.field.Run(x.skill.GetDurationSkill() + 0.1f);
    x.ExpectHit(near, x.data.value, MAGIC, AOE);
    EXPECT_TRUE(x.HitsOn(far, AOE).empty());
    EXPECT_NEAR(Wound(x.enemy, 100), 100, 0.1);
}

void CheckFrenzy(const EnemyCase& x) {
    x.field.RunUntil([&] { return x.HitsOn(x.blocker, MELEE).size() == 2; });
    // Each blow adds one step of haste, so two blows give twice the ratio.
    EXPECT_NEAR(x.enemy.attackTime, Hastened(x.enemy, 2 * x.data.Ratio()), 0.001);
    x.field.Run(25);
    // After 25 s of fighting the steps have reached their ceiling, Ratio1, and go no higher.
    EXPECT_NEAR(x.enemy.attackTime, Hastened(x.enemy, x.data.Ratio1()), 0.001);
    // The stun keeps him from striking for longer than the haste lasts, so all steps lapse and the
    // next blow starts again from one. The blows are cleared so that the wait below ends at a new
    // one and not at an old one.
    SkillKit::Stun(&x.enemy, x.data.time + 1);
    x.field.blows.clear();
    x.field.RunUntil([&] { return !x.HitsOn(x.blocker, MELEE).empty(); });
    EXPECT_NEAR(x.enemy.attackTime, Hastened(x.enemy, x.data.Ratio()), 0.001);
}

void CheckShout(const EnemyCase& x) {
    std::vector<BaseUnit*> hearers{&x.blocker};
    for (int i = 0; i < 5; ++i) hearers.push_back(&x.field.Friend({0.3f * static_cast<float>(i), -1}));
    // The speed loses the ratio as a flat amount. The wait grows by as much as the same haste
    // would shorten it: with a wait of 1 and a ratio of 0.25 haste gives 0.8, so the slowed wait
    // is 1.2.
    auto slowed = [&] {
        return std::ranges::count_if(hearers, [&](const BaseUnit* unit) {
            return std::abs(unit->maxMoveSpeed - x.data.Ratio() - unit->moveSpeed) < 0.001f &&
                   std::abs(2 * unit->maxAttackTime - Hastened(*unit, x.data.Ratio()) - unit->attackTime) <
                       0.001f;
        });
    };
    x.field.BeginCast(x.skill);
    x.field.Run(1);
    // Six could hear him, the blocker and five friends, but the row limits how many are slowed.
    EXPECT_EQ(slowed(), x.data.value);
    // A second shout meanwhile does not make it last longer.
    x.skill.PlaySkill();
    // By now time + 0.2 s have passed since the first cast began. Had the second shout renewed the
    // slowing, somebody would still be slow here.
    x.field.Run(x.data.time - 0.8f);
    EXPECT_EQ(slowed(), 0);
    x.Cast();
    EXPECT_EQ(slowed(), x.data.value);
}

void CheckRose(const EnemyCase& x) {
    x.field.RunUntil([&] { return !x.HitsOn(x.blocker, MELEE).empty(); });
    // An ordinary blow is measured first, because the rose is expected to deal twice as much.
    const float blow = x.HitsOn(x.blocker, MELEE).back().damage;
    x.blocker.maxDamage = 50;
    x.Cast();
    x.field.Run(0.5f);
    x.ExpectHit(x.blocker, 2 * blow, DIRECT, RANGED);
    // Here the row's value is itself the fraction, without going through Ratio(). A value of 0.2
    // would leave 40 of the 50.
    EXPECT_NEAR(x.blocker.maxDamage / 50, 1 - x.data.value, 0.001);
    x.field.Run(1);
    EXPECT_EQ(Ticks(x, x.blocker).at(0).damage, x.data.valuePerTime);
}

void CheckBeat(const EnemyCase& x) {
    // The cooldown runs out first, so that in the next check only the fight can be what keeps him
    // from drumming.
    x.field.Run(x.data.cooldown + 0.1f);
    std::vector<BaseEnemy*> column{&x.enemy};
    for (int i = 0; i < 8; ++i) column.push_back(&Bystander(x.field, 1, {0.1f * static_cast<float>(i), -1}));
    auto hurried = [&] {
        return std::ranges::count_if(column, [&](const BaseEnemy* unit) {
            return unit->HasEffect(EffectIdConstants::ENEMY_31_EFFECT_BUFF);
        });
    };
    x.field.Run(1);
    EXPECT_EQ(hurried(), 0) << "he does not drum while he fights";
    const float pace = column[1]->moveSpeed;
    Battlefield::Kill(x.blocker);
    x.field.RunUntil([&] { return hurried() > 0; }, 3);
    // Nine stand in the column, himself included, and the row says how many of them are hurried.
    EXPECT_EQ(hurried(), x.data.value);
    EXPECT_NEAR(column[1]->moveSpeed, pace + x.data.Ratio1(), 0.001);
    EXPECT_NEAR(column[1]->attackTime, Hastened(*column[1], x.data.Ratio()), 0.001);
    // Silenced when his time has come, he waits another whole cooldown.
    x.enemy.moveSpeed = 0;
    // With a cooldown of 10 he is due at 10, silenced until 12, and must start only after 20, not
    // as soon as the silence ends.
    SkillKit::Silence(&x.enemy, x.data.cooldown + 2);
    x.field.Run(2 * x.data.cooldown);
    EXPECT_FALSE(x.enemy.usesSkillGait);
    EXPECT_TRUE(x.field.RunUntil([&] { return x.enemy.usesSkillGait; }, 1));
}

void CheckSting(const EnemyCase& x) {
    // Friend() takes an offset from field.spot, so the blocker's position is first turned into
    // one. This puts the friend right beside the blocker, where the sting splashes.
    BaseUnit& near = x.field.Friend(x.blocker.Position() - x.field.spot + Vec2{0.3f, 0.3f});
    BaseUnit& far = x.field.Friend({0, -2});
    x.Cast();
    x.field.Run(0.5f);
    x.ExpectHit(near, x.data.value, MAGIC, RANGED);
    EXPECT_TRUE(x.HitsOn(far, RANGED).empty());
    // Without anybody to sting it is not spent.
    x.skill.PlaySkill();
    x.enemy.target = nullptr;
    x.enemy.enemiesInSight.clear();
    // The clip's event is fired by hand once the target and all in sight are gone, so the skill
    // finds nobody at the very moment of the sting.
    x.enemy.CallbackAnimationEvent("skill_1");
    EXPECT_TRUE(x.skill.isReady);
}

void CheckWobble(const EnemyCase& x) {
    Wound(x.enemy, 1);
    x.field.Run(x.data.time - 0.1f);
    // The second wound comes just before the wobble ends. It is over 0.1 s after its time, counted
    // from the first wound, so being hit again does not prolong it.
    Wound(x.enemy, 1);
    EXPECT_NEAR(x.enemy.moveSpeed, x.enemy.maxMoveSpeed - x.data.Ratio(), 0.001);
    EXPECT_TRUE(x.enemy.ChooseClip(AnimationType::MOVE).starts_with("skill_2"));
    x.field.Run(0.2f);
    EXPECT_NEAR(x.enemy.moveSpeed, x.enemy.maxMoveSpeed, 0.001);
    EXPECT_FALSE(x.enemy.usesSkillGait);
}

void CheckRage(const EnemyCase& x) {
    x.field.Run(0.6f);
    const float damage = x.enemy.maxDamage;
    // The row's value is a percentage of full health. With 2000 health and a value of 50 this
    // wound leaves exactly 1000, and only the next point sets off the rage.
    Wound(x.enemy, x.enemy.health - x.enemy.maxHealth * x.data.value / 100);
    EXPECT_EQ(x.enemy.maxDamage, damage) << "not yet at the threshold itself";
    Wound(x.enemy, 1);
    EXPECT_FALSE(x.enemy.canAttack);
    EXPECT_NEAR(x.enemy.maxDamage, damage * (1 + x.data.Ratio1()), 0.01);
    EXPECT_NEAR(x.enemy.attackTime, Hastened(x.enemy, x.data.Ratio()), 0.001);
    x.field.Run(x.data.time + 3);
    // He is still below the threshold, yet the damage is back to normal and no second rage begins.
    // The skin stays changed all the same.
    EXPECT_NEAR(x.enemy.maxDamage, damage, 0.01) << "once in a life";
    EXPECT_TRUE(IsEmpowered(x.enemy));
    Battlefield::Kill(x.enemy);
    x.field.Run(3);
    // The pool must hand out the very same object, or the check that the skin was reset for the
    // new life would prove nothing.
    ASSERT_EQ(&x.field.Meet(34), &x.enemy);
    EXPECT_FALSE(IsEmpowered(x.enemy));
    x.field.Run(0.6f);
    // This blow carries him from above the threshold straight to death, so both could answer it;
    // the clip shows that death wins.
    Battlefield::Kill(x.enemy);
    EXPECT_EQ(x.enemy.myAnimSkeleton->Current(), "die") << "the dead do not rage";
}

void CheckTray(const EnemyCase& x) {
    BaseUnit& striker = x.field.Friend({0, -3});
    BaseTower& tower = x.field.Build(TowerType::Archer, 0);
    x.field.Watch(tower);
    x.Cast();
    EXPECT_NEAR(Wound(x.enemy, 100, DIRECT, &striker), 100 * (1 - x.data.Ratio()), 0.1);
    // The striker gets back a share of the whole blow of 100, not of what was left after the tray.
    x.ExpectHit(striker, 100 * x.data.Ratio1(), DIRECT, MELEE);
    Wound(x.enemy, 100, DIRECT, &tower);
    // Towers get nothing back, though their blows come in the same time.
    EXPECT_TRUE(x.HitsOn(tower, MELEE).empty());
    x.field.Run(x.data.time);
    EXPECT_NEAR(Wound(x.enemy, 100, DIRECT, &striker), 100, 0.1);
    // Nor does he strike back for long after a cast that was cut off.
    x.field.BeginCast(x.skill);
    SkillKit::Stun(&x.enemy, 1);
    x.field.Run(2);
    Wound(x.enemy, 100, DIRECT, &striker);
    // The one blow counted is the answer from the first cast; neither of the later wounds added
    // another.
    EXPECT_EQ(x.HitsOn(striker, MELEE).size(), 1u);
}

void CheckSlam(const EnemyCase& x) {
    x.blocker.armor = x.blocker.resistance = x.blocker.maxDamage = 50;
    // The way from the blocker to the caster, made half as long again, leads past the caster, so
    // this friend is at his back, where the slam must not reach.
    BaseUnit& behind = x.field.Friend((x.enemy.Position() - x.blocker.Position()) * 1.5f);
    x.Cast();
    x.ExpectHit(x.blocker, x.data.value, PHYSICAL, MELEE);
    // All three stats began at 50, so dividing by 50 gives the part that is left of each.
    for (float part : {x.blocker.armor / 50, x.blocker.resistance / 50, x.blocker.maxDamage / 50})
        EXPECT_NEAR(part, 1 - x.data.Ratio(), 0.001);
    EXPECT_TRUE(x.HitsOn(behind, MELEE).empty());
    x.skill.PlaySkill();
    // The stun comes before the slam lands. The skill must still be ready afterwards, so that he
    // can try again.
    SkillKit::Stun(&x.enemy, 2);
    x.field.Run(1.5f);
    EXPECT_TRUE(x.skill.isReady) << "a slam that was cut off is not spent";
}

void CheckThunder(const EnemyCase& x) {
    for (int i = 0; i < 8; ++i) x.field.Friend({0.1f * static_cast<float>(i), -1});
    // After a cast that was cut off the next one finds them all the same.
    x.field.BeginCast(x.skill);
    SkillKit::Stun(&x.enemy, 1);
    x.Cast();
    // The field's list holds the blows of everyone, so the thunder is told apart by its attack
    // type, strength and damage type together.
    const auto isThunder = [&](const Hit& hit) {
        return hit.attackType == OTHER && hit.damage == x.data.value && hit.damageType == MAGIC;
    };
    // One more than value1 is struck: with a value1 of 4 there would be five blows, out of nine
    // units who could be hit.
    EXPECT_EQ(std::ranges::count_if(x.field.blows, isThunder), x.data.value1 + 1);
}

void CheckKnitwear(const EnemyCase& x) {
    BaseEnemy& stranger = Bystander(x.field, 1, {0, -1});
    std::vector<BaseEnemy*> kin;
    for (int id : {25, 28, 31, 32, 34, 35}) kin.push_back(&Bystander(x.field, id, {0, -1}));
    // Round numbers are set before the cast, so the gain can be read later by a plain division.
    for (BaseEnemy* unit : kin) unit->health = 1000, unit->armor = unit->resistance = unit->maxDamage = 20;
    auto dressed = [&] { return std::ranges::count_if(kin, [](auto* unit) { return IsEmpowered(*unit); }); };
    x.Cast();
    EXPECT_EQ(dressed(), x.data.value);
    x.Cast();
    // The second cast must turn to those still undressed. Nobody is dressed twice: at a ratio of
    // 0.2 each stat grows by 1.2 and not by 1.44.
    EXPECT_EQ(dressed(), std::ssize(kin));
    EXPECT_FALSE(IsEmpowered(stranger));
    for (const BaseEnemy* unit : kin)
        for (float gain :
             {unit->health / 1000, unit->armor / 20, unit->resistance / 20, unit->maxDamage / 20})
            EXPECT_NEAR(gain, 1 + x.data.Ratio(), 0.01) << "once for each, enemy " << unit->id;
}

void CheckWeb(const EnemyCase& x) {
    // Nobody may die during the repeated casts, or there would be fewer left to wrap.
    x.blocker.SetImmortal(true);
    for (int i = 0; i < 8; ++i) x.field.Friend({0, -2}).SetImmortal(true);
    auto wrapped = [&] {
        int count = 0;
        // Counts over the whole tree of the world. Being stunned and being hidden must come
        // together, as a stun alone is no web.
        x.field.world.Root().ForEach<BaseUnit>(
            [&](BaseUnit& unit) { count += unit.isStunned && !unit.IsVisible(); });
        return count;
    };
    // She may look for a hero, and there is none.
    for (int cast = 0; cast < 8 && wrapped() == 0; ++cast) x.Cast();
    EXPECT_GT(wrapped(), 0);
    x.field.Run(x.data.time + 0.3f);
    EXPECT_EQ(wrapped(), 0);
}

void CheckVenomPools(const EnemyCase& x) {
    x.blocker.SetImmortal(true);
    // They stand 2 apart so that one pool does not poison two of them, and the number of the
    // poisoned equals the number of pools.
    for (int i = 0; i < 8; ++i) x.field.Friend({2.0f * static_cast<float>(i), -8});
    x.Cast();
    x.field.Run(1);
    // A set, because one unit is hit again at every tick but counts once.
    std::set<const BaseUnit*> poisoned;
    for (const Hit& hit : x.field.blows)
        if (hit.damageType == DIRECT && hit.damage == x.data.value) poisoned.insert(hit.target);
    EXPECT_EQ(poisoned.size(), x.data.maxValue);
}

void CheckLeap(const EnemyCase& x) {
    BaseUnit &near = x.field.Friend({0, -1}), &far = x.field.Friend({0, -2.5f});
    // Only the current health is changed, not the maximum, so the added share is of what the
    // victim has left. A value of 50 and a ratio of 0.1 would give 50 + 30 = 80.
    near.health = 300;
    x.Cast();
    x.ExpectHit(near, x.data.value + 300 * x.data.Ratio(), PHYSICAL, MELEE);
    EXPECT_TRUE(x.HitsOn(far, MELEE).empty());
}

void CheckCloud(const EnemyCase& x) {
    x.Cast();
    x.field.Run(1.5f);
    // The tick is a fixed 10 here and is not read from the row.
    EXPECT_EQ(Ticks(x, x.blocker).at(0).damage, 10);
}

void CheckShieldsInTurn(const EnemyCase& x) {
    // Tries a weapon, magic and direct damage in that order; a braced list is evaluated from left
    // to right. Direct damage gets through both shields.
    auto hurtBy = [](BaseUnit& unit) {
        return std::array{Wound(unit, 9, PHYSICAL) > 0, Wound(unit, 9, MAGIC) > 0, Wound(unit, 9) > 0};
    };
    const std::array againstWeapons{false, true, true}, againstMagic{true, false, true};
    EXPECT_EQ(hurtBy(x.enemy), againstWeapons);
    x.field.Run(x.data.time);
    // The newcomer starts with the shield against weapons while the first has already changed to
    // the one against magic, so the turns are counted for each spider separately.
    EXPECT_EQ(hurtBy(x.field.Send(381, -3)), againstWeapons) << "each has her own";
    EXPECT_EQ(hurtBy(x.enemy), againstMagic);
    x.field.Run(x.data.time);
    EXPECT_EQ(hurtBy(x.enemy), againstWeapons);
}
}  // namespace

TEST(LateEnemiesTest, EverySkillDoesWhatItsRowSays) {
    // A row gives the enemy's id, the index of the skill among his skills and the check to run on
    // it.
    CheckEnemySkills({
        {27, 0, CheckShields},
        {27, 1, CheckSpilledWine},
        {27, 2, CheckDrain},
        {27, 3, CheckFlourish},
        {28, 0, CheckFrenzy},
        {29, 0, CheckShout},
        {30, 0, CheckRose},
        {31, 0, CheckBeat},
        {32, 0, CheckSting, true},
        {32, 1, CheckWobble},
        {34, 0, CheckRage},
        {36, 0, CheckTray, true},
        {36, 1, CheckSlam, true},
        {37, 0, CheckThunder, true},
        {38, 0, CheckKnitwear, true},
        {38, 1, CheckWeb, true},
        {38, 2, CheckVenomPools, true},
        {381, 0, CheckLeap, true},
        {381, 1, CheckCloud},
        {381, 2, CheckShieldsInTurn},
    });
}

TEST(LateEnemiesTest, DrumsAndRageEndWithTheDisturbed) {
    // Each function brings the enemy into the state to be disturbed and returns how long it would
    // have lasted. The drummer's gait is switched on by hand, without waiting for his cooldown.
    CheckDisturbed(31, [](EnemyField&, BaseEnemy& drummer) {
        drummer.usesSkillGait = true;
        drummer.SetDirection(drummer.Direction());
        return drummer.GetSkill(0)->GetDurationSkill();
    });
    CheckDisturbed(34, [](EnemyField& field, BaseEnemy& brute) {
        field.Run(0.6f);
        // Losing nine tenths of his health at once takes him below the threshold of his rage.
        Wound(brute, brute.maxHealth * 0.9f);
        return brute.GetAnimationLength("skill");
    });
}

TEST(LateEnemiesTest, TheCountFinishesHisCastAndThenGoesOn) {
    for (const bool dies : {true, false}) {
        SCOPED_TRACE(dies ? "his blocker dies" : "his blocker is called away");
        EnemyField field;
        // The cast to a reference throws if enemy 27 is of another class, so a wrong type fails
        // here at once.
        auto& count = dynamic_cast<PaleCount&>(field.Meet(27));
        field.Run(2);
        field.BeginCast(*count.GetSkill(1));
        const Vec2 place = count.Position();
        if (dies) {
            Battlefield::Kill(field.Blocker());
        } else {
            // A blocker who is called away does not die, so the end of the fight has to be
            // announced by hand.
            field.Blocker().SetPosition({100, 90});
            count.OnCancelCombat();
        }
        // Just before the end of the cast he must still be playing it on the same spot; after that
        // he has one second to walk on.
        field.Run(count.GetSkill(1)->GetDurationSkill() - 0.1f);
        EXPECT_TRUE(count.IsPlayingSkill());
        EXPECT_EQ(count.Position(), place);
        EXPECT_TRUE(field.RunUntil([&] { return count.Position() != place; }, 1));
    }
}

TEST(LateEnemiesTest, TheAdeptShootsInTurnWithTheNumbersOfTheArcherAndTheWitch) {
    EnemyField field;
    BaseUnit& mark = field.Friend(field.Road(4) - field.spot + Vec2{0, 1.5f});
    BaseEnemy& adept = field.Send(35, 4);
    // His own numbers are set to 1, so the shots can only fit the ranges below if their damage
    // comes from the rows of enemies 30 and 29.
    adept.minRangedDamage = adept.maxRangedDamage = 1;
    ASSERT_TRUE(field.RunUntil([&] { return field.BlowsOn(mark, RANGED).size() == 4; }));
    bool isArrow = true;
    // Four shots make two full rounds, an arrow first and magic after it.
    for (const Hit& shot : field.BlowsOn(mark, RANGED)) {
        const BaseEnemyData& row = *EnemySpawner::Instance()->GetEnemyData(isArrow ? 30 : 29);
        EXPECT_EQ(shot.damageType, isArrow ? PHYSICAL : MAGIC);
        EXPECT_GE(shot.damage, row.minRangedDamage);
        EXPECT_LE(shot.damage, row.maxRangedDamage);
        isArrow = !isArrow;
    }
}

TEST(LateEnemiesTest, TheWeaversBiteKillsAndHerVenomSplashes) {
    EnemyField field;
    Battlefield::Kill(field.Blocker());
    BaseUnit &mark = field.Friend({0, -2}), &neighbour = field.Friend({0.2f, -2});
    field.Meet(38);
    field.Run(1.5f);
    // The two stand 0.2 apart, so venom thrown at one must reach the other. If nothing hit one of
    // them, at(0) throws and the test fails.
    for (const BaseUnit* unit : {&mark, &neighbour})
        EXPECT_EQ(field.BlowsOn(*unit, RANGED).at(0).damageType, MAGIC);
    // With both gone the hero is the only one left for her to bite.
    Battlefield::Kill(mark), Battlefield::Kill(neighbour);
    BaseHero& hero = field.Call(HeroType::Gale, {}, {0.4f, 0.2f});
    // No ordinary blows could use up a million health in 20 s, so only a bite that kills outright
    // can end this in time.
    hero.maxHealth = hero.health = 1e6f;
    EXPECT_TRUE(field.RunUntil([&] { return hero.IsDead(); }, 20));
}

TEST(LateEnemiesTest, EachWeaverRisesOnceWhereSheFell) {
    Battlefield field;
    const WaveController& waves = *field.world.Root().GetInChildren<WaveController>();
    std::vector<BaseEnemy*> risen;
    for (float ahead : {-3.0f, 0.0f}) {
        BaseEnemy& spider = field.Send(38, ahead);
        Battlefield::Kill(spider);
        // Read at once after the kill, while the risen form is still the newest on the field.
        BaseEnemy& unbound = *risen.emplace_back(&SecondForm());
        EXPECT_EQ(unbound.id, 381);
        EXPECT_EQ(unbound.Position(), spider.Position());
        EXPECT_NEAR(unbound.nextPoint, spider.nextPoint, 1);
        EXPECT_EQ(unbound.health, unbound.maxHealth);
        field.Run(2);  // the first form is back in its pool
    }
    // Both must be objects of their own, even though the first form may come from the pool again.
    EXPECT_NE(risen[0], risen[1]);
    for (BaseEnemy* unbound : risen) {
        // Checked before each kill, so a single risen spider is enough to keep the wave going.
        // That the field is clear at the end also shows that nothing rises a second time.
        EXPECT_FALSE(waves.IsFieldClear());
        Battlefield::Kill(*unbound);
    }
    EXPECT_TRUE(waves.IsFieldClear());
}
