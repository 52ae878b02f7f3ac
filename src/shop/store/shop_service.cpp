#include "shop/store/shop_service.h"

#include "cloud/player_service.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "services/ri_roroviraz.h"

void ShopService::Buy(const ShopItemData& data, PurchaseCallback callback) {
    if (GlobalFunction::IsConnect(true)) IAPManager::Instance().Buy(data.productID, callback);
}

void ShopService::BuyUnlockHero(const ShopItemData& data, Callback<bool> callback) {
    // Of no page: what comes late is told on the map, and no page turns to it under his finger.
    Buy(data,
        {nullptr, "bought", [callback](bool isBought, const std::vector<GiftItem>&) { callback(isBought); }});
}

void ShopService::BuyRune(const std::string& name, const BaseItem&, Callback<bool> callback) {
    RIRoroviraz::LogEvent("buy_item_" + name);
    callback(true);
}

void ShopService::CheckLogin(Callback<bool> callback) {
    auto hear = [callback](bool isSignedIn) {
        if (!isSignedIn) SSSceneManager::Instance().HideLoading();
        callback(isSignedIn);
    };
    PlayerService::CheckShowPopupLogin({nullptr, "login", hear}, false);
}
