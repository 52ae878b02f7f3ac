// Where the cloud is, and by what it knows the game: content/settings/cloud.json. The local one needs none of
// it.
#pragma once
#include "data/settings.h"

struct CloudSettings {
    static constexpr std::string_view Name = "cloud";
    std::string dbURL;
    std::string webClientId, webClientPremiumId;
    static void Describe(Type<CloudSettings>& t) {
        t.Field("dbURL", &CloudSettings::dbURL);
        t.Field("webClientId", &CloudSettings::webClientId);
        t.Field("webClientPremiumId", &CloudSettings::webClientPremiumId);
    }
};
