// "buy membership0" in a play: begins the purchase of that product, as its card would. "deliver": payments
// that the store still waits for ("set store late") arrive now.
#include "engine/play/play.h"
#include "shop/store/shop_service.h"

PLAY_STEP(buy) {
    if (words.size() != 1) return "needs the id of a product";
    const auto* row = IAPManager::Instance().Products.Find(std::string(words[0]));
    if (!row) return "the store has no such product";
    ShopService::Buy(**row, {});
    return "";
}

PLAY_STEP(deliver) {
    if (!words.empty()) return "needs nothing else";
    Store::Instance().DeliverPendingPurchases();
    return "";
}
