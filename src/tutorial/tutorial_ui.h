// The tutorial's layer, which lies over the battle and the screens for the whole run: a speaker with his
// words, the hand over a dimmed screen, and a clear sheet that takes all touches between two steps.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/scene/scene_manager.h"

class DialogUi : public Component {
  public:
    Ref<Label> heroTitleTxt, dialogTxt;
    Ref<Image> heroIconImage, bossImage;
    Ref<Button> nextBtn;
    Ref<SceneObject> dialogElement;
    std::vector<const Sprite*> listAvatarHero;  // hero 0, then by the hero's id from 2 on

    static void Describe(Type<DialogUi>& t);
    // Below 0 the boss speaks.
    const Sprite& PortraitOf(int heroId) const;
    // `dialog` is a key behind "tutorial/".
    void ShowDialog(int heroId, const std::string& dialog);
    void HideDialog() { dialogElement->SetActive(false); }
    // The first touch ends the typing, the next one the step.
    void OnNextBtnClick();
    bool IsShowing() const { return dialogElement->IsSelfActive(); }
    bool IsTyping() const { return dialogTxt->shown < 1; }
    void OnStart() override;
    void Frame() override;

  private:
    double shownAt = 0;
};

// Darkens the screen, but for a round of light on what lies beneath all canvases.
class Dimming : public Graphic {
  public:
    Rect light;  // on the canvas; none while it is empty

    static void Describe(Type<Dimming>& t) { t.Base<Graphic>(); }
    void Draw(Painter& painter, const Matrix& toScreen) override;
};

// A clear button that stays over something of the battle, and is lit with it while the hand points there.
class FieldTarget : public Component {
  public:
    Ref<SceneObject> over;  // of the field or of a canvas
    Vec2 lift;              // from its foot to its middle, in units of the field

    static void Describe(Type<FieldTarget>& t);
    // Answers its object.
    SceneObject* ShowOver(SceneObject& thing);
    void Frame() override;
};

class FocusUi : public Component {
  public:
    Ref<SceneObject> focusElement;
    Ref<SceneObject> focusTransform;  // the hand's finger tip; its child turns about it
    Ref<Label> focusDesc;             // on a box
    Ref<Dimming> blockRegion;

    static void Describe(Type<FocusUi>& t);
    // The hand follows the target, and comes from the side on which it and its words have room.
    void ShowFocus(SceneObject& target, Vec2 offset, const std::string& desc);
    void HideWords() { focusDesc->Object().Parent()->SetActive(false); }
    void HideFocus();
    bool IsShowing() const { return focusElement->IsSelfActive(); }
    SceneObject* Pointed() const { return target.Get(); }
    void FlipHand() { focusTransform->SetScale(focusTransform->Scale() * Vec2{-1, 1}); }
    void RotationHand(float angle) { focusTransform->Child(0).SetRotation(angle); }
    void MoveHand(Vec2 point) { focusTransform->SetPosition(point); }
    void BrightenScreen() { SetDimmed(false); }
    void DimScreen() { SetDimmed(true); }
    void Frame() override;

  private:
    void SetDimmed(bool isDimmed) { blockRegion->Object().SetActive(isDimmed); }
    // From the middle of the screen.
    Rect RectOf(const SceneObject& thing) const;
    Vec2 CalculateFocusPosition(const Rect& box) const;

    Ref<SceneObject> target;
    Vec2 offset;
};

// On what the hand points at: gives it a canvas of its own above the dimming, and holds its list still.
class LayerFocusPoint : public Component {
  public:
    static void Describe(Type<LayerFocusPoint>& t) { t.Base<Component>(); }
    // So many orders above the first one over the tutorial's layer.
    void IncreaseLayer(int sortingOrder);
    void DecreaseLayer();
    void Frame() override;

  private:
    Ref<Canvas> _canvas;
    Ref<ScrollView> list;
    bool wasHorizontal = false, wasVertical = false;
    int above = 0;
};

class TutorialUi : public TutorialLayer {
  public:
    Ref<::DialogUi> DialogUi;
    Ref<::FocusUi> FocusUi;
    Ref<SceneObject> blockRegion;
    Ref<Canvas> canvas;
    Ref<Canvas> front;  // the hand and the skip button, above the lifted target
    Ref<SceneObject> skipAllBtn;
    Ref<SceneObject> soundSwitch;  // while nobody can reach the pause or the settings

    static void Describe(Type<TutorialUi>& t);
    // It comes when the player's record has been read, and goes with the scene manager.
    static TutorialUi& Instance() { return *instance; }
    static TutorialUi* Find() { return instance.Get(); }
    void OnWake() override { instance = this; }
    void Frame() override;

    bool IsInTutorial() const override;
    int GetSortingOrder() const { return canvas->order; }
    void SetSortingOrder(int order) override;
    void BlockTouches() { blockRegion->SetActive(true); }
    void LetTouchesPass() { blockRegion->SetActive(false); }

    // Only where the remote settings allow it.
    void ShowSkipButton();
    void HideSkipButton() { skipAllBtn->SetActive(false); }
    void SkipAllButtonClick();
    void Hide() { Object().SetActive(false); }
    // The prologue is over, played or skipped.
    static void LeavePrologue();

  private:
    void ShowSoundSwitch(bool isLed);
    void HandleSkipAnswer(bool isSure);
    void HandleSkipLessons(bool isSure);
    static inline Ref<TutorialUi> instance;

  public:
    // ---- nobody calls these at present ----
    void FlipHand() { FocusUi->FlipHand(); }
};
