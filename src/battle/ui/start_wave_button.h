// The button at the edge of the screen, beside a gate, that calls the next wave. A first tap shows who comes,
// a second one calls them. While the countdown to the wave runs, its ring fills. A hero behind it has to be
// seen: it stands beside him, and small, until he has gone.
#pragma once
#include <vector>

#include "battle/ui/field_below.h"
#include "battle/ui/ui_gameplay.h"
#include "engine/canvas/canvas.h"

ENUM(EnemyIconType, Normal, Fly, Boss)
ENUM(LOCATION, TOP, BOTTOM, LEFT, RIGHT)

class StartWaveButton : public Component, public UIGameplay {
  public:
    static void Describe(Type<StartWaveButton>& t);

    int id = 0;                // its gate
    Ref<SceneObject> pointer;  // turned towards the gate
    Ref<Image> nextWaveTimer;
    Ref<Image> myImage;
    Ref<Image> myIcon;
    std::vector<const Sprite*> sprites;  // by EnemyIconType
    EnemyIconType EnemyIcon = EnemyIconType::Normal;
    LOCATION myLocation = LOCATION::RIGHT;

    static inline Signal<StartWaveButton*> WhenStartButtonPressed;
    static inline Signal<StartWaveButton*> WhenStartButtonConfirmed;
    static inline Signal<StartWaveButton*> WhenStartButtonUnconfirmed;

    // Finds its place at the edge of the screen; `position` is where the gate's first lane begins.
    void Init(Vec2 position, int id);
    // For the next wave; with a duration it hides itself when that is over.
    void Show(float duration);
    void Hide();
    void SetIconWave(int gate);
    const Sprite* ChooseIcon(EnemyIconType type);
    // Calls that button's gates too, and hides it.
    void MergeGates(StartWaveButton& other);
    const std::vector<int>& Gates() const { return _gates; }
    Vec2 TargetPosition() const { return target; }  // the gate
    void OnPressed();

    void Open() override;
    void Close() override;
    bool IsOpen() const override { return isSelected; }
    UI_STATE GetUIType() const override { return UI_STATE::SOFT; }

    void OnWake() override;
    void OnEnable() override;
    void OnDestroy() override;
    void Frame() override;

  private:
    void HandleConfirmed(StartWaveButton* button);
    void Place();
    void TurnPointer();
    void GiveWay();
    void Slide();
    void ShowSelected();

    std::vector<int> _gates;
    Vec2 target, gateSeen;  // the gate, and where on the screen it was last seen
    Vec2 screenSeen;        // its size; a phone can be unfolded
    FieldBelow below;
    Ref<CanvasGroup> group;
    Vec2 place;  // its own, and how far from there it is, or will be in a moment
    Vec2 aside, asideWanted;
    double heroSeenAt = -100;  // behind its own place; real time
    bool isSmall = false;
    bool isFaint = false;   // a hero for whom it finds no room shows through
    bool isOnDoor = false;  // its road begins in the middle of the map: it stands there, not at an edge
    bool isSelected = false;
    double shownAt = 0;  // game time, and how long it shows
    float duration = 0;
};
