// A claim that a video can double.
#pragma once
#include "data/ads_placement.h"
#include "data/item.h"
#include "engine/core/callback.h"

struct DoubledClaim {
    // Offers the video when there is one, and calls `pay` once: with true when it was watched to its end.
    // Time has passed by then, so `pay` looks again whether there is anything to claim.
    static void OfferDouble(AdsPlacementType placement, std::vector<GiftItem> gifts, Callback<bool> pay);
};
