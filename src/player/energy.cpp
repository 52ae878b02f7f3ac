/*
 * Keeps energy by type, pays out what time has brought for the campaign, and counts down the rent
 * of automatic skills. GiveRegainedEnergy checks the table and the clock, then CountEnergySince
 * lets the Refill work out the gain, adds it through AddRegained and stores when the next point is
 * due. The rent lives in two places, as endTime in AutoSkillData and as Rent in the device's
 * preferences; both have to change together, or the next count takes the rent for another one.
 */
#include "player/energy.h"

#include <nlohmann/json.hpp>

#include "data/names/push_keys.h"
#include "data/records/maps.h"
#include "engine/storage/preferences.h"
#include "framework/scene/scene_utils.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"
#include "player/wrong_clock.h"

EnergyUserData::EnergyUserData() : SavedRecord("energy_user_data") {}

void EnergyUserData::Describe(Type<EnergyUserData>& t) {
    t.Field("campaignEnergy", &EnergyUserData::energyByType).Json("00");
    t.Field("nextTimeCalculateEnergy", &EnergyUserData::nextEnergyAt).Json("01");
    t.Field("givenSince", &EnergyUserData::givenSince).Json("02");
    t.Field("since", &EnergyUserData::since).Json("03");
    t.Field("campaign", &EnergyUserData::campaign);
}

// None while there is no table of it.
static const EnergyRules* CampaignEnergy() {
    const auto& rows = BaseData::Instance().GetTableRows<TableKind::CONFIG_CAMPAIGN_ENERGY>();
    return rows.empty() ? nullptr : rows[0];
}

int EnergyUserData::GetEnergy(EnergyType type) const {
    const int* amount = energyByType.Find(static_cast<int>(type));
    return amount ? *amount : 0;
}
void EnergyUserData::AddEnergy(EnergyType type, int quantity) {
    // No limit is applied at either end: a gift may go above the table's maximum, and whoever
    // spends has to check first that there is enough.
    energyByType[static_cast<int>(type)] += quantity;
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}
void EnergyUserData::AddRegained(EnergyType type, int quantity) {
    regainedByType[type] += quantity;
    AddEnergy(type, quantity);
}
bool EnergyUserData::IsEnergyMax(EnergyType type) const {
    const EnergyRules* table = CampaignEnergy();
    return table && GetEnergy(type) >= table->maxEnergy;
}

int64_t EnergyUserData::NextEnergyAt(EnergyType type) const {
    const int64_t* time = nextEnergyAt.Find(static_cast<int>(type));
    return time ? *time : 0;
}
void EnergyUserData::SetNextEnergyAt(EnergyType type, int64_t time) {
    nextEnergyAt[static_cast<int>(type)] = time;
}
int64_t EnergyUserData::SecondsToNextEnergy(EnergyType type) const {
    return NextEnergyAt(type) - TimeManager::Instance().NowInSeconds();
}

void EnergyUserData::GiveRegainedEnergy() {
    const EnergyRules* table = CampaignEnergy();
    const int64_t now = TimeManager::Instance().NowInSeconds();
    // With an interval of 0 nothing comes back. In the very second in which a point is due,
    // counting is put off to a later call.
    if (table && table->timeIncreaseEnergy > 0 && NextEnergyAt(EnergyType::CAMPAIGN) != now)
        CountEnergySince(now, *table);
}

void EnergyUserData::CountEnergySince(int64_t now, const EnergyRules& table) {
    constexpr EnergyType type = EnergyType::CAMPAIGN;
    const int64_t kept = NextEnergyAt(type), interval = table.timeIncreaseEnergy;
    // Energy above the maximum gives a room of 0, not a negative one, so nothing is taken away.
    const int energy = GetEnergy(type), room = std::max(table.maxEnergy - energy, 0);
    const bool isNew = kept == 0;
    const Refill before = campaign;
    if (isNew) campaign.Begin(interval);
    // A due time without a running Refill is carried over as time already passed: with an interval
    // of 300 and the next point due in 100 seconds, that is 300 - 100 = 200. A due time more than
    // one interval ahead counts as 0.
    if (!campaign.HasBegun())
        campaign.Begin(interval, std::max<int64_t>(now + interval - kept, 0), since, givenSince);
    const auto [back, wait] = campaign.TakeRefilled(interval, table.maxEnergy, room);
    since = campaign.LastToldDate(), givenSince = campaign.RefilledSinceToldDate();
    // A new player is rested.
    if (const int gained = isNew ? room : back; gained > 0) {
        AddRegained(type, gained);
        // `energy` was read before the gain was added: 12 and a gain of 3 report 15.
        regained(gained, energy + gained);
    }
    const int64_t next = now + wait;
    // The Refill can change while the due time stays the same, and that has to be saved too.
    if (campaign != before || next != kept) QueueSave();
    if (next == kept) return;
    SetNextEnergyAt(type, next);
    SceneUtils::PostNotificationUpdateData(PushKeyConstants::UPDATE_RESOURCE);
}

void AutoSkillData::Describe(Type<AutoSkillData>& t) {
    t.Field("endTime", &AutoSkillData::endTime);
    t.Field("isUnlocked", &AutoSkillData::isUnlocked);
    t.Field("videosLeft", &AutoSkillData::videosLeft).Json("limitWatchAds");
}

// What this device knows of the rent of the game in hand.
struct AutoSkillData::Rent {
    int64_t end = 0;       // as the record has it
    int64_t left = 0;      // in seconds, at the last look
    int64_t undated = 0;   // of that, what was bought without a date
    int64_t dated = 0;     // when the rest ends
    bool isGuess = false;  // so is `end`, until somebody tells the date
    int64_t counted = 0;   // when that look was, by the steady clock
    std::string run;

    static void Describe(Type<Rent>& t) {
        t.Field("end", &Rent::end);
        t.Field("left", &Rent::left);
        t.Field("undated", &Rent::undated);
        t.Field("dated", &Rent::dated);
        t.Field("isGuess", &Rent::isGuess);
        t.Field("counted", &Rent::counted);
        t.Field("run", &Rent::run);
    }
    static std::string Key() { return "past.rent." + BaseUser::Instance().Lineage.Game(); }
    static int64_t Now() { return TimeManager::Instance().SeasonNowInSeconds(); }

    Rent() { FromJson(*this, JsonTree::TryParse(Preferences::Instance().GetText(Key(), "{}"))); }
    void CountUntilNow(int64_t endTime) {
        const SteadyTime steady = DeviceClock::SteadyNow();
        const int64_t now = std::chrono::floor<std::chrono::seconds>(steady.time).count();
        // Within one run of the machine the difference has passed, after a restart the whole
        // reading of the steady clock: from 1000 to 1060 takes off 60, a reading of 40 in a new
        // run takes off 40.
        left -= run == steady.run && now >= counted ? now - counted : now;
        counted = now, run = steady.run;
        // An end unlike the one last seen was set elsewhere, so the old guess is dropped and the
        // rest is worked out from the date.
        const bool isOther = std::exchange(end, endTime) != endTime;
        isGuess &= !isOther;
        if (isOther || (!isGuess && WrongClock::IsDateInForce())) left = endTime - Now();
        // The dated part runs out first: of 700 seconds left, 600 of them undated, 400 remain
        // after 300, all undated.
        undated = isGuess ? std::clamp(undated, int64_t{0}, std::max(left, int64_t{0})) : 0;
    }
    void Save() const { Preferences::Instance().SetText(Key(), JsonTree::Print(ToJson(*this))); }
};

int64_t AutoSkillData::TimeRemainAuto() const {
    if (endTime == 0) return 0;
    Rent rent;
    rent.CountUntilNow(endTime);
    // Even a question saves its count, since the next one subtracts from this look.
    rent.Save();
    return rent.left;
}

void AutoSkillData::AddRent(int64_t seconds) {
    Rent rent;
    rent.CountUntilNow(endTime);
    if (rent.isGuess || !WrongClock::IsDateInForce()) {
        // The first purchase without a date notes where the dated part ends; later ones just add
        // to `undated`.
        if (!std::exchange(rent.isGuess, true)) rent.dated = endTime;
        rent.undated += seconds;
    }
    // A rent that ran out 50 seconds ago does not shorten the new one.
    rent.left = std::max(rent.left, int64_t{0}) + seconds;
    rent.end = endTime = Rent::Now() + rent.left;
    rent.Save();
}

// With what was left at the last look: the date may have come with a leap of all clocks.
bool AutoSkillData::GoOnByDate() {
    Rent rent;
    if (!rent.isGuess || rent.end != endTime) return false;
    // With a dated end at 1000 and 600 seconds undated, a date of 1300 gives 1900, and one of 800
    // gives 1600.
    endTime = std::max(rent.dated, Rent::Now()) + rent.undated;
    rent.isGuess = false;
    rent.CountUntilNow(endTime);
    // CountUntilNow goes by the date just for a changed end or a date in force; here it has to in
    // either case.
    rent.left = endTime - Rent::Now();
    rent.Save();
    return true;
}
