// The part of the scene manager that covers everything while the game waits.
#include "framework/scene/loading_overlay.h"
#include "data/names/scene_names.h"
#include "engine/animation/tween.h"
#include "engine/scene/world.h"
#include "framework/popups/loading_bar.h"
#include "framework/scene/scene_loader.h"
#include "framework/scene/scene_manager.h"

REGISTER_COMPONENT(LoadingScene);

void LoadingScene::Describe(Type<LoadingScene>& t) {
    t.Base<SSController>();
    t.Field("img", &LoadingScene::img);
    t.Field("hourglass", &LoadingScene::hourglass);
}

void LoadingScene::OnEnable() {
    TakesBackKey = true;
    // Read once per showing, so ShowLoading() has to set isShowImage before it activates the
    // object.
    if (img) img->SetActive(isShowImage);
    if (!hourglass) return;
    hourglass->SetRotation(0);
    // Half a turn in a second.
    Tween::Rotate(*hourglass, -180, 1).SetEase(Ease::Linear).Repeat(-1).RealTime();
}

void LoadingScene::OnDisable() {
    // The turning repeats until it is stopped here; the next OnEnable() starts again from angle 0.
    if (hourglass) Tween::Stop(*hourglass);
}

void SSSceneManager::LoadOverlay() {
    std::unique_ptr<SceneObject> loaded = SceneLoader::LoadLevel(SceneNameConstants::LOADING);
    if (!loaded) return;
    loaded->name += "Top";
    // Switched off before it joins the tree, so that nothing shows until ShowLoading(). The search
    // for its LoadingScene below therefore has to include inactive objects.
    loaded->SetActive(false);
    SceneObject& overlay = Object().Adopt(std::move(loaded));
    SetCameras(overlay, SHADE_TOP_INDEX);
    SetCanvases(overlay, SHADE_TOP_INDEX);
    m_LoadingScene = overlay.GetInChildren<LoadingScene>(true);
}

void SSSceneManager::ShowLoading(float alpha, float timeOut, bool isShowImage, NoParamCallback callback) {
    // Ends an earlier showing first, or its timer would hide this one too soon. It also sets
    // canKeyBack to true, so the line that blocks the key has to follow it.
    HideLoading(true);
    canKeyBack = false;
    if (!m_LoadingScene) return;
    // This shade gets the order DEPTH_DISTANCE * SHADE_TOP_INDEX, and the lowest canvas of the
    // overlay that plus 1, so it lies right beneath.
    if (!m_ShadeTop) m_ShadeTop = CreateShade(SHADE_TOP_INDEX - 1);
    m_ShadeTop->SetActive(true);
    // FadeShade() starts from the present colour, so a shade used before has to be made clear
    // again.
    m_ShadeTop->GetInChildren<Image>()->color = m_DefaultShadeColor.WithAlpha(0);
    FadeShade(*m_ShadeTop, m_DefaultShadeColor.WithAlpha(alpha), 0.4f);
    m_LoadingScene->isShowImage = isShowImage;
    SceneObject& overlay = m_LoadingScene->Object();
    overlay.SetActive(true);
    // Without a positive timeOut there is no timer: the overlay stays until HideLoading(), and the
    // callback is dropped.
    if (timeOut > 0) loadingCoroutine = Start(IEHideLoading(timeOut, std::move(callback)));
}

void SSSceneManager::HideLoading(bool) {
    canKeyBack = true;
    // ShowLoading() makes the shade before it activates the overlay, so an active overlay means
    // that m_ShadeTop is there.
    if (!m_LoadingScene || !m_LoadingScene->Object().IsActive()) return;
    m_ShadeTop->SetActive(false);
    m_LoadingScene->Object().SetActive(false);
    Stop(std::exchange(loadingCoroutine, 0));
}

// Real time: nothing that the player waits for may hang on a paused battle.
Routine SSSceneManager::IEHideLoading(float timeOut, NoParamCallback callback) {
    co_await RealSeconds(timeOut);
    HideLoading();
    callback();
}

bool SSSceneManager::IsShowLoading() const {
    return (!LoadingBar::IsNull() && LoadingBar::Instance().IsShowLoading()) ||
           (m_LoadingScene && m_LoadingScene->Object().IsActive());
}
