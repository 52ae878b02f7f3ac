/*
 * Checks how one reward slot picks a layout and a number for the item it is given, and how a row
 * of slots grows and shrinks with its list. The fixture builds a row from its template under a
 * canvas and gathers error lines from the log in a string. The tests feed items to the slots, then
 * look up labels and layout objects by name to see what is shown.
 */
#include "shop/views/item_view.h"

#include <gtest/gtest.h>

#include "engine/scene/scene_file.h"
#include "player/new_player_test.h"

namespace {

struct ItemViewTest : NewPlayerTest {
    std::string logged;
    SceneObject* row = nullptr;

    void SetUp() override {
        NewPlayerTest::SetUp();
        SceneObject& screen = world.Create("Screen");
        screen.Add<Canvas>();
        row = &FindTemplate("RewardRow")->Instantiate(screen);
        // The listener captures this fixture, so TearDown has to clear it before the fixture is
        // gone.
        Log::listener = [this](Log::Level level, std::string_view line) {
            if (level == Log::Level::Error) logged += line;
        };
    }
    void TearDown() override {
        Log::listener = nullptr;
        NewPlayerTest::TearDown();
    }
    ItemViewUI& Slot(int i) { return *row->Child(i).Get<ItemViewUI>(); }
    static IItemView* Layout(const ItemViewUI& slot) { return slot.Object().GetInChildren<IItemView>(); }
};

TEST_F(ItemViewTest, ASlotTakesTheLayoutOfWhatItShows) {
    // The number is not always the quantity: HeroLevel20 shows 20 for a quantity of 1, and a
    // quantity of 0 leaves the label empty.
    struct Case {
        BaseItem item;
        ItemViewType type;
        const char* number;
    } cases[] = {
        {{4, 1, ItemType::Hero}, ItemViewType::HERO, "1"},
        {{4, 1, ItemType::HeroLevel20}, ItemViewType::HERO, "20"},
        {{0, 50, ItemType::Ruby}, ItemViewType::BASIC_EVENT_ICON, "50"},
        {{1, 0, ItemType::Power}, ItemViewType::BASIC_EVENT_ICON, ""},
        {{0, 1, ItemType::LuciusSkinDragon}, ItemViewType::SKIN_ICON, "1"},
        {{2, 5, ItemType::PieceHero}, ItemViewType::PIECE_HERO, "5"},
    };
    ItemViewUI& slot = Slot(0);
    for (const Case& c : cases) {
        // Both values must be read before SetData changes the slot. Going from Hero to HeroLevel20
        // keeps the type HERO and must keep the same layout object; going on to Ruby must replace
        // it.
        const bool isSame = slot.GetItemViewType() == c.type;
        const Ref<IItemView> before = Layout(slot);
        slot.SetData(c.item);
        EXPECT_EQ(slot.GetItemViewType(), c.type) << ToText(c.item.type);
        EXPECT_EQ(slot.Object().FindByName("number")->Get<Label>()->Text(), c.number) << ToText(c.item.type);
        EXPECT_EQ(before.Get() == Layout(slot), isSame) << ToText(c.item.type);
    }
    slot.SetData(RuneItem(3, 1, 4, 7));
    EXPECT_EQ(slot.GetItemViewType(), ItemViewType::RUNE);
    EXPECT_EQ(slot.Object().FindByName("level_number")->Get<Label>()->Text(), "7");
    slot.SyncData("Sold out", ItemViewType::ONCE_TEXT);
    EXPECT_EQ(slot.Object().FindByName("words")->Get<Label>()->Text(), "Sold out");
    // Checked here because the next call is meant to log an error: words without a layout type
    // leave the slot at NONE.
    EXPECT_EQ(logged, "");
    slot.SetData("Sold out");
    EXPECT_EQ(slot.GetItemViewType(), ItemViewType::NONE);
    EXPECT_NE(logged, "");
}

TEST_F(ItemViewTest, ARowGrowsAndHidesWhatIsLeftOver) {
    const std::vector<BaseItem> gifts{
        {4, 1, ItemType::Hero}, {0, 50, ItemType::Ruby}, {1, 2, ItemType::Power}};
    auto& list = *row->Get<ListItemViewUI>();
    list.SetData(gifts);
    ASSERT_EQ(row->ChildCount(), 4);  // with the model
    // A new slot shows its own thing and nothing of the one that it was copied from.
    EXPECT_EQ(Slot(2).Object().FindByName("card"), nullptr);
    // The model is child 0, so gift k sits at child k + 1. One gift after three leaves child 1
    // active, while child 2 stays in the row but hidden.
    list.SetData(std::vector<BaseItem>{{0, 7, ItemType::Topaz}});
    EXPECT_TRUE(row->Child(1).IsActive());
    EXPECT_FALSE(row->Child(2).IsActive());
    list.SetData(std::vector<BaseItem>{});
    EXPECT_FALSE(row->IsActive());
}

}  // namespace
