/*
 * Shows rewards of many kinds in the slots of a RewardRow template and checks which layout,
 * number, border and picture come out. A slot picks its layout type from the data it is given, or
 * takes the one named in ShowAs, and the row's list spreads a vector of things over its slots.
 * Errors sent to the log are gathered during each test, since a slot reports unsuitable data
 * there.
 */
#include "rewards/item_view.h"

#include <gtest/gtest.h>

#include "data/records/shop.h"
#include "engine/scene/scene_file.h"
#include "player/new_player_test.h"
#include "shop/views/item_layouts.h"

namespace {

struct ItemViewTest : NewPlayerTest {
    std::string logged;
    SceneObject* row = nullptr;

    void SetUp() override {
        NewPlayerTest::SetUp();
        SceneObject& screen = world.Create("Screen");
        screen.Add<Canvas>();
        row = &FindTemplate("RewardRow")->Instantiate(screen);
        // The listener is global and holds this fixture, so TearDown must clear it before the
        // fixture goes.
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
    BaseUser::Instance().ProgressData.GetHeroItem(4)->level = 7;
    // For heroes the number is a level: 1 for a plain one, 20 from the item type, 12 from the
    // gift, 7 from the player's own hero. Elsewhere it is the quantity, left empty for things such
    // as skins and for a power with quantity 0.
    struct Case {
        Data item;
        ItemViewType type;
        const char* number;
    } cases[] = {
        {BaseItem(4, 1, ItemType::Hero), ItemViewType::HERO, "1"},
        {BaseItem(4, 1, ItemType::HeroLevel20), ItemViewType::HERO, "20"},
        {GiftItem(4, 1, ItemType::Hero, 0, 12), ItemViewType::HERO, "12"},
        {*BaseUser::Instance().ProgressData.GetHeroItem(4), ItemViewType::HERO, "7"},
        {BaseItem(0, 50, ItemType::Ruby), ItemViewType::BASIC_EVENT_ICON, "50"},
        {BaseItem(1, 0, ItemType::Power), ItemViewType::BASIC_EVENT_ICON, ""},
        {BaseItem(0, 3, ItemType::HalloweenEnergy), ItemViewType::BASIC_EVENT_ICON, "3"},
        {BaseItem(7, 1, ItemType::UnlockTowerPurple), ItemViewType::BASIC_EVENT_ICON, ""},
        {BaseItem(23, 1, ItemType::CustomItem), ItemViewType::SELECTED, ""},
        {BaseItem(0, 1, ItemType::LuciusSkinDragon), ItemViewType::SKIN_ICON, ""},
        {SkinItem(2, 1, ItemType::SkinHero, 2), ItemViewType::SKIN_ICON, ""},
        {BaseItem(2, 5, ItemType::PieceHero), ItemViewType::PIECE_HERO, "5"},
        {HeroPieceItem(2, 6, ItemType::PieceHero), ItemViewType::SELECT_PIECE_HERO, "6"},
        {BaseData::Instance().GetTableRow<TableKind::ShopUnlockHero>(4), ItemViewType::HERO, "1"},
    };
    ItemViewUI& slot = Slot(0);
    for (const Case& c : cases) {
        // The type and the layout must both be read before SetData. A slot keeps its layout while
        // the type stays the same, as over the first four cases, and swaps it when the type
        // changes, as from hero to ruby.
        const bool isSame = slot.GetItemViewType() == c.type;
        const Ref<IItemView> before = Layout(slot);
        slot.SetData(c.item);
        EXPECT_EQ(slot.GetItemViewType(), c.type) << "case " << &c - cases;
        EXPECT_EQ(slot.Object().FindByName("number")->Get<Label>()->Text(), c.number)
            << "case " << &c - cases;
        EXPECT_EQ(before.Get() == Layout(slot), isSame) << "case " << &c - cases;
    }
    slot.SetData(RuneItem(3, 1, 4, 7));
    EXPECT_EQ(slot.GetItemViewType(), ItemViewType::RUNE);
    EXPECT_EQ(slot.Object().FindByName("level")->Get<Label>()->Text(), "+7");
    slot.ShowAs("Sold out", ItemViewType::ONCE_TEXT);
    EXPECT_EQ(slot.Object().FindByName("words")->Get<Label>()->Text(), "Sold out");
    EXPECT_EQ(logged, "");
    // A bare string names no type, so the slot falls to NONE and logs an error. The check for an
    // empty log has to come before this.
    slot.SetData("Sold out");
    EXPECT_EQ(slot.GetItemViewType(), ItemViewType::NONE);
    EXPECT_NE(logged, "");
}

TEST_F(ItemViewTest, NoLayoutFailsOnWhatItIsNotMadeFor) {
    auto& list = *row->Get<ListItemViewUI>();
    const std::vector<Data> things{5, "words", RuneItem(3, 1, 4, 7), Data()};
    // Goes through the names of the enum, so a newly named type is tried as well, with a number,
    // words, a rune and an empty Data.
    for (const auto& kind : NamesOf(ItemViewType{}).Entries())
        EXPECT_NO_THROW(list.ShowAs(things, static_cast<ItemViewType>(kind.value))) << kind.name;
}

TEST_F(ItemViewTest, EventsShowHeapsAndBorders) {
    auto show = [this](auto& layout, const BaseItem& item) {
        // Gives the layout the parts that it fills. The border starts hidden, so finding it shown
        // means that SetData did it.
        layout.img = &layout.Object().template Add<Image>();
        layout.quantityLb = &row->AddChild("number").Add<Label>();
        layout.border = &row->AddChild("border");
        layout.border->SetActive(false);
        layout.SetData(item, true, false, "");
        return std::pair(layout.border->IsSelfActive(), layout.Object().Size().x);
    };
    const BaseItem pack(6, 1, ItemType::CustomItem), rune(4, 1, ItemType::CustomItem);
    auto fresh = [this]() -> SceneObject& { return row->AddChild("layout"); };
    EXPECT_EQ(show(fresh().Add<ItemUIExchangeXmas>(), pack), std::pair(false, 95.0f));
    EXPECT_EQ(show(fresh().Add<ItemUIExchangeXmas>(), rune), std::pair(true, 50.0f));
    EXPECT_EQ(show(fresh().Add<ItemUIXmas>(), pack), std::pair(true, 35.0f));
    EXPECT_EQ(show(fresh().Add<ItemUIXmas>(), {0, 1, ItemType::Topaz}), std::pair(false, 45.0f));
    EXPECT_EQ(show(fresh().Add<CustomItemUIExchange>(), {0, 1, ItemType::GaleSkin}), std::pair(true, 50.0f));

    auto& heaps = fresh().Add<CustomItemTypeBaseItemUI>();
    // The quantities sit on both sides of a step: the picture changes between 4 and 5 for New
    // Year, and at both 100 and 101 for Christmas.
    const std::tuple<ItemType, int, std::string> cases[] = {
        {ItemType::NewYearCurrency, 4, "newyear"},       {ItemType::NewYearCurrency, 5, "newyear_30_50"},
        {ItemType::NewYearCurrency, 100, "newyear_100"}, {ItemType::ChristmasCurrency, 99, "christmas"},
        {ItemType::ChristmasCurrency, 100, "snow_100"},  {ItemType::ChristmasCurrency, 101, "snow_200"}};
    for (const auto& [type, quantity, picture] : cases) {
        show(heaps, {0, quantity, type});
        EXPECT_EQ(heaps.img->sprite, Sprite::Find("EventsIcons/icon_" + picture)) << picture;
    }
}

TEST_F(ItemViewTest, ARowGrowsAndHidesWhatIsLeftOver) {
    const std::vector<BaseItem> gifts{
        {4, 1, ItemType::Hero}, {0, 50, ItemType::Ruby}, {1, 2, ItemType::Power}};
    auto& list = *row->Get<ListItemViewUI>();
    list.SetData(gifts);
    ASSERT_EQ(row->ChildCount(), 4);  // with the model
    // A new slot shows its own thing and nothing of the one that it was copied from.
    EXPECT_EQ(Slot(2).Object().FindByName("card"), nullptr);
    // A single thing takes Child(1), so the things start after the model at Child(0), and a slot
    // left over from the three gifts is hidden.
    list.SetData(std::vector<BaseItem>{{0, 7, ItemType::Topaz}});
    EXPECT_TRUE(row->Child(1).IsActive());
    EXPECT_FALSE(row->Child(2).IsActive());
    // An empty list hides the row itself, and the next list with things in it must show the row
    // again.
    list.SetData(std::vector<BaseItem>{});
    EXPECT_FALSE(row->IsActive());
    list.ShowAs(gifts, ItemViewType::BASE_IMAGE_QUANTITY_MINI);
    EXPECT_TRUE(row->IsActive());
}

}  // namespace
