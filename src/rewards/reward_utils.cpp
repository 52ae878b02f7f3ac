/*
 * Passes what the player gains, buys or pays through Grant, where a price is simply a gift with a
 * negative quantity. The store's methods turn a table row into a list of gifts, give that list and
 * return the same one, so that what is shown matches what was given. The gifts have to be worked
 * out before they are granted, because what he owns can decide what he gets. Around this stand
 * helpers that merge and classify items, and checks of what he has already.
 */
#include "rewards/reward_utils.h"

#include "data/names/analytics_names.h"
#include "data/records/plans.h"
#include "data/records/special_item.h"
#include "data/records/trial_of_gods.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/strings.h"
#include "player/base_user.h"
#include "rewards/gifts.h"
#include "rewards/grant.h"
#include "rewards/sale_goods.h"

void RewardUtils::GiveGifts(const GiftItem& data, bool isSaveData, std::string_view source,
                            const std::string& sourceId, bool isPurchase) {
    GiveGifts(ToList(data), isSaveData, source, sourceId, isPurchase);
}

// One Grant serves the whole list, so all its gifts share the source, the purchase mark and the
// rule for saving. The overload for a single gift wraps it in a list and ends up here.
void RewardUtils::GiveGifts(const std::vector<GiftItem>& data, bool isSaveData, std::string_view source,
                            const std::string& sourceId, bool isPurchase) {
    Grant(isSaveData, source, sourceId, isPurchase).GiveAll(data);
}

void RewardUtils::PayPrice(const BaseItem& item, bool isSaveData, std::string_view source,
                           const std::string& sourceId, bool isPurchase) {
    TouchDelay::BeginForClicked();
    // A price of 50 goes on as -50 of the same type; a quantity that was negative already would
    // add to his goods instead.
    GiveGifts(BaseItem(item.id, -item.quantity, item.type), isSaveData, source, sourceId, isPurchase);
}

std::string RewardUtils::GetAnalyticsCategory(ItemType type) {
    namespace Names = AnalyticsConstants;
    auto name = [type]() -> std::string_view {
        switch (type) {
            case ItemType::Ruby:
            case ItemType::CrystalMineLevel:
            case ItemType::Topaz:
            case ItemType::TournamentElo:
            case ItemType::TournamentEnergy:
            case ItemType::RuneKey:
            case ItemType::Vip:
            case ItemType::Mileage:
            case ItemType::DailyDungeonTopazEnergy:
                return Names::currency;
            case ItemType::Power:
            case ItemType::UpLevelHero:
            case ItemType::Enemy:
            case ItemType::Tower:
            case ItemType::StarNormal:
            case ItemType::StarNightmare:
            case ItemType::StarHell:
                return Names::power;
            case ItemType::Hero:
                return Names::character;
            case ItemType::Quest:
                return Names::quest;
            case ItemType::Rune:
                return Names::equipment;
            case ItemType::RewardVideo:
                return Names::ads;
            case ItemType::UnlockTowerPurple:
                return Names::BUTTON_NAME_UNLOCK_TOWER_PURPLE;
            default:
                // Looks are recognised by a test and have no case of their own; whatever is left
                // over counts as none.
                return IsTypeHeroSkin(type) ? Names::skin : Names::none;
        }
    };
    return std::string(name());
}

// The name comes from the type's text, so a type whose text changes is counted under a new name.
std::string RewardUtils::GetCategoryBranch(ItemType type) { return Lowercase(ToText(type)); }

// Each gift is added to the first equal entry, or appended when there is none: 2 of A, 1 of B and
// 3 of A become 5 of A and 1 of B. Apart from the quantity, an entry keeps the fields of the gift
// that came first. Things that differ in idSkin stay apart.
std::vector<GiftItem> RewardUtils::CompactGift(const std::vector<GiftItem>& gifts) {
    std::vector<GiftItem> merged;
    for (const GiftItem& gift : gifts) {
        auto same = std::find_if(merged.begin(), merged.end(), [&](const GiftItem& item) {
            return gift.type != ItemType::Rune && item.CheckSame(gift) && item.idSkin == gift.idSkin;
        });
        if (same == merged.end())
            merged.push_back(gift);
        else
            same->quantity += gift.quantity;
    }
    return merged;
}

std::vector<GiftItem> RewardUtils::ContentsOfChests(const std::vector<GiftItem>& listChestDrop) {
    std::vector<GiftItem> found;
    // A chest's item type is the id of its row, and a chest without a row adds nothing. Merging
    // waits until all are open, so that equal things from different chests become one entry.
    for (const GiftItem& chest : listChestDrop)
        for (const auto* kind : BaseData::Instance().GetTableRows<TableKind::TrialOfGodsChestReward>())
            if (kind->id == static_cast<int>(chest.type)) AppendGifts(found, kind->Open());
    return CompactGift(found);
}

// The id names a special item only when the type is CustomItem, so the type is tested first. The
// word may stand anywhere in the text, whereas SaleGoods::IsChosen wants "Selected" at its start
// and accepts HeroSelectedSpecial too.
static bool IsSpecial(const BaseItem& item, std::string_view word) {
    return item.type == ItemType::CustomItem &&
           ToText(static_cast<SpecialItemType>(item.id)).find(word) != std::string::npos;
}
bool RewardUtils::IsPlayersChoice(const BaseItem& item) { return IsSpecial(item, "Selected"); }
bool RewardUtils::IsRandomItem(const BaseItem& item) { return IsSpecial(item, "Random"); }

BaseItem RewardUtils::RubiesInstead(const BaseItem& item) {
    if (item.type == ItemType::Hero) return {0, 3000, ItemType::Ruby};
    if (IsTypeHeroSkin(item.type)) return {0, 500, ItemType::Ruby};
    if (item.type == ItemType::UnlockTowerPurple) {
        // The tower's id is the index: 0 to 4 bring 1500 rubies, 5 brings 300, and 6 and 7 bring
        // 1200. The range is tested before the array is read, and an id outside it gives an empty
        // item.
        constexpr int kRubies[] = {1500, 1500, 1500, 1500, 1500, 300, 1200, 1200};
        return item.id >= 0 && item.id < 8 ? BaseItem(0, kRubies[item.id], ItemType::Ruby) : BaseItem();
    }
    Log::Error("Not implement type: " + ToText(item.type));
    return {};
}

std::vector<GiftItem> RewardUtils::RollGifts(const std::vector<GiftItem>& listRewards) {
    return ExpandGifts(listRewards);
}

// ---- what the store has sold ----

static std::vector<GiftItem> GivePurchase(const ShopItemData& row, std::vector<GiftItem> gifts,
                                          std::string_view source) {
    // The list is filtered before it is granted, and the filtered list is what the caller gets
    // back.
    gifts = WithoutOwned(std::move(gifts));
    RewardUtils::GiveGifts(gifts, true, source, std::to_string(row.id), true);
    return gifts;
}

std::vector<GiftItem> RewardUtils::AddUnlockHeroDataPurchase(const ShopUnlockHeroItemData* data,
                                                             std::string_view source) {
    // The gifts are rolled once and that result is both given and returned; a second roll for
    // display could show other things.
    return data ? GivePurchase(*data, data->RollGifts(), source) : std::vector<GiftItem>();
}

std::vector<GiftItem> RewardUtils::GivePack(const ShopItemData* data, std::string_view source) {
    return data ? GivePurchase(*data, {data->GiftWithBonus()}, source) : std::vector<GiftItem>();
}

std::vector<GiftItem> RewardUtils::AddSaleBundleDataPurchase(const SaleBundleItemData* data,
                                                             std::string_view source) {
    if (!data) return {};
    // The bundle has to be settled before the grant: OfBundle passes over choices that he owns, so
    // afterwards it could answer with other goods.
    const std::vector<GiftItem> gifts = GivePurchase(*data, SaleGoods::OfBundle(*data), source);
    BaseUser& user = BaseUser::Instance();
    user.Achievements.QueueSave();
    // This changes the shop's record after the grant has done its own saving, which is why a save
    // is queued once more below.
    user.ShopData.CountChampionBundle(data->productID);
    user.ShopData.QueueSave();
    return gifts;
}

// Without a row the plan does not begin: no gift is given and no payment is noted. The gift is
// counted under its own id and not under that of the row. The plan comes by reference, because the
// record itself is changed and saved here.
static std::vector<GiftItem> BeginPlan(int row, PlanRecord& plan, std::string_view source) {
    const auto* data = BaseData::Instance().GetTableRow<DailyPlanRow>(TableKind::ShopPlan, row);
    if (!data) return {};
    const BaseItem gift = data->GetGiftPurchase();
    RewardUtils::GiveGifts(gift, true, source, std::to_string(gift.id), true);
    plan.AddPaid();
    plan.QueueSave();
    return {gift};
}
std::vector<GiftItem> RewardUtils::BeginSmallPlan(std::string_view source) {
    return BeginPlan(PlanRow::kSmall, BaseUser::Instance().ShopData.SmallPlan, source);
}
std::vector<GiftItem> RewardUtils::BeginBigPlan(std::string_view source) {
    return BeginPlan(PlanRow::kBig, BaseUser::Instance().ShopData.BigPlan, source);
}

// Gives the rolled gifts as they are, without the filter that GivePurchase puts before its grant,
// and leaves it to the caller to say whether this was a purchase.
std::vector<GiftItem> RewardUtils::AddUnlockTowerPurpleData(const ShopUnlockHeroItemData* data,
                                                            bool isPurchase) {
    if (!data) return {};
    const std::vector<GiftItem> gifts = data->RollGifts();
    GiveGifts(gifts, true, AnalyticsConstants::SHOP_UNLOCK_TOWER, std::to_string(data->id), isPurchase);
    return gifts;
}

bool RewardUtils::HasHero(int heroId) { return BaseUser::Instance().ProgressData.HasHero(heroId); }

bool RewardUtils::CheckReceivedUnlockHero(const ShopUnlockHeroItemData* data) {
    // The row's id is the hero's id. A missing row answers true before the id is read, so such an
    // offer counts as done.
    return !data || HasHero(data->id);
}

bool RewardUtils::CheckUnlockTower(int id) { return BaseUser::Instance().ShopData.HasPurpleTower(id); }

bool RewardUtils::CheckReceivedUnlockTowerPurple(const ShopUnlockHeroItemData* data) {
    return !data || CheckUnlockTower(data->id);
}

bool RewardUtils::CheckReceivedSaleBundleHero(const SaleBundleItemData* data) {
    if (!data) return true;
    const std::vector<GiftItem> heroes = data->GetHeroes();
    // all_of is true for an empty list, so without this line a bundle that has no heroes would
    // count as bought from the start. With heroes, owning two of three still answers false.
    if (heroes.empty()) return BaseUser::Instance().ShopData.CheckItemPurchased(data->productID);
    return std::all_of(heroes.begin(), heroes.end(), [](auto& hero) { return HasHero(hero.id); });
}
