// What the game remembers of its special occasions: the events that come and go, and whether and when it may
// ask the player for a rating.
#pragma once
#include "player/events/holiday_records.h"
#include "player/events/rookie_record.h"
#include "player/events/sale_records.h"

class EventData final : public SavedRecord<EventData> {
  public:
    EventData();
    static void Describe(Type<EventData>& t);
    void InitData() override;
    void QueueSave() override;

    HalloweenEventData halloweenEventData;
    BlackFridayEventData blackFridayEventData;
    ChristmasEventData christmasEventData;
    NewYearEventData newYearEventData;
    EventColosseumData eventColosseumData;
    EventSummerData eventSummerData;
    EventFlashSaleNewRuneData eventFlashSaleNewRuneData;
    EventRookieRushData eventRookieRushData;
    EventFlashSaleNewRune1Data eventFlashSaleNewRune1Data;
    EventTrialOfGodData eventTrialOfGodData;
    ReinhardSkinFlashSaleData reinhardSkinFlashSaleData;
    std::vector<EndedEvent> endedEvents;

    // The events have buttons and dots of their own, so none is counted here.
    int GetNumberCanReceive() const { return 0; }

    // He has not rated yet, and the rest that he asked for is over.
    bool CanRate() const;
    void PauseRatingUntil(int64_t until);
    void NoteRated();
    // Each victory asks once at most.
    bool MayAskAfter(int campaignId) const;
    void NoteRatingAsked(int campaignId);

  private:
    int ratingCount = 0;
    int64_t timeCanRating = 0;
    std::vector<int> mapsAsked;

  public:
    // ---- nobody calls these at present ----
    void InitRating();
    int GetNumberEventOpen() const { return 0; }
};
