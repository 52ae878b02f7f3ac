/*
 * Shows the side places of the world map, which answer a press with a notice, and plays the tour
 * that presents them one after another. Until the player's progress says that the tour was shown,
 * the buttons are set inactive when the map is enabled. The tour scrolls towards each button, then
 * fades its shade in and out, waiting as long as each fade says it takes.
 */
#include "home/side_map.h"

#include "data/names/loc_keys.h"
#include "data/text/localize_utils.h"
#include "engine/animation/tween.h"
#include "framework/popups/popups.h"
#include "home/world_map.h"
#include "player/base_user.h"

REGISTER_COMPONENT(SideMapBtnUI);

static const FeatureRow<WorldMapStep> kUpdateSideMap{{
    .moment = VisitMoment::Enabling,
    .order = 11,
    .run =
        [](WorldMapScene& map) {
            for (const Ref<SideMapBtnUI>& button : map.sideMapBtn)
                button->SetData(BaseUser::Instance().ProgressData.HadShowAnimationSideMap());
        },
}};

void SideMapBtnUI::Describe(Type<SideMapBtnUI>& t) {
    t.Base<BaseButtonUI>();
    t.Field("img", &SideMapBtnUI::img);
    t.Field("shade", &SideMapBtnUI::shade);
    t.Field("effectImg", &SideMapBtnUI::effectImg);
}

void SideMapBtnUI::OnClickBtn() {
    BaseButtonUI::OnClickBtn();
    Popups::ShowNotifyPopup(LocalizeUtils::GetText(LocalizeKey::COMING_SOON));
}

void SideMapBtnUI::SetData(bool isActive) {
    SetActive(isActive);
    img->SetEnabled(isActive);
    effectImg->Object().SetActive(false);
}

// The image stays off while the shade comes in; FadeShade turns it on at the end.
float SideMapBtnUI::ShowEnableAnimation(Action callback) {
    img->SetEnabled(false);
    SetActive(true);
    return FadeShade(ALPHA_ANIMATION, ANIMATION_DURATION_ENABLE, true, std::move(callback));
}

float SideMapBtnUI::ShowDisableShadeAnimation(Action callback) {
    return FadeShade(0, ANIMATION_DURATION_DISABLE, false, std::move(callback));
}

float SideMapBtnUI::FadeShade(float alpha, float seconds, bool glows, Action callback) {
    auto end = [this, glows, callback] {
        // The shared glow may still stand at another button, so it is moved before it is lit.
        UpdateEffectPosition();
        effectImg->Object().SetActive(glows);
        if (glows) img->SetEnabled(true);
        callback();
    };
    // An older fade would go on writing the same alpha.
    Tween::Stop(shade->Object());
    Tween::Value(shade->Object(), shade->color.a, alpha, seconds, [image = shade](float value) {
        image->color.a = value;
    }).OnEnd({this, "faded", end});
    return seconds;
}

Routine WorldMapScene::IEScrollSideMap(Action callback) {
    constexpr float kSteps = 70;  // from one end of the map to the other
    co_await NextFrame();
    for (const Ref<SideMapBtnUI> button : sideMapBtn) {
        button->UpdateEffectPosition();
        const Vec2 target = button->GetPosition();
        for (float elapsed = 0; elapsed < TIME_OUT_ANIMATION_SIDE_MAP;
             elapsed += World::Instance().FrameTime()) {
            const Vec2 before = scroll->NormalizedPosition(), way = target - before;
            // Each step is 1/70 long whatever the distance: for a way of (0.5, 0) it is 0.5 / (0.5
            // * 70). The length is tested first, because it divides.
            if (way.Length() > 1e-5f) scroll->SetNormalizedPosition(before + way / (way.Length() * kSteps));
            co_await NextFrame();
            // No movement in a whole frame means that the scroll can get no further, so the rest
            // of the time limit is not waited out.
            if (scroll->NormalizedPosition() == before) break;
        }
        const float appearing = button->ShowEnableAnimation({});
        // One second for the fade and two to look at it.
        co_await Seconds(appearing + 2);
        const float fading = button->ShowDisableShadeAnimation({});
        co_await Seconds(fading);
    }
    callback();
}
