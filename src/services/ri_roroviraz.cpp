#include "services/ri_roroviraz.h"

#include "data/names/analytics_names.h"
#include "engine/core/log.h"

void RIRoroviraz::LogResource(const std::string& category, const std::string& branch, int itemId,
                              int quantity, double remain, const std::string& source,
                              const std::string& sourceId, bool isPurchase) {
    using namespace AnalyticsConstants;
    if (!isInitialized || (quantity == 0 && !isPurchase)) return;
    if (source.empty()) Log::Error("[Analytics] Source null");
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
