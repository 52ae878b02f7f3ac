// The colosseum's lobby: the ladder of its stages, the enemies of the chosen one, how long the season lasts,
// and the ways to its ranking, shops and rules.
#pragma once
#include "modes/shared/season_lobby.h"

class ColosseumListStageUi;
class EnemyTeam;
struct Notification;

class ColosseumScene final : public SeasonLobby {
  public:
    static void Describe(Type<ColosseumScene>& t);
    // Opens the offers that the stages up to this one bring.
    static void OpenOffersOfStages(int stage);

    void OnClickBtnChallenge();
    void OnClickBtnLeaderboard();
    void OnClickBtnExchange();
    void OpenFirstPass();
    void OpenSecondPass();
    void OnClickBtnFlashSaleColosseumMode();
    void InfoClick();
    void OnClickBack() { Close(); }

    void OnSet(const Data& data) override;
    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;

  private:
    void ReadSeason(Done done) override;
    Season CurrentSeason() const override;
    int SavedSeason() const override;
    void ReadUnclaimedEntry(Callback<bool, const Data&> done) override;
    void StartSeason() override;
    void ReadHall() override;
    void ReadOwnEntry(Done done) override;
    void ShowUi() override;
    void ShowClosed() override;

    void SetTextCoin();
    void UpdateResource(const Notification&) { SetTextCoin(); }
    void StageSelect(Referable*, const Data& stage);
    void ShowInfoStage(int stageId);
    // The button, or why he cannot fight at the chosen stage.
    void ShowChallenge();
    void OfferFlashSale();
    void RefreshFlashSaleButton();

    Ref<Label> textCoin, textNumStage, textTimeUsed;
    Ref<Label> whyNot;  // in the place of the challenge button
    Ref<ColosseumListStageUi> colosseumListStageUi;
    Ref<EnemyTeam> teamEnemy;
    Ref<Canvas> canvas;
    Ref<SceneObject> _btnFlashSale;
    int _stageSelected = 0;
    bool isClosed = false;  // nobody knows the season
};

class ColosseumRules final : public SSController {
  public:
    Ref<ScrollView> scroll;
    static void Describe(Type<ColosseumRules>& t);
    void OnEnable() override { scroll->SetNormalizedPosition({0, 1}); }
};
