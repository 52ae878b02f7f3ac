#include "framework/scene/scene_manager.h"

#include <set>

#include "data/game_mode.h"
#include "data/names/loc_keys.h"
#include "data/names/scene_names.h"
#include "data/text/localize_utils.h"
#include "engine/animation/paused_motions.h"
#include "engine/canvas/picture_copy.h"
#include "engine/canvas/touch_delay.h"
#include "engine/core/app.h"
#include "engine/draw/draw.h"
#include "engine/draw/frame_hold.h"
#include "engine/draw/screen_cover.h"
#include "engine/draw/shared_pages.h"
#include "engine/draw/wait_sign.h"
#include "engine/scene/scene_file.h"
#include "engine/scene/world.h"
#include "framework/events/event_dispatcher.h"
#include "framework/popups/common_popups.h"
#include "framework/scene/loading_overlay.h"
#include "framework/scene/scene_loader.h"
#include "framework/sound/sound_manager.h"

REGISTER_COMPONENT(SSSceneManager);

Ref<SSSceneManager> SSSceneManager::instance;

void SSSceneManager::Describe(Type<SSSceneManager>& t) {
    t.Base<Component>();
    t.Field("m_IsAllAdditive", &SSSceneManager::m_IsAllAdditive);
    t.Field("m_AdditiveSceneList", &SSSceneManager::m_AdditiveSceneList);
    t.Field("popupsWithoutShade", &SSSceneManager::popupsWithoutShade);
    t.Field("touchThroughPopups", &SSSceneManager::touchThroughPopups);
    t.Field("m_ListNotOnKeyBack", &SSSceneManager::m_ListNotOnKeyBack);
    t.Field("m_DefaultShadeColor", &SSSceneManager::m_DefaultShadeColor);
    t.Field("m_DefaultShadeColor0", &SSSceneManager::m_DefaultShadeColor0);
}

namespace {

template <class List>
bool Contains(const List& list, std::string_view name) {
    return std::find(list.begin(), list.end(), name) != list.end();
}

// These are loaded alone: nothing that is hidden stays in memory beside them.
constexpr std::array kBattles{SceneNameConstants::GAME_PLAY, SceneNameConstants::GAME_COLOSSEUM,
                              SceneNameConstants::TRIAL_OF_GODS_GAME_PLAY};
bool IsBattle(std::string_view sceneName) { return Contains(kBattles, sceneName); }

// What a scene does in its calls must not keep the step from its end.
template <class F>
void Guard(F call) {
    try {
        call();
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
}

void CallOnce(SSCallBackDelegate& callback, SSController& controller) {
    SSCallBackDelegate held = std::exchange(callback, {});
    Guard([&] { held(controller); });
}

}  // namespace

// ---- start ----

void SSSceneManager::OnWake() {
    instance = this;
    Object().isPersistent = true;
    SceneObject& camera = Object().AddChild("SolidCamera");
    camera.tag = "MainCamera";
    m_SolidCamera = &camera.Add<Camera>();
    m_SolidCamera->depth = -1;
    m_SolidCamera->seesWorld = false;
    m_Scenes = &Object().AddChild("Scenes");
    m_Shades = &Object().AddChild("Shades");
}

void SSSceneManager::OnStart() {
    LoadOverlay();
    OnFirstSceneLoad();
    Start(LoadTutorial());
}

void SSSceneManager::OnFirstSceneLoad() { Screen(SceneNameConstants::MAIN_MENU); }

Routine SSSceneManager::LoadTutorial() {
    co_await Until([this] { return IsDataLoaded(); });
    SceneObject* model = FindTemplate("Tutorial/Tutorial");
    if (!model) throw std::runtime_error("the template Tutorial/Tutorial is missing: no lesson can be shown");
    tutorialUi = model->Instantiate(Object()).Get<TutorialLayer>();
}

// ---- requests ----

void SSSceneManager::Screen(std::string_view sceneName, Data data, SSCallBackDelegate onActive,
                            SSCallBackDelegate onDeactivated) {
    Ask({Kind::Screen, std::string(sceneName), std::move(data), std::move(onActive),
         std::move(onDeactivated)});
}

void SSSceneManager::AddScreen(std::string_view sceneName, Data data, SSCallBackDelegate onActive,
                               SSCallBackDelegate onDeactivated) {
    Ask({Kind::AddScreen, std::string(sceneName), std::move(data), std::move(onActive),
         std::move(onDeactivated)});
}

void SSSceneManager::PopUp(std::string_view sceneName, Data data, SSCallBackDelegate onActive,
                           SSCallBackDelegate onDeactivated) {
    Ask({Kind::PopUp, std::string(sceneName), std::move(data), std::move(onActive),
         std::move(onDeactivated)});
}

void SSSceneManager::LoadMenu(std::string_view sceneName, Data, SSCallBackDelegate onActive,
                              SSCallBackDelegate onDeactivated) {
    Ask({Kind::Menu, std::string(sceneName), {}, std::move(onActive), std::move(onDeactivated)});
}

void SSSceneManager::Reset(Data data, SSCallBackDelegate onActive, SSCallBackDelegate onDeactivated) {
    Ask({Kind::Reset, "", std::move(data), std::move(onActive), std::move(onDeactivated)});
}

void SSSceneManager::Close(bool immediate, NoParamCallback callback) {
    Request request{Kind::Close};
    request.callback = std::move(callback);
    request.immediate = immediate;
    Ask(std::move(request));
}

void SSSceneManager::CloseScene(SSController& controller, bool immediate, NoParamCallback callback) {
    Request request{Kind::Close};
    // Its controller may sit below the scene's root.
    for (SceneObject* o = &controller.Object(); o && o != m_Scenes; o = o->Parent()) request.scene = o->name;
    request.callback = std::move(callback);
    request.immediate = immediate;
    Ask(std::move(request));
}

void SSSceneManager::BackToScreen() { Ask({Kind::Back}); }

void SSSceneManager::GoHome(Data data) {
    Request request{Kind::Home, std::string(SceneNameConstants::WORLD_MAP), std::move(data)};
    Ask(std::move(request));
}

void SSSceneManager::GoColosseum() { GoHome(GameMode::COLOSSEUM); }
void SSSceneManager::GoTrialOfGod() { GoHome(GameMode::TRIALOFGODS); }

void SSSceneManager::Ask(Request request) {
    const uint64_t frame = World::Instance().FrameCount();
    // Popups and closings wait for the next frame, and so does all that is asked for by a running step.
    bool isLater = m_IsBusy || request.kind == Kind::PopUp || request.kind == Kind::Close;
    request.dueFrame = isLater ? frame + 1 : frame;
    auto place = m_Requests.end();
    if (request.kind == Kind::Home) {
        m_IsHurried = m_IsBusy;
        place = std::find_if(m_Requests.begin(), m_Requests.end(),
                             [](const Request& other) { return other.kind != Kind::Home; });
    }
    m_Requests.insert(place, std::move(request));
    RunRequests();
}

void SSSceneManager::RunRequests() {
    while (!m_IsBusy && IsActive()) {
        auto next = std::find_if(m_Requests.begin(), m_Requests.end(), [this](const Request& request) {
            return request.dueFrame <= World::Instance().FrameCount() &&
                   !(request.kind == Kind::PopUp && IsSceneActive(request.scene) &&
                     !LetsTouchesPass(request.scene));
        });
        if (next == m_Requests.end()) return;
        Request request = std::move(*next);
        m_Requests.erase(next);
        if (request.kind == Kind::PopUp && IsSceneActive(request.scene)) {
            // The newest word counts, over whatever has opened since the last one. The close that waits was
            // meant for that.
            DropCloses(request.scene);
            if (auto popup = std::ranges::find(popupStack, request.scene); popup != popupStack.end()) {
                const auto index = popup - popupStack.begin();
                const auto shade = m_ListShade.begin() + index;
                std::rotate(shade, shade + 1, m_ListShade.begin() + std::ssize(popupStack));
                std::rotate(popup, popup + 1, popupStack.end());
                SortPopups(static_cast<size_t>(index));
            }
            if (SSController* controller = GetController(request.scene))
                Guard([&] { controller->OnSet(request.data); });
            continue;
        }
        m_IsBusy = true;
        Start(Run(std::move(request)));
    }
}

void SSSceneManager::Frame() {
    if (!m_IsBusy) DropLost();
    // Before the key: what the last touch has opened or closed is no longer the page that it means.
    if (!m_Requests.empty()) RunRequests();
    if (!m_IsBusy) {
        HideEmptyShade();
        const std::string name = SceneInUse();
        FrameHold::isPatient = name != shownGroup && !SharedPages::IsOpen();
        WaitSign::hasWayBack = FrameHold::isPatient && WaitSign::isShown && ClosesAtBackKey(name);
    }
    if (Touches::BackPressed()) HandleBackKey();
}

// One step from its first moment to its last. However it ends, the game can be touched again.
Routine SSSceneManager::Run(Request request) {
    try {
        if (!LetsTouchesPass(request.scene)) ShowEmptyShade();
        Routine step = request.kind == Kind::Close  ? IEClose(std::move(request))
                       : request.kind == Kind::Back ? IEBackScreen()
                                                    : Open(std::move(request));
        co_await step;
    } catch (const std::exception& e) {
        Log::Exception(e);
    }
    // Nobody touches what shows for a frame before the next step begins.
    if (m_Requests.empty()) HideEmptyShade();
    m_IsBusy = m_IsHurried = false;

    PausedMotions::scenes.clear();
    for (size_t i = CurrentStack().empty() ? 0 : popupStack.size(); i-- > 0;) {
        if (PausedMotions::scenes.empty() && Contains(popupsWithoutShade, popupStack[i])) continue;
        PausedMotions::scenes.emplace_back(i > 0 ? GetRoot(popupStack[i - 1])
                                                 : GetRoot(CurrentStack().back()));
    }
}

// A scene that somebody else destroyed leaves no name and no shade behind.
void SSSceneManager::DropLost() {
    auto isLost = [this](const std::string& name) { return !GetRoot(name); };
    for (auto& [base, stack] : m_DictScreen) std::erase_if(stack, isLost);
    if (std::erase_if(popupStack, isLost) == 0) return;
    SortPopups(0);
    HideSpareShades();
}

// A close that names this scene was meant for an earlier showing of it.
void SSSceneManager::DropCloses(const std::string& name) {
    std::erase_if(m_Requests,
                  [&](const Request& other) { return other.kind == Kind::Close && other.scene == name; });
}

// ---- opening ----

bool SSSceneManager::PrepareToOpen(const Request& request) {
    const std::string& name = request.scene;
    if (request.kind == Kind::Menu) return true;
    if (request.kind == Kind::PopUp) {
        if (!Contains(popupStack, name)) return true;
        Log::Warning("This popup was added to stack!");
        return false;
    }
    for (const auto& [base, screens] : m_DictScreen) {
        if (!Contains(screens, name)) continue;
        if (request.kind == Kind::Screen && name == screens.front()) {
            if (base != shownGroup) return true;
            if (screens.size() > 1) BackToScreen();
            return false;
        }
        Log::Warning("This screen was added to stack!");
        return false;
    }
    if (request.kind == Kind::AddScreen && CurrentStack().empty()) {
        Log::Warning("Main screen is not exist, can't add this screen above!");
        return false;
    }
    return true;
}

// So long the old screen stays. A page of the browser may be far away from its files, and the line to them
// gone: where the player may go back, the back key calls it off. `from` is when he was first able to mean
// that.
Routine SSSceneManager::WaitForPages(std::function<bool()> haveCome, std::function<bool()> mayGoBack,
                                     double from) {
    constexpr double kPatience = 5;  // so long the loading screen says enough
    co_await Until([this, &haveCome, &mayGoBack, from] {
        const bool isOver = haveCome();
        WaitSign::isAsked = !isOver && (!IsShowLoading() || World::Instance().RealTime() > from + kPatience);
        WaitSign::hasWayBack = !isOver && mayGoBack();
        m_IsCalledOff =
            WaitSign::hasWayBack && TouchDelay::SecondsSinceBackKey() <= World::Instance().RealTime() - from;
        return isOver || m_IsCalledOff;
    });
    if (m_IsCalledOff) SoundManager::Instance().PlayUISound(UI_SOUND::POPUP_CLOSE);
}

// Those of a scene that is in its place, however small its motion has left it.
static std::set<int> PagesWhenMovedIn(const SceneObject& scene) {
    const auto* motion = scene.GetInChildren<SSMotion>();
    std::set<int> pages;
    scene.ForEach<Image>([&](const Image& image) {
        float unit = Canvas::PixelsPerUnit();
        for (const SceneObject* o = &image.Object(); o != &scene && !(motion && o == &motion->Object());
             o = o->Parent())
            unit *= std::abs(o->Scale().x);
        if (const Sprite* copy = ShownCopy(image, unit)) pages.insert(copy->page);
    });
    return pages;
}

Routine SSSceneManager::Open(Request request) {
    if (request.kind == Kind::Home) {
        if (!CurrentStack().empty() && CurrentStack().back() == request.scene) co_return;
        World::Instance().SetTimeScale(1);
        DestroyInactiveScenes();
        request.kind = Kind::Screen;
    }
    const bool isReset = request.kind == Kind::Reset;
    if (isReset) {
        if (CurrentStack().empty()) co_return;
        request.scene = CurrentStack().front();
        request.kind = Kind::Screen;
    } else if (!PrepareToOpen(request)) {
        co_return;
    }

    const bool keepsPicture = !shownGroup.empty() && ::Screen::IsOpen() && !App::isHeadless;
    // The player has not called it: his finger is on its way to something else.
    const bool isSurprise = request.kind == Kind::PopUp && TouchDelay::SecondsSinceClick() > 0.5;
    // A key of this very frame has followed the touch that asked for the popup; else the last of both has.
    const bool isBackNow = request.kind == Kind::PopUp && TouchDelay::SecondsSinceBackKey() <= 0;
    const bool isTouchedFor =
        !isSurprise && (isBackNow || TouchDelay::SecondsSinceBackKey() > TouchDelay::SecondsSinceClick());
    const double began = World::Instance().RealTime();

    // Read before anything is changed: a missing or broken scene leaves all as it was.
    const std::string& name = request.scene;
    std::unique_ptr<SceneObject> loaded;
    if (isReset || !GetRoot(name)) {
        // One that nobody has expected takes some frames: no picture stands still for it.
        while (keepsPicture && SceneLoader::GoOnReading(name)) co_await NextFrame();
        if (!(loaded = SceneLoader::LoadLevel(name))) co_return;
    }

    if (request.kind == Kind::Screen) {
        // Elsewhere the way on is the only one: a battle is over, or paid for.
        const bool isFromTitle = shownGroup == SceneNameConstants::MAIN_MENU && !IsBattle(name);
        Routine pages = WaitForPages(
            Pages::LoadUrgent, [isFromTitle] { return isFromTitle; }, began);
        co_await pages;
        if (m_IsCalledOff) co_return;
        // A battle is built behind its loading screen: that has to be seen before the frames become long.
        constexpr double kMoment = 1;
        const double latest = World::Instance().RealTime() + kMoment;
        if (keepsPicture)
            co_await Until(
                [latest] { return !ScreenCover::IsComing() || World::Instance().RealTime() > latest; });
    }
    DropCloses(name);

    float layer = 0;
    AnimType animation = AnimType::SHOW;
    Ref<SceneObject> below;
    switch (request.kind) {
        case Kind::AddScreen:
            layer = static_cast<float>(CurrentStack().size()) / DEPTH_DISTANCE + 0.3f;
            below = GetRoot(CurrentStack().back());
            CurrentStack().push_back(name);
            break;
        case Kind::PopUp:
            ShadeOn(static_cast<int>(popupStack.size()), !Contains(popupsWithoutShade, name),
                    !LetsTouchesPass(name));
            popupStack.push_back(name);
            layer = static_cast<float>(popupStack.size());
            break;
        case Kind::Menu:
            layer = 0.8f;
            animation = AnimType::NO_ANIM;
            break;
        default:
            animation = AnimType::NO_ANIM;
            if (ChangeGroup(name, isReset)) co_return;
            // To leave one and to build another are work enough for a frame each.
            FrameHold::isAsked = keepsPicture;
            if (keepsPicture) co_await NextFrame();
    }
    if (request.kind != Kind::PopUp) {
        bool isHome = request.kind == Kind::Screen || name == SceneNameConstants::WORLD_MAP;
        isHome ? HideHomeShade(name) : ShowHomeShade(name);
    }

    if (loaded) {
        // Also of its pages that are not turned up yet. A base screen is too large for that.
        if (request.kind != Kind::Screen) SharedPages::Preload(*loaded);
        // Out of sight until its motion begins.
        if (auto* motion = loaded->GetInChildren<SSMotion>()) motion->Object().SetPosition({99999, 0});
        m_Scenes->Adopt(std::move(loaded));
    }
    FrameHold::isAsked = keepsPicture;
    Ref<SceneObject> scene = GetRoot(name);
    if (!scene) co_return;
    if (request.kind == Kind::Menu) m_Menu = scene;
    Ref<SSController> controller = GetController(name);
    if (controller) {
        controller->OnActive = request.onActive;
        controller->OnDeactivated = request.onDeactivated;
    }
    Activate(*scene);
    SetCameras(*scene, layer);
    SetCanvases(*scene, layer);
    scene->SetPosition({});
    if (controller) Guard([&] { controller->OnSet(request.data); });
    PostEvent(this, EventID::ChangeScene, name);
    // It moves in as a whole. A battle has its pictures ready.
    if (keepsPicture && animation != AnimType::NO_ANIM && !LetsTouchesPass(name) && !SharedPages::IsOpen()) {
        const std::set<int> shown = PagesWhenMovedIn(*scene);
        constexpr double kSeen = 1;  // so long nobody has seen that something unasked for is on its way
        Routine pages = WaitForPages(
            [&] {
                // It asks for all of them.
                return m_IsHurried || std::ranges::count_if(shown, Pages::IsLoaded) == std::ssize(shown);
            },
            [&] { return ClosesAtBackKey(name); },
            isTouchedFor ? began : World::Instance().RealTime() + kSeen);
        co_await pages;
        if (!scene) co_return;
        if (m_IsCalledOff) {
            Request close{Kind::Close, name};
            close.immediate = true;
            Routine closing = IEClose(std::move(close));
            co_await closing;
            co_return;
        }
    }
    if (isSurprise) TouchDelay::Begin(*scene, 0.48f);  // half of it passes while it opens
    Routine entrance = IEPlayAnimation(scene, animation, below, AnimType::HIDE_BACK);
    co_await entrance;
    if (below) below->SetActive(false);
    if (controller) Guard([&] { controller->OnShow(); });
    // Who has pressed back meanwhile no longer wants it, or means what lies below a notice.
    if ((isTouchedFor || LetsTouchesPass(name)) &&
        TouchDelay::SecondsSinceBackKey() <= World::Instance().RealTime() - began)
        Touches::PressBack();
}

// Leaves the present group for that of another base screen; true when that one was still loaded and shows
// again.
bool SSSceneManager::ChangeGroup(const std::string& name, bool isReset) {
    const std::string previous = std::exchange(shownGroup, name);
    HideAll(previous, isReset);
    if (IsBattle(name)) {
        Log::Info("Load gameplay scene, destroy all inactive scenes");
        DestroyInactiveScenes();
        HideCamera();
    } else {
        ShowCamera();
    }
    SceneLoader::ClearWorld();
    Stack& screens = CurrentStack();
    if (screens.empty()) {
        screens.push_back(name);
        return false;
    }
    HideHomeShade(name);
    if (SceneObject* top = GetRoot(screens.back())) Activate(*top);
    if (SSController* controller = GetController(screens.back())) Guard([&] { controller->OnShow(); });
    return true;
}

void SSSceneManager::Activate(SceneObject& scene) {
    if (auto* controller = scene.GetInChildren<SSController>(true))
        CallOnce(controller->OnActive, *controller);
    scene.SetActive(true);
}

void SSSceneManager::PreLoadScene(std::string_view sceneName) {
    if (GetRoot(sceneName)) return Log::Warning("Loaded this scene before. Please check again.");
    std::unique_ptr<SceneObject> scene = SceneLoader::LoadLevel(sceneName);
    if (!scene) return;
    scene->SetActive(false);
    m_Scenes->Adopt(std::move(scene));
}

// Lets a scene and the one below it move at the same time, and ends when both have arrived.
Routine SSSceneManager::IEPlayAnimation(Ref<SceneObject> scene, AnimType type, Ref<SceneObject> below,
                                        AnimType belowType) {
    auto find = [](const Ref<SceneObject>& object) {
        return Ref<SSMotion>(object ? object->GetInChildren<SSMotion>() : nullptr);
    };
    Ref<SSMotion> first = find(scene), second = find(below);
    if (type == AnimType::NO_ANIM) {
        if (first) first->Object().SetPosition({});
        if (second) second->Object().SetPosition({});
        co_return;
    }
    if (!first && !second) co_return;
    Guard([&] {
        if (first) first->Reset(type);
        if (second) second->Reset(belowType);
    });
    co_await NextFrame();
    float seconds = 0;
    Guard([&] {
        if (first) seconds = first->Play(type);
        if (second) seconds = std::max(seconds, second->Play(belowType));
    });
    const double end = World::Instance().RealTime() + seconds;
    co_await Until([this, end] { return m_IsHurried || World::Instance().RealTime() >= end; });
    co_await EndOfFrame();
    // Also one whose motion was cut short or failed is in its place now.
    if (first && type == AnimType::SHOW) first->Object().SetPosition({});
    if (second && belowType == AnimType::SHOW_BACK) second->Object().SetPosition({});
}

// ---- closing ----

Routine SSSceneManager::IEClose(Request request) {
    const double began = World::Instance().RealTime();
    Stack& screens = CurrentStack();
    const std::string name = request.scene.empty() ? SceneInUse() : request.scene;

    Ref<SceneObject> below;
    auto popup = std::find(popupStack.begin(), popupStack.end(), name);
    auto screen = std::find(screens.begin(), screens.end(), name);
    if (popup != popupStack.end()) {
        // The popups above it, if any, come down by one, each with its shade.
        auto index = popup - popupStack.begin();
        popupStack.erase(popup);
        FadeShade(*m_ListShade[index], m_DefaultShadeColor0, 0.4f);
        std::rotate(m_ListShade.begin() + index, m_ListShade.begin() + index + 1, m_ListShade.end());
        SortPopups(index);
    } else if (screen != screens.end() && screen != screens.begin()) {
        bool isTop = name == screens.back();
        screens.erase(screen);
        if (screens.size() <= 1) HideHomeShade("");
        if (isTop) below = GetRoot(screens.back());
    } else {  // the base screen stays; one that names itself is gone already
        if (request.scene.empty() && !screens.empty()) request.callback();
        co_return;
    }

    if (SSController* controller = GetController(name)) Guard([&] { controller->OnHide(); });
    if (below) Activate(*below);
    AnimType type = request.immediate ? AnimType::NO_ANIM : AnimType::HIDE;
    Routine leaving = IEPlayAnimation(GetRoot(name), type, below, AnimType::SHOW_BACK);
    co_await leaving;
    Leave(name);
    HideSpareShades();
    request.callback();
    // The key has never meant the notice that went by itself.
    if (LetsTouchesPass(name) && TouchDelay::SecondsSinceBackKey() <= World::Instance().RealTime() - began)
        Touches::PressBack();
}

Routine SSSceneManager::IEBackScreen() {
    ClosePopups();
    // The top one reveals the base screen, so those between them go first.
    while (CurrentStack().size() > 2) LeaveNow(CurrentStack()[CurrentStack().size() - 2]);
    Routine closing = IEClose({Kind::Close});
    co_await closing;
}

// Switches a closed scene off, and destroys it unless it may stay loaded.
void SSSceneManager::Leave(const std::string& name, bool staysLoaded) {
    Ref<SceneObject> scene = GetRoot(name);
    if (!scene) return;
    Ref<SSController> controller = GetController(name);
    if (controller) CallOnce(controller->OnDeactivated, *controller);
    if (scene) scene->SetActive(false);
    if (scene && !staysLoaded && !MayStayLoaded(name)) scene->Destroy();
    PostEvent(this, EventID::ChangeScene, GetCurrentScreen());
}

// The same at once, for one that is still in its stack.
void SSSceneManager::LeaveNow(std::string name) {
    std::erase(popupStack, name);
    std::erase(CurrentStack(), name);
    if (SSController* controller = GetController(name)) Guard([&] { controller->OnHide(); });
    Leave(name);
}

void SSSceneManager::ClosePopups() {
    while (!popupStack.empty()) LeaveNow(popupStack.back());
    HideSpareShades();
}

// Leaves a group of screens; it stays loaded when its base screen may.
void SSSceneManager::HideAll(const std::string& baseScreen, bool isReset) {
    ClosePopups();
    const Stack* found = m_DictScreen.Find(baseScreen);
    if (!found || found->empty()) return;
    const Stack screens = *found;
    const bool staysLoaded = !isReset && MayStayLoaded(baseScreen);
    if (SSController* controller = GetController(screens.back())) Guard([&] { controller->OnHide(); });
    Leave(screens.back(), true);
    if (staysLoaded) return;
    m_DictScreen.Remove(baseScreen);
    for (size_t i = screens.size(); i-- > 0;)
        if (SceneObject* scene = GetRoot(screens[i])) scene->Destroy();
}

void SSSceneManager::DestroyScenesFrom(std::string_view sceneName) {
    const std::string name(sceneName);
    if (!GetRoot(name)) return Log::Warning("No exist scene to destroy: " + name);
    if (Contains(popupStack, name)) return Log::Warning("This pop up is active now: " + name);
    if (Contains(CurrentStack(), name))
        return Log::Warning("Can't destroy this scene. It's in an active stack: " + name);
    Stack gone{name};
    for (auto& [base, screens] : m_DictScreen) {
        auto first = std::find(screens.begin(), screens.end(), name);
        if (first == screens.end()) continue;
        gone.assign(first, screens.end());
        screens.erase(first, screens.end());
        break;
    }
    for (size_t i = gone.size(); i-- > 0;)
        if (SceneObject* scene = GetRoot(gone[i])) scene->Destroy();
}

void SSSceneManager::DestroyInactiveScenes(const std::vector<std::string>& exceptList) {
    Stack names;
    for (int i = 0; i < m_Scenes->ChildCount(); ++i) names.push_back(m_Scenes->Child(i).name);
    for (const std::string& name : names)
        if (!IsSceneInAnyStack(name) && !Contains(exceptList, name) && GetRoot(name)) DestroyScenesFrom(name);
}

void SSSceneManager::ShowMenu() {
    if (m_Menu) m_Menu->SetActive(true);
}
void SSSceneManager::HideMenu() {
    if (m_Menu) m_Menu->SetActive(false);
}

// ---- what is open ----

const SSSceneManager::Stack& SSSceneManager::CurrentStack() const {
    static const Stack none;
    const Stack* found = m_DictScreen.Find(shownGroup);
    return found ? *found : none;
}

std::string SSSceneManager::GetCurrentScreen() const {
    if (!popupStack.empty()) return popupStack.back();
    return CurrentStack().empty() ? "" : CurrentStack().back();
}

bool SSSceneManager::LetsTouchesPass(const std::string& popup) const {
    return Contains(touchThroughPopups, popup);
}

std::string SSSceneManager::SceneInUse() const {
    for (auto popup = popupStack.rbegin(); popup != popupStack.rend(); ++popup)
        if (!LetsTouchesPass(*popup)) return *popup;
    return CurrentStack().empty() ? "" : CurrentStack().back();
}

bool SSSceneManager::IsSceneInAnyStack(std::string_view sceneName) const {
    return Contains(CurrentStack(), sceneName) || Contains(popupStack, sceneName);
}

bool SSSceneManager::IsSceneActive(std::string_view sceneName) const {
    SceneObject* scene = GetRoot(sceneName);
    return scene && scene->IsActive();
}

bool SSSceneManager::IsBattleActive() const {
    return std::ranges::any_of(kBattles, [this](std::string_view battle) { return IsSceneActive(battle); });
}

SceneObject* SSSceneManager::GetRoot(std::string_view sceneName) const {
    for (int i = 0; i < m_Scenes->ChildCount(); ++i)
        if (m_Scenes->Child(i).name == sceneName) return &m_Scenes->Child(i);
    return nullptr;
}

SSController* SSSceneManager::GetController(std::string_view sceneName) const {
    SceneObject* scene = GetRoot(sceneName);
    return scene ? scene->GetInChildren<SSController>(true) : nullptr;
}

bool SSSceneManager::MayStayLoaded(const std::string& sceneName) const {
    SSController* controller = GetController(sceneName);
    return controller && controller->IsCache && (m_IsAllAdditive || Contains(m_AdditiveSceneList, sceneName));
}

// ---- back key ----

void SSSceneManager::AskToQuit() {
    QuestionData question;
    question.details = LocalizeUtils::GetText(LocalizeKey::POPUP_REQUIRE_EXIT);
    question.btnOkName = LocalizeUtils::GetText("button/quit");
    question.kind = QuestionKind::Loses;
    question.callback = {this, &SSSceneManager::Quit};
    PopUp(SceneNameConstants::REQUIRE_QUIT_POPUP, std::move(question));
}

void SSSceneManager::Quit(bool isSure) {
    if (isSure) App::Quit();
}

// A question or a notice that has come above the lesson is no part of it.
static bool IsInLesson(const std::string& scene) {
    const SSSceneManager& scenes = SSSceneManager::Instance();
    const TutorialLayer* lesson = scenes.tutorialUi.Get();
    if (!lesson || !lesson->IsInTutorial()) return false;
    const SceneObject* root = scenes.GetRoot(scene);
    const Canvas* canvas = root ? root->Get<Canvas>() : nullptr;
    return !canvas || canvas->order < lesson->Get<Canvas>()->order;
}

// The base screen of a group does not, and in a lesson nothing does.
bool SSSceneManager::ClosesAtBackKey(const std::string& name) const {
    const SSController* controller = GetController(name);
    return canKeyBack && controller && !controller->TakesBackKey && name != shownGroup &&
           !Contains(m_ListNotOnKeyBack, name) && !IsInLesson(name);
}

void SSSceneManager::HandleBackKey() {
    if (m_IsBusy || !canKeyBack) return;
    const std::string name = SceneInUse();
    if (IsInLesson(name)) return AskToQuit();
    SSController* controller = GetController(name);
    if (controller && !Contains(m_ListNotOnKeyBack, name)) {
        if (controller->TakesBackKey)
            Guard([&] { controller->OnBackKeyPressed(); });
        else if (controller->HandleBackKey())
            return;
        else
            controller->Close();
    }
    SoundManager::Instance().PlayUISound(UI_SOUND::POPUP_CLOSE);
}
