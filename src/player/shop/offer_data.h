// What the game remembers of offers that come and go: which the player does not want to see today, and when
// each ends. Times are seconds since 1970.
#pragma once
#include "player/saved_record.h"

// An offer with a switch "not again today". Whoever turns the switch has the record saved.
struct OfferSnooze final : SubRecord<OfferSnooze> {
    int64_t hiddenUntil = 0;
    static void Describe(Type<OfferSnooze>& t);

    bool MayShowToday() const;
    void HideForToday();
    void StopHiding() { hiddenUntil = 0; }
};
using StarterPackData = OfferSnooze;
using ExpertPackSnooze = OfferSnooze;  // of the expert's pack
using SkinBundleData = OfferSnooze;
using SummerVacationData = OfferSnooze;
using NewRuneEventData = OfferSnooze;
using RookieRushEventData = OfferSnooze;
using EventReinhardSkinData = OfferSnooze;

struct TowerBundleData final : SubRecord<TowerBundleData> {
    int64_t offerEnd = 0;
    static void Describe(Type<TowerBundleData>& t);
    int64_t OfferSecondsLeft() const;
};

struct AllHeroBundleData final : SubRecord<AllHeroBundleData> {
    int64_t timeEndBundle = 0;
    static void Describe(Type<AllHeroBundleData>& t);
    int64_t GetTimeRemain() const;
};

// The look that is offered for a while to whoever has won a hero.
struct EventHeroSkinOfferData final : SubRecord<EventHeroSkinOfferData> {
    OrderedMap<int, int64_t> timeEndOffer;  // by the hero
    static void Describe(Type<EventHeroSkinOfferData>& t);

    // 0 for a hero without an offer.
    int64_t GetTimeRemain(int id) const;
    // Only the first time for each hero.
    void NoteOfferEnd(int id, int64_t timeEnd);
    void ClearData() { timeEndOffer.Clear(); }
};

// A bundle whose time begins to run when it is first found open: so ask only where the player sees it.
class BundleLimitData : public RecordPart {
  public:
    int64_t offerEnd = 0;      // the end of its time
    int64_t offerRestEnd = 0;  // the end of the rest after it
    int PromotionId = 0;

    virtual void BeginOfferTime(int promotionId) = 0;
    virtual bool OpenIfDue(int promotionId) = 0;
    bool OpenUnlessPaused(int promotionId);
    void BeginOfferPause();
    int64_t OfferSecondsLeft() const;
    int64_t OfferPauseLeft() const;

  protected:
    // Nothing for one that has begun before.
    void BeginOnce(int64_t seconds);
};

// It stays on sale when its days have run out.
struct PromotionBundleData final : SubRecord<PromotionBundleData, BundleLimitData> {
    static void Describe(Type<PromotionBundleData>& t);
    void BeginOfferTime(int promotionId) override;
    bool OpenIfDue(int promotionId) override;
};

// It needs its remote flag, and closes for good. An id below 0 is its own.
struct PromotionFlashSaleBundleData final : SubRecord<PromotionFlashSaleBundleData, BundleLimitData> {
    static void Describe(Type<PromotionFlashSaleBundleData>& t);
    void BeginOfferTime(int promotionId) override;
    bool OpenIfDue(int promotionId) override;
};
