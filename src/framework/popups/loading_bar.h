// The loading screen at the start of the game and on the way into a battle. Its bar creeps ahead by itself;
// whoever loads says when the end is near. When it is over, it calls those who wait for it.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/scene/world.h"

class LoadingBar : public Component {
  public:
    // The one loading screen, made when it is first needed.
    static LoadingBar& Instance();
    static bool IsNull() { return !instance; }

    Ref<Image> imgLoadingBar;
    Ref<Label> lbText;  // the percentage
    Ref<Label> lbInfo;  // a tip
    Ref<SceneObject> rootGo;
    Ref<SceneObject> logoGo;
    Ref<CanvasGroup> _layoutHeroBg;  // the picture behind a battle's loading
    static void Describe(Type<LoadingBar>& t);

    bool isLoading = false;                // on the way into a battle
    static inline Signal<> battleAwaited;  // that way has begun
    int progress = 0;                      // what the bar creeps towards; at 100 it may end
    // Where a battle's bar stands until its pictures are counted: they fill the rest.
    static constexpr int kBeforePictures = 20;

    // `time` is how long it should take, `timeOut` how long it may take at most.
    void ShowLoadingMainMenu(float time, float timeOut, Action onComplete);
    void ShowLoadingGamePlay(float time, float timeOut, Action onComplete);
    void RegisterEventLoadingComplete(Action handler) { OnLoadingComplete.push_back(std::move(handler)); }
    void UpdateProgress(int value) { progress = value; }
    // It ends that many seconds from now, and a short farewell.
    void EndLoadingIn(float timeRemain);
    void EndLoadingWithin(float timeOut);
    bool IsShowLoading() const { return rootGo && rootGo->IsActive(); }
    // Nothing behind it is seen yet, nor will be in a moment.
    bool IsCovering() const { return IsShowLoading() && !isLeaving; }

    void OnWake() override;

  private:
    void ShowLoading(float planned, float timeOut, bool isShowText);
    Routine RaiseProgress();
    Routine IHide(float timeOut);
    Routine IEComplete();
    void ShowProgress(int percent);

    static Ref<LoadingBar> instance;
    std::vector<Action> OnLoadingComplete;
    float time = 0;
    float timeCurrent = 0;
    int progressCurrent = 0;
    bool isLeaving = false;
    RoutineId showCoroutine = 0;
    RoutineId hideCoroutine = 0;
};

// A hero on the loading screen, with the level that he has reached.
class LoadingHeroItemUI : public Component {
  public:
    Ref<Image> imgHero;
    Ref<Label> lbLevel;
    Ref<SceneObject> heroGo;
    static void Describe(Type<LoadingHeroItemUI>& t);
    void SetData(int idHero);  // below 0: nobody
};
