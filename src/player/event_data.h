// What the game remembers of its special occasions: whether and when it may ask the player for a rating.
#pragma once
#include "player/record.h"

class EventData final : public SavedRecord<EventData> {
  public:
    EventData() : SavedRecord("game_event_data") {}
    static void Describe(Type<EventData>& t);
    void InitData() override { InitRating(); }
    void AddStackSaveData() override;
    // The events have buttons and dots of their own, so none is counted here.
    int GetNumberEventOpen() const { return 0; }
    int GetNumberCanReceive() const { return 0; }

    // He has not rated yet, and the rest that he asked for is over.
    bool IsCanRate() const;
    void SetTimeCanRating(int64_t seconds);
    void SetRate();
    void InitRating();
    // Each victory asks once at most.
    bool CheckCampaignEnableShowRating(int campaignId) const;
    void SetCampaignShowRating(int campaignId);

  private:
    int ratingCount = 0;
    int64_t timeCanRating = 0;
    std::vector<int> campaignRating;
};
