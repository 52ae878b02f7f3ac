// Priced offers: whatever the shop, the hero room and the events sell, for real money, for gems or for
// nothing.
#pragma once
#include "data/base_data.h"
#include "data/csv.h"
#include "data/item.h"

// The row's own id, quantity and type are the one item that it grants.
struct ShopItemData : BaseItemData {
    std::string productID;  // in the store; empty for what is paid in the game or free
    float price = 0;        // the list price
    float pricePrevious = 0;
    int quantityPrevious = 0;  // both are shown crossed out
    ItemType itemBuyType = ItemType::Ruby;
    int itemBuyQuantity = 0;  // the price in the game: so many of that item
    int consumable = 0;       // above 0: can be bought again and again
    int isPromoIAP = 0;
    float bonus = 0;     // per cent more of the item
    float vipPoint = 0;  // Mileage that comes with it
    int unlockPrice = 0;
    bool isChampion = false;
    int limitNumberInDay = 0;
    int limitTotalNumber = 0;
    int64_t timeResetNextBuy = 0;  // days, or seconds for flash sales
    int dayNumberReceive = 0;
    int imageId = 0;
    int order = 0;
    // What settings give an offer in place of the one item, and its name among the player's choices when it
    // has no product id.
    std::vector<GiftItem> gifts;
    std::string keySave;

    ShopItemData() = default;
    ShopItemData(const ShopItemData&) = default;
    ShopItemData& operator=(const ShopItemData&) = default;
    virtual ~ShopItemData() = default;

    // What a purchase gives. Whatever chance decides is drawn anew by each call: grant and show the same
    // list.
    virtual std::vector<GiftItem> GetGifts() const { return {GetGiftItem()}; }
    BaseItem GetGiftItem() const { return *this; }
    BaseItem GetSpentItem() const { return {0, itemBuyQuantity, itemBuyType}; }
    // The item with the bonus on top.
    BaseItem GetOnceGift() const;
    BaseItem GetOnceGiftBonus() const { return GetOnceGift(); }
    // None when nothing comes with it.
    std::optional<BaseItem> GetVipPointItem() const;
    int GetVipPoint() const;

    bool CanBuyIAP() const { return !productID.empty(); }
    bool CanBuyFree() const { return productID.empty() && itemBuyQuantity < 1; }
    bool CanBuyItem(bool checkNullProduct) const {
        return !(checkNullProduct && CanBuyIAP()) && itemBuyQuantity > 0;
    }
    // How many times its price it cost before; 1 without a price.
    float GetMuriplier() const { return price > 0 ? pricePrevious / price : 1; }
    int GetSaleOffPercentDisplay() const;

    void ParseData(const CsvRow& row);
    static void Describe(Type<ShopItemData>& t);
};
LOCAL_DATA(ShopExpHero, ShopItemData);

// How a hero of the hero room, or one of the late towers, is won.
struct ShopUnlockHeroItemData : ShopItemData {
    float purchasePrice = 0;  // in the store
    int mapUnlockId = 0;      // the map whose victory gives the hero; -1 for none
    int eventType = 0;        // the live event that gives the hero; 0 for none

    static void Describe(Type<ShopUnlockHeroItemData>& t);
};
LOCAL_DATA(ShopUnlockHero, ShopUnlockHeroItemData);

// Several items for one price: the first row of an offer is its price, each row one item.
struct SaleBundleItemData : ShopItemData {
    std::vector<ShopItemData> itemList;
    // Runes are of any kind and the highest star; what he chooses is what he has chosen for its place.
    std::vector<GiftItem> GetGifts() const override;
    void AddData(const CsvRow& row) { itemList.push_back(CSVReader::Parse<ShopItemData>(row)); }
    static void Describe(Type<SaleBundleItemData>& t) { t.Base<ShopItemData>(); }
};

// A look for a short time at a lower price. Its id is the hero's.
struct HeroSkinOfferData : ShopItemData {
    float pricePrev = 0;
    float benefit = 0;  // per cent, as the offer shows it
    float discount = 0;

    // Whether the player has the look already; also true for an offer without one.
    bool CheckSkinUnlocked() const;
    static void Describe(Type<HeroSkinOfferData>& t);
};

// A look as a reward.
struct SkinItem : BaseItem {
    int idSkin = 0;
    SkinItem() = default;
    SkinItem(int id, int quantity, ItemType type, int idSkin)
        : BaseItem(id, quantity, type), idSkin(idSkin) {}
    static void Describe(Type<SkinItem>& t) {
        t.Base<BaseItem>();
        t.Field("skin_id", &SkinItem::idSkin).Json("0");
    }
};

// A look for a hero.
struct UnlockHeroSkinItemData : SaleBundleItemData {
    ItemType itemSkinType = ItemType::None;
    int skinId = 0;
    int skinRarity = 0;
    int topazPrice = 0;
    bool isLock = false;  // never among the looks that a player may choose from
    std::vector<int> exclusiveEventType;

    void ParseData(const CsvRow& row);
    static void Describe(Type<UnlockHeroSkinItemData>& t);
};
LOCAL_DATA(UNLOCK_HERO_SKIN, UnlockHeroSkinItemData);
// The look that an item such as DaenaSkinHalloween is.
int GetSkinId(ItemType itemType, int skinIdDefault);
