// How much of the tutorial the player has seen, and which notices that come once.
#pragma once
#include "player/saved_record.h"

class TutorialData final : public SavedRecord<TutorialData> {
  public:
    TutorialData();
    static void Describe(Type<TutorialData>& t);
    void InitData() override;
    void InsertData(const TutorialData& loaded) override;
    void RefreshData() override;
    void ClearData() override;

    // ---- steps ----
    void AddCompletedStep(int tutorialId);  // the caller has it saved
    bool CheckStepComplete(int stepId) const;
    bool CheckCompleteGroupTutorial(int groupId) const;
    bool IsCompleteFirstTutorial() const { return CheckCompleteGroupTutorial(0); }
    bool HasDoneFirstLessons() const;
    void CompleteGroup(int groupId);
    void CompletePrologue() { CompleteGroup(0); }
    void AddAllTutorialComplete();
    // All of it, for good: he goes on with the two heroes whom it would have given him.
    void SkipAll();
    bool SkipAllTutorial = false;
    // For plays and tests that are about something else: every player who is loaded skips all of it, and no
    // hint or introduction of a tower comes in their way.
    static inline bool isSwitchedOff = false;

    // ---- what comes once ----
    void NotePrologueSkipped(int mapId);
    bool IsCompleteTournament() const { return completeTournament > 0; }
    // He has won, and his first hero has points for a first skill.
    bool CanShowHeroRoomTutorial() const;

  private:
    void SpareExperiencedPlayers();
    int skipMap0 = 0, completeTournament = 0, isCheckCompleteTournament = 0, completeSelectWorldMapTheme2 = 0;
    bool hadShowNotifyMap_25 = false;
    int hadShowDialogMap39 = 0;
    OrderedMap<int, std::vector<int>> dictCompleteStepTutorial;  // the steps of each group

  public:
    // ---- nobody calls these at present ----
    int GetTotalGroupTutorialComplete() const { return static_cast<int>(dictCompleteStepTutorial.Count()); }
    bool IsSkipMap0() const { return skipMap0 > 0; }
    void SetCompleteTournament();
    bool IsCompleteSelectWorldMap2() const { return completeSelectWorldMapTheme2 > 0; }
    void SetCompleteWorldMap1();
    void SetHadShowNotifyLimitMap_25(bool value);
    bool HadShowDialogMap39() const { return hadShowDialogMap39 > 0; }
    void SetHadShowDialogMap39(bool value) { hadShowDialogMap39 = value; }
    bool CanShowTournamentTutorial() const;
    bool HadShowNotifyLimitMap_25() const { return hadShowNotifyMap_25; }
};
