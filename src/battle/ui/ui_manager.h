// The screen of a battle: which panel is open, what a tap on the map means at the moment, and the labels and
// buttons around the field.
#pragma once
#include <vector>

#include "battle/ui/ui_gameplay.h"
#include "battle/units/base_unit.h"
#include "engine/canvas.h"

class HeroButton;

class UIManager : public Component {
  public:
    static void Describe(Type<UIManager>& t);
    static UIManager* Instance() { return instance.Get(); }

    Ref<Label> textWaveStatus, textHealthStatus, textGold;
    Ref<Label> scoreLb;
    Ref<SceneObject> btnPause;
    Ref<Image> ImgSpeedUp;
    std::vector<const Sprite*> ListSpriteSpeedUp;
    std::vector<Ref<HeroButton>> listBtnHero;
    Ref<CanvasGroup> mainGraphicRaycaster;  // catches the touches of the whole screen

    LifeRef<BaseUnit> currentUnit;  // the selected one
    bool isLock = false;            // the last tap was an answer: it selects nothing
    UI_STATE MyUIState() const { return myUIState; }
    void SetMyUIState(UI_STATE state);

    // Opens it in place of the panel that is open.
    template <class T>
    void TryOpenUI(T* ui) {
        TryOpenUI(ui, ui);
    }
    void CloseCurrentUI(bool free);

    void ShowWaveInfo(Vec2 position, const std::vector<int>& gates);
    void HideWaveInfo();
    void SetHideBtnPause(bool isShown);
    void UpdateUISpeedUp(int speed);

    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;

  private:
    void TryOpenUI(Component* owner, UIGameplay* ui);
    void HandleOnTap(Vec2 position);
    void HandleOnCameraMove();
    void HandleOnGoldChange();
    void HandleOnHealthChange();
    void HandleOnWaveChange();
    void HandleSelectUnit(BaseUnit* unit) { currentUnit = unit; }
    void HandleDeselectUnit(BaseUnit*) { currentUnit = nullptr; }
    void Unlock() { isLock = false; }
    void CloseOpenUI();

    static inline Ref<UIManager> instance;
    Ref<Component> currentOwner;
    UIGameplay* currentUI = nullptr;  // valid while its owner is there
    UI_STATE myUIState = UI_STATE::FREE;
};
