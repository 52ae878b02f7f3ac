// What a screen or popup brings along so that the scene manager can open it, hand it its data and close it.
#pragma once
#include "engine/canvas/canvas.h"
#include "engine/core/data.h"
#include "engine/scene/object.h"

class SSController;
using SSCallBackDelegate = Callback<SSController&>;
using NoParamCallback = Action;

// On the root of every screen and popup: the base of all their classes.
class SSController : public Component {
  public:
    SSCallBackDelegate OnActive;       // called once, when the scene appears, then forgotten
    SSCallBackDelegate OnDeactivated;  // the same when it is gone
    bool IsCache = true;               // may stay loaded while closed, where the scene manager allows it
    bool TakesBackKey = false;         // the back key calls OnBackKeyPressed() and does not close the scene

    static void Describe(Type<SSController>& t) { t.Base<Component>(); }

    // What it was opened with; it is enabled already and not yet visible.
    virtual void OnSet(const Data&) {}
    // Its entrance is over, or a screen above a whole group of screens is gone.
    virtual void OnShow() {}
    // It begins to close.
    virtual void OnHide() {}
    virtual void OnBackKeyPressed() {}
    // For scenes with pages of their own: true when the back key is answered and no sound is needed.
    virtual bool HandleBackKey() { return false; }

    // Closes this scene, wherever it lies by then; nothing else when it is gone already.
    void Close(bool immediate = false, NoParamCallback callback = {});
};

// The cameras of a scene that shows a piece of the world; on its root.
class SSRoot : public Component {
  public:
    std::vector<Ref<Camera>> m_Cameras;

    static void Describe(Type<SSRoot>& t) {
        t.Base<Component>();
        t.Field("m_Cameras", &SSRoot::m_Cameras);
    }
    void OnWake() override;
    // Whether that camera painted its background before the scene was put into an order.
    bool Clears(size_t camera) const { return AllCameraClearFlags[camera]; }

  private:
    std::vector<bool> AllCameraClearFlags;
};

// Keeps its object when other scenes are loaded.
class KeepAlive : public Component {
  public:
    static void Describe(Type<KeepAlive>& t) { t.Base<Component>(); }
    void OnWake() override { Object().isPersistent = true; }
};
