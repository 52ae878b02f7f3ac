// The tables of everything that the shop and its offers sell.
#include "cloud/cloud_steps.h"
#include "cloud/game_remote_config.h"
#include "data/data_storage.h"
#include "data/names/columns.h"
#include "data/records/gift_tables.h"
#include "data/records/plans.h"

using BundleLine = TableBuilder<SaleBundleItemData>;

// Fills the tables of goods in three parts: plain lists, tables that have a variant, and offers
// with their conditions. ReadABTestShop reloads the whole loader, so tables without a variant are
// read anew too. IAPManager keeps pointers to rows of the shop, which is why its catalogue has a
// step of its own for the same moment.
class ShopDataLoader final : public DataLoader {
    using Condition = SaleBundleConditionData;

  public:
    // The remote flags are known: their variants take the place of the usual tables.
    static void ReadABTestShop() {
        // This only writes the flags to the log, with false for a flag that is not set. The choice
        // itself is made by load.Variant while the tables are read again.
        auto tell = [](const std::string& name, const char* flag) {
            const bool isOn = GameRemoteConfig::Instance().GetValue(flag, false);
            Log::Info("[A/B Test] " + name + (isOn ? " True" : " False"));
        };
        tell("mileageEnable", GameRemoteConfig::MileageShop);
        tell("heroBundleEnable", GameRemoteConfig::HeroBundleShop);
        tell("saleBundleEnable", GameRemoteConfig::SaleBundleShop);
        DataStorage::Instance().ReloadData<ShopDataLoader>();
    }

  private:
    void LoadData(TableLoad& load) override {
        Log::Info("Read Shop Local Data");
        // The type given here decides later what a purchase does: IAPManager::GrantRow looks up
        // the way of giving by the type of the row.
        load.Into<TableKind::ShopGem>().Rows("shop/gem_shop").OfType(ItemType::Ruby);
        load.Into<TableKind::ShopStamina>().Rows("shop/stamina_shop").OfType(ItemType::CampaignEnergy);
        load.Into<TableKind::ShopCrystal>().Rows("shop/crystal_shop").OfType(ItemType::Topaz);
        load.Into<TableKind::ShopItem>().Rows("shop/power_up_shop").OfType(ItemType::Power);
        load.Into<TableKind::ShopAutoBundle>().Rows("shop/auto_scroll_bundle");
        load.Into<TableKind::ShopUnlockPurpleTower>()
            .Rows("shop/unlock_purple_tower")
            .OfType(ItemType::UnlockTowerPurple);
        ReadVariants(load);
        ReadOffers(load);
    }

    // Both files of a pair end up in the same table and the same kind of record, so a change to
    // the columns of one has to suit the other.
    static void ReadVariants(TableLoad& load) {
        // The one file of conditions serves both variants, so its ids have to fit the bundles of
        // either file.
        load.Into<TableKind::ShopHero>()
            .GroupedByPosition(load.Variant(GameRemoteConfig::HeroBundleShop, "shop/sale_bundle_hero",
                                            "shop/ab_sale_bundle_hero"))
            .OfType(ItemType::SaleBundleHero)
            .ConditionsById<Condition>("shop/sale_bundle_condition");
        // The position is the place of the row in whichever file was chosen, so moving a line
        // changes it.
        load.Into<TableKind::ShopMileage>()
            .Rows(load.Variant(GameRemoteConfig::MileageShop, "shop/mileage_shop", "shop/ab_mileage_shop"))
            .ForEachRecord([](ShopMileageItemData& row, int position) { row.position = position; });
        load.Into<TableKind::ShopSaleBundle>()
            .GroupedByPosition(
                load.Variant(GameRemoteConfig::SaleBundleShop, "shop/sale_bundle", "shop/ab_sale_bundle"),
                AddSaleBundle)
            .OfType(ItemType::SaleBundle);
    }

    static void ReadOffers(TableLoad& load) {
        load.Into<TableKind::ShopPromotion>()
            .GroupedByPosition("shop/sale_promotion")
            .OfType(ItemType::SalePromotion)
            .ConditionsById<Condition>("shop/sale_promotion_condition");
        load.Into<TableKind::ShopPromotionFlashSale>()
            .GroupedByPosition("shop/flash_sale_promotion")
            .OfType(ItemType::SalePromotion)
            .ConditionsById<Condition>("shop/flash_sale_promotion_condition");
        // The first condition is that of the starter packs, all others are those of the expert packs.
        constexpr std::string_view kOfPacks = "shop/sale_first_purchase_condition";
        load.Into<TableKind::BUNDLE_STARTER_PACK>()
            .GroupedByPosition("shop/sale_starter_pack")
            .OfType(ItemType::StarterPack)
            .Conditions<Condition>(kOfPacks, [](auto&, int row, auto&, int) { return row == 0; });
        load.Into<TableKind::BUNDLE_FIRST_PURCHASE>()
            .GroupedByPosition("shop/sale_first_purchase")
            .OfType(ItemType::ExpertPack)
            .Conditions<Condition>(kOfPacks, [](auto&, int row, auto&, int) { return row > 0; });
        // These conditions are matched by place and not by id, so the bundles and their conditions
        // must stand in the same order.
        load.Into<TableKind::SHOP_SKIN_BUNDLE>()
            .GroupedByPosition("shop/skin_bundle", AddSaleBundle)
            .OfType(ItemType::SaleBundle)
            .ConditionsByPosition<Condition>("shop/skin_bundle_condition");
        load.Into<TableKind::ShopTowerBundle>()
            .GroupedByPosition("shop/tower_bundle")
            .OfType(ItemType::SaleDragonBundle)
            .ConditionsById<Condition>("shop/tower_bundle_condition");
        load.Into<TableKind::SHOP_ALL_HERO_BUNDLE>()
            .GroupedByPosition("shop/all_hero_bundle")
            .OfType(ItemType::UnlockAllHero)
            .ConditionsByPosition<Condition>("shop/all_hero_bundle_condition");
        load.Into<TableKind::ShopTowerDragonBundle>()
            .GroupedByPosition("shop/tower_dragon_bundle")
            .OfType(ItemType::SaleDragonBundle);
    }

    // One id gets a record of a derived type, the others the usual one. The reference to the base
    // lets the caller go on alike with both. The sale bundles and the skin bundles share this
    // method, so the special id has its meaning in both files.
    static SaleBundleItemData& AddSaleBundle(BundleLine& line, const CsvRow& row, int id) {
        if (id == SaleBundleItemData::kSpecial)
            return line.Add(CSVReader::Parse<SaleBundleSpecialItemData>(row));
        return line.Add(CSVReader::Parse<SaleBundleItemData>(row));
    }
};
DATA_LOADER(ShopDataLoader, LoadOrder::Own);

static const FeatureRow<CloudStep> kReadShopVariants{
    {.moment = CloudMoment::ShopVariantsChosen, .run = ShopDataLoader::ReadABTestShop}};

// The secret chest: one box, whose groups weigh as much as their first rows.
class BlackMarketDataLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        auto chest = load.Into<TableKind::SECRET_CHEST>();
        chest.Add(
            GiftBoxRow::CreateRandomItemData(0, GiftBoxRow::ReadGiftData(load.Read("shop/secret_chest"))));
    }
};
DATA_LOADER(BlackMarketDataLoader, LoadOrder::Own);

// A plan stands on several lines: the first makes it, and later lines with its id add to it. For
// the ids 0, 0, 0, 1, 1 the first line makes plan 0, the next two go to its AddData, the fourth
// makes plan 1 because one plan is there by then, and the last is added to that.
class PlanLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        auto plans = load.Into<TableKind::ShopPlan>();
        const CsvTable table = load.Read("shop/subscription_bundle");
        GrowthItemData* growth = nullptr;
        // Lives outside the loop, so a line for which Read sets nothing belongs to the plan of the
        // line before.
        int id = 0;
        for (size_t i = 0; i < table.Count(); ++i) {
            const CsvRow row = table[i];
            row.Read(Column::ITEM_ID, id);
            if (id >= 0 && id < plans.Count()) {
                plans[id].AddData(row);
                continue;
            }
            const auto type = row.Get<ItemType>(Column::type);
            // Screens and purchases find a plan by its place.
            if (id != plans.Count()) {
                // With two plans in the list a new one must have the id 2. A 3 is reported and
                // makes no plan, and as the count stays the same, further lines with 3 are
                // reported too.
                row.Fault(Column::ITEM_ID, "is not the next place in the list");
            } else if (type == ItemType::Invest || type == ItemType::InvestBig) {
                plans.Add(ReadPlan<DailyPlanRow>(row, id));
            } else if (type == ItemType::Growth) {
                GrowthItemData& plan = plans.Add(ReadPlan<GrowthItemData>(row, id));
                // The quests go to the first growth plan; a later one gets none.
                if (!growth) growth = &plan;
            } else {
                row.Fault(Column::type, "is no plan");
            }
        }
        if (growth) ReadGrowthQuests(load, *growth);
    }

    template <class Plan>
    static Plan ReadPlan(const CsvRow& row, int id) {
        Plan plan;
        // Only the part that all plans share is parsed from the line. What the derived type adds
        // keeps its defaults until AddData fills it from the lines that follow.
        static_cast<PlanRow&>(plan) = CSVReader::Parse<PlanRow>(row);
        plan.id = id;
        return plan;
    }

    static void ReadGrowthQuests(TableLoad& load, GrowthItemData& growth) {
        const auto quests = CSVReader::ReadItemLocalData<QuestItemData>(load.Read("shop/growth_quest"),
                                                                        Column::ITEM_ID, "item_type");
        growth.AddQuestData(quests);
        // Starts from 0 at each load, so that a shorter table also lowers it. It is the highest id
        // plus one and not the number of quests: the ids 0, 1 and 4 give 5.
        int& count = BaseData::Instance().configQuest.MaxNumberGrowthQuest = 0;
        for (const QuestItemData& quest : quests) count = std::max(count, quest.id + 1);
    }
};
DATA_LOADER(PlanLoader, LoadOrder::Own);

class SpinRewardLoader final : public DataLoader {
    void LoadData(TableLoad& load) override {
        // Here the lines are grouped by their "index" column.
        load.Into<TableKind::RewardSpin>().GroupedBy("shop/reward_spin", "index");
    }
};
DATA_LOADER(SpinRewardLoader, LoadOrder::Own);
