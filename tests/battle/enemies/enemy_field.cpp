/*
 * Pits one enemy against soldiers stripped of defence and drives its skills one at a time. One
 * soldier blocks the road and the others wait far away until Friend fetches them; hits on watched
 * units gather in `blows`, which Cast clears once the cast has begun. Meet has to come before
 * BeginCast, because it holds back the skills that BeginCast then releases singly.
 * CheckEnemySkills runs expectations on that stage, while CheckDisturbed compares a text picture
 * of the field before and after each disturbance.
 */
#include "battle/enemies/enemy_field.h"

#include <fmt/format.h>

#include "battle/bullets/base_bullet.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/flow/wave_controller.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/shooting_tower.h"

EnemyField::EnemyField() {
    for (int i = 0; i < 3; ++i) Build(TowerType::Barrack, 0);
    // The walk below reaches only soldiers already in the scene, so the barracks need this time to
    // send them out: one blocker and eight in reserve.
    Run(8);
    world.Root().ForEach<Soldier>([&](Soldier& soldier) {
        soldier.maxHealth = soldier.health = kHealth;
        soldier.armor = soldier.resistance = soldier.regenRate = soldier.critChance = 0;
        soldier.minDamage = soldier.maxDamage = 1;
        Watch(soldier);
        if (!blocker) return void(blocker = &soldier);
        soldier.LockFor(1e6f);
        soldier.SetPosition({100, 100});
        reserve.push_back(&soldier);
    });
}

// Each call uses up one soldier, who stays locked. With the reserve empty the index wraps round
// and `at` throws.
BaseUnit& EnemyField::Friend(Vec2 offset) {
    BaseUnit& soldier = *reserve.at(reserve.size() - 1);
    reserve.pop_back();
    soldier.SetPosition(spot + offset);
    return soldier;
}

void EnemyField::Watch(BaseUnit& unit) {
    unit.OnTakeDamage += {&unit, "blows", [this](const Hit& hit) {
                              if (hit.damage > 0) blows.push_back({hit, Now()});
                          }};
}

BaseEnemy& EnemyField::Meet(int id) {
    BaseEnemy& enemy = Send(id);
    enemy.maxHealth = enemy.health = kHealth;
    enemy.critChance = 0;
    for (size_t i = 0; i < enemy.skills.size(); ++i) {
        // Has to be read before the next line clears it. The array holds eight, so an enemy with
        // more skills would write past its end.
        wasReadyAtOnce[i] = enemy.skills[i]->isReady;
        enemy.skills[i]->SetReady(false);
    }
    RunUntil([&] { return enemy.target && enemy.canAttack; }, 3);
    return enemy;
}

// The enemy itself clears `isReady` when it starts the cast, and that is the sign awaited here.
// Clearing it again afterwards keeps a skill that never started from going off later in the test.
void EnemyField::BeginCast(BaseSkillEnemy& skill) {
    skill.SetReady(true);
    EXPECT_TRUE(RunUntil([&] { return !skill.isReady; }, 15)) << PlaceOf(&skill) << " is never cast";
    skill.SetReady(false);
}

void EnemyCase::Cast() const {
    field.BeginCast(skill);
    field.blows.clear();
    field.Run(skill.GetDurationSkill());
}

// Hits of another attack type are not counted, so ordinary blows may land meanwhile. A wrong count
// ends only this function, not the check that called it.
void EnemyCase::ExpectHit(const BaseUnit& unit, float damage, DamageType type, AttackType attack) const {
    const auto hits = HitsOn(unit, attack);
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_NEAR(hits[0].damage, damage, 0.01);
    EXPECT_EQ(hits[0].damageType, type);
}

void CheckEnemySkills(const std::vector<EnemySkillCase>& cases) {
    for (const EnemySkillCase& row : cases) {
        SCOPED_TRACE(fmt::format("enemy {}, skill {}", row.enemy, row.skill));
        EnemyField field;
        BaseEnemy& enemy = field.Meet(row.enemy);
        BaseSkillEnemy* skill = enemy.GetSkill(row.skill);
        ASSERT_TRUE(skill);
        if (skill->skillType() == BaseSkillEnemy::ACTIVE) {
            EXPECT_EQ(field.wasReadyAtOnce[row.skill], row.isReadyAtOnce);
        }
        row.check({field, enemy, field.Blocker(), *skill, skill->GetData()});
    }
}

// All that an enemy could leave behind.
static std::string StateOfField(EnemyField& field) {
    std::string state;
    SceneObject& root = field.world.Root();
    root.ForEach<BaseBullet>([&](BaseBullet& shot) { state += shot.Object().name + " is out\n"; });
    root.ForEach<BaseEffect>([&](BaseEffect& effect) { state += effect.Object().name + " is out\n"; });
    root.ForEach<BaseUnit>([&](BaseUnit& unit) {
        // Rounding hides tiny drifts of the numbers. The added 0.01 avoids a minus sign before
        // zero: armour of -0.001 would print as -0.0, but 0.009 prints as 0.0, just as a clean
        // zero does.
        state += fmt::format("{}: layer {}, seen {}, held {}, speeds {:.2f} {:.2f}, defence {:.1f} {:.1f}\n",
                             unit.Object().name, unit.Object().layer, unit.IsVisible(),
                             unit.isStunned || unit.isRooted || unit.isSilent, unit.moveSpeed,
                             unit.attackTime, unit.armor + 0.01f, unit.resistance + 0.01f);
    });
    root.ForEach<ShootingTower>([&](ShootingTower& tower) {
        if (tower.AIState == ShootingTower::AI_STATE::LOCKING) state += "a tower is locked\n";
    });
    if (!root.GetInChildren<WaveController>()->IsFieldClear()) state += "the wave goes on\n";
    return state;
}

void CheckDisturbed(int id, const std::function<float(EnemyField&, BaseEnemy&)>& begin) {
    const std::pair<const char*, void (*)(BaseEnemy&)> disturbances[] = {
        {"killed", [](BaseEnemy& enemy) { Battlefield::Kill(enemy); }},
        {"stunned", [](BaseEnemy& enemy) { SkillKit::Stun(&enemy, 1); }},
        {"frozen", [](BaseEnemy& enemy) { SkillKit::Freeze(&enemy, 1); }},
    };
    EnemyField field;
    field.Build(TowerType::Archer, 0);
    BaseHero& hero = field.Call(HeroType::Gale, {}, {0.4f, 0.2f});
    field.Watch(hero);
    field.Run(5);
    for (BaseUnit* unit : {static_cast<BaseUnit*>(&hero), &field.Blocker(), &field.Friend({0.3f, -0.4f})})
        unit->SetImmortal(true);
    const std::string calm = StateOfField(field);

    for (const auto& [name, disturb] : disturbances)
        for (float moment : {0.1f, 0.55f, 0.9f}) {
            SCOPED_TRACE(fmt::format("enemy {}, {} at {} of it", id, name, moment));
            const LifeRef<BaseEnemy> enemy = &field.Meet(id);
            enemy->expGain = 0;  // the hero keeps his numbers
            const float time = begin(field, *enemy);
            // A cast of 2 seconds is disturbed after 0.2, 1.1 and 1.8 seconds. The wait of 3
            // seconds that follows outlasts both the cast and a stun or freeze of 1.
            field.Run(time * moment);
            if (enemy) disturb(*enemy);
            field.Run(time + 1);

            if (enemy && !enemy->IsDead()) {
                const Vec2 place = enemy->Position();
                field.blows.clear();
                auto goesOn = [&] {
                    // Blows were cleared just before, so only a hit dealt after the disturbance
                    // counts. An enemy that vanishes meanwhile passes too.
                    return !enemy || enemy->Position() != place ||
                           std::ranges::count(field.blows, enemy.Get(), &Hit::attacker) > 0;
                };
                EXPECT_TRUE(field.RunUntil(goesOn, 8)) << "it neither fights nor walks";
            }
            // Some rise again, or leave others behind.
            for (int second = 0; second < 30 && StateOfField(field) != calm; ++second)
                EnemySpawner::Instance()->KillAllEnemies(), field.Run(1);
            // Stops everything at the first difference, since the nine enemies share one field and
            // the next would start among the leftovers.
            ASSERT_EQ(StateOfField(field), calm);
        }
}

void CheckDisturbedEnemy(int id, void (*prepare)(EnemyField&, BaseEnemy&)) {
    std::vector<int> casts;
    {
        Battlefield field;
        const BaseEnemy& enemy = field.Send(id);
        for (int i = 0; enemy.GetSkill(i); ++i)
            if (enemy.GetSkill(i)->skillType() == BaseSkillEnemy::ACTIVE) casts.push_back(i);
    }
    // Whoever casts nothing is disturbed in an ordinary fight.
    if (casts.empty()) casts.push_back(-1);
    for (int index : casts) {
        SCOPED_TRACE(fmt::format("skill {}", index));
        CheckDisturbed(id, [&](EnemyField& field, BaseEnemy& enemy) {
            if (prepare) prepare(field, enemy);
            // For index -1 there is no skill, so an ordinary attack interval is what gets divided
            // into moments.
            BaseSkillEnemy* skill = enemy.GetSkill(index);
            if (skill) field.BeginCast(*skill);
            return skill ? skill->GetDurationSkill() : enemy.attackTime;
        });
    }
}
