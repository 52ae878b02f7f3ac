// The player's switches, and the doors to the rarer screens: the popup behind the world map's gear.
#pragma once
#include "battle/flow/battle_result.h"
#include "framework/rows/setting_rows.h"
#include "framework/scene/scene_controller.h"

// On a switch or a button: which setting it changes, or what it opens.
class SettingButton : public Component {
  public:
    TypeBtnSetting type = TypeBtnSetting::None;
    static void Describe(Type<SettingButton>& t);
    void OnEnable() override { Refresh(); }
    void OnClickBtn();
    // A switch shows what the player's record says.
    void Refresh();
};

// What the world map gives the popup.
struct WorldMapSettingData {
    std::function<void(PopupAnswer)> Callback;  // told how it closed
};

class WorldMapSettingScene : public SSController {
  public:
    std::vector<Ref<Toggle>> quality;  // low, medium, high
    Ref<Grid> doors;                   // its first child is the model of one
    static void Describe(Type<WorldMapSettingScene>& t);

    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnQualitySettingsChanged(bool isOn);

    // What the world map has to do when the popup closes. The first wish counts.
    static void SetCallbackType(PopupAnswer type) {
        if (callbackType == PopupAnswer::None) callbackType = type;
    }

  private:
    std::function<void(PopupAnswer)> callback;
    static inline PopupAnswer callbackType = PopupAnswer::None;
};

// Who made what the game is made of.
class CreditScene : public SSController {
  public:
    Ref<Label> text;
    Ref<ScrollView> _scrollView;
    Ref<CanvasGroup> _contents;
    static void Describe(Type<CreditScene>& t);
    void OnEnable() override;
    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnHide() override { FadeTo(0); }

  private:
    void FadeTo(float alpha);
};

// Asks the players of a trial version what they think, and tells what they have to name when they write.
class FeedbackBetaScene : public SSController {
  public:
    Ref<Label> versionLabel, userIdLabel;
    static void Describe(Type<FeedbackBetaScene>& t);
    // Given the result of the battle before it, that goes on when the popup is gone.
    void OnSet(const Data& given) override;
    void OnDisable() override;
    void OnClickQuit();
    void OnClickFbFanpage();

  private:
    BattleResult data;
};

// The plain settings: buttons only.
class SettingPopupScene : public SSController {
  public:
    static void Describe(Type<SettingPopupScene>& t);
    void OnClickBtnSelectLanguage();
    void OnClickShowAchievement();
    void OnClickBackupRestoreBtn();
    void OnClickClearFacebookData();
    void OnClickClearDailyGift();
};
