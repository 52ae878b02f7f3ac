/*
 * Takes a purchase from the tap to the gifts. The shop's tables become a catalogue, Init opens the
 * store with it, and Buy notes an order and hands the product over. The store answers through
 * OnPurchaseFailed or OnConfirmed, perhaps long after or in a later start of the game; OnConfirmed
 * classifies the purchase, gives and saves it, tells the player, and returns false as long as the
 * store has to keep it. An entry in pendingOrders stands while an answer is due, and its isLate
 * says that the screen is no longer covered for it. The transaction's id ties gifts, choices and
 * receipts together, so the same purchase may arrive more than once.
 */
#include "shop/store/iap_manager.h"

#include <fmt/format.h>

#include <nlohmann/json.hpp>

#include "cloud/auth.h"
#include "cloud/cloud_steps.h"
#include "cloud/game_remote_config.h"
#include "cloud/ownership.h"
#include "cloud/player_cloud.h"
#include "data/build_settings.h"
#include "data/data_utils.h"
#include "data/names/pref_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/storage/preferences.h"
#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/events/event_dispatcher.h"
#include "framework/events/event_manager.h"
#include "framework/popups/popups.h"
#include "framework/rows/setting_rows.h"
#include "framework/rows/start_steps.h"
#include "framework/rows/world_map_rows.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/outcome_sound.h"
#include "framework/time/time_manager.h"
#include "home/save_notice.h"
#include "player/base_user.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"
#include "rewards/sale_goods.h"
#include "services/game_analytics.h"
#include "shop/store/late_purchases.h"

static void ReadCatalogue() { IAPManager::Instance().ReadIAPData(); }
static Routine OpenStore() {
    // The store waits up to ten seconds for the remote settings, since they choose the tables from
    // which the catalogue is made. Begun at 100, it opens at 110 even without them.
    const double latest = World::Instance().RealTime() + 10;
    co_await Until([latest] {
        return GameRemoteConfig::Instance().HasSettings() || World::Instance().RealTime() >= latest;
    });
    IAPManager::Instance().Init();
}
static const FeatureRow<StartStep> kReadCatalogue{{.moment = StartMoment::DataRead, .run = ReadCatalogue}};
// Comes after the step that reloads the shop's tables: the catalogue holds pointers to their rows
// and has to be filled from the new ones.
static const FeatureRow<CloudStep> kReadCatalogueAgain{
    {.moment = CloudMoment::ShopVariantsChosen, .order = 1, .run = ReadCatalogue}};
static const FeatureRow<StartStep> kOpenStore{
    {.moment = StartMoment::CanPlay, .run = [] {
         IAPManager::Instance().AskForPendingPurchases();  // perhaps another player has come
         World::Instance().Start(OpenStore());
     }}};
// A further try on the map. Init returns at once when the store is open or still being opened.
static const FeatureRow<WorldMapStep> kOpenStoreAgain{
    {.run = [](WorldMapScene&) { IAPManager::Instance().Init(); }}};
static const FeatureRow<SettingKind> kRestorePurchase{
    {.type = TypeBtnSetting::RestorePurchase, .action = [] { IAPManager::Instance().RestorePurchases(); }}};

// These events are the moments at which something that could not be done before may succeed: a
// receipt turns out to be missing, the clock is right at last, another player has come, or the
// connection is back.
IAPManager::IAPManager() {
    BaseUser::missesReceipt += {this, &IAPManager::GiveAgain};
    TimeManager::synced += {this, &IAPManager::AskForPendingPurchases};
    EventManager::UserInfoChanged +=
        {this, &IAPManager::AskForPendingPurchases};  // what he has paid for before
    Connectivity::askAgain += {this, "connect", [this] { Init(); }};
}

// What was paid in the game of the device may arrive in an account that has taken that along meanwhile. It
// comes to both: by its transaction the product waits for that game, and the account that has received it.
static constexpr std::string_view kPaidHere = "paid_here";
static void KeepForGameOfDevice(const Store::Purchase& purchase) {
    const std::string place = Ownership::KeyPrefixOnDevice(purchase.buyer);
    // Without a place there is no game of the device that has to get this purchase as well.
    if (place.empty()) return;
    Preferences& kept = Preferences::Instance();
    Json waiting = JsonTree::TryParse(kept.GetText(place + std::string(kPaidHere), "{}"));
    // For example "T1" leads to ["gem_1", "abc"]: the product, then the account that has received
    // it. AskForPendingPurchases reads them by these places. With the transaction as the key, a
    // purchase that is noted again replaces its own entry.
    waiting[purchase.transactionId] = {purchase.productId, BaseUser::Instance().UserInfoData.token_id};
    kept.SetText(place + std::string(kPaidHere), JsonTree::Print(waiting));
    BaseUser::Instance().ShopData.NotePayer(purchase.transactionId,
                                            kept.GetText(place + std::string(PlayerPrefsConstants::PAYER)));
}

// Asks in two places: the store, for what it still holds, and the list that KeepForGameOfDevice
// has written. The second is opened only by a game without an account's token, which is the game
// it waits for.
void IAPManager::AskForPendingPurchases() {
    if (isReady) Store::Instance().DeliverPendingPurchases();
    Preferences& kept = Preferences::Instance();
    BaseUser& user = BaseUser::Instance();
    if (!kept.Has(kPaidHere) || !user.UserInfoData.token_id.empty()) return;
    const Json waiting = JsonTree::TryParse(kept.GetText(kPaidHere));
    // Entries are taken out of a copy, because the loop still walks through the original.
    Json left = waiting;
    for (const auto& [transaction, arrived] : waiting.items()) {
        // This purchase carries no receipt, by which OnConfirmed tells it from an order under way.
        // If it cannot be given now, for instance because the clock is not right yet, it stays in
        // the list.
        if (!OnConfirmed({.productId = arrived[0], .transactionId = transaction})) continue;
        user.ShopData.ClaimReceipts(arrived[1]);
        left.erase(transaction);
    }
    // Written after the loop. Should the game end before this, the entries come again, and
    // OnConfirmed finds their transactions among those received and gives nothing twice.
    kept.SetText(kPaidHere, JsonTree::Print(left));
}

void IAPManager::AddProducts(const ShopItemData* row, bool isConsumable) {
    if (!row || !row->IsInStore()) return;
    // A product that is listed twice is reported, and the later row takes its place.
    if (Products.Contains(row->productID)) Log::Error("[IAP] productId exists: " + row->productID);
    Products[row->productID] = row;
    if (!isConsumable) nonConsumableProducts.insert(row->productID);
}

void IAPManager::AddProducts(TableKind table, bool isConsumable) {
    for (const auto* row : BaseData::Instance().GetTableRows<ShopItemData>(table))
        AddProducts(row, isConsumable);
}

void IAPManager::ReadIAPData() {
    Log::Info("Read IAP Data");
    // The old entries point to rows that a reload may have replaced, so they go before the shelves
    // add theirs.
    ClearProducts();
    for (const StoreShelf* shelf : FeatureRow<StoreShelf>::All()) shelf->add(*this);
    // Comes last, since it has to reach the products of all shelves.
    if (BuildSettings::Instance().ForceAllIAPConsumable) ForceIAPConsumable();
}

void IAPManager::Init(Callback<bool> callback) {
    if (BaseUser::Instance().UserInfoData.IsInChina()) return;
    // Answers at once with the present state. Whoever calls while the store is being opened
    // therefore hears false and is not called again when it is ready.
    if (isReady || isWaitForInit || Products.IsEmpty()) return callback(isReady);
    std::vector<Store::Product> catalogue;
    for (const auto& [id, row] : Products)
        catalogue.push_back({.id = id,
                             .isConsumable = !nonConsumableProducts.contains(id),
                             .title = ProductTitle(*row),
                             .price = std::round(row->StorePrice() * 100.0) / 100});
    Store& store = Store::Instance();
    store.confirmed = [](const Store::Purchase& purchase) { return Instance().OnConfirmed(purchase); };
    store.buyer = [] { return BaseUser::Instance().Owner(); };
    const Callback<const std::string&, const std::string&> onFailed(this, &IAPManager::OnPurchaseFailed);
    // Taken off before it is put on, so that a second try after a failure does not leave two
    // handlers, which would report a failed payment twice.
    store.failed -= onFailed;
    store.failed += onFailed;
    Log::Info("[IAP] Initialize IAP");
    callbackInit = callback;
    store.Connect(catalogue, {this, &IAPManager::OnInitialized});
    isWaitForInit = true;
}

void IAPManager::OnInitialized(Store::State state) {
    // Cleared on failure as well, or no later Init would try again.
    isWaitForInit = false;
    isReady = state == Store::State::Ready;
    isReady ? Log::Info("[IAP] OnInitialized: PASS") : OnInitializeFailed(state);
    InvokeCallbackInitIAP(isReady);
}

void IAPManager::OnInitializeFailed(Store::State state) {
    Log::Info("[IAP] Billing failed to initialize!");
    if (state == Store::State::Unavailable) Log::Info("[Buy] Billing disabled!");
    if (state == Store::State::NoProducts) Log::Info("[Buy] No products available for purchase!");
    if (state == Store::State::UnknownApp)
        Log::Error("[Buy] Is your App correctly uploaded on the relevant publisher console?");
}

std::string IAPManager::GetPriceById(const std::string& productID, float priceLocal) const {
    const Store::Product* product = Store::Instance().Find(productID);
    // Before the store is open a missing product is to be expected; afterwards it is an error.
    if (!product)
        (isReady ? Log::Error
                 : Log::Info)(fmt::format("Can't get price of {0}: {1}", productID, "not in the store"));
    // An empty text and "$0.01" count as no price. Then the price of the table is shown in
    // dollars, so 4.99 becomes "$4.99".
    const bool isKnown = product && !product->priceText.empty() && product->priceText != "$0.01";
    return isKnown ? product->priceText : fmt::format("${}", priceLocal);
}

std::string IAPManager::GetPreviousLocalPrice(const ShopItemData& row) const {
    return DataUtils::ChangeNumberInPriceLocal(GetPrice(row), row.GetMultiplier());
}

static void TellFailure() { Popups::ShowNotifyPopup(LocalizeUtils::GetText("shop/payment_failed")); }

// That a payment is on its way, while he reads it. It must not lie below what has arrived.
static Ref<SSController> pendingNotice;
// Remembers the notice from the moment it is shown until it is closed, so that Tell can close it
// when the purchase arrives.
static void ShowPaymentPending() {
    auto keep = [] {
        pendingNotice = SSSceneManager::Instance().GetController(SceneNameConstants::NOTIFY_REQUIRE_POPUP);
    };
    Popups::ShowLongText("", LocalizeUtils::GetText("shop/payment_late"), {nullptr, "shown", keep},
                         {nullptr, "closed", [] { pendingNotice = {}; }});
}

// Of anything else a second one may be worth nothing to him.
static bool IsWorthPayingTwice(const std::string& productID) {
    const auto* row = IAPManager::Instance().Products.Find(productID);
    return row && ((*row)->type == ItemType::Ruby || (*row)->type == ItemType::Topaz);
}

// Whose phone it is, when somebody pays there without an account: his own has it all, whoever takes the game
// along before him. Where nobody has chosen a name the phone is nobody's yet, and after a visit nobody knows.
static void NotePayer() {
    if (Auth::IsUserLoggedIn) return;
    auto note = [](bool isKnown) {
        // Without an answer from the games service the payer noted earlier stays.
        if (!isKnown) return;
        const GamesService::Player player = *GamesService::Instance().LocalPlayer();
        const std::string account = Auth::IdInCloud(player.id);
        // An empty text is written on purpose: it takes the place of an earlier payer, who may not
        // be the one who pays now.
        const bool isUnknown = player.isNameMadeUp || Ownership::WasVisitor(account);
        Preferences::Instance().SetText(PlayerPrefsConstants::PAYER, isUnknown ? "" : account);
    };
    GamesService::Instance().Authenticate(false, {nullptr, "payer", note});
}

// Nothing is paid until all checks are passed: the goods are still sold, no payment for them is
// under way, the store knows the product, and the disk takes what has been chosen. A refusal
// answers the callback with false; only for a payment that is already late is the callback kept
// for its arrival.
void IAPManager::Buy(const std::string& productID, PurchaseCallback callback) {
    const auto* row = Products.Find(productID);
    // The page may be older than what has arrived since.
    if (const std::string whyNot = row ? LatePurchases::WhyNotSold(**row) : ""; !whyNot.empty()) {
        Popups::ShowNotifyPopup(whyNot);
        PostEvent(this, EventID::ReloadShop);
        return callback(false, {});
    }
    // He may have paid before this start of the game.
    if (Store::Instance().IsPaymentPending(productID))
        pendingOrders.try_emplace(productID, Order{.isLate = true});
    if (const auto order = pendingOrders.find(productID); order != pendingOrders.end()) {
        // Once the loading cover is gone the player is no longer held by this order, so it counts
        // as late from here on.
        order->second.isLate |= !SSSceneManager::Instance().IsShowLoading();
        if (!order->second.isLate) return callback(false, {});  // a second tap pays nothing
        if (!IsWorthPayingTwice(productID)) {
            // The page that asked last gets the answer. Rubies and topaz go on below instead and
            // are bought a second time, with a new order in place of this one.
            order->second.answer = callback;
            return ShowPaymentPending();
        }
    }
    Log::Info("[IAP] Purchasing product: " + productID);
    const bool isOpen = isReady && !BaseUser::Instance().UserInfoData.IsInChina();
    const Store::Product* product = isOpen ? Store::Instance().Find(productID) : nullptr;
    if (!product) {
        Log::Info(isReady ? "[IAP] BuyProductID: FAIL. Not purchasing product, either is not found or is not "
                            "available for purchase"
                          : "[IAP] BuyProductID FAIL. Not initialized.");
        TellFailure();
        return callback(false, {});
    }
    // What he has chosen for it must outlast a game that ends while he pays. Without something new, a disk
    // that is full would take it as saved, and have no room for what he has bought.
    if (const auto* bundle = row ? dynamic_cast<const SaleBundleItemData*>(*row) : nullptr)
        SaleGoods::SetAsideChoices(*bundle);
    Preferences& kept = Preferences::Instance();
    kept.SetInt("purchases_begun", kept.GetInt("purchases_begun") + 1);
    // If the disk cannot take the choices now, it could not take the purchase either, so no
    // payment begins.
    if (!AutoSaveData::Instance().SaveToDisk()) {
        SaveNotice::Instance().ShowFault();
        return callback(false, {});
    }
    CoverScreen(productID);
    // The cover and the order stand before the store is asked, so that even an answer given at
    // once finds them.
    pendingOrders[productID] = {callback};
    NotePayer();
    Log::Info(fmt::format("[IAP] Purchasing product asynchronously: '{0}'", productID));
    Store::Instance().Buy(productID);
    GameAnalytics::PurchaseClick(productID, product->title, "button_iap");
}

// Works in turns with WaitOrShowPending: when the cover has run out, that one covers the screen
// again while the store is still asking the player, and otherwise calls the order late and tells
// him so.
void IAPManager::CoverScreen(const std::string& productID) {
    SSSceneManager::Instance().ShowLoading(
        0.5f, 30, true, {this, "still waiting", [this, productID] { WaitOrShowPending(productID); }});
}

void IAPManager::WaitOrShowPending(const std::string& productID) {
    const auto order = pendingOrders.find(productID);
    // The answer has come in the meantime, and there is nothing left to wait for.
    if (order == pendingOrders.end()) return;
    if (Store::Instance().IsAsking()) return CoverScreen(productID);
    order->second.isLate = true;
    ShowPaymentPending();
}

// The screen, while the player waits for that one.
bool IAPManager::IsCovered(const std::string& productID) const {
    const auto order = pendingOrders.find(productID);
    return order != pendingOrders.end() && !order->second.isLate;
}

// He has before him what he has bought it on, and that shows him the gifts.
bool IAPManager::IsWaitingHere(const std::string& productID) const {
    const auto order = pendingOrders.find(productID);
    if (order == pendingOrders.end()) return false;
    // A late order counts as awaited only if the owner of its callback is a component that is
    // still active. An order without such an owner, like one from an earlier start, is told on the
    // map.
    const auto* page = dynamic_cast<const Component*>(order->second.answer.Owner());
    return !order->second.isLate || (page && page->IsActive());
}

void IAPManager::Answer(const std::string& productID, bool isBought, const std::vector<GiftItem>& gifts) {
    // Has to be found out before the order is taken away, as it is read from that order.
    const bool isHere = IsWaitingHere(productID);
    // The order leaves the list before its callback runs, so the callback may begin another
    // purchase of the same product. If the page is gone the order is dropped without an answer.
    if (const auto order = pendingOrders.extract(productID); order && isHere)
        order.mapped().answer(isBought, gifts);
}

void IAPManager::OnPurchaseFailed(const std::string& productID, const std::string& reason) {
    // Read before the order is removed by Answer below; it decides whether the failure is told
    // here or noted for the map.
    const bool isHere = IsWaitingHere(productID);
    if (IsCovered(productID)) SSSceneManager::Instance().HideLoading(true);
    isNextRestore = true;
    Log::Info(
        fmt::format("OnPurchaseFailed: FAIL. Product: '{0}', PurchaseFailureReason: {1}", productID, reason));
    // Whoever has cancelled knows it himself and is told nothing, but his page still gets its
    // answer.
    if (reason != Store::kCancelled) {
        if (isHere) {
            TellFailure();
        } else {
            LatePurchases::NoteFailed(productID);
            LatePurchases::Tell();
        }
    }
    Answer(productID, false);
}

static void ReportPurchase(const Store::Purchase& purchase) {
    BaseUser& user = BaseUser::Instance();
    // The flag is saved at the first purchase for money only; exchange returns true for those that
    // follow.
    if (!std::exchange(user.AnalyticData.hasBoughtForMoney, true)) user.AnalyticData.QueueSave();
    // Without the store's record of the product the analytics are left out, but the cloud still
    // logs the transaction.
    if (const Store::Product* product = Store::Instance().Find(purchase.productId))
        GameAnalytics::LogIapPurchaseSuccess(*product, purchase.transactionId,
                                             user.ProgressData.LastMapWon());
    PlayerCloud::Instance().LogIAPTransaction(purchase);
}

// The gifts and the transaction's id are written together, so one that comes again is only completed.
bool IAPManager::OnConfirmed(const Store::Purchase& purchase) {
    // True means that the gifts are on the disk and the store may complete the purchase. With
    // false the store keeps it, to deliver it another time.
    const std::string& id = purchase.productId;
    if (!BaseUser::Instance().IsOwnedBy(purchase.buyer)) return false;  // it waits for him in the store
    // What is sold for a time would be counted by a clock that may be wrong: it waits in the store.
    if (!TimeManager::Instance().IsSyncedTimeWithServer) {
        // The old cover goes first, because WaitOrShowPending may put up a new one; otherwise the
        // player reads that the payment is still on its way.
        if (IsCovered(id)) SSSceneManager::Instance().HideLoading(true), WaitOrShowPending(id);
        return false;
    }
    // One that has waited here for its game has been reported, and another may be on its way.
    const bool isOrdered = pendingOrders.contains(id) && !purchase.receipt.empty();
    // An ordered purchase is not a restored one, whatever the flag says. The flag is set again
    // with each purchase that gets this far.
    const bool isRestore = std::exchange(isNextRestore, true) && !isOrdered;
    if (IsCovered(id)) SSSceneManager::Instance().HideLoading(true);
    // Stands outside the try so that the handler can tell a fault in giving from one that came
    // after saving.
    bool isSaved = false;
    try {
        Arrival arrival = ClassifyPurchase(purchase, isRestore);
        isSaved = GivePurchase(arrival);
        Tell(arrival);
    } catch (const std::exception& e) {
        Log::Error("[IAP] " + id + ": " + e.what());
        // Paid, and not given: the store delivers it again.
        if (!isSaved && IsCovered(id)) return WaitOrShowPending(id), false;
        // A fault after saving still answers true, though without the gifts; the player has them,
        // and his page must not call the purchase failed.
        Answer(id, isSaved);
    }
    return isSaved;
}

IAPManager::Arrival IAPManager::ClassifyPurchase(const Store::Purchase& purchase, bool isRestore) const {
    const auto* known = Products.Find(purchase.productId);
    // Thrown before anything is given, so OnConfirmed returns false and the purchase stays in the
    // store.
    if (!known || !BaseUser::Instance().CanSave()) throw std::runtime_error("no row or no player for it");
    const ShopItemData& row = **known;
    const ShopData& shop = BaseUser::Instance().ShopData;
    // What he has won in another way while he paid is worth rubies; only the same purchase is no news.
    const bool isNew = !shop.HasReceived(purchase.transactionId) &&
                       !(shop.CheckItemPurchased(row.productID) && CheckReceived(row));
    return {.purchase = purchase,
            .row = row,
            .isRestore = isRestore,
            .isNew = isNew,
            .isHere = IsWaitingHere(row.productID),
            .isAskedBack = isNew && isRestore && hasAskedForPurchases};
}

// Its note is on the disk together with the gifts.
bool IAPManager::GivePurchase(Arrival& arrival) {
    if (arrival.isNew) {
        arrival.gifts = Give(arrival.row, arrival.purchase.transactionId);
        KeepForGameOfDevice(arrival.purchase);
    }
    // Before the save, or a game that ends in between would have the gifts without the word about
    // them. A purchase that is not new gives nothing, but is saved all the same so that it can be
    // completed.
    if (arrival.IsToldOnMap()) LatePurchases::Note(arrival.row.productID, arrival.gifts);
    return AutoSaveData::Instance().SaveToDisk();
}

// Once in each game.
static void HintWherePurchaseIsSaved() {
    constexpr std::string_view kTold = "told_only_here";
    if (Auth::IsUserLoggedIn || Preferences::Instance().GetInt(kTold) > 0) return;
    Preferences::Instance().SetInt(kTold, 1);
    // The hint is left with the gift popup and not shown here, so it has to be set before the page
    // opens that popup.
    RewardGiftPopupScene::SetHintOnce(LocalizeUtils::GetText("shop/only_here"));
}

// The order matters: the hint is set and the notice of a late payment closed before Answer lets
// the page show its gifts. Backup and reports come last.
void IAPManager::Tell(const Arrival& arrival) {
    const std::string& id = arrival.purchase.productId;
    const bool isNew = arrival.isNew;
    if (arrival.isRestore) Log::Info("[IAP] Restore purchase id: " + id);
    if (isNew && arrival.isHere) {
        OutcomeSound::Purchased();
        // The order is sure to be there, as isHere is false without one; Answer, which removes it,
        // comes further down.
        if (pendingOrders.at(id).answer) HintWherePurchaseIsSaved();  // with the gifts, which that one shows
    }
    if (arrival.isAskedBack) {
        // One request may bring back several purchases; the first new one is greeted and the
        // others come quietly.
        hasAskedForPurchases = false;
        OutcomeSound::Done(
            LocalizeUtils::GetFormattedText("shop/restore_success", {ProductTitle(arrival.row)}));
    }
    if (pendingNotice) SSSceneManager::Instance().CloseScene(*pendingNotice);
    if (arrival.IsToldOnMap()) LatePurchases::Tell();
    // The page that sold it is not there to refresh itself, so an open shop is filled again by
    // this event.
    if (isNew && !arrival.isHere) {
        PostEvent(this, EventID::ReloadShop);
        PostEvent(this, EventID::ReloadBadgeWorldMap);  // its offer may stand there
    }
    Answer(id, true, arrival.gifts);
    if (isNew)
        BaseUser::AskForBackup("[IAP] Auto save when buy " + id +
                               " transaction: " + arrival.purchase.transactionId);
    // A restored purchase brings no new money and is not reported.
    if (isNew && !arrival.isRestore) ReportPurchase(arrival.purchase);
}

// Gives a purchase and writes its receipt, for the first time or again for GiveAgain. The two
// objects at the top work until the method returns, so they must stand before anything is granted.
// The luck comes from the transaction's id, so the same purchase draws the same gifts when it is
// given again.
std::vector<GiftItem> IAPManager::Give(const ShopItemData& row, const std::string& transactionId) {
    const Lineage::ChangesWithReceipt comeAlong;
    const OwnLuck luck(transactionId, 0);  // on each of his devices
    // The receipt notes what the purse has gained: 100 before and 600 after give 500.
    const Purse before = Purse::Current();
    ShopData& shop = BaseUser::Instance().ShopData;
    // What was chosen for this purchase is needed while it is granted. The choices handed back
    // here are set again below, after KeepChoicesFor has stored those of the purchase, so that the
    // two do not mix.
    const auto waiting = shop.RecallChoicesFor(transactionId);
    std::vector<GiftItem> gifts = GrantRow(row, shop.DaysSince(transactionId));
    shop.KeepChoicesFor(transactionId, row.productID);
    for (const auto& [key, choice] : waiting) shop.SetItemSelected(key, choice);
    // Reached only if granting has not thrown. Until then the transaction does not count as
    // received and can be given at its next delivery.
    shop.NoteReceived(transactionId, row.productID, Purse::Current() - before);
    shop.AddNumberBuyIAP(1, row.StorePrice());
    return gifts;
}

void IAPManager::GiveAgain(const std::string& transactionId, const std::string& productID) {
    // The gifts are not shown, as he has seen them before. A product that is no longer in the
    // catalogue is passed over.
    if (const auto* row = Products.Find(productID)) Give(**row, transactionId);
}

std::vector<GiftItem> IAPManager::GrantRow(const ShopItemData& row, int64_t daysSince) {
    const auto kinds = FeatureRow<PurchaseKind>::Where(&PurchaseKind::type, row.type);
    // It is paid: it waits in the store for a game that can give it.
    if (kinds.empty())
        throw std::runtime_error("[IAP] Save IAP not implement: " + row.productID +
                                 "  type: " + ToText(row.type));
    // A kind with days runs out: with 30 days, a purchase given again after 29 days still grants
    // its gifts, after 30 it does not. A kind with 0 days has no end. The purchase itself and its
    // VIP points are counted in either case.
    const bool isOver = kinds[0]->days > 0 && daysSince >= kinds[0]->days;
    std::vector<GiftItem> gifts = isOver ? std::vector<GiftItem>() : kinds[0]->grant(row, kinds[0]->source);
    BaseUser::Instance().ShopData.AddItemPurchase(row.productID);
    if (row.vipPoint > 0)
        RewardUtils::GiveGifts(gifts.emplace_back(*row.GetVipPointItem()), true, kinds[0]->source, "", true);
    return gifts;
}

void IAPManager::RestorePurchases() {
    // Set before the checks, so a purchase that the store brings later by itself is also greeted
    // as restored, even where Restore is not called.
    isNextRestore = hasAskedForPurchases = true;
    if (!isReady) return Log::Info("[IAP] RestorePurchases FAIL. Not initialized.");
    if (!DeviceUtils::IsIOS())
        return Log::Info("[IAP] RestorePurchases FAIL. Not supported on this platform. Current = Android");
    Log::Info("[IAP] RestorePurchases started ...");
    auto tell = [](bool isDone) {
        Log::Info(std::string("[IAP] RestorePurchases continuing: ") + (isDone ? "True" : "False") +
                  ". If no further messages, no purchases available to restore.");
    };
    // The purchases themselves come through OnConfirmed, one by one; this callback only writes to
    // the log.
    Store::Instance().Restore({this, "restore", tell});
}

// Tells whether he has the goods now, however he came by them, while CheckItemPurchased speaks of
// the purchase. ClassifyPurchase needs both. Kinds not named here count as not received, so a new
// transaction for them is given.
bool IAPManager::CheckReceived(const ShopItemData& row) {
    if (row.IsConsumable()) return false;
    if (row.type == ItemType::Hero || row.type == ItemType::HeroLevel20) return RewardUtils::HasHero(row.id);
    if (row.type == ItemType::UnlockTowerPurple) return RewardUtils::CheckUnlockTower(row.id);
    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&row);
    if (row.type == ItemType::SaleBundleHero || row.type == ItemType::UnlockAllHero)
        return RewardUtils::CheckReceivedSaleBundleHero(bundle);
    if (row.type != ItemType::SaleDragonBundle || !bundle) return false;
    // All towers of the bundle must be unlocked: with one of two still locked it is not received.
    // Anything in it other than a purple tower has the same effect.
    return std::all_of(bundle->itemList.begin(), bundle->itemList.end(), [](const BaseItem& item) {
        return item.type == ItemType::UnlockTowerPurple && RewardUtils::CheckUnlockTower(item.id);
    });
}
