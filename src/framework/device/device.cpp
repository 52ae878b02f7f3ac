/*
 * Gives the game one replaceable Device object and answers its calls with SDL, Machine and
 * CloudWorld. Callers reach it through Instance(), and Use() swaps in another. Calls that would
 * touch the desktop or hardware do nothing when the app is headless, while log lines are still
 * written. Short messages and probes run as routines, so they finish frames after the call
 * returned.
 */
#include "framework/device/device.h"

#include <SDL.h>

#include "data/build_settings.h"
#include "data/text/localize_utils.h"
#include "engine/core/app.h"
#include "engine/core/log.h"
#include "engine/core/machine.h"
#include "engine/draw/draw.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/scene/scene_manager.h"
#include "platform/local/cloud_world.h"

static std::unique_ptr<Device> device = std::make_unique<Device>();

Device& Device::Instance() { return *device; }
// The former device is destroyed here, so a reference from Instance() must not be kept across this
// call.
void Device::Use(std::unique_ptr<Device> other) { device = std::move(other); }

bool Device::HasNetwork() { return CloudWorld::Instance().HasNetwork(); }

void Device::Probe(const std::string&, std::function<void(bool)> answer) {
    // The lambda captures nothing: its parameters are kept in the routine's frame, while captures
    // would vanish with the lambda when Probe returns.
    auto later = [](Device* asked, std::function<void(bool)> tell) -> Routine {
        co_await NextFrame();
        tell(asked->HasNetwork());
    };
    World::Instance().Start(later(this, std::move(answer)));
}

void Device::OpenLink(const std::string& address) {
    Log::Info("opens " + address);
    // A desk may have no browser, or open it behind the game.
    if (!SSSceneManager::IsNull()) ShowToast(LocalizeUtils::GetFormattedText("local/link", {address}), false);
    if (!App::isHeadless && SDL_OpenURL(address.c_str()) != 0)
        Log::Error(address + " was not opened: " + SDL_GetError());
}

std::string Device::Name() { return Machine::Name(); }
std::string Device::Model() { return Machine::Model(); }

void Device::Vibrate() {
    if (!App::isHeadless) Machine::Vibrate();
}

void Device::CopyText(const std::string& text) {
    if (App::isHeadless) return;
    if (const std::string fault = Machine::CopyText(text); !fault.empty())
        Log::Error("the text was not copied: " + fault);
}

[[maybe_unused]] static Routine ShowToastFor(std::string text, float seconds) {
    static Ref<SceneObject> shown;
    // `shown` is shared by all calls, so a new message takes the place of the last one.
    if (shown) shown->Destroy();
    const Ref<SceneObject> toast = shown = LoadScene("LocalToast", World::Instance().Root());
    if (!toast) co_return;
    toast->isPersistent = true;
    toast->GetInChildren<Label>()->SetText(text);
    co_await RealSeconds(seconds);
    // A newer message may have destroyed this one during the wait. The local reference still means
    // this toast, so the newer one keeps its full time.
    if (toast) toast->Destroy();
}

void Device::ShowToast(const std::string& text, bool isLong) {
#ifdef __ANDROID__
    SDL_AndroidShowToast(text.c_str(), isLong, -1, 0, 0);
#else
    if (!SSSceneManager::IsNull()) SSSceneManager::Instance().Start(ShowToastFor(text, isLong ? 3.5f : 2));
#endif
    Log::Info(text);
}

std::string Device::Language() { return Machine::Language(); }
int Device::SystemMemory() { return Machine::Memory(); }

void DeviceUtils::AutoSetupDevice() {
    SDL_DisableScreenSaver();
    App::runsInBackground = BuildSettings::Instance().RunInBackground;
}

void DeviceUtils::SetUpBatterySave(bool isSaveBattery) {
    App::frameRate = isSaveBattery ? 30 : 60;
    Log::Info("Set target frame rate to " + std::to_string(App::frameRate));
}

void DeviceUtils::SetUpQualityLevel(int quality) {
    if (quality == 0 || quality == 1) Screen::SetSharpness(0.75f);
    if (quality == 2) Screen::SetSharpness(1);
}

bool DeviceUtils::IsLowEndDevice() {
    const int graphics = Device::Instance().GraphicsMemory();
    Log::Info("RAM: " + std::to_string(Device::Instance().SystemMemory()));
    Log::Info("GPU: " + std::to_string(graphics));
    // With the default GraphicsMemory(), a quarter of the memory, the border lies at 3000 MB: 2999
    // / 4 gives 749 and counts as low, 3000 / 4 gives 750 and does not.
    return graphics < 750;
}
