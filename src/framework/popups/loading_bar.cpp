/*
 * Covers the screen while something loads, with a bar that moves by chance and not by measured
 * work. ShowLoading starts two routines: RaiseProgress moves the bar, and IHide counts down and
 * then ends the loading through IEComplete. They share time, timeCurrent and progress, which
 * EndLoadingIn shifts when the end is to come sooner or later. Actions for the end are registered
 * before the loading starts and run after the cover is gone.
 */
#include "framework/popups/loading_bar.h"

#include "data/names/loc_keys.h"
#include "data/player_view.h"
#include "data/text/localize_utils.h"
#include "data/text/wording.h"
#include "engine/animation/tween.h"
#include "engine/core/app.h"
#include "engine/core/random.h"
#include "engine/draw/pages.h"
#include "engine/draw/screen_cover.h"
#include "engine/scene/scene_file.h"
#include "framework/content/resource_paths.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(LoadingBar);
REGISTER_COMPONENT(LoadingHeroItemUI);

Ref<LoadingBar> LoadingBar::instance;

void LoadingBar::Describe(Type<LoadingBar>& t) {
    t.Base<Component>();
    t.Field("imgLoadingBar", &LoadingBar::imgLoadingBar);
    t.Field("lbText", &LoadingBar::lbText);
    t.Field("lbInfo", &LoadingBar::lbInfo);
    t.Field("rootGo", &LoadingBar::rootGo);
    t.Field("logoGo", &LoadingBar::logoGo);
    t.Field("_layoutHeroBg", &LoadingBar::_layoutHeroBg);
}

// Made from its template on first use. OnWake sets instance while the template is being
// instantiated, which the last line relies on.
LoadingBar& LoadingBar::Instance() {
    if (!instance)
        if (SceneObject* model = FindTemplate("LoadingBar")) model->Instantiate(World::Instance().Root());
    return *instance;
}

void LoadingBar::OnWake() {
    instance = this;
    // Has to outlast the change of scene that it covers.
    Object().isPersistent = true;
    ScreenCover::picture = _layoutHeroBg;
    rootGo->SetActive(false);
}

void LoadingBar::ShowLoadingMainMenu(float planned, float timeOut, Action onComplete) {
    RegisterEventLoadingComplete(std::move(onComplete));
    lbInfo->Object().Parent()->SetActive(false);
    // With the picture off, IEComplete skips its fade and uncovers at once.
    _layoutHeroBg->Object().SetActive(false);
    logoGo->SetActive(false);
    ShowLoading(planned, timeOut, false);
}

// A battle begins: whoever asked for it hears that nothing was in its way.
void LoadingBar::ShowLoadingGamePlay(float planned, float timeOut, Action onComplete) {
    SoundManager::Instance().PlayUISound(UI_SOUND::CONFIRM);
    RegisterEventLoadingComplete(std::move(onComplete));
    // Set before the signal, so whoever hears it already finds a loading under way.
    isLoading = true;
    battleAwaited();
    lbInfo->Object().Parent()->SetActive(true);
    lbInfo->SetText(LocalizeUtils::GetText(std::string(LocalizeKey::TIPS_LOADING) +
                                           std::to_string(otherDice.Whole(0, 3))));
    // A fade left from the last loading would go on lowering the alpha that is set to 1 below.
    Tween::Stop(_layoutHeroBg->Object());
    _layoutHeroBg->Object().SetActive(true);
    _layoutHeroBg->alpha = 1;
    logoGo->SetActive(true);
    ShowLoading(planned, timeOut, false);
    // Must come after ShowLoading, which sets progress to 70.
    progress = kBeforePictures;
}

void LoadingBar::ShowLoading(float planned, float timeOut, bool isShowText) {
    rootGo->SetActive(true);
    time = planned;
    timeCurrent = 0;
    // The percentage the bar aims for when the planned time is over.
    progress = 70;
    progressCurrent = 0;
    lbText->Object().SetActive(isShowText);
    Stop(showCoroutine);
    showCoroutine = Start(RaiseProgress());
    EndLoadingWithin(timeOut);
}

// All of this runs in real time: a loading that began while the game was paused ends all the same.
Routine LoadingBar::RaiseProgress() {
    // While progress is below 100 this goes on past the planned time, until IEComplete stops it.
    while (timeCurrent < time || progress < 100) {
        // The 0.01 avoids a division by zero when no time is planned.
        const float part = std::min(timeCurrent / std::max(time, 0.01f), 1.0f);
        const int most = static_cast<int>(part * static_cast<float>(progress));
        // Draws between the present value and the share of time passed. After 2 of 4 seconds with
        // progress 70 that share is 35: from 20 it draws between 20 and 35, from 40 between 40 and
        // 41. So the bar does not go back, but it may creep beyond its aim.
        progressCurrent = otherDice.Whole(progressCurrent, std::max(most, progressCurrent + 1));
        ShowProgress(progressCurrent);
        float step = otherDice.Between(0, 0.3f);
        timeCurrent += step;
        co_await RealSeconds(step);
    }
    ShowProgress(100);
}

void LoadingBar::ShowProgress(int percent) {
    // The creeping value may pass 100, so it is cut here.
    percent = std::min(percent, 100);
    imgLoadingBar->fill = static_cast<float>(percent) / 100;
    lbText->SetText(Wording::Percent(percent));
}

// Either way time minus timeCurrent becomes timeRemain. At 2 of 10 seconds, 3 remaining moves
// timeCurrent to 7, and 12 remaining moves time to 14.
void LoadingBar::EndLoadingIn(float timeRemain) {
    if (timeRemain < time - timeCurrent)
        timeCurrent = std::max(0.0f, time - timeRemain);
    else
        time = timeCurrent + timeRemain;
    EndLoadingWithin(timeRemain);
}

void LoadingBar::EndLoadingWithin(float timeOut) {
    // Replaces the earlier countdown, so the old one cannot end the loading early. It may have set
    // isLeaving already, hence the reset.
    Stop(hideCoroutine);
    isLeaving = false;
    hideCoroutine = Start(IHide(timeOut));
}

Routine LoadingBar::IHide(float timeOut) {
    co_await RealSeconds(timeOut);
    // The loading may have ended by another way meanwhile.
    if (!IsShowLoading()) co_return;
    constexpr float kFull = 1, kRaised = 0.1f;
    // The cover stays about a second beyond the time-out: with 5 seconds, isLeaving is set at 5.9
    // at the earliest and the end begins at 6.
    co_await RealSeconds(kFull - kRaised);
    // Nor does it uncover what has not come yet.
    co_await Until([] { return !Pages::renderer || App::isHeadless || Pages::IsFrameComplete(); });
    isLeaving = true;  // what begins behind it is in its place when it fades
    co_await RealSeconds(kRaised);
    Routine ending = IEComplete();
    co_await ending;
}

Routine LoadingBar::IEComplete() {
    // Stopped first, or its next step would write a lower value over the 100.
    Stop(showCoroutine);
    ShowProgress(100);
    if (_layoutHeroBg->Object().IsActive()) {
        Ref<CanvasGroup> picture = _layoutHeroBg;
        Tween::Value(picture->Object(), picture->alpha, 0, 0.3f,
                     [picture](float alpha) { picture->alpha = alpha; })
            .SetEase(Ease::Linear)
            .RealTime();
        // As long as the fade, so the root is not switched off in the middle of it.
        co_await RealSeconds(0.3f);
    }
    // Done before the actions run: one of them may start the next loading, which would otherwise
    // be hidden again.
    rootGo->SetActive(false);
    isLoading = false;
    // Whoever starts the next loading from here waits for that one.
    Signal<> ended(SignalOption::Isolated);
    for (Action& action : std::exchange(OnLoadingComplete, {})) ended += std::move(action);
    ended();
}

void LoadingHeroItemUI::Describe(Type<LoadingHeroItemUI>& t) {
    t.Base<Component>();
    t.Field("imgHero", &LoadingHeroItemUI::imgHero);
    t.Field("lbLevel", &LoadingHeroItemUI::lbLevel);
    t.Field("heroGo", &LoadingHeroItemUI::heroGo);
}

// A negative id is an empty place: its contents are switched off and the old picture and level
// stay unseen beneath.
void LoadingHeroItemUI::SetData(int idHero) {
    heroGo->SetActive(idHero >= 0);
    if (idHero < 0) return;
    imgHero->sprite = Sprite::Find(PathUtils::HeroLargeIcon(idHero, 0));
    lbLevel->SetText(Wording::Number(PlayerView::Current().GetHero(idHero).level));
}
