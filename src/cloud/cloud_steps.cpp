#include "cloud/cloud_steps.h"

#include "engine/core/log.h"
#include "engine/scene/world.h"
#include "services/ri_roroviraz.h"

void CloudStep::Run(CloudMoment moment) {
    for (const CloudStep* step : HomeRow<CloudStep>::Where(&CloudStep::moment, moment)) {
        try {
            step->run();
        } catch (const std::exception& e) {
            Log::Exception(e);
        }
    }
}

Routine IEWaitForPlatform(float seconds) {
    const double latest = Scene().RealTime() + seconds;
    co_await Until([latest] { return RIRoroviraz::FirebaseInitialized() || Scene().RealTime() >= latest; });
}
