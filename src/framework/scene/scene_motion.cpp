/*
 * Moves, scales, fades or plays a timeline on a scene's object when the scene comes or goes. Play
 * picks the motion for the AnimType, starts it and returns its length in seconds. The slides share
 * Move, the scale animation has its own curve, and SSAnimation plays a named clip. The tweened
 * motions first stop the object's running tween, so a new one replaces an old one halfway through.
 */
#include "framework/scene/scene_motion.h"

#include "engine/animation/timeline.h"
#include "engine/animation/tween.h"

REGISTER_COMPONENT(SSMotion);
REGISTER_COMPONENT(SSuGUIHorizontalSlideAnimation);
REGISTER_COMPONENT(SSuGUIVerticalSlideAnimation);
REGISTER_COMPONENT(SSuGUIScaleAnimation);
REGISTER_COMPONENT(SSuGUIFadeAnimation);
REGISTER_COMPONENT(SSAnimation);

// The comma operator starts the motion first and then yields its duration; NO_ANIM starts nothing
// and gives 0.
float SSMotion::Play(AnimType type) {
    switch (type) {
        case AnimType::SHOW:
            return PlayShow(), TimeShow();
        case AnimType::SHOW_BACK:
            return PlayShowBack(), TimeShowBack();
        case AnimType::HIDE:
            return PlayHide(), TimeHide();
        case AnimType::HIDE_BACK:
            return PlayHideBack(), TimeHideBack();
        case AnimType::NO_ANIM:
            break;
    }
    return 0;
}

// Sets the start position at once, so the object doesn't stay where a stopped tween left it.
void SSuGUIBaseAnimation::Move(Vec2 start, Vec2 end, float seconds) {
    Tween::Stop(Object());
    Object().SetPosition(start);
    Tween::Move(Object(), end, seconds).SetEase(Ease::Linear).RealTime();
}

static Vec2 ScreenWidth() { return {Canvas::ReferenceSize().x, 0}; }

void SSuGUIHorizontalSlideAnimation::PlayShow() { Move(ScreenWidth(), {}, TimeShow()); }
void SSuGUIHorizontalSlideAnimation::PlayHide() { Move({}, ScreenWidth(), TimeHide()); }
// The back motions use the opposite side and half the distance: with a reference width of 1000,
// PlayShow starts at x = 1000, this one at -500.
void SSuGUIHorizontalSlideAnimation::PlayShowBack() { Move(-ScreenWidth() / 2, {}, TimeShowBack()); }
void SSuGUIHorizontalSlideAnimation::PlayHideBack() { Move({}, -ScreenWidth() / 2, TimeHideBack()); }

Vec2 SSuGUIVerticalSlideAnimation::Outside() const {
    float height = Canvas::ReferenceSize().y;
    return {0, m_Direction == SSDirection::FROM_TOP ? height : -height};
}
void SSuGUIVerticalSlideAnimation::PlayShow() { Move(Outside(), {}, TimeShow()); }
void SSuGUIVerticalSlideAnimation::PlayHide() { Move({}, Outside(), TimeHide()); }

// Sets the scale from which PlayShow or PlayHide starts; other types leave it unchanged.
void SSuGUIScaleAnimation::Reset(AnimType type) {
    if (type == AnimType::SHOW) Object().SetScale({0, 0});
    if (type == AnimType::HIDE) Object().SetScale({1, 1});
}
void SSuGUIScaleAnimation::PlayShow() { Scale(0, 1, 0.7f); }
void SSuGUIScaleAnimation::PlayHide() { Scale(1, 0, 0.3f); }

// `turn` is the share of the time at which the scale peaks. Showing with 0.7 gives 0.575 at part
// 0.35, 1.15 at 0.7 and 1.075 at 0.85.
void SSuGUIScaleAnimation::Scale(float start, float end, float turn) {
    constexpr float kLargest = 1.15f;
    Tween::Stop(Object());
    Object().SetPosition({});
    auto apply = [this, start, end, turn](float part) {
        float scale = part < turn ? Lerp(start, kLargest, part / turn)
                                  : Lerp(kLargest, end, (part - turn) / (1 - turn));
        Object().SetScale({scale, scale});
    };
    Tween::Run(Object(), COMMON_TIME, apply).SetEase(Ease::Linear).RealTime();
}

void SSuGUIFadeAnimation::OnWake() {
    if (!Get<CanvasGroup>()) Object().Add<CanvasGroup>();
}

void SSuGUIFadeAnimation::PlayShow() {
    Tween::Stop(Object());
    Object().SetPosition({});
    Ref<CanvasGroup> group = Get<CanvasGroup>();
    group->alpha = 0.75f;
    Tween::Value(Object(), 0.75f, 1, 0.3f, [group](float alpha) { group->alpha = alpha; })
        .SetEase(Ease::Linear)
        .RealTime();
}

void SSAnimation::Describe(Type<SSAnimation>& t) {
    t.Base<SSMotion>();
    t.Field("m_ShowClip", &SSAnimation::m_ShowClip);
    t.Field("m_HideClip", &SSAnimation::m_HideClip);
    t.Field("m_ShowBackClip", &SSAnimation::m_ShowBackClip);
    t.Field("m_HideBackClip", &SSAnimation::m_HideBackClip);
}

// Types other than SHOW, HIDE and SHOW_BACK take the hide-back clip. An empty clip name plays
// nothing and returns 0, but the position is still reset.
float SSAnimation::Sample(AnimType type) {
    Timeline* player = Get<Timeline>();
    if (!player) player = &Object().Add<Timeline>();
    player->Stop();
    player->isRealTime = true;
    player->timeline = type == AnimType::SHOW        ? m_ShowClip
                       : type == AnimType::HIDE      ? m_HideClip
                       : type == AnimType::SHOW_BACK ? m_ShowBackClip
                                                     : m_HideBackClip;
    Object().SetPosition({});
    if (player->timeline.empty()) return 0;
    player->Play();
    return player->Length();
}
