// Where a screen begins a purchase. Offline the player is told so, and the callback of a purchase in the
// store is not called.
//
//     ShopService::Buy(*row, {this, &Card::OnBought});
#pragma once
#include "shop/store/iap_manager.h"

struct ShopService {
    // ---- in the store ----
    static void Buy(const ShopItemData& data, PurchaseCallback callback);
    // For those who do not show the gifts.
    static void BuyAndAnswer(const ShopItemData& data, Callback<bool> callback);

    // ---- nobody calls these at present ----
    // Asks a player who is not signed in to do so.
    static void CheckLogin(Callback<bool> callback);
};
