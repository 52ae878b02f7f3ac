// The ring around a build point: build, upgrade, sell, send the troops, buy skills. The first touch of a
// button shows what it would do, the second one does it; with the player's fast touch the first one does
// both, but never sells.
#pragma once
#include <optional>
#include <vector>

#include "battle/ui/ring_layout.h"
#include "battle/ui/ui_gameplay.h"
#include "engine/canvas/canvas.h"

class BaseTower;
class TowerButton;
class TowerPointController;

class TowerOption : public Component, public UIGameplay {
  public:
    enum ACTION { BUILD, UPGRADE, SELL, RALLY, SKILL };

    static void Describe(Type<TowerOption>& t);
    static TowerOption* Instance() { return instance.Get(); }

    Ref<TowerPointController> openPoint;  // whose ring it is
    std::vector<Ref<TowerButton>> myButton;
    Ref<SceneObject> body;  // all that shows while the ring is open
    static inline Signal<> HideEvent;

    void Open() override;
    void Close() override;
    bool IsOpen() const override { return body->IsActive(); }
    UI_STATE GetUIType() const override { return UI_STATE::SOFT; }
    void OpenRingAt(TowerPointController* point);
    // From now on he moves it: it does not go back where it was before the ring.
    void LeaveMapToPlayer() { cameraBefore.reset(); }

    TowerButton* GetArcherTowerOptionBtn() const { return myButton[0].Get(); }
    TowerButton* GetBarrackTowerOptionBtn() const { return myButton[1].Get(); }
    TowerButton* GetTowerUpgradeBtn() const { return myButton[4].Get(); }
    TowerButton* GetTowerUpgradeSkillBtn() const { return myButton[0].Get(); }

    // The place of the tower that a button builds, and of the skill that it teaches: the last one, where
    // there are fewer than places in the ring.
    static int BasicTowerOf(const TowerButton& button);
    static int SkillIndexOf(const TowerButton& button, const BaseTower& tower);
    // Whether the tower whose troops are being sent reaches that far.
    bool IsInRallyRange(Vec2 point) const;

    void OnWake() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void BeginRally();
    void HandleRallyDone(Vec2 point, bool isSuccess);
    void HandleRallyCancel();
    void HandleOnPressed(TowerButton* button, ACTION action);
    void HandleOnPressedLocked(TowerButton* button, ACTION action);
    void HandleOnConfirmed(TowerButton* button, ACTION action);
    void ShowChoices(BaseTower& tower);
    void ShowPreview(int type);
    void RemovePreview();
    Vec2 OnCanvas(Vec2 point) const;
    float PixelsPerUnit() const;  // of the map
    RingLayout::Spot FindSpot() const;
    void MakeRoom();
    Vec2 ShiftFromExpectedPlace() const;
    void MoveMapBack();

    static inline Ref<TowerOption> instance;
    Ref<BaseTower> preview;  // stands on the point, but was not built
    Ref<TowerPointController> previewPoint;
    LifeRef<BaseTower> rallyTower;
    Ref<SceneObject> chosen;           // around the foot of its point
    std::optional<Vec2> cameraBefore;  // where the camera was, and where the ring has sent it
    Vec2 cameraForRing;
    Vec2 aside;     // how far its middle is from its point
    Vec2 roomSize;  // of the screen for which it was arranged
};

class TowerButton : public Component {
  public:
    using ACTION = TowerOption::ACTION;
    static constexpr Color kAffordable = Color::FromHex(0xFFE48A);
    static constexpr Color kPlain = Color::FromHex(0xFFF6DF);  // of what is no price

    static void Describe(Type<TowerButton>& t);

    int id = 0;  // its place in the ring
    ACTION myAction = TowerOption::BUILD;
    bool isLock = false;
    bool isSecondTouch = false;  // the next touch does it
    bool notEnough = false;      // gold
    int iCost = 0;
    Ref<Image> icon;
    Ref<Image> face;  // the disc below it
    Ref<Label> cost;  // on a plate
    const Sprite* OriginImage = nullptr;
    const Sprite* confirmImage = nullptr;
    const Sprite* lockImage = nullptr;
    const Sprite* flagImage = nullptr;
    const Sprite* sellImage = nullptr;
    const Sprite* faceImage = nullptr;  // of the disc: open, waiting for the second touch, locked
    const Sprite* confirmFace = nullptr;
    const Sprite* lockFace = nullptr;
    Ref<SceneObject> coin;  // beside a price
    Ref<SceneObject> skillFrame;
    Ref<Image> skillLevel;
    Color inactiveColor;  // of a price that is too high

    static inline Signal<TowerButton*, ACTION> OnPressed;
    static inline Signal<TowerButton*, ACTION> OnPressedLocked;
    static inline Signal<TowerButton*, ACTION> OnConfirmed;
    static inline Signal<TowerButton*, ACTION> OnNotEnoughGold;

    // For SKILL, SELL and RALLY the tower that stands there, else the one that it would become.
    void Init(BaseTower* tower, ACTION action);
    void PressButton();
    // The place among the tower's next ones that this button stands for.
    int GetNextTowerIndex() const { return id == 0 || id == 4 ? 0 : id == 6 ? 2 : 1; }
    // Back to the first touch.
    void ResetConfirm();
    // The second touch, a moment after the first.
    void ConfirmSoon();
    // For whoever plays in the player's place.
    void FakeOnPressed(ACTION) { OnPressed(this, myAction); }
    void FakeOnConfirmed(ACTION action) { OnConfirmed(this, action); }

    void OnEnable() override;
    void OnDisable() override;

  private:
    void InitSkill(BaseTower& tower);
    void SetPrice(int price);
    void SetAffordable(bool isAffordable);
    void HandleOnGoldChange();
    void ConfirmNow();
    void ShowIcon(const Sprite* sprite, const Sprite* disc);
};
