// What the player has paid for and what came of it while he was elsewhere: a payment may take days, or the
// game may have ended meanwhile. The map of the world tells him, once, and pages that sell look again.
#pragma once
#include "data/item.h"
#include "framework/events/event_dispatcher.h"

struct ShopItemData;

struct LatePurchases {
    // Call it before the gifts are saved: then both are on the disk, or neither is.
    static void Note(const std::string& productId, const std::vector<GiftItem>& gifts);
    static void NoteFailed(const std::string& productId);
    // As soon as he is on the map, and nothing lies over it.
    static void Tell();
    // A second one would give him next to nothing, or is more than he may have.
    static bool IsOwnedAlready(const ShopItemData& row);
    // What he is told in place of paying; empty when he may.
    static std::string WhyNotSold(const ShopItemData& row);
    // It is paid for and on its way: he is told so in place of paying in rubies or topaz.
    static bool TellIfPending(const ShopItemData& row);
    // From the OnWake of a page that sells: it looks again whenever he may own more than it shows.
    template <class Page>
    static void Follow(Page* page, void (Page::*look)()) {
        using Listener = EventDispatcher::Listener;
        EventDispatcher::Instance().RegisterListener(
            EventID::ReloadShop, Listener::WithoutArguments(page, static_cast<void (Referable::*)()>(look)));
    }
};
