/*
 * Turns button clicks, regained energy and changes of the player's resources into analytics
 * events. Two listeners are registered while the program's static objects are set up, so nothing
 * has to call this code first. Clicks go on to ButtonClick, and energy goes through LogResource
 * like other resource changes.
 */
#include "services/ri_roroviraz.h"

#include "data/names/analytics_names.h"
#include "engine/core/log.h"
#include "framework/widgets/buttons.h"
#include "player/energy.h"
#include "shop/rewards/reward_utils.h"

// Buttons and the player's records know nobody who counts: they only say what has happened.
[[maybe_unused]] static const bool isListening = [] {
    BaseButtonUI::countedClick +=
        {nullptr, "RIRoroviraz", [](const BaseButtonUI& button) {
             RIRoroviraz::ButtonClick(button.logCategory, button.logName, button.logId);
         }};
    EnergyUserData::regained +=
        {nullptr, "RIRoroviraz", [](int quantity, int remain) {
             // Energy has no item id or source id, so 0 and an empty string are passed. With
             // isPurchase false, a positive quantity is logged as earned.
             constexpr ItemType type = ItemType::CampaignEnergy;
             RIRoroviraz::LogResource(RewardUtils::GetAnalyticsCategory(type),
                                      RewardUtils::GetCategoryBranch(type), 0, quantity, remain,
                                      std::string(AnalyticsConstants::CAMPAIGN), "", false);
         }};
    return true;
}();

void RIRoroviraz::LogResource(const std::string& category, const std::string& branch, int itemId,
                              int quantity, double remain, const std::string& source,
                              const std::string& sourceId, bool isPurchase) {
    using namespace AnalyticsConstants;
    // A change of zero is dropped unless it is a purchase, which is logged even with quantity 0.
    if (!isInitialized || (quantity == 0 && !isPurchase)) return;
    // An empty source is reported in the log, but the event is still sent.
    if (source.empty()) Log::Error("[Analytics] Source null");
    // The purchase flag wins over the sign. Without it, 5 is logged as earn and -5 as spend, both
    // with value 5, so the direction is found in the type alone. Casting to double before abs
    // keeps even the smallest int from overflowing.
    LogEvent(resource_update, {{"type", std::string(isPurchase     ? buy
                                                    : quantity > 0 ? earn
                                                                   : spend)},
                               {"item_category", category},
                               {"item_name", branch},
                               {"item_id", int64_t{itemId}},
                               {"value", std::abs(static_cast<double>(quantity))},
                               {"remaining", remain},
                               {"source", source},
                               {"source_id", sourceId}});
}
