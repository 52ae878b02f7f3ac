/*
 * Checks the connection before an offerwall is asked for, tells the player of a result that is not
 * a success, and turns reported credits into topaz. Offline, ShowOfferwall goes straight to
 * HandleCallOfferwall; otherwise it looks up the service. GiveCredits depends on neither and works
 * from the reported JSON alone.
 */
#include "shop/store/offerwall.h"

#include <nlohmann/json.hpp>

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/strings.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "rewards/gift_popup.h"
#include "rewards/reward_utils.h"
#include "services/reward_video_services.h"

REGISTER_COMPONENT(OfferwallManager);

void OfferwallManager::ShowOfferwall(OfferwallPlacementType) {
    if (!GlobalFunction::IsConnected()) return HandleCallOfferwall(ShowOfferwallResult::NO_INTERNET_CONNECT);
    CheckService();
}

bool OfferwallManager::CheckService() {
    if (offerwallServiceCurrent) return true;
    IAdsService* first = AdsManager::Instance().GetAdsService(0);
    offerwallServiceCurrent = dynamic_cast<IronSourceService*>(first);
    return first != nullptr;
}

void OfferwallManager::HandleCallOfferwall(ShowOfferwallResult result) {
    // Comes before the early return, so the loading cover goes away on success too.
    SSSceneManager::Instance().HideLoading();
    if (result == ShowOfferwallResult::SUCCEEDED) return;
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(result == ShowOfferwallResult::FAILED
                                                       ? LocalizeKey::OFFERWALL_SHOW_FAILED
                                                       : LocalizeKey::REQUIRE_INTERNET));
}

// The question for the credits is the service's own.
void OfferwallManager::AskOfferwallPay() { GlobalFunction::RequireConnection(); }

void OfferwallManager::GiveCredits(const Json& data) {
    // Json::value throws on anything but an object, so other data is turned away first.
    if (!data.is_object()) return;
    const Json credits = data.value("credits", Json());
    int amount = 0;
    // Credits may come as text or as a number: "25" is read as it stands, 25 is printed first, and
    // both give 25.
    ParseNumber(credits.is_string() ? credits.get<std::string>() : JsonTree::Print(credits), amount);
    Log::Info("addTopaz: " + std::to_string(amount));
    // Zero and negative amounts end here, with neither a gift nor a popup.
    if (amount < 1) return;
    const GiftItem topaz = BaseItem(0, amount, ItemType::Topaz);
    RewardUtils::GiveGifts(topaz, true, "offerwall", std::to_string(topaz.id));
    Popups::ShowGiftPopup(
        RewardGiftPopupData{{topaz}, LocalizeUtils::GetText(LocalizeKey::GET_REWARD_OFFERWALL_DESC), ""});
}
