// The game's own scene manager, on the first scene.
#pragma once
#include "framework/scene/scene_manager.h"
#include "framework/scene/shade_ui.h"

class RootScene : public SSSceneManager {
  public:
    Ref<ShadeUI> ShadeBg;
    Ref<SceneObject> LogGo;  // the log viewer
    static void Describe(Type<RootScene>& t);

    // None before the game has started.
    static RootScene* Current() { return IsNull() ? nullptr : dynamic_cast<RootScene*>(&Instance()); }
    // Reads tables and player again.
    static void Init();

    void OnWake() override;
    // The frame counter and the log, as far as they are switched on.
    void ShowDiagnostics();
    // What the player opens himself does not come by itself on the same day.
    void PopUp(std::string_view scene, Data data = {}, SSCallBackDelegate onActive = {},
               SSCallBackDelegate onDeactivated = {}) override;
    void AddScreen(std::string_view scene, Data data = {}, SSCallBackDelegate onActive = {},
                   SSCallBackDelegate onDeactivated = {}) override;
    void ShowHomeShade(std::string_view) override { ShadeBg->Show(); }
    void HideHomeShade(std::string_view) override { ShadeBg->Hide(); }
    void UpdateSortOrderCanvasHomeScene(int order) { ShadeBg->UpdateSortOrderCanvasHomeScene(order); }

  protected:
    void OnFirstSceneLoad() override;
    bool IsDataLoaded() const override;

  private:
    void OnBackgroundChanged(bool isAway);
    void HandleOnRestoreData();

  public:
    // ---- nobody calls these at present ----
    static void GiveDueEnergy();
};
