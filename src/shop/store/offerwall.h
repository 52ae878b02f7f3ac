// A list of other people's offers that pay in topaz. No service brings one at present: what stands ready is
// the way in, and the payment for whatever a service reports.
#pragma once
#include "engine/core/type.h"
#include "engine/scene/singleton.h"

class IronSourceService;

ENUM(OfferwallPlacementType, SHOP)
enum class ShowOfferwallResult { FAILED, SUCCEEDED, NO_INTERNET_CONNECT };

class OfferwallManager final : public SingletonMonoDontDestroy<OfferwallManager> {
  public:
    static constexpr std::string_view SHOP = "shop";
    static void Describe(Type<OfferwallManager>& t) { t.Base<Component>(); }

    void ShowOfferwall(OfferwallPlacementType type);
    bool CheckService();
    // What a service tells.
    void HandleCallOfferwall(ShowOfferwallResult result);
    void AskOfferwallPay();
    void GiveCredits(const Json& data);

  private:
    IronSourceService* offerwallServiceCurrent = nullptr;

  public:
    // ---- nobody calls these at present ----
    static std::string_view GetPlacementString(OfferwallPlacementType type) {
        return type == OfferwallPlacementType::SHOP ? SHOP : "DefaultOfferWall";
    }
    void OnCloseOW() { AskOfferwallPay(); }
};
