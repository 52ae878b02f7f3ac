/*
 * Keeps a table of settings, each with an action and, for switches, a way to read the state, and
 * runs the popups around it. A SettingButton finds its row by type, runs the action and then shows
 * the state read back from the player's record. WorldMapSettingScene builds its doors from the
 * same table, so a row with a button name becomes a door without further code. That popup and the
 * feedback popup answer their opener when they are disabled. The credits and the plain settings do
 * not use the table.
 */
#include "home/settings.h"

#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "engine/core/app.h"
#include "engine/core/content.h"
#include "framework/device/device.h"
#include "framework/device/social_links.h"
#include "framework/popups/popups.h"
#include "framework/scene/global_function.h"
#include "framework/scene/scene_manager.h"
#include "framework/sound/sound_manager.h"
#include "framework/widgets/growing_list.h"
#include "home/select_language.h"
#include "player/base_user.h"
#include "services/social_manager.h"

REGISTER_COMPONENT(SettingButton);
REGISTER_COMPONENT(WorldMapSettingScene);
REGISTER_COMPONENT(CreditScene);
REGISTER_COMPONENT(FeedbackBetaScene);
REGISTER_COMPONENT(SettingPopupScene);

namespace Names = SceneNameConstants;

// ---- the kinds ----

static Setting& PlayerSettings() { return BaseUser::Instance().SettingData; }

static void SwitchSound() {
    PlayerSettings().SetOnSound(!PlayerSettings().IsSoundOn());
    // The switch's own click came when nothing could be heard yet.
    if (PlayerSettings().IsSoundOn()) SoundManager::Instance().PlayUISound(UI_SOUND::CLICK);
}
// For whoever needs silence at once: both, and both back.
static bool IsAnySoundOn() { return PlayerSettings().IsSoundOn() || PlayerSettings().IsMusicOn(); }
// With sound on and music off, IsAnySoundOn is true and both go off; the next press turns both on.
// The earlier mix is not kept.
static void SwitchAllSounds() {
    const bool isOn = !IsAnySoundOn();
    PlayerSettings().SetOnSound(isOn);
    PlayerSettings().SetOnMusic(isOn);
}
static void SwitchVibration() {
    PlayerSettings().SetOnShake(!PlayerSettings().IsShakeOn());
    if (PlayerSettings().IsShakeOn()) Device::Instance().Vibrate();
}
static void SwitchFastClick() {
    // A reference into the record: the flag is flipped in place and not through a setter, so the
    // save is queued by hand below.
    bool& isOn = PlayerSettings().enableFastClickGameplay;
    isOn = !isOn;
    if (isOn) NativeHelper::ShowToast(LocalizeUtils::GetText("settings/one_tap_on"), true);
    PlayerSettings().QueueSave();
}
// The level is captured by value, since both functions are kept in the table and run long after
// this one has returned.
static SettingKind QualityKind(TypeBtnSetting type, int level) {
    return {type, [level] { PlayerSettings().SetQualityLevel(level); },
            [level] { return PlayerSettings().QualityLevel() == level; }};
}
static void OpenSceneSelectLanguage() {
    SSSceneManager::Instance().PopUp(Names::SELECT_LANGUAGE, SelectLanguageData::OfThisBuild());
}

using KindRow = FeatureRow<SettingKind>;
// Rows are found by type, not by their place here. Those with a button name become doors in the
// popup; the others only answer to a SettingButton that carries their type. MoreGame and None do
// nothing, but their rows keep OnClickBtn from logging an error.
static const KindRow kSettingKinds[] = {
    KindRow({TypeBtnSetting::Sound, SwitchSound, [] { return PlayerSettings().IsSoundOn(); }}),
    KindRow({TypeBtnSetting::Music, [] { PlayerSettings().SetOnMusic(!PlayerSettings().IsMusicOn()); },
             [] { return PlayerSettings().IsMusicOn(); }}),
    KindRow({TypeBtnSetting::AllSounds, SwitchAllSounds, IsAnySoundOn}),
    KindRow({TypeBtnSetting::Shake, SwitchVibration, [] { return PlayerSettings().IsShakeOn(); }}),
    KindRow({TypeBtnSetting::BatterySaver,
             [] { PlayerSettings().SetBatterySave(!PlayerSettings().BatterySave()); },
             [] { return PlayerSettings().BatterySave(); }}),
    KindRow({TypeBtnSetting::FastClick, SwitchFastClick,
             [] { return PlayerSettings().enableFastClickGameplay; }}),
    KindRow(QualityKind(TypeBtnSetting::Quality_Low, 0)),
    KindRow(QualityKind(TypeBtnSetting::Quality_Medium, 1)),
    KindRow(QualityKind(TypeBtnSetting::Quality_High, 2)),
    KindRow({TypeBtnSetting::MoreGame, [] {}}),
    KindRow({TypeBtnSetting::None, [] {}}),
    KindRow({TypeBtnSetting::Language,
             OpenSceneSelectLanguage,
             {},
             1,
             "language",
             "UI/language",
             "settings/language"}),
    KindRow({TypeBtnSetting::NewsFeed,
             [] { SSSceneManager::Instance().PopUp(Names::NEWS_FEED_POPUP); },
             {},
             4,
             "news",
             "UI/news",
             "settings/news"}),
    KindRow({TypeBtnSetting::Community,
             [] { SocialUtils::OpenFacebookGroup(); },
             {},
             7,
             "group",
             "UI/group",
             "settings/group"}),
    KindRow({TypeBtnSetting::Feedback,
             [] { SocialUtils::OpenFacebookFanpage(); },
             {},
             8,
             "page",
             "UI/social",
             "settings/page"}),
    KindRow({TypeBtnSetting::Credit,
             [] { SSSceneManager::Instance().PopUp(Names::CREDIT_POPUP); },
             {},
             9,
             "credits",
             "UI/credits",
             "settings/credits"}),
    KindRow({TypeBtnSetting::Home,
             [] { SSSceneManager::Instance().Screen(Names::MAIN_MENU); },
             {},
             10,
             "main_menu",
             "UI/home",
             "settings/main_menu"}),
};

void SettingButton::Describe(Type<SettingButton>& t) {
    t.Base<Component>();
    t.Field("type", &SettingButton::type);
    t.Action("OnClickSetting", &SettingButton::OnClickBtn);
}

// Changes nothing without a Toggle, or when the row has no isOn, as with the doors. So one
// component serves switches and plain buttons.
void SettingButton::Refresh() {
    auto* toggle = Get<Toggle>();
    for (const SettingKind* kind : KindRow::Where(&SettingKind::type, type))
        if (toggle && kind->isOn) toggle->SetOn(kind->isOn(), false);
}

void SettingButton::OnClickBtn() {
    const auto kinds = KindRow::Where(&SettingKind::type, type);
    if (kinds.empty()) return Log::Error("[Settings] nothing is behind the button " + ToText(type));
    // Only the first row of a type acts. Refresh comes afterwards, because it reads what the
    // action has changed.
    kinds.front()->action();
    Refresh();
}

// ---- the popup ----

void WorldMapSettingScene::Describe(Type<WorldMapSettingScene>& t) {
    t.Base<SSController>();
    t.Field("quality", &WorldMapSettingScene::quality);
    t.Field("doors", &WorldMapSettingScene::doors);
    t.Action("OnQualitySettingsChanged", &WorldMapSettingScene::OnQualitySettingsChanged);
}

void WorldMapSettingScene::OnSet(const Data& data) {
    // The answer is static and outlives the popup, so it is cleared at each opening. Otherwise
    // SetCallbackType, which keeps the first wish, would hold on to the one from last time.
    callbackType = PopupAnswer::None;
    callback = data.GetOr(WorldMapSettingData{}).Callback;
    const auto level = static_cast<size_t>(BaseUser::Instance().SettingData.QualityLevel());
    // The place in the vector is the quality level, here and in OnQualitySettingsChanged, so
    // reordering the toggles would change what they store.
    for (size_t i = 0; i < quality.size(); ++i) quality[i]->SetOn(i == level, false);

    std::vector<const SettingKind*> shown = KindRow::All();
    std::erase_if(shown, [](const SettingKind* kind) {
        return kind->button.empty() || (kind->isShown && !kind->isShown());
    });
    Fill<SettingButton>(doors->Object(), shown, [](SettingButton& door, const SettingKind* kind) {
        door.type = kind->type;
        door.Object().name = kind->button;
        door.Object().FindByName("icon")->Get<Image>()->sprite = Sprite::Find(kind->icon);
        door.Object().FindByName("label")->Get<Label>()->SetText(std::string(kind->text));
    });
    // Two rows from edge to edge, however many there are.
    doors->columns = (static_cast<int>(shown.size()) + 1) / 2;
    // The columns are half the doors, rounded up: 6 give 3, and 7 give 4. The width then solves n
    // cells and n - 1 gaps for the whole: with a width of 620, gaps of 20 and 4 columns it is 640
    // / 4 - 20 = 140, and 4 * 140 + 3 * 20 is 620 again. At least one door has to be shown, as the
    // columns divide here.
    doors->cell.x =
        (doors->Object().Size().x + doors->spacing.x) / static_cast<float>(doors->columns) - doors->spacing.x;
}

// Calls with isOn false are ignored: when the choice moves, the toggle that went on brings the
// news, and the one going off has no level to store.
void WorldMapSettingScene::OnQualitySettingsChanged(bool isOn) {
    for (size_t i = 0; isOn && i < quality.size(); ++i)
        if (quality[i]->isOn) BaseUser::Instance().SettingData.SetQualityLevel(static_cast<int>(i));
}

void WorldMapSettingScene::OnDisable() {
    // The exchange empties the member before the call, so the opener is told once, even if the
    // popup is disabled again before the next OnSet.
    if (auto told = std::exchange(callback, nullptr)) told(callbackType);
}

// ---- credits ----

void CreditScene::Describe(Type<CreditScene>& t) {
    t.Base<SSController>();
    t.Field("text", &CreditScene::text);
    t.Field("_scrollView", &CreditScene::_scrollView);
    t.Field("_contents", &CreditScene::_contents);
}

void CreditScene::OnSet(const Data&) {
    text->SetText(Content::Read("credits.txt").value_or(""));
    // The label keeps its width and takes the height its text needs, which can only be measured
    // after SetText.
    text->Object().SetSize({text->Object().Size().x, text->PreferredSize().y});
}

// Stops a fade still running from the last hide, which would go on writing alpha after it is set
// to 0 here.
void CreditScene::OnEnable() {
    Tween::Stop(_contents->Object());
    _contents->alpha = 0;
}

void CreditScene::OnShow() {
    _scrollView->SetOffset({});
    FadeTo(1);
}

// Starts from the alpha of the moment, so a fade turned round halfway does not jump. The lambda
// holds the group itself and not the scene.
void CreditScene::FadeTo(float alpha) {
    Tween::Stop(_contents->Object());
    Tween::Value(_contents->Object(), _contents->alpha, alpha, 1, [group = _contents](float now) {
        group->alpha = now;
    }).RealTime();
}

// ---- feedback ----

void FeedbackBetaScene::Describe(Type<FeedbackBetaScene>& t) {
    t.Base<SSController>();
    t.Field("versionLabel", &FeedbackBetaScene::versionLabel);
    t.Field("userIdLabel", &FeedbackBetaScene::userIdLabel);
    t.Action("OnClickQuit", &FeedbackBetaScene::OnClickQuit);
    t.Action("OnClickFbFanpage", &FeedbackBetaScene::OnClickFbFanpage);
}

void FeedbackBetaScene::OnSet(const Data& given) {
    data = given.GetOr(BattleResult());
    versionLabel->SetText(
        GlobalFunction::Format("v{0} ({1})", {App::kVersion, SocialUtils::ApplicationIdentifier()}));
    userIdLabel->SetText(
        GlobalFunction::Format("ID: {0} ({1})", {BaseUser::Instance().UserInfoData.token_id, std::string()}));
}

void FeedbackBetaScene::OnDisable() {
    // Taken out before the call, so that whatever waits for this popup goes on once only.
    if (auto callback = std::exchange(data.callback, nullptr)) callback(PopupAnswer::Continue);
}
void FeedbackBetaScene::OnClickQuit() { SSSceneManager::Instance().HideMenu(); }
void FeedbackBetaScene::OnClickFbFanpage() { SocialUtils::OpenFacebookFanpage(); }

// ---- the plain settings ----

void SettingPopupScene::Describe(Type<SettingPopupScene>& t) {
    t.Base<SSController>();
    t.Action("OnClickBtnSelectLanguage", &SettingPopupScene::OnClickBtnSelectLanguage);
    t.Action("OnClickShowAchievement", &SettingPopupScene::OnClickShowAchievement);
    t.Action("OnClickBackupRestoreBtn", &SettingPopupScene::OnClickBackupRestoreBtn);
    t.Action("OnClickClearFacebookData", &SettingPopupScene::OnClickClearFacebookData);
    t.Action("OnClickClearDailyGift", &SettingPopupScene::OnClickClearDailyGift);
}

void SettingPopupScene::OnClickBtnSelectLanguage() { OpenSceneSelectLanguage(); }
void SettingPopupScene::OnClickShowAchievement() {
    SocialManager& social = SocialManager::Instance();
    if (social.Logins().IsAuthenticated())
        social.Achievements().ShowAchievementsUI();
    else
        Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::SOCIAL_NOT_AUTHENTICATED));
}

void SettingPopupScene::OnClickBackupRestoreBtn() {
    SSSceneManager::Instance().PopUp(Names::BACKUP_RESTORE_POPUP);
}

// The counts lie in two records: likes and joins in SocialData, invites and shares in Daily. Both
// are cleared, and each has to be queued for saving on its own.
void SettingPopupScene::OnClickClearFacebookData() {
    BaseUser& user = BaseUser::Instance();
    user.SocialData.facebook.ClearData();
    user.Daily.Facebook.ClearData();
    user.SocialData.QueueSave();
    user.Daily.QueueSave();
}
void SettingPopupScene::OnClickClearDailyGift() {
    BaseUser::Instance().Daily.GiftCalendar.ClearData();
    BaseUser::Instance().Daily.QueueSave();
}
