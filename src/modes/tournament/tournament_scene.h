// The lobby of the tournament: the player's tier, how long the session lasts, the rankings, and the ways to a
// battle and to his prizes. It follows the cloud for as long as it shows.
#pragma once
#include "battle/flow/battle_result.h"
#include "cloud/cloud_wait.h"
#include "framework/scene/scene_controller.h"
#include "modes/tournament/tournament_cloud.h"

class TournamentRankings;
class WorldMapDoorUI;

class TournamentScene final : public SSController {
  public:
    Ref<Label> TierLb, SeasonLb, TimeRemainLb, EnergyLb;
    Ref<SceneObject> TimeRemainCurrSession, TimeRemainNewSession, bagCollection;
    Ref<Image> fillAmountTimeRemainImg, TierImg;
    Ref<Button> btnPlay;
    Ref<TournamentRankings> rankings;
    static void Describe(Type<TournamentScene>& t);

    void OnEnable() override;
    void OnStart() override;
    void OnShow() override;
    void OnHide() override;
    void OnDisable() override;

    void OnClickPlayBtn();
    void OnClickCollectBtn();
    void OnClickRewardBtn();
    void OnClickRulesBtn();
    void OnClickCommentBtn();
    void OnClickBack() { Close(); }

  private:
    void OnLogin(bool isSignedIn);
    void Wait();
    void TournamentInit();
    void OnSessionEntered(TournamentOutcome outcome);
    Routine AskName();
    void OnNamed(bool saved);
    void LoadUI();
    void ShowHallOfFame();
    void ShowEnergyUI();
    void ShowTimeRemain();
    static void ShowPrizes(const std::vector<GiftItem>& gifts);
    void HandleOnRestoreData() { isRefreshData = true; }
    void OnBackgroundChanged(bool isAway);
    void LetBackKeyClose() { TakesBackKey = false; }
    // The lobby may have closed on the way through the shop.
    static void PlayGame(const Ref<TournamentScene>& lobby, PopupAnswer type);

    std::vector<int> listeners;
    std::optional<CloudWait> wait;
    bool isDataUser = false, isDataSession = false;  // each has been heard of
    bool isEntering = false, entersAgain = false, isAskingName = false;
    bool isOpen = false;  // the lobby is filled
    bool isRefreshData = false;
};

// ---- nobody uses these names at present ----
using WorldMapTournamentItemUI = WorldMapDoorUI;
