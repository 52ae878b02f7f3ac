// What the game asks the cloud's functions: the time and where the player is, once a run, and gift codes.
#pragma once
#include "engine/scene/singleton.h"
#include "platform/cloud.h"
#include "platform/device_clock.h"

class CloudCalls final : public SingletonMonoDontDestroy<CloudCalls> {
  public:
    struct TimeAndRegion {
        DateTime timeServer;  // of the first answer
        std::string country, city, language;
        bool result = true;
    };
    // As "Error" of a gift code when the function was not reached; its own errors are above 0.
    static constexpr int kNotReached = -1;
    static void Describe(Type<CloudCalls>& t) { t.Base<Component>(); }
    void OnStart() override;

    // The first answer sets the game's clock, however late it comes; until then it is asked for again
    // whenever there is a connection. The callback gets none when there is no answer within ten seconds.
    void AskForTimeAndRegion(Callback<const TimeAndRegion*> callback) {
        Start(IEGetCurrTimeServer(callback));
    }
    // Empty until the server has answered; the country in small letters.
    std::string Country() const { return timeAndRegionData ? timeAndRegionData->country : ""; }
    // Whether the device speaks Chinese in one of its two scripts.
    static bool IsLanguageChinese();

    // By which its days and sessions go; the device's time until the server has answered.
    static DateTime TimeServer();
    static std::string TimeServerString();
    static std::chrono::milliseconds TimeRemaining(DateTime endDate) { return endDate - TimeServer(); }

    // Answers {"Result": rewards} or {"Error": code}. The player gets the same rewards again until the game
    // has reported that they are saved.
    void ActivateGiftCode(const std::string& code, Callback<const Json&> callback);
    void ReportGiftCode(const std::string& code);

  private:
    Routine IEGetCurrTimeServer(Callback<const TimeAndRegion*> callback);
    void AskForTime() { AskForTimeAndRegion({}); }
    void ReadTimeAndRegion(const CloudFunctions::Result& reply);
    std::optional<TimeAndRegion> timeAndRegionData;

  public:
    // ---- nobody calls these at present ----
    std::string City() const { return timeAndRegionData ? timeAndRegionData->city : ""; }
};
