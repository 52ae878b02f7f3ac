/*
 * Works out the mine's yield from elapsed time instead of counting it tick by tick: what is
 * stored, plus what was dug since `lastCollect`, up to the storage of the present level.
 * Collecting and finishing an upgrade first fold that yield into the store, where the rate of a
 * new level can no longer change it. Both also pull back a start that was stored too far ahead of
 * the season clock.
 */
#include "player/mine.h"

#include "data/game_limits.h"
#include "data/names/pref_keys.h"
#include "data/records/mine.h"
#include "framework/events/event_dispatcher.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

static const auto& MineLevels() { return BaseData::Instance().GetTableRows<TableKind::CrystalMine>(); }
static int64_t MineClock() { return TimeManager::Instance().SeasonNowInSeconds(); }

MineData::MineData() : SavedRecord(PlayerPrefsConstants::CRYSTAL_MINE) {}

void MineData::Describe(Type<MineData>& t) {
    t.Field("level", &MineData::level).Json("l");
    t.Field("lastCollect", &MineData::lastCollect).Json("c");
    t.Field("finishUpgrade", &MineData::finishUpgrade).Json("u");
    t.Field("currentStorage", &MineData::currentStorage).Json("s");
    t.Field("paidUntil", &MineData::paidUntil).Json("p");
}

void MineData::InsertData(const MineData& loaded) {
    SavedRecord::InsertData(loaded);
    level = std::max(level, 0);
    FinishDueUpgrade();
    QueueSave();
}

// Levels count from 1 and rows from 0, so level 3 reads index 2. Level 0, which loading lets
// through, reads the first row, and a level beyond the table its last.
const CrystalMineData& MineData::PresentRow() const {
    static const CrystalMineData none;
    const int count = static_cast<int>(MineLevels().size());
    return count == 0 ? none : *MineLevels()[static_cast<size_t>(std::clamp(level, 1, count) - 1)];
}

const CrystalMineData* MineData::NextLevel() const {
    return static_cast<size_t>(level) < MineLevels().size() ? MineLevels()[static_cast<size_t>(level)]
                                                            : nullptr;
}

float MineData::DugSinceCollect() const {
    // The rate is per hour: at 120, 90 seconds dig 3. A `lastCollect` that is still ahead digs
    // nothing.
    const int64_t seconds = std::max<int64_t>(MineClock() - std::max<int64_t>(lastCollect, 0), 0);
    return static_cast<float>(seconds * PresentRow().productionRate) / 3600;
}

int MineData::GetCrystalToCollect() const {
    return static_cast<int>(
        std::min<int64_t>(currentStorage + static_cast<int64_t>(DugSinceCollect()), PresentRow().storage));
}

float MineData::GetRawCrystalToCollect() const {
    return std::min(static_cast<float>(currentStorage) + DugSinceCollect(),
                    static_cast<float>(PresentRow().storage));
}

bool MineData::IsMineStorageFull() const { return GetCrystalToCollect() >= PresentRow().storage; }

int64_t MineData::GetSecondsToFullMineStorage() const {
    const CrystalMineData& row = PresentRow();
    if (row.productionRate <= 0) return 0;
    const float room = static_cast<float>(row.storage) - GetRawCrystalToCollect();
    const int64_t rest = std::max<int64_t>(lastCollect - MineClock(), 0);
    // With 60 to go at 120 an hour this is 1800 seconds, on top of the time for which the mine
    // still rests.
    return rest + static_cast<int64_t>(room / (static_cast<float>(row.productionRate) / 3600));
}

// A time that was stored by a clock that ran ahead would stop the mine until then. It only rests for as long
// as what he has taken by that clock takes to dig; that is never more than some days.
void MineData::FollowClock() {
    constexpr int64_t kSomeDays = 4 * TimeManager::kDay;
    const int64_t now = MineClock();
    // With `paidUntil` one day ahead the mine rests for that day; with five days ahead, or already
    // past, it digs from now on.
    if (lastCollect > now) lastCollect = paidUntil < now + kSomeDays ? std::max(paidUntil, now) : now;
}

void MineData::StoreDug() {
    FollowClock();
    const CrystalMineData& row = PresentRow();
    const int64_t room = std::max(row.storage - currentStorage, 0);
    // Needs the old store and the old start, so it comes before both are overwritten. With room
    // for 60 at 120 an hour the store was full after 1800 seconds, and `paidUntil` goes no
    // further, however late he comes.
    const int64_t fullAt = lastCollect + room * 3600 / std::max(row.productionRate, 1);
    currentStorage = GetCrystalToCollect();
    lastCollect = std::max(lastCollect, MineClock());
    paidUntil = std::min(fullAt, lastCollect);
}

void MineData::CollectCrystal() {
    StoreDug();
    currentStorage = 0;
    QueueSave();
}

void MineData::Upgrade(const CrystalMineData& row) {
    // Only the time is taken from the row; the level rises by one in FinishDueUpgrade().
    finishUpgrade = MineClock() + row.time;
    QueueSave();
}

int64_t MineData::GetRemainingUpgradeTime() const { return finishUpgrade - MineClock(); }

void MineData::DecreaseUpgradeTime() {
    if (finishUpgrade < 1) return;  // it has ended during the video
    finishUpgrade -= ConfigStatics::REWARD_VIDEO_CRYSTAL_MINE_DECREASE_TIME;
    BaseUser::Instance().Lineage.CountGain(1);
    FinishDueUpgrade();
    QueueSave();
}

bool MineData::FinishDueUpgrade() {
    // Without its table the mine would seem to be at its deepest, and a paid level would be lost.
    if (!TimeManager::Instance().IsSyncedTimeWithServer || MineLevels().empty()) return false;
    FollowClock();
    // No upgrade may have longer to run than the next level takes in all, whatever clock set its
    // end. A 0 stays 0.
    if (NextLevel()) finishUpgrade = std::min(finishUpgrade, MineClock() + NextLevel()->time);
    if (IsUpgrading() || finishUpgrade < 1) return false;

    // Must come before the level rises, or the hours already dug would count at the new rate.
    StoreDug();
    finishUpgrade = 0;
    QueueSave();
    if (IsMaxLevel()) return true;
    ++level;
    NotifyLevel();
    upgraded(level);
    return true;
}

void MineData::SetLevel(int value) {
    if (value < 1 || MineLevels().empty()) return;
    level = std::min(value, static_cast<int>(MineLevels().size()));
    NotifyLevel();
    QueueSave();
}

void MineData::SetStorage(int value) {
    if (value < 0) return;
    currentStorage = value;
    QueueSave();
}

// The mine of a backup that is only being read is not the one whose quests listen.
void MineData::NotifyLevel() {
    if (BaseUser::Instance().Owns(*this)) PostEvent(this, EventID::UpgradeCrystalMine, level);
}
