// How a battle ended: stars, reward, the hero who did most, and what to do next.
#pragma once
#include "battle/flow/battle_result.h"
#include "data/game_mode.h"
#include "framework/scene/scene_controller.h"

class ListItemViewUI;
class SpriteAnimator;
class UISplashArtHero;

// What the ends of all battles show. The back key answers it as the way home does, once he has had time to
// see that the battle is over.
class ResultPopup : public SSController {
  public:
    // Seconds until the last star has landed and the confetti has fallen: nothing covers it before.
    static constexpr float kCelebration = 3.2f, kCelebrationOfLand = 5;
    static void Describe(Type<ResultPopup>& t);
    // A victory has been celebrated, and he has touched none of its buttons yet.
    static inline Signal<> celebrated;

    Ref<SceneObject> column;  // stands in the middle when no card stands beside it
    Ref<SpriteAnimator> skeletonWin;
    Ref<SceneObject> bestHeroCard;  // the card of the best hero
    Ref<SpriteAnimator> skeletonHero;
    Ref<UISplashArtHero> splashArtHero;
    Ref<Label> mvpName, textDamage;

    void OnSet(const Data& data) override;
    void OnDisable() override;
    void OnBackKeyPressed() override;

  protected:
    virtual void GoHome() = 0;
    // The title comes in and stays in motion; after a victory the best hero cheers.
    Routine RunSkeleton(Ref<SpriteAnimator> title);

    BattleResult data;
    float celebration = kCelebration;
    bool isAnswered = false;  // the battle is left
    bool isBusy = false;      // he has touched a button: what opens by itself would lie over its answer

  private:
    void SetTextData();
    double stoodAt = 0;  // in real time
};

// Some victories cannot be played again from here.
class RewardStateBtn : public Component {
  public:
    static void Describe(Type<RewardStateBtn>& t);
    Ref<Button> startBtn;
    void SetData(GameMode gameMode, bool isVictory);
};

class RewardPopupScene : public ResultPopup {
  public:
    static void Describe(Type<RewardPopupScene>& t);
    // For lessons that point here: it stands, and its buttons; he has touched one, and the battle goes.
    static inline Signal<const BattleResult&> shown;
    static inline Signal<> answered;

    std::vector<Ref<SceneObject>> popVictory, popDefeat;  // each shown for its end of a battle
    Ref<SpriteAnimator> skeletonStar, skeletonDefeat;
    Ref<SceneObject> trophy;  // in the place of the stars
    std::vector<Ref<Image>> stars;
    std::vector<const Sprite*> starSprites;  // of each difficulty
    Ref<Label> mapName;
    Ref<SceneObject> rewardPanel;  // only when something was won
    Ref<SceneObject> GemGo;        // one kind of reward
    Ref<Label> lbGem;
    Ref<Image> imageCurrency;
    Ref<ListItemViewUI> goRewardMulti;  // a row of several
    Ref<RewardStateBtn> stateBtn;
    Ref<SceneObject> GemBonusGo;  // the video beside one kind of reward
    Ref<Label> lbBonus, textMultiplierReward;
    Ref<Image> imageBonus;
    Ref<SceneObject> BtnVideoMulti;  // the video below several
    Ref<SceneObject> btnContinueWin, btnContinueLose, btnReplayLose;
    Ref<SceneObject> lentHero;  // a hero whom the battle has lent, and who goes with the victory
    Ref<Image> lentHeroFace;
    Ref<Label> farewell;
    std::vector<Ref<Image>> winningGuests;  // after a defeat, who took most lives first
    Ref<SceneObject> culprit;               // the card of the first, with what helps against him
    Ref<Image> culpritFace;
    Ref<Label> culpritName, livesTaken, advice;

    void OnSet(const Data& data) override;
    void OnShow() override;
    void Frame() override;
    void OnClickBtn(PopupAnswer type);
    void OnClickRewardVideoBtn();

  private:
    void GoHome() override { OnClickQuit(); }
    void OnClickQuit() { OnClickBtn(PopupAnswer::Quit); }
    void OnClickReplay() { OnClickBtn(PopupAnswer::Replay); }
    void OnClickContinue() { OnClickBtn(PopupAnswer::Continue); }
    std::vector<GiftItem> CreateGift(int times) const;
    void ShowCurrency(int amount);
    Routine CountUpReward(int from, int amount);
    void ShowStar(int count, size_t difficulty);
    Routine CelebrateLand();
    void ShowLentHero();
    void ShowWinningGuests(bool canGrow);
    void FitColumn();
    void ReportResult() const;
    void OfferVideo(bool isOffered);
    void HandleVideo(bool isFinished);

    std::vector<GiftItem> rewardData;
    int multiplier = 1;      // of the reward, for a video
    bool isHurried = false;  // by a touch: the stars land at once, and nobody counts
};

// The end of a trial of gods: the damage against the god's bars, the chests and what was in them.
class RewardTrialOfGodPopupScene : public ResultPopup {
  public:
    static void Describe(Type<RewardTrialOfGodPopupScene>& t);

    Ref<Label> title;
    Ref<SceneObject> panel;
    Ref<Label> txtTotalDamage;
    Ref<Image> hpBoss;
    Ref<Label> txtNumberBronzeChest, txtNumberSilverChest, txtNumberGodChest;
    Ref<ListItemViewUI> rewardItems;

    void OnSet(const Data& data) override;
    void OnShow() override;
    void OnClickBtn();

  private:
    void GoHome() override { OnClickBtn(); }
    void ShowTotalDamage();
    // Takes the chests out of the list of rewards, which leaves what was in them.
    void ShowNumberChest();
    void ShowReward();
};
