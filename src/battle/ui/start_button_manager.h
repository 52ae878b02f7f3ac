// Holds the buttons that call the next wave, one for each gate of the map, and shows those that it needs.
#pragma once
#include "battle/ui/start_wave_button.h"

class StartButtonManager : public Component {
  public:
    static void Describe(Type<StartButtonManager>& t);
    static StartButtonManager* Instance() { return instance.Get(); }

    std::vector<Ref<StartWaveButton>> startWaveButtons;  // by gate
    bool canShowButton = true;

    void RegisterButton(Vec2 point, int id);
    // Without a countdown for 0.
    void ShowButton(int id, float duration);
    void HideAllBtn();
    // Of buttons for gates that lie together only the one with the strongest enemies stays; it calls all.
    void MergeNearButtons();

    void OnWake() override { instance = this; }

  private:
    static inline Ref<StartButtonManager> instance;

  public:
    // ---- nobody calls these at present ----
    void SetCanShowButton(bool show) { canShowButton = show; }
};
