// Whatever is for sale, bought where a player buys it.
#include "cloud/player_cloud.h"
#include "cloud/rankings/season_rankings.h"
#include "data/data_storage.h"
#include "data/data_utils.h"
#include "data/records/plans.h"
#include "events/period_bundles.h"
#include "framework/scene/scene_manager.h"
#include "framework/scene/scene_utils.h"
#include "holdings.h"
#include "home/title_test.h"
#include "home/world_map.h"
#include "progression/heroes/hero_scene.h"
#include "rewards/gift_popup.h"
#include "rewards/gifts.h"
#include "rewards/item_view.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "shop/offers/hero_offers.h"
#include "shop/offers/hero_picker.h"
#include "shop/offers/offer_sheet.h"
#include "shop/screen/shop_pages.h"
#include "shop/store/shop_service.h"

namespace {

// What the screen promises, and for what.
struct AddToNextBurst {
    // Everything the screen shows for the money, with the points included as a gift of type
    // Mileage.
    std::vector<GiftItem> gifts;
    std::string price;
    // Presses the button it was read from, so it can be used only while that screen stands, but
    // more than once.
    std::function<void()> touch;
};

struct Sale {
    const ShopItemData* row;
    // Goes to where it is sold; nothing when it cannot be bought there.
    std::function<std::optional<AddToNextBurst>()> find;
    // Whether it must be on offer again on the day after it was bought.
    bool isRepeated = false;
    // Paid with the row's itemBuyType out of the player's own holdings, and not through the store.
    bool isPaidInGame = false;
};

// Things of which a second one would be worthless: heroes, purple towers and looks.
bool IsOwnedOnce(const GiftItem& gift) {
    return gift.type == ItemType::Hero || gift.type == ItemType::UnlockTowerPurple ||
           IsTypeHeroSkin(gift.type);
}

struct EveryProductTest : TitleTest {
    using Found = std::optional<AddToNextBurst>;
    // Filled by the Add methods and worked off by BuyAll(). The finders run long after they are
    // made and keep the row's address, so the tables must not be loaded anew in between.
    std::vector<Sale> sales;

    void Begin() {
        OpenQuietMap();
        Do("set store confirm\nwait 1\ngrant UnlockMapTo 40 3");
        // A newcomer wins Zivado, and cannot buy her.
        User().EventData.eventRookieRushData.Reset();
        User().EventData.eventRookieRushData.StartRookieClock(0);
    }
    static BaseUser& User() { return BaseUser::Instance(); }
    static SSSceneManager& Scenes() { return SSSceneManager::Instance(); }
    // Asked afresh each time, because it changes with every popup that opens or closes.
    static SceneObject& Top() { return *Scenes().GetRoot(Scenes().GetCurrentScreen()); }
    static const auto& Rows(TableKind table) {
        return BaseData::Instance().GetTableRows<ShopItemData>(table);
    }
    void GoHome() {
        // Gives up after five screens, so one that does not close cannot keep the test here for
        // ever.
        for (int open = 0; open < 5 && Top().name != "WorldMap"; ++open) Do("back\nwait 1");
    }

    // ---- reading the screen ----

    static std::string Text(SceneObject& in, const char* name) {
        SceneObject* object = in.FindByName(name);
        const Label* label = object && object->IsActive() ? object->GetInChildren<Label>() : nullptr;
        // A missing, hidden or empty label reads as "0", so Number() can turn it into a number
        // without asking first.
        return label && !label->Text().empty() ? label->Text() : "0";
    }
    static int Number(SceneObject& in, const char* name) {
        // Takes out the commas, as stoi would stop at the first one and read "1,200" as 1.
        return std::stoi(ReplaceAll(Text(in, name), ",", ""));
    }
    static GiftItem Points(SceneObject& in, const char* name) {
        return {0, Number(in, name), ItemType::Mileage};
    }
    static std::vector<GiftItem> GiftsIn(SceneObject& list) {
        std::vector<GiftItem> gifts;
        list.ForEach<ItemViewUI>([&](ItemViewUI& view) { gifts.push_back(*GiftOf(view.GetData())); });
        return gifts;
    }
    static Found ByButton(SceneObject& in, const char* name, std::vector<GiftItem> gifts) {
        SceneObject& button = *in.FindByName(name);
        // A hidden or locked button is how the screen says that something is not for sale, and the
        // finders pass that on as an empty result.
        if (!button.IsActive() || !button.Get<Button>()->isInteractable) return {};
        return AddToNextBurst{std::move(gifts), Text(button, "label"),
                              [&button] { button.Get<Button>()->OnClick(); }};
    }

    // The popup on top, after he has made its choices.
    Found ReadPopup(const ShopItemData& row) {
        // Two popups have their own layout and are read by name; the others are expected to hold
        // an OfferSheet.
        SceneObject& popup = Top();
        if (popup.name == "UnlockDragonTowerScene")
            return ByButton(popup, "buy", {row, Points(popup, "vip")});
        if (popup.name == "PlansScene")
            return ByButton(
                popup, "buy",
                {{0, row.id < 2 ? Number(*popup.FindByName("at_once"), "sum") : 0, ItemType::Ruby},
                 Points(popup, "vip")});
        // Read before the choices are made; each open choice is then replaced by what was picked
        // for it.
        std::vector<GiftItem> gifts = GiftsIn(*popup.Get<OfferSheet>()->scrollView->content);
        for (size_t i = 0; i < gifts.size(); ++i) {
            if (!RewardUtils::IsPlayersChoice(gifts[i])) continue;
            // Buying with a choice still open must bring a notice and not a purchase.
            Do("tap buy\nuntil NotifyPopupScene 2\nuntil not NotifyPopupScene\nwait 1");
            Do("tap choose\nuntil SelectItemPopupScene\nwait 1");
            // Takes the third choice and names it "wanted", which gives the tap command something
            // to find.
            SceneObject& choice = Top().FindByName("choices")->Child(2);
            gifts[i] = GiftsIn(choice).at(0);
            choice.name = "wanted";
            Do("tap wanted\nwait 1");
        }
        Found found = ByButton(popup, "buy", gifts);
        // With this gift the button does not buy yet but leads on to a screen where the heroes are
        // picked.
        if (!found || gifts[0].type != ItemType::HeroSelectedSpecial) return found;
        Do("tap buy\nwait 1");
        // The first gift only stands for the choice, so the two heroes picked here take its place
        // in the promise.
        gifts.erase(gifts.begin());
        for (int hero : {6, 9}) {
            Top().GetInChildren<SelectedHeroUI>()->HandleOnSelect(hero);
            gifts.emplace_back(hero, 1, ItemType::Hero);
        }
        return ByButton(Top(), "buy", gifts);
    }

    // ---- the places that sell ----

    void AddPage(int group, int page, TableKind table, size_t from = 0, size_t count = 99) {
        // from and count allow one table to be split over two pages; a count beyond its end is
        // harmless.
        for (size_t i = from; i < Rows(table).size() && i < from + count; ++i) {
            const ShopItemData* row = Rows(table)[i];
            auto find = [=, this]() -> Found {
                SceneUtils::GoToShop(group, page);
                Do("until ShopScene\nwait 1");
                // Compares the address of the row and not its id, since ids start anew in each
                // table. No such card means that it is not sold here.
                for (const auto& card : Top().GetInChildren<ShopPage>()->listItemUI)
                    if (card->GetData() == row) return ReadCard(card->Object(), *row, table);
                return {};
            };
            // These keep running after the day they were bought, so they are not expected to be
            // for sale on the next.
            const bool runsOn = table == TableKind::ShopPlan || table == TableKind::ShopAutoBundle;
            sales.push_back({row, find,
                             row->IsInStore() ? row->IsConsumable() && !runsOn : row->type != ItemType::Hero,
                             !row->IsInStore()});
        }
    }
    Found ReadCard(SceneObject& card, const ShopItemData& row, TableKind table) {
        const bool isTower = row.type == ItemType::UnlockTowerPurple;
        // The first four towers are bought on the card itself; the later ones open a popup with
        // "unlock".
        if (isTower && row.id < 4) return ByButton(card, "purchase", {row, Points(card, "points_given")});
        // The bonus is part of what is given: 100 with a bonus of 20 has to bring 120.
        const int amount = Number(card, "amount") + Number(card, "bonus");
        const GiftItem thing(row.id, std::max(amount, 1), row.type);  // a single one has no number
        const Found found = ByButton(card, isTower ? "unlock" : "buy", {thing, Points(card, "vip")});
        // For these the card's button opens a popup, and what that popup lists is the promise to
        // be kept.
        const bool leadsOn =
            isTower || table == TableKind::ShopPlan || dynamic_cast<const SaleBundleItemData*>(&row);
        if (!found || !leadsOn) return found;
        found->touch();
        Do("wait 1");
        const Found offer = ReadPopup(row);
        if (offer) {
            // The price on the card and the one in the popup must be the same text.
            EXPECT_EQ(card.Get<ShopItemUI>()->lbOfferPrice->Text(), offer->price);
        }
        return offer;
    }

    void AddOffer(const ShopItemData* row, const char* button, std::string tab = "") {
        auto find = [=, this]() -> Found {
            // A look is offered to those who have its hero, and Buy() has just locked all but the
            // first few.
            if (row->type == ItemType::HeroSkinOffer) Do("grant Hero " + std::to_string(row->id) + " 1");
            // The signs on the map have to follow the player's data, which Buy() changed without
            // leaving the map.
            Top().GetInChildren<WorldMapScene>()->RefreshSigns();
            SceneObject* sign = button ? Top().FindByName(button) : nullptr;
            if (button && !sign->IsActive()) return {};
            // The promotion has no sign on the map, so a null button opens its popup directly.
            button ? sign->Get<Button>()->OnClick() : Scenes().PopUp("ShopPromotionScene");
            Do("wait 1");
            if (tab.empty()) return ReadPopup(*row);
            // A hidden tab means that this one offer is gone while others in the popup may still
            // stand.
            if (!Top().FindByName(tab)->IsActive()) return {};
            Do("tap " + tab);
            return ReadPopup(*row);
        };
        sales.push_back({row, find});
    }

    void AddHero(const ShopItemData* row, bool isPaidInGame) {
        auto find = [=, this]() -> Found {
            Do("tap BtnMenuHero\nuntil HeroScene\nwait 0.5");
            Top().GetInChildren<HeroScene>()->Select(row->id);
            // The same hero has two buttons. The one for money gives points, the one for the
            // game's currency does not.
            if (!isPaidInGame)
                return ByButton(Top(), "PurchaseButton", {*row, Points(Top(), "points_given")});
            return ByButton(Top(), "UnlockButton", {*row});
        };
        sales.push_back({row, find, false, isPaidInGame});
    }

    void AddEventBundles(BundlePeriod period, std::string name) {
        for (const ShopItemData& bundle : GetBundles(period)) {
            // Keeps the bundle's address beyond this loop, so GetBundles() has to hand out rows
            // that last.
            auto find = [row = &bundle, name, this]() -> Found {
                Do("tap EventsButton\nuntil EventScene\nwait 1\ntap bundles_tab\nwait 0.1\ntap " + name +
                   "_tab");
                // The last digit of imageId gives the place, behind one leading child: an imageId
                // of 12 is child 3.
                SceneObject& card = Top().FindByName(name)->Child(1 + row->imageId % 10);
                // No gifts are read here, since this button only opens the popup that lists them.
                const Found found = ByButton(card, "claim", {});
                if (!found) return {};
                found->touch();
                Do("wait 1");
                return ReadPopup(*row);
            };
            if (bundle.IsInStore()) sales.push_back({&bundle, find, bundle.limitTotalNumber > 1});
        }
    }

    // Each choice that is still open there, with the first thing offered.
    void ChooseAll(SceneObject& in, const char* button) {
        in.ForEach<Button>([&](Button& slot) {
            // Goes through all the buttons below and skips those with another name. A slot that is
            // already filled is expected to have no such button left.
            if (slot.Object().name != button) return;
            slot.OnClick();
            Do("until SelectItemPopupScene\nwait 1");
            Top().FindByName("choices")->Child(1).name = "wanted";
            Do("tap wanted\nwait 1");
        });
    }
    Found ReadShelf(SceneObject& shelf, const char* chooser) {
        // Choices come first, so that the list read next already shows the chosen gifts.
        ChooseAll(shelf, chooser);
        std::vector<GiftItem> gifts = GiftsIn(shelf);
        gifts.push_back(Points(shelf, "vip"));
        return ByButton(shelf, "buy", gifts);
    }

    void AddModeShops() {
        using T = TableKind;
        // The ranking and the player must agree on the season. The number itself is free, as long
        // as it is the same in both.
        PlayerCloud::Instance().colosseumRankings->currDataSeasonColosseum.seasonId = 7;
        User().ColosseumUserData.BeginSeasonAnew(7);
        for (const auto& [table, scene] : {std::pair(T::ColosseumPassReward, "ColosseumPass"),
                                           std::pair(T::ColosseumPass1Reward, "ColosseumPass1")}) {
            auto find = [popup = std::string(scene), this] {
                Do("popup " + popup + "\nwait 1");
                // Buying a pass promises nothing but its points at that moment.
                return ByButton(Top(), "buy", {Points(Top(), "vip")});
            };
            sales.push_back({Rows(table).at(0), find});
        }
        for (const ShopItemData* row : Rows(T::FlashSaleModeColosseum)) {
            auto find = [row, this]() -> Found {
                // Opens the sale as far as this row, so that its bundle is the one on show.
                User().ColosseumUserData.RaiseNumBundleOpenInFlashSale(row->id + 1);
                Do("popup FlashSaleColosseumMode\nwait 1");
                // When nothing is left to sell the popup does not stay open and the map is on top,
                // which counts as not for sale.
                return Top().name == "WorldMap" ? Found() : ReadShelf(*Top().FindByName("sheet"), "pick");
            };
            sales.push_back({row, find});
        }
        for (const ShopItemData* row : Rows(T::TrialOfGodBundle)) {
            auto find = [row, this] {
                Do("popup TrialOfGodExchange\nwait 1\ntap bundles_tab");
                return ReadShelf(*Top().FindByName("bundle_" + std::to_string(row->id)), "choose");
            };
            if (row->IsInStore()) sales.push_back({row, find, row->limitTotalNumber > 1});
        }
    }

    // The catalogue's other products, by their rows.
    void AddTheRest() {
        // Has to run after the other Add methods: it takes the products whose rows are not yet in
        // sales, and would otherwise list them without their screens.
        for (const auto& [id, product] : IAPManager::Instance().Products) {
            const ShopItemData* row = product;
            if (std::ranges::count(sales, row, &Sale::row) > 0) continue;
            auto find = [row] {
                EventData& events = User().EventData;  // its seasons are on
                events.halloweenEventData.TimeStart = events.christmasEventData.TimeStart = -1;
                events.newYearEventData.TimeStart = -1;
                // No screen is read here. The gifts come from the row, less what the player
                // already has, and the purchase goes straight to ShopService.
                return AddToNextBurst{WithoutOwned(GiftsOfRow(*row)), IAPManager::Instance().GetPrice(*row),
                                      [row] { ShopService::Buy(*row, {}); }};
            };
            // This finder never comes back empty, so the check on the next day must expect the
            // product again.
            sales.push_back({row, find, true});
        }
    }
    static std::vector<GiftItem> GiftsOfRow(const ShopItemData& row) {
        // A bundle and an event offer have their own ways to list their gifts; other rows use the
        // plain list.
        if (const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&row)) return bundle->GiftsToShow();
        const auto* offer = dynamic_cast<const EventOfferRow*>(&row);
        std::vector<GiftItem> gifts = offer ? SaleGoods::Of(*offer) : row.gifts;
        // Nobody has chosen here, and the rune that was paid for comes all the same.
        for (GiftItem& gift : gifts)
            if (SaleGoods::IsChosen(gift) && SpecialItem::GetStarRune(SpecialItemType(gift.id)) > 0)
                gift = {0, 1, ItemType::Rune, SpecialItem::GetStarRune(SpecialItemType(gift.id))};
        if (row.vipPoint > 0) gifts.push_back(*row.GetVipPointItem());
        // For these two, imageId names a row of ShopPlan, and that plan's first gift is paid out
        // along with the row's own.
        if (row.type == ItemType::BlackFridayInvestNormal || row.type == ItemType::BlackFridayInvestPremium)
            gifts.push_back(
                *BaseData::Instance().GetTableRow<TableKind::ShopPlan>(row.imageId)->GetGiftIndex(0));
        return gifts;
    }

    // ---- buying ----

    // Holdings, with the runes by their stars.
    static std::map<std::string, int> PlayerProgress(const std::vector<GiftItem>& more = {}) {
        // With more given, this is what the player would hold after getting it; without, what he
        // holds now.
        Holdings holdings;
        holdings.Add(more);
        // Counts runes by their stars alone, as the promise fixes the stars and not which rune it
        // will be.
        auto count = [&](int star) { ++holdings.amounts["Rune of star " + std::to_string(star)]; };
        for (const RuneItem& rune : User().Accessories.Runes.GetAllRunes()) count(rune.star);
        for (const GiftItem& gift : more)
            if (gift.type == ItemType::Rune) count(gift.star);
        return holdings.amounts;
    }
    // What is inside is settled by chance on buying, so the amounts cannot be foretold from the
    // screen.
    static bool IsDrawn(const GiftItem& gift) {
        return gift.type == ItemType::GiftRandom ||
               gift.CheckSame({static_cast<int>(SpecialItemType::SecretChest), 1, ItemType::CustomItem});
    }
    void Touch(const AddToNextBurst& promise, int times) {
        for (int i = 0; i < times; ++i) promise.touch();
        Do("wait 0.5");
    }

    void Buy(const Sale& sale, const std::vector<GiftItem>& owned = {}) {
        // Each sale starts from the same player: three heroes, an empty shop record and no
        // accessories. Without this, one purchase would close the next offer.
        for (HeroItem& hero : User().ProgressData.Heroes) hero.SetUnlock(hero.id < 3);
        User().ShopData.InitAll();
        User().ShopData.SetEndOfChampionBundle(1);   // it hides the two smallest boxes
        User().ShopData.AddItemPurchase("earlier");  // the special one is for those who have bought
        User().ProgressData.autoSkillData = {};
        User().Accessories.InitAll();
        // Comes after the resets, which would take these gifts away again.
        RewardUtils::GiveGifts(owned, true, "test");
        const Found promise = sale.find();
        // Somebody who has a part may be shut out of the offer, and then there is nothing more to
        // check. For a player who has no part, a missing offer is a failure.
        if (!promise && !owned.empty()) return GoHome();  // it is closed to him
        ASSERT_TRUE(promise);
        // Takes what follows the last "$" or space, so "$4.99" gives 4.99. Without either,
        // find_last_of returns npos, and adding one makes it 0, the whole text.
        const float price = std::stof(promise->price.substr(promise->price.find_last_of("$ ") + 1));
        std::vector<GiftItem> fixed = promise->gifts;
        EXPECT_TRUE(sale.isPaidInGame || std::ranges::count(fixed, ItemType::Mileage, &GiftItem::type) > 0)
            << "points come with every purchase";
        // Draws leave the list of certain gifts, but it is remembered that there were some.
        const bool hasDraws = std::erase_if(fixed, IsDrawn) > 0;
        fixed = ExpandGifts(fixed);
        if (sale.isPaidInGame) {
            const ItemType currency = sale.row->itemBuyType;
            // Brings the player to one less than the price: at a price of 90 with 20 in hand it
            // gives 69, which makes 89. With 500 in hand it is -411 and takes away.
            const int lacking = static_cast<int>(price) - 1 - Holdings().Of(currency);
            RewardUtils::GiveGifts(BaseItem(0, lacking, currency), true, "test");
            const auto poor = PlayerProgress();
            Touch(*promise, 1);
            // Too few points bring a notice that goes by itself; the other currencies bring a
            // question that must be sent back. Neither may change what the player has.
            Do(currency == ItemType::Mileage ? "expect NotifyPopupScene\nuntil not NotifyPopupScene"
                                             : "expect RequirePopupScene\nback\nwait 1");
            EXPECT_EQ(PlayerProgress(), poor);
            // Now he has exactly the price, which must be enough. The price then goes into the
            // list as a negative gift, so the expected holdings include the payment.
            RewardUtils::GiveGifts(BaseItem(0, 1, currency), true, "test");
            fixed.emplace_back(0, -static_cast<int>(price), currency);
        }

        // Both must be taken before the button is pressed, as they start from the holdings of this
        // moment.
        auto expected = PlayerProgress(fixed);
        const auto before = PlayerProgress();
        // A purchase in the store is pressed twice in a row and must still be given and charged
        // once.
        Touch(*promise, sale.isPaidInGame ? 1 : 2);
        if (Top().name == "RequirePopupScene") Do("tap yes\nwait 0.5");
        if (hasDraws) {  // they come on top, as the popup shows them
            const auto found = PlayerProgress();
            // The certain gifts are a lower bound here, and the draw must have added something to
            // them.
            for (const auto& [name, least] : expected) EXPECT_GE(found.at(name), least) << name;
            EXPECT_NE(found, expected);
            expected = PlayerProgress(GiftsIn(Top().Get<RewardGiftPopupScene>()->listItemViewUI->Object()));
            // The sum just made is the holdings after the purchase plus the gifts shown. Taking
            // off the former and adding those from before leaves before plus shown: with 10
            // before, 5 shown and 15 found, 20 + 10 - 15 = 15.
            for (auto& [name, amount] : expected)
                amount += (before.contains(name) ? before.at(name) : 0) - found.at(name);
        }
        GoHome();

        // Saves, forgets and loads the player, so the comparison is with what was written to disk.
        // User() is a new object from here on.
        ASSERT_TRUE(AutoSaveData::Instance().SaveToDisk());
        BaseUser::Forget();
        User().LoadData();
        User().RefreshData();
        EXPECT_EQ(PlayerProgress(), expected);
        // The price is counted once in spite of the two presses, and not at all when the game's
        // own currency paid. The small tolerance is for the float.
        EXPECT_NEAR(User().ShopData.RevenueBuyIAP, sale.isPaidInGame ? 0 : price, 0.001);
        for (const GiftItem& gift : fixed)
            if (IsOwnedOnce(gift)) {
                // The game itself must now regard the thing as owned and no longer offer it as a
                // gift worth having.
                EXPECT_FALSE(DataUtils::IsStillWanted(gift, false, "")) << ToText(gift.type) << gift.id;
            }
        User().Daily.RefreshNewDay();
        // Goes to the place of sale once more; what can be bought only once must no longer be
        // found there.
        EXPECT_EQ(sale.find().has_value(), sale.isRepeated) << "on the next day";
        GoHome();
    }
    void BuyAll() {
        for (const Sale& sale : sales) {
            SCOPED_TRACE(sale.row->productID + " " + ToText(sale.row->type) + std::to_string(sale.row->id));
            // An ASSERT inside Buy() leaves only Buy(), so without this wrapper the loop would go
            // on from a half-finished screen.
            ASSERT_NO_FATAL_FAILURE(Buy(sale));
            // Once more, by somebody who has the first of several heroes, towers or looks.
            std::vector<GiftItem> parts = GiftsOfRow(*sale.row);
            std::erase_if(parts, [](const GiftItem& gift) { return !IsOwnedOnce(gift); });
            // With a single part the player would own the whole of it already, and there would be
            // nothing left to test.
            if (parts.size() > 1) {
                ASSERT_NO_FATAL_FAILURE(Buy(sale, {parts[0]})) << "with a part of it";
            }
        }
    }
};

TEST_F(EveryProductTest, GivesWhatItShowsForThePriceThatItShowsAsOftenAsItMay) {
    using T = TableKind;
    Begin();
    const std::tuple<int, int, T> pages[] = {
        {0, 0, T::ShopCrystal},      {0, 1, T::ShopGem},       {0, 2, T::ShopStamina},    {1, 0, T::ShopHero},
        {1, 1, T::SHOP_SKIN_BUNDLE}, {1, 2, T::ShopPlan},      {1, 3, T::ShopSaleBundle}, {2, 1, T::ShopItem},
        {3, 0, T::ShopMileage},      {5, 0, T::ShopAutoBundle}};
    for (const auto& [group, page, table] : pages) AddPage(group, page, table);
    // The purple towers share one table but stand on two pages, the first four rows here and the
    // rest on the next.
    AddPage(4, 0, T::ShopUnlockPurpleTower, 0, 4);
    AddPage(4, 1, T::ShopUnlockPurpleTower, 4);
    const std::pair<T, const char*> offers[] = {{T::BUNDLE_STARTER_PACK, "StarterPackButton"},
                                                {T::BUNDLE_FIRST_PURCHASE, "ExpertPackButton"},
                                                {T::ShopTowerBundle, "TowerBundleButton"},
                                                {T::ShopTowerDragonBundle, "DragonBundleButton"},
                                                {T::SHOP_ALL_HERO_BUNDLE, "AllHeroesButton"}};
    for (const auto& [table, button] : offers) AddOffer(Rows(table).at(0), button);
    for (const auto* row : Rows(T::ShopPromotionFlashSale))
        AddOffer(row, "FlashSaleButton", "tab_" + std::to_string(row->id));
    for (const auto* row : Rows(T::ShopPromotion)) AddOffer(row, nullptr, "tab_" + std::to_string(row->id));
    for (const HeroSkinOfferData& look : GetHeroSkinOffer()) AddOffer(&look, "SkinOfferButton");
    // Each hero that the store sells is listed twice, once for money and once for the game's
    // currency.
    for (const auto* row : Rows(T::ShopUnlockHero))
        for (bool isPaidInGame : {false, true})
            if (row->IsInStore()) AddHero(row, isPaidInGame);
    AddModeShops();
    // Comes last, so that it adds only what none of the places above sells.
    AddTheRest();
    BuyAll();
}

TEST_F(EveryProductTest, AlsoOnTheScreenOfTheEvents) {
    Begin();
    AddEventBundles(BundlePeriod::Daily, "daily");
    AddEventBundles(BundlePeriod::Weekly, "weekly");
    AddEventBundles(BundlePeriod::Monthly, "monthly");
    BuyAll();
}

TEST_F(EveryProductTest, AlsoFromTheTablesThatTheRemoteSettingsChoose) {
    const std::string flags[] = {"bl_shop_mileage", "bl_hero_bundle", "bl_shop_sale_bundle"};
    // The flags are set before Begin() and before any row is read, because they decide which
    // tables Rows() returns.
    for (const std::string& flag : flags) ASSERT_EQ(Play::Set("remote." + flag + " true"), "");
    Begin();
    // Shows that the other table is really in use; without it, the test could pass on the usual
    // one.
    EXPECT_EQ(Rows(TableKind::ShopMileage).at(0)->price, 90);
    AddPage(1, 0, TableKind::ShopHero);
    AddPage(1, 3, TableKind::ShopSaleBundle);
    AddPage(3, 0, TableKind::ShopMileage);
    BuyAll();
    // The flags and the tables outlast the fixture, so both are put back for the tests that
    // follow. A failed sale ends only BuyAll(), and this still runs.
    for (const std::string& flag : flags) DataStorage::Instance().SetRemoteFlag(flag, false);
    DataStorage::Instance().LoadData();
}

}  // namespace
