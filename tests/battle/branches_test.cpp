// How towers cast the skills that they carry, and what passes between a tower and its troops.
#include "battle/battlefield.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_skill.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/towers/archer_tower.h"
#include "battle/towers/golem_tower.h"
#include "battle/units/animation_choosers.h"
#include "data/player_view.h"
#include "framework/events/event_manager.h"

namespace {

// Tower probes and troop probes are both given this one row, so a test can work out the damage it
// expects from the same key.
constexpr std::string_view kProbeTable = "dark_bishop_tower_skill1_data";

// Deals the damage of its table, and keeps a diary.
struct ProbeSkill : PreparedTowerSkill {
    Turn turn = Turn::OWN;
    // Each entry ends in a space and the tests compare the whole text, so a repeated, lacking or
    // misplaced call shows up.
    std::string diary;
    Turn CastTurn() const override { return turn; }
    // The cooldown starts as the cast begins, not at the strike.
    void Utilize() override { diary += "begin ", StartCooldown(); }
    // The target is read at the strike, so a cast whose target has gone still writes "strike " but
    // deals no blow. The blow names no attacker, which is how the tests tell it from an ordinary
    // attack.
    void Trigger() override {
        diary += "strike ";
        if (BaseUnit* enemy = baseTower->target.Get())
            enemy->EventGetAttacked(
                {Number("damage"), DamageType::DIRECT, AttackType::OTHER, nullptr, enemy});
    }
    void OnUpgrade() override { diary += "bought "; }
    // The tower's object must already be inactive when its skills hear of the sale; otherwise the
    // diary says "sold early " and the comparison fails.
    void OnSell() override { diary += baseTower->Object().IsActive() ? "sold early " : "sold "; }
};

// The next tower of that kind has two probes in place of its own skills.
void GiveProbes(TowerType type, int level, int branch) {
    // The tower is borrowed from the spawner, changed and handed back, so this has to run before
    // the Build with the same type, level and branch.
    BaseTower& tower = *TowerSpawner::Instance()->TakeTower(static_cast<int>(type), level, branch);
    tower.mySkills.resize(2);
    for (SkillState& skill : tower.mySkills) {
        skill.skill = TowerSkillTable::Find(kProbeTable);
        // A barrack gets only the table rows, because its skills act through the troops; their
        // probes are added as each soldier is created.
        if (type != TowerType::Barrack) tower.Object().Add<ProbeSkill>();
    }
    TowerSpawner::Instance()->ReturnTower(&tower);
}
// Casting to a reference throws std::bad_cast for a tower or skill of another kind, so a wrong
// set-up fails here and not in some later comparison.
ProbeSkill& Probe(BaseTower& tower, int index) {
    return dynamic_cast<ProbeSkill&>(*dynamic_cast<ShootingTower&>(tower).GetTowerSkill(index));
}

TEST(BranchesTest, ATowerCastsItsReadySkillsInOrderAndThenAttacks) {
    Battlefield field;
    for (TowerType type : {TowerType::Archer, TowerType::Mage, TowerType::Golem}) {
        SCOPED_TRACE(ToText(type));
        GiveProbes(type, 2, 0);
        BaseTower& tower = field.Build(type, 2);
        ProbeSkill &first = Probe(tower, 0), &second = Probe(tower, 1);
        Battlefield::Buy(tower, 0, 1);
        // Five upgrades are asked for but the diary may show only three: requests beyond the
        // highest level must not reach OnUpgrade.
        for (int i = 0; i < 5; ++i) tower.UpgradeTowerSkill(1);
        field.Run(1);
        EXPECT_EQ(first.diary, "bought ");  // nobody is there
        EXPECT_EQ(second.diary, "bought bought bought ");

        field.blows.clear();
        BaseEnemy& enemy = field.Stand();
        // The three blows are the probe at index 0, the probe at index 1 and then the tower's own
        // attack, the only one with an attacker.
        ASSERT_TRUE(field.RunUntil([&] { return field.blows.size() == 3; }, 8));
        EXPECT_EQ(field.blows[0].damage, first.Number("damage"));
        EXPECT_EQ(field.blows[1].damage, second.Number("damage"));
        EXPECT_TRUE(field.blows[2].attacker);

        // Sold in the middle of the next cast.
        first.diary.clear();
        // Stops as soon as "begin " is written, so the sale falls between the start of the cast
        // and its strike. The 3 seconds after it would show a strike that was still pending.
        ASSERT_TRUE(field.RunUntil([&] { return !first.diary.empty(); }));
        Battlefield::Sell(tower);
        field.Run(3);
        EXPECT_EQ(first.diary, "begin sold ");
        // The next type of tower has to start with nobody in sight, or its probes would cast
        // before the first diary check.
        Battlefield::Kill(enemy);
    }
}

TEST(BranchesTest, ASkillThatIsAShotKeepsTheRhythmOfTheAttacks) {
    Battlefield field;
    GiveProbes(TowerType::Archer, 2, 0);
    BaseTower& tower = field.Build(TowerType::Archer, 2);
    Probe(tower, 1).turn = TowerSkill::Turn::SHOT;
    Battlefield::Buy(tower, 1, 1);
    field.Stand();
    field.Run(20);
    // Skill blows and attacks are counted together, so a skill that came on top of the attacks
    // would push the number too high. With an attack time of 1 second, 19 to 21 blows pass.
    EXPECT_NEAR(static_cast<float>(field.blows.size()), 20 / tower.attackTime, 1.5);
    EXPECT_FALSE(field.blows[0].attacker);
    EXPECT_TRUE(field.blows[1].attacker);
}

// Looking aside and looking up are other clips, and each has to raise the same event.
TEST(BranchesTest, EveryShooterActsInEachMotionAndDirection) {
    Battlefield field;
    BaseEnemy& enemy = field.Stand();
    for (TowerType type : {TowerType::Archer, TowerType::Mage, TowerType::Golem})
        for (const BaseTower* model : TowersAssets::TemplatesOf(type))
            for (float above : {-1.0f, 2.5f}) {
                SCOPED_TRACE(model->Object().name + (above > 0 ? " up" : " aside"));
                auto& tower = dynamic_cast<ShootingTower&>(field.Build(type, model->level, model->branch));
                enemy.SetPosition(tower.Position() + Vec2{0.3f, above});
                field.blows.clear();
                EXPECT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 3));
                // The tower's own attacks stop here, so that their events do not mix with those of
                // the two skill clips.
                tower.canAttack = false;
                auto* archers = dynamic_cast<ArcherTower*>(&tower);
                // The clips belong to the first archer, to the crew or, where there is neither, to
                // the tower itself.
                BaseUnit* shooter =
                    archers ? archers->myArchers[0].Get() : tower.Object().GetInChildren<TowerCrew>();
                if (!shooter) shooter = &tower;
                EXPECT_EQ(shooter->facesUp, above > 0);
                std::string heard;
                shooter->onTriggerAnimation = [&](std::string_view name) { heard += name; };
                shooter->Object().GetInChildren<Skill1Animator>()->Animate();
                field.Run(1.5f);
                shooter->Object().GetInChildren<Skill2Animator>()->Animate();
                field.Run(1.5f);
                EXPECT_EQ(heard, "skill_1skill_2");
                // The handler writes to a local string that ends with this pass of the loop, so it
                // must be gone before the tower is used again.
                shooter->onTriggerAnimation = nullptr;
                Battlefield::Sell(tower);
            }
}

TEST(BranchesTest, TheFastestArchersCanStillGetFaster) {
    Battlefield field;
    field.Stand();
    for (int branch = 0; branch < 3; ++branch) {
        BaseTower& tower = field.Build(TowerType::Archer, 3, branch);
        tower.SetAttackTime(tower.attackTime / 2);
        field.blows.clear();
        field.Run(15);
        // The count is set against the attack time after halving. If that is 0.5 seconds, 30 blows
        // are due, and clips too slow to keep up would leave fewer than 26.
        EXPECT_NEAR(static_cast<float>(field.blows.size()), 15 / tower.attackTime, 4) << branch;
        Battlefield::Sell(tower);
    }
}

TEST(BranchesTest, AGolemThatStrikesAtOnceDoesSoOncePerThrow) {
    Battlefield field;
    auto& tower = dynamic_cast<GolemTower&>(field.Build(TowerType::Golem, 2));
    tower.strikesAtOnce = true;
    field.Stand();
    field.Run(0.5f);
    EXPECT_EQ(field.blows.size(), 1u);
    // Together with the first half second this makes the attack time less 0.1, just short of the
    // next throw. A second blow by now could only come from the same throw.
    field.Run(tower.attackTime - 0.6f);
    EXPECT_EQ(field.blows.size(), 1u);
}

// ---- troops ----

TroopTower& Barrack(Battlefield& field, int level, int branch = 0) {
    return dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, level, branch));
}
Soldier& Troop(TroopTower& tower, size_t index) { return *tower.trainModule().Troops().at(index); }

TEST(BranchesTest, EachBarrackFieldsTheTroopOfItsRowAndOnlySilvanWarriorsShoot) {
    Battlefield field;
    field.Stand(2.2f);
    for (const BaseTower* model : TowersAssets::TemplatesOf(TowerType::Barrack)) {
        SCOPED_TRACE(model->Object().name);
        TroopTower& tower = Barrack(field, model->level, model->branch);
        EXPECT_EQ(Troop(tower, 0).Object().name, "soldier_" + std::to_string(tower.Row()->soldierId));
        EXPECT_EQ(tower.troopTemplate->maxHealth, Troop(tower, 0).maxHealth);
        field.blows.clear();
        field.Run(6);
        // The comparison works both ways: branch 2 must have shot at least once, and the other
        // barracks not at all.
        EXPECT_EQ(std::ranges::any_of(field.blows,
                                      [](auto& blow) { return blow.attackType == AttackType::RANGED; }),
                  model->branch == 2);
        Battlefield::Sell(tower);
    }
}

struct ProbeTroopSkill : SoldierSkill {
    float damage = 0;  // 0 while it does not listen
    // The number is read only when listening starts, so a new skill level shows in it only if
    // listening is started again.
    void StartListening() override { SoldierSkill::StartListening(), damage = Number("damage"); }
    void StopListeningToSignals() override { SoldierSkill::StopListeningToSignals(), damage = 0; }
};

TEST(BranchesTest, TroopsHaveTheSkillsOfTheirTowerWhileTheyServeIt) {
    Battlefield field;
    // The handler must be in place before the barrack is built, since it acts on soldiers as they
    // are created.
    EventManager::SoldierObjectCreated += {nullptr, "probe", [](Soldier* troop) {
                                               troop->myOwnSkill.emplace_back().skill =
                                                   TowerSkillTable::Find(kProbeTable);
                                               troop->Object().Add<ProbeTroopSkill>();
                                           }};
    GiveProbes(TowerType::Barrack, 1, 0);
    TroopTower& tower = Barrack(field, 1);
    auto damage = [](Soldier& troop) { return troop.Get<ProbeTroopSkill>()->damage; };
    // Levels in the table count from 0, so a skill bought to level 1 is compared with atLevel(0)
    // and one at level 2 with atLevel(1).
    auto atLevel = [](int level) { return TowerSkillTable::Find(kProbeTable)->Value("damage", level); };
    Soldier &fallen = Troop(tower, 0), &other = Troop(tower, 1);
    EXPECT_EQ(damage(other), 0);
    Battlefield::Buy(tower, 0, 1);
    EXPECT_EQ(damage(fallen), atLevel(0));
    Battlefield::Kill(fallen);
    // Bought while one soldier is dead: the living one must take the new number, and the fallen
    // one must stay at 0.
    Battlefield::Buy(tower, 0, 2);
    EXPECT_EQ(damage(fallen), 0);
    EXPECT_EQ(damage(other), atLevel(1));
    field.Run(tower.timeTrainNewSoldier + 1);
    EXPECT_EQ(damage(Troop(tower, 2)), atLevel(1));
    tower.UpgradeTo(0);
    EXPECT_EQ(damage(other), 0);
    // The event is static and outlives the test, so the handler is taken off by its name; the
    // empty function is only a filler. Use EXPECT above, as a failed ASSERT would return before
    // this line.
    EventManager::SoldierObjectCreated -= {nullptr, "probe", [](Soldier*) {}};
}

struct PurpleOwner : BeginnerPlayer {
    int GetTowerUpgradeStarPurpleLevel(UpgradeType) const override { return 5; }
    int GetTowerUpgradePurpleItemLevel(UpgradeType, int) const override { return 1; }
};

TEST(BranchesTest, BarracksStrengthenEachOtherButADeathOnlyItsOwnSquad) {
    // Declared before the field so that it is destroyed after it, as the player view is given its
    // address.
    PurpleOwner owner;
    Battlefield field;
    PlayerView::SetCurrent(&owner);
    TroopTower& first = Barrack(field, 0);
    const float each = first.damageIncreasePerActive;
    // If this were 0, the sums below would hold without any bonus at all.
    ASSERT_GT(each, 0);
    EXPECT_FLOAT_EQ(Troop(first, 0).minDamage, first.minDamageInit + each);
    TroopTower& second = Barrack(field, 0);
    // Each standing barrack counts once, itself included: one gives the base plus one share, two
    // give both squads two shares, and a sale takes one share away.
    EXPECT_FLOAT_EQ(Troop(first, 0).minDamage, first.minDamageInit + 2 * each);
    EXPECT_FLOAT_EQ(Troop(second, 0).minDamage, first.minDamageInit + 2 * each);

    // The second tower is built again with the troops that the first one had.
    Soldier& veteran = Troop(first, 0);
    Battlefield::Sell(first);
    EXPECT_FLOAT_EQ(Troop(second, 0).minDamage, first.minDamageInit + each);
    Battlefield::Sell(second);
    // The tower sold last is built first, so the order of the sales matters. These are ASSERTs
    // because the rest means something only if the veteran now serves the second tower.
    ASSERT_EQ(&Barrack(field, 0), &second);
    ASSERT_EQ(&Barrack(field, 0), &first);
    ASSERT_EQ(&Troop(second, 0), &veteran);
    Battlefield::Kill(veteran);
    // Only the veteran's new squad may gain health from his death; a link left over from his first
    // tower would strengthen the wrong one.
    EXPECT_GT(Troop(second, 1).maxHealth, second.maxHealth);
    EXPECT_EQ(Troop(first, 1).maxHealth, first.maxHealth);
}

TEST(BranchesTest, ASoldierStunnedOnHisWayLetsTheEnemyGo) {
    Battlefield field;
    TroopTower& tower = Barrack(field, 0);
    field.Run(4);
    BaseEnemy& enemy = field.Send(1, -2);
    ASSERT_TRUE(field.RunUntil([&] { return static_cast<bool>(enemy.target); }));
    // All three are stunned so that none can take over the enemy, and the check after half a
    // second falls well within the stun.
    for (size_t i = 0; i < 3; ++i) SkillKit::Stun(&Troop(tower, i), 3);
    field.Run(0.5f);
    EXPECT_TRUE(enemy.IsMoving());
}

TEST(BranchesTest, ABossWhoIsStunnedInAFightIsStillBlockedAfterwards) {
    Battlefield field;
    TroopTower& tower = Barrack(field, 0);
    // With a million health the soldiers outlast the boss, so he cannot walk on merely because his
    // blockers died.
    for (size_t i = 0; i < 3; ++i) Troop(tower, i).maxHealth = Troop(tower, i).health = 1e6f;
    field.Run(4);
    BaseEnemy& boss = field.Send(8, -2);
    for (const Ref<BaseSkillEnemy>& skill : boss.skills) skill->SetReady(false);
    ASSERT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }));
    const Vec2 place = boss.Position();
    ASSERT_TRUE(SkillKit::Stun(&boss, 2));
    // The stun takes 2 of these 4 seconds; in the other 2 a boss who was no longer blocked would
    // leave his place.
    field.Run(4);
    EXPECT_FALSE(boss.isStunned);
    EXPECT_EQ(boss.Position(), place);
}

TEST(BranchesTest, TheSignOfStolenLifeEndsWithTheFight) {
    Battlefield field;
    Soldier& troop = Troop(Barrack(field, 0), 0);
    troop.lifeSteal = 0.2f;
    BaseEnemy& enemy = field.Stand();
    // The sign has to appear first, or its absence at the end would prove nothing.
    ASSERT_TRUE(field.RunUntil([&] { return troop.GetEffect(EffectIdConstants::REGEN_2) != nullptr; }));
    Battlefield::Kill(enemy);
    field.Run(3);
    EXPECT_EQ(troop.GetEffect(EffectIdConstants::REGEN_2), nullptr);
}

TEST(BranchesTest, ALockOutlastsTheFight) {
    Battlefield field;
    TroopTower& tower = Barrack(field, 0);
    BaseEnemy& enemy = field.Stand();
    field.Run(6);
    for (size_t i = 0; i < 3; ++i) Troop(tower, i).LockFor(4);
    Battlefield::Kill(enemy);
    // Half a second short of the lock's 4, with the enemy already dead, so only the lock can be
    // holding the soldiers.
    field.Run(3.5f);
    for (size_t i = 0; i < 3; ++i) EXPECT_EQ(Troop(tower, i).myState(), Soldier::AI_STATE::LOCKING);
    field.blows.clear();
    field.Stand();
    // Half a second of the lock is left, and the remaining 3.5 are time for a new fight to start.
    field.Run(4);
    EXPECT_FALSE(field.blows.empty());
}

}  // namespace
