// What the shop sells in the store, and what each kind of product gives.
#include "data/player_changed.h"
#include "data/records/special_item.h"
#include "data/settings.h"
#include "player/base_user.h"
#include "player/taken_receipts.h"
#include "quests/quest_manager.h"
#include "rewards/gifts.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"
#include "shop/store/iap_manager.h"

namespace {

using Gifts = std::vector<GiftItem>;
using Row = const ShopItemData&;
using Source = std::string_view;

// Hands each listed table to the manager in the order written here. A table missing from the list
// gets no products from this function, so a new shop table has to be added to it.
void AddShopTables(IAPManager& manager) {
    using T = TableKind;
    for (T table : {T::ShopGem,
                    T::ShopCrystal,
                    T::ShopStamina,
                    T::ShopMileage,
                    T::ShopPlan,
                    T::ShopHero,
                    T::ShopPromotion,
                    T::BUNDLE_FIRST_PURCHASE,
                    T::BUNDLE_STARTER_PACK,
                    T::ShopSaleBundle,
                    T::SHOP_SKIN_BUNDLE,
                    T::UNLOCK_HERO_SKIN,
                    T::MEMBERSHIP_BUNDLE,
                    T::ShopUnlockHero,
                    T::ShopPromotionFlashSale,
                    T::ShopUnlockPurpleTower,
                    T::ShopTowerBundle,
                    T::SHOP_ALL_HERO_BUNDLE,
                    T::ShopAutoBundle,
                    T::ShopTowerDragonBundle})
        manager.AddProducts(table);
}
const FeatureRow<StoreShelf> kShopShelf{{.add = AddShopTables}};

ShopData& Shop() { return BaseUser::Instance().ShopData; }
// Gives the gifts, with the source id turned into text, and hands the same list back, so that the
// functions below can return it or join it to others as what the purchase brought.
Gifts Give(const Gifts& gifts, Source source, int sourceId) {
    RewardUtils::GiveGifts(gifts, true, source, std::to_string(sourceId), true);
    return gifts;
}

Gifts Pack(Row row, Source source) { return RewardUtils::GivePack(&row, source); }
// The cast yields null for a row of another class, so kKinds may pair this function only with a
// type whose rows are ShopUnlockHeroItemData.
Gifts Hero(Row row, Source source) {
    return RewardUtils::AddUnlockHeroDataPurchase(dynamic_cast<const ShopUnlockHeroItemData*>(&row), source);
}
// Seven types in kKinds share this function, but only StarterPack and ExpertPack also leave a mark
// in ShopData, set before the gifts are given. The rows have to be SaleBundleItemData, or the cast
// yields null.
Gifts Bundle(Row row, Source source) {
    if (row.type == ItemType::StarterPack) Shop().starterPackPurchased = true;
    if (row.type == ItemType::ExpertPack) Shop().expertPackPurchased = true;
    return RewardUtils::AddSaleBundleDataPurchase(dynamic_cast<const SaleBundleItemData*>(&row), source);
}

// Each is counted by its own id, also as the rubies that come in place of one that he has.
Gifts HeroesOrTowers(Row row, Source source) {
    // Give takes a single source id, so it runs once for each sold gift and not once for the list.
    // A row with the ids 3 and 7 leads to two calls, with "3" and "7", and their results are
    // joined in that order.
    Gifts gifts;
    for (const GiftItem& sold : row.RollGifts())
        AppendGifts(gifts, Give(WithoutOwned({sold}), source, sold.id));
    return gifts;
}

Gifts BeginPlan(Row row, Source source) {
    // The row's own gifts go under its imageId here, while Membership and Service use its id. What
    // the plan brings at its start is appended after them, so the result holds both.
    Gifts gifts = Give(RewardUtils::ResolvedGifts(row), source, row.imageId);
    // Any type but Invest begins the big plan. In kKinds only Invest and InvestBig lead here.
    AppendGifts(gifts, row.type == ItemType::Invest ? RewardUtils::BeginSmallPlan(source)
                                                    : RewardUtils::BeginBigPlan(source));
    return gifts;
}

void ReportPlan(Row row, Source source) {
    GameAnalytics::LogResource(RewardUtils::GetAnalyticsCategory(row.type),
                               RewardUtils::GetCategoryBranch(row.type), 0, 1, 1, std::string(source), "",
                               true);
}
// The result is empty because nothing goes through Give: the purchase opens the package, and the
// growth quests catch up with the maps once it is open.
Gifts Growth(Row row, Source source) {
    Shop().GrowthData.OpenGrowthPackage();
    QuestManager::Instance().Growth().CatchUpWithMaps();
    ReportPlan(row, source);
    return {};
}
// The paid membership is entered before PlayerChanged::Run, so what runs there meets the new
// state. The gifts come last and are not yet given at that point.
Gifts Membership(Row row, Source source) {
    Shop().MembershipData.AddPaid();
    PlayerChanged::Run();
    ReportPlan(row, source);
    return Give(row.RollGifts(), source, row.id);
}

// Of rows without an item, only those of automatic skills give something: the first for a while, the second
// for good.
Gifts Service(Row row, Source source) {
    // Rows are recognised by address, so the row has to be the very object that the table holds. A
    // copy with equal fields would match nothing and give nothing.
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::ShopAutoBundle>();
    AutoSkillData& skills = BaseUser::Instance().ProgressData.autoSkillData;
    // A day of them that arrives when he has them for good is worth the rubies of that price.
    const auto& rubies = BaseData::Instance().GetTableRows<TableKind::ShopGem>();
    // Has to stand before the rent below, since its return keeps a player with unlocked skills
    // from getting rent as well. With an empty ruby table the rent is added all the same.
    if (rows.size() > 0 && rows[0] == &row && skills.isUnlocked && !rubies.empty())
        return Give(rubies[0]->RollGifts(), source, row.id);
    if (rows.size() > 0 && rows[0] == &row) skills.AddRent(Settings<AutoSkillSettings>().timeRentAutoSkill);
    if (rows.size() > 1 && rows[1] == &row) skills.isUnlocked = true;
    // A row that is not in ShopAutoBundle ends here with an empty list.
    if (std::ranges::find(rows, &row) == rows.end()) return {};
    // The ticket's id is one above the row's, so row 0 shows ticket 1.
    return {GiftItem(row.id + 1, 1, ItemType::AutoTicket)};  // only to be shown
}

using Kind = FeatureRow<PurchaseKind>;
// Each entry pairs an item type with a source name and the function that gives what was bought.
// Types can share both, as SaleBundle and SalePromotion do. Where shared functions treat their
// types differently they look at row.type: BeginPlan picks the plan by it, Bundle the mark to set.
const Kind kKinds[] = {
    Kind({ItemType::Ruby, "shop_gem", Pack}),
    Kind({ItemType::Topaz, "shop_topaz", Pack}),
    Kind({ItemType::Mileage, "shop_mileage", Pack}),
    Kind({ItemType::CampaignEnergy, "shop_purchase_stamina", Pack}),
    Kind({ItemType::Stamina, "shop_purchase_stamina", Pack}),
    Kind({ItemType::Hero, "hero_unlock", Hero}),
    Kind({ItemType::SaleBundleHero, "shop_hero_bundle", Bundle}),
    Kind({ItemType::SaleBundle, "shop_package", Bundle}),
    Kind({ItemType::SalePromotion, "shop_package", Bundle}),
    Kind({ItemType::StarterPack, "starter_pack", Bundle}),
    Kind({ItemType::ExpertPack, "expert_pack", Bundle}),
    Kind({ItemType::ShopSkinBundle, "shop_skin_bundle", Bundle}),
    Kind({ItemType::EventSummerSaleSkin, "event_summer_purchase_skin_sale", Bundle}),
    Kind({ItemType::SaleDragonBundle, "shop_dragon_package", HeroesOrTowers}),
    Kind({ItemType::UnlockTowerPurple, "shop_unlock_tower", HeroesOrTowers}),
    Kind({ItemType::UnlockAllHero, "unlock_9_hero", HeroesOrTowers}),
    Kind({ItemType::Invest, "shop_invest", BeginPlan}),
    Kind({ItemType::InvestBig, "shop_invest_premium", BeginPlan}),
    Kind({ItemType::Growth, "shop_growth_pack", Growth}),
    Kind({ItemType::Membership, "membership", Membership}),
    Kind({ItemType::None, "shop_service", Service}),
    Kind({ItemType::CustomItem, "shop_service", Service}),
};

// The outer lambda runs once, when the static objects of this file are initialised, and puts the
// inner one into contentsOfProduct. The bool exists only to give that call a place.
[[maybe_unused]] const bool kTellsContents = [] {
    contentsOfProduct = [](const std::string& productId) {
        ProductContents contents;
        // Filled in before the search, so an unknown product id still gets this number, and
        // nothing else is added.
        contents.rubiesForHero = RewardUtils::RubiesInstead({0, 1, ItemType::Hero}).quantity;
        if (const auto* row = IAPManager::Instance().Products.Find(productId))
            for (const GiftItem& gift : (*row)->RollGifts()) {
                // A hero is noted by id whether he comes plain or at level 20.
                if (gift.type == ItemType::Hero || gift.type == ItemType::HeroLevel20)
                    contents.heroes.insert(gift.id);
                // Rubies add up over the gifts: 100 and 50 make 150.
                if (gift.type == ItemType::Ruby) contents.rubies += gift.quantity;
            }
        return contents;
    };
    return true;
}();

}  // namespace
