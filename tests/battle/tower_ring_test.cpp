// The ring of a building place, on every map and screen: whoever means one thing touches no other.
#include <gtest/gtest.h>

#include <filesystem>

#include "battle/heroes/base_hero.h"
#include "battle/heroes/hero_spawner.h"
#include "battle/map/camera_controller.h"
#include "battle/map/map_controller.h"
#include "battle/towers/tower_manager.h"
#include "battle/ui/hero_button.h"
#include "battle/ui/instruction.h"
#include "battle/ui/skill_button.h"
#include "battle/ui/start_button_manager.h"
#include "battle/ui/tower_option.h"
#include "battle/ui/ui_manager.h"
#include "battle/ui/unit_info.h"
#include "content/content_check.h"
#include "data/data_storage.h"
#include "engine/animation/tween.h"
#include "engine/canvas/touch_targets.h"
#include "engine/physics/ground.h"
#include "engine/physics/overlap.h"
#include "engine/scene/scene_file.h"
#include "framework/events/event_manager.h"
#include "player/base_user.h"

namespace {

// The screen of a battle with all its controls, over the places and gates of one map after the other.
struct RingField {
    World world;
    SceneObject* map = nullptr;
    std::vector<TowerPointController*> points;
    int hiddenPrices = 0;                      // below controls
    // Kept across the maps of one field, unlike points and views: the first place seen for a
    // button id holds for every later ring, whatever map or tower it belongs to.
    std::map<int, Vec2> usual;                 // where a hand has learned to find each button
    // Keyed by the objects of the current map, so it has to be emptied when that map goes.
    std::map<const SceneObject*, Vec2> views;  // where the map stands for each place

    RingField(const char* hud, size_t heroes) {
        DataStorage::Instance().LoadData();
        BaseUser::Instance().LoadData();
        SceneObject& camera = world.Create("camera");
        // The camera is switched on only after myCamera is set, so whatever its activation runs
        // finds the lens.
        camera.SetActive(false);
        auto& lens = camera.Add<Camera>();
        camera.Add<CameraController>().myCamera = &lens;
        camera.SetActive(true);
        FindTemplate("BattlePools")->Instantiate(world.Root());
        FindTemplate(hud)->Instantiate(world.Root());
        // The index is not checked, so heroes must not exceed the number of buttons the chosen HUD
        // lists.
        for (size_t i = 0; i < heroes; ++i) {
            HeroButton& button = *UIManager::Instance()->listBtnHero[i];
            button.Object().SetActive(true);
            button.mySkill->Object().SetActive(true);
        }
        // The switch hangs below the first hero button, which is part of the interface that the
        // checks walk through.
        FindTemplate("UI/Hero/ButtonSwitchState")
            ->Instantiate(UIManager::Instance()->listBtnHero[0]->Object());
    }

    // Puts the places of that map on the field, and its roads and gates if it has any.
    void Show(const SceneObject& model, bool hasGates) {
        // The old map takes its places with it, so points and views, which hold pointers into it,
        // are cleared before new ones come in.
        if (map) map->Destroy();
        map = &world.Create("map");
        map->Add<MapController>();
        map->Add<SetupCameraMap>();
        points.clear();
        views.clear();
        // Looks at direct children of the template only. A child that is both a place and a ground
        // shape counts as a place and is copied once.
        for (int i = 0; i < model.ChildCount(); ++i)
            if (model.Child(i).Get<TowerPointController>())
                points.push_back(model.Child(i).Instantiate(*map).Get<TowerPointController>());
            else if (model.Child(i).Get<GroundShape>())
                model.Child(i).Instantiate(*map);
        // A frame of no length takes the new objects through one update without moving time on.
        world.RunFrame(0, 0);
        if (!hasGates) return;
        StartButtonManager& gates = *StartButtonManager::Instance();
        gates.HideAllBtn();
        int gate = 0;
        // Each road opens the next gate number at the first point of line1, so line1 must not be
        // empty.
        auto open = [&](const LineController& road) {
            gates.RegisterButton(road.line1.front(), gate);
            gates.ShowButton(gate++, 0);
        };
        // The roads are read from the template itself, since the loop above picks children by
        // place and ground shape, not by road.
        model.ForEach<LineController>(open, true);
    }

    // Opens the ring of each place, empty or with that tower, and names what a finger confuses there.
    std::string Confusions(BaseTower* tower) {
        // The result stays empty when all is well. Otherwise it gathers one line per finding, so a
        // single run shows every trouble of a map and not just the first.
        TowerOption& ring = *TowerOption::Instance();
        const Canvas& canvas = *ring.Object().GetInParents<Canvas>();
        CameraController& camera = *CameraController::Instance();
        // Every ring starts from this view, and the map must be back here after each one closes.
        const Vec2 start = camera.Position();
        std::string found;
        for (TowerPointController* point : points) {
            // Asked before the ring opens, while the map still stands in its resting view.
            if (Touches::SelectableAt(camera.WorldToScreen(point->Object().WorldPosition())))
                found += "\n" + point->Object().name + " lies below a control";
            // One tower serves all places in turn. It is moved and linked by hand here and
            // unlinked at the end of the round.
            point->myTower = tower;
            if (tower) tower->SetPosition(point->Object().WorldPosition());
            ring.openPoint = point;
            // Both switches are set anew for each place, so nothing the previous ring did to them
            // carries over.
            camera.SetCanMoveCamera(true);
            camera.SetCanZoom(true);
            ring.Open();
            // Half a second passes before anything is measured, to let the ring and the map reach
            // their final positions.
            for (int i = 0; i < 5; ++i) world.RunFrame(0.1, 0);

            // The middle is in screen pixels, the space in which touches are looked up.
            struct Thing {
                const SceneObject& object;
                Vec2 middle;
            };
            std::vector<Thing> buttons, others;
            // Splits all controls of the interface into those of the ring and the rest. The gates
            // for starting a wave are left out, so a ring may lie over them.
            UIManager::Instance()->Object().ForEach<Selectable>([&](const Selectable& control) {
                const SceneObject& object = control.Object();
                const Vec2 middle = canvas.ToScreen(object).Apply(object.LocalRect().Center());
                if (!control.Get<StartWaveButton>())
                    (object.IsInside(ring.Object()) ? buttons : others).push_back({object, middle});
            });
            // Takes the button's middle from the screen into the other's own space, so the other's
            // scale and position on its canvas are accounted for.
            auto isOn = [&](const Thing& button, const Thing& other) {
                return other.object.LocalRect().Contains(
                    canvas.ToScreen(other.object).Inverse().Apply(button.middle));
            };
            // The ring closes around its own place. The map goes no further for it than it must, and stands
            // the same whatever is built there.
            const auto onCanvas = [&](Vec2 place) { return canvas.FromScreen(camera.WorldToScreen(place)); };
            // From here on distances are in canvas units, which makes the fixed limits below fit
            // all three screens.
            const Vec2 here = onCanvas(point->Object().WorldPosition());
            // This is how far the map has moved since the start. Adding it to the present spot
            // gives the spot before the move: a place now at 100 after a move of 40 was at 140.
            const Vec2 way = onCanvas(camera.Position()) - onCanvas(start);
            const float away = Distance(here, canvas.FromScreen(canvas.ToScreen(ring.Object()).origin));
            const Vec2 room = Canvas::ReferenceSize() / 2 - Vec2{163, 185}, before = here + way;
            // The map may move by what the place lay beyond the edge, plus 151. With an edge of
            // 400, a place at 450 allows 50 + 151 = 201, and one at 300 allows just the 151.
            const auto leap = [](float moved, float place, float edge) {
                return std::abs(moved) > std::max(std::abs(place) - edge, 0.0f) + 151;
            };
            if (away > 86 || leap(way.x, before.x, room.x) || leap(way.y, before.y, room.y))
                found += fmt::format("\n{}: {} from the ring's middle, the map moved {} {}",
                                     point->Object().name, away, way.x, way.y);
            // emplace keeps an entry that is already there. The first call for a map stores the
            // view and later calls are compared with it, so the empty places have to be checked
            // before the towers.
            const Vec2 view = views.emplace(&point->Object(), camera.Position()).first->second;
            if (Distance(view, camera.Position()) > 0.01f)
                found += "\n" + point->Object().name + ": another view than of the empty place";

            const auto selectableAt = TouchTargets::Now();
            // A control is confused with the ring in either of two ways: a touch at its middle
            // lands in the ring, or the middle of a ring button lies inside its rectangle.
            for (const Thing& other : others) {
                const Selectable* touched = selectableAt(other.middle);
                bool isConfused = touched && touched->Object().IsInside(ring.Object());
                for (const Thing& button : buttons) isConfused |= isOn(button, other);
                if (isConfused)
                    found += fmt::format("\n{}, {}: {}", point->Object().name,
                                         tower ? tower->Object().name : "empty", other.object.name);
            }
            for (const Thing& button : buttons) {
                // The reverse check: a touch at the middle of a ring button must find that very
                // button and nothing above it.
                if (selectableAt(button.middle) != button.object.Get<Selectable>())
                    found += "\n" + point->Object().name + ": " + button.object.name + " is covered";
                // The second Thing needs no middle, because isOn reads only the object of its
                // second argument.
                if (isOn(button, {UIManager::Instance()->unitInfo->Object(), {}}))
                    found += "\n" + point->Object().name + ": " + button.object.name + " hides the unit";
            }
            for (const Ref<TowerButton>& button : ring.myButton) {
                if (!button->IsActive()) continue;
                const SceneObject& disc = button->Object();
                // The button is clipped to the screen and the sizes compared. One of 80 by 80 that
                // sticks out by 3 pixels keeps 77 by 80, a difference of 3, and is reported; up to
                // one pixel is let pass for rounding.
                const Rect area = canvas.ToScreen(disc).BoundsOf(disc.LocalRect());
                if (Distance(area.Intersect({0, 0, Screen::Size().x, Screen::Size().y}).Size(), area.Size()) >
                    1)
                    found += "\n" + point->Object().name + ": " + disc.name + " is cut off";
                const Vec2 place = disc.Position();
                // Compared exactly, without a tolerance, so even a tiny shift between two rings is
                // reported.
                if (usual.emplace(button->id, place).first->second != place)
                    found += "\n" + point->Object().name + ": " + disc.name + " has changed its place";
                const SceneObject& price = button->cost->Object();
                if (!price.IsActive()) continue;
                const Thing seen{price, canvas.ToScreen(price).Apply(price.LocalRect().Center())};
                // Covered prices are counted and not reported, since the test puts up with a few
                // of them over all maps.
                hiddenPrices +=
                    std::ranges::any_of(others, [&](const Thing& other) { return isOn(seen, other); });
            }
            // Shows the card of each active button except the rally one by calling the handler
            // directly, so no touch is needed and the button's own action is not what is tested.
            for (const Ref<TowerButton>& pressed : ring.myButton) {
                if (!pressed->IsActive() || pressed->myAction == TowerOption::RALLY) continue;
                Instruction::Instance()->HandleOnPress(pressed.Get(), pressed->myAction);
                const SceneObject& card = *Instruction::Instance()->myTransform;
                const Rect place = canvas.ToScreen(card).BoundsOf(card.LocalRect());
                const Vec2 screen = Screen::Size();
                // The card has to fit on the screen completely, here without the one pixel of
                // tolerance that the buttons get.
                bool isInTheWay =
                    place.x < 0 || place.y < 0 || place.Right() > screen.x || place.Top() > screen.y;
                // A card may overlap the rim of a ring button, but not its middle, where a finger
                // would go to press it.
                for (const Thing& button : buttons) isInTheWay |= place.Contains(button.middle);
                for (const Thing& other : others) {
                    // Of the controls outside the ring, only those of heroes and skills must stay
                    // free of the card, and they must do so over their whole rectangle.
                    if (!other.object.Get<HeroButton>() && !other.object.Get<SkillButton>()) continue;
                    const Rect common =
                        place.Intersect(canvas.ToScreen(other.object).BoundsOf(other.object.LocalRect()));
                    // Rectangles that merely share an edge have a common width or height of zero
                    // and do not count.
                    isInTheWay |= common.w > 0 && common.h > 0;
                }
                if (isInTheWay)
                    found += "\n" + point->Object().name + ": the card of " + pressed->Object().name;
            }
            ring.Close();
            point->myTower = nullptr;
            // Ends the way back at once instead of over several frames; the check right after it
            // needs the camera at its goal.
            Tween::Stop(camera.Object(), true);
            EXPECT_LT(Distance(camera.Position(), start), 0.01f) << "the map comes back";
            world.RunFrame(0, 0);
        }
        return found;
    }

    // What a finger cannot reach while that hero is chosen: he goes there instead, or his numbers cover it.
    std::string CannotBeTouchedFor(BaseHero& hero, BaseTower* tower) {
        UIManager& ui = *UIManager::Instance();
        CameraController& camera = *CameraController::Instance();
        const Canvas& canvas = *ui.Object().GetInParents<Canvas>();
        std::string found;
        for (TowerPointController* point : points) {
            // Clears what the previous place left open, so each tap starts from the same state.
            ui.CloseOrDeselect();
            Vec2 place = point->Object().WorldPosition();
            point->myTower = tower;
            if (tower) {
                tower->health = 1;
                tower->myPoint = point;
                tower->SetPosition(place);
                // With a tower there, the tap goes to a point halfway up to its head offset and
                // not to its foot, which is where the place itself would be hit.
                place += tower->headEffectOffset / 2;
            }
            // Chooses the hero and sets the state in which a tap on the field is an order to him.
            // The frame after it lets the interface take this in before the tap.
            EventManager::OnUnitSelected(&hero);
            ui.SetMyUIState(UI_STATE::TARGET);
            world.RunFrame(World::kStep, 1);
            camera.TapForPlayer(camera.WorldToScreen(place));
            // Both must hold: the state shows that a ring is open, and openPoint that it belongs
            // to this place and not to a neighbour.
            if (ui.MyUIState() != UI_STATE::SOFT || TowerOption::Instance()->openPoint != point)
                found += " " + point->Object().name;
            point->myTower = nullptr;
        }
        // The second half needs no place: the hero is chosen afresh, and each control must be what
        // a touch at its own middle finds.
        ui.CloseOrDeselect();
        EventManager::OnUnitSelected(&hero);
        const auto selectableAt = TouchTargets::Now();
        ui.Object().ForEach<Selectable>([&](const Selectable& control) {
            const SceneObject& object = control.Object();
            if (selectableAt(canvas.ToScreen(object).Apply(object.LocalRect().Center())) != &control)
                found += " " + object.name;
        });
        const SceneObject& numbers = ui.unitInfo->Object();
        // The panel with his numbers may be seen there but must let the finger through to the
        // field.
        if (Touches::IsOverInterface(canvas.ToScreen(numbers).Apply(numbers.LocalRect().Center())))
            found += " the road below his numbers";
        ui.CloseOrDeselect();
        return found;
    }
};

// Calls that for each map, at each shape of a screen, in a battle with roads or in an arena.
void OnEveryMap(const std::function<void(RingField&, bool isArena, const std::string& where)>& check) {
    // The height stays the same while the width grows, which gives shapes of 4:3, 16:9 and 20:9.
    for (const Vec2 size : {Vec2{960, 720}, Vec2{1280, 720}, Vec2{1600, 720}})
        for (const bool isArena : {false, true}) {
            Screen::SetSize(size);
            // A new field for each screen and mode, so button places learned in one are not held
            // against another.
            RingField field(isArena ? "ArenaHud" : "BattleHud", isArena ? 6 : 3);
            if (isArena) UIManager::Instance()->Object().FindByName("block")->SetActive(false);
            int maps = 0;
            for (const std::string& file : ContentFiles("templates/Maps", ".xml")) {
                const std::string name = std::filesystem::path(file).stem();
                // A battle takes names with "map_" that do not start with "trial", an arena those
                // that do: map_3 would go to the first and trial_map_3 to the second.
                if (name.find("map_") == name.npos || name.starts_with("trial") != isArena) continue;
                field.Show(*FindTemplate("Maps/" + name), !isArena);
                check(field, isArena, fmt::format("{} on a screen {} wide", name, size.x));
                ++maps;
            }
            // Without a lower limit a wrong folder or name pattern would check nothing and still
            // pass.
            EXPECT_GE(maps, isArena ? 5 : 41);
        }
    // The screen size is global, so it is put back for whatever test runs next in this process.
    Screen::SetSize({1280, 720});
}

}  // namespace

TEST(TowerRingTest, ItsButtonsKeepTheirPlacesWholeOnTheScreenAndClearOfControls) {
    struct Kind {
        TowerType type;
        int level;
    };
    int rings = 0, hiddenPrices = 0;
    OnEveryMap([&](RingField& field, bool, const std::string& where) {
        EXPECT_EQ(field.Confusions(nullptr), "") << where;
        for (const auto& [type, level] : {Kind{TowerType::Archer, 0}, Kind{TowerType::Archer, 3},
                                          Kind{TowerType::Barrack, 2}, Kind{TowerType::Barrack, 3}}) {
            // The tower is borrowed for one pass over the places and returned, so the next map can
            // take it again.
            BaseTower* tower = TowerSpawner::Instance()->TakeTower(static_cast<int>(type), level, 0);
            EXPECT_EQ(field.Confusions(tower), "") << tower->Object().name << ", " << where;
            TowerSpawner::Instance()->ReturnTower(tower);
        }
        // Five rings per place: the empty one and the four kinds of tower above.
        rings += static_cast<int>(field.points.size()) * 5;
        // The field lives through many maps, so its count is set to zero once added; otherwise
        // earlier maps would be counted again.
        hiddenPrices += std::exchange(field.hiddenPrices, 0);
    });
    // Guards against maps that lost their places. With 46 maps on three screens, 7000 rings of
    // five per place ask for a little over ten places a map.
    EXPECT_GT(rings, 7000);
    // Whole-number division: 7500 rings allow 7 covered prices.
    EXPECT_LE(hiddenPrices, rings / 1000);
}

TEST(TowerRingTest, AChosenHeroStandsInTheWayOfNothing) {
    OnEveryMap([](RingField& field, bool, const std::string& where) {
        BaseHero* hero = HeroSpawner::Instance()->TakeHero(1);
        BaseTower* tower = TowerSpawner::Instance()->TakeTower(static_cast<int>(TowerType::Archer), 2, 0);
        // Each map is gone through twice, first with empty places and then with the one tower
        // moved from place to place.
        for (BaseTower* there : {static_cast<BaseTower*>(nullptr), tower})
            EXPECT_EQ(field.CannotBeTouchedFor(*hero, there), "") << where << (there ? ", with towers" : "");
        TowerSpawner::Instance()->ReturnTower(tower);
        HeroSpawner::Instance()->ReturnHero(hero);
    });
}

// He touches beside the place before he can see that the map moves, or where he sees the button already.
TEST(TowerRingTest, AHandThatKnowsItGetsNoOtherTower) {
    int touches = 0, answers = 0;
    OnEveryMap([&](RingField& field, bool, const std::string& where) {
        TowerOption& ring = *TowerOption::Instance();
        const Canvas& canvas = *ring.Object().GetInParents<Canvas>();
        const TowerButton* pressed = nullptr;
        // Listens to all three answers a button can give, so a locked or too expensive button that
        // reacts counts just like one that works.
        const Callback<TowerButton*, TowerButton::ACTION> note(&ring, "note",
                                                               [&](auto* button, auto) { pressed = button; });
        for (auto* answer :
             {&TowerButton::OnPressed, &TowerButton::OnPressedLocked, &TowerButton::OnNotEnoughGold})
            *answer += note;
        for (TowerPointController* point : field.points)
            for (const bool byHabit : {true, false}) {
                CameraController::Instance()->SetCanMoveCamera(true);
                // Taken before the ring opens, because opening it may move the map and with it the
                // place on the screen.
                const Vec2 place =
                    CameraController::Instance()->WorldToScreen(point->Object().WorldPosition());
                point->OnPressed();
                for (int i = 0; i < 4; ++i) field.world.RunFrame(0.1, 0);
                for (const Ref<TowerButton>& button : ring.myButton) {
                    const Matrix toScreen = canvas.ToScreen(button->Object());
                    const Vec2 middle = toScreen.Apply(button->Object().LocalRect().Center());
                    // Where the button would be had the ring opened around the old spot. With the
                    // place at (100, 300), the ring's middle at (250, 300) and the button at (250,
                    // 400), the finger goes to (100, 400).
                    const Vec2 expected = place + middle - canvas.ToScreen(ring.Object()).Apply({});
                    const Vec2 finger = byHabit ? expected : middle;
                    const Rect screen{0, 0, Screen::Size().x, Screen::Size().y};
                    // A habit can point beyond the screen; such touches are impossible and are not
                    // counted.
                    if (!button->IsActive() || !screen.Contains(finger)) continue;
                    // Forgets the answer to the previous touch, which would otherwise pass for one
                    // to this touch.
                    pressed = nullptr;
                    // Pressing and lifting get a frame each, so that the interface sees both.
                    Touches::Move(0, finger, true);
                    field.world.RunFrame(0.02, 0);
                    Touches::Move(0, finger, false);
                    field.world.RunFrame(0.02, 0);
                    // Silence is accepted here and only a wrong button fails; how often silence
                    // may happen is settled by the count at the end.
                    EXPECT_TRUE(!pressed || pressed == button.Get())
                        << point->Object().name << ", " << button->Object().name << ", " << where
                        << (byHabit ? ", by habit" : "");
                    ++touches;
                    answers += pressed != nullptr;
                }
                UIManager::Instance()->CloseOrDeselect();
                // Two seconds for the ring to close and the map to return, before the next place
                // is located on the screen.
                for (int i = 0; i < 20; ++i) field.world.RunFrame(0.1, 0);
            }
        // The events outlive this function while note writes to a local variable, so it must be
        // taken off each of them again.
        for (auto* answer :
             {&TowerButton::OnPressed, &TowerButton::OnPressedLocked, &TowerButton::OnNotEnoughGold})
            *answer -= note;
    });
    // More than 99 in 100 touches must be answered: of 1000, at least 991.
    EXPECT_GT(answers, touches * 99 / 100) << touches;
}
