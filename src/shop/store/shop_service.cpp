/*
 * Takes a purchase from a screen to the store and brings the answer back. Buy first requires a
 * connection, then looks for heroes whose skins are in a bundle but who would still be missing,
 * and asks the player before it goes on to IAPManager. BuyAndAnswer goes the same way and passes
 * on only whether it was bought, while BuyRune logs an event and says yes without the store.
 */
#include "shop/store/shop_service.h"

#include <set>

#include "cloud/player_service.h"
#include "data/hero_type.h"
#include "data/records/shop.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "player/base_user.h"
#include "services/game_analytics.h"

// Whose looks are in the bundle, and who is neither with the player nor in it.
static std::string HeroesMissingFor(const SaleBundleItemData& bundle) {
    // The set names a hero once however many of his skins are in the bundle, and keeps the ids in
    // ascending order.
    std::set<int> missing;
    for (const BaseItem& item : bundle.itemList)
        if (IsTypeHeroSkin(item.type)) missing.insert(static_cast<int>(GetHeroType(item.type)));
    // Needs a second pass, since a hero can stand in the list before or after his skin. With skins
    // of heroes 2 and 5 and hero 2 himself in the bundle, only 5 is left, and he too drops out
    // below if the player has him.
    for (const BaseItem& item : bundle.itemList)
        if (item.type == ItemType::Hero) missing.erase(item.id);
    std::erase_if(missing, [](int hero) { return BaseUser::Instance().ProgressData.HasHero(hero); });
    std::string names;
    for (int hero : missing) names += (names.empty() ? "" : ", ") + LocalizeUtils::GetHeroName(hero);
    return names;
}

void ShopService::Buy(const ShopItemData& data, PurchaseCallback callback) {
    if (!GlobalFunction::RequireConnection()) return;
    // Null for anything but a bundle; the list of names is then empty and no question is asked.
    const auto* bundle = dynamic_cast<const SaleBundleItemData*>(&data);
    const std::string missing = bundle ? HeroesMissingFor(*bundle) : "";
    // Holds copies of the product id and the callback, because the player may answer after Buy has
    // returned. A no reaches the callback as false with no gifts.
    auto answer = [id = data.productID, callback](bool isSure) {
        isSure ? IAPManager::Instance().Buy(id, callback) : callback(false, {});
    };
    if (missing.empty()) return answer(true);
    Popups::ShowQuestion(LocalizeUtils::GetFormattedText("popup/skins_without_hero", {missing}),
                         {nullptr, "skins", answer});
}

void ShopService::BuyAndAnswer(const ShopItemData& data, Callback<bool> callback) {
    // Of no page: what comes late is told on the map, and no page turns to it under his finger.
    Buy(data,
        {nullptr, "bought", [callback](bool isBought, const std::vector<GiftItem>&) { callback(isBought); }});
}

void ShopService::BuyRune(const std::string& name, const BaseItem&, Callback<bool> callback) {
    GameAnalytics::LogEvent("buy_item_" + name);
    callback(true);
}

void ShopService::CheckLogin(Callback<bool> callback) {
    auto hear = [callback](bool isSignedIn) {
        if (!isSignedIn) SSSceneManager::Instance().HideLoading();
        callback(isSignedIn);
    };
    PlayerService::RequireSignIn({nullptr, "login", hear}, false);
}
