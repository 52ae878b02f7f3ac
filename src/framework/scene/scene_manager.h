// Every screen and popup is a scene of its own. The scene manager opens and closes them one after another,
// lays them over each other, and covers what must not be touched meanwhile. Screens form groups: a base
// screen with the screens added above it; popups lie above the group that is shown.
//
//     SSSceneManager::Instance().Screen("WorldMap");
//     SSSceneManager::Instance().AddScreen("HeroScene", heroId);
//     SSSceneManager::Instance().PopUp("RewardGiftPopupScene", gifts);
//
// Whatever a scene or a caller does wrong is logged, and the game goes on: a scene that cannot be loaded
// changes nothing, and no step leaves the input blocked.
#pragma once
#include <deque>

#include "engine/canvas/canvas.h"
#include "framework/scene/scene_controller.h"
#include "framework/scene/scene_motion.h"

class LoadingScene;

// What the scene manager asks of the tutorial's layer, which lies over the screens.
class TutorialLayer : public Component {
  public:
    static void Describe(Type<TutorialLayer>& t) { t.Base<Component>(); }
    // A dialog or a pointer of the tutorial shows: the back key asks whether to quit and closes nothing.
    virtual bool IsInTutorial() const = 0;
    virtual void SetSortingOrder(int order) = 0;
};

class SSSceneManager : public Component {
  public:
    static constexpr int DEPTH_DISTANCE = 10;  // canvas orders between one popup and the next
    static constexpr int SHADE_TOP_INDEX = 9;  // the layer of the loading overlay

    // The one manager; it lives for the whole run.
    static SSSceneManager& Instance() { return *instance; }
    static bool IsNull() { return !instance; }

    // ---- settings ----
    bool m_IsAllAdditive = false;                  // every closed scene may stay loaded and hidden
    std::vector<std::string> m_AdditiveSceneList;  // these may
    std::vector<std::string> popupsWithoutShade;   // popups that do not darken what is below
    std::vector<std::string> touchThroughPopups;   // popups beside which one can touch what is below
    std::vector<std::string> m_ListNotOnKeyBack;   // scenes that the back key does not close
    Color m_DefaultShadeColor = Color::FromHex(0x170F29, 0.55f);
    Color m_DefaultShadeColor0 = Color::FromHex(0x170F29, 0);  // of a shade that does not darken
    static void Describe(Type<SSSceneManager>& t);

    // ---- opening and closing ----
    // Shows a base screen in place of the present group; that of another loaded group brings back the group,
    // that of the present group closes everything above it.
    virtual void Screen(std::string_view sceneName, Data data = {}, SSCallBackDelegate onActive = {},
                        SSCallBackDelegate onDeactivated = {});
    // Reopens the base screen of the present group, fresh.
    virtual void Reset(Data data = {}, SSCallBackDelegate onActive = {},
                       SSCallBackDelegate onDeactivated = {});
    virtual void AddScreen(std::string_view sceneName, Data data = {}, SSCallBackDelegate onActive = {},
                           SSCallBackDelegate onDeactivated = {});
    // Opens in the next frame at the earliest; one that is showing opens again when it has closed.
    virtual void PopUp(std::string_view sceneName, Data data = {}, SSCallBackDelegate onActive = {},
                       SSCallBackDelegate onDeactivated = {});
    // In the next frame: the top popup, else the top screen; the base screen stays. What is to close itself
    // calls SSController::Close.
    virtual void Close(bool immediate = false, NoParamCallback callback = {});
    void CloseScene(SSController& controller, bool immediate = false, NoParamCallback callback = {});
    // Back to the world map, also out of the middle of another opening or closing.
    virtual void GoHome(Data data = {});
    void GoColosseum();
    void GoTrialOfGod();
    // Closes everything above the base screen.
    void BackToScreen();

    // Destroys a hidden scene with all that were added above it.
    void DestroyScenesFrom(std::string_view sceneName);
    void DestroyInactiveScenes(const std::vector<std::string>& exceptList = {});
    void HideMenu();

    std::string GetCurrentScreen() const;  // the top popup, else the top screen, else ""
    std::string SceneInUse() const;        // the same without notices: what the player uses
    bool IsSceneInAnyStack(std::string_view sceneName) const;
    bool IsSceneActive(std::string_view sceneName) const;
    bool IsBattleActive() const;
    SceneObject* GetRoot(std::string_view sceneName) const;
    SSController* GetController(std::string_view sceneName) const;
    // A scene is opening or closing.
    bool IsBusy() const { return m_IsBusy; }

    // ---- order and shades ----
    void SetCameras(SceneObject& scene, float layer);
    void SetCanvases(SceneObject& scene, float layer);
    bool IsShadeActive(int index) const;
    // Darkens the home screen below an added one.
    virtual void ShowHomeShade(std::string_view /*sceneName*/) {}
    virtual void HideHomeShade(std::string_view /*sceneName*/) {}

    // The camera that paints the background while no battle does. Canvases need none: they lie over the
    // world.
    Ref<Camera> m_SolidCamera;
    Camera* GetSolidCamera() const { return m_SolidCamera.Get(); }
    void ShowCamera();
    void HideCamera();
    void SetTagCameraMainTutorial(bool isMain);

    // ---- loading overlay ----
    // Covers everything until HideLoading(), or until `timeOut` seconds have passed (0: no limit); only then
    // `callback` is called. `alpha` above 0 darkens the screen.
    void ShowLoading(float alpha = 0, float timeOut = 0, bool isShowImage = true,
                     NoParamCallback callback = {});
    void HideLoading(bool isForceHide = false);  // forced or not: it hides
    // The overlay or the loading screen shows.
    bool IsShowLoading() const;

    // ---- back key ----
    bool canKeyBack = false;  // off until the first loading is over
    void SetCanKeyBack(bool isCan) { canKeyBack = isCan; }

    Ref<TutorialLayer> tutorialUi;

    void OnWake() override;
    void OnStart() override;
    void Frame() override;

  protected:
    // The overlay stands; opens the first screen.
    virtual void OnFirstSceneLoad();
    // The player's record is there, so the tutorial can be asked for its state.
    virtual bool IsDataLoaded() const { return false; }

  private:
    enum class Kind { Screen, AddScreen, PopUp, Menu, Home, Reset, Back, Close };
    struct Request {
        Kind kind;
        std::string scene;  // of a Close: empty for whatever is on top
        Data data;
        SSCallBackDelegate onActive;
        SSCallBackDelegate onDeactivated;
        NoParamCallback callback;
        bool immediate = false;
        uint64_t dueFrame = 0;
    };
    using Stack = std::vector<std::string>;  // the last one is on top

    // ---- steps: one at a time ----
    void Ask(Request request);
    void RunRequests();
    Routine Run(Request request);
    void DropCloses(const std::string& name);
    Routine Open(Request request);
    Routine WaitForPages(std::function<bool()> haveCome, std::function<bool()> mayGoBack, double from);
    Routine IEClose(Request request);
    Routine IEBackScreen();
    Routine IEPlayAnimation(Ref<SceneObject> scene, AnimType type, Ref<SceneObject> below,
                            AnimType belowType);
    bool PrepareToOpen(const Request& request);
    bool ChangeGroup(const std::string& name, bool isReset);
    void Activate(SceneObject& scene);
    void Leave(const std::string& name, bool staysLoaded = false);
    void LeaveNow(std::string name);
    void ClosePopups();
    void HideAll(const std::string& baseScreen, bool isReset);
    void DropLost();
    bool MayStayLoaded(const std::string& sceneName) const;
    Stack& CurrentStack() { return m_DictScreen[shownGroup]; }
    const Stack& CurrentStack() const;
    Routine LoadTutorial();
    bool ClosesAtBackKey(const std::string& name) const;
    void HandleBackKey();
    void AskToQuit();
    void Quit(bool isSure);

    bool LetsTouchesPass(const std::string& popup) const;  // it stops nobody from touching what is below

    // ---- shades ----
    SceneObject* CreateShade(int index);
    void ShadeOn(int index, bool isColor, bool isTarget);
    void FadeShade(SceneObject& shade, Color to, float seconds);
    void SortPopups(size_t from);
    void HideSpareShades();
    void ShowEmptyShade();
    void HideEmptyShade();
    void LoadOverlay();
    Routine IEHideLoading(float timeOut, NoParamCallback callback);

    static Ref<SSSceneManager> instance;
    std::deque<Request> m_Requests;
    bool m_IsBusy = false;
    bool m_IsHurried = false;    // the running step is to end without further waiting
    bool m_IsCalledOff = false;  // the last wait for pictures: the player has gone back
    Stack popupStack;
    OrderedMap<std::string, Stack> m_DictScreen;  // each group of screens, by its base screen
    std::string shownGroup;                       // the base screen of the group that shows
    Ref<SceneObject> m_Scenes;                    // holds every loaded scene
    Ref<SceneObject> m_Shades;
    std::vector<Ref<SceneObject>> m_ListShade;  // one below each popup; the rest wait for the next ones
    Ref<SceneObject> m_ShadeEmpty;              // clear, while a scene comes or goes
    Ref<SceneObject> m_ShadeTop;                // below the loading overlay
    Ref<SceneObject> m_Menu;
    Ref<LoadingScene> m_LoadingScene;
    RoutineId loadingCoroutine = 0;

  public:
    // ---- nobody calls these at present ----
    // Loads a scene and keeps it hidden until it is opened.
    void PreLoadScene(std::string_view sceneName);
    void ShowMenu();
    // Lifts a canvas of the tutorial above the screens.
    void SetCanvasesTutorial(Canvas& canvas);
    virtual void LoadMenu(std::string_view sceneName, Data data = {}, SSCallBackDelegate onActive = {},
                          SSCallBackDelegate onDeactivated = {});
};
