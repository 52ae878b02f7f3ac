// The wheel of fortune: a video for a spin, a few times a day. The prize is the player's before the wheel
// begins to turn; the wheel only shows it.
#pragma once
#include <span>

#include "data/item.h"
#include "engine/audio/audio.h"
#include "framework/scene/scene_controller.h"

class ItemViewUI;

class SpinScene : public SSController {
  public:
    std::vector<Ref<ItemViewUI>> listRewards;  // view i stands under the pointer at 36 x i degrees
    Ref<SceneObject> wheel;
    Ref<Label> txtNumberSpin;
    Ref<Button> spinButton;
    Ref<SceneObject> effect, block;  // both while it spins for a prize
    Sound audioSpin, audioWin;

    static void Describe(Type<SpinScene>& t);
    void OnEnable() override;
    void Frame() override;
    void OnClickExit();
    void SpinClick();
    void SpinIt(int arcResultIndex);

    static int RemainingSpins();
    // The first place whose weight, with all before it, reaches that part of their sum.
    static int PrizeAt(std::span<const float> weights, float part);

  private:
    void OnVideo(bool isWatched);
    void DelaySwing();
    void SwingAfter(float seconds);
    void OnStopped();
    void Unblock();
    void ShowCounter();

    std::vector<GiftItem> prizes;  // as the views show them
    float _rotateVelocity = 0;     // degrees a second
    float _rotateAcceleration = 0;
    float _angleNeedStop = 0;
    bool _lastSwingRight = false;
    int _indexReward = -1;  // while it spins for that prize
};
