// Hints that stand on their own: a hand and a few words on a screen, gone with the next touch. They are no
// steps, and leave nothing in the tutorial's record.
#pragma once
#include "framework/scene/scene_controller.h"

class SpriteAnimator;

// One point of a sequence.
struct HintPoint {
    enum POINT_TYPE { BUTTON, POSITION, WORLD_BUTTON, RAY_CAST };
    enum DIRECTION { DOWN, LEFT, RIGHT, DOWN_LEFT, DOWN_RIGHT };

    POINT_TYPE myType = BUTTON;
    DIRECTION direction = DOWN;
    Vec2 position{};  // on the field
    Ref<Canvas> canvas{};
    std::string description{};
    bool useLocalCanvas = false;  // the touch goes to `canvas`
};

// The template is Tutorial/Hint; it stands where the finger points.
class TutorialOverlay : public Component {
  public:
    Ref<SpriteAnimator> pointerAnim;
    Ref<Label> guideText;
    Ref<SceneObject> over;  // what the finger points at, when that moves with the shape of the screen

    static void Describe(Type<TutorialOverlay>& t);
    void TurnOn(const std::string& message, int direction, Action callback = {});
    void TurnOff();
    void Frame() override;

  private:
    Action callback;
};

// Skill points, once, and a second hero for who lacks one.
class HeroRoomEvent : public Component {
  public:
    Ref<TutorialOverlay> selectSkill, upgradeSkill, selectHero, unlockHero;

    static void Describe(Type<HeroRoomEvent>& t);
    void OnEnable() override;
    void OnCloseSelectSkillTutorial();
    void OnCloseUpgradeSkillTutorial();
    void OnCloseSelectHeroTutorial();
};

// How a team is chosen, once on each device.
class SelectHeroEvent : public Component {
  public:
    Ref<TutorialOverlay> selectHeroTutorial;

    static void Describe(Type<SelectHeroEvent>& t);
    void OnEnable() override;

  private:
    Routine ShowToWhoHasNoTeam();
};

namespace Tutorial {
struct PointerTourData {
    bool dontStopTime = false;
    std::vector<HintPoint> data;
};
}  // namespace Tutorial

// A screen over a battle that points at one thing after another, and passes each touch on.
class TutorialScene : public SSController {
  public:
    static inline Ref<TutorialScene> Instance;
    static inline Ref<Canvas> mainGraphicRaycaster;
    Ref<SceneObject> pointer;
    Ref<SpriteAnimator> pointerAnim;
    Ref<Image> btnImage;
    Ref<Label> guideText;

    static void Describe(Type<TutorialScene>& t);
    void OnEnable() override { Instance = this; }
    void OnDisable() override;
    void OnSet(const Data& data) override;
    void Frame() override;
    void PointAtNext();
    void OnPointerUp();
    void OnClickBtn();
    void PassTouchOn(const Canvas* receiver);

  private:
    Vec2 PointerOnScreen() const;

    Tutorial::PointerTourData myData;
    size_t count = 0;  // how many points have been shown
    Vec2 cameraPosition;
};
