/*
 * Answers what the game asks of the machine it runs on, through one Device that Use can replace
 * with another, and maps settings to frame rate and sharpness. DeviceUtils goes through Instance
 * for memory figures, so a replaced Device also decides what counts as low-end.
 */
#include "framework/support/device.h"

#include <SDL.h>

#include "engine/app.h"
#include "engine/draw.h"
#include "engine/log.h"
#include "engine/world.h"

static std::unique_ptr<Device> device = std::make_unique<Device>();

Device& Device::Instance() { return *device; }
void Device::Use(std::unique_ptr<Device> other) { device = std::move(other); }

void Device::Probe(const std::string&, std::function<void(bool)> answer) {
    // It captures nothing, since the lambda is gone when Probe returns; what the routine needs
    // after its wait travels as parameters, kept in its own frame.
    auto later = [](Device* asked, std::function<void(bool)> tell) -> Routine {
        co_await NextFrame();
        tell(asked->HasNetwork());
    };
    Scene().Start(later(this, std::move(answer)));
}

void Device::OpenLink(const std::string& address) {
    Log::Info("opens " + address);
    if (!App::isHeadless && SDL_OpenURL(address.c_str()) != 0)
        Log::Error(address + " was not opened: " + SDL_GetError());
}

void Device::ShowToast(const std::string& text, [[maybe_unused]] bool isLong) {
#ifdef __ANDROID__
    SDL_AndroidShowToast(text.c_str(), isLong, -1, 0, 0);
#endif
    Log::Info(text);
}

int Device::SystemMemory() { return SDL_GetSystemRAM(); }

void DeviceUtils::AutoSetupDevice() { SDL_DisableScreenSaver(); }

void DeviceUtils::SetUpBatterySave(bool isSaveBattery) {
    App::frameRate = isSaveBattery ? 30 : 60;
    Log::Info("Set target frame rate to " + std::to_string(App::frameRate));
}

void DeviceUtils::SetUpQualityLevel(int quality) {
    if (quality == 0 || quality == 1) Screen::SetSharpness(0.75f);
    if (quality == 2) Screen::SetSharpness(1);
}

// Graphics memory alone decides: 749 is low-end, 750 is not; RAM is merely logged.
bool DeviceUtils::IsLowEndDevice() {
    const int graphics = Device::Instance().GraphicsMemory();
    Log::Info("RAM: " + std::to_string(Device::Instance().SystemMemory()));
    Log::Info("GPU: " + std::to_string(graphics));
    return graphics < 750;
}
