/*
 * Opens the player's achievements from a button in the settings, and keeps a table of them read
 * from the platform's games service. A press asks for a connection, shows the loading screen and
 * signs in; a successful login calls Init, which reads the table, raises loaded and then runs the
 * step that shows the achievements. Unlocking and counting work on that table alone, so both
 * ignore an id that has not been loaded. An unlock is marked only after the service has confirmed
 * it.
 */
#include "services/achievements.h"

#include <fmt/format.h>

#include "data/build_settings.h"
#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "framework/popups/popups.h"
#include "framework/rows/setting_rows.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "services/social_manager.h"

static void ShowAchievements() {
    SSSceneManager::Instance().HideLoading();
    AchievementKeeper& achievements = SocialManager::Instance().Achievements();
    if (BuildSettings::Instance().OpenAchievements) achievements.FlushAchievements();
    achievements.ShowAchievementsUI();
}

static void ShowAchievementsIf(bool isSignedIn) {
    // When achievements are closed, Init goes straight on to ShowAchievements, so the loading
    // screen is taken away on that path as well.
    if (isSignedIn) return SocialManager::Instance().Achievements().Init({nullptr, "show", ShowAchievements});
    SSSceneManager::Instance().HideLoading();
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_NOT_AUTHENTICATED));
}

static void ShowNoAnswer() { Popups::ShowNotifyPopup(LocalizeUtils::GetText("default/no_answer")); }

// Whoever asks for his achievements asks to be signed in to where they are kept.
static const FeatureRow<SettingKind> kAchievementSetting{{
    .type = TypeBtnSetting::Achievement,
    .action =
        [] {
            if (!GlobalFunction::RequireConnection()) return;
            SSSceneManager::Instance().ShowLoading(0, 30, true, {nullptr, "no answer", ShowNoAnswer});
            SocialManager::Instance().Logins().Login({nullptr, "achievements", ShowAchievementsIf});
        },
    .order = 5,
    .button = "awards",
    .icon = "UI/awards",
    .text = "settings/awards",
}};

void AchievementKeeper::Init(Action then) {
    IsOpen = !BuildSettings::Instance().IsTest && BuildSettings::Instance().OpenAchievements;
    // Here loaded is not raised, and the table stays as it was.
    if (!IsOpen) return then();
    // The signal comes before the caller's own step, so its listeners have seen the fresh table
    // when the caller goes on.
    ReadAllAnew({this, "loaded", [this, then] {
                     loaded();
                     then();
                 }});
}

void AchievementKeeper::ReadAllAnew(Action callback) {
    Achievements.Clear();
    LoadAchievements(std::move(callback));
}

void GamesServiceAchievements::ShowAchievementsUI() {
    if (!SocialManager::Instance().Logins().IsAuthenticated())
        return Log::Info("[Achievement] Not Authenticated");
    GamesService::Instance().ShowAchievements();
}

void GamesServiceAchievements::UnlockAchievement(const std::string& id) {
    Log::Info("UNLOCK achievement: " + id);
    if (!SocialManager::Instance().Logins().IsAuthenticated() || !Achievements.Find(id)) return;
    // Looks the id up again when the answer comes, because a reread may have cleared the table
    // since and a kept pointer would be stale.
    auto mark = [this, id](bool isReported) {
        AchievementData* achievement = Achievements.Find(id);
        if (!isReported || !achievement) return;
        achievement->unlock = true;
        Log::Info("Unlock achievement complete");
    };
    GamesService::Instance().ReportProgress(id, kWholeProgress, {this, id, mark});
}

void GamesServiceAchievements::UnlockAllAchievements() {
    for (const auto& [id, achievement] : Achievements) UnlockAchievement(id);
}

void GamesServiceAchievements::IncrementAchievement(const std::string& id, int steps) {
    // Only step moves; reaching 100 here does not set unlock.
    if (AchievementData* achievement = Achievements.Find(id)) achievement->step += steps;
}

void GamesServiceAchievements::LoadAchievements(Action callback) {
    Achievements.Clear();
    auto fill = [this, callback](const std::vector<GamesService::Achievement>& all) {
        for (const GamesService::Achievement& one : all) {
            const bool isCompleted = one.percent >= kWholeProgress;
            Log::Info(fmt::format("[Achievement] {} {} % {}", one.id, one.percent, isCompleted));
            // The fraction is dropped: 99.5 percent gives step 99 and stays locked, while 100
            // gives step 100 and unlocked.
            Achievements[one.id] = {one.id, isCompleted, static_cast<int>(one.percent)};
        }
        callback();
    };
    GamesService::Instance().LoadAchievements({this, "load", fill});
}
