// How a scene comes and goes: one of these on a screen's content or a popup's panel. All of them move in real
// time, also while the battle stands still.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/scene/object.h"

// SHOW and HIDE belong to the scene that opens or closes, the other two to the screen below it.
ENUM(AnimType, NO_ANIM, SHOW, SHOW_BACK, HIDE, HIDE_BACK)

// Comes and goes at once.
class SSMotion : public Component {
  public:
    static void Describe(Type<SSMotion>& t) { t.Base<Component>(); }

    // Takes the first pose, a frame before the motion starts.
    virtual void Reset(AnimType) { Object().SetPosition({}); }
    virtual float TimeShow() { return 0; }
    virtual float TimeHide() { return 0; }
    virtual void PlayShow() {}
    virtual void PlayHide() {}
    virtual float TimeShowBack() { return 0; }
    virtual float TimeHideBack() { return 0; }
    virtual void PlayShowBack() {}
    virtual void PlayHideBack() {}

    // Starts the motion of that kind and tells how long it takes.
    float Play(AnimType type);
};

class SSuGUIBaseAnimation : public SSMotion {
  public:
    static constexpr float COMMON_TIME = 0.2f;
    static void Describe(Type<SSuGUIBaseAnimation>& t) { t.Base<SSMotion>(); }
    void Reset(AnimType) override {}  // stays out of sight until it moves
    float TimeShow() override { return COMMON_TIME; }
    float TimeHide() override { return COMMON_TIME; }
    float TimeShowBack() override { return COMMON_TIME; }
    float TimeHideBack() override { return COMMON_TIME; }

  protected:
    void Move(Vec2 start, Vec2 end, float seconds);
};

// In from the right, while the screen below moves half a screen to the left.
class SSuGUIHorizontalSlideAnimation : public SSuGUIBaseAnimation {
  public:
    static void Describe(Type<SSuGUIHorizontalSlideAnimation>& t) { t.Base<SSuGUIBaseAnimation>(); }
    void PlayShow() override;
    void PlayHide() override;
    void PlayShowBack() override;
    void PlayHideBack() override;
};

ENUM(SSDirection, FROM_BOTTOM, FROM_TOP)
// In from an edge; the screen below stays where it is.
class SSuGUIVerticalSlideAnimation : public SSuGUIBaseAnimation {
  public:
    SSDirection m_Direction = SSDirection::FROM_BOTTOM;
    static void Describe(Type<SSuGUIVerticalSlideAnimation>& t) {
        t.Base<SSuGUIBaseAnimation>();
        t.Field("m_Direction", &SSuGUIVerticalSlideAnimation::m_Direction);
    }
    void PlayShow() override;
    void PlayHide() override;

  private:
    Vec2 Outside() const;
};

// Popups: grows a little beyond its size and settles; closes the other way round.
class SSuGUIScaleAnimation : public SSuGUIBaseAnimation {
  public:
    static void Describe(Type<SSuGUIScaleAnimation>& t) { t.Base<SSuGUIBaseAnimation>(); }
    void Reset(AnimType type) override;
    void PlayShow() override;
    void PlayHide() override;

  private:
    void Scale(float start, float end, float turn);
};

// Becomes solid from three quarters on; goes without a motion.
class SSuGUIFadeAnimation : public SSuGUIBaseAnimation {
  public:
    static void Describe(Type<SSuGUIFadeAnimation>& t) { t.Base<SSuGUIBaseAnimation>(); }
    void OnWake() override;
    void PlayShow() override;
};

// As its timelines say (content/timelines); without one for a step, that step takes no time.
class SSAnimation : public SSMotion {
  public:
    std::string m_ShowClip;
    std::string m_HideClip;
    std::string m_ShowBackClip;
    std::string m_HideBackClip;
    static void Describe(Type<SSAnimation>& t);
    void Reset(AnimType type) override { Sample(type); }
    float TimeShow() override { return Sample(AnimType::SHOW); }
    float TimeHide() override { return Sample(AnimType::HIDE); }
    float TimeShowBack() override { return Sample(AnimType::SHOW_BACK); }
    float TimeHideBack() override { return Sample(AnimType::HIDE_BACK); }

  private:
    // Starts the timeline of that step anew and tells its length.
    float Sample(AnimType type);
};
