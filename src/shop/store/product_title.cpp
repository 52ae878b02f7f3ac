// What the store's sheet calls a product: the name that its card or its offer has in the game.
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "shop/store/iap_manager.h"

// The first match wins, and the order matters: the scroll table is searched before any type is
// looked at, and a bundle's contents name it only when nothing more specific did.
std::string IAPManager::ProductTitle(const ShopItemData& row) {
    using enum ItemType;
    auto text = [](const std::string& key) { return LocalizeUtils::GetText(key); };
    const std::string id = std::to_string(row.id);
    // Null for a row that is not a sale bundle; it is not followed before the test further down.
    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&row);
    const auto& scrolls = BaseData::Instance().GetTableRows<TableKind::ShopAutoBundle>();
    // Found by address, and numbered by its place: the row at index 2 gets the key ending in 3.
    // Reordering the table therefore renames the scrolls.
    if (const auto scroll = std::find(scrolls.begin(), scrolls.end(), &row); scroll != scrolls.end())
        return Wording::Named(text("shop/nametab_auto"),
                              text(std::string(LocalizeKey::SHOP_AUTO_SCROLL_NAME) +
                                   std::to_string(scroll - scrolls.begin() + 1)));
    if (row.type == Ruby || row.type == Topaz) return LocalizeUtils::GetItemName(row.GiftWithBonus(), true);
    if (row.type == Hero || row.type == HeroLevel20) return LocalizeUtils::GetHeroName(row.id);
    if (row.type == UnlockTowerPurple) return LocalizeUtils::GetItemName(row);
    if (row.type == Invest || row.type == InvestBig || row.type == Growth) return text("shop/shop_sub_" + id);
    // These plans take the number in their key from imageId, where the plans above take the row's
    // id.
    if (row.type == BlackFridayInvestNormal || row.type == BlackFridayInvestPremium)
        return text("shop/shop_sub_" + std::to_string(row.imageId));
    if (row.type == StarterPack) return text("shop/starter_pack");
    if (row.type == ExpertPack) return text("shop/expert_pack");
    if (row.type == BattlePassPremium) return text("event/battle_pass");
    if (row.type == WeekBundle)
        return text(std::string(LocalizeKey::BUNDLE_NAME) + std::to_string(row.imageId));
    if (row.type == Membership) return text("event/membership");
    if (row.type == ColosseumPassPremium) return text("colosseum/pass_title_1");
    if (row.type == ColosseumPass1Premium) return text("colosseum/pass_title_2");
    // Both range tests rely on the enum values lying next to each other in order. Here ids count
    // from 0 and the texts from 1, so id 0 reads the text ending in 1; the range below uses the id
    // unchanged.
    if (row.type >= FlashSaleColosseumModeBundle1 && row.type <= FlashSaleColosseumModeBundle8)
        return text("colosseum/name_flash_sale_bundle_" + std::to_string(row.id + 1));
    if (row.type >= ToGBundle1 && row.type <= ToGBundle4) return text("shop/shop_trial_of_god_bundle_" + id);
    // Past this point there is a bundle with at least one item, which front() below needs.
    if (!bundle || bundle->itemList.empty()) return text("shop/special_offer");

    const auto& boxes = BaseData::Instance().GetTableRows<TableKind::ShopSaleBundle>();
    if (std::count(boxes.begin(), boxes.end(), bundle) > 0) return text("shop/shop_resource_" + id);
    const ShopItemData& first = bundle->itemList.front();
    const std::string name = LocalizeUtils::GetItemName(first, first.quantity > 1);
    // The first item in the list stands for the whole bundle, so the order of its items decides
    // the title.
    return bundle->NumberItem() > 1 ? LocalizeUtils::GetFormattedText("shop/and_more", {name}) : name;
}
