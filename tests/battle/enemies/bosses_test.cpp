// The Wolf, the Host and the Dragon, and the scenes of their maps.
#include <fmt/format.h>

#include "battle/bullets/enemy_hazards.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/bosses/feast_host.h"
#include "battle/enemies/bosses/map_boss.h"
#include "battle/enemies/enemy_field.h"
#include "battle/fight.h"
#include "battle/map/camera_controller.h"
#include "battle/map/cutscenes.h"
#include "battle/ui/ui_manager.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/announcements.h"
#include "engine/animation/puppet.h"
#include "engine/animation/timeline.h"
#include "framework/events/event_manager.h"

namespace {

using enum AttackType;
// Row ids of the enemy table. The same numbers serve to spawn the bosses, to count them and to
// look them up among those on the field.
constexpr int kKeeper = 17, kWolf = 39, kDragon = 40, kHost = 41;

// Asks the wave controller's own count and not the scene, because a body can still be in the scene
// when its owner no longer counts as alive.
int Counted(int id) { return GameController::Instance()->waveController->aliveById[id]; }

TEST(Bosses, EveryOneWhoCanBeFoughtHasTheBarOfABoss) {
    Battlefield field;
    for (const BaseEnemyData* row : BaseData::Instance().GetTableRows<TableKind::EnemyNormal>()) {
        const BaseEnemy* model = EnemySpawner::Instance()->Peek(row->id);
        // The equality works both ways: a boss without a bar fails, and so does a common enemy
        // that has one. The Host is the one exception, since nobody fights him.
        EXPECT_EQ(model->hasBossBar, model->IsBoss() && row->id != kHost) << row->id;
    }
}

TEST(Bosses, AHeroWhoIsCalledAwayAtTheSignEscapesTheBlow) {
    constexpr float kSeeAndTapTwice = 0.6f;
    const std::pair<int, int> blows[] = {{8, 0},  {9, 0},  {9, 1},  {kKeeper, 0},
                                         {26, 0}, {26, 1}, {27, 1}, {27, 3}};
    EnemyField field;
    // The blocker stands through all eight blows and is the control: only because he is hit does
    // the hero's escape prove anything.
    field.Blocker().SetImmortal(true);
    BaseHero& hero = field.Call(HeroType::Gale, {}, {0, -5});
    field.Watch(hero);
    for (const auto& [id, skill] : blows) {
        SCOPED_TRACE(fmt::format("enemy {}, skill {}", id, skill));
        BaseEnemy& boss = field.Meet(id);
        field.BeginCast(*boss.GetSkill(skill));
        // The hero comes within reach only after the cast has begun, so he starts each round in
        // danger, one unit from the boss, wherever the last round left him.
        hero.SetPosition(boss.Position() + Vec2{-1, 0});
        field.Run(kSeeAndTapTwice);
        // Hits from before the order to move are dropped, so that only what lands during the
        // escape is counted.
        field.blows.clear();
        hero.Move(boss.Position() + Vec2{-3, 0}, HeroMoveType::STRAIGHT);
        // The hero has two units to walk, from 1 to 3 away. With the 0.6 seconds before, this
        // covers the first 1.8 seconds of the cast, in which the blow must fall.
        field.Run(1.2f);
        EXPECT_GT(std::ranges::count(field.blows, &field.Blocker(), &Hit::target), 0) << "he who stays";
        EXPECT_EQ(std::ranges::count(field.blows, &hero, &Hit::target), 0);
        Battlefield::Kill(boss);
        // Gives the body and whatever the cast left eight seconds to end before the next boss is
        // met on the same field.
        field.Run(8);
    }
}

TEST(Bosses, TheSignOfAChilledOneLastsUntilHisBlow) {
    EnemyField field;
    BaseEnemy& boss = field.Meet(8);
    // At half speed the blow comes later than usual. A sign that kept its own clock would go out
    // too early, and the stun checked below would not be there yet.
    boss.SetAnimationSpeed(0.5f);
    field.BeginCast(*boss.GetSkill(0));
    const SceneObject* sign = field.world.Root().FindByName("effect_479");
    ASSERT_TRUE(sign);
    field.RunUntil([&] { return !sign->IsActive(); }, 4);
    // The stun must follow within 0.2 seconds of the sign's end, which ties the two together
    // without naming the length of the cast.
    field.Run(0.2f);
    EXPECT_TRUE(field.Blocker().isStunned);
}

TEST(Bosses, TheBannerOfOneMakesWayForTheNext) {
    Battlefield field;
    // Both are sent with no time between them, so the first banner is still fresh when the second
    // boss asks for his.
    field.Send(8), field.Send(9);
    int banners = 0;
    field.world.Root().ForEach<BossBanner>([&](BossBanner&) { ++banners; });
    EXPECT_EQ(banners, 1);
}

// ---- the Wolf ----

TEST(Wolf, HisSkillsDoWhatTheirRowsSay) {
    auto pounce = [](const EnemyCase& x) {
        BaseUnit &near = x.field.Friend({0, 1}), &runner = x.field.Friend({0, -1}),
                 &far = x.field.Friend({0, 4});
        x.field.BeginCast(x.skill);
        x.field.blows.clear();
        // The runner is out of reach at 0.1 seconds, back at 0.2 and away again at 0.3. He must be
        // hit all the same, although he ends at 4, the distance at which the third friend is
        // spared.
        for (float y : {-4.0f, -1.0f, -4.0f})
            x.field.Run(0.1f), runner.SetPosition(x.field.spot + Vec2{0, y});
        x.field.Run(1.3f);
        for (BaseUnit* unit : {&near, &runner})
            x.ExpectHit(*unit, x.data.value, DamageType::PHYSICAL, RANGED);
        EXPECT_TRUE(near.isStunned);
        EXPECT_TRUE(x.HitsOn(far, RANGED).empty());
        EXPECT_FALSE(far.isStunned);
        // The stun began during the 1.3 seconds already run, so after its full time more it has to
        // be over.
        x.field.Run(x.data.time);
        EXPECT_FALSE(near.isStunned);
    };
    // The healing belongs to the last bite of a meal and not to each bite. The check therefore
    // stops one bite short, sees the old health, and then lets the last bite fall.
    auto meal = [](const EnemyCase& x) {
        x.enemy.health = 1000;
        const int bites = static_cast<int>(x.data.value);
        for (int meals = 1; meals <= 2; ++meals) {
            // With four bites to a meal, this waits for the third hit in the first round and for
            // the seventh in the second.
            x.field.RunUntil([&] { return std::ssize(x.HitsOn(x.blocker, AOE)) == meals * bites - 1; });
            x.field.Run(1);
            // One second after the last bite but one, only the finished meals may show: none in
            // the first round, one in the second. The margin of 30 leaves room for small changes
            // from elsewhere.
            EXPECT_NEAR(x.enemy.health, 1000 + (meals - 1) * x.data.Ratio() * x.enemy.maxHealth, 30);
            x.field.Run(x.enemy.attackTime);
            EXPECT_NEAR(x.enemy.health, 1000 + meals * x.data.Ratio() * x.enemy.maxHealth, 30);
        }
    };
    auto lightning = [](const EnemyCase& x) {
        std::vector<BaseUnit*> crowd;
        // Six friends stand close together, so that the limit on targets decides who is struck and
        // not the distance.
        for (int i = 0; i < 6; ++i) crowd.push_back(&x.field.Friend({0.1f * static_cast<float>(i), 1}));
        x.Cast();
        x.ExpectHit(x.blocker, x.data.value, DamageType::MAGIC, AOE);
        // Leaves in the crowd only those who were struck. Which of them it is does not matter,
        // only that their number is the row's limit and that each takes the reduced share.
        std::erase_if(crowd, [&](BaseUnit* unit) { return x.HitsOn(*unit, AOE).empty(); });
        EXPECT_EQ(crowd.size(), x.data.maxValue);
        for (BaseUnit* unit : crowd)
            x.ExpectHit(*unit, x.data.value * x.data.Ratio(), DamageType::MAGIC, AOE);
    };
    auto immunity = [](const EnemyCase& x) {
        EXPECT_FALSE(SkillKit::Stun(&x.enemy, 2));
        EXPECT_FALSE(SkillKit::Slow(&x.enemy, 30, 2, EffectIdConstants::SLOW_GLACIA));
        // An ordinary slow of the same strength still takes hold, so he resists that one effect
        // and not slowing as such.
        EXPECT_TRUE(SkillKit::Slow(&x.enemy, 30, 2));
    };
    // One bite kills, so without this the blocker would be dead before the skill is checked. The
    // check is captured by value, because the returned function is called after this one has
    // ended.
    auto unbitten = [](auto check) {
        return [check](const EnemyCase& x) { x.blocker.SetImmortal(true), check(x); };
    };
    CheckEnemySkills({{kWolf, 0, unbitten(pounce), true},
                      {kWolf, 1, unbitten(meal)},
                      {kWolf, 2, unbitten(lightning), true},
                      {kWolf, 3, immunity}});
}

TEST(Wolf, OneBiteFellsAnybodyAndTheStunnedDoNotStopHim) {
    EnemyField field;
    BaseEnemy& wolf = field.Meet(kWolf);
    EXPECT_NEAR(Distance(field.Blocker().Position(), wolf.Position()), 1.15f, 0.01f);
    ASSERT_TRUE(field.RunUntil([&] { return field.Blocker().IsDead(); }, 1));
    // The damage is measured by the victim, twice his full health, and so it kills at any health
    // he may have.
    EXPECT_EQ(field.blows.back().damage, 2 * field.Blocker().maxHealth);
    field.Run(2);
    BaseUnit& dazed = field.Friend({0, 1});
    dazed.isStunned = true;
    // A stunned unit cannot hold him: the request to stop is refused, and he takes no target and
    // walks on.
    wolf.StopFor(&dazed);
    EXPECT_TRUE(wolf.IsMoving());
    EXPECT_FALSE(wolf.target);
}

// ---- those who sit ----

struct SeatedBoss : testing::Test {
    EnemyField field;
    // Puts a seat from the templates on the map, four units above the fighting spot, and has its
    // spawner fill it. The boss is a child of the seat, and the seat must outlive the reference
    // returned here.
    BaseEnemy& Seat(const char* name) {
        SceneObject& seat = FindTemplate(name)->Instantiate(MapController::Instance()->Object());
        seat.SetPosition(field.spot + Vec2{0, 4});
        auto& spawner = *seat.Get<SpawnBossInMap>();
        EXPECT_FALSE(spawner.IsBossSpawned());
        // The second call must do nothing, which the single child proves. A seat that is asked
        // twice must not hold two bosses.
        spawner.SpawnEnemy(), spawner.SpawnEnemy();
        EXPECT_EQ(seat.ChildCount(), 1);
        return *seat.GetInChildren<BaseEnemy>();
    }
    // Gives back a Host who has been woken but has no skill ready, so that a test can begin the
    // cast it wants.
    BaseEnemy& AwakeHost() {
        BaseEnemy& host = Seat("Bosses/HostSeat");
        field.Run(1);
        // A skill still ready after a whole second shows that he has not cast. Before the first
        // wave he only sits.
        EXPECT_TRUE(host.GetSkill(0)->isReady) << "he waits for the first wave";
        // Must come before the waking. With skills still ready he could start a cast of his own in
        // the middle of the test.
        for (const auto& skill : host.skills) skill->SetReady(false);
        dynamic_cast<FeastHost&>(host).HandleWaveConfirmed(nullptr);
        return host;
    }
    // Runs the cast to its full length before it returns, so callers see the field as the cast
    // leaves it. To look into the middle of a cast, use BeginCast directly.
    const SkillData& Cast(BaseEnemy& boss, int skill) {
        field.BeginCast(*boss.GetSkill(skill));
        field.Run(boss.GetSkill(skill)->GetDurationSkill());
        return boss.GetSkill(skill)->GetData();
    }
    // Counts the things of one type in the whole scene, or those the condition accepts; each yes
    // adds one. Without a condition every one counts.
    template <class T>
    int Count(std::function<bool(T&)> counts = [](T&) { return true; }) {
        int count = 0;
        field.world.Root().ForEach<T>([&](T& thing) { count += counts(thing); });
        return count;
    }
    int Locked() {
        return Count<BaseTower>(
            [](BaseTower& tower) { return tower.HasEffect(EffectIdConstants::LOCKING_TOWER_EFFECT); });
    }
};

TEST_F(SeatedBoss, TheHostsLavaHurtsTwoSecondsAfterItsSign) {
    BaseEnemy& host = AwakeHost();
    field.BeginCast(*host.GetSkill(0));
    const SkillData& row = host.GetSkill(0)->GetData();
    ASSERT_TRUE(field.RunUntil([&] { return Count<FeastHostLava>() > 0; }, 1));
    // The pools appear together, in the number the row gives. The object is there from the sign on
    // and hurts only later, so its presence alone does not mean damage.
    EXPECT_EQ(Count<FeastHostLava>(), row.active);
    const float sign = field.Now();
    ASSERT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 3));
    EXPECT_NEAR(field.Now() - sign, 2, 0.1);
    EXPECT_EQ(field.blows[0].damage, row.value);
    EXPECT_EQ(field.blows[0].damageType, DamageType::MAGIC);
    // Counted from the first hit, the lava has to be gone after the time in the row; the extra 0.1
    // seconds is for the last step.
    field.Run(row.time1 + 0.1f);
    EXPECT_EQ(Count<FeastHostLava>(), 0);
}

TEST_F(SeatedBoss, HisToastEmpowersEachListedGuestOnce) {
    BaseEnemy& host = AwakeHost();
    BaseEnemy& stranger = field.Stand(-4, 1);
    std::vector<std::pair<BaseEnemy*, float>> guests;
    for (int id : {25, 28, 31, 32, 34, 35, 36}) {
        BaseEnemy& guest = field.Stand(-8, id);
        // Known values make the sums below simple: armor 8 and resistance 4 give 12, and health at
        // four fifths leaves room to see it grow.
        guest.armor = 8, guest.resistance = 4, guest.health = Battlefield::kHealth * 0.8f;
        // Melee and ranged damage are added, so one check serves guests who strike and guests who
        // shoot.
        guests.emplace_back(&guest, guest.maxDamage + guest.maxRangedDamage);
    }
    // Two toasts are given, but the gain is reckoned once. With a ratio of 0.25, health goes from
    // 0.8 to 1.0 of the usual; a second helping would make it 1.25.
    Cast(host, 1);
    const float gain = 1 + Cast(host, 1).Ratio();
    for (const auto& [guest, damage] : guests) {
        SCOPED_TRACE(guest->id);
        EXPECT_FLOAT_EQ(guest->health, Battlefield::kHealth * 0.8f * gain);
        EXPECT_FLOAT_EQ(guest->maxDamage + guest->maxRangedDamage, damage * gain);
        EXPECT_FLOAT_EQ(guest->armor + guest->resistance, 12 * gain);
    }
    EXPECT_EQ(stranger.maxHealth, Battlefield::kHealth);
}

TEST_F(SeatedBoss, HisKeyLocksTowersForItsTime) {
    const SkillData& row = Cast(AwakeHost(), 2);
    EXPECT_EQ(Locked(), row.value);
    // The lock began before the cast was over, so one second before its time it must still hold,
    // and at its full time after the cast it must be gone.
    field.Run(row.time - 1);
    EXPECT_EQ(Locked(), row.value);
    field.Run(1);
    EXPECT_EQ(Locked(), 0);
}

TEST_F(SeatedBoss, DisturbedInACastHeGoesOnOrLeavesNothingBehind) {
    const std::function<void(BaseEnemy&)> disturbances[] = {
        [](BaseEnemy& host) { SkillKit::Stun(&host, 1); },
        [](BaseEnemy& host) { SkillKit::Freeze(&host, 1); }};
    for (int skill = 0; skill < 3; ++skill)
        for (float moment : {0.3f, 1.2f}) {
            SCOPED_TRACE(fmt::format("skill {} at {}", skill, moment));
            BaseEnemy& host = AwakeHost();
            // One Host goes through it all: a cast broken by a stun, another by a freeze, and a
            // third by his death at the same moment.
            for (const auto& disturb : disturbances) {
                field.BeginCast(*host.GetSkill(skill));
                field.Run(moment);
                disturb(host);
            }
            field.BeginCast(*host.GetSkill(skill));
            field.Run(moment);
            Battlefield::Kill(host);
            field.Run(8);
            // The three counts are added because each must be zero: no tower still locked, no lava
            // left, and no Host.
            EXPECT_EQ(Locked() + Count<FeastHostLava>() + Count<FeastHost>(), 0);
            // A change of phase that reaches him after his death must not count him among the
            // living again.
            dynamic_cast<FeastHost&>(host).ChangePhase();
            EXPECT_EQ(Counted(kHost), 0);
        }
}

TEST_F(SeatedBoss, TheDragonOnlyNapsAndNothingHoldsHer) {
    BaseEnemy& dragon = Seat("Bosses/DragonSeat");
    EXPECT_EQ(dragon.Object().layer, LayerConstants::DEFAULT);
    // The wave makes her a target by moving her from the default layer to that of the enemies.
    EventManager::OnNewWaveStarted(0);
    const int gold = GamePlay::BattleState::Instance().Gold();
    // Each round is one life, and the third repeats the first skill, so a nap must also leave a
    // used skill fit for use.
    for (int skill : {0, 1, 0}) {
        EXPECT_EQ(dragon.Object().layer, LayerConstants::ENEMY);
        EXPECT_FALSE(dragon.GetSkillActiveReady()) << "every skill first waits for its cooldown";
        field.BeginCast(*dragon.GetSkill(skill));
        EXPECT_FALSE(SkillKit::Stun(&dragon, 1));
        EXPECT_FALSE(SkillKit::Freeze(&dragon, 1));
        field.Run(0.3f);
        Battlefield::Kill(dragon);
        // Together with the 0.3 seconds below this places her waking between 7.9 and 8.2 seconds
        // after her fall.
        field.Run(7.9f);
        EXPECT_TRUE(dragon.IsDead());
        EXPECT_EQ(dragon.Object().layer, LayerConstants::DEFAULT);
        EXPECT_TRUE(field.blows.empty()) << "her cast has ended with her";
        field.Run(0.3f);
        EXPECT_FALSE(dragon.IsDead());
        EXPECT_EQ(dragon.health, dragon.maxHealth);
    }
    // Three falls must not change the count of the living, and the gold below must not grow, since
    // a nap is no kill.
    EXPECT_EQ(Counted(kDragon), 1);
    EXPECT_EQ(GamePlay::BattleState::Instance().Gold(), gold);
}

// ---- their maps ----

enum class Ending { Won, Lost };

// A battle on a map with its own story, at a chosen game speed, with the steps a test takes
// through it: see a scene, jump to a wave, and bring the battle to its end.
class StoryMap {
  public:
    StoryMap(int map, float speed) : field({0, 2}, map), speed(speed) { field.world.SetTimeScale(speed); }
    // Members are set up in the order they are declared, so the battlefield stands before the
    // constructor sets its speed and before the game controller is asked for.
    Battlefield field;
    const float speed;
    GameController& game = *GameController::Instance();

    template <class T>
    T* Find() {
        return field.world.Root().GetInChildren<T>();
    }
    // Looks at the first hero found as a sign for all. Only full opacity counts, so one who is
    // still fading in is not yet seen.
    bool AreHeroesSeen() { return Find<BaseHero>()->myAnimSkeleton->pose.alpha == 1; }
    // The field is the player's only when no scene is left, the camera obeys and the screen takes
    // touches. A scene that forgets one of these leaves him helpless.
    bool HasPlayerTheField() {
        return !Find<Cutscene::CutsceneController>() && CameraController::Instance()->IsActive() &&
               UIManager::Instance()->screenGroup->catchesTouches;
    }
    void SeeScene(bool isSkipped) {
        // Allows half a second for the scene to appear and take the controls. It must also run
        // while the time scale of the battle is zero.
        field.Run(0.5f);
        auto* scene = Find<Cutscene::CutsceneController>();
        ASSERT_TRUE(scene);
        EXPECT_FALSE(CameraController::Instance()->IsActive());
        EXPECT_FALSE(UIManager::Instance()->screenGroup->catchesTouches);
        if (isSkipped) CallAction(scene->Object(), "SkipCutscene");
        // A skipped scene must give everything back almost at once, while one that is watched has
        // up to 13 seconds.
        EXPECT_TRUE(field.RunUntil([this] { return HasPlayerTheField(); }, isSkipped ? 0.1f : 13));
        if (!isSkipped) {
            EXPECT_TRUE(AreHeroesSeen()) << "they stand there before the camera comes back";
        }
        field.Run(0.2f);
        const CameraController& camera = *CameraController::Instance();
        // This is the lower edge of the view. A camera at height zero, for example, must show more
        // than 11 units from top to bottom.
        EXPECT_LT(camera.Position().y - camera.myCamera->height / 2, -5.5f) << "the lowest road is in view";
    }
    // Jumps to a wave. The index counts from zero and the number shown from one, so index 19 is
    // wave 20. The running waves are stopped first, so that two do not run at once.
    void Begin(int wave) {
        game.waveController->StopWaves();
        GamePlay::BattleState::Instance().SetCurrentWave(wave + 1);
        game.waveController->StartWave(wave);
    }
    void BeginLastWave() {
        const int total = GamePlay::BattleState::Instance().TotalWave;
        // With 20 waves this begins the indexes 0, 18 and 19, so the test need not sit through
        // those between.
        for (int wave : {0, total - 2, total - 1}) Begin(wave);
    }
    // Kills everybody at each step and then asks whether the battle is over, so those who arrive
    // later fall as well. Only the second answer counts.
    bool Rout() {
        return field.RunUntil(
            [] { return EnemySpawner::Instance()->KillAllEnemies(), GameController::IsBattleOver(); }, 200);
    }
};

struct StoryMaps : testing::TestWithParam<std::tuple<int, bool, Ending>> {};

TEST_P(StoryMaps, TheirScenesGiveTheFieldBackAndBringTheLastBossOnce) {
    const auto [map, isSkipped, ending] = GetParam();
    const int seated = map == 20 ? kDragon : kHost, last = map == 20 ? kKeeper : kWolf;
    for (float speed : {1.0f, 2.0f, 3.0f}) {
        SCOPED_TRACE(speed);
        StoryMap story(map, speed);
        ProgressRecord& info = BaseUser::Instance().ProgressData;
        // Only the round at triple speed starts with the feast scenes already seen. The other two
        // must therefore show the ending after a victory, and the last must not.
        const bool knowsTheEnd = info.hasSeenFeastScenes = speed == 3;
        story.SeeScene(isSkipped);
        EXPECT_EQ(Counted(seated), 1);
        EXPECT_TRUE(story.AreHeroesSeen());

        story.BeginLastWave();
        story.field.Run(0.1f);
        EXPECT_EQ(story.game.waveController->isLastWaveBannerHeld, map == 40);
        EXPECT_EQ(Counted(seated), 0);
        // The seated boss no longer counts and the new one is not there yet. If the field passed
        // for clear in this gap, the battle would be won before the last boss came.
        EXPECT_FALSE(story.game.IsFieldClear()) << "he who is announced is waited for";
        ASSERT_TRUE(story.field.RunUntil([&] { return !story.HasPlayerTheField(); }, 13));
        EXPECT_EQ(story.field.world.TimeScale(), 0) << "nobody loses lives while he cannot act";
        story.SeeScene(isSkipped);
        EXPECT_EQ(story.field.world.TimeScale(), speed);
        EXPECT_FALSE(story.game.waveController->isLastWaveBannerHeld);
        auto isLast = [&](const Ref<BaseEnemy>& enemy) { return enemy->id == last; };
        const auto& out = EnemySpawner::Instance()->enemiesOnField;
        ASSERT_EQ(std::ranges::count_if(out, isLast), 1);
        EXPECT_LT(Distance((*std::ranges::find_if(out, isLast))->Position(),
                           map == 20 ? Vec2{8.5f, -1.8f} : Vec2{-4.75f, 3.8f}),
                  0.5f);
        // Long enough for a second spawn to show: the boss may come from the scene or from the
        // wave, but not from both.
        story.field.Run(12);
        EXPECT_EQ(Counted(last), 1);

        const bool isWon = ending == Ending::Won;
        // A defeat needs no help, because without defence the enemies get through in time.
        ASSERT_TRUE(isWon ? story.Rout() : story.field.RunUntil(GameController::IsBattleOver, 200));
        story.field.Run(0.2f);
        EXPECT_EQ(info.GetMap(map)->star > 0, isWon);
        EXPECT_EQ(info.hasSeenFeastScenes, knowsTheEnd || (isWon && map == 40));
        EXPECT_EQ(story.game.isVictoryHeld, !knowsTheEnd && isWon && map == 40);
        if (!story.game.isVictoryHeld) continue;
        story.SeeScene(false);
        EXPECT_FALSE(story.game.isVictoryHeld);
        // After the ending the speed returns to normal and not to the one the player had chosen
        // for the battle.
        EXPECT_EQ(story.field.world.TimeScale(), 1);
    }
}
INSTANTIATE_TEST_SUITE_P(, StoryMaps,
                         testing::Combine(testing::Values(20, 40), testing::Bool(),
                                          testing::Values(Ending::Won, Ending::Lost)));

TEST(StoryMap, NobodyAttacksTheHost) {
    StoryMap story(40, 1);
    story.SeeScene(true);
    const FeastHost& host = *story.Find<FeastHost>();
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    ASSERT_FALSE(heroes.empty());
    // The heroes are put right on him, so it is not distance that keeps them from attacking.
    for (BaseHero* hero : heroes) hero->SetPosition(host.Position() + host.effectOffset);
    story.field.Run(5);
    for (const BaseHero* hero : heroes) EXPECT_FALSE(hero->target);
    EXPECT_EQ(host.health, host.maxHealth);
    EXPECT_FALSE(host.healthBarModule->IsActive());
}

TEST(StoryMap, ADragonWhoNapsWhenTheLastWaveBeginsSleepsOn) {
    // Once she has only just fallen, and once she is well into her nap, which would end after
    // about eight seconds.
    for (float moment : {0.5f, 3.0f}) {
        StoryMap story(20, 1);
        story.SeeScene(true);
        story.Begin(0);
        auto& dragon = *story.Find<SpawnBossInMap>()->Object().GetInChildren<BaseEnemy>();
        Battlefield::Kill(dragon);
        story.field.Run(moment);
        story.Begin(GamePlay::BattleState::Instance().TotalWave - 1);
        // Longer than the rest of her nap, so a waking that was not called off would show here.
        story.field.Run(13);
        EXPECT_TRUE(dragon.IsDead());
        EXPECT_EQ(dragon.myAnimSkeleton->Current(), "die_loop");
        // One who sleeps on must not stand in the way of victory.
        EXPECT_TRUE(story.Rout());
    }
}

TEST(StoryMap, TheSceneAtTheMillEndsItsLessonAndShowsAllAgain) {
    for (bool isSkipped : {false, true}) {
        StoryMap story(2, 1);
        auto& scene = *FindTemplate("Cutscenes/GuestsArrive")
                           ->Instantiate(MapController::Instance()->Object())
                           .Get<Cutscene::CutsceneStartMap2Controller>();
        int shown = 0;
        // Hands the scene the lesson it opens for; the callback counts how often it shows again
        // what was hidden.
        scene.SetMapTutorialControl({&story.game, "lesson", [&] { ++shown; }});
        story.field.Run(0.2f);
        EXPECT_FALSE(story.AreHeroesSeen());
        story.SeeScene(isSkipped);
        EXPECT_TRUE(story.AreHeroesSeen());
        // Exactly once, whether the scene is skipped or plays out: zero would leave things hidden,
        // and two would mean that skipping and ending both did the work.
        EXPECT_EQ(shown, 1);
        EXPECT_TRUE(BaseUser::Instance().TutorialData.CheckCompleteGroupTutorial(11));
    }
}

}  // namespace
