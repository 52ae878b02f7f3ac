/*
 * Hands a scene's wish to close to the scene manager and records which of its cameras cleared at
 * first.
 */
#include "framework/scene/scene_controller.h"

#include "framework/scene/scene_manager.h"

REGISTER_COMPONENT(SSController);
REGISTER_COMPONENT(SSRoot);
REGISTER_COMPONENT(KeepAlive);

void SSController::Close(bool immediate, NoParamCallback callback) {
    SSSceneManager::Instance().CloseScene(*this, immediate, std::move(callback));
}

void SSRoot::OnWake() {
    // Noted before SetCameras() overwrites `clears`. An empty camera counts as false, which keeps
    // the indexes equal to those of m_Cameras.
    for (const Ref<Camera>& camera : m_Cameras) AllCameraClearFlags.push_back(camera && camera->clears);
}
