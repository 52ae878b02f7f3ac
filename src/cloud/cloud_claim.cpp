/*
 * Settles which device holds a prize by writing the device's name under the user's id and the
 * prize. Claim writes it in one update with any other changes; when that fails, FindHolder reads
 * what stands there and compares it with NameOfDevice. The name is made once and kept in the
 * preferences, so a device that claims again is recognised.
 */
#include "cloud/cloud_claim.h"

#include "cloud/auth.h"
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "data/names/pref_keys.h"
#include "engine/storage/preferences.h"

static std::string HolderPath(const std::string& prize) {
    return "/prize-holders/" + Auth::GetUserId() + "/" + prize;
}

std::string CloudClaim::NameOfDevice() {
    constexpr std::string_view kKey = PlayerPrefsConstants::PRIZE_DEVICE;
    Preferences& preferences = Preferences::Instance();
    if (!preferences.Has(kKey)) {
        preferences.SetText(kKey, CloudDatabase::Instance().NewKey());
        // A name that could not be saved is dropped again, since after a restart this device would
        // not be recognised by it.
        if (!preferences.WriteNow()) preferences.Delete(kKey);
    }
    return preferences.GetText(kKey);
}

void CloudClaim::FindHolder(const std::string& prize, Callback<ClaimHolder> answer) {
    using State = CloudDatabase::State;
    auto hear = [answer](State state, const Json& holder) {
        answer(state == State::Failed                       ? ClaimHolder::Unknown
               : state == State::Missing                    ? ClaimHolder::Nobody
               : CloudValue::Text(holder) == NameOfDevice() ? ClaimHolder::ThisDevice
                                                            : ClaimHolder::AnotherDevice);
    };
    PlayerCloud::Instance().Read({HolderPath(prize)}, {&PlayerCloud::Instance(), "holder", hear});
}

// What stands there is never written over, whichever device comes second. A write may also have arrived
// without its answer.
void CloudClaim::Claim(const std::string& prize, Callback<ClaimHolder> answer) {
    Claim(prize, Json::object(), std::move(answer));
}

void CloudClaim::Claim(const std::string& prize, const Json& changes, Callback<ClaimHolder> answer) {
    const std::string device = NameOfDevice();
    // A claim without a name could not be told from another device's, so nothing is written.
    if (device.empty()) return answer(ClaimHolder::Unknown);
    auto hear = [prize, answer](bool isDone) {
        isDone ? answer(ClaimHolder::ThisDevice) : FindHolder(prize, answer);
    };
    Json all = changes;
    // Set after the copy, so the device's name wins even if `changes` holds the same path.
    all[HolderPath(prize)] = device;
    CloudDatabase::Instance().Update(all, {&PlayerCloud::Instance(), "prize", hear});
}
