// Below a hero's portrait: casts his skill, at once or where the player touches the map next, and shows how
// long it takes until he can do it again. Some skills can be cast several times before that: they have
// charges.
#pragma once
#include "battle/ui/skill_button_data.h"
#include "engine/canvas/canvas.h"

class BaseHero;
class BaseSkillHero;
class BaseUnit;

// The dark cover that shrinks while one waits, and the flash at its end.
class SkillCooldown : public Component {
  public:
    static constexpr Vec2 cooldownSize{90, 90};
    static constexpr Vec2 cooldownFinishSize{112, 112};
    static void Describe(Type<SkillCooldown>& t);

    Ref<Image> img;
    Ref<Label> cooldownLb;  // in builds for trying things out
    Ref<Label> seconds;

    void PlayCooldownAnimation(float time, float alpha, float fillStart);
    void PlayCooldownAnimationNotRevive();
    float GetFillAmountCurrent() const;
    void UpdateSkillCooldown(float time);
    void Frame() override;

  private:
    enum class Phase { Rest, Waits, Flashes, Stays };
    Phase phase = Phase::Rest;
    double start = 0;  // game time
    float duration = 0, fillStart = 1;
    int shownSeconds = 0;

  public:
    // ---- nobody calls these at present ----
    // Of a full cooldown: the seconds still to wait, and those that are over.
    float GetCooldownCurrent(float cooldown) const { return GetFillAmountCurrent() * cooldown; }
    float GetCooldownRemain(float cooldown) const {
        return std::max((1 - GetFillAmountCurrent()) * cooldown, 0.0f);
    }
};

class SkillButton : public Component {
  public:
    static void Describe(Type<SkillButton>& t);

    Ref<Label> stackLb;  // on a plate
    Ref<Image> myImage;
    Ref<Image> lockGo;            // while the hero is stunned or silenced: by what
    Ref<SceneObject> selectedGo;  // while a target is being chosen
    Ref<SkillCooldown> skillCooldown;
    Ref<Label> cooldownLb;  // in builds for trying things out
    bool isAvailable = true;
    bool isSelected = false;  // a target is being chosen
    bool isOrdered = false;   // it was: he is on his way, or casts
    bool isFastCooldown = false;
    float cooldown = 0;           // the present wait
    float stackCurrent = 0;       // charges left
    double timeStackCurrent = 0;  // game time of the last change of them
    Action CooldownComplete;

    static inline Signal<BaseSkillHero*> OnSelected;
    static inline Signal<SkillButton*> OnButtonPressed;

    BaseHero* HeroControl() const;
    void SetData(BaseHero* owner, const SkillButtonData& skill);
    void Init();
    void Init(BaseHero* owner, const SkillButtonData& skill) { SetData(owner, skill), Init(); }
    void SetShown(bool isShown) { Object().SetActive(isShown); }
    void SetCooldown(float seconds);

    bool CanCast() const;
    void OnPressed();
    void Open();
    void Close();
    // The next touch of the map, or whoever casts for the player.
    void HandleTargetDone(Vec2 point, bool isSuccess, BaseUnit* target);
    bool CheckIsSelect() const { return isAvailable && isSelected; }

    void OnCastStarted() { SpendCharge(); }  // the hero casts it now
    void CancelSkill() { UpdateCancelSkill(); }
    // Shortens what is left to wait.
    void ShortenCooldown(float wait, float fill);
    void ShowAbsence(float timeRevive);
    void ShowLastAbsence();
    void ShowLock();
    // What keeps him from acting for a moment, as it shows on the field: ice, stars, a silenced mouth.
    static const Sprite* SignOfHold(const BaseHero& hero);

    void OnWake() override;
    void OnDestroy() override;
    void Frame() override { ShowLock(); }

  private:
    void SpendCharge();
    void UpdateCancelSkill();
    void UpdateStackUI(float wait, float fill = 1);
    void AddStack();
    void BecomeReady();
    void SelectAgain();
    void ClosePick();
    void StopListening();
    void HandleUIStateChanged();
    void HandleOtherPressed(SkillButton* button);
    float TimeToNextCharge(float wait) const;

    Ref<BaseHero> hero;
    SkillButtonData data;

  public:
    // ---- nobody calls these at present ----
    void TryDeselect();
};
