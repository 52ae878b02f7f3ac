// What all enemies share: the pool, the names of their clips, and how they cast.
#include "battle/battlefield.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_skill.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/ranged_enemy.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/wave_controller.h"
#include "battle/heroes/base_hero.h"
#include "battle/map/map_controller.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/units/range_detectors.h"
#include "engine/animation/puppet.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_dispatcher.h"

namespace {

// The raise is as large as the enemy's own speed and is due to end after half a second, while the
// slow of 80 lasts for three. If the end of the raise took more than the slowed enemy has left,
// its speed would be negative and it would walk backwards.
TEST(EnemiesTest, AHasteThatEndsUnderASlowSendsNobodyBack) {
    Battlefield field;
    BaseEnemy& enemy = field.Send(0, -2);
    SkillKit::Raise(&enemy, StatType::MOVE_SPEED, enemy.moveSpeed, 0.5f);
    SkillKit::Slow(&enemy, 80, 3);
    // After one second the raise is over and the slow is not, so the next second shows the slowed
    // enemy alone.
    field.Run(1);
    const Vec2 place = enemy.Position();
    field.Run(1);
    EXPECT_EQ(Distance(enemy.Position(), place), 0);
    // Four seconds have gone by in all, so the slow of three is over too. The speed is compared
    // with a small tolerance because adding and taking off floats need not give back the same last
    // digits.
    field.Run(2);
    EXPECT_NEAR(enemy.moveSpeed, enemy.maxMoveSpeed, 1e-4f);
}

TEST(EnemiesTest, AFlierWhomNobodyReachesDoesNotShootAtTroopsForEver) {
    Battlefield field;
    field.Build(TowerType::Barrack, 3);
    field.Run(5);
    BaseEnemy& wasp = field.Send(32, -3);
    // Having a target and standing still together mean that it has stopped to shoot, not that it
    // has merely seen somebody on its way.
    EXPECT_TRUE(field.RunUntil([&] { return wasp.target && !wasp.IsMoving(); }));
    const Vec2 place = wasp.Position();
    field.Run(15);
    EXPECT_EQ(wasp.Position(), place);
    // The patience of the flier has to run out by itself, as nothing in the test changes after it
    // has stopped. The limit of 120 only keeps a flier that stays for ever from hanging the test.
    EXPECT_TRUE(field.RunUntil([&] { return Distance(wasp.Position(), field.spot) > 5; }, 120));
}

TEST(EnemiesTest, AFlierThatIsStunnedOnItsWayOnSeesTroopsAgainAfterwards) {
    Battlefield field;
    field.Build(TowerType::Barrack, 2);
    field.Run(5);
    auto& wasp = dynamic_cast<BaseRangedEnemy&>(field.Send(32, -3));
    EXPECT_TRUE(field.RunUntil([&] { return wasp.target && !wasp.IsMoving(); }));
    // A range on the default layer is how this test recognises a flier that has given up on the
    // troops and ignores them while it flies on.
    auto looksAway = [&] { return wasp.myRange->Object().layer == LayerConstants::DEFAULT; };
    EXPECT_TRUE(field.RunUntil(looksAway));
    ASSERT_TRUE(SkillKit::Stun(&wasp, 4));
    // Three of the four seconds of the stun have passed, so it still holds here. The range must
    // not have gone back to its own layer yet, or the troops would be reported to someone who
    // cannot act on it.
    field.Run(3);
    EXPECT_TRUE(looksAway()) << "it would be told of them now, and not again when it can shoot";
    // One second of the stun is left, so a limit of two gives it about one more to find a target
    // again.
    EXPECT_TRUE(field.RunUntil([&] { return wasp.target.Get() != nullptr; }, 2));
}

// Each kind meets a squad that cannot fall, long enough to cast whatever it can.
TEST(EnemiesTest, EveryEnemyFightsWithAllItHas) {
    Battlefield field;
    int kinds = 0;
    for (const BaseEnemyData* row : BaseData::Instance().GetTableRows<TableKind::EnemyNormal>()) {
        if (!EnemySpawner::Instance()->Peek(row->id)) continue;  // the content check names those
        if (row->moveSpeed == 0) continue;                       // the bosses who sit on their maps
        SCOPED_TRACE(row->id);
        ++kinds;
        auto& tower = dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, 0));
        field.Run(3);
        BaseEnemy& enemy = field.Send(row->id, -2);
        // With so much health the squad cannot kill it before each of its skills has had its turn.
        enemy.maxHealth = enemy.health = 1e6f;
        EXPECT_EQ(enemy.skills.size(), row->GetSkills().size()) << "skills, and tables of skills";
        // One at a time, below.
        for (const Ref<BaseSkillEnemy>& skill : enemy.skills)
            if (skill->skillType() == BaseSkillEnemy::ACTIVE) skill->SetReady(false);
        int blows = 0;
        for (const Ref<Soldier>& soldier : tower.trainModule().Troops()) {
            soldier->SetImmortal(true);  // some kill with each blow
            // Hits without damage are not counted. The callback holds a reference to the local
            // counter, so it has to be taken off again before this round of the loop ends.
            soldier->OnTakeDamage += {&enemy, "count", [&](const Hit& hit) { blows += hit.damage > 0; }};
        }
        // Fliers that cannot shoot only pass by.
        if (enemy.IsType(UnitType::FLY) && !dynamic_cast<BaseRangedEnemy*>(&enemy)) {
            field.Run(3);
            EXPECT_GT(Distance(enemy.Position(), field.spot), 0.1f);
            EXPECT_TRUE(enemy.IsMoving());
        } else {
            // Six blows show that it fights with its plain attack while its active skills are held
            // back.
            EXPECT_TRUE(field.RunUntil([&] { return blows > 5; }));
            for (const Ref<BaseSkillEnemy>& skill : enemy.skills) {
                if (skill->skillType() == BaseSkillEnemy::PASSIVE) continue;
                EXPECT_GT(skill->GetDurationSkill(), 0) << PlaceOf(skill.Get()) << " has no clip";
                // A skill is taken as cast when its ready flag falls again. It is then held back
                // once more, and its whole duration runs out before the next skill is released, so
                // that two casts never overlap.
                skill->SetReady(true);
                EXPECT_TRUE(field.RunUntil([&] { return !skill->isReady; }))
                    << PlaceOf(skill.Get()) << " is never cast";
                skill->SetReady(false);
                field.Run(skill->GetDurationSkill());
            }
        }
        // The callback is found by its owner and name, so the body given here does not matter and
        // may be empty.
        for (const Ref<Soldier>& soldier : tower.trainModule().Troops())
            soldier->OnTakeDamage -= {&enemy, "count", [](const Hit&) {}};
        Battlefield::Sell(tower);
        // Some leave others behind.
        for (int round = 0; round < 2; ++round) EnemySpawner::Instance()->KillAllEnemies(), field.Run(1.5f);
    }
    // Rows without a model or without speed are skipped above, so without this check the test
    // would also pass if nearly all of them were.
    EXPECT_GT(kinds, 10);
}

TEST(EnemiesTest, AnIdBeyondTheNumberOfRowsIsSentCountedAndPooled) {
    Battlefield field;
    constexpr int kId = 381;
    EnemySpawnInfo info;
    info.id = kId;
    GamePlay::BattleState::Instance().AddEnemy(info);
    // The id has to come back as it was given. A list indexed by the number of rows would lose or
    // clamp it.
    EXPECT_EQ(GamePlay::BattleState::Instance().EnemyKinds().back(), kId);
    WaveController& waves = *field.world.Root().GetInChildren<WaveController>();
    waves.CountEnemy(kId, 1);
    EXPECT_FALSE(waves.IsFieldClear());

    // Made by somebody else than the pool, as the bosses of maps are.
    EnemySpawner& pool = *EnemySpawner::Instance();
    // It is a copy of the model of enemy 1 that gets another id by hand, so the pool meets an
    // object it has never handed out.
    auto* boss = pool.Peek(1)->Object().Instantiate(pool.Object()).Get<BaseEnemy>();
    boss->id = kId;
    boss->ReturnEnemy();
    // Returning twice is deliberate here and below. The second call must change nothing.
    boss->ReturnEnemy();
    EXPECT_FALSE(boss->Object().IsActive());
    EXPECT_EQ(pool.TakeEnemy(kId), boss);
    // It is filed under the id that it has when it is returned, so after this change it must come
    // out for 1.
    boss->id = 1;
    boss->ReturnEnemy();
    boss->ReturnEnemy();
    EXPECT_EQ(pool.TakeEnemy(1), boss);
    // Had the second return put it in twice, the pool would give the same body to two enemies at
    // once.
    EXPECT_NE(pool.TakeEnemy(1), boss);
}

TEST(EnemiesTest, TheRidersArcherComesEvenWhenTheRiderIsGone) {
    Battlefield field;
    BaseEnemy& rider = field.Send(2);
    // The short body time sends the rider back to the pool before the archer is due, so that its
    // object can be used again meanwhile.
    rider.bodyTime = 0.1f;
    Battlefield::Kill(rider);
    field.Run(0.5f);
    // This is the condition that makes the test worth anything: the same object already walks as a
    // new rider elsewhere. The archer must appear at the place of the old one and not beside the
    // new one.
    ASSERT_EQ(&field.Send(2, -4), &rider);
    field.Run(0.6f);
    const BaseEnemy& archer = *EnemySpawner::Instance()->enemiesOnField.back();
    EXPECT_EQ(archer.id, 0);
    EXPECT_LT(Distance(archer.Position(), field.spot), 0.3f);
}

TEST(EnemiesTest, ATauntDrawsAGiantToWhereTheHeroSeesIt) {
    Battlefield field({0});
    BaseHero& hero = *field.world.Root().GetInChildren<BaseHero>();
    // Where the road runs level, with ground to his left and right.
    hero.SetPosition(MapController::Instance()->GetPositionByPercent(0, 1, 0.7f));
    BaseEnemy& giant = field.Send(8, -4);
    giant.meleeDistance = 3;
    // The distance of 3 alone might put the giant outside the hero's striking circle, and a
    // taunted enemy whom the hero cannot see would never be fought. The place chosen must lie
    // within the circle's radius.
    EXPECT_LT(Distance(giant.ChoosePlaceBeside(&hero), hero.Position()),
              hero.attackModule->strikingCircle->myCircle->radius + 0.1f);
}

TEST(EnemiesTest, AFallenHunterDoesNotGetUpForWhoComesNear) {
    Battlefield field({0});
    BaseHero& hero = *field.world.Root().GetInChildren<BaseHero>();
    BaseEnemy& hunter = field.Send(1);
    hunter.AddRangeAutoAttack();
    hunter.SetHuntingRange(1);
    hunter.StartHunting();
    // Five away is well beyond the hunting range of 1, so the hunter has not noticed him before it
    // falls.
    hero.SetPosition(hunter.Position() + Vec2{5, 0});
    field.Run(0.1f);
    Battlefield::Kill(hunter);
    hero.SetPosition(hunter.Position());
    field.Run(0.2f);
    // The dead hunter still notes who comes near. Without this check the test could pass merely
    // because the hero was never seen.
    ASSERT_EQ(hunter.enemiesInSight.size(), 1u);
    EXPECT_EQ(hunter.myAnimSkeleton->Current(), "die");
}

TEST(EnemiesTest, ClipsAreNamedByPrefixGaitAndHeading) {
    Battlefield field;
    BaseEnemy& enemy = field.Send(1);
    // The names with this prefix exist in no figure, so complaints about them are expected. Any
    // other line above plain information fails the test.
    Log::listener = [](Log::Level level, std::string_view line) {
        const bool isOfMadeUpName = line.find("has no clip \"phase_2/") != line.npos;
        EXPECT_TRUE(level == Log::Level::Info || isOfMadeUpName) << line;
    };
    enemy.skillGait = "skill_2";
    enemy.clipNames._nameIdle = "lurk";
    enemy.clipNames._nameRun_90 = "climb";
    enemy.SetAnimationPrefix("phase_2/");
    // Left and right share the name without a suffix, up adds _90 and down _270. A name set in
    // clipNames replaces the built one, so running up gives climb, while the skill gait has no
    // such entry and gives skill_2_90.
    const std::tuple<Vec2, bool, std::string_view> cases[] = {
        {{-1, 0}, false, "phase_2/run"},      {{0, 1}, false, "phase_2/climb"},
        {{0, -1}, false, "phase_2/run_270"},  {{1, 0}, true, "phase_2/skill_2"},
        {{0, 1}, true, "phase_2/skill_2_90"},
    };
    for (const auto& [heading, isSkillGait, clip] : cases) {
        enemy.usesSkillGait = isSkillGait;
        enemy.SetDirection(heading);
        EXPECT_EQ(enemy.myAnimSkeleton->Current(), clip);
        // A rooted enemy shows its idle clip, and the end of the root must bring back the clip of
        // the same gait and heading without a new call of SetDirection.
        enemy.Root(1);
        EXPECT_EQ(enemy.myAnimSkeleton->Current(), "phase_2/lurk");
        enemy.RemoveRoot();
        EXPECT_EQ(enemy.myAnimSkeleton->Current(), clip);
    }
    Battlefield::Kill(enemy);
    EXPECT_EQ(enemy.myAnimSkeleton->Current(), "phase_2/die");
}

// Components are added without arguments, so the record for the next cast waits in a static field.
// It has to be set before Add, as the constructor copies it from there.
struct ProbeCast : AnimatedSkill {
    static inline SkillCast next;
    ProbeCast() : AnimatedSkill(next) {}
    void OnHit() override { hits.push_back(static_cast<float>(World::Instance().GameTime())); }
    std::vector<float> hits;
};

TEST(EnemiesTest, ACastIsReadyHitsAndHoldsAsItsRecordSays) {
    constexpr float kCooldown = 2, kStartOfBattle = 3;
    const struct {
        SkillCast cast;
        float ready, hit, hold;  // a hit or hold of -1 is the clip's
    } cases[] = {
        {{.animation = "skill_1"}, kCooldown, -1, -1},
        {{.animation = "attack_melee_2", .event = "attack_melee", .first = FirstCast::AT_ONCE}, 0, -1, -1},
        {{.animation = "skill_1", .hitAfter = 1.6f, .duration = 3}, kCooldown, 1.6f, 3},
        {{.hitAfter = 0, .first = FirstCast::AFTER_START_BATTLE, .duration = 1},
         kStartOfBattle + kCooldown,
         0,
         1},
    };
    Battlefield field;
    for (const auto& [cast, ready, hit, hold] : cases) {
        SCOPED_TRACE(&cast - &cases[0].cast);
        BaseEnemy& enemy = field.Stand();
        enemy.myAnimSkeleton->SetFigure("soldier", "guard");
        ProbeCast::next = cast;
        auto& skill = enemy.Object().Add<ProbeCast>();
        SkillData data;
        data.cooldown = kCooldown;
        skill.ReadRow(data);
        const float born = field.Now();
        // The first three casts become ready within three seconds. The last one waits for the
        // battle, so the event is posted only at second 3, and its cooldown of 2 makes it ready at
        // 5.
        if (!field.RunUntil([&] { return skill.isReady; }, kStartOfBattle))
            EventDispatcher::Instance().PostEvent(&enemy, EventID::StartBattle);
        field.RunUntil([&] { return skill.isReady; });
        EXPECT_NEAR(field.Now() - born, ready, 0.05);

        const float clip = enemy.GetAnimationLength(cast.animation), begun = field.Now();
        EXPECT_EQ(skill.GetDurationSkill(), hold < 0 ? clip : hold);
        skill.PlaySkill();
        // Long enough for the latest hit, at 1.6, and there must be exactly one by then.
        field.Run(1.9f);
        ASSERT_EQ(skill.hits.size(), 1u);
        // Without a time of its own the hit comes from the clip, which for these two clips means
        // half way through.
        EXPECT_NEAR(skill.hits[0] - begun, hit < 0 ? clip / 2 : hit, 0.06);
    }
}

TEST(EnemiesTest, WhoOnlyShootsIsStillBlockedWhileItShootsAtAnother) {
    Battlefield field;
    auto& tower = dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, 2));
    field.Run(4);
    std::vector<std::string> faults;
    const auto model = ReadSceneText("shooter", R"(<Object name="shooter" base="Enemies/RangedEnemy">
        <BaseOnlyRangedEnemy bullet="60"/></Object>)",
                                     faults);
    auto& enemy = *model->Instantiate(field.world.Root()).Get<BaseOnlyRangedEnemy>();
    // The guide only lends its lane and its place on it. It goes back to the pool once both have
    // been read, so that the shooter stands alone before the squad.
    BaseEnemy& guide = field.Send(0, -2.4f);
    enemy.LoadStats(EnemySpawner::Instance()->GetEnemyData(0));
    enemy.maxHealth = 1e6f, enemy.maxAttackRange = 3;
    enemy.Init(guide.ownLane.Get());
    enemy.PutBehindPoint(guide.currentPoint, guide.Position());
    enemy.EndHiding();
    guide.ReturnEnemy();
    std::vector<AttackType> dealt;
    enemy.OnDealDamage += {&enemy, "note", [&](const Hit& hit) { dealt.push_back(hit.attackType); }};

    field.Run(0.1f);
    // At first it shoots from afar and nobody blocks it, so just the ranged target is set.
    EXPECT_TRUE(enemy.rangeTarget);
    EXPECT_FALSE(enemy.target);
    // Whom it hits strikes back.
    ASSERT_TRUE(field.RunUntil([&] { return static_cast<bool>(enemy.target); }, 5));
    // Three seconds let the shots from before the block land, and clearing the list leaves only
    // what it deals while blocked.
    field.Run(3);
    dealt.clear();
    field.Run(5);
    EXPECT_FALSE(dealt.empty());
    EXPECT_EQ(std::ranges::count(dealt, AttackType::MELEE), 0);
    Battlefield::Sell(tower);
    field.Run(2);
    // With the squad gone nothing may hold it any longer, neither the block nor the target.
    EXPECT_TRUE(enemy.IsMoving());
}

}  // namespace
