/*
 * Tries the four skills of each of five gods in a live battle, then the rules that go beyond
 * single skills: what a god refuses, taunts, curses and health bars. GodField sets the stage and
 * holds his skills back; a row of kGodCases sets off one skill and compares hits, stats and
 * effects with the skill's own data. Each row gets a fresh field, and afterwards the god has to
 * fight on and his effects have to fade. Ordinary attacks land in the same `blows` as skills, so
 * the checks tell them apart by attack type or by when the list was cleared.
 */
#include "data/records/gods.h"
#include "battle/effects/signature/curse_effect.h"
#include "battle/effects/skill_kit.h"
#include "battle/enemies/enemy_field.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/enemies/gods/health_bar_god.h"
#include "battle/enemies/gods/nyx_god.h"
#include "battle/enemies/gods/sol_god.h"
#include "battle/flow/battle_state.h"
#include "battle/flow/battle_tally.h"
#include "battle/flow/chosen_battle.h"
#include "data/data_storage.h"
#include "engine/physics/ground.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_dispatcher.h"

namespace {
using namespace EnemyIdConstants;

// A god at `spot` who has appeared and casts nothing unless he is told to, with two marks of each kind.
struct GodField : EnemyField {
    static constexpr Vec2 kMarks[] = {{-2, 2}, {2, 2}};
    BaseEnemy* god = nullptr;

    // Places the marks, chooses mode and stats, and only then places the god and starts his fight.
    // A calm field also holds back his skills and gives him time to settle; one that is not calm
    // returns right after StartBattle, so that a test can measure his cooldowns from there.
    explicit GodField(int id, bool isCalm = true) {
        for (const char* tag : {"strike", "totem"})
            for (Vec2 offset : kMarks) {
                SceneObject& mark = world.Root().AddChild(tag);
                mark.tag = tag;
                mark.SetPosition(spot + offset);
            }
        ChosenBattle::selectedMode = GameMode::TRIALOFGODS;
        EnemySpawner::Instance()->ChooseStats();
        BattleTally::Instance().godBarsEmptied = 0;
        god = PlaceGod(id, spot);
        god->critChance = 0;
        Run(1);
        god->Object().SetActive(true);
        dynamic_cast<IGod&>(*god).Appear();
        PostEvent(god, EventID::StartBattle);
        if (!isCalm) return;
        for (const Ref<BaseSkillEnemy>& skill : god->skills) skill->SetReady(false);
        Run(4);
        // The blocker goes on fighting through the whole test. At this damage his blows hardly
        // show in the god's health, and the next line gives back what was lost during the set-up.
        Blocker().minDamage = Blocker().maxDamage = 0.001f;
        god->health = god->maxHealth;
    }
    void Deal(BaseUnit& unit, float damage, DamageType type = DamageType::DIRECT) {
        unit.EventGetAttacked({damage, type, AttackType::OTHER, &Blocker(), &unit});
    }
    // Room to be pushed and dragged about.
    void LayFloor() {
        // Only the object that carries the ground shape is copied, not the rest of the map.
        const GroundShape& floor = *FindTemplate("Maps/trial_of_god_map_3")->GetInChildren<GroundShape>(true);
        SceneObject& arena = world.Root().AddChild("arena");
        arena.SetPosition(spot);
        floor.Object().Instantiate(arena);
    }
    // The type KO empties the bar, not the amount, which is just 1.
    void EmptyBar() { Deal(*god, 1, DamageType::KO); }
    // Goes straight through EventAttack, without waiting for his attack time, so a test can look
    // at the victim on the very next line.
    void Shoot(BaseUnit& unit) { god->EventAttack({1, DamageType::MAGIC, AttackType::RANGED, god, &unit}); }
    // Begins a cast, and waits for what it brings about.
    void CastUntil(BaseSkillEnemy& skill, const std::function<bool()>& isDone) {
        // Unlike Cast, this stops as soon as the condition holds, perhaps in the middle of the
        // cast. The blows are cleared after the beginning, so hits from the wait before it do not
        // count.
        BeginCast(skill);
        blows.clear();
        EXPECT_TRUE(RunUntil(isDone, 6));
    }
    template <class T>
    std::vector<T*> Living() {
        std::vector<T*> found;
        // The dead can still be in the scene, so being found there is not enough.
        world.Root().ForEach<T>([&](T& unit) { unit.IsDead() ? void() : found.push_back(&unit); });
        return found;
    }
    int Count(int effectId) {
        int count = 0;
        world.Root().ForEach<BaseEffect>([&](BaseEffect& effect) { count += effect.id == effectId; });
        return count;
    }
    // Measures a stun from its first moment to its end. For one who is stunned already the clock
    // starts at the call, so it has to be made as soon as the stun sets in.
    void ExpectHeldFor(const BaseUnit& unit, float seconds) {
        ASSERT_TRUE(RunUntil([&] { return unit.isStunned; }, 5));
        const float since = Now();
        RunUntil([&] { return !unit.isStunned; }, 10);
        EXPECT_NEAR(Now() - since, seconds, 0.06);
    }
};

struct GodCase {
    int god, skill;
    std::function<void(GodField&, const EnemyCase&)> check;
};

// Rows are independent of each other and may change the god as they like. A skill that is not cast
// is set off by its cause instead: an emptied bar, a shot or the fall of a hero.
const GodCase kGodCases[] = {
    {ASURA_GOD, 0,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit &near = f.Friend({0, 1}), &far = f.Friend({0, 4});
         // Here the victim's resistance raises the damage: with a value of 100 and a ratio of 0.5
         // the hit is 100 + 0.5 * 40 = 120. His armour is 0, so the physical blow arrives
         // undiminished.
         near.resistance = 40;
         x.Cast();
         x.ExpectHit(near, x.data.value + x.data.Ratio() * 40, DamageType::PHYSICAL, AttackType::AOE);
         EXPECT_TRUE(x.HitsOn(far, AttackType::AOE).empty());
     }},
    {ASURA_GOD, 1,
     [](GodField& f, const EnemyCase& x) {
         // Cast would run on to the end of the skill and could miss the start of the stun, from
         // which its length is measured.
         f.BeginCast(x.skill);
         f.ExpectHeldFor(x.blocker, x.data.time);
         x.ExpectHit(x.blocker, x.data.value + x.data.Ratio() * x.enemy.maxDamage, DamageType::PHYSICAL,
                     AttackType::AOE);
     }},
    {ASURA_GOD, 2,
     [](GodField& f, const EnemyCase& x) {
         const float damage = x.enemy.maxDamage;
         // The field has set his chance to 0, so it is put back to its normal height first;
         // otherwise a rise could not be compared with it.
         x.enemy.critChance = x.enemy.maxCritChance;
         x.Cast();
         EXPECT_NEAR(x.enemy.maxDamage, damage * (1 + x.data.Ratio()), 0.01);
         EXPECT_GT(x.enemy.critChance, x.enemy.maxCritChance);
         f.Run(x.data.time);
         EXPECT_NEAR(x.enemy.maxDamage, damage, 0.01);
     }},
    {ASURA_GOD, 3,
     [](GodField& f, const EnemyCase& x) {
         const float damage = x.enemy.maxDamage, growth = 1 + x.data.Ratio();
         // The gains multiply. With a ratio of 0.1 the two blows give 1.1 * 1.1 = 1.21 times the
         // damage, though the second one empties several bars.
         f.EmptyBar();
         f.Deal(x.enemy, x.enemy.maxHealth * 4);  // several bars, but one grudge
         EXPECT_NEAR(x.enemy.maxDamage, damage * growth * growth, 0.01);
         EXPECT_FALSE(SkillKit::Stun(&x.enemy, 1));
     }},
    {JUPITER_GOD, 0,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit& guest = f.Friend({5, 0});  // beyond the bolts that fall anywhere
         f.Run(0.1f);
         f.BeginCast(x.skill);
         f.Run(1);
         // One second in there are only warnings, and a second later as many impacts. The guest
         // stands out of reach of the scattered bolts, so his single hit shows that one is aimed
         // at him.
         EXPECT_EQ(f.Count(EffectIdConstants::JUPITER_GOD_SKILL_WARNING), x.data.maxValue);
         EXPECT_EQ(f.Count(EffectIdConstants::JUPITER_GOD_SKILL_IMPACT), 0);
         f.Run(1);
         EXPECT_EQ(f.Count(EffectIdConstants::JUPITER_GOD_SKILL_IMPACT), x.data.maxValue);
         x.ExpectHit(guest, x.data.value + x.data.Ratio() * x.enemy.maxRangedDamage, DamageType::MAGIC,
                     AttackType::AOE);
     }},
    {JUPITER_GOD, 1,
     [](GodField& f, const EnemyCase& x) {
         // One friend stands on the right mark and the other midway between the two, 2 away from
         // each. The bolt has to strike the first and spare the second.
         BaseUnit &on = f.Friend(GodField::kMarks[1]), &off = f.Friend({0, 2});
         f.BeginCast(x.skill);
         f.ExpectHeldFor(on, x.data.time);
         x.ExpectHit(on, x.data.value + x.data.Ratio() * x.enemy.maxRangedDamage, DamageType::MAGIC,
                     AttackType::AOE);
         EXPECT_TRUE(x.HitsOn(off, AttackType::AOE).empty());
     }},
    {JUPITER_GOD, 2,
     [](GodField& f, const EnemyCase& x) {
         x.Cast();
         EXPECT_LT(x.enemy.attackTime, x.enemy.maxAttackTime);
         BaseUnit &one = f.Friend({0, 2}), &other = f.Friend({0, -2});
         for (int shot = 0; shot < 20; ++shot) f.Shoot(x.blocker);
         f.Run(0.3f);
         // It is enough that either of the two has lost health. Soldiers do not regenerate here,
         // so even a small loss stays visible until the check.
         EXPECT_LT(std::min(one.health, other.health), Battlefield::kHealth) << "no bolt leaps on";
         f.Run(x.data.time);
         EXPECT_NEAR(x.enemy.attackTime, x.enemy.maxAttackTime, 0.001);
     }},
    {JUPITER_GOD, 3,
     [](GodField& f, const EnemyCase& x) {
         auto stuns = [&] {
             // Without this a stun left by an earlier shot would count for the next one too, and
             // the measured chance would come out too high.
             x.blocker.RemoveAllEffect();
             f.Shoot(x.blocker);
             return x.blocker.isStunned;
         };
         EXPECT_NEAR(ChanceOf(stuns), x.data.Ratio(), 0.04);
         EXPECT_FALSE(SkillKit::Stun(&x.enemy, 1));
     }},
    {GLACIA_GOD, 0,
     [](GodField& f, const EnemyCase& x) {
         // Three ways to meet the cold: one friend stays from beginning to end, one walks out, and
         // one comes in late. All who are inside are chilled, but only the one who was there the
         // whole time is frozen at the end.
         BaseUnit &stays = f.Friend({0, 2}), &leaves = f.Friend({0, -2}), &late = f.Friend({0, 6});
         f.CastUntil(x.skill, [&] { return stays.HasEffect(EffectIdConstants::CHILL); });
         EXPECT_NEAR(stays.moveSpeed, stays.maxMoveSpeed * (1 - x.data.Ratio()), 0.01);
         leaves.SetPosition(f.spot + Vec2{0, -6});
         late.SetPosition(f.spot + Vec2{2, 0});
         // Stops 0.1 before the end, when nobody may be frozen yet; the 0.2 that follow lead just
         // past it.
         f.Run(x.data.time - 0.1f);
         EXPECT_TRUE(late.HasEffect(EffectIdConstants::CHILL));
         EXPECT_FALSE(stays.isStunned);
         f.Run(0.2f);
         EXPECT_TRUE(stays.isStunned);
         EXPECT_FALSE(leaves.isStunned);
         EXPECT_FALSE(late.isStunned);
         // The loss may differ by one helping of damage. With a value of 20 over 4 seconds it is
         // 80, and anything from 60 to 100 passes.
         EXPECT_NEAR(Battlefield::kHealth - stays.health, x.data.value * x.data.time, x.data.value);
     }},
    {GLACIA_GOD, 1,
     [](GodField& f, const EnemyCase& x) {
         BaseTower& tower = f.Build(TowerType::Archer, 0);
         tower.SetPosition(f.spot + Vec2{4, 0});
         BaseUnit& guest = f.Friend({0, 2});
         f.CastUntil(x.skill, [&] { return guest.isStunned; });
         EXPECT_TRUE(tower.HasEffect(EffectIdConstants::FROZEN));
         x.ExpectHit(guest, x.data.value + x.data.Ratio() * x.enemy.maxRangedDamageInit, DamageType::MAGIC,
                     AttackType::DAMAGE_BONUS);
         // CastUntil has returned at the moment the guest froze, so the clock starts at the right
         // time. The tower gets 0.1 more to thaw.
         f.ExpectHeldFor(guest, x.data.time);
         f.Run(0.1f);
         EXPECT_FALSE(tower.HasEffect(EffectIdConstants::FROZEN));
     }},
    {GLACIA_GOD, 2,
     [](GodField& f, const EnemyCase& x) {
         // The skill has to work even under a long stun: it frees him and lets no new one take
         // hold. It is made ready by hand, as it must begin within 0.1 seconds and not merely at
         // some time.
         SkillKit::Stun(&x.enemy, 30);
         x.skill.SetReady(true);
         f.Run(0.1f);
         x.skill.SetReady(false);
         f.blows.clear();
         EXPECT_FALSE(x.enemy.isStunned);
         EXPECT_FALSE(SkillKit::Stun(&x.enemy, 1));
         // A negative percentage means less magic damage taken: a ratio of 0.3 gives -0.3. It goes
         // back to 0 when the armour runs out.
         EXPECT_NEAR(x.enemy.takenMagic.Percent, -x.data.Ratio(), 0.001);
         f.Run(x.skill.GetDurationSkill() + 1);
         EXPECT_TRUE(x.enemy.HasEffect(EffectIdConstants::GLACIA_ARMOR_EFFECT));
         EXPECT_TRUE(x.HitsOn(x.blocker, AttackType::RANGED).empty());
         f.Run(x.data.time);
         EXPECT_EQ(x.enemy.takenMagic.Percent, 0);
     }},
    {GLACIA_GOD, 3,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit& guest = f.Friend({0, 2});
         // Shots are counted for the god, not for each victim. He may have shot before, so this
         // loop first goes on to a freeze, from which the count starts anew. With a stack of 4,
         // three shots then hit the blocker without effect, and the fourth freezes the guest
         // although he was not hit by the other three.
         for (int i = 0; i < x.data.stack && !guest.isStunned; ++i) f.Shoot(guest);
         guest.RemoveAllEffect();
         for (int i = 1; i < x.data.stack; ++i) f.Shoot(x.blocker);
         EXPECT_FALSE(x.blocker.isStunned);
         f.Shoot(guest);
         EXPECT_TRUE(guest.isStunned);
         EXPECT_FALSE(SkillKit::Freeze(&x.enemy, 1));
         EXPECT_FALSE(SkillKit::Slow(&x.enemy, 30, 1));
     }},
    {SOL_GOD, 0,
     [](GodField& f, const EnemyCase& x) {
         f.BeginCast(x.skill);
         std::set<std::pair<float, float>> places;
         BaseUnit& guest = f.Friend({});
         // The condition is never true, so this looks at the beams in each step for the full 4
         // seconds. The set keeps a beam that stands still only once, however often it is seen,
         // and the guest is moved to the first one found.
         f.RunUntil(
             [&] {
                 f.world.Root().ForEach<Sunbeam>([&](auto& beam) {
                     const Vec2 place = beam.Object().WorldPosition();
                     if (places.empty()) guest.SetPosition(place);
                     places.emplace(place.x, place.y);
                 });
                 return false;
             },
             4);
         EXPECT_EQ(places.size(), x.data.value1);
         // The distance is measured from the origin of the world.
         for (auto [px, py] : places) EXPECT_NEAR(std::hypot(px, py), 2.2, 0.01);
         const auto hits = x.HitsOn(guest, AttackType::AOE);
         ASSERT_FALSE(hits.empty());
         EXPECT_NEAR(hits[0].damage, x.data.value + x.data.Ratio() * x.enemy.maxRangedDamageInit, 0.01);
         EXPECT_GT(guest.attackTime, guest.maxAttackTime);
     }},
    {SOL_GOD, 1,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit& guest = f.Friend({0, -1});
         f.CastUntil(x.skill, [&] { return !f.Living<SolSphere>().empty(); });
         SolSphere& page = *f.Living<SolSphere>().at(0);
         // A sphere struck as it appears survives a blow that fells it later; the lines below go
         // on following the same one.
         f.Deal(page, 1e6f);
         f.Run(2);
         // Asks where it will be in a second, lets that second pass and compares. A homing shot
         // would miss if the forecast were wrong.
         const Vec2 foreseen = page.GetFuturePosition(1);
         f.Run(1);
         EXPECT_NEAR(Distance(page.Position(), foreseen), 0, 0.06);
         guest.SetPosition(f.spot + Vec2{0, -6});  // it goes with him
         // While one sphere lives, further casts add none; they are kept for when it falls.
         for (int i = 0; i < 3; ++i) x.Cast();
         EXPECT_EQ(f.Living<SolSphere>().size(), 1u);
         EXPECT_GT(guest.attackTime, guest.maxAttackTime);
         EXPECT_NEAR(x.enemy.critDamage, x.enemy.maxCritDamage * (1 + x.data.Ratio()), 0.001);
         for (size_t next : {1u, 0u}) {  // three casts that waited bring one more
             f.Deal(*f.Living<SolSphere>().at(0), 1e6f);
             // No time passes between the blow and these checks, so the slowing of the guest and
             // the god's own haste have to end with the death itself.
             EXPECT_NEAR(guest.attackTime, guest.maxAttackTime, 0.001);
             EXPECT_NEAR(x.enemy.attackTime, x.enemy.maxAttackTime, 0.001);
             f.Run(4);
             EXPECT_EQ(f.Living<SolSphere>().size(), next);
         }
     }},
    {SOL_GOD, 2,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit& aside = f.Friend({0, 3});
         f.LayFloor();
         x.skill.SetReady(true);
         // Waits for the god to be held rather than for the skill to be used up, because the delay
         // until the blow is measured from there.
         ASSERT_TRUE(f.RunUntil([&] { return dynamic_cast<IGod&>(x.enemy).isHeld; }, 5));
         const float begun = f.Now(), before = Distance(x.blocker.Position(), f.spot);
         ASSERT_TRUE(f.RunUntil([&] { return x.blocker.isStunned; }, 5));
         x.skill.SetReady(false);
         // With a time of 5 the blow may come no sooner than 3.7 seconds after he was held. The
         // next line asks that it pushes the blocker about 1 further from `spot`.
         EXPECT_GT(f.Now() - begun, x.data.time - 2 + 0.7f);
         EXPECT_NEAR(Distance(x.blocker.Position(), f.spot), before + 1, 0.15);
         f.ExpectHeldFor(x.blocker, x.data.time1);
         x.ExpectHit(x.blocker, x.data.value + x.data.Ratio() * x.enemy.maxRangedDamage, DamageType::MAGIC,
                     AttackType::AOE);
         EXPECT_TRUE(x.HitsOn(aside, AttackType::AOE).empty());
     }},
    {SOL_GOD, 3,
     [](GodField& f, const EnemyCase& x) {
         auto hurts = [&](DamageType type) {
             const float before = x.enemy.health;
             f.Deal(x.enemy, 10, type);
             return x.enemy.health < before;
         };
         f.EmptyBar();
         // An emptied bar makes him immune to physical damage for a while, and a second one
         // meanwhile does not prolong it. With a time of 5 he is immune at 4.8, loses another bar
         // there, and can be hurt again at 5.1.
         f.Run(x.data.time - 0.2f);
         EXPECT_FALSE(hurts(DamageType::PHYSICAL));
         EXPECT_TRUE(hurts(DamageType::MAGIC));
         f.EmptyBar();
         f.Run(0.3f);
         EXPECT_TRUE(hurts(DamageType::PHYSICAL));
         EXPECT_FALSE(SkillKit::Silence(&x.enemy, 1));
     }},
    {NYX_GOD, 0,
     [](GodField& f, const EnemyCase& x) {
         // The row has exactly two victims and one who is spared, so it makes sense only for this
         // number.
         ASSERT_EQ(x.data.value1, 2);
         // Brings down everyone with the test health, the reserve included, so that the three
         // friends stand out. The two healthiest at the beginning of the cast, with 5000 and 4000,
         // are to die.
         f.world.Root().ForEach<BaseUnit>([&](BaseUnit& unit) {
             if (unit.maxHealth == Battlefield::kHealth) unit.health = 1000;
         });
         const LifeRef<BaseUnit> first = &f.Friend({0, 2}), second = &f.Friend({0, 3}),
                                 third = &f.Friend({0, 4});
         first->health = 5000, second->health = 4000, third->health = 3000;
         f.BeginCast(x.skill);
         third->health = 9000;  // too late to be chosen
         EXPECT_TRUE(second->HasEffect(EffectIdConstants::NYX_GOD_EXECUTION_MARK));
         f.Run(1.3f);
         EXPECT_TRUE(!first || first->IsDead());
         EXPECT_TRUE(!second || second->IsDead());
         EXPECT_FALSE(third->IsDead());
     }},
    {NYX_GOD, 1,
     [](GodField& f, const EnemyCase& x) {
         BaseUnit &stays = f.Friend({0, 1}), &leaves = f.Friend({0, -1});
         leaves.minDamage = leaves.maxDamage = 100;
         x.Cast();
         // The raw `ratio` is taken off as a plain number here: with 20 the damage falls from 100
         // to 80. It comes back within 0.1 seconds of leaving.
         EXPECT_NEAR(leaves.maxDamage, 100 - x.data.ratio, 0.01);
         leaves.SetPosition(f.spot + Vec2{0, -6});
         f.Run(0.1f);
         EXPECT_NEAR(leaves.maxDamage, 100, 0.01);
         f.Run(x.data.time);
         const auto hits = x.HitsOn(stays, AttackType::AOE);
         // One hit for each second of the time. The friend who left keeps the two he took during
         // the cast and gets no more.
         ASSERT_EQ(hits.size(), x.data.time);
         EXPECT_EQ(hits[0].damage, x.data.value);
         EXPECT_EQ(hits[0].damageType, DamageType::DIRECT);
         EXPECT_EQ(x.HitsOn(leaves, AttackType::AOE).size(), 2u);
     }},
    {NYX_GOD, 2,
     [](GodField& f, const EnemyCase& x) {
         // Each cast raises a totem on the next free mark. There are two marks, so the third cast
         // adds none and the newest still stands on the second.
         for (size_t standing : {1u, 2u, 2u}) {
             x.Cast();
             ASSERT_EQ(f.Living<Totem>().size(), standing);
             EXPECT_EQ(f.Living<Totem>().back()->Position(), f.spot + GodField::kMarks[standing - 1]);
         }
         f.Run(2);
         f.Deal(*f.Living<Totem>()[0], 1e6f);
         // This cast replaces the fallen totem and also leaves both at full health.
         x.Cast();
         ASSERT_EQ(f.Living<Totem>().size(), 2u);
         for (Totem* totem : f.Living<Totem>()) EXPECT_EQ(totem->health, totem->maxHealth);

         // Makes every curse certain, so the rest does not hang on luck. The guest is silenced
         // first and dies later.
         NyxCurses::Instance().ratioChanceCurse = 1;
         const LifeRef<BaseUnit> guest = &f.Friend(GodField::kMarks[1] + Vec2{2, 1});
         x.blocker.SetPosition(f.spot + Vec2{0, -5});
         EXPECT_TRUE(f.RunUntil([&] { return guest->isSilent; }, 15));
         EXPECT_TRUE(f.RunUntil([&] { return !guest || guest->IsDead(); }, 15));
         for (Totem* totem : f.Living<Totem>()) f.Deal(*totem, 1e6f);
     }},
    {NYX_GOD, 3,
     [](GodField& f, const EnemyCase& x) {
         const float damage = x.enemy.maxRangedDamage;
         // Returns by how much the god's damage has grown since the beginning. A hero who falls 6
         // away adds nothing, while two who fall near him add up: with a ratio of 0.1 the results
         // are 0, 0.1 and 0.2, not 0.21.
         auto fall = [&](HeroType type, Vec2 offset) {
             BaseHero& hero = f.Call(type, {}, offset);
             f.Run(0.1f);
             Battlefield::Kill(hero);
             return x.enemy.maxRangedDamage / damage - 1;
         };
         EXPECT_NEAR(fall(HeroType::Lucius, {0, 6}), 0, 0.001);
         EXPECT_NEAR(fall(HeroType::Gale, {0, 2}), x.data.Ratio(), 0.001);
         EXPECT_NEAR(fall(HeroType::Lydia, {0, 2}), 2 * x.data.Ratio(), 0.001);
         f.Run(x.data.time + 0.1f);
         EXPECT_NEAR(x.enemy.maxRangedDamage, damage, 0.01);
     }},
};

using GodSkillsTest = testing::TestWithParam<int>;
// The end of a range is left out, hence the 1 added. The ids of the gods have to follow one
// another without a gap.
INSTANTIATE_TEST_SUITE_P(Gods, GodSkillsTest, testing::Range(ASURA_GOD, NYX_GOD + 1));

TEST_P(GodSkillsTest, EverySkillDoesWhatItSaysAndEnds) {
    for (const auto& [id, index, check] : kGodCases) {
        if (id != GetParam()) continue;
        SCOPED_TRACE(testing::Message() << "god " << id << ", skill " << index);
        GodField field(id);
        BaseSkillEnemy& skill = *field.god->GetSkill(index);
        check(field, {field, *field.god, field.Blocker(), skill, skill.GetData()});

        field.blows.clear();
        EXPECT_TRUE(field.RunUntil([&] { return !field.blows.empty(); }, 12)) << "he does not fight on";
        // Takes the god out of the fight, so that he brings forth no new effects while the old
        // ones have nine seconds to run out.
        field.god->SetHuntingLayer(LayerConstants::DEFAULT);
        dynamic_cast<IGod&>(*field.god).isHeld = true;
        field.god->SetLayer(LayerConstants::DEFAULT);
        field.Run(9);
        field.world.Root().ForEach<BaseEffect>([](BaseEffect& effect) {
            const bool isOfGod =
                (effect.id >= 162 && effect.id <= 200) || dynamic_cast<DynamicEffect*>(&effect);
            EXPECT_FALSE(isOfGod) << effect.Object().name << " is left";
        });
    }
}

TEST(GodsTest, OnlyNyxCastsBeforeACooldownOfTheFightHasPassed) {
    for (int id = ASURA_GOD; id <= NYX_GOD; ++id) {
        SCOPED_TRACE(id);
        // Not calm: the skills keep the readiness with which they enter the fight. A cooldown of
        // 12 has to end between 11.95 and 12.05 seconds after the start, and one above 20 would
        // not be waited for.
        GodField field(id, false);
        const float begun = field.Now();
        BaseSkillEnemy& skill = *field.god->GetSkill(0);
        EXPECT_TRUE(field.RunUntil([&] { return skill.isReady; }, 20));
        EXPECT_NEAR(field.Now() - begun, id == NYX_GOD ? 0 : skill.GetData().cooldown, 0.05);
    }
}

TEST(GodsTest, EachRefusesWhatIsAgainstHisNature) {
    // Stun, silence, poison, slow.
    const std::map<int, std::vector<bool>> takes{{ASURA_GOD, {false, true, true, true}},
                                                 {JUPITER_GOD, {false, true, true, true}},
                                                 {GLACIA_GOD, {true, true, false, false}},
                                                 {SOL_GOD, {false, false, false, true}},
                                                 {NYX_GOD, {false, false, true, true}}};
    for (const auto& [id, expected] : takes) {
        GodField field(id);
        BaseEnemy* god = field.god;
        // Values in braces are worked out from left to right, so the effects are tried in the
        // order of the table. The double negation turns each answer into plain yes or no.
        const std::vector<bool> taken{!!SkillKit::Stun(god, 1), !!SkillKit::Silence(god, 1),
                                      !!SkillKit::Poison(god, 1, 1, &field.Blocker()),
                                      !!SkillKit::Slow(god, 30, 1)};
        EXPECT_EQ(taken, expected) << id;
    }
}

TEST(GodsTest, ATauntDragsSolButNoTotemAndBothFightOn) {
    for (int id : {SOL_GOD, NYX_GOD}) {
        SCOPED_TRACE(id);
        GodField field(id);
        field.LayFloor();
        BaseEnemy* taunted = field.god;
        // With Nyx it is not the god but one of his totems that is taunted.
        if (id == NYX_GOD) {
            field.CastUntil(*field.god->GetSkill(2), [&] { return !field.Living<Totem>().empty(); });
            field.Run(2);
            taunted = field.Living<Totem>().at(0);
        }
        BaseHero& hero = field.Call(HeroType::Lucius, {}, {-3, 0});
        const Vec2 before = taunted->Position();
        taunted->PrepareTaunt(&hero, 0.2f);
        field.Run(0.3f);
        // The pull lasts 0.2 seconds and 0.3 have passed. Sol must have moved by now, while a
        // totem must stand exactly where it stood.
        EXPECT_EQ(taunted->Position() != before, id == SOL_GOD);
        taunted->Taunt(&hero);
        field.Run(1);
        taunted->RemoveTaunt(&hero);
        bool hasHit = false;
        taunted->OnDealDamage += {taunted, "hit", [&](const Hit&) { hasHit = true; }};
        EXPECT_TRUE(field.RunUntil([&] { return hasHit; }, 6));
    }
}

TEST(GodsTest, AStunBreaksOffTheIceBurst) {
    GodField field(GLACIA_GOD);
    field.BeginCast(*field.god->GetSkill(1));
    field.blows.clear();
    // Comes right at the beginning of the cast, before the burst. The burst would show as
    // DAMAGE_BONUS, so its absence together with ordinary shots proves that the cast was lost but
    // not the fight.
    SkillKit::Stun(field.god, 0.3f);
    field.Run(4);
    EXPECT_TRUE(field.BlowsOn(field.Blocker(), AttackType::DAMAGE_BONUS).empty());
    EXPECT_FALSE(field.BlowsOn(field.Blocker(), AttackType::RANGED).empty());
}

TEST(GodsTest, ABlowThatFollowsTheLastOfABarDoesNotKillHim) {
    GodField field(SOL_GOD);
    BaseEnemy& god = *field.god;
    field.EmptyBar();  // from now on he ignores what is physical
    int deaths = 0;
    god.OnGetKilled += {&god, "count", [&](const Hit&) { ++deaths; }};
    // The second blow is struck from within the handling of the first, just when a bar has run
    // out. That must neither kill him nor count as another emptied bar.
    field.Blocker().OnDealDamage +=
        {&god, "follow", [&](const Hit&) { field.Deal(god, 1, DamageType::PHYSICAL); }};
    field.EmptyBar();
    EXPECT_EQ(deaths, 0);
    EXPECT_EQ(BattleTally::Instance().godBarsEmptied, 2);
}

TEST(GodsTest, CursesDoNotOutliveTheirHero) {
    GodField field(NYX_GOD);
    BaseHero& hero = field.Call(HeroType::Lucius, {}, {0, 6});
    NyxCurses& curses = NyxCurses::Instance();
    // Lays the curse on the hero directly instead of waiting for a totem to do it.
    EffectSpawner::Instance()->TakeEffect<CurseEffect>(curses.IdCurseEffect)->InitEffect(&hero);
    ASSERT_EQ(curses.CountOf(&hero), 1);
    Battlefield::Kill(hero);
    field.Run(0.1f);
    EXPECT_EQ(curses.CountOf(&hero), 0);
}

TEST(GodsTest, AnEmptyBarIsReplacedByALargerOne) {
    GodField field(JUPITER_GOD);
    BaseEnemy& god = *field.god;
    auto& panel = *FindTemplate("HealthBarGod")->Instantiate(field.world.Root()).Get<HealthBarGod>();
    // An increase of 20 percent gives 1.2, so bars of 1000, 1200 and 1440 would follow one
    // another.
    const float growth =
        1 + BaseData::Instance().GetTableRow<TableKind::TrialOfGodsConfig>(0)->hpGodIncreasePercent / 100;
    BattleTally& counts = BattleTally::Instance();
    counts.GodBarsHealth = 0;
    god.maxHealth = god.health = 1000;
    god.goldDrop = 7;
    const int gold = GamePlay::BattleState::Instance().Gold();
    float told = 0;
    god.OnTakeDamageModified += {&god, "told", [&](const Hit& hit) { told += hit.damage; }};

    // A blow without an attacker does nothing: only the 250 of the next one are missing
    // afterwards. The panel shows the share that is lost, 250 of 1000.
    god.EventGetAttacked({100, DamageType::DIRECT, AttackType::OTHER, nullptr, &god});
    field.Deal(god, 250);
    EXPECT_EQ(god.health, 750);
    EXPECT_FLOAT_EQ(panel.hp->fill, 0.25f);
    field.Deal(god, -5000);
    EXPECT_EQ(god.health, 1000);

    const float second = 1000 * growth, third = second * growth;
    // What is left of a blow goes on into the next bar. With bars of 1000, 1200 and 1440 this one
    // empties two and takes 30 from the third, leaving 1410; each emptied bar pays 7 gold.
    field.Deal(god, 1000 + second + 30);
    EXPECT_NEAR(god.health, third - 30, 0.01);
    EXPECT_NEAR(counts.GodBarsHealth, second + third, 0.01);
    EXPECT_EQ(GamePlay::BattleState::Instance().Gold(), gold + 14);
    EXPECT_EQ(panel.txtResetHp->Text(), "2");
    EXPECT_NEAR(panel.hp->fill, 0, 0.001);

    field.Deal(god, kKnockOutDamage);  // no more than the bar that he has
    EXPECT_EQ(counts.godBarsEmptied, 3);
    EXPECT_EQ(god.health, god.maxHealth);
    EXPECT_FALSE(god.isDead);
    // Listeners hear of the damage that was really taken: 250, then 1000 + second + 30, then the
    // third - 30 that the knock-out found. Neither the healing nor the blow without an attacker is
    // in the sum.
    EXPECT_NEAR(told, 250 + 1000 + second + third, 0.1);
}

TEST(GodsTest, DescriptionsGetTheNumbersOfTheFirstLevel) {
    DataStorage::Instance().LoadData();
    const auto& gods = BaseData::Instance().GetTableRows<TableKind::EnemyGodSkillData>();
    ASSERT_EQ(gods.size(), 5u);
    const GodSkillData& glacia = *gods[2];
    EXPECT_EQ(glacia.GodId, GLACIA_GOD);
    const SkillData first = BaseData::Instance().GetTableRow<TableKind::EnemyGod>(2)->GetSkills()[0];
    EXPECT_EQ(glacia.GetDetails(0, "time1"), FormatFloat(first.time1));
    EXPECT_EQ(glacia.GetCooldown(0), first.cooldown);
    // An unknown column and a skill number beyond either end give empty text instead of an error.
    for (const auto& [skill, column] : {std::pair{0, "no_such"}, {4, "time"}, {-1, "time"}})
        EXPECT_EQ(glacia.GetDetails(skill, column), "") << skill;
    // Neither the last skill nor one that does not exist has a cooldown.
    EXPECT_EQ(glacia.GetCooldown(3) + glacia.GetCooldown(4), 0);
}

}  // namespace
