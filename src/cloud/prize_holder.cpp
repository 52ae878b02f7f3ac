/*
 * Notes in the cloud which device of an account holds a prize, so that devices sharing the account
 * can tell whose it is. Each prize has one entry under the account's id, with the name of the
 * device as its value. FindHolder reads an entry, Take writes one and falls back on FindHolder
 * when the write is not confirmed, and TakeAll handles a list with one read and at most one write.
 */
#include "cloud/prize_holder.h"

#include <set>

#include "cloud/auth.h"
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "data/names/pref_keys.h"
#include "engine/storage/preferences.h"

static std::string HolderPath(const std::string& prize) {
    return "/prize-holders/" + Auth::GetUserId() + "/" + prize;
}

std::string CloudPrize::NameOfDevice() {
    constexpr std::string_view kKey = PlayerPrefsConstants::PRIZE_DEVICE;
    Preferences& preferences = Preferences::Instance();
    if (!preferences.Has(kKey)) {
        preferences.SetText(kKey, CloudDatabase::Instance().NewKey());
        // A name that is not stored must not be used: the next run would make another, and this
        // device's own prizes would seem to be another's. Take and TakeAll give up when the name
        // is empty.
        if (!preferences.WriteNow()) preferences.Delete(kKey);
    }
    return preferences.GetText(kKey);
}

void CloudPrize::FindHolder(const std::string& prize, Callback<PrizeHolder> answer) {
    using State = CloudDatabase::State;
    // Failed is kept apart from Missing, so that a read without an answer does not make a prize
    // look free.
    auto hear = [answer](State state, const Json& holder) {
        answer(state == State::Failed                       ? PrizeHolder::Unknown
               : state == State::Missing                    ? PrizeHolder::Nobody
               : CloudValue::Text(holder) == NameOfDevice() ? PrizeHolder::ThisDevice
                                                            : PrizeHolder::AnotherDevice);
    };
    PlayerCloud::Instance().Read({HolderPath(prize)}, {&PlayerCloud::Instance(), "holder", hear});
}

// What stands there is never written over, whichever device comes second. A write may also have arrived
// without its answer.
void CloudPrize::Take(const std::string& prize, Callback<PrizeHolder> answer) {
    Take(prize, Json::object(), std::move(answer));
}

void CloudPrize::Take(const std::string& prize, const Json& changes, Callback<PrizeHolder> answer) {
    const std::string device = NameOfDevice();
    if (device.empty()) return answer(PrizeHolder::Unknown);
    auto hear = [prize, answer](bool isDone) {
        isDone ? answer(PrizeHolder::ThisDevice) : FindHolder(prize, answer);
    };
    // The caller's changes travel in the same update as the holder's entry, so that they are not
    // made without it.
    Json all = changes;
    all[HolderPath(prize)] = device;
    CloudDatabase::Instance().Update(all, {&PlayerCloud::Instance(), "prize", hear});
}

void CloudPrize::TakeAll(std::string_view kind, size_t mostDevices, const std::vector<std::string>& prizes,
                         Callback<const std::vector<std::string>&> answer) {
    // The answer comes after this call has returned, so `kind` is copied from its view into a
    // string.
    auto hear = [=, kind = std::string(kind)](CloudDatabase::State state, const Json& holders) {
        const std::string device = NameOfDevice();
        if (state == CloudDatabase::State::Failed || device.empty()) return answer({});
        // This device counts even if it holds nothing yet. With mostDevices 2, holders D1 and D2
        // and this device D2 the set has 2 names and passes; on a device D3 it has 3, and nothing
        // is given.
        std::set<std::string> devices{device};
        for (const auto& holder : holders.items())
            if (holder.key().starts_with(kind)) devices.insert(CloudValue::Text(holder.value()));
        if (devices.size() > mostDevices) return answer({});
        std::vector<std::string> ours;
        Json changes = Json::object();
        // If a is free, b is ours and c belongs to another device, only a is written, and the
        // answer names a and b.
        for (const std::string& prize : prizes) {
            const std::string holder = CloudValue::Text(CloudValue::Child(holders, prize));
            if (holder.empty()) changes[HolderPath(prize)] = device;
            if (holder.empty() || holder == device) ours.push_back(prize);
        }
        if (changes.empty()) return answer(ours);
        // After a failed write the answer is empty, even for prizes that this device held before.
        auto written = [ours, answer](bool isDone) { answer(isDone ? ours : std::vector<std::string>()); };
        CloudDatabase::Instance().Update(changes, {&PlayerCloud::Instance(), "prizes", written});
    };
    PlayerCloud::Instance().Read({"/prize-holders/" + Auth::GetUserId()},
                                 {&PlayerCloud::Instance(), "holders", hear});
}
