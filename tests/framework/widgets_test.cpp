/*
 * Builds small screens from XML, taps or swipes them, runs some steps and looks at what the
 * widgets then show: their sizes, texts, pictures and whether they are active. Sounds, callbacks
 * and analytics events go into one string of the fixture as they come, so an expectation covers
 * both what happened and what came first. Touches are given in screen points, where {640, 360} is
 * the origin of the world. Some tests replace a global hook or folder and put it back before they
 * end.
 */
#include <gtest/gtest.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "data/text/localize_utils.h"
#include "engine/animation/paused_motions.h"
#include "engine/animation/tween.h"
#include "engine/core/content.h"
#include "engine/scene/world.h"
#include "engine/screen_test.h"
#include "framework/scene/scene_manager.h"
#include "framework/widgets/badge.h"
#include "framework/widgets/buttons.h"
#include "framework/widgets/lists.h"
#include "framework/widgets/resource_amounts.h"
#include "framework/widgets/resource_bar.h"
#include "framework/widgets/small_visuals.h"
#include "framework/widgets/touch_effect.h"
#include "services/game_analytics.h"

namespace {

// Writes an event as its name and values, as in button_click/shop/offer/0. A value is read as a
// string or as an int64_t; std::get throws if it holds anything else. The string belongs to the
// fixture and has to outlive this object.
struct Counter final : Analytics {
    explicit Counter(std::string& heard) : heard(heard) {}
    void Start(Callback<bool> answer) override { answer(true); }
    void Event(const std::string& name, const std::vector<Parameter>& parameters) override {
        heard += name;
        for (const Parameter& parameter : parameters)
            heard +=
                "/" + (parameter.value.index() == 2 ? std::get<std::string>(parameter.value)
                                                    : std::to_string(std::get<int64_t>(parameter.value)));
        heard += " ";
    }
    void SetUserId(const std::string&) override {}
    void SetProperty(const std::string&, const std::string&) override {}
    void SetCrashKey(const std::string&, const std::string&) override {}
    std::string& heard;
};

struct WidgetsTest : Referable, ScreenTest {
    std::string heard;

    void SetUp() override {
        ScreenTest::SetUp();
        Audio::asked += {this, &WidgetsTest::HearSound};
        Analytics::Use(std::make_unique<Counter>(heard));
        GameAnalytics::Init();
    }
    // The counter refers to a string of this fixture, so it must go before the fixture does.
    void TearDown() override { Analytics::Use(nullptr); }
    void HearSound(std::string_view sound) { (heard += sound) += " "; }
    void HearAction() { heard += "action "; }
    void HearItem(const Data& item) { heard += item.IsEmpty() ? "nothing " : item.Get<std::string>() + " "; }
    std::string Heard() { return std::exchange(heard, ""); }
};

TEST_F(WidgetsTest, AButtonSoundsWobblesAndActsOnce) {
    Show(
        "<Object name='b' base='ButtonGreen' rect='center 0 0 200 80' scale='2' text='x' sound='BUY' "
        "logCategory='shop'/>");
    auto& button = At<BaseButtonUI>("b");
    world.SetTimeScale(0);
    // The callback with the item is set first and still runs last. No event is logged for the
    // first touch; one appears after SetButtonName has given the button a name.
    button.SetCallbackData({this, &WidgetsTest::HearItem}, "gift");
    button.SetData({this, &WidgetsTest::HearAction});
    Tap({640, 360});
    EXPECT_EQ(Heard(), "buy action gift ");
    Run();
    Tap({640, 360});
    EXPECT_EQ(Heard(), "") << "a second touch within 0.05 s";
    Run(3);
    button.SetButtonName("offer");
    button.baseItem = {};
    Tap({640, 360});
    EXPECT_EQ(Heard(), "buy button_click/shop/offer/0 action nothing ");
    Run();
    EXPECT_NE(button.Object().Scale(), (Vec2{2, 2}));
    // Starts a second wobble while the first is under way. It must end at 2, the scale at rest,
    // and not at whatever the first had reached.
    button.PlayAnimationClick();
    Run(20);
    EXPECT_EQ(button.Object().Scale(), (Vec2{2, 2}));

    button.Object().SetScale({1, 1});  // whoever lays it out does so later
    button.PlayAnimationClick();
    Run(20);
    EXPECT_EQ(button.Object().Scale(), (Vec2{1, 1}));

    button.btn->isInteractable = false;
    Tap({640, 360});
    EXPECT_EQ(Heard(), "");
    EXPECT_TRUE(At<Image>("face").isGrey);

    button.btn->isInteractable = true;
    ButtonLook::Of(button).whyNot = "Win a star first.";
    Run();
    Tap({640, 360});
    EXPECT_EQ(Heard().find("action"), std::string::npos) << "it only tells why";
    EXPECT_TRUE(At<Image>("face").isGrey);
    SceneObject& copy = button.Object().Instantiate(*button.Object().Parent());
    Run();
    EXPECT_FALSE(copy.FindByName("face")->Get<Image>()->isGrey) << "nothing stands in the way of this one";
}

TEST_F(WidgetsTest, CardsFillTheirShelfOnEveryScreen) {
    // Three cards of 100 and two gaps of 10 fill 320. At 440 each gets (440 - 20) / 3 = 140, but a
    // single card stops at 160, and the other 280 become a margin of 140 on either side. Five
    // cards need 540, more than 320 holds, so the row is enlarged instead: 320 high at a scale of
    // 1.25 fills 400.
    struct Case {
        Vec2 window;
        int cards;
        Vec2 card;
        float scale;
        float margin = 0;
    } cases[] = {{{320, 200}, 3, {100, 200}, 1},       // as drawn
                 {{440, 200}, 3, {140, 200}, 1},       // wider
                 {{440, 200}, 1, {160, 200}, 1, 140},  // in the middle
                 {{320, 400}, 3, {100, 400}, 1},       // higher, and all in sight
                 {{320, 400}, 5, {100, 320}, 1.25}};   // there is more than fits: larger
    for (const Case& c : cases) {
        SceneObject& screen = Show(R"(
          <Object name="window"><Object name="row" pivot="0 0.5" rect="left 0 0 10 10">
            <Grid columns="99" spacing="10 0" fitsContent="true" align="Left"/><CardGrid/>
            <Object rect="center 0 0 100 200"/><Object rect="center 0 0 100 200"/><Object rect="center 0 0 100 200"/>
            <Object rect="center 0 0 100 200"/><Object rect="center 0 0 100 200"/></Object></Object>)");
        SceneObject& row = *screen.FindByName("row");
        row.Parent()->SetSize(c.window);
        for (int i = 0; i < row.ChildCount(); ++i) row.Child(i).SetActive(i < c.cards);
        Run(2);
        EXPECT_EQ(row.Child(0).Size(), c.card) << c.window.x << " x " << c.window.y;
        EXPECT_EQ(row.Scale().x, c.scale) << c.window.x << " x " << c.window.y;
        EXPECT_EQ(row.Get<Grid>()->padding.x, c.margin) << c.cards << " cards";
        screen.Destroy();
    }
}

TEST_F(WidgetsTest, LinesOfCardsShareATallPlace) {
    SceneObject& screen = Show(R"(
      <Object name="place" rect="center 0 0 210 10"><Grid cell="100 50" columns="2" spacing="10 10"/><CardGrid lines="2"/>
        <Object rect="center 0 0 1 1"/><Object rect="center 0 0 1 1"/><Object rect="center 0 0 1 1"/>
        <Object rect="center 0 0 1 1"/><Object rect="center 0 0 1 1"/></Object>)");
    SceneObject& place = *screen.FindByName("place");
    // Five cards in two columns need three lines. Less two gaps of 10, a height of 170 leaves 50
    // for each line and 200 leaves 60; at 900 a card stops at 80. Two cards need one line, yet the
    // height is shared out for two: (130 - 10) / 2 = 60.
    struct Case {
        float height;
        int cards;
        float card;
    } cases[] = {{170, 5, 50}, {200, 5, 60}, {900, 5, 80}, {130, 2, 60}};  // the last leaves a line free
    for (const Case& c : cases) {
        place.SetSize({210, c.height});
        for (int i = 0; i < place.ChildCount(); ++i) place.Child(i).SetActive(i < c.cards);
        Run(2);
        EXPECT_EQ(place.Child(0).Size(), (Vec2{100, c.card})) << c.height << " for " << c.cards;
    }
    screen.Destroy();
}

TEST_F(WidgetsTest, APictureLeavesNoGapInItsFrame) {
    Sprite drawn;
    drawn.size = {400, 300};
    SceneObject& screen = Show(R"(
      <Object name="frame" rect="center 0 0 10 10"><Object name="seen" rect="center 0 0 1 1"><Image/><FillsFrame focus="1"/></Object></Object>)");
    SceneObject& picture = *screen.FindByName("seen");
    picture.Get<Image>()->sprite = &drawn;
    // The larger of the two ratios counts: for 300 x 300 it is 300 / 300 = 1, for 800 x 300 it is
    // 800 / 400 = 2, hence 800 x 600. The centre then lies at (300 - 600) / 2 = -150, which puts
    // the top edge level with that of the frame.
    for (const auto& [frame, size] :
         {std::pair<Vec2, Vec2>{{300, 300}, {400, 300}}, {{800, 300}, {800, 600}}}) {
        picture.Parent()->SetSize(frame);
        Run();
        EXPECT_EQ(picture.Size(), size);
        EXPECT_EQ(picture.Position(), (Vec2{0, (frame.y - size.y) / 2})) << "its top stays in sight";
    }
    screen.Destroy();
}

TEST_F(WidgetsTest, AListInAPanelThatFitsItHasTheGapsOfTheWindowThatItGets) {
    Show(R"(
      <Object name="panel" rect="center 0 0 400 300">
        <Object name="window" rect="fill 0 20 0 20"><ScrollView content="#list"/><FitsScrollView panel="#panel" most="300"/>
          <Object name="list" rect="fill-top 0 0 0 180"><RecycledList scroll="#window" cell="#line" spacing="8"/></Object>
        </Object>
        <Object name="line" active="false" rect="center 0 0 300 50"/>
      </Object>)");
    Run(2);
    // The list is drawn 180 high and the window leaves 20 above and below it, so the panel shrinks
    // to 220.
    EXPECT_EQ(world.Find("panel")->Size().y, 220);
    At<RecycledList>("list").count = [] { return 9; };
    At<RecycledList>("list").Reload();
    Run(2);
    // Nine rows of 50 with gaps of 8 make 514, so the panel stops at its most of 300, while the
    // list keeps its full height for scrolling.
    EXPECT_EQ(world.Find("panel")->Size().y, 300);
    EXPECT_EQ(world.Find("list")->Size().y, 9 * 58 - 8);
}

TEST_F(WidgetsTest, ASwitchSoundsOnlyWhenItGoesOn) {
    Show("<Object name='s' base='Switch' icon='UI/sound' rect='center 0 0 94 98'/>");
    Tap({640, 360});
    EXPECT_EQ(Heard(), "click ");
    Run(30);
    Tap({640, 360});
    EXPECT_EQ(Heard(), "");
    EXPECT_FALSE(At<Toggle>("s").isOn);
}

TEST_F(WidgetsTest, BadgesFollowTheirCount) {
    Show(R"(
      <Object name="quest" base="Badge" type="Quest"/><Object name="shop" base="Badge" type="Shop"/>
      <Object name="facebook" base="Badge" type="Facebook"/>
      <Object><SharedBadgeUI go="#menu" listBadgeOfChildren="#quest;#shop;#facebook"/>
        <Object name="menu"/></Object>)");
    Run();
    // The cases build on each other. The sign on the menu follows the latest count posted for one
    // of its three children: Event is none of them and changes nothing, Shop 0 puts it out though
    // the quest badge still shows, and Facebook 1 lights it while that badge itself stays hidden.
    // A negative count hides like zero.
    struct Case {
        BadgeType type;
        int count;
        std::string shown;
    } cases[] = {{BadgeType::Quest, 3, "quest menu "},
                 {BadgeType::Event, 0, "quest menu "},
                 {BadgeType::Shop, 0, "quest "},
                 {BadgeType::Quest, -2, ""},
                 {BadgeType::Facebook, 1, "menu "}};
    for (const Case& c : cases) {
        NotificationCenter::DefaultCenter().PostNotificationBadge(c.type, c.count);
        std::string shown;
        for (const char* name : {"quest", "shop", "facebook"})
            if (At<BadgeUI>(name).IsActive()) shown += std::string(name) + " ";
        if (world.Find("menu")->IsActive()) shown += "menu ";
        EXPECT_EQ(shown, c.shown) << ToText(c.type) << " " << c.count;
    }
    // A hidden one rests; shown again it begins anew.
    auto& badge = At<BadgeUI>("quest");
    badge.UpdateBadge(true);
    Run(60);
    EXPECT_NEAR(badge.Go->Scale().x, 1.2f, 0.01f);
    badge.UpdateBadge(false);
    EXPECT_FALSE(Tween::IsRunning(*badge.Go));
    badge.UpdateBadge(true);
    EXPECT_NEAR(badge.Go->Scale().x, 1, 0.01f);
}

// Names its object after its entry, so that the test can find a row by its data and see which
// object is used again.
struct Row : BaseDataUI {
    static void Describe(Type<Row>& t) { t.Base<BaseDataUI>(); }
    void SetData(const Data& data, int index) override {
        BaseDataUI::SetData(data, index);
        Object().name = data.Get<std::string>();
    }
};

TEST_F(WidgetsTest, ListsGoToAnEntryAndReuseTheirRows) {
    SceneObject& screen = Show(R"(
      <Object name="list" rect="center 0 0 400 100">
        <ScrollView content="#content" isHorizontal="true" isVertical="false"/>
        <BaseScrollView/><BaseContentUI ScrollView="#list" itemTemplate="#row"/>
        <Object name="content" rect="left 0 0 1000 100"><Object name="row" active="false"/></Object>
      </Object>)");
    world.Find("row")->Add<Row>();
    auto& page = At<BaseContentUI>("list");
    page.SetData({"a", "b", "c"});
    SceneObject* first = world.Find("a");
    page.SetData({"d", "e"});
    EXPECT_EQ(first->name, "d");
    EXPECT_FALSE(world.Find("c")->IsActive());
    page.SetData({"1", "2", "3", "4", "5", "6", "7", "8", "9"});  // and the template: ten
    auto& list = At<BaseScrollView>("list");
    // With ten children, entry 5 lies at 5 / 10 = 0.5. An index below zero stops at the start, and
    // one past the end stops at 1.
    for (auto [index, place] : {std::pair{5, 0.5f}, {-3, 0.0f}, {12, 1.0f}}) {
        list.Scroll(index, 0.2f);
        Run(15);
        EXPECT_NEAR(list.ScrollRect().NormalizedPosition().x, place, 1e-4f) << index;
    }
    list.Scroll(7, 0);
    EXPECT_EQ(list.GetIndexCurrent(), 7);
    (void)screen;
}

TEST_F(WidgetsTest, ASwipeShowsTheNextEntryOrPage) {
    const std::string entries =
        "<Object rect='left 0 0 400 100'/><Object rect='left 400 0 400 100'/><Object rect='left 800 0 400 "
        "100'/>";
    for (const char* kind : {"SnapScrollView", "ScrollSnapRect"}) {
        SceneObject& screen = Show(
            "<Object name='list' rect='center 0 0 400 100'>"
            "<ScrollView content='#content' isHorizontal='true' isVertical='false'/><" +
            std::string(kind) + "/><Object name='content' rect='left 0 0 1200 100'>" + entries +
            "</Object></Object>");
        if (auto* pages = screen.GetInChildren<ScrollSnapRect>()) pages->TurnToPage(0);  // before its start
        Run();
        SceneObject& content = *world.Find("content");
        // Moves a finger by the given way in fifths, lifts it where it stopped, leaves 120 steps
        // to settle and tells where the middle entry is.
        auto swipe = [&](float way) {
            for (int i = 0; i <= 5; ++i) {
                Touches::Move(0, {640 + way * static_cast<float>(i) / 5, 360}, true);
                Run();
            }
            Touches::Move(0, {640 + way, 360}, false);
            Run(120);
            return std::round(content.Child(1).WorldPosition().x);
        };
        // The middle entry starts one width, 400, to the right. A swipe of 100 is enough to turn
        // to the next, so it comes to 0, and then to -400 when the third is in sight.
        EXPECT_EQ(swipe(-100), 0) << kind;
        EXPECT_EQ(swipe(-100), -400) << kind;
        EXPECT_EQ(swipe(-100), -400) << kind << ": the last one stays";
        EXPECT_EQ(swipe(100), 0) << kind;
        screen.Destroy();
    }
}

TEST_F(WidgetsTest, AMenuFoldsIntoItsArrow) {
    Show(R"(
      <Object name="menu" rect="center 0 0 500 100"><Grid columns="9"/>
        <DropdownAccordion bottomMenu="#menu" expandedMenu="#a" expandButton="#arrow" startValue="20" endValue="-80"/>
        <Object name="a" rect="center 0 0 80 80"/><Object name="arrow" rect="center 0 0 80 80"/>
      </Object>)");
    Run();
    auto& menu = At<DropdownAccordion>("menu");
    menu.OnClickExpandBottomMenu();
    // Entries stay in sight while the menu folds and are hidden towards the end. When it unfolds
    // they appear early, and progress still says MINIMIZED until the motion is over.
    Run(6);
    EXPECT_TRUE(world.Find("a")->IsActive());
    Run(12);
    EXPECT_FALSE(world.Find("a")->IsActive());
    EXPECT_EQ(At<Grid>("menu").spacing.x, -80);
    EXPECT_EQ(world.Find("arrow")->Rotation(), 180);
    menu.OnClickExpandBottomMenu();
    Run(3);
    EXPECT_TRUE(world.Find("a")->IsActive());
    EXPECT_EQ(menu.progress, EaseProgress::MINIMIZED);
    Run(15);
    EXPECT_EQ(menu.progress, EaseProgress::MAXIMIZED);
}

TEST_F(WidgetsTest, CountersFollowThePlayersRecord) {
    ResourceAmounts amounts;
    amounts.Ruby = 40;
    amounts.campaignEnergy = 9;
    amounts.secondsToEnergy = 61;
    // Reads a local by reference, so it has to be taken out again before the test ends.
    ResourceAmounts::Read = [&] { return amounts; };
    Show("<Object name='bar' base='ResourceBar' gem='true' energy='true' autoSkill='true'/>");
    auto text = [this](const char* pill) {
        return world.Find(pill)->FindByName("amount")->Get<Label>()->text;
    };
    Run();
    EXPECT_EQ(text("gem"), "40");
    EXPECT_EQ(text("energy"), "9 (00:01:01)");
    EXPECT_EQ(text("autoSkill"), "0");
    amounts.Ruby = 0.5f;
    amounts.secondsToEnergy = 0;
    amounts.hasAutoSkill = true;
    NotificationCenter::DefaultCenter().PostNotification(nullptr, "UpdateResource");
    Run(90);
    EXPECT_EQ(text("gem"), "0.5");
    EXPECT_EQ(text("energy"), "9");
    EXPECT_EQ(text("autoSkill"), LocalizeUtils::GetText("shop/infinite"));
    EXPECT_FALSE(world.Find("needs_network")->IsActive());
    // Below zero the time is left out, just as at 0, but the sign needs_network appears as well.
    amounts.secondsToEnergy = -1;
    NotificationCenter::DefaultCenter().PostNotification(nullptr, "UpdateResource");
    EXPECT_EQ(text("energy"), "9");
    EXPECT_TRUE(world.Find("needs_network")->IsActive());
    // A hidden bar does not follow the notification. It reads the record when it is shown again,
    // without a new one.
    world.Find("bar")->SetActive(false);
    amounts.Ruby = 7;
    NotificationCenter::DefaultCenter().PostNotification(nullptr, "UpdateResource");
    EXPECT_EQ(text("gem"), "0.5");
    world.Find("bar")->SetActive(true);
    EXPECT_EQ(text("gem"), "7");
    ResourceAmounts::Read = nullptr;
}

// Does nothing at the first load, so the test alone decides which screen comes.
struct MenuManager : SSSceneManager {
    static void Describe(Type<MenuManager>& t) { t.Base<SSSceneManager>(); }
    void OnFirstSceneLoad() override {}
};

TEST_F(WidgetsTest, ACounterThatGrowsKeepsThePictureThatItWasGiven) {
    Show("<Object name='purse' base='ResourcePill'/>");
    // The picture is changed after the pill was built. The second one, which lights up as 10 grows
    // to 20, has to take this sprite and not the template's.
    const Sprite* candy = At<Image>("icon").sprite = Sprite::Find("UI/gift");
    At<Label>("amount").SetText("10");
    Run();
    At<Label>("amount").SetText("20");
    Run();
    EXPECT_TRUE(At<Image>("lit_icon").IsActive());
    EXPECT_EQ(At<Image>("lit_icon").sprite, candy);
}

TEST_F(WidgetsTest, TheNameBelowASignFadesUnderAPopup) {
    SceneObject& map = Show("<Object name='door' base='ButtonRound' text='Dungeon'/>");
    PausedMotions::scenes = {&map};
    Run(20);
    EXPECT_EQ(At<Label>("label").color.a, 0);
    PausedMotions::scenes.clear();
    Run(20);
    EXPECT_EQ(At<Label>("label").color.a, 1);
}

TEST_F(WidgetsTest, AllLettersOnAButtonTakeItsNewColour) {
    Show("<Object name='b' base='ButtonGreen'><Object name='price'><Label outline='0.1'/></Object></Object>");
    // One label comes with the template and the other was added inside it; both must take the new
    // outline.
    ButtonLook::Dress(At<Button>("b").Object(), "ButtonRed");
    EXPECT_EQ(At<Label>("price").outlineColor, Color::FromHex(0x5A1230));
    EXPECT_EQ(At<Label>("label").outlineColor, Color::FromHex(0x5A1230));
}

TEST_F(WidgetsTest, ACopiedButtonForAVideoHasOneSign) {
    Show("<Object name='b' base='Shop/VideoButton' rect='center 0 0 200 80'/>");
    SceneObject& button = *world.Root().FindByName("b");
    const std::string words = button.GetInChildren<Label>()->Text();
    // Makes sure that there is a sign at all. The copied button's words hold it already, so a copy
    // that added its own would differ from the original.
    EXPECT_NE(words.find("<sprite="), words.npos);
    const SceneObject& copy = button.Instantiate(*button.Parent());
    Run(2);
    EXPECT_EQ(copy.GetInChildren<Label>()->Text(), words);
}

TEST_F(WidgetsTest, ATouchOnAMenuLeavesAMarkThatIsUsedAgain) {
    // The test needs scenes of its own, so the content moves to a temporary folder, named by
    // process id to keep parallel runs apart. The old path is kept and put back at the end.
    const std::string folder =
        std::exchange(Content::folder, testing::TempDir() + "/widgets_test" + std::to_string(getpid()));
    std::filesystem::create_directories(Content::folder + "/scenes");
    std::filesystem::copy(
        folder + "/templates", Content::folder + "/templates",
        std::filesystem::copy_options::recursive | std::filesystem::copy_options::overwrite_existing);
    std::filesystem::copy(folder + "/scenes/LoadingScene.xml", Content::folder + "/scenes",
                          std::filesystem::copy_options::overwrite_existing);
    // Bare screens without children, so that a child counted later is a mark.
    for (const char* name : {"WorldMap", "GamePlay"})
        std::ofstream(Content::folder + "/scenes/" + name + ".xml") << "<Object><Canvas/></Object>";
    SceneObject model("mark");
    model.Add<TouchRing>().deathTimer = 0.25f;
    auto& scenes = world.Create("RootScene").Add<MenuManager>();
    SceneObject& touches = scenes.Object().AddChild("touches");
    touches.Add<TouchEffect>().effectTouch = &model;
    Run();
    scenes.HideLoading();
    scenes.Screen("WorldMap");
    Run();
    SceneObject& map = *scenes.GetRoot("WorldMap");
    // The point lies 100 to the right of the centre and 100 above it. The second touch comes while
    // the first mark still lives its 0.25 s, so there have to be two.
    Tap({740, 260});
    Run(2);
    Tap({740, 260});
    Run();
    ASSERT_EQ(map.ChildCount(), 2);
    EXPECT_EQ(map.Child(0).WorldPosition(), (Vec2{100, 100}));
    // Marks whose time is up wait under touches, and the next touch takes one from there instead
    // of making a third.
    Run(20);
    EXPECT_EQ(map.ChildCount(), 0);
    EXPECT_EQ(touches.ChildCount(), 2);
    Tap({740, 260});
    Run();
    EXPECT_EQ(map.ChildCount(), 1);
    EXPECT_EQ(touches.ChildCount(), 1);
    map.SetActive(false);  // with its mark, which then is gone for good
    EXPECT_EQ(map.ChildCount(), 0);
    scenes.Screen("GamePlay");
    Run();
    Tap({740, 260});
    Run();
    EXPECT_EQ(scenes.GetRoot("GamePlay")->ChildCount(), 0);
    Content::folder = folder;
}

TEST_F(WidgetsTest, SpriteSetsAnswerForWhatTheyLack) {
    Sprite off, on;
    SOSprite looks{{&off, &on}};
    // True picks the second sprite and 0 the first. An index past the end gives the last one, an
    // empty set gives null, and a type without a frame of its own gets the default.
    EXPECT_EQ(looks.GetSprite(true), &on);
    EXPECT_EQ(looks.GetSprite(0), &off);
    EXPECT_EQ(looks.GetSprite(7), &on);
    EXPECT_EQ(SOSprite{}.GetSprite(false), nullptr);
    SOSpriteFrameItemType frames;
    frames._frameDefault = &off;
    frames._spriteFrameItem[ItemType::Hero] = &on;
    EXPECT_EQ(frames.GetSprite(ItemType::Hero), &on);
    EXPECT_EQ(frames.GetSprite(ItemType::Rune), &off);
}

}  // namespace
