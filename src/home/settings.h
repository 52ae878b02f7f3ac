// The player's switches, and the doors to the rarer screens: the popup behind the world map's gear.
#pragma once
#include "battle/flow/reward_game_play_data.h"
#include "framework/scene/scene_controller.h"

ENUM(TypeBtnSetting, Sound, Music, Home, Shake, Backup, Achievement, Language, Community, Credit, MoreGame,
     CheckIn, GiftCode, Feedback, BatterySaver, RestorePurchase, Rate, NewsFeed, Quality_Low, Quality_Medium,
     Quality_High, FastClick, None)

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
    std::function<void(PopupCallbackType)> Callback;  // told how it closed
};

class WorldMapSettingScene : public SSController {
  public:
    std::vector<Ref<Toggle>> quality;  // low, medium, high
    static void Describe(Type<WorldMapSettingScene>& t);

    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnQualitySettingsChanged(bool isOn);

    // What the world map has to do when the popup closes. The first wish counts.
    static void SetCallbackType(PopupCallbackType type) {
        if (callbackType == PopupCallbackType::None) callbackType = type;
    }

  private:
    std::function<void(PopupCallbackType)> callback;
    static inline PopupCallbackType callbackType = PopupCallbackType::None;
};

// Who made what the game is made of.
class CreditScene : public SSController {
  public:
    Ref<Label> text;
    static void Describe(Type<CreditScene>& t);
    void OnSet(const Data& data) override;
};
