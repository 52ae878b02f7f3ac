// Items that work on the game itself; gift codes of the makers hold such things. Whoever is helped along by
// one is left out of the analytics.
#include "data/base_data.h"
#include "data/build_settings.h"
#include "data/names/pref_keys.h"
#include "engine/storage/preferences.h"
#include "home/root_scene.h"
#include "player/base_user.h"
#include "rewards/grant.h"
#include "services/game_analytics.h"

static void StopTracking() { BaseUser::Instance().UserInfoData.IgnoreTracking = true; }

// Stars for one map, or for all up to it.
static void UnlockMaps(Grant& grant) {
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    const int last = grant.item.id;
    // A map past the player's record ends the grant here: nothing is changed, saved or logged.
    if (last >= static_cast<int>(info.Maps.size())) return;
    const int most = 3 * BaseData::Instance().configMap.MaxNumberStarNormal;
    // UnlockMap touches the one map, UnlockMapTo begins at 0: with id 5 it sets maps 0 to 5. The
    // quantity replaces the stars, so it can lower them too.
    for (int id = grant.item.type == ItemType::UnlockMap ? last : 0; id <= last; ++id)
        if (MapItem* map = info.GetMap(id)) map->star = std::clamp(grant.item.quantity, 0, most);
    // It has to follow the loop, as it is to count the stars just set.
    BaseUser::Instance().MoneyData.RecountStars();
    if (grant.isSaveData) StopTracking();
    grant.Save(info);
    grant.LogToAnalytics(0);
}
GRANT(UnlockMaps, ItemType::UnlockMap, ItemType::UnlockMapTo);

// The grant is not read: the save is queued and the tracking stopped whatever isSaveData says.
static void UnlockEncyclopedia(Grant&) {
    Guide& guide = BaseUser::Instance().GuideData;
    guide.UnlockAllEnemy();
    guide.UnlockAllTower();
    guide.QueueSave();
    StopTracking();
}
GRANT(UnlockEncyclopedia, ItemType::UnlockEncyclopedia);

static void ClearRunes(Grant& grant) {
    Accessory& record = BaseUser::Instance().Accessories;
    record.Runes.ClearAllRune();
    if (grant.isSaveData) StopTracking();
    grant.Save(record);
    grant.SetPlayerChanged();
}
GRANT(ClearRunes, ItemType::RuneClearAll);

// Here too the save does not depend on isSaveData, but the tracking goes on.
static void ResetPromotions(Grant& grant) {
    ProgressRecord& info = BaseUser::Instance().ProgressData;
    for (HeroItem& hero : info.Heroes) hero.levelPromote = 0;
    info.QueueSave();
    grant.SetPlayerChanged();
}
GRANT(ResetPromotions, ItemType::ResetPromoteLevelAllHero);

static void ClearEverything(Grant&) {
    StopTracking();
    BaseUser::Instance().ClearStored();
}
GRANT(ClearEverything, ItemType::ClearData);

static void UnlockLog(Grant& grant) {
    BuildSettings& build = BuildSettings::Instance();
    build.ShowFPS = true;
    build.SetLog(true);
    // Without a root scene the diagnostics are left out, and the rest is still done.
    if (RootScene* root = RootScene::Current()) root->ShowDiagnostics();
    // This has to come before Init, which is to find the flag set.
    StopTracking();
    GameAnalytics::Init();  // which stays away from this player now
    // UnlockLogInit also leaves its quantity in the preferences; plain UnlockLog writes nothing
    // there.
    if (grant.item.type == ItemType::UnlockLogInit)
        Preferences::Instance().SetInt(PlayerPrefsConstants::UNLOCK_LOG_INIT, grant.item.quantity);
}
GRANT(UnlockLog, ItemType::UnlockLog, ItemType::UnlockLogInit);

static void SetLengthOfDay(Grant& grant) {
    // The quantity is in seconds, so 600 makes a day of ten minutes. It goes to the running
    // settings and to the preferences alike.
    BuildSettings::Instance().SetSecondsPerDay(grant.item.quantity);
    Preferences::Instance().SetInt(PlayerPrefsConstants::TIME_IN_DAY_SECONDS, grant.item.quantity);
}
GRANT(SetLengthOfDay, ItemType::SetTimeInDaySeconds);

static void ResetColosseum(Grant&) {
    ColosseumUserData& record = BaseUser::Instance().ColosseumUserData;
    record.ClearData();
    record.SaveData();
}
GRANT(ResetColosseum, ItemType::ResetColosseumData);
