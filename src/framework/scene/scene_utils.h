// Short helpers for screens: the way to the shop, the look of buttons, children, sizes, and lists that scroll
// to one of their rows.
#pragma once
#include "engine/canvas/canvas.h"
#include "framework/events/notification_center.h"

class SSController;
struct BaseItem;

// A screen with tabs that others open at one of them.
class ITabScreen {
  public:
    virtual void SelectTab(int index, int sub) = 0;

  protected:
    ~ITabScreen() = default;
};

struct SceneUtils {
    // Whether it is open, on top or below others.
    static bool IsSceneOpen(std::string_view nameScene);
    // The player lacks something: asks him the question, and leads him to the page of the shop's first tab
    // that has it. With `decide` that one is told his answer, the tab and the page instead.
    static void InviteToShop(std::string question, int sub, Callback<bool, int, int> decide = {});
    // The same from a popup that would stay in front of the shop: it closes first.
    static void InviteToShop(SSController& popup, std::string question, int sub) {
        InviteToShop(std::move(question), sub, ShopBehind(popup));
    }
    // What such a popup gives as `decide`. When he comes back it opens again, with that data.
    static Callback<bool, int, int> ShopBehind(SSController& popup, Data data = {});
    // Opens it again, for whoever leads from it to another screen: to be called when that one closes.
    static Action WayBackTo(const SSController& popup, Data data = {});
    // Opens the shop at a tab, or turns to it when the shop is open; `Deactivated` is called when it closes.
    static void GoToShop(int index, int sub, Action Deactivated = {});
    // Lets a button be pressed or not, and shows it.
    static void SetStateButton(Selectable& btn, bool interactable);
    static void PostNotificationUpdateData(std::string_view eventName,
                                           std::map<std::string, Data, std::less<>> data = {}) {
        NotificationCenter::DefaultCenter().PostNotification(nullptr, eventName, std::move(data));
    }

    // ---- nobody calls these at present ----
    static void GoToShop(int index, Action Deactivated = {}) { GoToShop(index, -1, std::move(Deactivated)); }
    static void SetStateButton(Selectable& btn, bool interactable, Color colorText);
    static void SetAlpha(Graphic& image, float alpha) { image.color.a = alpha; }
    static void SetAlpha(Visual& image, float alpha) { image.color.a = alpha; }
};

struct GameObjectUtils {
    // A copy of the template below the parent, at its origin and in its plain size.
    static SceneObject& AddChildren(const SceneObject& original, SceneObject& parent);
    template <class T>
    static T* AddChildren(const T& original, SceneObject& parent) {
        return AddChildren(original.Object(), parent).template Get<T>();
    }
    // A copy as the template has it; without a parent at the top of the scene.
    static SceneObject& CreateGameObject(const SceneObject& original, SceneObject* parent = nullptr);
    template <class T>
    static T* CreateInstance(const T& original, SceneObject* parent = nullptr) {
        return CreateGameObject(original.Object(), parent).template Get<T>();
    }
    // To where `go` is in the world, and turned as it is there.
    static void SetPosition(SceneObject& object, const SceneObject& go) {
        object.SetWorldPosition(go.WorldPosition());
    }

    // ---- nobody calls these at present ----
    static void DestroyAllChildren(SceneObject& gameObject);
    template <class T>
    static T* CreateInstanceComponent(const T& original, SceneObject* parent = nullptr) {
        return CreateInstance(original, parent);
    }
    static void SetPosAndRot(SceneObject& object, const SceneObject& go);
    // Switches it on for so many seconds of game time.
    static void DelayDisable(SceneObject& object, float delay);
};

struct UiExtensions {
    static void ResizeWidth(SceneObject& object, float value) { object.SetSize({value, object.Size().y}); }
    static void ResizeHeight(SceneObject& object, float value) { object.SetSize({object.Size().x, value}); }

    // ---- nobody calls these at present ----
    // A hidden canvas neither draws nor takes touches.
    static void SetStateCanvas(SceneObject& object, bool isEnable);
};

struct ScrollExtensions {
    static constexpr float MAX_SCROLL_TIME_SEC = 2;

    // The upright box around `source`, as `target` measures it.
    static Rect TransformBoundsTo(const SceneObject& source, const SceneObject& target);
    // A distance in the view as a part of the whole way that the list can go; 0 where it cannot move.
    static float NormalizeScrollDistance(const ScrollView& scrollRect, bool isVertical, float distance);
    // Brings the target's middle to the middle of the list, as far as the list goes.
    static void ScrollToCenterVertical(ScrollView& scrollRect, const SceneObject& target);
    static void ScrollToCenterHorizontal(ScrollView& scrollRect, const SceneObject& target);
    // Moves the row in which the card stands no further than it has to; elsewhere nothing happens.
    static void ShowWhole(const SceneObject& card);
    // To a place from 0 to 1. A finger on the list, or a further call, ends it.
    static void ScrollToHorizontal(ScrollView& scrollRect, float position);

    // ---- nobody calls these at present ----
    static void WaitVerticalNormalizedPositionSmooth(ScrollView& scrollRect, float position);
};
