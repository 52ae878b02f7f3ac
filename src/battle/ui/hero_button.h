// The portrait of a hero: chooses him, and the next touch of the map sends him there. It shows his health,
// what he has learned, and how long he is still gone after a fall.
#pragma once
#include <functional>

#include "battle/ui/ui_gameplay.h"
#include "engine/canvas/canvas.h"

class BaseHero;
class BaseUnit;
class BuyBackHeroItemUI;
class SkillButton;

class HeroButton : public Component, public UIGameplay {
  public:
    static void Describe(Type<HeroButton>& t);

    int id = 0;  // of the hero
    Ref<BaseHero> hero;
    Ref<Image> heroIcon;
    Ref<Image> mask;     // darkens the portrait of a fallen hero, less and less
    Ref<Label> seconds;  // until he is back
    Ref<Image> healthBar, expBar;
    Ref<Label> level;
    Ref<Image> lockGo;         // while he is stunned: by what
    Ref<SceneObject> goFocus;  // while he is chosen
    Ref<SkillButton> mySkill;
    Ref<BuyBackHeroItemUI> buyBackItemUI;
    bool isSelected = false, isAvailable = true;
    bool isChosenHere = false;                    // and not by a touch of his figure
    std::function<void(bool)> ActionStateButton;  // told when he falls and when he is back

    void SetMyHero(BaseHero* value);
    void Init();
    void OnPressed();
    void Open() override;
    void Close() override;
    bool IsOpen() const override { return isSelected; }
    UI_STATE GetUIType() const override { return UI_STATE::TARGET; }

    // For so many seconds; 0 brings him back at once.
    void ShowAbsence(float timeRevive);
    void ShowLastAbsence();
    void BecomeReady();
    void ShowLock();
    void UpdateExpUpLevel();
    void HandleOnUpExp();
    void UpdateHealthUI(float amount) { healthBar->fill = amount; }
    // Seconds until he is back, or 0.
    float GetCooldownDeadRemain() const;
    bool CheckIsSelect() const { return isAvailable && isSelected; }

    void Frame() override;
    void OnDestroy() override;

  private:
    void HandleHeroSelected();
    void HandleTargetDone(Vec2 point, bool isSuccess, BaseUnit* target);
    void HandleUIStateChanged() { Close(); }
    void Deselect();
    float MaskFill() const;  // 1 at the fall, 0 at the return

    float expUpLevel = 0, expCurrent = 0, expRequireUpLevel = 0;
    int shownSeconds = 0;
    double deadSince = 0;   // game time
    float deadSeconds = 0;  // 0: alive; below 0: gone for good

  public:
    // ---- nobody calls these at present ----
    BaseHero* myHero() const;
    const Sprite* GetIconHero() const { return heroIcon->sprite; }
    void TryDeselect();
};
