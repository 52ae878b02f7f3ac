// What a player has to see in the middle of a fight, and what would only be in his way.
#include "battle/effects/control_effects.h"
#include "battle/effects/skill_kit.h"
#include "battle/flow/battle_state.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/painted_ground.h"
#include "battle/map/scenery.h"
#include "battle/soldiers/troop_tower.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "battle/units/range_detectors.h"
#include "battle/visuals/text_effect.h"
#include "battlefield.h"
#include "engine/animation/puppet.h"
#include "engine/canvas/canvas.h"
#include "engine/draw/presence.h"
#include "engine/scene/scene_file.h"

// The events are raised by hand with the same hit, so the one who strikes is the only difference
// between the two halves. The tower goes first, while no word can be left over from the hero.
TEST(InSight, OnlyAHerosCriticalBlowIsCalledOutAndOverItsVictim) {
    Battlefield field({0});
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes().front();
    BaseEnemy& enemy = field.Stand(4);
    BaseTower& tower = field.Build(TowerType::Archer, 0);
    auto words = [&] {
        std::vector<Vec2> places;
        field.world.Root().ForEach<TextEffect>(
            [&](TextEffect& word) { places.push_back(word.Object().WorldPosition()); });
        return places;
    };
    const Hit hit{10, DamageType::PHYSICAL, AttackType::MELEE, nullptr, &enemy};
    tower.OnCrit(hit);
    EXPECT_TRUE(words().empty());
    hero.OnCrit(hit);
    ASSERT_EQ(words().size(), 1u);
    EXPECT_LT(Distance(words()[0], enemy.EffectHeadPoint()), 0.1f);
}

// Bar, pin and stack go together, while the rim is separate: hiding the bar of a living hero keeps
// his rim, and only death takes both. Reviving brings everything back.
TEST(InSight, NoMarkOfTheLivingHangsOnTheFallen) {
    Battlefield field({4});
    BaseHero& gale = *HeroSpawner::Instance()->LivingHeroes().front();
    gale.ShowStack(0.5f, true);
    const SceneObject& pin = *gale.Object().FindByName("pin");
    // One visible sign is enough for true, so a false answer proves that all three are hidden.
    auto isBarSeen = [&] {
        return gale.imageStack->Parent()->IsActive() || gale.healthBar->IsActive() || pin.IsActive();
    };
    auto hasRim = [&] { return gale.myAnimSkeleton->rim.a > 0; };
    ASSERT_TRUE(isBarSeen() && hasRim());
    gale.SetActiveHealthBar(false);
    EXPECT_TRUE(!isBarSeen() && hasRim()) << "his leap has left the place where they would hang";
    gale.SetActiveHealthBar(true);
    Battlefield::Kill(gale);
    // Asking for the stack after his death must not bring it back over the body.
    gale.ShowStack(0, true);
    EXPECT_FALSE(isBarSeen() || hasRim());
    gale.Revive();
    EXPECT_TRUE(isBarSeen() && hasRim());
}

// Signs are compared with the hero by layer first and by order only within the same layer, as
// std::tie does it. The bar and the stars are taken from a living, stunned enemy; the other signs
// are read from their templates, so no effect has to be laid for them.
TEST(InSight, WhatHangsOnAnEnemyLiesBehindAHero) {
    Battlefield field({0});
    const Puppet& hero = *HeroSpawner::Instance()->LivingHeroes().front()->myAnimSkeleton;
    BaseEnemy& enemy = field.Stand(0.3f);
    SkillKit::Stun(&enemy, 5);
    const SceneObject* bar = enemy.Object().FindByName("health");
    const SceneObject* stars = &enemy.GetEffects<StunEffect>().front()->Object();
    const SceneObject *ice = FindTemplate("Effects/effect_4"), *glass = FindTemplate("Effects/effect_281"),
                      *cape = FindTemplate("Effects/effect_300"), *shield = FindTemplate("Effects/Bubble");
    for (const SceneObject* sign : {bar, stars, ice, glass, cape, shield}) {
        // The flag lets the search reach pictures that are switched off at the moment, as parts of
        // a template may be.
        const Visual& picture = *sign->GetInChildren<Visual>(true);
        // Among equals the nearer comes later, and nobody is nearer than he.
        EXPECT_LE(std::tie(picture.layer, picture.order), std::tie(hero.layer, hero.order)) << sign->name;
    }
}

// The lower height is the ordinary case, and the upper one brings him close to the edge of the
// picture. In both the pin has to stay above his position in the world and more than 10 pixels
// below the top of the screen.
TEST(InSight, AHeroAtTheUpperEdgeHasHisPinInThePicture) {
    Battlefield field({0});
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes().front();
    const SceneObject& pin = *hero.Object().FindByName("pin");
    const CameraController& camera = *CameraController::Instance();
    for (float y : {-2.0f, 5.0f}) {
        hero.SetPosition({0, y});
        field.Run(0.1f);
        EXPECT_GT(pin.WorldPosition().y, y);
        EXPECT_GT(camera.WorldToScreen(pin.WorldPosition()).y, 10);
    }
}

// A pin that would cover another hero shrinks to 0.8, and grows back to 1 once he stands 3 to the
// side at the same height. Both values are compared exactly, so the change has to be complete
// within half a second.
TEST(InSight, APinHidesNoOtherHero) {
    Battlefield field({0, 2});
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    const SceneObject& pin = *heroes[0]->Object().FindByName("pin");
    heroes[0]->SetPosition(field.spot);
    heroes[1]->SetPosition(field.spot + Vec2{0, 1.2f});
    field.Run(0.5f);
    EXPECT_EQ(pin.Scale().x, 0.8f);
    heroes[1]->SetPosition(field.spot + Vec2{3, 1.2f});
    field.Run(0.5f);
    EXPECT_EQ(pin.Scale().x, 1);
}

// The hero is put behind each plate in turn. It has to fade below 0.7 within half a second, and be
// fully solid again 1.5 seconds after he has left.
TEST(InSight, AHeroShowsThroughWhatLiesOverHim) {
    Battlefield field({0});
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes().front();
    const CameraController& camera = *CameraController::Instance();
    const UIManager& ui = *UIManager::Instance();
    // Selecting him opens the panel with his health, which is the last of the three parts tried
    // below.
    hero.SelectUnit();
    field.Run(0.5f);
    SceneObject& gold = *ui.textGold->Object().Parent();  // one reads it at any time: only its plate fades
    for (const SceneObject* part : {ui.textWaveStatus->Object().Parent(), gold.FindByName("back"),
                                    ui.unitInfo->healthText->Object().Parent()}) {
        const CanvasGroup& group = *part->Get<CanvasGroup>();
        // The rectangle of a plate is turned into screen pixels by its own canvas, so that a place
        // in the world can be found beneath it.
        const Rect seen = part->GetInParents<Canvas>()->ToScreen(*part).BoundsOf(part->LocalRect());
        // A point 8 pixels inside the right edge and 60 below the top: he stands a little lower,
        // and his body reaches up behind the plate.
        hero.SetPosition(camera.ScreenToWorld({seen.Right() - 8, seen.Top() + 60}));
        field.Run(0.5f);
        EXPECT_LT(group.alpha, 0.7f) << part->name;
        hero.SetPosition(field.spot);
        field.Run(1.5f);
        EXPECT_EQ(group.alpha, 1) << part->name;
    }
}

// The plot nearest to the upper left corner is the hardest case, since its ring opens closest to
// the gold. If that one leaves the number readable, plots farther off have more room.
TEST(InSight, AnOpenRingHidesNoGold) {
    Battlefield field({0}, 24);
    const CameraController& camera = *CameraController::Instance();
    TowerOption& ring = *TowerOption::Instance();
    float nearest = 1e9f;
    field.world.Root().ForEach<TowerPointController>([&](TowerPointController& plot) {
        // The corner is the origin of the screen, so the length of the screen position is the
        // distance to it.
        const float toCorner = camera.WorldToScreen(plot.Object().WorldPosition()).Length();
        if (toCorner < nearest) nearest = toCorner, ring.openPoint = &plot;
    });
    ring.Open();
    field.Run(0.6f);
    const auto onScreen = [](const SceneObject& object, Rect place) {
        return object.GetInParents<Canvas>()->ToScreen(object).BoundsOf(place);
    };
    const Label& gold = *UIManager::Instance()->textGold;
    for (const Ref<TowerButton>& button : ring.myButton) {
        if (!button->IsActive()) continue;
        // Only the letters count, not the whole rectangle of the label. Two places are apart as
        // soon as their intersection has no width or no height.
        const Rect hidden = onScreen(gold.Object(), gold.LettersPlace())
                                .Intersect(onScreen(button->Object(), button->Object().LocalRect()));
        EXPECT_TRUE(hidden.w <= 0 || hidden.h <= 0) << button->Object().name;
    }
}

// Three ranks are checked: the soldier who holds the boss is in front of him, and the boss is in
// front of a roof and of other enemies, even where their places alone would say the opposite.
TEST(InSight, ABossIsSeenBeforeRoofsAndGuestsAndBehindWhoHoldsHim) {
    Battlefield field({0});
    constexpr int kBoss = 9;
    auto& barrack = dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, 0));
    // Waits for the full troop of three, because a soldier is taken from it right after.
    ASSERT_TRUE(field.RunUntil([&] { return barrack.trainModule().NumberTroopCurrent() == 3; }));
    BaseUnit& soldier = *barrack.trainModule().Troops().front();
    BaseEnemy &boss = field.Stand(0, kBoss), &guest = field.Stand();
    const auto isBefore = [](const BaseUnit& one, const BaseUnit& other) {
        const auto depth = [](const BaseUnit& unit) {
            const auto* presence = unit.Get<Presence>();
            // The smaller depth is nearer to the viewer. Height counts by a tenth, so a boss
            // standing 0.6 above the barrack is 0.06 behind it, and his presence has to outweigh
            // that. A figure without a presence is judged by its place alone.
            return (unit.Position() + unit.DrawnShift()).y / 10 - (presence ? presence->near : 0);
        };
        return depth(one) < depth(other);
    };
    for (const float above : {0.0f, 0.25f}) {
        SCOPED_TRACE(above);
        boss.SetPosition(barrack.Position() + Vec2{0, above + 0.6f});
        field.Run(0.5f);
        EXPECT_TRUE(isBefore(boss, barrack));
        boss.SetPosition(field.spot);
        // Half a unit lower puts the guest 0.05 in front by place, which the boss has to make up
        // for.
        guest.SetPosition(field.spot - Vec2{0, 0.5f});
        const auto isHolderSeen = [&] {
            // The condition puts him back each time it is asked, so it has to be checked by
            // RunUntil and not once after a plain run.
            soldier.SetPosition(field.spot + Vec2{0.3f, above});  // he would walk to his place beside him
            return isBefore(soldier, boss);
        };
        EXPECT_TRUE(field.RunUntil(isHolderSeen, 1));
        EXPECT_TRUE(isBefore(boss, guest));
    }
    EXPECT_EQ(boss.myAnimSkeleton->rim.a, 1);
    Battlefield::Kill(boss);
    field.Run(0.5f);
    EXPECT_EQ(boss.myAnimSkeleton->rim.a, 0);
}

// The gold itself is there at once, and only the number on the screen lags behind: it starts to
// rise within 3 seconds, passes through values below the sum, and reaches it within one more.
TEST(InSight, ABosssGoldIsCountedAsHisCoinsArrive) {
    Battlefield field;
    BaseEnemy& boss = field.Stand(0, 26);
    boss.goldDrop = 140;
    const int before = GamePlay::BattleState::Instance().Gold();
    auto shown = [] { return std::stoi(UIManager::Instance()->textGold->Text()); };
    Battlefield::Kill(boss);
    EXPECT_EQ(GamePlay::BattleState::Instance().Gold(), before + 140) << "he can spend it at once";
    EXPECT_EQ(shown(), before);
    ASSERT_TRUE(field.RunUntil([&] { return shown() > before; }, 3));
    EXPECT_LT(shown(), before + 140);
    EXPECT_TRUE(field.RunUntil([&] { return shown() == before + 140; }, 1));

    BaseEnemy& next = field.Stand(0, 26);
    next.goldDrop = 140;
    Battlefield::Kill(next);
    EXPECT_EQ(shown(), before + 140);
    TowerOption& ring = *TowerOption::Instance();
    ring.openPoint = field.world.Root().GetInChildren<TowerPointController>();
    // Opening the ring must not wait for coins still in flight: the number jumps from 140 to 280
    // above the start without any time passing.
    ring.Open();
    EXPECT_EQ(shown(), before + 280) << "he sees what he can buy";
}

// Walkers and fliers are treated in opposite ways. A walker below opens the roof over himself,
// whoever he is, while a flier is drawn above it for as long as he is over it.
TEST(InSight, ARoofLetsOneSeeWhoIsBelow) {
    Battlefield field({0}, 24);
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes().front();
    auto& barrack = dynamic_cast<TroopTower&>(field.Build(TowerType::Barrack, 0));
    ASSERT_TRUE(field.RunUntil([&] { return barrack.trainModule().NumberTroopCurrent() == 3; }));
    const auto& roof = *field.world.Root().GetInChildren<Roofs>()->Get<PaintedGround>();
    BaseEnemy &flier = field.Stand(0, 23), &guest = field.Stand();
    auto isAboveRoof = [&] { return flier.myAnimSkeleton->order > roof.order; };
    constexpr Vec2 kBelow{3, -4}, kAway{-7, 1};
    flier.SetPosition(kBelow);
    for (BaseUnit* unit :
         std::initializer_list<BaseUnit*>{&hero, barrack.trainModule().Troops().front().Get(), &guest}) {
        SCOPED_TRACE(unit->GetUnitTag());
        auto count = [&](Vec2 place) {
            unit->SetPosition(place);
            // A very short run is enough to count anew and leaves the unit hardly any time to walk
            // off.
            field.Run(0.02f);
            return roof.openings.size();
        };
        // Others may have openings of their own, and the flier stays where he is, so only the
        // difference of one between the two places is compared.
        const size_t others = count(kAway);
        EXPECT_EQ(count(kBelow), others + 1);
        EXPECT_EQ(count(kAway), others);
    }
    EXPECT_TRUE(isAboveRoof());
    flier.SetPosition(kAway);
    field.Run(0.1f);
    EXPECT_FALSE(isAboveRoof()) << "it would hide him";
}

// The heroes are shifted only in the drawing, so touches have to follow the shift. Which of them
// goes left is not prescribed, but once chosen it has to stay.
TEST(InSight, HeroesWhoShareAPlaceStandSideBySideAndAreTouchedWhereTheyAreSeen) {
    Battlefield field({0, 2});
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    ASSERT_EQ(heroes.size(), 2u);
    heroes[0]->SetPosition(field.spot);
    heroes[1]->SetPosition(field.spot + Vec2{0, 0.4f});
    field.Run(0.5f);
    const bool isLeft = heroes[0]->DrawnShift().x < 0;
    for (int i = 0; i < 5; ++i) {
        field.Run(0.5f);
        // Right minus left is taken with the sides noted at the start, so a swap would make it
        // negative and fail.
        EXPECT_GT(heroes[isLeft ? 1 : 0]->DrawnShift().x - heroes[isLeft ? 0 : 1]->DrawnShift().x, 0.6f)
            << "nobody hops to the other side";
    }
    const CameraController& camera = *CameraController::Instance();
    for (BaseHero* hero : heroes)
        EXPECT_EQ(camera.FindTouched(hero->EffectPoint() + hero->DrawnShift()), &hero->Object());
}

// Both heroes are moved by hand in steps of 0.14, which is 0.1 seconds at a pace of 1.4. The shift
// that keeps them apart may neither speed up nor hold back what one sees, so they have to evade
// each other upwards or downwards.
TEST(InSight, HeroesWhoPassEachOtherKeepTheirPaceAndHideNobody) {
    Battlefield field({0, 2});
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    constexpr float kStep = 0.1f, kPace = 1.4f;
    for (const bool isOtherResting : {false, true})
        for (int moment = 0; moment < 6; ++moment) {  // whenever they are looked at
            SCOPED_TRACE((isOtherResting ? "one rests, " : "both walk, ") + std::to_string(moment));
            // The full second lets the shifts of the last pass settle; the added thirtieths start
            // each pass at a slightly different moment.
            field.Run(1 + static_cast<float>(moment) / 30);
            std::array<Vec2, 2> seen;
            for (float x = -2; x < 2; x += kStep * kPace) {
                for (int i : {0, 1}) {
                    const bool isResting = i && isOtherResting;
                    // The first hero walks to the right. The second comes towards him, or rests in
                    // the middle, so that they meet at x = 0.
                    const Vec2 place = field.spot + Vec2{isResting ? 0 : i ? -x : x, 0};
                    heroes[i]->SetPosition(place);
                    const Vec2 now = place + heroes[i]->DrawnShift(), before = std::exchange(seen[i], now);
                    // The first steps are left out: the very first has no earlier place to compare
                    // with, and the shifts need a moment to settle after the jump to the start.
                    if (x > -1.5f) {
                        EXPECT_NEAR(std::abs(now.x - before.x), isResting ? 0 : kStep * kPace, 0.05f) << x;
                    }
                }
                const Vec2 way = seen[1] - seen[0];
                // Being apart in one direction is enough. At the meeting itself there is no
                // distance sideways, so more than 0.5 in height is needed there.
                EXPECT_TRUE(std::abs(way.x) > 0.4f || std::abs(way.y) > 0.5f) << way.x << " " << way.y;
                field.Run(kStep);
            }
        }
}
