// How a battle ended: stars, reward, the hero who did most, and what to do next.
#pragma once
#include "battle/flow/reward_game_play_data.h"
#include "framework/scene/scene_controller.h"
#include "shop/views/item_view.h"

class UISplashArtHero;
class SoundStarVictory;

class RewardPopupScene : public SSController {
  public:
    static void Describe(Type<RewardPopupScene>& t);

    Ref<SceneObject> popVictory, popDefeat;  // each shown for its end of a battle
    Ref<SceneObject> winners;                // the enemies after a defeat
    Ref<SceneObject> column;                 // stands in the middle when no card stands beside it
    Ref<SceneObject> textMVP;                // the card of the best hero
    Ref<UISplashArtHero> splashArtHero;
    Ref<Label> mvpName, textDamage;
    Ref<Label> mapName;
    Ref<Label> lbGem;  // how much was won
    Ref<Image> imageCurrency;
    Ref<SceneObject> goReward;          // one kind of reward
    Ref<ListItemViewUI> goRewardMulti;  // a row of several
    std::vector<Ref<Image>> stars;
    std::vector<const Sprite*> starSprites;  // of each difficulty
    Ref<SoundStarVictory> starSounds;

    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnDisable() override;
    void OnClickQuit() { Answer(PopupCallbackType::Quit); }
    void OnClickReplay() { Answer(PopupCallbackType::Replay); }
    void OnClickContinue() { Answer(PopupCallbackType::Continue); }

  private:
    std::vector<GiftItem> CreateGift() const;
    void SetTextData();
    void ShowCurrency(int amount);
    void Answer(PopupCallbackType type);
    Routine IShowEffectGem(int amount);
    Routine IShowStar(int count, size_t difficulty);

    RewardGamePlayData data;
    std::vector<GiftItem> rewardData;
    bool isAnswered = false;
};
