// The tables of live events.
#include "data/data_storage.h"
#include "data/event_settings.h"
#include "data/names/columns.h"
#include "data/records/event_rows.h"
#include "data/records/gift_tables.h"
#include "data/records/heroes.h"
#include "data/records/rookie_rush.h"
#include "data/settings.h"

// Most sale tables here have one shape: rows grouped by their index column, with item types given
// to the groups by position. Such a table takes one ReadSale call, while a table that departs from
// the shape is spelled out in ReadSales.
class EventDataLoader final : public DataLoader {
    using Table = TableKind;

    void LoadData(TableLoad& load) override {
        // The callback gets a whole box, after the rows with the same ITEM_ID have been brought
        // together, so the percentages are set once per box while loading. Its second argument is
        // not needed.
        load.Into<Table::GIFT_RANDOM>()
            .GroupedBy("event/gifts_random", Column::ITEM_ID)
            .ForEachRecord([](GiftBoxRow& box, int) { box.CalculateRatePercent(); });
        ReadBattleSecretRewardAds(load, Table::BATTLE_SECRET_REWARD_ADS_GEM,
                                  "event/battle_secret_reward_ads_gem");
        ReadBattleSecretRewardAds(load, Table::BATTLE_SECRET_REWARD_ADS_POWER,
                                  "event/battle_secret_reward_ads_power");
        load.Into<Table::MEMBERSHIP_BENEFIT>().Rows("event/membership_benefit_data");
        load.Into<Table::MEMBERSHIP_BUNDLE>()
            .GroupedByPosition("event/membership_bundle")
            .OfType(ItemType::Membership);
        ReadSales(load);
        // Called only for its effect, the result is dropped here. The next line reads another
        // settings object and does use what it gets.
        Settings<EventSettings>();  // the store asks for them while the player is read
        load.Into<Table::RookieRushMission>().Add(Settings<DayMissionRookieRushData>().dayData);
    }

    // The groups of that table are what is drawn from.
    static void ReadBattleSecretRewardAds(TableLoad& load, Table table, std::string_view path) {
        // The table is chosen at run time, so the row type has to be named here. The whole file
        // becomes a single box, because Add is called once with all the gifts that were read.
        auto line = load.Into<GiftBoxRow>(table);
        line.Add(GiftBoxRow::CreateRandomItemData(0, GiftBoxRow::ReadGiftData(load.Read(path))));
    }

    // The list of types is matched to the groups by place: for the colosseum the first group
    // becomes EventColosseumBundle1 and the third EventColosseumBundle3. Reordering the list or
    // the groups in the data therefore changes which product a group stands for.
    template <Table Kind>
    static void ReadSale(TableLoad& load, std::string_view path, std::initializer_list<ItemType> types) {
        load.Into<Kind>().GroupedBy(path, "index").DropFirstItem(ItemType::None).TypesByPosition(types);
    }

    static void ReadSales(TableLoad& load) {
        using enum ItemType;
        ReadSale<Table::FlashSaleEventColosseum>(
            load, "event/flash_sale_colosseum",
            {EventColosseumBundle1, EventColosseumBundle2, EventColosseumBundle3});
        ReadSale<Table::FlashSaleEventSummer>(load, "event/flash_sale_summer",
                                              {EventSummerBundle1, EventSummerBundle2, EventSummerBundle3,
                                               EventSummerBundle4, EventSummerBundle5, EventSummerBundle6});
        // Goes without ReadSale because no item of type None is dropped from its groups. The same
        // holds for the rookie rush offer, and the gift box below gets no types either.
        load.Into<Table::SaleSkinEventSummer>()
            .GroupedBy("event/sale_skin_summer", "index")
            .TypesByPosition({EventSummerSaleSkin});
        // Both new rune sales sell under the same three types, so a type alone does not tell from
        // which of the two tables a bundle came.
        const auto runes = {EventFlashSaleNewRuneBundle1, EventFlashSaleNewRuneBundle2,
                            EventFlashSaleNewRuneBundle3};
        ReadSale<Table::FlashSaleEventNewRune>(load, "event/flash_sale_new_rune", runes);
        ReadSale<Table::FlashSaleEventNewRune1>(load, "event/flash_sale_new_rune_1", runes);
        load.Into<Table::RewardGiftBoxNewRune>().GroupedBy("event/gift_box_new_rune", "index");
        load.Into<Table::RookieRushOffer>()
            .GroupedBy("event/rookie_rush_offer", "index")
            .TypesByPosition({EventRookieRushBundleDay1, EventRookieRushBundleDay2, EventRookieRushBundleDay3,
                              EventRookieRushBundleDay4, EventRookieRushBundleDay5,
                              EventRookieRushBundleDay6});
        ReadSale<Table::RookieRushFlashSale>(load, "event/rookie_rush_flash_sale",
                                             {EventRookieRushFlashSale});
        ReadSale<Table::FlashSaleEventToG>(load, "event/flash_sale_trial_of_god",
                                           {EventToGBundle1, EventToGBundle2, EventToGBundle3});
        ReadSale<Table::ReinhardSkinFlashSale>(load, "event/flash_sale_reinhard_skin",
                                               {ReinhardSkinFlashSale});
    }
};
DATA_LOADER(EventDataLoader, LoadOrder::Own);

// A gift code is answered by the server, so it has nothing to read.
class GiftCodeEventDataLoader final : public DataLoader {
    void LoadData(TableLoad&) override {}
};
DATA_LOADER(GiftCodeEventDataLoader, LoadOrder::Own);
