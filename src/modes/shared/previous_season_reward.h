// Tells the player his place in the season that has ended, in the colosseum or the trial of gods, and pays
// for it as it opens. His record enters the new season in the same save, so that he is never paid twice; then
// the cloud's entry is marked, for his other devices.
#pragma once
#include "cloud/cloud_wait.h"
#include "cloud/rankings/season_records.h"
#include "framework/scene/scene_controller.h"
#include "modes/shared/season_prize.h"

class ListItemViewUI;

class PreviousSeasonReward final : public SSController {
  public:
    Ref<Label> textContentPopup, onMedal;
    Ref<Image> medal;
    Ref<ListItemViewUI> listItemViewUI;
    static void Describe(Type<PreviousSeasonReward>& t);

    // A ColosseumUserDataRDB or a TrialOfGodUserDataRDB.
    void OnSet(const Data& data) override;
    void OnDisable() override { StopCovering(false); }
    void SetTextContentPopup(int place);
    static SeasonPrize PrizeOf(const ColosseumUserDataRDB& entry);
    static SeasonPrize PrizeOf(const TrialOfGodUserDataRDB& entry);

  private:
    void Claim(ColosseumUserDataRDB entry);
    void Claim(TrialOfGodUserDataRDB entry);
    // True when the cloud may be told: only a reward that is on the disk is his for sure.
    bool SaveRewardToDisk(const std::string& backupReason);
    void StopCovering(bool isDone);

    std::optional<CloudWait> wait;
};
