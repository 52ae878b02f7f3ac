// What a finger on the battlefield means.
#include "battle/battlefield.h"
#include "battle/enemies/enemy_spawner.h"
#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/map/map_props.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/inventory_button.h"
#include "battle/ui/range_ring.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/start_wave_button.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/tower_point_controller.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "data/records/power_items.h"
#include "engine/physics/ground.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

namespace {

// A battlefield behind a screen that fingers can touch. Each touch is followed by one frame, so a
// press and its lift are seen one after the other and never fall together. Places of the field are
// turned into pixels at the moment of the touch, with the camera as it then stands.
struct Phone : Battlefield {
    explicit Phone(Vec2 screen = {1280, 720}, std::vector<int> heroes = {}) : Battlefield(std::move(heroes)) {
        Screen::SetSize(screen);
        camera.SetCanZoom(true);
        Frame();
    }
    // The screen size is shared by all tests, so the usual one is put back for whoever comes next.
    ~Phone() { Screen::SetSize({1280, 720}); }

    void Frame() { world.RunFrame(World::kStep); }
    void Touch(int finger, Vec2 pixel, bool isDown) {
        Touches::Move(finger, pixel, isDown);
        Frame();
    }
    // So many pixels away from a place of the field.
    void Press(int finger, Vec2 place, Vec2 away = {}) {
        Touch(finger, camera.WorldToScreen(place) + away, true);
    }
    void Lift(int finger, Vec2 place, Vec2 away = {}) {
        Touch(finger, camera.WorldToScreen(place) + away, false);
    }
    // Two frames with finger 0. A finger that another test step keeps down needs a different
    // number.
    void Tap(Vec2 place) { Press(0, place), Lift(0, place); }
    // Gives the pixel at the middle of a control, worked out through the canvas it hangs on.
    static Vec2 On(const SceneObject& control) {
        return control.GetInParents<Canvas>()->ToScreen(control).Apply(control.LocalRect().Center());
    }
    // The first one that is free.
    TowerPointController& Plot() {
        return *MapController::Instance()->Object().GetInChildren<TowerPointController>();
    }

    // These two are set after the Battlefield base has been built and before the constructor's
    // body uses the camera, so the base must have created both by then.
    CameraController& camera = *CameraController::Instance();
    UIManager& ui = *UIManager::Instance();
};

TEST(TouchTest, EverybodyAnswersAtTheMiddleOfHisFigure) {
    // The shapes are 4:3, 16:9 and 20:9, all with the same height.
    for (const Vec2 screen : {Vec2{960, 720}, Vec2{1280, 720}, Vec2{1600, 720}}) {
        Phone phone(screen);
        // The others have theirs from their button.
        const auto touch = [&](BaseUnit& unit, bool hasPortrait = true) {
            // Half the way from the feet to where effects hang over the head is the middle of the
            // figure.
            phone.Tap(unit.Position() + unit.headEffectOffset / 2);
            EXPECT_EQ(phone.ui.currentUnit, &unit) << unit.Object().name << " at " << screen.x;
            EXPECT_EQ(phone.ui.unitInfo->unitIcon->sprite != nullptr, hasPortrait) << unit.Object().name;
            // Without this the next tap would come while a unit is chosen, and could be taken as
            // an order to it.
            phone.ui.CloseOrDeselect();
        };
        for (int type = 0; type < 5; ++type)
            for (const auto& [level, branch] : {std::pair{0, 0}, {1, 0}, {2, 0}, {3, 0}, {3, 1}, {3, 2}}) {
                BaseTower& tower = phone.Build(static_cast<TowerType>(type), level, branch);
                touch(tower);
                // Clears the plot, so the next type or level can be built in its place.
                Battlefield::Sell(tower);
            }
        for (int id = 0; id <= 14; ++id) {
            BaseHero& hero = *HeroSpawner::Instance()->TakeHero(id);
            hero.Object().SetActive(true);
            hero.SetPosition(phone.spot);
            hero.InitHero(true);
            touch(hero, id == PowerUpItemData::HeroId);
            HeroSpawner::Instance()->ReturnHero(&hero);
        }
        for (int id = 0; id <= 41; ++id) {
            BaseEnemy& enemy = phone.Stand(4, id);
            touch(enemy);
            EnemySpawner::Instance()->ReturnEnemy(&enemy);
        }
    }
}

TEST(TouchTest, HeroesWhoStandTogetherAnswerAtTheirPins) {
    Phone phone({1280, 720}, {0, 1, 2});
    const auto heroes = HeroSpawner::Instance()->LivingHeroes();
    for (const auto& hero : heroes) hero->SetPosition(phone.spot + Vec2{2, 0});
    // Gives the crowd time to be drawn apart; the heroes' real positions stay together.
    phone.Run(4);
    float farthest = 0;
    for (const auto& hero : heroes) {
        farthest = std::max(farthest, std::abs(hero->DrawnShift().x));
        // The pin's own position does not contain the shift, so it is added to reach the pin where
        // the player sees it.
        phone.Tap(hero->Object().FindByName("pin")->WorldPosition() + hero->DrawnShift());
        EXPECT_EQ(phone.ui.currentUnit, &*hero) << hero->Object().name;
        const Vec2 circle = phone.ui.range1->Object().WorldPosition();
        EXPECT_LT(Distance(circle, hero->Position() + hero->DrawnShift()), 0.05f) << hero->Object().name;
        phone.ui.CloseOrDeselect();
        phone.Run(0.5f);
    }
    // If nobody were shifted, the checks above would say nothing about heroes drawn beside their
    // places.
    EXPECT_GT(farthest, 0.3f) << "nobody is drawn beside his place";
}

TEST(TouchTest, AFingerMayRestSlipOrComeWithAnother) {
    Phone phone;
    TowerPointController& plot = phone.Plot();
    const Vec2 place = plot.Object().WorldPosition();
    const Vec2 road = phone.spot + Vec2{3, 0};
    // Checks that the ring has opened for this plot and clears up after itself. openPoint is
    // emptied by hand, so the next check cannot pass on an old value.
    const auto expectRing = [&](const char* what) {
        EXPECT_EQ(phone.ui.MyUIState(), UI_STATE::SOFT) << what;
        EXPECT_EQ(TowerOption::Instance()->openPoint, &plot) << what;
        phone.ui.CloseOrDeselect();
        TowerOption::Instance()->openPoint = nullptr;
    };
    phone.Press(0, place);
    // A slip of 15 pixels still counts as a tap; the 90 pixels at the end of this test do not.
    phone.Lift(0, place, {15, 0});
    expectRing("it slips");

    phone.Touch(1, phone.On(InventoryButton::Instance()->Object()), true);
    phone.Tap(place);
    expectRing("a thumb rests on the bag");
    phone.Touch(1, phone.On(InventoryButton::Instance()->Object()), false);
    // The thumb's lift may itself have pressed the bag, so whatever it opened or chose is dropped
    // before the next part.
    phone.ui.CloseOrDeselect();

    phone.Press(1, road);
    phone.Tap(place);
    expectRing("another finger is on the field");
    phone.Lift(1, road);

    phone.Press(0, place);
    phone.Lift(0, place, {90, 0});
    EXPECT_EQ(phone.ui.MyUIState(), UI_STATE::FREE) << "it has gone elsewhere";
}

TEST(TouchTest, WhoPullsTheMapKeepsWhatHeAims) {
    // On 4:3 it has nowhere to go: there a finger only looks for its place.
    for (const auto& [screen, canMove] : {std::pair{Vec2{960, 720}, false}, {Vec2{1600, 720}, true}}) {
        Phone phone(screen);
        int orders = 0;
        // Kept under a name because the same callback has to be taken off again. The event
        // outlives the round, while the counter it writes to does not.
        const Callback<Vec2, bool, BaseUnit*> count(&phone.ui, "count", [&](auto...) { ++orders; });
        EventManager::TargetDone += count;
        phone.ui.SetMyUIState(UI_STATE::TARGET);
        const Vec2 before = phone.camera.Position(), finger = phone.camera.WorldToScreen(phone.spot);
        // The finger goes up in steps of 30 pixels, one frame each, so it is seen as a pull and
        // not as a jump.
        for (float way = 0; way <= 150; way += 30) phone.Touch(0, finger + Vec2{0, way}, true);
        phone.Touch(0, finger + Vec2{0, 150}, false);
        // On 4:3 the map cannot follow, and lifting the finger gives the order. On the wide screen
        // the same movement pulls the map: no order goes out and the aim is still waiting.
        EXPECT_EQ(orders, canMove ? 0 : 1);
        EXPECT_EQ(phone.camera.Position() != before, canMove);
        EXPECT_EQ(phone.ui.IsAiming(), canMove);
        EventManager::TargetDone -= count;
    }
}

TEST(TouchTest, AHandThatLiesOnTheFieldLeavesItToTheOther) {
    Phone phone({1600, 720});
    phone.Press(1, phone.spot);
    // After 2.5 s without moving, the first finger counts as a hand that merely lies there.
    phone.Run(2.5f);
    const Vec2 before = phone.camera.Position(), finger = phone.camera.WorldToScreen({3, 0});
    const float height = phone.camera.myCamera->height;
    for (float way = 0; way <= 90; way += 30) phone.Touch(0, finger + Vec2{0, way}, true);
    phone.Touch(0, finger + Vec2{0, 90}, false);
    EXPECT_NE(phone.camera.Position(), before);
    // Two fingers whose distance changes would normally zoom. The resting one must not be taken as
    // half of a pinch.
    EXPECT_EQ(phone.camera.myCamera->height, height) << "a pull is no pinch";

    // The aim begins while the hand is still down, so its lift must not answer it.
    phone.ui.SetMyUIState(UI_STATE::TARGET);
    phone.Lift(1, phone.spot);
    EXPECT_TRUE(phone.ui.IsAiming()) << "it has not chosen the place";
}

TEST(TouchTest, WhoLayThereBeforeAnAimDoesNotAnswerIt) {
    // Two thumbs in haste only overlap.
    for (const auto& [seconds, isAnswer] : {std::pair{0.5f, false}, {0.08f, true}}) {
        Phone phone;
        phone.Press(1, phone.spot);
        // The finger is down before the aim begins. After 0.5 s its lift is no answer, after 0.08
        // s it is, so the limit lies somewhere between the two.
        phone.Run(seconds);
        phone.ui.SetMyUIState(UI_STATE::TARGET);
        phone.Lift(1, phone.spot);
        EXPECT_EQ(phone.ui.IsAiming(), !isAnswer) << seconds;
    }
}

TEST(TouchTest, WhoPointsForLongOnlyHoldsThePhone) {
    for (const auto& [seconds, isAnswer] : {std::pair{2.5f, true}, {3.5f, false}}) {
        Phone phone;
        phone.ui.SetMyUIState(UI_STATE::TARGET);
        // Here the aim comes first. A finger held for 2.5 s still gives the order when it is
        // lifted, one held for 3.5 s no longer does.
        phone.Press(1, phone.spot);
        phone.Run(seconds);
        phone.Lift(1, phone.spot);
        EXPECT_EQ(phone.ui.IsAiming(), !isAnswer) << seconds;
    }
}

TEST(TouchTest, OneThumbSendsTheHeroOnWhomTheOtherStillLies) {
    Phone phone({1280, 720}, {0, 1});
    BaseHero& hero = *phone.ui.listBtnHero[1]->hero;
    const Vec2 portrait = Phone::On(phone.ui.listBtnHero[1]->Object()), place = phone.spot;
    hero.SetPosition(place + Vec2{-2, 0});
    phone.Touch(0, portrait, true);
    phone.Run(0.3f);
    // While one thumb holds the portrait, a tap of the other on the road is an order to that hero.
    phone.Press(1, place), phone.Lift(1, place);
    // Lifting the thumb from the portrait would normally choose the hero. As he has already been
    // sent off, it must leave nobody chosen.
    phone.Touch(0, portrait, false);
    EXPECT_EQ(phone.ui.currentUnit, nullptr) << "he has his order";
    EXPECT_TRUE(phone.RunUntil([&] { return Distance(hero.Position(), place) < 0.1f; }, 5));

    // What was chosen since the thumb came to lie there is meant, and not the hero.
    phone.Touch(0, portrait, true);
    phone.Run(0.3f);
    phone.ui.SetMyUIState(UI_STATE::TARGET);
    phone.Press(1, place + Vec2{-1, 0}), phone.Lift(1, place + Vec2{-1, 0});
    // The rally point is still the old place. Had the second tap gone to the hero, it would now
    // lie 1 unit further left.
    EXPECT_LT(Distance(hero.movementModule->RallyPoint, place), 0.1f);
}

TEST(TouchTest, AHandThatSlipsLeavesTheFieldToTheOther) {
    for (const float lyingStill : {0.1f, 1.5f}) {
        Phone phone({1600, 720});
        phone.Press(1, phone.spot);
        phone.Run(3);
        // After 3 s the resting hand moves by 20 pixels. Neither shortly after that nor later may
        // it take the field away from the finger that taps the plot.
        phone.Press(1, phone.spot, {0, 20});
        phone.Run(lyingStill);
        phone.Tap(phone.Plot().Object().WorldPosition());
        EXPECT_EQ(phone.ui.MyUIState(), UI_STATE::SOFT) << lyingStill;
    }
}

TEST(TouchTest, WhatLiesUnderTheFingerComesBeforeWhatLiesNear) {
    Phone phone;
    TowerPointController& plot = phone.Plot();
    const Vec2 place = plot.Object().WorldPosition();
    SceneObject& thing = FindTemplate("Props/Plant")->Instantiate(MapController::Instance()->Object());
    // The plant stands close enough to the plot that a finger between the two might mean either.
    thing.SetWorldPosition(place + Vec2{1.1f, -0.35f});
    phone.Run(0.1f);
    const auto ring = [&] { return phone.ui.MyUIState() == UI_STATE::SOFT; };
    const auto& plant = *thing.Get<BurstingPlant>();

    EXPECT_FALSE(plant.CanTap());
    // This tap is right above the plant, yet it opens the plot's ring, because the plant cannot be
    // touched before a wave has started.
    phone.Tap(place + Vec2{1.1f, 0});
    EXPECT_TRUE(ring()) << "a plant that sleeps is nothing to touch";
    phone.ui.CloseOrDeselect();
    EventManager::NewWaveStarted(0);
    // The plant is awake now, but this place lies between the two. The plot gets the tap and the
    // plant does not burst.
    phone.Tap(place + Vec2{0.6f, 0});
    EXPECT_TRUE(ring());
    EXPECT_TRUE(plant.CanTap());
    phone.ui.CloseOrDeselect();
    phone.ui.SetMyUIState(UI_STATE::TARGET);
    // While aiming, a tap 0.6 to the right of the plant is an order for the road: the aim ends and
    // the plant stays whole.
    phone.Tap(place + Vec2{1.7f, 0});
    EXPECT_EQ(phone.ui.MyUIState(), UI_STATE::FREE) << "beside the plant an order is given";
    EXPECT_TRUE(plant.CanTap());
    // A tap on the plant itself sets it off, after which it can no longer be tapped.
    phone.Tap(place + Vec2{1.1f, 0});
    EXPECT_FALSE(plant.CanTap());
}

TEST(TouchTest, AChosenHeroGoesWhereTheFingerMeansNobodyElse) {
    Phone phone({1280, 720}, {0, 1});
    const auto heroes = HeroSpawner::Instance()->LivingHeroes();
    BaseHero &first = *heroes[0], &other = *heroes[1];
    first.SetPosition(phone.spot + Vec2{-2, 0});
    other.SetPosition(phone.spot + Vec2{2, 0});
    // Where the middle of the figure is drawn, including the sideways shift that units get when
    // they crowd together.
    const auto middle = [](BaseUnit& unit) {
        return unit.Position() + unit.DrawnShift() + unit.headEffectOffset / 2;
    };

    phone.Tap(middle(first));
    phone.Tap(middle(other));
    // With a hero chosen on the field, a tap on another hero changes the choice and sends nobody.
    EXPECT_EQ(phone.ui.currentUnit, &other);
    phone.Run(0.5f);
    // Together with the next check this says that the first hero has not left his place 2 units
    // away.
    EXPECT_LT(Distance(first.Position(), phone.spot), 2.1f);
    EXPECT_GT(Distance(first.Position(), phone.spot), 1.9f);
    phone.Tap(phone.spot);
    EXPECT_EQ(phone.ui.currentUnit, nullptr);
    EXPECT_TRUE(phone.RunUntil([&] { return Distance(other.Position(), phone.spot) < 0.1f; }, 5));

    phone.ui.listBtnHero[0]->OnPressed();
    // A hero chosen by his portrait treats the other hero as a destination. The second tap 0.3 s
    // later is part of the same order and must not choose the other one.
    phone.Tap(middle(other));
    phone.Run(0.3f);
    phone.Tap(middle(other));
    EXPECT_EQ(phone.ui.currentUnit, nullptr) << "by his portrait he is sent to the other one, also in haste";
    EXPECT_TRUE(phone.RunUntil([&] { return Distance(first.Position(), other.Position()) < 0.7f; }, 5));

    // Now he stands beside the other already, so an order would be pointless and the tap chooses
    // the other one instead.
    phone.ui.listBtnHero[0]->OnPressed();
    phone.Tap(middle(other));
    EXPECT_EQ(phone.ui.currentUnit, &other) << "he is there already";
    phone.ui.CloseOrDeselect();

    first.SetPosition(phone.spot + Vec2{-2, 0});
    const BaseTower& tower = phone.Build(TowerType::Archer, 0);
    phone.Run(1);
    phone.Tap(middle(first));
    // A tower comes before the order as well: the tap opens its ring although a hero is chosen.
    phone.Tap(tower.Position() + Vec2{0, 0.7f});
    EXPECT_EQ(phone.ui.currentUnit, &tower);
    EXPECT_EQ(phone.ui.MyUIState(), UI_STATE::SOFT);
}

// Most walk in the road's upper half, and their bodies rise above its edge.
TEST(TouchTest, AHerosPinChoosesHimButStopsNobodyOnHisWay) {
    Phone phone({1280, 720}, {0, 2});
    const std::vector<BaseHero*> heroes = HeroSpawner::Instance()->LivingHeroes();
    heroes[0]->SetPosition(phone.spot);
    heroes[1]->SetPosition(phone.spot + Vec2{4, 0});
    phone.Run(0.5f);
    const Vec2 pin = heroes[0]->Object().FindByName("pin")->WorldPosition();
    phone.Tap(pin);
    EXPECT_EQ(phone.ui.currentUnit, heroes[0]);
    phone.ui.CloseOrDeselect();
    heroes[1]->SelectUnit();
    // With the second hero chosen, the first one's pin must not catch a tap that is meant as an
    // order for the road.
    EXPECT_NE(phone.camera.FindTouched(pin), &heroes[0]->Object());
}

TEST(TouchTest, AHeroBehindAWavesCallAnswersBesideIt) {
    Phone phone({1280, 720}, {0});
    BaseHero& hero = *HeroSpawner::Instance()->LivingHeroes()[0];
    StartWaveButton& call = *StartButtonManager::Instance()->startWaveButtons[0];
    call.Object().SetActive(true);
    call.Show(0);
    // A place 28 pixels left of the button's middle, still near enough to open the call when
    // nothing else is there.
    const Vec2 rim = phone.camera.ScreenToWorld(Phone::On(call.Object()) - Vec2{28, 0});
    phone.Run(1);
    phone.Tap(rim);
    EXPECT_TRUE(call.IsOpen()) << "nobody stands there";
    phone.ui.CloseOrDeselect();
    // Puts the hero's feet 1.6 below the rim, so that his body covers it. The same tap then means
    // him, while the button's middle still belongs to the call.
    hero.SetPosition(rim - Vec2{0, 1.6f});
    phone.Run(1);
    phone.Tap(rim);
    EXPECT_EQ(phone.ui.currentUnit, &hero);
    EXPECT_FALSE(call.IsOpen());
    phone.Tap(phone.camera.ScreenToWorld(Phone::On(call.Object())));
    EXPECT_TRUE(call.IsOpen());
}

TEST(TouchTest, WhereOneTouchIsEnoughNeitherASlipNorHasteCountsAsOne) {
    Phone phone;
    BaseUser::Instance().SettingData.enableFastClickGameplay = true;
    TowerPointController& plot = phone.Plot();
    StartWaveButton& call = *StartButtonManager::Instance()->startWaveButtons[0];
    call.Object().SetActive(true);
    call.Show(0);
    phone.Run(1);
    plot.OnPressed();
    phone.Run(0.5f);
    // Touches a control and then waits 0.5 s, so that two calls in a row are not taken as one
    // hasty touch.
    const auto touch = [&](const SceneObject& control) {
        const Vec2 pixel = Phone::On(control);
        phone.Touch(0, pixel, true), phone.Touch(0, pixel, false);
        phone.Run(0.5f);
    };
    // The ring is open, so this touch merely closes it, and the wave starts with the next one.
    touch(call.Object());
    EXPECT_FALSE(TowerOption::Instance()->IsOpen());
    EXPECT_TRUE(call.IsActive()) << "he may have slipped from the ring";
    touch(call.Object());
    EXPECT_FALSE(call.IsActive());

    // The map brings a button under the finger that has opened the ring.
    plot.OnPressed();
    phone.Run(0.5f);
    const SceneObject& button = TowerOption::Instance()->GetArcherTowerOptionBtn()->Object();
    // The pixel is measured while the ring is open and used once it is closed, to touch the very
    // spot where the button is about to appear.
    const Vec2 pixel = Phone::On(button);
    phone.ui.CloseOrDeselect();
    phone.Run(2);
    phone.Touch(0, pixel, true), phone.Touch(0, pixel, false);
    // The ring opens right after a touch on that spot. Half a second later the button under the
    // finger still does not build.
    plot.OnPressed();
    phone.Run(0.5f);
    touch(button);
    EXPECT_EQ(plot.myTower, nullptr);
    phone.ui.CloseOrDeselect();
    phone.Run(2);
    plot.OnPressed();
    // No earlier touch is involved this time, and 0.1 s is still too soon. A further 1.5 s later
    // the same touch builds.
    phone.Run(0.1f);
    touch(button);
    EXPECT_EQ(plot.myTower, nullptr) << "the ring is too new to be meant";
    EXPECT_TRUE(TowerOption::Instance()->IsOpen());
    phone.Run(1.5f);
    touch(button);
    EXPECT_NE(plot.myTower, nullptr);

    plot.OnPressed();
    phone.Run(1.5f);
    const SceneObject& sale = TowerOption::Instance()->myButton[5]->Object();
    // A sale takes two touches even in this mode: the first one asks and the second, after a
    // pause, sells.
    touch(sale);
    EXPECT_NE(plot.myTower, nullptr) << "a sale asks";
    phone.Run(1.5f);
    touch(sale);
    EXPECT_EQ(plot.myTower, nullptr);
}

TEST(TouchTest, AnAimAtAWalkersBodyFindsTheRoad) {
    // A finger's reach of 36 pixels, turned into units of the field.
    constexpr float kFinger = 36 / kPixelsPerUnit;
    int aims = 0, misses = 0;
    for (int map = 0; map <= ConfigStatics::MAX_NUMBER_MAP_CAMPAIGN; ++map) {
        // A fresh world for every map, so that no ground of an earlier one can answer.
        World world;
        SceneObject& model = *FindTemplate("Maps/map_" + std::to_string(map));
        model.ForEach<GroundShape>([&](GroundShape& shape) { shape.Object().Instantiate(world.Root()); },
                                   true);
        model.ForEach<LineController>(
            [&](LineController& road) {
                for (const auto* lane : {&road.line1, &road.line2, &road.line3})
                    for (const Vec2 feet : *lane) {
                        // Roads begin and end outside the picture. Points beyond 10 across or 5.5
                        // up and down are left out of the count.
                        if (std::abs(feet.x) > 10 || std::abs(feet.y) > 5.5f) continue;
                        ++aims;
                        // Aims 0.45 above the feet, at the walker's body, and counts a miss if no
                        // ground lies within the finger's reach.
                        misses += !Ground::FindNear(feet + Vec2{0, 0.45f}, kFinger);
                    }
            },
            true);
    }
    // Fewer than one aim in a hundred may miss the road.
    EXPECT_LT(misses, aims / 100);
    // Guards against a search that found hardly any lanes and would make the share above
    // worthless.
    EXPECT_GT(aims, 5000);
}

}  // namespace
