/*
 * Decides whether this build may enter a tournament, and looks up saved data versions.
 * RequireValidVersion compares afresh whenever there is a connection, shows a popup if the build
 * is refused, and then hands the answer to the callback. CompareVersions leaves its verdict in
 * GameVerifyResponseCode, which the other checks read.
 */
#include "player/version_check.h"

#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"

DataVersion::DataVersion() : SavedRecord(PlayerPrefsConstants::VERSION_UPDATE_DATA) {}

void DataVersion::Describe(Type<DataVersion>& t) { t.Field("versions", &DataVersion::versions).Json("v"); }
int DataVersion::GetVersion(int type, const std::string& fileName) const {
    const auto* files = versions.Find(type);
    const int* version = files ? files->Find(fileName) : nullptr;
    return version ? *version : 0;
}

std::string VersionCheck::RootPath() { return App::dataFolder + "/Parameters"; }

void VersionCheck::CompareVersions() {
    if (validVersions.empty()) {
        GameVerifyResponseCode = VerifyResponseCode::None;
        return;
    }
    // The list has at least one entry here, so there is a lowest to read. Only that one counts:
    // with 118 and 120 listed, build 119 passes.
    const int lowest = *std::min_element(validVersions.begin(), validVersions.end());
    GameVerifyResponseCode = BuildSettings::GetVersionToInt() >= lowest ? VerifyResponseCode::Normal
                                                                        : VerifyResponseCode::ForceUpdate;
}

// Without a connection the callback gets false and the last verdict stays as it was.
void VersionCheck::RequireValidVersion(Callback<bool> callback) {
    if (!GlobalFunction::RequireConnection()) return callback(false);
    CompareVersions();
    if (!IsVersionValid())
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(IsUpdateDue() ? LocalizeKey::NOTIFY_UPDATE_CLIENT
                                                                     : LocalizeKey::SERVER_MAINTENANCE));
    callback(IsVersionValid());
}
