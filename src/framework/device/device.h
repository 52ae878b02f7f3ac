// The phone around the game: its network, links, short messages and power.
#pragma once
#include <functional>
#include <memory>
#include <string>

#include "engine/core/ref.h"

// What the game asks of the device. This one serves a machine on which everything is local: it is online
// until a play says otherwise.
class Device {
  public:
    virtual ~Device() = default;
    static Device& Instance();
    static void Use(std::unique_ptr<Device> device);

    virtual bool HasNetwork();
    // Whether the address answers; `answer` is called on the main thread, never within this call.
    virtual void Probe(const std::string& address, std::function<void(bool)> answer);
    virtual void OpenLink(const std::string& address);
    virtual std::string Name();  // that its owner gave it
    virtual std::string Model();
    // Empty unless its owner allows tracking.
    virtual std::string AdvertisingId() { return ""; }
    virtual void Vibrate();                          // once, shortly
    virtual void CopyText(const std::string& text);  // to paste it elsewhere
    // Whether the app of the social network is installed, so that its links open there.
    virtual bool HasSocialApp() { return false; }
    // A line that the system shows for a moment.
    virtual void ShowToast(const std::string& text, bool isLong);
    // "en", "de"; Chinese in its two scripts is "zh-Hans" and "zh-Hant" where the device tells them apart.
    virtual std::string Language();
    virtual int SystemMemory();  // MB
    // Phones share their memory; a quarter of it can hold pictures.
    virtual int GraphicsMemory() { return SystemMemory() / 4; }
};

struct DeviceUtils {
    static constexpr bool IsAndroid() { return true; }
    static constexpr bool IsIOS() { return false; }
    // The screen never dims while the game is open, and the game rests in the background unless its build
    // says otherwise.
    static void AutoSetupDevice();
    // 30 frames a second instead of 60.
    static void SetUpBatterySave(bool isSaveBattery);
    // 0 and 1 draw on three quarters of the pixels, 2 on all.
    static void SetUpQualityLevel(int quality);
    static bool IsLowEndDevice();

    // ---- nobody calls these at present ----
    static constexpr bool IsEditor() { return false; }
    static constexpr int GetDevicePlatform() { return 0; }
};

struct NativeHelper {
    static void ShowToast(const std::string& text, bool isLong) {
        Device::Instance().ShowToast(text, isLong);
    }

    // ---- nobody calls these at present ----
    static bool CheckFacebookIsPresent() { return Device::Instance().HasSocialApp(); }
};
