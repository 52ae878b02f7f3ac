/*
 * Keeps the player's account and his page rewards as saved records, each field under a short JSON
 * key, and works out the name that labels show. Refreshing a UserInfo runs AutoSetData, which
 * fills country and language only where the record has no usable ones, so good values stay as they
 * are. SetFirstOpen queues a save itself, while AutoSetData only changes the fields.
 */
#include "player/user_info.h"

#include "data/names/pref_keys.h"
#include "data/text/localize_utils.h"
#include "engine/core/strings.h"
#include "engine/draw/legible.h"
#include "player/base_user.h"

UserInfo::UserInfo() : SavedRecord(PlayerPrefsConstants::USER_INFO) {}

void UserInfo::Describe(Type<UserInfo>& t) {
    t.Field("token_id", &UserInfo::token_id).Json("i");
    t.Field("name", &UserInfo::name).Json("n");
    t.Field("google_name", &UserInfo::google_name).Json("g");
    t.Field("country", &UserInfo::country).Json("c");
    t.Field("language", &UserInfo::language).Json("l");
    t.Field("auth_provider", &UserInfo::auth_provider).Json("a");
    t.Field("Gmail", &UserInfo::Gmail).Json("0");
    t.Field("GmailOld", &UserInfo::GmailOld).Json("1");
    t.Field("isInChina", &UserInfo::isInChina).Json("2");
    t.Field("userIgnoreFirstLogin", &UserInfo::userIgnoreFirstLogin).Json("3");
    t.Field("firstOpen", &UserInfo::firstOpen).Json("4");
    t.Field("ignoreTracking", &UserInfo::ignoreTracking).Json("5");
    t.Computed<&UserInfo::CheckShowOldEmail>("CheckShowOldEmail");
    t.Computed<&UserInfo::IsInChina>("IsChin");
    t.Computed<&UserInfo::UserIgnoreFirstLogin>("UserIgnoreFirstLogin");
    t.Computed<&UserInfo::FirstOpen>("FirstOpen");
}

// Only the account's id and names are emptied here; country, language and the mail addresses keep
// what they hold.
void UserInfo::InitData() { token_id = name = google_name = ""; }

void UserInfo::AutoSetData() {
    if (CheckNeedSetCountry()) {
        country = countryCode;
        Log::Info("Init country: " + country);
    }
    // "iv" has two letters and still counts as unset, so it is replaced just like "" or "eng".
    if (CheckNeedSetLanguage()) {
        language = ToText(BaseUser::Instance().SettingData.Language());
        Log::Info("Init language: " + language);
    }
}

// google_name is used only when LegibleText leaves nothing of name. Replacing "<" keeps a label
// from reading a tag: "<b>" comes out as "‹b>".
std::string UserInfo::OwnName() const {
    for (const std::string& each : {name, google_name})
        if (const std::string shown = LegibleText(each); !shown.empty()) return ReplaceAll(shown, "<", "‹");
    return "";
}
std::string UserInfo::ShownName(const std::string& ownName) {
    return ownName.empty() ? LocalizeUtils::GetText("social/player") : ownName;
}

void UserInfo::SetFirstOpen() {
    firstOpen = true;
    QueueSave();
}

void FacebookData::Describe(Type<FacebookData>& t) {
    t.Field("like", &FacebookData::like).Json("l");
    t.Field("received_like", &FacebookData::received_like).Json("lr");
    t.Field("join", &FacebookData::join).Json("j");
    t.Field("received_join", &FacebookData::received_join).Json("jr");
}
SocialData::SocialData() : SavedRecord(PlayerPrefsConstants::SOCIAL_DATA) {}

void SocialData::Describe(Type<SocialData>& t) { t.Field("facebook", &SocialData::facebook).Json("f"); }
