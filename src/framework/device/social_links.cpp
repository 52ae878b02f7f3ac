/*
 * Opens the store page and the players' meeting places, with addresses read once from a settings
 * file. The community links first ask the player through a popup, and only a yes leads on to
 * Device::OpenLink. Where the social app is installed, the app link is tried first and the web
 * link is left with DelayedLink, which opens it shortly after unless the game has gone to the
 * background.
 */
#include "framework/device/social_links.h"

#include <nlohmann/json.hpp>

#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/core/machine.h"
#include "engine/core/type.h"
#include "engine/scene/singleton.h"
#include "framework/device/device.h"
#include "framework/popups/popups.h"
#include "framework/time/timer_service.h"

namespace {

struct Links {
    std::string applicationIdentifier;
    std::string socialSite = "https://www.facebook.com/";
    std::string FACEBOOK_FANPAGE_ID;
    std::string FACEBOOK_GROUP_ID;
    std::string DISCORD_GROUP_URL;
    static void Describe(Type<Links>& t) {
        t.Field("applicationIdentifier", &Links::applicationIdentifier);
        t.Field("socialSite", &Links::socialSite);
        t.Field("FACEBOOK_FANPAGE_ID", &Links::FACEBOOK_FANPAGE_ID);
        t.Field("FACEBOOK_GROUP_ID", &Links::FACEBOOK_GROUP_ID);
        t.Field("DISCORD_GROUP_URL", &Links::DISCORD_GROUP_URL);
    }
};

constexpr const char* kFile = "settings/links.json";

const Links& GetLinks() {
    // Read on first use and kept for the whole run, even when reading failed: the error is logged
    // once, and later changes to the file are not seen.
    static const Links links = [] {
        Links read;
        auto text = Content::Read(kFile);
        if (!text || !FromJson(read, JsonTree::TryParse(*text)))
            Log::Error(std::string(kFile) + " is missing or has a value of the wrong kind");
        return read;
    }();
    return links;
}

bool IsSet(const std::string& value, const char* name) {
    if (value.empty()) Log::Info(std::string(kFile) + " gives no " + name + ", so there is nothing to open");
    return !value.empty();
}

// The one address that waits to be opened.
class DelayedLink final : public Referable {
  public:
    // Empty means that nothing waits.
    std::string url;

    DelayedLink() { App::backgroundChanged += {this, &DelayedLink::HandleOnApplicationPause}; }
    void OpenNow() {
        // The exchange empties `url` before the link is opened, so a later call of OpenNow does
        // not open it again.
        if (!url.empty()) Device::Instance().OpenLink(std::exchange(url, {}));
    }

  private:
    void HandleOnApplicationPause(bool isAway) {
        // Going to the background means the app link worked, or the player left, so the web link
        // is dropped. Coming back does not restore it.
        if (isAway) url.clear();
    }
};

// The app may not open its link after all: when the game is still in front a moment later, the browser helps.
void OpenInSocialApp(const std::string& what, const std::string& appLink, const std::string& webLink) {
    if (Device::Instance().HasSocialApp()) {
        Log::Info(what);
        Device::Instance().OpenLink(appLink);
        // Half a second is the time the app has to come to the front. If it does, the pause clears
        // the waiting address and the browser stays shut.
        SocialUtils::DelayOpenURL(webLink, 0.5f);
    } else {
        Log::Info(what + " URL");
        Device::Instance().OpenLink(webLink);
    }
}

}  // namespace

void SocialUtils::DelayOpenURL(std::string url, float timeDelay) {
    DelayedLink& link = World::Instance().Service<DelayedLink>();
    // There is one place for a waiting address, so a newer one replaces the older.
    link.url = std::move(url);
    TimerService::Instance().Invoke(&link, &DelayedLink::OpenNow, timeDelay);
}

// The word may stand anywhere in the identifier, but only in lower case.
bool SocialUtils::IsPremium() { return ApplicationIdentifier().find("premium") != std::string::npos; }

std::string SocialUtils::STORE_LINK() { return "market://details?id=" + GetLinks().applicationIdentifier; }

void SocialUtils::OpenStoreLink() {
    // Checked first because STORE_LINK() would otherwise build an address that ends in an empty
    // id.
    if (IsSet(GetLinks().applicationIdentifier, "applicationIdentifier"))
        Device::Instance().OpenLink(STORE_LINK());
}
void SocialUtils::OpenUpdate() {
    // The store is the fallback, for when the machine cannot reload the game in its latest version
    // itself.
    if (!Machine::ReloadLatestVersion()) OpenStoreLink();
}
const std::string& SocialUtils::ApplicationIdentifier() { return GetLinks().applicationIdentifier; }

static void AskToMeetStrangers(const Action& leaves, void (*open)()) {
    // The answer comes after this function has returned, so `leaves` and `open` are captured by
    // value.
    auto answer = [leaves, open](bool isSure) {
        if (!isSure) return;
        // The caller is told before the link opens, while the game is still in front. A no reaches
        // neither.
        leaves();
        open();
    };
    Popups::ShowQuestion(LocalizeUtils::GetText("social/leaves_game"), {nullptr, "strangers", answer});
}

void SocialUtils::OpenFacebookFanpage(Action leaves) {
    AskToMeetStrangers(leaves, [] {
        const std::string& id = GetLinks().FACEBOOK_FANPAGE_ID;
        // With the id 123 the app link ends in "page/123", and the web link is `socialSite`
        // followed directly by 123, so the site must end with a slash.
        if (IsSet(id, "FACEBOOK_FANPAGE_ID"))
            OpenInSocialApp("OpenFacebookFanpage", "fb://page/" + id, GetLinks().socialSite + id);
    });
}
void SocialUtils::OpenFacebookGroup(Action leaves) {
    AskToMeetStrangers(leaves, [] {
        const std::string& id = GetLinks().FACEBOOK_GROUP_ID;
        if (IsSet(id, "FACEBOOK_GROUP_ID"))
            OpenInSocialApp("OpenFacebookGroup", "fb://group/" + id, GetLinks().socialSite + "groups/" + id);
    });
}
void SocialUtils::OpenDiscordLink(Action leaves) {
    AskToMeetStrangers(leaves, [] {
        const std::string& address = GetLinks().DISCORD_GROUP_URL;
        // The setting holds a whole address, not an id, so it is opened as it stands, with no app
        // link and no delayed second try.
        if (IsSet(address, "DISCORD_GROUP_URL")) Device::Instance().OpenLink(address);
    });
}
