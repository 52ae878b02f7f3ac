// Three gifts a day, one after the other, each for a video. Members take them without one.
#pragma once
#include "data/item.h"
#include "framework/scene/scene_controller.h"

class RewardItemUI;
class TimeRemainUI;

// One gift.
class RewardVideoItemUI final : public Component {
  public:
    Ref<Label> detailsLb, watchText, freeText;
    Ref<Button> rewardBtn, claimFreeBtn;
    std::vector<Ref<RewardItemUI>> giftsUI;
    Ref<SceneObject> claimGo;  // the button of the video
    Ref<SceneObject> waitGo;   // it is taken
    Ref<SceneObject> nextGo;   // it is the one to take
    static void Describe(Type<RewardVideoItemUI>& t);

    void OnEnable() override;
    void OnDisable() override;
    void SetData(int index, int videosLeft, const std::vector<GiftItem>& gifts, Callback<int> click,
                 Action clickFree);
    void SetStateBtn(bool isClaimable, bool isClaimed);
    void OnClickBtn() { onClick(itemIndex); }
    void OnClickFreeBtn() { onClickFree(); }
    // Videos come and go, so the button looks each second whether there is one.
    void UpdateWait();

  private:
    Callback<int> onClick;
    Action onClickFree;
    bool canUpdate = false;
    int itemIndex = 0;
};

class RewardVideoScene final : public SSController {
  public:
    Ref<TimeRemainUI> timeRemainUI;
    std::vector<Ref<RewardVideoItemUI>> ItemsUI;
    static void Describe(Type<RewardVideoScene>& t);

    void OnSet(const Data&) override { LoadUI(); }
    void LoadUI();
    void HandleOnClick(int index);
    void HandleFreeOnClick();
    // The next gift is earned.
    void HandleRewardVideo(bool isWatched);
    // Grants the one that is earned.
    void GrantEarnedGift();

  private:
    void ShowVideo(int index);
};
