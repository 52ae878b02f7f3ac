// The game's side of the store: which rows are products, what they cost there, and that whatever is paid
// arrives exactly once. Screens ask it for price texts, and buy through ShopService.
//
// A feature brings its products, and what buying one of each type does, from its own source:
//
//     static const FeatureRow<StoreShelf> kShelf{{.add = [](IAPManager& m) { m.AddProducts(kind); }}};
//     static const FeatureRow<PurchaseKind> kPass{{.type = ..., .source = "battle_pass", .grant = OpenPass}};
#pragma once
#include <map>
#include <set>

#include "data/records/shop.h"
#include "framework/rows/feature_row.h"
#include "platform/store.h"

// Whether it was bought, and all that was given for it. By then that is on the disk: only show it.
using PurchaseCallback = Callback<bool, const std::vector<GiftItem>&>;

class IAPManager final : public Referable {
  public:
    IAPManager();
    static IAPManager& Instance() { return World::Instance().Service<IAPManager>(); }

    // ---- the catalogue; rows without a product id are passed over ----
    OrderedMap<std::string, const ShopItemData*> Products;
    void AddProducts(const ShopItemData* row, bool isConsumable = true);
    void AddProducts(TableKind table, bool isConsumable = true);
    void ClearProducts() { Products.Clear(), nonConsumableProducts.clear(); }
    void ForceIAPConsumable() { nonConsumableProducts.clear(); }
    // From all shelves, whenever tables have been read.
    void ReadIAPData();
    void Init(Callback<bool> callback = {});
    bool IsInitialized() const { return isReady; }

    // ---- prices: the store's text, or without it the table's number ----
    std::string GetPriceById(const std::string& productID, float priceLocal) const;
    std::string GetPrice(const ShopItemData& row) const {
        return GetPriceById(row.productID, row.StorePrice());
    }

    // Covers the screen until the store answers, for half a minute at most: what comes later is told where
    // the player then is. It refuses what he has already; other limits are the screen's.
    void Buy(const std::string& productID, PurchaseCallback callback);
    void RestorePurchases();
    // What the store has for the present player.
    void AskForPendingPurchases();
    static std::string ProductTitle(const ShopItemData& row);
    // He owns all that it would give, so a confirmation gives nothing: do not offer it.
    static bool CheckReceived(const ShopItemData& row);

  private:
    void OnInitialized(Store::State state);
    static void OnInitializeFailed(Store::State state);
    void InvokeCallbackInitIAP(bool result) { std::exchange(callbackInit, {})(result); }
    bool OnConfirmed(const Store::Purchase& purchase);
    struct Arrival {
        const Store::Purchase& purchase;
        const ShopItemData& row;
        bool isRestore = false;    // he has not bought it just now
        bool isNew = false;        // it gives him something
        bool isHere = false;       // he has the page before him that shows the gifts
        bool isAskedBack = false;  // the first of those that he wants back
        std::vector<GiftItem> gifts{};

        bool IsToldOnMap() const { return isNew && !isHere && !isAskedBack; }
    };
    Arrival ClassifyPurchase(const Store::Purchase& purchase, bool isRestore) const;
    bool GivePurchase(Arrival& arrival);
    void Tell(const Arrival& arrival);
    void OnPurchaseFailed(const std::string& productID, const std::string& reason);
    void CoverScreen(const std::string& productID);
    void WaitOrShowPending(const std::string& productID);
    bool IsCovered(const std::string& productID) const;
    bool IsWaitingHere(const std::string& productID) const;
    std::vector<GiftItem> Give(const ShopItemData& row, const std::string& transactionId);
    void GiveAgain(const std::string& transactionId, const std::string& productID);
    std::vector<GiftItem> GrantRow(const ShopItemData& row, int64_t daysSince);
    void Answer(const std::string& productID, bool isBought, const std::vector<GiftItem>& gifts = {});

    std::set<std::string> nonConsumableProducts;
    struct Order {
        PurchaseCallback answer;
        bool isLate = false;  // the player has gone on
    };
    std::map<std::string, Order> pendingOrders;  // by the product
    Callback<bool> callbackInit;
    bool isReady = false, isWaitForInit = false, isNextRestore = true;
    bool hasAskedForPurchases = false;  // he has asked for his purchases, and none has come yet

  public:
    // ---- nobody calls these at present ----
    std::string GetLocalPriceStringById(const std::string& productID, float priceLocal) const {
        return GetPriceById(productID, priceLocal);
    }
    std::string GetPreviousLocalPrice(const ShopItemData& row) const;
    // Whether the next confirmation that nobody has asked for counts as a restore; it usually does.
    void SetRestore(bool value) { isNextRestore = value; }
};

struct StoreShelf {
    int order = 0;
    void (*add)(IAPManager& manager) = nullptr;
};

// All that a purchase changes belongs in `grant`, never in a screen: it may arrive after a restart.
struct PurchaseKind {
    ItemType type = ItemType::None;
    std::string_view source{};
    std::vector<GiftItem> (*grant)(const ShopItemData& row, std::string_view source) = nullptr;
    int days = 0;  // so long it lasts, and does not come along to another game afterwards; 0: for good
    int order = 0;
};
