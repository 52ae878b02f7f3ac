// The lobby of the trial of gods: this season's god with his skills, what is left of time and attacks, who
// leads, and the ways to everything else of the mode.
#pragma once
#include "modes/shared/season_lobby.h"

class ListItemViewUI;
class GodArena;
class SkillGodUiController;
class TopRankingTrialOfGodController;
class GodFigure;

class TrialOfGodMainScene final : public SeasonLobby {
  public:
    Ref<Label> textNameGod, textTimesRemain, textHighestDamage;
    Ref<GodFigure> teamEnemy;
    Ref<GodArena> mapBgrs;
    Ref<ListItemViewUI> listItemViewUI;  // what chests may hold
    Ref<SkillGodUiController> skillGodUi;
    Ref<TopRankingTrialOfGodController> topRanking;
    Ref<SceneObject> pauseGo;                // in place of the button, between two seasons
    std::vector<Ref<SceneObject>> ofSeason;  // hidden until it is known
    Ref<SceneObject> closedGo;               // in their place, when it cannot be
    static void Describe(Type<TrialOfGodMainScene>& t);

    void OnSet(const Data& data) override;
    void OnDisable() override;

    void OnClickBtnChallenge();
    void OnClickBtnExchange();
    void OnClickBtnUpcoming();
    void OnClickBtnLogDamage();
    void OnClickBtnAchievement();
    void InfoClick();

  private:
    void ReadSeason(Done done) override;
    Season CurrentSeason() const override;
    int SavedSeason() const override;
    void ReadUnclaimedEntry(Callback<bool, const Data&> done) override;
    void StartSeason() override;
    void ReadHall() override;
    void ReadOwnEntry(Done done) override;
    void ShowUi() override;
    void ShowClosed() override { ShowParts(false, true); }
    std::string WhyNoFight() const override;

    void ShowParts(bool isSeasonKnown, bool isClosed);
    void ShowInfoStage();
    void ShowRewardPreview();
    void OpenAndRecount(std::string_view popup, Data data);
    void BackFromLineUp(SSController&);
    void OnClickBack() { Close(); }

    int _currStageId = 0, _currStageIdUpcoming = 0;
};
