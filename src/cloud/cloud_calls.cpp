/*
 * Asks the cloud for the time and the player's region, sets the game's clock by the first usable
 * reply, and passes gift codes on. Each request for the time is a routine that waits for the
 * platform, calls the function unless a reply is already stored, and hands its caller what is
 * stored by then. ReadTimeAndRegion does the storing, whichever request the reply belongs to.
 * Until it has succeeded, Connectivity::askAgain starts further requests.
 */
#include "cloud/cloud_calls.h"

#include "cloud/auth.h"
#include "cloud/cloud_claim.h"
#include "cloud/cloud_steps.h"
#include "cloud/cloud_values.h"
#include "cloud/player_cloud.h"
#include "engine/core/strings.h"
#include "framework/device/connectivity.h"
#include "framework/device/device.h"
#include "framework/time/time_manager.h"
#include "player/wrong_clock.h"

REGISTER_COMPONENT(CloudCalls);

static void AskServerForTime(std::function<void(bool)> answer) {
    auto tell = [answer](const CloudCalls::TimeAndRegion* found) { answer(found != nullptr); };
    CloudCalls::Instance().AskForTimeAndRegion({nullptr, "clock", tell});
}
// Static initialisation makes the assignment; the bool is only there to hold its result.
[[maybe_unused]] static const bool kAsksServer = static_cast<bool>(TimeManager::askServer = AskServerForTime);

void CloudCalls::OnStart() {
    Connectivity::askAgain += {this, &CloudCalls::AskForTime};
    AskForTime();
}

Routine CloudCalls::IEGetCurrTimeServer(Callback<const TimeAndRegion*> callback) {
    co_await WaitForPlatform(10);
    co_await NextFrame();
    if (!timeAndRegionData) {
        // Shared with the handler, because a reply may come after this routine has ended and its
        // locals are gone.
        const auto isAnswered = std::make_shared<bool>(false);
        auto hear = [this, isAnswered](const CloudFunctions::Result& reply) {
            *isAnswered = true;
            ReadTimeAndRegion(reply);
        };
        CloudFunctions::Instance().Call("commons-currtimesv", Json(), {this, "time", hear});
        // These ten seconds begin after the wait for the platform, so a caller may wait about
        // twenty in all. Any reply ends the loop, a failed one too, and the callback then gets
        // null unless another request has stored something.
        const double latest = World::Instance().RealTime() + 10;
        while (!*isAnswered && World::Instance().RealTime() < latest) co_await NextFrame();
    }
    callback(timeAndRegionData ? &*timeAndRegionData : nullptr);
}

void CloudCalls::ReadTimeAndRegion(const CloudFunctions::Result& reply) {
    // Requests can overlap, so a second reply may arrive after the first was stored; it must not
    // set the clock again.
    if (!reply.isDone || timeAndRegionData) return;
    TimeAndRegion found;
    try {
        found.timeServer = CloudValue::Time(CloudValue::Child(reply.value, "datetime"));
    } catch (const std::runtime_error& e) {
        // Nothing has been stored yet, so AskForTime stays subscribed and the next signal asks
        // again.
        return Log::Exception(e);
    }
    CloudValue::ReadMember(reply.value, "country", found.country);
    CloudValue::ReadMember(reply.value, "city", found.city);
    found.country = Lowercase(found.country);
    timeAndRegionData = found;
    Connectivity::askAgain -= {this, &CloudCalls::AskForTime};
    // Emptied first, so that a reply without "corrected" leaves no earlier pair standing.
    WrongClock::wrong = WrongClock::right = {};
    if (const Json& corrected = CloudValue::Child(reply.value, "corrected"); !corrected.is_null()) {
        CloudValue::ReadMember(corrected, "wrong", WrongClock::wrong);
        CloudValue::ReadMember(corrected, "right", WrongClock::right);
    }
    TimeManager::Instance().Setup(found.timeServer, true);
}

bool CloudCalls::IsLanguageChinese() {
    const std::string language = Device::Instance().Language();
    return language == "zh-Hans" || language == "zh-Hant";
}

DateTime CloudCalls::TimeServer() { return TimeManager::Instance().SeasonNow(); }
std::string CloudCalls::TimeServerString() { return CloudValue::Stamp(TimeManager::Instance().NowLocal()); }

void CloudCalls::ReportGiftCode(const std::string& code) {
    CloudFunctions::Instance().Call("giftcode-received", {{"user_id", Auth::GetUserId()}, {"code", code}},
                                    {});
}

void CloudCalls::ActivateGiftCode(const std::string& code, Callback<const Json&> callback) {
    const Json request = {{"user_id", Auth::GetUserId()},
                          {"code", code},
                          {"device", CloudClaim::NameOfDevice()},
                          {"username", PlayerCloud::Instance().userRecord.userName},
                          {"login_provider", Auth::Instance().ProviderId()}};
    auto hear = [callback](const CloudFunctions::Result& reply) {
        if (reply.isDone) return callback(Json{{"Result", reply.value}});
        // A reply that arrived with error 3 becomes {"Error": 3}; a call that did not get through
        // becomes {"Error": -1}.
        callback(Json{{"Error", reply.isReached ? reply.error : kNotReached}});
    };
    CloudFunctions::Instance().Call("giftcode-activeGiftCode", request, {this, "code", hear});
}
