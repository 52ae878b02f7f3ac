// How far the player has come with what he has bought for days or for quests: the plans, the
// membership, the growth package and the dragons. A purchase opens them and each new day moves them on; a
// screen only claims:
//
//     if (day <= plan.currentDay && !plan.CheckDayClaimed(day)) {
//         RewardUtils::GiveGifts(gift, true, source);
//         plan.AddDayClaim(day);
//         plan.QueueSave();
//     }
#pragma once
#include <algorithm>

#include "player/quest_item.h"
#include "player/saved_record.h"

// Something that pays once for each of its days.
struct DayClaims {
    int currentDay = 0;               // from 1; 0 while it does not run
    std::vector<int> listDayClaimed;  // in the order of the claims
    // While it ran, with another device for example. Each time it lasts as many days more.
    int paidAgain = 0;

    void AddPaid();

    bool CheckCanClaim() const { return std::ssize(listDayClaimed) < currentDay; }
    bool CheckDayClaimed(int day) const;
    void AddDayClaim(int day);
    // The last claim, which need not be the highest day; 0 for none.
    int GetLastDayClaimed() const { return listDayClaimed.empty() ? 0 : listDayClaimed.back(); }
    void ResetListDayClaimed() { listDayClaimed.clear(); }
    void ResetPackage() { currentDay = paidAgain = 0, ResetListDayClaimed(); }
};

struct PlanRecord final : SubRecord<PlanRecord>, DayClaims {
    static constexpr int kDays = 30;
    static void Describe(Type<PlanRecord>& t);

    bool IsOpen() const { return currentDay > 0; }
    int Days() const { return kDays * (1 + paidAgain); }
    // It waits on its last day until all days are claimed.
    void RefreshNewDay();
};

// Its thirty days are days of the calendar. What he has not taken on one of them waits for him, also when
// they are over. Which day it is follows from its end, so that a clock that is wrong for a start ends
// nothing; nor does any clock before the date is known.
struct MembershipData final : SubRecord<MembershipData>, DayClaims {
    int64_t timeEnd = 0;         // the end of its last day, also when that is over
    bool hasMissedDays = false;  // of earlier versions; kept as it was stored
    static void Describe(Type<MembershipData>& t);
    void InsertData(const MembershipData& loaded) override;

    bool CheckMembershipOpen() const { return currentDay > 0 && !isOver; }
    int GiftsDue() const { return std::max(currentDay - static_cast<int>(listDayClaimed.size()), 0); }
    void NoteGiftsTaken(int gifts);
    int64_t GetTimeRemain() const;
    int Days() const;
    void AddPaid();
    void SetTimeEnd();
    // He has bought it before the date was told. The day on which he was then is today.
    void BeginWithDate();
    // Of one that nobody has looked at today.
    int DaysToCome() const;  // with today
    int DaysBegun() const;
    void GoOnWith(int daysToCome, int giftsDue);
    void RefreshNewDay();

  private:
    void EndAfter(int days);
    int DayByDate() const;  // above Days() when it is over
    bool isOver = false;
};

// Its quests pay once for each time that he has paid; they are never renewed.
struct GrowthData final : SubRecord<GrowthData>, QuestProgress {
    int isOpen = 0;
    int paidAgain = 0;         // times that are still to come
    int64_t TimeCdReopen = 0;  // kept as it was stored
    static void Describe(Type<GrowthData>& t);

    bool IsOpen() const { return isOpen > 0; }
    void OpenGrowthPackage();
    // Adds the quests that the table has gained.
    void PrepareQuests();
    void PayAgain();
    void SetQuestReceived(int id);
    bool CheckCanReceive() const { return CanReceive(); }

    // ---- nobody calls these at present ----
    // Nothing waits to be claimed; quests may still be running.
    bool CheckReceivedAllQuest() const { return !QuestMap.IsEmpty() && !CanReceive(); }
};

// ShopData raises and reads the counters; the quests are those that give a dragon for nothing.
struct DragonTowerUserData final : SubRecord<DragonTowerUserData>, QuestProgress {
    int unlockTowerPurpleDragon = 0, unlockTowerBabyDragon = 0;
    int unlockTowerEarthDragon = 0, unlockTowerFireDragon = 0;
    static void Describe(Type<DragonTowerUserData>& t);
};
