// A newcomer's seven days. They run on a clock of their own, from his first visit to the map of the world,
// and each day on which he comes opens one more.
#pragma once
#include "player/events/event_record.h"

struct QuestEventRookieRushData;

struct RookieMissionRecord {
    int timesDone = 0;
    bool isClaim = false;
    static void Describe(Type<RookieMissionRecord>& t);
};

struct RookieDayRecord {
    std::vector<RookieMissionRecord> listDataQuest;  // in the order of the day's missions
    bool isOffer = false, isClaim = false;           // of the milestone at its place; only read
    static void Describe(Type<RookieDayRecord>& t);
};

class EventRookieRushData final : public SubRecord<EventRookieRushData, BaseEventItemData> {
  public:
    static constexpr int kDays = 7;
    int dayCurrent = 1;
    std::vector<RookieDayRecord> openDays;  // of the days that have opened
    bool isBuyFlashSale = false;
    bool isFirstOpenFlashSale = false;  // a sale of one bundle has opened by itself in this run
    static void Describe(Type<EventRookieRushData>& t);

    void InitData() override;
    // Neither these days nor his other offers run out while he comes and cannot get in.
    void RefreshData() override;
    void MoveEnds(const std::function<void(int64_t& end)>& move);
    // On so many days, with today, his account has had a network.
    void HearNetworkDays(int count);
    // Back to the first day; the clock runs on.
    void RestartDays();
    void Reset();
    void ClearShopData();

    // Starts the clock, once, as soon as the server's time is known.
    void StartRookieClock(float numDay);
    bool IsOver() const override;
    int64_t RookieSecondsLeft() const;  // seconds left
    bool isNextDay() const;
    // One day on, however many have passed.
    void OpenDueDay();
    // Opens the next day if it is due. Its first mission is to come by, and so is done.
    void AddDueDay(const std::vector<QuestEventRookieRushData>& listQuest, bool force);

    // A milestone may be reached before the day at its place has opened, so they are kept by themselves.
    bool IsMilestoneClaimed(int index) const;
    void ClaimMilestone(int index) { milestonesClaimed.push_back(index), QueueSave(); }
    bool IsOfferTaken(int index) const;
    void NoteOfferTaken(int index);

    void OpenSaleFor(float timeEventFlashSale);
    int64_t SaleSecondsLeft() const;  // seconds left
    void NoteSaleBought() { isBuyFlashSale = true, QueueSave(); }

  private:
    // Whole days since there was a network, from the first on which he may have come.
    int64_t DaysInVain() const;
    int DaysSinceStart() const;  // with today, if it has opened its day
    bool HasMark(const std::vector<int>& marks, bool RookieDayRecord::*flag, int index) const;

    int64_t _endTimeFlashSale = 0, _timeEventRookieRush = 0, _timeEndNextDay = 0;
    bool hasClockStarted = false;  // its clock has started
    int64_t lastOpen = 0;          // when there was a network, and the server's time was known
    int64_t closedAt = 0;          // when he first came since then and it was not so; by his own clock
    int networkDays = 0;           // of his account, as this game has heard last; today when its day is open
    std::string countingAccount;   // that has told it
    int64_t heardOn = 0;           // the day on which it has heard that; in this run of the game
    int64_t skippedDays = 0;       // in this run, too
    std::vector<int64_t> skippedEnds;
    std::vector<int> milestonesClaimed, offersTaken;

  public:
    // ---- nobody calls these at present ----
    // The missions of the days before this one; good until a day opens.
    std::vector<RookieMissionRecord*> RegisterEventQuestMission();
};
