/*
 * Builds tab bars and a list from scene text, works them by touch or by code, and checks what is
 * shown, which tab is active and what the listeners are told. A tab is known by its index, which
 * is not its place in the row, and many checks hang on that difference. The last test is about
 * Fill, which reuses the entries of a list.
 */
#include "framework/widgets/tab_bar.h"

#include "engine/screen_test.h"
#include "framework/widgets/growing_list.h"

namespace {

struct TabBarTest : ScreenTest {
    Ref<TabBar> bar;
    std::string told;

    // The tabs 7, 3 and 5, from left to right.
    void Make(const std::string& options) {
        std::string tabs;
        int left = 0;
        for (std::string n : {"7", "3", "5"})
            tabs += "<Object name='page" + n + "'/><Object name='tab" + n + "' rect='top-left " +
                    std::to_string(200 * left++) +
                    " 0 200 100'><Image/><Button/><TabButton click='OnTabClicked'/>" + "<TabBarTab index='" +
                    n + "' contentContainer='#page" + n + "'/><Object><Label/></Object></Object>";
        bar = Show("<Object rect='fill 0 0 0 0'><TabBar initialIndex='3' " + options + "/>" + tabs +
                   "</Object>")
                  .GetInChildren<TabBar>();
        // Added once the bar is shown, so the opening of the first tab is not among what is told.
        bar->OnTabClickedListeners += {nullptr, "told", [this](int index) { told += std::to_string(index); }};
    }
    // Takes the start of a name, "page" or "tab", and gives the numbers of those switched on from
    // left to right. An empty string means that none is.
    std::string Shown(const std::string& what) {
        std::string shown;
        for (std::string n : {"7", "3", "5"})
            if (bar->Object().FindByName(what + n)->IsSelfActive()) shown += n;
        return shown;
    }
};

TEST_F(TabBarTest, ATouchTellsOnlyOfAChangeButCodeAlwaysTells) {
    Make("");
    EXPECT_EQ(Shown("page"), "3");
    // Each tab is 200 wide, so 300 falls on tab 3, which is open already and not told. 500 falls
    // on tab 5, told once, as the second touch there changes nothing.
    for (float x : {300.0f, 500.0f, 500.0f}) Tap({x, 50}), Run(5);
    EXPECT_EQ(told, "5");
    bar->SetSelected(5);
    EXPECT_EQ(told, "55");
    Run(20);
    EXPECT_NEAR(world.Find("tab5")->Scale().x, 1, 1e-4f) << "after two touches within one wobble";

    bar->SetSelected(0);  // a place, not an index
    EXPECT_EQ(Shown("page"), "");
    // No tab has the index 0: the pages close, but activeIndex stays and nobody is told.
    EXPECT_EQ(bar->activeIndex, 5);
    // After this a touch on tab 5 counts as a change again, which adds the third 5.
    bar->Deselect();
    Tap({500, 50});
    EXPECT_EQ(told, "555");
}

TEST_F(TabBarTest, AHiddenTabCannotBeOpenedAndComesBackInItsPlace) {
    Make("listIndexTabHide='7'");
    bar->AddTabHide(3);
    // Hiding does not count up: a single RemoveTabHide undoes both calls.
    bar->AddTabHide(3);
    bar->SetSelected(7);
    EXPECT_EQ(Shown("tab"), "5");
    // The hidden 7 was refused, and 3 stays the active index although its tab is hidden too.
    EXPECT_EQ(bar->activeIndex, 3);
    bar->RemoveTabHide(3);
    bar->SetSelected(3);
    EXPECT_EQ(Shown("tab"), "35");
    // The list holds only the tabs that show, so with 7 hidden the returned 3 is in front of 5.
    EXPECT_EQ(bar->tabs.front()->index, 3);
    EXPECT_EQ(told, "3");
}

// The labels of a bar share one size, the one at which the longest word fits. It is worked out
// again when a word changes and can grow back: below 25 with "Rhododendron", 26 with "Elm".
TEST_F(TabBarTest, TheLongestWordDecidesHowLargeAllAre) {
    Show(R"(<Object rect='fill 0 0 0 0'><TabBar/>
      <Object name='short' base='Tab' rect='top-left 0 0 160 68' text='Oak' index='0'/>
      <Object name='long' base='Tab' rect='top-left 170 0 160 68' text='Rhododendron' index='1'/></Object>)");
    Run(2);
    auto closed = [&](const char* tab) { return world.Find(tab)->FindByName("wordOff")->Get<Label>(); };
    EXPECT_LT(closed("long")->size, 25);
    EXPECT_EQ(closed("short")->size, closed("long")->size);
    EXPECT_LE(closed("long")->PreferredSize().x, closed("long")->Object().Size().x);
    world.Find("long")->ForEach<Label>([](Label& word) { word.SetText("Elm"); }, true);
    Run();
    EXPECT_EQ(closed("short")->size, 26);
}

TEST_F(TabBarTest, TheFirstLookThatFitsWins) {
    // FF0000 has no green, so a green part of 0 in a picture or text below shows that the active
    // colour was applied.
    const std::string sprites =
        " imgsButton='UI/tab_on;UI/tab_off' colorActive='FF0000' colorTextActive='FF0000'";
    const std::pair<std::string, std::string> cases[] = {
        {"isScale='true'", "scale"},
        {"isScale='true' isChangeTabColor='true'" + sprites, "sprite scale"},
        {"isChangeTabColor='true' isChangeImg='true'" + sprites, "tint text"},
        {"isChangeImg='true' isChangeColorText='true'" + sprites, "sprite text"},
        {"isChangeImg='true'" + sprites, "sprite"},
        {"isChangeColorText='true'" + sprites, "text"},
        {sprites, ""},  // these only give the first look
    };
    for (const auto& [options, expected] : cases) {
        Make(options);
        bar->SetSelected(7);
        // The leftmost tab is the 7 that was just selected.
        const TabBarTab& tab = *bar->tabs[0];
        std::vector<std::string> changed;
        if (tab.img->sprite == Sprite::Find("UI/tab_on")) changed.push_back("sprite");
        if (tab.img->color.g == 0) changed.push_back("tint");
        if (tab.text->color.g == 0) changed.push_back("text");
        if (tab.Object().Scale().x > 1) changed.push_back("scale");
        EXPECT_EQ(Join(changed, " "), expected) << options;
    }
    // In the last case no switch is set, so looks are given once and then left: tab 3, open at the
    // start, keeps the active picture although 7 is selected now.
    EXPECT_EQ(bar->tabs[1]->img->sprite, Sprite::Find("UI/tab_on"));
}

using GrowingListTest = ScreenTest;

TEST_F(GrowingListTest, NewEntriesAreUntouchedAndOldOnesLiveOn) {
    SceneObject& list = Show("<Object name='list'><Object><Label text='-'/></Object></Object>").Child(0);
    // The item is added to the text and not put in its place, so whatever an entry held before
    // stays visible.
    auto append = [&](std::vector<std::string> items) {
        return Fill<Label>(list, items, [](Label& label, const std::string& item) { label.text += item; });
    };
    auto shown = [&] {
        std::string all;
        list.ForEach<Label>([&](Label& label) { all += label.text; });
        return all;
    };
    append({"a"});
    const auto two = append({"b", "c"});
    // The first entry was used again, "-a" and then "b". The second was new and came from the
    // untouched pattern "-", not from the filled entry.
    EXPECT_EQ(shown(), "-ab-c");
    append({});
    EXPECT_EQ(shown(), "");
    // The empty fill only hid the entries: the same two labels come back.
    EXPECT_EQ(append({"d", "e"}), two);
}

}  // namespace
