/*
 * Keeps a record in Preferences of purchases that were settled while the player was elsewhere, and
 * shows it from the world map's popups. Note and NoteFailed load the record, append to it and
 * write it back; the map's popup row is due while the key exists, and its opener removes the key.
 * Tell only asks the map to look for its next popup. The second half judges from the player's own
 * records whether a product may still be sold: WhyNotSold goes through IsOwnedAlready first, and
 * that begins with IAPManager::CheckReceived.
 */
#include "shop/store/late_purchases.h"

#include <nlohmann/json.hpp>

#include "data/names/scene_names.h"
#include "data/records/special_item.h"
#include "data/text/localize_utils.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/popups/popups.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/timer_service.h"
#include "home/world_map.h"
#include "player/base_user.h"
#include "player/wrong_clock.h"
#include "rewards/gift_popup.h"
#include "shop/offers/limited_card.h"
#include "shop/store/iap_manager.h"

namespace {

// All that he has not been told yet.
struct UntoldPurchases {
    // Ids and not titles are stored, as the titles are looked up only when the news is told.
    // Nothing removes duplicates: a product bought twice is named twice.
    std::vector<std::string> paid, failed;  // by the products' ids
    std::vector<GiftItem> gifts;

    static void Describe(Type<UntoldPurchases>& t) {
        t.Field("paid", &UntoldPurchases::paid);
        t.Field("failed", &UntoldPurchases::failed);
        t.Field("gifts", &UntoldPurchases::gifts);
    }
    static constexpr std::string_view kKey = "arrived_purchases";
    // Without the key the text is "{}", so a first load gives empty lists. Each call returns its
    // own copy, and changes to it count only after Save.
    static UntoldPurchases Load() {
        UntoldPurchases news;
        FromJson(news, JsonTree::TryParse(Preferences::Instance().GetText(kKey, "{}")));
        return news;
    }
    void Save() const { Preferences::Instance().SetText(kKey, JsonTree::Print(ToJson(*this))); }
};

// A product that is no longer in the catalogue still gets a mention, by its bare id: with only the
// first of "a" and "b" known and titled "Gems", the result is "Gems, b".
std::string NamesOf(const std::vector<std::string>& products) {
    std::string names;
    for (const std::string& id : products) {
        const auto* row = IAPManager::Instance().Products.Find(id);
        names += (names.empty() ? "" : ", ") + (row ? IAPManager::ProductTitle(**row) : id);
    }
    return names;
}

void TellUntoldPurchases(WorldMapScene& map) {
    const UntoldPurchases news = UntoldPurchases::Load();
    // Removed before any popup opens, because closing the last one calls OpenNextPopup, which
    // would otherwise find the same news due again. What arrives while these popups are up starts
    // a new record.
    Preferences::Instance().Delete(UntoldPurchases::kKey);
    // Exactly one popup carries this action, or the map would move on twice: the one for failures
    // when nothing was paid, otherwise the one for what was paid.
    const Action next(&map, "next news", [&map] { map.OpenNextPopup(); });
    if (!news.failed.empty())
        Popups::ShowLongText(NamesOf(news.failed), LocalizeUtils::GetText("shop/payment_failed"), {},
                             news.paid.empty() ? next : Action());
    if (news.paid.empty()) return;
    const std::string title = LocalizeUtils::GetText("shop/payment_arrived_title");
    const std::string text = LocalizeUtils::GetFormattedText("shop/payment_arrived", {NamesOf(news.paid)});
    // A purchase may be noted with an empty gift list, and then it is told in words alone.
    if (news.gifts.empty())
        Popups::ShowLongText(title, text, {}, next);
    else
        Popups::ShowGiftPopup(RewardGiftPopupData{news.gifts, text, title}, {}, next);
}

// The key alone decides whether this is due, and the lists need no look: the key is written only
// after something was appended, and is deleted whole. Being in Preferences, it also brings the
// popup up after a restart.
const FeatureRow<WorldMapPopup> kUntoldPurchases{{
    .order = -20,
    .kind = PopupKind::Paid,
    .isDue = [](WorldMapScene&) { return Preferences::Instance().Has(UntoldPurchases::kKey); },
    .open = TellUntoldPurchases,
}};

}  // namespace

void LatePurchases::Note(const std::string& productId, const std::vector<GiftItem>& gifts) {
    UntoldPurchases news = UntoldPurchases::Load();
    news.paid.push_back(productId);
    AppendGifts(news.gifts, gifts);
    news.Save();
}

void LatePurchases::NoteFailed(const std::string& productId) {
    UntoldPurchases news = UntoldPurchases::Load();
    news.failed.push_back(productId);
    news.Save();
}

void LatePurchases::Tell() {
    // On another scene the cast gives null and nothing is scheduled; the record stays until the
    // map looks for its popups.
    if (auto* map = dynamic_cast<WorldMapScene*>(
            SSSceneManager::Instance().GetController(SceneNameConstants::WORLD_MAP)))
        TimerService::Instance().Invoke(map, &WorldMapScene::OpenNextPopup,
                                        1);  // his gifts fly to their counter first
}

// ---- pages that are older than what has arrived ----

static bool IsWeekBundleSoldOut(PeriodBundles& record, const ShopItemData& row) {
    // Renewed before the count is read, so that purchases of an earlier period do not use up this
    // one. With a limit of 3, counts 0 to 2 can still buy and 3 cannot; a limit of 0 or less never
    // sells out.
    record.RenewPeriods();
    const int limit = LimitedBundleCard::LimitOf(row);
    return limit > 0 && record.GetNumberPurchased(row.imageId) >= limit;
}

// Compares addresses, not contents, so the row must be the table's own object; a copy of it would
// not be recognised.
static bool IsSkillRow(const ShopItemData& row) {
    return std::ranges::count(BaseData::Instance().GetTableRows<TableKind::ShopAutoBundle>(), &row) > 0;
}

// Matters only while the clock may be ahead, when an end time that seems past may not be. Any
// stored end above 0 is then enough to hold the sale back. Only membership and the skill rows that
// run out are concerned.
static bool MayStillHave(const ShopItemData& row) {
    if (!WrongClock::MayBeAhead()) return false;
    const BaseUser& user = BaseUser::Instance();
    return row.type == ItemType::Membership
               ? user.ShopData.MembershipData.timeEnd > 0
               : IsSkillRow(row) && row.IsConsumable() && user.ProgressData.autoSkillData.endTime > 0;
}

// Ownership is tested first, so a player who surely has it is told that, and not sent to mend his
// clock.
std::string LatePurchases::WhyNotSold(const ShopItemData& row) {
    if (IsOwnedAlready(row)) return LocalizeUtils::GetText("shop/already_yours");
    return MayStillHave(row) ? LocalizeUtils::GetText(Connectivity::WhyNoDate().hint) : "";
}

bool LatePurchases::TellIfPending(const ShopItemData& row) {
    const bool isPending = Store::Instance().IsPaymentPending(row.productID);
    if (isPending) Popups::ShowLongText("", LocalizeUtils::GetText("shop/payment_late"));
    return isPending;
}

bool LatePurchases::IsOwnedAlready(const ShopItemData& row) {
    if (IAPManager::CheckReceived(row)) return true;
    using enum ItemType;
    BaseUser& user = BaseUser::Instance();
    const ShopData& shop = user.ShopData;
    const AutoSkillData& skills = user.ProgressData.autoSkillData;
    switch (row.type) {
        case Invest:
        case BlackFridayInvestNormal:
            return shop.SmallPlan.IsOpen();
        case InvestBig:
        case BlackFridayInvestPremium:
            return shop.BigPlan.IsOpen();
        case Growth:
            return shop.GrowthData.IsOpen();
        case Membership:
            return shop.MembershipData.CheckMembershipOpen();
        case BattlePassPremium:
            return user.LastingEvents.battlePassEventData.IsPremium();
        case StarterPack:
            return shop.starterPackPurchased;
        case ExpertPack:
            return shop.expertPackPurchased;
        case WeekBundle:
            // Unlike a plain lookup, this may change the record, since the periods are renewed on
            // the way.
            return IsWeekBundleSoldOut(user.LastingEvents.periodBundles, row);
        case HeroSkinOffer:
            // A row of this type must be a HeroSkinOfferData: a cast to a reference throws
            // std::bad_cast instead of giving null.
            return dynamic_cast<const HeroSkinOfferData&>(row).CheckSkinUnlocked();
        case SaleBundle:
            // A consumable bundle may be bought again and again, so having bought it once does not
            // count here.
            return !row.IsConsumable() && shop.CheckItemPurchased(row.productID);
        default:
            // Skill rows are known by their table and not by a type, so they are sought only after
            // the types above. A consumable one counts while its time runs, the other kind once it
            // is unlocked.
            return IsSkillRow(row) && (row.IsConsumable() ? skills.IsAvailable() : skills.isUnlocked);
    }
}
