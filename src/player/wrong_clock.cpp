#include "player/wrong_clock.h"

#include "data/settings.h"
#include "framework/time/game_clock.h"
#include "player/base_user.h"

// What had ended by then is over all the same.
template <class Record>
static void MoveEnds(Record& record, std::initializer_list<std::string_view> ends, int64_t seconds) {
    for (const FieldInfo& field : TypeOf<Record>().fields) {
        if (std::ranges::find(ends, field.name) == ends.end()) continue;
        int64_t& end = *static_cast<int64_t*>(field.At(&record));
        if (end > TimeManager::ToSeconds(WrongClock::last)) end += seconds;
    }
}

void WrongClock::MakeUpFor(int64_t lastDay) {
    const TimeManager& clock = TimeManager::Instance();
    const int64_t now = clock.NowInSeconds(), ahead = lastDay - clock.EndTimeOfDaySeconds();
    const bool wasBehind = lastDay > 0 && TimeManager::ToDays(lastDay) == TimeManager::ToDays(last);
    if (!wasBehind && ahead <= 0) return;

    BaseUser& user = BaseUser::Instance();
    AutoSkillData& skills = user.InfoData.autoSkillData;
    if (wasBehind) {
        const int64_t behind = now - TimeManager::ToSeconds(last);
        MoveEnds(user.ShopData, {"timeEndStarterPack", "timeEndExpertPack"}, behind);
        MoveEnds(user.ShopData.MemebershipData, {"timeEnd"}, behind);
        MoveEnds(user.EventData.eventRookieRushData, {"timeEventRookieRush", "endTimeFlashSale"}, behind);
        MoveEnds(skills, {"endTime"}, behind);
    }
    // All others know by their length that their end lies too far away. Of this he may have bought several.
    const int64_t longest = now + Settings<AutoSkillConfigScriptableObject>().timeRentAutoSkill;
    if (ahead > 0 && skills.endTime > longest) skills.endTime = std::max(longest, skills.endTime - ahead);
    user.ShopData.AddStackSaveData();
    user.EventData.AddStackSaveData();
    user.InfoData.AddStackSaveData();
}
