#include "framework/lock_scene.h"

#include "engine/app.h"
#include "engine/content.h"
#include "engine/log.h"
#include "framework/support/device.h"
#include "framework/time/timer_service.h"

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
    t.Field("LimitBackUp", &LockScene::LimitBackUp);
    t.Field("LimitRestore", &LockScene::LimitRestore);
    t.Field("timeOfDaySeconds", &LockScene::timeOfDaySeconds);
}

LockScene::LockScene() {
    const char* kFile = "settings/start.json";
    auto text = Content::Read(kFile);
    if (!text || !FromJson(*this, Json::parse(*text, nullptr, false)))
        Log::Error(std::string(kFile) + " is missing or has a value of the wrong kind");
    App::paused += {this, &LockScene::OnPause};
}

void LockScene::DelayOpenURL(std::string address, float timeDelay) {
    url = std::move(address);
    InvokeProxy::Iinvoke().Invoke(this, &LockScene::IEDelayOpen, timeDelay);
}
void LockScene::OnPause(bool isPaused) {
    if (isPaused) url.clear();
}
void LockScene::IEDelayOpen() {
    if (!url.empty()) Device::Instance().OpenLink(std::exchange(url, {}));
}
