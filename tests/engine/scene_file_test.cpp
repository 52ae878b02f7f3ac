/*
 * Tests how XML files become trees of objects, and the conversions of data, JSON and numbers
 * beside it. The fixture turns Content::folder to a temporary place, where a test writes its
 * scenes and templates before it reads them in one go, in parts or as plain text with a list of
 * faults. Doors send events and a House further up answers them, which shows whether names in the
 * text were wired to the right objects. Templates are kept by name once they are read, so they
 * have to be forgotten between tests. The tests after those of the fixture need neither a world
 * nor files.
 */
#include "engine/scene/scene_file.h"

#include <gtest/gtest.h>
#include <unistd.h>
#include <nlohmann/json.hpp>

#include <filesystem>
#include <fstream>

#include "engine/core/content.h"
#include "engine/core/data.h"
#include "engine/scene/scene_reading.h"
#include "engine/scene/world.h"

namespace {

// Angry is 5 and not 1, so whoever mixed up a name's place in the list with its value would be
// found out.
ENUM(Mood, Calm, Angry = 5)

struct Door : Component {
    std::string title;
    Mood mood = Mood::Calm;
    std::vector<Ref<Door>> others;
    Ref<SceneObject> shot;
    // One event carries nothing and the other a number. An action without values can answer both,
    // as "Knock Open" does below, but Knock does not fit the event that has no number to give.
    Event<> opened;
    Event<int> knocked;
    void Open() { opened(); }
    static void Describe(Type<Door>& t) {
        t.Base<Component>();
        t.Field("title", &Door::title);
        t.Field("mood", &Door::mood);
        t.Field("others", &Door::others);
        t.Field("shot", &Door::shot);
        t.Field("opened", &Door::opened);
        t.Field("knocked", &Door::knocked);
        t.Action("Open", &Door::Open);  // a door does not answer itself
    }
};
REGISTER_COMPONENT(Door);

// Answers the doors below it in the tree, and counts the calls to show which of them arrived.
struct House : Component {
    int opened = 0;
    int knocks = 0;
    void Open() { ++opened; }
    void Knock(int times) { knocks += times; }
    static void Describe(Type<House>& t) {
        t.Base<Component>();
        t.Action("Open", &House::Open);
        t.Action("Knock", &House::Knock);
    }
};
REGISTER_COMPONENT(House);

struct SceneFileTest : testing::Test {
    World world;
    std::string before = Content::folder;
    std::vector<std::string> faults;

    SceneFileTest() {
        Content::folder =
            (std::filesystem::temp_directory_path() / ("scene_file_test" + std::to_string(getpid())))
                .string();
        std::filesystem::remove_all(Content::folder);
        std::filesystem::create_directories(Content::folder + "/templates/Shots");
        std::filesystem::create_directories(Content::folder + "/scenes");
    }
    ~SceneFileTest() override {
        // Otherwise a later test that writes a template of the same name would get the tree of
        // this one.
        ForgetTemplates();
        std::filesystem::remove_all(Content::folder);
        Content::folder = before;
    }
    // Makes no folders: the path must lie in one that the constructor has created.
    static void Write(const std::string& path, const std::string& text) {
        std::ofstream(Content::folder + "/" + path) << text;
    }
    // Faults are added to the list and not replaced, so a test that reads several texts clears it
    // in between.
    std::unique_ptr<SceneObject> Read(const std::string& text) {
        return ReadSceneText("test.xml", text, faults);
    }
};

// Writes a tree on one line, each child in brackets after its parent: an a with the children b and
// c gives "a(b)(c)".
std::string Names(const SceneObject& object) {
    std::string names = object.name;
    for (int i = 0; i < object.ChildCount(); ++i) names += "(" + Names(object.Child(i)) + ")";
    return names;
}

TEST_F(SceneFileTest, ASceneCanBeReadInParts) {
    // The slot sends the children that a user of Box adds into its room. Hence b and c stand under
    // room in the expected names, while lid stays directly under the box.
    Write("templates/Box.xml",
          "<Object name='Box'><Slot to='#room'/><Object name='room'/><Object name='lid'/></Object>");
    Write("scenes/Home.xml", R"(<Object name="any">
        <Object name="a" base="Box"><Object name="b"/><Object name="c" base="Box"/></Object>
        <Object name="d"><Door others="#d"/><Object name="e"/></Object>
      </Object>)");
    // With 1 or 4 elements at a time it takes several calls, with 100 a single one. The count
    // begins at 1 because the last call, which returns true, does not enter the loop. The tree
    // must be the same however it was cut.
    for (int elements : {1, 4, 100}) {
        SceneReading reading("Home");
        int parts = 1;
        while (!reading.GoOn(elements)) ++parts;
        EXPECT_EQ(parts > 1, elements < 100);
        const auto home = reading.Finish();
        EXPECT_EQ(Names(*home), "Home(a(room(b)(c(room)(lid)))(lid))(d(e))");
        // The door refers to the object it sits on; one entry shows that it was wired once and not
        // again with each part.
        EXPECT_EQ(home->FindByName("d")->Get<Door>()->others.size(), 1u);
    }
    SceneReading begun("Home");
    // Stops early on purpose: Finish has to read the rest by itself.
    begun.GoOn(2);
    EXPECT_EQ(Names(*begun.Finish()), "Home(a(room(b)(c(room)(lid)))(lid))(d(e))");
}

TEST_F(SceneFileTest, ATemplateOfWhichPartsAreReadIsWholeForWhoeverNeedsIt) {
    Write("templates/Stone.xml", "<Object name='stone'><Object name='chip'/></Object>");
    Write("templates/Lid.xml", "<Object name='Lid' base='Stone'/>");
    Write("templates/Box.xml",
          "<Object name='Box' base='Stone'><Door shot='Lid'/><Object name='room'/></Object>");
    // Breaks off after each of the first steps, so that Box, its base Stone and the Lid it refers
    // to are met in different states of completion. 100 calls are more than enough, and calls
    // after the end still return true.
    for (int parts : {0, 1, 2, 3, 4, 5, 6, 100}) {
        ForgetTemplates();
        bool isWhole = false;
        for (int i = 0; i < parts; ++i) isWhole = ReadTemplatePart("Box", 1);
        EXPECT_EQ(isWhole, parts == 100);
        // Asks for Lid first, while Box may be half read, although both build on Stone.
        EXPECT_EQ(Names(*FindTemplate("Lid")), "Lid(chip)") << parts;
        EXPECT_EQ(Names(*FindTemplate("Box")), "Box(chip)(room)") << parts;
        // The same object and not an equal one: the reference and the search by name must lead to
        // one template.
        EXPECT_EQ(FindTemplate("Box")->Get<Door>()->shot.Get(), FindTemplate("Lid")) << parts;
    }
    // There is nothing to read, so this counts as finished, and a loop that waits for true comes
    // to its end.
    EXPECT_TRUE(ReadTemplatePart("Missing", 1));
}

TEST_F(SceneFileTest, ASceneBuildsOnTemplatesAndWiresItsActions) {
    Write("templates/Shots/stone.xml", "<Object name='stone'/>");
    // Each Param gives a name to something inside: whoever uses Entry writes label, open or shown
    // on the outside, and it lands in the inner object. BigEntry below sets the label and hands
    // the other two on, so they must work through two levels.
    Write("templates/Entry.xml", R"(<Object name="Entry" rect="center 0 0 100 50">
        <Param name="label" to="#inner.Door.title"/>
        <Param name="open" to="#inner.Door.opened"/>
        <Param name="shown" to="#inner.active"/>
        <Slot to="#room"/>
        <Object name="inner"><Door title="entry"/></Object>
        <Object name="room"/>
      </Object>)");
    Write("templates/BigEntry.xml", "<Object name='BigEntry' base='Entry' label='big'/>");
    Write("scenes/Home.xml", R"(<Object name="Home">
        <House/>
        <Object name="front" base="BigEntry" rect="top-left 10 -20 200 40" open="Open">
          <Object name="guest"/>
        </Object>
        <Object name="back" base="BigEntry" label="back" shown="false"/>
        <Object name="side"><Door mood="Angry" others="#side;#front;#back/inner" shot="Shots/stone" knocked="Knock Open"/></Object>
      </Object>)");
    std::vector<std::string> errors;
    Log::listener = [&](Log::Level, std::string_view line) { errors.emplace_back(line); };
    SceneObject* home = LoadScene("Home", world.Root());
    // The listener refers to the local list and must not outlive it.
    Log::listener = nullptr;
    ASSERT_TRUE(home);
    ASSERT_EQ(errors.size(), 1u);  // "front" itself carries no Door
    EXPECT_NE(errors[0].find("Home.xml:7: \"#front\" has no"), std::string::npos) << errors[0];

    SceneObject& front = *home->FindByName("front");
    // The position is that of the middle: 10 + 200 / 2 = 110 across and -20 - 40 / 2 = -40 down.
    EXPECT_EQ(front.Layout().position, (Vec2{110, -40}));
    EXPECT_EQ(front.FindByName("guest")->Parent()->name, "room");
    Door& door = *front.FindByName("inner")->Get<Door>();
    EXPECT_EQ(door.title, "big");
    EXPECT_EQ(home->FindByName("back")->FindByName("inner")->Get<Door>()->title, "back");
    EXPECT_FALSE(home->FindByName("back")->FindByName("inner")->IsActive());

    Door& side = *home->FindByName("side")->Get<Door>();
    EXPECT_EQ(side.mood, Mood::Angry);
    EXPECT_EQ(side.others[0], &side);
    // Third in the list although "#front" before it could not be found: a failed reference keeps
    // its place.
    EXPECT_EQ(side.others[2]->title, "back");
    EXPECT_EQ(side.shot.Get(), FindTemplate("Shots/stone"));
    door.opened();
    side.knocked(3);
    // Once by the door in front and once by the knock, which calls both Knock and Open.
    EXPECT_EQ(home->Get<House>()->opened, 2);
    EXPECT_EQ(home->Get<House>()->knocks, 3);

    // A copied tree keeps its wiring, within the copy.
    SceneObject& copy = home->Instantiate(world.Root());
    copy.FindByName("side")->Get<Door>()->knocked(1);
    // 1 and not 3 + 1: the count is no described field, so the House of the copy begins at 0.
    EXPECT_EQ(copy.Get<House>()->knocks, 1);
    EXPECT_EQ(home->Get<House>()->knocks, 3);
}

TEST_F(SceneFileTest, EveryFaultIsNamedWithItsLine) {
    // Each text has a single mistake and must give a single fault, so one mistake may not draw
    // others after it. Where a line number is part of the fault, it is that of the element and not
    // of the whole file.
    struct Case {
        const char* text;
        const char* fault;
    } cases[] = {
        {"<Object>\n<Dor/></Object>", "test.xml:2: there is no component \"Dor\""},
        {"<Object>\n<Door titel='x'/></Object>", "test.xml:2: "},
        {"<Object><Door mood='Happy'/></Object>", "needs a one of Calm Angry, not \"Happy\""},
        {"<Object><Door others='#nobody'/></Object>", "no object of this file is named \"nobody\""},
        {"<Object name='a'><Door others='#a/knob'/></Object>", "\"a\" has no part \"knob\""},
        {"<Object><Door opened='Shut'/></Object>", "no object from here up has an action \"Shut\""},
        {"<Object><House/><Door opened='Knock'/></Object>", "takes other values"},
        {"<Object base='Missing'/>", "there is no template \"Missing\""},
        {"<Object colour='red'/>", "an Object has no \"colour\""},
        {"<Object rect='middle 1 2 3 4'/>", "\"rect\" needs an anchor"},
        {"<Object position='1'/>", "\"position\" needs a two numbers"},
        {"<Object><Object></Object>", "test.xml:1: "},
        {"", "test.xml:1: "},
        {"<Scene/>", "must hold one Object"},
    };
    for (auto& c : cases) {
        faults.clear();
        Read(c.text);
        ASSERT_EQ(faults.size(), 1u) << c.text;
        EXPECT_NE(faults[0].find(c.fault), std::string::npos) << c.text << "\n" << faults[0];
    }
}

TEST_F(SceneFileTest, ATemplateThatBuildsOnItselfIsRefused) {
    Write("templates/Loop.xml", "<Object base='Loop'/>");
    Write("templates/Broken.xml", "<Object><");
    EXPECT_TRUE(FindTemplate("Loop"));  // stands without its base
    // Asked twice, since a failed reading must not leave something behind that the second search
    // would find.
    EXPECT_FALSE(FindTemplate("Broken"));
    EXPECT_FALSE(FindTemplate("Broken"));
    EXPECT_FALSE(LoadScene("Nowhere", world.Root()));
}

TEST(Data, ConvertsNumbersAndNamesWhatDoesNotFit) {
    EXPECT_EQ(Data(Mood::Angry).Get<int>(), 5);
    EXPECT_EQ(Data(5).Get<Mood>(), Mood::Angry);
    EXPECT_EQ(Data("text").Get<std::string>(), "text");
    EXPECT_THROW(Data("text").Get<int>(), std::invalid_argument);
    EXPECT_TRUE(Data().IsEmpty());
}

// Has one field of each treatment: id goes under another name, weight is written but not read, and
// the map must keep the order in which its keys were added.
struct Item {
    int id = 3;
    float weight = 0.5f;
    std::vector<bool> flags{true, false};
    OrderedMap<int, std::string> names;
    static void Describe(Type<Item>& t) {
        t.Field("id", &Item::id).Json("i");
        t.Field("weight", &Item::weight).WriteOnly();
        t.Field("flags", &Item::flags);
        t.Field("names", &Item::names);
    }
};

TEST(Types, RecordsGoToJsonAndBack) {
    Item item;
    item.names[9] = "nine";
    item.names[1] = "one";
    std::string text = ToJson(item).dump();
    // The fields come in the order of Describe, the whole-number keys turn into text, and 9 stays
    // before 1.
    EXPECT_EQ(text, R"({"i":3,"weight":0.5,"flags":[true,false],"names":{"9":"nine","1":"one"}})");
    Item back;
    // Differs from the 0.5 in the text, so the check after the reading shows that weight was
    // passed over.
    back.weight = 2;
    EXPECT_TRUE(FromJson(back, Json::parse(text)));
    EXPECT_EQ(back.weight, 2);
    EXPECT_EQ(ToJson(back)["names"].dump(), R"({"9":"nine","1":"one"})");
    // A value that does not fit makes the result false and leaves its field as it was, but the
    // fields after it are still read: flags now has one entry instead of two.
    EXPECT_FALSE(FromJson(back, Json::parse(R"({"i":"many","flags":[true]})")));
    EXPECT_EQ(back.id, 3);
    EXPECT_EQ(back.flags.size(), 1u);
}

TEST(Json, TreesKeepTheirOrderAndBrokenOnesAreRefused) {
    for (const char* text : {R"({"b":[{"z":1,"a":-2},[],{},[1.5,null]],"a":{"c":{"d":"é\n"}},"e":true})",
                             "[]", "7", R"("text")"})
        EXPECT_EQ(JsonTree::Print(JsonTree::Parse(text)), text);
    // A key that comes twice keeps its first place and takes its last value.
    EXPECT_EQ(JsonTree::Print(JsonTree::Parse(R"({"a":1,"b":2,"a":3})")), R"({"a":3,"b":2})");
    // In turn: nothing at all, an open end, a comma too many, wrong nesting, something after the
    // end, and a key that is no text.
    for (const char* text : {"", "{", R"({"a":1,})", R"({"a":[1}])", "[1] 2", "{1:2}"}) {
        EXPECT_TRUE(JsonTree::TryParse(text).is_discarded()) << text;
        EXPECT_THROW(JsonTree::Parse(text), Json::parse_error) << text;
    }
}

TEST(Numbers, AreWrittenAndReadAlikeEverywhere) {
    struct Case {
        // 0.3f * 100 lies slightly above 30 as a float, and this must not show. Zero loses its
        // sign, and small numbers are written without an exponent.
        float value;
        const char* text;
    } cases[] = {{0.3f * 100, "30"}, {0.1f, "0.1"}, {-0.0f, "0"}, {1234567, "1234567"}, {1e-7f, "0.0000001"}};
    for (auto& c : cases) EXPECT_EQ(FormatFloat(c.value), c.text);
    int whole = 4;
    // The long one does not fit into an int and must be refused, not cut; one sign is allowed, as
    // in the good case below, but not two.
    for (const char* bad : {"", "x", "1.5", "99999999999", "1 2", "+-1"})
        EXPECT_FALSE(ParseNumber(bad, whole)) << bad;
    EXPECT_TRUE(ParseNumber(" +12 ", whole));
    EXPECT_EQ(whole, 12);
    // Short ones are read in a way of their own, which finds the same values.
    float number = 0;
    // 16777217 is 2^24 + 1, the first whole number that a float cannot hold, so it tests the
    // rounding. The comparison with strtof is exact, without a tolerance.
    for (const char* good : {"0.1", "-0.7", ".5", "3.", "1.234567", "0.000001", "16777217", "99999999"}) {
        EXPECT_TRUE(ParseNumber(good, number)) << good;
        EXPECT_EQ(number, std::strtof(good, nullptr)) << good;
    }
    for (const char* bad : {"", ".", "-", "-.", "1.2.3", "1-2", "2x"})
        EXPECT_FALSE(ParseNumber(bad, number)) << bad;
}

}  // namespace
