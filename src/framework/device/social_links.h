// The way from the game to its page in the store and to the places where players meet. The addresses stand in
// content/settings/links.json.
#pragma once
#include <string>

#include "engine/core/callback.h"

struct SocialUtils {
    // Under which the stores know this edition of the game.
    static const std::string& ApplicationIdentifier();
    static bool IsPremium();
    static std::string STORE_LINK();
    static void OpenStoreLink();
    // Where the latest version of the game is.
    static void OpenUpdate();
    // Where players meet. Some of them are children, and out there are strangers: so it asks first, and tells
    // whoever goes. In the social network's own app where there is one, else in the browser.
    static void OpenFacebookFanpage(Action leaves = {});
    static void OpenFacebookGroup(Action leaves = {});
    static void OpenDiscordLink(Action leaves = {});
    // Opens the address after `timeDelay` seconds, unless the player has left the game by then.
    static void DelayOpenURL(std::string url, float timeDelay);

    // ---- nobody calls these at present ----
    static std::string SHARE_LINK() { return STORE_LINK(); }
};
