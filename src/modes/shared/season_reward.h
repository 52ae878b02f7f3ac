// Tells the player his place in the season that has ended, in the colosseum or the trial of gods, and pays
// for it as it opens. His record enters the new season in the same save, so that he is never paid twice; then
// the cloud's entry is marked, for his other devices.
#pragma once
#include "cloud/cloud_wait.h"
#include "cloud/rankings/season_records.h"
#include "data/item.h"
#include "framework/scene/scene_controller.h"
#include "player/record.h"

class ListItemViewUI;

class PreviousSeasonReward final : public SSController {
  public:
    Ref<Label> textContentPopup, onMedal;
    Ref<Image> medal;
    Ref<ListItemViewUI> listItemViewUI;
    static void Describe(Type<PreviousSeasonReward>& t);

    // A ColosseumUserDataRDB or a TrialOfGodUserDataRDB.
    void OnSet(const Data& data) override;
    void OnDisable() override { UpdateDataDone(false); }
    // Whether the player has had the prize of that season, of the mode whose record this is. A clock that ran
    // ahead for a start may have ended it before.
    static bool IsPaid(const IData& record, int season);
    void SetTextContentPopup(int rank);
    static std::vector<GiftItem> GetRewardColosseum(int rank);
    // Chests are opened: each call draws anew.
    static std::vector<GiftItem> GetRewardTrialOfGods(int rank);

  private:
    void OnClickOk() { Close(); }
    void Claim(ColosseumUserDataRDB entry);
    void Claim(TrialOfGodUserDataRDB entry);
    void Pay(const std::vector<GiftItem>& rewards, std::string_view source, int sourceId);
    // True when the cloud may be told: only a reward that is on the disk is his for sure.
    bool Keep(const std::string& backupReason);
    void UpdateDataDone(bool isDone);

    std::optional<CloudWait> wait;
};
