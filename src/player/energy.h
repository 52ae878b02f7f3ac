// What battles cost. Energy for the campaign comes back with time; that of events is given and spent by them.
#pragma once
#include "data/item.h"
#include "player/refill.h"
#include "player/saved_record.h"

ENUM(EnergyType, None = -1, CAMPAIGN, TOURNAMENT, DAILY_DUNGEON_TOPAZ, HALLOWEEN, CHRISTMAS, NEWYEAR)

struct EnergyRules;

class EnergyUserData final : public SavedRecord<EnergyUserData> {
  public:
    EnergyUserData();
    static void Describe(Type<EnergyUserData>& t);

    int GetEnergy(EnergyType type) const;
    // Below 0 to spend it; the caller has it saved.
    void AddEnergy(EnergyType type, int quantity);
    // The same for what time has brought.
    void AddRegained(EnergyType type, int quantity);
    // All of that since the program began.
    static int Regained(EnergyType type) { return regainedByType[type]; }
    // Whether time gives no more of it.
    bool IsEnergyMax(EnergyType type) const;
    // When the next point of energy comes.
    int64_t NextEnergyAt(EnergyType type) const;
    void SetNextEnergyAt(EnergyType type, int64_t time);
    int64_t SecondsToNextEnergy(EnergyType type) const;
    // Gives the energy for the campaign that has come back since the last call.
    void GiveRegainedEnergy();
    // Energy has come back with time: how much, and how much there is now.
    static inline Signal<int, int> regained;

  private:
    void CountEnergySince(int64_t now, const EnergyRules& table);
    static inline std::map<EnergyType, int> regainedByType;
    OrderedMap<int, int> energyByType;  // of every EnergyType
    OrderedMap<int, int64_t> nextEnergyAt;
    Refill campaign;
    int64_t givenSince = 0, since = 0;  // of that, as version 1.0.0 kept it
};

// Heroes who cast their skills by themselves: bought for good, or rented.
//
// A rent ends by the date. While nobody tells that, the clock may be wrong, and only what has surely passed
// counts: for so long the machine ran, or the page was open. What is rented then ends by the date, too, as
// soon as that is told.
struct AutoSkillData {
    int64_t endTime = 0;  // of the rent
    bool isUnlocked = false;
    int videosLeft = 3;  // today

    int64_t TimeRemainAuto() const;  // in seconds
    void AddRent(int64_t seconds);
    bool GoOnByDate();  // it is told now; whether that changes something
    bool IsAvailable() const { return isUnlocked || TimeRemainAuto() >= 1; }
    // Who has the skills already is offered none.
    bool HasVideo() const { return videosLeft > 0 && !IsAvailable(); }
    void SpendVideo() { videosLeft = std::max(videosLeft - 1, 0); }
    void ResetNewDay() { videosLeft = 3; }
    static void Describe(Type<AutoSkillData>& t);

  private:
    struct Rent;
};
