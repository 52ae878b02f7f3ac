// A button that can show for a few seconds in a battle: a video for some rubies and a power. It stays hidden
// until somebody calls Show.
#pragma once
#include "framework/widgets/buttons.h"

class BattleSecretRewardAds final : public Component {
  public:
    static constexpr const char* keySecretRewardAds = "secret_reward_ads";  // when the next offer may come

    Ref<BaseButtonUI> adsGo;
    Ref<Image> imageFillAmount;
    float timeShowSeconds = 10;
    float timeReShowSeconds = 300;
    static void Describe(Type<BattleSecretRewardAds>& t);

    void OnWake() override;
    void Refresh();
    void Show();
    void Hide();
    void HandleOnClick();

  private:
    void OnVideo(bool isWatched);

  public:
    // ---- nobody calls these at present ----
    bool CanShow() const { return false; }
};
