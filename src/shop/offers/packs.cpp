// The packs and sales that the map of the world offers: when, with which button, and in which popup.
#include "cloud/game_remote_config.h"
#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/home_settings.h"
#include "data/names/constants.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "framework/device/social_links.h"
#include "framework/popups/popups.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"
#include "services/game_analytics.h"
#include "shop/offers/offer_popup.h"

namespace {

// A reference to the player's own record: what is written through it changes the record, and
// QueueSave has to follow.
ShopData& PlayerShop() { return BaseUser::Instance().ShopData; }

// The lambda holds a view of the name and not a copy, so the name must outlive the row it is put
// in. The constants used here do.
auto Opens(std::string_view scene) {
    return [scene](WorldMapScene&) { SSSceneManager::Instance().PopUp(scene); };
}

// ---- the premium edition ----

void GivePremiumGifts(WorldMapScene&) {
    const std::vector<GiftItem>& gifts = Settings<HomeSettings>().premiumGifts;
    // Marked as received and queued for saving before the gifts are given, so that a failure on
    // the way does not make the popup due again and give them twice.
    PlayerShop().IsPremiumReceived = true;
    PlayerShop().QueueSave();
    RewardUtils::GiveGifts(gifts, true, "premium");
    Popups::ShowGiftPopup(
        RewardGiftPopupData{gifts, "", LocalizeUtils::GetText(LocalizeKey::premium_rewards)});
    // Comes last, so that the backup is asked for when both the mark and the gifts are in the
    // player's data.
    BaseUser::AskForBackup("Premium received");
}
const FeatureRow<WorldMapPopup> kPremiumPopup{{
    .order = 1,
    .kind = PopupKind::Paid,
    .name = "premium_gifts",
    .isDue = [](WorldMapScene&) { return SocialUtils::IsPremium() && !PlayerShop().IsPremiumReceived; },
    .open = GivePremiumGifts,
}};

// ---- the starter pack and the expert pack ----

// One of several rows, chosen from afar, for a few days from the moment when it is first found fit.
struct TimedPack {
    // The pack itself is constant. What changes lies in ShopData and is reached through pointers
    // to members, so the same code serves several packs, each with its own state.
    TableKind table;
    const char* remoteIndex;
    bool ShopData::*purchased;
    // In seconds on the clock of NowInSeconds; 0 means that the time has not begun.
    int64_t ShopData::*timeEnd;
    OfferSnooze ShopData::*snooze;

    // Index 0 stands in when no other is set from afar. A changed index brings another row, but
    // the flag and the end belong to the pack and stay. Null when the table has no such row.
    const SaleBundleItemData* Row() const {
        const int index = GameRemoteConfig::Instance().GetValue(remoteIndex, 0);
        return BaseData::Instance().GetTableRow<SaleBundleItemData>(table, index);
    }
    // Below zero once the end has passed, and without meaning while timeEnd is 0.
    int64_t SecondsLeft() const { return PlayerShop().*timeEnd - TimeManager::Instance().NowInSeconds(); }

    // More than a question: the first call that finds the pack fit starts its time and queues a
    // save. It can be const because the change is made in ShopData.
    bool OpenIfDue() const {
        const SaleBundleItemData* row = Row();
        if (!row || PlayerShop().*purchased || !DataUtils::IsBundleStillWanted(*row) ||
            !row->IsConditionMet())
            return false;
        // A row without a length has no end, so it is open whether or not the clock is known.
        if (row->timeResetNextBuy <= 0) return true;
        // Until the time agrees with the server no end is set or compared, so the pack stays
        // hidden for now and is tried again at the next call.
        if (!TimeManager::Instance().IsSyncedTimeWithServer) return false;
        // An end that is further away was set by a clock that ran ahead.
        const int64_t length = row->timeResetNextBuy * BuildSettings::Instance().SecondsPerDay();
        // For 3 days of 86400 seconds the length is 259200. Begun at 1000000, the pack ends at
        // 1259200. A stored end of 2000000 would leave 1000000 seconds, more than the length, so
        // it is set anew. An end that has passed is neither 0 nor too far away, so the pack does
        // not begin again.
        if (PlayerShop().*timeEnd == 0 || SecondsLeft() > length) {
            PlayerShop().*timeEnd = TimeManager::Instance().NowInSeconds() + length;
            PlayerShop().QueueSave();
        }
        return SecondsLeft() > 0;
    }
    WorldMapOffer::State State() const {
        if (!OpenIfDue()) return {};
        // Safe to dereference, since OpenIfDue has found the row, and it has set the end where one
        // is needed. Without a length hasTime is false and the seconds mean nothing.
        return {.isShown = true, .hasTime = Row()->timeResetNextBuy > 0, .secondsLeft = SecondsLeft()};
    }
    // It opens by itself today.
    bool OpenForToday() const { return OpenIfDue() && (PlayerShop().*snooze).MayShowToday(); }
};

// The pack is a template argument and not a parameter, because Rules holds plain function pointers
// and a lambda converts to one just when it captures nothing. This asks for a pack that lives as
// long as the program.
template <const TimedPack& pack>
OfferPopup::Rules RulesOf(void (*report)(), std::string_view logPrefix) {
    // Asking for the seconds goes through State, so it can start the pack's time as well. Worth is
    // left at its default, Value.
    return {
        .row = []() -> const ShopItemData* { return pack.Row(); },
        .secondsLeft = [] { return pack.State().hasTime ? std::optional(pack.SecondsLeft()) : std::nullopt; },
        .purchased = pack.purchased,
        .snooze = pack.snooze,
        .report = report,
        .logPrefix = logPrefix,
    };
}

// The values follow the order of the fields in TimedPack: table, index, purchased, end, snooze.
constexpr TimedPack kStarter{TableKind::BUNDLE_STARTER_PACK, GameRemoteConfig::shop_home_starter_pack_index,
                             &ShopData::starterPackPurchased, &ShopData::timeEndStarterPack,
                             &ShopData::StarterPackData};
constexpr TimedPack kExpert{TableKind::BUNDLE_FIRST_PURCHASE, GameRemoteConfig::shop_home_expert_pack_index,
                            &ShopData::expertPackPurchased, &ShopData::timeEndExpertPack,
                            &ShopData::ExpertPackSnooze};
// A popup keeps a reference to its rules, not a copy, so they have to stand here for the whole
// run.
const auto kStarterRules = RulesOf<kStarter>(GameAnalytics::StartPackPurchase, "ShopStarterPackScene === ");
const auto kExpertRules =
    RulesOf<kExpert>(GameAnalytics::LogExpertPackPurchase, "ShopFirstPurchaseScene === ");

WorldMapOffer::State StarterPackState() { return kStarter.State(); }
WorldMapOffer::State ExpertPackState() { return kExpert.State(); }

const FeatureRow<WorldMapOffer> kStarterOffer{{
    .order = 2,
    .button = "StarterPackButton",
    .icon = "Shop/sign_starter_pack",
    .text = "shop/starter_pack",
    .state = StarterPackState,
    .tap = Opens(SceneNameConstants::STARTER_PACK_SCENE),
}};
const FeatureRow<WorldMapOffer> kExpertOffer{{
    .order = 3,
    .button = "ExpertPackButton",
    .icon = "Shop/sign_expert_pack",
    .text = "shop/expert_pack",
    .state = ExpertPackState,
    .tap = Opens(SceneNameConstants::FIRST_PURCHASE_SCENE),
}};
// The snooze keeps this popup from opening by itself, while the button on the map asks State and
// stays. The tap is copied from the offer, which therefore has to be defined above.
const FeatureRow<WorldMapPopup> kStarterPopup{{
    .order = 13,
    .name = SceneNameConstants::STARTER_PACK_SCENE,
    .isDue = [](WorldMapScene&) { return kStarter.OpenForToday(); },
    .open = kStarterOffer.row.tap,
}};
const FeatureRow<WorldMapPopup> kExpertPopup{{
    .order = 14,
    .name = SceneNameConstants::FIRST_PURCHASE_SCENE,
    .isDue = [](WorldMapScene&) { return kExpert.OpenForToday(); },
    .open = kExpertOffer.row.tap,
}};

// ---- promotions and flash sales ----

const TabbedOfferPopup::Rules kPromotionRules{
    .table = TableKind::ShopPromotion,
    .worth = Worth::Discount,
    .isOpen = [](int tab) { return PlayerShop().GetPromotionUserData(tab)->OpenIfDue(tab); },
    .secondsLeft = [](int tab) { return PlayerShop().GetPromotionUserData(tab)->OfferSecondsLeft(); },
};
// Unlike the promotions, which have a record for each tab, these ask ShopData itself by tab. Worth
// stays at its default, so the tabs show a value and not a discount.
const TabbedOfferPopup::Rules kFlashSaleRules{
    .table = TableKind::ShopPromotionFlashSale,
    .isOpen = [](int tab) { return PlayerShop().OpenIfDue(tab); },
    .secondsLeft = [](int tab) { return PlayerShop().OfferSecondsLeft(tab); },
};

// Written by FlashSaleState and read at the tap, so the popup opens on the sale that was last
// announced; -1 when there is none.
int flashSaleIndex = -1;  // the one that the button stands for

WorldMapOffer::State FlashSaleState() {
    flashSaleIndex = PlayerShop().LastOpenFlashSale();
    if (flashSaleIndex < 0) return {};
    // The end may have passed by the time it is read; -2 seconds become 0.
    return {.isShown = true,
            .hasTime = true,
            .secondsLeft = std::max<int64_t>(PlayerShop().OfferSecondsLeft(flashSaleIndex), 0)};
}
void FlashSalePromotionBundleClick(WorldMapScene&) {
    // The sale may have ended since the button was drawn. With -1 the popup takes its first open
    // tab, or closes if none is open.
    if (!PlayerShop().OpenIfDue(flashSaleIndex)) flashSaleIndex = -1;
    SSSceneManager::Instance().PopUp(SceneNameConstants::SHOP_PACKAGE_PROMOTION_FLASH_SALE, flashSaleIndex);
}
const FeatureRow<WorldMapOffer> kFlashSaleOffer{{
    .order = 1,
    .button = "FlashSaleButton",
    .icon = "Shop/sign_flash_sale",
    .text = "shop/flash_sale",
    .state = FlashSaleState,
    .tap = FlashSalePromotionBundleClick,
}};
// Asking whether it is due also sets flashSaleIndex, which the opening then uses.
const FeatureRow<WorldMapPopup> kFlashSalePopup{{
    .order = 12,
    .name = SceneNameConstants::SHOP_PACKAGE_PROMOTION_FLASH_SALE,
    .isDue = [](WorldMapScene&) { return FlashSaleState().isShown; },
    .open = FlashSalePromotionBundleClick,
}};

// ---- towers ----

const OfferPopup::Rules kTowerRules{
    .row = OfferRow<TableKind::ShopTowerBundle>,
    .report = GameAnalytics::TowerBundlePurchase,
    .logPrefix = "ShopTowerBundleScene === ",
};
// Without secondsLeft the sheet hides its time, and without a purchased flag the product id tells
// whether it was bought.
const OfferPopup::Rules kDragonRules{
    .row = OfferRow<TableKind::ShopTowerDragonBundle>,
    .report = GameAnalytics::TowerDragonBundlePurchase,
};

bool CanBuyTowerBundle() {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::ShopTowerBundle>(0);
    if (!row || PlayerShop().CheckItemPurchased(row->productID) || !row->IsConditionMet()) return false;
    // One lacking tower is enough: with two of three the bundle is still offered, with all three
    // it is not. An empty list gives false, so there is no offer.
    return std::ranges::any_of(row->itemList,
                               [](const auto& tower) { return !PlayerShop().HasPurpleTower(tower.id); });
}
// A null row counts as not for sale, so the caller can pass on what the rules return without a
// test.
bool CanBuyTowerDragonBundle(const ShopItemData* row) {
    return row && !PlayerShop().CheckItemPurchased(row->productID) && PlayerShop().LacksGrownDragon();
}

const FeatureRow<WorldMapOffer> kTowerBundleOffer{{
    .order = 20,
    .button = "TowerBundleButton",
    .icon = "Shop/sign_tower_bundle",
    .text = "worldmap/offer_towers",
    .state = []() -> WorldMapOffer::State {
        if (!CanBuyTowerBundle()) return {};
        // The row exists here, because CanBuyTowerBundle has just looked at the same one, position
        // 0 of the table.
        return {.isShown = true,
                .hasTime = kTowerRules.row()->timeResetNextBuy > 0,
                .secondsLeft = PlayerShop().TowerBundleData.OfferSecondsLeft()};
    },
    .tap = Opens(SceneNameConstants::TowerBundleScene),
}};
// Sets isShown alone, so the button has no countdown.
const FeatureRow<WorldMapOffer> kDragonBundleOffer{{
    .order = 21,
    .button = "DragonBundleButton",
    .icon = "Shop/sign_dragon_bundle",
    .text = "worldmap/offer_dragons",
    .state = [] { return WorldMapOffer::State{.isShown = CanBuyTowerDragonBundle(kDragonRules.row())}; },
    .tap = Opens(SceneNameConstants::TowerDragonBundleScene),
}};
// It has no snooze, so it is due whenever the bundle can be bought.
const FeatureRow<WorldMapPopup> kTowerBundlePopup{{
    .order = 11,
    .name = SceneNameConstants::TowerBundleScene,
    .isDue = [](WorldMapScene&) { return CanBuyTowerBundle(); },
    .open = kTowerBundleOffer.row.tap,
}};

// ---- heroes and their looks ----

const OfferPopup::Rules kAllHeroRules{
    .row = OfferRow<TableKind::SHOP_ALL_HERO_BUNDLE>,
    .worth = Worth::Discount,
};
// The two looks are rows 0 and 1 of one table, and each has its own snooze, so hiding one for
// today leaves the other.
const OfferPopup::Rules kSkinRules{.row = OfferRow<TableKind::SHOP_SKIN_BUNDLE, 0>,
                                   .snooze = &ShopData::SkinBundleData};
const OfferPopup::Rules kDragonSkinRules{.row = OfferRow<TableKind::SHOP_SKIN_BUNDLE, 1>,
                                         .snooze = &ShopData::DragonSkinBundleData};

// For a single hero it is no bundle.
bool CanBuyAllHeroBundle() {
    const auto* row = BaseData::Instance().GetTableRow<TableKind::SHOP_ALL_HERO_BUNDLE>(0);
    // Both ends of the range count, and a missing hero adds 1. Two missing make an offer, one does
    // not.
    int lacking = 0;
    for (int id = Constants::MinHeroIdPurchase; id <= Constants::MaxHeroIdPurchase; ++id)
        lacking += !RewardUtils::HasHero(id);
    return row && row->IsConditionMet() && lacking > 1;
}
const FeatureRow<WorldMapOffer> kAllHeroesOffer{{
    .order = 10,
    .button = "AllHeroesButton",
    .icon = "Shop/sign_all_heroes",
    .text = "worldmap/offer_heroes",
    .state = []() -> WorldMapOffer::State {
        // The row is dereferenced below, which this test allows: it fails without one.
        if (!CanBuyAllHeroBundle()) return {};
        return {.isShown = true,
                .hasTime = kAllHeroRules.row()->timeResetNextBuy > 0,
                .secondsLeft = PlayerShop().AllHeroBundleData.GetTimeRemain()};
    },
    .tap = Opens(SceneNameConstants::ALL_HERO_SCENE),
}};

}  // namespace

// Each line makes a class that binds its rules in the constructor and registers it under its name.
// The rules must be of the kind's own Rules type, or the line does not compile.
OFFER_POPUP(ShopStarterPackScene, OfferPopup, kStarterRules);
OFFER_POPUP(ShopFirstPurchaseScene, OfferPopup, kExpertRules);
OFFER_POPUP(ShopTowerBundleScene, OfferPopup, kTowerRules);
OFFER_POPUP(ShopTowerDragonBundleScene, OfferPopup, kDragonRules);
OFFER_POPUP(ShopAllHeroScene, OfferPopup, kAllHeroRules);
OFFER_POPUP(ShopSkinScene, OfferPopup, kSkinRules);
OFFER_POPUP(ShopDragonSkinScene, OfferPopup, kDragonSkinRules);
// These two take a tab as their data; the popups above ignore what they are given.
OFFER_POPUP(ShopPromotionScene, TabbedOfferPopup, kPromotionRules);
OFFER_POPUP(ShopPromotionFlashSaleScene, TabbedOfferPopup, kFlashSaleRules);
