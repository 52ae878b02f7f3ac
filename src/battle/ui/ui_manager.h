// The screen of a battle: which panel is open, what a tap on the map means at the moment, and the labels and
// buttons around the field.
#pragma once
#include <vector>

#include "battle/ui/ui_gameplay.h"
#include "engine/canvas/canvas.h"
#include "framework/sound/sound_manager.h"

class BaseUnit;
class HeroButton;
class SkillButton;
class SpriteAnimator;
class UnitInfo;
class WaveInfoManager;
namespace GamePlay {
class RangeRing;
}

class UIManager : public Component {
  public:
    static void Describe(Type<UIManager>& t);
    static UIManager* Instance() { return instance.Get(); }

    Ref<Label> textWaveStatus, livesText, textGold;
    Ref<Label> scoreLb;
    Ref<UnitInfo> unitInfo;  // of the selected unit
    Ref<SceneObject> btnPause, btnSpeedUp, btnPowerUp, challengeGo;
    Ref<Image> ImgSpeedUp;
    std::vector<const Sprite*> ListSpriteSpeedUp;  // one, two and three times as fast
    Ref<Image> btnAuto;                            // heroes cast by themselves
    Ref<SceneObject> autoPriceGo;                  // while that would take a scroll
    std::vector<const Sprite*> listSpriteAuto;     // off, on
    Ref<WaveInfoManager> waveInfo;
    std::vector<Ref<HeroButton>> listBtnHero;
    Ref<GamePlay::RangeRing> range1, range2;
    Ref<CanvasGroup> screenGroup;  // catches the touches of the whole screen
    Sound waveSound, lifeLostSound;
    Ref<SpriteAnimator> lifeLostLook, waveLook, tooDearLook;

    // ---- one panel is open at a time, and it says what the next touch of the map means ----
    LifeRef<BaseUnit> currentUnit;  // the selected one
    void DeselectUnit();
    bool isLock = false;  // nothing opens
    void Unlock() { isLock = false; }
    UI_STATE MyUIState() const { return myUIState; }
    void SetMyUIState(UI_STATE state);
    // The next touch of the map chooses a place.
    bool IsAiming() const {
        return myUIState == UI_STATE::RALLY || myUIState == UI_STATE::RALLY2 || myUIState == UI_STATE::TARGET;
    }
    // Opens it in place of the panel that is open.
    template <class T>
    void TryOpenUI(T* ui) {
        TryOpenUI(ui, ui);
    }
    void CloseCurrentUI(bool free);
    // For the back key: puts away the panel, the aim or the selected unit. False when there is nothing.
    bool CloseOrDeselect();

    // ---- who comes next, beside the gate at that pixel of the window ----
    void ShowWaveInfo(Vec2 position, const std::vector<int>& gates);
    void HideWaveInfo();

    // ---- heroes who cast by themselves: bought for good, rented, or for a ticket in each battle ----
    void ToggleAutoCast();
    static bool CanAutoCast();

    // He has touched what costs more than he has.
    void ShowNotEnoughGold();

    void ShowChallengeButton();
    void OnButtonChallengeClick();

    // ---- what scenes and lessons show (true) and hide ----
    void ShowBtnPause(bool isShown);
    void ShowBtnPowerUp(bool isShown);
    void ShowBtnAuto(bool isShown);
    void UpdateUISpeedUp(int speed);
    void HideHeroButtons();
    void HideSkillButtons();
    void ShowBtnHero(int heroId);
    void ShowBtnSkill(int heroId);
    SkillButton* GetButtonSkill(int heroId) const;

    // Shows a picture as large as fits into the room around the image's anchor, its empty edges left out.
    static void ShowPicture(Image& image, const Sprite* sprite, Vec2 room);
    // Puts an element of a canvas where a pixel of the window is.
    static void PlaceOnScreen(SceneObject& element, Vec2 pixel);

    void OnWake() override;
    void OnStart() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void TryOpenUI(Component* owner, UIGameplay* ui);
    void CameraController_Instance_OnTap(Vec2 position);
    void GiveOrder(Vec2 point);
    void CameraController_Instance_OnCameraMove();
    void CameraController_Instance_OnCameraZoom() { CameraController_Instance_OnCameraMove(); }
    void HandleRallyDone(Vec2 place, bool isSuccess);
    void HandleRally2Done(Vec2 place, bool isSuccess);
    void HandleTargetDone(Vec2 place, bool isSuccess, BaseUnit*);
    void HandleOnGoldChange();
    void HandleOnLivesChange();
    void HandleOnWaveChange();
    void HandleNewWaveStarted(int wave);
    void HandleSelectUnit(BaseUnit* unit);
    void HandleDeselectUnit(BaseUnit* unit);
    void CloseOpenPanel();
    HeroButton* FindHero(int heroId) const;

    void PrepareAutoCast();
    void RefreshAutoButton();
    void SpendAutoTicket();

    static inline Ref<UIManager> instance;
    Ref<Component> currentOwner;
    UIGameplay* currentUI = nullptr;  // valid while its owner is there
    UI_STATE myUIState = UI_STATE::FREE;
    int shownLives = 0;
    bool isAutoOn = false;
    bool hasSpentAutoTicket = false;  // in this battle

  public:
    // ---- nobody calls these at present ----
    void ShowBtnSpeedUp(bool isShown);
};
