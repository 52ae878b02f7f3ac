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

    // ---- with what he has in the game: nobody has to agree. The caller looks at the balance
    // (Money::RequirePrice), takes the price and gives the item (RewardUtils). ----
    static void ApproveStamina(int, int, Callback<bool> callback) { callback(true); }
    static constexpr auto ApprovePower = ApproveStamina, ApproveHeroLevel = ApproveStamina,
                          ApproveSkillReset = ApproveStamina;
    static void ApproveHero(int, Callback<bool> callback) { callback(true); }
    static constexpr auto ApproveTournamentEnergy = ApproveHero;
    static void ApproveRuneEnhancing(const std::vector<BaseItem>&, Callback<bool> callback) {
        callback(true);
    }
    static void ApproveRunes(const std::string& name, const BaseItem& spentItem, Callback<bool> callback);

    // ---- nobody calls these at present ----
    // Asks a player who is not signed in to do so.
    static void CheckLogin(Callback<bool> callback);
};
