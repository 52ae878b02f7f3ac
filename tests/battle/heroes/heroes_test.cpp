// Heroes in a small world with the game's own tables: where they walk, how they fight, fall and come back.
#include <gtest/gtest.h>

#include "battle/bullets/base_bullet.h"
#include "battle/effects/base_effect.h"
#include "battle/effects/signature/hero_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/base_enemy.h"
#include "battle/flow/chosen_battle.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/heroes/roster/asura.h"
#include "battle/heroes/roster/daena.h"
#include "battle/powers/god_powers.h"
#include "battle/ui/shield_progress_controller.h"
#include "data/data_storage.h"
#include "data/formulas/stats_utils.h"
#include "data/names/pool_ids.h"
#include "data/names/tags_layers.h"
#include "data/records/heroes.h"
#include "engine/physics/ground.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

namespace {

constexpr int kLucius = 0, kDaena = 2, kGale = 4;

// Sets up by hand what a hero needs: the spawners, a rectangle of ground 20 by 10 and one lane.
// The saved progress, the update manager and the event listeners are global, so they are cleared
// around each test. The listeners have to go at the end because tests hook up lambdas that capture
// their own local variables.
class HeroTest : public testing::Test {
  protected:
    HeroTest() {
        // A fixed seed makes the draws of this dice the same in every run.
        battleDice.Seed(7);
        DataStorage::Instance().LoadData();
        BaseUser::Instance().ProgressData.InitData();
        ChosenBattle::Choose(GameMode::CAMPAIGN, DifficultyType::NORMAL, 5, 0);
        Overlap::Meet(LayerConstants::ENEMY_ONLY, LayerConstants::ENEMY);
        Overlap::Meet(LayerConstants::ALLY_ONLY, LayerConstants::ALLY);
        UpdateManager::Instance().OnDestroy();
        // Hooks the update manager to the world's own turn, so that Run moves it along with
        // everything else.
        world.On(Turn::Update) += {nullptr, "round", [] { UpdateManager::Instance().Update(); }};
        world.Create("bullets").Add<BulletSpawner>();
        world.Create("effects").Add<EffectSpawner>();
        world.Create("skills").Add<SkillHeroSpawner>();
        pool = &world.Create("heroes").Add<HeroSpawner>();
        auto& field = world.Create("field").Add<GroundShape>();
        field.points = {{-10, -5}, {10, -5}, {10, 5}, {-10, 5}};
        // The points are filled in after Add, so the shape is switched off and on to be enabled
        // with them in place. The rocks and the grass below do the same.
        field.Object().SetActive(false), field.Object().SetActive(true);
        lane.AddPoint({-9, 0});
        lane.AddPoint({9, 0});
        lane.AddPoint({10, 0});
    }
    ~HeroTest() override {
        BaseUser::Instance().ProgressData.InitData();
        UpdateManager::Instance().OnDestroy();
        EventManager::DropListeners();
    }

    // With the skill of that number learned, -1 for none.
    BaseHero& Call(int id, int skill, Vec2 place = {}) {
        HeroItem& saved = *BaseUser::Instance().ProgressData.GetHeroItem(id);
        // No index equals -1, so that value clears all four. Writing each of them also wipes what
        // an earlier Call has saved.
        for (int i = 0; i < 4; ++i) saved.GetSkill(i)->level = i == skill ? 1 : 0;
        BaseHero& hero = *pool->TakeHero(id);
        hero.SetPosition(place);
        hero.Object().SetActive(true);
        hero.InitHero(true);
        hero.critChance = 0;
        return hero;
    }
    // By default it all but stands still: at a speed of 0.001 it would need 1000 s for one unit.
    // Equal minimum and maximum damage keeps its blows the same.
    BaseEnemy& Send(Vec2 place, float health = 1000, float damage = 1, float speed = 0.001f) {
        BaseUnitData data;
        data.health = health;
        data.moveSpeed = speed;
        data.attackTime = 1;
        data.minDamage = data.maxDamage = damage;
        auto* enemy = FindTemplate("Enemies/enemy_4")->Instantiate(world.Root()).Get<BaseEnemy>();
        enemy->LoadStats(&data);
        enemy->bodyTime = 1;
        enemy->Init(&lane);
        // Comes after Init, which is given the lane, so that the wanted place has the last word.
        enemy->SetPosition(place);
        enemy->EndHiding();
        EventManager::OnNewEnemySpawned(enemy);
        return *enemy;
    }
    void Run(float seconds) {
        for (uint64_t i = World::StepsIn(seconds); i > 0; --i) world.RunFrame(World::kStep, 1);
    }
    static void Kill(BaseUnit& unit, BaseUnit* killer = nullptr) {
        unit.EventGetAttacked({kKnockOutDamage, DamageType::KO, AttackType::OTHER, killer, &unit});
    }

    World world;
    Lane lane;
    // Belongs to the "heroes" object of the world and goes with it.
    HeroSpawner* pool = nullptr;
};

TEST_F(HeroTest, WalksAroundWhatIsInTheWayAndDoesNotStopForAFight) {
    auto& rock = world.Create("rock").Add<GroundShape>();
    // The straight way from the origin to (4, 0) runs through the middle of this rock, whose edges
    // lie at 1 and -1. He has to swing out by about 1, hence the 0.9 below. The enemy waits beside
    // the lower way round.
    rock.points = {{1, -1}, {2, -1}, {2, 1}, {1, 1}};
    rock.isObstacle = true;
    rock.Object().SetActive(false), rock.Object().SetActive(true);
    BaseHero& hero = Call(kLucius, -1);
    Send({2.5f, -1.6f});
    hero.SendTo({4, 0});
    float furthest = 0;
    // Goes step by step, at most 300 of them, because a look at the end alone would miss a short
    // cut through the rock.
    for (int i = 0; i < 300 && hero.Position() != Vec2{4, 0}; ++i) {
        Run(World::kStep);
        EXPECT_FALSE(Ground::IsObstacle(hero.Position()));
        furthest = std::max(furthest, std::abs(hero.Position().y));
    }
    EXPECT_EQ(hero.Position(), (Vec2{4, 0}));
    EXPECT_GT(furthest, 0.9f);
}

TEST_F(HeroTest, AnOrderGivenWhileStunnedIsCarriedOutAfterwards) {
    BaseHero& hero = Call(kLucius, -1);
    hero.Stun(1);
    hero.SendTo({1, 0});
    Run(0.5f);
    EXPECT_EQ(hero.Position(), Vec2());
    // Half of the stun is still left here, so it is its removal that sets him going.
    hero.RemoveStun();
    Run(2);
    EXPECT_EQ(hero.Position(), (Vec2{1, 0}));
}

TEST_F(HeroTest, EachOfHisShieldsShowsOnOneBar) {
    BaseHero& hero = Call(kLucius, -1);
    auto bars = [&](bool hiddenToo) {
        std::vector<float> points;
        hero.Object().ForEach<ShieldProgressController>(
            [&](ShieldProgressController& bar) { points.push_back(bar.currShieldPoint); }, hiddenToo);
        return points;
    };
    SkillKit::Shield(&hero, 30, 1);
    Run(1.1f);
    EXPECT_TRUE(bars(false).empty());
    // The first shield has run out, and two more come at once. One bar shows, with the 50 of the
    // later one, and the count with hidden bars proves that the bar of the first shield was used
    // again.
    SkillKit::Shield(&hero, 40, 1), SkillKit::Shield(&hero, 50, 1);
    Run(0.5f);
    EXPECT_EQ(bars(false), std::vector<float>{50});
    EXPECT_EQ(bars(true).size(), 1u);
}

TEST_F(HeroTest, WhoIsToMoveWhileStunnedDoesNotRunOnTheSpotAfterwards) {
    BaseHero& hero = Call(kLucius, -1);
    hero.Stun(1);
    hero.Move({1, 0}, HeroMoveType::AROUND);
    // The stun ends after 1 s, and half a second later he must not be left in the walking state.
    Run(1.5f);
    EXPECT_NE(hero.myState, StateUnit::MOVE);
}

TEST_F(HeroTest, HoldsAnEnemyAndLearnsFromItsDeathUntilHeKnowsAll) {
    BaseHero& hero = Call(kLucius, -1);
    BaseEnemy& enemy = Send({-2, 0}, 60, 5, 1);
    enemy.expGain = 200;  // enough for three levels
    int levels = 0;
    hero.OnExpChange += {nullptr, "count", [&] { ++levels; }};
    Run(3);
    EXPECT_TRUE(enemy.target == &hero);
    EXPECT_LT(hero.health, hero.maxHealth);
    Run(6);
    EXPECT_TRUE(enemy.isDead);
    EXPECT_EQ(hero.level, 3);
    // One death has brought him to level 3, and the listener has been called twice on the way.
    EXPECT_EQ(levels, 2);
    EXPECT_EQ(hero.expForNextLevel, 512);
}

TEST_F(HeroTest, FallsOnceAndComesBackAsNew) {
    BaseHero& hero = Call(kLucius, -1, {1, 1});
    BaseEnemy& enemy = Send({1.4f, 1}, 5000, 1);
    Run(1);
    ASSERT_TRUE(enemy.target == &hero);
    int falls = 0;
    EventManager::HeroKilled += {nullptr, "count", [&](BaseUnit*) { ++falls; }};
    hero.SendTo({3, 1});
    hero.TakeDamage({kKnockOutDamage, DamageType::KO, AttackType::DAMAGE_BONUS, nullptr, &hero});
    // The second deadly blow falls on somebody already dead and must not announce another fall.
    Kill(hero);
    EXPECT_EQ(falls, 1);
    EXPECT_FALSE(enemy.target);
    hero.SendTo({3, 1});  // nobody hears it
    Run(3.1f);
    EXPECT_TRUE(hero.graveGo->IsSelfActive());
    // Together with the 3.1 s above this ends 0.1 s before his return, and the next wait 0.1 s
    // after it.
    Run(hero.timeRevive - 3.2f);
    EXPECT_TRUE(hero.isDead);
    Run(0.2f);
    EXPECT_FALSE(hero.isDead);
    EXPECT_EQ(hero.health, hero.maxHealth);
    EXPECT_FALSE(hero.graveGo->IsSelfActive());
    Run(1);
    EXPECT_TRUE(enemy.target == &hero);
}

TEST_F(HeroTest, ARestHealsAndAnArcherIsFoughtOff) {
    BaseHero& hero = Call(kGale, -1);
    hero.SetHealth(100, 0);
    // No healing may come within 1.9 s of the start of his rest, and exactly two portions by 3.1
    // s.
    Run(hero.idleTimeBeforeRest + 1.9f);
    EXPECT_EQ(hero.health, 100);
    Run(1.2f);
    EXPECT_EQ(hero.health, 100 + 2 * hero.regenRate);
    BaseEnemy& archer = Send({4, 0});
    // The shot comes from 4 away, so he has to walk up to the archer for the two to fight.
    hero.EventGetAttacked({1, DamageType::DIRECT, AttackType::RANGED, &archer, &hero});
    Run(4);
    EXPECT_TRUE(archer.target == &hero);
    EXPECT_LT(archer.health, archer.maxHealth);
}

TEST_F(HeroTest, WhoShootsDrawsHisBladeWhenSomebodyComesClose) {
    BaseHero& hero = Call(kDaena, -1);
    BaseEnemy& far = Send({2.5f, 0});
    Run(3);
    EXPECT_LT(far.health, far.maxHealth);
    // She has hurt the far one without a step, so it was by shooting.
    EXPECT_EQ(hero.Position(), Vec2());
    BaseEnemy& near = Send({0.8f, 0});
    Run(3);
    EXPECT_TRUE(hero.target == &near);
    EXPECT_TRUE(near.target == &hero);
    EXPECT_LT(near.health, near.maxHealth);
}

TEST_F(HeroTest, WhoShootsDrawsHisBladeAlsoWhenThatOneCameDuringASkill) {
    BaseHero& hero = Call(kDaena, 1);
    Send({2.5f, 0});
    Run(0.1f);
    // Keeps her busy for 0.4 s, so the near enemy arrives at a moment when she cannot turn to it.
    // It must still be fought once she is free.
    hero.skillModule->GetSkill(1)->HoldCaster(0.4f, false);
    BaseEnemy& near = Send({0.8f, 0});
    Run(3);
    EXPECT_LT(near.health, near.maxHealth);
}

TEST_F(HeroTest, AnOrderThatHasToWaitIsCastOnceAndNotByAnyArrival) {
    BaseHero& hero = Call(kLucius, 0);
    int casts = 0;
    EventManager::HeroSkillCast += {nullptr, "count", [&](BaseUnit*) { ++casts; }};
    hero.OrderSkill({6, 0}, nullptr);
    Run(0.2f);
    // The silence lasts from 0.2 to 3.2 s and outlives the stun. The first count is taken at 3.1
    // s, when nothing may have been cast, and the second long after it, when the waiting order has
    // been carried out once.
    SkillKit::Stun(&hero, 0.5f), SkillKit::Silence(&hero, 3);
    Send({1.4f, 0.3f});
    Run(2.9f);
    EXPECT_EQ(casts, 0);
    Run(5);
    EXPECT_EQ(casts, 1);
}

TEST_F(HeroTest, AfterAFarSkillHeRestsWhereSomebodyComesBy) {
    BaseHero& hero = Call(kLucius, 0);
    const float range = hero.skillModule->OrderedSkill()->range;
    auto& grass = world.Create("grass").Add<GroundShape>();
    // The obstacle reaches 1 to each side of 9 - range, just where he would first have the target
    // in reach. He must end on walkable ground, but no more than 2 from that point.
    grass.points = {{8 - range, -1}, {10 - range, -1}, {10 - range, 1}, {8 - range, 1}};
    grass.isObstacle = true;
    grass.Object().SetActive(false), grass.Object().SetActive(true);
    hero.OrderSkill({9, 0}, nullptr);
    Run(8);
    EXPECT_FALSE(hero.skillModule->OrderedSkill()->IsReady);
    EXPECT_TRUE(Ground::IsWalkable(hero.Position())) << hero.Position().x;
    EXPECT_LT(Distance(hero.Position(), {9 - range, 0}), 2);
}

TEST_F(HeroTest, ASkillThatIsEndedEarlyLetsHimObeyAgain) {
    BaseHero& hero = Call(kLucius, 0);
    hero.OrderSkill({1, 0}, nullptr);
    // Ended before a single frame has passed, so nothing but EndSkill itself can set him free for
    // the next order.
    hero.skillModule->OrderedSkill()->EndSkill();
    hero.SendTo({0, 1});
    Run(1);
    EXPECT_EQ(hero.Position(), (Vec2{0, 1}));
}

TEST_F(HeroTest, GoesOnAfterASlowThatStoppedHim) {
    BaseHero& hero = Call(kLucius, -1);
    hero.SendTo({3, 0});
    Run(0.5f);
    // The order outlives a second without any speed, and he finishes the walk once the speed is
    // back.
    hero.moveSpeed = 0;
    Run(1);
    hero.moveSpeed = hero.maxMoveSpeed;
    Run(1.5f);
    EXPECT_EQ(hero.Position(), (Vec2{3, 0}));
}

TEST(HeroSound, IsAlwaysHeardAndDrawsEveryClipUnlessItsTemplateSaysOtherwise) {
    HeroSound set;
    ASSERT_TRUE(ValueOf<HeroSound>().Parse(&set, "sword;axe", {}));
    // Draws 1000 times and counts one clip; an empty Sound stands for a draw that gives silence.
    auto count = [&](const Sound& clip) {
        int times = 0;
        for (int i = 0; i < 1000; ++i) times += set.DrawSound(-1) == clip;
        return times;
    };
    EXPECT_EQ(count({}), 0);
    EXPECT_NEAR(count(set.Audios[1]), 500, 100);
    // The number is a chance in percent: about 300 draws of 1000 give the sword and 700 nothing.
    // Without a number no draw was silent, and each of the two clips got about half.
    ASSERT_TRUE(ValueOf<HeroSound>().Parse(&set, "sword 30", {}));
    EXPECT_NEAR(count({}), 700, 100);
}

TEST_F(HeroTest, TheNextBattleBeginsWithNothingOfTheLast) {
    BaseHero& hero = Call(kDaena, 3);
    Send({2, 0});
    const float calm = hero.attackTime;
    Run(8);
    EXPECT_LT(hero.attackTime, calm);
    // He goes back to the pool with a walk and a skill order still open, and with the faster
    // attack of his skill. The next Call gets the same object, as the ASSERT_EQ makes sure, so
    // anything left over would show in it.
    hero.SendTo({-5, 0});
    hero.OrderSkill({5, 0}, nullptr);
    pool->ReturnHero(&hero);
    Run(1);
    BaseHero& again = Call(kDaena, -1, {-8, 4});
    ASSERT_EQ(&again, &hero);
    Run(4);
    EXPECT_EQ(again.attackTime, calm);
    EXPECT_EQ(again.Position(), (Vec2{-8, 4}));
    EXPECT_TRUE(again.myEffects.empty());
    EXPECT_FALSE(again.skillModule->isSkillWaiting);
}

// ---- Gale ----

TEST_F(HeroTest, GaleRunsAroundWhatIsInTheWayAndLandsOnThePlace) {
    auto& rock = world.Create("rock").Add<GroundShape>();
    rock.points = {{1, -2}, {2, -2}, {2, 2}, {1, 2}};
    rock.isObstacle = true;
    rock.Object().SetActive(false), rock.Object().SetActive(true);
    BaseHero& hero = Call(kGale, 0);
    const BaseSkillHero& skill = *hero.skillModule->OrderedSkill();
    const Vec2 place{2.8f, 0};
    BaseEnemy& enemy = Send({3.7f, 0.5f});
    hero.OrderSkill(place, nullptr);
    Run(0.5f);
    SkillKit::Stun(&hero, 2);  // on his way: he leaps afterwards
    // Ends at 2.4 s, just before the stun does at 2.5 s, so the skill must still be unused.
    Run(1.9f);
    EXPECT_TRUE(skill.IsReady);
    for (int i = 0; i < 300 && !enemy.isStunned; ++i) {
        Run(World::kStep);
        EXPECT_FALSE(Ground::IsObstacle(hero.Position()));
    }
    EXPECT_LT(Distance(hero.Position(), place), 0.11f);
    // The hit is worth the table's damage in its first row plus 6% of his full health.
    EXPECT_NEAR(enemy.health, 1000 - skill.skillData->GetParam("damage", 0) - hero.maxHealth * 0.06f, 0.01f);
    Kill(enemy);
    // With the enemy gone he stays where he has landed and does not walk back to his start.
    Run(5);
    EXPECT_LT(Distance(hero.Position(), place), 0.11f);
}

TEST_F(HeroTest, TheDeathOfAMarkedEnemyGivesTheHeroesTime) {
    const BaseSkillHero& skill = *Call(kGale, 0, {8, 4}).skillModule->OrderedSkill();
    const float cooldown = skill.tableCooldown;
    BaseEnemy &spared = Send({}), &killed = Send({});
    for (BaseEnemy* enemy : {&spared, &killed})
        Lay<EffectReduceCooldownAllHeroes>(EffectIdConstants::REINHARD_COOLDOWN_MARK, enemy,
                                           [&](auto& mark) { mark.InitEffect(enemy, 2, 1, 0); });
    Kill(killed);
    // The marks last 1 s. The first enemy dies under its mark and takes 2 off the cooldown; the
    // second dies at 1.1 s, when its mark is over, and must not make it 4.
    Run(1.1f);
    Kill(spared);
    EXPECT_EQ(skill.tableCooldown, cooldown - 2);
}

// ---- Asura ----

TEST_F(HeroTest, SkillObjectsAreSetUpThroughTheirBase) {
    BaseHero& owner = Call(kLucius, -1, {-8, 4});
    BaseEnemy& enemy = Send({1.2f, 0});
    const UnitSkillData* table = BaseData::Instance().GetTableRow<TableKind::Hero>(1)->GetSkill(0);
    BaseSkillHero *shock = SkillHeroSpawner::Instance()->TakeSkill(1),
                  *watch = SkillHeroSpawner::Instance()->TakeSkill(7);
    // Both are set up through pointers to the base class, so the calls have to reach the derived
    // versions for the stun and the list below to come about.
    for (BaseSkillHero* object : {shock, watch}) {
        object->myHero = &owner;
        object->SetDataAllLevel(table, 0);
        object->Init();
    }
    Run(0.1f);
    EXPECT_TRUE(enemy.isStunned);
    EXPECT_EQ(enemy.health, 1000 - table->GetParam("value", 0));
    EXPECT_EQ(dynamic_cast<DaenaReadySkill3&>(*watch).list.size(), 1u);
    Run(3);
    // After 3 s the object has gone back to the pool by itself, so the pool hands out the same one
    // again.
    EXPECT_EQ(SkillHeroSpawner::Instance()->TakeSkill(1), shock);
}

TEST_F(HeroTest, AsuraDropsIntoTheCrowdAndLeavesAfterHisTime) {
    AsuraItemData power;
    power.id = static_cast<int>(PowerType::Asura);
    power.timeExpire = 5;
    power.hp = 100;
    power.reduceCooldown = 0.5f;
    AsuraItem& item = world.Create("power").Add<AsuraItem>();
    item.id = power.id;
    item.SetData(&power);
    float reduced = 0;
    item.OnCooldownShortened += {nullptr, "sum", [&](float seconds) { reduced += seconds; }};
    // Enough health to live through both calls, as the second one needs somebody to hit too.
    BaseEnemy& enemy = Send({1, 0}, 100000);
    float health = 0;
    int cries = 0;
    const Callback<std::string_view> listen(&item, "cries",
                                            [&](std::string_view name) { cries += name == "hero_death"; });
    Audio::asked += listen;
    for (int call = 0; call < 2; ++call) {
        item.CallAt({0.4f, 0});
        BaseHero* asura = pool->HeroOnField(PowerUpItemData::HeroId);
        ASSERT_TRUE(asura);
        if (call == 0) health = asura->maxHealth;
        EXPECT_EQ(asura->maxHealth, health);  // the last call has left nothing
        Run(0.6f);
        EXPECT_EQ(enemy.health, call == 0 ? enemy.maxHealth : enemy.health);
        // The landing hurts between 0.6 and 1 s after the call, not at once.
        Run(0.4f);
        EXPECT_LT(enemy.health, enemy.maxHealth);
        // Now 4.5 s of his 5 have passed and he is still there; 2 s later he has left without
        // dying.
        Run(3.5f);
        EXPECT_GT(reduced, 0);
        EXPECT_FALSE(asura->isDead);
        Run(2);
        EXPECT_FALSE(pool->HeroOnField(PowerUpItemData::HeroId));
    }
    EXPECT_EQ(cries, 0);  // only who is killed cries out
    item.CallAt({0.4f, 0});
    Run(2);
    BaseHero& fallen = *pool->HeroOnField(PowerUpItemData::HeroId);
    Kill(fallen);
    EXPECT_EQ(cries, 1);
    // Must not bring a fallen hero back to his feet.
    fallen.OnCancelCombat();  // an enemy lets go of him
    Run(0.5f);
    EXPECT_TRUE(fallen.isDead);
    // The listener captures the local `cries` and hangs on a static event, so it has to be taken
    // off before the test ends.
    Audio::asked -= listen;
}

}  // namespace
