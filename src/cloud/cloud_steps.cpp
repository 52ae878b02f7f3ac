#include "cloud/cloud_steps.h"

#include "engine/scene/world.h"
#include "services/ri_roroviraz.h"

Routine IEWaitForPlatform(float seconds) {
    const double latest = Scene().RealTime() + seconds;
    co_await Until([latest] { return RIRoroviraz::FirebaseInitialized() || Scene().RealTime() >= latest; });
}
