/*
 * Fills one shared object with the settings of the build and runs a few errands that have to wait.
 * The constructor reads JSON into the members that Describe names, then lets a day length stored
 * on the device replace the one just read. IEStart holds back until the player's data are there,
 * then reports one property a frame. A delayed address travels from DelayOpenURL to IEDelayOpen
 * through the member url, and OnPause empties it on the way if the game is paused.
 */
#include "framework/lock_scene.h"

#include <ctime>
#include <nlohmann/json.hpp>

#include "data/names/analytics_names.h"
#include "data/names/pref_keys.h"
#include "engine/core/content.h"
#include "engine/core/log.h"
#include "engine/draw/draw.h"
#include "engine/storage/preferences.h"
#include "framework/device/device.h"
#include "framework/device/social_links.h"
#include "framework/time/timer_service.h"
#include "player/base_user.h"
#include "services/ri_roroviraz.h"

// Ties each name in the settings to the member that takes its value. The private url is not
// listed, since it is state of the running game and no setting.
void LockScene::Describe(Type<LockScene>& t) {
    t.Field("IsTest", &LockScene::IsTest);
    t.Field("ShowFPS", &LockScene::ShowFPS);
    t.Field("ShowLog", &LockScene::ShowLog);
    t.Field("ShowLogDamage", &LockScene::ShowLogDamage);
    t.Field("RunInBackground", &LockScene::RunInBackground);
    t.Field("IsShowAnalyticsPopup", &LockScene::IsShowAnalyticsPopup);
    t.Field("TestTracking", &LockScene::TestTracking);
    t.Field("OpenAchievements", &LockScene::OpenAchievements);
    t.Field("OpenGiftCode", &LockScene::OpenGiftCode);
    t.Field("SkipAllTutorial", &LockScene::SkipAllTutorial);
    t.Field("VersionCode", &LockScene::VersionCode);
    t.Field("InitialGem", &LockScene::InitialGem);
    t.Field("InitialCrystal", &LockScene::InitialCrystal);
    t.Field("InitialRuneKey", &LockScene::InitialRuneKey);
    t.Field("InitialInventory", &LockScene::InitialInventory);
    t.Field("LimitNumberMap", &LockScene::LimitNumberMap);
    t.Field("LimitNumberHero", &LockScene::LimitNumberHero);
    t.Field("LimitMaxLevelHero", &LockScene::LimitMaxLevelHero);
    t.Field("LimitMaxSkillHero", &LockScene::LimitMaxSkillHero);
    t.Field("LimitMaxStarRune", &LockScene::LimitMaxStarRune);
    t.Field("LimitMaxEnhanceRune", &LockScene::LimitMaxEnhanceRune);
    t.Field("LimitMaxInventory", &LockScene::LimitMaxInventory);
    t.Field("AddPercentMaxHealthEnemy", &LockScene::AddPercentMaxHealthEnemy);
    t.Field("AddPercentMaxHealthEnemyBoss", &LockScene::AddPercentMaxHealthEnemyBoss);
    t.Field("LimitBackUp", &LockScene::LimitBackUp);
    t.Field("LimitRestore", &LockScene::LimitRestore);
    t.Field("timeOfDaySeconds", &LockScene::timeOfDaySeconds);
    t.Field("DefaultLanguage", &LockScene::DefaultLanguage);
    t.Field("languageOpen", &LockScene::languageOpen);
    t.Field("languageOpenIOS", &LockScene::languageOpenIOS);
}

// The members hold the defaults of their declarations before the settings are read. Parsing is
// told not to throw, so broken JSON ends in the same logged error as an absent file, and the game
// goes on.
LockScene::LockScene() {
    const char* kFile = "settings/start.json";
    auto text = Content::Read(kFile);
    if (!text || !FromJson(*this, Json::parse(*text, nullptr, false)))
        Log::Error(std::string(kFile) + " is missing or has a value of the wrong kind");
    // Has to follow the reading, or the value of the build would overwrite the stored one. Zero or
    // less counts as nothing stored: with 86400 in the settings, a stored 3600 gives a day of an
    // hour, and a stored 0 leaves 86400.
    const int stored = Preferences::Instance().GetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS);
    if (stored > 0) timeOfDaySeconds = stored;
    App::paused += {this, &LockScene::OnPause};
}

// The search writes into a local number, and DefaultLanguage is touched only when it reports a
// find.
void LockScene::SetDefaultLanguageFromDevice() {
    int language = 0;
    if (NamesOf(LanguageType{}).Find(Device::Instance().Language(), language))
        DefaultLanguage = static_cast<LanguageType>(language);
}

std::vector<std::string> LockScene::GetLanguageList() const {
    std::vector<std::string> codes;
    for (LanguageType language : languageOpen) codes.push_back(ToText(language));
    return codes;
}

bool LockScene::IsPremium() {
    return SocialUtils::ApplicationIdentifier().find("premium") != std::string::npos;
}

// Drops the dots and reads the remaining digits as one number, so parts are not padded to equal
// width: 1.10.0 gives 1100.
int LockScene::GetVersionToInt(std::string_view version) {
    int number = 0;
    ParseNumber(ReplaceAll(std::string(version), ".", ""), number);
    return number;
}

// TestTracking outweighs the player's own flag: with both set the answer is false.
bool LockScene::IsIgnoreTracking() const {
    return BaseUser::Instance().UserInfoData.IgnoreTracking && !TestTracking;
}

// The ten seconds bound only the wait for the tracking service. Loaded data and time spent online
// are waited for without limit, because the values below come from them.
Routine LockScene::IEStart() {
    const double latest = Scene().RealTime() + 10;
    co_await Until([latest] {
        // The time online grows on the world map only: whoever turns back on the title is not counted.
        return (RIRoroviraz::IsInitialized() || Scene().RealTime() > latest) &&
               BaseUser::Instance().IsDataLoaded() && BaseUser::Instance().AnalyticData.timeUserOnline > 0;
    });
    co_await NextFrame();
    // The mark is set before the event is sent, so a later run that finds it in the player's data
    // skips the event.
    if (UserInfo& info = BaseUser::Instance().UserInfoData; !info.FirstOpen()) {
        info.SetFirstOpen();
        RIRoroviraz::FirstOpen();
    }

    using User = const BaseUser&;
    // A name and a plain function that reads its value; the lambdas below capture nothing, so they
    // convert to such a pointer.
    struct Property {
        std::string_view name;
        double (*value)(User user);
    };
    static constexpr Property kProperties[] = {
        {AnalyticsConstants::heroes_owned,
         [](User u) -> double { return u.InfoData.GetNumberUnlockedHero(); }},
        {AnalyticsConstants::max_normal_stage, [](User u) -> double { return u.InfoData.GetMapIdCurrent(); }},
        {AnalyticsConstants::remaining_ruby, [](User u) { return u.MoneyData.Ruby(); }},
        {AnalyticsConstants::remaining_topaz, [](User u) { return u.MoneyData.Topaz(); }},
        {AnalyticsConstants::remaining_stamina,
         [](User u) -> double { return u.EnergyUserData.GetEnergy(EnergyType::CAMPAIGN); }},
        {AnalyticsConstants::remaining_key, [](User u) { return u.MoneyData.RuneKey(); }},
        {AnalyticsConstants::remaining_star_1,
         [](User u) -> double { return std::max(u.MoneyData.StarUpgradeRemain, 0); }},
        {AnalyticsConstants::remaining_star_2,
         [](User u) -> double { return std::max(u.MoneyData.NightmareStarUpgradeRemain, 0); }},
        {AnalyticsConstants::remaining_star_3,
         [](User u) -> double { return std::max(u.MoneyData.HellStarUpgradeRemain, 0); }},
    };
    // Each value is read in the frame in which it is sent, so what the player spends meanwhile
    // shows in the later ones. The nine properties take nine frames. Stars below zero are reported
    // as 0.
    for (const Property& property : kProperties) {
        RIRoroviraz::LogProperty(property.name, property.value(BaseUser::Instance()));
        co_await NextFrame();
    }
}

void LockScene::CaptureScreen() { Scene().Start(IECaptureScreen()); }

Routine LockScene::IECaptureScreen() {
    co_await EndOfFrame();
    // The slash joins the folder to the name, and the digits are local time down to the second.
    // The text has 26 characters, so 64 leave ample room.
    char name[64];
    const std::time_t now = std::time(nullptr);
    std::strftime(name, sizeof name, "/Capture%Y%m%d%H%M%S.png", std::localtime(&now));
    Screen::SavePicture(App::dataFolder + name);
}

// There is one place for a waiting address, so a second call before the first has opened replaces
// it.
void LockScene::DelayOpenURL(std::string address, float timeDelay) {
    url = std::move(address);
    InvokeProxy::Iinvoke().Invoke(this, &LockScene::IEDelayOpen, timeDelay);
}
// The timer is left running; it finds url empty and opens nothing. Coming back to the game clears
// nothing.
void LockScene::OnPause(bool isPaused) {
    if (isPaused) url.clear();
}
// Takes the address out as it opens it, so that another timer ending later does not open it a
// second time.
void LockScene::IEDelayOpen() {
    if (!url.empty()) Device::Instance().OpenLink(std::exchange(url, {}));
}
