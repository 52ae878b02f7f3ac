/*
 * Fetches the remote settings, activates them and announces them to the features as CloudStep
 * moments. OnFetched either goes on to activation or, after a failure that is not throttling,
 * leaves the next try to Connectivity::askAgain. ParseData then reads the tournament at once,
 * while LoadEvent waits for the player's data before it announces the events and has the shop's
 * flags stored.
 */
#include "cloud/game_remote_config.h"

#include <nlohmann/json.hpp>

#include "cloud/cloud_steps.h"
#include "cloud/cloud_values.h"
#include "data/data_storage.h"
#include "framework/device/connectivity.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

REGISTER_COMPONENT(GameRemoteConfig);

Routine GameRemoteConfig::FetchWhenReady() {
    co_await WaitForPlatform(10);
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    FetchDataAsync();
}

void GameRemoteConfig::FetchDataAsync() {
    // Each try takes its subscription away and only a failure puts it back, so a later signal does
    // not fetch again after a success.
    Connectivity::askAgain -= {this, &GameRemoteConfig::FetchDataAsync};
    Log::Info("[RemoteConfig] Fetching data...");
    RemoteConfig::Instance().Fetch(0, {this, &GameRemoteConfig::OnFetched});
}

void GameRemoteConfig::OnFetched(RemoteConfig::State state) {
    if (state != RemoteConfig::State::Done) {
        Log::Info("Fetch encountered an error.");
        // Returns before the subscription below, so a new connection does not set off another
        // fetch.
        if (state == RemoteConfig::State::Throttled) return Log::Info("Fetch throttled until the next start");
        Connectivity::askAgain += {this, &GameRemoteConfig::FetchDataAsync};
        return Log::Info("Fetch failed for unknown reason");
    }
    Log::Info("Fetch completed successfully!");
    RemoteConfig::Instance().Activate({this, &GameRemoteConfig::OnActivated});
}

void GameRemoteConfig::OnActivated() {
    Log::Info("Remote data loaded and ready (last fetch time " +
              CloudValue::Stamp(TimeManager::Instance().Now()) + ").");
    // Set before ParseData, so that the steps run from there already find it true.
    hasSettings = true;
    ParseData();
}

// A broken document of the tournament does not take the events with it.
void GameRemoteConfig::ParseData() {
    const std::string text = Document("tournamentconfig");
    const Json document = JsonTree::TryParse(text);
    // Read into a local first; a document that fails halfway leaves the earlier `tournament`
    // untouched.
    TournamentConfig config;
    const bool isRead = document.is_object() && FromJson(config, document);
    if (isRead) {
        tournament = std::move(config);
        FeatureRow<CloudStep>::Run(CloudMoment::TournamentConfigured);
    } else if (!text.empty()) {
        Log::Error("[RemoteConfig] the document tournamentconfig cannot be read");
    }
    tournamentConfigRead(isRead);
    Start(LoadEvent());
}

Routine GameRemoteConfig::LoadEvent() {
    // FetchDataAsync does not itself check for the player's data, so the wait stands here again.
    co_await Until([] { return BaseUser::Instance().IsDataLoaded(); });
    if (!Document(event_config).empty()) FeatureRow<CloudStep>::Run(CloudMoment::EventsScheduled);
    ChooseShopVariants();
}

void GameRemoteConfig::ChooseShopVariants() {
    for (const char* flag : {MileageShop, SaleBundleShop, HeroBundleShop})
        DataStorage::Instance().SetRemoteFlag(flag, GetValue(flag, false));
    FeatureRow<CloudStep>::Run(CloudMoment::ShopVariantsChosen);
}

template <class T>
T GameRemoteConfig::GetValue(const std::string& key, T defaultValue) const {
    const std::string text = Document(key);
    if (text.empty()) return defaultValue;
    try {
        // Flag takes only "true" or "false" in any case of letters, so a bool written as "1" is
        // logged and gives the default.
        if constexpr (std::is_same_v<T, bool>)
            return CloudValue::Flag(text);
        else
            return CloudValue::Int(text);
    } catch (const std::runtime_error& e) {
        Log::Error("[RemoteConfig] " + key + ": " + e.what());
        return defaultValue;
    }
}
// The template's body is in this source alone, so every type that other sources use has to be
// instantiated here.
template bool GameRemoteConfig::GetValue(const std::string&, bool) const;
template int GameRemoteConfig::GetValue(const std::string&, int) const;
