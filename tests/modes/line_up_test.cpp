// Putting a team together, finger by finger.
#include "data/names/scene_names.h"
#include "framework/scene/scene_manager.h"
#include "home/title_test.h"

namespace line_up {

// Heroes 3 to 7 are granted here, while 0 and 2 are placed by the tests without a grant. Fill
// Team() before Enter(), as the screen takes the line-up from the record when it opens.
struct LineUp : TitleTest {
    void SetUp() override {
        TitleTest::SetUp();
        Open("WorldMap");
        for (int hero : {3, 4, 5, 6, 7}) Do("grant Hero " + std::to_string(hero) + " 1");
    }
    void Enter() {
        SSSceneManager::Instance().AddScreen(SceneNameConstants::COLOSSEUM_SELECT_HERO, 0);
        Do("until ColosseumSelectHero\nwait 0.4");
    }
    // Who stands in the six slots, as the record has it once the screen is left.
    std::string Leave() {
        // An open notice has to go first, so that back is meant for the screen.
        Do("until not NotifyPopupScene\nback\nuntil not ColosseumSelectHero");
        std::string team = "------";
        // One character for each slot, so only heroes 0 to 9 can be written: hero 4 in slot 0 and
        // hero 2 in slot 1 give "42----". A slot outside 0 to 5 makes at() throw instead of being
        // passed over.
        for (const auto& [slot, hero] : Team())
            team.at(static_cast<size_t>(slot)) = static_cast<char>('0' + hero);
        return team;
    }
    static OrderedMap<int, int>& Team() { return BaseUser::Instance().ColosseumUserData.HeroesBySlot; }

    static SceneObject& Find(const std::string& name) {
        return *SSSceneManager::Instance()
                    .GetRoot(SceneNameConstants::COLOSSEUM_SELECT_HERO)
                    ->FindByName(name);
    }
    static Vec2 Place(const std::string& name) {
        SceneObject& object = Find(name);
        return object.GetInParents<Canvas>()->ToScreen(object).Apply(object.LocalRect().Center());
    }
    void Touch(Vec2 place, bool isDown, float seconds) {
        Touches::Move(0, place, isDown);
        for (float passed = 0; passed < seconds; passed += static_cast<float>(World::kStep))
            world.RunFrame(World::kStep);
    }
    void Carry(Vec2 from, float heldFor, Vec2 to) {
        Touch(from, true, heldFor);
        // The finger stays down at the new place for a moment, so that the move is seen before the
        // release.
        Touch(to, true, 0.04f);
        Touch(to, false, 0.3f);
    }
    // The figure keeps the lead over the finger with which it has come out.
    void Drop(const std::string& button, float heldFor, const std::string& slot) {
        // The lead is 0.3 of the way from the button to slot_4, so the finger stops that much
        // short: if that way is 400 long, 120 before the slot aimed at.
        Carry(Place(button), heldFor, Place(slot) - (Place("slot_4") - Place(button)) * 0.3f);
    }
    // The heroes whose buttons are ticked; each of them, and no other, shows as a figure.
    static std::string Ticked() {
        std::string heroes;
        for (int hero : {0, 2, 3, 4, 5, 6, 7}) {
            const std::string id = std::to_string(hero);
            const bool isTicked = Find("HeroItem" + id).FindByName("chosen")->IsActive();
            const SceneObject* figure = Find("team").FindByName("Hero_" + id);
            EXPECT_EQ(figure && figure->IsActive(), isTicked) << "hero " << hero;
            if (isTicked) heroes += id;
        }
        return heroes;
    }
};

TEST_F(LineUp, TapsAndDragsPlaceTheHeroes) {
    const Vec2 nowhere{900, 300};
    // Every case begins with "02----". In the first, the tap on hero 0 sends him home and hero 4
    // fills slot 0: "42----". In "so does a pick", hero 3 takes slot 2 and ends the choice of slot
    // 0, so the tap on slot_1 swaps nothing.
    const struct {
        const char* what;
        std::function<void()> deed;
        std::string team;
    } cases[] = {
        {"a tap fills the first gap", [&] { Do("tap HeroItem0\ntap HeroItem4"); }, "42----"},
        {"two slots swap", [&] { Do("tap slot_0\ntap slot_1"); }, "20----"},
        {"also with an empty one", [&] { Do("tap slot_5\ntap slot_0"); }, "-2---0"},
        {"the same slot twice lets go", [&] { Do("tap slot_0\ntap slot_0\ntap slot_3"); }, "02----"},
        {"so does a pick", [&] { Do("tap slot_0\ntap HeroItem3\nexpect not outline\ntap slot_1"); },
         "023---"},
        {"a drop on an empty slot", [&] { Drop("HeroItem3", 1, "slot_5"); }, "02---3"},
        {"a drop sends the other home", [&] { Drop("HeroItem3", 1, "slot_0"); }, "32----"},
        {"a short hold lifts nobody", [&] { Drop("HeroItem3", 0.6f, "slot_5"); }, "02----"},
        {"a drop beside all slots",
         [&] {
             Carry(Place("HeroItem5"), 1, {1200, 300});
         },
         "02----"},
        {"a long press is no tap", [&] { Carry(Place("HeroItem7"), 1, Place("HeroItem7")); }, "02----"},
        {"from slot to slot", [&] { Carry(Place("slot_0"), 0.3f, Place("slot_1")); }, "20----"},
        {"from a slot to nowhere", [&] { Carry(Place("slot_0"), 0.3f, nowhere); }, "02----"},
        {"a held slot is not chosen",
         [&] { Carry(Place("slot_0"), 0.3f, Place("slot_0")), Do("tap slot_3"); }, "02----"},
    };
    for (const auto& one : cases) {
        SCOPED_TRACE(one.what);
        Team().Clear();
        Team()[0] = 0, Team()[1] = 2;
        Enter();
        one.deed();
        std::string heroes = one.team;
        std::erase(heroes, '-');
        // Ticked() lists the heroes in rising order, so "-2---0" has to become "02" here.
        std::ranges::sort(heroes);
        EXPECT_EQ(Ticked(), heroes);
        for (size_t slot = 0; slot < one.team.size(); ++slot) {
            if (one.team[slot] == '-') continue;
            const Vec2 figure = Find(std::string("Hero_") + one.team[slot]).WorldPosition();
            EXPECT_LT(Distance(figure, Find("slot_" + std::to_string(slot)).WorldPosition()), 1);
        }
        EXPECT_EQ(Leave(), one.team);
    }
}

// The first six taps fill the slots as "023456" and hero 7 is refused. Once hero 3 has gone home,
// slot 2 is the gap that hero 7 is dropped on: "027456".
TEST_F(LineUp, AFullTeamTakesNobodyUntilSomebodyLeaves) {
    Enter();
    Do("tap StartButton\nexpect NotifyPopupScene Choose at least 1 hero.\nuntil not NotifyPopupScene");
    for (int hero : {0, 2, 3, 4, 5, 6, 7}) Do("tap HeroItem" + std::to_string(hero));
    Do("expect NotifyPopupScene The team is full. Send someone home first.\nuntil not NotifyPopupScene\nwait "
       "1");
    // The finger is still down when the notice is looked for, so the hold itself is refused, not
    // the release.
    Touch(Place("HeroItem7"), true, 1.2f);
    Do("expect NotifyPopupScene");
    Touch(Place("HeroItem7"), false, 3);
    Do("tap HeroItem3");
    Drop("HeroItem7", 1, "slot_2");
    EXPECT_EQ(Leave(), "027456");
}

TEST_F(LineUp, ASavedTeamLosesWhatCannotBe) {
    Team()[0] = 9;  // not his
    // Hero 2 stands twice and keeps only slot 2. Hero 0 is his own, but there is no slot 8, so he
    // goes too, as does hero 77.
    Team()[1] = 2, Team()[2] = 2, Team()[8] = 0, Team()[3] = 77;
    Enter();
    EXPECT_EQ(Ticked(), "2");
    EXPECT_EQ(Leave(), "--2---");
}

}  // namespace line_up
