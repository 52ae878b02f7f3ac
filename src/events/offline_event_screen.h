// An older screen of the events, with a button for each. None of them shows: all that it has is its lock.
#pragma once
#include "data/event_type.h"
#include "framework/scene/scene_controller.h"

class TabBar;
class TimeRemainUI;

class EventTabBarButtonUI final : public Component {
  public:
    Ref<SceneObject> badgeGo, tabGo;
    Ref<TimeRemainUI> timeRemainUI;
    EventType eventType = EventType::NONE;
    static void Describe(Type<EventTabBarButtonUI>& t);

    // With a time below 0 it shows `detailsDefault`.
    void SetData(bool canReceive, bool isActive, int64_t timeRemain, bool isShowTime,
                 const std::string& detailsFormat, const std::string& detailsDefault);
    bool IsActive() const { return tabGo->IsSelfActive(); }
    void SetActive(bool isActive) { tabGo->SetActive(isActive); }
    void UpdateBadge(bool isOn) { badgeGo->SetActive(isOn); }
};

class OfflineEventScene final : public SSController {
  public:
    std::vector<Ref<EventTabBarButtonUI>> Items;
    Ref<TabBar> tabBar;
    Ref<SceneObject> lockGo, verticalLayoutGroup;
    bool isOpen = false;
    static void Describe(Type<OfflineEventScene>& t);

    void OnWake() override;
    void OnEnable() override;
    void OnDisable() override;
    void OnShow() override;
    void SetData();
    void HideAllEvent();

    // Both answer -1 for none.
    int TabIndexOf(EventType type) const;
    int FirstActiveTab() const;
    bool CheckTabIndexActive(int index) const;

  private:
    void HandleOnRestoreData() { isOpen = false; }
    void HandleReloadNotifyTab(Referable*, const Data&) { HideAllEvent(); }
    void HandleSelectTabEvent(Referable*, const Data& param);
    int tabIndex = -1;

  public:
    // ---- nobody calls these at present ----
    void HideLockEvent() { lockGo->SetActive(false); }
};

// Tables that could stand in for the bundles of the settings.
struct BundleReplace final : Component {
    std::vector<std::string> bundleReplaceName;
    static void Describe(Type<BundleReplace>& t);
};
