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

    // ---- with what he has in the game: the answer is yes, at once. The caller looks at the balance before
    // (Money::RequirePrice), then takes the price and gives what was bought (RewardUtils). ----
    static void BuyStamina(int, int, Callback<bool> callback) { callback(true); }
    static void BuyPower(int, int, Callback<bool> callback) { callback(true); }
    static void BuyRune(const std::string& name, const BaseItem& price, Callback<bool> callback);
    static void EnhanceRune(const std::vector<BaseItem>&, Callback<bool> callback) { callback(true); }
    static void UnlockHero(int, Callback<bool> callback) { callback(true); }
    static void UpLevelHero(int, int, Callback<bool> callback) { callback(true); }
    static void ResetSkill(int, int, Callback<bool> callback) { callback(true); }

    // ---- nobody calls these at present ----
    static void BuyEnergyTournament(int, Callback<bool> callback) { callback(true); }
    // Asks a player who is not signed in to do so.
    static void CheckLogin(Callback<bool> callback);
};
