#include "home/settings.h"

#include "data/names/scene_names.h"
#include "engine/core/content.h"
#include "framework/device/device.h"
#include "framework/device/social_links.h"
#include "framework/scene/scene_manager.h"
#include "home/select_language.h"
#include "player/base_user.h"

REGISTER_COMPONENT(SettingButton);
REGISTER_COMPONENT(WorldMapSettingScene);
REGISTER_COMPONENT(CreditScene);

namespace Names = SceneNameConstants;

void SettingButton::Describe(Type<SettingButton>& t) {
    t.Base<Component>();
    t.Field("type", &SettingButton::type);
    t.Action("OnClickSetting", &SettingButton::OnClickBtn);
}

void SettingButton::Refresh() {
    auto* toggle = Get<Toggle>();
    if (!toggle) return;
    const Setting& setting = BaseUser::Instance().SettingData;
    const bool isOn = type == TypeBtnSetting::Sound          ? setting.OnSound()
                      : type == TypeBtnSetting::Music        ? setting.OnMusic()
                      : type == TypeBtnSetting::Shake        ? setting.OnShake()
                      : type == TypeBtnSetting::BatterySaver ? setting.BatterySave()
                                                             : setting.enableFastClickGameplay;
    toggle->SetOn(isOn, false);
}

void SettingButton::OnClickBtn() {
    Setting& setting = BaseUser::Instance().SettingData;
    SSSceneManager& scenes = SSSceneManager::Instance();
    switch (type) {
        case TypeBtnSetting::Sound:
            setting.SetOnSound(!setting.OnSound());
            break;
        case TypeBtnSetting::Music:
            setting.SetOnMusic(!setting.OnMusic());
            break;
        case TypeBtnSetting::Shake:
            setting.SetOnShake(!setting.OnShake());
            if (setting.OnShake()) Device::Instance().Vibrate();
            break;
        case TypeBtnSetting::BatterySaver:
            setting.SetBatterySave(!setting.BatterySave());
            break;
        case TypeBtnSetting::FastClick:
            setting.enableFastClickGameplay = !setting.enableFastClickGameplay;
            setting.AddStackSaveData();
            break;
        case TypeBtnSetting::Home:
            scenes.Screen(Names::MAIN_MENU);
            break;
        case TypeBtnSetting::Language:
            scenes.PopUp(Names::SELECT_LANGUAGE, SelectLanguageData::OfThisBuild());
            break;
        case TypeBtnSetting::Backup:
            scenes.PopUp(Names::BACKUP_RESTORE_POPUP);
            break;
        case TypeBtnSetting::Credit:
            scenes.PopUp(Names::CREDIT_POPUP);
            break;
        case TypeBtnSetting::CheckIn:
            scenes.PopUp(Names::ROLLUP_POPUP);
            break;
        case TypeBtnSetting::NewsFeed:
            scenes.PopUp(Names::NEWS_FEED_POPUP);
            break;
        case TypeBtnSetting::Community:
            SocialUtils::OpenFacebookGroup();
            break;
        case TypeBtnSetting::Feedback:
            SocialUtils::OpenFacebookFanpage();
            break;
        default:
            Log::Error("[Settings] nothing is behind the button " + ToText(type));
    }
    Refresh();
}

// ---- the popup ----

void WorldMapSettingScene::Describe(Type<WorldMapSettingScene>& t) {
    t.Base<SSController>();
    t.Field("quality", &WorldMapSettingScene::quality);
    t.Action("OnQualitySettingsChanged", &WorldMapSettingScene::OnQualitySettingsChanged);
}

void WorldMapSettingScene::OnSet(const Data& data) {
    callbackType = PopupCallbackType::None;
    callback = data.GetOr(WorldMapSettingData{}).Callback;
    const auto level = static_cast<size_t>(BaseUser::Instance().SettingData.QualityLevel());
    for (size_t i = 0; i < quality.size(); ++i) quality[i]->SetOn(i == level, false);
}

void WorldMapSettingScene::OnQualitySettingsChanged(bool isOn) {
    for (size_t i = 0; isOn && i < quality.size(); ++i)
        if (quality[i]->isOn) BaseUser::Instance().SettingData.SetQualityLevel(static_cast<int>(i));
}

void WorldMapSettingScene::OnDisable() {
    if (auto told = std::exchange(callback, nullptr)) told(callbackType);
}

// ---- credits ----

void CreditScene::Describe(Type<CreditScene>& t) {
    t.Base<SSController>();
    t.Field("text", &CreditScene::text);
}

void CreditScene::OnSet(const Data&) {
    text->SetText(Content::Read("credits.txt").value_or(""));
    text->Object().SetSize({text->Object().Size().x, text->PreferredSize().y});
}
