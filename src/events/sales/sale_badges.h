// When a flash sale has something for the player, and which of its bundles a product is.
#pragma once
#include <string>

// The place of a product in its table, or -1.
struct IndexBundleFlashSaleEvent {
    // ---- nobody calls these at present ----
    static int GetIndexBundleEventColosseum(const std::string& productId);
    static int GetIndexBundleEventSummer(const std::string& productId);
    // In either of the two sales.
    static int GetIndexBundleEventFlashSaleNewRune(const std::string& productId);
};

// The dots of the two sales of runes; what ends in 1 is of the second.
struct RuneSaleBadges {
    static bool HasGiftOfFirstRuneSale();
    static bool HasGiftOfSecondRuneSale();
};
