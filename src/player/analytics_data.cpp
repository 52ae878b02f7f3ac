/*
 * Keeps totals of what was earned and spent of each currency, beside the balance last known, and
 * counts the days played. RefreshData brings the totals into line with the player's money; from
 * then on Count books each change as the difference from the known balance. So RefreshData has to
 * come before the first Count, or the whole balance would pass for newly earned.
 */
#include "player/analytics_data.h"

#include "data/names/pref_keys.h"
#include "framework/time/time_manager.h"
#include "player/base_user.h"

AnalyticsData::AnalyticsData() : SavedRecord(PlayerPrefsConstants::ANALYTICS_DATA) {}

void AnalyticsData::Describe(Type<AnalyticsData>& t) {
    using A = AnalyticsData;
    t.Field("RubyEarned", &A::RubyEarned).Json("0");
    t.Field("RubyUse", &A::RubyUse).Json("1");
    t.Field("TopazEarned", &A::TopazEarned).Json("00");
    t.Field("TopazUse", &A::TopazUse).Json("01");
    t.Field("KeyEarned", &A::KeyEarned).Json("03");
    t.Field("KeySpent", &A::KeySpent).Json("04");
    t.Field("timeUserOnline", &A::timeUserOnline).Json("10");
    t.Field("SessionNumber", &A::SessionNumber).Json("12");
    t.Field("NumberClickRewardVideo", &A::NumberClickRewardVideo).Json("13");
    t.Field("NumberWatchRewardVideo", &A::NumberWatchRewardVideo).Json("14");
    t.Field("NumberDayPlay", &A::NumberDayPlay).Json("15");
    t.Field("EndDayPlayedSeconds", &A::EndDayPlayedSeconds).Json("16");
    t.Field("LogTextureFormat", &A::LogTextureFormat).Json("17");
    t.Field("StartMapCount", &A::StartMapCount).Json("20");
    t.Field("StartGameTime", &A::StartGameTime).Json("21");
    // These are counted anew in each run.
    t.Field("MileageEarned", &A::MileageEarned).Json("002").WriteOnly();
    t.Field("MileageUse", &A::MileageUse).Json("003").WriteOnly();
    t.Field("ColosseumEarned", &A::ColosseumEarned).Json("22").WriteOnly();
    t.Field("ColosseumUse", &A::ColosseumUse).Json("23").WriteOnly();
    t.Field("hasBoughtForMoney", &A::hasBoughtForMoney).Json("2").WriteOnly();
    t.Field("numberPlayTournament", &A::numberPlayTournament).Json("4").WriteOnly();
    t.Field("numberSelectTournament", &A::numberSelectTournament).Json("5").WriteOnly();
    t.Field("firstUseRubyUpLevelHero", &A::firstUseRubyUpLevelHero).Json("6").WriteOnly();
    t.Field("numberMapCurrent", &A::numberMapCurrent).Json("11").WriteOnly();
}

void AnalyticsData::InitData() {
    StartMapCount = 0;
    StartGameTime = TimeManager::Instance().NowInSeconds();
}
// The start time that is already set is remembered before the loaded record overwrites it. A
// record whose own start is 0 or less gets it back.
void AnalyticsData::InsertData(const AnalyticsData& loaded) {
    const int64_t now = StartGameTime;
    SavedRecord::InsertData(loaded);
    if (StartGameTime <= 0) StartGameTime = now;
}

void AnalyticsData::RefreshData() {
    const Money& money = BaseUser::Instance().MoneyData;
    // Starts anew where the totals do not come to the balance.
    auto check = [](double& known, double& earned, double& used, double balance) {
        known = balance;
        // Fractions are cut off before comparing: 120.7 earned and 20.2 used make 100.5, which
        // agrees with a balance of 100.9. With a balance of 90 the totals would become 90 earned
        // and 0 used. Earned 0 starts anew in any case.
        if (earned != 0 && std::trunc(earned - used) == std::trunc(balance)) return;
        earned = balance;
        used = 0;
    };
    // A balance below zero counts as 0 for rubies and topazes.
    check(Ruby, RubyEarned, RubyUse, std::max(money.Ruby(), 0.0));
    check(Topaz, TopazEarned, TopazUse, std::max(money.Topaz(), 0.0));
    check(RuneKey, KeyEarned, KeySpent, money.RuneKey());
    numberPlayTournament = numberSelectTournament = 0;
}

// `value` is the new balance, not the change. From 100 to 70, `used` grows by 30 and the listeners
// hear the new total, cut to a whole number, with false for spent. An unchanged value adds 0 and
// tells nobody; an empty `toldAs` is counted in silence.
void AnalyticsData::Count(double& balance, double& earned, double& used, double value,
                          std::string_view toldAs) {
    double& total = value > balance ? earned : used;
    total += std::abs(value - balance);
    if (!toldAs.empty() && value != balance) totalChanged(toldAs, value > balance, std::trunc(total));
    // Has to come last, since the lines above compare with the old balance.
    balance = value;
}

void AnalyticsData::CountDayPlayed() {
    const TimeManager& time = TimeManager::Instance();
    // Once a day is counted, its end is stored, so further calls on the same day stop here and the
    // day counts once.
    if (!time.HasCome(EndDayPlayedSeconds + 1, TimeManager::kDay)) return;
    EndDayPlayedSeconds = time.EndTimeOfDaySeconds();
    ++NumberDayPlay;
    QueueSave();
}

// Looks the key up without creating an entry; one that was never opened gives 0.
int AnalyticsData::GetNumberOpen(const std::string& key) const {
    auto it = timesOpened.find(key);
    return it == timesOpened.end() ? 0 : it->second;
}
